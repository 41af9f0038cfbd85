#pragma once

#include <vector>

#include "app/editor/scene/AbstractRoomController.h"
#include "app/editor/scene/PlaneShape.h"
#include "app/editor/walls/WallMeshes.h"

namespace app {

class WallSideController;

// Where an item that hangs on a wall may go while it is dragged.
struct WallDragSurfaces {
    struct Surface : PlaneShape {
        std::vector<Vec3> bounds;  // of the item. A finger that holds what is wider may point a little beyond them.
    };
    // Upright rectangles in the world: the one that it hangs on first, then those of the room that are long enough for
    // it. Faces in one plane that continue each other make one surface, of which each is a part; doors and windows
    // never span two.
    std::vector<Surface> surfaces;
    // It also stands on the floor: it keeps touching the face's foot.
    bool staysOnFloor = false;

    static WallDragSurfaces For(WallSideController& face, const Furniture& item, const AbstractRoomController& room);
};

}  // namespace app
