/*
 * Works out the default sizes and limits anew at each call, so a change of unit shows in the next
 * call, while objects already made keep their sizes.
 */
#include "document/model/ModelSettings.h"

#include "document/core/Distance.h"
#include "document/core/UnitBase.h"

namespace document {

namespace {

// The length itself, or rounded to whole inches.
double ByUnit(double metres) { return UnitsList::UseInches() ? Distance::RoundInches(metres) : metres; }

}  // namespace

float ModelSettings::DefaultWallThickness() { return float(ByUnit(0.2)); }
float ModelSettings::DefaultCeilingHeight() { return float(ByUnit(3)); }
float ModelSettings::MinWallLengthFor2DView() { return float(ByUnit(0.3)); }
float ModelSettings::DefaultPersonHeight() { return float(ByUnit(1.65)); }
int ModelSettings::CeilingMaxHeight() { return int(ByUnit(10)); }
int ModelSettings::WallMaxLength() { return int(ByUnit(100)); }
float ModelSettings::WallMaxThickness() { return float(ByUnit(1)); }
// A yard is exactly 36 inches, so it needs no ByUnit; a metre rounded to whole inches would be 39.
float ModelSettings::DefaultWallLength() { return UnitsList::UseInches() ? 0.9144f : 1; }

}  // namespace document
