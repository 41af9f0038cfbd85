#pragma once

#include <string>

#include "engine/scene/SceneObject.h"

namespace app {

using namespace engine;

// A small word of praise or news that slides in from the side and out again, such as points that were earned.
class PopupController final : public Component {
public:
    // Seconds. With a show time of 0 or less it stays until it is disposed. None when its template is missing.
    static Ref<PopupController> Create(const std::string& message, const std::string& icon,
                                       float animationDuration = 0.35f, float showTime = 1);
    void Dispose() { Owner().Destroy(); }
};

}  // namespace app
