#include "app/editor/plan2d/PlanLayout.h"

#include <algorithm>
#include <functional>
#include <numeric>
#include <ranges>

#include "app/editor/plan2d/PlanEdit.h"
#include "app/editor/plan2d/WallSiblings.h"
#include "app/editor/plan2d/WallSizes.h"
#include "app/editor/plan2d/WallsBefore.h"
#include "document/core/VectorUtils.h"
#include "document/model/FloorOutline.h"

namespace app {

namespace {

constexpr float kUnlike = .025f, kSame = 5e-4f, kAcross = 1e-3f, kTurned = .05f;

// Between two walls that could be in line. Those that a hand has made are locked.
bool IsStep(const Wall& wall) {
    if (wall.Locked() || wall.Length() > PlanLayout::LongestStep || !IsOrthogonal(wall)) return false;
    std::array<std::vector<Vec2>, 2> ways;
    for (const ClickZone end : {ClickZone::Start, ClickZone::End})
        for (const WallTip& tip : WallTip{&const_cast<Wall&>(wall), end}.Siblings())
            if (AreSquare(*tip.wall, wall)) ways[end == ClickZone::End].push_back(tip.Outwards());
    return !ways[0].empty() && !ways[1].empty() && std::ranges::all_of(ways[0], [&](Vec2 one) {
        return std::ranges::all_of(ways[1], [&](Vec2 other) { return glm::dot(one, other) < 0; });
    });
}

// From its start to its end where it belongs. Two walls have their middles in line, but an outer one and the thinner
// one that goes on from it their faces: on the side where no other wall stands, which is one room's.
float WantedLength(const Wall& step, int axis, LevelPlan& plan) {
    std::array<const Wall*, 2> ends{};
    bool hasLow = false, hasHigh = false;
    for (const ClickZone end : {ClickZone::Start, ClickZone::End})
        for (const WallTip& tip : WallTip{&const_cast<Wall&>(step), end}.Siblings()) {
            if (AreSquare(*tip.wall, step)) ends[end == ClickZone::End] = tip.wall.Get();
            else (tip.Outwards()[axis] > 0 ? hasHigh : hasLow) = true;
        }
    const float more = (ends[1]->Depth() - ends[0]->Depth()) / 2;
    const Wall &thick = *ends[more > 0], &thin = *ends[more <= 0];
    const bool isJoint = std::abs(more) > kUnlike && plan.IsExteriorWall(thick) && !plan.IsExteriorWall(thin);
    return !isJoint || hasLow == hasHigh ? 0 : hasHigh ? -more : more;
}

// Neither a step nor a slanted wall can change what a length is measured to.
bool IsPlain(const Level& level) {
    const auto isOther = [](const Wall& wall) {
        return wall.Length() <= PlanLayout::LongestStep || !IsOrthogonal(wall);
    };
    return level.Walls().FindAll(isOther).empty();
}

// Within a line, at whose two sides other walls end.
bool GoesOn(Wall& wall) {
    return std::ranges::all_of(std::array{ClickZone::Start, ClickZone::End}, [&](ClickZone end) {
        return std::ranges::any_of(WallTip{&wall, end}.Siblings(),
                                   [&](const WallTip& tip) { return AreParallel(*tip.wall, wall); });
    });
}

// The ends of a step have passed each other: the walls in its line now meet it at its other ends.
void GoOnBeyond(Wall& step) {
    std::vector<std::pair<WallTip, Vec2>> moves;
    for (const ClickZone end : {ClickZone::Start, ClickZone::End}) {
        const WallTip own{&step, end};
        for (const WallTip& tip : own.Siblings())
            if (AreParallel(*tip.wall, step) && glm::dot(tip.Outwards(), own.Outwards()) > 0)
                moves.emplace_back(tip, own.Other().Point());
    }
    for (const auto& [tip, place] : moves) tip.MoveTo(place);
}

// After walls have changed.
std::vector<PlanSpan> Anew(const std::vector<PlanSpan>& typed, LevelController& level) {
    std::vector<PlanSpan> again;
    for (const PlanSpan& each : typed)
        if (auto now = each.Anew(level)) now->typed = each.typed, again.push_back(std::move(*now));
    return again;
}

// With the lengths of rooms that a hand has changed after they were typed: they are meant.
std::vector<PlanSpan> WithChanged(std::vector<PlanSpan> typed, LevelController& level) {
    for (const Room* room : level.GetLevel().Rooms())
        for (const int axis : {0, 1}) {
            auto span = room->TypedSize()[axis] > 0 ? PlanSpan::Of(*room, level, axis) : std::nullopt;
            const auto isSame = [&](const PlanSpan& each) { return each.Repeats(*span); };
            if (!span || span->IsAsTyped() || std::ranges::any_of(typed, isSame)) continue;
            span->typed = span->SettledLength(), typed.push_back(std::move(*span));
        }
    return typed;
}

// Typed lengths still hold both lines that it parts. Else it is what a hand has left, and so is meant.
bool IsHeld(const Wall& step, const Level& level, const std::vector<PlanSpan>& typed) {
    const PlanStretch plan(level, step.Vector(), PlanStretch::Slanted::GoAlong);
    return std::ranges::all_of(std::array{step.Start(), step.End()}, [&](Vec2 corner) {
        return std::ranges::any_of(typed, [&](const PlanSpan& each) {
            return std::abs(glm::dot(each.along, step.Vector())) > 1 - kAcross &&
                   (plan.AreTied(corner, each.from) || plan.AreTied(corner, each.to));
        });
    });
}

// The shorter of the two lines that it parts comes to the other one, whatever was typed.
bool Close(const Wall& step, LevelController& level) {
    PlanEdit edit(level);
    const PlanStretch plan(level.GetLevel(), step.Vector(), PlanStretch::Slanted::GoAlong);
    const auto lengthAt = [&](Vec2 corner) {
        float length = 0;
        for (const Ref<Wall>& wall : plan.TiedTo(corner)) length += wall->Length();
        return length;
    };
    const bool movesEnd = lengthAt(step.End()) < lengthAt(step.Start());
    plan.Move(movesEnd ? step.End() : step.Start(), movesEnd ? -step.Length() : step.Length());
    return edit.ApplyMoves(true);
}

// Steps go only where no room gets too narrow to walk through for it.
bool TryTidy(const LevelController& level, const std::function<bool()>& change) {
    return PlanEdit::Try(
        [&, narrow = PlanLayout::CountNarrow(level)] { return change() && PlanLayout::CountNarrow(level) <= narrow; });
}

}  // namespace

int PlanLayout::CountNarrow(const LevelController& level, const Room* except) {
    constexpr float kNarrow = .8f;  // metres
    int narrow = 0;
    for (const Room* room : level.GetLevel().Rooms())
        if (const auto* shown = AbstractController::For<AbstractRoomController>(room); shown && room != except)
            for (const int axis : {0, 1}) {
                const float size = Vec2(shown->Size())[axis];
                narrow += size < kNarrow && std::abs(room->TypedSize()[axis] - size) > kUnlike;
            }
    return narrow;
}

bool PlanLayout::TryTyped(LevelController& level, const std::function<bool()>& set) {
    return PlanEdit::Try([&] {
        WallsBefore before(level);
        if (!set()) return false;
        before.NoteSteps();
        CloseSteps(level);
        if (TypeAnew(level)) before.NoteSteps();
        LineUpFaces(level);
        before.JoinPieces();
        before.MoveFurniture();
        return before.MovePicture();
    });
}

bool PlanLayout::TryAll(LevelController& level, const std::vector<PlanSpan>& typed, float slack, Slanted slanted) {
    // A face beside a step ends at another corner than its room does: they agree only once the step has gone.
    if (Try(level, typed, slack, true, Slanted::GoAlong)) return true;
    if (IsPlain(level.GetLevel())) return false;
    // What was taken back, or has moved, has other steps and corners.
    const auto tryAgain = [&](float within, Slanted how) {
        const auto again = Anew(typed, level);
        return again.size() == typed.size() && Try(level, again, within, false, how);
    };
    if (tryAgain(slack, Slanted::GoAlong)) return true;
    // A wall that turns is cut at another angle, which changes lengths once more, though by much less.
    return slanted == Slanted::Turn && PlanEdit::Try([&] {
               return tryAgain(kTurned, slanted) && tryAgain(kTurned, slanted) && tryAgain(slack, slanted);
           });
}

std::vector<Ref<Wall>> PlanLayout::Joints(LevelController& level) {
    return level.GetLevel().Walls().FindAll([&](const Wall& wall) {
        return IsStep(wall) && WantedLength(wall, std::abs(wall.Vector().x) < .5f, level.Plan()) != 0;
    });
}

// What a length is measured to changes by less than a step. To try it out costs much.
bool PlanLayout::AllowClosing(LevelController& level, const std::vector<Ref<Wall>>& steps,
                              const std::vector<PlanSpan>& typed) {
    return std::ranges::all_of(std::array{0, 1}, [&](int axis) {
        PlanLayout layout(level.GetLevel(), axis, typed, Slanted::GoAlong);
        for (const Ref<Wall>& step : steps)
            layout.Place(layout.CornerAt(step->Start()), layout.CornerAt(step->End()),
                         step->Start()[axis] - step->End()[axis]);
        for (const PlanSpan& span : typed) layout.Place(span);
        return std::ranges::all_of(typed, [&](const PlanSpan& span) { return layout.Fits(span, LongestStep); });
    });
}

// Without the steps there are fewer corners that hold each other.
bool PlanLayout::Rejoin(LevelController& level, const std::vector<PlanSpan>& typed, float slack) {
    using Steps = std::vector<Ref<Wall>>;
    const auto& walls = level.GetLevel().Walls();
    const int before = walls.Count();
    // A short one may be the joint of a thick and a thin wall.
    const Steps all = walls.FindAll([&](const Wall& wall) {
        return wall.IsTypedStep() && wall.Length() > LongestStep && IsHeld(wall, level.GetLevel(), typed);
    });
    std::vector<Steps> some{all};
    const auto add = [&](const auto& isMeant) {
        Steps steps;
        std::ranges::copy_if(all, std::back_inserter(steps), [&](const Ref<Wall>& wall) { return isMeant(*wall); });
        if (!std::ranges::count(some, steps)) some.push_back(steps);
    };
    // Another length may still be wrong. Rooms that are shifted have two steps that are alike.
    for (const Ref<Wall>& step : all) {
        const auto isAlong = [&](const Wall& wall) { return AreParallel(wall, *step); };
        add(isAlong);
        add([&](const Wall& wall) { return isAlong(wall) && std::abs(wall.Length() - step->Length()) < kAcross; });
    }
    const std::vector<PlanSpan> kept = WithChanged(typed, level);
    return !all.empty() && std::ranges::any_of(some, [&](const Steps& steps) {
        const auto close = [&](const Ref<Wall>& step) { return !walls.Contains(step) || Close(*step, level); };
        return AllowClosing(level, steps, kept) && PlanEdit::Try([&] {
                   if (!std::ranges::all_of(steps, close)) return false;
                   const auto now = Anew(kept, level);
                   return now.size() == kept.size() && TryAll(level, now, slack) && walls.Count() < before;
               });
    });
}

void PlanLayout::LineUpFaces(LevelController& level) {
    for (const PlanSpan& span : PlanSpan::Typed(level))
        while (!span.face && LineUpFaces(level, *span.room, span.along)) {
        }
}

bool PlanLayout::LineUpFaces(LevelController& level, const Room& room, Vec2 along) {
    struct Joint {
        Ref<Wall> wall;  // that parts from the other one
        Vec2 way;
    };
    LevelPlan& plan = level.Plan();
    const std::vector<Ref<Wall>>& walls = plan.Of(room).shape.walls;
    // Where its face is, and on which side the room.
    const auto faceOf = [&](const Wall& wall) {
        const bool isAhead = plan.RoomAt(wall.Center() + along * (wall.Depth() / 2 + .05f)).Get() == &room;
        return std::pair(glm::dot(wall.Center(), along) + (isAhead ? .5f : -.5f) * wall.Depth(), isAhead);
    };
    std::vector<Joint> joints;
    const auto consider = [&](const Ref<Wall>& thick, const Ref<Wall>& thin, float furthest) {
        if (thick->Depth() - thin->Depth() < 2 * kUnlike || !AreParallel(*thick, *thin) ||
            std::abs(glm::dot(thick->Vector(), along)) > kAcross || !plan.IsExteriorWall(*thick) ||
            plan.IsExteriorWall(*thin))
            return;
        const auto [place, isAhead] = faceOf(*thick);
        const auto [other, isOtherAhead] = faceOf(*thin);
        const Vec2 way = along * (other - place);
        if (isAhead == isOtherAhead && std::abs(other - place) > kSame && std::abs(other - place) <= furthest)
            joints.push_back({thick, way}), joints.push_back({thin, -way});
    };
    for (size_t i = 0, count = walls.size(); i < count; i++) {
        // There may be a step between them. One that a hand has made stays, unless it all but brings the faces in line.
        const Wall& between = *walls[(i + 1) % count];
        const bool hasStep = between.Length() <= LongestStep;
        const float furthest = hasStep && between.Locked() ? kUnlike : LongestStep;
        const Ref<Wall>&one = walls[i], &next = walls[(i + 1 + hasStep) % count];
        consider(one, next, furthest), consider(next, one, furthest);
    }
    const auto corners = [&] {
        const RoomShape& now = level.Plan().Of(room).shape;
        return FloorOutline(now.shape, DepthsOf(now.walls)).Corners().size();
    };
    const auto stepsInFronts = [&] {
        return level.GetLevel()
            .Walls()
            .FindAll(
                [&](const Wall& wall) { return wall.Length() <= LongestStep && level.Plan().IsExteriorWall(wall); })
            .size();
    };
    const size_t cornersBefore = corners(), stepsBefore = stepsInFronts();
    const std::vector<PlanSpan> typed = PlanSpan::Typed(level);
    const auto isHeld = [&](const PlanSpan& each) { return each.IsHeld(level); };
    return std::ranges::any_of(joints, [&](const Joint& joint) {
        return PlanEdit::Try([&] {
            if (!WallSizes::TryMoveWall(joint.wall, joint.way)) return false;
            const auto now = PlanSpan::Typed(level);
            return now.size() == typed.size() && TryAll(level, now) && std::ranges::all_of(typed, isHeld) &&
                   corners() < cornersBefore && stepsInFronts() <= stepsBefore;
        });
    });
}

void PlanLayout::CloseSteps(LevelController& level) {
    TryTidy(level, [&] { return Rejoin(level, PlanSpan::Typed(level)); });
    const auto& walls = level.GetLevel().Walls();
    const int count = walls.Count();
    if (walls.FindAll(IsStep).empty()) return;
    TryTidy(level, [&] { return TryAll(level, PlanSpan::Typed(level)) && walls.Count() < count; });
}

// As if nothing had ever been mistyped. What a hand has changed since stays.
bool PlanLayout::TypeAnew(LevelController& level) {
    const auto& walls = level.GetLevel().Walls();
    const auto typed = PlanSpan::Typed(level);
    const auto findSteps = [&] {
        const std::vector<Ref<Wall>> joints = Joints(level);
        return walls.FindAll([&](const Wall& wall) {
            return wall.IsTypedStep() && !std::ranges::count(joints, &wall, &Ref<Wall>::Get) &&
                   IsHeld(wall, level.GetLevel(), typed);
        });
    };
    const auto steps = findSteps();
    if (steps.empty() || WithChanged(typed, level).size() > typed.size() || !AllowClosing(level, steps, typed))
        return false;
    return TryTidy(level, [&] {
        const auto close = [&](const Ref<Wall>& step) { return !walls.Contains(step) || Close(*step, level); };
        if (!std::ranges::all_of(steps, close)) return false;
        const auto now = Anew(typed, level);
        for (const PlanSpan& each : now) each.SetTyped(0);
        const auto type = [](const PlanSpan& each) {
            if (!WallSizes::Restore({each})) return false;
            each.SetTyped(each.typed);
            return true;
        };
        return now.size() == typed.size() && std::ranges::all_of(now, type) &&
               std::ranges::all_of(now, &PlanSpan::IsAsTyped) && findSteps().size() < steps.size();
    });
}

// Lengths that contradict others are passed over: whether all have what was typed shows in the end.
bool PlanLayout::Try(LevelController& level, const std::vector<PlanSpan>& typed, float slack, bool closesStepsFirst,
                     Slanted slanted) {
    const bool isPlain = IsPlain(level.GetLevel());
    return PlanEdit::Try([&] {
        PlanEdit edit(level);
        std::array layouts{PlanLayout(level.GetLevel(), 0, typed, slanted),
                           PlanLayout(level.GetLevel(), 1, typed, slanted)};
        for (PlanLayout& layout : layouts) {
            const auto place = [&](bool isRoom) {
                for (const PlanSpan& span : typed)
                    if (isRoom == !span.face) layout.Place(span);
            };
            place(true);
            if (closesStepsFirst) layout.PlaceInLine(level.Plan());
            place(false);
            layout.PlaceInLine(level.Plan());
            layout.Settle();
            const auto fits = [&](const PlanSpan& span) { return layout.Fits(span, slack); };
            if (isPlain && !std::ranges::all_of(typed, fits)) return false;  // before anything moves, which costs much
        }
        const auto placeOf = [&](size_t corner) {
            return layouts[0].corners_[corner] + Vec2(layouts[0].ways_[corner], layouts[1].ways_[corner]);
        };
        std::vector<Ref<Wall>> turned;
        for (const auto& [wall, start, end] : layouts[0].walls_)
            if (glm::dot(placeOf(end) - placeOf(start), wall->Vector()) < 0) {
                if (wall->Length() > LongestStep && !GoesOn(*wall)) return false;
                turned.push_back(wall);
            }
        for (const auto& [wall, start, end] : layouts[0].walls_) wall->SetStartEnd(placeOf(start), placeOf(end));
        for (const Ref<Wall>& step : turned) GoOnBeyond(*step);
        return edit.ApplyMoves() && std::ranges::all_of(typed, [&](const PlanSpan& each) {
                   const std::optional<PlanSpan> now = isPlain ? std::optional(each) : each.Anew(level);
                   return now && std::abs(now->SettledLength() - each.typed) < slack;
               });
    });
}

PlanLayout::PlanLayout(const Level& level, int axis, const std::vector<PlanSpan>& typed, Slanted slanted)
    : axis_(axis) {
    const auto add = [&](Vec2 point) {
        const size_t corner = CornerAt(point);
        if (corner == corners_.size()) corners_.push_back(point);
        return corner;
    };
    for (const Ref<Wall>& wall : level.GetFullHeightWalls(level))
        walls_.push_back({wall, add(wall->Start()), add(wall->End())});
    parts_.resize(corners_.size()), ways_.resize(corners_.size());
    std::iota(parts_.begin(), parts_.end(), size_t(0));
    // What runs across the axis moves as a whole, and what is slanted if that goes along.
    for (const auto& [wall, start, end] : walls_)
        if (IsOrthogonal(*wall) ? std::abs(wall->Vector()[axis]) < .5f : slanted == Slanted::GoAlong)
            Place(start, end, 0);
    std::vector<bool> holds(corners_.size());
    for (const PlanSpan& span : typed)
        for (const Vec2 end : {span.from, span.to})
            if (const size_t corner = CornerAt(end); corner < corners_.size() && std::abs(span.along[axis]) > 1e-3f)
                holds[parts_[corner]] = true;
    for (const size_t part : parts_) isTyped_.push_back(holds[part]);
}

size_t PlanLayout::CornerAt(Vec2 point) const {
    return size_t(std::ranges::find_if(corners_, [&](Vec2 each) { return VectorUtils::Equal(each, point); }) -
                  corners_.begin());
}

void PlanLayout::Place(size_t from, size_t to, float more) {
    if (std::max(from, to) >= corners_.size() || parts_[from] == parts_[to]) return;
    const size_t part = parts_[to];
    const float by = ways_[from] + more - ways_[to];
    for (size_t i = 0; i < corners_.size(); i++)
        if (parts_[i] == part) parts_[i] = parts_[from], ways_[i] += by;
}

void PlanLayout::Place(const PlanSpan& span) {
    const float along = span.along[axis_];
    if (std::abs(along) > 1e-3f)
        Place(CornerAt(span.from), CornerAt(span.to), (span.typed - span.SettledLength()) * along);
}

bool PlanLayout::Fits(const PlanSpan& span, float slack) const {
    const size_t from = CornerAt(span.from), to = CornerAt(span.to);
    const float along = span.along[axis_];
    return std::max(from, to) >= corners_.size() || std::abs(along) < .5f ||
           std::abs(ways_[to] - ways_[from] - (span.typed - span.SettledLength()) * along) < std::max(1e-3f, slack);
}

// A recess or a shaft, at whose back or front no typed length ends, was never in line.
void PlanLayout::PlaceInLine(LevelPlan& plan) {
    for (const auto& [wall, start, end] : walls_)
        if (std::abs(wall->Vector()[axis_]) > .5f && isTyped_[start] && isTyped_[end] && IsStep(*wall)) {
            const float now = corners_[end][axis_] - corners_[start][axis_];
            Place(start, end, WantedLength(*wall, axis_, plan) - now);
        }
}

void PlanLayout::Settle() {
    struct Walls {
        size_t part;
        float way, length;
    };
    std::vector<Walls> together;  // that move as a whole, and by the same
    for (const auto& [wall, start, end] : walls_) {
        if (parts_[start] != parts_[end] || std::abs(ways_[end] - ways_[start]) > kSame) continue;
        const auto isSame = [&](const Walls& each) {
            return each.part == parts_[start] && std::abs(each.way - ways_[start]) < kSame;
        };
        const auto found = std::ranges::find_if(together, isSame);
        if (found == together.end()) together.push_back({parts_[start], ways_[start], wall->Length()});
        else found->length += wall->Length();
    }
    std::ranges::stable_sort(together, std::greater(), &Walls::length);
    std::vector<float> stays(corners_.size());
    for (const Walls& each : together | std::views::reverse) stays[each.part] = each.way;
    for (size_t i = 0; i < corners_.size(); i++) ways_[i] -= stays[parts_[i]];
}

}  // namespace app
