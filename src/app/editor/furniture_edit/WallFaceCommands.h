#pragma once

#include <string>

#include "app/ui/commands/DomainCommand.h"

// What is done to the selected wall, or to one of its faces. Each is one undo step.
namespace app {

class AbstractRoomController;
class WallSideController;

// Puts a door or window of the catalog into a wall of the plan, where that was tapped.
class AddFurnitureToWall final : public DomainCommand {
public:
    explicit AddFurnitureToWall(std::string furnitureId) : furnitureId_(std::move(furnitureId)) {}
    void Click() override;

private:
    void OnSelectionChanged() override;

    std::string furnitureId_;
};

// Gives a face that lacks one of them a plinth and a ceiling moulding, in 3D.
class AddPlinths final : public DomainCommand {
public:
    // Also on the outside of the house, where that lies behind it.
    static void EnablePlinths(WallSideController& face);

    bool Visible() const override;
    bool Enabled() const override { return Visible(); }
    void Click() override;
};

// Gives all faces around a room the plinths and ceiling mouldings that they lack.
class AddPlinthsToRoom final : public Command {
public:
    explicit AddPlinthsToRoom(AbstractRoomController* room);
    ~AddPlinthsToRoom() override;
    void Click() override;

private:
    WeakRef<AbstractRoomController> room_;
};

// Makes others have or lack a plinth and a moulding as this face does: the outside of the house, or the faces of its
// room and of the free walls that it is joined to.
class ApplyPlinthsToAllWalls final : public DomainCommand {
public:
    explicit ApplyPlinthsToAllWalls(WallSideController* face);
    ~ApplyPlinthsToAllWalls() override;
    void Click() override;

private:
    void OnSelectionChanged() override;

    WeakRef<WallSideController> face_;
};

}  // namespace app
