#pragma once

#include <optional>

#include "engine/base/Maths.h"

// Points, lines and planes in space. A line is a point and a direction, a plane a normal and a point.
namespace document::Math3d {
using namespace engine;

Vec3 ProjectPointOnPlane(Vec3 planeNormal, Vec3 planePoint, Vec3 point);
// Then turned so that the normal points forward.
Vec2 ProjectPointOnPlane2D(Vec3 planeNormal, Vec3 planePoint, Vec3 point);
inline float SignedDistancePlanePoint(Vec3 planeNormal, Vec3 planePoint, Vec3 point) {
    return glm::dot(planeNormal, point - planePoint);
}

// The direction is a unit vector. None for a line along the plane.
std::optional<Vec3> LinePlaneIntersection(Vec3 linePoint, Vec3 direction, Vec3 planeNormal, Vec3 planePoint);
// The segment from `start` to `start + way`, with an endless line in the same plane.
std::optional<Vec3> SegmentLineIntersection(Vec3 start, Vec3 way, Vec3 linePoint, Vec3 direction);

}  // namespace document::Math3d
