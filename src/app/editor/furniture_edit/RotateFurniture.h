#pragma once

#include <vector>

#include "app/editor/furniture/FurnitureCommand.h"

namespace app {

class DraggableFurnitureController;

// Turns an item on to its next angle. The plan has that at once, and the item is seen turning after it. A tap while it
// still turns takes it further in the same undo step.
struct RotateAnimation {
    static void Rotate(DraggableFurnitureController& item);
    // Somebody turned an item this way.
    static inline auto& Rotated = *new Event<>();

    // The next direction of a wall that is more than 5 degrees ahead, else the next right angle; where that is more
    // than 50 degrees away, the next eighth of a turn. Degrees, above `from`.
    static float GetTargetAngle(float from, const std::vector<float>& walls, bool onlyRightAngles);
};

class RotateFurniture final : public FurnitureCommand {
public:
    // Of the selected item or wall, if it can be turned.
    static DraggableFurnitureController* GetFurnitureController();

    void Click() override;

private:
    void OnSelectionChanged() override;
};

}  // namespace app
