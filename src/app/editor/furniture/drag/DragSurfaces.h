#pragma once

#include <vector>

#include "app/editor/furniture/drag/Grip.h"
#include "app/editor/scene/AbstractRoomController.h"
#include "app/editor/walls/WallDragSurfaces.h"
#include "document/furnishing/FitInside.h"

namespace app {

// Where a dragged item may go: the floor or the ceiling of a room, or the faces of its walls, one of which is the
// active surface. It keeps the item within that.
class DragSurfaces {
public:
    DragSurfaces(const DraggableFurnitureController& item, const AbstractRoomController& room);

    const PlaneShape& Active() const { return surfaces_[active_]; }
    // Goes to the wall that the finger means, and takes `place` along. It stays while in doubt. True when it is
    // another.
    bool Choose(const DraggableFurnitureController& item, const Grip& grip, ItemPlacement& place, Vec2 pixels);

    // The nearest place at which all of the item is on the active surface; of several faces in a line, on the one
    // there. On the floor of a whole level, within the room that it is over, if it fits, or outside of all walls.
    ItemPlacement Bounded(const DraggableFurnitureController& item, const ItemPlacement& wanted) const;

    // False when furniture, turned as it is, reaches into the walls wherever in its room it stands, or through the
    // ceiling.
    static bool HasRoomFor(const DraggableFurnitureController& item);
    // From the floor through the ceiling of its room, or the other way.
    static bool ReachesThrough(const DraggableFurnitureController& item, const ItemPlacement& place);

private:
    size_t NearestInPlan(const DraggableFurnitureController& item, Vec3 finger, float depth) const;
    size_t PointedAt(const Ray& ray, Vec3 held) const;

    using Walls = std::vector<FitInside::Polygon>;
    std::vector<WallDragSurfaces::Surface> surfaces_;
    Walls wallsWithin_;  // that stand in the room
    size_t active_ = 0;
    bool staysOnFloor_ = false, isWholeLevel_ = false;
};

}  // namespace app
