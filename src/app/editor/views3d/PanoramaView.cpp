#include "app/editor/views3d/PanoramaView.h"

#include <algorithm>

#include "app/editor/input/InputController.h"
#include "app/editor/scene/Layers.h"
#include "app/editor/scene/RoomSearch.h"
#include "app/editor/session/EditingContext.h"
#include "app/editor/session/ProjectController.h"
#include "app/editor/views3d/CameraHelper.h"
#include "app/editor/walls/WallSideController.h"
#include "app/shell/AppScreen.h"
#include "document/catalog/FurnitureInfo.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/core/Device.h"
#include "document/core/Easing.h"
#include "document/core/VectorUtils.h"
#include "document/model/ModelSettings.h"
#include "document/model/Opening.h"
#include "engine/base/Frame.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Templates.h"
#include "engine/scene/Camera.h"

namespace app {

namespace {

constexpr float kFloorOffset = 0.1f, kJoystickSpeed = 4, kJoystickVerticalSpeed = 0.5f;

// The way from one triple of angles to another, each the short way round.
Vec3 ShortestTurn(Vec3 from, Vec3 to) {
    Vec3 turn = to - from;
    for (int i = 0; i < 3; i++) turn[i] = WrapDegrees(turn[i] + 180) - 180;
    return turn;
}

}  // namespace

// The camera as it was left.
struct PanoramaView::Kept {
    bool isThere = false;
    Vec3 position{0};
    Quat rotation = kNoTurn;
    float fieldOfView = 0, zoomOffset = 0, personHeight = 0, horizontal = 0, vertical = 0;
    int room = -1;
    // The next fresh start is a little closer than usual.
    bool startsCloser = false;
};

PanoramaView::Kept& PanoramaView::Last() {
    static auto* kept = new Kept();
    return *kept;
}

void PanoramaView::Reset() { Last() = {.startsCloser = Last().startsCloser}; }

PanoramaView::PanoramaView()
    : heightInertia_(0.87f, kFloorOffset, 1.6f, false),
      zoomInertia_(0.8f, MinFieldOfView, 84, false),
      tilting_(std::make_unique<PanoramaViewVerticalInput>()) {}

// ---- The camera's state ----------------------------------------------------------------------------------------

bool PanoramaView::Stopped() const {
    return (!turning_ || turning_->inertia->IsStopped()) && (!tilting_ || tilting_->inertia->IsStopped()) &&
           heightInertia_.IsStopped() && zoomInertia_.IsStopped();
}

float PanoramaView::HorizAngle() const { return turning_ ? WrapDegrees(turning_->inertia->value) : 0; }
void PanoramaView::SetHorizAngle(float degrees) {
    if (turning_) turning_->inertia->value = WrapDegrees(degrees);
}

float PanoramaView::VertAngle() const {
    if (!tilting_) return 0;
    const Inertia& tilt = *tilting_->inertia;
    const float angle = std::fmod(tilt.value, 360.f);
    return std::abs(angle) < 2.2f && std::abs(tilt.velocity) < 50 ? 0 : angle;
}
void PanoramaView::SetVertAngle(float degrees) {
    if (tilting_) tilting_->inertia->value = WrapDegrees(degrees + 180) - 180;
}

float PanoramaView::MaxFieldOfView() const {
    return CameraHelper::GetMaxFieldOfView(room_.GetSize().Max(), room_.Height(), room_.Area());
}

void PanoramaView::SetFieldOfView(float degrees) {
    fieldOfView_ = zoomInertia_.value = degrees;
    if (camera_) camera_->fieldOfView = degrees;
}

float PanoramaView::MinZoomInFactor() {
    const int level = ViewLevel() ? ViewLevel()->LevelIndex() : 0;
    return level > 0 ? -1.5f * float(level + 1) : -1;
}

void PanoramaView::SetZoomDistanceOffset(float offset) {
    zoomOffset_ = offset;
    const float end = offset < 0 ? MinZoomInFactor() : MaxZoomInFactor;
    if (turning_) turning_->angleZoomFactor = 1 / (2 * offset / end + 1);
}

void PanoramaView::SetPersonHeight(float height) { personHeight_ = heightInertia_.value = height; }

bool PanoramaView::IsPanoramaRecommended(const AbstractRoomController& room) {
    const auto shape = room.GetRoom().Shape().Points();
    if (room.IsLevel() || OrbitRoom::IsConvex(shape)) return true;
    const bool isOnly = ViewLevel() && ViewLevel()->GetLevel().Rooms().Count() < 2;
    return shape.size() <= 8 && glm::length(room.GetRoom().CenterOfMass() - room.GetRoom().Center()) <
                                    std::sqrt(room.GetArea()) * (isOnly ? 0.2f : 0.15f);
}

Ref<Room> PanoramaView::OverlappingRoom() {
    LevelController* level = ViewLevel();
    const AbstractRoomController* viewed = ViewRoom();
    if (!EditorHelper::Is3D() || !level || !viewed || viewed->IsLevel()) return nullptr;
    // Every item asks, mostly from the same place.
    static Vec3 asked(std::numeric_limits<float>::max());
    static auto* around = new WeakRef<Room>();
    if (const Vec3 place = Current()->Owner().Position(); !VectorUtils::Equal(place, asked) || !*around) {
        asked = place;
        *around = &RoomSearch::At(place, *level)->GetRoom();
    }
    return around->Lock().As<Level>() || *around == &viewed->GetRoom() ? nullptr : around->Lock();
}

// ---- Where the camera stands -----------------------------------------------------------------------------------

void PanoramaView::LookAtRoom() {
    const AbstractRoomController* room = ViewRoom();
    if (!room) return;
    room_ = OrbitRoom(room->GetRoom().Shape().Points(), room->GetRoom().Height());
    center_ = {room_.Center().x, 0, room_.Center().y};
    heightInertia_.maxValue = ViewLevel()->GetLevel().Height() - kFloorOffset;
    zoomInertia_.maxValue = MaxFieldOfView();
}

PanoramaView::Pose PanoramaView::Placed() const {
    const LevelController* level = ViewLevel();
    if (!level) return {position, rotation};
    const float floor = level->GetAltitude(), radius = Radius() * (1 - zoomOffset_);
    const Quat turn = FromEuler(VertAngle(), HorizAngle(), 0);
    Vec3 place = center_ + Vec3(0, personHeight_, 0) - turn * kForward * radius;
    // Not below the floor, unless it stands there already.
    if (position.y - floor >= kFloorOffset) place.y = std::max(place.y, kFloorOffset);
    return {place + Vec3(0, floor, 0), turn};
}

void PanoramaView::ApplyCamera(bool force) {
    if (!IsEnabled()) return;
    const Pose placed = Placed();
    lastTilt_ = VertAngle();
    const bool isSame =
        VectorUtils::Equal(position, placed.position) && std::abs(glm::dot(rotation, placed.rotation)) > 1 - 1e-7f;
    if (isSame && !force) return;
    position = placed.position, rotation = placed.rotation;
    SetCamera(position, rotation);
}

// While it tilts, the eyes come back to their usual height: from above when looking down, from below when looking up.
void PanoramaView::CorrectPersonHeight() {
    const float usual = ModelSettings::DefaultPersonHeight(), tilt = VertAngle();
    if (tilt == lastTilt_ || (tilt > 0) != (personHeight_ > usual)) return;
    SetPersonHeight(personHeight_ + (usual - personHeight_) / 10);
}

void PanoramaView::Step() {
    if (!ProjectController::Instance() || !IsEnabled()) return;
    if (!zoomInertia_.IsStopped()) {
        zoomInertia_.OnInertia();
        SetFieldOfView(zoomInertia_.value);
    }
    if (turning_ && tilting_ && !isAnimationInProgress) {
        const bool allows = isDragging_ && InputController::AllowCameraDrag();
        turning_->allowDrag = allows;
        turning_->OnUpdate();
        const bool isFast = !turning_->inertia->IsStopped() && std::abs(turning_->inertia->velocity) > 50;
        tilting_->isLevelling = isFast && GestureSystem::TouchCount() == 0;
        tilting_->allowDrag = allows && (GestureSystem::TouchCount() == 1 || VertAngle() != 0 ||
                                         turning_->LastDragWay() == InertiaInput::Way::Horizontal);
        tilting_->OnUpdate();
        if (!Stopped() || tilting_->isLevelling) {
            CorrectPersonHeight();
            heightInertia_.OnInertia();
            SetPersonHeight(heightInertia_.value);
            ApplyCamera(false);
        }
    }
    BaseEditorView::Step();
}

// ---- Gliding ---------------------------------------------------------------------------------------------------

void PanoramaView::StartCameraAnimation(std::function<void()> change, float seconds) {
    if (isAnimationInProgress) {
        pendingAnimation_.emplace(std::move(change), seconds);
        return;
    }
    if (change) change();
    StartRoutine(*this, Gliding(this, seconds));
}

Routine PanoramaView::Gliding(WeakRef<PanoramaView> view, float seconds) {
    if (!ProjectController::Instance() || !view->IsEnabled()) co_return;
    view->isAnimationInProgress = true;
    const Pose target = view->Placed();
    const Vec3 from = view->Owner().Position(), angles = view->Owner().Euler();
    const Vec3 way = target.position - from, turn = ShortestTurn(angles, ToEuler(target.rotation));
    const float fieldOfView = view->fieldOfView_, widest = view->MaxFieldOfView();
    const double start = Frame::Now();
    while (Frame::Now() < start + seconds && view->IsEnabled() && !view->pendingAnimation_) {
        const float share = Easing::Out(Easing::Quint, 0, 1, std::min(float(Frame::Now() - start) / seconds, 1.f));
        view->SetFieldOfView(fieldOfView + (widest - fieldOfView) * share);
        view->SetCamera(from + way * share, FromEuler(angles + turn * share));
        co_await NextFrame();
        if (!view) co_return;
    }
    view->isAnimationInProgress = false;
    if (const auto next = std::exchange(view->pendingAnimation_, {})) {
        view->StartCameraAnimation(next->first, next->second);
        co_return;
    }
    view->SetFieldOfView(widest);
    view->ApplyCamera(true);
    EditorHelper::UpdateRoomSizeMarkers();
    Last().startsCloser = false;
}

Routine PanoramaView::ZoomingOut(WeakRef<PanoramaView> view, float from) {
    const double start = Frame::Now();
    for (float share = 0; share < 1;) {
        co_await NextFrame();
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
    turning_ = std::make_unique<PanoramaViewHorizontalInput>(std::make_shared<Inertia>(0.98f));
    LookAtRoom();
    if (camera_) {
        camera_->isOrthographic = false;
        camera_->clear = Camera::Clear::Sky;
        camera_->mask = Layers::In3D;
        camera_->nearClip = 0.05f, camera_->farClip = 500;
    }
    if (GetValue<bool>(parameters, "animate")) {
        StartCameraAnimation([this] { InitCameraViewAngles(); }, CameraHelper::CameraAnimationTime);
    } else {
        InitCameraViewAngles();
        SetFieldOfView(MaxFieldOfView());
        ApplyCamera(true);
    }
    Last().startsCloser = false;
    ShowJoystick();
    EditorHelper::SetEditRoomMode(false);
}

void PanoramaView::InitCameraViewAngles() {
    const Kept& last = Last();
    if (last.isThere) {
        position = last.position, rotation = last.rotation;
        zoomOffset_ = last.zoomOffset;
        SetFieldOfView(last.fieldOfView);
        SetPersonHeight(last.personHeight);
        const bool isLevel = ViewRoom() && ViewRoom()->IsLevel();
        SetVertAngle(isLevel ? 90 : last.vertical);
        SetHorizAngle(last.horizontal);
        return;
    }
    SetPersonHeight(ModelSettings::DefaultPersonHeight());
    if (last.startsCloser) SetZoomDistanceOffset(0.2f);
    LookFromTheDoor();
}

// From the first door of the room towards its middle: what one sees who comes in.
void PanoramaView::LookFromTheDoor() {
    const AbstractRoomController* room = ViewRoom();
    if (!room) return;
    if (room->IsLevel()) SetVertAngle(45);
    for (const auto& side : room->WallSides()) {
        const auto* face = AbstractController::For<WallSideController>(side.Get());
        for (const auto& opening : side->Openings()) {
            const auto* variation = opening->Info<FurnitureVariationInfo>();
            if (!face || !variation || !variation->item || !variation->item->IsDoorOrArch()) continue;
            const Vec3 door = face->ProjectTo3D(opening->Position()), way = center_ - door;
            SetHorizAngle(ToDegrees(std::atan2(way.x, way.z)));
            return StepInside();
        }
    }
}

// As far back as the room's wall allows, so that no wall and no door frame stands before the camera.
void PanoramaView::StepInside() {
    const Vec3 back = FromEuler(0, HorizAngle(), 0) * -kForward;
    const Vec2 from(center_.x, center_.z), way(back.x, back.z);
    float room = Radius();
    const auto shape = ViewRoom()->Shape();
    for (size_t i = 0; i < shape.size(); i++) {
        const Vec2 a = shape[i], edge = shape[(i + 1) % shape.size()] - a;
        const float across = edge.x * way.y - edge.y * way.x;
        if (across == 0) continue;
        const Vec2 to = a - from;
        const float distance = (edge.x * to.y - edge.y * to.x) / across, along = (way.x * to.y - way.y * to.x) / across;
        if (distance > 0 && along >= 0 && along <= 1) room = std::min(room, distance - 0.3f);
    }
    SetZoomDistanceOffset(std::clamp(1 - room / Radius(), 0.f, 1.f));
}

void PanoramaView::ExitView() {
    if (ProjectController* session = ProjectController::Instance()) {
        if (session->input) session->input->isCameraMoving = false;
        const AbstractRoomController* room = ViewRoom();
        Last() = {true,         position,    rotation,
                  fieldOfView_, zoomOffset_, personHeight_,
                  HorizAngle(), VertAngle(), room && !room->IsLevel() ? session->viewedRoomIndex : -1};
    }
    if (joystick_) joystick_->Destroy();
    turning_.reset(), tilting_.reset();
    BaseEditorView::ExitView();
}

int PanoramaView::InitViewRoomIndex(AbstractRoomController* room) {
    const LevelController* level = ViewLevel();
    if (room || !level) return BaseEditorView::InitViewRoomIndex(room);
    const auto& rooms = level->GetLevel().Rooms();
    const auto& stored = ProjectController::Instance()->project->initialCameraPosition;
    const bool isAbove = stored && stored->position.y - level->GetAltitude() > level->GetLevel().Height();
    const int index = Last().room != -1 ? Last().room : stored ? stored->viewRoomIndex : -1;
    if (index < rooms.Count() && (index != -1 || isAbove)) return index;
    int biggest = -1;
    for (int i = 0; i < rooms.Count(); i++)
        if (rooms[i]->Size().Square() > (biggest < 0 ? 0 : rooms[biggest]->Size().Square())) biggest = i;
    return biggest;
}

Ref<CameraPosition> PanoramaView::SavePosition() {
    const LevelController* level = ViewLevel();
    const AbstractRoomController* room = ViewRoom();
    auto saved = Make<CameraPosition>();
    saved->viewLevelIndex = level ? level->LevelIndex() : -1;
    saved->viewRoomIndex = room && !room->IsLevel() ? level->GetLevel().Rooms().IndexOf(&room->GetRoom()) : -1;
    saved->horizontalAngle = HorizAngle(), saved->verticalAngle = VertAngle();
    saved->fieldOfView = camera_ ? camera_->HorizontalFieldOfView() : 0;
    saved->personHeight = personHeight_, saved->zoomDistanceOffset = zoomOffset_;
    saved->position = Owner().Position(), saved->rotation = Owner().Euler();
    return saved;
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
        position = stored->position;
        fieldOfView = CameraHelper::GetVerticalFOV(stored->fieldOfView, camera_ ? camera_->Aspect() : 1);
    }
    SetFieldOfView(std::clamp(fieldOfView, MinFieldOfView, MaxFieldOfView()));
    ApplyCamera(true);
    StartRoutine(*this, ZoomingOut(this, fieldOfView_));
}

void PanoramaView::NormalizeCamera() {
    zoomInertia_.maxValue = MaxFieldOfView();
    SetFieldOfView(std::clamp(fieldOfView_, MinFieldOfView, MaxFieldOfView()));
}

void PanoramaView::ScreenResolutionChanged() {
    BaseEditorView::ScreenResolutionChanged();
    PlaceJoystick();
}

// ---- Which room ------------------------------------------------------------------------------------------------

WallSideController* PanoramaView::ViewWallSide() {
    WallSideController* faced = EditingContext::GetWallInFrontCamera(ViewRoom());
    return faced ? faced : BaseEditorView::ViewWallSide();
}

void PanoramaView::SetViewRoom(AbstractRoomController* room) {
    if (!isAnimationInProgress) BaseEditorView::SetViewRoom(room);
}

void PanoramaView::OnViewRoomChanged(AbstractRoomController* before, AbstractRoomController* room) {
    BaseEditorView::OnViewRoomChanged(before, room);
    const LevelController* level = ViewLevel();
    if (!room || !level || !turning_) return;
    const float distance = Radius() * (1 - zoomOffset_);
    LookAtRoom();
    if (Owner().Position().y > level->GetAltitude() + room->GetRoom().Height()) {
        // From above, the camera keeps its distance.
        Reset();
        zoomOffset_ = 1 - distance / Radius();
        Last().startsCloser = true;
    } else {
        zoomOffset_ = 0.2f;
    }
    StartCameraAnimation(nullptr, CameraHelper::CameraAnimationTime);
}

void PanoramaView::OnViewLevelChanged(LevelController* before, LevelController* level) {
    BaseEditorView::OnViewLevelChanged(before, level);
    LookAtRoom();
    StartCameraAnimation(nullptr, CameraHelper::CameraAnimationTime);
}

// ---- Fingers ---------------------------------------------------------------------------------------------------

void PanoramaView::StartDrag(const Touch&) {
    if (isAnimationInProgress || InputController::IsJoystickHeld()) return;
    isDragging_ = true;
    heightInertia_.OnTouchBegan(personHeight_);
    zoomInertia_.OnTouchBegan(fieldOfView_);
}

void PanoramaView::DoDrag(const Touch& touch) {
    if (isAnimationInProgress || InputController::IsJoystickHeld()) return;
    if (isDragging_ && InputController::AllowDrag(touch.position) &&
        InputController::TwoFinger() == TwoFingerAction::DragVertically)
        Move({0, -40 * touch.delta.y / Device::FingerSizeInPixels()});
    ApplyCamera(false);
}

void PanoramaView::EndDrag() {
    if (!std::exchange(isDragging_, false)) return;
    heightInertia_.OnTouchEnded();
    zoomInertia_.OnTouchEnded();
}

void PanoramaView::FixedStep() {
    if (IsEnabled() && InputController::IsJoystickHeld()) Move({Input::Axis("Horizontal"), Input::Axis("Vertical")});
}

// Sideways turns, up and down zooms.
void PanoramaView::Move(Vec2 movement) {
    if (!turning_ || movement == Vec2(0) || !std::isfinite(movement.x + movement.y)) return;
    Vec2 drag = movement * kJoystickSpeed * GestureFactor();
    if (std::abs(movement.x) < 0.5f * std::abs(movement.y)) drag.x = 0;
    if (std::abs(movement.y) < 0.5f * std::abs(movement.x)) drag.y = 0;
    drag.y *= kJoystickVerticalSpeed;
    const Vec2 middle = Vec2(Device::Width(), Device::Height()) * .5f;
    turning_->HandleDrag(middle, drag);
    if (std::abs(drag.y) > std::abs(drag.x)) Zoom({.delta = drag.y * 12 * Frame::Time()});
    else tilting_->HandleDrag(middle, drag);
}

float PanoramaView::ZoomProgress() const {
    const float near = zoomOffset_ > 0 ? 1 - zoomOffset_ / MaxZoomInFactor : 1;
    const float wide = (fieldOfView_ - MinFieldOfView) / (MaxFieldOfView() - MinFieldOfView);
    const float far = zoomOffset_ < 0 ? zoomOffset_ / MinZoomInFactor() : 0;
    return (near + wide + far) / 3;
}

float PanoramaView::GestureFactor() const {
    const float eased = Easing::Out(Easing::Circ, 0.01f, 1, std::clamp(ZoomProgress(), 0.f, 1.f));
    return Device::FingerSizeInPixels() / 10 / (6 * eased + 1);
}

void PanoramaView::OnPinch(const PinchEvent& event) {
    if (GestureSystem::IsOverInterface() && !InputController::IsJoystickHeld()) return;
    Zoom(event.delta != 0 ? PinchEvent{.delta = event.delta * 0.25f * GestureFactor()} : event);
}

void PanoramaView::Zoom(const PinchEvent& pinch) {
    const float before = zoomInertia_.value;
    const bool isWidest = before >= zoomInertia_.maxValue, isNarrowest = before <= zoomInertia_.minValue;
    if ((isWidest && zoomOffset_ < 0) || (isNarrowest && zoomOffset_ > 0)) return ZoomDistance(pinch);
    zoomInertia_.OnTouchBegan(fieldOfView_);
    zoomInertia_.OnDrag(pinch.delta * -0.25f);
    zoomInertia_.OnTouchEnded();
    zoomInertia_.value = std::clamp(zoomInertia_.value, zoomInertia_.minValue, zoomInertia_.maxValue);
    if (zoomInertia_.value == before) ZoomDistance(pinch);
    else SetFieldOfView(zoomInertia_.value);
}

void PanoramaView::ZoomDistance(const PinchEvent& pinch) {
    const float step = pinch.delta / 5 * 0.25f * 5 * Frame::Time();
    if (step == 0 || !std::isfinite(step)) return;
    turning_->inertia->ReleaseAndStop();
    tilting_->inertia->ReleaseAndStop();
    float offset = std::clamp(zoomOffset_ + step, MinZoomInFactor(), MaxZoomInFactor);
    // The two stages don't overlap.
    if ((zoomInertia_.value >= zoomInertia_.maxValue && offset > 0) ||
        (zoomInertia_.value <= zoomInertia_.minValue && offset < 0))
        offset = 0;
    SetZoomDistanceOffset(offset);
    ApplyCamera(true);
}

// ---- Taps ------------------------------------------------------------------------------------------------------

void PanoramaView::OnTap(const Touch&) {
    // From above, another room's floor leads there.
    const SelectionManager* selection = EditorHelper::Selection();
    auto* floor = selection ? AbstractController::For<FloorController>(selection->Get().Get()) : nullptr;
    AbstractRoomController* room = RoomSearch::Of(floor);
    if (!floor || !room || room->IsLevel() || room == ViewRoom()) return;
    if (Owner().Position().y > room->GetRoom().Height()) PanToController(*floor, floor->Center3(), false);
}

std::optional<Vec3> PanoramaView::DoorEnterPosition(IDomainController& tapped) const {
    const auto opening = tapped.Domain().As<Opening>();
    const auto* variation = opening ? opening->Info<FurnitureVariationInfo>() : nullptr;
    const auto* face =
        opening ? dynamic_cast<AbstractController&>(tapped).Owner().GetAbove<WallSideController>() : nullptr;
    if (!face || !variation || !variation->item || !variation->item->IsDoorOrArch()) return {};
    if (face->IsInnerSideOfExternalWall()) return {};
    const float wall = face->Side().Thickness();
    Vec3 place = face->ProjectTo3D(opening->Position()) + face->Normal() * (std::max(0.2f, wall) + wall * 0.5f);
    place.y = ViewLevel()->GetAltitude() + personHeight_;
    return place;
}

void PanoramaView::PanToController(IDomainController& tapped, Vec3, bool allowEnterRoom) {
    AbstractRoomController* room = RoomSearch::Of(&tapped);
    if (!room) room = ViewRoom();
    if (!room || !turning_) return;
    const bool isAbove = Owner().Position().y > ViewLevel()->GetAltitude() + room->GetRoom().Height();
    bool goes = isAbove;
    if (const auto door = allowEnterRoom ? DoorEnterPosition(tapped) : std::nullopt) {
        AbstractRoomController* behind = RoomSearch::At(*door, *ViewLevel());
        if (behind && !behind->IsLevel() && IsPanoramaRecommended(*behind)) room = behind, goes = true;
    }
    if (goes && room != ViewRoom()) return SetViewRoom(room);
    if (isAbove && dynamic_cast<FloorController*>(&tapped) && IsPanoramaRecommended(*room))
        StartCameraAnimation([this] { SetVertAngle(0), SetZoomDistanceOffset(0); }, CameraHelper::CameraAnimationTime);
}

// ---- The joystick ----------------------------------------------------------------------------------------------

void PanoramaView::ShowJoystick() {
    // Mouse and keys do better.
    if (Device::IsDesktop()) return;
    joystick_ = Templates::Instantiate("Joystick", &Canvas::ToolbarLayer().Owner());
    if (!joystick_) return;
    joystick_->SetName("Joystick");
    PlaceJoystick();
}

void PanoramaView::PlaceJoystick() {
    if (!joystick_) return;
    auto* place = joystick_->Get<Rectangle>();
    const float side = Device::IsPortraitPhone() ? 0.5f : 1;
    place->SetPivot({side, 0});
    place->SetAnchors({side, 0}, {side, 0});
    place->SetAnchoredPosition(
        {side == 1 ? -float(Device::RightOffset() + 20) : 0, float(Device::BottomOffset() + 64)});
}

}  // namespace app
