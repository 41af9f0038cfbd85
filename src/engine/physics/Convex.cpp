/*
 * Finds the share of a motion after which one convex body touches another. Each direction that
 * could part them narrows a common span of the motion, from the latest entry to the earliest exit.
 * If that span is empty, or a gap isn't closing, they miss. Both bodies need at least one point.
 */
#include "engine/physics/Convex.h"

#include <algorithm>

namespace engine {

// Seen along any direction, two bodies are two intervals. They touch once these overlap along all directions in which a
// side or a pair of edges can part them.
std::optional<Contact> FirstTouch(const ConvexBody& moving, Vec3 motion, const ConvexBody& other) {
    constexpr float kSlack = 1e-5f;  // metres that rounding may add
    const auto interval = [](std::span<const Vec3> points, Vec3 axis) {
        float low = glm::dot(points[0], axis), high = low;
        for (const Vec3& point : points.subspan(1)) {
            const float at = glm::dot(point, axis);
            low = std::min(low, at), high = std::max(high, at);
        }
        return std::pair(low, high);
    };
    float enter = 0, leave = 1, shallowest = std::numeric_limits<float>::max();
    bool isInside = true;
    Vec3 normal(0), wayOut(0);
    const auto overlap = [&](Vec3 axis) {
        const float length = glm::length(axis);
        // Parallel edges have a cross product of zero; such a direction parts nothing.
        if (length < 1e-6f) return true;
        axis /= length;
        const auto [low, high] = interval(moving.points, axis);
        const auto [otherLow, otherHigh] = interval(other.points, axis);
        const float speed = glm::dot(motion, axis);
        const float before = otherLow - high, behind = low - otherHigh;  // gaps; negative while they overlap
        const float gap = std::max(before, behind);
        // Bodies that merely touch count as apart, so sliding along or moving away ends in no
        // touch.
        if (gap > -kSlack) {
            const float closing = before > behind ? speed : -speed;
            if (closing <= 0) return false;
            isInside = false;
            // Intervals 0 to 1 and 3 to 4 with a speed of 4: the gap is 2, so they meet at share
            // 0.5, and the normal is -axis.
            const float share = std::max(gap, 0.f) / closing;
            // Equal shares count too, or a touch at share 0 would leave the normal at zero.
            if (share >= enter) enter = share, normal = before > behind ? -axis : axis;
        } else if (-gap < shallowest) {
            shallowest = -gap, wayOut = before > behind ? -axis : axis;
        }
        if (speed != 0) leave = std::min(leave, (speed > 0 ? otherHigh - low : high - otherLow) / std::abs(speed));
        return enter <= leave;
    };
    for (const auto& normals : {moving.normals, other.normals})
        for (const Vec3& axis : normals)
            if (!overlap(axis)) return {};
    for (const Vec3& edge : moving.edges)
        for (const Vec3& otherEdge : other.edges)
            if (!overlap(glm::cross(edge, otherEdge))) return {};
    return Contact{enter, isInside ? wayOut : normal, isInside};
}

}  // namespace engine
