#pragma once

#include <vector>

#include "app/editor/scene/AbstractRoomController.h"

namespace app {

class WallSideController;

// An upright rectangle on which an item that hangs on a wall can be dragged: a face, or several that lie in one plane and
// continue each other. Points in the world.
struct WallDragSurface {
    std::vector<Vec3> outline;  // from the right end's foot clockwise as seen from the room
    Vec3 normal{0};             // into the wall
    WallSideController* face = nullptr;  // the item's own when it hangs here, else the first
    struct Part {
        std::vector<Vec3> outline;
        WallSideController* face;
    };
    std::vector<Part> parts;  // one a face, from right to left; none for a single one

    // The face under a point of the surface.
    WallSideController* FaceAt(Vec3 point) const;
};

// Where an item may go while it is dragged.
struct WallDragSurfaces {
    // The one that it hangs on first, then those of the room that are long enough for it. Doors and windows never span two
    // faces.
    std::vector<WallDragSurface> surfaces;
    // It also stands on the floor: it keeps touching the face's foot.
    bool staysOnFloor = false;

    static WallDragSurfaces For(WallSideController& face, const Furniture& item, const AbstractRoomController& room);
};

}  // namespace app
