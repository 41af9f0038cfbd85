/*
 * Turns a list of buttons into objects below the controller's own and keeps them in step with
 * their commands. Step asks the commands anew and sets which objects are active, so AddButton
 * gives just a first state. A tap goes from the control to Click, which logs it and hands it on to
 * the command.
 */
#include "app/ui/toolbars/ToolbarCanvasController.h"

#include <algorithm>

#include "app/ui/GuiUtils.h"
#include "document/core/AppAnalytics.h"
#include "engine/base/Frame.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"

namespace app {

void ToolbarCanvasController::AddButton(Ref<ToolbarButton> button) {
    buttons_.push_back(button);
    Button* control = button->Instantiate(Owner());
    if (!control) return;
    SceneObject& object = button->ItemTemplate()->Owner();
    const auto& command = button->GetCommand();
    // The size already counts this button, so the first one's name starts with "1-".
    object.SetName(Concat(buttons_.size(), "-", object.Name(), "-", command ? command->GetLogEventId() : ""));
    object.SetActive(command && command->Visible());
    control->Clicked.Subscribe(*this, [this, button] { Click(button); });
}

void ToolbarCanvasController::Click(const Ref<ToolbarButton>& button) {
    // This reference keeps the command alive through its own Click, even if that drops the button.
    const Ref<Command> command = button->GetCommand();
    if (Frame::Now() < suspendedUntil_ || !command) return;
    AppAnalytics::LogEvent(GuiUtils::GetEventCategory(Owner()), command->GetLogEventId(), button->id);
    command->Click();
}

Ref<ToolbarButton> ToolbarCanvasController::IsButtonExist(const Caption& caption) const {
    const auto found = std::ranges::find(buttons_, caption, [](const auto& button) { return button->caption; });
    return found == buttons_.end() ? nullptr : *found;
}

void ToolbarCanvasController::RemoveButton(const Ref<ToolbarButton>& button) {
    const bool isHere = std::ranges::find(buttons_, button) != buttons_.end();
    const Ref<ToolbarButton> found = isHere ? button : IsButtonExist(button->caption);
    if (!found) return;
    // found still holds the button after the erase, so it can be disposed of here.
    std::erase(buttons_, found);
    found->DisposeObject();
}

float ToolbarCanvasController::GetRectWidth() const {
    const Rectangle* panel = Rectangle::Of(&Owner());
    return panel && IsEnabled() ? panel->Width() : 0;
}

// A later call replaces an earlier one, even with a shorter time. Called at 10 s with 0.5, it lets
// clicks count again from 10.5 s.
void ToolbarCanvasController::SuspendInteraction(float seconds) { suspendedUntil_ = Frame::Now() + double(seconds); }

void ToolbarCanvasController::Step() {
    std::vector<Ref<ToolbarButton>> visible;
    for (size_t i = 0; i < buttons_.size(); ++i) {
        const Ref<ToolbarButton> button = buttons_[i];
        const bool isVisible = button->GetCommand() && button->GetCommand()->Visible();
        if (isVisible) button->UpdateState(), visible.push_back(button);
        if (button->ItemTemplate()) button->ItemTemplate()->Owner().SetActive(isVisible);
    }
    using Positions = ToolbarButton::Positions;
    // First is tested before Last, so a button that is alone counts as First. Hidden ones are left
    // out of the numbering.
    for (size_t i = 0; i < visible.size(); ++i)
        visible[i]->SetPosition(i == 0                    ? Positions::First
                                : i + 1 == visible.size() ? Positions::Last
                                                          : Positions::Middle);
}

void ToolbarCanvasController::Dispose(bool disposeCommands) {
    // The list is emptied before anything is disposed of, so a call that comes back here meanwhile
    // finds no buttons.
    for (const auto& button : std::exchange(buttons_, {})) {
        if (disposeCommands && button->GetCommand())
            Guarded("ToolbarCanvasController", [&] { button->GetCommand()->Dispose(); });
        if (button->ItemTemplate()) button->ItemTemplate()->Owner().Destroy();
        button->Unload();
    }
    Destroy();
}

}  // namespace app
