#include "app/editor/scene/BuildingController.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/scene/RoomController.h"
#include "app/editor/scene/StandIns.h"

namespace app {

// Which class shows what. What nobody shows yet is simply not there.
void RegisterControllers() {
    Controllers::Use<LevelController>(Shown::Level);
    Controllers::Use<RoomController>(Shown::Room);
    Controllers::Use<FloorController>(Shown::Floor);
    Controllers::Use<CeilingController>(Shown::Ceiling);
    Controllers::Use<SimpleWallController>(Shown::Wall);
    Controllers::Use<SimpleWallSideController>(Shown::WallSide);
    for (const Shown item : {Shown::Opening, Shown::FloorFurniture, Shown::CeilingFurniture, Shown::WallFurniture})
        Controllers::Use<SimpleFurnitureController>(item);
}

}  // namespace app
