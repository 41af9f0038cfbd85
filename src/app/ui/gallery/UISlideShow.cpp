/*
 * Shows one item of a gallery at a time and moves between items by swipe or wheel. Pointer events
 * change `offset_`, the sideways shift of the present slide; each frame LateStep() places the
 * content from that offset and the slide's own place. Release() and the wheel start the routine
 * Sliding(), which runs the offset to a full width or back to 0 and then selects the new slide;
 * gestures are dropped while it runs. Hidden items keep their index but take no room, so steps go
 * through Neighbour().
 */
#include "app/ui/gallery/UISlideShow.h"

#include "app/ui/GuiUtils.h"
#include "engine/base/Frame.h"
#include "engine/input/Input.h"

namespace app {

namespace {

constexpr Color kNoColor = Color::Bytes(71, 71, 71);
constexpr int kSlidesAhead = 3;  // with no more than these to come, more are asked for
constexpr double kPause = 0.2;   // seconds without a notch: what comes next is another stroke

bool IsHidden(const Ref<GalleryItem>& item) { return dynamic_cast<IHideAtFullscreen*>(item.Get()); }

}  // namespace

void UISlideShow::SetForm(const GalleryForm& form) {
    UIGalleryBase::SetForm({.isVertical = false, .scrolls = false, .top = form.top});
}

void UISlideShow::SetFullScreen(bool isFullScreen) {
    Scroll().Viewport().Owner().Get<Mask>()->SetEnabled(!isFullScreen);
}

// ---- Which slide ----

int UISlideShow::Neighbour(int index, int step) const {
    // The start itself is not tested, so it may lie just outside the list: (-1, 1) finds the first
    // slide shown, (size, -1) the last.
    for (index += step; index >= 0 && index < int(Contents().size()); index += step)
        if (!IsHidden(Contents()[size_t(index)])) return index;
    return -1;
}

int UISlideShow::GetFirstItemIndex() const {
    const int first = Neighbour(-1, 1);
    return first < 0 ? int(Contents().size()) : first;
}

int UISlideShow::Current() const {
    const int index = SelectionIndex();
    // A selection that is out of range or hidden counts as none; -1 remains only when no slide is
    // shown.
    const bool isShown = index >= 0 && index < int(Contents().size()) && !IsHidden(Contents()[size_t(index)]);
    return isShown ? index : Neighbour(-1, 1);
}

int UISlideShow::ComingIn(float offset) const {
    // A slide pushed to the right uncovers the one before it, or the one after it where the layout
    // is mirrored.
    return offset == 0 ? -1 : Neighbour(Current(), (offset > 0) == Area().IsMirrored() ? 1 : -1);
}

IZoomableSlide* UISlideShow::Zoomable() const {
    return Current() < 0 ? nullptr : dynamic_cast<IZoomableSlide*>(Contents()[size_t(Current())].Get());
}

// ---- Showing ----

float UISlideShow::PlaceItems() {
    const Vec2 size = Area().Size();
    float x = 0;
    for (const auto& item : Contents()) {
        item->rect = IsHidden(item) ? Rect{-1e6f, 0, 0, 0} : Rect{x, 0, size.x, size.y};
        x += item->rect.width;
    }
    return x;
}

Rectangle* UISlideShow::CreateGalleryItemInstance(int index) {
    Rectangle* cell = UIGalleryBase::CreateGalleryItemInstance(index);
    // Release() tells taps from swipes and raises OnClick, so the cell needs no button of its own.
    if (auto* button = cell ? cell->Owner().Get<Button>() : nullptr) button->Destroy();
    return cell;
}

void UISlideShow::LateStep() {
    if (isPressed_ && Input::Touches().size() > 1) {  // a pinch
        // The last known move ends the swipe. As this clears `isPressed_`, the branch runs once
        // for a pinch.
        Release(move_);
        ignoreGesture = true;
    }
    if (EventSystem::PointersDown() == 0 && std::exchange(isTouched_, false)) ignoreGesture = isPressed_ = false;

    const int current = Current();
    if (current >= 0) {
        const float start = Contents()[size_t(current)]->rect.x;
        ContentRect().SetAnchoredPosition({(Area().IsMirrored() ? start : -start) + offset_, 0});
    }
    UIGalleryBase::LateStep();
    if (current < 0 || current >= int(Contents().size())) return;

    const int neighbour = ComingIn(offset_);
    for (int i = 0; i < int(Contents().size()); i++)
        if (Rectangle* cell = Contents()[size_t(i)]->ItemTemplate(); cell && cell->Parent() == &ContentRect())
            cell->Owner().SetActive(i == current || i == neighbour);
}

void UISlideShow::BlendGround(int towards, float share) {
    auto* ground = Owner().Get<Image>();
    if (!ground || towards < 0 || towards >= int(Contents().size())) return;
    const Color from = ground->GetColor(), to = Contents()[size_t(towards)]->GetAverageColor(kNoColor);
    // Mixed from the colour the ground has now, so calls add up: a share of .5 twice covers 75% of
    // the way, and 1 arrives whatever came before.
    const auto mix = [&](float a, float b) { return a + (b - a) * share; };
    ground->SetColor({mix(from.r, to.r), mix(from.g, to.g), mix(from.b, to.b), mix(from.a, to.a)});
}

// ---- Touches ----

bool UISlideShow::Handles(PointerAction action) const {
    return action == PointerAction::Down || action == PointerAction::Click || action == PointerAction::Drag ||
           action == PointerAction::EndDrag || action == PointerAction::Wheel;
}

void UISlideShow::OnPointer(PointerAction action, PointerEvent& event) {
    // Noted even for a gesture that is ignored, since LateStep() lifts `ignoreGesture` only after
    // a touch that was noted here.
    isTouched_ = isTouched_ || action == PointerAction::Down;
    // A stroke on a touchpad is many notches, and one slide.
    if (action == PointerAction::Wheel && Frame::Now() - strokeAt_ < kPause) {
        strokeAt_ = Frame::Now();
        return;
    }
    if (ignoreGesture || sliding_.IsRunning() || Current() < 0) return;
    const Vec2 move = (event.position - event.pressPosition) * Vec2(1, -1) / Device::DpiScale();
    if (action == PointerAction::Down) {
        // A second finger may come down while the first is still pressed, and must not reset the
        // move.
        if (!std::exchange(isPressed_, true)) move_ = Vec2(0), offset_ = 0;
    } else if (action == PointerAction::Wheel) {
        // Over a picture that zooms the wheel is that picture's; in a page that scrolls, the page's.
        const bool isPassedOn = event.wheel.x == 0 && EventSystem::HandlerAtOrAbove(Owner().Parent(), action);
        if (isScrollDisabled || Zoomable() || isPassedOn) return;
        const float forwards = Area().IsMirrored() ? -1 : 1;
        // A positive vertical notch brings the previous slide in both layouts: ComingIn() swaps
        // the sides when mirrored, and `forwards` cancels that.
        const float side = (event.wheel.x != 0 ? -event.wheel.x : event.wheel.y * forwards) > 0 ? 1 : -1;
        if (const int to = ComingIn(side); to >= 0) {
            strokeAt_ = Frame::Now();
            sliding_ = StartRoutine(*this, Sliding(this, to, side * Area().Width()));
        }
    } else if (isPressed_) {
        action == PointerAction::Drag ? Drag(move) : Release(move);
    }
}

bool UISlideShow::IsSliding(Vec2 move) const {
    const float across = std::abs(move.x), tolerance = Device::TapPositionTolerance() / Device::DpiScale();
    return !isScrollDisabled && (across >= std::abs(move.y) || across >= 2 * tolerance);
}

void UISlideShow::Drag(Vec2 move) {
    move_ = move;
    IZoomableSlide* picture = Zoomable();
    if (!IsSliding(move)) {
        if (picture && offset_ == 0 && std::abs(move.y) > std::abs(move.x)) picture->OnReduceDrag(move.y);
        return;
    }
    if (picture && !picture->CanSlide()) return;
    // Moving out blends towards the coming slide, moving back towards the present one.
    const bool isGrowing = std::abs(move.x) > std::abs(offset_);
    offset_ = move.x;
    if (picture) BlendGround(isGrowing ? ComingIn(offset_) : Current(), std::abs(offset_) * .1f / Area().Width());
}

void UISlideShow::Release(Vec2 move) {
    isPressed_ = false;
    const Vec2 pixels = move * Device::DpiScale();
    if (offset_ == 0) {
        const IZoomableSlide* picture = Zoomable();
        if (GuiUtils::IsTapped(pixels) && (!picture || picture->CanSlide())) OnClick.Raise(Current());
        return;
    }
    offset_ = move.x;
    const bool isMeant = IsSliding(move) && glm::dot(pixels, pixels) > float(GuiUtils::DragSqrMagnitude());
    // At either end of the row ComingIn() gives -1 as well, and the slide springs back.
    const int to = isMeant ? ComingIn(offset_) : -1;
    sliding_ = StartRoutine(*this, Sliding(this, to, to < 0 ? 0 : std::copysign(Area().Width(), offset_)));
}

// `to` -1: back to where it stood.
Routine UISlideShow::Sliding(WeakRef<UISlideShow> show, int to, float target) {
    const float from = show->offset_;
    const double start = Frame::Now();
    for (float share = 0; share < 1;) {
        co_await NextFrame();
        share = std::min(1.f, float(Frame::Now() - start) / kSlideSeconds);
        show->offset_ = glm::mix(from, target, share);
        show->BlendGround(to < 0 ? show->Current() : to, share);
    }
    // With a width of 400 the next slide starts 400 further on, so offset -400 on the old slide
    // and 0 on the new one look the same. Both change here with no frame between, or the view
    // would jump.
    show->offset_ = 0;
    if (to < 0 || to >= int(show->Contents().size())) co_return;
    show->SetSelectionIndex(to);
    // Selecting may run code that ends the show, hence the test. With 10 slides, all shown,
    // reaching index 6 asks for more.
    if (show && to >= show->Neighbour(int(show->Contents().size()), -1) - kSlidesAhead) show->ScrollToNewItems.Raise();
}

}  // namespace app
