/*
 * Describes a room by the ellipsoid around it. The constructor finds the longest chord through the
 * centroid, turns the outline so that this lies along x, and measures it there. Radius() turns a
 * camera's heading by the same angle before it reads the ellipsoid.
 */
#include "app/editor/views3d/OrbitRoom.h"

#include <algorithm>

#include "app/editor/scene/CameraHelper.h"
#include "document/core/VectorUtils.h"
#include "document/model/ModelSettings.h"

namespace app {

namespace {

constexpr float kSame = .01f;  // metres

float Cross(Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; }

// Where the line from `from` in that direction meets the edge from a to b, if it does.
std::optional<Vec2> Meet(Vec2 from, Vec2 direction, Vec2 a, Vec2 b) {
    // Solved for the whole line, so a crossing behind `from` counts as well. A parallel edge gives
    // none.
    const float across = Cross(b - a, direction);
    if (across == 0) return {};
    const float along = Cross(from - a, direction) / across;
    if (along < 0 || along > 1) return {};
    return a + (b - a) * along;
}

Vec2 Turned(Vec2 point, float degrees) {
    const float sine = std::sin(ToRadians(degrees)), cosine = std::cos(ToRadians(degrees));
    return {point.x * cosine - point.y * sine, point.x * sine + point.y * cosine};
}

}  // namespace

OrbitRoom::OrbitRoom(std::vector<Vec2> shape, float height) : height_(height) {
    if (shape.size() < 3) return;
    const size_t count = shape.size();
    if (!VectorUtils::IsConvex(shape)) {
        // A room that isn't convex is replaced by the polygon of its edges' midpoints. They are
        // read from a copy because the shape is overwritten on the way.
        const auto corners = shape;
        for (size_t i = 0; i < count; i++) shape[i] = (corners[i] + corners[(i + 1) % count]) * .5f;
    }
    const Vec2 middle = VectorUtils::GetPolygonCentroid(shape);
    float longest = 0;
    size_t other = 1;
    for (size_t edge = 0; edge < count; edge++) {
        const Vec2 from = (shape[edge] + shape[(edge + 1) % count]) * .5f;
        // `other` isn't reset: as the start moves along the outline, the opposite edge moves on
        // with it, so the search goes on from where it was.
        for (; other != edge; other = (other + 1) % count) {
            const auto met = Meet(from, middle - from, shape[other], shape[(other + 1) % count]);
            if (!met) continue;
            const Vec2 way = *met - from;
            // From -1, as one along x may be rounded either way.
            const float length = glm::length(way),
                        angle = std::fmod(ToDegrees(std::atan2(way.y, way.x)) + 361, 180.f) - 1;
            // Of two about equal ones, as in a room with a bay, always the same: rounding must not decide.
            if (length > longest + kSame || (length > longest - kSame && angle < angle_)) angle_ = angle;
            longest = std::max(longest, length);
            break;
        }
    }
    Vec2 low(std::numeric_limits<float>::max()), high(std::numeric_limits<float>::lowest());
    for (Vec2& point : shape) {
        // Turned about the centroid, which therefore stays where it is, while the box's centre is
        // taken from the turned points.
        point = middle + Turned(point - middle, -angle_);
        low = glm::min(low, point), high = glm::max(high, point);
    }
    size_ = high - low;
    center_ = (low + high) * .5f, centerOfMass_ = middle;
    area_ = VectorUtils::GetPolygonArea(shape);
}

float OrbitRoom::Radius(float horizontalAngle, float verticalAngle) const {
    // A level look gives phi 90, so only the two horizontal axes count; straight down gives phi 0
    // and a radius of c.
    const float theta = ToRadians(horizontalAngle + angle_), phi = ToRadians(90 - verticalAngle);
    const float least = CameraHelper::GetMinCameraDistance(size_, height_, area_);
    const float wall = ModelSettings::DefaultWallThickness();
    const float a = std::max(size_.Width * 1.32f, least) / 2 - wall,
                b = std::max(size_.Height * 1.32f, least) / 2 - wall;
    const float c = std::max({2 * height_, size_.Width, size_.Height});
    // The direction with each part divided by its axis. The point at distance r lies on the
    // ellipsoid when r times this length is 1.
    const Vec3 share(std::sin(phi) * std::sin(theta) / a, std::sin(phi) * std::cos(theta) / b, std::cos(phi) / c);
    return 1 / glm::length(share);
}

}  // namespace app
