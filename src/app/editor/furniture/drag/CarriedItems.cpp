/*
 * Takes along what stands on a piece of furniture that is moved, turned, mirrored, exchanged or
 * removed. The constructor gathers the items from the bottom up, each with its place relative to
 * the carrier and the number of what it stands on, where 0 is the carrier. Follow shows them at
 * matching places during the move. At its end either PutDown hands them to their controllers, or
 * SettleOn finds each a new footing, the lower ones first. Both empty the list, so the destructor
 * resets only what neither has dealt with. The numbers are positions in that list, whose order
 * must therefore stay.
 */
#include "app/editor/furniture/drag/CarriedItems.h"

#include <algorithm>

#include "app/editor/furniture/DraggableFurnitureController.h"
#include "app/editor/furniture/RoomObstacles.h"
#include "app/editor/furniture/drag/Landing.h"
#include "app/editor/furniture/drag/Stacking.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/scene/SceneUpdates.h"
#include "app/editor/walls/RoomSearch.h"
#include "document/furnishing/FitInside.h"
#include "document/furnishing/LevelFurniture.h"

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

DraggableFurnitureController* ShownOf(const Ref<Furniture>& item) {
    return AbstractController::For<DraggableFurnitureController>(item.Get());
}

std::vector<DraggableFurnitureController*> StandingOn(const DraggableFurnitureController& carrier) {
    const ItemPlacement place = carrier.ShownPlacement();
    const bool isRug = carrier.Info() && carrier.Info()->IsCarpet();
    if ((!isRug && !Stacking::CanCarry(carrier)) || carrier.Item().Info()->IsFloorPanel() || !place.plain ||
        place.IsOnCeiling())
        return {};
    // Chairs stand through a rug, on the floor.
    const auto isRugAbove = [&](const DraggableFurnitureController& other) {
        return other.Info() && other.Info()->IsCarpet() && other.ShownPlacement().offset > place.offset + .001f;
    };
    // The carrier's middle may lie in another room than the one its plane belongs to, so both are
    // searched. A missing or repeated second one is dropped, or items would be found twice.
    std::vector rooms{RoomSearch::GetRoomByPosition(MiddleOf(carrier.CornersAt(place)), *carrier.ParentLevel()),
                      place.plain->ParentRoom()};
    if (rooms[0] == rooms[1] || !rooms[1]) rooms.pop_back();
    std::vector<DraggableFurnitureController*> items;
    for (const AbstractRoomController* room : rooms)
        for (auto* each : room->Floor()->Furniture().All<DraggableFurnitureController>())
            if (each != &carrier && (!isRug || isRugAbove(*each)) && Stacking(*each).RestsOn(carrier))
                items.push_back(each);
    // A hob may have been pushed below pots that stood there, which reach into it since.
    std::ranges::stable_sort(
        items, {}, [](const auto* each) { return FootOf(*each).y - (Stacking::CanCarry(*each) ? kThin : 0); });
    return items;
}

// A plant that reaches over its table gives way to the wall to which that is pushed, as far as it stands on it.
ItemPlacement OutOfWalls(const DraggableFurnitureController& item, const CarriedItems& all,
                         const ItemPlacement& place) {
    const Vec3 foot = place.plain->ProjectTo3D(place.point);
    const AbstractRoomController* room = RoomSearch::GetRoomByPosition(foot, *item.ParentLevel());
    if (room->IsLevel()) return place;
    // The corners relative to the point stay the same while the item slides, so this outline can
    // be fitted into the room's shape at other points.
    std::vector<Vec2> shape;
    for (const Vec3 corner : item.CornersAt(place)) shape.push_back(place.plain->ProjectTo2D(corner) - place.point);
    const auto inside = FitInside(room->Shape(), shape).Nearest(place.point);
    if (!inside || glm::distance(*inside, Vec2(place.point)) < .001f) return place;
    return Stacking(item, &all).MovedWhileHeld(place, place.plain->ProjectTo3D(*inside) - foot);
}

}  // namespace

// The lower ones come first, but what stands in a shelf leaves its top to what stood there.
CarriedItems::CarriedItems(const DraggableFurnitureController& carrier, const CarriedItems* others)
    : kind_(carrier.Info()), size_(carrier.GetDimensions().Size()), center_(carrier.GetDimensions().Center()) {
    const ItemPlacement place = carrier.ShownPlacement();
    if (place.IsOnWall()) rotation_ = place.rotation;
    const auto isOnTop = [&](const DraggableFurnitureController* each) {
        const ItemPlacement there = each->ShownPlacement();
        return Stacking(*each, nullptr, &carrier).OffsetAt(there) < there.offset + kThin;
    };
    std::vector<const DraggableFurnitureController*> carriers{&carrier};
    // Goes on while the list grows, which finds stacks of any height: a table, its tray, the cup
    // on that. Item number n is carriers[n] and items_[n - 1], so i is also the number of the
    // carrier in hand.
    for (size_t i = 0; i < carriers.size(); i++) {
        auto standing = StandingOn(*carriers[i]);
        // Only the first carrier is asked for boards. What stands on its top comes to the front,
        // so it gets the lower numbers and settles first.
        const auto onBoards = i == 0 ? std::ranges::stable_partition(standing, isOnTop).begin() : standing.end();
        for (auto each = standing.begin(); each != standing.end(); ++each) {
            if (*each == &carrier || (others && others->Holds(**each))) continue;
            // Pots on a thin hob are near enough to its table to seem to stand on that.
            if (const size_t number = NumberOf(**each)) {
                // Hob 1 and pots 2 may both be found on table 0; at i = 1 the pots are found again
                // and change to the hob. An item's number stays above that of what it stands on:
                // later loops can then read the lower entry first, and IsUpon comes to an end.
                if (number > i) items_[number - 1].below = i;
                continue;
            }
            carriers.push_back(*each);
            // Place and rotation are kept in the carrier's own axes: an item at 120 degrees on a
            // carrier at 90 is stored with 30, to which Follow adds the heading of the moment.
            const ItemPlacement there = (*each)->ShownPlacement();
            const Vec3 way = FootOf(**each) - MiddleOf(carrier.CornersAt(place));
            items_.push_back({&(*each)->Item(), TurnAbout(kUp, -place.Heading()) * way,
                              there.rotation - place.Heading(), i, each >= onBoards,
                              RoomObstacles::AreaAt((*each)->Item(), there)});
            items_.back().area.spacing = {};
        }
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

// Goes down from other through all it stands on and tells whether item is among that. An item that
// isn't carried has number 0, like the carrier, so any carried other counts as upon it.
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
    // By number, how far each item has given way to walls, including what it stands on. If shelf 1
    // moves by .1 m, vase 2 upon it starts from there and adds its own. An entry is made also for
    // an item that is then skipped, or the numbers after it would no longer match.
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

// If the carrier's heading falls by the same degrees, the items keep their places in the room,
// since Follow adds the two.
void CarriedItems::KeepTurned(float degrees) {
    for (Carried& each : items_) each.place = TurnAbout(kUp, degrees) * each.place, each.rotation += degrees;
}

void CarriedItems::Mirror() {
    for (Carried& each : items_) each.place.x = -each.place.x, each.rotation = -each.rotation;
}

void CarriedItems::PutDown() {
    // The list is emptied first, so nothing counts as carried while the items are put down, and
    // the destructor leaves them alone.
    for (const Carried& each : std::exchange(items_, {}))
        if (auto* item = ShownOf(each.item)) item->PutDown();
}

// Null stands for a carrier that is gone: its items then come down to what lies below. Otherwise
// it may have another size or be of another kind.
void CarriedItems::SettleOn(const DraggableFurnitureController* carrier) {
    const Vec3 size = carrier ? carrier->GetDimensions().Size() : size_;
    // What was its top may be a side now, along which nothing stands.
    const bool isTurned = carrier && carrier->DomainPlacement().IsOnWall() &&
                          AngleApart(carrier->DomainPlacement().rotation, rotation_) > 1;
    const bool isNarrower = isTurned || std::min(size.x - size_.x, size.z - size_.z) < -.001f;
    std::vector<Vec3> ways{Vec3(0)};  // each takes along what stands on it
    for (const Carried& each : items_) {
        // The number of the item in hand, which InWayOf reads. The entry in ways is made before
        // any item is skipped, so index and number stay the same.
        settled_ = ways.size();
        ways.emplace_back(0);
        SceneUpdates::DomainUpdate();  // it may stand on the one before
        auto* item = ShownOf(each.item);
        if (!item || !item->ParentPlain()) continue;
        const Stacking stacking(*item, this);
        const Landing landing(*item, *this, InWayOf(*item, carrier));
        const Vec3 before = FootOf(*item);
        ItemPlacement place = item->DomainPlacement().MovedBy(ways[each.below]);
        const auto* onto = carrier ? carrier : stacking.Carrier();
        if (carrier && each.below == 0) {
            // In another colour or size a shelf has its boards still: nothing goes from there to its top.
            const bool isSame = carrier->Info() == kind_;
            // The height above the bottom grows with the carrier: when that goes from .8 to .9 m,
            // what stood at .8 comes to .9 and what stood at .4 to .45.
            const float height = place.offset + BottomOf(*carrier) + (before.y - bottom_) * size.y / size_.y - before.y;
            const float highest = isSame ? height + kThin : INFINITY;
            auto there = !isSame && each.isOnBoard ? landing.OnBoard(*carrier, place, height)
                                                   : landing.On(*carrier, place, highest, isNarrower);
            // Nor to the floor because it is a little too small for all.
            if (!there && isSame) there = Landing(*item, *this, {}).On(*carrier, place, highest, isNarrower);
            if (there && isTurned && !Stacking(*item, this, carrier).IsFirmAt(*there)) there = {};
            place = there ? *there : landing.OnFloor(place);
        } else {
            const float highest = place.offset + ways[each.below].y + kThin;
            // When the search finds nothing higher than the item's own offset, a point above onto
            // is tried, or else its middle. Without a carrier this is taken only if it lies less
            // than 3 cm above the present offset.
            if (onto && stacking.OffsetAt(place, nullptr, highest) <= stacking.OwnOffset(place)) {
                ItemPlacement there = place;
                there.point = landing.PointAbove(*onto, place).value_or(landing.MiddleOn(*onto, place));
                // A television that reaches between a cupboard's shelves doesn't climb onto that.
                if (carrier || stacking.OffsetAt(there, nullptr, highest) < place.offset + kThin) place = there;
            }
            place.offset = stacking.OffsetAt(place, nullptr, highest);
            if (!carrier) place = landing.Near(OutOfWalls(*item, *this, place));
        }
        item->PutAt(OutOfWalls(*item, *this, place));
        // The way really covered, with all giving way to walls and other things. What stands on
        // this item starts from it.
        ways.back() = FootOf(*item) - before;
    }
    items_.clear();
    settled_ = SIZE_MAX;
    if (carrier) TakeRugsUp(*carrier);
}

void CarriedItems::TakeRugsUp(const DraggableFurnitureController& rug) {
    const auto isRug = [](const DraggableFurnitureController& item) { return item.Info() && item.Info()->IsCarpet(); };
    if (!isRug(rug)) return;
    SceneUpdates::DomainUpdate();
    std::vector<DraggableFurnitureController*> rugs;
    for (const auto& each : LevelFurniture::FindAll(rug.ParentLevel()->GetLevel()))
        if (auto* other = ShownOf(each);
            other && other != &rug && isRug(*other) && other->DomainPlacement().IsOnFloor())
            rugs.push_back(other);
    std::ranges::sort(rugs, std::greater(), [](const auto* each) {
        const Vec3 size = each->GetUserDimensions();
        return size.x * size.z;
    });
    for (DraggableFurnitureController* each : rugs) {
        ItemPlacement place = each->DomainPlacement();
        place.offset = Stacking(*each, nullptr, &rug).OffsetBelow(place);
        // Rugs are only lifted here: one that wouldn't rise by more than 1 mm stays untouched.
        if (place.offset > each->DomainPlacement().offset + .001f) each->ChangePlace([&] { each->PutAt(place); });
    }
}

// What stands in the home or has settled already, but not what it was within before. Into that it would sink, though,
// when its table goes, unless there is room for it below, as below a parasol or the higher table under which it stood.
std::vector<const DraggableFurnitureController*> CarriedItems::InWayOf(
    const DraggableFurnitureController& item, const DraggableFurnitureController* carrier) const {
    std::vector<const DraggableFurnitureController*> others;
    if (RoomObstacles::IsRug(item.Item())) return others;  // it lies below them
    // True when the item, lowered to what is below it, doesn't touch other. If other can carry
    // things, it mustn't touch the item at its present place either.
    const auto hasRoomBelow = [&](const DraggableFurnitureController& other) {
        ItemPlacement below = item.DomainPlacement();
        below.offset = Stacking(item, this).OffsetAt(below, nullptr, below.offset + kThin);
        const bool isMet =
            Stacking::CanCarry(other) && Landing::IsTouched(other, item.CornersAt(item.DomainPlacement()));
        return !isMet && !Landing::IsTouched(other, item.CornersAt(below));
    };
    for (const auto& each : LevelFurniture::FindAll(item.ParentLevel()->GetLevel())) {
        const auto* other = ShownOf(each);
        if (!other || other == carrier || other->Whole() || !other->ParentPlain() || RoomObstacles::IsRug(*each))
            continue;
        const size_t number = NumberOf(*other);
        const ItemPlacement place = other->DomainPlacement();
        if (other == &item || IsWaiting(*other) ||
            !(place.IsOnFloor() || (place.IsOnWall() && Stacking::CanCarry(*other))))
            continue;
        // Two carried items are compared as they stood at the start, since one may have moved by
        // now. This reads the entry of settled_, so SettleOn must have set that before. For
        // anything else the item's present place counts, and without a new carrier there must be
        // room below, too.
        const bool wasWithin =
            number ? items_[settled_ - 1].area.IntersectsWith(items_[number - 1].area)
                   : Landing::IsWithin(item, item.DomainPlacement(), *other) && (carrier || hasRoomBelow(*other));
        if (!wasWithin) others.push_back(other);
    }
    return others;
}

}  // namespace app
