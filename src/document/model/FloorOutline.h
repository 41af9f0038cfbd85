#pragma once

#include <vector>

#include "document/model/Wall.h"

namespace document {

std::vector<float> DepthsOf(const std::vector<Ref<Wall>>& walls);

// The floor that is left between the walls of a room. The room's outline runs along the middles of its walls,
// clockwise; each edge lies half its wall's thickness further in. Where that leaves no room, as in a niche narrower
// than the walls, there is no floor.
class FloorOutline {
public:
    // `depths`: the thickness of the wall along each edge. An outline that runs the other way, around an island, grows.
    FloorOutline(const std::vector<Vec2>& outline, const std::vector<float>& depths);

    // Empty when the walls leave nothing.
    const std::vector<Vec2>& Corners() const { return corners_; }
    // The edge of the outline that goes on from that corner.
    size_t EdgeFrom(size_t corner) const { return edges_[corner]; }

private:
    bool IsOnTheWay(size_t corner) const;
    // Beside a step within a corner, the wall there covers more than its own edge tells.
    bool LeaveOutWall(size_t number, const std::vector<Vec2>& outline, float depth);
    // The larger part is left.
    bool IsCutInTwo(bool isClockwise);

    std::vector<Vec2> corners_;
    std::vector<size_t> edges_;
};

}  // namespace document
