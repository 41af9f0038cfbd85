#pragma once

#include "app/ui/commands/Command.h"

// The buttons with which a person goes from view to view, and out of the editor.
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

// From a 3D view to the plan.
class BackTo2D final : public Command {
public:
    bool Visible() const override;
    void Click() override;
};

// To the 3D view that was left for the plan, or to the one that suits the home.
class BackTo3D final : public Command {
public:
    bool Visible() const override;
    void Click() override;
};

}  // namespace app
