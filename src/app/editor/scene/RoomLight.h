#pragma once

#include "app/editor/scene/AbstractRoomController.h"
#include "engine/scene/Daylight.h"

namespace app {

// The light that a room has even without a lamp, under the middle of its ceiling or under its one lamp, and what its
// smooth surfaces reflect. Only the room that is viewed has them on.
class RoomLight {
public:
    explicit RoomLight(AbstractRoomController& room);
    ~RoomLight();

    // Where the room's outline and its lamps say.
    void Place();
    void SetOn(bool on);

    // What lights every home, from inside and from above.
    static Daylight OfHomes();
    // Something looks different: the viewed room is reflected anew, as soon as all models are there.
    static void UpdateReflections();

private:
    AbstractRoomController& room_;
    Ref<SceneObject> light_, probe_;
};

}  // namespace app
