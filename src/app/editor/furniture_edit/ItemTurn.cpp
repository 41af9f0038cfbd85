/*
 * Lets an item be turned for show and, if wanted, writes that turn to the plan. The constructor
 * starts the rotation on the controller, Show() changes just what is seen, and Keep() makes the
 * undo step. The destructor cancels the shown rotation and redraws from the plan, so a turn that
 * wasn't kept vanishes.
 */
#include "app/editor/furniture_edit/ItemTurn.h"

#include <algorithm>
#include <cmath>

#include "app/editor/furniture/FitNotice.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/session/ProjectController.h"
#include "app/editor/walls/WallController.h"
#include "app/state/EditStep.h"

namespace app {

namespace {

// Else it is on its way to where it fits.
bool IsAlongAWall(const DraggableFurnitureController& item) {
    const AbstractRoomController* room = item.ParentPlain() ? item.ParentPlain()->ParentRoom() : nullptr;
    return room && std::ranges::any_of(room->WallSides(), [&](const auto& side) {
               const auto* face = AbstractController::For<WallSideController>(side.Get());
               // Parallel or square to a wall face, within one degree: 269.5 against 0 leaves -0.5
               // and counts, 178 against 90 leaves -2 and doesn't.
               return face && std::abs(std::remainder(item.Item().Rotation() - face->Angle(), 90.f)) < 1;
           });
}

}  // namespace

ItemTurn::ItemTurn(DraggableFurnitureController& item) : item_(&item) { item.StartRotate(); }

ItemTurn::~ItemTurn() {
    if (!IsAlive()) return;
    item_->CancelRotate();
    item_->OnDomainUpdate();
    item_->UpdateMarkersLater();
}

bool ItemTurn::IsAlive() const { return item_ && !item_->IsDisposed() && ProjectController::Instance(); }

void ItemTurn::Show(float degrees) {
    if (IsAlive()) item_->SetLocalRotationValue(degrees);
}

bool ItemTurn::Keep(float degrees, std::optional<Vec3> pivot) {
    if (!IsAlive() || AngleApart(degrees, item_->Item().Rotation()) < 1e-3f) return false;
    // Holds the item itself, as the step may give it another controller; that one is looked up
    // afterwards.
    const Ref<Furniture> turned(&item_->Item());
    EditStep step;
    Show(degrees);  // what stands on it is put down where it is seen
    item_->RotateTo(WrapDegrees(degrees), pivot);
    item_->EndRotate();
    const auto* wall = dynamic_cast<WallController*>(item_.Get());
    // Just a full-height wall can be refused; for other items `fits` is true.
    const bool fits = !wall || !wall->IsFullHeight() || AbstractRoomController::TryMoveWall(&wall->GetWall(), Vec2(0));
    if (!fits) step.RollBack();
    else if (const auto* now = AbstractController::For<DraggableFurnitureController>(turned.Get());
             now && IsAlongAWall(*now))
        FitNotice::ShowLater({FitNotice::TooLarge(turned)});
    return fits;
}

}  // namespace app
