#pragma once

#include <string>

#include "engine/scene/SceneObject.h"

namespace app {

using namespace engine;

// A small word of praise or news that slides in from the side and out again, such as points that were earned.
class PopupController {
public:
    static void Show(const std::string& message, const std::string& icon, float animationDuration = 0.35f,
                     float showTime = 1);
};

}  // namespace app
