#pragma once

#include "app/editor/scene/LevelController.h"
#include "app/editor/session/Screenshot.h"

namespace app {

// Takes a picture of a level or a room from above or below, in one style.
struct PlanPicture {
    enum class Style { Layout, Color, AsSeen, RealEstate, Architectural, Ceiling, Perspective };
    // `bounds`: what it shows of the plan, without the style's border.
    static Ref<Texture> Take(const AbstractRoomController& subject, const Rect& bounds, Style style);
    // All of a level as it is printed on an A3 sheet, which lies as suits it. `atScreenSize`: no larger than the
    // screen.
    static Ref<Texture> TakeSheet(const LevelController& level, Style style, bool atScreenSize = false);
};

}  // namespace app
