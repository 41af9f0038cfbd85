/*
 * Turns what stands, hangs or opens in a room into boxes in the world, for a search that needs
 * free places. In() walks the wall sides with their openings, then floors and ceilings, and last
 * the level's walls; the bits in kinds choose what it adds. Furniture gets its box from AreaAt(),
 * which PartsOf() or StripsOf() then split where one box would claim too much. A box's position is
 * the middle of its foot, so its size reaches upwards from there and evenly to the sides. Nothing
 * is kept between calls.
 */
#include "app/editor/furniture/RoomObstacles.h"

#include "app/editor/furniture/DraggableFurnitureController.h"
#include "app/editor/furniture/OpeningPlan.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/walls/WallSideController.h"
#include "document/catalog/FurnitureInfo.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/furnishing/LevelFurniture.h"

namespace app {

namespace {

constexpr float kTapTop = 1.15f;  // metres above the floor
constexpr float kHoodTop = 1.5f;  // above the hob
constexpr float kHoodWidth = .61f;
constexpr float kStep = .6f;  // before a door

// One walks through a door, and stands before a window. Kitchen cabinets go on below it, also those with a tap.
FurnitureArea SpaceBefore(const Opening& opening, const WallSideController& face) {
    const FurnitureInfo* item = CatalogItemOf(opening);
    const Vec2 size = Vec2(opening.Width(), opening.Height()) * glm::abs(Vec2(opening.Scale()));
    const float height = WallSideController::HoleOf(opening).foot;
    const Vec3 foot = face.ProjectTo3D({opening.Position().X, height});
    // An opening without a catalogue entry counts as no window. The box is .1 narrower than the
    // opening, so things may reach .05 past either edge.
    if (!item || std::ranges::count(item->Tags(), "Window") == 0)
        return {{size.x - .1f, size.y, .4f}, foot, face.Angle()};
    // This much of the window's foot is left to what stands below: .3, or more up to the top of a
    // tap, but at most half the window. A window 1.2 high with its foot at .7 gives .45, so its
    // box begins at 1.15.
    const float sill = std::min(height > .5f ? std::max(.3f, kTapTop - height) : .3f, size.y / 2);
    return {{size.x + .3f, size.y - sill, 1.3f}, foot + kUp * sill, face.Angle()};
}

// The box is centred on the face, so only half of the depth lies before it.
FurnitureArea AreaOf(const WallHole& hole, const WallSideController& face, float depth = .4f) {
    return {{hole.right - hole.left, hole.top - hole.foot, depth},
            face.ProjectTo3D({(hole.left + hole.right) / 2, hole.foot}),
            face.Angle()};
}

bool IsDoorway(const Opening& opening) {
    const FurnitureInfo* item = CatalogItemOf(opening);
    return OpeningPlan::IsPassage(opening) || (item && item->IsDoor() && !item->IsGarageDoor());
}

// Above the hob, beside a window that ends there.
FurnitureArea PlaceOfHood(const FurnitureArea& hob, const AbstractRoomController& room) {
    constexpr float kAside = .5f;
    FurnitureArea hood{
        {std::max(hob.size.x, kHoodWidth), kHoodTop, hob.size.z}, hob.position + kUp * hob.size.y, hob.rotation};
    const Vec3 along = TurnAbout(kUp, hob.rotation) * kRight;
    for (const auto& side : room.WallSides())
        if (const auto* face = AbstractController::For<WallSideController>(side.Get()))
            for (const Opening* each : side->Openings()) {
                // The stretch of shifts along the wall, counted from where the hood is now, at
                // which it would overlap this opening. If 0 is not inside it, the hood is clear
                // already.
                const auto blocked = AreaOf(WallSideController::HoleOf(*each), *face).Blocks(hood, along);
                if (!blocked || blocked->from >= 0 || blocked->to <= 0) continue;
                // The shorter way out: a stretch from -.2 to .7 moves the hood by -.2. If even
                // that way is kAside or longer, the hood stays above the hob. Later openings are
                // compared with the hood as shifted so far.
                const float way = -blocked->from < blocked->to ? blocked->from : blocked->to;
                if (std::abs(way) < kAside) hood.position += along * way;
            }
    return hood;
}

std::optional<FurnitureArea> AreaOfCurtain(const Opening& opening, const WallSideController& face) {
    const auto* curtain = AbstractController::For<DraggableFurnitureController>(opening.Curtain().Get());
    if (!curtain) return {};
    Box box;
    // Flattened onto the wall, the corners give only the curtain's outline; its depth becomes the
    // default of AreaOf().
    for (const Vec3 corner : curtain->GetBoxVertices()) {
        const Point at = face.ProjectTo2D(corner);
        box.Grow({at.X, at.Y, 0});
    }
    return AreaOf(WallHole{box.min.x, box.max.x, box.min.y, box.max.y}, face);
}

FurnitureArea AreaOf(const Wall& wall, float altitude) {
    const Vec2 center = wall.Center(), way = wall.Vector();
    // The plan's y is the world's z, hence the minus: a wall along the plan's y gets -90 degrees,
    // and the box's width follows the wall.
    return {{wall.Length(), wall.Height(), wall.Depth()},
            {center.x, altitude, center.y},
            ToDegrees(std::atan2(-way.y, way.x))};
}

bool IsSlope(const Furniture& furniture) {
    const FurnitureInfo* item = CatalogItemOf(furniture);
    return item && item->IsSloppedCeiling();
}

// A sloped ceiling hangs lowest at its back. Below its front there is room.
FreePlace::Areas StripsOf(const FurnitureArea& slope) {
    constexpr int kStrips = 4;
    const Vec3 front = TurnAbout(kUp, slope.rotation) * kForward;
    FreePlace::Areas strips;
    for (int i = 0; i < kStrips; i++) {
        // Each strip begins at the height that the slope has at the strip's back edge, its lowest
        // there, so the steps never leave out a part of it. All tops stay level. For a slope 2
        // high and 4 deep, the second strip is 1.5 high, begins .5 up and lies .5 behind the
        // middle.
        const float risen = float(i) / kStrips;
        FurnitureArea strip = slope;
        strip.size *= Vec3(1, 1 - risen, 1.f / kStrips);
        strip.position += kUp * (slope.size.y * risen) + front * (slope.size.z * (risen + .5f / kStrips - .5f));
        strips.push_back(strip);
    }
    return strips;
}

}  // namespace

bool RoomObstacles::IsRug(const Furniture& furniture) {
    const FurnitureInfo* item = CatalogItemOf(furniture);
    return item && (item->IsCarpet() || Contains(item->path, "Carpet"));
}

bool RoomObstacles::IsSocket(const Furniture& furniture) {
    const FurnitureInfo* item = CatalogItemOf(furniture);
    return item && std::ranges::count(item->Tags(), "WallOutlet") > 0;
}

bool RoomObstacles::IsPanel(const Furniture& furniture) {
    const FurnitureVariationInfo* is = furniture.Info();
    return is && is->item && (is->IsWallPanel() || is->IsFloorPanel() || is->IsCeilingPanel());
}

// A leaf sweeps a quarter of a circle about its hinge; strips along the wall cover that.
FreePlace::Areas RoomObstacles::LeavesOf(const Opening& door, const WallSideController& face) {
    FreePlace::Areas areas;
    const int leaves = OpeningPlan::LeavesOf(door);
    // Empty also when the leaves swing to the wall's other side. In() relies on that to tell a
    // plain doorway.
    if (leaves == 0 || door.OpenOutside() == face.IsFront()) return areas;
    constexpr int kStrips = 4;
    const WallHole hole = WallSideController::HoleOf(door);
    const float width = hole.right - hole.left, leaf = width / float(leaves);
    const Vec3 middle = face.ProjectTo3D({(hole.left + hole.right) / 2, hole.foot});
    const Vec3 hinge = TurnAbout(kUp, face.Angle()) * (door.Scale().x < 0 ? -kRight : kRight);
    for (const Vec3 side : {hinge, -hinge}) {
        // The hinge side comes first, so a single leaf ends here; with two, the strips from both
        // sides meet in the middle.
        if (side != hinge && leaves == 1) break;
        for (int i = 0; i < kStrips; i++) {
            // The reach is taken at the strip's edge nearer to the hinge, where the arc is
            // deepest, so the strip covers all of it. A leaf of .9 reaches .9 in the first strip
            // and about .78 in the third.
            const float from = leaf * float(i) / kStrips, reach = std::sqrt(leaf * leaf - from * from);
            const Vec3 foot = middle + side * (width / 2 - from - leaf / kStrips / 2) - face.Normal() * (reach / 2);
            areas.push_back({{leaf / kStrips, hole.top - hole.foot, reach}, foot, face.Angle()});
        }
    }
    return areas;
}

FurnitureArea RoomObstacles::AreaAt(const Furniture& furniture, const ItemPlacement& place) {
    FurnitureArea area = FurnitureArea::Of(furniture);
    // Against the normal is into the room, here and for the leaves of doors.
    area.position = place.plain->ProjectTo3D(place.point) - place.plain->Normal() * place.offset;
    area.rotation = place.Heading();
    // On a ceiling the point is the item's top, and the box needs its foot.
    if (place.IsOnCeiling()) area.position.y -= area.size.y;
    if (!place.IsOnWall()) return area;

    const FurnitureInfo* item = CatalogItemOf(furniture);
    const Vec3 across = TurnAbout(kUp, area.rotation) * kRight;
    // Faces the item away from the wall first, then rolls it within the wall's plane.
    const Quat turn = LookRotation(-place.plain->Normal()) * FromEuler(0, 0, place.rotation);
    const Vec3 width = turn * Vec3(area.size.x, 0, 0), height = turn * Vec3(0, area.size.y, 0);
    // A gap's place is its middle, a sloped ceiling hangs from its own, and other things stand on theirs.
    const float up = item && item->IsGap() ? 0 : item && item->IsSloppedCeiling() ? -.5f : .5f;
    const Vec3 middle = area.position + height * up - place.plain->Normal() * (area.size.z / 2);
    // The upright box around the rolled item: .8 wide and .4 high, rolled by 90 degrees, becomes
    // .4 wide and .8 high. The depth stays.
    area.size.x = std::abs(glm::dot(width, across)) + std::abs(glm::dot(height, across));
    area.size.y = std::abs(width.y) + std::abs(height.y);
    area.position = middle - kUp * (area.size.y / 2);
    return area;
}

FreePlace::Areas RoomObstacles::PartsOf(const Furniture& furniture, const FurnitureArea& whole) {
    constexpr float kBelow = .7f, kBase = .17f;  // of its size
    const FurnitureInfo* item = CatalogItemOf(furniture);
    if (!item || !item->IsParasol()) return {whole};
    FurnitureArea base = whole, cloth = whole;
    // The base keeps the full height, as the pole does. A parasol 3 wide and 2 high gives a base
    // .51 wide and a cloth from 1.4 up.
    base.size *= Vec3(kBase, 1, kBase);
    cloth.size.y *= 1 - kBelow;
    cloth.position.y += whole.size.y * kBelow;
    return {base, cloth};
}

FreePlace::Areas RoomObstacles::In(const AbstractRoomController& room, int kinds, const Furniture* except) {
    FreePlace::Areas areas;
    const auto add = [&](const AbstractPlain& surface, const auto& isWantedThere) {
        // Panels answer to their own bit alone, whatever surface they are on.
        const auto isWanted = [&](const Furniture& item) {
            return IsPanel(item) ? bool(kinds & Panels) : bool(isWantedThere(item));
        };
        auto* plain = AbstractController::For<BasePlainController>(&surface);
        for (const Furniture* each : surface.Furniture()) {
            const FurnitureInfo* item = kinds & AboveHobs ? CatalogItemOf(*each) : nullptr;
            // A hob is let through even if its own kind is not wanted, since the place above it
            // may be. Its own box is still added only if wanted.
            const bool isHob = item && std::ranges::count(item->Tags(), "Cooktop") > 0;
            if (!plain || each == except || !(isHob || isWanted(*each))) continue;
            const ItemPlacement place{plain, each->Position(), each->PlaneOffset(), each->Rotation()};
            const FurnitureArea area = AreaAt(*each, place);
            // The strips assume an upright slope. One that is rolled on its wall takes its whole
            // box.
            const bool isHanging = place.IsOnCeiling() || (place.IsOnWall() && AngleApart(place.rotation, 0) < 1);
            if (isWanted(*each))
                std::ranges::copy(IsSlope(*each) && isHanging ? StripsOf(area) : PartsOf(*each, area),
                                  std::back_inserter(areas));
            if (isHob) areas.push_back(PlaceOfHood(area, room));
        }
    };
    for (const auto& side : room.WallSides()) {
        const auto* face = AbstractController::For<WallSideController>(side.Get());
        if (!face) continue;
        for (const Opening* each : side->Openings()) {
            if (each == except) continue;
            if (kinds & Openings) areas.push_back(SpaceBefore(*each, *face));
            if (kinds & Leaves) std::ranges::copy(LeavesOf(*each, *face), std::back_inserter(areas));
            // A leaf that swings into this room is left to the Leaves bit. Otherwise the box is
            // 1.2 deep, which leaves kStep on this side of the wall.
            if (kinds & Doorways && IsDoorway(*each) && LeavesOf(*each, *face).empty())
                areas.push_back(AreaOf(WallSideController::HoleOf(*each), *face, 2 * kStep));
            if (kinds & Holes) areas.push_back(AreaOf(WallSideController::HoleOf(*each), *face));
            if (const auto curtain = kinds & Curtains ? AreaOfCurtain(*each, *face) : std::nullopt)
                areas.push_back(*curtain);
        }
        if (kinds & (OnWalls | Sockets | AboveHobs | Panels))
            add(*side, [&](const Furniture& item) { return kinds & (IsSocket(item) ? Sockets : OnWalls); });
    }
    // For a whole level the floors and ceilings of all its rooms count, otherwise just this
    // room's.
    for (const Room* each :
         room.IsLevel() ? LevelFurniture::RoomsOf(room.Domain<Level>()) : std::vector{&room.GetRoom()}) {
        add(*each->Floor(), [&](const Furniture& item) { return kinds & (IsRug(item) ? Rugs : OnFloor); });
        if (kinds & (OnCeiling | Slopes | Panels))
            add(*each->Ceiling(), [&](const Furniture& item) { return kinds & OnCeiling || IsSlope(item); });
    }
    // These are the walls of the whole level, even when only one room is asked for.
    if (kinds & Walls)
        for (const Wall* wall : room.ParentLevel()->GetLevel().Walls())
            if (wall != except && !wall->IsHidden()) areas.push_back(AreaOf(*wall, room.ParentLevel()->GetAltitude()));
    return areas;
}

}  // namespace app
