/*
 * Searches a polygon for the point farthest from its edges by splitting squares into quarters.
 * Squares cover the bounding box, and each has an upper bound for the distance within it. Those
 * that can't beat the best centre by more than the precision are dropped, the others split until
 * none is left.
 */
#include "document/core/PolyLabel.h"

#include <algorithm>

#include "document/core/VectorUtils.h"

namespace document {

namespace {

float SquaredDistanceToSegment(Vec2 point, Vec2 a, Vec2 b) {
    const Vec2 along = b - a;
    const float length = glm::dot(along, along);
    // Clamped so that beyond an end the end itself is nearest; an edge without length counts as
    // its point a.
    const float share = length > 0 ? std::clamp(glm::dot(point - a, along) / length, 0.f, 1.f) : 0;
    const Vec2 away = point - (a + along * share);
    return glm::dot(away, away);
}

// A square, and the greatest distance that any of its points can have.
struct Cell {
    Cell(Vec2 center, float half, const std::vector<Vec2>& polygon)
        : center(center), half(half), distance(PolyLabel::PointToPolygonDist(center, polygon)) {}
    // A distance changes by no more than the way moved, and the farthest way from the centre is
    // half the diagonal.
    float Max() const { return distance + half * 1.4142135f; }

    Vec2 center;
    float half, distance;
};

}  // namespace

float PolyLabel::PointToPolygonDist(Vec2 point, const std::vector<Vec2>& polygon) {
    float nearest = std::numeric_limits<float>::max();
    for (size_t i = 0; i < polygon.size(); ++i)
        nearest = std::min(nearest, SquaredDistanceToSegment(point, polygon[i], polygon[(i + 1) % polygon.size()]));
    // The root is taken once, after the squares have been compared. An empty polygon yields a huge
    // negative number.
    return std::sqrt(nearest) * (VectorUtils::PolygonContainsPoint(polygon, point) ? 1.f : -1.f);
}

Vec2 PolyLabel::GetPolyLabel(const std::vector<Vec2>& polygon, float precision) {
    if (polygon.empty()) return Vec2(0);
    Vec2 min = polygon[0], max = min;
    for (const Vec2 point : polygon) min = glm::min(min, point), max = glm::max(max, point);
    const float size = std::min(max.x - min.x, max.y - min.y);
    // Squares this small could be needed in great numbers to cover a long outline.
    if (size <= 1e-4f) return min;

    Cell best(VectorUtils::GetPolygonCentroid(polygon), 0, polygon);
    if (const Cell middle((min + max) * .5f, 0, polygon); middle.distance > best.distance) best = middle;

    std::multimap<float, Cell> cells;  // by what they can have at most, the least first
    const auto add = [&](Vec2 center, float half) {
        const Cell cell(center, half, polygon);
        cells.emplace(cell.Max(), cell);
    };
    // A box of 10 by 4 gets three squares of side 4, the last reaching beyond it.
    for (float x = min.x; x < max.x; x += size)
        for (float y = min.y; y < max.y; y += size) add(Vec2(x, y) + size * .5f, size * .5f);
    while (!cells.empty()) {
        const Cell cell = cells.extract(cells.begin()).mapped();
        if (cell.distance > best.distance) best = cell;
        // With a precision of 0.1, a square with a half side of 0.07 is always dropped, since its
        // bound exceeds its own distance by just 0.099. So a precision above zero ends the
        // splitting.
        if (cell.Max() - best.distance <= precision) continue;
        const float half = cell.half / 2;
        for (const Vec2 corner : {Vec2(-1, -1), Vec2(1, -1), Vec2(-1, 1), Vec2(1, 1)})
            add(cell.center + corner * half, half);
    }
    return best.center;
}

}  // namespace document
