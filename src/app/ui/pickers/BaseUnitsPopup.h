#pragma once

#include "app/ui/pickers/ScrollablePickerController.h"
#include "app/ui/popups/BottomSheetPopup.h"

namespace app {

// A sheet with something to choose over two buttons: "Header" for tabs, or "Picker" for a wheel.
class BaseUnitsPopup : public BottomSheetPopup {
protected:
    void Init() override;
    Toolbar& InitializeToolbar() override;
    // The first button runs OnApply(), the second closes the sheet.
    void Open(const document::Caption& applyTitle = "Apply", const document::Caption& cancelTitle = "Cancel");
    virtual void OnApply() = 0;

    SceneObject& Header() const { return *info_->Find("Header"); }
    // Made when it is first asked for.
    ScrollablePickerController& Picker();

private:
    WeakRef<SceneObject> info_;
    WeakRef<ScrollablePickerController> picker_;
};

}  // namespace app
