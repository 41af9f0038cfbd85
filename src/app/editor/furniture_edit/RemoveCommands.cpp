/*
 * Removes whatever is selected and lets the things that leaned on it settle. RemoveItem passes a
 * click to the first of its commands that is enabled. RemoveFurniture::Click() finds the target,
 * clears selection and popups, then hands a wall face to WallCorners and the rest to RemoveSeen(),
 * which starts the animation and calls Remove() for the change itself. Remove() must find what the
 * item carries, and what hangs before it, while the item is still in the plan.
 */
#include "app/editor/furniture_edit/RemoveCommands.h"

#include <algorithm>

#include "app/editor/furniture/ProjectHelper.h"
#include "app/editor/furniture/drag/CarriedItems.h"
#include "app/editor/furniture/drag/Stacking.h"
#include "app/editor/furniture_edit/AnimationHelper.h"
#include "app/editor/plan2d/BlueprintCommands.h"
#include "app/editor/plan2d/Wall2DController.h"
#include "app/editor/plan2d/WallCommands.h"
#include "app/editor/plan2d/WallCorners.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/scene/SceneUpdates.h"
#include "app/editor/session/ProjectController.h"
#include "app/state/EditStep.h"
#include "app/ui/popups/Dialog.h"
#include "document/core/AppSettingsController.h"
#include "engine/base/Frame.h"
#include "engine/input/Input.h"

namespace app {

namespace {

constexpr float kTouching = .005f;  // metres

// On its surface, and a little around it: what touches only its edge may hang on that.
Box OutlineOf(const DraggableFurnitureController& item) {
    const ItemPlacement place = item.DomainPlacement();
    Box box;
    for (const Vec3 corner : item.CornersAt(place)) box.Grow(Vec3(Vec2(place.plain->ProjectTo2D(corner)), 0));
    // Grows the box by 5 mm on each side: one from 0 to .6 becomes -.005 to .605.
    return Box::Around(box.Center(), box.Size() + 2 * kTouching);
}

// What hangs before a panel, under a beam, or lies across a small block.
std::vector<Ref<DraggableFurnitureController>> ItemsBefore(const DraggableFurnitureController& panel) {
    constexpr float kAbove = .1f;  // metres
    const ItemPlacement place = panel.DomainPlacement();
    if (!panel.Info() || !panel.Info()->IsTablePlaneFurniture() || !place.plain) return {};
    // Turns points back into the panel's own directions, where its box lies straight even if the
    // panel is turned or tilted.
    const Quat back = glm::inverse(panel.GetRotation(*place.plain, place.rotation, panel.Item().Tilt()));
    Box box;
    for (const Vec3 corner : panel.CornersAt(place)) box.Grow(back * corner);
    const auto holds = [&](Vec3 point) { return box.SquaredDistance(back * point) < kTouching * kTouching; };

    // Of a clock, just the edge may be before it, or before a shelf that comes to the wall as well. Only those are
    // asked what holds them, which takes long.
    Box coming = OutlineOf(panel);
    // Held here means that the outlines meet and that the item's offset is, within 5 mm, the one
    // at which Stacking would put it.
    const auto isHeld = [&](const DraggableFurnitureController& item) {
        const ItemPlacement there = item.DomainPlacement();
        return there.IsOnWall() && coming.Overlaps(OutlineOf(item)) &&
               std::abs(Stacking(item).OffsetAt(there) - there.offset) < kTouching;
    };

    std::vector<const Furniture*> hanging;
    // An item with offset 0 lies on the plane itself, so it has nowhere to move back to.
    for (const Furniture* item : place.plain->Plain().Furniture())
        if (item->PlaneOffset() != 0) hanging.push_back(item);
    std::ranges::stable_sort(hanging, {}, &Furniture::PlaneOffset);  // a shelf comes to the wall before its clock
    std::vector<Ref<DraggableFurnitureController>> items;
    for (const Furniture* item : hanging) {
        auto* each = AbstractController::For<DraggableFurnitureController>(item);
        if (!each || each == &panel) continue;
        const Vec3 foot = each->DomainPosition();
        // Two points are tried, the item's position and one 10 cm out along the plane's normal,
        // before the slower question of what holds it.
        if (!holds(foot) && !holds(foot + place.plain->Normal() * kAbove) && !isHeld(*each)) continue;
        items.emplace_back(each);
        // The shelf moves too, so its outline joins the search and the clock before it is found
        // later in this same loop.
        if (each->Info() && each->Info()->IsTablePlaneFurniture()) coming.Grow(OutlineOf(*each));
    }
    return items;
}

}  // namespace

// ---- RemoveItem ----

void RemoveItem::Init() {
    // The order decides: where several are enabled, the earlier one gets the click.
    commands_ = {Make<RemoveCorner>(), Make<RemoveWallSegment>(), Make<RemoveFurniture>(), Make<RemoveRoom>(),
                 Make<RemoveBlueprintInContextMenu>()};
}

Command& RemoveItem::CurrentCommand() const {
    const auto found = std::ranges::find_if(commands_, [](const auto& each) { return each->Enabled(); });
    // With none enabled the first still stands in, so that Enabled(), Visible() and the log always
    // have a command to ask.
    return found == commands_.end() ? *commands_[0] : **found;
}

void RemoveItem::Click() {
    Input::SkipSecondPress();  // it isn't meant for what lies behind
    // The Ref keeps the command alive through its own click, which may clear the selection and
    // close the menu.
    Ref<Command>(&CurrentCommand())->Click();
}

void RemoveItem::Dispose() {
    for (const auto& each : commands_) each->Dispose();
    Command::Dispose();
}

// ---- RemoveFurniture ----

void RemoveFurniture::Click() {
    const bool isGiven = controller_ && !controller_->IsDisposed();
    Ref<AbstractController> target = (isGiven ? controller_ : activeController).As<AbstractController>();
    // Drops a second tap that comes within .5 of the last on the frame clock: after one at 10.0,
    // 10.4 is ignored and 10.6 counts. The initial minus infinity lets the first tap through.
    if (!ProjectController::Instance() || !target || target->IsDisposed() || Frame::Now() - clickedAt_ <= .5) return;
    clickedAt_ = Frame::Now();

    const bool hideDialogs = hideDialogs_;  // which may end this command
    if (const auto inPlan = target.As<Wall2DController>()) target = &inPlan->ParentWall();
    if (resetSelection_) EditorHelper::Selection()->Set(nullptr);
    if (hideDialogs) Dialog::HideAllPopups();
    if (const auto face = target.As<WallSideController>()) WallCorners::Remove(&face->ParentWall()->GetWall());
    else RemoveSeen(*target);
}

// The order matters: find the dependants, take the item out, settle what it carried, update the
// scene, and then move back what hung before it. All of it is one undo step.
void RemoveFurniture::Remove(AbstractController& target) {
    const EditStep step;
    std::optional<CarriedItems> carried;
    std::vector<Ref<DraggableFurnitureController>> before;
    if (const auto* item = dynamic_cast<DraggableFurnitureController*>(&target)) {
        carried.emplace(*item);
        before = ItemsBefore(*item);
        // What is carried is left to SettleOn(), and what another item carries stays where it is.
        std::erase_if(before, [&](const auto& each) {
            // A vase stays on its table when the chair below that goes.
            const auto* carrier = Stacking(*each).Carrier();
            return carried->Holds(*each) || (carrier && carrier != item);
        });
    }
    ProjectHelper::ReplaceFurnitureInProject(target.Domain().As<Furniture>(), nullptr,
                                             target.ParentLevel()->GetLevel());
    if (carried) carried->SettleOn(nullptr);
    if (!before.empty()) SceneUpdates::DomainUpdate();
    for (const auto& each : before) {
        ItemPlacement place = each->DomainPlacement();
        // Moves towards the plane but never away from it: .30 with room down to .02 becomes .02,
        // while .30 stays if Stacking says .35. The list runs from the plane outwards, so a shelf
        // has moved before its clock is measured.
        place.offset = std::min(place.offset, Stacking(*each).OffsetAt(place));
        each->PutAt(place);
    }
}

void RemoveFurniture::RemoveSeen(AbstractController& target) {
    const Ref<Furniture> item = target.Domain().As<Furniture>();
    if (!item) return;
    if (const auto strip = item.As<Plinth>()) {
        const EditStep step;
        return strip->SetIsHidden(true);
    }

    const FurnitureVariationInfo* variation = item->Info();
    const bool isAlive = variation && variation->item && variation->item->IsAlive();
    const bool hasPrice = variation && variation->UIPrice() > 0;
    const bool explodes = AppSettingsController::AppSettingsData().explosionDelete && !isAlive;
    // Started before Remove(), while the target is still in the plan to be shown going.
    StartRoutine(RoutineHost(), AnimationHelper::ShowRemoved(&target, explodes));
    Remove(target);
    if (hasPrice) PricedItemRemoved.Raise();
}

}  // namespace app
