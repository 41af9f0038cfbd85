#pragma once

#include <vector>

#include "document/model/Level.h"

namespace app {

using namespace document;

// Pulls the plan apart, or together, along one direction: a part of it moves, and only walls that run that way get
// another length. So whatever is straight stays straight, and a wall that goes on in line takes its whole line along.
class PlanStretch {
public:
    // What happens to walls that run neither that way nor across it, when one of their ends moves. `Turn` keeps what
    // is straight so, also where other walls meet it; `Slide` keeps its line, too, and the end slides along that;
    // `Swing` turns it about a corner that is tied, and its free ends follow; `Bend` turns each piece for itself.
    enum class Slanted { GoAlong, Turn, Slide, Swing, Bend };

    // `along`: a unit vector.
    PlanStretch(const Level& level, Vec2 along, Slanted slanted);

    // These two corners keep their distance along it.
    void Tie(Vec2 a, Vec2 b);
    // What has to go along with that corner has to go along with this one.
    bool AreTied(Vec2 a, Vec2 b) const;
    // The walls that go along as a whole.
    std::vector<Ref<Wall>> TiedTo(Vec2 corner) const;
    // Moves the corner, with all that has to go along.
    void Move(Vec2 corner, float by) const;

private:
    size_t CornerAt(Vec2 point) const;
    void Tie(size_t a, size_t b);
    std::vector<bool> TiedTo(size_t corner) const;

    struct Ends {
        bool IsAt(size_t corner) const { return start == corner || end == corner; }
        Ref<Wall> wall;
        size_t start, end;
    };
    // The wall that goes on there in line; and the corners of all of that line, from end to end.
    const Ends* Next(const Ends& wall, size_t corner) const;
    std::vector<size_t> LineOf(const Ends& wall) const;
    // Slanted lines with a corner that moved and one that is held turn as a whole.
    void Swing(std::vector<Vec2>& places, const std::vector<bool>& moves) const;
    // The corners of slanted lines go back onto these, along the walls that meet them there.
    void Straighten(std::vector<Vec2>& places) const;

    Vec2 along_;
    Slanted slanted_;
    std::vector<Vec2> corners_;
    std::vector<Ends> walls_;
    std::vector<std::vector<size_t>> ties_;  // of each corner
    std::vector<bool> isHeld_;               // by a length that keeps it there
};

}  // namespace app
