#include "app/editor/plan2d/WallSizes.h"

#include <algorithm>

#include "app/editor/plan2d/DepthChange.h"
#include "app/editor/plan2d/PlanLayout.h"
#include "app/editor/plan2d/RoomSizes.h"
#include "app/editor/plan2d/SpanChange.h"
#include "app/editor/plan2d/TypedSizes.h"
#include "app/editor/plan2d/WallMover.h"
#include "app/state/EditorHelper.h"
#include "document/core/VectorUtils.h"

namespace app {

namespace {

constexpr float kSame = 1e-4f, kAlike = .05f;  // metres

Ref<WallController> ControllerOf(const Ref<Wall>& wall) { return AbstractController::For<WallController>(wall.Get()); }

// What holds an end, the strongest first: a square outer wall, a locked one, a square one.
std::array<bool, 3> HoldsAt(const WallTip& at) {
    std::array<bool, 3> holds{};
    for (const WallTip& tip : at.Siblings()) {
        const auto shown = ControllerOf(tip.wall);
        const bool isSquare = AreSquare(*tip.wall, *at.wall);
        holds[0] |= isSquare && shown && shown->IsExteriorWall();
        holds[1] |= tip.wall->Locked();
        holds[2] |= isSquare;
    }
    return holds;
}

// Of the two ends of a length, the one that is held less comes first. For one that meets nothing no other wall moves.
std::vector<WallTip> InTurn(const WallTip& start, const WallTip& end) {
    if (const bool isFree = end.Siblings().empty(); isFree != start.Siblings().empty()) return {isFree ? end : start};
    const auto atStart = HoldsAt(start), atEnd = HoldsAt(end);
    if (atStart != atEnd || !atStart[2]) return atStart > atEnd ? std::vector{end, start} : std::vector{start, end};
    // Held alike: rather an alcove's back than the front of the house.
    const auto takesAlong = [](const WallTip& at) {
        const Level& level = ControllerOf(at.wall)->ParentLevel()->GetLevel();
        float sum = 0;
        for (const auto& wall : PlanStretch(level, at.wall->Vector(), PlanStretch::Slanted::Turn).TiedTo(at.Point()))
            sum += wall->Length();
        return sum;
    };
    return takesAlong(start) < takesAlong(end) - .1f ? std::vector{start, end} : std::vector{end, start};
}

// The wall, and those that go on in its line along the same room, up to one of another thickness: there a step may
// bring their faces into line.
std::vector<Ref<Wall>> SideOf(const Ref<Room>& room, const WallTip& from) {
    std::vector<Ref<Wall>> side{from.wall};
    if (!room) return side;
    const auto around = ControllerOf(from.wall)->ParentLevel()->Plan().Of(*room).shape.walls;
    for (WallTip at = from.Other();;) {
        const auto siblings = at.Siblings();
        const auto next = std::ranges::find_if(siblings, [&](const WallTip& tip) {
            return AreParallel(*tip.wall, *at.wall) && std::abs(tip.wall->Depth() - at.wall->Depth()) < kAlike &&
                   std::ranges::count(around, tip.wall) > 0 && !std::ranges::count(side, tip.wall);
        });
        if (next == siblings.end()) return side;
        side.push_back(next->wall);
        at = next->Other();
    }
}

bool TryEnds(PlanSpan span, std::vector<WallTip> ends, float length, Ref<Room>* against) {
    if (!(length >= PlanEdit::ShortestKept)) return false;
    LevelController& level = *ControllerOf(ends[0].wall)->ParentLevel();
    const Ref<Room> room = span.room;
    const float now = span.length(), growth = length - now;
    if (std::abs(growth) < kSame) return true;  // it is only held from now on
    const auto left = span.room ? PlanSpan::LeftOfTyped(*span.room, level) : std::vector<PlanSpan>();
    const auto isTo = [to = span.to](const WallTip& end) { return VectorUtils::Equal(end.Point(), to); };
    SpanChange change(level, std::move(span));
    std::ranges::stable_sort(ends, {}, [&](const WallTip& end) { return change.TakesTypedAlong(isTo(end)); });

    // A square neighbour goes alone, out of its line, with all of that side of the room: what was typed beside it holds
    // the others.
    const auto step = [&](const WallTip& tip, bool mayAddWalls) {
        return std::ranges::any_of(tip.Siblings(), [&](const WallTip& next) {
            const auto move = [&] {
                return std::ranges::all_of(SideOf(room, next), [&](const Ref<Wall>& wall) {
                    return WallSizes::TryMoveWall(wall, tip.Outwards() * growth);
                });
            };
            return AreSquare(*next.wall, *tip.wall) && change.By(length, move, mayAddWalls);
        });
    };
    using Slanted = PlanStretch::Slanted;
    const auto stretch = [&](Slanted slanted, bool leavesRoom) {
        return std::ranges::any_of(ends, [&](const WallTip& end) {
            // An inner wall goes past those that meet its line from the other side, rather than the house.
            const auto pass = [&] { return slanted == Slanted::Turn && !HoldsAt(end)[0] && step(end, false); };
            return PlanEdit::Try([&] {
                return (change.Stretch(length, isTo(end), slanted) || pass()) &&
                       (!leavesRoom || std::ranges::all_of(left, &PlanSpan::IsAsTyped));
            });
        });
    };
    // Rather the end that leaves the room what was typed for it before it got this wall.
    const auto stretchAs = [&](Slanted slanted) { return stretch(slanted, true) || stretch(slanted, false); };
    const auto turn = [&](Slanted slanted) {
        return std::ranges::any_of(
            ends, [&](const WallTip& end) { return change.StretchAndRestore(length, isTo(end), slanted); });
    };
    // Rather back into line than out of another one, and that rather not far into a typed room.
    const auto steps = [&](bool mayAddWalls) {
        auto inTurn = ends;
        if (mayAddWalls && std::abs(growth) > kAlike)
            std::ranges::stable_sort(inTurn, {}, [&](const WallTip& end) {
                return std::ranges::any_of(end.Siblings(), [&](const WallTip& next) {
                    return AreSquare(*next.wall, *end.wall) && change.IsBesideTyped(*next.wall);
                });
            });
        return std::ranges::any_of(inTurn, [&](const WallTip& end) { return step(end, mayAddWalls); });
    };
    const auto move = [&] {
        return change.Rejoin(length) || change.KeepUnlike(length) || stretchAs(Slanted::Turn) ||
               stretchAs(Slanted::GoAlong) || stretchAs(Slanted::Slide);
    };
    const auto set = [&] {
        return move() || (change.AllowNarrowBesideSlanted() && move()) || change.LayOut(length) ||
               change.TurnAtEnd(length) || turn(Slanted::Swing) || turn(Slanted::Bend) || steps(false) ||
               change.ThickenBeside(length) || change.SetAsRead(length) || change.StepWhereThinner(length) ||
               steps(true) ||
               std::ranges::any_of(ends, [&](const WallTip& end) { return change.ThickenInLine(length, isTo(end)); });
    };
    const auto setAnyhow = [&] {
        return change.KeepFronts(move, set) || (change.AllowNotches() && set()) ||
               (change.AllowJoining() && (stretchAs(Slanted::Turn) || stretchAs(Slanted::GoAlong))) ||
               change.KeepRow(length) || change.SetBeforeOthers(length);
    };
    const bool isDone = setAnyhow() || (change.AllowNarrow() && setAnyhow()) || PlanSpan::IsReadAs(now, length);
    if (!isDone && against) *against = change.Against();
    return isDone;
}

std::optional<PlanSpan> SpanOf(const Ref<Wall>& wall, bool isPrimary) {
    const Ref<WallController> controller = ControllerOf(wall);
    if (!controller || !controller->Front() || !controller->Back()) return {};
    return PlanSpan::Of(controller->Front()->IsPrimaryLength() == isPrimary ? *wall->Front() : *wall->Back());
}

bool TryEnds(const Ref<Wall>& wall, std::vector<WallTip> ends, float length, bool isPrimary,
             Ref<Room>* against = nullptr) {
    const auto span = SpanOf(wall, isPrimary);
    if (!span || !TryEnds(*span, std::move(ends), length, against)) return false;
    wall->SetLocked(true);
    span->SetTyped(PlanSpan::Held(span->SettledLength(), length));
    return true;
}

// Along a whole side of a room it is the room's size, which holds also where the walls at its ends part.
std::optional<PlanSpan> RoomSideOf(const Ref<Wall>& wall, bool isPrimary) {
    const auto span = SpanOf(wall, isPrimary);
    if (!span || !span->room || !IsOrthogonal(*wall)) return {};
    const auto whole = PlanSpan::Of(*span->room, *ControllerOf(wall)->ParentLevel(), std::abs(span->along.x) < .5f);
    return whole && std::abs(whole->SettledLength() - span->SettledLength()) < kSame ? whole : std::nullopt;
}

// Or at its face.
bool IsIn(const WallTip& tip, const Wall& other) {
    return &other != tip.wall &&
           IsBeside(tip.Point(), other.Start(), other.End(), other.Depth() / 2 + PlanEdit::ShortestKept);
}

// A free end that stands in another wall now, or at its face, meets it.
bool JoinFreeEnds(const Ref<Wall>& wall) {
    LevelController& level = *ControllerOf(wall)->ParentLevel();
    const auto join = [&](ClickZone end) {
        const WallTip tip{wall, end};
        if (!tip.Siblings().empty()) return false;
        const auto isThere = [&](const Wall& other) { return IsIn(tip, other); };
        return std::ranges::any_of(level.GetLevel().Walls().FindAll(isThere), [&](const Ref<Wall>& other) {
            return PlanEdit::Try([&] {
                PlanEdit edit(level);
                return edit.Apply({.wall = other, .moved = ClickZone::Center}) && !tip.Siblings().empty();
            });
        });
    };
    const bool joinsAtStart = join(ClickZone::Start), joinsAtEnd = join(ClickZone::End);
    return joinsAtStart || joinsAtEnd;
}

// No other one goes along with a low wall. An end that meets one stays, and rather one that was pushed against it.
bool TrySetLowLength(WallController& controller, float length, bool isPrimary) {
    using enum IChangeLengthController::Dimension;
    const Ref<Wall> wall = &controller.GetWall();
    const auto& walls = controller.ParentLevel()->GetLevel().Walls();
    const float growth = length - controller.GetLength(isPrimary ? Length : SecondaryLength);
    const int count = walls.Count();
    std::array tips{WallTip{wall, ClickZone::End}, WallTip{wall, ClickZone::Start}};
    std::ranges::stable_sort(tips, {}, [&](const WallTip& tip) {
        return !walls.FindAll([&](const Wall& other) { return IsIn(tip, other); }).empty();
    });
    return std::ranges::any_of(tips, [&](const WallTip& tip) {
        return !controller.Map().IsMetAt(tip.Point(), *wall) && PlanEdit::Try([&] {
            PlanEdit edit(*controller.ParentLevel());
            const float wanted = wall->Length() + growth;
            tip.MoveTo(tip.Point() + tip.Outwards() * growth);
            const auto isWithin = [&](const Wall& other) {
                const Vec2 from = other.Start(), to = other.End();
                const bool isAtEnd = VectorUtils::Equal(tip.Point(), from) || VectorUtils::Equal(tip.Point(), to);
                return &other != wall && AreParallel(other, *wall) &&
                       (VectorUtils::IsPointOnSegment(other.Center(), wall->Start(), wall->End()) ||
                        (!isAtEnd && VectorUtils::IsPointOnSegment(tip.Point(), from, to)));
            };
            // It goes through none, and doesn't end at the next one.
            return walls.FindAll(isWithin).empty() && edit.Apply({.wall = wall, .moved = tip.end}) &&
                   walls.Count() == count && std::abs(wall->Length() - wanted) < PlanEdit::ShortestKept;
        });
    });
}

bool TryAsTyped(const PlanSpan& span) {
    if (span.IsAsTyped()) return true;
    Ref<Room> against;
    if (!span.face) return RoomSizes::TrySet(*span.room, span.along.x < .5f, span.typed, against);
    if (!span.line.empty()) return WallSizes::TrySetLineLength(*span.face, span.typed);
    const auto* face = AbstractController::For<WallSideController>(span.face.Get());
    return WallSizes::TrySetLength(&face->ParentWall()->GetWall(), span.typed, face->IsPrimaryLength());
}

}  // namespace

bool WallSizes::TrySetLength(const Ref<Wall>& wall, float length, bool isPrimary, Ref<Room>* against) {
    const auto lengthNow = [&] {
        const auto now = SpanOf(wall, isPrimary);
        return now ? now->SettledLength() : 0;
    };
    // Not where one wouldn't see it.
    const auto set = [&] {
        const auto ends = InTurn({wall, ClickZone::Start}, {wall, ClickZone::End});
        return TryEnds(wall, ends, length, isPrimary, against) && PlanSpan::IsReadAs(lengthNow(), length);
    };
    // A step within a corner counts nothing, but the line ends only behind it. Rather it stays within.
    const auto span = SpanOf(wall, isPrimary), line = span ? PlanSpan::OfLine(*span->face) : std::nullopt;
    if (!line || std::abs(line->length() - span->length()) > kSame) return PlanEdit::Try(set);
    const auto setLine = [&] { return TrySetLineLength(*span->face, length, against); };
    return PlanEdit::Try([&] { return setLine() && std::abs(lengthNow() - length) < kSame; }) || PlanEdit::Try(set);
}

bool WallSizes::TryTypeLength(const Ref<Wall>& wall, float length, bool isPrimary, Ref<Room>* against) {
    const Ref<WallController> controller = ControllerOf(wall);
    if (!controller) return false;
    if (!controller->IsFullHeight()) return TrySetLowLength(*controller, length, isPrimary);
    const auto typed = SpanOf(wall, isPrimary);
    if (!typed) return false;
    // Corrected later, it is still that face's, though another room may be viewed then.
    const auto isPrimaryNow = [face = typed->face] {
        const auto* shown = AbstractController::For<WallSideController>(face.Get());
        return shown && shown->IsPrimaryLength();
    };
    const auto lengthNow = [face = typed->face] {
        const auto span = PlanSpan::Of(*face);
        return span ? span->SettledLength() : 0;
    };
    const auto set = [=](Ref<Room>& why) {
        const bool isPrimary = isPrimaryNow();
        if (!ControllerOf(wall)) return false;
        // What was typed for it, here or at another wall, is meant anew.
        if (const auto whole = RoomSideOf(wall, isPrimary)) {
            RoomSizes::ForgetWalls(*whole->room, std::abs(whole->along.x) < .5f, length);
            whole->SetTyped(0);
        }
        if (!TrySetLength(wall, length, isPrimary, &why)) return false;
        constexpr float kKept = PlanEdit::ShortestKept;
        const bool isJoined = PlanEdit::Try([&] { return JoinFreeEnds(wall) && lengthNow() < length + kKept; });
        const float metres = isJoined ? lengthNow() : length;
        if (metres < length - kKept) return false;  // the rest would stand in the other wall
        if (metres != length) SpanOf(wall, isPrimary)->SetTyped(metres);
        if (const auto whole = RoomSideOf(wall, isPrimary))
            whole->SetTyped(PlanSpan::Held(whole->SettledLength(), metres));
        return true;
    };
    Ref<Room> room;
    const auto type = [&](const Ref<Object>& of, int which) {
        return TypedSizes::Try(
            *controller->ParentLevel(),
            {.of = of, .which = which, .metres = length, .set = set, .now = lengthNow, .at = typed->face},
            against ? *against : room);
    };
    // It is corrected as the room's size, if it is still that afterwards.
    bool isRooms = true;
    const bool isFront = typed->face == wall->Front();
    const auto whole = RoomSideOf(wall, isPrimary);
    if (whole && !TypedSizes::IsTyped(*controller->ParentLevel(), wall, isFront)) {
        const bool isDone = PlanEdit::Try([&] {
            if (!type(whole->room, std::abs(whole->along.x) < .5f)) return false;
            return isRooms = !ControllerOf(wall) || RoomSideOf(wall, isPrimaryNow());
        });
        if (isDone || isRooms) return isDone;
    }
    return type(wall, isFront);
}

bool WallSizes::TrySetLengthAt(const Ref<Wall>& wall, ClickZone end, float length, bool isPrimary) {
    return PlanEdit::Try([&] { return TryEnds(wall, {{wall, end}}, length, isPrimary); });
}

bool WallSizes::TrySetLineLength(const WallSide& face, float length, Ref<Room>* against) {
    return PlanEdit::Try([&] {
        const auto line = PlanSpan::OfLine(face);
        if (!line) return false;
        const auto tipAt = [](const Ref<WallSide>& side, Vec2 corner) {
            const Ref<Wall> wall = &AbstractController::For<WallSideController>(side.Get())->ParentWall()->GetWall();
            return WallTip{wall, VectorUtils::Equal(wall->Start(), corner) ? ClickZone::Start : ClickZone::End};
        };
        if (!TryEnds(*line, InTurn(tipAt(line->line.front(), line->from), tipAt(line->line.back(), line->to)), length,
                     against))
            return false;
        const float held = PlanSpan::Held(line->length(), length);
        // Those that were typed for themselves keep that, and some may have gone.
        for (const Ref<WallSide>& each : line->line)
            if (const auto own = PlanSpan::Of(*each); own && !own->IsAsTyped()) each->SetTypedLength(held);
        return true;
    });
}

bool WallSizes::TrySetDepth(const Ref<Wall>& wall, float depth) {
    const Ref<WallController> controller = ControllerOf(wall);
    if (!(depth > 0) || !controller) return false;
    // Asked later, it may have gone.
    const auto set = [=, viewed = EditorHelper::ViewedRoom()](Ref<Room>&) {
        return !ControllerOf(wall) || DepthChange(wall, depth, viewed).Try();
    };
    Ref<Room> against;
    return TypedSizes::Try(*controller->ParentLevel(), {wall, 2, depth, set, [=] { return wall->Depth(); }, false},
                           against);
}

bool WallSizes::Restore(const std::vector<PlanSpan>& typed, bool asRead) {
    const std::vector<PlanSpan> kept = PlanSpan::WithoutRepeats(typed);
    return std::ranges::all_of(kept, TryAsTyped) &&
           std::ranges::all_of(kept, asRead ? &PlanSpan::IsSetAsTyped : &PlanSpan::IsAsTyped);
}

bool WallSizes::TryMoveWall(const Ref<Wall>& wall, Vec2 offset) {
    const Ref<WallController> controller = ControllerOf(wall);
    return controller && PlanEdit::Try([&] {
               PlanEdit edit(*controller->ParentLevel());
               WallMover mover(*controller);
               if (offset != Vec2(0) && glm::abs(glm::dot(offset, wall->Vector())) < 1e-4f) mover.KeepCornersSquare();
               mover.Move(offset, ClickZone::Center);
               return edit.Apply(mover.Change(ClickZone::Center));
           });
}

}  // namespace app
