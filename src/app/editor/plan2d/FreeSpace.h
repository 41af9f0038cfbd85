#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "engine/base/Maths.h"

namespace app {

using namespace engine;

// Where in a room there is still room: answers at once for rectangles of any size. It looks at squares of a few
// centimetres.
class FreeSpace {
public:
    using Polygon = std::vector<Vec2>;

    // What lies within the outline and under none of the polygons.
    FreeSpace(const Polygon& outline, const std::vector<Polygon>& taken);

    bool IsFree(Vec2 center, Vec2 size) const;
    // The middle of the free rectangle of that size nearest to a point, or none.
    std::optional<Vec2> Nearest(Vec2 wish, Vec2 size) const;

private:
    // The taken squares of the rectangle; those outside count.
    int CountTaken(glm::ivec2 low, glm::ivec2 high) const;
    int& SumAt(int x, int y) { return sums_[size_t(y * (size_.x + 1) + x)]; }
    int SumAt(int x, int y) const { return sums_[size_t(y * (size_.x + 1) + x)]; }

    Vec2 corner_{0};
    float cell_ = 1;
    glm::ivec2 size_{0};
    std::vector<int> sums_;  // of the taken squares below and to the left
};

}  // namespace app
