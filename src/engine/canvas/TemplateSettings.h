#pragma once

#include "engine/canvas/Templates.h"

namespace engine {

// Makes the elements of this folder known to templates. Called by Templates itself.
void RegisterCanvasParts();

}  // namespace engine
