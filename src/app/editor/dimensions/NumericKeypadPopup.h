#pragma once

#include <functional>

#include "app/editor/dimensions/SizeSheet.h"

namespace app {

class NumericKeypadController;

struct KeypadOptions {
    bool showBlackout = true;
    // "Unlock", for the lengths that are locked by typing them.
    bool showLock = false;
    // It offers to keep the proportions; that is on from the start.
    bool showAR = false, enableAR = false;
    // Applied with a row at zero, it stays open and asks for the real length.
    bool keepIfNoChanges = false;
    std::function<void()> onAfterApply, onCancel;
};

// The sheet on which lengths are typed. Nothing changes before "Apply".
//
//     Make<NumericKeypadPopup>(SizeSheetOptions{.title = "Length", .tabs = {{"", {command}}}});
class NumericKeypadPopup final : public SizeSheet {
public:
    explicit NumericKeypadPopup(SizeSheetOptions sheet, KeypadOptions options = {});
    ~NumericKeypadPopup() override;

    // None once it closes.
    NumericKeypadController* KeypadController() const { return keypad_.Get(); }

private:
    void Init() override;
    bool IsHeld() const override { return isUnitsOpened_ || SizeSheet::IsHeld(); }
    void ItemResized() override;
    void AddLockButton();
    void Apply(bool mayStay);
    void ChangeUnits();

    KeypadOptions options_;
    WeakRef<NumericKeypadController> keypad_;
    bool isUnitsOpened_ = false;
};

}  // namespace app
