#pragma once

#include <optional>
#include <utility>
#include <vector>

#include "engine/base/Maths.h"

namespace app {

// Walls that were drawn around a room without closing it.
struct OpenOutline {
    using Line = std::pair<engine::Vec2, engine::Vec2>;

    // The line between the ends of the longest chain of three walls or more that no other wall is in the way of; the
    // first of equally long ones. None when there is no such chain.
    static std::optional<Line> FindClosing(const std::vector<Line>& walls);
};

}  // namespace app
