#pragma once

#include "document/model/Wall.h"

namespace app {

using namespace document;

// Two frames have their origin in the middle of a wall, half a turn apart. Each has its type, so that they can't be
// mixed up.
//
// The frame of the wall's scene object: x runs from the middle towards the wall's start. Everything that hangs on the
// wall uses it: its faces (WallSide::Start and End), openings, plinths. The front face lies at y = -thickness / 2.
struct WallPoint {
    float x = 0, y = 0;

    WallPoint() = default;
    WallPoint(float x, float y) : x(x), y(y) {}
    explicit WallPoint(Vec2 value) : x(value.x), y(value.y) {}
    explicit operator Vec2() const { return {x, y}; }
    friend bool operator==(WallPoint, WallPoint) = default;
    Vec3 At(float height) const { return {x, height, y}; }
};

// The frame of the wall's footprint, the outline with its joined corners: x runs towards the wall's end. The front face
// lies at y = +thickness / 2.
struct FootprintPoint {
    float x = 0, y = 0;

    FootprintPoint() = default;
    FootprintPoint(float x, float y) : x(x), y(y) {}
    explicit FootprintPoint(Vec2 value) : x(value.x), y(value.y) {}
    explicit operator Vec2() const { return {x, y}; }
    friend bool operator==(FootprintPoint, FootprintPoint) = default;
};

inline WallPoint ToWall(FootprintPoint point) { return {-point.x, -point.y}; }
inline FootprintPoint ToFootprint(WallPoint point) { return {-point.x, -point.y}; }

// Where a wall stands in the plan, for going from one frame to another.
class WallFrame {
public:
    explicit WallFrame(const Wall& wall) : center_(wall.Center()), toEnd_(wall.Vector()) {}

    Vec2 ToPlan(FootprintPoint point) const { return center_ + toEnd_ * point.x + Vec2(-toEnd_.y, toEnd_.x) * point.y; }
    Vec2 ToPlan(WallPoint point) const { return ToPlan(app::ToFootprint(point)); }
    FootprintPoint ToFootprint(Vec2 plan) const {
        const Vec2 way = plan - center_;
        return {glm::dot(way, toEnd_), toEnd_.x * way.y - toEnd_.y * way.x};
    }
    WallPoint ToWall(Vec2 plan) const { return app::ToWall(ToFootprint(plan)); }

private:
    Vec2 center_, toEnd_;
};

}  // namespace app
