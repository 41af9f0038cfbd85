#include "app/gallery/cards/PinchableImageGalleryItem.h"

#include <algorithm>

#include "app/editor/input/GestureSystem.h"
#include "app/gallery/cards/DeviceMotion.h"
#include "app/gallery/screens/DetailsView.h"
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

void PinchableImageGalleryItem::Load(Rectangle* itemTemplate) {
    ImageGalleryItem::Load(itemTemplate);
    if (!itemTemplate || !IsFullScreen()) return;
    // Over the interface the wheel makes no gesture.
    auto& wheel = itemTemplate->Owner().GetOrAdd<EventTrigger>()->On(PointerAction::Wheel);
    wheel.Clear();
    wheel.Subscribe(*this, [this](PointerEvent& event) { OnPinch({event.wheel.y * 10}); });
}

void PinchableImageGalleryItem::LoadContent() {
    ImageGalleryItem::LoadContent();
    canAnimatePanorama = IsPanoramaRender();
    reduceMode_ = pinchMode_ = false;
    zoom_.minValue = MinZoom, zoom_.maxValue = MaxZoom();
    tap_ = GestureSystem::Tap.Subscribe([this](const Touch& touch) { OnTap(touch); });
    if (IsFullScreen() && !updating_.IsRunning()) updating_ = StartRoutine(*this, Updating(this));
}

void PinchableImageGalleryItem::Unload() {
    ImageGalleryItem::Unload();
    tap_.End();
    gestures_.clear();
    updating_.Stop();
    updating_ = {};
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
    if (!show || !IsFullScreen() || Dialog::IsShownModal() || !ItemTemplate()->Owner().IsActive()) return false;
    const int index = show->SelectionIndex();
    return index >= 0 && index < int(show->Contents().size()) && show->Contents()[size_t(index)] == this;
}

void PinchableImageGalleryItem::UpdateFocus() {
    if (!IsSeenSlide()) return gestures_.clear();
    if (!gestures_.empty()) return;
    const auto follow = [this]<class T>(Event<T>& event, void (PinchableImageGalleryItem::*handler)(T)) {
        gestures_.push_back(event.Subscribe([this, handler](T gesture) { (this->*handler)(gesture); }));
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
    zoom_.OnInertia();
    if (zoom_.value > 0) ShowZoom(), StartAlignToCenterAnimation();
    if (CanUsePanoramaController()) {
        panoramaCameraController->OnInertia();
        if (IsControlMode() && canAnimatePanorama) panoramaCameraController->AnimateHorizontal();
        if (DeviceMotion::IsGyroscopeEnabled() && !Input::IsAnythingHeld() && IsControlMode() && zoom_.IsStopped()) {
            Gyro2Camera(*panoramaCameraController->Instance(), 0.96f);
            canAnimatePanorama = false;
        }
    }
    const bool wasMoving = !drag_.IsStopped();
    drag_.OnInertia();
    if (Rectangle* area = ImageArea(); area && wasMoving && area->Pivot() != drag_.Value())
        area->SetPivot(drag_.Value());
    if (drag_.IsStopped()) drag_.SetLimits(Vec2(0), Vec2(1));
    OnReduceUpdate();
    if (zoom_.IsStopped()) SlideShow()->ignoreGesture = !CanSlide();
}

bool PinchableImageGalleryItem::CanSlide() const {
    return IsFocusedFullScreen() && IsOriginalSize() && !reduceMode_ && !pinchMode_ && !IsControlMode();
}

// ---- Gestures ----------------------------------------------------------------------------------------------------

void PinchableImageGalleryItem::OnTouchBegan(const TouchEvent& event) {
    if (!IsFullScreen() || !ItemTemplate() || std::exchange(ignoreTouchBegan, false)) return;
    canAnimatePanorama = false;
    zoom_.OnTouchBegan(zoom_.value);
    startPosition_ = GestureSystem::PointerPosition();
    drag_.OnTouchBegan(Pivot());
    if (panoramaCameraController) panoramaCameraController->SetInertia(false, Vec2(0));
    startTouchPos_ = event.touch.position, lastDelta_ = Vec2(0);
}

void PinchableImageGalleryItem::OnPinch(const PinchEvent& pinch) {
    if (!IsFocusedFullScreen() || (IsPanoramaRender() && !IsControlMode())) return;
    pinchMode_ = pinch.fingers.has_value();  // the wheel has no finger whose lifting would end it
    const float step = pinch.delta / kPixelsForZoom, zoom = zoom_.value + step;
    if (zoom < kLeastPinched || zoom > kMostPinched || std::abs(step) < 1e-6f) return;
    if (!pinch.fingers) zoom_.StopInertia(), zoom_.OnTouchBegan(zoom_.value);
    zoom_.OnDrag(step);
    if (!pinch.fingers) zoom_.OnTouchEnded();
}

void PinchableImageGalleryItem::OnDrag(const Touch& touch) {
    if (!IsFocusedFullScreen() || CanSlide() || reduceMode_) return;
    lastDragTime_ = Frame::Now(), lastDelta_ = touch.delta;
    const Vec2 size = ItemTemplate()->ScreenRect().Size();
    if (zoom_.value <= 0 || size.x <= 0 || size.y <= 0) return;
    if (!IsPanoramaRender() || !IsControlMode()) drag_.OnDrag(-touch.delta / size / zoom_.value);
    else if (panoramaCameraController) panoramaCameraController->Rotate(-touch.delta / zoom_.value);
}

void PinchableImageGalleryItem::OnTouchEnded(const TouchEvent& event) {
    pinchMode_ = false;
    if (!IsFocusedFullScreen()) return;
    zoom_.ReleaseAndStop();  // the zoom never flings; it only glides back into its limits
    drag_.OnTouchEnded();
    if (panoramaCameraController && zoom_.value > 0) {
        // A mouse button goes up without a move of its own.
        const Vec2 delta = event.touch.delta == Vec2(0) ? lastDelta_ : event.touch.delta;
        panoramaCameraController->SetInertia(Frame::Now() - lastDragTime_ < 0.2, -delta / zoom_.value);
    }
    StartAlignToCenterAnimation();
    if (DeviceMotion::IsGyroscopeEnabled() && !gyroSuspend_) {
        const Vec2 way = glm::abs(event.touch.position - startTouchPos_);
        gyroSuspend_ = way.y > way.x || DeviceMotion::LiesFlat() || IsCameraInDeadZone();
    }
}

void PinchableImageGalleryItem::OnSwipe(const SwipeEvent& swipe) {
    if (!IsFocusedFullScreen() || pinchMode_) return;
    if (swipe.type == SwipeEvent::Type::Down && reduceMode_ && swipeDownAction) swipeDownAction();
    else if (swipe.type == SwipeEvent::Type::Up && IsOriginalSize() && swipeUpAction) swipeUpAction();
}

void PinchableImageGalleryItem::OnTap(const Touch& touch) {
    if (touch.tapCount != 2 || !GetTexture() || !ItemTemplate() || !ItemTemplate()->Owner().IsActiveInHierarchy() ||
        !ItemTemplate()->ContainsScreenPoint(touch.position) || Dialog::IsShown())
        return;
    if (!IsOriginalSize() && !reduceMode_ && IsFocusedFullScreen()) {
        OnReduceStarted(GetDefaultZoomFactor());
        zoom_.SetState(State::Released);
    } else if (doubleTapAction) {
        doubleTapAction(touch);
    }
}

// ---- Zoom and place ----------------------------------------------------------------------------------------------

Rectangle* PinchableImageGalleryItem::ImageArea() const {
    SceneObject* panorama = IsPanoramaRender() ? Part("3-PanoramaImage") : nullptr;
    return Rectangle::Of(panorama && panorama->IsActive() ? panorama : Part("2-Foreground"));
}

bool PinchableImageGalleryItem::IsOriginalSize() const {
    const float zoom = zoom_.value;
    return zoom == 0 || std::abs(zoom - 1) < 0.01f || std::abs(zoom - GetDefaultZoomFactor()) < 0.01f;
}

bool PinchableImageGalleryItem::IsMatchOrientation() const {
    const Ref<Texture> picture = ImageGalleryItem::GetTexture();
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
    const float covering = Device::IsLandscape() ? own / screen : screen / own;
    return std::clamp(covering, IsMatchOrientation() ? MinZoom : DefaultZoomIn, DefaultZoomIn);
}

Vec2 PinchableImageGalleryItem::DefaultPivot() const {
    const bool isCentred =
        IsMatchOrientation() || (IsFullScreen() && (!Device::IsLandscape() || Device::IsWideAspectRatio()));
    return {0.5f, isCentred ? 0.5f : 0.2f};
}

Vec2 PinchableImageGalleryItem::Pivot() const {
    const Rectangle* area = ImageArea();
    return area ? area->Pivot() : Vec2(0.5f);
}

void PinchableImageGalleryItem::ShowZoom() {
    Rectangle* area = ImageArea();
    if (area && area->Owner().LocalScale().x != zoom_.value) area->Owner().SetLocalScale(Vec3(zoom_.value));
}

void PinchableImageGalleryItem::SetDefaultPositionAndZoom() {
    zoom_.value = GetDefaultZoomFactor();
    ShowZoom();
    drag_.SetValue(DefaultPivot());
    drag_.StopInertia();
    if (Rectangle* area = ImageArea()) area->SetPivot(drag_.Value());
}

void PinchableImageGalleryItem::StartAlignToCenterAnimation() {
    if (reduceMode_ || (zoom_.value > zoom_.minValue && !IsOriginalSize())) return;
    drag_.SetLimits(DefaultPivot(), DefaultPivot());
    drag_.SetState(State::Released);
}

// ---- Pulled down -------------------------------------------------------------------------------------------------

void PinchableImageGalleryItem::OnReduceDrag(float delta) {
    if ((!CanSlide() && !reduceMode_) || delta < 0 || !IsFocusedFullScreen() || GestureSystem::TouchCount() > 1) return;
    const Vec2 pointer = GestureSystem::PointerPosition();
    const float start = startPosition_.value_or(pointer).y;
    if (start <= 0) return;  // from the screen's lower edge there is no way down
    OnReduceStarted(zoom_.value);
    const float target = std::max(kMinScale, reduceStartZoom_ - (start - pointer.y) * (1 - kMinScale) / start);
    zoom_.OnDrag(target - zoom_.value);
}

void PinchableImageGalleryItem::OnReduceStarted(float zoom) {
    if (std::exchange(reduceMode_, true)) return;
    reduceStartZoom_ = zoom_.minValue = zoom_.maxValue = zoom;
    if (!startPosition_) startPosition_ = GestureSystem::PointerPosition();
}

void PinchableImageGalleryItem::OnReduceUpdate() {
    if (!reduceMode_) return;
    if (zoom_.IsStopped()) reduceMode_ = false, zoom_.minValue = MinZoom, zoom_.maxValue = MaxZoom();
    const float share = zoom_.value / std::max(reduceStartZoom_, zoom_.value);
    drag_.OnDrag({0, DefaultPivot().y * share * share - Pivot().y});
    if (Image* image = GetMainImage()) image->SetAlpha(std::pow(share, 8.f));
}

// ---- The panorama ------------------------------------------------------------------------------------------------

bool PinchableImageGalleryItem::CanUsePanoramaController() const {
    return panoramaCameraController && panoramaCameraController->GetSphere();
}

bool PinchableImageGalleryItem::IsCameraInDeadZone() const {
    return !CanUsePanoramaController() || panoramaCameraController->Pitch() > 45;
}

void PinchableImageGalleryItem::Gyro2Camera(SceneObject& camera, float resetThreshold) {
    const Quat attitude = DeviceMotion::GyroAttitude();
    if (gyroSuspend_) {
        const bool hasTurnedAway = glm::dot(attitude, lastGyro_) < resetThreshold;
        gyroSuspend_ = DeviceMotion::LiesFlat() || (IsCameraInDeadZone() && !hasTurnedAway);
        return;
    }
    camera.SetRotation(glm::slerp(attitude, camera.Rotation(), 0.5f));
    lastGyro_ = attitude;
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
    angles.y = std::clamp(30 * (place.y + place.height) / (place.height + float(Device::Height())) - 15, -15.f, 15.f);
    sphere.SetLocalEuler(angles);
}

}  // namespace app
