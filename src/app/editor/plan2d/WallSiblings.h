#pragma once

#include <vector>

#include "app/editor/walls/WallController.h"

namespace app {

// One end of a wall, as a corner of the plan knows it.
struct WallTip {
    Ref<Wall> wall;
    ClickZone end;  // Start or End

    Vec2 Point() const { return end == ClickZone::Start ? wall->Start() : wall->End(); }
    void MoveTo(Vec2 point) const { end == ClickZone::Start ? wall->SetStart(point) : wall->SetEnd(point); }
    bool HasSeam() const { return end == ClickZone::Start ? wall->HasSeamAtStart() : wall->HasSeamAtEnd(); }
    void SetSeam(bool value) const {
        end == ClickZone::Start ? wall->SetSeamAtStart(value) : wall->SetSeamAtEnd(value);
    }
    // The wall goes on to where another one ends.
    void GoOnTo(const WallTip& far) const { MoveTo(far.Point()), SetSeam(far.HasSeam()); }
    WallTip Other() const { return {wall, end == ClickZone::Start ? ClickZone::End : ClickZone::Start}; }
    // Unit vector along the wall, out of this end.
    Vec2 Outwards() const { return end == ClickZone::Start ? -wall->Vector() : wall->Vector(); }
    friend bool operator==(const WallTip&, const WallTip&) = default;

    // The ends of the other walls that meet it here. Only walls that reach the ceiling have any, or count. A wall
    // without a length has all of them at its end.
    std::vector<WallTip> Siblings() const;
};

std::vector<Ref<Wall>> WallsOf(const std::vector<WallTip>& tips);

// At an end of that line or between them. Walls that meet may differ there by a rounding.
bool IsOn(Vec2 point, Vec2 from, Vec2 to);
// Between the ends of that line, and at most so far beside it.
bool IsBeside(Vec2 point, Vec2 from, Vec2 to, float reach);
// It runs along x or y.
bool IsOrthogonal(const Wall& wall);
// Neither holds for a wall without a length.
bool AreSquare(const Wall& a, const Wall& b);
bool AreParallel(const Wall& a, const Wall& b);
bool HasTypedLength(const Wall& wall);

}  // namespace app
