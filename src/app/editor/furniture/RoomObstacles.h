#pragma once

#include "app/editor/scene/AbstractRoomController.h"
#include "document/furnishing/FreePlace.h"

namespace app {

class WallSideController;

// What a new item must keep clear of in a room, as boxes in the world.
class RoomObstacles {
public:
    enum Kinds { Openings = 1, OnFloor = 2, OnWalls = 4, All = 7 };
    // With the space before doors and windows; without rugs.
    static FreePlace::Areas In(const AbstractRoomController& room, int kinds);
    // Its walls, floor and ceiling.
    static FreePlace::Areas Around(const AbstractRoomController& room);
    // Two slabs across the face, where it ends.
    static FreePlace::Areas EndsOf(const WallSideController& face);
    // Of an item at that point of a face.
    static FurnitureArea OnWall(const Furniture& furniture, const WallSideController& face, Point point);
};

}  // namespace app
