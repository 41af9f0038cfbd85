/*
 * Finds the room that something in the scene belongs to, and falls back on the level, which serves
 * as an AbstractRoomController too. The search by controller tries several ways in turn: the wall
 * around an opening in the floor plan, the plan's neighbours of a full-height wall, the chain of
 * parents, and last the position on the floor.
 */
#include "app/editor/walls/RoomSearch.h"

#include "app/editor/scene/BasePlainController.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/walls/WallController.h"
#include "app/editor/walls/WallSideController.h"
#include "app/state/EditorHelper.h"
#include "document/model/RoomTypes.h"

namespace app {

AbstractRoomController* RoomSearch::GetRoomByPosition(Vec3 position, LevelController& level) {
    const Ref<Room> room = level.Plan().RoomAt({position.x, position.z});
    auto* controller = AbstractController::For<AbstractRoomController>(room.Get());
    return controller ? controller : &level;
}

AbstractRoomController* RoomSearch::GetRoomByController(IDomainController* controller) {
    auto* part = dynamic_cast<AbstractController*>(controller);
    // Without a level there is no plan to ask, so the answer is the controller itself if it is a
    // room, else null.
    if (!part || part->IsDisposed() || !part->ParentLevel()) return dynamic_cast<AbstractRoomController*>(part);
    LevelController& level = *part->ParentLevel();
    // In the floor plan a door or window is a part of its wall.
    if (part->Domain().As<Opening>() && EditorHelper::IsFloor2D())
        if (auto* room = GetRoomByController(WallController::FindIn(part->Parent())); room && !room->IsLevel())
            return room;
    const auto* wall = dynamic_cast<BasePlainController*>(part) ? nullptr : WallController::FindIn(part);
    if (wall && wall->IsFullHeight() && wall->Front()) {
        Ref<Room> found;
        // The first neighbour stays unless a later one is the viewed room: of A and B it is A, or
        // B while B is viewed.
        for (const auto& each : level.Plan().Around(&wall->Front()->Side()))
            if (!found || each.room == EditorHelper::ViewedRoom()) found = each.room;
        if (auto* room = AbstractController::For<AbstractRoomController>(found.Get())) return room;
    }
    // Walls skip this climb; a low one goes straight on to the floor under its position.
    for (AbstractController* above = part; above && !wall; above = above->Parent()) {
        if (auto* room = dynamic_cast<AbstractRoomController*>(above)) return room;
        if (const auto* plain = dynamic_cast<BasePlainController*>(above)) return plain->ParentRoom();
    }
    return GetRoomByPosition(part->Owner().Position(), level);
}

bool RoomSearch::IsOutdoors(const WallSideController& face) {
    return face.IsExternalWallSide() || face.ParentRoom()->GetRoom().RoomType() == document::RoomTypes::Outdoor;
}

}  // namespace app
