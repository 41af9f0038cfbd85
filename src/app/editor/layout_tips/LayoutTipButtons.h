#pragma once

#include <optional>
#include <vector>

#include "app/editor/catalog_ui/AddFurnitureByTip.h"
#include "app/editor/layout_tips/LayoutTipsController.h"
#include "app/ui/toolbars/ToolbarButtons.h"

namespace app {

// The viewed room's tips as buttons, each over the place where its item would stand. One that is out of sight, behind a
// wall or under an earlier one is hidden.
class LayoutTipButtons final : public Component {
public:
    static constexpr float FadeDuration = 1;

    // They are switched on, and the project is open to changes.
    static bool AllowLayoutTips();
    // With the editor's screen. All else does nothing without them.
    static void Create();
    static void Dispose();

    // Shows the tips of the next similar room. With `showNotification` the person is told when there are none.
    static void LoadNext(bool showNotification, bool showTips);
    // Hides them where the mode or the person wants that; with true, shows them elsewhere.
    static void UpdateVisibility(std::optional<bool> forceShowOrHide);

    void Created() override;
    void LateStep() override { UpdatePositions(); }
    void Destroyed() override { DisposeButtons(); }

private:
    struct ButtonTipsInfo {
        Ref<AddFurnitureByTip> command;
        Ref<LayoutTipsToolbarButton> button;
    };

    static Routine Loading(WeakRef<LayoutTipsController> tips, bool showNotification, bool showTips);
    void CreateButtons(const std::vector<Ref<AddFurnitureByTip>>& tips);
    void DisposeButtons();
    void OnChangeRoom();
    void ShowTips();
    void HideTips() { Owner().SetActive(false); }
    void UpdatePositions();

    std::vector<ButtonTipsInfo> buttons_;
    RunningRoutine loading_;
};

}  // namespace app
