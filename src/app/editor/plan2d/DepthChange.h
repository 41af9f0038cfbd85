#pragma once

#include "app/editor/plan2d/PlanSpan.h"
#include "app/editor/plan2d/WallSiblings.h"

namespace app {

// Gives a wall another thickness, and leaves what was typed for rooms and walls as it is. Each one is good for one try.
class DepthChange {
public:
    // Its face that looks into the viewed room stays.
    DepthChange(const Ref<Wall>& wall, float depth, const Ref<Room>& viewed);
    // One step of the history or a part of the open one; after a false nothing has changed.
    bool Try();

private:
    bool TryAll();
    // Nothing straight may become crooked by it.
    bool TryWay(const std::function<bool()>& way, bool mayAddWalls) const;
    // With the steps that carry the wall on. Its inner face stays, or its middle line.
    bool Thicken(bool keepsFace) const;

    Ref<Wall> wall_;
    LevelController& level_;
    float depth_, before_;
    bool isOuter_, isViewed_;       // around the viewed room
    float outwards_;                // goes the middle line when the inner face stays
    std::vector<WallTip> corners_;  // of the wall and its pieces between the rooms behind it
    bool isWhole_;                  // all these get the thickness
    std::vector<PlanSpan> typed_;
    std::vector<Ref<Wall>> straight_;
};

}  // namespace app
