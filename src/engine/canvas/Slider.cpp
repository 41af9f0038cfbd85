/*
 * Turns a value into anchors for a handle or fill, and a pointer's place back into a value. Slider
 * limits the value in SetValueSilently and draws it with Show, while SetValue adds the Changed
 * event; ValueAt reverses Show for presses and drags. ScrollBar keeps a position and a handle
 * length, both shares from 0 to 1, and moves by the drag's step instead of jumping to the pointer.
 */
#include "engine/canvas/Slider.h"

namespace engine {

namespace {

// Relies on the enum's order: the two vertical directions come last.
int AxisOf(Direction direction) { return direction >= Direction::BottomToTop ? 1 : 0; }
// Mirroring swaps only the horizontal directions: RightToLeft in a mirrored area gives true !=
// true, so it isn't reversed.
bool IsReversed(Direction direction, bool isMirrored = false) {
    if (direction == Direction::TopToBottom) return true;
    return AxisOf(direction) == 0 && (direction == Direction::RightToLeft) != isMirrored;
}

// Moves both anchors along one axis; the rectangle keeps its size there when they are one.
void SpanAlong(Rectangle& area, int axis, float from, float to) {
    Vec2 min = area.AnchorMin(), max = area.AnchorMax(), position = area.AnchoredPosition(), size = area.SizeDelta();
    min[axis] = from, max[axis] = to, position[axis] = 0;
    // Without this the old size would be added to the span between the anchors.
    if (from != to) size[axis] = 0;
    area.SetAnchors(min, max);
    area.SetAnchoredPosition(position);
    area.SetSizeDelta(size);
}

}  // namespace

// ---- Slider ----

float Slider::Limited(float value) const {
    // The inner max keeps clamp's bounds in order when max_ lies below min_; the result is then
    // min_.
    return std::clamp(isWhole_ ? std::nearbyint(value) : value, min_, std::max(min_, max_));
}

void Slider::SetValue(float value) {
    const float before = value_;
    SetValueSilently(value);
    // Compared after limiting, so pushing on past an end raises nothing.
    if (value_ != before) Changed.Raise(value_);
}

void Slider::SetValueSilently(float value) {
    value_ = Limited(value);
    Show();
}

void Slider::SetRange(float min, float max) {
    min_ = min, max_ = max;
    SetValue(value_);
}

void Slider::Show() {
    const int axis = AxisOf(direction_);
    const bool isReversed = IsReversed(direction_, Area().IsMirrored());
    const float share = isReversed ? 1 - Share() : Share();
    if (Rectangle* handle = handle_.In(Owner())) SpanAlong(*handle, axis, share, share);
    if (Rectangle* fill = fill_.In(Owner())) {
        // The tiny overshoot keeps the two anchors apart at the start value, since SpanAlong would
        // otherwise leave an empty fill its old size.
        if (isReversed) SpanAlong(*fill, axis, share, 1.0001f);
        else SpanAlong(*fill, axis, -0.0001f, share);
    }
}

float Slider::ValueAt(Vec2 pixels) const {
    const Rectangle* handle = Handle();
    const Rectangle& track = handle && handle->Parent() ? *handle->Parent() : Area();
    const int axis = AxisOf(direction_);
    const Rect area = track.LocalRect();
    const float length = std::max(0.001f, area.Size()[axis]);
    // On a track 200 wide with values 0 to 10, a point 50 from the left has share 0.25 and value
    // 2.5, or 7.5 when reversed.
    float share = std::clamp((track.FromScreen(pixels)[axis] - (axis == 0 ? area.x : area.y)) / length, 0.f, 1.f);
    if (IsReversed(direction_, Area().IsMirrored())) share = 1 - share;
    return min_ + share * (max_ - min_);
}

bool Slider::Handles(PointerAction action) const {
    return action == PointerAction::PotentialDrag || action == PointerAction::BeginDrag ||
           action == PointerAction::Drag || action == PointerAction::EndDrag || Control::Handles(action);
}

void Slider::OnPointer(PointerAction action, PointerEvent& event) {
    Control::OnPointer(action, event);
    if (!TakesInput()) return;
    const Rectangle* handle = Handle();
    if (action == PointerAction::Down) {
        // Taken at its edge, the handle doesn't jump under the finger.
        const bool isOnHandle = handle && handle->ContainsScreenPoint(event.position);
        grip_ = isOnHandle ? event.position - handle->ToScreen(handle->LocalRect().Center()) : Vec2(0);
        if (!isOnHandle) SetValue(ValueAt(event.position));
    }
    if (action == PointerAction::Drag) SetValue(ValueAt(event.position - grip_));
}

void Slider::CopyTo(SceneObject& target) const {
    auto* copy = target.Add<Slider>();
    CopySettings(*copy);
    copy->value_ = value_, copy->min_ = min_, copy->max_ = max_, copy->isWhole_ = isWhole_,
    copy->direction_ = direction_;
    copy->handle_ = handle_.Unbound(), copy->fill_ = fill_.Unbound();
}

// ---- ScrollBar ----

void ScrollBar::SetValue(float value) {
    value = std::clamp(value, 0.f, 1.f);
    // A listener that sets the same value again ends here instead of looping.
    if (value == value_) return;
    value_ = value;
    Show();
    Changed.Raise(value_);
}

void ScrollBar::SetHandleShare(float share) {
    share = std::clamp(share, 0.f, 1.f);
    if (share == share_) return;
    share_ = share;
    Show();
}

void ScrollBar::Show() {
    Rectangle* handle = Handle();
    if (!handle) return;
    // Only the free part of the track is travelled: value 0.5 with share 0.2 gives 0.4 to 0.6,
    // value 1 gives 0.8 to 1.
    const float from = (IsReversed(direction_) ? 1 - value_ : value_) * (1 - share_);
    SpanAlong(*handle, AxisOf(direction_), from, from + share_);
}

bool ScrollBar::Handles(PointerAction action) const {
    return action == PointerAction::PotentialDrag || action == PointerAction::BeginDrag ||
           action == PointerAction::Drag || action == PointerAction::EndDrag || Control::Handles(action);
}

void ScrollBar::OnPointer(PointerAction action, PointerEvent& event) {
    Control::OnPointer(action, event);
    const Rectangle* handle = Handle();
    if (action != PointerAction::Drag || !TakesInput() || !handle || !handle->Parent() || share_ >= 1) return;
    const Rectangle& track = *handle->Parent();
    const int axis = AxisOf(direction_);
    const float step = (track.FromScreen(event.position) - track.FromScreen(event.position - event.delta))[axis];
    // A track of 300 with share 0.25 leaves 225 to travel, so a step of 45 adds 0.2.
    const float share = step / std::max(0.001f, track.Size()[axis] * (1 - share_));
    SetValue(value_ + (IsReversed(direction_) ? -share : share));
}

void ScrollBar::CopyTo(SceneObject& target) const {
    auto* copy = target.Add<ScrollBar>();
    CopySettings(*copy);
    copy->value_ = value_, copy->share_ = share_, copy->direction_ = direction_, copy->handle_ = handle_.Unbound();
}

}  // namespace engine
