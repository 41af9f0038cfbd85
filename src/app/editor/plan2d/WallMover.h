#pragma once

#include <optional>

#include "app/editor/plan2d/PlanEdit.h"
#include "app/editor/plan2d/WallSiblings.h"

namespace app {

// Moves a wall, or one of its ends, with the walls that meet it there: for a finger and for typed sizes. It knows who
// these were when it was made, so make it within a PlanEdit, before anything moves.
//
// A wall around the viewed room is moved by that room's inner outline: its inner corner or face goes where it is told,
// whatever the thicknesses.
class WallMover {
public:
    explicit WallMover(WallController& wall);

    // Who met it at that end.
    const std::vector<WallTip>& Siblings(ClickZone end) const { return ends_[end == ClickZone::End].siblings; }
    // Who moves when it is moved there.
    std::vector<WallTip> Followers(ClickZone zone) const;
    bool IsAroundViewedRoom() const { return bool(room_); }
    // Of the viewed room's walls the one at that end.
    const WallTip& RoomSibling(ClickZone end) const { return room_->siblings[end == ClickZone::End]; }
    // For PlanEdit.
    WallChange Change(ClickZone zone) const;

    // ---- Before it moves ----
    // A new wall goes alone.
    void LeaveSiblings();
    // For moving all of a wall that runs along x or y. Where another one goes on in its line, that stays, and a new
    // wall grows between the two. Between square corners it can only go across itself.
    void KeepCornersSquare();

    // ---- Moving, from where it stood at first ----
    // Changed so that each moved wall that would lie within `tolerance` metres of running along x or y does so.
    Vec2 Squared(Vec2 offset, ClickZone zone, float tolerance) const;
    void Move(Vec2 offset, ClickZone zone);

    // ---- Moving, from where it stands ----
    // The middle line itself.
    void SetEnds(Vec2 start, Vec2 end);
    // When an end misses that of a parallel wall by a few centimetres, the wall goes there, with all that continue it.
    bool MeetNearby();

private:
    struct End {
        std::vector<WallTip> siblings, followers;
        bool isStepping = false;  // beside a wall that stays
    };
    struct RoomOutline {
        std::vector<Vec2> inner;
        std::vector<float> depths;
        std::array<size_t, 2> corners;  // at the wall's start and end
        std::array<WallTip, 2> siblings;
    };
    void FindRoomOutline(const WallController& wall);
    void MoveByOutline(Vec2 offset, ClickZone zone);
    void Shift(ClickZone from, Vec2 offset);

    Ref<Wall> wall_;
    Level& level_;
    std::array<End, 2> ends_;  // start and end
    std::optional<RoomOutline> room_;
    bool isOnlyAcross_ = false;
};

}  // namespace app
