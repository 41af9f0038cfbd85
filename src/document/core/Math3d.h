#pragma once

#include <array>
#include <optional>
#include <utility>

#include "engine/base/Maths.h"

namespace engine {
class SceneObject;
}

// Points, lines and planes in space. A line is a point and a direction, a plane a normal and a point.
namespace document::Math3d {
using namespace engine;

Vec3 ProjectPointOnPlane(Vec3 planeNormal, Vec3 planePoint, Vec3 point);
// Then turned so that the normal points forward.
Vec2 ProjectPointOnPlane2D(Vec3 planeNormal, Vec3 planePoint, Vec3 point);
// The direction is a unit vector.
inline Vec3 ProjectPointOnLine(Vec3 linePoint, Vec3 direction, Vec3 point) {
    return linePoint + direction * glm::dot(point - linePoint, direction);
}
// The normal is a unit vector.
inline Vec3 ProjectVectorOnPlane(Vec3 planeNormal, Vec3 vector) {
    return vector - planeNormal * glm::dot(vector, planeNormal);
}
inline float SignedDistancePlanePoint(Vec3 planeNormal, Vec3 planePoint, Vec3 point) {
    return glm::dot(planeNormal, point - planePoint);
}

// The direction is a unit vector. None for a line along the plane.
std::optional<Vec3> LinePlaneIntersection(Vec3 linePoint, Vec3 direction, Vec3 planeNormal, Vec3 planePoint);
// The segment from `start` to `start + way`, with an endless line in the same plane.
std::optional<Vec3> SegmentLineIntersection(Vec3 start, Vec3 way, Vec3 linePoint, Vec3 direction);
// On each line the point nearest to the other. None for parallel lines.
std::optional<std::pair<Vec3, Vec3>> ClosestPointsOnTwoLines(Vec3 point1, Vec3 direction1, Vec3 point2,
                                                             Vec3 direction2);

struct Line {
    Vec3 point{0}, direction{0};
};
struct Plane {
    Vec3 normal{0}, point{0};
};
// None for planes that are nearly parallel.
std::optional<Line> PlanePlaneIntersection(Vec3 normal1, Vec3 point1, Vec3 normal2, Vec3 point2);
// Through the corners of a triangle, of which `point` is the middle. None when they lie in a line.
std::optional<Plane> PlaneFrom3Points(Vec3 a, Vec3 b, Vec3 c);

// The corners of a box around `position`, turned about it. Those at the bottom first; each ring begins at the lowest x
// and z and goes on in x.
std::array<Vec3, 8> GetVertices(Vec3 size, Vec3 position = Vec3(0), Vec3 eulerAngles = Vec3(0));

// Longer by `size`; negative shortens.
Vec3 AddVectorLength(Vec3 vector, float size);
inline Vec3 SetVectorLength(Vec3 vector, float size) { return Normalized(vector) * size; }

// Turns the object so that its own `customForward` and `customUp` point along the given directions.
void LookRotationExtended(SceneObject& object, Vec3 alignWithVector, Vec3 alignWithNormal, Vec3 customForward,
                          Vec3 customUp);
// Then moves it so that its own point `trianglePosition` comes to lie at `alignWithPosition`.
void PreciseAlign(SceneObject& object, Vec3 alignWithVector, Vec3 alignWithNormal, Vec3 alignWithPosition,
                  Vec3 triangleForward, Vec3 triangleNormal, Vec3 trianglePosition);

}  // namespace document::Math3d
