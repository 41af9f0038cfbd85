/*
 * Ties each kind of thing that can be shown to the editor class that shows it, so that code which
 * knows just the kind can get a controller without including that class. It has to run before the
 * first of these is to be shown.
 */
#include "app/editor/furniture/CeilingFurnitureController.h"
#include "app/editor/furniture/FurnitureController.h"
#include "app/editor/furniture/OpeningFurnitureController.h"
#include "app/editor/furniture/WallFurnitureController.h"
#include "app/editor/plan2d/BlueprintController.h"
#include "app/editor/plan2d/Wall2DController.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/scene/RoomController.h"
#include "app/editor/walls/WallController.h"
#include "app/editor/walls/WallPlinthController.h"
#include "app/editor/walls/WallSideController.h"

namespace app {

// Which class shows what. What nobody shows yet is simply not there.
void RegisterControllers() {
    Controllers::Use<LevelController>(Shown::Level);
    Controllers::Use<RoomController>(Shown::Room);
    Controllers::Use<FloorController>(Shown::Floor);
    Controllers::Use<CeilingController>(Shown::Ceiling);
    // A wall has two kinds, so that the class for the plan stands beside the other instead of
    // taking its place.
    Controllers::Use<WallController>(Shown::Wall);
    Controllers::Use<Wall2DController>(Shown::WallInPlan);
    Controllers::Use<WallSideController>(Shown::WallSide);
    Controllers::Use<WallPlinthController>(Shown::Plinth);
    // Furniture is divided by what carries it: openings, floor, ceiling and walls each have a
    // class of their own.
    Controllers::Use<OpeningFurnitureController>(Shown::Opening);
    Controllers::Use<FurnitureController>(Shown::FloorFurniture);
    Controllers::Use<CeilingFurnitureController>(Shown::CeilingFurniture);
    Controllers::Use<WallFurnitureController>(Shown::WallFurniture);
    Controllers::Use<BlueprintController>(Shown::Blueprint);
}

}  // namespace app
