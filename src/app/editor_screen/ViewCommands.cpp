#include "app/editor_screen/ViewCommands.h"

#include "app/editor/plan2d/Plan2DView.h"
#include "app/editor/walls/WallController.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/session/ProjectController.h"
#include "app/home/ProjectCommands.h"
#include "app/shell/App.h"
#include "app/shell/AppScreen.h"
#include "app/ui/popups/Dialog.h"
#include "document/core/Settings.h"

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
    if (session && session->IsModified()) NavigateMyProjects(session->project->roomType);
    else App::NavigateBack();
}

bool BackToAllRooms::Visible() const { return Command::Visible() && !IsBusy() && IsOneOfSeveralRooms(); }

void BackToAllRooms::Click() {
    LevelController* level = BaseEditorView::ViewLevel();
    if (BaseEditorView* view = BaseEditorView::Current(); view && level && level->Floor())
        view->PanToController(*level, level->Floor()->Center3(), false);
}

bool BackTo2D::Visible() const { return Command::Visible() && EditorHelper::Is3D() && !EditorHelper::RenderMode(); }

void BackTo2D::Click() {
    Dialog::HideAllPopups();
    Settings::Room2d3dClicked.Set(true);
    if (ProjectController* session = ProjectController::Instance())
        session->info.recent3DView = App::CurrentScreen()->CurrentViewName();
    App::CurrentScreen()->AddCustomParameter(Plan2DView::TargetPlainParamName, plain_);
    App::CurrentScreen()->SetCurrentView("Plan2DView");
}

bool Open2DView::IsValidWallFor2D(const WallSideController* side) {
    return side && !side->ParentWall()->GetWall().IsHidden() &&
           side->Side().Length() > ModelSettings::MinWallLengthFor2DView();
}

void Open2DView::OnSelectionChanged() {
    const auto side = activeController.As<WallSideController>();
    const bool isSurface = activeController.As<BasePlainController>() || activeController.As<LevelController>();
    SetVisible(EditorHelper::Is3D() && (side ? IsValidWallFor2D(side.Get()) : isSurface));
}

void Open2DView::Click() {
    const auto surface = activeController.As<BasePlainController>();
    Make<BackTo2D>(surface ? &surface->Plain() : nullptr)->Click();
}

bool BackTo3D::Visible() const {
    return Command::Visible() && EditorHelper::Is2D() && !EditorHelper::EditRoomModeStrict() &&
           EditorHelper::HasRooms();
}

void BackTo3D::Click() {
    Dialog::HideAllPopups();
    Settings::Room2d3dClicked.Set(true);
    ProjectController* session = ProjectController::Instance();
    if (!session) return;
    const std::string recent = session->info.recent3DView;
    const bool isWalk = (recent.empty() ? session->FixInitialViewName("") : recent) == "WalkView";
    const AbstractRoomController* room = BaseEditorView::ViewRoom();
    App::CurrentScreen()->SetCurrentView(isWalk && !(room && room->IsLevel()) ? "WalkView" : "PanoramaView");
}

}  // namespace app
