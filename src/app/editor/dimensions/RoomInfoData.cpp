/*
 * Measures a room once, in the constructor, into plain numbers that don't follow later changes.
 * GetRoomSides picks the faces, and GetRoomWalls reduces them to distinct visible walls. Openings
 * are therefore summed per wall, while the perimeters are summed per face and include the faces of
 * hidden walls.
 */
#include "app/editor/dimensions/RoomInfoData.h"

#include <algorithm>

#include "app/editor/scene/AbstractRoomController.h"
#include "app/editor/walls/WallController.h"
#include "document/core/Distance.h"

namespace app {

// Members are initialized in the order of their declaration, so floorArea must stay declared
// before volume, which is computed from it: 12 square metres under 2.5 metres give 30.
RoomInfoData::RoomInfoData(const AbstractRoomController& room)
    : title(room.Info().Title()),
      floorArea(room.GetArea()),
      wallsArea(room.WallWithOpeningArea()),
      wallWithoutOpeningArea(room.WallWithoutOpeningArea()),
      volume(floorArea * room.GetRoom().Height()) {
    for (const WallController* wall : GetRoomWalls(room)) {
        windowCount += wall->Front()->WindowCount();
        doorArea += wall->Front()->DoorArea();
        windowArea += wall->Front()->WindowArea();
    }
    for (const WallSideController* side : GetRoomSides(room)) {
        perimeter += GetWallLength(*side);
        if (side->ParentWall()->IsFullHeight()) ceilingPerimeter += GetWallLength(*side);
    }
    const document::Size size = room.Size();
    dimension = Distance::Times(
        {Distance(size.Width).ToStringMeters({.full = true}), Distance(size.Height).ToStringMeters({.full = true})});
}

std::vector<WallSideController*> RoomInfoData::GetRoomSides(const AbstractRoomController& room) {
    std::vector<WallSideController*> sides;
    const auto all = room.WallSides();
    const size_t along = room.ContourWallSides().size();
    for (size_t i = 0; i < all.size(); i++) {
        // Walls within it may stand around a smaller room, into which their other faces look.
        auto* face = AbstractController::For<WallSideController>(all[i].Get());
        // With four outline sides, faces 0 to 3 are taken whatever their parent room is; from 4 on
        // a face must have this room as its parent.
        if (face && (i < along || face->ParentRoom() == &room)) sides.push_back(face);
    }
    return sides;
}

std::vector<WallController*> RoomInfoData::GetRoomWalls(const AbstractRoomController& room) {
    std::vector<WallController*> walls;
    // A wall with two faces in the room comes up twice here and is kept the first time.
    for (const WallSideController* side : GetRoomSides(room))
        if (!side->ParentWall()->GetWall().IsHidden() && std::ranges::find(walls, side->ParentWall()) == walls.end())
            walls.push_back(side->ParentWall());
    return walls;
}

float RoomInfoData::GetWallLength(const WallSideController& side) {
    return side.GetLength(side.IsFront() || side.IsBack() ? IChangeLengthController::Length
                                                          : IChangeLengthController::Depth);
}

}  // namespace app
