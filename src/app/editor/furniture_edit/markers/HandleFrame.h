#pragma once

#include <array>

#include "engine/base/Maths.h"

namespace app {

using namespace engine;

class BasePlainController;
class DraggableFurnitureController;

// The rectangle of an item's box on which its handles sit, as one sees it on a surface. A direction names a point of
// it: (0, 0) is its middle, (1, 1) a corner. x runs along the item's width; y to its front on a floor or ceiling, and
// upwards where the rectangle stands upright. World metres.
struct HandleFrame {
    Vec3 center;
    Vec3 normal;               // away from who looks at it
    std::array<Vec3, 2> axes;  // where x and y grow
    std::array<int, 2> sizes;  // which of the item's sizes they change: 0 width, 1 height, 2 depth
    Vec2 size;
    // The box is so much higher than the rectangle: a tap stands on the cabinet.
    float heightRatio = 1;

    // At the item's foot on a floor, on its front on a wall. A cube has it on the side away from the surface.
    static HandleFrame On(const DraggableFurnitureController& item, const BasePlainController& plain);
    // The same, but what belongs against a wall shows its height also while it stands free in 3D.
    static HandleFrame ForSize(const DraggableFurnitureController& item, const BasePlainController& plain);
    // Of its box, from its origin, in its own frame.
    static Vec3 BoxCenterOf(const DraggableFurnitureController& item);

    // From the middle to that point.
    Vec3 Way(Vec2 direction) const { return (axes[0] * direction.x * size.x + axes[1] * direction.y * size.y) / 2.f; }
    Vec3 At(Vec2 direction) const { return center + Way(direction); }
    // The side that looks just that way; (0, 0) when none does.
    Vec2 SideTowards(Vec3 way) const;
};

}  // namespace app
