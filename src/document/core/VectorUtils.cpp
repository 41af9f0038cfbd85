/*
 * Plane and space geometry on plain values, without any state: angles and turns, comparisons with
 * a tolerance, measures of polygons, and intersections. A polygon is a list of corners whose last
 * one joins the first, so the loops wrap their indices. Some functions accept corners in either
 * direction, while IsConvex() and GetShapePoint() depend on it.
 */
#include "document/core/VectorUtils.h"

#include "document/core/Math3d.h"

namespace document::VectorUtils {

namespace {

float Cross(Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; }

// The point lies between the ends, give or take.
template <class Vector>
bool IsBetween(Vector point, Vector start, Vector end, float epsilon) {
    // Measures the detour through the point, which grows far more slowly than its distance from
    // the line: 0.1 beside the middle of a segment of length 2 adds only about 0.01.
    return std::abs(glm::distance(start, point) + glm::distance(point, end) - glm::distance(start, end)) < epsilon;
}

std::pair<Vec2, Vec2> Bounds(const Polygon& polygon) {
    if (polygon.empty()) return {Vec2(0), Vec2(0)};
    std::pair bounds(polygon[0], polygon[0]);
    for (const Vec2 point : polygon) bounds = {glm::min(bounds.first, point), glm::max(bounds.second, point)};
    return bounds;
}

}  // namespace

// The sign tells the direction of the turn about the y axis: from +z to +x is positive.
float GetAngle(Vec3 a, Vec3 b) {
    const float angle = AngleBetween(a, b);
    return glm::cross(a, b).y < 0 ? -angle : angle;
}

// The shorter way round on each axis, in degrees: from 350 to 10 the difference of -340 becomes
// 20. One correction is enough only while the two angles are less than a turn and a half apart.
Vec3 GetRotationDelta(Vec3 start, Vec3 end) {
    Vec3 delta = end - start;
    for (int axis = 0; axis < 3; ++axis) {
        if (delta[axis] > 180) delta[axis] -= 360;
        else if (delta[axis] < -180) delta[axis] += 360;
    }
    return delta;
}

// Clockwise with y up: (1, 0) turned by 90 about the origin becomes (0, -1).
Vec2 Rotate(Vec2 point, Vec2 center, float angle) {
    const Vec2 v = point - center;
    const float radians = -ToRadians(angle), c = std::cos(radians), s = std::sin(radians);
    return center + Vec2(v.x * c - v.y * s, v.x * s + v.y * c);
}

// Turns counter-clockwise, against the direction of the single-point version: (1, 0) by 90 becomes
// (0, 1).
std::vector<Vec2> Rotate(const std::vector<Vec2>& vertices, float angle) {
    std::vector<Vec2> turned;
    turned.reserve(vertices.size());
    for (const Vec2 vertex : vertices) turned.push_back(Rotate(vertex, Vec2(0), -angle));
    return turned;
}

// Fits extents, which have no sign: (1, 2, 3) turned by 90 degrees about z gives (2, 1, 3).
Vec3 RotateAbsolute(Vec3 vector, Quat rotation) { return glm::abs(rotation * vector); }

// To two decimals, halves going to the even digit in the default rounding mode: 0.125 becomes
// 0.12.
float Round(float value) { return std::nearbyint(value * 100) / 100; }

bool Equal(Vec2 a, Vec2 b, float epsilon) { return std::abs(a.x - b.x) <= epsilon && std::abs(a.y - b.y) <= epsilon; }
bool Equal(Vec3 a, Vec3 b, float epsilon) { return Equal(Vec2(a), Vec2(b), epsilon) && std::abs(a.z - b.z) <= epsilon; }

// Lists of different lengths are unequal, and so is the same outline begun at another corner.
bool Equal(const std::vector<Vec2>& a, const std::vector<Vec2>& b) {
    return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](Vec2 one, Vec2 other) { return Equal(one, other); });
}

float GetPolygonArea(const Polygon& polygon) {
    float doubled = 0;
    for (size_t i = 0; i < polygon.size(); ++i) doubled += Cross(polygon[i], polygon[(i + 1) % polygon.size()]);
    return std::abs(doubled) / 2;
}

Vec2 GetPolygonCenter(const Polygon& polygon, PolygonCenterFormula formula) {
    if (polygon.empty()) return Vec2(0);
    if (formula == PolygonCenterFormula::CenterOfMass) {
        // For a triangle the mean of the corners is already the centre of mass.
        if (polygon.size() > 3) return GetPolygonCentroid(polygon);
        Vec2 sum(0);
        for (const Vec2 point : polygon) sum += point;
        return sum / float(polygon.size());
    }
    const auto [min, max] = Bounds(polygon);
    return (min + max) * .5f;
}

Vec2 GetPolygonCentroid(const Polygon& polygon) {
    Vec2 sum(0);
    float doubled = 0;
    for (size_t i = 0; i < polygon.size(); ++i) {
        const Vec2 point = polygon[i], previous = polygon[(i + polygon.size() - 1) % polygon.size()];
        const float area = Cross(point, previous);
        doubled += area;
        sum += (point + previous) * area;
    }
    // Without area there is nothing to divide by, as with an empty polygon or corners in one line.
    // The Center formula doesn't call back here, so this can't recurse. Otherwise the sign of the
    // area cancels out, and either direction works.
    return doubled == 0 ? GetPolygonCenter(polygon, PolygonCenterFormula::Center) : sum / (3 * doubled);
}

Size GetPolygonSize(const Polygon& polygon) {
    const auto [min, max] = Bounds(polygon);
    return max - min;
}

bool PolygonContainsPoint(const Polygon& polygon, Vec2 point) {
    bool isInside = false;
    for (size_t i = 0, j = polygon.size() - 1; i < polygon.size(); j = i++) {
        const Vec2 a = polygon[i], b = polygon[j];
        // Counts the edges to the right of the point; an odd number means inside. The half-open
        // test on y counts a shared corner once and skips level edges, which also rules out a
        // division by zero. In a square from 0 to 2, (1, 0) is inside and (1, 2) is not.
        if ((point.y >= a.y) != (point.y >= b.y) && point.x < (b.x - a.x) * (point.y - a.y) / (b.y - a.y) + a.x)
            isInside = !isInside;
    }
    return isInside;
}

bool IsConvex(const Polygon& shape) {
    for (size_t i = 0, count = shape.size(); i < count; i++) {
        const Vec2 corner = shape[(i + 1) % count], before = shape[i] - corner, after = shape[(i + 2) % count] - corner;
        // With y up, the corners of a clockwise square give 90 each; counter-clockwise they give
        // -90, and the answer is false. A straight corner gives 180, and inward bends of up to
        // about 10 degrees still pass.
        const int turn = engine::Round(ToDegrees(std::atan2(Cross(before, after), glm::dot(before, after))));
        if (turn >= -169 && turn <= -1) return false;
    }
    return true;
}

// Moves a corner by half the depth of each edge that meets there; depth i belongs to the edge from
// corner i to the next. In the clockwise square (0, 0), (0, 2), (2, 2), (2, 0) with depths of 1,
// corner 1 moves inside to (0.5, 1.5). `depths` must not be empty; a shorter list repeats.
Vec2 GetShapePoint(const Polygon& shape, const std::vector<float>& depths, int index, bool inside) {
    const size_t i = size_t(index), n = shape.size(), m = depths.size();
    const Vec2 corner = shape[i], toPrevious = shape[(n + i - 1) % n] - corner, toNext = shape[(i + 1) % n] - corner;
    const float previousDepth = depths[(m + i - 1) % m], depth = depths[i % m];
    const float area = 2 * (inside ? Cross(toPrevious, toNext) : Cross(toNext, toPrevious));
    // Dividing by so small an area would throw the point far away, so it moves straight out from
    // the edge.
    if (std::abs(area) < 0.01f) {  // the edges are nearly in line
        const Vec2 along = inside ? toNext : toPrevious;
        return corner + Normalized(Vec2(along.y, -along.x)) * previousDepth * .5f;
    }
    return corner +
           (previousDepth * glm::length(toPrevious) * toNext + depth * glm::length(toNext) * toPrevious) / area;
}

std::optional<Vec2> LineIntersectionPoint(Vec2 a1, Vec2 a2, Vec2 b1, Vec2 b2) {
    const Vec2 a(a2.y - a1.y, a1.x - a2.x), b(b2.y - b1.y, b1.x - b2.x);
    const float determinant = Cross(a, b);
    // The determinant grows with the lengths of both segments, so very short ones count as
    // parallel too.
    if (std::abs(determinant) < 1e-4f) return {};
    const float atA = glm::dot(a, a1), atB = glm::dot(b, b1);
    return Vec2(b.y * atA - a.y * atB, a.x * atB - b.x * atA) / determinant;
}

std::optional<Vec2> SegmentsIntersection(Vec2 a1, Vec2 a2, Vec2 b1, Vec2 b2, float epsilonA, float epsilonB) {
    const auto point = LineIntersectionPoint(a1, a2, b1, b2);
    return point && IsBetween(*point, a1, a2, epsilonA) && IsBetween(*point, b1, b2, epsilonB) ? point : std::nullopt;
}

std::optional<Vec3> SegmentsIntersection(Vec3 a1, Vec3 a2, Vec3 b1, Vec3 b2) {
    const auto point = Math3d::SegmentLineIntersection(a1, a2 - a1, b1, b2 - b1);
    return point && IsBetween(*point, a1, a2, 1e-4f) && IsBetween(*point, b1, b2, 1e-4f) ? point : std::nullopt;
}

// The cross product is the distance times the length of a1-a2, so a longer segment allows less
// deviation: 0.00001 at length 10.
bool IsPointOnLine(Vec2 point, Vec2 a1, Vec2 a2) { return std::abs(Cross(point - a1, a2 - a1)) < 1e-4f; }

bool IsPointOnSegment(Vec2 point, Vec2 a1, Vec2 a2) {
    // Seen from a point between them, the ends lie in opposite directions; at an end the product
    // is 0, which counts.
    return IsPointOnLine(point, a1, a2) && glm::dot(a1 - point, a2 - point) <= 0;
}

}  // namespace document::VectorUtils
