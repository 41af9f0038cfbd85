#pragma once

#include <string>

#include "engine/base/Routine.h"

namespace app {

using namespace engine;

// Fetches the models and pictures that a document names and that aren't on this device, and shows how far it is. A slow
// server doesn't keep the person from the project: a picture that comes later appears then, a model at the next
// opening. `permanent`: kept with the person's own projects.
Routine FetchMissingParts(std::string document, bool permanent);

}  // namespace app
