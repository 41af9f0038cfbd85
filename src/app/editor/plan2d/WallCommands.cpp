/*
 * Turns button presses into changes of the plan. What a removal acts on is looked up in the
 * selection whenever a button is shown or pressed, so the commands hold no state of their own.
 * Walls are handed to WallCorners, while a room is removed through its own controller. Where a
 * message box asks first, the work happens later, in the callbacks of its buttons.
 */
#include "app/editor/plan2d/WallCommands.h"

#include <algorithm>

#include "app/editor/plan2d/Wall2DController.h"
#include "app/editor/plan2d/WallCorners.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/session/EditingContext.h"
#include "app/state/SelectionManager.h"
#include "app/ui/popups/MessageBox.h"
#include "app/ui/popups/NotificationBox.h"
#include "engine/input/Input.h"

namespace app {

namespace {

template <class T>
T* Selected() {
    // Null without a selection manager, for another kind of controller and for a disposed one. The
    // result is a bare pointer that keeps nothing alive, so use it at once and look it up again
    // later.
    SelectionManager* selection = EditorHelper::Selection();
    const Ref<T> active = selection ? selection->ActiveController().As<T>() : nullptr;
    return active && !active->IsDisposed() ? active.Get() : nullptr;
}

AbstractRoomController* SelectedRoom() {
    const auto* floor = Selected<FloorController>();
    // The selected floor stands for its room. That of the level itself doesn't count as one.
    AbstractRoomController* room = floor ? floor->ParentRoom() : nullptr;
    return room && !room->IsLevel() ? room : nullptr;
}

using Action = std::function<void()>;

}  // namespace

bool DrawWall::Selected() const { return EditorHelper::DrawWallsMode(); }

void DrawWall::Click() {
    Input::SkipSecondPress();  // it would end at once what has begun
    EditorHelper::SetDrawWallsMode(!EditorHelper::DrawWallsMode());
}

bool RemoveCorner::Visible() const {
    const auto* wall = Selected<Wall2DController>();
    return Command::Visible() && wall && WallCorners::CanRemoveCorner({&wall->GetWall(), wall->HeldAt()});
}

void RemoveCorner::Click() {
    const auto* wall = Selected<Wall2DController>();
    // A selected body does nothing here. The notice appears only when a removal was tried and
    // refused.
    if (wall && wall->IsCornerClicked() && !WallCorners::RemoveCorner({&wall->GetWall(), wall->HeldAt()}))
        NotificationBox::Show("#NoRoomThere", true);  // for the wall in its place
}

bool RemoveWallSegment::Visible() const {
    const auto* wall = Selected<Wall2DController>();
    return Command::Visible() && wall && !wall->IsCornerClicked();
}

void RemoveWallSegment::Click() {
    const auto* shown = Selected<Wall2DController>();
    if (!shown) return;
    // The callbacks outlive this method, so they hold the wall by a Ref and don't touch `shown`.
    const Ref<Wall> wall = &shown->GetWall();
    const Action remove = [wall] { WallCorners::Remove(wall); }, hide = [wall] { wall->SetIsHidden(true); };
    // Hiding is no alternative for a wall that is hidden already.
    if (wall->IsHidden() || shown->ParentWall().IsSeparateWall()) return remove();
    MessageBox::Show({.title = "#WantToRemoveWallMessage",
                      .buttons = {DialogButton("#RemoveWall", remove), DialogButton("#HideWall", hide)},
                      .cancelButton = DialogButton("Cancel"),
                      .activeButton = 1,
                      .isVertical = true});
}

bool RemoveRoom::Visible() const {
    const AbstractRoomController* room = SelectedRoom();
    if (!Command::Visible() || !room || !EditorHelper::IsFloor2D()) return false;
    LevelPlan& plan = room->ParentLevel()->Plan();
    // One such side is enough. A room without contour sides gets no button, as any_of is false for
    // an empty range.
    return std::ranges::any_of(room->ContourWallSides(),
                               [&](const auto& side) { return plan.Around(side.Raw()).size() == 1; });
}

void RemoveRoom::Click() {
    // The room is looked up when the button is pressed, since the selection may have changed while
    // the question was open.
    DialogButton remove("Delete", Action([] {
                            AbstractRoomController* room = SelectedRoom();
                            if (!room) return;
                            room->Remove();
                            LevelController* level = EditingContext::EditingLevel();
                            if (BaseEditorView* view = BaseEditorView::Current(); view && level)
                                view->PanToController(*level, level->Floor()->Center3(), false);
                        }));
    remove.isDelete = true;
    MessageBox::Show({.title = "#DeleteRoom", .buttons = {remove}, .cancelButton = DialogButton("Cancel")});
}

}  // namespace app
