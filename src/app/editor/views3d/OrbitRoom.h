#pragma once

#include "document/core/Point.h"
#include "engine/base/Maths.h"

namespace app {

using namespace document;

// A room as a camera sees that circles it: turned so that its longest way through the middle lies along x, and enclosed
// by an ellipsoid on which the camera moves. Metres and degrees.
class OrbitRoom {
public:
    OrbitRoom() = default;
    OrbitRoom(std::vector<Vec2> shape, float height);

    Size GetSize() const { return size_; }
    float Height() const { return height_; }
    float Area() const { return area_; }
    // Of the turned outline's box, in the plan.
    Vec2 Center() const { return center_; }
    Vec2 CenterOfMass() const { return centerOfMass_; }
    // From the middle to the ellipsoid, seen from a camera that looks in that direction.
    float Radius(float horizontalAngle, float verticalAngle) const;

private:
    Size size_{1, 1};
    Vec2 center_{0}, centerOfMass_{0};
    float height_ = 1, area_ = 1, angle_ = 0;
};

}  // namespace app
