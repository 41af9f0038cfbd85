#pragma once

#include <string>
#include <vector>

#include "document/catalog/FurnitureInfo.h"
#include "document/model/Project.h"

namespace app {

using namespace document;

// What the backend is told of a room; while it stays the same, so do the room's tips.
struct RoomTemplateInfo {
    float area = 0;  // square metres
    std::string shapeIndex, type;

    friend bool operator==(const RoomTemplateInfo& a, const RoomTemplateInfo& b) {
        return std::abs(a.area - b.area) < .001f && a.shapeIndex == b.shapeIndex && a.type == b.type;
    }
};

// An item of somebody's room, at the place that it would have in ours.
struct FurnitureTemplateInfo {
    Ref<FurnitureInfo> furniture;
    Ref<AbstractPlain> plain;  // our floor, ceiling or face of a wall
    Point position;            // in its frame
    float rotation = 0;        // degrees
    float offset = 0;          // above our floor, or below the ceiling
};

// Lays somebody's room over ours: turned so that the doors are on the same side, and stretched to our size.
class RoomTemplateParser {
public:
    // The template is the first room of the project's first level. Items that the catalog lacks are left out.
    static std::vector<FurnitureTemplateInfo> Parse(const Project& project, const Level& level, const Room& room);
};

}  // namespace app
