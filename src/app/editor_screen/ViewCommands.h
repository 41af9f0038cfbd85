#pragma once

#include "app/editor/plan2d/ViewSwitchCommands.h"

// The buttons with which a person goes out of a room, and out of the editor.
namespace app {

// Closes the project. Of a home with several rooms the person comes from one room back to all of them first.
class CloseEditor final : public Command {
public:
    bool Visible() const override;
    void Click() override;
};

class BackToAllRooms final : public Command {
public:
    bool Visible() const override;
    void Click() override;
};

}  // namespace app
