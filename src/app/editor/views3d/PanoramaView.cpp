/*
 * Moves a camera that circles a room, from entering the view until its state is kept for the next
 * one. Turning, tilting, zoom and eye height each have an inertia; Step() advances them, and
 * GetCameraPositionAndRotation() derives the pose from their values, the room's ellipsoid and the
 * zoom offset. Larger changes go through StartCameraAnimation(), which first sets the new state
 * and then glides there. The turning and tilting inputs exist only between EnterView() and
 * ExitView(), and Last() carries the camera across that gap.
 */
#include "app/editor/views3d/PanoramaView.h"

#include <algorithm>

#include "app/editor/furniture/DraggableFurnitureController.h"
#include "app/editor/input/InputController.h"
#include "app/editor/scene/CameraHelper.h"
#include "app/editor/scene/Layers.h"
#include "app/editor/session/EditingContext.h"
#include "app/editor/session/ProjectController.h"
#include "app/editor/views3d/FirstPlace.h"
#include "app/editor/walls/RoomSearch.h"
#include "app/editor/walls/WallSideController.h"
#include "app/shell/AppScreen.h"
#include "app/state/SelectionManager.h"
#include "document/catalog/FurnitureInfo.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/core/Easing.h"
#include "document/core/VectorUtils.h"
#include "document/model/ModelSettings.h"
#include "document/model/Opening.h"
#include "engine/base/Frame.h"
#include "engine/base/PerRun.h"
#include "engine/scene/Camera.h"

namespace app {

namespace {

constexpr float kFloorOffset = 0.1f;

// Looks from the pose's own height, as that decides which walls are in the way.
float OpenAhead(const AbstractRoomController& room, const PanoramaView::Pose& eyes) {
    const Vec3 place = eyes.position;
    return FirstPlace(room, place.y).OpenAhead({place.x, place.z}, ToEuler(eyes.rotation).y);
}

// All rooms are seen from above: at eye height, the camera that circles them would stand within walls.
bool IsAboveAllRooms(const PanoramaView& view) {
    const AbstractRoomController* room = BaseEditorView::ViewRoom();
    return view.Kind() == EditorHelper::View::Panorama && room && room->IsLevel();
}

std::vector<Vec2> ShapeSeen(const AbstractRoomController& room) {
    if (room.IsLevel()) return room.ParentLevel()->GetLevel().ShapeOfHome();
    return room.Shape();
}

}  // namespace

// One record for all views of this class, written when one is left and read when the next is
// entered.
PanoramaView::Kept& PanoramaView::Last() {
    static PerRun<Kept> kept;
    return *kept;
}

// Everything goes back to its default except the wish to start closer.
void PanoramaView::Reset() { Last() = {.startsCloser = Last().startsCloser}; }

// The upper limits for height and zoom are only starting values; LookAtRoom() replaces them with
// those of the room.
PanoramaView::PanoramaView()
    : heightInertia_(0.87f, kFloorOffset, 1.6f, false), zoomInertia_(0.8f, MinFieldOfView, 84, false) {}

// ---- The camera's state ----------------------------------------------------------------------------------------

bool PanoramaView::Stopped() const {
    return (!turning_ || turning_->inertia->IsStopped()) && (!tilting_ || tilting_->inertia->IsStopped()) &&
           heightInertia_.IsStopped() && zoomInertia_.IsStopped();
}

// Without an input the angle reads 0 and setting it does nothing, so the inputs must be created
// before any angle is restored.
float PanoramaView::HorizAngle() const { return turning_ ? WrapDegrees(turning_->inertia->value) : 0; }
void PanoramaView::SetHorizAngle(float degrees) {
    if (turning_) turning_->inertia->value = WrapDegrees(degrees);
}

float PanoramaView::VertAngle() const {
    if (!tilting_) return 0;
    const Inertia& tilt = *tilting_->inertia;
    const float angle = std::fmod(tilt.value, 360.f);
    // A slow look within 2.2 degrees of level reads as level. The inertia keeps its own value, so
    // a fast tilt passes through without sticking.
    return std::abs(angle) < 2.2f && std::abs(tilt.velocity) < 50 ? 0 : angle;
}
void PanoramaView::SetVertAngle(float degrees) {
    // Into the half circle to either side of level: 350 becomes -10.
    if (tilting_) tilting_->inertia->value = WrapDegrees(degrees + 180) - 180;
}

float PanoramaView::MaxFieldOfView() const {
    return CameraHelper::GetMaxFieldOfView(room_.GetSize().Max(), room_.Height(), room_.Area());
}

void PanoramaView::SetFieldOfView(float degrees) {
    // The inertia gets the value too, or its next step would jump back to the old zoom.
    fieldOfView_ = zoomInertia_.value = degrees;
    if (camera_) camera_->fieldOfView = degrees;
}

float PanoramaView::MinZoomInFactor() {
    const int level = ViewLevel() ? ViewLevel()->LevelIndex() : 0;
    // A negative offset moves the camera outwards, and upper floors may go further: -1 on level 0,
    // -3 on level 1, -4.5 on level 2.
    return level > 0 ? -1.5f * float(level + 1) : -1;
}

void PanoramaView::SetZoomDistanceOffset(float offset) {
    zoomOffset_ = offset;
    const float end = offset < 0 ? MinZoomInFactor() : MaxZoomInFactor;
    // Measured as a share of the way to whichever limit lies on that side: 1 without an offset,
    // 1/2 halfway, 1/3 at the limit.
    if (turning_) turning_->angleZoomFactor = 1 / (2 * offset / end + 1);
}

void PanoramaView::SetPersonHeight(float height) { personHeight_ = heightInertia_.value = height; }

float PanoramaView::PersonHeightPosition() const {
    return (ViewLevel() ? ViewLevel()->GetAltitude() : 0) + personHeight_;
}

Ref<Room> PanoramaView::OverlappingRoom() {
    LevelController* level = ViewLevel();
    const AbstractRoomController* viewed = ViewRoom();
    if (!EditorHelper::Is3D() || !level || !viewed || viewed->IsLevel()) return nullptr;
    // Every item asks, mostly from the same place.
    static Vec3 asked(std::numeric_limits<float>::max());
    static auto* around = new WeakRef<Room>();
    // Looked up again only when the camera has moved or the remembered room is gone. The first
    // call always looks, since no camera stands at the starting value.
    if (const Vec3 place = Current()->Owner().Position(); !VectorUtils::Equal(place, asked) || !*around) {
        asked = place;
        *around = &RoomSearch::GetRoomByPosition(place, *level)->GetRoom();
    }
    // None when the camera is outside all rooms, where the search gives the level, or within the
    // viewed room itself.
    return around->Lock().As<Level>() || *around == &viewed->GetRoom() ? nullptr : around->Lock();
}

// ---- Where the camera stands -----------------------------------------------------------------------------------

void PanoramaView::LookAtRoom() {
    const AbstractRoomController* room = ViewRoom();
    if (!room) return;
    room_ = OrbitRoom(ShapeSeen(*room), room->GetRoom().Height());
    // The stored cameras of the oldest projects circle another point.
    enablePersonHeightCorrection_ = ProjectController::Instance()->cameraRevision > 2 || Last().isThere;
    const Vec2 center = enablePersonHeightCorrection_ ? room_.Center() : room_.CenterOfMass();
    center_ = {center.x, 0, center.y}, aside_ = Vec3(0);
    // The eyes stay 10 cm below the top of the level, as they stay above its floor.
    heightInertia_.maxValue = ViewLevel()->GetLevel().Height() - kFloorOffset;
    zoomInertia_.maxValue = MaxFieldOfView();
}

PanoramaView::Pose PanoramaView::GetCameraPositionAndRotation() const {
    const LevelController* level = ViewLevel();
    if (!level) return {position, rotation};
    // An offset of .2 brings the camera to 80% of the radius, -1 to twice the radius.
    const float floor = level->GetAltitude(), radius = Radius() * (1 - zoomOffset_);
    const Quat turn = FromEuler(VertAngle(), HorizAngle(), 0);
    // The shift of the circled point fades with the tilt: whole at a level look, half at 60
    // degrees, gone straight down, where the room is centred again.
    const Vec3 circled = center_ + aside_ * std::cos(ToRadians(VertAngle()));
    // Heights count from the level's floor up to the return, which adds the altitude.
    Vec3 place = circled + Vec3(0, personHeight_, 0) - turn * kForward * radius;
    // Not below the floor, unless it stands there already. Upstairs the limit itself comes back a little lower.
    if (position.y - floor >= kFloorOffset - .001f) place.y = std::max(place.y, kFloorOffset);
    return {place + Vec3(0, floor, 0), turn};
}

void PanoramaView::ApplyCamera(bool force) {
    if (!IsEnabled()) return;
    const Pose placed = GetCameraPositionAndRotation();
    // Noted even if nothing is applied below: CorrectPersonHeight() compares with it to tell
    // whether the camera is tilting.
    lastTilt_ = VertAngle();
    // A quaternion and its negative are the same turn, hence the absolute value.
    const bool isSame =
        VectorUtils::Equal(position, placed.position) && std::abs(glm::dot(rotation, placed.rotation)) > 1 - 1e-7f;
    if (isSame && !force) return;
    position = placed.position, rotation = placed.rotation;
    SetCamera(position, rotation);
}

// While it tilts, the eyes come back to their usual height: from above when looking down, from below when looking up.
void PanoramaView::CorrectPersonHeight(bool force) {
    const float usual = ModelSettings::DefaultPersonHeight(), tilt = VertAngle();
    // Corrects only where the tilt and the height fit together: looking down from above the usual
    // height, or otherwise from below it. Each step closes a tenth of the gap, so with a usual
    // height of 1.6, eyes at 2.6 come to 2.5.
    if (!enablePersonHeightCorrection_ || (tilt == lastTilt_ && !force) || (tilt > 0) != (personHeight_ > usual))
        return;
    SetPersonHeight(personHeight_ + (usual - personHeight_) / 10);
}

bool PanoramaView::AllowVAnchoring() const {
    // Levels the look only during a fast swing after the fingers are gone, and never in the view
    // from above, which must stay tilted. The turning input must exist.
    const Inertia& turn = *turning_->inertia;
    return !IsAboveAllRooms(*this) && !turn.IsStopped() && std::abs(turn.velocity) > 50 &&
           GestureSystem::TouchCount() == 0;
}

void PanoramaView::Step() {
    if (!ProjectController::Instance() || !IsEnabled()) return;
    if (!zoomInertia_.IsStopped()) {
        zoomInertia_.OnInertia();
        SetFieldOfView(zoomInertia_.value);
    }
    if (turning_ && tilting_ && !isAnimationInProgress) {
        AllowTurning();
        turning_->OnUpdate();
        // Without limits it would creep on for ever, and the view would never be at rest.
        Inertia& turn = *turning_->inertia;
        if (turn.State() == Inertia::KineticState::Inertia && std::abs(turn.velocity) < .5f) turn.StopInertia();
        tilting_->isLevelling = AllowVAnchoring();
        tilting_->OnUpdate();
        if (!Stopped() || tilting_->isLevelling) {
            // The correction writes its height into the inertia, which then moves on from there,
            // and the result is copied back. In another order one of the two would be lost.
            CorrectPersonHeight(false);
            heightInertia_.OnInertia();
            SetPersonHeight(heightInertia_.value);
            ApplyCamera(false);
        }
    }
    BaseEditorView::Step();
}

// ---- Gliding ---------------------------------------------------------------------------------------------------

void PanoramaView::StartCameraAnimation(std::function<void()> change, float seconds, std::optional<float> fieldOfView) {
    // One animation at most waits, and a newer one replaces it. Its change isn't made until its
    // turn comes; the running glide sees it and ends early.
    if (isAnimationInProgress) {
        pendingAnimation_ = [=, this] { StartCameraAnimation(change, seconds, fieldOfView); };
        return;
    }
    // Comes before the glide, which reads its target from the state that this sets.
    if (change) change();
    StartRoutine(*this, Gliding(this, seconds, fieldOfView));
}

// Turns no further than it must: zooming out or a level look may be enough. The circling camera goes to the other side
// of what it circles, a walker turns on the spot.
void PanoramaView::BringIntoSight(const AbstractController& item) { BringIntoSight(item.GetBoxCenter()); }

void PanoramaView::BringIntoSight(Vec3 point) {
    // Puts the point into the camera's own axes, where z is ahead, and compares it with the
    // picture's half height at that depth. With a field of view of 90 degrees and a point 2 metres
    // ahead that is 2 metres, or 1.7 with a share of .85.
    const auto isSeen = [point, aspect = Camera::Main()->Aspect()](const Pose& eyes, float fieldOfView, float share) {
        const Vec3 seen = glm::inverse(eyes.rotation) * (point - eyes.position);
        const float height = seen.z * std::tan(ToRadians(fieldOfView) / 2) * share;
        return seen.z > 0 && std::abs(seen.y) < height && std::abs(seen.x) < height * aspect;
    };
    // Judged by the widest field of view, since that is where a glide without a wish of its own
    // ends.
    const auto willBeSeen = [=, this] { return isSeen(GetCameraPositionAndRotation(), MaxFieldOfView(), .85f); };
    // While the camera glides, it counts what one sees in the end.
    if (isAnimationInProgress ? willBeSeen() : isSeen({Owner().Position(), Owner().Rotation()}, fieldOfView_, 1))
        return;
    const auto turn = [=, this] {
        const bool isOnFoot = Kind() == EditorHelper::View::Walk;
        const Vec3 eyes = GetCameraPositionAndRotation().position, circled = center_ + aside_;
        const Vec3 way =
            ToEuler(LookRotation(point - (isOnFoot ? eyes : Vec3(circled.x, PersonHeightPosition(), circled.z))));
        // The present heading and tilt are read before the loop, which overwrites both.
        const float tilt = VertAngle(), heading = HorizAngle(), down = WrapDegrees(way.x + 180) - 180;
        // From the least change to the greatest: as it is, level, turned towards the point, turned
        // and level, then tilted halfway and fully. If none shows the point, the last one stays.
        for (const Vec2 look : {Vec2(tilt, heading), Vec2(0, heading), Vec2(tilt, way.y), Vec2(0, way.y),
                                Vec2(down / 2, way.y), Vec2(down, way.y)}) {
            SetVertAngle(look.x), SetHorizAngle(look.y);
            if (willBeSeen()) return;
        }
    };
    StartCameraAnimation(turn, CameraHelper::CameraAnimationTime);
}

Routine PanoramaView::Gliding(WeakRef<PanoramaView> view, float seconds, std::optional<float> wanted) {
    if (!ProjectController::Instance() || !view->IsEnabled()) co_return;
    view->isAnimationInProgress = true;
    const auto item = EditorHelper::Selection()->ActiveController().As<DraggableFurnitureController>();
    if (item) item->HideMarkers();
    // Fixed at the start: the glide goes from where the camera really is to what the state asks
    // for now.
    const Pose target = view->GetCameraPositionAndRotation();
    const Vec3 from = view->Owner().Position(), angles = view->Owner().Euler();
    const Vec3 way = target.position - from, turn = VectorUtils::GetRotationDelta(angles, ToEuler(target.rotation));
    const float before = view->fieldOfView_, after = wanted.value_or(view->MaxFieldOfView());
    const double start = Frame::Now();
    while (Frame::Now() < start + seconds && view->IsEnabled() && !view->pendingAnimation_) {
        const float share = Easing::Out(Easing::Quint, 0, 1, std::min(float(Frame::Now() - start) / seconds, 1.f));
        view->SetFieldOfView(before + (after - before) * share);
        view->SetCamera(from + way * share, FromEuler(angles + turn * share));
        co_await NextFrame();
        // The view may have gone during the wait, so it is checked before anything else of it is
        // touched.
        if (!view) co_return;
    }
    // Must be cleared before the waiting animation starts, or that would only queue itself again.
    // Taking it out of the field matters as well: the new glide would otherwise stop at once.
    view->isAnimationInProgress = false;
    if (item) item->UpdateMarkersLater();
    if (const auto next = std::exchange(view->pendingAnimation_, nullptr)) {
        next();
        co_return;
    }
    // The last frame may fall short of the full share, so the end values are set outright.
    view->SetFieldOfView(after);
    view->ApplyCamera(true);
    EditorHelper::UpdateRoomSizeMarkers();
    Last().startsCloser = false;
}

Routine PanoramaView::ZoomingOut(WeakRef<PanoramaView> view, float from) {
    const double start = Frame::Now();
    for (float share = 0; share < 1;) {
        co_await NextFrame();
        // Gives up as soon as the zoom inertia moves, so as not to work against it.
        if (!view || !view->IsEnabled() || !view->zoomInertia_.IsStopped()) co_return;
        share = std::min(float(Frame::Now() - start), 1.f);
        view->SetFieldOfView(Easing::InOut(Easing::Quint, from, view->MaxFieldOfView(), share));
    }
    EditorHelper::UpdateRoomSizeMarkers();
}

// ---- Entering and leaving --------------------------------------------------------------------------------------

void PanoramaView::EnterView(const Parameters& parameters) {
    camera_ = Owner().Get<Camera>();
    BaseEditorView::EnterView(parameters);
    // Checked before anything is restored: with the record reset, the camera begins as if it had
    // never been here.
    if (IsWalledUp(Last())) Reset();
    // The restoring further down sets angles, which takes effect only once the inputs exist.
    InitInertiaInputs();
    AllowTurning();  // not before a drag
    LookAtRoom();
    if (camera_) {
        // Needed before the stored field of view is fitted to this screen.
        aspect_ = camera_->Aspect();
        fieldOfView_ = camera_->fieldOfView;
        camera_->isOrthographic = false;
        camera_->clear = Camera::Clear::Sky;
        camera_->mask = Layers::In3D;
        camera_->nearClip = 0.05f, camera_->farClip = 500;
    }
    if (GetValue<bool>(parameters, "animate")) {
        // The angles are set as the animation's change, so that the camera glides from where the
        // former view left it. Otherwise it jumps there.
        StartCameraAnimation([this] { InitCameraViewAngles(); }, CameraHelper::CameraAnimationTime);
    } else {
        InitCameraViewAngles();
        ApplyCamera(true);
    }
    Last().startsCloser = false;
    joystick_.emplace(JoystickIcon(), [this] { JoystickStickClick(); });
    EditorHelper::SetEditRoomMode(false);
}

void PanoramaView::InitInertiaInputs() {
    turning_ = std::make_unique<PanoramaViewHorizontalInput>(std::make_shared<Inertia>(0.98f));
    tilting_ = std::make_unique<PanoramaViewVerticalInput>();
}

void PanoramaView::InitCameraViewAngles() {
    const Kept& last = Last();
    const bool isAbove = IsAboveAllRooms(*this);
    // A kept camera comes first, then the view from above, then a fresh start at the door, which
    // BeginInside() replaces if it finds a better view.
    if (last.isThere) {
        position = last.pose.position, rotation = last.pose.rotation;
        zoomOffset_ = last.zoomOffset, aside_ = last.aside;
        SetFieldOfView(OnThisScreen(last.fieldOfView, last.aspect));
        SetPersonHeight(last.personHeight);
        SetVertAngle(isAbove ? 90 : last.vertical);
        SetHorizAngle(last.horizontal);
        if (isAbove && last.room.Get() != &ViewRoom()->GetRoom()) ShowAllRooms();
        return;
    }
    SetPersonHeight(ModelSettings::DefaultPersonHeight());
    if (isAbove) {
        SetFieldOfView(MaxFieldOfView());
        SetVertAngle(90), SetHorizAngle(0);  // as in the plan
        ShowAllRooms();
        return;
    }
    SetFieldOfView(last.startsCloser ? MinFieldOfView : MaxFieldOfView());
    // Starts at 80% of the radius with the narrowest field of view; the first glide then opens it.
    if (last.startsCloser) SetZoomDistanceOffset(0.2f);
    const Pose start = GetDefaultCameraData();
    position = start.position, rotation = start.rotation;
    SetVertAngle(0);
    SetHorizAngle(ToEuler(rotation).y);
    if (ViewRoom() && !ViewRoom()->IsLevel()) BeginInside();
}

// An upright screen is too narrow for what a lying one shows from the same height.
void PanoramaView::ShowAllRooms() {
    if (!camera_) return;
    const Quat toCamera = glm::inverse(FromEuler(90, HorizAngle(), 0));
    const float half = std::tan(ToRadians(MaxFieldOfView()) / 2);
    float needed = 0;
    for (const Vec2 corner : ShapeSeen(*ViewRoom())) {
        // The corner's offset in the camera's axes, x across the picture and y up it; the heading
        // must therefore be set before.
        const Vec3 way = glm::abs(toCamera * (Vec3(corner.x, 0, corner.y) - center_));
        // The distance from which the corner just touches the picture's edge. With 60 degrees and
        // an aspect of .5, a corner 6 metres aside needs 6 / (.577 * .5), about 21 metres.
        needed = std::max({needed, way.x / (half * camera_->Aspect()), way.y / half});
    }
    constexpr float kMargin = 1.05f;
    needed = kMargin * needed + ViewRoom()->GetRoom().Height() - personHeight_;  // the walls' tops are nearer
    // Only ever moves the camera further away, and no further than the zoom limit. A needed 12
    // with a radius of 8 gives an offset of -.5.
    if (needed > Radius() * (1 - zoomOffset_))
        SetZoomDistanceOffset(std::max(1 - needed / Radius(), MinZoomInFactor()));
}

// Before the wall, not within it, and on the line on which the camera moves later.
void PanoramaView::BeginInside() {
    const float width = CameraHelper::GetHorizontalFOV(MaxFieldOfView(), camera_ ? camera_->Aspect() : 1);
    const Vec2 middle(center_.x, center_.z);
    const auto view = FirstPlace(*ViewRoom(), PersonHeightPosition()).BestView(middle, HorizAngle(), width);
    // Without a free place, the camera keeps the pose and the angle from the door.
    if (!view) return;
    SetHorizAngle(view->angle);
    rotation = FromEuler(0, view->angle, 0);
    position = {view->place.x, position.y, view->place.y};
    // Solves radius * (1 - offset) = distance, so that the pose computed later falls on the chosen
    // place: 3 metres with a radius of 4 give .25. The heading is set before because the
    // ellipsoid's radius depends on it.
    zoomOffset_ = 1 - glm::distance(view->place, view->circled) / Radius();
    aside_ = Vec3(view->circled.x, 0, view->circled.y) - center_;
}

// From the first door of the room towards its middle: what one sees who comes in.
PanoramaView::Pose PanoramaView::GetDefaultCameraData() const {
    const Vec3 middle(room_.CenterOfMass().x, position.y, room_.CenterOfMass().y);
    for (const auto& side : ViewRoom() ? ViewRoom()->WallSides() : std::vector<Ref<WallSide>>()) {
        const auto* face = AbstractController::For<WallSideController>(side.Get());
        for (const auto& opening : side->Openings()) {
            const auto* variation = opening->Info<FurnitureVariationInfo>();
            if (!face || !variation || !variation->item || !variation->item->IsDoorOrArch()) continue;
            // 15 cm off the wall's face against its normal, and at the present height, so that the
            // look towards the middle is level.
            Vec3 door = face->ProjectTo3D(opening->Position()) - face->Normal() * 0.15f;
            door.y = position.y;
            return {door, LookRotation(middle - door)};
        }
    }
    // Without a door or an arch the camera takes the middle and keeps its direction.
    return {middle, rotation};
}

PanoramaView::Kept PanoramaView::Keep() const {
    const AbstractRoomController* room = ViewRoom();
    const bool isInRoom = room && !room->IsLevel();
    // The record is replaced as a whole, so what was noted before the panorama has to be carried
    // over. A view of the whole level stores no room and nothing open ahead.
    return {.isThere = true,
            .pose = {position, rotation},
            .fieldOfView = fieldOfView_,
            .aspect = aspect_,
            .zoomOffset = zoomOffset_,
            .personHeight = personHeight_,
            .horizontal = HorizAngle(),
            .vertical = VertAngle(),
            .aside = aside_,
            .room = isInRoom ? &room->GetRoom() : nullptr,
            .openAhead = isInRoom ? OpenAhead(*room, {position, rotation}) : 0,
            .isOnFoot = Kind() == EditorHelper::View::Walk,
            .beforePanorama = Last().beforePanorama};
}

bool PanoramaView::IsWalledUp(const Kept& kept) const {
    const AbstractRoomController* room = ViewRoom();
    if (!kept.isThere || !room || kept.room.Get() != &room->GetRoom()) return false;
    // Half of what was open before, and at most one metre: after 4 metres less than 1 is too
    // little, after 1.2 less than .6. A place that was narrow from the beginning is thus still
    // accepted.
    return OpenAhead(*room, kept.pose) < std::min(1.f, kept.openAhead / 2);
}

void PanoramaView::ShowAgain(const Kept& kept) {
    // Holds its own copy of the record, since the animation may have to wait.
    const auto restore = [this, kept] {
        Last() = kept;
        PanoramaView::InitCameraViewAngles();
        // Set once more because the initialisation looks straight down when all rooms are shown.
        SetVertAngle(kept.vertical);
    };
    StartCameraAnimation(restore, CameraHelper::CameraAnimationTime, OnThisScreen(kept.fieldOfView, kept.aspect));
}

void PanoramaView::ExitView() {
    if (ProjectController* session = ProjectController::Instance()) {
        if (session->input) session->input->isCameraMoving = false;
        // Before the inputs go: without them both angles would be kept as 0.
        Last() = Keep();
    }
    joystick_.reset();
    heightMarker_.Hide();
    turning_.reset(), tilting_.reset();
    BaseEditorView::ExitView();
}

Ref<Room> PanoramaView::InitViewRoom(AbstractRoomController* room) {
    const LevelController* level = ViewLevel();
    if (room || !level) return BaseEditorView::InitViewRoom(room);
    const auto& rooms = level->GetLevel().Rooms();
    const auto& stored = ProjectController::Instance()->project->initialCameraPosition;
    // A stored camera higher than the level's walls looked at all rooms, so having no room is then
    // a valid answer and the biggest isn't chosen.
    const bool isAbove = stored && stored->position.y - level->GetAltitude() > level->GetLevel().Height();
    // The room viewed last goes before the stored one, provided that it is still on this level.
    if (rooms.IndexOf(Last().room.Get()) >= 0) return Last().room.Get();
    if (const Ref<Room> last = rooms[stored ? stored->viewRoomIndex : -1]; last || isAbove) return last;
    Ref<Room> biggest;
    for (Room* each : rooms)
        if (!biggest || each->Size().Square() > biggest->Size().Square()) biggest = each;
    return biggest;
}

Ref<CameraPosition> PanoramaView::SavePosition() {
    const LevelController* level = ViewLevel();
    const AbstractRoomController* room = ViewRoom();
    auto saved = Make<CameraPosition>();
    saved->viewLevelIndex = level ? level->LevelIndex() : -1;
    // -1 stands for all rooms.
    saved->viewRoomIndex = room && !room->IsLevel() ? level->GetLevel().Rooms().IndexOf(&room->GetRoom()) : -1;
    saved->horizontalAngle = HorizAngle(), saved->verticalAngle = VertAngle();
    // Stored as the horizontal angle; SetInitialCamera() turns it back into a vertical one for its
    // own screen.
    saved->fieldOfView = camera_ ? camera_->HorizontalFieldOfView() : 0;
    saved->personHeight = personHeight_, saved->zoomDistanceOffset = zoomOffset_;
    saved->position = Owner().Position(), saved->rotation = Owner().Euler();
    return saved;
}

// Where the camera stood tells what it circled, unless the room has become another one since.
Vec3 PanoramaView::AsideIn(const CameraPosition& stored) const {
    const AbstractRoomController* room = ViewRoom();
    // What is left between the stored place and the computed one. The caller must have set the
    // angles, height and offset, and aside_ to zero.
    const Vec3 way = stored.position - GetCameraPositionAndRotation().position;
    // The pose shrinks the shift by this cosine, so it is divided out again: at 45 degrees, .5
    // metres become about .71. Beyond 60 degrees the quotient would magnify small differences, and
    // the shift is dropped.
    const float share = std::cos(ToRadians(VertAngle()));
    const bool isThere = room && !room->IsLevel() && share > .5f && std::abs(way.y) < .05f &&
                         VectorUtils::PolygonContainsPoint(room->Shape(), {stored.position.x, stored.position.z});
    return isThere ? way * Vec3(1, 0, 1) / share : Vec3(0);
}

void PanoramaView::SetInitialCamera(const Ref<CameraPosition>& stored) {
    BaseEditorView::SetInitialCamera(stored);
    float fieldOfView = 60;
    // One that comes from the plan has no eye height.
    if (stored && stored->personHeight > 0) {
        SetPersonHeight(stored->personHeight);
        SetZoomDistanceOffset(stored->zoomDistanceOffset);
        SetHorizAngle(stored->horizontalAngle);
        SetVertAngle(stored->verticalAngle);
        // The shift is cleared first because AsideIn() measures against the pose without one.
        position = stored->position, aside_ = Vec3(0);
        aside_ = AsideIn(*stored);
        fieldOfView = CameraHelper::GetVerticalFOV(stored->fieldOfView, camera_ ? camera_->Aspect() : 1);
    }
    // The stored zoom is only where it begins: the routine started below opens it to the widest
    // within a second.
    SetFieldOfView(std::clamp(fieldOfView, MinFieldOfView, MaxFieldOfView()));
    ApplyCamera(true);
    StartRoutine(*this, ZoomingOut(this, fieldOfView_));
}

void PanoramaView::NormalizeCamera() { zoomInertia_.maxValue = MaxFieldOfView(); }

// Halfway between keeping what is seen in height and what is seen in width: turned back, it is as before.
float PanoramaView::OnThisScreen(float fieldOfView, float aspect) const {
    // Going from an aspect of 2 to .5 passes the root of a quarter, .5; going back passes 2, and
    // the two cancel out.
    return aspect == aspect_ ? fieldOfView : CameraHelper::GetVerticalFOV(fieldOfView, std::sqrt(aspect_ / aspect));
}

void PanoramaView::ScreenResolutionChanged() {
    if (camera_) {
        // The former aspect is needed for the conversion, while the new one must already be in the
        // field.
        const float before = std::exchange(aspect_, camera_->Aspect());
        SetFieldOfView(OnThisScreen(fieldOfView_, before));
    }
    BaseEditorView::ScreenResolutionChanged();
}

// ---- Which room ------------------------------------------------------------------------------------------------

WallSideController* PanoramaView::ViewWallSide() {
    WallSideController* faced = EditingContext::GetWallInFrontCamera(ViewRoom());
    return faced ? faced : BaseEditorView::ViewWallSide();
}

void PanoramaView::SetViewRoom(AbstractRoomController* room) {
    // A change of room during a glide is ignored.
    if (!isAnimationInProgress) BaseEditorView::SetViewRoom(room);
}

void PanoramaView::OnViewRoomChanged(AbstractRoomController* before, AbstractRoomController* room) {
    BaseEditorView::OnViewRoomChanged(before, room);
    const LevelController* level = ViewLevel();
    if (!room || !level || !turning_) return;
    // Measured before LookAtRoom(), which replaces the room and with it the radius.
    const float distance = Radius() * (1 - zoomOffset_);
    LookAtRoom();
    if (Owner().Position().y > level->GetAltitude() + room->GetRoom().Height()) {
        // From above, the camera keeps its distance.
        Last().isThere = false, Last().room = nullptr;
        // From 6 metres away, a new room with a radius of 4 gets an offset of -.5, so the distance
        // stays 6.
        zoomOffset_ = 1 - distance / Radius();
        Last().startsCloser = true;
    } else {
        zoomOffset_ = 0.2f;
    }
    FollowViewRoom();
}

void PanoramaView::FollowViewRoom() {
    // The tilt comes first, as the framing assumes a camera that looks straight down.
    if (ViewRoom()->IsLevel()) SetVertAngle(90), ShowAllRooms();
    StartCameraAnimation(nullptr, CameraHelper::CameraAnimationTime);
}

void PanoramaView::OnViewLevelChanged(LevelController* before, LevelController* level) {
    BaseEditorView::OnViewLevelChanged(before, level);
    if (level != before) Last().beforePanorama = nullptr;  // that was framed on the other floor
    LookAtRoom();
    // Where it stood on the other floor, here may be a bunk bed or a wardrobe, which it would hide.
    const Vec3 place = GetCameraPositionAndRotation().position;
    // Only for a circling camera that looks fairly level in a single room; from a steep tilt the
    // place in the plan matters less. If the place isn't free, a new view is sought, and the glide
    // below leads there.
    if (level != before && Kind() == EditorHelper::View::Panorama && ViewRoom() && !ViewRoom()->IsLevel() &&
        VertAngle() < 45 && !FirstPlace(*ViewRoom(), PersonHeightPosition()).IsFree({place.x, place.z}))
        BeginInside();
    StartCameraAnimation(nullptr, CameraHelper::CameraAnimationTime);
}

}  // namespace app
