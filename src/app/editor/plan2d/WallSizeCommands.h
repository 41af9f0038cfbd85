#pragma once

#include "app/ui/commands/DomainCommand.h"

// What the menu beside a wall and the catalog offer for walls.
namespace app {

class AbstractRoomController;

// Length, height and thickness of the selected wall, with a second tab where its other face has another length.
class ResizeWall final : public DomainCommand {
public:
    // `plan2DWallsOnly`: it is the button for a face that is selected in the plan, else that for all other cases.
    explicit ResizeWall(bool plan2DWallsOnly) : plan2DWallsOnly_(plan2DWallsOnly) {}
    bool Visible() const override;
    void Click() override;

private:
    void OnSelectionChanged() override;

    bool plan2DWallsOnly_;
};

// Gives the selected wall of the plan a corner where it was touched.
class SplitWall final : public DomainCommand {
public:
    void Click() override;

private:
    void OnSelectionChanged() override;
};

// Shows or hides the plinths, or the ceiling mouldings, all around a room, in one undo step.
class TogglePlinthsInRoom final : public DomainCommand {
public:
    // For the room that is edited.
    static void StaticClick(bool flag, bool plinth);
    static bool HasPlinths(bool plinth);

    TogglePlinthsInRoom(AbstractRoomController* room, bool flag, bool plinth);
    ~TogglePlinthsInRoom() override;
    void Click() override;

private:
    WeakRef<AbstractRoomController> room_;
    bool flag_, plinth_;
};

}  // namespace app
