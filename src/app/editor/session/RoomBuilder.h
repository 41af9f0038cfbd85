#pragma once

#include "document/model/Blueprint.h"
#include "document/model/Project.h"
#include "document/model/RoomTypes.h"
#include "engine/base/Routine.h"

namespace app {

using namespace document;

// What a person chose for a new room. Of the first three, the first that is set counts.
struct RoomOrder {
    Ref<Project> furnitureProject;  // somebody's design, taken as it is
    std::string shapeProjectPath;   // a packaged project
    std::vector<Vec2> shape;        // the corners along the middle of the walls, clockwise; metres

    std::string roomType = RoomBuilderStorage::DefaultRoomTypeFilter();
    float areaFrom = 0, areaTo = 0;  // square metres; 0: no bound
    std::vector<RoomStyles> styles;
    Ref<Blueprint> picture;    // to lie under a plan without rooms, and to be scaled first
    bool isFurnished = false;  // the packaged project keeps its size, finishes and view
};

// Turns those choices into a project to start from: a room of round sizes, in the finishes of its kind.
class RoomBuilder {
public:
    // Builds it under the wait indicator, and opens it in the editor.
    static void BuildRoom(RoomOrder order, bool visitRoomMode = false);
    // None when the packaged project can't be read.
    static Ref<Project> Build(const RoomOrder& order);

private:
    static Routine LoadFurnitureLayout(RoomOrder order, bool visitRoomMode);
};

}  // namespace app
