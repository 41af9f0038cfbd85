#pragma once

#include <vector>

#include "document/model/Wall.h"

namespace app {

using namespace document;

class LevelController;
class RoomOutlines;

// Where a wall was before a change.
struct WallEnds {
    Ref<Wall> wall;
    Vec2 start, end;
};

// A wall that leaves its line, or comes back to it, leaves steps between the old places of its corners and the new
// ones. These may be new, or look into another room than before: then they carry on the finish and the skirting boards
// that are beside them there. A room that was there before keeps its own.
class StepFinishes {
public:
    // When the rooms have followed. `before`: all walls that have moved or gone.
    static void CarryOn(LevelController& level, const RoomOutlines& rooms, const std::vector<WallEnds>& before);
};

}  // namespace app
