#pragma once

#include "app/editor/scene/AbstractRoomController.h"
#include "app/editor/session/Screenshot.h"

namespace app {

// Takes a picture of a level or a room from above or below, in one style.
struct PlanPicture {
    enum class Style { Layout, Color, RealEstate, Architectural, Ceiling, Perspective };
    // `bounds`: what it shows of the plan, without the style's border.
    static Ref<Texture> Take(const AbstractRoomController& subject, const Rect& bounds, Style style);
};

}  // namespace app
