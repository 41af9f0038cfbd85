/*
 * Computes projections, intersections and box corners from points and directions, and turns and
 * moves scene objects to fit given axes. The geometric functions keep no state, and those that may
 * find no answer return an empty optional, so callers must check it. PreciseAlign builds on
 * LookRotationExtended, as the turn has to be done before the shift can be measured.
 */
#include "document/core/Math3d.h"

#include "engine/scene/SceneObject.h"

namespace document::Math3d {

// Needs a unit normal: the signed distance grows with the normal's length, while the step back is
// along the normalized one.
Vec3 ProjectPointOnPlane(Vec3 planeNormal, Vec3 planePoint, Vec3 point) {
    return point - Normalized(planeNormal) * SignedDistancePlanePoint(planeNormal, planePoint, point);
}

Vec2 ProjectPointOnPlane2D(Vec3 planeNormal, Vec3 planePoint, Vec3 point) {
    return Vec2(TurnBetween(planeNormal, kForward) * ProjectPointOnPlane(planeNormal, planePoint, point));
}

std::optional<Vec3> LinePlaneIntersection(Vec3 linePoint, Vec3 direction, Vec3 planeNormal, Vec3 planePoint) {
    const float slope = glm::dot(direction, planeNormal);
    // Written as a negation so that NaN is turned away too.
    if (!(std::abs(slope) > 0)) return {};
    return linePoint + Normalized(direction) * (glm::dot(planePoint - linePoint, planeNormal) / slope);
}

std::optional<Vec3> SegmentLineIntersection(Vec3 start, Vec3 way, Vec3 linePoint, Vec3 direction) {
    const Vec3 between = linePoint - start, normal = glm::cross(way, direction);
    if (!(std::abs(glm::dot(between, normal)) < 0.00001f)) return {};
    // How far along the segment the crossing lies. From the origin with way (2,0,0), against a
    // line through (1,-1,0) along (0,1,0), this is 2 / 4 = 0.5, hence the point (1,0,0). Parallel
    // lines give 0 / 0, and NaN fails the next test.
    const float share = glm::dot(glm::cross(between, direction), normal) / glm::dot(normal, normal);
    if (!(share >= 0 && share <= 1)) return {};  // also for parallel lines
    return start + way * share;
}

std::optional<std::pair<Vec3, Vec3>> ClosestPointsOnTwoLines(Vec3 point1, Vec3 direction1, Vec3 point2,
                                                             Vec3 direction2) {
    const float a = glm::dot(direction1, direction1), b = glm::dot(direction1, direction2),
                e = glm::dot(direction2, direction2);
    // The squared length of the cross product of both directions, thus zero when they are
    // parallel. The directions needn't be unit vectors.
    const float d = a * e - b * b;
    if (d == 0) return {};
    const Vec3 between = point1 - point2;
    const float c = glm::dot(direction1, between), f = glm::dot(direction2, between);
    return std::pair(point1 + direction1 * ((b * f - c * e) / d), point2 + direction2 * ((a * f - c * b) / d));
}

std::optional<Line> PlanePlaneIntersection(Vec3 normal1, Vec3 point1, Vec3 normal2, Vec3 point2) {
    // toLine lies in the second plane at right angles to the common line, so walking along it from
    // point2 reaches the first plane. For unit normals the slope is the squared sine of the angle
    // between them, and 0.006 is about 4.4 degrees.
    const Vec3 direction = glm::cross(normal1, normal2), toLine = glm::cross(normal2, direction);
    const float slope = glm::dot(normal1, toLine);
    if (std::abs(slope) <= 0.006f) return {};
    return Line{point2 + toLine * (glm::dot(normal1, point1 - point2) / slope), direction};
}

std::optional<Plane> PlaneFrom3Points(Vec3 a, Vec3 b, Vec3 c) {
    // The test below counts on Normalized giving zero for the zero cross product of points in a
    // line.
    const Vec3 normal = Normalized(glm::cross(b - a, c - a));
    return normal == Vec3(0) ? std::nullopt : std::optional(Plane{normal, (a + b + c) / 3.f});
}

std::array<Vec3, 8> GetVertices(Vec3 size, Vec3 position, Vec3 eulerAngles) {
    const Quat turn = FromEuler(eulerAngles);
    std::array<Vec3, 8> corners;
    for (int i = 0; i < 8; ++i) {
        const bool isRight = i % 4 == 1 || i % 4 == 2, isForward = i % 4 > 1, isTop = i > 3;
        corners[size_t(i)] = position + turn * (size * Vec3(isRight - .5f, isTop - .5f, isForward - .5f));
    }
    return corners;
}

Vec3 AddVectorLength(Vec3 vector, float size) { return Normalized(vector) * (glm::length(vector) + size); }

void LookRotationExtended(SceneObject& object, Vec3 alignWithVector, Vec3 alignWithNormal, Vec3 customForward,
                          Vec3 customUp) {
    // Read from the right: the inverse takes the custom axes to the standard ones, then the other
    // rotation takes those to the wanted directions.
    object.SetRotation(LookRotation(alignWithVector, alignWithNormal) *
                       glm::inverse(LookRotation(customForward, customUp)));
}

void PreciseAlign(SceneObject& object, Vec3 alignWithVector, Vec3 alignWithNormal, Vec3 alignWithPosition,
                  Vec3 triangleForward, Vec3 triangleNormal, Vec3 trianglePosition) {
    LookRotationExtended(object, alignWithVector, alignWithNormal, triangleForward, triangleNormal);
    // ToWorld must already see the new rotation, otherwise the shift would be wrong.
    object.SetPosition(object.Position() + alignWithPosition - object.ToWorld(trianglePosition));
}

}  // namespace document::Math3d
