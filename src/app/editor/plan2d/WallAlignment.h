#pragma once

#include <optional>
#include <vector>

#include "app/editor/plan2d/WallSiblings.h"

namespace app {

// Where the moving end of a wall comes in line with the ends of other walls, in x or in y. Free ends are compared as if
// a wall of the default thickness made a corner with them, so that the faces line up once it does.
struct WallAlignment {
    enum class Side { Top, Bottom, Right, Left };
    // A guide line on one side of the moving end; at most one on each, the shortest that no third wall crosses.
    struct Line {
        Side side;
        Vec2 magnet;    // where the end would be in line; it gets there along its own wall
        Vec2 from, to;  // on the outline of the other wall, and on that of its own
    };
    std::vector<Line> lines;

    // With the tip at `point`. No lines for an end that is joined to another wall. `reach`: metres.
    static WallAlignment Of(const Level& level, const WallTip& tip, Vec2 point, float reach);
    // Where the end is pulled to; none when no line is within reach.
    std::optional<Vec2> Snap(const Wall& wall, Vec2 point, float reach) const;
};

}  // namespace app
