/*
 * Runs the one-tap commands of the item menu: copying, mirroring, changing a door's swing,
 * bringing up the size handles and resetting sizes. When the selection changes, the first four
 * decide whether they are offered. A click then changes the plan within an EditStep, except for
 * the size handles, which change just the editor's mode. Selecting the copy and sliding it out
 * come after its step has ended.
 */
#include "app/editor/furniture_edit/ItemCommands.h"

#include <algorithm>

#include "app/editor/context_menu/ContextToolbar.h"
#include "app/editor/furniture/ProjectHelper.h"
#include "app/editor/furniture/drag/CarriedItems.h"
#include "app/editor/furniture_edit/AnimationHelper.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/session/ProjectController.h"
#include "app/editor/walls/WallController.h"
#include "app/state/EditStep.h"
#include "engine/input/Input.h"

namespace app {

// ---- CloneFurniture ----

void CloneFurniture::OnSelectionChanged() {
    FurnitureCommand::OnSelectionChanged();
    const auto face = activeController.As<WallSideController>();
    OfferIf(!IsMoldingClicked() && (!face || face->ParentWall()->IsEditable()));
}

void CloneFurniture::Click() {
    if (!ProjectController::Instance() || !furniture) return;
    Input::SkipSecondPress();  // it would select what lies behind the menu
    const Ref<Furniture> original = furniture;
    Ref<Furniture> copy;
    {
        EditStep step;
        copy = ProjectHelper::DuplicateFurniture(original);
        // It may meet other walls, or lie where none can.
        const auto* wall = AbstractController::For<WallController>(copy.Get());
        // A move by zero asks whether a wall can stand where the copy lies. If not, the step is
        // rolled back and the selection stays on the original.
        if (wall && wall->IsFullHeight() && !AbstractRoomController::TryMoveWall(copy.As<Wall>(), Vec2(0)))
            return step.RollBack();
    }
    auto* shown = AbstractController::For<DraggableFurnitureController>(copy.Get());
    if (!shown) return;
    EditorHelper::Selection()->Set(copy);
    // On a phone the free place beside the original is often behind the person.
    if (BaseEditorView* view = BaseEditorView::Current()) view->BringIntoSight(*shown);
    // The hole of a door or window is already where the copy belongs, and on another wall it has no way from here.
    const auto* before = AbstractController::For<DraggableFurnitureController>(original.Get());
    if (!copy.As<Opening>() && before && before->ParentPlain() == shown->ParentPlain())
        StartRoutine(RoutineHost(), AnimationHelper::SlideFrom(shown, original->Position()));
}

// ---- Flip ----

void Flip::StaticClick(Furniture& item) {
    const EditStep step;
    const auto* shown = AbstractController::For<DraggableFurnitureController>(&item);
    std::optional<CarriedItems> carried;
    // What the item carries is gathered before the scale changes, then mirrored, moved after the
    // item and put down, all within this step.
    if (shown) carried.emplace(*shown);
    item.SetScale(item.Scale() * Vec3(-1, 1, 1));
    if (carried) carried->Mirror(), carried->Follow(*shown), carried->PutDown();
}

void Flip::ChangeDirection(Furniture* item, bool isLeftHand) {
    // With a scale of x = 1 and `isLeftHand` true, false != true flips it; at x = -1 it already is
    // left-handed and no step is made.
    if (item && (item->Scale().x < 0) != isLeftHand) StaticClick(*item);
}

void Flip::OnSelectionChanged() {
    FurnitureCommand::OnSelectionChanged();
    SetVisible(KindOf(furniture) && KindOf(furniture)->AllowFlip());
}

void Flip::Click() {
    if (furniture) StaticClick(*furniture);
}

// ---- DoorDirection ----

void DoorDirection::OnSelectionChanged() {
    FurnitureCommand::OnSelectionChanged();
    SetVisible(Enabled() && furniture.As<Opening>() && KindOf(furniture) && KindOf(furniture)->IsDoorWithDirection());
}

void DoorDirection::Click() {
    const auto door = furniture.As<Opening>();
    if (!door || !ProjectController::Instance()) return;
    const EditStep step;
    // From x > 0 and not outside, the taps in the plan give: flip (x < 0), outside, flip back (x >
    // 0), inside again. Elsewhere each tap just flips.
    if (EditorHelper::IsFloor2D() && (door->Scale().x > 0) == door->OpenOutside())
        door->SetOpenOutside(!door->OpenOutside());
    else Flip::StaticClick(*door);
}

// ---- EnterResizeMode ----

void EnterResizeMode::OnSelectionChanged() {
    FurnitureCommand::OnSelectionChanged();
    SetVisible(Enabled() && activeController.As<DraggableFurnitureController>() && !furniture.As<Wall>());
}

void EnterResizeMode::Click() {
    Input::SkipSecondPress();  // it isn't meant for a wall's length behind the menu
    ContextToolbar::Hide();
    EditorHelper::SetResizeMode(true);
}

// ---- ResetSizeFurniture ----

bool ResetSizeFurniture::Visible() const {
    // Sizes are compared with a tolerance, so rounding doesn't bring the button up. Without
    // dimensions it stays hidden.
    return std::ranges::any_of(dims_, [](const auto& dim) { return !AlmostEqual(dim->Value(), dim->OriginalValue()); });
}

void ResetSizeFurniture::Click() {
    if (!ProjectController::Instance()) return;
    {
        // One step spans all the resets, and it has ended before `onClick_` runs.
        const EditStep step;
        for (const auto& dim : dims_) dim->Reset();
    }
    if (onClick_) onClick_();
}

void ResetSizeFurniture::Dispose() {
    // The list is emptied first, so a second call finds nothing left to dispose.
    for (const auto& dim : std::exchange(dims_, {}))
        if (!dim->IsDisposed()) dim->Dispose();
    DomainCommand::Dispose();
}

}  // namespace app
