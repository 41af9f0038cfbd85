#pragma once

#include "app/editor/scene/BasePlainController.h"

namespace app {

// Where an item is, or would be: on which surface, at which point of it, how far before it (metres) and how it is
// turned about its normal (degrees).
struct ItemPlacement {
    WeakRef<BasePlainController> plain;
    Point point;
    float offset = 0, rotation = 0;

    bool IsOnFloor() const { return plain && plain->Normal().y < 0; }
    bool IsOnCeiling() const { return plain && plain->Normal().y > 0; }
    bool IsOnWall() const { return plain && plain->Normal().y == 0; }
    // Which way the item's front looks, about the world's vertical.
    float Heading() const {
        if (!IsOnWall()) return IsOnCeiling() ? -rotation : rotation;
        return ToDegrees(std::atan2(-plain->Normal().x, -plain->Normal().z));
    }
    ItemPlacement MovedBy(Vec3 way) const {
        return {plain, plain->ProjectTo2D(plain->ProjectTo3D(point) + way), offset, rotation};
    }
};

// 0 to 180 degrees, however the two are counted.
inline float AngleApart(float a, float b) { return std::abs(std::remainder(a - b, 360.f)); }

}  // namespace app
