/*
 * Gives the steps of a hint script their states: none before the start, true while running, false
 * when over. An inner item is carried along and can prolong its owner. The waits share one
 * condition that counts as over from the first time it fails; timer and touches feed it once they
 * are started.
 */
#include "app/onboarding/flow/FlowItems.h"

#include "app/shell/gestures/GestureSystem.h"
#include "app/state/EditorHelper.h"
#include "app/ui/popups/Dialog.h"
#include "engine/base/Frame.h"

namespace app {

bool BaseOnboardingFlowItem::IsActive() {
    // Asking changes the state: a started item whose inner item is missing or finished ends here.
    if (Visible() && !(innerItem_ && innerItem_->IsActive())) isActiveState_ = false;
    return isActiveState_.value_or(true);
}

void BaseOnboardingFlowItem::StartHint() {
    isActiveState_ = true;
    if (innerItem_) innerItem_->StartHint();
}

void BaseOnboardingFlowItem::EndHint() {
    isActiveState_ = false;
    if (innerItem_) innerItem_->EndHint();
}

void BaseOnboardingFlowItem::GuiRepaint() {
    if (innerItem_) innerItem_->GuiRepaint();
}

// ---- Waits -------------------------------------------------------------------------------------------------------

bool WaitCustomCondition::IsActive() {
    // Once over, the condition isn't asked again, so a popup that opens later doesn't renew the
    // wait. A wait that is over before its start still counts as active, so the runner starts it
    // and passes on at the next question instead of setting it aside.
    isOver_ = isOver_ || !waitCondition_();
    return !isOver_ || BaseOnboardingFlowItem::IsActive();
}

WaitPopupClosed::WaitPopupClosed() : WaitCustomCondition(Dialog::IsShown) {}

WaitExitCameraViewFlowItem::WaitExitCameraViewFlowItem(bool inverse)
    : WaitCustomCondition([inverse] { return EditorHelper::Is2D() != inverse; }) {}

TimerFlowItem::TimerFlowItem(int milliseconds)
    : WaitCustomCondition(
          [this, milliseconds] { return !startedAt_ || Frame::Now() - *startedAt_ < milliseconds / 1000.; }) {}

void TimerFlowItem::StartHint() {
    WaitCustomCondition::StartHint();
    startedAt_ = Frame::Now();
}

void WaitTouchBeganFlowItem::StartHint() {
    WaitCustomCondition::StartHint();
    GestureSystem::TouchBegan.Subscribe(*this, [this](const TouchEvent&) { hasCome_ = true; });
}

void WaitTouchEndedFlowItem::StartHint() {
    WaitCustomCondition::StartHint();
    // When no touch is required and no finger is down, the wait is over at the next question.
    hasCome_ = !touchRequired_ && GestureSystem::TouchCount() == 0;
    GestureSystem::TouchEnded.Subscribe(*this, [this](const TouchEvent&) { hasCome_ = true; });
}

void CommandFlowItem::StartHint() {
    // The state is set before the click, so if the click ends this item, that isn't overwritten.
    BaseOnboardingFlowItem::StartHint();
    command_->Click();
}

}  // namespace app
