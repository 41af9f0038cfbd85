#pragma once

#include <string>
#include <vector>

namespace app {

class AbstractRoomController;
class WallController;
class WallSideController;

// The measures of one room at the moment it is made: metres, square metres, cubic metres.
struct RoomInfoData {
    explicit RoomInfoData(const AbstractRoomController& room);

    std::string title;      // of its type
    std::string dimension;  // width x length, in the user's unit
    int windowCount = 0;
    float floorArea = 0, wallsArea = 0, wallWithoutOpeningArea = 0, doorArea = 0, windowArea = 0;
    float perimeter = 0;
    float ceilingPerimeter = 0;  // along the walls that reach the ceiling
    float volume = 0;

    // The faces that look into it, those along its outline first; and their walls, each once and without hidden
    // ones.
    static std::vector<WallSideController*> GetRoomSides(const AbstractRoomController& room);
    static std::vector<WallController*> GetRoomWalls(const AbstractRoomController& room);
    // Of the face at a wall's end: the wall's thickness.
    static float GetWallLength(const WallSideController& side);
};

}  // namespace app
