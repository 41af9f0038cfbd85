#pragma once

#include <vector>

#include "engine/base/Maths.h"

namespace document {
using namespace engine;

// Of two outlines: how much of the plan lies in both. Negative when they run round in opposite ways.
float CommonArea(const std::vector<Vec2>& a, const std::vector<Vec2>& b);

}  // namespace document
