#include "app/editor/plan2d/WallDrag.h"

#include <ranges>

#include "app/editor/dimensions/DimensionMarker.h"
#include "app/editor/furniture/ProjectHelper.h"
#include "app/editor/plan2d/PlanLayout.h"
#include "app/editor/plan2d/Wall2DController.h"
#include "app/editor/plan2d/WallMagnets.h"
#include "app/editor/plan2d/WallMover.h"
#include "app/editor/scene/SceneUpdates.h"
#include "app/editor/session/EditingContext.h"
#include "app/state/EditorHelper.h"
#include "app/state/SelectionManager.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/core/Device.h"
#include "document/core/ErrorHelper.h"
#include "document/core/VectorUtils.h"
#include "engine/canvas/Canvas.h"
#include "engine/scene/Camera.h"

namespace app {

namespace {

constexpr float kMarkersAboveWalls = .05f;  // metres
constexpr float kLeastGap = .15f;           // metres; who leaves more beside a wall, or beyond it, means it

Vec2 PlanPointAt(Vec2 pixels) {
    const Vec3 world = Camera::Main()->ScreenToWorld({pixels, 0});
    return {world.x, world.z};
}

// A wall that misses running along x or y by less is put straight; metres. A quick hand misses a `length` by more.
float SquareTolerance(float length = 0) {
    constexpr float kSlant = .05f;  // 3 degrees
    if (WallMagnets::IsTracing()) return 2 * WallMagnets::MagnetLength();
    const Camera& camera = *Camera::Main();
    const float halfFinger = camera.orthographicSize / camera.PixelSize().y * Device::FingerSizeInPixels() / 2;
    return std::max(halfFinger, length * kSlant);
}

// There are walls already, all the way from its start to its end.
bool IsThere(const Wall& drawn, const Level& level) {
    constexpr float kNear = PlanEdit::ShortestKept;
    const auto walls = level.GetFullHeightWalls(level);
    float reached = 0;
    const auto goesOn = [&](const Ref<Wall>& wall) {
        if (wall == &drawn || wall->IsHidden() ||
            !VectorUtils::IsPointOnLine(drawn.Start(), wall->Start(), wall->End()) ||
            !VectorUtils::IsPointOnLine(drawn.End(), wall->Start(), wall->End()))
            return false;
        const auto [from, to] = std::minmax({glm::dot(wall->Start() - drawn.Start(), drawn.Vector()),
                                             glm::dot(wall->End() - drawn.Start(), drawn.Vector())});
        if (from > reached + kNear || to <= reached + kNear) return false;
        reached = to;
        return true;
    };
    for (bool isOver = false; !isOver;) isOver = std::ranges::none_of(walls, goesOn);
    return reached > drawn.Length() - kNear;
}

// The end slides along its wall until it is at that x or y. Not when the length was typed, nor when the wall would turn
// round.
bool SlideTo(const WallTip& tip, int axis, float place) {
    const Vec2 outwards = tip.Outwards();
    if (std::abs(outwards[axis]) < .5f || HasTypedLength(*tip.wall)) return false;
    const Vec2 point = tip.Point() + outwards * ((place - tip.Point()[axis]) / outwards[axis]);
    if (glm::dot(point - tip.Other().Point(), outwards) <= EditorHelper::DefaultThickness()) return false;
    tip.MoveTo(point);
    return true;
}

// What a step has done that moved a whole wall.
struct WallMove final : Object {
    explicit WallMove(Ref<Wall> moved) : wall(std::move(moved)) {}
    const Ref<Wall> wall;
};

// From end to end, in millimetres.
std::vector<std::array<long, 4>> PlacesOf(const Level& level) {
    std::vector<std::array<long, 4>> places;
    for (const Wall* wall : level.Walls()) {
        const auto [from, to] =
            std::minmax({std::array{std::lround(wall->Start().x * 1000), std::lround(wall->Start().y * 1000)},
                         std::array{std::lround(wall->End().x * 1000), std::lround(wall->End().y * 1000)}});
        places.push_back({from[0], from[1], to[0], to[1]});
    }
    std::ranges::sort(places);
    return places;
}

}  // namespace

struct WallDrag::State {
    State(LevelController& level, Ref<HistoryManager> history)
        : level(level.GetLevel()), history(std::move(history)), edit(level) {}

    ~State() {
        if (canvas) canvas->Destroy();
    }

    WallChange Change() const {
        WallChange change = mover->Change(zone);
        change.isDrawn = isNew;
        if (isNew) {
            change.leastLength = WallMagnets::MagnetLength();
            change.reach = std::min(WallMagnets(level, true).ReachOf(*wall, wall->Start(), wall->Normal(), false),
                                    wall->Depth() / 2 + kLeastGap);
        }
        return change;
    }

    // A wall may have been drawn too short, or come back to where it was.
    bool IsMeant() const {
        return isDragged && wall->Length() >= Change().leastLength && (isFromCatalog || edit.HasMoved());
    }

    const Level& level;
    Ref<HistoryManager> history;
    PlanEdit edit;
    std::optional<WallMover> mover;
    Ref<Wall> wall;
    WeakRef<Wall2DController> shown;
    ClickZone zone = ClickZone::Center;
    Vec2 finger{0}, held{0};     // in the plan, when the drag began
    std::array<Vec2, 2> ends{};  // of the wall after the last step
    Vec2 first{0};               // where a new wall begins, before its end comes in line with others
    Vec2 reached{0};             // by the finger that draws it
    bool isNew = false, isDragged = false;
    bool standsOnWall = false;  // the fixed end of a new wall lies on the side of another one
    bool meetsWall = false;     // the moving end of a new wall, after the last step
    bool isInterrupted = false, isSaved = false;
    bool isFromCatalog = false, closesCatalogStep = false;
    Subscription settling;
    std::vector<WallAlignment::Line> lines;  // of the last step
    Ref<SceneObject> canvas;
    std::vector<Ref<DimensionMarker>> markers;
};

WallDrag::WallDrag() = default;
WallDrag::~WallDrag() = default;

WallDrag& WallDrag::Of(LevelController& level) { return *level.Owner().GetOrAdd<WallDrag>(); }

LevelController& WallDrag::GetLevel() const { return *Owner().Get<LevelController>(); }

Wall2DController* WallDrag::Dragged() const { return state_ ? state_->shown.Get() : nullptr; }

// ---- Its beginning ---------------------------------------------------------------------------------------------

void WallDrag::Start(Vec2 pixels, Vec3) {
    if (state_) Finish(false);
    const bool isFromCatalog = std::exchange(isFromCatalog_, false);
    const Ref<Project> project = EditorHelper::OpenProject();
    if (!project || !Camera::Main()) return;
    const bool isNew = EditorHelper::DrawWallsMode() && !isFromCatalog;
    auto* shown = isNew ? nullptr : EditorHelper::Selection()->ActiveController().As<Wall2DController>().Get();
    if (!isNew && !shown) return;

    // Not one that closes by itself: a second finger that is lifted would leave half a drag behind.
    if (isNew) project->history->CheckAndLogLastTransaction(true);
    project->history->OpenTransaction();
    state_ = std::make_unique<State>(GetLevel(), project->history);
    State& state = *state_;
    state.finger = PlanPointAt(pixels), state.isNew = isNew, state.isFromCatalog = isFromCatalog;
    state.settling = state.history->TransactionsFinished.Subscribe(
        [&state] { state.isInterrupted |= state.history->TransactionClosed(); });
    if (isNew) shown = StartWall();
    else if (isFromCatalog) shown->HoldAt(ClickZone::Center);
    else shown->Hit(pixels);
    if (!shown) return Finish(false);
    shown->SetIsSelected(true);

    state.wall = &shown->GetWall(), state.shown = shown, state.zone = shown->HeldAt(), state.held = shown->HeldPoint();
    state.ends = {state.wall->Start(), state.wall->End()};
    if (isNew) return BeginAt(state.wall->End());
    state.mover.emplace(shown->ParentWall());
    if (isFromCatalog) {
        state.finger = state.held;  // its first step brings it under the finger
        state.mover->LeaveSiblings();
    } else if (state.zone == ClickZone::Center) {
        state.mover->KeepCornersSquare();
    }
}

// Without a length yet. Its end stays where the finger came down, and its start follows it.
Wall2DController* WallDrag::StartWall() {
    LevelController& level = GetLevel();
    level.drawNewWall = true;
    const Vec2 point = FirstPoint(Vec2(0));
    const auto wall = ProjectHelper::CreateWall(point, point, level.GetLevel().Height(), 0, nullptr, false, false);
    level.GetLevel().Walls().Add(wall);
    auto* shown = AbstractController::For<Wall2DController>(wall.Get());
    if (shown) shown->HoldAt(ClickZone::Start);
    return shown;
}

// Over a picture, who goes on where the last wall was let go means its end, though that was put straight beside it. A
// slanted one has no step there: both strokes may have missed the line.
Vec2 WallDrag::FirstPoint(Vec2 way) const {
    const State& state = *state_;
    const WallMagnets magnets(GetLevel().GetLevel(), true);
    const float reach = WallMagnets::MagnetLength() * (lifted_.followsSlope ? 2 : 1);
    if (WallMagnets::IsTracing() && glm::distance(state.finger, lifted_.finger) < reach)
        if (const auto met = magnets.ToCorners(nullptr, lifted_.end, way, {state.wall}); met.point == lifted_.end)
            return met.point;
    return magnets.OnFirstPoint(state.finger, way, {state.wall}).point;
}

void WallDrag::BeginAt(Vec2 point) {
    State& state = *state_;
    WallController& wall = state.shown->ParentWall();
    state.first = point;
    state.wall->SetStartEnd(point, point);
    state.mover.emplace(wall);
    state.mover->LeaveSiblings();
    state.standsOnWall = state.mover->Siblings(ClickZone::End).empty() && wall.Map().IsMetAt(point, *state.wall);
}

// ---- Its steps -------------------------------------------------------------------------------------------------

// False, and it is over, when the wall has been taken from under the finger.
bool WallDrag::GoesOn() {
    if (!state_) return false;
    State& state = *state_;
    const bool isHeld = state.shown && state.shown->IsSelected() && EditorHelper::IsFloor2D();
    // Somebody has closed the transaction: to save, which leaves the wall where it was, or to undo.
    if (state.isInterrupted && isHeld && state.ends == std::array{state.wall->Start(), state.wall->End()}) {
        state.history->OpenTransaction();
        state.isInterrupted = state.closesCatalogStep = false;
        state.isSaved = true;
    }
    if (isHeld && !state.isInterrupted) return true;
    Finish(false);
    return false;
}

void WallDrag::Step() { GoesOn(); }

void WallDrag::Move(const TouchInfo& touch) {
    if (!GoesOn()) return;
    State& state = *state_;
    const bool jumps = state.isFromCatalog && !state.isDragged;
    if (!jumps && glm::dot(touch.delta, touch.delta) < .001f) return;
    const Vec2 offset = PlanPointAt(touch.position) - state.finger;
    if (!std::isfinite(offset.x + offset.y)) return ErrorHelper::LogError("Diff2 is NaN, step 1");
    state.isDragged = true;
    if (state.isNew) {
        Draw(state.reached = state.finger + offset);
        GoOnStraight();
    } else {
        state.edit.Restore();
        MoveHeld(state.held + offset);
    }
    state.edit.Preview(state.Change());
    state.ends = {state.wall->Start(), state.wall->End()};
    DrawMagnetMarkers();
    Stepped.Raise(*this);
}

void WallDrag::DrawMagnetMarkers() {
    State& state = *state_;
    const float height = GetLevel().GetAltitude() + GetLevel().GetLevel().Height() + kMarkersAboveWalls;
    while (state.markers.size() < state.lines.size()) {
        if (!state.canvas) state.canvas = &Canvas::CreateInWorld("MagnetLines")->Owner();
        auto* marker = DimensionMarker::Create(*state.canvas, DimensionMarker::Distance, Layers::SizeMarkersNew);
        if (!marker) return;
        state.markers.emplace_back(marker);
    }
    for (size_t i = 0; i < state.markers.size(); i++) {
        state.markers[i]->Owner().SetActive(i < state.lines.size());
        if (i >= state.lines.size()) continue;
        const WallAlignment::Line& line = state.lines[i];
        state.markers[i]->Place({line.from.x, height, line.from.y}, {line.to.x, height, line.to.y}, -kUp);
    }
}

// The wall goes to the finger itself, however far its first point was pulled away. Where each end snaps to depends on
// where the other one is; they agree after a few rounds.
void WallDrag::Draw(Vec2 finger) {
    State& state = *state_;
    // Only now it shows which way the wall goes, and whether it begins at the one below the finger or beside it.
    if (WallMagnets::IsTracing()) {
        state.edit.Restore();
        if (const Vec2 first = FirstPoint(finger - state.finger); first != state.first) BeginAt(first);
    }
    Vec2 start = finger;
    bool isPulledAside = false;
    for (int round = 0; round < 6; round++) {
        state.edit.Restore();
        state.wall->SetStartEnd(start, state.first);
        SnapFixedEnd();
        if (isPulledAside) StraightenTo(start, glm::abs(finger - state.finger));
        MoveHeld(finger);
        const bool wasStraight = !isPulledAside;
        isPulledAside |= state.meetsWall && !IsOrthogonal(*state.wall);
        const bool isThere = glm::distance(std::exchange(start, state.wall->Start()), state.wall->Start()) < 1e-6f;
        if (isThere && !(wasStraight && isPulledAside)) break;
    }
}

// At a free end the two walls keep one common point. In the open it comes in line with others.
void WallDrag::SnapFixedEnd() {
    const State& state = *state_;
    const auto& siblings = state.mover->Siblings(ClickZone::End);
    const WallTip tip{state.wall, ClickZone::End};
    const WallMagnets magnets(GetLevel().GetLevel(), true);
    if (siblings.size() == 1) {
        const Vec2 corner = magnets.ToCorners(&tip, tip.Point(), Vec2(0), {state.wall}).point;
        if (AlmostEqual(siblings[0].Point(), corner)) tip.MoveTo(corner);
        else siblings[0].MoveTo(tip.Point());
    } else if (siblings.empty() && !state.standsOnWall) {
        tip.MoveTo(magnets.ToAlignment(tip, tip.Point()).point);
    }
}

// Who draws straight to a corner or wall beside the way means a straight wall: its first end goes aside, too, in the
// open or along the wall that it meets. One that ends there goes along, unless its length was typed or it would turn
// round.
void WallDrag::StraightenTo(Vec2 corner, Vec2 way) {
    const State& state = *state_;
    const auto& siblings = state.mover->Siblings(ClickZone::End);
    const int across = way.y < way.x;
    if (way[across] >= SquareTolerance(glm::length(way)) || siblings.size() > 1) return;
    const WallTip tip{state.wall, ClickZone::End};
    const Vec2 end = tip.Point();
    Vec2 straight = end;
    straight[across] = corner[across];
    if (!siblings.empty()) {
        if (!SlideTo(siblings[0], across, corner[across])) return;
        straight = siblings[0].Point();
    }
    tip.MoveTo(straight);
    if (state.standsOnWall && !state.shown->ParentWall().Map().IsMetAt(straight, *state.wall)) tip.MoveTo(end);
}

// Over a picture, a slanted wall may be drawn in two strokes. They become one straight wall, like level ones; the
// pieces of a round one turn by more.
void WallDrag::GoOnStraight() {
    constexpr float kStraight = .996f;  // the cosine of 5 degrees
    const State& state = *state_;
    if (!WallMagnets::IsTracing() || IsOrthogonal(*state.wall)) return;
    for (const WallTip& tip : {WallTip{state.wall, ClickZone::Start}, WallTip{state.wall, ClickZone::End}}) {
        const auto met = tip.Siblings();
        if (met.size() != 1 || IsOrthogonal(*met[0].wall) || HasTypedLength(*met[0].wall)) continue;
        if (glm::dot(tip.Outwards(), met[0].Outwards()) > -kStraight) continue;
        const Vec2 from = met[0].Other().Point(), way = tip.Other().Point() - from;
        const float along = glm::dot(tip.Point() - from, way) / glm::dot(way, way);
        const Vec2 straight = from + way * along;
        if (glm::distance(straight, tip.Point()) > SquareTolerance()) continue;
        met[0].MoveTo(straight);
        tip.MoveTo(straight);
    }
}

// Where its first end can't go aside, the free end that it meets becomes level with that.
Vec2 WallDrag::MeetLevel(Wall& met, Vec2 corner, Vec2 way) {
    const State& state = *state_;
    const int across = way.y < way.x;
    const WallTip tip{&met, AlmostEqual(corner, met.Start()) ? ClickZone::Start : ClickZone::End};
    const float level = state.wall->End()[across];
    const auto isDrawn = [&](const Wall* wall) { return wall == state.wall.Get(); };
    if (way[across] < SquareTolerance() && std::abs(level - corner[across]) < 2 * EditorHelper::DefaultThickness() &&
        std::ranges::all_of(state.shown->ParentWall().Map().EndingAt(corner, &met), isDrawn))
        SlideTo(tip, across, level);
    return tip.Point();
}

Vec2 WallDrag::Squared(Vec2 target, Vec2 from) const {
    const State& state = *state_;
    const float tolerance = SquareTolerance(state.isNew ? glm::distance(target, state.finger) : 0);
    // Whoever draws straight means a straight wall, though its first point was pulled aside.
    const Vec2 way = glm::abs(target - state.finger);
    if (const int across = way.y < way.x; state.isNew && way[across] < tolerance)
        target[across] = state.wall->End()[across];
    return from + state.mover->Squared(target - from, state.zone, tolerance);
}

void WallDrag::MoveHeld(Vec2 target) {
    State& state = *state_;
    WallMover& mover = *state.mover;
    const Vec2 from = state.shown->HeldPoint();
    state.lines.clear();
    if (!state.shown->ParentWall().IsFullHeight()) return mover.Move(target - from, state.zone);

    const WallTip tip{state.wall, state.zone};
    WallMagnets::Pull pull{.point = target};
    if (state.zone != ClickZone::Center) {
        auto moving = WallsOf(mover.Siblings(ClickZone::Start));
        for (const WallTip& sibling : mover.Siblings(ClickZone::End)) moving.push_back(sibling.wall);
        moving.push_back(state.wall);
        const Vec2 squared = Squared(target, from);
        // A new wall may have snapped to a corner in the round before; it isn't joined there.
        if (state.isNew) tip.MoveTo(target);
        pull = WallMagnets(GetLevel().GetLevel(), state.isNew).OnTip(tip, target, squared, moving);
        if (state.isNew) tip.MoveTo(from);
        state.lines = pull.lines;
        state.meetsWall = pull.kind == WallMagnets::Pull::Corner || pull.kind == WallMagnets::Pull::MiddleLine;
    }
    mover.Move(Squared(pull.point, from) - from, state.zone);

    // A new wall stays on what it began at, and on the picture below.
    const bool isFixed =
        WallMagnets::IsTracing() || (state.isNew && (state.standsOnWall || !mover.Siblings(ClickZone::End).empty()));
    if (!isFixed && mover.MeetNearby()) return;
    // Meeting the other wall counts more than a right angle: else the room would stay open.
    Vec2 point = pull.point;
    if (pull.kind == WallMagnets::Pull::MiddleLine) {
        // On its way, unless that runs nearly along the other wall or past its end.
        const Wall& met = *pull.wall;
        const auto crossing =
            VectorUtils::LineIntersectionPoint(tip.Other().Point(), tip.Point(), met.Start(), met.End());
        const Vec2 along = met.Vector();
        if (crossing && std::abs(glm::dot(tip.Outwards(), along)) < WallMagnets::kBeside &&
            glm::dot(met.Start() - *crossing, met.End() - *crossing) <= 0)
            point = *crossing;
        else point += along * glm::dot(tip.Point() - point, along);
    } else if (pull.kind != WallMagnets::Pull::Corner) {
        return;
    } else if (isFixed && !WallMagnets::IsTracing() && mover.Siblings(ClickZone::End).size() > 1) {
        point = MeetLevel(*pull.wall, point, glm::abs(target - state.finger));
    }
    state.zone == ClickZone::Start ? mover.SetEnds(point, state.wall->End())
                                   : mover.SetEnds(state.wall->Start(), point);
}

// ---- Its end ---------------------------------------------------------------------------------------------------

void WallDrag::CommitTransactionOnEndDrag() {
    if (state_) state_->closesCatalogStep = true;
}

void WallDrag::End(const TouchInfo& touch) {
    if (GoesOn()) Finish(touch.phase != TouchInfo::Phase::Canceled);
}

// Over a picture, a new wall may end beside the end of one that goes on the other way. Where one sees them touch, a
// short wall joins them, so that the room is closed.
void WallDrag::JoinAside(Vec2 end) {
    Level& level = GetLevel().GetLevel();
    const auto step = WallMagnets(level, true).StepFrom(end);
    if (!step) return;
    PlanEdit::Try([&] {
        PlanEdit edit(GetLevel());
        const auto& [from, to] = *step;
        const Vec2 along = from.Outwards(), corner = from.Point() + along * glm::dot(to.Point() - from.Point(), along);
        from.MoveTo(corner);
        const auto wall =
            ProjectHelper::CreateWall(corner, to.Point(), level.Height(), to.wall->Depth(), nullptr, false, false);
        level.Walls().Add(wall);
        return edit.Apply({.wall = wall, .isDrawn = true});
    });
}

// Who moves a wall once more has moved it too far or not far enough: what the moves before have squeezed or pushed
// comes to where a single one leaves it, if the walls are the same then.
void WallDrag::GoOnWithLastMove(State& state) {
    std::vector<std::shared_ptr<HistoryCommand>> moves{state.history->OpenStep()};
    for (const auto& step : state.history->Steps() | std::views::reverse) {
        const auto* move = dynamic_cast<const WallMove*>(step->Origin().Get());
        if (!move || move->wall != state.wall) break;
        moves.push_back(step);
    }
    if (moves.size() == 1 || state.isSaved) return;
    std::optional<WallMover> mover;
    const bool isSame = PlanEdit::Try([&, now = PlacesOf(state.level), there = state.wall->Start()] {
        state.history->TakeBack(moves);
        auto* shown = AbstractController::For<WallController>(state.wall.Get());
        if (!shown || !state.level.Walls().Contains(state.wall)) return false;
        const Vec2 out = state.wall->Normal();
        const float way = glm::dot(there - state.wall->Start(), out);
        if (std::abs(way) < 1e-4f) return PlacesOf(state.level) == now;  // it is back
        PlanEdit edit(GetLevel());
        mover.emplace(*shown).KeepCornersSquare();
        mover->Move(out * way, ClickZone::Center);
        return edit.Apply(mover->Change(ClickZone::Center)) && PlacesOf(state.level) == now;
    });
    if (isSame && mover) state.mover.emplace(std::move(*mover));
}

void WallDrag::Finish(bool isWanted) {
    const std::unique_ptr<State> state = std::move(state_);
    LevelController& level = GetLevel();
    state->settling.End();
    const bool isMeant = isWanted && state->IsMeant() && !(state->isNew && IsThere(*state->wall, level.GetLevel()));
    const bool isDone = isMeant && state->edit.Apply(state->Change());
    const bool isMove = isDone && !state->isNew && !state->isFromCatalog && state->zone == ClickZone::Center;
    if (isMove) GoOnWithLastMove(*state);
    if (isDone) {
        // Who drags a wall no longer insists on the lengths that this changes. A wall that has gone must come back as
        // it was.
        const auto lock = [&](const Ref<Wall>& wall, bool isLocked) {
            if (!level.GetLevel().Walls().Contains(wall)) return;
            wall->SetLocked(isLocked), wall->SetIsTypedStep(false), wall->SetOffPicture({});
        };
        lock(state->wall, state->isNew);
        // A step is meant, also one that was there.
        for (const WallTip& tip : state->mover->Followers(state->zone))
            lock(tip.wall, tip.wall->Length() <= PlanLayout::LongestStep);
        for (const Ref<Wall>& step : state->mover->Steps()) lock(step, true);
        if (state->isNew) {
            const bool isAside = glm::distance(state->reached, state->ends[0]) > WallMagnets::MagnetLength();
            lifted_ = {state->reached, state->ends[0], isAside || !IsOrthogonal(*state->wall)};
            for (const Vec2 end : state->ends) JoinAside(end);
        }
        SceneUpdates::DomainUpdate();
        if (isMove && !state->isSaved) state->history->OpenStep()->SetOrigin(new WallMove(state->wall));
        WallFragmentsController::FinalizeFragments(level);
    } else if (!state->isInterrupted) {
        state->history->CancelTransaction();
        // That took back only what came after the project was saved.
        if (state->isSaved && !state->isNew && !state->isFromCatalog)
            state->edit.Restore(), state->edit.Apply(state->Change());
        if (isMeant) NotificationBox::Show("#NoRoomThere", true);
    }
    if (state->closesCatalogStep && !state->isInterrupted) state->history->CommitTransaction();
    state->edit.EndPreview();
    if (state->isNew) {
        if (AbstractRoomController* room = EditingContext::EditingRoom()) room->SetIsSelected(true);
        level.drawNewWall = false;
    }
    Stepped.Raise(*this);
    if (state->isDragged) Finished.Raise(isDone);
}

}  // namespace app
