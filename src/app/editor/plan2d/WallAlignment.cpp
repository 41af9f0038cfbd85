/*
 * Lines up the moving end of a wall with the ends of the level's other walls. Of() makes a Body
 * with that end at the asked point, lets Collect propose guides in x and y for nearby ends, sorts
 * them by length and keeps the first unobstructed one per side. Snap then turns the magnets of
 * these lines into a place for the end. The walls themselves are only read.
 */
#include "app/editor/plan2d/WallAlignment.h"

#include <algorithm>

#include "app/editor/plan2d/WallMagnets.h"
#include "app/state/EditorHelper.h"
#include "document/core/VectorUtils.h"

namespace app {

namespace {

using Side = WallAlignment::Side;

constexpr float kNone = 1e-4f;

// A wall as it is, or as it would be.
struct Body {
    // Gives the depth and tells IsFree which wall to pass over. `start` and `end` may differ from
    // those of the source while an end is being moved.
    const Wall* source;
    Vec2 start, end;

    // Zero for a body that is too short to have a direction. Normal and ToFace are then zero too,
    // and Collect lets such an end move straight along the axis.
    Vec2 Vector() const { return glm::distance(start, end) < kNone ? Vec2(0) : Normalized(end - start); }
    Vec2 Normal() const { return {-Vector().y, Vector().x}; }
    Vec2 ToFace() const { return Normal() * source->Depth() / 2.f; }

    // On the middle line, where this end would be once the next wall covers its corner. That one lies in line with the
    // other end, at one x (axis 0) or y, and goes on rather than back.
    Vec2 AdjustPoint(Vec2 edge, int axis, float thickness) const {
        // At 45 degrees, with a depth of .2 and a thickness of .2, the face already reaches .071
        // along the axis, so .029 is missing. Divided by .707 this is .041 along the wall. A wall
        // at right angles to the axis can't get further along it and keeps its edge.
        const Vec2 vector = Vector();
        if (std::abs(vector[axis]) < kNone || WallMagnets::IsTracing()) return edge;
        const float further = thickness / 2 - std::abs(ToFace()[axis]);
        const Vec2 outwards = glm::dot(edge - (start + end) / 2.f, vector) < 0 ? -vector : vector;
        return edge + outwards * (further / std::abs(vector[axis]));
    }

    // Where the way crosses its outline; where it begins when it doesn't.
    Vec2 Intersect(Vec2 from, Vec2 to) const {
        // The long faces are tried before the short ends, and the first hit in this order counts,
        // not the one nearest to `from`.
        const Vec2 half = ToFace();
        const std::pair<Vec2, Vec2> edges[] = {{start - half, end - half},
                                               {start + half, end + half},
                                               {start + half, start - half},
                                               {end + half, end - half}};
        for (const auto& [a, b] : edges)
            if (const auto point = VectorUtils::SegmentsIntersection(from, to, a, b, kNone, kNone)) return *point;
        return from;
    }
};

struct Candidate {
    WallAlignment::Line line;
    Body other;
};

// `thickness`: of new walls.
void Collect(const Body& own, Vec2 point, const Body& other, Vec2 edge, bool isJoined, float thickness, float reach,
             std::vector<Candidate>& candidates) {
    const Vec2 vector = own.Vector();
    for (const int axis : {0, 1}) {
        const bool isBeyond = point[1 - axis] > edge[1 - axis];
        // Relies on the order of the enum: axis 0 gives Top or Bottom, axis 1 Right or Left. With
        // the point at (2, 5) and the edge at (2, 1), axis 0 yields 0 + 1, Bottom.
        const Side side = Side(2 * axis + isBeyond);
        const Vec2 theirs = isJoined ? edge : other.AdjustPoint(edge, axis, thickness),
                   ours = own.AdjustPoint(point, axis, thickness);
        // The end slides along its own wall until the gap is closed: with the direction (.6, .8)
        // and a gap of .3 in x the way is (.3, .4). The zero gap comes first, so that an end
        // already in line gets its guide even when its wall can't move along this axis.
        const float gap = theirs[axis] - ours[axis];
        Vec2 way(0);
        if (std::abs(gap) < 1e-6f) way = Vec2(0);
        else if (vector == Vec2(0)) way[axis] = gap;
        else if (std::abs(vector[axis]) >= kNone) way = vector * (gap / vector[axis]);
        else continue;
        // Limits the way along the wall, not the gap: in the example above .5 counts, not .3.
        if (glm::length(way) >= reach) continue;
        const Vec2 from = other.Intersect(theirs, ours + way);
        candidates.push_back({{side, point + way, from, own.Intersect(ours + way, from)}, other});
    }
}

// It runs along neither of the two walls, and touches others only at their ends.
bool IsFree(const Level& level, Vec2 from, Vec2 to, const Body& own, const Body& other) {
    // Absolute values make opposite directions equal. A body without direction never matches,
    // since its zero vector is at distance 1 from a unit vector.
    for (const Body& body : {own, other})
        if (glm::distance(Normalized(glm::abs(to - from)), glm::abs(body.Vector())) <= kNone) return false;
    const Vec2 low = glm::min(from, to) - kNone, high = glm::max(from, to) + kNone;
    for (const Wall* wall : level.Walls()) {
        const Vec2 a = wall->Start(), b = wall->End();
        const bool isApart = std::max(a.x, b.x) < low.x || std::min(a.x, b.x) > high.x || std::max(a.y, b.y) < low.y ||
                             std::min(a.y, b.y) > high.y;
        if (isApart || wall == own.source || wall == other.source) continue;
        const auto point = VectorUtils::SegmentsIntersection(from, to, a, b, kNone, kNone);
        // Dereferences `point`, so it may be called only once that is known to be set.
        const auto isAt = [&](Vec2 one, Vec2 another) {
            return VectorUtils::Equal(*point, one) || VectorUtils::Equal(*point, another);
        };
        if (point && !(isAt(from, to) && isAt(a, b))) return false;
    }
    return true;
}

}  // namespace

WallAlignment WallAlignment::Of(const Level& level, const WallTip& tip, Vec2 point, float reach) {
    const Wall& wall = *tip.wall;
    const auto* controller = AbstractController::For<WallController>(&wall);
    if (!controller) return {};
    const WallMap& map = controller->Map();
    // A wall without length goes on even if others end there: both its ends lie in one place, so
    // what meets one meets the other as well.
    if (wall.Length() >= kNone && !map.EndingAt(tip.Point(), &wall).empty()) return {};
    const auto atFixedEnd = map.EndingAt(tip.Other().Point(), &wall);

    const Body own = tip.end == ClickZone::Start ? Body{&wall, point, wall.End()} : Body{&wall, wall.Start(), point};
    const float thickness = EditorHelper::DefaultThickness(), margin = wall.Depth() / 2 + thickness + reach;
    std::vector<Candidate> candidates;
    for (const Wall* other : level.Walls())
        for (const Vec2 edge : {other->Start(), other->End()}) {
            const float limit = margin + other->Depth() / 2;
            // Being near in one of the two coordinates is enough. With a limit of .7 and the point
            // at (0, 0), an edge at (5, .6) stays and one at (5, .8) goes.
            if (std::abs(point.x - edge.x) > limit && std::abs(point.y - edge.y) > limit) continue;
            if (other == &wall || std::ranges::find(atFixedEnd, other) != atFixedEnd.end()) continue;
            const bool isJoined = !map.EndingAt(edge, other).empty();
            Collect(own, point, {other, other->Start(), other->End()}, edge, isJoined, thickness, reach, candidates);
        }

    // The shortest guides come first, so the first free one on a side is the one to keep. Guides
    // of equal length stay in the order of the level's walls.
    std::ranges::stable_sort(candidates, {},
                             [](const Candidate& each) { return glm::distance(each.line.from, each.line.to); });
    WallAlignment alignment;
    // The side is looked up before IsFree, which walks through all walls. When the shortest guide
    // of a side is obstructed, a longer one can still take it.
    for (const auto& [line, other] : candidates)
        if (std::ranges::find(alignment.lines, line.side, &Line::side) == alignment.lines.end() &&
            IsFree(level, line.magnet, line.from, own, other))
            alignment.lines.push_back(line);
    return alignment;
}

std::optional<Vec2> WallAlignment::Snap(const Wall& wall, Vec2 point, float reach) const {
    if (lines.empty()) return {};
    Vec2 place =
        std::ranges::min(lines, {}, [&](const Line& line) { return glm::distance(line.magnet, point); }).magnet;
    // Without a direction of its own it can go both ways.
    if (wall.Length() < kNone) {
        // Each line sets just its own coordinate: magnets with x = 2 on Top and y = 3 on Right
        // pull (1.9, 3.05) to (2, 3). Of two lines on one axis the later, longer one wins.
        place = point;
        for (const Line& line : lines) {
            const int axis = line.side == Side::Top || line.side == Side::Bottom ? 0 : 1;
            place[axis] = line.magnet[axis];
        }
    }
    // Needed after both coordinates have moved: .2 in x and .2 in y make .28, too far for a reach
    // of .25.
    return glm::distance(place, point) < reach ? std::optional(place) : std::nullopt;
}

}  // namespace app
