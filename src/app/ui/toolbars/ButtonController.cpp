/*
 * Both Create overloads attach a controller to a button's object and end in Bind, which subscribes
 * to clicks and to the frame step and then runs Update, so that the button is right before the
 * first frame. Update reads the command: with a toolbarButton_ it sets only visibility and leaves
 * the rest to ToolbarButton::UpdateState, without one it also sets interactability and the
 * caption.
 */
#include "app/ui/toolbars/ButtonController.h"

#include "app/ui/GuiUtils.h"
#include "document/core/AppAnalytics.h"
#include "document/core/ErrorHelper.h"
#include "engine/base/Frame.h"

namespace app {

ButtonController* ButtonController::Create(SceneObject& container, Ref<ToolbarButton> button, bool keepCommand) {
    Button* control = button->Instantiate(container);
    if (!control) return nullptr;
    const auto& command = button->GetCommand();
    SceneObject& object = button->ItemTemplate()->Owner();
    object.SetName(object.Name() + "-" + (command ? command->GetLogEventId() : ""));
    auto* controller = object.Add<ButtonController>();
    // Set before Bind, because the Update at the end of Bind picks its branch by this field.
    controller->toolbarButton_ = button;
    controller->Bind(control, command, keepCommand);
    return controller;
}

ButtonController* ButtonController::Create(SceneObject& buttonObject, Ref<Command> command, bool keepCommand) {
    if (!command) ErrorHelper::LogError("command is null in ButtonController, goName:" + buttonObject.Name());
    auto* controller = buttonObject.Add<ButtonController>();
    controller->Bind(buttonObject.GetBelow<Button>(), std::move(command), keepCommand);
    return controller;
}

void ButtonController::Bind(Button* button, Ref<Command> command, bool keepCommand) {
    button_ = button, command_ = std::move(command), keepsCommand_ = keepCommand;
    if (button) button->Clicked.Subscribe(*this, [this] { Click(); });
    // Not as a component's step: a hidden button must hear when it is to be shown again.
    Frame::On(Frame::Phase::Step).Subscribe(*this, [this] {
        // The parent is asked, not this object: Update may have switched this very object off, and
        // could then not bring it back.
        const SceneObject* parent = Owner().Parent();
        if (!parent || parent->IsActiveInHierarchy()) Update();
    });
    Update();
}

void ButtonController::Update() {
    if (!command_ || isDisposed_) return;
    const bool isVisible = command_->Visible();
    if (button_) {
        button_->Owner().SetActive(isVisible);
        if (!toolbarButton_) button_->SetInteractable(isVisible && command_->Enabled());
    }
    if (toolbarButton_) return toolbarButton_->UpdateState();
    const auto* captions = dynamic_cast<const ICaptionCommand*>(command_.Get());
    if (!captions || captions->Caption() == caption_) return;
    caption_ = captions->Caption();
    if (auto* text = Owner().GetBelow<Label>()) text->SetText(caption_.Text());
}

void ButtonController::Click() {
    if (!command_) return;
    // This reference keeps the command alive until its Click() returns, even if the click destroys
    // this controller.
    const Ref<Command> command = command_;
    AppAnalytics::LogEvent(GuiUtils::GetEventCategory(Owner()), command->GetLogEventId(), command->GetLogEventLabel());
    command->Click();
}

void ButtonController::Dispose() {
    // The flag is raised first because destroying the component leads to Destroyed(), which calls
    // Dispose() again; that second call ends here.
    if (std::exchange(isDisposed_, true)) return;
    if (command_ && !keepsCommand_) command_->Dispose();
    if (toolbarButton_) Owner().Destroy();
    else Destroy();
}

}  // namespace app
