#include "app/editor/furniture/drag/FurnitureDrag.h"

#include <algorithm>
#include <map>

#include "app/editor/furniture/DraggableFurnitureController.h"
#include "app/editor/furniture/FitNotice.h"
#include "app/editor/furniture/GLHelper.h"
#include "app/editor/furniture/PlaceSearch.h"
#include "app/editor/furniture/ProjectHelper.h"
#include "app/editor/furniture/RoomObstacles.h"
#include "app/editor/furniture/SeatSearch.h"
#include "app/editor/furniture/drag/CarriedItems.h"
#include "app/editor/furniture/drag/DragSurfaces.h"
#include "app/editor/furniture/drag/Landing.h"
#include "app/editor/furniture/drag/Neighbours.h"
#include "app/editor/furniture/drag/OpeningMove.h"
#include "app/editor/furniture/drag/PlaneChange.h"
#include "app/editor/furniture/drag/Stacking.h"
#include "app/editor/scene/LevelController.h"
#include "app/editor/scene/SceneObjectFactory.h"
#include "app/editor/walls/RoomSearch.h"
#include "app/editor/walls/WallSideController.h"
#include "app/state/EditorHelper.h"
#include "app/state/SelectionManager.h"
#include "document/core/ErrorHelper.h"
#include "document/core/Settings.h"
#include "document/core/VectorUtils.h"
#include "document/furnishing/LevelFurniture.h"
#include "engine/scene/Camera.h"

namespace app {

namespace {

constexpr float kOffWall = .9f;           // metres that the finger pulls before an item leaves its wall
constexpr float kTurnPerStep = 10;        // degrees in a fixed step: 500 a second
constexpr int kMostTurns = 4;             // each brings its back nearer to a wall
constexpr float kMostPerPixel = .1f;      // metres; nearer to the horizon the item is slowed down
constexpr float kMagnetOverhang = .005f;  // metres by which a magnet may pull it beyond its surface
constexpr float kShortOfRow = .4f;
constexpr float kBeside = .3f;    // metres from a wall: a cabinet with its side there was put so
constexpr float kAtSide = .1f;    // the same, before this drag: let go so near, it would have come to the wall
constexpr float kHanging = .05f;  // metres above all that could carry it

HistoryManager* History() {
    const Ref<Project> project = EditorHelper::OpenProject();
    return project ? project->history.Get() : nullptr;
}

}  // namespace

struct FurnitureDrag::State {
    State(const DraggableFurnitureController& item, AbstractRoomController& room, Grip grip, Vec2 pixels)
        : room(&room),
          walls(room),
          grip(grip),
          carried(item),
          start(item.DomainPlacement()),
          pixels(pixels),
          lastPixels(pixels) {}

    WeakRef<AbstractRoomController> room;
    NearWalls walls;
    Grip grip;
    CarriedItems carried;
    const ItemPlacement start;
    const int mark = History() ? History()->Mark() : 0;  // what the history held before
    std::optional<OpeningMove> opening;

    // Of the kind of surface that it is on.
    std::optional<DragSurfaces> surfaces;
    std::map<const BasePlainController*, Neighbours> neighbours;
    Neighbours* near = nullptr;
    float heldOffset = 0;     // the distance from the surface at which it follows the finger
    float restingOffset = 0;  // what stacking said when the drag began
    float offWall = kOffWall;
    bool isAtop = false;     // it keeps its height only as long as something is right below its foot
    bool isOnBoard = false;  // and only while that carries it

    Vec2 pixels, lastPixels;
    ItemPlacement place;
    float domainRotation = 0;
    std::optional<float> turningTo;
    bool hasMoved = false, hasBegun = false, isStepping = false, hasItemChanged = false;
    bool hasLeftWall = false;  // whichever wall it comes to next gets its back
    float beside = kAtSide;
    bool isAtTable = false;  // a thing that faces as the furniture below it does, or a new chair its table
    bool facesAsCarrier = false;
    RunningRoutine animation;
};

FurnitureDrag::FurnitureDrag(DraggableFurnitureController& item) : item_(&item) {}
FurnitureDrag::~FurnitureDrag() = default;

// ---- From the finger's first movement to its last --------------------------------------------------------------

void FurnitureDrag::Start(Vec2 pixels, Vec3 point) {
    auto* room = AbstractController::For<AbstractRoomController>(EditorHelper::ViewedRoom().Get());
    if (state_ || !item_ || !item_->ParentPlain() || !room || !Camera::Main()) return;
    // What belongs to another room than the viewed one has all of its level.
    const bool isElsewhere = item_->DomainPlacement().IsOnWall() ? room->ParentLevel() != item_->ParentLevel()
                                                                 : RoomSearch::GetRoomByController(item_.Get()) != room;
    if (isElsewhere || room->WallSides().empty()) room = item_->ParentLevel();
    state_ =
        std::make_unique<State>(*item_, *room, isFromCatalog_ ? Grip(*item_) : Grip(*item_, pixels, point), pixels);
    if (const auto opening = item_->Domain().As<Opening>())
        state_->opening.emplace(opening, static_cast<WallSideController&>(*item_->ParentPlain()));
    BeginOnSurface();
    BeginInRow();
    const auto* carrier = state_->start.IsOnFloor() ? Stacking(*item_, &state_->carried).Carrier() : nullptr;
    state_->facesAsCarrier = carrier && AngleApart(carrier->DomainPlacement().Heading(), state_->start.Heading()) < 1;
    state_->animation = StartRoutine(*this, Animating(this));
    Started.Raise(*item_);
}

void FurnitureDrag::BeginOnSurface() {
    State& state = *state_;
    state.place = item_->DomainPlacement();
    state.domainRotation = state.place.rotation;
    state.turningTo = {};
    state.surfaces.emplace(*item_, *state.room);
    state.near = nullptr;
    state.neighbours.clear();
    const Stacking stacking(*item_, &state.carried);
    state.restingOffset = stacking.OffsetAt(state.place);
    // A height that was typed before the item was painted, or in another session. What is on something that can't carry
    // it, or no longer, comes down beside that.
    if (state.place.IsOnFloor() && state.place.offset > state.restingOffset + kHanging && !isFromCatalog_ &&
        !item_->isOffsetLocked_ && SceneObjectFactory::AllLoadingAssetObjectsCount() == 0)
        item_->isOffsetLocked_ = true, state.isAtop = stacking.IsAtopAnything(state.place);
    // On an inner board, or below a shelf in the plan, it would be on top at once.
    if (const Ray finger = Camera::Main()->ScreenRay(state.pixels);
        !isFromCatalog_ && !item_->isOffsetLocked_ && stacking.IsCarried()) {
        const float above = stacking.OffsetAt(state.place, &finger);
        if (above > state.place.offset + kHanging)
            item_->isOffsetLocked_ = state.isAtop = state.isOnBoard = true, state.restingOffset = above;
    }
    const bool followsFloor = state.place.IsOnFloor() && !item_->isOffsetLocked_;
    state.heldOffset = followsFloor ? stacking.OwnOffset(state.place) : state.place.offset;
    ItemPlacement followed = state.place;
    followed.offset = state.heldOffset;
    state.grip.Settle(*item_, followed);
}

// The cabinets that make way are those that it passes from here on.
void FurnitureDrag::BeginInRow() {
    if (Neighbours* near = NeighboursAt(state_->place)) near->MakeWayFor(near->OutlineOf(*item_, state_->place));
}

void FurnitureDrag::Move(const TouchInfo& touch) {
    if (!state_) return ErrorHelper::LogError("drag not started before DoDrag");
    state_->lastPixels = std::exchange(state_->pixels, touch.position);
    state_->hasMoved = true;
    Step();
}

void FurnitureDrag::ItemChanged() {
    if (!state_ || state_->isStepping) return;
    if (const float rotation = item_->Item().Rotation(); std::exchange(state_->domainRotation, rotation) != rotation)
        state_->place.rotation = rotation, state_->turningTo = {};
    if (isFromCatalog_) state_->grip = Grip(*item_);
    state_->hasItemChanged = state_->hasMoved;
}

void FurnitureDrag::End(const TouchInfo& touch) {
    const Ref<FurnitureDrag> self(this);
    if (!state_) ErrorHelper::LogError("drag not started before EndDrag");
    bool hasMoved = false;
    if (touch.phase == TouchInfo::Phase::Canceled) TakeBack();
    // A new item that was let go while it turned to one wall may be at another one, to which it turns then.
    for (int turns = 0; turns < kMostTurns && state_ && (state_->turningTo || state_->hasItemChanged); turns++) {
        state_->place.rotation = std::exchange(state_->turningTo, {}).value_or(state_->place.rotation);
        Step();
    }
    if (state_ && state_->hasMoved && item_) {
        State& state = *state_;
        state.isStepping = true;
        ComeToFreePlace();
        if (!item_) return state.isStepping = false, Abandon();
        HangAboveTables();
        hasMoved = state.place.plain.Get() != state.start.plain.Get() ||
                   !VectorUtils::Equal(state.place.point, state.start.point) ||
                   std::abs(state.place.offset - state.start.offset) > 1e-4f;
        // Off its wall and back is no step.
        if (!hasMoved && holdsStep_ && !isFromCatalog_ && state.place.rotation == state.start.rotation) ReturnToStart();
        if (!item_) return state.isStepping = false, Abandon();
        HoldStep();
        if (state.near) state.near->PutDown();
        state.carried.PutDown();
        bool hasRoom = true;
        HandOver([&] {
            if (state.opening) hasRoom = state.opening->End(isFromCatalog_);
            else item_->PutDown();
        });
        if (!hasRoom) TakeOut();
        if (item_) CarriedItems::TakeRugsUp(*item_);
        if (state.opening && isFromCatalog_ && item_) LookLikeOthers();
        if ((hasMoved || isFromCatalog_) && item_)
            FitNotice::ShowLater({FitNotice::TooLarge(Ref<Furniture>(&item_->Item()))});
        state.isStepping = false;
        // Locked stretches of wall may be in the way; then the person decides about the step.
        if (state.opening && item_ && std::exchange(holdsStep_, false))
            WallFragmentsController::FinalizeFragments(*item_->ParentLevel(), isFromCatalog_);
    }
    Abandon();
    if (item_) Ended.Raise(*item_, hasMoved);
}

// A new one goes, with all that its arrival has changed.
void FurnitureDrag::TakeOut() {
    if (item_) Ended.Raise(*item_, false);
    if (std::exchange(holdsStep_, false)) History()->CancelTransaction();
}

// A new window got the curtains of the room to which it was added, and may be in another one now.
void FurnitureDrag::LookLikeOthers() {
    const auto roomOf = [](const ItemPlacement& place) {
        const auto* face = dynamic_cast<const WallSideController*>(place.plain.Get());
        return face ? face->ParentRoom() : nullptr;
    };
    const AbstractRoomController* room = roomOf(item_->DomainPlacement());
    if (room && room != roomOf(state_->start))
        ProjectHelper::HangCurtainsLikeOthers(*item_->Domain().As<Opening>(), *room);
}

// The one that the row has freed, or the next one in it. From a full row it returns to where it came from.
void FurnitureDrag::ComeToFreePlace() {
    State& state = *state_;
    if (!state.near) LeaveCabinets();
    if (!item_ || !state.near) return;
    const BasePlainController& wall = state.near->Plain();
    if (const auto way = state.near->ComeIn(state.near->OutlineOf(*item_, state.place))) {
        const ItemPlacement there = state.place.MovedBy(wall.ProjectTo3D({*way, 0}) - wall.ProjectTo3D({}));
        if (*way != 0) Show(state.surfaces->Bounded(*item_, there));
        return;
    }
    state.near->Leave();
    if (!isFromCatalog_) {
        ReturnToStart();
    } else if (const AbstractRoomController* room = wall.ParentRoom()) {
        const PlaceSearch search(item_->Item(), *room, &item_->Item());
        // Before the row, if no wall has room.
        const Vec3 foot = item_->GetPosition(state.place.point, *state.place.plain, state.place.offset);
        const ItemPlacement onFloor{room->Floor(), room->Floor()->ProjectTo2D(foot), 0, state.place.Heading()};
        auto free = search.Near(state.place);
        if (!free && item_->Info()->IsFloorFurniture()) free = search.Near(onFloor);
        if (free) Show(*free);
    }
}

// One that is let go short of its wall, but in the cabinets there, comes into their row, or out of them if it is rather
// in the room.
void FurnitureDrag::LeaveCabinets() {
    State& state = *state_;
    const auto isCabinet = [](const FurnitureInfo* kind) {
        return kind && kind->IsSwappableFurniture() && !kind->IsWallCabinet();
    };
    if (!state.place.IsOnFloor() || !isCabinet(item_->Info())) return;
    FreePlace::Areas cabinets;
    bool isWithin = false;
    for (const auto& each : LevelFurniture::FindAll(item_->ParentLevel()->GetLevel())) {
        const auto* other = AbstractController::For<DraggableFurnitureController>(each.Get());
        if (!other || other == item_.Get() || !isCabinet(other->Info())) continue;
        cabinets.push_back(RoomObstacles::AreaAt(*each, other->DomainPlacement()));
        cabinets.back().spacing = {};
        isWithin = isWithin || Landing::IsWithin(*item_, state.place, *other);
    }
    const Ray finger = Camera::Main()->ScreenRay(state.pixels);
    if (!isWithin) return;
    if (ChangePlane({*item_, *state.room, state.walls, finger, kShortOfRow}, state.place)) {
        if (item_) BeginInRow();
        return;
    }
    FurnitureArea own = RoomObstacles::AreaAt(item_->Item(), state.place);
    own.spacing = {};
    const Quat turn = TurnAbout(kUp, own.rotation);
    for (const Vec3 way : FreePlace::FindClosingUp(own, {turn * kRight, turn * kForward, 1, 1}, cabinets)) {
        const ItemPlacement there = state.place.MovedBy(way);
        if (VectorUtils::Equal(state.surfaces->Bounded(*item_, there).point, there.point)) return Show(there);
    }
}

// A television that hung low isn't put into the sideboard at the next wall. An outlet may be behind that.
void FurnitureDrag::HangAboveTables() {
    constexpr float kAbove = .1f;  // metres
    State& state = *state_;
    const FurnitureInfo* kind = item_->Info();
    if (!state.place.IsOnWall() || state.opening || !kind || item_->Item().Info()->IsWallPanel() ||
        FreePlace::UsualHeight(*kind))
        return;
    const auto isAbove = [&](const DraggableFurnitureController& other) {  // not only beside it, as a mirror
        const auto xOf = [&](Vec3 corner) { return state.place.plain->ProjectTo2D(corner).X; };
        const auto [left, right] = std::ranges::minmax(other.CornersAt(other.DomainPlacement()), {}, xOf);
        return state.place.point.X > xOf(left) && state.place.point.X < xOf(right);
    };
    float top = 0;
    for (const auto& each : LevelFurniture::FindAll(item_->ParentLevel()->GetLevel())) {
        const auto* other = AbstractController::For<DraggableFurnitureController>(each.Get());
        if (other && other != item_.Get() && other->Info() && Stacking::CanCarry(*other) &&
            (other->DomainPlacement().IsOnFloor() || other->Info()->IsFloorFurniture()) && isAbove(*other) &&
            Landing::IsWithin(*item_, state.place, *other) && !Landing::IsWithin(*item_, state.start, *other))
            for (const Vec3 corner : other->CornersAt(other->DomainPlacement()))
                top = std::max(top, state.place.plain->ProjectTo2D(corner).Y);
    }
    ItemPlacement above = state.place;
    above.point.Y = top + kAbove;
    if (top == 0 || !VectorUtils::Equal(state.surfaces->Bounded(*item_, above).point, above.point)) return;
    // Nor into the picture above that.
    const PlaceSearch search(item_->Item(), *state.room, &item_->Item());
    auto free = search.Beside(above);
    if (!free) free = search.InWall(above);
    Show(free.value_or(above));
}

void FurnitureDrag::ReturnToStart() {
    HandOver([&] { History()->RollBack(state_->mark); });
    if (item_) Show(item_->DomainPlacement());
}

// To the very place where it stood, also if a drag wouldn't leave it there. A new one goes.
void FurnitureDrag::TakeBack() {
    if (state_ && item_ && History()) {
        state_->isStepping = true;
        if (isFromCatalog_) HoldStep(), TakeOut();
        else HandOver([&] { History()->RollBack(state_->mark); });
        state_->isStepping = false;
    }
    Abandon();
}

void FurnitureDrag::Abandon() {
    if (state_ && state_->isStepping) return;  // it is this drag that changes the selection
    if (const auto state = std::move(state_)) {
        state->animation.Stop();
        if (item_ && state->isAtop) item_->isOffsetLocked_ = false;
        if (item_ && !item_->IsDisposed()) item_->ShowAt({});
    }
    isFromCatalog_ = false;
    history_.End();
    for (bool* isOpen : {&holdsStep_, &commitsAtEnd_})
        if (std::exchange(*isOpen, false) && History()) History()->CommitTransaction();
}

// ---- One step --------------------------------------------------------------------------------------------------

void FurnitureDrag::Step() {
    const Ref<FurnitureDrag> self(this);
    if (!item_ || !state_->room || !state_->place.plain || !Camera::Main()) return Abandon();
    State& state = *state_;
    state.isStepping = true;
    const Ray finger = Camera::Main()->ScreenRay(state.pixels);
    const auto change = [&] { return PlaneChange{*item_, *state.room, state.walls, finger}; };

    // A cabinet with its back to a wall is in that wall's row, however fast it is pulled away.
    if (!std::exchange(state.hasBegun, true) && !isFromCatalog_ && state.place.IsOnFloor() &&
        ChangePlane({*item_, *state.room, state.walls, Camera::Main()->ScreenRay(state.lastPixels)}, state.place)) {
        if (!item_) return state.isStepping = false, Abandon();
        BeginInRow();
    }
    const ItemPlacement before = state.place;
    const bool hasSwitched = state.surfaces->Choose(*item_, state.grip, state.place, state.pixels);
    if (hasSwitched) {
        state.offWall = kOffWall;
        // What hangs there turns with the wall, but a platform comes with all that stands on it.
        const bool isPlatform = item_->Info() && item_->Info()->IsCube() && before.point.Y < .01f;
        if (isPlatform) ComeOnto(state.place, before.Heading());
        else if (state.place.plain.Get() == static_cast<const WallSideController&>(*before.plain).Opposite())
            state.grip.Mirror();
        if (!item_) return state.isStepping = false, Abandon();
    }
    ItemPlacement place = UnderFinger(hasSwitched);
    if (ChangePlane(change(), place)) {
        if (!item_) return state.isStepping = false, Abandon();
        place = UnderFinger(true);
    }

    // Nobody has turned a new item yet. What the magnets do to it mustn't turn it back.
    const auto turned = [&](float rotation) { return Turned(rotation); };
    const auto fromCatalog = isFromCatalog_ && !state.isAtTable && !state.turningTo
                                 ? change().RotationWithBackToWall(place, state.start.rotation, turned)
                                 : std::nullopt;
    Attract(place);
    item_->neighbourPlane_ = change().LayFlush(place);
    const auto along = fromCatalog ? fromCatalog : change().RotationAlongWall(place);
    if (const auto rotation = state.turningTo ? std::nullopt : along) {
        if (place.IsOnCeiling()) place.rotation = *rotation;
        else state.turningTo = rotation;
    }
    Rest(place, finger);
    Show(place);
    state.lastPixels = state.pixels;
    state.isStepping = state.hasItemChanged = false;
}

ItemPlacement FurnitureDrag::UnderFinger(bool hasSwitched) {
    State& state = *state_;
    const PlaneShape& surface = state.surfaces->Active();
    ItemPlacement wanted = state.place;
    wanted.offset = state.heldOffset;
    const Point point = state.grip.Follow(*item_, wanted, surface, state.pixels);
    const auto bounded = [&] {
        const Ray finger = Camera::Main()->ScreenRay(state.pixels);
        const auto turnToFurniture = [&] {
            auto heading = isFromCatalog_ || state.facesAsCarrier
                               ? Stacking(*item_, &state.carried).HeadingBelow(wanted, finger)
                               : std::nullopt;
            if (isFromCatalog_ && !heading) heading = SeatSearch::HeadingAt(*item_, wanted);
            if (heading) wanted.rotation = *heading, state.turningTo = {}, state.isAtTable = true;
        };
        const auto isInside = [&](const ItemPlacement& there) {
            return glm::distance(Vec2(state.surfaces->Bounded(*item_, there).point), Vec2(there.point)) < .001f;
        };
        // Past it, it stands as it came.
        if (std::exchange(state.isAtTable, false)) wanted.rotation = state.start.rotation;
        turnToFurniture();
        wanted = state.surfaces->Bounded(*item_, wanted);
        if (item_->isOffsetLocked_ || !wanted.IsOnFloor()) return wanted;
        wanted = Stacking(*item_, &state.carried).Balanced(wanted, finger, isInside);
        turnToFurniture();
        return state.surfaces->Bounded(*item_, wanted);
    };
    if (Camera::Main()->isOrthographic) return wanted.point = point, bounded();

    // Over a table it is the table's top that lies under the finger, not the floor behind it.
    const bool aims = wanted.IsOnFloor() && !item_->isOffsetLocked_;
    const Stacking stacking(*item_, &state.carried);
    const Ray foot = state.grip.OriginRay(*item_, wanted, state.pixels);
    const auto aimed = aims ? stacking.Aim(wanted, foot) : std::nullopt;
    const float perPixel = Point::Distance(point, state.grip.Follow(*item_, wanted, surface, state.lastPixels)) /
                           std::max(glm::distance(state.pixels, state.lastPixels), .001f);
    if (aimed) wanted.point = wanted.plain->ProjectTo2D(*aimed);
    else if (perPixel > kMostPerPixel && !hasSwitched) wanted.point = wanted.point + .1f * (point - wanted.point);
    else wanted.point = point;
    // What is held above its foot would go behind the table at once.
    const Ray finger = Camera::Main()->ScreenRay(state.pixels);
    if (const auto above =
            aims ? stacking.AimAbove(wanted, foot, finger, state.grip.PointAt(*item_, wanted)) : std::nullopt)
        wanted.point = wanted.plain->ProjectTo2D(*above);
    return bounded();
}

// The same with another rotation.
ItemPlacement FurnitureDrag::Turned(float rotation) {
    State& state = *state_;
    const float was = std::exchange(state.place.rotation, rotation);
    const ItemPlacement turned = UnderFinger(false);
    state.place.rotation = was, state.isAtTable = false;
    return turned;
}

// Onto a wall or off it.
bool FurnitureDrag::ChangePlane(const PlaneChange& change, const ItemPlacement& place) {
    State& state = *state_;
    const auto isBeside = [&](const NearWalls::Found& wall) {
        return std::abs(std::remainder(place.Heading() - wall.face->Angle(), 180.f)) > 45;
    };
    // Cabinets stand in rows, so one that stood free in the room turns its back to a wall, too.
    if (place.IsOnFloor() && item_->Info() && item_->Info()->IsSwappableFurniture())
        state.hasLeftWall |= std::ranges::none_of(
            state.walls.Within(item_->CornersAt(place), std::exchange(state.beside, kBeside)), isBeside);
    const Vec3 origin = item_->GetPosition(place.point, *place.plain, place.offset);
    // An item that is held far from its back would be at the wall again as soon as it has left it.
    const Vec3 grip = state.grip.PointAt(*item_, place);
    const float held = place.plain->Plane().DistanceTo(grip);
    ItemPlacement to;
    if (WallSideController* face = change.WallToAttachTo(place, isFromCatalog_ || state.hasLeftWall)) {
        to = {face, face->ProjectTo2D(origin)};
        state.offWall =
            EditorHelper::Is2D() ? std::max(kOffWall, face->Plane().DistanceTo(change.finger.origin) + .2f) : kOffWall;
    } else if (BasePlainController* plain = change.PlainToDetachTo(place, grip, std::max(state.offWall, held + .2f))) {
        to = {plain, plain->ProjectTo2D(origin), 0,
              WrapDegrees(plain->Normal().y > 0 ? -place.Heading() : place.Heading())};
        state.hasLeftWall = true;
    } else {
        return false;
    }
    ComeOnto(to, place.Heading());
    return true;
}

// `heading`: as it was seen before.
void FurnitureDrag::ComeOnto(const ItemPlacement& to, float heading) {
    State& state = *state_;
    const bool isCube = item_->Info()->IsCube();
    const float turn = heading - to.Heading(), quarters = turn - std::remainder(turn, 90.f);
    HoldStep();
    const bool isSideways = std::abs(std::remainder(turn, 180.f)) > 45;
    if (const Vec3 scale = item_->Item().Scale(); isCube && isSideways && !isFromCatalog_)
        item_->Item().SetScale({scale.z, scale.y, std::abs(scale.x)});
    HandOver([&] { item_->PutAt(to); });
    if (!item_) return;
    // A cube has another front now, but is only seen to turn as far as it stood askew.
    if (isCube) state.grip.KeepTurned(quarters), state.carried.KeepTurned(quarters);
    BeginOnSurface();
}

// A floor item has neighbours only where it stands against a wall.
Neighbours* FurnitureDrag::NeighboursAt(const ItemPlacement& place) {
    State& state = *state_;
    BasePlainController* plain = place.plain.Get();
    if (place.IsOnFloor()) plain = state.walls.Touched(item_->CornersAt(place), place.Heading());
    if (plain && state.near && state.near->HasRowAt(*plain)) plain = &state.near->Plain();
    Neighbours* near =
        plain ? &state.neighbours.try_emplace(plain, *item_, *plain, state.walls, state.carried).first->second
              : nullptr;
    if (state.near && state.near != near) state.near->Leave();
    return state.near = near;
}

void FurnitureDrag::Attract(ItemPlacement& place) {
    Neighbours* near = NeighboursAt(place);
    if (!near) return;
    const auto pull = [&](Point way) {
        const ItemPlacement pulled = place.MovedBy(near->Plain().ProjectTo3D(way) - near->Plain().ProjectTo3D({}));
        const ItemPlacement bounded = state_->surfaces->Bounded(*item_, pulled);
        if (glm::distance(bounded.plain->ProjectTo3D(bounded.point), pulled.plain->ProjectTo3D(pulled.point)) <=
            kMagnetOverhang)
            place = pulled;
    };
    near->MakeWayFor(near->OutlineOf(*item_, place));
    // The floor plan doesn't show heights, so it leaves them alone.
    const bool seesY = !place.IsOnWall() || !EditorHelper::IsFloor2D();
    if (const auto way = seesY ? near->PullY(near->OutlineOf(*item_, place)) : std::nullopt) pull({0, *way});
    if (const auto way = near->PullX(near->OutlineOf(*item_, place))) pull({*way, 0});
}

// A height that the user has typed is kept until the item comes over something else.
void FurnitureDrag::Rest(ItemPlacement& place, const Ray& finger) {
    State& state = *state_;
    const Stacking stacking(*item_, &state.carried);
    place.offset = stacking.OffsetAt(place, &finger);
    // What was typed to hang below the ceiling, or below what holds it there, does so wherever it goes.
    if (place.IsOnCeiling() && state.heldOffset > state.restingOffset + .005f)
        place.offset = std::max(place.offset, state.heldOffset);
    if (!item_->isOffsetLocked_ || !place.IsOnFloor()) return;
    ItemPlacement kept = place;
    kept.offset = item_->Item().PlaneOffset();
    const auto isHeld = [&] { return state.isOnBoard ? !!stacking.CarrierAt(kept) : stacking.IsAtopAnything(kept); };
    if (std::abs(place.offset - state.restingOffset) < .005f && (!state.isAtop || isHeld())) {
        place = kept;
        return;
    }
    item_->isOffsetLocked_ = false;
    state.heldOffset = stacking.OwnOffset(place);
}

void FurnitureDrag::Show(const ItemPlacement& place) {
    State& state = *state_;
    state.place = place;
    if (state.opening) {
        HoldStep();
        HandOver([&] { state.opening->To(place); });
    } else {
        item_->ShowAt(place);
        state.carried.Follow(*item_);
    }
    if (!item_) return;
    item_->UpdateMarkers(place.plain.Get());
    if (!Settings::IsDebugDMode) return;
    const auto corners = item_->CornersAt(place);
    GLHelper::DrawLines(GLHelper::GetAllLineSegments({corners.begin(), corners.end()}));
}

Routine FurnitureDrag::Animating(WeakRef<FurnitureDrag> drag) {
    while (true) {
        co_await NextFixedStep();
        if (!drag || !drag->state_) co_return;
        State& state = *drag->state_;
        for (auto& [plain, each] : state.neighbours) each.Slide();
        if (state.turningTo) {
            const float way = std::remainder(*state.turningTo - state.place.rotation, 360.f);
            state.place.rotation = std::abs(way) > kTurnPerStep
                                       ? state.place.rotation + std::copysign(kTurnPerStep, way)
                                       : *std::exchange(state.turningTo, {});
        } else if (!state.hasItemChanged) {
            continue;
        }
        drag->Step();
    }
}

// ---- Writing to the plan ---------------------------------------------------------------------------------------

// The change may give the item another controller, which takes over the selection and this drag.
void FurnitureDrag::HandOver(const std::function<void()>& change) {
    const Ref<Furniture> furniture(&item_->Item());
    const Ref<FurnitureDrag> self = std::exchange(item_->drag_, nullptr);
    const Box bounds = item_->InitialBounds();
    change();
    const bool isAnother = !item_ || item_->IsDisposed();
    item_ = AbstractController::For<DraggableFurnitureController>(furniture.Get());
    if (!item_) return;
    item_->drag_ = self;
    if (!isAnother) return;
    // Its modules are measured only at the end of the frame.
    if (furniture->Info() && !furniture->Info()->moduleInfo->IsEmpty()) item_->SetInitialBounds(bounds);
    if (SelectionManager* selection = EditorHelper::Selection()) selection->Set(furniture);
    item_->UpdateVisibleState(true);
}

void FurnitureDrag::HoldStep() {
    HistoryManager* history = History();
    if (!history || (holdsStep_ && !history->TransactionClosed())) return;
    history->OpenTransaction();
    holdsStep_ = true;
    WatchHistory();
}

void FurnitureDrag::CommitTransactionOnEndDrag() {
    commitsAtEnd_ = true;
    WatchHistory();
}

// An undo, or saving for a pause, closes whatever is open.
void FurnitureDrag::WatchHistory() {
    if (HistoryManager* history = History())
        history_ = history->TransactionsFinished.Subscribe([this, history] {
            if (history->TransactionClosed()) holdsStep_ = commitsAtEnd_ = false;
        });
}

}  // namespace app
