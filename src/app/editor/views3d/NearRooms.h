#pragma once

#include <vector>

#include "app/editor/scene/LevelController.h"

namespace app {

// Answers as RoomSearch::GetRoomByPosition() does, for somebody who asks again and again from nearly the same place: it
// looks only at the rooms around there, however large the home is.
class NearRooms {
public:
    AbstractRoomController* At(Vec3 position, LevelController& level);

private:
    void Gather(Vec2 place, LevelController& level);

    std::vector<WeakRef<AbstractRoomController>> rooms_;  // the smallest first
    WeakRef<LevelController> level_;                      // none when they must be gathered anew
    Vec2 around_{0};
    Subscription changes_;
};

}  // namespace app
