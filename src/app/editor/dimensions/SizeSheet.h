#pragma once

#include <optional>

#include "app/editor/dimensions/ChangeDimensionBase.h"
#include "app/ui/popups/BottomSheetPopup.h"
#include "app/ui/toolbars/TabCanvasController.h"

namespace app {

class DraggableFurnitureController;

struct SizeSheetOptions {
    document::Caption title;
    std::vector<SizePickerTab> tabs;
    bool isBalloon = false;
    std::optional<Rect> target;  // what the balloon points at: pixels, y from the top
    // The item whose handles can be dragged meanwhile, or none.
    DraggableFurnitureController* item = nullptr;
};

// What the keypad's sheet and that of the wheels share: a title, "Units", a strip of tabs, a balloon on tablets. The
// editor's toolbars are hidden while it is open. A touch on the item's handles never closes it.
class SizeSheet : public BottomSheetPopup {
public:
    // When it begins to close, in whatever way.
    Event<> Closing;

    void Dispose() override;
    void DestroyPopup() override;

protected:
    SizeSheet(SizeSheetOptions sheet, Options options);
    ~SizeSheet() override;

    void Init() override;
    Toolbar& InitializeToolbar() override;
    void OnTapOutside() override;
    void AddUnitsButton(Ref<Command> command);
    // Nothing for fewer than two.
    void AddTabs(const std::vector<document::Caption>& captions, std::function<void(int)> onChosen);
    void Open(Behind behind);

    bool IsOpen() const { return !isClosed_; }
    bool HasItem() const { return bool(item_); }
    // The touch drags the item's handles, or lies on them.
    bool AreHandlesTouched() const;
    // It stays when it is told to go at once.
    virtual bool IsHeld() const { return AreHandlesTouched(); }
    // The handles have given the item another size.
    virtual void ItemResized() = 0;

    const SizeSheetOptions sheet;

private:
    void Step();
    void Close();

    WeakRef<DraggableFurnitureController> item_;
    Ref<TabCanvasController> strip_;
    Subscription stepping_;  // keeps it alive until it closes
    bool isClosed_ = false, wasDragged_ = false, wasInEditor_ = false;
};

}  // namespace app
