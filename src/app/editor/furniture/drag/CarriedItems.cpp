#include "app/editor/furniture/drag/CarriedItems.h"

#include <algorithm>

#include "app/editor/furniture/DraggableFurnitureController.h"
#include "app/editor/furniture/PlaceSearch.h"
#include "app/editor/furniture/drag/Stacking.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/scene/SceneUpdates.h"
#include "app/editor/walls/RoomSearch.h"
#include "document/furnishing/FitInside.h"

namespace app {

namespace {

constexpr float kThin = .03f;  // metres

Vec3 MiddleOf(const std::array<Vec3, 8>& box) { return (box[0] + box[7]) / 2.f; }
Vec3 FootOf(const DraggableFurnitureController& item) {
    const ItemPlacement place = item.ShownPlacement();
    return item.GetPosition(place.point, *place.plain, place.offset);
}

float BottomOf(const DraggableFurnitureController& item) {
    return std::ranges::min(item.CornersAt(item.ShownPlacement()), {}, &Vec3::y).y;
}

bool IsBelowOthers(const DraggableFurnitureController& item) {
    const FurnitureInfo* kind = item.Info();
    return kind && (kind->IsTablePlaneFurniture() || kind->IsPrimitive() || item.Item().Info()->IsFloorPanel());
}

DraggableFurnitureController* ShownOf(const Ref<Furniture>& item) {
    return AbstractController::For<DraggableFurnitureController>(item.Get());
}

std::vector<DraggableFurnitureController*> StandingOn(const DraggableFurnitureController& carrier) {
    const ItemPlacement place = carrier.ShownPlacement();
    if (!IsBelowOthers(carrier) || carrier.Info()->IsCarpet() || carrier.Item().Info()->IsFloorPanel() ||
        !place.plain || place.IsOnCeiling())
        return {};
    std::vector rooms{RoomSearch::GetRoomByPosition(MiddleOf(carrier.CornersAt(place)), *carrier.ParentLevel()),
                      place.plain->ParentRoom()};
    if (rooms[0] == rooms[1] || !rooms[1]) rooms.pop_back();
    std::vector<DraggableFurnitureController*> items;
    for (const AbstractRoomController* room : rooms)
        for (auto* each : room->Floor()->Furniture().All<DraggableFurnitureController>())
            if (each != &carrier && Stacking(*each).RestsOn(carrier)) items.push_back(each);
    // A hob may have been pushed below pots that stood there, which reach into it since.
    std::ranges::stable_sort(items, {},
                             [](const auto* each) { return FootOf(*each).y - (IsBelowOthers(*each) ? kThin : 0); });
    return items;
}

Point MiddleBelow(const DraggableFurnitureController& carrier, const ItemPlacement& place) {
    return place.plain->ProjectTo2D(MiddleOf(carrier.CornersAt(carrier.ShownPlacement())));
}

// The nearest place at which all of it is above the carrier, if that is large enough.
std::optional<Point> PointAbove(const DraggableFurnitureController& carrier, const DraggableFurnitureController& item,
                                const ItemPlacement& place) {
    std::vector<Vec2> top, shape;
    const auto box = carrier.CornersAt(carrier.ShownPlacement());
    for (size_t corner = 4; corner < 8; corner++) top.push_back(place.plain->ProjectTo2D(box[corner]));
    for (const Vec3 corner : item.CornersAt(place)) shape.push_back(place.plain->ProjectTo2D(corner) - place.point);
    const auto inside = FitInside(top, shape).Nearest(place.point);
    return inside ? std::optional(Point(*inside)) : std::nullopt;
}

// On that very carrier: neither on the chair that stands below its edge nor on a table above it. On a narrower one than
// before nothing hangs over the edge. What it can't carry, such as a plant in a table's place, goes to free floor.
ItemPlacement PlaceOn(const DraggableFurnitureController& carrier, const DraggableFurnitureController& item,
                      const CarriedItems& all, ItemPlacement place, bool isNarrower, float highest) {
    const Stacking onAny(item, &all), onCarrier(item, &all, &carrier);
    const float height = item.GetDimensions().Size().y;
    const auto stands = [&](ItemPlacement& there, bool isFirm) {
        there.offset = onCarrier.OffsetAt(there, nullptr, highest);
        return there.offset > onCarrier.OwnOffset(there) && (!isFirm || onCarrier.IsFirmAt(there)) &&
               onAny.OffsetAt(there, nullptr, std::min(there.offset + height, highest)) < there.offset + kThin;
    };
    if (stands(place, isNarrower)) return place;
    const Point from = PointAbove(carrier, item, place).value_or(place.point), middle = MiddleBelow(carrier, place);
    for (const bool isFirm : {true, false})
        for (float share = 0; share < 1.05f; share += .1f) {
            ItemPlacement there = place;
            there.point = Point(glm::mix(Vec2(from), Vec2(middle), share));
            if (stands(there, isFirm)) return there;
        }
    place.offset = onAny.OwnOffset(place);
    const AbstractRoomController* room =
        RoomSearch::GetRoomByPosition(place.plain->ProjectTo3D(place.point), *item.ParentLevel());
    return PlaceSearch(item.Item(), *room, &item.Item()).Near(place).value_or(place);
}

// A plant that reaches over its table gives way to the wall to which that is pushed, as far as it stands on it.
ItemPlacement OutOfWalls(const DraggableFurnitureController& item, const CarriedItems& all,
                         const ItemPlacement& place) {
    const Vec3 foot = place.plain->ProjectTo3D(place.point);
    const AbstractRoomController* room = RoomSearch::GetRoomByPosition(foot, *item.ParentLevel());
    if (room->IsLevel()) return place;
    std::vector<Vec2> shape;
    for (const Vec3 corner : item.CornersAt(place)) shape.push_back(place.plain->ProjectTo2D(corner) - place.point);
    const auto inside = FitInside(room->Shape(), shape).Nearest(place.point);
    if (!inside || glm::distance(*inside, Vec2(place.point)) < .001f) return place;
    return Stacking(item, &all).MovedWhileHeld(place, place.plain->ProjectTo3D(*inside) - foot);
}

}  // namespace

// The lower ones come first.
CarriedItems::CarriedItems(const DraggableFurnitureController& carrier)
    : kind_(carrier.Info()), size_(carrier.GetDimensions().Size()), center_(carrier.GetDimensions().Center()) {
    const ItemPlacement place = carrier.ShownPlacement();
    std::vector<const DraggableFurnitureController*> carriers{&carrier};
    for (size_t i = 0; i < carriers.size(); i++)
        for (auto* each : StandingOn(*carriers[i])) {
            if (each == &carrier) continue;
            // Pots on a thin hob are near enough to its table to seem to stand on that.
            if (const size_t number = NumberOf(*each)) {
                if (number > i) items_[number - 1].below = i;
                continue;
            }
            carriers.push_back(each);
            items_.push_back({&each->Item(),
                              TurnAbout(kUp, -place.Heading()) * (FootOf(*each) - MiddleOf(carrier.CornersAt(place))),
                              each->ShownPlacement().rotation - place.Heading(), i});
        }
    if (!items_.empty()) bottom_ = BottomOf(carrier);
}

CarriedItems::~CarriedItems() {
    for (const Carried& each : items_)
        if (auto* item = ShownOf(each.item)) item->ShowAt({});
}

size_t CarriedItems::NumberOf(const DraggableFurnitureController& item) const {
    for (size_t i = 0; i < items_.size(); i++)
        if (items_[i].item == &item.Item()) return i + 1;
    return 0;
}

bool CarriedItems::IsUpon(const DraggableFurnitureController& item, const DraggableFurnitureController& other) const {
    const size_t number = NumberOf(item);
    for (size_t each = NumberOf(other); each > 0;)
        if ((each = items_[each - 1].below) == number) return true;
    return false;
}

void CarriedItems::Follow(const DraggableFurnitureController& carrier) {
    if (items_.empty()) return;
    const ItemPlacement place = carrier.ShownPlacement();
    // On another wall its model may still be loading.
    const Vec3 own = center_ * Vec3(carrier.Item().Scale().x < 0 ? -1 : 1, 1, 1);
    const Vec3 middle =
        FootOf(carrier) + carrier.GetRotation(*place.plain, place.rotation, carrier.Item().Tilt()) * own;
    std::vector<Vec3> givenWay{Vec3(0)};
    for (const Carried& each : items_) {
        givenWay.push_back(givenWay[each.below]);
        auto* item = ShownOf(each.item);
        BasePlainController* floor = item ? item->ParentPlain() : nullptr;
        if (!floor) continue;
        const Vec3 foot = middle + TurnAbout(kUp, place.Heading()) * each.place + givenWay.back();
        ItemPlacement there{floor, floor->ProjectTo2D(foot), foot.y - floor->ProjectTo3D({}).y,
                            WrapDegrees(place.Heading() + each.rotation)};
        const ItemPlacement out = OutOfWalls(*item, *this, there);
        givenWay.back() += floor->ProjectTo3D(out.point) - floor->ProjectTo3D(there.point);
        item->ShowAt(out);
    }
}

void CarriedItems::KeepTurned(float degrees) {
    for (Carried& each : items_) each.place = TurnAbout(kUp, degrees) * each.place, each.rotation += degrees;
}

void CarriedItems::PutDown() {
    for (const Carried& each : std::exchange(items_, {}))
        if (auto* item = ShownOf(each.item)) item->PutDown();
}

void CarriedItems::SettleOn(const DraggableFurnitureController* carrier) {
    const Vec3 size = carrier ? carrier->GetDimensions().Size() : size_;
    const bool isNarrower = std::min(size.x - size_.x, size.z - size_.z) < -.001f;
    // In another colour or size a shelf has its boards still: nothing goes from there to its top.
    const auto riseOn = [&](float foot) {
        return carrier->Info() == kind_ ? BottomOf(*carrier) + (foot - bottom_) * size.y / size_.y - foot : INFINITY;
    };
    std::vector<Vec3> ways{Vec3(0)};  // each takes along what stands on it
    for (const Carried& each : items_) {
        ways.emplace_back(0);
        SceneUpdates::DomainUpdate();  // it may stand on the one before
        auto* item = ShownOf(each.item);
        if (!item || !item->ParentPlain()) continue;
        const Stacking stacking(*item, this);
        const Vec3 before = FootOf(*item);
        ItemPlacement place = item->DomainPlacement().MovedBy(ways[each.below]);
        const auto* onto = carrier ? carrier : stacking.Carrier();
        if (carrier && each.below == 0) {
            place = PlaceOn(*carrier, *item, *this, place, isNarrower, place.offset + riseOn(before.y) + kThin);
        } else {
            const float highest = place.offset + ways[each.below].y + kThin;
            if (onto && stacking.OffsetAt(place, nullptr, highest) <= stacking.OwnOffset(place)) {
                ItemPlacement there = place;
                there.point = PointAbove(*onto, *item, place).value_or(MiddleBelow(*onto, place));
                // A television that reaches between a cupboard's shelves doesn't climb onto that.
                if (carrier || stacking.OffsetAt(there, nullptr, highest) < place.offset + kThin) place = there;
            }
            place.offset = stacking.OffsetAt(place, nullptr, highest);
        }
        item->PutAt(onto ? OutOfWalls(*item, *this, place) : place);
        ways.back() = FootOf(*item) - before;
    }
    items_.clear();
}

}  // namespace app
