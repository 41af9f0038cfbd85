#pragma once

#include "app/editor/plan2d/WallAlignment.h"

namespace app {

// What pulls at a point of the plan while a wall is drawn or its end is dragged: the corners of other walls, else their
// middle lines, else their ends from afar (WallAlignment). They reach equally far on the screen at every zoom.
//
// While a new wall is drawn, a free end that it meets is moved along its wall, so that the corner leaves the face of
// that wall as long as it was. PlanEdit::Restore() takes that back.
//
// Over a picture that is traced the place counts: a wall joins another one when the hand puts it there, and is hardly
// pulled aside. So a step in an outer wall stays one, though it is smaller than the wall is thick.
class WallMagnets {
public:
    using Walls = std::vector<Ref<Wall>>;

    // For one place of the finger.
    WallMagnets(const Level& level, bool isDrawing) : level_(level), isDrawing_(isDrawing) {}
    static bool IsTracing();
    // The cosine of 15 degrees: who goes more nearly along a wall goes beside it rather than to it.
    static constexpr float kBeside = .966f;
    // How far they reach at the present zoom, metres.
    static float MagnetLength();

    struct Pull {
        enum Kind { None, Corner, MiddleLine, InLine } kind = None;
        Vec2 point;
        Ref<Wall> wall;                          // whose corner or middle line it is
        std::vector<WallAlignment::Line> lines;  // to be shown
    };
    // Where a new wall begins that goes that way, as far as this is known.
    Pull OnFirstPoint(Vec2 point, Vec2 way, const Walls& moving) const;
    // Where the tip would go that is held at `point`. The walls that move with it don't pull. `squared`: where it
    // goes when its wall is put straight; from there it slides into line, so that both hold exactly.
    Pull OnTip(const WallTip& tip, Vec2 point, Vec2 squared, const Walls& moving) const;

    // Each kind alone. No tip: the first point of a new wall. `way`: along the wall that is pulled.
    Pull ToCorners(const WallTip* tip, Vec2 point, Vec2 way, const Walls& moving) const;
    Pull ToWalls(const WallTip* tip, Vec2 point, Vec2 way, const Walls& moving) const;
    Pull ToAlignment(const WallTip& tip, Vec2 point) const;

    // While one traces: a wall ends there alone, and touches the end of another one, which goes on beside its line.
    struct Step {
        WallTip from, to;
    };
    std::optional<Step> StepFrom(Vec2 end) const;

    // From a wall's corners, or its middle line. While one traces, all of the wall counts, but not for another one that
    // goes on beside it rather than in its line.
    float ReachOf(const Wall& wall, Vec2 point, Vec2 way, bool isCorner) const;

private:
    // Who traces a wall that way means the corner.
    bool IsTowards(Vec2 corner, Vec2 point, Vec2 way) const;

    const Level& level_;
    bool isDrawing_, isTracing_ = IsTracing();
    float length_ = MagnetLength();
};

}  // namespace app
