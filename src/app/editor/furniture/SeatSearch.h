#pragma once

#include <optional>

#include "app/editor/furniture/ItemPlacement.h"

namespace document {
class FurnitureInfo;
}

namespace app {

class AbstractRoomController;
class DraggableFurnitureController;

// Finds the place at a table for a chair that belongs to one.
class SeatSearch {
public:
    // It has a front, and stands at a table or with its back to a wall.
    static bool IsSeat(const FurnitureInfo& kind);
    // Free and in sight, at the nearest table that has one, facing that. None when there is none.
    static std::optional<ItemPlacement> Find(const Furniture& chair, const AbstractRoomController& room);
    // For a chair's copy: a free one at the same table, else at the next. None when the original stands at none.
    static std::optional<ItemPlacement> FindBeside(const DraggableFurnitureController& original, const Furniture& copy,
                                                   const AbstractRoomController& room);
    // Which way a chair faces that a finger puts there, to any table or desk at which it can stand. None without one.
    static std::optional<float> HeadingAt(const DraggableFurnitureController& chair, const ItemPlacement& place);
};

}  // namespace app
