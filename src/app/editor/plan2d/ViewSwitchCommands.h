#pragma once

#include "app/ui/commands/DomainCommand.h"
#include "document/model/AbstractPlain.h"

// The ways between the plan and the 3D views, and their buttons.
namespace app {

class AbstractController;
class WallSideController;

// `plain`: the floor, ceiling or face of a wall to be shown; none: the viewed floor.
void ShowPlan(const Ref<AbstractPlain>& plain = nullptr);
// The 3D view that was left for the plan, or the one that suits the home. Where the walls enclose no room yet, one more
// closes them; when that makes none, the person is told and stays in the plan.
void Show3D();

// The button from a 3D view to the plan.
class BackTo2D final : public Command {
public:
    static bool VisibleExternal();
    bool Visible() const override { return Command::Visible() && VisibleExternal(); }
    void Click() override;
};

// The button from a surface that is selected in 3D to its own plan.
class Open2DView final : public DomainCommand {
public:
    // Its wall isn't hidden, and it is long enough to be shown from the front.
    static bool IsValidWallFor2D(const WallSideController* side);
    void Click() override;

private:
    void OnSelectionChanged() override;
};

// The button from the plan to a 3D view.
class BackTo3D final : public Command {
public:
    static inline auto& Switched = *new Event<>();

    static bool VisibleExternal();
    bool Visible() const override { return Command::Visible() && VisibleExternal(); }
    void Click() override { Show3D(); }
};

// The button from the plan of a wall or a ceiling to a 3D view.
class BackTo3DFromProjection final : public Command {
public:
    bool Visible() const override;
    void Click() override;
};

// The button from the face of a wall to the one beside it, around the room.
class NextWall2D final : public Command {
public:
    explicit NextWall2D(bool isPrev) : isPrev_(isPrev) {}
    bool Visible() const override;
    void Click() override;

private:
    bool isPrev_;
};

// The button into the selected room in the plan, through the selected door in 3D.
class EnterRoom final : public DomainCommand {
public:
    // Where it would go, or none.
    static AbstractController* SelectedRoomOrDoorController();

    bool Visible() const override;
    void Click() override;

private:
    void OnSelectionChanged() override { SetVisible(SelectedRoomOrDoorController()); }
};

}  // namespace app
