#pragma once

#include "app/ui/commands/DomainCommand.h"
#include "document/model/AbstractPlain.h"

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
    // `plain`: the floor, ceiling or face of a wall to be shown; none: the viewed floor.
    explicit BackTo2D(Ref<AbstractPlain> plain = nullptr) : plain_(std::move(plain)) {}
    bool Visible() const override;
    void Click() override;

private:
    Ref<AbstractPlain> plain_;
};

class WallSideController;

// From a surface that is selected in 3D to its own plan.
class Open2DView final : public DomainCommand {
public:
    // Its wall isn't hidden, and it is long enough to be shown from the front.
    static bool IsValidWallFor2D(const WallSideController* side);
    void Click() override;

private:
    void OnSelectionChanged() override;
};

// To the 3D view that was left for the plan, or to the one that suits the home.
class BackTo3D final : public Command {
public:
    bool Visible() const override;
    void Click() override;
};

}  // namespace app
