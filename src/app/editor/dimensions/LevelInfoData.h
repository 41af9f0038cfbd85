#pragma once

#include <string_view>
#include <vector>

namespace app {

class LevelController;

// The sums of a level or a building at the moment they are made: metres, square metres, cubic metres.
//
// Areas of walls, doors and windows are summed room by room, so what lies in a wall between two rooms counts for both;
// only the number of doors counts each once.
struct ILevelInfoData {
    // Of the rooms alone; with the ground under the walls between them; with that under all walls.
    float floorAreaWithoutWalls = 0, floorAreaWithInteriorWalls = 0, floorAreaWithWalls = 0;
    float livingArea = 0;  // without garages
    int roomCount = 0;     // without halls, bathrooms, garages and counted kitchens
    int bedroomCount = 0, bathroomCount = 0;
    int kitchenCount = 0;  // only in Russian, where a kitchen is no room; else 0
    int diningCount = 0, garageCount = 0, otherCount = 0;
    int doorCount = 0, windowCount = 0;
    float wallsArea = 0, wallWithoutOpeningArea = 0, doorArea = 0, windowArea = 0;
    float perimeter = 0;  // along the outer faces of the outer walls
    float volume = 0;     // without what is outdoors
};

struct LevelInfoData : ILevelInfoData {
    explicit LevelInfoData(const LevelController& level);
    static int CountRoomType(const LevelController& level, std::string_view type);
};

// The sums of a whole building. Its perimeter is that of the first level above the ground.
struct BuildingInfoData : ILevelInfoData {
    explicit BuildingInfoData(const std::vector<LevelController*>& levels);
};

}  // namespace app
