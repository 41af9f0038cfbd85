/*
 * Shows which level is viewed and takes a level out of the building once the user has agreed. A
 * tap on the caption opens the sheet of levels, whose rows call StaticClick. Click only asks; the
 * answer reaches Remove, which edits the building inside an EditStep, moves the view and only then
 * returns true, so that onLevelRemoved runs on a building that is already up to date.
 */
#include "app/editor/plan2d/LevelCommands.h"

#include <algorithm>

#include "app/editor/plan2d/LevelsPopup.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/session/ProjectController.h"
#include "app/state/EditStep.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/popups/MessageBox.h"
#include "document/core/AppAnalytics.h"
#include "document/core/I18n.h"

namespace app {

namespace {

// False when it is gone already, or the last one.
bool Remove(const Ref<Level>& level) {
    const Ref<Project> project = EditorHelper::OpenProject();
    // Taken before the removal, because the neighbour and the log entry both need the old
    // position.
    const int index = project ? project->building->Levels().IndexOf(level.Get()) : -1;
    if (index < 0 || project->building->Levels().Count() < 2) return false;
    auto& levels = project->building->Levels();
    const bool wasViewed = EditorHelper::ViewedLevel() == level;
    {
        const EditStep step;
        levels.Remove(level);
    }
    // Of three levels, removing index 2 leaves two, and min(2, 1) gives index 1, the one below.
    // Removing index 0 gives index 0, which was index 1 before.
    auto* next = AbstractController::For<LevelController>(levels[std::min(index, levels.Count() - 1)]);
    if (wasViewed && next) BaseEditorView::SetViewLevel(*next);
    AppAnalytics::LogEvent("BuildingLevels", "RemoveLevelFromBuilding", std::to_string(index + 1));
    return true;
}

}  // namespace

// A picture gets its scale on the level where it lies.
bool Levels::Visible() const {
    const Ref<Project> project = EditorHelper::OpenProject();
    return Command::Visible() && project && project->building->Levels().Count() > 1 && !EditorHelper::IsWall2D() &&
           EditorHelper::blueprintStep == EditorHelper::BlueprintStep::None;
}

Caption Levels::Caption() const {
    const LevelController* level = BaseEditorView::ViewLevel();
    return level ? I18n::Drawn(GuiUtils::GetTruncatedTitle(level->Title(), Device::IsPortraitPhone() ? 25 : 30)) : "";
}

void Levels::Click() { LevelsPopup::Create(LevelsPopup::Step::List); }

void RemoveLevel::StaticClick(int index, std::function<void()> onLevelRemoved) {
    // The command can be disposed of while the question is still open, because the button's
    // function holds its own level and callback.
    const auto command = Make<RemoveLevel>(index, std::move(onLevelRemoved));
    command->Click();
    command->Dispose();
}

void RemoveLevel::Click() {
    const Ref<Project> project = EditorHelper::OpenProject();
    const Ref<Level> level = project ? project->building->Levels()[index_] : nullptr;
    const auto* shown = AbstractController::For<LevelController>(level.Get());
    if (!shown) return;
    // Holds the level, not its index, so that the answer still means the same level if the order
    // has changed.
    DialogButton remove("Delete", [level, removed = onLevelRemoved_] {
        if (Remove(level) && removed) removed();
    });
    remove.isDelete = true;
    MessageBox::Show({.title = I18n::Translate("#DeleteNamedItem", {shown->Title()}),
                      .buttons = {remove},
                      .cancelButton = DialogButton("Cancel"),
                      .hidePopups = false,
                      .isVertical = true});
}

}  // namespace app
