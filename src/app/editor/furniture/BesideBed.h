#pragma once

#include "document/furnishing/FurnitureArea.h"

namespace app {

using namespace document;

class DraggableFurnitureController;

// Nightstands stay beside a bed that becomes wider or narrower.
class BesideBed {
public:
    // Within the caller's transaction; `was` is what the bed took up before. False when something is in it now that
    // wasn't in that. Nothing happens for anything else than a bed.
    static bool Follow(const DraggableFurnitureController& bed, FurnitureArea was);
};

}  // namespace app
