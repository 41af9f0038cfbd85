#pragma once

#include "app/editor/PlanOfRooms.h"

namespace app {

// The first room of a plan with one room, and a smaller one that stands free in its middle: walls from (1,1) to (3,3).
inline Ref<Project> PlanOfARoomWithinARoom() {
    const auto project = PlanOfRooms();
    Level& level = *project->building->Levels()[0];
    const Vec2 corners[] = {{1, 1}, {1, 3}, {3, 3}, {3, 1}};
    for (int i = 0; i < 4; i++) {
        const auto wall = Make<Wall>(1.f, 3.f, .2f);
        wall->SetStartEnd(corners[i], corners[(i + 1) % 4]);
        level.Walls().Add(wall);
    }
    const auto inner = Make<Room>();
    inner->Floor()->SetShape(std::vector<Vec2>(corners, corners + 4));
    level.Rooms().Add(inner);
    return project;
}

}  // namespace app
