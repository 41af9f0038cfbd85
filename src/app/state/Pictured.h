#pragma once

#include "app/state/EditorHelper.h"

namespace app {

// What a picture of the plan shows. While one is taken, EditorHelper answers with this in place of what is on the
// screen, no mode is on and nothing looks selected: so everything is drawn for the picture by the rules of the plan.
struct Pictured {
    EditorHelper::View view = EditorHelper::View::Plan;  // RealEstatePlan: in black and white
    EditorHelper::Plane plane = EditorHelper::Plane::Floor;
    Ref<Room> room;      // a level counts as one
    Ref<WallSide> side;  // of a wall that is seen from the front
    bool isDesignProject = false;

    // Set by PictureStage, for the length of one call.
    static inline const Pictured* now = nullptr;
};

}  // namespace app
