// What fingers, wheel and joystick do in the 3D view, and the ways from it to the walk view.
#include <algorithm>

#include "app/editor/furniture/OpeningFurnitureController.h"
#include "app/editor/furniture/WallFurnitureController.h"
#include "app/editor/input/InputController.h"
#include "app/editor/scene/CameraHelper.h"
#include "app/editor/views3d/FirstPlace.h"
#include "app/editor/views3d/PanoramaView.h"
#include "app/editor/views3d/WalkView.h"
#include "app/editor/walls/RoomSearch.h"
#include "app/editor/walls/WallSideController.h"
#include "app/shell/App.h"
#include "app/shell/AppScreen.h"
#include "app/state/SelectionManager.h"
#include "document/catalog/FurnitureInfo.h"
#include "document/core/AppSettingsController.h"
#include "document/core/Device.h"
#include "document/core/Easing.h"
#include "engine/base/Frame.h"
#include "engine/scene/Camera.h"

namespace app {

namespace {

// Up and down multiplies both: a stick pushed fully sideways counts 4, fully up 4 * 0.5 = 2, each
// before ZoomFieldOfViewFactor().
constexpr float kJoystickSpeed = 4, kJoystickVerticalSpeed = 0.5f;
constexpr float kNotch = 10;              // the delta of one of the wheel's
constexpr float kNotchOnward = 0.1f;      // of the way to the middle
constexpr float kNotchOnFoot = 0.2f;      // metres
// Twelve degrees of spread make 1, which in this view is added to the zoom offset and so covers
// the whole way to the middle.
constexpr float kPinchOnward = 1 / 12.f;  // for each degree that the fingers move apart

Ref<IDomainController> Selected() {
    SelectionManager* selection = EditorHelper::Selection();
    return selection ? selection->ActiveController() : nullptr;
}

}  // namespace

// ---- Drags -----------------------------------------------------------------------------------------------------

void PanoramaView::StartDrag(const TouchInfo&) {
    // A drag that is refused here isn't lost: DoDrag() starts it as soon as neither the animation
    // nor the joystick is in the way.
    if (isAnimationInProgress || InputController::IsJoystickHeld()) return;
    isDragging_ = true;
    if (turning_ && tilting_) AllowTurning();  // at once: a flick may be over before the next frame
    heightInertia_.OnTouchBegan(personHeight_);
    zoomInertia_.OnTouchBegan(fieldOfView_);
}

void PanoramaView::DoDrag(const TouchInfo& touch) {
    if (isAnimationInProgress || InputController::IsJoystickHeld()) return;
    if (!isDragging_) StartDrag(touch);  // it began while the camera glided
    if (isDragging_ && InputController::AllowCameraDrag() &&
        InputController::TwoFinger() == TwoFingerAction::DragVertically) {
        // Measured in finger sizes, not pixels, so that it counts the same on dense and coarse
        // screens: a delta.y of two finger sizes gives -2.
        const float down = -touch.delta.y / Device::FingerSizeInPixels();
        if (EditorHelper::RenderMode()) {
            heightInertia_.OnDrag(down);
            SetPersonHeight(heightInertia_.value);
            heightMarker_.Show(touch.position, personHeight_);
        } else {
            // Without a sideways part this ends in the zoom branch of OnMovePanorama360().
            OnMovePanorama360({0, 40 * down});
        }
    }
    ApplyCamera(false);
}

void PanoramaView::EndDrag() {
    // An end can come for a drag that StartDrag() refused; then there is nothing to release.
    if (!std::exchange(isDragging_, false)) return;
    heightInertia_.OnTouchEnded();
    heightMarker_.Hide();
}

// Both inputs must exist. Two fingers that drag vertically never tilt, as that gesture zooms or
// changes the eye height. One finger may tilt; with more, the camera must already look up or down,
// or the last drag must have gone sideways. So two fingers on a level look, after a vertical drag,
// leave it level.
void PanoramaView::AllowTurning() {
    const bool allows = isDragging_ && InputController::AllowCameraDrag();
    turning_->allowDrag = allows;
    tilting_->allowDrag = allows && InputController::TwoFinger() != TwoFingerAction::DragVertically &&
                          (GestureSystem::TouchCount() == 1 || VertAngle() != 0 ||
                           turning_->LastDragWay() == InertiaInput::Way::Horizontal);
}

void PanoramaView::StopTurning() {
    turning_->inertia->ReleaseAndStop();
    tilting_->inertia->ReleaseAndStop();
}

void PanoramaView::HoldStill() {
    if (turning_) StopTurning();
    heightInertia_.StopInertia(), zoomInertia_.StopInertia();
}

// ---- The joystick ----------------------------------------------------------------------------------------------

void PanoramaView::OnJoystick() {
    // Drags are refused while the stick is held, so the two don't steer the camera at the same
    // time.
    if (InputController::IsJoystickHeld()) OnMovePanorama360(ViewJoystick::Movement());
}

void PanoramaView::JoystickStickClick() { App::CurrentScreen()->SetCurrentView<WalkView>(); }

void PanoramaView::OnMovePanorama360(Vec2 movement) {
    // The sum is finite only if both parts are, so one test keeps NaN and infinity out of the
    // angles and the zoom.
    if (!turning_ || movement == Vec2(0) || !std::isfinite(movement.x + movement.y)) return;
    Vec2 drag = movement * kJoystickSpeed * ZoomFieldOfViewFactor();
    // A part below half of the other is dropped, so that a slightly slanted push stays on one
    // axis: (0.4, 1) becomes (0, 1), while (0.6, 1) keeps both.
    if (std::abs(movement.x) < 0.5f * std::abs(movement.y)) drag.x = 0;
    if (std::abs(movement.y) < 0.5f * std::abs(movement.x)) drag.y = 0;
    drag.y *= kJoystickVerticalSpeed;
    const Vec2 middle = Vec2(Device::Width(), Device::Height()) * .5f;
    turning_->HandleDrag(middle, drag);
    // As drag.y was halved, it is the larger one just where drag.x was dropped above. A push of
    // (0.4, 1) therefore zooms, but (0.6, 1) compares 2 with 2.4 and turns and tilts.
    if (std::abs(drag.y) > std::abs(drag.x)) {
        // Scaled by the frame's time, as a held stick comes here again and again: a drag.y of 2 in
        // a frame of 0.02 s gives 2 * 12 * 0.02 = 0.48.
        const float zoom = drag.y * 12 * Frame::Time();
        OnPinchPanorama360({.delta = zoom}, zoom * 0.25f * Frame::Time());
    } else {
        tilting_->HandleDrag(middle, drag);
    }
}

// ---- Zooming ---------------------------------------------------------------------------------------------------

float PanoramaView::ZoomProgress() const {
    const float near = zoomOffset_ > 0 ? 1 - zoomOffset_ / MaxZoomInFactor : 1;
    const float wide = (fieldOfView_ - MinFieldOfView) / (MaxFieldOfView() - MinFieldOfView);
    const float far = zoomOffset_ < 0 ? zoomOffset_ / MinZoomInFactor() : 0;
    return (near + wide + far) / 3;
}

float PanoramaView::ZoomFieldOfViewFactor() const {
    const float eased = Easing::Out(Easing::Circ, 0.01f, 1, std::clamp(ZoomProgress(), 0.f, 1.f));
    // With a finger size of 70 pixels, eased at 1 gives 70 / 10 / 7 = 1, and at 0.01 about 6.6.
    return Device::FingerSizeInPixels() / 10 / (6 * eased + 1);
}

void PanoramaView::RefreshWallItemMarkers() {
    if (const auto item = Selected().As<WallFurnitureController>()) item->UpdateMarkers();
}

void PanoramaView::OnPinch(const PinchEvent& event) {
    RefreshWallItemMarkers();
    if (GestureSystem::IsOverInterface() && !InputController::IsJoystickHeld()) return;
    if (event.fingers) return OnPinchPanorama360(event, WayOf(event));
    // The wheel has no fingers to measure, so its delta stands in: one notch of 10 gives 0.1
    // onward, should the field of view be at its end.
    OnPinchPanorama360({.delta = event.delta * 0.25f * ZoomFieldOfViewFactor()}, event.delta / kNotch * kNotchOnward);
}

void PanoramaView::EndPinch(bool isAtRest) {
    if (isAtRest) zoomInertia_.StopInertia();
    else zoomInertia_.OnTouchEnded();
}

// Positive when the fingers move apart: 20 degrees now and 17 before give 3. Both pairs go through
// the camera as it stands now, so its own movement since then doesn't count.
float PanoramaView::SpreadOf(const PinchEvent::Fingers& fingers) const {
    const auto between = [&](const TouchInfo& a, const TouchInfo& b) {
        return AngleBetween(camera_->ScreenRay(a.position).direction, camera_->ScreenRay(b.position).direction);
    };
    return between(fingers.first, fingers.second) - between(fingers.firstBefore, fingers.secondBefore);
}

float PanoramaView::WayOf(const PinchEvent& pinch) const {
    const float way = pinch.fingers ? SpreadOf(*pinch.fingers) * kPinchOnward : pinch.delta / kNotch * kNotchOnFoot;
    // A ray or delta that gives no usable number moves nothing, instead of spoiling the zoom
    // offset for good.
    return std::isfinite(way) ? way : 0;
}

void PanoramaView::OnPinchPanorama360(const PinchEvent& pinch, float onward) {
    const float before = zoomInertia_.value;
    const bool isWidest = before >= zoomInertia_.maxValue, isNarrowest = before <= zoomInertia_.minValue;
    // A camera away from its usual distance must first come back to it; only then may the field of
    // view change again. This keeps the two stages in order both ways.
    if ((isWidest && zoomOffset_ < 0) || (isNarrowest && zoomOffset_ > 0)) return ZoomDistance(onward);
    zoomInertia_.OnTouchBegan(fieldOfView_);
    zoomInertia_.OnDrag(pinch.fingers ? -SpreadOf(*pinch.fingers) : pinch.delta * -0.25f);
    // Wheel and joystick have no fingers to lift, so their step is released at once; a pinch is
    // released in EndPinch().
    if (!pinch.fingers) zoomInertia_.OnTouchEnded();
    zoomInertia_.value = std::clamp(zoomInertia_.value, zoomInertia_.minValue, zoomInertia_.maxValue);
    // The clamp has to come first: at the narrowest field, fingers that spread by 3 more degrees
    // are clamped back to the value before, and the camera moves by 3 / 12 = 0.25 instead.
    if (zoomInertia_.value == before) ZoomDistance(onward);
    else SetFieldOfView(zoomInertia_.value);
}

void PanoramaView::ZoomDistance(float step) {
    if (step == 0) return;
    StopTurning();
    float offset = std::clamp(zoomOffset_ + step, MinZoomInFactor(), MaxZoomInFactor);
    // The two stages don't overlap.
    if ((zoomInertia_.value >= zoomInertia_.maxValue && offset > 0) ||
        (zoomInertia_.value <= zoomInertia_.minValue && offset < 0))
        offset = 0;
    SetZoomDistanceOffset(offset);
    ApplyCamera(true);
}

// ---- Taps ------------------------------------------------------------------------------------------------------

// From above, another room's floor leads there.
void PanoramaView::OnTap(const TouchInfo&) {
    const auto floor = Selected().As<FloorController>();
    AbstractRoomController* room = RoomSearch::GetRoomByController(floor.Get());
    if (!floor || !room || room->IsLevel() || room == ViewRoom()) return;
    // Above means higher than the room's top: with the level at 3 m and a room of 2.5 m, the
    // camera must be over 5.5 m.
    if (Owner().Position().y > ViewLevel()->GetAltitude() + room->GetRoom().Height())
        PanToController(*floor, floor->Center3(), false);
}

std::optional<Vec3> PanoramaView::GetDoorEnterPosition(IDomainController& tapped) const {
    const auto* door = dynamic_cast<OpeningFurnitureController*>(&tapped);
    const WallSideController* face = door ? door->ParentWallSide() : nullptr;
    if (!face || !door->Info() || !door->Info()->IsDoorOrArch() || face->IsInnerSideOfExternalWall()) return {};
    const float wall = face->Side().Thickness();
    // Stands clear of the wall by its thickness, at least 0.2 m, and half of it again: a wall of
    // 0.1 m gives 0.25 m, one of 0.3 m gives 0.45 m.
    Vec3 place = face->ProjectTo3D(door->Item().Position()) + face->Normal() * (std::max(0.2f, wall) + wall * 0.5f);
    place.y = PersonHeightPosition();
    return place;
}

void PanoramaView::PanToController(IDomainController& tapped, Vec3 point, bool allowEnterRoom) {
    AbstractRoomController* room = RoomSearch::GetRoomByController(&tapped);
    if (!room) room = ViewRoom();
    if (!room || !turning_) return;
    // Has to come before the heights are compared, since ViewLevel() must be the level of what was
    // tapped.
    if (auto* level = room->IsLevel() ? static_cast<LevelController*>(room) : room->ParentLevel()) SetViewLevel(*level);

    bool isAbove = Owner().Position().y > ViewLevel()->GetAltitude() + room->GetRoom().Height();
    const bool rises = !isAbove && room->IsLevel();  // all of a level is seen from above
    isAbove |= rises;
    // On foot a tap doesn't change the viewed room, unless it leads through a door into one that
    // is recommended; from above it does.
    bool goes = isAbove;
    if (const auto door = allowEnterRoom ? GetDoorEnterPosition(tapped) : std::nullopt) {
        AbstractRoomController* behind = RoomSearch::GetRoomByPosition(*door, *ViewLevel());
        if (!behind->IsLevel() && IsPanoramaRecommended(*behind)) room = behind, goes = true;
    }

    const auto* face = dynamic_cast<WallSideController*>(&tapped);
    const bool isFloor = dynamic_cast<FloorController*>(&tapped);
    if (goes && room != ViewRoom()) {
        if (face && face->IsExternalWallSide()) return;
        BaseEditorView::SetViewRoom(room);  // also while the camera glides
        App::CurrentScreen()->SetCurrentView<PanoramaView>();
    } else if (rises && &tapped == room) {
        // The level is viewed already, so no change of room would send the camera up; it is told
        // to go.
        FollowViewRoom();
        App::CurrentScreen()->SetCurrentView<PanoramaView>();
    } else if (isAbove && isFloor && IsPanoramaRecommended(*room)) {
        // The viewed room's own floor, tapped from above: the camera glides down into it, with a
        // level look and at the usual distance.
        const auto comeDown = [this] { SetVertAngle(0), SetZoomDistanceOffset(0), BeginInside(); };
        StartCameraAnimation(comeDown, CameraHelper::CameraAnimationTime);
    } else if (face || isFloor || (tapped.Domain().As<Furniture>() && !tapped.Domain().As<Wall>())) {
        WalkTo(tapped, point, isAbove);
    }
}

// ---- To the walk view ------------------------------------------------------------------------------------------

void PanoramaView::WalkTo(IDomainController& tapped, Vec3 point, bool isAbove) {
    AppScreen& screen = *App::CurrentScreen();
    // Read before the switch, while this view is still the current one.
    const float angle = HorizAngle();
    if (Kind() != EditorHelper::View::Walk) {
        screen.AddCustomParameter("animate", isAbove);
        if (EditorHelper::ResizeMode())
            screen.AddCustomParameter("keepSelection", true);  // one comes nearer to resize it
    }
    screen.SetCurrentView<WalkView>();
    auto* walk = dynamic_cast<WalkView*>(screen.CurrentView());
    // From above, entering the walk view is the whole way; only who was already inside goes on to
    // the tapped place.
    if (!walk || isAbove) return;
    walk->PanToController(tapped, point, false);
    if (!AppSettingsController::AppSettingsData().disableAutonavigateToPanorama)
        walk->autonavigated = {.rotation = walk->rotation, .horizAngle = angle};
}

void PanoramaView::SwitchToPanoramaPhoto(bool enablePanorama) {
    auto* view = dynamic_cast<PanoramaView*>(Current());
    if (!view) return;
    // Tries again later until the glide is over, so that Keep() doesn't store a camera that is
    // halfway. Nothing has been taken from Last() yet, so the retry still finds it.
    if (view->isAnimationInProgress) return RunAsync([enablePanorama] { SwitchToPanoramaPhoto(enablePanorama); });
    AppScreen& screen = *App::CurrentScreen();
    // Taken out in both directions, so that a framed view is restored at most once.
    const auto framed = std::exchange(Last().beforePanorama, nullptr);
    if (enablePanorama) {
        // Must be kept before the walk view takes over and moves the camera.
        Last().beforePanorama = std::make_shared<const Kept>(view->Keep());
        const AbstractRoomController* room = ViewRoom();
        Vec3 middle = view->center_;
        screen.SetCurrentView<WalkView>();
        auto* walk = dynamic_cast<WalkView*>(screen.CurrentView());
        if (!walk || !room) return;
        if (room->IsLevel()) {  // its middle may be within a wall; one comes down in a room
            room = RoomSearch::GetRoomByPosition(walk->position, *ViewLevel());
            if (room->IsLevel()) return;
            const Vec2 place = FirstPlace(*room, walk->PersonHeightPosition()).Near(room->GetRoom().Center());
            middle = {place.x, 0, place.y};
        }
        if (IsPanoramaRecommended(*room)) walk->GlideTo(walk->ClearPlace(middle));
    } else if (framed) {
        LevelController& level = *ViewLevel();
        auto* room = AbstractController::For<AbstractRoomController>(framed->room.Get());
        // The room may have been removed in the meantime; then the whole level is viewed.
        view->BaseEditorView::SetViewRoom(room ? room : &level);
        framed->isOnFoot ? screen.SetCurrentView<WalkView>() : screen.SetCurrentView<PanoramaView>();
        // Asks for the current view again, as the switch may have replaced `view`. The local
        // `framed` keeps the stored camera alive meanwhile.
        if (auto* now = dynamic_cast<PanoramaView*>(Current())) now->ShowAgain(*framed);
    }
}

}  // namespace app
