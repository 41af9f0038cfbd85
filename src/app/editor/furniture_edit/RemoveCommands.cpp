#include "app/editor/furniture_edit/RemoveCommands.h"

#include <algorithm>

#include "app/editor/furniture/ProjectHelper.h"
#include "app/editor/furniture/drag/Stacking.h"
#include "app/editor/furniture_edit/AnimationHelper.h"
#include "app/editor/plan2d/BlueprintCommands.h"
#include "app/editor/plan2d/Wall2DController.h"
#include "app/editor/plan2d/WallCommands.h"
#include "app/editor/plan2d/WallCorners.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/session/ProjectController.h"
#include "app/editor/walls/RoomSearch.h"
#include "app/state/EditStep.h"
#include "app/ui/popups/Dialog.h"
#include "document/core/AppSettingsController.h"
#include "engine/base/Frame.h"

namespace app {

namespace {

// What stands on a table or in a shelf, hangs before a panel or under a beam.
std::vector<DraggableFurnitureController*> ItemsOn(const DraggableFurnitureController& table) {
    constexpr float kAbove = .1f, kTouching = .005f;  // metres
    const ItemPlacement place = table.DomainPlacement();
    if (!table.Info() || !table.Info()->IsTablePlaneFurniture() || !place.plain) return {};
    const auto corners = table.CornersAt(place);
    const Quat back = glm::inverse(table.GetRotation(*place.plain, place.rotation, table.Item().Tilt()));
    Box box;
    for (const Vec3 corner : corners) box.Grow(back * corner);
    const auto holds = [&](Vec3 point) { return box.SquaredDistance(back * point) < kTouching * kTouching; };

    std::vector<BasePlainController*> surfaces{place.plain.Get()};
    if (place.IsOnWall())
        surfaces.push_back(
            RoomSearch::GetRoomByPosition((corners[0] + corners[7]) / 2.f, *table.ParentLevel())->Floor());
    std::vector<DraggableFurnitureController*> items;
    for (BasePlainController* surface : surfaces)
        for (const Furniture* item : surface->Plain().Furniture()) {
            auto* each = AbstractController::For<DraggableFurnitureController>(item);
            if (!each || each == &table || item->PlaneOffset() == 0) continue;
            const Vec3 foot = each->DomainPosition();
            if (holds(foot) || holds(foot + surface->Normal() * kAbove)) items.push_back(each);
        }
    return items;
}

}  // namespace

// ---- RemoveItem ----

void RemoveItem::Init() {
    commands_ = {Make<RemoveCorner>(), Make<RemoveWallSegment>(), Make<RemoveFurniture>(), Make<RemoveRoom>(),
                 Make<RemoveBlueprintInContextMenu>()};
}

Command& RemoveItem::CurrentCommand() const {
    const auto found = std::ranges::find_if(commands_, [](const auto& each) { return each->Enabled(); });
    return found == commands_.end() ? *commands_[0] : **found;
}

void RemoveItem::Click() { Ref<Command>(&CurrentCommand())->Click(); }

void RemoveItem::Dispose() {
    for (const auto& each : commands_) each->Dispose();
    Command::Dispose();
}

// ---- RemoveFurniture ----

void RemoveFurniture::Click() {
    const bool isGiven = controller_ && !controller_->IsDisposed();
    Ref<AbstractController> target = (isGiven ? controller_ : activeController).As<AbstractController>();
    if (!ProjectController::Instance() || !target || target->IsDisposed() || Frame::Now() - clickedAt_ <= .5) return;
    clickedAt_ = Frame::Now();

    const bool hideDialogs = hideDialogs_;  // which may end this command
    if (const auto inPlan = target.As<Wall2DController>()) target = &inPlan->ParentWall();
    if (resetSelection_) EditorHelper::Selection()->Set(nullptr);
    if (hideDialogs) Dialog::HideAllPopups();
    if (const auto face = target.As<WallSideController>()) WallCorners::Remove(&face->ParentWall()->GetWall());
    else RemoveSeen(*target);
}

void RemoveFurniture::Remove(AbstractController& target) {
    const EditStep step;
    if (const auto* table = dynamic_cast<DraggableFurnitureController*>(&target))
        for (const auto* each : ItemsOn(*table))
            each->Item().SetPlaneOffset(Stacking(*each).OwnOffset(each->DomainPlacement()));
    ProjectHelper::ReplaceFurnitureInProject(target.Domain().As<Furniture>(), nullptr,
                                             target.ParentLevel()->GetLevel());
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
    StartRoutine(RoutineHost(), AnimationHelper::ShowRemoved(&target, explodes));
    Remove(target);
    if (hasPrice) PricedItemRemoved.Raise();
}

}  // namespace app
