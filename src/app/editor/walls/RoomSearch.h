#pragma once

#include "app/editor/scene/AbstractRoomController.h"

namespace app {

class WallSideController;

// Where something in the scene belongs.
class RoomSearch {
public:
    // The room whose floor lies there; the level outside all rooms.
    static AbstractRoomController* GetRoomByPosition(Vec3 position, LevelController& level);
    // The room, or the level, of an item, a surface or a wall. Of the two rooms that a wall parts, the viewed one, else
    // the one before its front.
    static AbstractRoomController* GetRoomByController(IDomainController* controller);
    // Before the face there is no room, or a garden, terrace or balcony.
    static bool IsOutdoors(const WallSideController& face);
};

}  // namespace app
