#pragma once

#include <vector>

#include "app/editor/furniture/FurnitureCommand.h"

namespace app {

class DraggableFurnitureController;

// Turns an item on to its next angle. A tap while it still turns goes on from there; the plan learns of it once, when
// the item has come to rest.
class RotateAnimation final : public Object {
public:
    // Somebody turned an item this way.
    static inline auto& Rotated = *new Event<>();

    // The next direction of a wall that is more than 5 degrees ahead, else the next right angle; where that is more
    // than 50 degrees away, the next eighth of a turn. Degrees, above `from`.
    static float GetTargetAngle(float from, const std::vector<float>& walls, bool onlyRightAngles);

    explicit RotateAnimation(DraggableFurnitureController& item);
    ~RotateAnimation() override;
    void Rotate();

private:
    static Routine StartRotate(Ref<RotateAnimation> animation);

    WeakRef<DraggableFurnitureController> item_;
    float start_ = 0, end_ = 0, current_ = 0;
    double startTime_ = 0;
    bool inProcess_ = false;
};

class RotateFurniture final : public FurnitureCommand {
public:
    // Of the selected item or wall, if it can be turned.
    static DraggableFurnitureController* GetFurnitureController();

    void Click() override;

private:
    void OnSelectionChanged() override;

    Ref<RotateAnimation> animation_;
};

}  // namespace app
