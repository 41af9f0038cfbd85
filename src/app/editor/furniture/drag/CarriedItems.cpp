#include "app/editor/furniture/drag/CarriedItems.h"

#include <algorithm>

#include "app/editor/furniture/DraggableFurnitureController.h"
#include "app/editor/furniture/drag/Stacking.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/walls/RoomSearch.h"
#include "document/core/VectorUtils.h"

namespace app {

namespace {

Vec3 MiddleOf(const std::array<Vec3, 8>& box) { return (box[0] + box[7]) / 2.f; }
Vec3 FootOf(const DraggableFurnitureController& item) {
    const ItemPlacement place = item.ShownPlacement();
    return item.GetPosition(place.point, *place.plain, place.offset);
}

}  // namespace

std::vector<DraggableFurnitureController*> CarriedItems::StandingOn(const DraggableFurnitureController& carrier) {
    const FurnitureInfo* kind = carrier.Info();
    const ItemPlacement place = carrier.ShownPlacement();
    if (!kind || !kind->IsTablePlaneFurniture() || kind->IsCarpet() || carrier.Item().Info()->IsFloorPanel() ||
        !place.plain || place.IsOnCeiling())
        return {};
    std::vector rooms{RoomSearch::GetRoomByPosition(MiddleOf(carrier.CornersAt(place)), *carrier.ParentLevel()),
                      place.plain->ParentRoom()};
    if (rooms[0] == rooms[1] || !rooms[1]) rooms.pop_back();
    std::vector<DraggableFurnitureController*> items;
    for (const AbstractRoomController* room : rooms)
        for (auto* each : room->Floor()->Furniture().All<DraggableFurnitureController>())
            if (each != &carrier && Stacking(*each).RestsOn(carrier)) items.push_back(each);
    return items;
}

CarriedItems::CarriedItems(const DraggableFurnitureController& carrier) {
    const ItemPlacement place = carrier.ShownPlacement();
    for (auto* each : StandingOn(carrier))
        items_.push_back({each,
                          TurnAbout(kUp, -place.Heading()) * (FootOf(*each) - MiddleOf(carrier.CornersAt(place))),
                          each->ShownPlacement().rotation - place.Heading()});
}

CarriedItems::~CarriedItems() {
    for (const Carried& each : items_)
        if (each.item) each.item->ShowAt({});
}

bool CarriedItems::Holds(const DraggableFurnitureController& item) const {
    return std::ranges::any_of(items_, [&](const Carried& each) { return each.item.Get() == &item; });
}

void CarriedItems::Follow(const DraggableFurnitureController& carrier) {
    if (items_.empty()) return;
    const ItemPlacement place = carrier.ShownPlacement();
    const Vec3 middle = MiddleOf(carrier.CornersAt(place));
    for (const Carried& each : items_) {
        BasePlainController* floor = each.item ? each.item->ParentPlain() : nullptr;
        if (!floor) continue;
        const Vec3 foot = middle + TurnAbout(kUp, place.Heading()) * each.place;
        each.item->ShowAt(ItemPlacement{floor, floor->ProjectTo2D(foot), foot.y - floor->ProjectTo3D({}).y,
                                        WrapDegrees(place.Heading() + each.rotation)});
    }
}

void CarriedItems::PutDown() {
    for (const Carried& each : std::exchange(items_, {}))
        if (each.item) each.item->PutDown();
}

}  // namespace app
