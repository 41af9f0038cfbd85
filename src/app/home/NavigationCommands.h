#pragma once

#include "app/ui/commands/Command.h"

namespace app {

// A view's back button. It works once, and a click during a navigation counts when that is over. The editor has its own
// (editor_screen/ViewCommands.h).
class NavigateBack final : public Command {
public:
    explicit NavigateBack(std::function<void()> beforeClickAction = nullptr)
        : beforeClickAction_(std::move(beforeClickAction)) {}
    bool Enabled() const override;
    bool Visible() const override { return Command::Visible() && Enabled(); }
    void Click() override;

private:
    std::function<void()> beforeClickAction_;
    bool alreadyClicked_ = false;
};

// Opens the side menu: on the home screen, and in the editor while no mode or wall has the person's attention.
class NavigateMainMenu final : public Command {
public:
    bool Visible() const override;
    void Click() override;
};

}  // namespace app
