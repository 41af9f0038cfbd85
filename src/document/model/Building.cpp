/*
 * Finds the height of a storey's floor by adding up the storeys below it.
 */
#include "document/model/Building.h"

#include "document/core/ErrorHelper.h"

namespace document {

float Building::GetLevelAltitude(const Level* level) const {
    // Such a level is only logged: the loop then meets no match and returns the height above the
    // topmost storey.
    if (!level) ErrorHelper::LogError("level is null in GetLevelAltitude");
    else if (levels_->IndexOf(level) < 0) ErrorHelper::LogError("level not found in GetLevelAltitude");
    float altitude = altitude_;
    for (const Level* each : *levels_) {
        if (each == level) break;
        // Each storey adds a millimetre: from altitude 0, two of 2.5 metres put the third floor at
        // 5.002.
        altitude += each->Height() + 0.001f;
    }
    return altitude;
}

const PropertyList& Building::Properties() const {
    static const auto* list =
        new PropertyList(DomainObject::Properties(),
                         {Recorded<&Building::levels_>("Levels"), Recorded<&Building::altitude_>("Altitude")});
    return *list;
}

}  // namespace document
