/*
 * Tries placements one after another: Stacking gives the height, then tests tell whether the thing
 * stands there and whether another is in its way. On and OnBoard look for a height on one carrier
 * and leave the rest to Beside, which keeps the point or moves along the carrier; Near turns to
 * OnFloor when that fails. The `stands` tests write the offset into the placement they get, so a
 * moved one has no valid height before them. The carrier counts where it is shown, the things in
 * the way at their domain placement.
 */
#include "app/editor/furniture/drag/Landing.h"

#include <algorithm>

#include "app/editor/furniture/DraggableFurnitureController.h"
#include "app/editor/furniture/PlaceSearch.h"
#include "app/editor/furniture/RoomObstacles.h"
#include "app/editor/furniture/drag/Stacking.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/walls/RoomSearch.h"
#include "document/furnishing/FitInside.h"
#include "engine/physics/Physics.h"

namespace app {

namespace {

constexpr float kThin = .03f;   // metres
constexpr float kLoose = .02f;  // metres: by so much the boxes of two things may overlap

// Relies on corners 0 and 7 being opposite ones, as PointAbove relies on 4 to 7 being the top.
Vec3 MiddleOf(const std::array<Vec3, 8>& box) { return (box[0] + box[7]) / 2.f; }

FurnitureArea AreaAt(const DraggableFurnitureController& item, const ItemPlacement& place) {
    FurnitureArea area = RoomObstacles::AreaAt(item.Item(), place);
    area.spacing = {};
    return area;
}

}  // namespace

bool Landing::IsTouched(const DraggableFurnitureController& other, const std::array<Vec3, 8>& box, Vec3 out) {
    constexpr uint32_t kItems = Layers::Mask(Layers::FloorFurniture, Layers::WallFurniture);
    const Vec3 middle = MiddleOf(box);
    // Draws the corners in by about 2 cm, so that things side by side don't count as touching.
    // With .5 m from middle to corner the factor is 1 - .02 / .5 = .96; for a tiny box the cut
    // ends at a tenth, .9.
    const float most = 1 - std::min(.1f, kLoose / std::max(.001f, glm::distance(middle, box[0])));
    const auto isMet = [&](Vec3 from, Vec3 way) {
        const auto hits = Physics::RayCast({from, Normalized(way)}, glm::length(way), kItems, Physics::Sides::Both,
                                           Physics::Shapes::Drawn);
        return std::ranges::any_of(hits, [&](const RayHit& hit) {
            // The ray may meet a part of a larger thing, so climb through the wholes until `other`
            // turns up or none is left.
            const auto* part = hit.Object().GetAbove<DraggableFurnitureController>();
            while (part && part != &other) part = static_cast<const DraggableFurnitureController*>(part->Whole());
            return part;
        });
    };
    // What stands nearly as high as an armchair's back isn't within that.
    std::array<Vec3, 8> corners;
    for (size_t i = 0; i < 8; i++) corners[i] = glm::mix(middle, box[i], Vec3(most, .9f, most));
    for (size_t i = 0; i < 8; i++) {
        // From each corner the whole length of `out` is tested, so a thing that is enclosed
        // without being cut is found as well.
        if (out != Vec3(0) && isMet(corners[i], out)) return true;
        for (size_t k = i + 1; k < 8; k++)
            if (isMet(corners[i], corners[k] - corners[i])) return true;
    }
    return false;
}

Point Landing::MiddleOn(const DraggableFurnitureController& carrier, const ItemPlacement& place) {
    return place.plain->ProjectTo2D(MiddleOf(carrier.CornersAt(carrier.ShownPlacement())));
}

std::optional<Point> Landing::PointAbove(const DraggableFurnitureController& carrier,
                                         const ItemPlacement& place) const {
    std::vector<Vec2> top, shape;
    const auto box = carrier.CornersAt(carrier.ShownPlacement());
    for (size_t corner = 4; corner < 8; corner++) top.push_back(place.plain->ProjectTo2D(box[corner]));
    // Relative to the point, so that the same outline can be tried anywhere on the top.
    for (const Vec3 corner : item_.CornersAt(place)) shape.push_back(place.plain->ProjectTo2D(corner) - place.point);
    const auto inside = FitInside(top, shape).Nearest(place.point);
    return inside ? std::optional(Point(*inside)) : std::nullopt;
}

std::optional<ItemPlacement> Landing::On(const DraggableFurnitureController& carrier, const ItemPlacement& place,
                                         float highest, bool isNarrower) const {
    const Stacking onAny(item_, &all_), onCarrier(item_, &all_, &carrier);
    const float height = item_.GetDimensions().Size().y;
    // Stands if the carrier lifts it above the offset it has by itself, and if no other thing has
    // a top more than 3 cm higher within the item's own height.
    const auto stands = [&](ItemPlacement& there, bool isFirm) {
        there.offset = onCarrier.OffsetAt(there, nullptr, highest);
        return there.offset > onCarrier.OwnOffset(there) && (!isFirm || onCarrier.IsFirmAt(there)) &&
               onAny.OffsetAt(there, nullptr, std::min(there.offset + height, highest)) < there.offset + kThin;
    };
    ItemPlacement there = place;
    if (stands(there, isNarrower)) return Beside(carrier, there, stands);
    // From the nearest point that fits, or the old one if the item is too large, it goes to the
    // carrier's middle in tenths. The limit 1.05 lets rounding errors not lose the last step. A
    // firm stand anywhere on the way comes before a loose one, and the first hit decides, even if
    // Beside then finds nothing.
    const Vec2 from = PointAbove(carrier, place).value_or(place.point), middle = MiddleOn(carrier, place);
    for (const bool isFirm : {true, false})
        for (float share = 0; share < 1.05f; share += .1f) {
            there.point = Point(glm::mix(from, middle, share));
            if (stands(there, isFirm)) return Beside(carrier, there, stands);
        }
    return {};
}

std::optional<ItemPlacement> Landing::OnBoard(const DraggableFurnitureController& carrier, const ItemPlacement& place,
                                              float height) const {
    const Stacking onAny(item_, &all_), onCarrier(item_, &all_, &carrier);
    ItemPlacement there = place;
    there.point = PointAbove(carrier, place).value_or(MiddleOn(carrier, place));
    std::vector<float> boards;  // from the top down
    const float own = onCarrier.OwnOffset(there);
    // Each pass looks below the board found last: with an own offset of 0, after one at 1.2 m the
    // limit is 1.17 m. When only the own offset is left, the list ends; the break also keeps the
    // loop's step from reading an empty list.
    for (float highest = INFINITY; highest > 0; highest = boards.back() - own - kThin) {
        boards.push_back(onCarrier.OffsetAt(there, nullptr, highest));
        if (boards.back() > own) continue;
        boards.pop_back();
        break;
    }
    if (boards.empty()) return {};
    // With boards at 1.2, .8 and .4 m, a height of .6 gives .4, and .3 finds none and takes the
    // lowest, .4. From there the loop climbs to .8 and 1.2.
    auto board = std::ranges::find_if(boards, [&](float each) { return each < height + kThin; });
    if (board == boards.end()) board--;
    // Neither behind a door nor through a partition: it can come there from the carrier's front.
    const Vec3 out =
        TurnAbout(kUp, carrier.ShownPlacement().Heading()) * kForward * glm::length(carrier.GetDimensions().Size());
    for (;; board--) {
        const auto stands = [&](ItemPlacement& at, bool isFirm) {
            at.offset = onCarrier.OffsetAt(at, nullptr, *board + kThin);
            return at.offset > onCarrier.OwnOffset(at) && at.offset > *board - kThin &&
                   (!isFirm || onCarrier.IsFirmAt(at)) &&
                   onAny.OffsetAt(at, nullptr, at.offset + item_.GetDimensions().Size().y) < at.offset + kThin &&
                   !IsTouched(carrier, item_.CornersAt(at), out);
        };
        // Beside asks IsFree before it calls `stands`, so the height must be there already.
        there.offset = *board;
        const auto free = Beside(carrier, there, stands);
        if (free || board == boards.begin()) return free;
    }
}

std::optional<ItemPlacement> Landing::Beside(const DraggableFurnitureController& carrier, const ItemPlacement& place,
                                             const std::function<bool(ItemPlacement&, bool isFirm)>& stands) const {
    ItemPlacement there = place;
    if (IsFree(there) && stands(there, false)) return there;
    FreePlace::Areas areas;
    // What can carry something isn't a plain obstacle, as the item may stand on it or under its
    // top. IsFree decides about those for each candidate.
    for (const auto* other : others_)
        if (!Stacking::CanCarry(*other)) areas.push_back(AreaAt(*other, other->DomainPlacement()));
    const Quat turn = TurnAbout(kUp, carrier.ShownPlacement().Heading());
    const Vec3 size = carrier.GetDimensions().Size();
    const FreePlace::Field field{turn * kRight, turn * kForward, size.x, size.z};
    // Here `stands` comes first, because it sets the height at which IsFree has to look. Unlike
    // the place asked for, a moved one must be firm.
    for (const Vec3 way : FreePlace::FindClosingUp(AreaAt(item_, place), field, areas))
        if (there = place.MovedBy(way); stands(there, true) && IsFree(there)) return there;
    return {};
}

ItemPlacement Landing::OnFloor(ItemPlacement place) const {
    place.offset = Stacking(item_, &all_).OwnOffset(place);
    const AbstractRoomController* room =
        RoomSearch::GetRoomByPosition(place.plain->ProjectTo3D(place.point), *item_.ParentLevel());
    // If the search finds nothing, the item keeps its point, even if something else is there.
    return PlaceSearch(item_.Item(), *room, &item_.Item()).Near(place).value_or(place);
}

ItemPlacement Landing::Near(const ItemPlacement& place) const {
    if (IsFree(place)) return place;
    const auto* carrier = Stacking(item_, &all_).CarrierAt(place);
    const auto beside = carrier ? On(*carrier, place, place.offset + kThin) : std::nullopt;
    return beside ? *beside : OnFloor(place);
}

bool Landing::IsFree(const ItemPlacement& place) const {
    // Being within another's bounds is no obstacle if that one carries the item at this place.
    return std::ranges::none_of(others_, [&](const auto* other) {
        return IsWithin(item_, place, *other) && !Stacking(item_, &all_, other).CarrierAt(place);
    });
}

bool Landing::IsWithin(const DraggableFurnitureController& item, const ItemPlacement& place,
                       const DraggableFurnitureController& other) {
    FurnitureArea area = AreaAt(item, place);
    // A box .80 m wide counts as .78, so touching neighbours don't collide; at least 1 mm remains
    // of flat things. The lift by half of it shares the cut in height between foot and top.
    area.size = glm::max(area.size - Vec3(kLoose), Vec3(.001f));
    area.position.y += kLoose / 2;
    const FurnitureArea taken = AreaAt(other, other.DomainPlacement());
    // For what can't carry, the boxes are enough. Otherwise the drawn shape decides, and the rays
    // go up by the other's full height to find a top above the item.
    return area.IntersectsWith(taken) &&
           (!Stacking::CanCarry(other) || IsTouched(other, item.CornersAt(place), kUp * taken.size.y));
}

}  // namespace app
