#include "app/editor/input/ViewInputs.h"

#include "app/editor/input/InputController.h"
#include "app/editor/scene/BasePlainController.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/session/ProjectController.h"
#include "app/editor/walls/WallSideController.h"
#include "document/core/Device.h"
#include "engine/base/Frame.h"
#include "engine/scene/Camera.h"

namespace app {

namespace {

Camera& ViewCamera() { return *Camera::Main(); }

// The middle of the viewed room's floor, around which the camera turns.
Vec3 TurningPoint() {
    const AbstractRoomController* room = BaseEditorView::ViewRoom();
    return room && room->Floor() ? room->Floor()->Center3() : Vec3(0);
}

// Degrees between two places of the screen, seen along an axis of the world: between the points that lie behind them,
// from the middle of the room. So the room turns about as far as the finger goes.
float SweptAngle(Vec2 position, Vec2 move, Vec3 axis) {
    const auto pointAt = [&](Vec2 pixels) {
        return (ViewCamera().ScreenRay(pixels).At(10) - TurningPoint()) * (Vec3(1) - axis);
    };
    return AngleBetween(pointAt(position - move), pointAt(position));
}

bool IsGliding(const Inertia& inertia) {
    return !inertia.IsStopped() && inertia.State() != Inertia::KineticState::Released;
}

void NoteGliding(const Inertia& inertia) {
    ProjectController* session = ProjectController::Instance();
    if (session && session->input && IsGliding(inertia)) session->input->isCameraMoving = true;
}

}  // namespace

// ---- Any value -------------------------------------------------------------------------------------------------

InertiaInput::InertiaInput(std::shared_ptr<document::Inertia> value, Axis axis)
    : inertia(std::move(value)),
      axis_(axis),
      began_(GestureSystem::TouchBegan.Subscribe([this](const TouchEvent& event) {
          const TouchInfo& touch = event.touch;
          if (touch.finger != 0 || !InputController::AllowDragFrom(touch.position)) return;
          hold_ = Hold{touch.position, touch.position, {}, Frame::Now(), Frame::Now()};
          way_ = Way::Both;
          TouchBegan();
          inertia->StopInertia();
          inertia->OnTouchBegan(inertia->value);
      })),
      dragged_(GestureSystem::Drag.Subscribe([this](const TouchInfo& touch) { Drag(touch); })),
      ended_(GestureSystem::TouchEnded.Subscribe([this](const TouchEvent& event) {
          if (event.touch.finger == 0 && hold_) Release(event.touch.position);
      })) {}

void InertiaInput::Drag(const TouchInfo& touch) {
    if (!hold_ || InputController::MayBeTap(touch.position)) return;
    if (!allowDrag) {
        hold_->last = touch.position;  // a pinch or a gliding camera has had that part
        return;
    }
    const Vec2 move = hold_->last - touch.position;
    if (Part(move) == 0) return;
    hold_->way += glm::abs(move);
    const float seconds = float(Frame::Now() - hold_->beganAt);
    using Direction = GestureSystem::Direction;
    if (way_ == Way::Both && GestureSystem::IsDragged(hold_->way, seconds, Direction::Vertical)) way_ = Way::Vertical;
    else if (way_ == Way::Both && GestureSystem::IsDragged(hold_->way, seconds, Direction::Horizontal))
        way_ = Way::Horizontal;
    HandleDrag(touch.position, move);
    hold_->last = touch.position, hold_->movedAt = Frame::Now();
}

void InertiaInput::HandleDrag(Vec2 position, Vec2 move) {
    // Beyond its limits it resists.
    inertia->OnDrag(DeltaToValue(position, Part(move) / (inertia->ValueInRange() ? 1.f : 3.f)));
}

void InertiaInput::Release(Vec2 position) {
    if (GestureSystem::IsTapped(position - hold_->start)) {
        UpdateLimits();
        inertia->ReleaseAndStop();
    }
    inertia->OnTouchEnded();
    hold_.reset();
}

void InertiaInput::OnUpdate() {
    // A finger that rests before it is lifted leaves no glide behind.
    if (hold_ && GestureSystem::IsPause(Frame::Now() - hold_->movedAt)) {
        hold_->start = hold_->last;
        inertia->StopInertia();
    }
    UpdateLimits();
    inertia->OnInertia();
}

// ---- The plan --------------------------------------------------------------------------------------------------

Plan2DInput::Plan2DInput(Axis axis) : InertiaInput(std::make_shared<Inertia>(.95f, 0, 0, true), axis) {}

void Plan2DInput::TouchBegan() { NoteGliding(*inertia); }

void Plan2DInput::HandleDrag(Vec2 position, Vec2 move) {
    if (!InputController::AllowCameraDrag()) return;
    InertiaInput::HandleDrag(position, move);
    // Under the target of the tape measure the place counts.
    if (EditorHelper::IsMeasuringMode()) inertia->velocity = 0;
}

float Plan2DInput::DeltaToValue(Vec2, float pixels) {
    return pixels * 2 * ViewCamera().orthographicSize / ViewCamera().PixelSize().y;
}

void Plan2DInput::UpdateLimits() {
    BaseEditorView* view = BaseEditorView::Current();
    BasePlainController* plain = view ? view->ActivePlain() : nullptr;
    if (!plain) return;
    // Whichever room is viewed: one also looks at the others, at walls beside them, and at the picture below.
    const LevelController* level = BaseEditorView::ViewLevel();
    if (dynamic_cast<WallSideController*>(plain) || (level && !level->Floor())) level = nullptr;
    const SceneObject& eye = ViewCamera().Owner();
    const document::Size size = level ? level->Size() : plain->Size();
    // Half of it stays in sight, or a quarter of the picture: a plan that slides out of it is hard to find again.
    const float half = ViewCamera().orthographicSize * (axis_ == Axis::Horizontal ? ViewCamera().Aspect() : 1);
    const float own = Part({size.Width, size.Height}) / 2;
    const Vec3 axis = axis_ == Axis::Horizontal ? eye.Right() : eye.Up();
    const float middle = glm::dot(level ? level->Floor()->Center3() : plain->Center3(), axis);
    float reach = half + own - std::min(own, half / 2);
    // The sheet from which it was traced is faint, and has margins: one stays above it, or sees some walls.
    const Ref<Blueprint> sheet = level ? level->GetLevel().Blueprint() : nullptr;
    if (sheet && sheet->Visible() && level->GetLevel().Walls().Count() > 0) {
        reach = own;
        for (const Wall* wall : level->GetLevel().Walls())
            for (const Vec2 end : {wall->Start(), wall->End()})
                reach = std::max(reach, std::abs(glm::dot(Vec3(end.x, 0, end.y), axis) - middle) + half / 2);
    }
    inertia->minValue = middle - reach, inertia->maxValue = middle + reach;

    // A quick hand may have meant something else, such as the sofa on which it began: what it throws stays before it.
    const float away = inertia->value - middle;
    if (inertia->State() == Inertia::KineticState::Inertia && away * inertia->velocity > 0 &&
        std::abs(away) > reach - half / 2)
        inertia->velocity *= std::pow(.5f, Frame::Time() * float(Device::TargetFrameRate()));
}

void Plan2DInput::KeepInSight() {
    UpdateLimits();
    if (inertia->minValue < inertia->maxValue)
        inertia->value = std::clamp(inertia->value, inertia->minValue, inertia->maxValue);
}

// ---- Around a room ---------------------------------------------------------------------------------------------

PanoramaViewHorizontalInput::PanoramaViewHorizontalInput(std::shared_ptr<document::Inertia> value)
    : InertiaInput(std::move(value), Axis::Horizontal) {}

void PanoramaViewHorizontalInput::TouchBegan() {
    isNew_ = true;
    NoteGliding(*inertia);
}

void PanoramaViewHorizontalInput::HandleDrag(Vec2 position, Vec2 move) {
    if (InputController::AllowCameraDrag() && InputController::TwoFinger() != TwoFingerAction::DragVertically)
        InertiaInput::HandleDrag(position, move);
}

float PanoramaViewHorizontalInput::DeltaToValue(Vec2 position, float pixels) {
    constexpr double kPause = 15;  // seconds between swipes that belong together
    const double now = Frame::Now();
    const bool isByStick = InputController::IsJoystickHeld();
    // The room's middle comes past the finger's height as the camera turns: who went on swiping there would only turn
    // it back and forth.
    const bool goesOn = !isByStick && !sense_.isByStick && now - sense_.usedAt < kPause &&
                        std::abs(position.y - sense_.height) < Device::FingerSizeInPixels();
    if (std::exchange(isNew_, false) || isByStick != sense_.isByStick)
        sense_ = {isByStick ? 1 : goesOn ? sense_.sign : SenseAt(position), position.y, now, isByStick};
    sense_.usedAt = now;
    return -sense_.sign * Turn(position, pixels) * angleZoomFactor;
}

float PanoramaViewHorizontalInput::Turn(Vec2 position, float pixels) const {
    const float seen = SweptAngle(position, {pixels, 0}, kUp), most = std::abs(pixels) * .7f;
    float angle = std::max(std::min(seen, most), std::abs(pixels) > 3 ? .7f : 0);
    if (angle > .01f) angle = std::max(.3f, angle);
    return pixels > 0 ? -angle : angle;
}

float PanoramaViewHorizontalInput::SenseAt(Vec2 position) const {
    const AbstractRoomController* room = BaseEditorView::ViewRoom();
    if (!room) return 1;
    const Vec3 foot = TurningPoint(), top = foot + kUp * room->GetRoom().Height();
    const float low = ViewCamera().WorldToScreen(foot).y, high = ViewCamera().WorldToScreen(top).y;
    return position.y > low && position.y < high ? 1 : -1;
}

PanoramaViewVerticalInput::PanoramaViewVerticalInput()
    : InertiaInput(std::make_shared<Inertia>(.8f, kMin, kMax, false), Axis::Vertical) {}

void PanoramaViewVerticalInput::UpdateLimits() {
    inertia->minValue = kMin, inertia->maxValue = kMax;
    if (isLevelling) inertia->value *= std::exp(-Frame::Time() / .3f);
}

void PanoramaViewVerticalInput::HandleDrag(Vec2 position, Vec2 move) {
    const Vec2 size = glm::abs(move);
    const bool isVertical = InputController::IsJoystickHeld() ? size.y > size.x : way_ == Way::Vertical;
    const bool isTilted = std::abs(std::remainder(inertia->value, 360.f)) > 2.2f && GestureSystem::TouchCount() == 1;
    if ((isVertical || isTilted) && InputController::AllowCameraDrag()) InertiaInput::HandleDrag(position, move);
}

float PanoramaViewVerticalInput::DeltaToValue(Vec2 position, float pixels) { return Tilt(position, pixels); }

float PanoramaViewVerticalInput::Tilt(Vec2 position, float pixels) const {
    const float seen = (SweptAngle(position, {0, pixels}, kRight) + SweptAngle(position, {0, pixels}, kForward)) / 2;
    const float angle = std::min(seen, std::abs(pixels) * .15f);
    return pixels > 0 ? -angle : angle;
}

// ---- At eye height ---------------------------------------------------------------------------------------------

float WalkViewHorizontalInput::Turn(Vec2, float pixels) const {
    return ViewCamera().HorizontalFieldOfView() * -pixels / ViewCamera().PixelSize().x;
}

float WalkViewVerticalInput::Tilt(Vec2, float pixels) const {
    return ViewCamera().fieldOfView * -pixels / ViewCamera().PixelSize().y;
}

}  // namespace app
