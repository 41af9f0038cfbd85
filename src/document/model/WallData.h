#pragma once

#include "document/core/Point.h"

namespace document {

// The geometry of one wall, or of one face of it, in the plan and in space. Built once, for calculations.
struct WallData {
    WallData(Vec2 start2, Vec2 end2, float height, float thickness, float altitude);

    Vec2 start2, end2;
    float height, thickness;
    Vec2 vector2;       // from end to start
    Vec3 start3, end3;  // at the altitude
    Vec3 vector3, normal3;
    Vec3 center3;      // half way up
    float angle;       // degrees, from +x to the normal
    float innerAngle;  // degrees, from +x to the way from start to end

    float Length() const { return glm::distance(start2, end2); }
    static float GetInnerAngle(Vec2 end2, Vec2 start2);
    // X along the wall from its middle, towards the start; Y is the point's height.
    Point ProjectTo2D(Vec3 point) const;
};

}  // namespace document
