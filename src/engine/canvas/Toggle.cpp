/*
 * Keeps an on or off state and shows it by fading marks, sliding a knob and mixing colours.
 * Changes by click or SetOn go through the rules of the group, then to Show, which either jumps or
 * starts the Sliding routine; both end in ShowShare, the one place that touches the parts. Groups
 * hold no list: they look for their toggles whenever they are asked.
 */
#include "engine/canvas/Toggle.h"

#include "engine/base/Frame.h"

namespace engine {

// ---- ToggleGroup ----

Toggle* ToggleGroup::Current() const {
    for (const auto& toggle : Members())
        if (toggle->IsOn()) return toggle.Get();
    return nullptr;
}

std::vector<Ref<Toggle>> ToggleGroup::Members() const {
    std::vector<Ref<Toggle>> members;
    // A toggle that finds another group above it belongs to that one.
    for (Toggle* toggle : Owner().GetAllBelow<Toggle>())
        if (toggle->Group() == this) members.emplace_back(toggle);
    return members;
}

// ---- Toggle ----

ToggleGroup* Toggle::Group() const { return Owner().GetAbove<ToggleGroup>(); }

void Toggle::SetOn(bool on) {
    if (isOn_ == on) return;
    ToggleGroup* group = Group();
    // The toggle that is on can't be turned off here unless the group allows it; turning on
    // another one does that.
    if (!on && group && !group->AllowsAllOff() && group->Current() == this) return;
    isOn_ = on;
    if (on && group)
        for (const auto& other : group->Members())
            if (other && other.Get() != this && other->isOn_) {
                // Set directly, as SetOn could refuse: this toggle is on already, but Current()
                // may still find the other one first.
                other->isOn_ = false;
                other->Show(true);
                other->Changed.Raise(false);
            }
    Show(true);
    Changed.Raise(on);
}

// Raises no event and leaves the rest of the group as it is.
void Toggle::SetOnSilently(bool on) {
    isOn_ = on;
    Show(false);
}

bool Toggle::Handles(PointerAction action) const { return action == PointerAction::Click || Control::Handles(action); }

void Toggle::OnPointer(PointerAction action, PointerEvent& event) {
    if (action != PointerAction::Click) return Control::OnPointer(action, event);
    if (TakesInput()) SetOn(!isOn_);
}

void Toggle::Show(bool animated) {
    sliding_.Stop();
    const float wanted = isOn_ ? 1 : 0;
    // Starts from what is shown, so a toggle that is turned back halfway, at 0.5, doesn't jump.
    if (animated && IsActive() && shown_ != wanted) sliding_ = StartRoutine(*this, Sliding(this, shown_, wanted));
    else ShowShare(wanted);
}

Routine Toggle::Sliding(WeakRef<Toggle> toggle, float from, float to) {
    constexpr float kSeconds = 0.16f;
    for (float time = 0; toggle && time < kSeconds; time += Frame::Time()) {
        const float share = time / kSeconds;
        // Slow at both ends: a quarter of the time gives 0.16 of the way, half gives 0.5.
        toggle->ShowShare(glm::mix(from, to, share * share * (3 - 2 * share)));
        co_await NextFrame();
    }
    if (toggle) toggle->ShowShare(to);
}

void Toggle::ShowShare(float share) {
    shown_ = share;
    if (Graphic* mark = mark_.In(Owner())) mark->SetAlpha(share);
    if (Graphic* mark = offMark_.In(Owner())) mark->SetAlpha(1 - share);
    if (Rectangle* knob = knob_.In(Owner())) {
        // Read once, before the position is overwritten below: halfway it is 0 and would no longer
        // tell the margin.
        if (!margin_) margin_ = std::abs(knob->AnchoredPosition().x);
        const float at = Area().IsMirrored() ? 1 - share : share;
        knob->SetAnchors({at, knob->AnchorMin().y}, {at, knob->AnchorMax().y});
        knob->SetPivot({at, knob->Pivot().y});
        // With a margin of 4 this goes from 4 over 0 to -4, so the knob keeps its distance at both
        // ends.
        knob->SetAnchoredPosition({*margin_ * (1 - 2 * at), knob->AnchoredPosition().y});
    }
    Graphic* target = Target();
    if (target && onColor_ && offColor_) target->SetColor(Mix(*offColor_, *onColor_, share));
}

void Toggle::CopyTo(SceneObject& target) const {
    auto* copy = target.Add<Toggle>();
    CopySettings(*copy);
    copy->isOn_ = isOn_, copy->shown_ = shown_, copy->mark_ = mark_.Unbound(), copy->knob_ = knob_.Unbound(),
    copy->margin_ = margin_;
    copy->offMark_ = offMark_.Unbound();
    copy->onColor_ = onColor_, copy->offColor_ = offColor_;
}

}  // namespace engine
