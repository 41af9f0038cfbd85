/*
 * Passes itself as the sole row of the picker's single, untitled tab.
 */
#include "app/editor/dimensions/ChangeDimensionBase.h"

#include "app/editor/dimensions/ShowSizePicker.h"

namespace app {

void ChangeDimensionBase::Click() { ShowSizePicker::Open(title_, {{"", {this}}}, {.isBesideSelection = true}); }

}  // namespace app
