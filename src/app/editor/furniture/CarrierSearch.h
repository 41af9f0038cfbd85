#pragma once

#include <optional>

#include "app/editor/furniture/ItemPlacement.h"

namespace app {

class AbstractRoomController;
class DraggableFurnitureController;

// Finds the furniture for a new thing that belongs on some: a nightstand for a lamp, a sofa for a cushion.
class CarrierSearch {
public:
    // A free place in sight on what suits it best. None when there is none, or when it stands on the floor by nature.
    static std::optional<ItemPlacement> Find(const DraggableFurnitureController& item,
                                             const AbstractRoomController& room);
};

}  // namespace app
