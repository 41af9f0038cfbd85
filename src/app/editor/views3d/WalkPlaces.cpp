/*
 * Finds where a camera is to stand: inside a room it is sent to, or in front of an item or wall
 * that was touched. Framing first centres the camera sideways in the free width, then backs off
 * until that width and the height fit the screen, and last pulls it forward again if a wall or
 * another room is in the way. MoveCameraToRoomBounds works on the outline alone and tries ever
 * rougher places until one is inside. The helpers share a convention: a wall's Normal points out
 * of the room, so the code turns it around to get the direction towards the camera.
 */
#include "app/editor/views3d/WalkPlaces.h"

#include <algorithm>

#include "app/editor/furniture/OpeningFurnitureController.h"
#include "app/editor/input/HitTest.h"
#include "app/editor/walls/RoomSearch.h"
#include "app/editor/walls/WallSideController.h"
#include "document/catalog/FurnitureInfo.h"
#include "document/core/Device.h"
#include "document/core/ErrorHelper.h"
#include "document/core/Math3d.h"
#include "document/core/VectorUtils.h"
#include "document/model/ModelSettings.h"
#include "engine/physics/Physics.h"

namespace app {

namespace {

// What a camera keeps between itself and the wall behind it.
float Clearance() { return 2 * ModelSettings::DefaultWallThickness(); }

// The second coordinate of a plan is z in space.
Vec3 OnGround(Vec2 point) { return {point.x, 0, point.y}; }
Vec3 Flat(Vec3 vector) { return {vector.x, 0, vector.z}; }

// Of the line through `point` with the outline.
std::optional<Vec3> NearestCrossing(const std::vector<Vec2>& outline, Vec3 point, Vec3 direction) {
    std::optional<Vec3> nearest;
    for (size_t i = 0; i < outline.size(); i++) {
        // The remainder joins the last corner to the first, which closes the outline.
        const Vec3 start = OnGround(outline[i]), way = OnGround(outline[(i + 1) % outline.size()]) - start;
        // The line runs both ways, so a wall behind the point counts as well.
        const auto crossing = Math3d::SegmentLineIntersection(start, way, point, direction);
        if (crossing && (!nearest || glm::distance(*crossing, point) < glm::distance(*nearest, point)))
            nearest = crossing;
    }
    return nearest;
}

// A little before the wall that a camera with that look has in its back.
std::optional<Vec3> BeforeWallBehind(const AbstractRoomController& room, Vec3 look) {
    // The wall whose inward direction is closest to the look is the one in the back. The place is
    // .35 from its centre, into the room; without any wall sides there is none.
    const WallSideController* best = nullptr;
    for (const auto& side : room.WallSides())
        if (const auto* face = AbstractController::For<WallSideController>(side.Get()))
            if (!best || AngleBetween(-face->Normal(), look) < AngleBetween(-best->Normal(), look)) best = face;
    return best ? std::optional(best->Center3() - best->Normal() * .35f) : std::nullopt;
}

// To the first wall that faces the origin, or `most`.
float GetDistanceToWall(Vec3 origin, Vec3 direction, float most) {
    // The limit can be zero or negative when the touched point lies beyond the half width; it goes
    // back unchanged, so that the sums of the caller still come out.
    if (most <= 0) return most;
    for (const RayHit& hit : Physics::RayCast({origin, direction}, most, Layers::In3D)) {
        AbstractController* controller = HitTest::Find(hit.Object());
        const auto* opening = dynamic_cast<OpeningFurnitureController*>(controller);
        // A door or window stands for the wall it is in, so a ray doesn't slip through.
        const auto* face = opening ? opening->ParentWallSide() : dynamic_cast<WallSideController*>(controller);
        // The distance is to the plane of the wall. It is negative for a wall seen from behind,
        // which is passed over like a hit that is no wall.
        if (const float distance = face ? face->Plane().DistanceTo(origin) : -1; distance >= 0 && distance <= most)
            return distance;
    }
    return most;
}

// Moves `target` sideways, to the middle of what walls leave free of something that wide, and answers that free width.
float CenterCameraByRoomBoundsAndWidth(Vec3& target, Vec3 normal, Vec3 touched, float width) {
    // Starts just off the touched surface and low above the floor, so the rays don't begin inside
    // the wall.
    Vec3 probe = touched + normal * .15f;
    probe.y = BaseEditorView::ViewLevel()->GetAltitude() + .15f;
    const Vec3 side = FromEuler(0, -90, 0) * normal;
    // How far the touched point is to the side of the target. The two limits take it into account,
    // so together the rays cover exactly the width around the target.
    const float aside = glm::dot(probe - target, side);
    const float a = GetDistanceToWall(probe, -side, width / 2 + aside),
                b = GetDistanceToWall(probe, side, width / 2 - aside);
    // Width 4 and aside 1 give limits of 3 and 1. With no wall the target stays and 4 is free.
    // With a wall after 2 instead of 3, the target moves by 1 + 1.5 - 2 = .5 and 3 is free.
    target += side * (aside + (a + b) / 2 - a);
    return a + b;
}

// Forward, until it is in the room of what it looks at, and no wall stands between the two.
Vec3 MoveCameraToRoomBackBounds(Vec3 target, Vec3 normal, Vec3 touched) {
    const auto roomAt = [](Vec3 place) { return RoomSearch::GetRoomByPosition(place, *BaseEditorView::ViewLevel()); };
    const auto isInRoom = [&, room = roomAt(touched + normal * .15f)](Vec3 place) { return roomAt(place) == room; };
    const Plane front = Plane::Through(touched, normal);
    const float distance = front.DistanceTo(target);
    // Rays go out from the front plane, one opposite the camera and one from the touched point,
    // and the nearer wall counts. A camera at 5 with a wall at 3 moves forward by 2.
    target -= normal * (distance - std::min(GetDistanceToWall(front.Closest(target), normal, distance),
                                            GetDistanceToWall(touched, normal, distance)));
    int steps = 0;
    // At most 26 steps of .15, so 3.9 in all, and none once it has reached the front plane.
    for (; steps < 26 && !isInRoom(target) && front.DistanceTo(target) > 0; steps++) target -= normal * .15f;
    // Where a wall has stopped it, it doesn't stand in that.
    const bool isAtWall = steps > 0 || front.DistanceTo(target) < distance - 1e-4f;
    // The extra clearance is taken only if it leaves the camera in the same room; in a narrow one
    // it stays where it was.
    const Vec3 clear = target - normal * Clearance();
    return isAtWall && isInRoom(target) && isInRoom(clear) ? clear : target;
}

}  // namespace

// Keeps the height of the target in each case and doesn't turn the camera.
Vec3 WalkPlaces::MoveCameraToRoomBounds(const AbstractRoomController& room, Vec3 target, Quat rotation) {
    const auto outline = room.Shape();
    const auto isInside = [&](Vec3 point) { return VectorUtils::PolygonContainsPoint(outline, {point.x, point.z}); };
    const Vec3 look = Flat(rotation * kForward), ahead = look * Clearance();
    // If the place a clearance behind the camera is outside, it steps forward by as much.
    const auto clearOfWall = [&](Vec3 point) { return isInside(point - ahead) ? point : point + ahead; };
    if (isInside(target)) return clearOfWall(target);
    if (const auto crossing = NearestCrossing(outline, Flat(target), look)) {
        // A camera that looks away from the room comes in backwards.
        const Vec3 edge = *crossing + kUp * target.y;
        // Forward is also the answer when neither side is inside, as where the line only grazes a
        // corner.
        return isInside(edge + ahead) || !isInside(edge - ahead) ? edge + ahead : edge - ahead;
    }

    // A level can be passed as the room. Its first room then lends the walls; with no rooms, only
    // the centres of the outline are tried.
    const auto* level = dynamic_cast<const LevelController*>(&room);
    const auto rooms = level ? level->Rooms().All<AbstractRoomController>() : std::vector<AbstractRoomController*>();
    const AbstractRoomController& walled = rooms.empty() ? room : *rooms[0];
    using Formula = VectorUtils::PolygonCenterFormula;
    // The order matters, as the first place inside wins. Even the centre of mass can be outside,
    // as in an L-shaped outline, hence the test for each.
    for (const std::optional<Vec3>& place :
         {walled.IsLevel() ? std::nullopt : BeforeWallBehind(walled, look),
          std::optional(OnGround(VectorUtils::GetPolygonCenter(outline, Formula::CenterOfMass))),
          std::optional(OnGround(VectorUtils::GetPolygonCenter(outline, Formula::Center)))})
        if (place && isInside(*place)) return clearOfWall({place->x, target.y, place->z});
    if (!walled.IsLevel()) ErrorHelper::LogError("Unable to back into room");
    // Nothing fitted, so the camera stays where it was asked to be.
    return target;
}

// Things on walls and curtains always do, carpets and items without info don't. The rest go by tag
// or by shape: 1.6 by 1 is long enough, 1.3 by 1 isn't.
bool WalkPlaces::RequireFaceView(const DraggableFurnitureController& item) {
    const FurnitureInfo* info = item.Info();
    if (dynamic_cast<const VerticalFurnitureController*>(&item) || (info && info->IsCurtains())) return true;
    if (!info || info->IsCarpet()) return false;
    for (const char* tag :
         {"Sofa", "Lounge", "RightSofa", "CornerSofa", "Desk", "Armchair", "DressingTable", "FloorMirror"})
        if (std::ranges::find(info->Tags(), tag) != info->Tags().end()) return true;
    return std::max(info->width, info->depth) > 1.4f * std::min(info->width, info->depth);
}

// Half the size decides, with the height scaled by the aspect in landscape and the width in
// portrait. For 4 by 2.8 at an aspect of 1.6 and a factor of 1, it is the larger of 2 and 2.24.
// The 1 keeps small things from drawing the camera too close, before the factor applies.
float WalkPlaces::DistanceToFitViewport(Vec2 size) {
    const float aspect = Device::AspectRatio(), factor = Device::IsPortrait()          ? 1.786f
                                                         : Device::IsWideAspectRatio() ? 1.19f
                                                                                       : 1;
    if (Device::IsLandscape()) return std::max({size.x / 2, size.y / 2 * aspect, 1.f}) / std::pow(factor, 1.5f);
    return std::max({size.x / 2 * aspect, size.y / 2, 1.f}) * std::sqrt(factor);
}

PanoramaView::Pose WalkPlaces::Framing(const DraggableFurnitureController& item, Vec3 touched, float eyes, Vec3 look) {
    Vec3 target = item.Owner().Position();
    // What is about at eye height is looked at without tilting.
    const float middle = item.GetBoxCenter().y, tolerance = Device::IsLandscape() ? .8f / Device::AspectRatio() : .6f;
    // In portrait, eyes at 1.6 and a touch at 1.2 differ by .4, less than .6, so the look stays
    // level. In resize mode it aims at the item itself.
    const bool isLevel =
        !EditorHelper::ResizeMode() && std::min(std::abs(touched.y - eyes), std::abs(middle - eyes)) < tolerance;
    const Vec3 framed(target.x, isLevel ? eyes : std::max(middle, touched.y), target.z);

    Vec3 normal = item.Owner().Forward(), size = item.GetDimensions().Size();
    if (!dynamic_cast<const VerticalFurnitureController*>(&item)) {
        const float turn = VectorUtils::GetAngle(Flat(normal), -Flat(look));
        // What stands free may be framed from another side. Up to 100 degrees the front is kept;
        // 120 gives one quarter turn and 170 gives two, the back.
        const int quarters = std::abs(turn) > 100 ? Round(turn / 90) : 0;
        normal = FromEuler(0, 90 * float(quarters), 0) * normal;
        // Seen from the side, depth and width change places.
        if (quarters % 2 != 0) std::swap(size.x, size.z);
    }
    const float width = CenterCameraByRoomBoundsAndWidth(target, normal, framed, size.x);
    // The target is still in the middle of the item, so half its depth is added to count from its
    // face.
    target += normal * (DistanceToFitViewport({width, size.y}) + size.z / 2);
    // Set before the pull forward, whose ray opposite the camera is to run at eye height.
    target.y = eyes;
    target = MoveCameraToRoomBackBounds(target, normal, framed);
    return {target, LookRotation(framed - target)};
}

// Unlike for an item, the look is along the wall's normal, so it isn't tilted towards the touched
// point. That point still decides from where the free width is measured.
PanoramaView::Pose WalkPlaces::Framing(const WallSideController& face, Vec3 touched, float eyes) {
    const Vec3 normal = -face.Normal();
    Vec3 target(face.Center3().x, eyes, face.Center3().z);
    const float width = CenterCameraByRoomBoundsAndWidth(target, normal, touched, face.Side().Length());
    target += normal * DistanceToFitViewport({width, face.Side().Height()});
    return {MoveCameraToRoomBackBounds(target, normal, touched), LookRotation(face.Normal())};
}

}  // namespace app
