/*
 * Brings one length between walls to a typed value while the other typed lengths of the level
 * hold. A SpanChange takes stock of the plan when it is built: other typed lengths, straight
 * walls, joints, rooms and fronts beside bays. Its attempts run inside PlanEdit::Try and are
 * judged by IsRight or by the checks in Restore, which also sets disturbed lengths again.
 * KeepFronts and the Allow methods loosen limits kept in the object, so strict attempts must be
 * made before them. When an attempt fails, against_ may hold the room whose typed size was in the
 * way.
 */
#include "app/editor/plan2d/SpanChange.h"

#include <algorithm>

#include "app/editor/plan2d/PlanEdit.h"
#include "app/editor/plan2d/PlanLayout.h"
#include "app/editor/plan2d/WallSiblings.h"
#include "app/editor/plan2d/WallSizes.h"
#include "document/core/VectorUtils.h"
#include "document/furnishing/FitInside.h"

namespace app {

namespace {

// Stretch works towards kExact but accepts kRight, ten times as much, so that a last round that
// gains little doesn't spoil a good result.
constexpr float kExact = 2e-5f, kRight = 2e-4f, kThinnest = .05f;  // metres
constexpr float kUnlike = .025f;                                   // by so much a face is out of line
constexpr float kAcross = 1e-3f, kAllButStraight = 5e-3f;          // cosines of angles
constexpr float kNotFar = .25f;                                    // else an end moves by four times the change
constexpr float kInLine = 1e-3f;                                   // metres
constexpr size_t kMostJoints = 2;
constexpr float kTurnsBy = .25f;  // metres that a slanted wall's end may go for a length at its other end
constexpr int kMostRounds = 8;
constexpr int kMostTurns = 12;  // within one: those that come to an end need up to 8
// One counter for all objects, because setting lengths again builds further SpanChanges inside the
// first. KeepRow, AllowJoining and SetBeforeOthers work only while it is 0, which keeps the costly
// attempts out of the nested ones.
int restoring = 0;              // how many SpanChange::Restore go on, one within the other

// An outer wall from one of its ends on, with those that go on in its line: a front stays one.
std::vector<Ref<Wall>> FrontFrom(const WallTip& end, LevelPlan& plan) {
    // Goes from wall to wall at the far tip as long as an outer wall of the same depth goes on in
    // line. Walls already in the list are skipped, so the walk comes to an end.
    std::vector<Ref<Wall>> front{end.wall};
    for (WallTip at = end.Other();;) {
        const auto siblings = at.Siblings();
        const auto next = std::ranges::find_if(siblings, [&](const WallTip& tip) {
            return AreParallel(*tip.wall, *at.wall) && tip.wall->Depth() == at.wall->Depth() &&
                   plan.IsExteriorWall(*tip.wall) && !std::ranges::count(front, tip.wall);
        });
        if (next == siblings.end()) return front;
        front.push_back(next->wall);
        at = next->Other();
    }
}

}  // namespace

SpanChange::SpanChange(LevelController& level, PlanSpan span)
    : level_(level),
      span_(std::move(span)),
      rooms_(level.GetLevel().Rooms().FindAll([](const Room&) { return true; })),
      straight_(level.GetLevel().Walls().FindAll(IsOrthogonal)),
      held_(PlanSpan::WithoutRepeats(PlanSpan::Typed(level))),
      joints_(PlanLayout::Joints(level)) {
    // Lengths that repeat this one can't be held against it, so they are moved to the back and
    // erased. Those that differ by more than kUnlike are copied to unlike_ first: beside a span of
    // 4 m a repeat of 3.94 is kept there, one of 3.99 is dropped.
    const auto repeated = std::ranges::partition(held_, [&](const PlanSpan& each) { return !each.Repeats(span_); });
    std::ranges::copy_if(repeated, std::back_inserter(unlike_), [&](const PlanSpan& each) {
        return std::abs(each.SettledLength() - span_.SettledLength()) > kUnlike;
    });
    held_.erase(repeated.begin(), repeated.end());
    // The count before any change, against which IsWideEnough compares: what was narrow already is
    // no obstacle.
    narrow_ = PlanLayout::CountNarrow(level_, span_.room.Get());
    for (const Ref<Room>& room : rooms_)
        for (Front& front : FrontsOf(level_.Plan().Of(*room).shape, level_.Plan())) fronts_.push_back(std::move(front));
}

std::vector<SpanChange::Front> SpanChange::FrontsOf(const RoomShape& shape, LevelPlan& plan) {
    // Finds two outer walls in one line with a bay between them. Needs one wall per corner; a
    // shape with other counts gives no fronts.
    std::vector<Front> fronts;
    const size_t count = shape.walls.size();
    const auto at = [&](size_t i) { return shape.shape[i % count]; };
    for (size_t i = 0; i < count && shape.shape.size() == count; i++) {
        // For a wall from (0, 0) to (2, 0) outwards is (0, 1). With the next corners (2, 1), (3,
        // 1), (3, 0) and then (5, 0), the first two lie 1 aside and are passed, the third is back
        // in line with the next wall going the same way: a front with four corners, (2, 0) to (3,
        // 0).
        const Vec2 along = Normalized(at(i + 1) - at(i)), outwards(-along.y, along.x);
        std::vector<Vec2> corners{at(i + 1)};
        for (size_t next = i + 2; next < i + count; next++) {
            const float aside = glm::dot(at(next) - at(i), outwards);
            corners.push_back(at(next));
            // A corner inwards of the line ends the search, and so does a next corner that isn't
            // outside it. A front that is found therefore has at least three corners, which
            // GiveUpFronts relies on.
            if (aside < -kInLine || (next == i + 2 && aside < kInLine)) break;  // no bay
            if (aside > kInLine || glm::dot(Normalized(at(next + 1) - at(next)), along) < 1 - kAcross) continue;
            const Ref<Wall>&wall = shape.walls[i], other = shape.walls[next % count];
            if (plan.IsExteriorWall(*wall) && plan.IsExteriorWall(*other)) fronts.push_back({wall, other, corners});
            break;
        }
    }
    return fronts;
}

// A front of which a wall has gone counts as whole, since there is nothing left to compare.
// Otherwise the second wall's centre must lie on the first one's line.
bool SpanChange::Front::IsWhole(const Level& level) const {
    return !level.Walls().Contains(wall) || !level.Walls().Contains(next) ||
           std::abs(glm::dot(next->Center() - wall->Center(), wall->Normal())) < kInLine;
}

bool SpanChange::HasWholeFronts() const {
    return std::ranges::all_of(fronts_, [&](const Front& each) { return each.IsWhole(level_.GetLevel()); });
}

// With the fronts fully tied only `move` is tried. After that `set` runs once with the bays free
// to change between their ends and once with no fronts at all; then GiveUpFronts has nothing left
// and ends the loop.
bool SpanChange::KeepFronts(const std::function<bool()>& move, const std::function<bool()>& set) {
    if (fronts_.empty()) return set();
    if (move()) return true;
    while (GiveUpFronts())
        if (set()) return true;
    return false;
}

bool SpanChange::GiveUpFronts() {
    if (fronts_.empty()) return false;
    // The limits are put back as at the start, so that `set` goes through its own loosening again
    // under the looser fronts.
    keepsWide_ = true, hasNarrowed_ = joins_ = false;
    // Two corners mean that the fronts were cut down to their ends by an earlier call, so now they
    // are dropped. The test on the first one is enough because they are all cut together.
    if (fronts_[0].corners.size() == 2) return fronts_.clear(), true;
    for (Front& front : fronts_) front.corners = {front.corners.front(), front.corners.back()};
    return true;
}

// Same number and same rooms: a room that was lost, joined or divided makes the attempt fail.
bool SpanChange::HasAllRooms() const {
    const auto& now = level_.GetLevel().Rooms();
    return now.Count() == int(rooms_.size()) &&
           std::ranges::all_of(rooms_, [&](const Ref<Room>& room) { return now.Contains(room); });
}

// Ties points that have to move together along `along`. `without` is compared by address, so it
// must point into held_ of this object; a copy of the span would leave nothing out.
PlanStretch SpanChange::Plan(Vec2 along, PlanStretch::Slanted slanted, const PlanSpan* without) const {
    PlanStretch plan(level_.GetLevel(), along, slanted);
    // A typed length at right angles to the movement isn't changed by it and needs no tie.
    for (const PlanSpan& each : held_)
        if (&each != without && std::abs(glm::dot(each.along, along)) > kAcross) plan.Tie(each.from, each.to);
    for (const Ref<Wall>& joint : joints_) plan.Tie(joint->Start(), joint->End());
    // Ties the corners of a bay to the first one, so it moves as a piece with its front. Once
    // GiveUpFronts has cut the list, just the two ends stay in line.
    for (const Front& front : fronts_)
        if (std::abs(glm::dot(front.wall->Vector(), along)) < kAcross)
            for (const Vec2 corner : front.corners) plan.Tie(front.corners[0], corner);
    return plan;
}

bool SpanChange::TakesTypedAlong(bool movesTo) const {
    // Between walls across it, a slanted one slides rather than to hold both ends together.
    const auto isAcross = [&](Vec2 end) {
        const auto endsThere = [&](const Wall& wall) {
            const bool isThere = VectorUtils::Equal(wall.Start(), end) || VectorUtils::Equal(wall.End(), end);
            return isThere && std::abs(glm::dot(wall.Vector(), span_.along)) < kAcross;
        };
        return !level_.GetLevel().Walls().FindAll(endsThere).empty();
    };
    // If both ends of the span hang together this way, moving one would say nothing about the
    // length, so the question is put again with sliding walls.
    PlanStretch plan = Plan(span_.along, PlanStretch::Slanted::GoAlong);
    if (plan.AreTied(span_.from, span_.to) && isAcross(span_.from) && isAcross(span_.to))
        plan = Plan(span_.along, PlanStretch::Slanted::Slide);
    // Asking for `from` is enough, because Plan has tied both ends of such a length to each other.
    return std::ranges::any_of(held_, [&](const PlanSpan& each) {
        return std::abs(glm::dot(each.along, span_.along)) > kAcross &&
               plan.AreTied(movesTo ? span_.to : span_.from, each.from);
    });
}

// Short pieces no longer than a step don't count, or a small joint beside a typed room would mark
// the whole side.
bool SpanChange::IsBesideTyped(const Wall& wall) const {
    const auto isTyped = [&](const LevelPlan::Neighbour& beside) {
        return beside.room != span_.room && std::ranges::any_of(held_, [&](const PlanSpan& each) {
                   return each.room == beside.room && std::abs(glm::dot(each.along, span_.along)) > kAcross;
               });
    };
    return wall.Length() > PlanLayout::LongestStep &&
           std::ranges::any_of(level_.Plan().Around(wall.Front().Raw()), isTyped);
}

// Where the end of a slanted wall would take everything along, it moves along x and along y for itself; held there by
// what was typed, only along the other one.
std::vector<Vec2> SpanChange::WaysOf(PlanStretch::Slanted slanted) {
    // With both ends tied, moving one takes the other along and the length stays as it is.
    const auto isBlocked = [&](Vec2 along, const PlanSpan* without) {
        return Plan(along, slanted, without).AreTied(span_.from, span_.to);
    };
    Vec2 along = span_.along;
    for (const int axis : {0, 1})
        if (std::abs(along[axis]) < kAllButStraight) along[axis] = 0;  // or walls in line with it turn
    std::vector<Vec2> ways{Normalized(along)};
    // An end that can't move along the span is moved in two parts: (.6, .8) becomes (.6, 0) and
    // (0, .8), which together make the same way. Of a straight span one part is zero and is erased
    // below.
    if (isBlocked(span_.along, nullptr)) ways = {{span_.along.x, 0}, {0, span_.along.y}};
    std::erase_if(ways, [](Vec2 way) { return glm::length(way) < kAcross; });
    // Where one of two parts is open it may do the work alone, lengthened to make up for the
    // other: (.6, 0) divided by .36 is (1.67, 0), whose share along (.6, .8) is 1 again.
    std::vector<Vec2> open = ways;
    std::erase_if(open, [&](Vec2 way) { return isBlocked(Normalized(way), nullptr); });
    if (open.size() == ways.size()) return ways;
    // But the front beside a bay may rather be given up.
    if (fronts_.empty() && !open.empty() && glm::length(open[0]) > kNotFar)
        return {open[0] / glm::dot(open[0], open[0])};
    // There is such a way, as fewer are open than were asked for. The first typed length without
    // which it would be open names the room for against_; the empty result then makes Stretch
    // fail.
    const Vec2 held = *std::ranges::find_if(ways, [&](Vec2 way) { return !std::ranges::count(open, way); });
    for (const PlanSpan& each : held_)
        if (!against_ && !isBlocked(Normalized(held), &each)) against_ = each.room;
    return {};
}

// Other lengths may be off by half the change for the moment: for a change of .04 m by .02 m.
// Restore then has to bring them back.
bool SpanChange::StretchAndRestore(float metres, bool movesTo, PlanStretch::Slanted slanted) {
    const float slack = std::abs(metres - span_.SettledLength()) / 2;
    return Restore(metres, [&] { return Stretch(metres, movesTo, slanted, slack); });
}

// Works on a copy that also holds the repeats of another length, so that a step must part them.
// What the copy learns, such as hasNarrowed_, doesn't come back to this object.
bool SpanChange::KeepUnlike(float metres) const {
    SpanChange all = *this;
    all.held_.insert(all.held_.end(), unlike_.begin(), unlike_.end());
    return !unlike_.empty() && all.StepWhereThinner(metres);
}

// Looks for places where a thick wall goes on as a thinner inner one, and shifts one of the two so
// that their faces come into line. Walls of .3 and .1 m on one centre line have faces .1 m apart,
// half the difference, which is the offset.
bool SpanChange::StepWhereThinner(float metres) {
    struct Joint {
        std::vector<Ref<Wall>> walls;  // of the two the one that parts from the other, with its front
        Vec2 offset;
    };
    std::vector<Joint> joints;
    LevelPlan& plan = level_.Plan();
    for (Wall* wall : level_.GetLevel().Walls()) {
        const bool isOuter = plan.IsExteriorWall(*wall), isStep = wall->Length() < PlanLayout::LongestStep;
        if ((!isOuter && !isStep) || std::abs(glm::dot(wall->Vector(), span_.along)) > kAcross) continue;
        for (const ClickZone end : {ClickZone::Start, ClickZone::End})
            for (const WallTip& next : WallTip{wall, end}.Siblings())
                if (const float aside = (wall->Depth() - next.wall->Depth()) / 2;
                    aside > kUnlike && AreParallel(*next.wall, *wall) && !plan.IsExteriorWall(*next.wall))
                    joints.push_back(
                        {isOuter ? FrontFrom({wall, end}, plan) : std::vector{next.wall}, span_.along * aside});
    }
    // Each costs much to try, and a large house has many: rather those in line with its ends.
    const auto distance = [&](const Joint& each) {
        const auto from = [&](Vec2 end) { return std::abs(glm::dot(each.walls[0]->Center() - end, span_.along)); };
        return std::min(from(span_.from), from(span_.to));
    };
    std::ranges::stable_sort(joints, {}, distance);
    if (joints.size() > kMostJoints) joints.resize(kMostJoints);
    // Typed lengths then say on which side, and whether there is a step at all.
    const auto part = [&](const std::vector<Joint>& some) {
        // The shift alone leaves typed lengths wrong; TryAll then lays them all out from the new
        // place. A failure at either step is undone by the Restore around it.
        const auto layOut = [&](float way) {
            const auto move = [&](const Joint& joint) {
                return std::ranges::all_of(joint.walls, [&](const Ref<Wall>& each) {
                    return WallSizes::TryMoveWall(each, joint.offset * way);
                });
            };
            return std::ranges::all_of(some, move) &&
                   PlanLayout::TryAll(level_, Now(metres), PlanLayout::Rounded, PlanStretch::Slanted::Turn);
        };
        return Restore(metres, [&] { return layOut(1); }) || Restore(metres, [&] { return layOut(-1); });
    };
    // One step at a time comes first, and both together only when no single one will do.
    return std::ranges::any_of(joints, [&](const Joint& each) { return part({each}); }) ||
           (joints.size() > 1 && part(joints));
}

// This one comes last.
std::vector<PlanSpan> SpanChange::Now(float metres) const {
    // Spans are found anew because walls may have been split or replaced. Held ones that have gone
    // are left out; if this one has gone the result is empty, which Restore takes as failure.
    // Restore also counts on this one being at the back.
    std::vector<PlanSpan> typed;
    const auto add = [&](const PlanSpan& each, float length) {
        auto now = each.Anew(level_);
        if (!now) return;
        // A step beside it may have parted the side of the room.
        const auto whole = each.face ? PlanSpan::OfLine(*each.face) : std::nullopt;
        // The whole line replaces the piece only if it is longer by less than a step; otherwise it
        // would be another length.
        if (whole && whole->length() - now->length() < PlanLayout::LongestStep) now = whole;
        now->typed = length, typed.push_back(std::move(*now));
    };
    for (const PlanSpan& each : held_) add(each, each.typed);
    if (span_.Anew(level_)) add(span_, metres);
    else typed.clear();
    return typed;
}

// Gives up the width limit, once until GiveUpFronts sets it again. True only if some attempt was
// spoilt by narrowness, so the caller doesn't repeat attempts that would fail the same way. Joints
// are read anew for the plan as it is now.
bool SpanChange::AllowNarrow() {
    if (!std::exchange(keepsWide_, false) || !hasNarrowed_) return false;
    joints_ = PlanLayout::Joints(level_), joins_ = false;
    return true;
}

bool SpanChange::AllowNarrowBesideSlanted() {
    const auto isSlanted = [](const Wall& wall) { return !IsOrthogonal(wall); };
    return !level_.GetLevel().Walls().FindAll(isSlanted).empty() && AllowNarrow();
}

// True at most once per loosening of the fronts. From then on Stretch passes joins_ on to
// ApplyMoves, as it does for plans with typed steps.
bool SpanChange::AllowJoining() { return restoring == 0 && !std::exchange(joins_, true); }

// Setting the others again comes back here. Where they can't all be had, they would undo each other without end.
bool SpanChange::Restore(float metres, const std::function<bool()>& change, bool asRead) {
    // Counts the calls of the whole nest and starts anew with the outermost one, so the limit
    // holds for the sum and not for the depth.
    static int turns = 0;
    if (restoring == 0) turns = 0;
    if (++turns > kMostTurns) return false;
    struct Guard {
        Guard() { restoring++; }
        ~Guard() { restoring--; }
    } guard;
    return PlanEdit::Try([&] {
        if (!change()) return false;
        std::vector<PlanSpan> others = Now(metres);
        if (others.empty()) return false;  // its wall has gone
        const PlanSpan own = others.back();
        others.pop_back();
        // Noted before the others are set, so that a SpanChange built for one of them finds this
        // length among the typed ones and holds it.
        own.SetTyped(metres);
        const auto isNear = [&] { return std::abs(own.SettledLength() - metres) < PlanLayout::Rounded; };
        // A wall that slides past a partition comes into another room, and what was typed for it with it. Of a line
        // that bends only one piece would keep it.
        const auto isLost = [&](const PlanSpan& each) {
            const auto now = each.Anew(level_);
            return (now && now->room != each.room) || each.HasBent();
        };
        // The order matters: the others are set first, then this one once more if that has
        // disturbed it, and only then are the others checked, since setting this one may have
        // moved them again. The checks on rooms, fronts and width come after the last change.
        return WallSizes::Restore(others, asRead) && isNear() && (own.IsAsTyped() || WallSizes::Restore({own})) &&
               std::ranges::all_of(others, asRead ? &PlanSpan::IsSetAsTyped : &PlanSpan::IsAsTyped) &&
               std::ranges::none_of(held_, isLost) && own.Anew(level_) && HasAllRooms() && HasWholeFronts() &&
               IsWideEnough();
    });
}

// Keeps the other rooms in the same row at the length they have now, even if that is no longer
// what was typed, so that the change goes elsewhere. Only for the outermost change and while the
// width limit stands.
bool SpanChange::KeepRow(float metres) {
    if (restoring > 0 || !keepsWide_) return false;
    const Room* own = span_.room.Get();
    if (!own && span_.face)
        for (const auto& beside : level_.Plan().Around(span_.face.Get())) own = beside.room.Get();
    if (!own) return false;
    const int axis = std::abs(span_.along.x) > .5f ? 0 : 1;
    // The extent across the axis: for a change along x, rooms that cover 0 to 4 and 3 to 7 in y
    // overlap by 1 m and so are in one row if that is more than a step.
    const auto spanOf = [&](const Room& room) {
        return FitInside::SpanAlong(level_.Plan().Of(room).shape.shape, axis == 0 ? Vec2(0, 1) : Vec2(1, 0));
    };
    const auto row = spanOf(*own);
    SpanChange change = *this;
    for (const Ref<Room>& room : rooms_) {
        const auto [low, high] = spanOf(*room);
        const bool isInRow = std::min(high, row.second) - std::max(low, row.first) > PlanLayout::LongestStep;
        // Rooms that are as typed are not added here. The others get their present length as if it
        // were typed, in the copy alone.
        auto held = room != own && isInRow ? PlanSpan::Of(*room, level_, axis) : std::nullopt;
        if (held && !held->IsAsTyped()) held->typed = held->SettledLength(), change.held_.push_back(std::move(*held));
    }
    // Without an added length the copy would merely repeat a stretch that was tried before.
    return change.held_.size() > held_.size() && (change.Stretch(metres, true, PlanStretch::Slanted::GoAlong) ||
                                                  change.Stretch(metres, false, PlanStretch::Slanted::GoAlong));
}

// Lets one other typed length go, sets this one, and has Restore set the other again, perhaps with
// different walls. The first pass wants the others exactly; the second, for plans with slanted
// walls, is content with IsSetAsTyped.
bool SpanChange::SetBeforeOthers(float metres) {
    const auto set = [&](const PlanSpan& other, bool asRead) {
        // A slanted wall keeps its length only when it turns.
        const bool isSlanted = glm::min(std::abs(other.along.x), std::abs(other.along.y)) > kAllButStraight;
        const auto slanted = isSlanted ? PlanStretch::Slanted::Turn : PlanStretch::Slanted::GoAlong;
        // If the ends hang together even without the other length, giving it up can't help, and
        // the costly attempt is spared.
        if (Plan(span_.along, slanted, &other).AreTied(span_.from, span_.to)) return false;
        SpanChange alone = *this;
        alone.keepsWide_ = false;  // until that one is set
        std::erase_if(alone.held_, [&](const PlanSpan& each) { return each.Repeats(other); });
        return std::ranges::any_of(std::array{true, false}, [&](bool movesTo) {
            const auto stretch = [&] { return alone.Stretch(metres, movesTo, slanted); };
            return Restore(metres, stretch, asRead);
        });
    };
    const auto setAny = [&](bool asRead) {
        return std::ranges::any_of(held_, [&](const PlanSpan& other) { return set(other, asRead); });
    };
    const auto isSlanted = [](const Wall& wall) { return !IsOrthogonal(wall); };
    return restoring == 0 && (setAny(false) || (!level_.GetLevel().Walls().FindAll(isSlanted).empty() && setAny(true)));
}

bool SpanChange::Rejoin(float metres) {
    // Tried only after an exact rejoin has failed, and not inside another Restore. What the slack
    // takes from other lengths is set again there.
    const auto rejoin = [&](float slack) { return PlanLayout::Rejoin(level_, Now(metres), slack); };
    // Rounded lengths of rooms miss each other by millimetres.
    const auto takeUp = [&] { return restoring == 0 && Restore(metres, [&] { return rejoin(PlanLayout::Rounded); }); };
    return By(
        metres, [&] { return rejoin(PlanLayout::Exact) || takeUp(); }, false);
}

// A slanted wall is cut at another angle when it turns, which changes the length once more: so it takes some rounds,
// each of which must come much nearer: else it would have to turn far for a few millimetres.
bool SpanChange::Stretch(float metres, bool movesTo, PlanStretch::Slanted slanted, float slack) {
    // Found before the edit starts; an empty list means that typed lengths hold the end, and
    // nothing is touched.
    const std::vector<Vec2> ways = WaysOf(slanted);
    const auto& walls = level_.GetLevel().Walls();
    const int count = walls.Count();
    // Walls that typed sizes have parted may come together again.
    const bool hasSteps = !walls.FindAll(std::mem_fn(&Wall::IsTypedStep)).empty();
    return !ways.empty() && PlanEdit::Try([&] {
        PlanEdit edit(level_);
        const auto lack = [&] { return metres - span_.length(); };
        float by = 0, before = INFINITY;
        // Each round puts the plan back and moves by the whole sum so far, so errors don't pile
        // up. From 3.9 to 4: `by` is .1, and if a slanted wall makes that 4.005, the next round
        // moves by .095. A lack of .06 after one of .1 isn't less than half and ends the loop,
        // which then fails below.
        while (std::abs(lack()) > kExact && std::abs(lack()) < before / 2) {
            before = std::abs(lack());
            by += lack();
            edit.Restore();
            Vec2 corner = movesTo ? span_.to : span_.from;
            // The second part starts where the first has taken the corner, and its plan is built
            // from the moved walls. At the `from` end the sign turns, so that a positive `by`
            // lengthens the span at either end.
            for (const Vec2 way : ways) {
                const Vec2 offset = way * (movesTo ? by : -by);
                Plan(Normalized(way), slanted).Move(corner, glm::dot(offset, Normalized(way)));
                corner += offset;
            }
        }
        // More walls than before are refused, unless the plan has typed steps, whose walls may
        // part and join again.
        return std::abs(lack()) < std::max(kRight, slack) && edit.ApplyMoves(hasSteps || joins_) &&
               (hasSteps || walls.Count() <= count) && IsRight(metres, slack);
    });
}

// All typed lengths are solved together instead of moving one end; the judgement is the same as
// for a single move.
bool SpanChange::LayOut(float metres) {
    std::vector<PlanSpan> typed{span_};
    typed[0].typed = metres;
    typed.insert(typed.end(), held_.begin(), held_.end());
    return PlanEdit::Try([&] { return PlanLayout::TryAll(level_, typed) && IsRight(metres); });
}

// Leaves the ends of the span where they are tied and moves the far end of a slanted wall that
// meets one of them. The wall turns, is cut at another angle there, and the length changes a
// little. The far end must not take either end of the span along.
bool SpanChange::TurnAtEnd(float metres, float times) {
    const auto slide = [&](Vec2 end, Vec2 along) {
        const PlanStretch plan = Plan(along, PlanStretch::Slanted::Bend);
        // It may be an end of the length itself.
        const auto isTiedTo = [&](Vec2 other) { return !VectorUtils::Equal(other, end) && plan.AreTied(end, other); };
        return !isTiedTo(span_.from) && !isTiedTo(span_.to) && PlanEdit::Try([&] {
            PlanEdit edit(level_);
            // By the rule of the secant.
            float before = 0, lackBefore = metres - span_.length(), by = lackBefore;
            // The way is limited to `times` the lack and to kTurnsBy; with `times` infinite only
            // the second limit counts.
            const float furthest = std::min(std::abs(by) * times, kTurnsBy);
            for (int round = 0; round < kMostRounds && std::abs(by) < furthest; round++) {
                edit.Restore();
                plan.Move(end, by);
                const float lack = metres - span_.length();
                if (std::abs(lack) < kExact) return edit.ApplyMoves() && IsRight(metres);
                // The last move had no effect on the length, and the next line would divide by
                // zero.
                if (lack == lackBefore) return false;
                // Example: a lack of .01 is first answered with a move of .01. If .006 is left,
                // the next move is .01 + .006 * .01 / .004 = .025, counted from the restored plan.
                const float next = by - lack * (by - before) / (lack - lackBefore);
                before = by, lackBefore = lack, by = next;
            }
            return false;
        });
    };
    const auto isEnd = [&](const WallTip& tip) {
        return VectorUtils::Equal(tip.Point(), span_.from) || VectorUtils::Equal(tip.Point(), span_.to);
    };
    // A wall that goes on in line would get a bend at the joint if it turned, so neither end may
    // have such a neighbour.
    const auto goesOn = [](const WallTip& tip) {
        return std::ranges::any_of(tip.Siblings(),
                                   [&](const WallTip& next) { return AreParallel(*next.wall, *tip.wall); });
    };
    const auto turn = [&](const WallTip& tip) {
        const WallTip far = tip.Other();
        return isEnd(tip) && !goesOn(tip) && !goesOn(far) && (slide(far.Point(), {0, 1}) || slide(far.Point(), {1, 0}));
    };
    const auto isSlanted = [](const Wall& wall) { return !IsOrthogonal(wall); };
    return std::ranges::any_of(level_.GetLevel().Walls().FindAll(isSlanted), [&](const Ref<Wall>& wall) {
        return turn({wall, ClickZone::Start}) || turn({wall, ClickZone::End});
    });
}

// For rooms with slanted walls, where the exact length may be out of reach: is content with one
// that reads as the typed one. If turning a wall isn't enough, another typed length of the same
// room may shift within what it reads as.
bool SpanChange::SetAsRead(float metres) {
    using enum PlanStretch::Slanted;
    const auto isSlanted = [](const Ref<Wall>& wall) { return !IsOrthogonal(*wall); };
    if (!span_.room || std::ranges::none_of(level_.Plan().Of(*span_.room).shape.walls, isSlanted)) return false;
    const float now = span_.SettledLength();
    if (PlanSpan::IsReadAs(now, metres)) return true;
    // Of the lengths that read as `metres`, the one close to the present length needs the least
    // turning; the margin keeps it off the edge, where a small error would make it read
    // differently.
    const float nearest = PlanSpan::NearestRead(metres, now, 2 * PlanLayout::Exact);
    if (TurnAtEnd(nearest, INFINITY)) return true;
    const auto setWithout = [&](const PlanSpan& other) {
        if (other.room != span_.room) return false;
        SpanChange alone = *this;
        // The freed lengths are copied to `others` before they are erased, as they have to be
        // checked after the change.
        const auto freed =
            std::ranges::partition(alone.held_, [&](const PlanSpan& each) { return !each.Repeats(other); });
        const std::vector<PlanSpan> others(freed.begin(), freed.end());
        alone.held_.erase(freed.begin(), freed.end());
        const auto isReadAsTyped = [&](const PlanSpan& each) {
            const auto span = each.Anew(level_);
            const float length = span ? span->SettledLength() : 0;
            if (!PlanSpan::IsReadAs(length, each.typed, PlanLayout::Exact)) return false;
            span->SetTyped(PlanSpan::Held(length, each.typed));
            return true;
        };
        // The typed value comes first, the nearest that reads like it second. The freed lengths
        // are checked inside the same Try, so a failed check also undoes the stretch.
        return std::ranges::any_of(std::array{metres, nearest}, [&](float length) {
            const auto set = [&](PlanStretch::Slanted slanted) {
                return alone.Stretch(length, true, slanted) || alone.Stretch(length, false, slanted);
            };
            return PlanEdit::Try([&] {
                return (set(Turn) || set(GoAlong) || set(Slide) || alone.TurnAtEnd(length)) &&
                       std::ranges::all_of(others, isReadAsTyped);
            });
        });
    };
    return std::ranges::any_of(held_, setWithout);
}

// Takes up a small lack in the walls' depth. With a lack of .004 a wall of .1 becomes .096 and its
// centre moves .002 outwards: the near face goes back by .004, and the far one stays, so the room
// behind keeps its size.
bool SpanChange::Thicken(float metres, bool atTo, float slack) {
    const float lack = metres - span_.length();
    return std::abs(lack) < PlanLayout::Rounded && PlanEdit::Try([&] {
               PlanEdit edit(level_);
               const PlanStretch plan(level_.GetLevel(), span_.along, PlanStretch::Slanted::GoAlong);
               const Vec2 corner = atTo ? span_.to : span_.from;
               // The whole line tied to the corner changes, since a single wall would leave a
               // step. One slanted wall among them, or one that would become thinner than
               // kThinnest, ends the attempt, and Try takes back the depths already set.
               for (const Ref<Wall>& wall : plan.TiedTo(corner)) {
                   const bool isAcross = std::abs(glm::dot(wall->Vector(), span_.along)) < kAcross;
                   if (!isAcross || wall->Depth() - lack < kThinnest) return false;
                   wall->SetDepth(wall->Depth() - lack);
               }
               plan.Move(corner, (atTo ? lack : -lack) / 2);
               return edit.ApplyMoves() && IsRight(metres, slack);
           });
}

// For a wall that would come to lie a few millimetres off another line: it goes into that line,
// and the depth makes up the rest. With 4 asked for and a line .003 further out, it is stretched
// to 4.003 and thickened by .003.
bool SpanChange::ThickenInLine(float metres, bool movesTo) {
    const Vec2 outwards = movesTo ? span_.along : -span_.along;
    const Vec2 place = (movesTo ? span_.to : span_.from) + outwards * (metres - span_.length());
    float more = PlanEdit::ShortestKept;
    for (const Wall* wall : level_.GetLevel().Walls()) {
        const float lack = glm::dot(wall->Start() - place, outwards);
        const bool isAcross = std::abs(glm::dot(wall->Vector(), outwards)) < kAcross;
        if (isAcross && std::abs(lack) > kRight && std::abs(lack) < std::abs(more)) more = lack;
    }
    return std::abs(more) < PlanEdit::ShortestKept && PlanEdit::Try([&] {
               const bool isThere = std::abs(metres + more - span_.length()) < kRight;
               if (!isThere && !Stretch(metres + more, movesTo, PlanStretch::Slanted::GoAlong)) return false;
               const auto now = span_.Anew(level_);
               // The plan has changed, so a new SpanChange reads it afresh. Either end may take
               // the thickness, the moved one first.
               return now && std::ranges::any_of(std::array{movesTo, !movesTo}, [&](bool atTo) {
                          return SpanChange(level_, *now).Thicken(metres, atTo);
                      });
           });
}

// Here the centre line stays and both faces give way, hence twice the lack: a wall of .1 with a
// lack of .005 would need .09. It is done only if a wall going on in line has that depth, which is
// then taken over exactly.
bool SpanChange::ThickenAsNext(float metres, bool atTo) {
    const float lack = metres - span_.length();
    const Vec2 corner = atTo ? span_.to : span_.from;
    return span_.room && std::abs(lack) < PlanLayout::Rounded && PlanEdit::Try([&] {
               PlanEdit edit(level_);
               // Goes through a copy of the list, since the shape belongs to the plan that is
               // being changed.
               for (const Ref<Wall>& wall : std::vector(level_.Plan().Of(*span_.room).shape.walls)) {
                   const bool isAcross = std::abs(glm::dot(wall->Vector(), span_.along)) < kAcross;
                   if (!isAcross || std::abs(glm::dot(wall->Center() - corner, span_.along)) > kRight) continue;
                   const float depth = wall->Depth() - 2 * lack;
                   for (const ClickZone end : {ClickZone::Start, ClickZone::End})
                       for (const WallTip& next : WallTip{wall, end}.Siblings())
                           if (AreParallel(*next.wall, *wall) && std::abs(next.wall->Depth() - depth) < kRight)
                               wall->SetDepth(next.wall->Depth());
               }
               return edit.ApplyMoves() && IsRight(metres);
           });
}

// Corrections of millimetres by depth, from the least visible on: the depth of the next wall, then
// another typed length that gives way and is mended by thickening, then this length itself.
bool SpanChange::ThickenBeside(float metres) {
    if (std::abs(metres - span_.length()) >= PlanLayout::Rounded) return false;
    if (ThickenAsNext(metres, false) || ThickenAsNext(metres, true)) return true;
    constexpr auto kGoAlong = PlanStretch::Slanted::GoAlong;
    const auto& walls = level_.GetLevel().Walls();
    const int before = walls.Count();
    // `change` is taken by value, so each use starts from its own copy. The wall count is compared
    // with that from before the first attempt, which rules out steps left by setting other lengths
    // again.
    const auto thicken = [&](SpanChange change, float length) {
        const auto thickenAt = [&](bool atTo) {
            const auto thickenOne = [&] { return change.Thicken(length, atTo, PlanLayout::Rounded); };
            return PlanEdit::Try([&] { return change.Restore(length, thickenOne) && walls.Count() <= before; });
        };
        return thickenAt(false) || thickenAt(true);
    };
    const auto giveTo = [&](const PlanSpan& other) {
        if (Plan(span_.along, kGoAlong, &other).AreTied(span_.from, span_.to)) return false;
        SpanChange alone = *this;
        std::erase_if(alone.held_, [&](const PlanSpan& each) { return each.Repeats(other); });
        return PlanEdit::Try([&] {
            if (!alone.Stretch(metres, true, kGoAlong) && !alone.Stretch(metres, false, kGoAlong)) return false;
            // Has to be noted before the new SpanChange is built below, which then holds this
            // length while the other one is mended.
            span_.SetTyped(metres);
            const auto now = other.Anew(level_);
            return now && thicken({level_, *now}, other.typed);
        });
    };
    if (std::ranges::any_of(held_, giveTo)) return true;
    // Slanted walls rather turn a little, unless one has just done so for another length.
    const bool mayTurn = !walls.FindAll([](const Wall& wall) { return !IsOrthogonal(wall); }).empty();
    // With slanted walls the outermost call leaves the matter to the attempts that follow; inside
    // a Restore thickening is allowed.
    return (restoring > 0 || !mayTurn) && thicken(*this, metres);
}

// Runs a change made by the caller under the same judgement as the others. The count of walls is
// taken before and read again afterwards, so a step shows as an additional wall.
bool SpanChange::By(float metres, const std::function<bool()>& change, bool mayAddWalls) {
    const auto& walls = level_.GetLevel().Walls();
    const int before = walls.Count();
    return PlanEdit::Try([&] { return change() && (mayAddWalls || walls.Count() <= before) && IsRight(metres); });
}

// Remembers that narrowness occurred even when it is allowed, for AllowNarrow to ask later.
bool SpanChange::IsWideEnough() {
    const bool isNarrow = PlanLayout::CountNarrow(level_, span_.room.Get()) > narrow_;
    hasNarrowed_ |= isNarrow;
    return !isNarrow || !keepsWide_;
}

// The common judgement after a change. Walls that have gone are passed over in the checks for
// joints and straight walls; those still there must not have grown into a notch or become slanted.
bool SpanChange::IsRight(float metres, float slack) {
    const auto isNotch = [&](const Ref<Wall>& joint) {
        return joint->Length() > PlanLayout::LongestStep && level_.GetLevel().Walls().Contains(joint);
    };
    const auto isCrooked = [&](const Ref<Wall>& wall) {
        return !IsOrthogonal(*wall) && level_.GetLevel().Walls().Contains(wall);
    };
    if (!HasAllRooms() || !HasWholeFronts() || std::ranges::any_of(joints_, isNotch) ||
        std::ranges::any_of(straight_, isCrooked))
        return false;
    // Another wall has taken its place.
    if (span_.face && !AbstractController::For<WallSideController>(span_.face.Get())) return false;
    // A held length is broken if it is neither as typed nor within the slack and unbent. Where a
    // step has cut its wall, the whole line may still answer for it.
    const auto broken = std::ranges::find_if(held_, [&](const PlanSpan& each) {
        const bool isNear = std::abs(each.SettledLength() - each.typed) <= slack && !each.HasBent();
        if (each.IsAsTyped() || isNear) return false;
        const auto line = each.face ? PlanSpan::OfLine(*each.face) : std::nullopt;  // a step has divided its wall
        return !line || !line->IsAsTyped();
    });
    // The first room found is kept, so later attempts don't change what is reported.
    if (broken != held_.end() && !against_) against_ = broken->room;
    const bool isSet = std::abs(span_.SettledLength() - metres) < std::max(kRight, slack) && !span_.HasBent();
    // IsWideEnough comes last on purpose: hasNarrowed_ is then set only where the rest was right,
    // and so AllowNarrow knows that the width alone was in the way.
    return broken == held_.end() && isSet && IsWideEnough();
}

}  // namespace app
