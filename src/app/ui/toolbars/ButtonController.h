#pragma once

#include "app/ui/toolbars/ToolbarButton.h"

namespace app {

// Binds one button of a template to a command: shows and enables it from the command once a frame, and on a tap logs
// the usage event and clicks the command.
class ButtonController final : public Component {
public:
    // A new button below `container`. It goes away with the controller.
    static ButtonController* Create(SceneObject& container, Ref<ToolbarButton> button, bool keepCommand = false);
    // The object's own button, or the first below it.
    static ButtonController* Create(SceneObject& buttonObject, Ref<Command> command, bool keepCommand = false);

    // Disposes the command unless it is to be kept.
    void Dispose();

    void Destroyed() override { Dispose(); }

private:
    void Bind(Button* button, Ref<Command> command, bool keepCommand);
    void Update();
    void Click();

    WeakRef<Button> button_;
    Ref<Command> command_;
    Ref<ToolbarButton> toolbarButton_;  // when the button was made from it
    bool keepsCommand_ = false, isDisposed_ = false;
    document::Caption caption_;
};

}  // namespace app
