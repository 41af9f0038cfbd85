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
    // The same with one run in a call, for who lets frames pass in between. `taken` is empty at first; the answer is
    // true once it holds what Take() gives.
    bool TakeNext(std::vector<Ref<Texture>>& taken, bool hideFurniture) const;

private:
    Ref<Texture> TakeRun(size_t index, bool hideFurniture) const;

    const AbstractRoomController& room_;
    std::vector<std::vector<WallSideController*>> runs_;  // from left to right, as one turns around in the room
};

}  // namespace app
