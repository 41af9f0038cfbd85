#pragma once

#include "app/ui/popups/BottomSheetPopup.h"

namespace app {

// A slider for the brightness of the photo, in a balloon below the top bar. The view follows it at once.
class BrightnessPopup final : public BottomSheetPopup {
public:
    BrightnessPopup() : BottomSheetPopup({.destroyLastPopup = true, .width = 320}) {}

protected:
    void Init() override;
};

}  // namespace app
