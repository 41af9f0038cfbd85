/*
 * Keeps a dragged item within the surfaces it may go to and judges whether furniture fits its room
 * at all. The constructor collects these surfaces once, either the one floor or ceiling or a set
 * of wall faces, and `active_` tells which of them counts. For each movement of the finger,
 * `Choose` may switch to another wall and carry the placement over to it, and `Bounded` then moves
 * the wanted place to the nearest one that the active surface allows. Both work on a shape
 * relative to the item's own point, in the 2D frame of the plane. The planes' normals point out of
 * the room, so whatever is in front of a surface has a negative distance from it.
 */
#include "app/editor/furniture/drag/DragSurfaces.h"

#include <algorithm>

#include "app/editor/furniture/DraggableFurnitureController.h"
#include "app/editor/furniture/RoomObstacles.h"
#include "app/editor/furniture/drag/OpeningMove.h"
#include "app/editor/scene/BuildingController.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/walls/RoomSearch.h"
#include "app/editor/walls/WallController.h"
#include "app/editor/walls/WallSideController.h"
#include "app/state/EditorHelper.h"
#include "document/core/ErrorHelper.h"
#include "engine/scene/Camera.h"

namespace app {

namespace {

// In the plan, another face takes over when it brings the item this much nearer to the finger. Metres.
constexpr float kClearlyNearer = .1f;
// In a corner, a door or window rather comes to the wall that has room for it. Metres.
constexpr float kFull = .3f;
// How far a garden without an outline reaches beyond the house. Metres.
constexpr float kGarden = 5;
// By so much something may be higher than its room. Metres.
constexpr float kSlack = .005f;

// It is made for there, or stands there. Beside an upper storey there is only air, beside a cellar earth.
bool MayStandOutdoors(const DraggableFurnitureController& item) {
    // This comes first, so on any storey but the ground one even an item tagged for outdoors gets
    // no garden. A level whose parent is no building skips the test.
    const auto* building = dynamic_cast<const BuildingController*>(item.ParentLevel()->Parent());
    if (building && item.ParentLevel()->LevelIndex() != building->GroundIndex()) return false;
    return (item.Info() && std::ranges::count(item.Info()->Tags(), "Outdoor") > 0) ||
           RoomSearch::GetRoomByPosition(item.GetBoxCenter(), *item.ParentLevel())->IsLevel();
}

// The room's outline, put onto the plane of the item, serves both as the shape to be hit and as
// the bounds. The item must have a plane.
WallDragSurfaces::Surface FloorOrCeiling(const DraggableFurnitureController& item, const AbstractRoomController& room) {
    BasePlainController& plain = *item.ParentPlain();
    std::vector<Vec2> outline = room.Shape();
    // Fewer than three corners enclose nothing, so a square of 6 m around the origin stands in for
    // them and the drag can go on.
    if (outline.size() < 3) {
        ErrorHelper::LogError("roomShape is empty, type:" + ClassName(room));
        outline = {{-3, 3}, {3, 3}, {3, -3}, {-3, -3}};
    }
    if (room.IsLevel() && plain.Normal().y < 0 && MayStandOutdoors(item)) {
        // Corners 0 and 2 are taken as opposite ones. Each corner moves away from the middle
        // between them by 5 m along both axes: with the middle at 0, (3, 3) becomes (8, 8).
        const Vec2 center = (outline[0] + outline[2]) / 2.f;
        for (Vec2& corner : outline) corner += glm::sign(corner - center) * kGarden;
    }
    std::vector<Vec3> points;
    for (const Vec2 corner : outline) points.push_back(plain.ProjectToSurface({corner.x, 0, corner.y}));
    return {{points, plain.Normal(), &plain}, points};
}

// What is built in may stand anywhere, also in a wall.
bool KeepsOutOfWalls(const DraggableFurnitureController& item, const ItemPlacement& place) {
    const FurnitureInfo* kind = item.Info();
    if (!kind || place.IsOnWall() || kind->IsPrimitive() || item.Domain().As<Wall>()) return false;
    // Something on a floor that isn't floor furniture, or on a ceiling that isn't made for it, is
    // not kept out either.
    return place.IsOnFloor() ? kind->IsFloorFurniture() : kind->IsCeilingFurniture();
}

// Of the plan, in the frame of a floor or ceiling.
FitInside::Polygon On(const BasePlainController& plain, std::vector<Vec2> outline) {
    for (Vec2& corner : outline) corner = plain.ProjectTo2D({corner.x, 0, corner.y});
    return outline;
}

// The walls that stand in a room, alone or around a smaller one. A lamp may hang above a low one.
std::vector<FitInside::Polygon> WallsWithin(const AbstractRoomController& room, const BasePlainController& plain) {
    std::vector<FitInside::Polygon> walls;
    for (const auto& face : room.ParentLevel()->Plan().Of(room.GetRoom()).innerFaces) {
        const auto* shown = AbstractController::For<WallSideController>(face.Get());
        // Only the front face counts, so a wall with both faces in this room gives one hole, not
        // two.
        if (!shown || !shown->IsFront() || shown->ParentWall()->GetWall().IsHidden()) continue;
        const Wall& wall = shown->ParentWall()->GetWall();
        if (plain.Normal().y > 0 && !shown->ParentWall()->IsFullHeight()) continue;
        // The hole is as thick as the wall, half of it on each side of the line from start to end.
        const Vec2 half = wall.Normal() * (wall.Depth() / 2);
        walls.push_back(On(plain, {wall.Start() - half, wall.Start() + half, wall.End() + half, wall.End() - half}));
    }
    return walls;
}

// Those that something at `place`, outside of all rooms, can reach. The corners between them are filled.
std::vector<FitInside::Polygon> WallsAround(const Level& level, const BasePlainController& plain, Vec2 place,
                                            const std::vector<Vec2>& shape) {
    // The farthest corner from the item's point, so it holds however the item is turned.
    float reach = 0;
    for (const Vec2 corner : shape) reach = std::max(reach, glm::length(corner));
    const Vec3 there = plain.ProjectTo3D(Point(place));
    std::vector<FitInside::Polygon> walls;
    for (const Wall* wall : level.Walls()) {
        const Vec2 half = wall->Normal() * (wall->Depth() / 2), end = wall->Vector() * (wall->Depth() / 2);
        const Vec2 way = Vec2(there.x, there.z) - wall->Center();
        // How far the place is beyond the wall's end, negative beside the wall. With a reach of .5
        // and a wall .2 thick, walls more than 1.2 m away along or across are left out.
        const float along = std::abs(glm::dot(way, wall->Vector())) - wall->Length() / 2;
        const float across = std::abs(glm::dot(way, wall->Normal()));
        if (wall->IsHidden() || std::max(along, across) > 2 * reach + wall->Depth()) continue;
        // Longer by half the thickness at both ends, so that walls meeting at a corner overlap
        // there.
        const Vec2 from = wall->Start() - end, to = wall->End() + end;
        walls.push_back(On(plain, {from - half, from + half, to + half, to - half}));
    }
    return walls;
}

// Around its place there. How a round table is turned doesn't matter.
std::vector<Vec2> ShapeOf(const DraggableFurnitureController& item, ItemPlacement place) {
    const Vec3 size = item.GetDimensions().Size();
    // Turned by 45 degrees, the box of a round table 1 m wide would take up 1.41 m. `place` is a
    // copy, so the caller's rotation stays.
    const bool isRound = item.Info() && item.Info()->IsRounded() && std::abs(size.x - size.z) < .001f;
    if (!place.IsOnWall() && isRound) place.rotation = 0;
    std::vector<Vec2> shape;
    for (const Vec3 corner : item.CornersAt(place)) shape.push_back(place.plain->ProjectTo2D(corner) - place.point);
    return shape;
}

// What fits nowhere stays within the box around the outline, which is wider on each side by what it lacks. What is
// wider than its wall reaches equally far into both neighbours.
Vec2 NearestPlace(const std::vector<Vec2>& outline, const std::vector<Vec2>& shape,
                  std::vector<FitInside::Polygon> holes, Vec2 wanted, bool isOnWall = false) {
    if (const auto inside = FitInside(outline, shape, std::move(holes)).Nearest(wanted)) return *inside;
    Box room, item;
    for (const Vec2 each : outline) room.Grow(Vec3(each, 0));
    for (const Vec2 each : shape) item.Grow(Vec3(each, 0));
    // The places at which the item touches the lower and the upper edges. In a room from 0 to 4,
    // an item from -1 to 1 may be at 1 to 3. One from -3 to 3 gives 3 and 1, hence the sorting
    // before the clamp: between these it covers the whole room. On a wall it comes to 2, the
    // middle.
    const Vec2 one(room.min - item.min), other(room.max - item.max);
    if (isOnWall && one.x > other.x) wanted.x = (one.x + other.x) / 2;
    return glm::clamp(wanted, glm::min(one, other), glm::max(one, other));
}

}  // namespace

DragSurfaces::DragSurfaces(const DraggableFurnitureController& item, const AbstractRoomController& room) {
    auto* face = dynamic_cast<WallSideController*>(item.ParentPlain());
    if (!face) {
        surfaces_.push_back(FloorOrCeiling(item, room));
        isWholeLevel_ = room.IsLevel();
        // For a whole level the walls depend on where the item is, so `Bounded` looks for them
        // each time.
        if (!isWholeLevel_) wallsWithin_ = WallsWithin(room, *item.ParentPlain());
        return;
    }
    // `active_` is still 0, so the drag begins on the first of these surfaces.
    auto walls = WallDragSurfaces::For(*face, item.Item(), room);
    surfaces_ = std::move(walls.surfaces);
    staysOnFloor_ = walls.staysOnFloor;
}

bool DragSurfaces::Choose(const DraggableFurnitureController& item, const Grip& grip, ItemPlacement& place,
                          Vec2 pixels) {
    if (surfaces_.size() < 2 || EditorHelper::IsWall2D()) return false;
    const Ray ray = Camera::Main()->ScreenRay(pixels);
    // The held point may be well in front of the wall. Both ways of choosing allow for that
    // distance, or an item held by its front would seem to point at a neighbouring wall.
    const Vec3 held = grip.PointAt(item, place);
    const size_t chosen = Camera::Main()->isOrthographic
                              ? NearestInPlan(item, ray.origin, -Active().Plane().DistanceTo(held))
                              : PointedAt(ray, held);
    if (chosen == active_ || !surfaces_[chosen].Controller()) return false;
    // Taken before the plane changes, since the 2D point means something only in the frame of its
    // own plane. Rotation and offset stay as they are.
    const Vec3 origin = place.plain->ProjectTo3D(place.point);
    active_ = chosen;
    place.plain = Active().Controller();
    place.point = place.plain->ProjectTo2D(origin);
    return true;
}

size_t DragSurfaces::NearestInPlan(const DraggableFurnitureController& item, Vec3 finger, float depth) const {
    const float halfWidth = item.GetDimensions().Extents().x;
    // How far the finger is from where it would be if the item hung on that wall. On a wall of 4
    // m, the middle of an item 1 m wide gets 1.5 m from the wall's middle, so a finger at 1.8 m is
    // .3 beside it.
    const auto distanceTo = [&](const PlaneShape& surface) {
        const Vec3 start = surface.Points().front(), way = surface.Points().back() - start;
        const float half = glm::length(way) / 2, along = glm::dot(finger - start, Normalized(way));
        const float beside = std::max(0.f, std::abs(along - half) - std::max(0.f, half - halfWidth));
        return glm::length(Vec2(beside, -surface.Plane().DistanceTo(finger) - std::max(depth, 0.f)));
    };
    const auto* face = static_cast<const WallSideController*>(Active().Controller());
    const FurnitureInfo* kind = item.Info();
    // A window is the same from both sides of its wall.
    const bool hasSides = !kind || !kind->IsOpening() || kind->IsDoorWithDirection() || kind->IsNiche();
    const auto opening = item.Domain().As<Opening>();
    const auto full = [&](const PlaneShape& surface) {
        const auto* wall = static_cast<const WallSideController*>(surface.Controller());
        return opening && wall && !OpeningMove::HasRoom(*opening, *wall) ? kFull : 0;
    };
    size_t best = active_;
    // The head start keeps the item from flickering between two walls. At .5 from a full active
    // wall the limit is .5 + .3 - .1 = .7, so a free wall at .6 wins; were the active one free,
    // the limit would be .4.
    float least = distanceTo(Active()) + full(Active()) - kClearlyNearer;
    for (size_t i = 0; face && i < surfaces_.size(); i++) {
        const PlaneShape& each = surfaces_[i];
        if (each.Controller() == face->Opposite()) {
            // The other side of the same wall is about as near as this one, so distance can't
            // decide. The finger must be clearly beyond the wall, and no other wall may have won
            // already.
            const bool isAcross = each.Plane().DistanceTo(finger) < -kClearlyNearer;
            if (hasSides && isAcross && best == active_) best = i, least = std::min(least, distanceTo(each));
        } else if (const float distance = distanceTo(each); distance < least && distance + full(each) < least) {
            best = i, least = distance + full(each);
        }
    }
    return best;
}

size_t DragSurfaces::PointedAt(const Ray& ray, Vec3 held) const {
    // The active surface is tried first, moved out to the depth of the held point. While the
    // finger is within its outline there, the item stays, even if the ray goes on to hit another
    // wall.
    const auto atHeld = engine::Plane::Through(held, Active().Plane().normal);
    const auto atDepth = atHeld.DistanceTo(ray.origin) < 0 ? atHeld.Hit(ray) : std::nullopt;
    if (atDepth && Active().Contains(ray.At(*atDepth))) return active_;
    size_t best = active_;
    float least = INFINITY;
    for (size_t i = 0; i < surfaces_.size(); i++) {
        const PlaneShape& each = surfaces_[i];
        // Walls seen from behind or edge-on are passed over. If none is hit, the active one
        // remains.
        const auto hit = each.Plane().DistanceTo(ray.origin) < -.001f ? each.Plane().Hit(ray) : std::nullopt;
        if (hit && *hit < least && each.Contains(ray.At(*hit))) best = i, least = *hit;
    }
    return best;
}

ItemPlacement DragSurfaces::Bounded(const DraggableFurnitureController& item, const ItemPlacement& wanted) const {
    const BasePlainController& plain = *wanted.plain;
    const std::vector<Vec2> shape = ShapeOf(item, wanted);
    std::vector<Vec2> outline;
    for (const Vec3 corner : surfaces_[active_].bounds) outline.push_back(plain.ProjectTo2D(corner));

    ItemPlacement place = wanted;
    const bool keepsOut = KeepsOutOfWalls(item, place);
    // On a whole level `wallsWithin_` is empty, so this only keeps the item within the level's
    // outline; the walls follow below, around the place found here.
    place.point = NearestPlace(outline, shape, keepsOut ? wallsWithin_ : Walls(), wanted.point, wanted.IsOnWall());
    if (isWholeLevel_ && keepsOut) {
        // Furniture stands in one room, in the next or beside the house, never in a wall. A hidden one parts nothing.
        const AbstractRoomController* room =
            RoomSearch::GetRoomByPosition(plain.ProjectTo3D(place.point), *item.ParentLevel());
        // The level itself is the answer where there is no room.
        if (room->IsLevel())
            place.point = NearestPlace(
                outline, shape, WallsAround(item.ParentLevel()->GetLevel(), plain, place.point, shape), place.point);
        else if (std::ranges::none_of(room->GetBoundingWalls(), [](auto& wall) { return wall->IsHidden(); }))
            place.point = NearestPlace(On(plain, room->Shape()), shape, WallsWithin(*room, plain), place.point);
    }
    const float lowest = std::ranges::min(shape, {}, &Vec2::y).y;
    place.point.Y = std::max(place.point.Y, Furniture::kLeastY - std::min(lowest, 0.f));
    if (!wanted.IsOnWall()) return place;
    // An item whose point is 1 m above its lowest corner comes to a height of 1, with its foot on
    // the floor. Less than a centimetre counts as none.
    if (staysOnFloor_) place.point.Y = lowest < -.01f ? -lowest : 0;
    // The face is looked up just above the lower edge of the surface, whatever the item's height.
    // If there is none, the plane stays.
    const Vec3 there = plain.ProjectTo3D(place.point);
    if (BasePlainController* face =
            Active().GetPlainControllerByPoint({there.x, Active().Points()[0].y + .01f, there.z}))
        place.plain = face, place.point = face->ProjectTo2D(there);
    return place;
}

bool DragSurfaces::HasRoomFor(const DraggableFurnitureController& item) {
    // Judges the place in the plan, not the one shown during a drag. On a wall only the height
    // counts.
    const ItemPlacement place = item.DomainPlacement();
    if (const auto* face = dynamic_cast<const WallSideController*>(place.plain.Get()))
        return item.Whole() || item.Domain().As<Opening>() ||
               std::ranges::none_of(item.CornersAt(place), [&](Vec3 corner) {
                   return face->ProjectTo2D(corner).Y > item.ParentLevel()->GetLevel().Height() + kSlack;
               });
    const AbstractRoomController* room = place.plain && place.IsOnFloor() ? place.plain->ParentRoom() : nullptr;
    // Whatever the question doesn't apply to has room. `KeepsOutOfWalls` must come before the tags
    // are read, as it is false for an item without `Info()`.
    if (!room || room->IsLevel() || room->GetRoom().RoomType() == document::RoomTypes::Outdoor || item.Whole() ||
        !KeepsOutOfWalls(item, place) || RoomObstacles::IsRug(item.Item()) ||
        std::ranges::count(item.Info()->Tags(), "Stairs") > 0 ||
        std::ranges::any_of(room->GetBoundingWalls(), [](auto& wall) { return wall->IsHidden(); }))
        return true;
    // Any free place in the room will do, so this fails for a wrong size or rotation, not for a
    // bad position.
    return !ReachesThrough(item, place) &&
           FitInside(On(*place.plain, room->Shape()), ShapeOf(item, place)).Nearest(place.point).has_value();
}

bool DragSurfaces::ReachesThrough(const DraggableFurnitureController& item, const ItemPlacement& place) {
    // The plane must belong to a room. In one of 2.5 m, a corner 2.504 m from the plane still
    // passes. The distance is taken without its sign, so floor and ceiling are treated alike.
    const float height = place.plain->ParentRoom()->GetRoom().Height() + kSlack;
    return std::ranges::any_of(item.CornersAt(place),
                               [&](Vec3 corner) { return std::abs(place.plain->Plane().DistanceTo(corner)) > height; });
}

}  // namespace app
