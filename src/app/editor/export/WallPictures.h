#pragma once

#include <vector>

#include "engine/scene/Texture.h"

namespace app {

using namespace engine;

class AbstractRoomController;
class WallSideController;

// The walls around a room, each seen from the front.
class WallPictures {
public:
    explicit WallPictures(const AbstractRoomController& room);

    // One for each straight run of walls, and the strip of them all.
    int Count() const { return runs_.empty() ? 0 : int(runs_.size()) + 1; }
    // The strip first. Empty where nothing can be drawn.
    std::vector<Ref<Texture>> Take(bool hideFurniture) const;

private:
    const AbstractRoomController& room_;
    std::vector<std::vector<WallSideController*>> runs_;  // from left to right, as one turns around in the room
};

}  // namespace app
