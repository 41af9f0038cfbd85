#include "app/ui/widgets/ScrollRectPinchable.h"

#include <algorithm>

#include "engine/base/Frame.h"
#include "engine/input/Input.h"

namespace app {

namespace {

constexpr float kZoomPerNotch = 0.1f;
constexpr float kFollowing = 10;  // shares of what is left, a second

}  // namespace

void ScrollRectPinchable::Created() {
    ScrollView::Created();
    Input::SetMultiTouch(true);
}

void ScrollRectPinchable::Step() {
    if (!Content()) return;
    const auto& touches = Input::Touches();
    if (touches.size() == 2) {
        const float distance = std::max(1.f, glm::distance(touches[0].position, touches[1].position));
        if (!std::exchange(isPinching_, true)) {
            startDistance_ = distance, startZoom_ = zoom_, blocksPan_ = true;
            ZoomAround((touches[0].position + touches[1].position) / 2.f);
        }
        zoom_ = std::clamp(startZoom_ * distance / startDistance_, minZoom, maxZoom);
    } else {
        isPinching_ = false;
        if (touches.empty() && std::exchange(blocksPan_, false)) Stop();
    }

    SceneObject& content = Content()->Owner();
    if (const float scale = content.LocalScale().x; std::abs(scale - zoom_) > 0.001f)
        content.SetLocalScale(Vec3(glm::mix(scale, zoom_, std::min(1.f, kFollowing * Frame::Time()))));
}

void ScrollRectPinchable::OnWheel(PointerEvent& event) {
    if (!Content()) return;
    zoom_ = std::clamp(zoom_ * (1 + event.wheel.y * kZoomPerNotch), minZoom, maxZoom);
    ZoomAround(event.position);
}

void ScrollRectPinchable::ZoomAround(Vec2 pixels) {
    Rectangle& content = *Content();
    if (content.Width() > 0 && content.Height() > 0)
        content.SetPivotInPlace(content.Pivot() + content.FromScreen(pixels) / content.Size());
}

void ScrollRectPinchable::PlaceContent(Vec2 anchoredPosition) {
    if (!blocksPan_) ScrollView::PlaceContent(anchoredPosition);
}

void ScrollRectPinchable::CopyTo(SceneObject& target) const {
    auto* copy = target.Add<ScrollRectPinchable>();
    CopySettings(*copy);
    copy->minZoom = minZoom, copy->maxZoom = maxZoom;
}

}  // namespace app
