#pragma once

#include "app/editor/plan2d/PlanSpan.h"
#include "app/editor/plan2d/PlanStretch.h"

namespace app {

// Gives a length of the plan the value that was typed for it, and leaves every other one as it was typed. Each attempt
// is one step of the history or a part of the open one; after a false nothing has changed.
class SpanChange {
public:
    SpanChange(LevelController& level, PlanSpan span);

    // Moves its one end or the other one (`to`), with all that has to go along. It and the other typed lengths may miss
    // theirs by `slack`.
    bool Stretch(float metres, bool movesTo, PlanStretch::Slanted slanted, float slack = 0);
    // The same where this brings walls back into the lines from which earlier lengths have parted them.
    bool Rejoin(float metres);
    // The same where slanted walls get another angle, though this leaves other typed lengths along them wrong: these
    // are set again.
    bool StretchAndRestore(float metres, bool movesTo, PlanStretch::Slanted slanted);
    // A slanted wall at one of its ends turns about that corner, so that the room reaches further into it or less far.
    // `times`: how many times the change its other end may go.
    bool TurnAtEnd(float metres, float times = 12);
    // In a room with a slanted wall: so that one reads what was typed, of this length and of the room's other ones.
    bool SetAsRead(float metres);
    // An outer wall and a thinner inner one that go on in one line part, so that they have a face in line instead, as
    // in most plans of houses that aren't a rectangle.
    bool StepWhereThinner(float metres);
    // The same for the sake of a room and a wall in it that end at such a line: only so both have what was typed.
    bool KeepUnlike(float metres) const;
    // With all of them at once, where nothing slanted has to turn.
    bool LayOut(float metres);
    // Where a step from another wall's line would be too small, that end comes into this line or stays there, and a
    // wall at either end takes up the rest with its thickness.
    bool ThickenInLine(float metres, bool movesTo);
    // Where typed lengths hold both ends and miss this one by what rounding leaves, a wall of theirs takes it up.
    bool ThickenBeside(float metres);
    // The rooms in its row for which nothing was typed keep their sizes, rather than to get too narrow: the house
    // grows.
    bool KeepRow(float metres);
    // As if it had been typed before one of those that stand against it, which is then set anew.
    bool SetBeforeOthers(float metres);
    // In another way that leaves all rooms; if asked for, without a wall more than before.
    bool By(float metres, const std::function<bool()>& change, bool mayAddWalls = true);

    // Other typed lengths would go along with that end.
    bool TakesTypedAlong(bool movesTo) const;
    // Along another room that was typed in this direction: that would be narrower where this wall alone moves into it.
    bool IsBesideTyped(const Wall& wall) const;
    // Also where rooms for which nothing was typed get too narrow to walk through, if nothing else helps; what was
    // allowed before has to be allowed anew. False when none did.
    bool AllowNarrow();
    // The same before anything else is tried, where slanted walls would have to turn for it.
    bool AllowNarrowBesideSlanted();
    // A front that goes on in its line behind a bay stays one. First `move` is tried, which leaves the bay its shape;
    // then all of `set`, if need be also without the front.
    bool KeepFronts(const std::function<bool()>& move, const std::function<bool()>& set);
    // Also with a notch at the joint of a thick and a thin wall, if nothing else helps. False when there is none.
    bool AllowNotches() { return !std::exchange(joints_, {}).empty(); }
    // Also where others come into one line with it, if that takes no more walls. False when it was so already, or
    // while others are set again.
    bool AllowJoining();
    // The room whose typed size stood against the first attempt that failed for one.
    const Ref<Room>& Against() const { return against_; }

private:
    // Two outer walls of a room, and the corners of the bay between them.
    struct Front {
        bool IsWhole(const Level& level) const;
        Ref<Wall> wall, next;
        std::vector<Vec2> corners;
    };
    static std::vector<Front> FrontsOf(const RoomShape& shape, LevelPlan& plan);

    // With what was typed, but for one of these.
    PlanStretch Plan(Vec2 along, PlanStretch::Slanted slanted, const PlanSpan* without = nullptr) const;
    // None when both ends would have to move.
    std::vector<Vec2> WaysOf(PlanStretch::Slanted slanted);
    bool IsRight(float metres, float slack = 0);
    bool IsWideEnough();
    bool HasWholeFronts() const;
    bool GiveUpFronts();
    // Walls that cross on their way could leave one more between them.
    bool HasAllRooms() const;
    // All that are held and this one, where they are now.
    std::vector<PlanSpan> Now(float metres) const;
    // After the change all others get again what was typed for them, or, `asRead`, what one reads as that.
    bool Restore(float metres, const std::function<bool()>& change, bool asRead = false);
    // By what rounding leaves. The wall's other face stays.
    bool Thicken(float metres, bool atTo, float slack = 0);

    // Where that is all that it lacks, the wall gets the thickness of the next one in its line.
    bool ThickenAsNext(float metres, bool atTo);

    LevelController& level_;
    PlanSpan span_;
    std::vector<Ref<Room>> rooms_;  // of the level, before
    int narrow_;                    // of the other ones
    bool keepsWide_ = true, hasNarrowed_ = false;
    std::vector<Ref<Wall>> straight_;
    std::vector<PlanSpan> held_;    // what else was typed
    std::vector<PlanSpan> unlike_;  // and what ends at the same corners, but there at a wall of another thickness
    bool joins_ = false;
    std::vector<Front> fronts_;
    std::vector<Ref<Wall>> joints_;  // where one grows, a room has what was typed only beside it
    Ref<Room> against_;
};

}  // namespace app
