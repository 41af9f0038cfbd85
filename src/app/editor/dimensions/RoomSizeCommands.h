#pragma once

#include "app/ui/commands/Command.h"

// The size buttons of the plan's bottom toolbar.
namespace app {

// Width, length and ceiling height of the viewed room, while rooms are edited.
class ResizeRoom final : public Command {
public:
    static void ShowPicker();

    bool Visible() const override;
    void Click() override { ShowPicker(); }
};

// The thickness of new walls, while walls are drawn.
class WallThickness final : public Command {
public:
    bool Visible() const override;
    void Click() override;
};

}  // namespace app
