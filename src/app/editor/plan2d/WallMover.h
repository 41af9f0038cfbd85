#pragma once

#include "app/editor/plan2d/PlanEdit.h"
#include "app/editor/plan2d/WallSiblings.h"

namespace app {

// Moves a wall, or one of its ends, with the walls that meet it there: for a finger and for typed sizes. It knows who
// these were when it was made, so make it within a PlanEdit, before anything moves.
class WallMover {
public:
    explicit WallMover(WallController& wall);

    // Who met it at that end.
    const std::vector<WallTip>& Siblings(ClickZone end) const { return ends_[end == ClickZone::End].siblings; }
    // Who moves when it is moved there.
    std::vector<WallTip> Followers(ClickZone zone) const;
    // The new walls beside walls that stay.
    std::vector<Ref<Wall>> Steps() const;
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
    // With the row of walls that go on in its line from its other end; each of them once.
    void Shift(ClickZone from, Vec2 offset);

private:
    // A wall at its end that goes on in the line of one between two rooms.
    struct Step {
        WallTip tip, carried;
        float depthWithin;  // the house
    };
    // Two walls across this one's line would stand in each other, and so part by a short step in it.
    struct Joint {
        WallTip step;  // at the end of the first one
        WallTip next;  // beyond it: goes the other way
        bool isMoved;  // where this wall goes along `next`: that would be left outside the house
    };
    struct End {
        std::vector<WallTip> siblings, followers;
        bool isStepping = false;   // beside a wall that stays
        Ref<Wall> step;            // that grows there
        std::optional<Step> next;  // this one or an older one
        std::optional<Vec2> line;  // of a straight wall of several pieces, along which this end slides
        std::optional<Joint> joint;
    };
    // At the end of a wall across this one's line.
    std::optional<Joint> JointAt(const WallTip& met) const;
    // Of that end, by which the wall goes along the joint's next one. Gives the end's new place.
    static Vec2 PassJoint(End& end, Vec2 corner, Vec2 offset);
    // The same for an end that slides along a wall as far as such a step: it goes on along the next one.
    std::optional<Vec2> ReachJoint(End& end, Vec2 offset);
    // It meets a straight wall there.
    static bool Slides(const End& end);
    void Slide(float across);
    float DepthOf(const Step& step) const;

    Ref<Wall> wall_;
    Level& level_;
    std::array<End, 2> ends_;  // start and end
    bool isOnlyAcross_ = false;
};

}  // namespace app
