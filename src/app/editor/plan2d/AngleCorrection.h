#pragma once

#include "document/core/TextureUtils.h"

namespace app {

// Finds how a photographed plan has to be turned for its walls to run straight. A small black-and-white copy of the
// picture's left part is turned by trial; a straight wall makes many rows begin in the same column.
struct AngleCorrection {
    // Degrees, clockwise as the picture is seen, in steps of a half; 0 for a picture without lines. `picture` has three
    // channels.
    static float GetAngle(const document::ImageMatrix& picture);
};

}  // namespace app
