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
    if (!room || room->IsDisposed()) {
        ErrorHelper::LogError("room is null or IsDisposed in RoomCostData");
        return;
    }
    floorArea = room->GetArea();
    floorPrice = floorArea * FloorItemsPrice;
    wallsArea = room->WallWithOpeningArea();
    wallsPrice = wallsArea * WallItemsPrice;
    double sum = 0, localSum = 0;
    for (const Ref<Furniture>& placed : ProjectHelper::FindAllFurniture(room))
        if (const FurnitureVariationInfo* variation = placed->Info(); variation && !placed.As<Opening>())
            sum += variation->Price(), localSum += std::round(double(variation->LocalPrice()));
    furnituresPrice = float(sum), furnituresLocalPrice = float(localSum);
}

std::string RoomCostData::StoreyName(const AbstractRoomController* room) {
    const auto* level = dynamic_cast<const LevelController*>(room);
    const Ref<Project> project = EditorHelper::OpenProject();
    return level && project && project->building->Levels().Count() > 1 ? level->Title() : "";
}

}  // namespace app
