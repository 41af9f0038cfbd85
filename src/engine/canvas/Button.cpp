/*
 * Keeps what a control knows of the pointer and shows it as a tint on a graphic. Changes to that
 * state end in ShowState, which picks the tint and either sets it at once or starts a routine that
 * fades to it. Button adds the click, and EventTrigger passes chosen actions on to events of its
 * own.
 */
#include "engine/canvas/Button.h"

#include <algorithm>

#include "engine/base/Frame.h"

namespace engine {

// ---- Control ----

void Control::SetInteractable(bool interactable) {
    if (isInteractable_ == interactable) return;
    isInteractable_ = interactable;
    ShowState();
}

void Control::SetTransition(Transition transition) {
    transition_ = transition;
    ShowState();
}

void Control::SetTints(Tints tints) {
    // At once: a new button must not be seen fading to its own colour.
    tints_ = tints;
    // ShowState reads the fade time from `tints_`, so it is zero just for this call and restored
    // after it.
    tints_.fadeSeconds = 0;
    ShowState();
    tints_ = tints;
}

Graphic* Control::Target() const {
    // Can still be null when the object has no graphic either; ShowState then does nothing.
    Graphic* target = target_.In(Owner());
    return target ? target : Owner().Get<Graphic>();
}

bool Control::Handles(PointerAction action) const {
    return action == PointerAction::Enter || action == PointerAction::Leave || action == PointerAction::Down ||
           action == PointerAction::Up;
}

void Control::OnPointer(PointerAction action, PointerEvent& event) {
    if (action == PointerAction::Enter) isHovered_ = event.pointer == 0;  // fingers don't hover
    if (action == PointerAction::Leave) isHovered_ = false;
    if (action == PointerAction::Down) isPressed_ = true;
    if (action == PointerAction::Up) isPressed_ = false;
    ShowState();
}

void Control::ActiveChanged() {
    CanvasPart::ActiveChanged();
    if (IsActive()) return;
    // Otherwise the control would still look hovered or pressed when it becomes active again.
    isHovered_ = isPressed_ = false;
    ShowState();
}

void Control::ShowState() {
    Graphic* target = transition_ == Transition::Tint ? Target() : nullptr;
    if (!target) return;
    // The first that applies wins: a disabled control shows no press, and a pressed one no hover.
    const Color tint = !isInteractable_ ? tints_.disabled
                       : isPressed_     ? tints_.pressed
                       : isHovered_     ? tints_.hovered
                                        : tints_.normal;
    // Two fades at once would both write the tint. The new one starts from the tint reached so
    // far, so there is no jump.
    fading_.Stop();
    if (!IsActive() || tints_.fadeSeconds <= 0) return target->SetStateTint(tint);
    if (tint != target->StateTint())
        fading_ = StartRoutine(*this, Fading(target, target->StateTint(), tint, tints_.fadeSeconds));
}

Routine Control::Fading(WeakRef<Graphic> target, Color from, Color to, float seconds) {
    // The target may go during a wait, so it is asked again before each use. The time is added
    // after the wait and is thus that of the new frame.
    for (float time = 0; target && time < seconds; time += Frame::Time()) {
        target->SetStateTint(Mix(from, to, time / seconds));
        co_await NextFrame();
    }
    // The loop ends before it has set the full share, so the exact final tint is set here.
    if (target) target->SetStateTint(to);
}

void Control::CopySettings(Control& copy) const {
    // Hover, press and a running fade belong to the original and are left out.
    copy.isInteractable_ = isInteractable_, copy.transition_ = transition_, copy.tints_ = tints_,
    copy.target_ = target_.Unbound();
}

// ---- Button ----

void Button::Click() {
    if (TakesInput()) Clicked.Raise();
}

bool Button::Handles(PointerAction action) const { return action == PointerAction::Click || Control::Handles(action); }

void Button::OnPointer(PointerAction action, PointerEvent& event) {
    if (action == PointerAction::Click) Click();
    else Control::OnPointer(action, event);
}

// ---- EventTrigger ----

Event<PointerEvent&>& EventTrigger::On(PointerAction action) {
    auto& event = events_[size_t(action)];
    // The event's existence is what makes Handles true, so asking for it is enough to take the
    // action, even without a listener.
    if (!event) event = std::make_unique<Event<PointerEvent&>>();
    return *event;
}

bool EventTrigger::Handles(PointerAction action) const { return events_[size_t(action)] != nullptr; }

// Needs an event made by On, so call it only for actions that Handles accepts.
void EventTrigger::OnPointer(PointerAction action, PointerEvent& event) { events_[size_t(action)]->Raise(event); }

}  // namespace engine
