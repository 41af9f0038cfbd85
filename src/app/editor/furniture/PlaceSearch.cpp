#include "app/editor/furniture/PlaceSearch.h"

#include <algorithm>

#include "app/editor/furniture/DraggableFurnitureController.h"
#include "app/editor/furniture/RoomObstacles.h"
#include "app/editor/furniture/drag/Stacking.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/walls/RoomSearch.h"
#include "app/editor/walls/WallSideController.h"
#include "app/state/EditorHelper.h"
#include "document/catalog/FurnitureDimensions.h"
#include "document/core/Device.h"
#include "document/furnishing/FitInside.h"
#include "document/furnishing/LevelFurniture.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Camera.h"

namespace app {

namespace {

using Kinds = RoomObstacles::Kinds;

constexpr float kAgainstWall = .2f;  // metres
constexpr float kSmall = 1.2f;       // from corner to corner
constexpr float kBelow = .05f;       // by so much deeper than another thing stands what doesn't stand beside it
constexpr int kSolid = Kinds::OnFloor | Kinds::OnWalls | Kinds::Slopes;
constexpr uint32_t kItems = Layers::Mask(Layers::FloorFurniture, Layers::WallFurniture);

// Where doors open, and by wall cabinets the hood's place.
int KeptFreeBy(const FurnitureInfo* kind) {
    return Kinds::Leaves | (kind && kind->IsWallCabinet() ? Kinds::AboveHobs : 0);
}

std::vector<Vec2> InPlan(const FurnitureArea& area) {
    std::vector<Vec2> shape;
    for (const Vec3 corner : area.Corners()) shape.emplace_back(corner.x - area.position.x, corner.z - area.position.z);
    return shape;
}

// A door or window also with the space before it, for what stands a little off the wall.
FurnitureArea AreaToKeepFree(const Furniture& item, const ItemPlacement& place, float before) {
    FurnitureArea area = RoomObstacles::AreaAt(item, place);
    const float more = dynamic_cast<const Opening*>(&item) ? std::max(before - area.size.z, 0.f) : 0;
    area.position -= place.plain->Normal() * (more / 2);
    area.size.z += more;
    return area;
}

// Where a box may stand on a surface so that all of it is in one room, or between the ends of the face.
class Bounds {
public:
    Bounds(const FurnitureArea& area, const ItemPlacement& place, const Furniture& item,
           const AbstractRoomController& room)
        : area_(area), shape_(InPlan(area)), room_(room) {
        isOutdoors_ = room.IsLevel() && RoomSearch::GetRoomByPosition(area.position, *room.ParentLevel())->IsLevel();
        face_ = dynamic_cast<const WallSideController*>(place.plain.Get());
        if (!face_) {
            if (room.IsLevel()) return;
            hasRoomsWithin_ = room.ParentLevel()->Plan().HasRoomsWithin(room.GetRoom());
            return;
        }
        const bool isOpening = dynamic_cast<const Opening*>(&item);
        const auto isTooWide = [&] { return area.size.x > ends_.right - ends_.left + .001f; };
        own_ = ends_ = isOpening ? face_->HoleExtent() : face_->Extent();
        // A picture may also hang over the next piece of its wall.
        if (!isOpening && isTooWide()) ends_ = face_->ExtentInLine();
        // A half wall has no place for an arch.
        isTooLarge_ = isTooWide() || (isOpening && area.size.y > face_->Side().Height() + .001f);
    }

    bool Has(Vec3 foot) const {
        if (face_) {
            const float middle = face_->ProjectTo2D(foot).X;
            return !isTooLarge_ && middle > own_.left && middle < own_.right &&
                   glm::distance(Nearest(foot), foot) < .001f;
        }
        const FitInside* inside = RoomAt(foot);
        return inside && inside->Fits({foot.x, foot.z}) &&
               (!hasRoomsWithin_ || RoomSearch::GetRoomByPosition(foot, *room_.ParentLevel()) == &room_);
    }
    // What is too large stands in the middle.
    Vec3 Nearest(Vec3 foot) const {
        if (!face_) {
            const FitInside* inside = RoomAt(foot);
            const auto place = inside ? inside->Nearest({foot.x, foot.z}) : std::nullopt;
            return place ? Vec3(place->x, foot.y, place->y) : foot;
        }
        const auto clamped = [](float value, float low, float high) {
            return low > high ? (low + high) / 2 : std::clamp(value, low, high);
        };
        const Point at = face_->ProjectTo2D(foot);
        const float half = area_.size.x / 2;
        const Point within(clamped(at.X, ends_.left + half, ends_.right - half),
                           clamped(at.Y, 0, std::max(0.f, face_->Side().Height() - area_.size.y)));
        return foot + face_->ProjectTo3D(within) - face_->ProjectTo3D(at);
    }

private:
    const FitInside* RoomAt(Vec3 foot) const {
        const AbstractRoomController* room = &room_;
        // A copy of a garden bench stays outdoors.
        if (room_.IsLevel()) room = RoomSearch::GetRoomByPosition(foot, *room_.ParentLevel());
        if (room->IsLevel() != isOutdoors_) return nullptr;
        const auto [found, isNew] = rooms_.try_emplace(room, std::nullopt);
        if (isNew)
            if (const auto outline = room->Shape(); outline.size() > 2) found->second.emplace(outline, shape_);
        return found->second ? &*found->second : nullptr;
    }

    FurnitureArea area_;
    std::vector<Vec2> shape_;
    const AbstractRoomController& room_;
    const WallSideController* face_ = nullptr;
    WallStretch own_{}, ends_{};  // of the face, and within which all of it must be
    bool isOutdoors_, isTooLarge_ = false;
    bool hasRoomsWithin_ = false;  // such as the house in its garden
    mutable std::unordered_map<const AbstractRoomController*, std::optional<FitInside>> rooms_;
};

// Something that is shown stands between the camera and that point.
bool IsCovered(Vec3 point, const Furniture* except) {
    const Vec3 way = point - Camera::Main()->Owner().Position();
    for (const RayHit& hit : Physics::RayCast({point - way, Normalized(way)}, glm::length(way), kItems))
        if (const auto* item = hit.Object().GetAbove<DraggableFurnitureController>();
            item && item->IsShown() && &item->Item() != except && !RoomObstacles::IsRug(item->Item()))
            return true;
    return false;
}

// No edge and no diagonal of the box meets furniture.
bool IsEmpty(const FurnitureArea& area, const Furniture* except) {
    const auto corners = area.Corners();
    for (size_t from = 0; from < 8; from++)
        for (size_t to = from + 1; to < 8; to++) {
            const Vec3 way = corners[to] - corners[from];
            for (const RayHit& hit : Physics::RayCast({corners[from], Normalized(way)}, glm::length(way), kItems,
                                                      Physics::Sides::Both, Physics::Shapes::Drawn))
                if (const auto* item = hit.Object().GetAbove<DraggableFurnitureController>();
                    item && &item->Item() != except && !RoomObstacles::IsPanel(item->Item()))
                    return false;
        }
    return true;
}

struct Solid {
    Solid(const AbstractRoomController& room, int walls, const Furniture* except)
        : walls(RoomObstacles::In(room, walls, except)),
          furniture(RoomObstacles::In(room, kSolid, except)),
          except(except) {
        for (auto* areas : {&this->walls, &furniture})
            for (FurnitureArea& each : *areas) each.spacing = {};
    }
    // The box of a corner sofa holds free floor, too: there counts what is drawn, also between its legs and its seat.
    bool LeavesFree(const FurnitureArea& area) const {
        constexpr float kBelowSeat = .3f;
        const auto meets = [&](const FurnitureArea& each) { return each.IntersectsWith(area); };
        if (std::ranges::any_of(walls, meets)) return false;
        FurnitureArea low = area;
        low.size.y = std::min(low.size.y, kBelowSeat);
        return std::ranges::none_of(furniture, meets) || (IsEmpty(area, except) && IsEmpty(low, except));
    }
    FreePlace::Areas walls, furniture;
    const Furniture* except;
};

bool IsDesk(const FurnitureInfo* kind) { return kind && std::ranges::count(kind->Tags(), "Desk") > 0; }

// Somebody can stand or sit before its middle, which nobody can between a desk and a sofa's back.
bool IsUsable(const Furniture& item, const ItemPlacement& place, const Solid& solid) {
    constexpr float kWidth = .4f, kStanding = .5f;
    FurnitureArea person = RoomObstacles::AreaAt(item, place);
    const float depth = IsDesk(CatalogItemOf(item)) ? person.spacing.front : std::min(person.spacing.front, kStanding);
    person.position += TurnAbout(kUp, person.rotation) * kForward * ((person.size.z + depth) / 2);
    person.size = {std::min(person.size.x, kWidth), person.size.y, depth};
    person.spacing = {};
    return solid.LeavesFree(person);
}

// In 3D, where the camera turns to it: rather beside the bed or the original out of sight than in sight elsewhere.
std::optional<ItemPlacement> SeenUnlessFarther(const std::optional<ItemPlacement>& seen,
                                               const std::optional<ItemPlacement>& nearest, Point from) {
    const auto distance = [&](const ItemPlacement& place) { return Point::Distance(place.point, from); };
    return nearest && (!seen || distance(*seen) > distance(*nearest) + .5f) ? nearest : seen;
}

}  // namespace

PlaceSearch::PlaceSearch(const Furniture& item, const AbstractRoomController& room, const Furniture* except)
    : item_(item), room_(room), except_(except) {}

// Rather close to others, before a window or where a door opens than nowhere.
std::vector<int> PlaceSearch::ObstaclesFor(const ItemPlacement& place) const {
    const bool isOpening = dynamic_cast<const Opening*>(&item_);
    if (place.IsOnFloor() && RoomObstacles::IsRug(item_)) return {Kinds::Rugs | Kinds::Walls};
    if (isOpening) return {Kinds::Openings | Kinds::Sockets | kSolid, Kinds::Openings};
    // All else belongs before them.
    if (RoomObstacles::IsPanel(item_)) return {Kinds::Panels | (place.IsOnWall() ? Kinds::Holes : Kinds::Walls)};
    // A wardrobe may be as high as the lamps hang.
    const int all = kSolid | Kinds::OnCeiling;
    if (place.IsOnCeiling()) return {all | Kinds::Walls};
    if (place.IsOnWall()) {
        // Cabinets may stand below a window with curtains, but no picture is seen behind them.
        const FurnitureInfo* kind = CatalogItemOf(item_);
        // Nor do pictures hang over its lower edge, before which a tap may stand.
        const bool isCabinet = kind && kind->IsFloorFurniture();
        const int onWall = isCabinet ? all : all | Kinds::Curtains | Kinds::Sockets;
        // It belongs above the hob, also where that stands close beside a window.
        if (kind && kind->IsCookerHood()) return {onWall | Kinds::Holes};
        const int keptFree = KeptFreeBy(kind);
        return {onWall | keptFree | Kinds::Openings | (isCabinet ? 0 : Kinds::Holes), onWall | keptFree | Kinds::Holes,
                onWall | Kinds::Holes};
    }
    const int onFloor = all | Kinds::Walls;
    return {onFloor | Kinds::Leaves | Kinds::Openings, onFloor | Kinds::Leaves, onFloor | Kinds::Openings, onFloor};
}

std::optional<ItemPlacement> PlaceSearch::Near(const ItemPlacement& wanted, bool isWallMeant) const {
    const bool isOpening = dynamic_cast<const Opening*>(&item_);
    if (isOpening && before_ == 0) {
        PlaceSearch roomy = *this;
        roomy.before_ = .4f;
        // A small room has no such space.
        if (const auto place = roomy.Near(wanted, isWallMeant)) return place;
    }
    std::optional<ItemPlacement> best = OnSurface(wanted);
    if (!wanted.IsOnWall() || EditorHelper::IsWall2D()) return best;
    // Nobody walks through a door behind cabinets, or looks through a window behind a bookcase.
    const FurnitureInfo* kind = CatalogItemOf(item_);
    const int keptFree = RoomObstacles::IsPanel(item_) ? 0 : KeptFreeBy(kind);
    auto inWay = RoomObstacles::In(room_, isOpening ? kSolid | Kinds::Sockets : keptFree, except_);
    for (FurnitureArea& each : inWay) each.spacing = {};
    // A window above a bed's head looks out; one between two rooms doesn't.
    const auto isBetweenRooms = [&](const ItemPlacement& place) {
        const auto& face = static_cast<const WallSideController&>(*place.plain);
        return isOpening && kind && kind->IsWindow() && !face.IsInnerSideOfExternalWall();
    };
    const auto isInWay = [&](const ItemPlacement& place) {
        FurnitureArea area = AreaToKeepFree(item_, place, before_);
        area.size *= .998f;  // it may touch others
        return std::ranges::any_of(inWay, [&](const FurnitureArea& each) { return each.IntersectsWith(area); });
    };
    // Rather on another wall than near the floor below a window.
    const auto isMoved = [&](const ItemPlacement& place) { return std::abs(place.point.Y - wanted.point.Y) > .001f; };
    if (best && SightOf(*best) > Unseen && !isInWay(*best) && !isMoved(*best) &&
        (isWallMeant || !isBetweenRooms(*best)))
        return best;
    const auto distance = [&](const ItemPlacement& place) {
        return glm::distance(place.plain->ProjectTo3D(place.point), wanted.plain->ProjectTo3D(wanted.point));
    };
    for (const auto& side : room_.WallSides()) {
        auto* face = AbstractController::For<WallSideController>(side.Get());
        if (!face || face == wanted.plain.Get() || face->IsExternalWallSide() || !(face->IsFront() || face->IsBack()))
            continue;
        const auto place = OnSurface({face, {0, wanted.point.Y}, wanted.offset, wanted.rotation});
        if (!place) continue;
        const auto rank = [&](const ItemPlacement& each) {
            const Sight sight = SightOf(each);
            return std::tuple(sight == Unseen, isBetweenRooms(each), isInWay(each), isMoved(each), -sight,
                              distance(each));
        };
        if (!best || rank(*place) < rank(*best)) best = place;
    }
    return best;
}

std::optional<ItemPlacement> PlaceSearch::InWall(const ItemPlacement& wanted) const {
    const auto find = [&](const FreePlace::Areas& obstacles) {
        return Find(wanted, obstacles, [](const ItemPlacement&) { return true; });
    };
    for (const int kinds : ObstaclesFor(wanted))
        if (const auto place = find(RoomObstacles::In(room_, kinds, except_))) return place;
    FreePlace::Areas holes = RoomObstacles::In(room_, Kinds::Holes, except_);
    std::erase_if(holes, [&](const FurnitureArea& hole) {
        return std::abs(wanted.plain->Plane().DistanceTo(hole.position)) > .01f;
    });
    return find(holes);
}

// Once for all answers: a large home has a million places, and perhaps none in sight.
PlaceSearch::BySight PlaceSearch::FindBySight(const ItemPlacement& wanted, const FreePlace::Areas& obstacles,
                                              const std::function<bool(const ItemPlacement&)>& fits) const {
    BySight nearest;
    Find(wanted, obstacles, [&](const ItemPlacement& place) {
        if (!fits(place)) return false;
        const Sight sight = SightOf(place);
        for (int each = sight; each >= Unseen && !nearest[size_t(each)]; each--) nearest[size_t(each)] = place;
        return sight == AllSeen;
    });
    return nearest;
}

std::optional<ItemPlacement> PlaceSearch::OnSurface(const ItemPlacement& wanted) const {
    struct Obstacles {
        bool hasLeaves;
        FreePlace::Areas areas;
        std::optional<BySight> nearest;
    };
    std::vector<Obstacles> all;
    for (const int kinds : ObstaclesFor(wanted)) {
        all.push_back({bool(kinds & Kinds::Leaves), RoomObstacles::In(room_, kinds, except_), {}});
        if (!(kinds & Kinds::Openings))
            for (FurnitureArea& each : all.back().areas) each.spacing = {};
    }
    const auto find = [&](Sight least, bool keepsLeavesFree) -> std::optional<ItemPlacement> {
        for (Obstacles& each : all) {
            if (each.hasLeaves != keepsLeavesFree) continue;
            if (!each.nearest) each.nearest = FindBySight(wanted, each.areas, [](auto&) { return true; });
            if (const auto& place = (*each.nearest)[least]) return place;
        }
        return {};
    };
    // Best in sight, but rather at its edge than where a door opens.
    for (const bool keepsLeavesFree : {true, false})
        for (const Sight least : kBestFirst)
            if (least != Unseen)
                if (const auto place = find(least, keepsLeavesFree)) return place;
    if (EditorHelper::IsWall2D()) return {};
    const auto place = find(Unseen, true);
    return place ? place : find(Unseen, false);
}

std::optional<ItemPlacement> PlaceSearch::AgainstWall(const ItemPlacement& now, Point point) const {
    // In 3D the camera turns to it.
    const Sight seen = SightOf(now), best = std::max(seen, MiddleSeen), least = EditorHelper::Is3D() ? Unseen : seen;
    for (const bool isUsable : {true, false}) {
        if (isUsable && FurnitureArea::Of(item_).spacing.front <= 0) continue;
        if (const auto place = AgainstWall(now, point, best, isUsable)) return place;
        if (least == best) continue;
        if (const auto place = AgainstWall(now, point, least, isUsable)) return place;
    }
    return {};
}

std::optional<ItemPlacement> PlaceSearch::AgainstWall(const ItemPlacement& now, Point point, Sight least,
                                                      bool isUsable) const {
    const FurnitureInfo* kind = CatalogItemOf(item_);
    const Vec3 size = FurnitureDimensions::SizeOf(item_);
    // If possible not before a window or in its curtains, and with the space around it that its kind wants; in a small
    // room right beside a window, and close to others, rather than in the middle.
    const int all = ObstaclesFor(now).front(), besideHoles = (all & ~Kinds::Openings) | Kinds::Holes;
    // In a tiny one the middle is in the door's way, too.
    const bool isInWay = std::ranges::any_of(
        RoomObstacles::In(room_, Kinds::Leaves | Kinds::Holes, except_),
        [area = RoomObstacles::AreaAt(item_, now)](const auto& each) { return each.IntersectsWith(area); });
    std::vector<std::pair<bool, int>> wishes{{true, besideHoles}, {true, all}};
    for (const int curtains : {0, int(Kinds::Curtains)})
        for (const int kinds : {besideHoles, all, all | Kinds::Holes})
            wishes.insert(wishes.begin(), {false, kinds | curtains});
    // Rather before a window, or close to others, than before a door.
    auto besideDoors = wishes;
    for (auto& [isClose, kinds] : besideDoors) kinds |= Kinds::Doorways;
    wishes.insert(wishes.begin(), besideDoors.begin(), besideDoors.end());
    if (isInWay && !isUsable)
        wishes.insert(wishes.end(), {{true, all & ~Kinds::Openings}, {true, besideHoles & ~Kinds::Leaves}});
    const Solid solid(room_, Kinds::Walls, except_);
    for (const auto& [isClose, kinds] : wishes) {
        const bool holes = kinds & Kinds::Holes;
        auto obstacles = RoomObstacles::In(room_, kinds, except_);
        // What a bed keeps clear beside it is the nightstand's place.
        if (isClose || (kind && kind->IsNightstand()))
            for (FurnitureArea& each : obstacles) each.spacing = {};
        const auto fits = [&](const ItemPlacement& place) {
            FurnitureArea area = RoomObstacles::AreaAt(item_, place);
            area.size *= .999f;  // it may touch others
            if (isClose) area.spacing = {};
            return SightOf(place) >= least && (!isUsable || IsUsable(item_, place, solid)) &&
                   (!holes || std::ranges::none_of(obstacles, [&](auto& each) { return area.IntersectsWith(each); }));
        };
        std::optional<ItemPlacement> best;
        const auto isNearer = [&](const ItemPlacement& place) {
            return !best || Point::Distance(place.point, point) < Point::Distance(best->point, point) - .001f;
        };
        for (const auto& side : room_.WallSides()) {
            const auto* face = AbstractController::For<WallSideController>(side.Get());
            if (!face || face->IsExternalWallSide() || !(face->IsFront() || face->IsBack())) continue;
            const float along = face->ProjectTo2D(now.plain->ProjectTo3D(point)).X;
            const Vec3 foot = face->ProjectTo3D({along, 0}) - face->Normal() * (size.z / 2);
            const ItemPlacement wanted{now.plain, now.plain->ProjectTo2D(foot), now.offset, face->Angle()};
            // Not where the line of the wall goes on through the room.
            const auto isAtWall = [&, wall = face->Extent()](const ItemPlacement& place) {
                const float x = face->ProjectTo2D(place.plain->ProjectTo3D(place.point)).X;
                return x - size.x / 2 > wall.left - .001f && x + size.x / 2 < wall.right + .001f && fits(place);
            };
            if (const auto place = Find(wanted, obstacles, isAtWall, true, isClose); place && isNearer(*place))
                best = place;
        }
        if (best) return best;
    }
    return {};
}

std::optional<ItemPlacement> PlaceSearch::BesideAtWall(const ItemPlacement& original) const {
    const FurnitureInfo* kind = CatalogItemOf(item_);
    if (!original.IsOnFloor() || !kind || !kind->SupportsAutoRotate()) return {};
    const FurnitureArea area = RoomObstacles::AreaAt(item_, original);
    const Vec3 front = TurnAbout(kUp, area.rotation) * kForward, back = area.position - front * (area.size.z / 2);
    const WallSideController* behind = nullptr;
    for (const auto& side : room_.WallSides()) {
        const auto* face = AbstractController::For<WallSideController>(side.Get());
        if (!face || face->IsExternalWallSide() || !(face->IsFront() || face->IsBack())) continue;
        const float x = face->ProjectTo2D(back).X;
        if (glm::dot(face->Normal(), front) < -.999f && std::abs(face->Plane().DistanceTo(back)) < kAgainstWall &&
            x > face->Extent().left && x < face->Extent().right)
            behind = face;
    }
    if (!behind) return {};
    const auto isAtWall = [&, wall = behind->ExtentInLine()](const ItemPlacement& place) {
        const float x = behind->ProjectTo2D(place.plain->ProjectTo3D(place.point)).X, half = area.size.x / 2;
        return x - half > wall.left - .001f && x + half < wall.right + .001f;
    };
    const auto isSeenAtWall = [&](const ItemPlacement& place) { return isAtWall(place) && IsInSight(place); };
    auto obstacles = RoomObstacles::In(room_, ObstaclesFor(original).front(), except_);
    // What a bed keeps clear beside it is the nightstand's place.
    if (kind->IsNightstand())
        for (FurnitureArea& each : obstacles) each.spacing = {};
    auto place = Find(original, obstacles, isSeenAtWall, true, true);
    if (EditorHelper::Is3D())
        place = SeenUnlessFarther(place, Find(original, obstacles, isAtWall, true, true), original.point);
    return place ? place : AgainstWall(original, original.point);
}

std::optional<ItemPlacement> PlaceSearch::InLine(const ItemPlacement& original) const {
    const FurnitureInfo* kind = CatalogItemOf(item_);
    const bool isDesk = IsDesk(kind);
    if (!original.IsOnFloor() || !kind || !(kind->IsFences() || kind->IsSwappableFurniture() || isDesk)) return {};
    const auto obstacles = RoomObstacles::In(room_, ObstaclesFor(original).front(), except_);
    const Solid solid(room_, Kinds::Walls, except_);
    const auto fits = [&](const ItemPlacement& place) {
        return IsInSight(place) && (!isDesk || IsUsable(item_, place, solid));
    };
    const auto place = Find(original, obstacles, fits, true, true);
    return place || !isDesk ? place : Find(original, obstacles, fits, false, true);
}

std::optional<ItemPlacement> PlaceSearch::BesideBed(const ItemPlacement& now, float reach) const {
    const FurnitureInfo* kind = CatalogItemOf(item_);
    if (!kind || !kind->IsNightstand() || !now.IsOnFloor()) return {};
    const Furniture* bed = nullptr;
    for (const Furniture* each : now.plain->Plain().Furniture()) {
        const FurnitureInfo* other = CatalogItemOf(*each);
        if (other && std::ranges::count(other->Tags(), "Bed") &&
            (!bed || Point::Distance(each->Position(), now.point) < Point::Distance(bed->Position(), now.point)))
            bed = each;
    }
    if (!bed) return {};
    const Vec3 toFoot = TurnAbout(kUp, bed->Rotation()) * kForward;
    const auto behindMiddle = [&](float metres) {
        return now.plain->ProjectTo2D(now.plain->ProjectTo3D(bed->Position()) - toFoot * metres);
    };
    const float length = FurnitureDimensions::SizeOf(*bed).z, depth = FurnitureDimensions::SizeOf(item_).z;
    const Point head = behindMiddle(length);
    if (Point::Distance(now.point, head) > reach) return {};
    // Rather at the bed's wall than at one behind that, where an L-shaped room goes on.
    const ItemPlacement atWall{now.plain, behindMiddle((length - depth) / 2), now.offset, bed->Rotation()};
    if (const auto place = BesideAtWall(atWall)) return place;
    const auto seen = AgainstWall(now, head);
    if (!seen || !EditorHelper::Is3D()) return seen;
    return SeenUnlessFarther(seen, AgainstWall(now, head, Unseen), head);
}

std::optional<ItemPlacement> PlaceSearch::OnCarrier(const ItemPlacement& wanted,
                                                    const std::function<bool(const ItemPlacement&)>& isCarried,
                                                    bool staysInRow, bool closesUp) const {
    // A rug on a larger one lies below all else.
    const int kinds =
        RoomObstacles::IsRug(item_) ? int(Kinds::Rugs) : Kinds::OnFloor | Kinds::OnWalls | Kinds::OnCeiling;
    auto obstacles = RoomObstacles::In(room_, kinds, except_);
    for (FurnitureArea& each : obstacles) each.spacing = {};
    if (const auto place = Find(wanted, obstacles, isCarried, staysInRow)) return place;
    if (const auto place = closesUp ? Find(wanted, obstacles, isCarried, staysInRow, true) : std::nullopt) return place;
    // The box of a corner sofa holds the table before it, too: there counts what is drawn.
    const FurnitureArea area = RoomObstacles::AreaAt(item_, wanted);
    std::erase_if(obstacles, [&](const FurnitureArea& each) {
        return each.position.y < area.position.y - kBelow && each.IntersectsWith(area);
    });
    const auto isFree = [&](const ItemPlacement& place) {
        return isCarried(place) && IsEmpty(RoomObstacles::AreaAt(item_, place), except_);
    };
    return Find(wanted, obstacles, isFree, staysInRow);
}

bool PlaceSearch::IsFree(const ItemPlacement& place) const {
    FurnitureArea area = RoomObstacles::AreaAt(item_, place);
    if (!Bounds(area, place, item_, room_).Has(area.position)) return false;
    area.size *= .999f;
    return Solid(room_, Kinds::Walls | Kinds::Leaves, except_).LeavesFree(area);
}

bool PlaceSearch::IsInSight(const ItemPlacement& place) const {
    return SightOf(place) >= (glm::length(FurnitureDimensions::SizeOf(item_)) < kSmall ? AllOnScreen : MiddleSeen);
}

bool PlaceSearch::CanTurnTo(const AbstractController& other, Vec3 inSight) {
    LevelController* level = other.ParentLevel();
    return EditorHelper::Is3D() && level &&
           RoomSearch::GetRoomByPosition(other.GetBoxCenter(), *level) ==
               RoomSearch::GetRoomByPosition(inSight, *level);
}

std::optional<ItemPlacement> PlaceSearch::Beside(const ItemPlacement& wanted) const {
    const auto isNear = [&](const ItemPlacement& place) {
        return std::abs(place.point.X - wanted.point.X) <= .5f && place.point.Y == wanted.point.Y;
    };
    FreePlace::Areas obstacles = RoomObstacles::In(room_, ObstaclesFor(wanted).back(), except_);
    // What stands on the item before this one goes onto this one.
    if (const auto* before = AbstractController::For<DraggableFurnitureController>(except_))
        for (const auto* each : room_.Floor()->Furniture().All<DraggableFurnitureController>())
            if (each != before && Stacking(*each).RestsOn(*before)) {
                const Vec3 place = RoomObstacles::AreaAt(each->Item(), each->DomainPlacement()).position;
                std::erase_if(obstacles, [&](const FurnitureArea& area) { return area.position == place; });
            }
    return Find(wanted, obstacles, isNear);
}

std::optional<ItemPlacement> PlaceSearch::Find(const ItemPlacement& wanted, const FreePlace::Areas& obstacles,
                                               const std::function<bool(const ItemPlacement&)>& fits, bool staysInRow,
                                               bool closesUp) const {
    const FurnitureInfo* kind = CatalogItemOf(item_);
    const bool isOpening = dynamic_cast<const Opening*>(&item_);
    FurnitureArea area = AreaToKeepFree(item_, wanted, before_);
    const Bounds bounds(area, wanted, item_, room_);
    const Quat turn = TurnAbout(kUp, area.rotation);
    FreePlace::Field field{turn * kRight, turn * kForward, room_.Size().Max(), staysInRow ? 0 : room_.Size().Max()};
    field.closesUp =
        closesUp || (kind && (kind->IsSwappableFurniture() || kind->IsNightstand() || kind->IsCookerHood()));
    if (const auto* face = dynamic_cast<const WallSideController*>(wanted.plain.Get())) {
        const bool keepsHeight = isOpening || (kind && FreePlace::UsualHeight(*kind));
        field = {face->Right(), kUp, face->Side().Length(), keepsHeight ? 0 : face->Side().Height(), field.closesUp};
        // The space before a door is that much narrower than its hole.
        if (isOpening) area.size.x += .1f;
    }
    const FreePlace::Areas parts = RoomObstacles::PartsOf(item_, area);
    std::vector<Vec3> ways = closesUp ? FreePlace::FindClosingUp(parts.back(), field, obstacles)
                                      : FreePlace::Find(parts.back(), field, obstacles);
    const auto isFree = [&](FurnitureArea part, Vec3 way) {
        part.position += way;
        return std::ranges::none_of(obstacles, [&](const FurnitureArea& each) { return each.IntersectsWith(part); });
    };
    // A picture hangs beside the next one rather than below it.
    if (wanted.IsOnWall()) std::ranges::stable_partition(ways, [](Vec3 way) { return std::abs(way.y) < .001f; });
    for (const Vec3 way : ways) {
        const ItemPlacement place = wanted.MovedBy(way);
        if (bounds.Has(area.position + way) && (parts.size() < 2 || isFree(parts[0], way)) && fits(place)) return place;
    }
    return {};
}

ItemPlacement PlaceSearch::Inside(const ItemPlacement& wanted) const {
    const FurnitureArea area = RoomObstacles::AreaAt(item_, wanted);
    const Bounds bounds(area, wanted, item_, room_);
    return wanted.MovedBy(bounds.Nearest(area.position) - area.position);
}

ItemPlacement PlaceSearch::Overlapping(const ItemPlacement& wanted) const {
    constexpr float kBeside = .15f;
    const auto isHidden = [&](const ItemPlacement& place) {
        const auto isBehindOneOf = [&](const auto& others) {
            for (const Furniture* each : others)
                if (Point::Distance(each->Position(), place.point) < kBeside / 2) return true;
            return false;
        };
        const AbstractPlain& plain = place.plain->Plain();
        return dynamic_cast<const Opening*>(&item_) ? isBehindOneOf(plain.Openings())
                                                    : isBehindOneOf(plain.Furniture());
    };
    std::vector<FreePlace::Areas> obstacles(1);
    if (!RoomObstacles::IsRug(item_) && !dynamic_cast<const Opening*>(&item_)) {
        std::vector kinds{wanted.IsOnCeiling()
                              ? int(Kinds::OnCeiling)
                              : kSolid | (wanted.IsOnWall() ? Kinds::Holes | Kinds::Sockets : Kinds::Walls)};
        if (wanted.IsOnFloor()) kinds.push_back(kinds[0] | Kinds::Leaves);
        for (const int each : kinds) {
            obstacles.insert(obstacles.begin(), RoomObstacles::In(room_, each, except_));
            for (FurnitureArea& area : obstacles[0]) area.spacing = {};
        }
    }
    std::vector turns{wanted};
    // Stairs that are too long for the room's width lie along it.
    if (wanted.IsOnFloor() && !EditorHelper::IsWall2D())
        turns.push_back({wanted.plain, wanted.point, wanted.offset, wanted.rotation + 90});
    for (const ItemPlacement& turn : turns)
        for (const auto& areas : obstacles) {
            const BySight nearest = FindBySight(turn, areas, std::not_fn(isHidden));
            for (const Sight least : kBestFirst)
                if (least != Unseen && nearest[least]) return *nearest[least];
        }
    // What is too long both ways reaches into the walls as little as it can.
    const Vec2 size = room_.Size();
    const auto beyond = [&](const ItemPlacement& turn) {
        Box box;
        for (const Vec3 corner : RoomObstacles::AreaAt(item_, turn).Corners()) box.Grow(corner);
        return std::max(0.f, box.Size().x - size.x) + std::max(0.f, box.Size().z - size.y);
    };
    const ItemPlacement best = std::ranges::min(turns, {}, beyond);
    ItemPlacement place = Inside(best);
    const Vec3 way = TurnAbout(kUp, best.Heading()) * (best.IsOnWall() ? kRight : Vec3(1, 0, 1)) * kBeside;
    for (int i = 1; i < 8 && isHidden(place); i++)
        place = Inside(best.MovedBy(way * float(i % 2 ? i / 2 + 1 : -i / 2)));
    return place;
}

// On the screen, if possible clear of the bars along its edges, and not behind something.
PlaceSearch::Sight PlaceSearch::SightOf(const ItemPlacement& place) const {
    const Camera* camera = Camera::Main();
    if (!camera) return AllSeen;
    if (place.IsOnWall() && !place.plain->Visible()) return Unseen;
    FurnitureArea area = RoomObstacles::AreaAt(item_, place);
    // A door is in its wall, not before it.
    if (dynamic_cast<const Opening*>(&item_)) area.position += place.plain->Normal() * area.size.z;
    const auto isWithin = [&](Vec2 margin) {
        const Vec2 size = Camera::ScreenSize() - margin * 2.f;
        return [=, screen = Rect{margin.x, margin.y, size.x, size.y}](Vec3 point) {
            const Vec3 pixels = camera->WorldToScreen(point);
            return pixels.z > camera->nearClip && screen.Contains(Vec2(pixels));
        };
    };
    const auto isOnScreen = isWithin(Vec2(0)), isClear = isWithin(Vec2(8, 64) * Device::DpiScale());
    const Vec3 middle = area.position + kUp * (area.size.y / 2);
    if (!isOnScreen(middle)) return Unseen;
    const auto corners = area.Corners();
    // A wall is shown with what stands against it.
    const Ref<WallSide> shown = EditorHelper::IsWall2D() ? EditorHelper::ViewedWallSide() : nullptr;
    if (const auto* face = AbstractController::For<BasePlainController>(shown.Get());
        face && std::ranges::none_of(corners, [&](Vec3 each) { return face->Plane().DistanceTo(each) < kAgainstWall; }))
        return Unseen;
    if (EditorHelper::Is3D() && IsCovered(middle, except_)) return Unseen;
    if (std::ranges::all_of(corners, isClear)) return AllSeen;
    // Of a large thing the middle is enough: that leaves room in sight for the next one.
    if (glm::length(area.size) < kSmall && std::ranges::all_of(corners, isOnScreen)) return AllOnScreen;
    return isClear(middle) ? MiddleSeen : MiddleOnScreen;
}

}  // namespace app
