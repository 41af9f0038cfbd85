#include "app/editor/furniture_edit/markers/MoveMarkers.h"

#include "app/editor/furniture_edit/markers/HandleFrame.h"
#include "engine/scene/Camera.h"

namespace app {

namespace {

Vec2 LowerRightCorner(const HandleFrame& frame) {
    constexpr float kTolerance = 5;  // pixels
    const Vec2 middle = Camera::Main()->WorldToScreen(frame.center);
    for (const Vec2 corner : {Vec2(-1, 1), Vec2(1, 1), Vec2(-1, -1)}) {
        const Vec2 pixels = Camera::Main()->WorldToScreen(frame.At(corner));
        if (pixels.y - kTolerance <= middle.y && pixels.x + kTolerance >= middle.x) return corner;
    }
    return {1, -1};
}

}  // namespace

void MoveMarkers::UpdateInternal(BasePlainController& plain) {
    // A curtain goes with its window.
    if (item.Whole() || !item.IsSelected()) return marker_->SetLocalScale(Vec3(0));
    const HandleFrame frame = HandleFrame::On(item, plain);
    const Vec2 corner = LowerRightCorner(frame);
    const Vec3 outwards = frame.axes[0] * corner.x + frame.axes[1] * corner.y;
    const Vec3 place = frame.At(corner) + outwards * GetMarkerSize(frame.At(corner)) / 2.f, seen = InFront(place, 1);
    // The marker itself stays on the item's surface: that is the point by which the item is held.
    marker_->SetPosition(place);
    marker_->SetRotation(Facing());
    marker_->SetLocalScale(Vec3(CameraScale(seen) * kUnit));
    marker_->Find("ImageContainer")->SetPosition(seen);
}

}  // namespace app
