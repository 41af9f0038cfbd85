#pragma once

#include <vector>

#include "engine/base/Maths.h"

namespace document {
using namespace engine;

// Cuts a polygon that doesn't cross itself into triangles: three indices into the points for each, all turning the same
// way, clockwise with x to the right and y up. A polygon that does cross itself gives fewer.
std::vector<int> Triangulate(const std::vector<Vec2>& points);

}  // namespace document
