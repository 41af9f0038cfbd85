#pragma once

#include <optional>

#include "engine/base/Event.h"
#include "engine/base/Maths.h"
#include "engine/scene/Component.h"

namespace app {

using namespace engine;

// Tells when a touch or a click begins beside its object's rectangle: in the frame after.
class TouchOutsideObjectDetector final : public Component {
public:
    Event<> onTouchOutside;

    // Where the first finger came down in this frame, or the mouse's button; in pixels.
    static std::optional<Vec2> GetTouch();

    void Step() override;
};

}  // namespace app
