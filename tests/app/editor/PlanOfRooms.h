#pragma once

#include "document/model/ModelServices.h"
#include "document/model/ModelSettings.h"
#include "document/model/Project.h"

namespace app {

using namespace document;

// One for each closed loop of its walls.
inline void AddRooms(Level& level) {
    for (const RoomShape& loop : Level::GetRoomShapes(level.Walls().FindAll([](const Wall&) { return true; }))) {
        const auto room = Make<Room>(3.f);
        room->Floor()->SetShape(loop.shape);
        room->Ceiling()->SetShape(room->Floor()->Shape());
        level.Rooms().Add(room);
    }
}

// A project with one storey of square rooms side by side, `side` metres from wall to wall, all as the plan's tools
// would leave it.
inline Ref<Project> PlanOfRooms(int columns = 1, int rows = 1, float side = 4) {
    const auto level = Make<Level>(3.f);
    level->Rooms().Clear();
    const auto add = [&](Vec2 start, Vec2 end) {
        const auto wall = Make<Wall>(1.f, 3.f, .2f);
        if (const auto known = ModelServices::Instance().createFurniture(ModelSettings::DefaultWallId))
            wall->SetInfo(known->Info<SerializableObjectBase>());
        wall->SetStartEnd(start * side, end * side);
        level->Walls().Add(wall);
    };
    for (int x = 0; x <= columns; x++)
        for (int y = 0; y <= rows; y++) {
            if (x < columns) add({x, y}, {x + 1, y});
            if (y < rows) add({x, y}, {x, y + 1});
        }
    AddRooms(*level);
    const auto project = Make<Project>(Make<Building>());
    project->building->Levels().Add(level);
    return project;
}

}  // namespace app
