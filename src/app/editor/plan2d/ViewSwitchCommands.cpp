/*
 * Switches between the 3D views and the plan. ShowPlan and Show3D do the switching, and the
 * buttons end in one of them, except EnterRoom, which only pans the current view. ShowPlan notes
 * in the session which 3D view it leaves, and Show3D reads that note to return there. The surface
 * to be shown travels as a parameter of the screen, which is set before the view changes. Whether
 * a button shows depends on the current view and, for some, on the selection.
 */
#include "app/editor/plan2d/ViewSwitchCommands.h"

#include "app/editor/context_menu/ContextToolbar.h"
#include "app/editor/dimensions/DimensionCommands.h"
#include "app/editor/furniture/OpeningFurnitureController.h"
#include "app/editor/furniture/ProjectHelper.h"
#include "app/editor/plan2d/OpenOutline.h"
#include "app/editor/plan2d/Plan2DView.h"
#include "app/editor/plan2d/PlanEdit.h"
#include "app/editor/session/EditingContext.h"
#include "app/editor/session/ProjectController.h"
#include "app/shell/App.h"
#include "app/shell/AppScreen.h"
#include "app/ui/popups/Dialog.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/core/Settings.h"
#include "engine/input/Input.h"

namespace app {

namespace {

// A closing wall that is longer is hidden: the room is open there. Metres.
constexpr float kLongestGap = .5f;

// One undo step. False, and nothing has changed, when no room comes of it.
bool CloseWalls(LevelController& level) {
    Level& plan = level.GetLevel();
    std::vector<OpenOutline::Line> walls;
    // Walls below full height are left out, so a gap beside one of them counts as open.
    for (const Wall* wall : plan.Walls())
        if (WallController::IsFullHeight(*wall, plan)) walls.emplace_back(wall->Start(), wall->End());
    const auto closing = OpenOutline::FindClosing(walls);
    return closing && PlanEdit::Try([&] {
               PlanEdit edit(level);
               const auto wall =
                   ProjectHelper::CreateWall(closing->first, closing->second, plan.Height(), 0, nullptr, false, false);
               wall->SetIsHidden(wall->Length() > kLongestGap);
               plan.Walls().Add(wall);
               // Applying the wall isn't enough: unless the plan then has a room, the attempt
               // fails and the wall goes again.
               return edit.Apply({.wall = wall, .isDrawn = true}) && plan.Rooms().Count() > 0;
           });
}

}  // namespace

void ShowPlan(const Ref<AbstractPlain>& plain) {
    Dialog::HideAllPopups();
    Settings::Room2d3dClicked.Set(true);
    ProjectController* session = ProjectController::Instance();
    if (!session) return;
    // Only a 3D view is noted. Going from one plan to another, as NextWall2D does, keeps the
    // earlier note.
    if (EditorHelper::Is3D()) session->info.recent3DView = App::CurrentScreen()->CurrentViewName();
    App::CurrentScreen()->AddCustomParameter(Plan2DView::TargetPlainParamName, plain);
    App::CurrentScreen()->SetCurrentView("Plan2DView", true);
}

void BackTo2D::Click() {
    Input::SkipPressesUntilShown();  // the way back has the same place
    ShowPlan();
}

bool BackTo2D::VisibleExternal() { return EditorHelper::Is3D() && !EditorHelper::RenderMode(); }

bool Open2DView::IsValidWallFor2D(const WallSideController* side) {
    return side && !side->ParentWall()->GetWall().IsHidden() &&
           side->Side().Length() > ModelSettings::MinWallLengthFor2DView();
}

void Open2DView::OnSelectionChanged() {
    // A face of a wall is judged by its wall, so a hidden or short one shows no button. Another
    // surface, or the whole level, needs no more than to be selected.
    const auto side = activeController.As<WallSideController>();
    const bool isSurface = activeController.As<BasePlainController>() || activeController.As<LevelController>();
    SetVisible(EditorHelper::Is3D() && (side ? IsValidWallFor2D(side.Get()) : isSurface));
}

void Open2DView::Click() {
    // A selected level is no surface, so it gives null and the viewed floor is shown.
    const auto surface = activeController.As<BasePlainController>();
    ShowPlan(surface ? &surface->Plain() : nullptr);
}

void Show3D() {
    Dialog::HideAllPopups();
    Settings::Room2d3dClicked.Set(true);
    ProjectController* session = ProjectController::Instance();
    if (!session) return;
    // The order matters: CloseWalls changes the plan, so it is reached only when there are no
    // rooms and nobody is merely visiting.
    if (!EditorHelper::HasRooms() && (EditorHelper::IsVisitRoomMode() || !CloseWalls(*BaseEditorView::ViewLevel()))) {
        if (!Dialog::IsShownModal()) NotificationBox::Show("#CreateRoomToSwitchTo3D", true);
        return;
    }
    const std::string recent = session->info.recent3DView;
    // With no view noted yet, the session names the one to begin with.
    const bool isWalk = (recent.empty() ? session->FixInitialViewName("") : recent) == "WalkView";
    const AbstractRoomController* room = BaseEditorView::ViewRoom();
    Input::SkipPressesUntilShown();  // the first picture takes a while, and the way back has the same place
    // Walking needs a room: where the whole level is viewed, the panorama is shown even if the
    // walk was left last.
    App::CurrentScreen()->SetCurrentView(isWalk && !(room && room->IsLevel()) ? "WalkView" : "PanoramaView");
    // Raised only after a switch; the early returns above don't get here.
    BackTo3D::Switched.Raise();
}

bool BackTo3D::VisibleExternal() { return EditorHelper::Is2D() && !EditorHelper::EditRoomModeStrict(); }

bool BackTo3DFromProjection::Visible() const {
    return Command::Visible() && (EditorHelper::IsWall2D() || EditorHelper::IsCeiling2D());
}

void BackTo3DFromProjection::Click() {
    Input::SkipSecondPress();  // the way out of the editor has the same place
    Show3D();
}

bool NextWall2D::Visible() const { return Command::Visible() && EditorHelper::IsWall2D(); }

void NextWall2D::Click() {
    auto* shown = dynamic_cast<WallSideController*>(EditingContext::CurrentPlain());
    if (!shown) return;
    std::vector<WallSideController*> faces;
    // A separate wall has no room around it, so one goes between its own faces. Otherwise the
    // faces are those along the contour of the viewed room.
    if (shown->ParentWall()->IsSeparateWall())
        for (const auto& face : shown->ParentWall()->Sides()) faces.push_back(face.Get());
    else
        for (const auto& side : BaseEditorView::ViewRoom()->ContourWallSides())
            faces.push_back(AbstractController::For<WallSideController>(side.Get()));
    if (!isPrev_) std::ranges::reverse(faces);
    const auto at = std::ranges::find(faces, shown);
    if (at == faces.end()) return;
    // The shown face goes to the end, so the search begins beside it and goes once around. From A,
    // B, C, D with B shown, the previous way gives C, D, A, B and tries C first; the other way,
    // reversed before, gives A, D, C, B and tries A first.
    std::ranges::rotate(faces, at + 1);
    // Hidden and short walls are skipped, and so is a side without a controller. If no face will
    // do, the shown one is shown again.
    const auto next = std::ranges::find_if(faces, Open2DView::IsValidWallFor2D);
    ShowPlan(&(next == faces.end() ? shown : *next)->Plain());
}

AbstractController* EnterRoom::SelectedRoomOrDoorController() {
    AbstractController* active = ActiveController();
    if (EditorHelper::Is2D()) {
        const auto* floor = dynamic_cast<FloorController*>(active);
        AbstractRoomController* room = floor ? floor->ParentRoom() : dynamic_cast<AbstractRoomController*>(active);
        // The only room of a level gives no target, nor does the level itself, though it is a room
        // controller, too.
        const bool isOneOfSeveral =
            room && !room->IsLevel() && !room->IsDisposed() && room->ParentLevel()->Rooms().Count() != 1;
        return isOneOfSeveral ? room : nullptr;
    }
    auto* door = dynamic_cast<OpeningFurnitureController*>(active);
    // In 3D a window doesn't count, nor does a door on the inner side of an external wall, as no
    // room lies behind it.
    const bool leadsOn = door && door->Info() && door->Info()->IsDoorOrArch() && door->ParentWallSide() &&
                         !door->ParentWallSide()->IsInnerSideOfExternalWall();
    return leadsOn ? door : nullptr;
}

bool EnterRoom::Visible() const {
    if (!DomainCommand::Visible()) return false;
    auto* plan = dynamic_cast<Plan2DView*>(BaseEditorView::Current());
    // In the plan the button also needs a view that can be normalized; other views don't ask this.
    return !plan || plan->CanNormalize();
}

void EnterRoom::Click() {
    ContextToolbar::Hide();
    AbstractController* target = SelectedRoomOrDoorController();
    if (!target || !BaseEditorView::Current()) return;
    const auto* room = dynamic_cast<AbstractRoomController*>(target);
    // A room is approached at the middle of its floor, a door where it stands.
    BaseEditorView::Current()->PanToController(*target, room ? room->Floor()->Center3() : target->Owner().Position(),
                                               true);
}

}  // namespace app
