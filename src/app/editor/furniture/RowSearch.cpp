#include "app/editor/furniture/RowSearch.h"

#include <algorithm>
#include <set>

#include "app/editor/furniture/DraggableFurnitureController.h"
#include "app/editor/furniture/PlaceSearch.h"
#include "app/editor/furniture/ProjectHelper.h"
#include "app/editor/furniture/RoomObstacles.h"
#include "app/editor/furniture/drag/CarriedItems.h"
#include "app/editor/furniture/drag/NearWalls.h"
#include "app/editor/furniture/drag/Neighbours.h"
#include "app/editor/walls/WallSideController.h"
#include "app/state/EditStep.h"
#include "app/state/EditorHelper.h"
#include "document/furnishing/LevelFurniture.h"

namespace app {

namespace {

using Range = FreePlace::Range;
using Kinds = RoomObstacles::Kinds;

constexpr float kBeside = .05f;   // metres
constexpr float kBefore = .6f;    // metres that one needs to open a cabinet
constexpr float kHighest = 2.1f;  // metres: of a cabinet that stands on the floor
constexpr float kLow = 1.2f;      // metres: with a tap

// Where hobs and hoods are. None if there is no hood yet: then a hob may move along.
std::vector<Point> PlacesOfCookers(const AbstractRoomController& room) {
    std::vector<Point> places;
    bool hasHood = false;
    for (const auto& each : ProjectHelper::FindAllFurniture(&room)) {
        const FurnitureInfo* kind = CatalogItemOf(*each);
        if (!kind || !(kind->IsCookerHood() || std::ranges::count(kind->Tags(), "Cooktop"))) continue;
        places.push_back(each->Position());
        hasHood |= kind->IsCookerHood();
    }
    return hasHood ? places : std::vector<Point>();
}

// What a cabinet has around it. Boxes in the world.
struct Kitchen {
    Kitchen(const Furniture& cabinet, const AbstractRoomController& room) {
        const FurnitureInfo* kind = CatalogItemOf(cabinet);
        openings = RoomObstacles::In(
            room, Kinds::Holes | Kinds::Leaves | (kind && kind->IsWallCabinet() ? Kinds::AboveHobs : 0), &cabinet);
        for (const auto& each : ProjectHelper::FindAllFurniture(&room)) {
            const auto* shown = ProjectHelper::GetFurnitureController(*each);
            const FurnitureInfo* other = CatalogItemOf(*each);
            if (each == &cabinet || !shown || !shown->ParentPlain() || shown->Whole() || !other || other->IsOpening() ||
                RoomObstacles::IsRug(*each) || RoomObstacles::IsPanel(*each) ||
                (kind && kind->IsFloorFurniture() && RoomObstacles::IsSocket(*each)))
                continue;
            furniture.push_back(RoomObstacles::AreaAt(*each, shown->DomainPlacement()));
            // The next one stands beside either arm of a corner cabinet.
            if (other->IsCorner()) furniture.back().spacing = {};
            if (!other->IsSwappableFurniture()) continue;
            cabinets.push_back(furniture.back()), cabinets.back().spacing = {};
            rooms.insert(shown->ParentPlain()->ParentRoom());
        }
    }
    // Beside one, below or above it.
    bool IsInRow(FurnitureArea cabinet) const {
        cabinet.position.y -= 10, cabinet.size += Vec3(2 * kBeside, 20, 0);
        return std::ranges::any_of(cabinets, [&](const FurnitureArea& each) { return each.IntersectsWith(cabinet); });
    }
    // Nobody can open it, or one that is there already.
    bool IsBlocked(FurnitureArea cabinet) const {
        cabinet.size.x -= kBeside;  // it may touch those beside it
        return std::ranges::any_of(furniture, [&](const FurnitureArea& each) {
            return each.IntersectsWith(cabinet) || cabinet.IntersectsWith(each);
        });
    }
    // Or where a door opens, or a hood belongs.
    bool IsBeforeOpening(FurnitureArea cabinet) const {
        cabinet = InCorner(cabinet);
        cabinet.size *= .999f;  // it may touch them
        return std::ranges::any_of(openings, [&](const FurnitureArea& each) { return each.IntersectsWith(cabinet); });
    }
    // Before an opening, or before another one that nobody can open then.
    int CountInWay() const {
        return int(std::ranges::count_if(cabinets, [&](FurnitureArea each) {
            const auto isBefore = [&](const FurnitureArea& other) {
                return other.position != each.position && other.IntersectsWith(each);
            };
            if (std::ranges::any_of(openings, isBefore)) return true;
            each.size.x -= kBeside;
            return std::ranges::any_of(furniture, isBefore);
        }));
    }
    // There a low one may reach below the next wall's window.
    static FurnitureArea InCorner(FurnitureArea cabinet) {
        if (cabinet.size.y < kLow) cabinet.size.y = std::min(cabinet.size.y, kLow / 2);
        return cabinet;
    }
    // The pieces of a wall with room for it and, before it, for whoever opens it. None is below a window: a high
    // cabinet may follow.
    std::vector<Range> FreeOn(const WallSideController& face, FurnitureArea cabinet) const {
        const float width = cabinet.size.x, floor = face.ProjectTo3D({}).y;
        const Vec3 along = face.ProjectTo3D({1, 0}) - face.ProjectTo3D({});
        cabinet.size.x = .01f;
        std::vector<Range> taken;
        const auto keepOutOf = [&](const FurnitureArea& each, const FurnitureArea& own) {
            if (const auto stretch = each.Blocks(own, along)) taken.push_back({stretch->from, stretch->to});
        };
        FurnitureArea high = cabinet, opened = cabinet;
        const FurnitureArea beside = InCorner(cabinet);
        if (cabinet.position.y < floor + .1f) high.size.y = std::max(cabinet.size.y, kHighest);
        for (const FurnitureArea& each : openings)
            keepOutOf(each, std::abs(face.Plane().DistanceTo(each.position)) < .01f ? high : beside);
        opened.size.z += kBefore, opened.position -= face.Normal() * (kBefore / 2);
        for (FurnitureArea each : furniture) {
            keepOutOf(each, cabinet);
            // Who opens it may stand where one opens another one.
            each.spacing = {};
            keepOutOf(each, opened);
        }
        std::ranges::sort(taken, {}, &Range::start);
        const WallStretch wall = face.Extent();
        return FreePlace::FreeRanges(taken, {wall.left, wall.right}, width);
    }
    FreePlace::Areas openings, furniture, cabinets;
    std::set<const AbstractRoomController*> rooms;  // with cabinets
};

float DistanceToDoors(Vec3 point, const AbstractRoomController& room) {
    float least = 100;
    for (const auto& side : room.WallSides())
        if (const auto* face = AbstractController::For<WallSideController>(side.Get()))
            for (const Opening* each : side->Openings())
                if (const FurnitureInfo* kind = CatalogItemOf(*each); kind && kind->IsDoorOrArch())
                    least = std::min(least, glm::distance(face->ProjectTo3D({each->Position().X, 0}), point));
    return least;
}

}  // namespace

std::optional<ItemPlacement> RowSearch::Find(const DraggableFurnitureController& cabinet,
                                             const AbstractRoomController& room) {
    const ItemPlacement now = cabinet.DomainPlacement();
    const FurnitureInfo* kind = cabinet.Info();
    if (!now.IsOnWall() || !kind || !kind->IsSwappableFurniture() || kind->IsCorner() || kind->IsCookerHood())
        return {};
    Kitchen kitchen(cabinet.Item(), room);
    // The first one has come to the room in which it belongs.
    if (kitchen.rooms.empty()) kitchen.rooms.insert(now.plain->ParentRoom());
    const FurnitureArea there = RoomObstacles::AreaAt(cabinet.Item(), now);
    const bool isInWay = kitchen.IsBlocked(there) || kitchen.IsBeforeOpening(there);
    if (kitchen.IsInRow(there) && !isInWay) return {};
    const PlaceSearch search(cabinet.Item(), room, &cabinet.Item());
    std::optional<ItemPlacement> best;
    std::tuple<bool, bool, float, bool, float> most;
    for (const auto& side : room.WallSides()) {
        auto* face = AbstractController::For<WallSideController>(side.Get());
        if (!face || face->IsExternalWallSide() || !(face->IsFront() || face->IsBack()) || !face->Visible() ||
            !kitchen.rooms.contains(face->ParentRoom()))
            continue;
        ItemPlacement place{face, {0, now.point.Y}, now.offset, now.rotation};
        const FurnitureArea area = RoomObstacles::AreaAt(cabinet.Item(), place);
        for (const Range each : kitchen.FreeOn(*face, area))
            for (const float end : {each.start, each.end}) {
                place.point.X = end + (end == each.start ? area.size.x : -area.size.x) / 2;
                const bool goesOn = kitchen.IsInRow(RoomObstacles::AreaAt(cabinet.Item(), place));
                const WallStretch wall = face->Extent();
                // In 3D the camera turns to the end of the row, and elsewhere rather than that it stands in the way.
                const bool canTurn = EditorHelper::Is3D() && face->ParentRoom() == now.plain->ParentRoom();
                const bool isSeen = (canTurn && goesOn) || search.IsInSight(place);
                const std::tuple rank{isSeen, goesOn, std::round((each.end - each.start) * 10),
                                      end == wall.left || end == wall.right,
                                      DistanceToDoors(face->ProjectTo3D({end, 0}), room)};
                if (!(isSeen || (canTurn && isInWay)) || (best && rank <= most)) continue;
                if (search.IsFree(place)) best = place, most = rank;
            }
    }
    return best;
}

bool RowSearch::IsInRow(const Furniture& cabinet, const ItemPlacement& place, const AbstractRoomController& room) {
    return Kitchen(cabinet, room).IsInRow(RoomObstacles::AreaAt(cabinet, place));
}

bool RowSearch::IsClearInCorner(const Furniture& cabinet, const ItemPlacement& corner,
                                const AbstractRoomController& room) {
    return !Kitchen(cabinet, room).IsBeforeOpening(RoomObstacles::AreaAt(cabinet, corner));
}

bool RowSearch::MakeWayInCorner(const DraggableFurnitureController& cabinet, const ItemPlacement& corner,
                                const AbstractRoomController& room) {
    // A hob stays below its hood.
    const auto cookers = PlacesOfCookers(room);
    const auto isSame = [](Point a, Point b) { return Point::Distance(a, b) < .001f; };
    const PlaceSearch search(cabinet.Item(), room, &cabinet.Item());
    const int before = Kitchen(cabinet.Item(), room).CountInWay();
    const NearWalls walls(room);
    const CarriedItems none(cabinet);
    // Its model may still be on its way.
    const auto corners = RoomObstacles::AreaAt(cabinet.Item(), corner).Corners();
    for (const auto& [face, distance] : walls.Within(corners, kBeside)) {
        EditStep step;
        {
            Neighbours row(cabinet, *face, walls, none);
            // As if a hand had brought it there from the wall's other end.
            Box seen;
            for (const Vec3 each : corners) seen.Grow(Vec3(Vec2(face->ProjectTo2D(each)), 0));
            const Neighbours::Outline there{{seen.min.x, seen.min.y, seen.Size().x, seen.Size().y}, {}};
            Neighbours::Outline from = there;
            from.area.x = there.area.Center().x < 0 ? face->Extent().right : face->Extent().left - from.area.width;
            row.MakeWayFor(from), row.MakeWayFor(there);
            row.PutDown();
        }
        if (search.IsFree(corner) && std::ranges::equal(PlacesOfCookers(room), cookers, isSame) &&
            Kitchen(cabinet.Item(), room).CountInWay() <= before)
            return true;
        step.RollBack();
    }
    return false;
}

}  // namespace app
