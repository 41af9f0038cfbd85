/*
 * Drives the 3D view on foot: it chooses where one begins to stand, moves the eye through the
 * rooms and turns double taps into glides. `position` and the view angles hold the pose. Keys,
 * drags, pinches and the joystick call MoveCamera for a step, which puts the owner at that pose,
 * lets Walk try the way with the walker and copies the outcome back. Double taps reach
 * PanToController, which asks TargetOf for a pose and animates to it. `autonavigated` ties the
 * walk to the circling view: MoveCamera clears it, while HasTurnedAway and ExitView pass its
 * angles on.
 */
#include "app/editor/views3d/WalkView.h"

#include <algorithm>
#include <map>

#include "app/editor/furniture/OpeningFurnitureController.h"
#include "app/editor/input/HitTest.h"
#include "app/editor/input/InputController.h"
#include "app/editor/scene/CameraHelper.h"
#include "app/editor/views3d/FirstPlace.h"
#include "app/editor/views3d/WalkPlaces.h"
#include "app/editor/walls/RoomSearch.h"
#include "app/editor/walls/WallController.h"
#include "app/shell/App.h"
#include "app/shell/AppScreen.h"
#include "app/state/SelectionManager.h"
#include "app/ui/popups/Dialog.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/catalog/FurnitureInfo.h"
#include "document/core/AppSettingsController.h"
#include "document/core/Device.h"
#include "document/core/ErrorHelper.h"
#include "document/core/VectorUtils.h"
#include "document/model/ModelSettings.h"
#include "engine/base/Frame.h"
#include "engine/canvas/EventSystem.h"
#include "engine/physics/Physics.h"

namespace app {

namespace {

// The body reaches from above a worktop to below a door's lintel.
constexpr Vec3 kBodyFromEyes{0, -.2f, 0};
// Degrees of the field of view. Outside these, going back or forward first zooms towards them.
constexpr float kNarrow = 60, kWide = 100;
// How one looks for a place from the view of all rooms: metres, degrees, and in how many rooms.
constexpr float kFurthest = 150;
constexpr int kTurn = 15;
constexpr size_t kRooms = 3;
// Half a metre before the place of arrival on another storey is tested as well, so that one
// doesn't land right before an obstacle.
constexpr float kStepAhead = .5f;
constexpr float kOpen = 2.4f;  // nearer than that, a wall fills the picture; in small rooms it has to

bool UseWASDControls() {
    if (Device::IsMobile() || Dialog::IsShownModal() || EventSystem::Focused()) return false;
    if (Input::IsHeld(Key::LeftControl) || Input::IsHeld(Key::RightControl)) return false;  // a shortcut
    // An open dialog takes the keys, but a mere notification leaves them to the walker.
    return !Dialog::IsShown() || Dialog::IsNotificationShown() || NotificationBox::IsShown();
}

// A metre a second.
Vec3 GetUserInput() {
    // Opposite keys held together cancel each other: 1 - 1 gives 0.
    const auto way = [](Key more, Key less) { return float(Input::IsHeld(more)) - float(Input::IsHeld(less)); };
    return Vec3(way(Key::D, Key::A), 0, way(Key::W, Key::S)) * Frame::Time();
}

// The wall of a door or an arch that one faces from close by, unless that leads out of the house.
const WallSideController* DoorAhead(Vec3 eye, Vec3 ahead) {
    // Each ray starts 0.2 m on the far side of the eye and is 0.5 m long, so it ends 0.3 m past
    // it. The second ray finds a door that is just behind.
    for (const Vec3 way : {ahead, -ahead})
        for (const RayHit& hit : Physics::RayCast({eye - way * .2f, way}, .5f, Layers::In3D)) {
            const auto* door = dynamic_cast<OpeningFurnitureController*>(HitTest::Find(hit.Object(), true));
            const WallSideController* face = door ? door->ParentWallSide() : nullptr;
            // Who pushes against the side of a doorway would end up within the wall.
            if (face && door->Info() && door->Info()->IsDoorOrArch() && !face->IsInnerSideOfExternalWall() &&
                std::abs(glm::dot(face->Normal(), ahead)) > .7f)
                return face;
        }
    return nullptr;
}

// Through a window one gets only where it reaches the floor.
bool IsWayThrough(const OpeningFurnitureController& opening) {
    constexpr float kStep = .2f;
    // An opening without catalog info counts as passable, and so does whatever isn't a window. A
    // window passes only when its hole begins less than 0.2 m up.
    return !opening.Info() || !opening.Info()->IsWindow() ||
           WallSideController::HoleOf(opening.GetOpening()).foot < kStep;
}

void ShowPanoramaView() { App::CurrentScreen()->SetCurrentView<PanoramaView>(); }

}  // namespace

// ---- Entering and leaving --------------------------------------------------------------------------------------

void WalkView::EnterView(const Parameters& parameters) {
    Last().personHeight = ModelSettings::DefaultPersonHeight();
    walker_ = Owner().Add<Walker>();
    walker_->layers = Layers::In3D;
    walker_->center = kBodyFromEyes;
    walker_->ignores = HandleIgnoreCollision;
    PanoramaView::EnterView(parameters);
    Owner().SetLayer(Layers::WalkPerson);
}

void WalkView::ExitView() {
    PanoramaView::ExitView();
    Owner().SetLayer(Layers::Default);
    if (walker_) walker_->Destroy();
    // Written last, so that the circling view goes on with the angles kept for it and not with
    // those of the walk.
    if (autonavigated) Last().horizontal = autonavigated->horizAngle, Last().vertical = autonavigated->vertAngle;
}

void WalkView::InitInertiaInputs() {
    turning_ = std::make_unique<WalkViewHorizontalInput>(std::make_shared<Inertia>(0.98f));
    tilting_ = std::make_unique<WalkViewVerticalInput>();
}

void WalkView::InitCameraViewAngles() {
    // Who was here on foot last time is only set upright within the room. Others either look for a
    // first place, when they come from all rooms or from above the ceilings, or are moved clear of
    // furniture.
    const bool hasWalked = Last().isThere && Last().isOnFoot;
    PanoramaView::InitCameraViewAngles();
    if (!hasWalked && ViewRoom() && (ViewRoom()->IsLevel() || AboveCeilings() > 0)) return BeginInRoomAhead();
    StandInRoom();
    if (!hasWalked) position = ClearPlace(position);
}

// Those that fill it, first the one that fills most of its middle. None where one looks away from the house.
std::vector<AbstractRoomController*> WalkView::RoomsInPicture() const {
    // Five steps to each side of the middle make 11 by 11 rays. Divided by 6 they stay off the
    // border of the screen, and the weight falls from 1.5 in the middle to about 0.32 in the
    // corners.
    constexpr int kRays = 5;
    const Camera& camera = *Owner().Get<Camera>();
    std::map<AbstractRoomController*, float> shares;
    for (int x = -kRays; x <= kRays; x++)
        for (int y = -kRays; y <= kRays; y++) {
            const Vec2 aside = Vec2(x, y) / float(kRays + 1);
            const Ray ray = camera.ScreenRay((aside + 1.f) * .5f * Camera::ScreenSize());
            const auto hits = Physics::RayCast(ray, kFurthest, Layers::In3D);
            // Hits that belong to no controller are passed over, so the ray goes on to the first
            // thing that does.
            const auto seen = std::ranges::find_if(hits, [](const RayHit& hit) { return HitTest::Find(hit.Object()); });
            if (seen == hits.end()) continue;
            // The point is taken back 5 cm towards the camera. Right on the face of a wall it
            // could count for the room behind.
            shares[RoomSearch::GetRoomByPosition(seen->point - ray.direction * .05f, *ViewLevel())] +=
                1.5f - glm::length(aside);
        }
    auto rooms = ViewLevel()->Rooms().All<AbstractRoomController>();
    std::ranges::stable_sort(rooms, std::greater(), [&](auto* room) { return shares[room]; });
    // A room stays when its share is more than a quarter of the largest: of 40, 12 and 10 the last
    // one goes. When nothing was hit, all shares are 0, and `<=` then empties the list.
    const float least = rooms.empty() ? 0 : shares[rooms[0]] / 4;
    std::erase_if(rooms, [&](auto* room) { return shares[room] <= least; });
    return rooms;
}

float WalkView::AboveCeilings() const {
    return position.y - ViewLevel()->GetAltitude() - ViewLevel()->GetLevel().Height();
}

// Who has seen all rooms, or one from above, goes on looking the same way, from the room in the middle of the picture
// or one beside it, and turns only as far as one must to see more than a wall.
void WalkView::BeginInRoomAhead() {
    auto ahead = ViewRoom()->IsLevel() ? RoomsInPicture() : std::vector{ViewRoom()};
    if (ahead.empty()) {
        // No room is in the picture, so the rooms are taken by how near their middles are on the
        // plan.
        ahead = ViewLevel()->Rooms().All<AbstractRoomController>();
        std::ranges::stable_sort(ahead, std::less(), [&](const auto* room) {
            return glm::distance(room->GetRoom().Center(), Vec2(position.x, position.z));
        });
    }
    if (ahead.empty()) ahead.push_back(ViewRoom());  // walls alone
    if (ahead.size() > kRooms) ahead.resize(kRooms);
    // From above, one begins where the look comes below the ceilings.
    const Vec3 look = rotation * kForward;
    // Goes forward along the look until the height above the ceilings is used up. With 6 m above
    // and look.y = -0.5 the factor is -12, so one moves 12 m along the look and sinks by 6. This
    // has to come before the angles are levelled.
    if (AboveCeilings() > 0 && look.y < 0) position -= look * (AboveCeilings() / look.y);
    SetVertAngle(0);

    std::vector<FirstPlace> rooms;
    for (const auto* room : ahead) rooms.emplace_back(*room, PersonHeightPosition());
    const Vec2 from(position.x, position.z);
    const float width = CameraHelper::GetHorizontalFOV(MaxFieldOfView(), Owner().Get<Camera>()->Aspect());
    const auto begin = [&](Vec2 place, float angle) {
        position = {place.x, PersonHeightPosition(), place.y};
        SetHorizAngle(angle);
        rotation = FromEuler(0, angle, 0);
    };
    // The first fit wins, so the order of the loops is the order of wishes: a view open for 2.4 m,
    // even after half a turn, comes before one of 1.2 m straight ahead. For the same openness the
    // smaller turn wins, and for the same angle the room that comes first in the list.
    for (const float open : {kOpen, kOpen / 2, 0.f})
        for (int turn = 0; turn <= 180; turn += kTurn)
            for (const float angle : {HorizAngle() + float(turn), HorizAngle() - float(turn)})
                for (const FirstPlace& room : rooms)
                    if (const auto place = room.BestPlace(from, angle, width, open)) return begin(*place, angle);
    // Even with no openness asked for there was no place, so one stands in the middle of the first
    // room.
    begin(ahead[0]->GetRoom().Center(), HorizAngle());
}

// Only x and z may change; the height is kept. Without a viewed room, or with the whole level as
// the viewed one, the place comes back as it was.
Vec3 WalkView::ClearPlace(Vec3 place) const {
    if (!ViewRoom() || ViewRoom()->IsLevel()) return place;
    const FirstPlace places(*ViewRoom(), PersonHeightPosition());
    if (!places.IsBlocked({place.x, place.z})) return place;
    const Vec2 clear = places.Near({place.x, place.z});
    return {clear.x, place.y, clear.y};
}

void WalkView::StandInRoom() {
    SetVertAngle(0);
    // The level rotation has to be there first, since the line of the look decides where the room
    // is entered.
    rotation = FromEuler(0, HorizAngle(), 0);
    if (ViewRoom()) position = WalkPlaces::MoveCameraToRoomBounds(*ViewRoom(), position, rotation);
}

void WalkView::GlideTo(Vec3 place) {
    // The end of the glide is put through StandInRoom, so a place outside the viewed room is
    // brought into it.
    StartCameraAnimation([this, place] { position = place, StandInRoom(); }, CameraHelper::CameraAnimationTime);
}

void WalkView::SetInitialCamera(const Ref<CameraPosition>& camera) {
    // The level has to be chosen first, as the viewed room is read right after it. The corrected
    // position is written into the camera that was handed in, from which the base then starts.
    SetViewLevel(camera);
    if (camera && ViewRoom())
        camera->position =
            WalkPlaces::MoveCameraToRoomBounds(*ViewRoom(), camera->position, FromEuler(camera->rotation));
    PanoramaView::SetInitialCamera(camera);
}

void WalkView::NormalizeCamera() {
    PanoramaView::NormalizeCamera();
    // With nothing framed, the next double tap on the same thing shows it again instead of leading
    // back.
    framed_ = nullptr;
}

// A storey may have no floor where one stood on the other.
void WalkView::OnViewLevelChanged(LevelController* before, LevelController* level) {
    if (level && level != before && level->Rooms().Count() > 0) {
        AbstractRoomController* room = RoomSearch::GetRoomByPosition(position, *level);
        // Outside all rooms the search yields the level itself; then its first room is taken.
        if (room->IsLevel()) room = level->Rooms().All<AbstractRoomController>()[0];
        position = WalkPlaces::MoveCameraToRoomBounds(*room, position, rotation);

        // Here may be a staircase, or one may stand right before it.
        const FirstPlace places(*room, PersonHeightPosition());
        const Vec3 ahead = FromEuler(0, HorizAngle(), 0) * kForward * kStepAhead;
        const Vec2 here(position.x, position.z);
        const float width = CameraHelper::GetHorizontalFOV(MaxFieldOfView(), Owner().Get<Camera>()->Aspect());
        // Openness 0 accepts a place however near the wall ahead is. If there is none at all, one
        // stays where the room's bounds have put one.
        if (places.IsBlocked(here) || places.IsBlocked(here + Vec2(ahead.x, ahead.z)))
            if (const auto free = places.BestPlace(here, HorizAngle(), width, 0))
                position.x = free->x, position.z = free->y;
    }
    // The base hears of the change after `position` has been moved to the new storey.
    PanoramaView::OnViewLevelChanged(before, level);
}

void WalkView::JoystickStickClick() { ShowPanoramaView(); }

// ---- Where the camera stands -----------------------------------------------------------------------------------

float WalkView::MaxFieldOfView() const {
    // The field of view, in degrees, while no room is viewed.
    if (!ViewRoom()) return 84;
    const Room& room = ViewRoom()->GetRoom();
    return CameraHelper::GetMaxFieldOfView(room.Size().Max(), room.Height(), VectorUtils::GetPolygonArea(room.Shape()));
}

PanoramaView::Pose WalkView::GetCameraPositionAndRotation() const {
    // The height comes from the person and not from `position`, so whatever was written to
    // position.y doesn't lift the eye.
    return {{position.x, PersonHeightPosition(), position.z}, FromEuler(VertAngle(), HorizAngle(), 0)};
}

void WalkView::SetCamera(Vec3 place, Quat turn) {
    PanoramaView::SetCamera(place, turn);
    SetActiveRoomByCamera();
}

void WalkView::SetActiveRoomByCamera() {
    AbstractRoomController* viewed = ViewRoom();
    if (!viewed) return;
    // A point 0.2 m before the eye is looked up, not the eye itself, so the room changes just
    // before one passes into it.
    const Vec3 ahead = Owner().Position() + Owner().Forward() * .2f;
    AbstractRoomController* room = rooms_.At(ahead, *ViewLevel());
    if (room == viewed) return;
    // While it glides, the viewed room stays; its light goes ahead.
    if (isAnimationInProgress && !room->IsLevel() && ahead.y < ViewLevel()->GetAltitude() + room->GetRoom().Height()) {
        viewed->EnableDefaultLights(false);
        room->EnableDefaultLights(true);
    }
    SetViewRoom(room);
}

bool WalkView::IsWatchingDown() const { return AngleBetween(Owner().Forward(), -kUp) <= 45; }

bool WalkView::AllowVAnchoring() const {
    return (InputController::IsJoystickHeld() && !IsWatchingDown()) || PanoramaView::AllowVAnchoring();
}

// ---- Walking ---------------------------------------------------------------------------------------------------

bool WalkView::HandleIgnoreCollision(const Collider& collider) {
    const auto* wall = collider.Owner().GetAbove<WallController>();
    const auto* opening = collider.Owner().GetAbove<OpeningFurnitureController>();
    // The collider may hang below a face instead of the wall; then the wall is found through that
    // face.
    if (!wall) {
        const auto* face = collider.Owner().GetAbove<WallSideController>();
        wall = face ? face->ParentWall() : nullptr;
    }
    // The last condition holds for both cases before it: an exterior wall stops the walker even
    // when it is hidden or has a door at that spot.
    return wall && (wall->GetWall().IsHidden() || (opening && IsWayThrough(*opening))) && !wall->IsExteriorWall();
}

void WalkView::MoveCamera(Vec3 relativeMove) {
    const LevelController* level = ViewLevel();
    // During a glide steps are dropped, as the animation owns the pose. Nothing is changed then,
    // not even `autonavigated`.
    if (!level || !walker_ || isAnimationInProgress) return;
    autonavigated.reset();
    if (!EditorHelper::RenderMode() && !IsWatchingDown()) CorrectPersonHeight(true);
    // The walker moves the owner, so the owner must first stand at the pose that the view keeps.
    // Otherwise the step would start from somewhere else.
    Owner().SetPosition(GetCameraPositionAndRotation().position);

    // Only the horizontal angle turns the step, so a look at the floor or the ceiling neither
    // slows one down nor lifts one.
    const Vec3 way = FromEuler(0, HorizAngle(), 0) * Vec3(relativeMove.x, 0, relativeMove.z);
    // From more than 2 m up and looking down, the step is made without the walker, so nothing
    // stops it.
    if (IsWatchingDown() && PersonHeight() > 2) Owner().SetPosition(Owner().Position() + way);  // over the walls
    else if (way != Vec3(0)) Walk(way);
    position = {Owner().Position().x, PersonHeightPosition(), Owner().Position().z};
    ApplyCamera(true);
}

void WalkView::Walk(Vec3 way) {
    LevelController& level = *ViewLevel();
    const Vec3 from = Owner().Position();
    // The body gets lower as the eyes come near the ceiling. In a room of 2.5 m, eyes at 1.7 give
    // 1.4, which is cut to 1; eyes at 2.2 give 0.4.
    walker_->SetHeight(
        std::min(MaxCharacterHeight, 2 * std::abs(ViewRoom()->GetRoom().Height() - PersonHeight() - .1f)));
    walker_->Move(way);
    // Progress is measured along the wished way. Below a hundredth of it the step counts as
    // blocked, so sliding straight sideways is no progress. A step of 0.02 m at a door in a wall
    // of 0.2 m then becomes one of 0.22 m and ends beyond the wall.
    Vec3 to = Owner().Position();

    // A door that is too low or too narrow for the body is stepped through.
    if (glm::dot(to - from, way) < .01f * glm::dot(way, way))
        if (const WallSideController* door = DoorAhead(from, Normalized(way)))
            to = from + way + Normalized(way) * door->Side().Thickness();
    // Nothing stands in an open archway of an outer wall; it is no way out all the same.
    const Vec3 front = to + Normalized(to - from) * walker_->radius;
    // The test is made at the front of the body, one radius ahead. Only the way from a room to the
    // outside is refused; who already stands outside may walk on.
    if (rooms_.At(front, level)->IsLevel() && !rooms_.At(from, level)->IsLevel()) to = from;
    // Replaces where the walker has stopped, since the step may have been lengthened through a
    // door or taken back.
    Owner().SetPosition(to);
}

// ---- Keys, fingers, joystick -----------------------------------------------------------------------------------

void WalkView::Step() {
    if (!IsEnabled() || !ViewLevel()) return;
    if (const Vec3 step = UseWASDControls() ? GetUserInput() : Vec3(0); step != Vec3(0)) {
        MoveCamera(step);
        if (!isDragging_) StopTurning();  // a hand that turns the look goes on doing so
    }
    PanoramaView::Step();
    if (HasTurnedAway()) ShowPanoramaView();
}

// From what was tapped in the circling view: far, or towards the room's middle.
bool WalkView::HasTurnedAway() {
    // Not while a finger is down or a glide runs, so the view doesn't change under the hand.
    if (!autonavigated || isAnimationInProgress || GestureSystem::TouchCount() > 0) return false;
    const Vec3 toMiddle = (OrbitCenter() - Owner().Position()) * Vec3(1, 0, 1);
    const float turn = VectorUtils::GetRotationDelta(ToEuler(autonavigated->rotation), {0, HorizAngle(), 0}).y;
    // More than 90 degrees from the look on arrival is enough. From 20 degrees on it also counts
    // when one now looks within 30 degrees of the room's middle.
    const bool isFar = std::abs(turn) > 90 || (std::abs(turn) > 20 && AngleBetween(Owner().Forward(), toMiddle) < 30);
    if (!isFar || !IsPanoramaRecommended(*ViewRoom())) return false;
    // The stored angle makes the same turn: 30 degrees and a turn of 100 give 130. ExitView hands
    // it to the circling view, so the answer `true` must be followed by leaving.
    autonavigated->horizAngle += turn, autonavigated->vertAngle = 0;
    return true;
}

void WalkView::DoDrag(const TouchInfo& touch) {
    if (isAnimationInProgress || InputController::IsJoystickHeld()) return;
    const TwoFingerAction action = InputController::TwoFinger();
    // Two fingers walk sideways only if a drag is under way and the camera may be dragged. Up and
    // down they walk except in render mode. With no such gesture, a touch of a further finger
    // walks too.
    const bool walks =
        (action == TwoFingerAction::DragHorizontally && isDragging_ && InputController::AllowCameraDrag()) ||
        (action == TwoFingerAction::DragVertically && !EditorHelper::RenderMode()) ||
        (action == TwoFingerAction::None && touch.finger > 0);
    if (!walks) return PanoramaView::DoDrag(touch);
    // The floor follows the fingers, however long a frame takes.
    const Vec3 step(-touch.delta.x, 0, -1.5f * touch.delta.y);
    // Six finger widths make one metre sideways or one and a half along the look, before the zoom
    // factor. The signs are turned because the person goes against the drag.
    MoveCamera(step * ZoomFieldOfViewFactor() / (Device::FingerSizeInPixels() * 6));
    StopTurning();
    // Without this the same movement would both walk and turn.
    turning_->allowDrag = tilting_->allowDrag = false;  // they hear of the same drag next
}

void WalkView::OnPinch(const PinchEvent& event) {
    RefreshWallItemMarkers();
    const float step = WayOf(event);
    if (step == 0 || GestureSystem::IsOverInterface()) return;
    // With a field of view of 50 degrees a step back only zooms, until 60 is reached. Above 100
    // the same holds for a step ahead.
    if (step < 0 ? FieldOfView() < kNarrow : FieldOfView() > kWide) return OnPinchPanorama360(event, 0);
    if (AppSettingsController::AppSettingsData().allowChangePersonHeightDuringWalk && IsWatchingDown()) {
        // The inertia serves only to turn the step into a height. It is stopped at once, so the
        // height doesn't drift on after the pinch.
        heightInertia_.OnDrag(-step);
        SetPersonHeight(heightInertia_.value);
        heightInertia_.ReleaseAndStop();
        ApplyCamera(false);
    } else {
        MoveCamera({0, 0, step});
    }
    StopTurning();
}

void WalkView::OnJoystick() {
    if (!InputController::IsJoystickHeld() || isAnimationInProgress) return;
    const Vec2 stick = ViewJoystick::Movement();
    Vec3 step(stick.x, 0, stick.y);
    // Here the stick zooms along its length, and no step is made that way. Its sideways part is
    // still used below as a side step.
    if ((stick.y < 0 && FieldOfView() < kNarrow) || (stick.y > 0 && FieldOfView() > kWide)) {
        step.z = 0;
        OnPinchPanorama360({.delta = stick.y * .8f}, 0);
    } else if (AppSettingsController::AppSettingsData().walkJoystickRotate) {
        step.x = 0;
        // Half a second at full stick turns by 17 degrees.
        SetHorizAngle(HorizAngle() + stick.x * RotSpeed * Frame::Time());
    }
    // With an arrow key held the sideways part turns the look. `exchange` sets it to 0, so that it
    // isn't walked as well.
    if (step.x != 0 && UseWASDControls() && (Input::IsHeld(Key::Left) || Input::IsHeld(Key::Right)))
        OnMovePanorama360({2 * std::exchange(step.x, 0), 0});
    // Called even when nothing is left of the step, so holding the stick is enough to end
    // `autonavigated`.
    MoveCamera(step * Frame::Time());
    StopTurning();
}

// ---- Double taps -----------------------------------------------------------------------------------------------

void WalkView::PanToController(IDomainController& tapped, Vec3 point, bool allowEnterRoom) {
    if (!turning_ || !ViewRoom()) return;
    // Has to come before TargetOf, which reads the height of the eyes for the pose it builds.
    SetPersonHeight(ModelSettings::DefaultPersonHeight());
    if (dynamic_cast<AbstractRoomController*>(&tapped)) {
        autonavigated.reset();
        return PanoramaView::PanToController(tapped, point, allowEnterRoom);
    }
    const auto target = TargetOf(tapped, point, allowEnterRoom);
    // None also means that TargetOf has dealt with the tap itself, by the base or by leaving the
    // view. A pose equal to the present one needs no glide.
    if (!target || (VectorUtils::Equal(target->position, position) &&
                    VectorUtils::Equal(target->rotation * kForward, Owner().Forward())))
        return;
    const Vec3 at = target->position;
    const Vec3 place =
        ErrorHelper::FixNaN(at, Vec3(0), Concat("Invalid camera position: ", at.x, " ", at.y, " ", at.z));
    // A glide passes no walls, so this is where a way out of the house is refused. Who is outside
    // already may go on there.
    if (RoomSearch::GetRoomByPosition(place, *ViewLevel())->IsLevel() && !ViewRoom()->IsLevel())
        return Log::Warning("Don't allow walk to outside room to floorplan");

    const auto go = [this, place, turn = target->rotation] {
        const Vec3 angles = ToEuler(turn);
        position = place, rotation = turn;
        SetHorizAngle(angles.y), SetVertAngle(angles.x);
        if (!autonavigated) return;
        // The new look becomes the one of arrival, and the stored angles turn along. From 90 to
        // 120 degrees a stored 10 becomes 40, so HasTurnedAway measures from here and the glide
        // itself doesn't count as turning away.
        const Vec3 change =
            VectorUtils::GetRotationDelta(ToEuler(std::exchange(autonavigated->rotation, turn)), angles);
        autonavigated->horizAngle += change.y, autonavigated->vertAngle += change.x;
    };
    StartCameraAnimation(go, CameraHelper::CameraAnimationTime);
}

std::optional<PanoramaView::Pose> WalkView::TargetOf(IDomainController& tapped, Vec3 point, bool allowEnterRoom) {
    LevelController& level = *ViewLevel();
    const float eyes = PersonHeightPosition();
    const auto* item = dynamic_cast<DraggableFurnitureController*>(&tapped);
    const auto* face = dynamic_cast<WallSideController*>(&tapped);
    // Only a double tap leads back or on. What else asks for a thing, such as the guide, wants it to be seen.
    const bool isAgain = allowEnterRoom && framed_.Get() == &tapped;

    // The tap gave the wall itself and not one of its faces, so there is no face to show from the
    // front and one walks there.
    const bool isLowWall = bool(tapped.Domain().As<Wall>());
    if (dynamic_cast<FloorController*>(&tapped) || dynamic_cast<CeilingController*>(&tapped) || isLowWall ||
        (item && !WalkPlaces::RequireFaceView(*item))) {
        framed_ = nullptr;
        const Vec3 there(point.x, eyes, point.z), back = Normalized(Owner().Position() - there);
        // One stops a metre short of the point, on the line to where one stands now: a tap 4 m
        // away is a walk of 3 m.
        const Vec3 before = there + back * MetersBeforeFurniture, ahead = (there - Owner().Position()) * Vec3(1, 0, 1);
        // If that metre leads into another room, the point itself is taken. Right above the point
        // there is no direction to look along, so the rotation stays.
        return Pose{RoomSearch::GetRoomByPosition(before, level) == RoomSearch::GetRoomByPosition(there, level) ? before
                                                                                                                : there,
                    ahead == Vec3(0) ? rotation : LookRotation(ahead)};
    }

    if (const auto behind = isAgain ? GetDoorEnterPosition(tapped) : std::nullopt) {
        // For a walk that began in the circling view, the base leads into the next room if that
        // room suits it. There is no pose to glide to then.
        if (autonavigated && IsPanoramaRecommended(*RoomSearch::GetRoomByPosition(*behind, level))) {
            PanoramaView::PanToController(tapped, point, allowEnterRoom);
            return {};
        }
        // The cast is unchecked: it relies on GetDoorEnterPosition giving a place for nothing but
        // an opening in a wall.
        const WallSideController& wall = *static_cast<const OpeningFurnitureController*>(item)->ParentWallSide();
        // Once through, a tap on the same door shows it from the other side before it leads back.
        framed_ = nullptr;
        EditorHelper::Selection()->Set(nullptr);
        return Pose{*behind + wall.Normal() * wall.Side().Thickness(), LookRotation(wall.Normal())};
    }

    if (!item && !face) return {};
    // With the setting on, a repeated tap frames the thing again instead of leading back.
    if (!isAgain || AppSettingsController::AppSettingsData().disableReverseOnDoubleTap) {
        framed_ = &tapped;
        // Each framing overwrites the pose, so after two different things one gets back to the
        // view of the first, not to where one stood before it.
        beforeFraming_ = GetCameraPositionAndRotation();
        return item ? WalkPlaces::Framing(*item, point, eyes, Owner().Forward())
                    : WalkPlaces::Framing(*face, point, eyes);
    }
    // This walk came from the circling view, so leading back means going there and not to the
    // stored pose.
    if (autonavigated) return ShowPanoramaView(), std::nullopt;
    framed_ = nullptr;
    return beforeFraming_;
}

}  // namespace app
