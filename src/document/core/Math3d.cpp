#include "document/core/Math3d.h"

namespace document::Math3d {

Vec3 ProjectPointOnPlane(Vec3 planeNormal, Vec3 planePoint, Vec3 point) {
    return point - Normalized(planeNormal) * SignedDistancePlanePoint(planeNormal, planePoint, point);
}

Vec2 ProjectPointOnPlane2D(Vec3 planeNormal, Vec3 planePoint, Vec3 point) {
    return Vec2(TurnBetween(planeNormal, kForward) * ProjectPointOnPlane(planeNormal, planePoint, point));
}

std::optional<Vec3> LinePlaneIntersection(Vec3 linePoint, Vec3 direction, Vec3 planeNormal, Vec3 planePoint) {
    const float slope = glm::dot(direction, planeNormal);
    if (!(std::abs(slope) > 0)) return {};
    return linePoint + Normalized(direction) * (glm::dot(planePoint - linePoint, planeNormal) / slope);
}

std::optional<Vec3> SegmentLineIntersection(Vec3 start, Vec3 way, Vec3 linePoint, Vec3 direction) {
    const Vec3 between = linePoint - start, normal = glm::cross(way, direction);
    if (!(std::abs(glm::dot(between, normal)) < 0.00001f)) return {};
    const float share = glm::dot(glm::cross(between, direction), normal) / glm::dot(normal, normal);
    if (!(share >= 0 && share <= 1)) return {};  // also for parallel lines
    return start + way * share;
}

}  // namespace document::Math3d
