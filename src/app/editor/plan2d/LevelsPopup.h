#pragma once

#include "app/ui/popups/BottomSheetPopup.h"

namespace app {

class LevelController;

// The levels of the building, the top one first, on a sheet that hangs from the screen's upper edge. A tap on one
// shows it; they can be added, renamed and removed, unless the home is only visited.
class LevelsPopup final : public BottomSheetPopup {
public:
    enum class Step { List, Rename };
    static constexpr float PreferredWidth = 400;
    // In place of all other popups.
    static void Create(Step step);

    explicit LevelsPopup(Step step);

private:
    void Init() override;
    Toolbar& InitializeToolbar() override;
    void AddButtons();
    void CreateLevelsList();
    void InitLevelItem(SceneObject& row, LevelController& level);
    void SwitchTo(Step step);
    void LevelsChanged();

    Step step_;
    std::vector<Ref<SceneObject>> rows_;  // from the lowest level up
};

}  // namespace app
