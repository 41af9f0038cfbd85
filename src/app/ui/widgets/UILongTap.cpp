/*
 * Starts a timed routine when the finger comes down and stops it at the next Down or Up, so that
 * the command runs only when the press lasts its full time without a drag.
 */
#include "app/ui/widgets/UILongTap.h"

#include "document/core/AppAnalytics.h"
#include "engine/base/Frame.h"
#include "engine/canvas/Button.h"

namespace app {

bool UILongTap::Handles(PointerAction action) const {
    return action == PointerAction::Down || action == PointerAction::Up;
}

void UILongTap::OnPointer(PointerAction action, PointerEvent& /*event*/) {
    holding_.Stop();
    if (action == PointerAction::Down && (!visibility || visibility->Visible()))
        holding_ = StartRoutine(*this, Holding(this));
}

Routine UILongTap::Holding(WeakRef<UILongTap> tap) {
    for (const double end = Frame::Now() + double(kPressedTime); Frame::Now() < end;) {
        co_await NextFrame();
        if (EventSystem::IsDragging()) co_return;
    }
    // Both are held from here on, because the command may destroy the tap's object.
    const Ref<Button> button = tap->Owner().Get<Button>();
    const Ref<Command> command = tap->command;
    if (!button || !command) co_return;
    EventSystem::CancelPress();
    document::AppAnalytics::LogEvent("UILongTap", command->GetLogEventId(), "", -1);
    command->Click();
    if (button) button->Clicked.Raise();
}

void UILongTap::Destroyed() {
    // Emptied first, so a second call disposes nothing.
    if (const auto own = std::exchange(command, nullptr)) own->Dispose();
}

}  // namespace app
