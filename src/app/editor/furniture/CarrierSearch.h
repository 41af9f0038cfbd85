#pragma once

#include <optional>

#include "app/editor/furniture/ItemPlacement.h"
#include "document/catalog/FurnitureInfo.h"

namespace app {

class AbstractRoomController;
class BasePlainController;
class DraggableFurnitureController;

// Finds the furniture for a new thing that belongs on some: a nightstand for a lamp, a sofa for a cushion.
class CarrierSearch {
public:
    // A free place in sight on what suits it best. None when there is none, or when it stands on the floor by nature.
    // If there is an `only`, on nothing else.
    static std::optional<ItemPlacement> Find(const DraggableFurnitureController& item,
                                             const AbstractRoomController& room,
                                             const DraggableFurnitureController* only = nullptr);
    // It doesn't stand on the floor by nature.
    static bool BelongsOnFurniture(const FurnitureInfo& kind);
    // What suits it and stands at that point of the floor, if there is any.
    static const DraggableFurnitureController* At(const FurnitureInfo& kind, const BasePlainController& floor,
                                                  Point point);
};

}  // namespace app
