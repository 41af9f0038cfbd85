/*
 * Pinch and wheel set a target, zoom_, and Step brings the content's scale closer to it frame by
 * frame. ZoomAround moves the pivot under the fingers or the pointer, so that the scaling leaves
 * that point in place.
 */
#include "app/ui/widgets/ScrollRectPinchable.h"

#include <algorithm>

#include "engine/base/Frame.h"
#include "engine/input/Input.h"

namespace app {

namespace {

constexpr float kZoomPerNotch = 0.1f;
constexpr float kFollowing = 10;  // shares of what is left, a second

}  // namespace

void ScrollRectPinchable::Step() {
    if (!Content()) return;
    const auto& touches = Input::Touches();
    if (touches.size() == 2) {
        // At least one pixel, as the distance at the start becomes a divisor.
        const float distance = std::max(1.f, glm::distance(touches[0].position, touches[1].position));
        if (!std::exchange(isPinching_, true)) {
            startDistance_ = distance, startZoom_ = zoom_, blocksPan_ = true;
            ZoomAround((touches[0].position + touches[1].position) / 2.f);
        }
        // Reckoned from the start of the pinch: zoom 1.5 at 200 pixels becomes 2.25 at 300, within
        // the limits.
        zoom_ = std::clamp(startZoom_ * distance / startDistance_, minZoom, maxZoom);
    } else {
        isPinching_ = false;
        // Lifting one of two fingers doesn't free panning yet, or the content would jump after the
        // other.
        if (touches.empty() && std::exchange(blocksPan_, false)) Stop();
    }

    SceneObject& content = Content()->Owner();
    // A frame of 0.02 s covers a fifth of the way. The cap at 1 keeps a long frame from
    // overshooting.
    if (const float scale = content.LocalScale().x; std::abs(scale - zoom_) > 0.001f)
        content.SetLocalScale(Vec3(glm::mix(scale, zoom_, std::min(1.f, kFollowing * Frame::Time()))));
}

void ScrollRectPinchable::LateStep() {
    if (!blocksPan_) ScrollView::LateStep();
}

void ScrollRectPinchable::OnPointer(PointerAction action, PointerEvent& event) {
    if (action == PointerAction::Wheel) {
        if (!Content()) return;
        zoom_ = std::clamp(zoom_ * (1 + event.wheel.y * kZoomPerNotch), minZoom, maxZoom);
        ZoomAround(event.position);
    } else if (action != PointerAction::Drag || !blocksPan_) {
        ScrollView::OnPointer(action, event);
    }
}

// From now on the content grows and shrinks about that point. It doesn't move by this.
void ScrollRectPinchable::ZoomAround(Vec2 pixels) {
    Rectangle& content = *Content();
    const Rectangle* around = content.Parent();
    if (!around || content.Width() <= 0 || content.Height() <= 0) return;
    // The place is noted before the pivot changes, since the last line needs it to make up for the
    // shift.
    const Vec2 point = content.FromScreen(pixels), place = content.PointIn(*around, point);
    content.SetPivot(content.Pivot() + point / content.Size());
    content.SetAnchoredPosition(content.AnchoredPosition() + place - content.PointIn(*around, Vec2(0)));
}

void ScrollRectPinchable::CopyTo(SceneObject& target) const {
    auto* copy = target.Add<ScrollRectPinchable>();
    CopySettings(*copy);
    copy->minZoom = minZoom, copy->maxZoom = maxZoom;
}

}  // namespace app
