#pragma once

#include "app/ui/commands/Command.h"

// The buttons that begin walls and take them away.
namespace app {

// Switches the drawing of walls on and off.
class DrawWall final : public Command, public ISelectableCommand {
public:
    bool Selected() const override;
    void Click() override;
};

// These three are shown, and enabled, while what they remove is selected.
class RemoveCorner final : public Command {
public:
    bool Visible() const override;
    bool Enabled() const override { return Command::Enabled() && Visible(); }
    void Click() override;
};

// Removes the selected wall. Of one that bounds a room it asks first, and offers to hide it instead.
class RemoveWallSegment final : public Command {
public:
    bool Visible() const override;
    bool Enabled() const override { return Command::Enabled() && Visible(); }
    void Click() override;
};

// After a question, with its furniture and the walls that it shares with no other room. Not one that others enclose.
class RemoveRoom final : public Command {
public:
    bool Visible() const override;
    bool Enabled() const override { return Command::Enabled() && Visible(); }
    void Click() override;
};

}  // namespace app
