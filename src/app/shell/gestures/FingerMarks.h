#pragma once

#include <vector>

#include "engine/scene/SceneObject.h"

namespace app {

using namespace engine;

// Dots on the screen where the fingers are that the mouse stands for, while there are several.
class FingerMarks {
public:
    void Show(const std::vector<Vec2>& pixels);

private:
    std::vector<WeakRef<SceneObject>> dots_;
};

}  // namespace app
