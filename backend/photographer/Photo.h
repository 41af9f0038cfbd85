#pragma once

#include "app/editor/scene/AbstractRoomController.h"

namespace backend {

using namespace engine;

// Takes the time that the editor hasn't: the room's even light is only a part of a photo's. The lamps are
// switched on, and the sun comes through the windows, with all its shadows, in a picture of its own.
class Photo {
public:
    // Of what the main camera sees in or around `room`.
    explicit Photo(const app::AbstractRoomController& room);

    Ref<Texture> Take(int width, int height) const;
    // All around, longitude across and latitude up; the camera's heading is in the middle.
    Ref<Texture> TakePanorama(int width, int height) const;

private:
    float reach_ = 5;             // metres to the far end of the home: shadows are the finer, the less they must cover
    std::optional<Vec3> inward_;  // through the room's windows, level; none without any
    std::vector<Ref<SceneObject>> views_;  // the pictures behind windows, which shine by themselves
};

}  // namespace backend
