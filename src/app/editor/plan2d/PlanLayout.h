#pragma once

#include "app/editor/plan2d/PlanSpan.h"
#include "app/editor/plan2d/PlanStretch.h"

namespace app {

// Where the walls have to be for all typed lengths at once. Setting one length after the other parts walls that were in
// line, as long as others are still to be typed; this finds the places in which they are in line again.
class PlanLayout {
public:
    static constexpr float LongestStep = .2f;  // metres; longer ones are meant
    static constexpr float Exact = 5e-4f;      // what a length may miss
    static constexpr float Rounded = .0155f;   // what three rounded lengths can miss

    // Gives all of these what was typed for them, and takes back steps that typed sizes have left. Slanted walls go
    // along as a whole; with `Turn` they also turn where that doesn't help. One step of the history or a part of the
    // open one; after a false nothing has changed.
    static bool TryAll(LevelController& level, const std::vector<PlanSpan>& typed, float slack = Exact,
                       PlanStretch::Slanted slanted = PlanStretch::Slanted::GoAlong);
    // Gives all of these what was typed for them where that brings walls back into the lines from which earlier lengths
    // have parted them. In the open transaction.
    static bool Rejoin(LevelController& level, const std::vector<PlanSpan>& typed, float slack = Exact);
    // Short pieces by which a thick wall goes on as a thin one, so that a room has a straight side there.
    static std::vector<Ref<Wall>> Joints(LevelController& level);
    // Rooms but this one through which one can't walk, though nobody has typed that.
    static int CountNarrow(const LevelController& level, const Room* except = nullptr);
    // `set` gives one its value, or a wall its thickness, as somebody types it. Steps that typed sizes no longer need
    // are taken back, and a picture that is traced stays below most of the walls.
    static bool TryTyped(LevelController& level, const std::function<bool()>& set);

private:
    using Slanted = PlanStretch::Slanted;

    // False when typed lengths need some of these steps.
    static bool AllowClosing(LevelController& level, const std::vector<Ref<Wall>>& steps,
                             const std::vector<PlanSpan>& typed);
    // Takes back those steps where all typed lengths hold without them.
    static void CloseSteps(LevelController& level);
    // Types all sizes anew, one after the other, where that leaves fewer steps.
    static bool TypeAnew(LevelController& level);
    // Where a thick outer wall goes on in one line as a thinner one between rooms, a room with a typed size has both as
    // one straight side, as in most plans of houses that aren't a rectangle.
    static void LineUpFaces(LevelController& level);
    static bool LineUpFaces(LevelController& level, const Room& room, Vec2 along);
    static bool Try(LevelController& level, const std::vector<PlanSpan>& typed, float slack, bool closesStepsFirst,
                    Slanted slanted);

    // Along x (axis 0) or y (1).
    PlanLayout(const Level& level, int axis, const std::vector<PlanSpan>& typed, Slanted slanted);
    size_t CornerAt(Vec2 point) const;
    // `to` moves by so much more than `from`, unless others leave them no choice.
    void Place(size_t from, size_t to, float more);
    void Place(const PlanSpan& span);
    // It becomes what was typed for it.
    bool Fits(const PlanSpan& span, float slack) const;
    void PlaceInLine(LevelPlan& plan);
    // Most of the walls of each part stay.
    void Settle();

    struct Ends {
        Ref<Wall> wall;
        size_t start, end;
    };
    int axis_;
    std::vector<Vec2> corners_;
    std::vector<Ends> walls_;
    std::vector<size_t> parts_;  // of each corner: those whose ways depend on each other
    std::vector<float> ways_;    // of each corner, from where it is
    std::vector<bool> isTyped_;  // of each corner: a typed length ends at its line
};

}  // namespace app
