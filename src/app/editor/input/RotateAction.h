#pragma once

#include <optional>

#include "app/editor/scene/AbstractController.h"

namespace app {

// Turns the selected item by hand. Near the direction of one of the room's walls it stays there until the hand has clearly turned
// on. The plan hears of it at the end.
class RotateAction {
public:
    // None when nothing is selected, or something that can't be turned freely.
    static std::optional<RotateAction> OfSelection();

    void Add(float degrees);
    void End();

    // The nearest multiple of one of these directions, when it is less than 3 degrees away.
    static std::optional<float> Snap(float degrees, const std::vector<float>& directions);

private:
    WeakRef<AbstractController> controller_;
    float waiting_ = 0;  // turned by the hand, not yet by the item
};

}  // namespace app
