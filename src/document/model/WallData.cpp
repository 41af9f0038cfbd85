/*
 * Derives the directions, angles and middle of a wall from its two ends in the plan, and maps
 * points of space onto its face.
 */
#include "document/model/WallData.h"

#include "document/core/Math3d.h"
#include "document/core/VectorUtils.h"

namespace document {

namespace {

Vec3 At(Vec2 point, float height) { return {point.x, height, point.y}; }

}  // namespace

// Fields are filled in the order of their declaration: normal3 needs vector3, which needs start3
// and end3, and angle needs normal3.
WallData::WallData(Vec2 start2, Vec2 end2, float height, float thickness, float altitude)
    : start2(start2),
      end2(end2),
      height(height),
      thickness(thickness),
      vector2(Normalized(start2 - end2)),
      start3(At(start2, altitude)),
      end3(At(end2, altitude)),
      vector3(Normalized(start3 - end3)),
      normal3(Normalized(glm::cross(vector3, kUp))),
      center3(At((start2 + end2) * .5f, altitude + height / 2)),
      angle(VectorUtils::GetAngle(kRight, normal3)),
      innerAngle(GetInnerAngle(end2, start2)) {}

float WallData::GetInnerAngle(Vec2 end2, Vec2 start2) { return VectorUtils::GetAngle(kRight, At(end2 - start2, 0)); }

Point WallData::ProjectTo2D(Vec3 point) const {
    const Vec3 onWall = Math3d::ProjectPointOnPlane(normal3, start3, point);
    // vector3 is level, so height has no part in X. With start (4, 0) and end (0, 0), the point
    // (3, 1, 0.5) gives X 1 and Y 1.
    return {glm::dot(onWall - center3, vector3), onWall.y};
}

}  // namespace document
