#pragma once

#include <functional>

#include "engine/base/Routine.h"

namespace document {

using namespace engine;

// The host of routines that belong to the application as a whole. They end with the Application.
Object& RoutineHost();

// Runs `action` once, later: after that many seconds, else in the next frame. With `afterEndFrame`, after the end of
// the next frame instead of in it.
void RunAsync(std::function<void()> action, float seconds = 0, bool afterEndFrame = false);

}  // namespace document
