#pragma once

#include <vector>

#include "engine/base/Maths.h"

namespace app {

using namespace engine;

// Lines over the next picture, for finding faults: around the box of an item, or the bounds of a model.
class GLHelper {
public:
    using Line = std::vector<Vec3>;

    // Between every two of the points. Dashes are 5 cm long.
    static std::vector<Line> GetAllLineSegments(const std::vector<Vec3>& points, bool isDashed = false);
    // Until the frame ends.
    static void DrawLines(const std::vector<Line>& lines);
};

}  // namespace app
