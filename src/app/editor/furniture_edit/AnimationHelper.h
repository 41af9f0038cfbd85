#pragma once

#include "document/core/Point.h"
#include "engine/base/Routine.h"
#include "engine/scene/SceneObject.h"

namespace app {

using namespace engine;

class AbstractController;
class DraggableFurnitureController;

// How items come and go. These move only what is seen, and end at once when that is gone.
struct AnimationHelper {
    static constexpr float AnimationTime = .5f;                 // seconds
    static constexpr float AddScale = .5f, RemoveScale = .05f;  // of its own size

    // A new item grows to its size. Doors and windows fill their holes throughout.
    static Routine ShowAdded(Ref<AbstractController> controller);
    // For one that is about to be removed: a copy shrinks away in its place, or flies apart.
    static Routine ShowRemoved(Ref<AbstractController> controller, bool explodes);
    static Routine AnimateScaleFunc(Ref<SceneObject> object, bool isAdd);
    // From that point of its surface to its own. A touch cuts it short: it may be meant for the item.
    static Routine SlideFrom(Ref<DraggableFurnitureController> item, document::Point start);
    // Its solid parts fly apart, fall to that height and shrink away. One that has none shrinks.
    static Routine Explode(Ref<SceneObject> object, float floor);
};

}  // namespace app
