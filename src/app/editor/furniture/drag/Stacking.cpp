#include "app/editor/furniture/drag/Stacking.h"

#include <algorithm>
#include <functional>
#include <numeric>
#include <ranges>

#include "app/editor/furniture/DraggableFurnitureController.h"
#include "app/editor/furniture/drag/CarriedItems.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/walls/WallController.h"
#include "app/editor/walls/WallSideController.h"
#include "document/core/VectorUtils.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Renderers.h"

namespace app {

namespace {

constexpr float kUneven = .03f;   // metres: a cushion, slats
constexpr float kLevel = .005f;   // metres: as high as what stands there
constexpr float kEqual = .001f;   // metres
constexpr float kFoot = .3f;      // of the way to the corners of its box: what a thing stands on
constexpr float kSteady = .1f;    // metres: no further from its middle
constexpr float kMost = .7f;      // of the way to the corners of its box: many things are round
constexpr float kOver = .03f;     // metres: its foot may reach over an edge
constexpr float kSlight = .015f;  // metres: a worktop ends so little before its wall
constexpr float kClose = .02f;    // metres from the point that a finger touches
constexpr float kRatherOn = 4;    // times as far onto a thing as to beside it
constexpr float kDeep = .8f;      // metres
constexpr float kSteep = .5f;     // metres: held nearer to eye level, a thing would be at the wall at once
// The models, also while the plan shows only their symbols.
constexpr uint32_t kItems = Layers::Mask(Layers::FloorFurniture, Layers::WallFurniture, Layers::CeilingFurniture);

// How far from the surface the search begins: at the other side of the room, but short of what stands there.
float ReachFrom(const ItemPlacement& place) {
    const AbstractRoomController* room = place.plain->ParentRoom();
    if (!room) return 0;
    if (!place.IsOnWall()) return room->GetRoom().Height();
    const Vec3 from = place.plain->ProjectTo3D(place.point), to = from - place.plain->Normal() * 50.f;
    const auto outline = room->GetRoom().Shape();
    std::optional<float> across;
    for (size_t i = 0; i < outline.size(); i++) {
        const auto crossing = VectorUtils::SegmentsIntersection({from.x, from.z}, {to.x, to.z}, outline[i],
                                                                outline[(i + 1) % outline.size()], 1e-4f, 1e-4f);
        const float distance = crossing ? glm::distance(*crossing, Vec2(from.x, from.z)) : 0;
        if (distance > .5f && distance < across.value_or(INFINITY)) across = distance;
    }
    return across ? std::max(*across - 1, 0.f) : room->GetRoom().Height();
}

// Towards a corner of its box, as far as every thing has something of itself below it.
Vec3 Steady(Vec3 way) { return way * std::min(kFoot, kSteady / glm::length(way)); }

using Points = std::vector<Vec3>;

// Step by step as `towards` shows, or on in the last direction, up to where it is free, and then back along both sides
// as far as that.
std::optional<Vec3> FindWay(Vec3 direction, const std::function<Vec3(Vec3)>& towards, const Points& sides,
                            const std::function<bool(Vec3)>& isFree) {
    constexpr float kStep = .02f;    // metres
    constexpr float kExact = .002f;  // of the way back
    Vec3 way(0);
    int steps = 30;
    do {
        if (steps-- == 0) return {};
        if (const Vec3 next = towards(way); glm::length(next) > kClose) direction = next;
        way += Normalized(direction) * kStep;
    } while (!isFree(way));
    for (const Vec3 side : sides) {
        const Vec3 back = side * -glm::dot(way, side);
        float free = 0, taken = 1;
        if (isFree(way + back)) free = 1;
        while (taken - free > kExact) {
            const float share = (free + taken) / 2;
            (isFree(way + back * share) ? free : taken) = share;
        }
        way += back * free;
    }
    return way;
}

// With more points along the sides, so dense that nothing narrow fits between. The last eight are the corners in turn,
// each with the point halfway to it.
Points Filled(Points outline) {
    constexpr float kNarrow = .15f;  // metres
    if (outline.size() < 8) return outline;
    const Points corners(outline.end() - 8, outline.end());
    for (size_t i = 0; i < 8; i++) {
        const Vec3 from = corners[i], to = corners[(i + 2) % 8];
        const float steps = std::ceil(glm::distance(from, to) / kNarrow);
        for (float step = 1; step < steps; step++) outline.push_back(glm::mix(from, to, step / steps));
    }
    return outline;
}

Box Around(const DraggableFurnitureController& item) {
    Box box;
    for (const Vec3 corner : item.CornersAt(item.ShownPlacement())) box.Grow(corner);
    return box;
}

}  // namespace

bool Stacking::CanCarry(const DraggableFurnitureController& item) {
    const FurnitureInfo* kind = item.Info();
    return kind && (kind->IsTablePlaneFurniture() || kind->IsPrimitive() || item.Item().Info()->IsFloorPanel());
}

// A tree on the floor stays there, and doesn't jump onto the sofa that it passes.
bool Stacking::IsTableTop() const {
    constexpr float kTallest = 1.2f;
    return item_.Info() && item_.Info()->IsTableTopFurniture() &&
           (item_.GetUserDimensions().y < kTallest || item_.Item().PlaneOffset() > kUneven);
}

float Stacking::OwnOffset(const ItemPlacement& place) const {
    const FurnitureInfo* kind = item_.Info();
    if (!kind) return 0;
    float offset = 0;
    if (kind->SupportsTilt() && !place.IsOnWall()) {
        const Vec3 origin = item_.GetPosition(place.point, *place.plain, place.offset);
        for (const Vec3 corner : item_.CornersAt(place))
            offset = std::max(offset, glm::dot(corner - origin, place.plain->Normal()));
        if (offset < 1e-4f) offset = 0;
    }
    const bool isFlat =
        kind->IsAbstractPicture() || kind->IsCarpet() || std::ranges::count(kind->Tags(), "KitchenWall");
    return offset + (isFlat ? DraggableFurnitureController::PictureOffset : 0);
}

float Stacking::OffsetAt(const ItemPlacement& place, const Ray* finger, float highest) const {
    if (!IsTableTop() && !place.IsOnFloor()) return OwnOffset(place);
    const Vec3 middle = place.plain->ProjectTo3D(place.point);
    std::vector<float> heights{HeightAt(middle, place, finger, highest)};
    for (const Vec3 corner : CornersOn(place)) {
        const Vec3 way = corner - middle;
        heights.push_back(HeightAt(middle + (place.IsOnFloor() ? Steady(way) : way), place, finger, highest));
    }
    if (!place.IsOnFloor()) return std::ranges::max(heights) + OwnOffset(place);
    // It lies on the seat of a sofa though it reaches over the back, and in a bed, not on the beam above that. Beside a
    // table it stands on the floor, also when its leaves reach over the edge.
    const float below = heights[0];
    std::ranges::sort(heights, std::greater());
    const auto carries = std::ranges::adjacent_find(heights, [](float a, float b) { return a - b < kUneven; });
    return (carries != heights.end() && *carries > 0 ? *carries : below) + OwnOffset(place);
}

ItemPlacement Stacking::Balanced(const ItemPlacement& place, const Ray& finger,
                                 const std::function<bool(const ItemPlacement&)>& isInside) const {
    if (!place.IsOnFloor()) return place;
    const Vec3 middle = place.plain->ProjectTo3D(place.point);
    float level = OffsetAt(place, &finger) - OwnOffset(place);
    const bool isOnFloor = level <= kLevel;
    if (isOnFloor && !IsTableTop()) return place;
    // Below a shelf on a wall there is room.
    const auto heightAt = [&](Vec3 way) {
        return SupportAt(middle + way, place, &finger, INFINITY, !isOnFloor).height;
    };
    const auto highestOf = [&](const Points& points, Vec3 way = Vec3(0)) {
        float highest = 0;
        for (const Vec3 each : points) highest = std::max(highest, heightAt(way + each));
        return highest;
    };
    Points box, near{Vec3(0)};
    for (const Vec3 corner : CornersOn(place)) {
        near.push_back(Steady(corner - middle));
        for (const float share : {1.f, .5f}) box.push_back(share * (corner - middle));
    }
    if (isOnFloor) level = highestOf(Filled(box));
    if (level <= kLevel) return place;
    Points foot = OutlineAt(place, kUneven);
    // What is lower than the furniture over which it reaches would be within that. Higher leaves may reach there.
    const Points edge = isOnFloor ? Filled(OutlineAt(place, level)) : foot;
    if (isOnFloor) level = highestOf(edge);
    if (level <= kLevel) return place;
    // A worktop may end a little before its wall.
    for (Vec3& each : foot) each *= 1 - kSlight / std::max(glm::length(each), kSlight);

    const auto isHeld = [&](Vec3 way) { return heightAt(way) > level - kUneven; };
    const auto onto = [&](Vec3 way) {
        Vec3 sum(0);
        for (const Vec3 each : edge)
            if (isHeld(way + each)) sum += each;
        return sum;
    };
    // Across an opening or between two tables it is held on both sides, and stays. On the floor it has no room there.
    if (!isOnFloor && glm::length(onto(Vec3(0))) < kClose) return place;
    const Vec3 anyHeld =
        *std::ranges::max_element(edge, {}, [&](Vec3 each) { return isHeld(each) ? glm::length(each) : 0; });
    const auto find = [&](float sign, const std::function<bool(Vec3)>& stands) -> std::optional<Vec3> {
        const Points sides{Normalized(box[2] - box[0]), Normalized(box[6] - box[0])};
        const auto isFree = [&](Vec3 way) { return stands(way) && isInside(place.MovedBy(way)); };
        // Between two tables it would go to and fro, and so keeps to its direction.
        for (const float turns : {1.f, 0.f})
            if (const auto way = FindWay(
                    sign * anyHeld, [&](Vec3 at) { return sign * turns * onto(at); }, sides, isFree))
                return way;
        return {};
    };
    std::optional<Vec3> on;
    // All of its foot, or, on a narrow thing, what is near its middle.
    for (const Points& points : {foot, near}) {
        const auto isOn = [&](Vec3 way) {
            return std::ranges::all_of(points, [&](Vec3 each) { return isHeld(way + each); });
        };
        if (isOn(Vec3(0))) return place;
        if ((on = find(1, isOn))) break;
    }
    const auto beside = isOnFloor ? find(-1, [&](Vec3 way) { return highestOf(edge, way) <= kLevel; }) : std::nullopt;
    const bool isRatherOn = on && (!beside || glm::length(*on) < kRatherOn * glm::length(*beside));
    return isRatherOn ? place.MovedBy(*on) : beside ? place.MovedBy(*beside) : place;
}

// Of its box, on the surface that carries it.
std::vector<Vec3> Stacking::CornersOn(const ItemPlacement& place) const {
    const auto box = item_.CornersAt(place);
    const auto surface = engine::Plane::Through(place.plain->ProjectTo3D(place.point), -place.plain->Normal());
    std::vector<Vec3> corners;
    for (const size_t corner : place.IsOnFloor()  ? std::vector<size_t>{4, 5, 6, 7}
                               : place.IsOnWall() ? std::vector<size_t>{0, 2, 4, 6}
                                                  : std::vector<size_t>())
        corners.push_back(surface.Closest(box[corner]));
    return corners;
}

// Of what could carry it, before that point of the surface.
Stacking::Support Stacking::SupportAt(Vec3 point, const ItemPlacement& place, const Ray* finger, float highest,
                                      bool heedsHanging) const {
    const Vec3 normal = place.plain->Normal();
    const float reach = std::min(ReachFrom(place), highest);
    Support support;
    for (const RayHit& hit : Physics::RayCast({point - normal * reach, normal}, reach, kItems, Physics::Sides::Front,
                                              Physics::Shapes::Drawn)) {
        const DraggableFurnitureController* carrier = CarrierOf(hit, place);
        if (!carrier) continue;
        const bool isHanging =
            place.IsOnFloor() && carrier->DomainPlacement().IsOnWall() && !carrier->Info()->IsFloorFurniture();
        if (isHanging && !heedsHanging) continue;
        if (isHanging && finger) {
            const auto* face = dynamic_cast<const WallSideController*>(carrier->ParentPlain());
            if (face && face->ParentWall()->GetWall().IsHidden()) continue;  // nobody sees it
            // In the plan it points at no height.
            const bool isFromAbove = std::abs(finger->direction.y) > 1 - 1e-6f;
            const auto onWall = isFromAbove ? std::nullopt : carrier->ParentPlain()->Plane().Hit(*finger);
            if (onWall && finger->At(*onWall).y < hit.point.y) continue;
        }
        if (const float height = glm::dot(point - hit.point, normal); height > support.height)
            support = {height, carrier};
    }
    return support;
}

std::optional<float> Stacking::HeadingBelow(const ItemPlacement& place, const Ray& finger) const {
    if (!IsTableTop() || !place.IsOnFloor()) return {};
    const auto* carrier = SupportAt(place.plain->ProjectTo3D(place.point), place, &finger).carrier;
    return carrier ? std::optional(carrier->DomainPlacement().Heading()) : std::nullopt;
}

std::optional<Vec3> Stacking::Aim(const ItemPlacement& place, const Ray& ray) const {
    const auto floor = place.IsOnFloor() ? place.plain->Plane().Hit(ray) : std::nullopt;
    const bool stopsAtWalls = IsTableTop() && place.IsOnFloor() && place.plain->Plane().DistanceTo(ray.origin) > kSteep;
    const uint32_t layers = stopsAtWalls ? kItems | Layers::Mask(Layers::Wall3D) : kItems;
    for (const RayHit& hit :
         Physics::RayCast(ray, floor.value_or(20), layers, Physics::Sides::Front, Physics::Shapes::Drawn)) {
        if (const auto* carrier = CarrierOf(hit, place); carrier && carrier->IsShown())
            return hit.point - hit.normal * kClose;
        const auto* face =
            hit.Object().Layer() == Layers::Wall3D ? hit.Object().GetAbove<WallSideController>() : nullptr;
        // A wall behind which it stands is only in the way of the view.
        if (face && face->IsShown() && face->Plane().DistanceTo(place.plain->ProjectTo3D(place.point)) > -kClose)
            return hit.point - face->Normal() * kClose;
    }
    // At the ceiling the wall below still holds it.
    if (stopsAtWalls && ray.direction.y > 0)
        return Aim(place, {ray.origin, Normalized(Vec3(ray.direction.x, 0, ray.direction.z))});
    return {};
}

std::optional<Vec3> Stacking::FirstCarrierOn(const Ray& ray, const ItemPlacement& place) const {
    for (const RayHit& hit : Physics::RayCast(ray, 20, kItems | Layers::Mask(Layers::Wall3D), Physics::Sides::Front,
                                              Physics::Shapes::Drawn)) {
        if (const auto* carrier = CarrierOf(hit, place); carrier && carrier->IsShown())
            return hit.point - hit.normal * kClose;
        if (const auto* face = hit.Object().GetAbove<WallSideController>(); face && face->IsShown()) return {};
    }
    return {};
}

std::optional<Vec3> Stacking::AimAbove(const ItemPlacement& place, const Ray& foot, const Ray& finger,
                                       Vec3 held) const {
    if (!IsTableTop() || !place.IsOnFloor() || FirstCarrierOn(foot, place)) return {};
    auto on = FirstCarrierOn(finger, place);
    if (!on || glm::distance(finger.origin, *on) > glm::distance(finger.origin, held)) return {};
    float below = 0, above = 1;
    for (int i = 0; i < 6; i++) {
        const float share = (below + above) / 2;
        const auto there = FirstCarrierOn({glm::mix(foot.origin, finger.origin, share), finger.direction}, place);
        (there ? above : below) = share;
        if (there) on = there;
    }
    return on;
}

const DraggableFurnitureController* Stacking::OtherAt(const RayHit& hit) const {
    const auto* other = hit.Object().GetAbove<DraggableFurnitureController>();
    while (other && other->Whole()) other = static_cast<const DraggableFurnitureController*>(other->Whole());
    if (!other || other == &item_ || !other->Info() || other->ParentLevel() != item_.ParentLevel() ||
        (only_ && other != only_) || (carried_ && (carried_->IsUpon(item_, *other) || carried_->IsWaiting(*other))))
        return nullptr;
    return other;
}

const DraggableFurnitureController* Stacking::CarrierOf(const RayHit& hit, const ItemPlacement& place) const {
    const auto* other = OtherAt(hit);
    return other && (IsTableTop() ? RestsOnTable(*other, place) : RestsOnPrimitive(*other)) ? other : nullptr;
}

float Stacking::OffsetBelow(const ItemPlacement& place) const {
    return OffsetAt(place, nullptr, place.offset + kUneven);
}

bool Stacking::IsHeldAt(const ItemPlacement& place) const { return std::abs(OffsetBelow(place) - place.offset) < .02f; }

bool Stacking::IsFirmAt(const ItemPlacement& place) const {
    const Vec3 middle = place.plain->ProjectTo3D(place.point);
    const float foot = place.offset - OwnOffset(place);
    const auto isHeld = [&](Vec3 way) {
        return HeightAt(middle + way, place, nullptr, foot + kUneven) > foot - kUneven;
    };
    return isHeld(Vec3(0)) &&
           std::ranges::all_of(CornersOn(place), [&](Vec3 corner) { return isHeld(Steady(corner - middle)); });
}

bool Stacking::IsCarried() const {
    const ItemPlacement place = item_.DomainPlacement();
    return place.IsOnFloor() && place.offset > OwnOffset(place) && IsHeldAt(place);
}

bool Stacking::IsAtopAnything(const ItemPlacement& place) const {
    const Vec3 middle = place.plain->ProjectTo3D(place.point), foot = kUp * (place.offset - OwnOffset(place));
    Points points{Vec3(0)};
    // What stands close beside it isn't below it.
    for (const Vec3 corner : CornersOn(place))
        for (const float share : {.9f, .45f}) points.push_back(share * (corner - middle));
    return std::ranges::any_of(Filled(points), [&](Vec3 way) {
        return std::ranges::any_of(Physics::RayCast({middle + way + foot + kUp * kUneven, -kUp}, 2 * kUneven, kItems,
                                                    Physics::Sides::Front, Physics::Shapes::Drawn),
                                   [&](const RayHit& hit) { return OtherAt(hit); });
    });
}

bool Stacking::RestsOn(const DraggableFurnitureController& other) const {
    const Box own = Around(item_), below = Around(other);
    for (const int axis : {0, 2})
        if (own.min[axis] > below.max[axis] || own.max[axis] < below.min[axis]) return false;
    return FindBelow(item_.ShownPlacement(), [&](const auto& each) { return &each == &other; });
}

const DraggableFurnitureController* Stacking::Carrier() const { return CarrierAt(item_.ShownPlacement()); }

const DraggableFurnitureController* Stacking::CarrierAt(const ItemPlacement& place) const {
    return FindBelow(place, [](const auto&) { return true; });
}

const DraggableFurnitureController* Stacking::FindBelow(
    const ItemPlacement& place, const std::function<bool(const DraggableFurnitureController&)>& isWanted) const {
    if (!place.IsOnFloor() || place.offset <= 0) return nullptr;
    const Vec3 middle = place.plain->ProjectTo3D(place.point) + kUp * place.offset;
    bool isHeld = false, isLevel = false;
    const auto find = [&](Vec3 point) -> const DraggableFurnitureController* {
        std::vector<std::pair<const DraggableFurnitureController*, float>> below;  // and how far from its foot
        for (const RayHit& hit : Physics::RayCast({point + kUp * kUneven, -kUp}, 2 * kUneven, kItems,
                                                  Physics::Sides::Front, Physics::Shapes::Drawn))
            // Of two rugs side by side, or in each other, none carries the other.
            if (const auto* carrier = CarrierOf(hit, place);
                carrier && !(carrier->Info()->IsCarpet() && hit.point.y > point.y + kLevel))
                below.emplace_back(carrier, std::abs(hit.point.y - point.y));
        if (below.empty()) return nullptr;
        const auto [nearest, least] =
            *std::ranges::min_element(below, {}, [](const auto& each) { return each.second; });
        isHeld = true, isLevel |= least < kLevel;
        // Of two that stand on the floor only one carries it: a sofa may have come over its table.
        const auto isRaised = [](const auto* carrier) { return carrier->ShownPlacement().offset > kUneven; };
        for (const auto& [carrier, distance] : below)
            if ((distance < least + kEqual || isRaised(carrier) || isRaised(nearest)) && isWanted(*carrier))
                return carrier;
        return nullptr;
    };
    // Mostly, and without a look at its mesh. What is as high beside that carries only an edge.
    if (const auto* carrier = find(middle); carrier || isLevel) return carrier;
    for (const Vec3 way : Foot())
        if (const auto* carrier = find(middle + way)) return carrier;
    // Between slats, or its model isn't there yet.
    if (!isHeld)
        for (const Vec3 corner : CornersOn(place))
            if (const auto* carrier = find(middle + Steady(corner + kUp * place.offset - middle))) return carrier;
    return nullptr;
}

std::optional<float> Stacking::LevelAt(const ItemPlacement& place, float highest) const {
    const Vec3 middle = place.plain->ProjectTo3D(place.point);
    // Between two slats those beside the point carry it.
    const auto heightAt = [&](Vec3 point) {
        float height = HeightAt(point, place, nullptr, highest);
        for (const Vec3 way : {kRight, kForward})
            if (height < kLevel) height = HeightAt(point + way * kSlight, place, nullptr, highest);
        return height;
    };
    const float height = heightAt(middle);
    for (const Vec3 corner : CornersOn(place))
        if (std::abs(heightAt(glm::mix(middle, corner, kMost)) - height) > kUneven) return {};
    return height + OwnOffset(place);
}

std::vector<Vec3> Stacking::PointsUpTo(float height) const {
    const Quat turn = TurnAbout(kUp, item_.ShownPlacement().Heading());
    std::vector<Vec3> points;
    float lowest = INFINITY;
    for (const MeshRenderer* part : item_.Owner().GetAllBelow<MeshRenderer>())
        if (part->SharedMesh() && part->Owner().Get<Collider>() && (Layers::Mask(part->Owner().Layer()) & kItems))
            for (const Vec3 corner : part->SharedMesh()->positions) {
                points.push_back(glm::inverse(turn) * (part->Owner().ToWorld(corner) - item_.Owner().Position()));
                lowest = std::min(lowest, points.back().y);
            }
    std::erase_if(points, [&](Vec3 point) { return point.y > lowest + height; });
    return points;
}

std::vector<Vec3> Stacking::OutlineAt(const ItemPlacement& place, float height) const {
    const Quat turn = TurnAbout(kUp, place.Heading());
    std::vector<Vec3> ways{Vec3(0)};
    Box box;
    for (const Vec3 point : PointsUpTo(height)) box.Grow({point.x, 0, point.z});
    if (box.IsEmpty()) return ways;
    for (const Vec3 end : {box.min, Vec3(box.max.x, 0, box.min.z), box.max, Vec3(box.min.x, 0, box.max.z)})
        for (const float share : {.5f, 1.f}) ways.push_back(turn * end * share);
    return ways;
}

std::vector<Vec3> Stacking::Foot() const {
    const Quat turn = TurnAbout(kUp, item_.ShownPlacement().Heading());
    const std::vector<Vec3> points = PointsUpTo(kUneven);
    std::vector<Vec3> foot{Vec3(0)};
    // Of a television only both ends touch. Where these hang over an edge already, what is nearer to the middle counts.
    if (!points.empty())
        for (const Vec3 corner : {Vec3(-1, 0, -1), Vec3(1, 0, -1), Vec3(1, 0, 1), Vec3(-1, 0, 1)}) {
            Vec3 end = *std::ranges::max_element(points, {}, [&](Vec3 point) { return glm::dot(point, corner); });
            end.y = 0;
            for (const float share : {kMost, std::max(kMost, 1 - kOver / std::max(glm::length(end), kOver))})
                foot.push_back(turn * end * share);
        }
    return foot;
}

ItemPlacement Stacking::MovedWhileHeld(const ItemPlacement& place, Vec3 way) const {
    for (float share = 1; share > .05f; share -= .1f)
        if (const ItemPlacement there = place.MovedBy(way * share); IsHeldAt(there)) return there;
    return place;
}

std::function<bool(const ItemPlacement&)> Stacking::StandsAsWell() const {
    const ItemPlacement now = item_.DomainPlacement();
    const auto isHeld = [this, now, least = now.offset - OwnOffset(now) - kUneven](Vec3 way,
                                                                                   const ItemPlacement& place) {
        return HeightAt(place.plain->ProjectTo3D(place.point) + way, now, nullptr, now.offset + kUneven) > least;
    };
    std::vector<Vec3> foot = Foot();
    std::erase_if(foot, [&](Vec3 way) { return !isHeld(way, now); });
    return [=, this](const ItemPlacement& place) {
        return IsHeldAt(place) && std::ranges::all_of(foot, [&](Vec3 way) { return isHeld(way, place); });
    };
}

bool Stacking::RestsOnTable(const DraggableFurnitureController& table, const ItemPlacement& place) const {
    const FurnitureVariationInfo &own = *item_.Item().Info(), &other = *table.Item().Info();
    if (!other.item->IsTablePlaneFurniture() || other.item->IsWall()) return false;
    const ItemPlacement there = table.DomainPlacement();
    if (place.IsOnWall()) return there.plain.Get() == place.plain.Get() && (!own.IsWallPanel() || other.IsWallPanel());
    if (place.IsOnCeiling()) return !there.IsOnFloor() && (!own.IsCeilingPanel() || other.IsCeilingPanel());
    if (there.IsOnCeiling()) return false;
    if (own.IsFloorPanel()) return other.IsFloorPanel();
    return !own.item->IsCarpet() || other.item->IsCarpet() || other.item->IsPrimitive();
}

// Of two equal rugs each would lie on the other: it is the higher one, or else the later one.
bool Stacking::IsAbove(const DraggableFurnitureController& other) const {
    if (!item_.ParentPlain() || item_.ParentPlain() != other.ParentPlain()) return false;
    const float higher = item_.Item().PlaneOffset() - other.Item().PlaneOffset();
    const auto& all = other.ParentPlain()->Plain().Furniture();
    return std::abs(higher) > kLevel ? higher > 0 : all.IndexOf(&item_.Item()) > all.IndexOf(&other.Item());
}

bool Stacking::RestsOnPrimitive(const DraggableFurnitureController& primitive) const {
    const FurnitureInfo& kind = *primitive.Info();
    const Vec3 own = item_.GetUserDimensions(), other = primitive.GetUserDimensions();
    const ItemPlacement there = primitive.DomainPlacement();
    const float wider = other.x * other.z - own.x * own.z;  // square metres
    if (kind.IsCarpet())
        return item_.Info() && item_.Info()->IsCarpet() && (wider > 0 || (wider == 0 && IsAbove(primitive)));
    // A cube on a wall is a shelf, unless it is as deep as a floor.
    if (there.IsOnWall() && there.point.Y > kUneven && std::min(other.x, other.z) < kDeep) return false;
    return kind.IsPrimitive() && !kind.IsCeilingBeam() && !item_.Domain().As<Wall>() && !there.IsOnCeiling() &&
           (there.IsOnFloor() || !kind.IsSloppedCeiling()) && wider >= 0;
}

}  // namespace app
