/*
 * Tests outlines by plain geometry: IsValidShape compares pairs of edges and leaves the direction
 * to IsInsideOutShape, while IsLineIntersection stands apart and goes by the signs of cross
 * products.
 */
#include "document/core/ShapeTests.h"

namespace document::VectorUtils {

namespace {

float Cross(Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; }

}  // namespace

bool IsInsideOutShape(const Polygon& shape) {
    if (shape.size() < 3) return false;
    const Vec2 direction = Normalized(shape[1] - shape[0]);
    // Probes 0.01 to the left of the first edge's middle: for (0, 0) to (4, 0) that is (2, 0.01).
    return !PolygonContainsPoint(shape, (shape[0] + shape[1]) * .5f + 0.01f * Vec2(-direction.y, direction.x));
}

bool IsValidShape(const Polygon& shape) {
    const auto corner = [&](size_t index) { return shape[index % shape.size()]; };
    for (size_t i = 0; i < shape.size(); ++i) {
        const Vec2 a1 = corner(i), a2 = corner(i + 1);
        if (AlmostEqual(a1, a2)) return false;
        for (size_t j = i + 1; j < shape.size(); ++j) {
            const Vec2 b1 = corner(j), b2 = corner(j + 1);
            // Neighbouring edges share a corner, which must not count as a crossing.
            if (AlmostEqual(a1, b1) || AlmostEqual(a1, b2) || AlmostEqual(a2, b1) || AlmostEqual(a2, b2)) continue;
            if (SegmentsIntersection(Vec3(a1, 0), Vec3(a2, 0), Vec3(b1, 0), Vec3(b2, 0))) return false;
        }
    }
    return shape.size() > 2 && !IsInsideOutShape(shape);
}

bool IsLineIntersection(Vec2 a1, Vec2 a2, Vec2 b1, Vec2 b2) {
    // Ends on opposite sides of a line give a negative product; 0 means that an end lies on the
    // line.
    return Cross(a2 - a1, b1 - a1) * Cross(a2 - a1, b2 - a1) <= 0 &&
           Cross(b2 - b1, a1 - b1) * Cross(b2 - b1, a2 - b1) <= 0;
}

}  // namespace document::VectorUtils
