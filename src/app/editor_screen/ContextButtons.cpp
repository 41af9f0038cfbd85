/*
 * Answers the questions that decide whether certain buttons of the selection menu are offered.
 * Nothing is stored: each call reads the present selection and view from EditorHelper.
 */
#include "app/editor_screen/ContextButtons.h"

#include "app/editor/session/BaseEditorView.h"
#include "app/state/SelectionManager.h"

namespace app::ContextButtons {

namespace {

// Null without a selection manager, which the callers below take as nothing being active.
Ref<IDomainController> Active() {
    SelectionManager* selection = EditorHelper::Selection();
    return selection ? selection->ActiveController() : nullptr;
}

}  // namespace

bool IsFloorClicked() { return EditorHelper::Selection() && EditorHelper::Selection()->GetClicked().As<Floor>(); }

bool IsFloorOfViewedRoomClicked() { return IsFloorClicked() && !EditorHelper::ViewedRoom().As<Level>(); }

bool IsRoomActive() { return bool(Active().As<AbstractRoomController>()); }

bool MayChooseRoomType() {
    const Ref<Level> level = EditorHelper::ViewedLevel();
    if (!level) return false;
    const auto& rooms = level->Rooms();
    // A level without rooms passes only as a floor plan; a single room passes while its type is
    // still empty.
    return rooms.Count() > 1 || level->RoomType() == RoomTypes::FloorPlan ||
           (rooms.Count() == 1 && rooms[0]->RoomType().empty());
}

bool IsBlueprintActive() {
    const LevelController* level = EditorHelper::IsOpeningBlueprint() ? BaseEditorView::ViewLevel() : nullptr;
    return level && level->Blueprint() && level->Blueprint() == Active().Get();
}

}  // namespace app::ContextButtons
