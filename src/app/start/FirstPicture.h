#pragma once

#include <string>

#include "engine/base/Routine.h"

namespace app {

using namespace engine;

// Where nobody can see the window: opens a furnished home, saves what the window shows as a PNG file, and quits.
Routine TakeFirstPicture(std::string file, bool* isTaken);

}  // namespace app
