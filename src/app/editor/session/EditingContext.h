#pragma once

#include "app/editor/scene/LevelController.h"

namespace app {

class WallSideController;

// Where an edit goes: the level, room and wall face of what is selected, else those that are viewed. Each answer is for
// the operation at hand, and none without an open project. RoomSearch finds the room of anything else.
class EditingContext {
public:
    static LevelController* EditingLevel();
    // The viewed room, unless something on another level is selected. A level counts as a room.
    static AbstractRoomController* EditingRoom();
    // The selected face, or the one that carries the selected item; else the one that the view looks at.
    static WallSideController* EditingWallSide();
    // One of the faces of the editing room shows a plinth, or a moulding.
    static bool EditingRoomPlinths();
    static bool EditingRoomMoldings();

    // The floor, ceiling or face that the plan shows; none in 3D.
    static BasePlainController* CurrentPlain();
    // Of the room's faces the longest one, or rather the longest with nothing behind it that comes before that.
    static WallSideController* GetLongestWall(const AbstractRoomController& room);
    // Of the faces along the room's outline that aren't cut away, the one that the camera looks at most squarely.
    static WallSideController* GetWallInFrontCamera(const AbstractRoomController* room);
};

}  // namespace app
