/*
 * Makes a room as wide or as long as asked by moving the walls across that axis, or sets the
 * height of its level. TryType hands TypedSizes::Try one function that sets the size and one that
 * reads it back; TrySet calls Set at once. For the two plan axes Set ranks the room's two sides,
 * then goes down a ladder of SpanChange attempts, from moving whole lines of walls to steps,
 * thicker walls and lengths that merely read right. The first attempt that succeeds ends the
 * ladder, so the order of the attempts is the order of preference.
 */
#include "app/editor/plan2d/RoomSizes.h"

#include <algorithm>

#include "app/editor/furniture/FitNotice.h"
#include "app/editor/plan2d/PlanEdit.h"
#include "app/editor/plan2d/PlanLayout.h"
#include "app/editor/plan2d/SpanChange.h"
#include "app/editor/plan2d/TypedSizes.h"
#include "app/editor/plan2d/WallMover.h"
#include "app/editor/plan2d/WallSizes.h"
#include "document/furnishing/LevelFurniture.h"

namespace app {

namespace {

constexpr float kNear = .05f, kSame = 1e-4f;  // metres

// The wall's stretch from corner to corner is compared with the room's size to within a
// millimetre: 3 m of wall on a side of 5 m is not the whole side.
bool IsWholeSide(const WallSideController& face, float length) {
    const WallStretch seen = face.ExtentToCorner();
    return std::abs(seen.right - seen.left - length) < 1e-3f;
}

// The walls across an axis at one end of a room.
struct Side {
    bool isHigh;
    float place = 0, length = 0, depth = 0;
    bool isExterior = false, takesTypedAlong = false;
    std::vector<Ref<Wall>> walls;
};

// The factor -1 lets one maximum find either end: corners at 1 and 5 give -1 and -5 for the low
// end, the maximum is -1, and `place` becomes 1 again. A wall counts when both its corners lie
// within kNear of that end, so one that merely touches the end with a corner is left out.
Side SideOf(const RoomShape& shape, LevelPlan& plan, int axis, bool isHigh) {
    const auto at = [&](size_t i) { return shape.shape[i % shape.shape.size()][axis] * (isHigh ? 1.f : -1.f); };
    Side side{isHigh};
    float end = at(0);
    for (size_t i = 0; i < shape.shape.size(); i++) end = std::max(end, at(i));
    for (size_t i = 0; i < shape.walls.size(); i++) {
        if (at(i) < end - kNear || at(i + 1) < end - kNear) continue;
        const Ref<Wall>& wall = shape.walls[i];
        side.walls.push_back(wall);
        side.length += wall->Length(), side.depth = std::max(side.depth, wall->Depth());
        side.isExterior |= plan.IsExteriorWall(*wall);
    }
    side.place = isHigh ? end : -end;
    return side;
}

// `isPart`: of a room that was typed as a whole, which stays as long as it was.
bool IsRatherMoved(const Side& a, const Side& b, bool isPart) {
    // True means that `a` is the better one to move; the rules go from strong to weak, and the
    // first that tells the two apart decides.
    if (isPart && a.isExterior != b.isExterior) return b.isExterior;
    if (a.takesTypedAlong != b.takesTypedAlong) return b.takesTypedAlong;
    // Lengths closer than the deeper wall's depth are a tie: 4 m against 3.9 m with .2 m walls
    // goes on to the last rule, which takes the outer side.
    if (std::abs(a.length - b.length) > std::max(a.depth, b.depth)) return a.length > b.length;
    return a.isExterior && !b.isExterior;
}

// At its corner with a slanted wall that one turns, unless `keepsLine`: then the corner slides along it. False when
// that would turn a straight wall to which the corner has come.
bool MoveAcross(const Ref<Wall>& wall, int axis, float by, bool keepsLine) {
    // Worked out before the wall moves, because its tips lie elsewhere afterwards.
    std::vector<std::pair<ClickZone, Vec2>> slides;  // to these places
    for (const ClickZone end : {ClickZone::Start, ClickZone::End}) {
        const auto siblings = WallTip{wall, end}.Siblings();
        if (!keepsLine || siblings.size() != 1 || IsOrthogonal(*siblings[0].wall)) continue;
        const Vec2 way = siblings[0].Outwards();
        // Divided by its own part along the axis, the way covers exactly `by` there: (.6, .8) with
        // `by` .3 along x gives (.3, .4).
        slides.emplace_back(end, WallTip{wall, end}.Point() + way / way[axis] * by);
    }
    Vec2 offset(0);
    offset[axis] = by;
    // The wall goes first as a whole, then its ends go to the stored places. Siblings are looked
    // up again in between, since the wall may meet others where it has come to.
    return WallSizes::TryMoveWall(wall, offset) && std::ranges::all_of(slides, [&](const auto& slide) {
               auto* shown = AbstractController::For<WallController>(wall.Get());
               const auto wouldTurn = [&](const WallTip& tip) {
                   return IsOrthogonal(*tip.wall) && !AreParallel(*tip.wall, *wall);
               };
               if (!shown || std::ranges::any_of(WallTip{wall, slide.first}.Siblings(), wouldTurn)) return false;
               PlanEdit edit(*shown->ParentLevel());
               WallMover mover(*shown);
               mover.Move(slide.second - WallTip{wall, slide.first}.Point(), slide.first);
               return edit.Apply(mover.Change(slide.first));
           });
}

// Only the room's own walls: what they pass over is pushed along, and where others go on in their line a step is left.
bool MoveWalls(const RoomShape& shape, const Side& side, int axis, float outwards, bool keepsLines) {
    const float target = side.place + (side.isHigh ? outwards : -outwards);
    // A wall of the room between the old and the new place goes along: with the side going from 4
    // to 4.5, one at 4.2 is moved by the remaining .3. The side's own walls are asked for as well,
    // since they may lie up to kNear off `place` and so outside that range.
    const auto isMoved = [&](const Ref<Wall>& wall) {
        const float at = wall->Start()[axis];
        const bool isAcross = std::abs(wall->End()[axis] - at) < kNear;
        const bool isPassed = at >= std::min(side.place, target) && at <= std::max(side.place, target);
        return isAcross && (isPassed || std::ranges::find(side.walls, wall) != side.walls.end());
    };
    return std::ranges::all_of(shape.walls, [&](const Ref<Wall>& wall) {
        return !isMoved(wall) || MoveAcross(wall, axis, target - wall->Start()[axis], keepsLines);
    });
}

}  // namespace

bool RoomSizes::TrySet(Room& room, int axis, float metres, Ref<Room>& against) {
    return PlanEdit::Try([&] { return Set(room, axis, metres, against); });
}

bool RoomSizes::TryType(Room& room, int axis, float metres, Ref<Room>& against, const Ref<WallSide>& at) {
    const auto* shown = AbstractController::For<AbstractRoomController>(&room);
    if (!shown) return false;
    if (axis == 2) {
        const Ref<Level> level = &shown->ParentLevel()->GetLevel();
        // Holds the level itself and looks up its controller when called, so it doesn't depend on
        // the controller that was there when the size was typed.
        const auto setHeight = [=](Ref<Room>&) {
            auto* now = AbstractController::For<LevelController>(level.Get());
            return now && now->SetHeight(metres);
        };
        std::vector<FitNotice::Conflict> tooHigh;
        for (const auto& item : LevelFurniture::FindAll(*level))
            if (const auto each = FitNotice::TooLarge(item); !each.lasts()) tooHigh.push_back(each);
        FitNotice::ShowLater(std::move(tooHigh));
        return TypedSizes::Try(*shown->ParentLevel(),
                               {level, 0, metres, setHeight, [=] { return level->Height(); }, false}, against);
    }
    const auto set = [=, of = Ref<Room>(&room)](Ref<Room>& why) {
        const auto* now = AbstractController::For<AbstractRoomController>(of.Get());
        if (!now) return false;
        const auto* face = AbstractController::For<WallSideController>(at.Get());
        // Typed anew in another plan, it is that wall's length where this is no longer the whole side of the room.
        if (face && !IsWholeSide(*face, Vec2(now->Size())[axis]))
            return WallSizes::TrySetLength(&face->ParentWall()->GetWall(), metres, face->IsPrimaryLength(), &why);
        // Has to come before Set, where SpanChange reads the typed lengths of the plan: an old one
        // along this side would still be among them.
        ForgetWalls(*of, axis);
        if (!Set(*of, axis, metres, why)) return false;
        // Set may have replaced the wall, so its span is read only while the side still has a
        // controller. Its length is noted only if it came out as typed: with 4 typed and 3.98 at
        // this wall, nothing is noted there.
        const bool isShown = AbstractController::For<WallSideController>(at.Get());
        const auto span = isShown ? PlanSpan::Of(*at) : std::nullopt;
        if (span && std::abs(span->SettledLength() - metres) < kSame) span->SetTyped(metres);
        return true;
    };
    const auto sizeNow = [axis, of = Ref<Room>(&room)] {
        const auto* now = AbstractController::For<AbstractRoomController>(of.Get());
        return now ? Vec2(now->Size())[axis] : 0;
    };
    return TypedSizes::Try(*shown->ParentLevel(),
                           {.of = &room, .which = axis, .metres = metres, .set = set, .now = sizeNow, .at = at},
                           against);
}

void RoomSizes::ForgetWalls(const Room& room, int axis, std::optional<float> typed) {
    LevelController& level = *AbstractController::For<AbstractRoomController>(&room)->ParentLevel();
    const auto whole = PlanSpan::Of(room, level, axis);
    // Ends are compared along the axis alone, and below in both orders, since a wall's span may
    // run against the room's. Without `typed` a length is compared with itself and passes; with
    // 3.5, just the lengths typed as 3.5 are set to 0.
    const auto isSame = [&](Vec2 a, Vec2 b) { return std::abs((a - b)[axis]) < PlanLayout::LongestStep; };
    for (const PlanSpan& each : PlanSpan::Typed(level))
        if (whole && each.face && each.room == whole->room && std::abs(each.along[axis]) > .999f &&
            std::abs(each.typed - typed.value_or(each.typed)) < PlanLayout::Exact &&
            ((isSame(each.from, whole->from) && isSame(each.to, whole->to)) ||
             (isSame(each.from, whole->to) && isSame(each.to, whole->from))))
            each.SetTyped(0);
}

bool RoomSizes::Set(Room& room, int axis, float metres, Ref<Room>& against) {
    const auto* shown = AbstractController::For<AbstractRoomController>(&room);
    LevelController* level = shown ? shown->ParentLevel() : nullptr;
    auto span = level ? PlanSpan::Of(room, *level, axis) : std::nullopt;
    // Written as a negation, so that NaN is refused along with zero and negative sizes.
    if (!span || !(metres > 0)) return false;
    const float growth = metres - span->SettledLength();
    const auto note = [&] {
        span->SetTyped(PlanSpan::Held(span->SettledLength(), metres));
        return true;
    };
    if (std::abs(growth) < 1e-4f) return note();
    // Taken before anything moves: the attempts below change the walls, while MoveWalls goes on
    // with the sides and the list of walls found here.
    const RoomShape shape = level->Plan().Of(room).shape;
    std::array sides{SideOf(shape, level->Plan(), axis, false), SideOf(shape, level->Plan(), axis, true)};
    SpanChange change(*level, *span);
    for (Side& side : sides) side.takesTypedAlong = change.TakesTypedAlong(side.isHigh);
    const auto others = level->GetLevel().Rooms().FindAll(
        [&](const Room& other) { return &other != &room && other.TypedSize()[axis] == room.TypedSize()[axis]; });
    // Typed as 6, now 3.5 and asked to be 4, with another room of the same typed size: 6 is more
    // than 4.05, so this counts as a piece of a divided room, and an inner side is moved before an
    // outer one.
    const bool isPart = !others.empty() && span->typed > std::max(span->SettledLength(), metres) + kNear;
    // From here on sides[0] is the preferred one; on a tie the low side stays first.
    if (IsRatherMoved(sides[1], sides[0], isPart)) std::swap(sides[0], sides[1]);

    const auto stretch = [&](PlanStretch::Slanted slanted) {
        return std::ranges::any_of(sides,
                                   [&](const Side& side) { return change.Stretch(metres, side.isHigh, slanted); });
    };
    // Rather back into line than out of another one, and that rather within the house than in its front, but not far
    // into a typed room.
    auto inner = sides;
    // False sorts before true, so sides without a typed neighbour come first, then inner ones; the
    // stable sort keeps the preference among equals. Changes up to kNear ignore the neighbours.
    std::ranges::stable_sort(inner, {}, [&](const Side& side) {
        const auto isHeld = [&](const Ref<Wall>& wall) { return change.IsBesideTyped(*wall); };
        return std::pair(std::abs(growth) > kNear && std::ranges::any_of(side.walls, isHeld), side.isExterior);
    });
    // Both sides are tried without new walls before either may add some, and only then does the
    // order of `inner` count.
    const auto step = [&](bool keepsLines) {
        return std::ranges::any_of(std::array{false, true}, [&](bool mayAddWalls) {
            return std::ranges::any_of(mayAddWalls ? inner : sides, [&](const Side& side) {
                const auto move = [&] { return MoveWalls(shape, side, axis, growth, keepsLines); };
                return !side.walls.empty() && change.By(metres, move, mayAddWalls);
            });
        });
    };
    const auto thicken = [&](const Side& side) { return change.ThickenInLine(metres, side.isHigh); };
    const auto turn = [&](PlanStretch::Slanted slanted) {
        return std::ranges::any_of(
            sides, [&](const Side& side) { return change.StretchAndRestore(metres, side.isHigh, slanted); });
    };
    const auto move = [&] {
        return change.Rejoin(metres) || change.KeepUnlike(metres) || stretch(PlanStretch::Slanted::GoAlong) ||
               stretch(PlanStretch::Slanted::Slide) || stretch(PlanStretch::Slanted::Turn);
    };
    // The second move() runs only where the width limit spoilt an earlier attempt. What follows it
    // in the chain gets its turn when both have failed.
    const auto set = [&] {
        return move() || (change.AllowNarrowBesideSlanted() && move()) || change.LayOut(metres) ||
               change.TurnAtEnd(metres) || turn(PlanStretch::Slanted::Swing) || turn(PlanStretch::Slanted::Bend) ||
               change.ThickenBeside(metres) || change.SetAsRead(metres) || change.StepWhereThinner(metres) ||
               step(true) || step(false) || std::ranges::any_of(sides, thicken);
    };
    const auto setAnyhow = [&] {
        return change.KeepFronts(move, set) || (change.AllowNotches() && set()) ||
               (change.AllowJoining() && stretch(PlanStretch::Slanted::GoAlong)) || change.KeepRow(metres) ||
               change.SetBeforeOthers(metres);
    };
    // AllowNarrow answers true only if narrowness was in the way, so the whole ladder is repeated
    // just then. Last, a length that already reads as the typed one is accepted as it stands.
    const bool isDone =
        setAnyhow() || (change.AllowNarrow() && setAnyhow()) || PlanSpan::IsReadAs(span->SettledLength(), metres);
    if (!isDone) return against = change.Against(), false;
    return note();
}

}  // namespace app
