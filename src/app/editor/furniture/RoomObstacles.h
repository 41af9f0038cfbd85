#pragma once

#include "app/editor/furniture/ItemPlacement.h"
#include "app/editor/scene/AbstractRoomController.h"
#include "document/furnishing/FreePlace.h"

namespace app {

class WallSideController;

// What an item must keep clear of in a room, as boxes in the world.
class RoomObstacles {
public:
    enum Kinds {
        Openings = 1,  // with the space before doors and windows
        Holes = 2,     // without it
        OnFloor = 4,   // without rugs
        Rugs = 8,
        OnWalls = 16,  // without sockets
        OnCeiling = 32,
        Walls = 64,    // also those that stand free
        Leaves = 128,  // where the leaves of doors swing
        Curtains = 256,
        AboveHobs = 512,  // where a cooker hood belongs
        Slopes = 1024,    // of what is on the ceiling only what makes that slope
        Sockets = 2048,
        Panels = 4096,   // tiles and other finishes, before and on which all else belongs
        Doorways = 8192  // where one steps through a door whose leaf swings to its other side, or that has none
    };
    static FreePlace::Areas In(const AbstractRoomController& room, int kinds, const Furniture* except = nullptr);
    // Where the leaves of a door swing before that face of its wall.
    static FreePlace::Areas LeavesOf(const Opening& door, const WallSideController& face);
    // The space that an item takes up there.
    static FurnitureArea AreaAt(const Furniture& furniture, const ItemPlacement& place);
    // Of a parasol the base and the cloth: below that people sit at a table.
    static FreePlace::Areas PartsOf(const Furniture& furniture, const FurnitureArea& whole);
    // Flat enough to lie under other things.
    static bool IsRug(const Furniture& furniture);
    // Furniture that stands on the floor covers it.
    static bool IsSocket(const Furniture& furniture);
    // Another finish on a piece of a wall, floor or ceiling.
    static bool IsPanel(const Furniture& furniture);
};

}  // namespace app
