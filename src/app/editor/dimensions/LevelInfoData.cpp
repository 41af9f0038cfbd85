/*
 * Adds up the figures of one level from its rooms and walls, and those of a building from its
 * levels. A level is gone through twice: its rooms give surfaces, openings, volume and garage
 * area, then its walls give the perimeter and the ground that they cover. The counts by room type
 * come last, since the remaining rooms are worked out from them. A building adds the results of
 * its levels, except for the perimeter.
 */
#include "app/editor/dimensions/LevelInfoData.h"

#include <algorithm>
#include <set>

#include "app/editor/dimensions/RoomInfoData.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/walls/WallController.h"
#include "document/core/I18n.h"
#include "document/core/VectorUtils.h"

namespace app {

namespace {

// Of the ground that it covers.
float AreaUnder(const WallController& wall) {
    std::vector<Vec2> outline;
    for (const FootprintPoint point : wall.Footprint().Outline()) outline.emplace_back(point);
    return VectorUtils::GetPolygonArea(outline);
}

}  // namespace

LevelInfoData::LevelInfoData(const LevelController& level) {
    // All three start from the same area, and the walls are added below. With 50 square metres of
    // rooms, inner walls on 3 and outer walls on 8 they end as 50, 53 and 61.
    floorAreaWithoutWalls = floorAreaWithInteriorWalls = floorAreaWithWalls = level.GetArea();
    const auto rooms = level.Rooms().All<AbstractRoomController>();
    std::set<const WallController*> walls;
    float garageArea = 0;
    for (const AbstractRoomController* room : rooms) {
        const RoomInfoData info(*room);
        doorArea += info.doorArea, windowArea += info.windowArea, windowCount += info.windowCount;
        wallsArea += info.wallsArea, wallWithoutOpeningArea += info.wallWithoutOpeningArea;
        if (room->Info().type != RoomTypes::Outdoor) volume += info.volume;
        if (room->Info().type == RoomTypes::Garage) garageArea += info.floorArea;
        // A wall between two rooms turns up in both; insert() succeeds only the first time.
        for (const WallController* wall : RoomInfoData::GetRoomWalls(*room))
            if (walls.insert(wall).second) doorCount += wall->Front()->DoorCount();
    }
    livingArea = floorAreaWithoutWalls - garageArea;
    for (const WallController* wall : level.Walls().All<WallController>()) {
        if (wall->IsExteriorWall()) perimeter += wall->GetLength(IChangeLengthController::SecondaryLength);
        if (wall->IsSeparateWall()) continue;  // it stands on a room's floor, or outside
        floorAreaWithWalls += AreaUnder(*wall);
        if (!wall->IsExteriorWall()) floorAreaWithInteriorWalls += AreaUnder(*wall);
    }

    bedroomCount = CountRoomType(level, RoomTypes::Bedroom);
    bathroomCount = CountRoomType(level, RoomTypes::Bathroom);
    diningCount = CountRoomType(level, RoomTypes::Dining);
    garageCount = CountRoomType(level, RoomTypes::Garage);
    kitchenCount = I18n::LanguageCodeUI() == "ru" ? CountRoomType(level, RoomTypes::Kitchen) : 0;
    // With 8 rooms, among them 2 bedrooms and one each of bathroom, garage, dining room and hall,
    // and no kitchen counted, rest is 6, roomCount 5 and otherCount 3. The hall is in otherCount
    // but not in roomCount.
    const int rest = int(rooms.size()) - bathroomCount - garageCount - kitchenCount;
    roomCount = rest - CountRoomType(level, RoomTypes::Hall);
    otherCount = rest - bedroomCount - diningCount;
}

int LevelInfoData::CountRoomType(const LevelController& level, std::string_view type) {
    return int(std::ranges::count_if(level.Rooms().All<AbstractRoomController>(),
                                     [&](const AbstractRoomController* room) { return room->Info().type == type; }));
}

BuildingInfoData::BuildingInfoData(const std::vector<LevelController*>& levels) {
    using Data = ILevelInfoData;
    bool hasPerimeter = false;
    for (const LevelController* level : levels) {
        const LevelInfoData each(*level);
        // A sum that is added to ILevelInfoData has to be listed here or below too, or it stays 0
        // for buildings.
        for (const auto measure : {&Data::floorAreaWithWalls, &Data::floorAreaWithoutWalls,
                                   &Data::floorAreaWithInteriorWalls, &Data::livingArea, &Data::wallsArea,
                                   &Data::wallWithoutOpeningArea, &Data::doorArea, &Data::windowArea, &Data::volume})
            this->*measure += each.*measure;
        for (const auto count :
             {&Data::roomCount, &Data::bedroomCount, &Data::bathroomCount, &Data::kitchenCount, &Data::diningCount,
              &Data::garageCount, &Data::otherCount, &Data::doorCount, &Data::windowCount})
            this->*count += each.*count;
        // A lower level doesn't set the flag, because && stops before exchange(). With lower
        // levels alone the perimeter stays 0.
        if (!level->GetLevel().IsLowerLevel() && !std::exchange(hasPerimeter, true)) perimeter = each.perimeter;
    }
}

}  // namespace app
