#pragma once

#include "document/model/Project.h"
#include "document/model/RoomTypes.h"

namespace app {

using namespace document;

// A new project with one furnished-enough room: walls in the finish of its type, a lamp, windows in the first wall and
// a door in the third. Nothing is shown yet; ProjectController opens it.
class NewRoom {
public:
    // `shape`: the corners along the middle of the walls, clockwise; metres.
    static Ref<Project> WithShape(const RoomTypeInfo& type, const std::vector<Vec2>& shape, float height);
    // Also with something that stands in a corner.
    static Ref<Project> Rectangle(const RoomTypeInfo& type, Vec2 size, float height);
};

}  // namespace app
