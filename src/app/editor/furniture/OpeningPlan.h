#pragma once

#include <array>

#include "app/editor/furniture/PlanSymbol.h"

namespace app {

class OpeningFurnitureController;

// A door or window as the plan shows it, lying on its wall: a bar across the wall, each half in the finish of the floor
// beside it, and a symbol. Of the two openings in the faces of a wall, the one on the side to which the door opens
// draws them.
class OpeningPlan {
public:
    void Update(const OpeningFurnitureController& opening);
    // The floors beside it look different now.
    void UpdateFinish(const OpeningFurnitureController& opening);
    // What is touched and outlined; named "topDragger". None for the opening that doesn't draw.
    SceneObject* Bar() const { return bar_.Get(); }
    // How many of them swing on hinges.
    static int LeavesOf(const document::Furniture& opening);
    // An arch, or a gap in a wall that is no hatch.
    static bool IsPassage(const document::Furniture& opening);

private:
    Ref<SceneObject> bar_;
    std::array<Ref<SceneObject>, 2> halves_;
    PlanSymbol symbol_;
};

}  // namespace app
