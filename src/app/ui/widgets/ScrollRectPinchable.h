#pragma once

#include "engine/canvas/ScrollView.h"

namespace app {

using namespace engine;

// A scroll view whose content is zoomed by two fingers or the wheel, around the point between or under them. From a
// pinch until the last finger is lifted, nothing pans.
class ScrollRectPinchable final : public ScrollView {
public:
    float minZoom = 0.1f, maxZoom = 10;

    // What the content's scale is on its way to.
    float Zoom() const { return zoom_; }

    void Step() override;
    void LateStep() override;
    void OnPointer(PointerAction action, PointerEvent& event) override;
    void CopyTo(SceneObject& target) const override;

private:
    void ZoomAround(Vec2 pixels);

    float zoom_ = 1;
    bool isPinching_ = false, blocksPan_ = false;
    float startDistance_ = 0, startZoom_ = 1;  // of the pinch; pixels
};

}  // namespace app
