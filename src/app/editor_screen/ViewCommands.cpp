#include "app/editor_screen/ViewCommands.h"

#include "app/editor/session/BaseEditorView.h"
#include "app/editor/session/ProjectController.h"
#include "app/home/ProjectCommands.h"
#include "app/shell/App.h"
#include "engine/input/Input.h"

namespace app {

namespace {

bool IsOneOfSeveralRooms() {
    const AbstractRoomController* room = BaseEditorView::ViewRoom();
    return room && !room->IsLevel() && BaseEditorView::ViewLevel()->Rooms().Count() > 1;
}
// Photos are taken, and rooms are edited, to their end.
bool IsBusy() { return EditorHelper::RenderMode() || EditorHelper::EditRoomModeStrict(); }

}  // namespace

bool CloseEditor::Visible() const {
    return Command::Visible() && App::CanNavigateBack() && !IsBusy() && !IsOneOfSeveralRooms();
}

void CloseEditor::Click() {
    const ProjectController* session = ProjectController::Instance();
    // What was made or changed is found in its list.
    if (session && session->info.hasChanged) NavigateMyProjects(session->project->roomType);
    else App::NavigateBack();
}

bool BackToAllRooms::Visible() const { return Command::Visible() && !IsBusy() && IsOneOfSeveralRooms(); }

void BackToAllRooms::Click() {
    Input::SkipSecondPress();  // the way out of the editor has the same place
    EditorHelper::Selection()->Set(nullptr);
    LevelController* level = BaseEditorView::ViewLevel();
    if (BaseEditorView* view = BaseEditorView::Current(); view && level && level->Floor())
        view->PanToController(*level, level->Floor()->Center3(), false);
}

}  // namespace app
