#pragma once

#include <functional>

#include "engine/base/Event.h"
#include "engine/scene/SceneObject.h"

namespace app {

using namespace engine;

// The joystick of a 3D view, in the bottom toolbar for as long as this lives: at the right, where the buttons make room
// for it, or in the middle of an upright phone.
class ViewJoystick {
public:
    // `icon`: its name among the joystick's icons. `click`: the stick was tapped.
    ViewJoystick(const char* icon, std::function<void()> click);
    ~ViewJoystick();
    ViewJoystick(const ViewJoystick&) = delete;

    // Right and up, each from -1 to 1.
    static Vec2 Movement();

private:
    void Place();

    Ref<SceneObject> object_;
    Subscription screen_, mode_;
};

}  // namespace app
