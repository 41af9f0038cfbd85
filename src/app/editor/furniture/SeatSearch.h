#pragma once

#include <optional>

#include "app/editor/furniture/ItemPlacement.h"

namespace app {

class AbstractRoomController;
class DraggableFurnitureController;

// Finds the place at a table for a chair that belongs to one.
class SeatSearch {
public:
    // Free and in sight, at the nearest table that has one, facing that. None when there is none.
    static std::optional<ItemPlacement> Find(const Furniture& chair, const AbstractRoomController& room);
    // For a chair's copy: a free one at the same table. None when the original stands at none.
    static std::optional<ItemPlacement> FindBeside(const DraggableFurnitureController& original, const Furniture& copy,
                                                   const AbstractRoomController& room);
    // Which way a chair faces that a finger puts to a table there. None when it belongs to none.
    static std::optional<float> HeadingAt(const DraggableFurnitureController& chair, const ItemPlacement& place);
};

}  // namespace app
