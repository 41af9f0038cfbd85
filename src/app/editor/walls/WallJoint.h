#pragma once

#include <vector>

#include "app/editor/scene/WallFrame.h"

namespace app {

// One end of a wall at a joint, a point of the plan where walls meet. A wall that goes on beyond the joint has two ends
// there.
struct WallEnd {
    Vec2 away;   // unit vector from the joint along the wall
    float half;  // of its thickness
    float height;
    bool passes = false;  // goes on: it stands as if nothing met it there
};

// How a wall's end is cut so that the walls of a joint fill the corner between them and none overlaps another. Walls of
// one height share the corner; a lower wall leaves it to the higher ones, and fills what these leave open.
struct CutEnd {
    // In the frame of that end, x away from the joint and y to the left: from its right face across to its left one.
    std::vector<Vec2> points;
    // Degrees from this wall to the next one on that side, around the outside of the corner or across the inside; 360
    // for a wall that ends alone.
    float rightTurn = 360, leftTurn = 360;
};
CutEnd CutWallEnd(const std::vector<WallEnd>& joint, size_t which);

// What a wall covers of the plan, with both ends cut.
struct WallFootprint {
    struct Span {
        float from, to;  // along the wall, towards its end
        friend bool operator==(const Span&, const Span&) = default;
    };

    WallFootprint() = default;
    // The first end of each joint is the wall's own.
    WallFootprint(float length, const std::vector<WallEnd>& atStart, const std::vector<WallEnd>& atEnd);
    friend bool operator==(const WallFootprint&, const WallFootprint&) = default;

    // Clockwise: across the wall at its start, along its front, across at its end.
    std::vector<FootprintPoint> Outline() const;

    std::vector<FootprintPoint> start, end;  // the two cuts: back to front, front to back
    Span front{}, back{};  // where the long faces begin and end; nothing is left of a face that runs backwards
    // To the next wall along the face, as in CutEnd.
    float frontStartTurn = 360, frontEndTurn = 360, backStartTurn = 360, backEndTurn = 360;
};

}  // namespace app
