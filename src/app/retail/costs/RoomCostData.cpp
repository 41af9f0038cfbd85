/*
 * Adds up what a room's floor, walls and furniture cost, and decides which variation a placed
 * piece is priced as and when a storey's name is worth showing. The shopping list uses the last
 * two as well, so a change here changes its rows and title.
 */
#include "app/retail/costs/RoomCostData.h"

#include <cmath>

#include "app/editor/furniture/ProjectHelper.h"
#include "app/editor/scene/LevelController.h"
#include "app/state/EditorHelper.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/core/ErrorHelper.h"
#include "document/model/Opening.h"

namespace app {

RoomCostData::RoomCostData(const AbstractRoomController* room) {
    // Returns before any cost is set, so the caller gets an object with its initial values.
    if (!room || room->IsDisposed()) {
        ErrorHelper::LogError("room is null or IsDisposed in RoomCostData");
        return;
    }
    floorArea = room->GetArea();
    floorPrice = floorArea * FloorItemsPrice;
    wallsArea = room->WallWithOpeningArea();
    wallsPrice = wallsArea * WallItemsPrice;
    // Only local prices are rounded, each on its own: two at 10.4 add 20, not 21.
    double sum = 0, localSum = 0;
    for (const Ref<Furniture>& placed : ProjectHelper::FindAllFurniture(room))
        if (const auto variation = PricedAs(*placed); variation && !placed.As<Opening>())
            sum += variation->Price(), localSum += std::round(double(variation->LocalPrice()));
    furnituresPrice = float(sum), furnituresLocalPrice = float(localSum);
}

Ref<FurnitureVariationInfo> RoomCostData::PricedAs(const Furniture& placed) {
    FurnitureVariationInfo* own = placed.Info();
    // Nobody sells a picture or rug with one's own photo. What consists of modules is called after them once it was
    // stored.
    const bool isPainted = own && (own->id == FurnitureVariationInfo::CustomId || !own->moduleInfo->IsEmpty()) &&
                           own->Price() <= 0 && !own->item->IsMultiproductVariation();
    // A piece without a variation comes out as null here, so callers have to check.
    if (!isPainted) return own;
    const auto sold = own->item->GetVariations();
    // The first variation of the item stands in for the painted one; if there is none, the piece
    // keeps its own.
    return sold.empty() ? own : sold[0];
}

std::string RoomCostData::StoreyName(const AbstractRoomController* room) {
    const auto* level = dynamic_cast<const LevelController*>(room);
    const Ref<Project> project = EditorHelper::OpenProject();
    // Empty for a plain room, and for the only level of a building.
    return level && project && project->building->Levels().Count() > 1 ? level->Title() : "";
}

}  // namespace app
