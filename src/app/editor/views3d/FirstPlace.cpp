/*
 * Samples a room to find where a camera can stand and which way it should look. The constructor
 * reduces the room to polygons one can't stand in, to edges that stop a line of sight, and to
 * sights worth seeing. IsFree() judges a single point by the polygons, and FreePlaces() applies it
 * to a grid over the outline. BestPlace() and BestView() score candidates with SeenFrom(), which
 * casts rays through FreeWay() and adds the marks that LookAround() has gathered for that place.
 * Walls come first in the shared edge list, so that its front part can be used alone.
 */
#include "app/editor/views3d/FirstPlace.h"

#include <algorithm>
#include <limits>

#include "app/editor/furniture/DraggableFurnitureController.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/walls/WallController.h"
#include "app/editor/walls/WallSideController.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/core/VectorUtils.h"

namespace app {

namespace {

// From walls and items. A camera hides what is nearer behind it.
constexpr float kFree = .35f;
// kFurthest also caps what DistanceTo() and FreeWay() return: a ray that meets nothing counts as
// 12 metres.
constexpr float kStep = .1f, kFurthest = 12;
constexpr float kAway = 15;  // how much more must be seen from a metre further away
// How much better another view must be than the usual one.
constexpr float kBetter = 1.15f;
constexpr float kClose = 2.2f, kFar = 4;
// A wall that ends so much before the next one hides a part of the room, and is a blank strip at the picture's edge.
constexpr float kJump = 1.4f, kStrip = 12, kCorner = 24;
constexpr float kWindow = 4, kItem = 25;  // a window; a square metre of an item as seen from the front
constexpr float kUnderfoot = 1.7f;        // times its depth below the eyes: nearer than that, one looks over an item

// A unit vector in the plan, clockwise from z: 0 gives (0, 1) and 90 gives (1, 0).
Vec2 DirectionOf(float angle) { return {std::sin(ToRadians(angle)), std::cos(ToRadians(angle))}; }

// The distance to the closest edge is the same on both sides of it, so callers test separately
// whether the place lies inside.
float DistanceTo(Vec2 place, const std::vector<Vec2>& outline) {
    float nearest = kFurthest;
    for (size_t i = 0; i < outline.size(); i++) {
        const Vec2 start = outline[i], way = outline[(i + 1) % outline.size()] - start;
        const float length = glm::dot(way, way);
        // Clamped to the edge's ends. For an edge from (0, 0) to (4, 0) and a place at (5, 1), 20
        // / 16 becomes 1, and the distance is taken to (4, 0). Two equal corners in a row would
        // divide by zero, hence the test.
        const float share = length > 0 ? std::clamp(glm::dot(place - start, way) / length, 0.f, 1.f) : 0;
        nearest = std::min(nearest, glm::distance(place, start + way * share));
    }
    return nearest;
}

}  // namespace

FirstPlace::FirstPlace(const AbstractRoomController& room, float eyes) : outline_(room.Shape()) {
    AddWallsWithin(room, eyes);
    // Must be counted after the walls within and before the furniture, which goes into the same
    // list. An outline of 6 corners with two walls inside gives 6 + 4 * 2 = 14 edges.
    wallEdges_ = outline_.size() + 4 * inTheWay_.size();
    if (!room.IsLevel() && room.ParentLevel()->Plan().HasRoomsWithin(room.GetRoom()))
        for (const Room* other : room.ParentLevel()->GetLevel().Rooms()) {
            // A room counts as enclosed when its centre and all its corners lie inside this
            // outline. One that merely overlaps is left out.
            std::vector<Vec2> shape = other->Shape();
            const auto isWithin = [&](Vec2 corner) { return VectorUtils::PolygonContainsPoint(outline_, corner); };
            if (other != &room.GetRoom() && isWithin(other->Center()) && std::ranges::all_of(shape, isWithin))
                roomsWithin_.push_back(std::move(shape));
        }
    const auto see = [&](const Furniture& each) {
        const auto* item = AbstractController::For<DraggableFurnitureController>(&each);
        if (!item) return;
        const Vec3 half = item->GetDimensions().Extents(), middle = item->GetBoxCenter();
        const float reach = std::max(half.x, half.z);
        // Low items need some distance: with eyes at 1.6 and an item's middle at .4 it is 1.7 *
        // 1.2, about 2 metres. The front is 2 * reach wide and 2 * half.y high, and its area
        // counts up to 2 square metres, so no item is worth more than 50.
        sights_.push_back({{middle.x, middle.z},
                           reach,
                           kUnderfoot * std::abs(eyes - middle.y),
                           kItem * std::min(4 * reach * half.y, 2.f)});
        // Only what comes within 10 cm of eye level is an obstacle; the rest stays a mere sight.
        // With eyes at 1.6, a wardrobe from 0 to 2 blocks (.6 against 1.1), a table from 0 to .8
        // doesn't (1.2 against .5).
        if (std::abs(middle.y - eyes) > half.y + .1f) return;
        auto& corners = inTheWay_.emplace_back();
        for (const Vec2 corner : {Vec2(-1, -1), Vec2(1, -1), Vec2(1, 1), Vec2(-1, 1)}) {
            const Vec3 point = middle + item->Owner().Rotation() * Vec3(corner.x * half.x, 0, corner.y * half.z);
            corners.emplace_back(point.x, point.z);
        }
    };
    for (const Furniture* each : room.GetRoom().Floor()->Furniture()) see(*each);
    for (const Furniture* each : room.GetRoom().Ceiling()->Furniture()) see(*each);
    for (const auto& side : room.WallSides()) {
        for (const Furniture* each : side->Furniture()) see(*each);
        for (const Opening* each : side->Openings())
            if (const auto* face = AbstractController::For<WallSideController>(side.Get());
                face && each->Info() && each->Info()->item && each->Info()->item->IsWindow()) {
                const Vec3 place = face->ProjectTo3D(each->Position());
                // A window lies in the wall, where the ray towards it ends, so it needs some reach
                // to count as seen at all.
                sights_.push_back({{place.x, place.z}, .3f, 1, kWindow});
            }
    }
    const auto add = [&](const std::vector<Vec2>& shape) {
        for (size_t i = 0; i < shape.size(); i++) edges_.push_back({shape[i], shape[(i + 1) % shape.size()]});
    };
    // The same order as in the count above: the outline, then the walls and the furniture as they
    // stand in inTheWay_. Walls() relies on it.
    add(outline_);
    for (size_t i = 0, count = outline_.size(); i < count; i++) {
        // The sum of the unit vectors to both neighbours points into the narrower angle at the
        // corner. If a step that way leaves the outline, the corner juts into the room. A sum
        // shorter than .3 means a nearly straight corner, flatter than about 163 degrees, which
        // hides nothing.
        const Vec2 corner = outline_[i], way = Normalized(outline_[(i + 1) % count] - corner) +
                                               Normalized(outline_[(i + count - 1) % count] - corner);
        if (glm::length(way) > .3f && !VectorUtils::PolygonContainsPoint(outline_, corner + way * .05f))
            cornersInside_.push_back(corner);
    }
    std::ranges::for_each(inTheWay_, add);
}

void FirstPlace::AddWallsWithin(const AbstractRoomController& room, float eyes) {
    const auto sides = room.WallSides();
    // The contour sides are skipped, as the outline already stands for them; this takes them to be
    // the first in WallSides(). For a whole level every side is looked at.
    for (size_t i = room.IsLevel() ? 0 : room.ContourWallSides().size(); i < sides.size(); i++) {
        const auto* face = AbstractController::For<WallSideController>(sides[i].Get());
        if (!face) continue;
        const Wall& wall = face->ParentWall()->GetWall();
        // Among walls alone one may be right above a low one, and couldn't walk out of it.
        const bool isLow = !room.IsLevel() && room.ParentLevel()->GetAltitude() + wall.Height() < eyes;
        if (wall.IsHidden() || isLow) continue;
        const Vec2 aside = wall.Normal() * (wall.Depth() / 2);
        // Exactly four corners for a wall, as the count of wall edges assumes.
        std::vector corners{wall.Start() - aside, wall.End() - aside, wall.End() + aside, wall.Start() + aside};
        if (std::ranges::count(inTheWay_, corners) == 0) inTheWay_.push_back(std::move(corners));  // one has four faces
    }
}

// The distance alone wouldn't do: the middle of an item one metre square is .5 from its edges,
// more than kFree, and would pass as free. Enclosed rooms have no margin of their own.
bool FirstPlace::IsBlocked(Vec2 place) const {
    const auto isIn = [&](const auto& room) { return VectorUtils::PolygonContainsPoint(room, place); };
    return std::ranges::any_of(roomsWithin_, isIn) || std::ranges::any_of(inTheWay_, [&](const auto& item) {
               return VectorUtils::PolygonContainsPoint(item, place) || DistanceTo(place, item) < kFree;
           });
}

bool FirstPlace::IsFree(Vec2 place) const {
    return VectorUtils::PolygonContainsPoint(outline_, place) && DistanceTo(place, outline_) >= kFree &&
           !IsBlocked(place);
}

Vec2 FirstPlace::Near(Vec2 place) const {
    // Rings that grow by 10 cm up to 3 metres, with twelve directions on each; the ring of radius
    // 0 is tried once. If all of them fail, the caller gets a place that isn't free.
    for (float distance = 0; distance < 3; distance += kStep)
        for (float angle = 0; angle < (distance > 0 ? 360 : 1); angle += 30)
            if (const Vec2 other = place + DirectionOf(angle) * distance; IsFree(other)) return other;
    return place;
}

std::optional<Vec2> FirstPlace::BestPlace(Vec2 from, float angle, float width, float open) const {
    std::optional<Vec2> best;
    float most = std::numeric_limits<float>::lowest();
    for (const Vec2 place : FreePlaces())
        if (OpenAhead(place, angle) >= open) {
            // A place 2 metres off must score more than 30 points better than one right there.
            // SeenFrom() doesn't read the circled point, so the place itself fills that field.
            const float seen =
                SeenFrom({angle, place, place}, width, LookAround(place)) - kAway * glm::distance(place, from);
            if (seen > most) best = place, most = seen;
        }
    return best;
}

std::optional<FirstPlace::View> FirstPlace::BestView(Vec2 middle, float usual, float width) const {
    std::optional<View> best;
    float most = std::numeric_limits<float>::lowest();
    const auto consider = [&](const View& view, const Around& around, float better) {
        // The usual direction with 100 points counts as 115 and wins over another with 114. Of
        // equal ones the first stays.
        if (const float seen = SeenFrom(view, width, around) * better; seen > most) best = view, most = seen;
    };
    const bool isOpen = VectorUtils::IsConvex(outline_);
    // What surrounds a place doesn't depend on the angle, so it is gathered once and used for all
    // 24 directions.
    std::vector<std::pair<Vec2, Around>> places;
    if (!isOpen)
        for (const Vec2 place : FreePlaces()) places.emplace_back(place, LookAround(place));
    for (int i = 0; i < 24; i++) {
        const float angle = usual + 15 * float(i);
        const Vec2 ahead = DirectionOf(angle);
        // In a convex room the camera stays on the line through the middle, and is tried from far
        // behind it up to the middle itself. The bound lies below zero so that rounding in the
        // steps can't skip that last place.
        for (float back = kFurthest; isOpen && back > -kStep; back -= kStep)
            if (const Vec2 place = middle - ahead * back; IsFree(place))
                consider({angle, place, middle}, LookAround(place), i == 0 ? kBetter : 1);
        for (const auto& [place, around] : places) consider({angle, place, place}, around, 1);
    }
    if (best && !isOpen) {
        // So far the view circles its own place. The circled point moves ahead by half of the free
        // way, furniture included: with 5 metres open it lies 2.5 metres in front.
        const Vec2 ahead = DirectionOf(best->angle);
        best->circled += ahead * (FreeWay(best->place, ahead, edges_) / 2);
    }
    return best;
}

std::vector<Vec2> FirstPlace::FreePlaces() const {
    Vec2 low = outline_[0], high = low;
    for (const Vec2 corner : outline_) low = glm::min(low, corner), high = glm::max(high, corner);
    // At least 25 cm, and a thirtieth of the longer side in rooms over 7.5 metres, which bounds
    // the work at about 30 by 30 places. A narrow room may yield none. The outline must have a
    // corner.
    const float step = std::max(.25f, std::max(high.x - low.x, high.y - low.y) / 30);
    std::vector<Vec2> places;
    for (float x = low.x; x < high.x; x += step)
        for (float y = low.y; y < high.y; y += step)
            if (IsFree({x, y})) places.emplace_back(x, y);
    return places;
}

FirstPlace::Around FirstPlace::LookAround(Vec2 place) const {
    Around around;
    // Furniture only. An edge with any point nearer than kFar passes the test, since its start is
    // at most its own length further away.
    for (const Edge& edge : std::span(edges_).subspan(wallEdges_))
        if (glm::distance(place, edge.start) < kFar + glm::distance(edge.start, edge.end)) around.items.push_back(edge);
    const auto add = [&](Vec2 point, float nearest, float reach, float worth, float widest) {
        const Vec2 way = point - place;
        const float distance = glm::length(way);
        // The first test also keeps a place right on the point from dividing by zero. Only walls
        // hide a mark: an item 3 metres away with a reach of .5 counts once the ray gets past 2.5
        // metres.
        if (distance > nearest && FreeWay(place, way / distance, Walls()) > distance - reach)
            around.marks.push_back({ToDegrees(std::atan2(way.x, way.y)), worth, widest});
    };
    // A corner that stands out into the room, the worse the more it is in the middle.
    for (const Vec2 corner : cornersInside_)
        if (glm::distance(place, corner) < kFar) add(corner, 0, .05f, -kCorner, .5f);
    for (const Sight& sight : sights_) add(sight.place, sight.nearest, sight.reach, sight.worth, .45f);
    return around;
}

// How far one sees, over all directions, and above all ahead. What stands close by is in the way; windows and items are
// worth seeing.
float FirstPlace::SeenFrom(const View& view, float width, const Around& around) const {
    constexpr int kRays = 15;
    float sum = 0, before = 0;
    for (int i = 0; i < kRays; i++) {
        // From -.5 at one edge of the picture to .5 at the other. A ray's weight falls from 2 in
        // the middle to .5 at either edge.
        const float aside = float(i) / (kRays - 1) - .5f;
        const Vec2 look = DirectionOf(view.angle + width * aside);
        // Capped, so that a long corridor scores no better than 4 metres of free sight. Jumps are
        // measured on walls alone, before furniture shortens the ray.
        const float wall = std::min(FreeWay(view.place, look, Walls()), kFar);
        const float way = std::min(FreeWay(view.place, look, around.items), wall);
        if (i > 0 && std::abs(wall - before) > kJump) sum -= kStrip;
        before = wall;
        // Less than 2.2 metres counts against the view: an item one metre ahead gives 1 - 2.2 =
        // -1.2, doubled in the middle of the picture.
        sum += (way < kClose ? way - kClose : way) * (2 - 3 * std::abs(aside));
    }
    for (const Mark& mark : around.marks)
        if (const float aside = std::abs(std::remainder(mark.angle - view.angle, 360.f)) / width; aside < mark.widest)
            sum += mark.worth * (1 - aside);
    return sum;
}

// The mean of eleven rays, 5 degrees apart and up to 25 to either side. Furniture doesn't shorten
// them.
float FirstPlace::OpenAhead(Vec2 place, float angle) const {
    constexpr int kRays = 11;
    float sum = 0;
    for (int i = 0; i < kRays; i++) sum += FreeWay(place, DirectionOf(angle + 5 * float(i - kRays / 2)), Walls());
    return sum / kRays;
}

float FirstPlace::FreeWay(Vec2 place, Vec2 way, std::span<const Edge> edges) {
    float nearest = kFurthest;
    for (const auto& [start, end] : edges) {
        const Vec2 edge = end - start, from = start - place;
        // Solves place + way * distance = start + edge * along by cross products; `way` must have
        // length 1 for the result to be metres. From (0, 0) along (0, 1), the edge from (-1, 3) to
        // (1, 3) gives across -2, distance 3 and along .5. Parallel edges are passed over, as are
        // those behind.
        const float across = way.x * edge.y - way.y * edge.x;
        if (across == 0) continue;
        const float distance = (from.x * edge.y - from.y * edge.x) / across;
        const float along = (from.x * way.y - from.y * way.x) / across;
        if (distance > 0 && along >= 0 && along <= 1) nearest = std::min(nearest, distance);
    }
    return nearest;
}

}  // namespace app
