#pragma once

#include "app/editor/scene/AbstractRoomController.h"

namespace app {

// The light that a room has even without a lamp, under the middle of its ceiling or under its one lamp. Only the room that is
// viewed has it on.
class RoomLight {
public:
    explicit RoomLight(AbstractRoomController& room);
    ~RoomLight();

    // Where the room's outline and its lamps say.
    void Place();
    void SetOn(bool on) { light_->SetActive(on); }

private:
    AbstractRoomController& room_;
    Ref<SceneObject> light_;
};

}  // namespace app
