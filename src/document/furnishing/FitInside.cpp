/*
 * Finds where a shape can lie within an outline and clear of its holes, with the shape's convex
 * hull standing in for it. The constructor builds the hull and winds the polygons so that free
 * space is on the left of their edges, on which Nearest relies. Nearest gathers lines of places
 * where the hull would touch something, then tries the nearest point of each line and the
 * crossings of pairs. Fits judges these candidates.
 */
#include "document/furnishing/FitInside.h"

#include <algorithm>

#include "document/core/VectorUtils.h"

namespace document {

namespace {

float Cross(Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; }
Vec2 LeftOf(Vec2 from, Vec2 to) { return Normalized(Vec2(from.y - to.y, to.x - from.x)); }

// Walks the sorted points twice, out for the lower half and back for the upper, which gives a
// counter-clockwise hull without corners on straight sides. An empty list gives one point at the
// origin, so that Fits never divides by a size of zero.
std::vector<Vec2> HullOf(std::vector<Vec2> points) {
    std::ranges::sort(points, {}, [](Vec2 each) { return std::pair(each.x, each.y); });
    std::vector<Vec2> hull;
    for (int half = 0; half < 2; half++) {
        const size_t start = hull.size();
        for (const Vec2 point : points) {
            while (hull.size() >= start + 2 && Cross(hull.back() - hull[hull.size() - 2], point - hull.back()) <= 0)
                hull.pop_back();
            hull.push_back(point);
        }
        if (!hull.empty()) hull.pop_back();
        std::ranges::reverse(points);
    }
    // Corners that lie above each other in the world differ by rounding only.
    hull.erase(std::unique(hull.begin(), hull.end(), [](Vec2 a, Vec2 b) { return glm::distance(a, b) < 1e-4f; }),
               hull.end());
    // unique() compares neighbours in the list, but the hull is a loop, so its two ends need a
    // check of their own.
    if (hull.size() > 1 && glm::distance(hull.front(), hull.back()) < 1e-4f) hull.pop_back();
    return hull.empty() ? std::vector{Vec2(0)} : hull;
}

// The places p with dot(normal, p) = distance.
struct Line {
    Vec2 normal;
    float distance;
};

}  // namespace

FitInside::FitInside(Polygon outline, const std::vector<Vec2>& shape, std::vector<Polygon> holes)
    : outline_(std::move(outline)), hull_(HullOf(shape)), holes_(std::move(holes)) {
    const auto turn = [](Polygon& polygon, bool isClockwise) {
        float area = 0;
        for (size_t i = 0; i < polygon.size(); i++) area += Cross(polygon[i], polygon[(i + 1) % polygon.size()]);
        if ((area < 0) != isClockwise) std::ranges::reverse(polygon);
    };
    turn(outline_, false);
    for (Polygon& hole : holes_) turn(hole, true);
}

std::pair<float, float> FitInside::SpanAlong(const Polygon& shape, Vec2 axis) {
    std::pair span(INFINITY, -INFINITY);
    for (const Vec2 point : shape)
        span = {std::min(span.first, glm::dot(point, axis)), std::max(span.second, glm::dot(point, axis))};
    return span;
}

bool FitInside::Fits(Vec2 place, float tolerance) const {
    Vec2 middle(0);
    // The mean of the corners lies within the hull. It is needed because a shape wholly outside
    // the outline, or wholly within a hole, is clear of all edges.
    for (const Vec2 corner : hull_) middle += corner / float(hull_.size());
    if (!VectorUtils::PolygonContainsPoint(outline_, place + middle)) return false;
    const auto isClearOf = [&](const Polygon& polygon) {
        for (size_t i = 0; i < polygon.size(); i++) {
            const Vec2 from = polygon[i] - place, to = polygon[(i + 1) % polygon.size()] - place;
            // An edge and a convex hull are apart if their spans are so along a normal of either.
            // The axes have length one, so the tolerance is a distance.
            const auto isApartAlong = [&](Vec2 axis) {
                const auto [least, most] = SpanAlong(hull_, axis);
                const auto [near, far] = std::minmax({glm::dot(from, axis), glm::dot(to, axis)});
                return near >= most - tolerance || far <= least + tolerance;
            };
            bool isApart = isApartAlong(LeftOf(from, to));
            for (size_t k = 0; k < hull_.size() && !isApart; k++)
                isApart = isApartAlong(LeftOf(hull_[k], hull_[(k + 1) % hull_.size()]));
            if (!isApart) return false;
        }
        return true;
    };
    return isClearOf(outline_) && std::ranges::all_of(holes_, [&](const Polygon& hole) {
               return isClearOf(hole) && !VectorUtils::PolygonContainsPoint(hole, place + middle);
           });
}

// At the nearest place it touches the outline once or twice: a corner of it on an edge, or a side of it on a corner
// that juts into the outline. Each such touch leaves a line of places.
std::optional<Vec2> FitInside::Nearest(Vec2 wanted) const {
    if (Fits(wanted, 0)) return wanted;
    std::vector<Line> lines;
    const auto addTouches = [&](const Polygon& polygon) {
        const size_t count = polygon.size();
        for (size_t i = 0; i < count; i++) {
            const Vec2 before = polygon[(i + count - 1) % count], corner = polygon[i], next = polygon[(i + 1) % count];
            const Vec2 inwards = LeftOf(corner, next);
            // For an edge along y = 0 with free space above it, and a hull that reaches down to
            // -0.5, this is the line y = 0.5.
            lines.push_back({inwards, glm::dot(inwards, corner) - SpanAlong(hull_, inwards).first});
            // Where the way round turns left or goes straight on, the corner doesn't jut into the
            // free space and no side can rest on it.
            if (Cross(corner - before, next - corner) > -1e-5f) continue;
            for (size_t k = 0; k < hull_.size(); k++) {
                const Vec2 normal = LeftOf(hull_[k], hull_[(k + 1) % hull_.size()]);
                lines.push_back({normal, glm::dot(normal, corner - hull_[k])});
            }
        }
    };
    addTouches(outline_);
    for (const Polygon& hole : holes_) addTouches(hole);
    std::optional<Vec2> best;
    const auto consider = [&](Vec2 place) {
        // Uses the default tolerance, because a place that touches exactly may reach across by
        // rounding. The costly check comes last.
        if ((!best || glm::distance(place, wanted) < glm::distance(*best, wanted)) && Fits(place)) best = place;
    };
    for (const Line& line : lines) consider(wanted + line.normal * (line.distance - glm::dot(line.normal, wanted)));
    for (size_t i = 0; i < lines.size(); i++)
        for (size_t k = 0; k < i; k++) {
            const Line &a = lines[i], &b = lines[k];
            const float cross = Cross(a.normal, b.normal);
            // Nearly parallel lines meet far away or nowhere, and the division below would blow
            // up.
            if (std::abs(cross) < 1e-3f) continue;
            consider(Vec2(a.distance * b.normal.y - b.distance * a.normal.y,
                          b.distance * a.normal.x - a.distance * b.normal.x) /
                     cross);
        }
    return best;
}

}  // namespace document
