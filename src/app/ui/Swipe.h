#pragma once

#include <functional>

#include "engine/scene/SceneObject.h"

namespace app {

using namespace engine;

// Calls `action` after a quick stroke of a finger or the mouse that began on the element, with its direction: up is
// (0, 1), left (-1, 0).
void OnSwipe(SceneObject& element, std::function<void(Vec2 direction)> action);

}  // namespace app
