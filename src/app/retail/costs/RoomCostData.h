#pragma once

#include <string>

#include "document/model/Furniture.h"

namespace app {

using namespace document;

class AbstractRoomController;

// What it would cost to finish and furnish a room, or a whole level, as it is at this moment. US dollars, square
// metres.
struct RoomCostData {
    // For a square metre.
    static constexpr float FloorItemsPrice = 62.2f, WallItemsPrice = 39;

    // All is 0, and that is logged, without a room.
    explicit RoomCostData(const AbstractRoomController* room);

    float floorArea = 0, floorPrice = 0;
    float wallsArea = 0, wallsPrice = 0;  // openings included
    float furnituresPrice = 0;            // with curtains, plinths and mouldings; without doors, windows and arches
    float furnituresLocalPrice = 0;       // the same in the user's currency, each price rounded first

    float TotalPrice() const { return floorPrice + wallsPrice + furnituresPrice; }

    // What has the price of that item: for one in the user's own colours, which has none, the catalog's.
    static Ref<FurnitureVariationInfo> PricedAs(const Furniture& placed);
    // The name of a storey whose costs could be taken for those of the whole building; else empty.
    static std::string StoreyName(const AbstractRoomController* room);
};

}  // namespace app
