/*
 * Keeps a lower and an upper value within the range and draws them by anchoring the handles and
 * the band at their shares of the track. A press picks the nearer handle in Take, and later drags
 * go through DragTo to SetValue, which stores, shows and reports. Both handles must exist for a
 * touch to change the values.
 */
#include "app/ui/widgets/UIRangeSlider.h"

#include <cmath>

namespace app {

void UIRangeSlider::SetMinMax(float min, float max) {
    min_ = min, max_ = std::max(min, max);
    SetValue(min_, max_);
}

void UIRangeSlider::SetValue(float lower, float upper, bool invokeOnChangeAction) {
    // A handle that would reach the other one doesn't follow: the upper one stays, the lower one goes to its end.
    lower = Limited(lower), upper = Limited(upper) > min_ ? Limited(upper) : Limited(values_[1]);
    // With a range of 0 to 10 and values 3 and 7, asking for 8 and 7 gives 0 and 7, and asking for
    // 2 and 0 gives 2 and 7.
    values_ = {lower < upper ? lower : min_, upper};
    Show();
    if (invokeOnChangeAction) ValueChanged.Raise(values_[0], values_[1]);
}

float UIRangeSlider::Limited(float value) const {
    // Rounding comes before the clamp, so an end that isn't whole can still be a value.
    return std::clamp(useWholeNumbers ? std::nearbyint(value) : value, min_, max_);
}

void UIRangeSlider::Show() {
    const bool isMirrored = Area().IsMirrored();
    float from = ShareOf(values_[0]), to = ShareOf(values_[1]);
    if (isMirrored) from = 1 - from, to = 1 - to;
    const auto place = [](Rectangle* part, float left, float right) {
        if (!part) return;
        part->SetAnchors({left, part->AnchorMin().y}, {right, part->AnchorMax().y});
        part->SetAnchoredPosition({0, part->AnchoredPosition().y});
    };
    place(Handle(0), from, from);
    place(Handle(1), to, to);
    place(band.In(Owner()), std::min(from, to), std::max(from, to));
}

// ---- Touch ----

bool UIRangeSlider::Handles(PointerAction action) const {
    return action == PointerAction::PotentialDrag || action == PointerAction::BeginDrag ||
           action == PointerAction::Drag || action == PointerAction::EndDrag || action == PointerAction::Click ||
           Control::Handles(action);
}

void UIRangeSlider::OnPointer(PointerAction action, PointerEvent& event) {
    Control::OnPointer(action, event);
    if (!TakesInput() || !Handle(0) || !Handle(1)) return;
    switch (action) {
        case PointerAction::PotentialDrag:
            Take(event.position);
            Pressed.Raise();
            break;
        case PointerAction::Drag: DragTo(event.position); break;
        case PointerAction::Click:
        case PointerAction::EndDrag: Released.Raise(values_[0], values_[1]); break;
        default: break;
    }
}

void UIRangeSlider::Take(Vec2 pixels) {
    const auto distance = [&](int which) {
        return Handle(which)->FromScreen(pixels).x - Handle(which)->LocalRect().Center().x;
    };
    const float fromLower = distance(0), fromUpper = distance(1);
    // Of two that stand on one another, the one that can go to this side.
    const bool isBeyond = (Area().IsMirrored() ? -fromUpper : fromUpper) > 0;
    // Midway between separate handles, the lower one is taken.
    taken_ = std::abs(fromLower) == std::abs(fromUpper) ? isBeyond : std::abs(fromUpper) < std::abs(fromLower);
    const float grip = taken_ ? fromUpper : fromLower;
    const bool isOnHandle = std::abs(grip) <= Handle(taken_)->Width() / 2;
    // A press 6 units beside a handle's centre keeps those 6 while dragging, so the handle doesn't
    // jump.
    grip_ = isOnHandle ? grip : 0;
    if (!isOnHandle) DragTo(pixels);
}

void UIRangeSlider::DragTo(Vec2 pixels) {
    const Rectangle& track = *Handle(taken_)->Parent();
    const Rect area = track.LocalRect();
    // On a track from -100 to 100, a pointer at 50 without grip gives 150 / 200 = 0.75, or 0.25
    // when mirrored.
    float share = (track.FromScreen(pixels).x - grip_ - area.x) / std::max(area.width, 0.001f);
    if (Area().IsMirrored()) share = 1 - share;
    auto values = values_;
    values[size_t(taken_)] = Limited(min_ + share * (max_ - min_));
    // A drag past the other handle is dropped here, since SetValue would send the lower one to its
    // end.
    if (values[0] < values[1] && values != values_) SetValue(values[0], values[1]);
}

}  // namespace app
