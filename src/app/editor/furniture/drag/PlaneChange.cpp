#include "app/editor/furniture/drag/PlaneChange.h"

#include <algorithm>

#include "app/editor/furniture/DraggableFurnitureController.h"
#include "app/editor/furniture/SeatSearch.h"
#include "app/editor/walls/WallController.h"
#include "app/editor/walls/WallSideController.h"
#include "app/state/EditorHelper.h"
#include "document/core/VectorUtils.h"

namespace app {

namespace {

constexpr float kNear = .1f;  // metres from a surface
constexpr float kClearlyAway = .3f;
constexpr float kNearer = .001f;
constexpr float kPulled = .5f;       // metres off a wall whose back one sees
constexpr float kPushed = 1.265f;    // metres that the finger is beyond a wall
constexpr float kNearlyAlong = 20;   // degrees
constexpr float kPerDegree = 1e-4f;  // metres by which a wall must be nearer than one that is less to the side

std::optional<Vec3> PointOn(const BasePlainController& plain, const Ray& ray) {
    const auto hit = engine::Plane::Through(plain.ProjectTo3D({}), plain.Normal()).Hit(ray);
    return hit ? std::optional(ray.At(*hit)) : std::nullopt;
}

bool IsInside(const AbstractRoomController& room, Vec3 point) {
    return VectorUtils::PolygonContainsPoint(room.Floor()->Plain().Shape(), {point.x, point.z});
}

bool ChangesPlanes(const DraggableFurnitureController& item) {
    const FurnitureInfo* kind = item.Info();
    return kind && kind->IsMultiPlane() && !kind->IsOpening() && (EditorHelper::Is3D() || EditorHelper::IsFloor2D());
}

}  // namespace

WallSideController* PlaneChange::WallToAttachTo(const ItemPlacement& place, bool mayTurn) const {
    if (!ChangesPlanes(item) || place.IsOnWall()) return nullptr;
    // In the plan nothing could bring it back to the ceiling.
    if (EditorHelper::IsFloor2D() && place.IsOnCeiling()) return nullptr;
    const float floor = room.Floor()->GetYPosition(), ceiling = room.Ceiling()->GetYPosition();
    const float apart = place.IsOnFloor() ? .5f : 1;
    // The nearest one first; where two are as near, that behind it.
    auto near = walls.Within(item.CornersAt(place), reach);
    std::ranges::sort(near, {}, [&](const NearWalls::Found& wall) {
        return wall.distance + kPerDegree * AngleApart(place.Heading(), wall.face->Angle());
    });
    for (const auto& [face, distance] : near) {
        const bool mustFace = place.IsOnFloor() && !item.Info()->IsPrimitive() && !mayTurn;
        // What stands at a wall needs no finger on that, and is seen when the wall isn't.
        const bool isAtHome = place.IsOnFloor() && item.Info()->IsSwappableFurniture();
        const bool isThere = isAtHome ? !face->ParentWall()->GetWall().IsHidden() : face->Visible();
        if (!isThere || (mustFace && AngleApart(place.Heading(), face->Angle()) > kNearlyAlong)) continue;
        const auto pointed =
            EditorHelper::Is3D() && !isAtHome ? PointOn(*face, finger) : Vec3(0, floor + apart + .1f, 0);
        if (pointed && pointed->y >= floor && pointed->y <= ceiling &&
            std::abs(pointed->y - (place.IsOnFloor() ? floor : ceiling)) > apart)
            return face;
    }
    return nullptr;
}

BasePlainController* PlaneChange::PlainToDetachTo(const ItemPlacement& place, Vec3 held, float distance) const {
    if (!ChangesPlanes(item) || !place.IsOnWall()) return nullptr;
    const float floor = room.Floor()->GetYPosition(), ceiling = room.Ceiling()->GetYPosition();
    // Of a wall whose back one looks at, the finger means the floor before it.
    const bool isFromBehind = EditorHelper::Is3D() && glm::dot(finger.direction, place.plain->Normal()) <= 0;
    const auto onWall = isFromBehind ? PointOn(*room.Floor(), finger) : PointOn(*place.plain, finger);
    const float height = onWall.value_or(place.plain->ProjectTo3D(place.point)).y;
    if (EditorHelper::Is3D() && !isFromBehind && height > floor && height < ceiling) return nullptr;

    const bool isUp = height >= (floor + ceiling) / 2;
    if (isUp ? !item.Info()->IsCeilingFurniture() || !room.Ceiling()->Visible() : !item.Info()->IsFloorFurniture())
        return nullptr;
    BasePlainController* plain = isUp ? static_cast<BasePlainController*>(room.Ceiling()) : room.Floor();
    auto pointed = PointOn(*plain, finger);
    const auto fromWall = [&](Vec3 point) { return std::abs(place.plain->Plane().DistanceTo(point)); };
    // That floor is far from the wall from the start, so it counts how far the item is pulled.
    if (const auto atHeld = engine::Plane::Through(held, kUp).Hit(finger); isFromBehind && atHeld)
        pointed = finger.At(*atHeld), distance = fromWall(held) + kPulled;
    return pointed && IsInside(room, *pointed) && fromWall(*pointed) > distance ? plain : nullptr;
}

BasePlainController* PlaneChange::LayFlush(ItemPlacement& place) const {
    const FurnitureInfo* kind = item.Info();
    if (!EditorHelper::Is3D() || !kind || (!kind->IsCube() && !kind->IsSloppedCeiling())) return nullptr;
    const auto corners = item.CornersAt(place);
    if (place.IsOnWall()) {
        Box box;
        for (const Vec3 corner : corners) box.Grow(corner);
        const float below = box.min.y - room.Floor()->GetYPosition(),
                    above = room.Ceiling()->GetYPosition() - box.max.y;
        if (std::min(below, above) >= kNear) return nullptr;
        place.point.Y += below < above ? -below : above;
        return below < above ? static_cast<BasePlainController*>(room.Floor()) : room.Ceiling();
    }
    const auto wall = walls.Nearest(corners);
    if (!wall || wall->distance > kNear) return nullptr;
    const float angle = AngleApart(place.Heading(), wall->face->Angle());
    if (std::abs(std::remainder(angle, 90.f)) >= 2 || (kind->IsSloppedCeiling() && angle > 10)) return nullptr;
    place = place.MovedBy(wall->face->Normal() * wall->distance);
    return wall->face;
}

std::optional<float> PlaneChange::RotationWithBackToWall(const ItemPlacement& place, float otherwise,
                                                         const std::function<ItemPlacement(float)>& turned) const {
    const FurnitureInfo* kind = item.Info();
    if (!kind || !place.IsOnFloor() || !(kind->SupportsAutoRotate() || SeatSearch::IsSeat(*kind))) return {};
    const auto within = [&](const ItemPlacement& there, float distance) {
        return walls.Within(item.CornersAt(there), distance);
    };
    const auto behind = [&](const ItemPlacement& there) {
        return walls.DistanceBehind(item.CornersAt(there), there.Heading());
    };
    const float back = behind(place);
    if (back < kNear) return {};
    auto near = within(place, kClearlyAway);
    // With its back to no wall it also counts how it would stand if none had turned it, or it would swing to and fro
    // under a finger that rests.
    if (back > kClearlyAway && AngleApart(place.rotation, otherwise) > 1) {
        const auto unturned = within(turned(otherwise), kClearlyAway);
        if (unturned.empty()) return otherwise;
        near.insert(near.end(), unturned.begin(), unturned.end());
    }
    if (near.empty()) return {};
    const auto after = [&](const NearWalls::Found& each) { return behind(turned(each.face->Angle())); };
    const NearWalls::Found& best = std::ranges::min(near, {}, after);
    return after(best) < back - kNearer ? std::optional(best.face->Angle()) : std::nullopt;
}

std::optional<float> PlaneChange::RotationAlongWall(const ItemPlacement& place) const {
    const FurnitureInfo* kind = item.Info();
    if (!kind || place.IsOnWall() ||
        !(kind->IsSwappableFurniture() || kind->SupportsAutoRotate() ||
          (kind->IsWallFurniture() && kind->IsFloorFurniture())))
        return {};
    const auto pointed = PointOn(*place.plain, finger);
    if (!pointed || IsInside(room, *pointed)) return {};
    for (const auto& [face, distance] : walls.Within(item.CornersAt(place), kNear)) {
        // Whichever of its sides is nearest to the wall comes to lie against it.
        const float askew = std::remainder(place.Heading() - face->Angle(), 90.f);
        if (face->Plane().DistanceTo(*pointed) > -kPushed || std::abs(askew) >= kNearlyAlong || std::abs(askew) < .01f)
            continue;
        return WrapDegrees(place.rotation + (place.IsOnCeiling() ? askew : -askew));
    }
    return {};
}

}  // namespace app
