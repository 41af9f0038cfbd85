#include "document/core/Triangulator.h"

#include <algorithm>
#include <limits>

namespace document {

namespace {

float Cross(Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; }

bool IsInTriangle(Vec2 a, Vec2 b, Vec2 c, Vec2 point) {
    return Cross(c - b, point - b) >= 0 && Cross(a - c, point - c) >= 0 && Cross(b - a, point - a) >= 0;
}

}  // namespace

std::vector<int> Triangulate(const std::vector<Vec2>& points) {
    std::vector<int> triangles, left;  // the corners that are left, counter-clockwise
    const size_t count = points.size();
    if (count < 3) return triangles;
    float area = 0;
    for (size_t i = 0; i < count; ++i) {
        left.push_back(int(i));
        area += Cross(points[(i + count - 1) % count], points[i]);
    }
    if (area <= 0) std::reverse(left.begin(), left.end());

    // Whether no other corner lies in the triangle before, at and after this one.
    const auto isEar = [&](size_t before, size_t at, size_t after) {
        const Vec2 a = points[size_t(left[before])], b = points[size_t(left[at])], c = points[size_t(left[after])];
        if (Cross(b - a, c - a) <= std::numeric_limits<float>::min()) return false;
        return std::ranges::none_of(left, [&](int corner) {
            // An outline may come back to a corner, or just beside it, where a wall joins an inner loop to the outer
            // one.
            const Vec2 point = points[size_t(corner)];
            const auto isThere = [&](Vec2 own) { return AlmostEqual(point, own); };
            return !isThere(a) && !isThere(b) && !isThere(c) && IsInTriangle(a, b, c, point);
        });
    };
    size_t at = left.size() - 1;
    for (size_t tries = 2 * left.size(); left.size() > 2 && tries > 0; --tries) {
        const size_t before = at < left.size() ? at : 0;
        at = (before + 1) % left.size();
        const size_t after = (at + 1) % left.size();
        if (!isEar(before, at, after)) continue;
        triangles.insert(triangles.end(), {left[before], left[at], left[after]});
        left.erase(left.begin() + long(at));
        tries = 2 * left.size() + 1;
    }
    std::reverse(triangles.begin(), triangles.end());
    return triangles;
}

}  // namespace document
