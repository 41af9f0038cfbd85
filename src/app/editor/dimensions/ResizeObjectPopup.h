#pragma once

#include "app/editor/dimensions/SizeSheet.h"

namespace app {

class ScrollablePickerController;

// The sheet on which lengths are chosen by wheels, one at a time: each has a tab. What the wheels stop at is applied
// at once. It comes from the screen's upper edge when the selection is low on the screen.
class ResizeObjectPopup final : public SizeSheet {
public:
    explicit ResizeObjectPopup(SizeSheetOptions sheet);
    ~ResizeObjectPopup() override;

    // Unless the touch is on the item's handles.
    void DisposeIfNotClicked() { OnTapOutside(); }

private:
    void Init() override;
    void ItemResized() override;
    bool ShowFromTop();

    WeakRef<ScrollablePickerController> picker_;
    std::vector<Ref<ChangeDimensionBase>> dims_;
};

}  // namespace app
