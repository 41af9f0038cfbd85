/*
 * Turns an item by a knob drawn before it. Each update fits the marker to the item's box and the
 * camera's scale, while the drag handler holds its state in turn_, which lives from the drag's
 * begin to its end and also decides which angle a wall's marker follows.
 */
#include "app/editor/furniture_edit/markers/RotateMarkers.h"

#include <algorithm>
#include <cmath>

#include "app/editor/context_menu/ContextToolbar.h"
#include "engine/scene/Camera.h"

namespace app {

void RotateMarkers::Create() {
    marker_ = &Add("RotateMarker");
    marker_->Add<HandleDrag>(
        [this](PointerAction action, const PointerEvent& event) { OnDrag(action, event.position); });
}

void RotateMarkers::UpdateInternal(BasePlainController& plain) {
    constexpr float kKnobBeyond = 30, kLineShorter = 10;  // units
    const Vec3 place = InFront(item.Owner().Position(), 1);
    const float unit = CameraScale(place) * kUnit;
    const Vec3 front = TurnAbout(kUp, Sense() * Rotation()) * kForward * Sense();
    marker_->SetPosition(place);
    marker_->SetRotation(LookRotation(plain.Normal(), glm::cross(plain.Normal(), front)));
    marker_->SetLocalScale(Vec3(unit));

    float reach = 0;
    for (const Vec3 corner : item.GetBoxVertices())
        reach = std::max(reach, glm::dot(corner - item.Owner().Position(), front) / unit);
    Rectangle &line = *Rectangle::Of(marker_->Find("Line").Get()),
              &knob = *Rectangle::Of(marker_->Find("ImageContainer").Get());
    // Sizes are in marker units: with a reach of 100 the line is 90 wide and the knob lies at 130,
    // less the line's own offset. A reach below 10 gives zero, not a negative width.
    line.SetWidth(std::max(reach - kLineShorter, 0.f));
    knob.SetAnchoredPosition({reach + kKnobBeyond - line.AnchoredPosition().x, 0});
}

void RotateMarkers::Dispose() {
    turn_.reset();
    ItemMarkers::Dispose();
}

void RotateMarkers::OnDrag(PointerAction action, Vec2 pixels) {
    const bool isEnd = action == PointerAction::EndDrag, isAlone = !HasOtherFinger(isEnd);
    if (action == PointerAction::BeginDrag) {
        if (isAlone) turn_.emplace(item), turn_->Show(item.Item().Rotation());
        ContextToolbar::Hide();
    } else if (turn_ && isEnd) {
        // With a second finger down, the turn is dropped without being kept.
        if (isAlone) turn_->Keep(item.LocalRotationValue());
        turn_.reset();
    } else if (turn_ && isAlone) {
        const Vec3 way = (Camera::Main()->ScreenRay(pixels).origin - item.Owner().Position()) * Sense();
        // Zero degrees is along +z and 90 along +x; height plays no part.
        const float heading = WrapDegrees(ToDegrees(std::atan2(way.x, way.z)));
        turn_->Show(Sense() * item.SnapRotation(heading));
    }
}

}  // namespace app
