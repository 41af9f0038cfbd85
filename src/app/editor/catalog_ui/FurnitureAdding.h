#pragma once

#include "document/catalog/FurnitureVariationInfo.h"
#include "document/model/Furniture.h"
#include "engine/base/Event.h"

namespace app {

using namespace document;

class AbstractRoomController;

// The way of an item from the catalog into the plan. All of it, with the drag that follows, is one step of the history.
class FurnitureAdding {
public:
    // Taken from a list, it comes under that pixel and goes on with the finger; by a button, it gets a free place.
    static void EmulateFurnitureAdd(Vec2 pixels, const Ref<FurnitureVariationInfo>& variation, bool byAddClick);
    // Into the plan, the counts and the recent items. None when it has no place there. Curtains come to the windows of
    // what is viewed, unless a room is given.
    static Ref<Furniture> AddFurniture(const Ref<FurnitureVariationInfo>& variation,
                                       AbstractRoomController* room = nullptr);
    // Not yet in any plan.
    static Ref<Furniture> CreateFurniture(const Ref<FurnitureVariationInfo>& variation);

    // An item with a price was taken; it is counted before it has its place.
    static inline auto& PricedItemAdded = *new Event<const FurnitureVariationInfo&>();

    // Once at start-up: from now on the person is told when an item finds no free place or its model can't be loaded.
    static void TellOfTrouble();
};

}  // namespace app
