#pragma once

#include <optional>

#include "app/editor/furniture/ItemPlacement.h"

namespace app {

class AbstractRoomController;

// Finds the place at a table for a new chair that belongs to one.
class SeatSearch {
public:
    // Free and in sight, at the nearest table that has one, facing that. None when there is none.
    static std::optional<ItemPlacement> Find(const Furniture& chair, const AbstractRoomController& room);
};

}  // namespace app
