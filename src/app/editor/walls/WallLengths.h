#pragma once

#include "app/editor/walls/WallController.h"

namespace app {

// The shape of a wall in the plan, with its handles. Its controller derives from this.
class IWallInPlan {
public:
    virtual ~IWallInPlan() = default;
    // The touch is on it, or near enough; from now on it is held there.
    virtual bool Hit(Vec2 pixels) = 0;
    // What the user holds it at.
    virtual ClickZone HeldAt() const = 0;
    // In the plan: that corner, or the middle.
    virtual Vec2 HeldPoint() const = 0;
};

// Which of its lengths a wall shows in the plan: all of it, the stretches between its openings, both faces or one.
struct WallLengths {
    bool any = false;
    bool partial = false;  // between doors and windows: while the wall, its corner or one of its openings is selected
    bool total = false;
    bool secondary = false;  // along the other face, too

    static WallLengths Of(const WallController& wall);

    // Lengths are written on the right of the wall's direction, else on its left.
    static bool IsForward(const WallController& wall, const WallSideController* face);
    // Another wall on the same line shows its stretches: a total of both belongs farther out.
    static bool HasNeighbourWithStretches(const WallController& wall);

    // ---- For inner walls, whose faces are measured in the rooms on both sides ----
    // The face across the room, of the same length.
    static WallSideController* Across(const WallSideController& face);
    // Another face of the room goes on where this one ends; if asked for, one of an inner wall.
    static bool GoesOnInRoom(const WallSideController& face, bool asInnerWall = false);
    // This face, or one of the room that lies on its line, has doors or windows.
    static bool HasOpeningOnLine(const WallSideController& face);
    // The face across the room shows the same number already.
    static bool CanLeaveOutTotal(const WallSideController& face);
};

}  // namespace app
