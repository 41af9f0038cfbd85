#pragma once

#include "app/editor/furniture/ItemPlacement.h"
#include "app/editor/scene/PlaneShape.h"

namespace app {

class DraggableFurnitureController;

// The point of an item that a finger holds. It belongs to the item, so it stays under the finger however the item is
// turned and whatever surface carries it.
class Grip {
public:
    // Of a new item: its middle; in 3D the middle of its foot, so that it stands where the finger points.
    explicit Grip(const DraggableFurnitureController& item);
    // `point`: in the world. When it isn't on the item (a handle was touched, or the space beside a small one), the
    // item keeps its distance from the finger.
    Grip(const DraggableFurnitureController& item, Vec2 pixels, Vec3 point);

    // In the world, were the item there.
    Vec3 PointAt(const DraggableFurnitureController& item, const ItemPlacement& place) const;
    // The item comes to another kind of surface, or begins on one.
    void Settle(const DraggableFurnitureController& item, const ItemPlacement& place);
    // It crosses to the other face of its wall.
    void Mirror() { inItem_.x = -inItem_.x; }
    // The item's front is another one by so many degrees.
    void KeepTurned(float degrees) { inItem_ = TurnAbout(kUp, degrees) * inItem_; }

    // The point of `place`'s surface at which the item is under the finger. Beyond the horizon it is far outside.
    Point Follow(const DraggableFurnitureController& item, const ItemPlacement& place, const PlaneShape& surface,
                 Vec2 pixels) const;
    // In 3D, the line on which the item's origin lies while it is under the finger.
    Ray OriginRay(const DraggableFurnitureController& item, const ItemPlacement& place, Vec2 pixels) const;

private:
    Vec3 inItem_{0};
    // Held at eye level, the point could be anywhere along the line of sight. Then the one below it on the floor, or
    // above it on the ceiling, follows the finger, this far away on the screen.
    std::optional<Vec2> toSurface_;
};

}  // namespace app
