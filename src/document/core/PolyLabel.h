#pragma once

#include <vector>

#include "engine/base/Maths.h"

namespace document {
using namespace engine;

// Where a room's name fits best: the point inside the outline that is farthest from its edges, to a given precision.
class PolyLabel {
public:
    static Vec2 GetPolyLabel(const std::vector<Vec2>& polygon, float precision);
    // To the outline: positive inside, negative outside.
    static float PointToPolygonDist(Vec2 point, const std::vector<Vec2>& polygon);
};

}  // namespace document
