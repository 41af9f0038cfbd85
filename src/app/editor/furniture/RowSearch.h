#pragma once

#include <optional>

#include "app/editor/furniture/ItemPlacement.h"

namespace app {

class AbstractRoomController;
class DraggableFurnitureController;

// Finds the place of a new kitchen cabinet when it has come beside no other.
class RowSearch {
public:
    // At the end of a row, else where one begins: in a corner of the wall with the longest free piece, away from doors,
    // so that the next ones have room. None for anything that isn't a cabinet on a wall, or is in a row already and in
    // the way of no door and no other cabinet.
    static std::optional<ItemPlacement> Find(const DraggableFurnitureController& cabinet,
                                             const AbstractRoomController& room);
    // Beside, below or above another cabinet.
    static bool IsInRow(const Furniture& cabinet, const ItemPlacement& place, const AbstractRoomController& room);
    // A corner cabinet stands or hangs there before no door, no window and no hood's place.
    static bool IsClearInCorner(const Furniture& cabinet, const ItemPlacement& corner,
                                const AbstractRoomController& room);
    // For a corner cabinet, the row that begins in that corner moves along. False, and all stays, if it can't.
    static bool MakeWayInCorner(const DraggableFurnitureController& cabinet, const ItemPlacement& corner,
                                const AbstractRoomController& room);
};

}  // namespace app
