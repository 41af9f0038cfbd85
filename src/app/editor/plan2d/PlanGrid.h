#pragma once

#include "engine/scene/Camera.h"

namespace app {

using namespace engine;

// The grid behind the plan, as far as one sees. Its cells are a metre, or a yard for those who measure in feet; from
// far away they are larger.
class PlanGrid {
public:
    PlanGrid() = default;
    PlanGrid(const PlanGrid&) = delete;
    ~PlanGrid() { Hide(); }

    // Lines run through `corner`, and the grid lies behind it as the camera sees it. Call it whenever the camera has
    // moved.
    void Show(const Camera& camera, Vec3 corner);
    void Hide();

private:
    void Draw(float cell, int lines);

    Ref<SceneObject> object_;
    float cell_ = 0;
    int lines_ = 0;  // to each side of the middle
};

}  // namespace app
