#pragma once

#include "app/editor/scene/AbstractController.h"

namespace app {

// Turns an item by hand. Near the direction of one of the room's walls it stays there until the hand has clearly turned on. The
// plan hears of it at the end.
class RotateAction {
public:
    explicit RotateAction(AbstractController& controller) : controller_(&controller) {}

    void Add(float degrees);
    void End();

    // The direction of a wall of the viewed room, when that is less than 3 degrees away. Degrees.
    static std::optional<float> SnapToWalls(float degrees);

private:
    WeakRef<AbstractController> controller_;
    float waiting_ = 0;  // turned by the hand, not yet by the item
};

}  // namespace app
