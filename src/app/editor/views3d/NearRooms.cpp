/*
 * Finds the room at a position among a few gathered earlier. At() gathers again after a move of
 * more than kReach, on another level, or once a reshaping has cleared level_; outside all rooms it
 * returns the level.
 */
#include "app/editor/views3d/NearRooms.h"

#include <algorithm>

#include "app/editor/session/ProjectController.h"
#include "document/core/VectorUtils.h"

namespace app {

namespace {

constexpr float kReach = 3;  // metres

}  // namespace

AbstractRoomController* NearRooms::At(Vec3 position, LevelController& level) {
    const Vec2 place(position.x, position.z);
    if (level_.Get() != &level || glm::distance(place, around_) > kReach) Gather(place, level);
    for (const auto& room : rooms_)
        if (room && !room->IsDisposed() && VectorUtils::PolygonContainsPoint(room->GetRoom().Shape(), place))
            return room.Get();
    return &level;
}

void NearRooms::Gather(Vec2 place, LevelController& level) {
    level_ = &level, around_ = place;
    changes_ = ProjectController::Instance()->Reshaped.Subscribe([this] { level_ = nullptr; });
    rooms_.clear();
    for (auto* controller : level.Rooms().All<AbstractRoomController>()) {
        const Room& room = controller->GetRoom();
        // How far the place is outside the room's box on each axis, negative within. As At() moves
        // at most kReach before gathering anew, any room it can get into is in the list.
        const Vec2 away = glm::abs(place - Vec2(room.Center())) - Vec2(room.Size().Width, room.Size().Height) / 2.f;
        if (std::max(away.x, away.y) <= kReach) rooms_.emplace_back(controller);
    }
    std::ranges::sort(rooms_, {},
                      [](const auto& room) { return VectorUtils::GetPolygonArea(room->GetRoom().Shape()); });
}

}  // namespace app
