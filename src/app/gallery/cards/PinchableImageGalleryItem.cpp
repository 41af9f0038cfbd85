/*
 * Lets a picture be zoomed, dragged, looked around in and pulled down while it is the slide in
 * view. In full screen LoadContent() starts a routine that at the end of a frame checks the focus,
 * follows or drops the gestures accordingly, and runs Update(). The gesture handlers feed two
 * inertias, zoom and drag, in the shared Handling; Update() moves these on and writes them to the
 * picture's scale and pivot. It also tells the slide show whether a gesture is its own. Unload()
 * throws the Handling away with all that state.
 */
#include "app/gallery/cards/PinchableImageGalleryItem.h"

#include <algorithm>

#include "app/gallery/cards/DeviceMotion.h"
#include "app/gallery/screens/DetailsView.h"
#include "app/shell/gestures/GestureSystem.h"
#include "app/ui/popups/DetailsPopup.h"
#include "app/ui/popups/Dialog.h"
#include "document/core/Device.h"
#include "engine/base/Frame.h"

namespace app {

using namespace document;

namespace {

using State = Inertia::KineticState;

constexpr float kMinScale = 0.8f;  // of a picture that is pulled all the way down
constexpr float kPixelsForZoom = 200, kLeastPinched = 0.75f, kMostPinched = 4;

float RatioOf(const Texture& picture) { return float(picture.Width()) / float(picture.Height()); }

}  // namespace

bool PinchableImageGalleryItem::IsFullScreen() {
    // This asks about the app's screens, not about this cell, so that IsSeenSlide() must also find
    // out which slide is selected.
    return DetailsView::Current() || PopupsManager::IsShown<DetailsPopup>();
}

bool PinchableImageGalleryItem::IsShownPopup() const { return Dialog::IsShown(); }

SceneObject* PinchableImageGalleryItem::Part(std::string_view name) const {
    return ItemTemplate() ? ItemTemplate()->Owner().Find(name).Get() : nullptr;
}

Image* PinchableImageGalleryItem::GetMainImage() const {
    SceneObject* part = Part("2-Foreground");
    return part ? part->Get<Image>() : nullptr;
}

// ---- Its life ----------------------------------------------------------------------------------------------------

PinchableImageGalleryItem::Handling& PinchableImageGalleryItem::Hand() const {
    // It is made on demand, so calls after Unload() work too, but begin with a fresh state. Don't
    // keep the reference beyond Unload().
    if (!handling_) handling_ = std::make_unique<Handling>();
    return *handling_;
}

void PinchableImageGalleryItem::Load(Rectangle* itemTemplate) {
    ImageGalleryItem::Load(itemTemplate);
    if (!itemTemplate || !IsFullScreen()) return;
    // Over the interface the wheel makes no gesture.
    auto& wheel = itemTemplate->Owner().GetOrAdd<EventTrigger>()->On(PointerAction::Wheel);
    // A cell may have served another card, whose handler would otherwise still answer the wheel.
    wheel.Clear();
    wheel.Subscribe(*this, [this](PointerEvent& event) { OnPinch({event.wheel.y * 10}); });
}

void PinchableImageGalleryItem::LoadContent() {
    ImageGalleryItem::LoadContent();
    canAnimatePanorama = IsPanoramaRender();
    Handling& hand = Hand();
    hand.reduceMode = hand.pinchMode = false;
    hand.zoom.minValue = MinZoom, hand.zoom.maxValue = MaxZoom();
    // Taps are followed outside full screen too, unlike the gestures in UpdateFocus(), since a
    // double tap on a card in the gallery has its own action.
    hand.tap = GestureSystem::Tap.Subscribe([this](const TouchInfo& touch) { OnTap(touch); });
    if (IsFullScreen() && !hand.updating.IsRunning()) hand.updating = StartRoutine(*this, Updating(this));
}

void PinchableImageGalleryItem::Unload() {
    ImageGalleryItem::Unload();
    if (const auto ended = std::move(handling_)) ended->updating.Stop();
}

void PinchableImageGalleryItem::SetTexture(Ref<Texture> texture) {
    ImageGalleryItem::SetTexture(std::move(texture));
    if (GetTexture()) SetDefaultPositionAndZoom();
}

// ---- Focus -------------------------------------------------------------------------------------------------------

UISlideShow* PinchableImageGalleryItem::SlideShow() const {
    return ItemTemplate() ? ItemTemplate()->Owner().GetAbove<UISlideShow>() : nullptr;
}

bool PinchableImageGalleryItem::IsSeenSlide() const {
    const UISlideShow* show = SlideShow();
    // Several slides can be loaded at once, but the gestures are global events: without this test
    // they would all move together. A modal dialog takes the focus as well.
    if (!show || !IsFullScreen() || Dialog::IsShownModal() || !ItemTemplate()->Owner().IsActive()) return false;
    const int index = show->SelectionIndex();
    return index >= 0 && index < int(show->Contents().size()) && show->Contents()[size_t(index)] == this;
}

void PinchableImageGalleryItem::UpdateFocus() {
    if (!IsSeenSlide()) return Hand().gestures.clear();
    // Gestures that are followed already mean that the slide was in view before. So the reset
    // below happens when it comes into view, not in each frame, which would undo any zoom.
    if (!Hand().gestures.empty()) return;
    const auto follow = [this]<class T>(Event<T>& event, void (PinchableImageGalleryItem::*handler)(T)) {
        Hand().gestures.push_back(event.Subscribe([this, handler](T gesture) { (this->*handler)(gesture); }));
    };
    follow(GestureSystem::Swipe, &PinchableImageGalleryItem::OnSwipe);
    follow(GestureSystem::Pinch, &PinchableImageGalleryItem::OnPinch);
    follow(GestureSystem::Drag, &PinchableImageGalleryItem::OnDrag);
    follow(GestureSystem::TouchBegan, &PinchableImageGalleryItem::OnTouchBegan);
    follow(GestureSystem::TouchEnded, &PinchableImageGalleryItem::OnTouchEnded);
    SetDefaultPositionAndZoom();
}

Routine PinchableImageGalleryItem::Updating(WeakRef<PinchableImageGalleryItem> cell) {
    while (true) {
        co_await EndOfFrame();
        cell->UpdateFocus();
        if (cell->IsFocusedFullScreen()) cell->Update();
    }
}

void PinchableImageGalleryItem::Update() {
    Handling& hand = Hand();
    hand.zoom.OnInertia();
    if (hand.zoom.value > 0) ShowZoom(), StartAlignToCenterAnimation();
    if (CanUsePanoramaController()) {
        panoramaCameraController->OnInertia();
        if (IsControlMode() && canAnimatePanorama) panoramaCameraController->AnimateHorizontal();
        // The device steers while nothing is held and the zoom rests, so it doesn't pull against a
        // finger. Once it has, the slow spin stays off until it is allowed anew, as LoadContent()
        // does.
        if (DeviceMotion::IsGyroscopeEnabled() && !Input::IsAnythingHeld() && IsControlMode() &&
            hand.zoom.IsStopped()) {
            Gyro2Camera(*panoramaCameraController->Instance(), 0.96f);
            canAnimatePanorama = false;
        }
    }
    // Asked before the inertia moves on, so that the step in which it comes to rest still reaches
    // the pivot.
    const bool wasMoving = !hand.drag.IsStopped();
    hand.drag.OnInertia();
    if (Rectangle* area = ImageArea(); area && wasMoving && area->Pivot() != hand.drag.Value())
        area->SetPivot(hand.drag.Value());
    // StartAlignToCenterAnimation() narrows the limits to one point; at rest they open to the
    // whole picture again.
    if (hand.drag.IsStopped()) hand.drag.SetLimits(Vec2(0), Vec2(1));
    OnReduceUpdate();
    // The decision waits for the zoom to rest. Otherwise a pinch that passes through the original
    // size would hand the gesture to the slide show for a moment.
    if (hand.zoom.IsStopped()) SlideShow()->ignoreGesture = !CanSlide();
}

bool PinchableImageGalleryItem::CanSlide() const {
    // OnDrag() does nothing while this is true, so a drag moves either the slides or the picture,
    // not both.
    return IsFocusedFullScreen() && IsOriginalSize() && !Hand().reduceMode && !Hand().pinchMode && !IsControlMode();
}

// ---- Gestures ----------------------------------------------------------------------------------------------------

void PinchableImageGalleryItem::OnTouchBegan(const TouchEvent& event) {
    // The flag swallows a single touch and is then cleared.
    if (!IsFullScreen() || !ItemTemplate() || std::exchange(ignoreTouchBegan, false)) return;
    canAnimatePanorama = false;
    Handling& hand = Hand();
    hand.zoom.OnTouchBegan(hand.zoom.value);
    hand.startPosition = GestureSystem::PointerPosition();
    hand.drag.OnTouchBegan(Pivot());
    if (panoramaCameraController) panoramaCameraController->SetInertia(false, Vec2(0));
    hand.startTouchPos = event.touch.position, hand.speed = Vec2(0);
}

void PinchableImageGalleryItem::OnPinch(const PinchEvent& pinch) {
    if (!IsFocusedFullScreen() || (IsPanoramaRender() && !IsControlMode())) return;
    Handling& hand = Hand();
    hand.pinchMode = pinch.fingers.has_value();  // the wheel has no finger whose lifting would end it
    const float step = pinch.delta / kPixelsForZoom, zoom = hand.zoom.value + step;
    // A delta of 50 is a step of 0.25. From 3.9 that would lead to 4.15, beyond the limit, so the
    // whole step is dropped.
    if (zoom < kLeastPinched || zoom > kMostPinched || std::abs(step) < 1e-6f) return;
    // The wheel has no touch that begins or ends, so one is played around its step; a glide still
    // under way is stopped first.
    if (!pinch.fingers) hand.zoom.StopInertia(), hand.zoom.OnTouchBegan(hand.zoom.value);
    hand.zoom.OnDrag(step);
    if (!pinch.fingers) hand.zoom.OnTouchEnded();
}

void PinchableImageGalleryItem::OnDrag(const TouchInfo& touch) {
    Handling& hand = Hand();
    if (!IsFocusedFullScreen() || CanSlide() || hand.reduceMode) return;
    hand.lastDragTime = Frame::Now(), hand.speed = touch.delta / Input::MoveTime();
    const Vec2 size = ItemTemplate()->ScreenRect().Size();
    if (hand.zoom.value <= 0 || size.x <= 0 || size.y <= 0) return;
    // The pivot is a share of the picture, hence the divisions: 100 pixels to the right in a cell
    // 1000 wide, at zoom 2, move it by -0.05.
    if (!IsPanoramaRender() || !IsControlMode()) hand.drag.OnDrag(-touch.delta / size / hand.zoom.value);
    else if (panoramaCameraController) panoramaCameraController->Rotate(-touch.delta / hand.zoom.value);
}

void PinchableImageGalleryItem::OnTouchEnded(const TouchEvent& event) {
    Handling& hand = Hand();
    hand.pinchMode = false;
    if (!IsFocusedFullScreen()) return;
    hand.zoom.ReleaseAndStop();  // the zoom never flings; it only glides back into its limits
    hand.drag.OnTouchEnded();
    if (panoramaCameraController && hand.zoom.value > 0)
        panoramaCameraController->SetInertia(Frame::Now() - hand.lastDragTime < 0.2, -hand.speed / hand.zoom.value);
    StartAlignToCenterAnimation();
    if (DeviceMotion::IsGyroscopeEnabled() && !hand.gyroSuspend) {
        const Vec2 way = glm::abs(event.touch.position - hand.startTouchPos);
        // A mostly upright drag has tilted the camera, and the gyroscope would at once tilt it
        // back. A sideways one turns mainly the sphere, which the gyroscope leaves alone.
        hand.gyroSuspend = way.y > way.x || DeviceMotion::LiesFlat() || IsCameraInDeadZone();
    }
}

void PinchableImageGalleryItem::OnSwipe(const SwipeEvent& swipe) {
    if (!IsFocusedFullScreen() || Hand().pinchMode) return;
    if (swipe.type == SwipeEvent::Type::Down && Hand().reduceMode) SwipeDownAction();
    else if (swipe.type == SwipeEvent::Type::Up && IsOriginalSize()) SwipeUpAction();
}

void PinchableImageGalleryItem::OnTap(const TouchInfo& touch) {
    if (touch.tapCount != 2 || !GetTexture() || !ItemTemplate() || !ItemTemplate()->Owner().IsActiveInHierarchy() ||
        !ItemTemplate()->ContainsScreenPoint(touch.position) || Dialog::IsShown())
        return;
    if (!IsOriginalSize() && !Hand().reduceMode && IsFocusedFullScreen()) {
        // This sets both limits of the zoom to the default, so that once released it glides there.
        // OnReduceUpdate() restores the usual limits when it has arrived.
        OnReduceStarted(GetDefaultZoomFactor());
        Hand().zoom.SetState(State::Released);
    } else {
        DoubleTapAction(touch);
    }
}

// ---- Zoom and place ----------------------------------------------------------------------------------------------

Rectangle* PinchableImageGalleryItem::ImageArea() const {
    SceneObject* panorama = IsPanoramaRender() ? Part("3-PanoramaImage") : nullptr;
    return Rectangle::Of(panorama && panorama->IsActive() ? panorama : Part("2-Foreground"));
}

bool PinchableImageGalleryItem::IsOriginalSize() const {
    const float zoom = Hand().zoom.value;
    // Both 1 and the default zoom count, within 0.01, and so does 0, with which the handlers here
    // do nothing.
    return zoom == 0 || std::abs(zoom - 1) < 0.01f || std::abs(zoom - GetDefaultZoomFactor()) < 0.01f;
}

bool PinchableImageGalleryItem::IsMatchOrientation() const {
    const Ref<Texture> picture = ImageGalleryItem::GetTexture();
    // A picture that is nearly square, such as one of ratio 1.05, suits either way of holding the
    // device.
    if (!picture || picture->IsEmpty() || std::abs(1 - RatioOf(*picture)) < 0.1f) return true;
    const bool isWide = RatioOf(*picture) > 1;
    if (!IsFullScreen()) return isWide;
    return isWide ? Device::IsLandscape() : Device::IsPortrait();
}

float PinchableImageGalleryItem::GetDefaultZoomFactor() const {
    const Ref<Texture> picture = ImageGalleryItem::GetTexture();
    if (!picture || picture->IsEmpty()) return 1;
    const float own = RatioOf(*picture), screen = float(Device::Width()) / float(Device::Height());
    if (std::abs(own - screen) < 0.01f) return 1;
    // In landscape a picture of ratio 2 on a screen of 1.6 gives 1.25, before the limits. If the
    // orientations don't match, both limits are DefaultZoomIn, so the result is that, whatever the
    // ratio.
    const float covering = Device::IsLandscape() ? own / screen : screen / own;
    return std::clamp(covering, IsMatchOrientation() ? MinZoom : DefaultZoomIn, DefaultZoomIn);
}

Vec2 PinchableImageGalleryItem::DefaultPivot() const {
    // The lower pivot of 0.2 is left for a picture from inside the rooms that doesn't match the
    // orientation, and in full screen just for a landscape screen that isn't wide.
    const bool isCentred = IsFromOutside() || IsMatchOrientation() ||
                           (IsFullScreen() && (!Device::IsLandscape() || Device::IsWideAspectRatio()));
    return {0.5f, isCentred ? 0.5f : 0.2f};
}

Vec2 PinchableImageGalleryItem::Pivot() const {
    const Rectangle* area = ImageArea();
    return area ? area->Pivot() : Vec2(0.5f);
}

void PinchableImageGalleryItem::ShowZoom() {
    Rectangle* area = ImageArea();
    if (area && area->Owner().LocalScale().x != Hand().zoom.value) area->Owner().SetLocalScale(Vec3(Hand().zoom.value));
}

void PinchableImageGalleryItem::SetDefaultPositionAndZoom() {
    Handling& hand = Hand();
    hand.zoom.value = GetDefaultZoomFactor();
    ShowZoom();
    hand.drag.SetValue(DefaultPivot());
    // What is left of an earlier fling would carry the picture away from its place.
    hand.drag.StopInertia();
    if (Rectangle* area = ImageArea()) area->SetPivot(hand.drag.Value());
}

void PinchableImageGalleryItem::StartAlignToCenterAnimation() {
    Handling& hand = Hand();
    if (hand.reduceMode || (hand.zoom.value > hand.zoom.minValue && !IsOriginalSize())) return;
    // With both limits at the same point, the released drag can come to rest nowhere else. An
    // enlarged picture doesn't get here and stays where it was dragged.
    hand.drag.SetLimits(DefaultPivot(), DefaultPivot());
    hand.drag.SetState(State::Released);
}

// ---- Pulled down -------------------------------------------------------------------------------------------------

void PinchableImageGalleryItem::OnReduceDrag(float delta) {
    Handling& hand = Hand();
    if ((!CanSlide() && !hand.reduceMode) || delta < 0 || !IsFocusedFullScreen() || GestureSystem::TouchCount() > 1)
        return;
    const Vec2 pointer = GestureSystem::PointerPosition();
    const float start = hand.startPosition.value_or(pointer).y;
    if (start <= 0) return;  // from the screen's lower edge there is no way down
    OnReduceStarted(hand.zoom.value);
    // With the touch begun at 1000 and now at 500, a zoom of 1 becomes 0.9; at the lower edge it
    // is 0.8. The next line passes on the difference, since OnDrag() takes a change.
    const float target = std::max(kMinScale, hand.reduceStartZoom - (start - pointer.y) * (1 - kMinScale) / start);
    hand.zoom.OnDrag(target - hand.zoom.value);
}

void PinchableImageGalleryItem::OnReduceStarted(float zoom) {
    Handling& hand = Hand();
    // Each move of the finger calls this, but the zoom to return to must be that of the first.
    if (std::exchange(hand.reduceMode, true)) return;
    hand.reduceStartZoom = hand.zoom.minValue = hand.zoom.maxValue = zoom;
    if (!hand.startPosition) hand.startPosition = GestureSystem::PointerPosition();
}

void PinchableImageGalleryItem::OnReduceUpdate() {
    Handling& hand = Hand();
    if (!hand.reduceMode) return;
    if (hand.zoom.IsStopped()) hand.reduceMode = false, hand.zoom.minValue = MinZoom, hand.zoom.maxValue = MaxZoom();
    // The share is at most 1, so a double tap that shrinks an enlarged picture doesn't fade it. At
    // 0.9 a centred pivot goes from 0.5 to 0.405 and the alpha to about 0.43; back at rest both
    // are whole again.
    const float share = hand.zoom.value / std::max(hand.reduceStartZoom, hand.zoom.value);
    hand.drag.OnDrag({0, DefaultPivot().y * share * share - Pivot().y});
    if (Image* image = GetMainImage()) image->SetAlpha(std::pow(share, 8.f));
}

// ---- The panorama ------------------------------------------------------------------------------------------------

bool PinchableImageGalleryItem::CanUsePanoramaController() const {
    // The controller may exist without its sphere, which it has once its texture was asked for.
    return panoramaCameraController && panoramaCameraController->GetSphere();
}

bool PinchableImageGalleryItem::IsCameraInDeadZone() const {
    return !CanUsePanoramaController() || panoramaCameraController->Pitch() > 45;
}

void PinchableImageGalleryItem::Gyro2Camera(SceneObject& camera, float resetThreshold) {
    const Quat attitude = DeviceMotion::GyroAttitude();
    Handling& hand = Hand();
    if (hand.gyroSuspend) {
        // The dot product is the cosine of half the angle between the two attitudes: below 0.96
        // the device has turned by more than about 33 degrees since it last steered.
        const bool hasTurnedAway = glm::dot(attitude, hand.lastGyro) < resetThreshold;
        // Steering resumes when the device isn't flat and either the camera is within 45 degrees
        // of level or the device has turned away. It starts with the next call.
        hand.gyroSuspend = DeviceMotion::LiesFlat() || (IsCameraInDeadZone() && !hasTurnedAway);
        return;
    }
    // Going half of the way each time smooths the sensor's jitter: a gap of 8 degrees becomes 4,
    // then 2.
    camera.SetRotation(glm::slerp(attitude, camera.Rotation(), 0.5f));
    hand.lastGyro = attitude;
}

void PinchableImageGalleryItem::OnScrollGallery(Vec2 scrolled, float /*sensitivity*/) {
    if (scrolled != Vec2(0)) SetPanoramaRotation();
}

void PinchableImageGalleryItem::SetPanoramaRotation() {
    if (!CanUsePanoramaController() || !IsPanoramaRender() || IsFullScreen()) return;
    const Image* image = GetMainImage();
    if (!image) return;
    const Rect place = image->Area().ScreenRect();
    SceneObject& sphere = *panoramaCameraController->GetSphere();
    Vec3 angles = sphere.LocalEuler();
    // The angle follows the picture's way over the screen: -15 where it just leaves at one edge,
    // 15 at the other, 0 in the middle. On a screen 1000 high, a picture 200 high at 400 gives 30
    // * 600 / 1200 - 15 = 0.
    angles.y = std::clamp(30 * (place.y + place.height) / (place.height + float(Device::Height())) - 15, -15.f, 15.f);
    sphere.SetLocalEuler(angles);
}

}  // namespace app
