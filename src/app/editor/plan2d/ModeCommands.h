#pragma once

#include "app/ui/commands/Command.h"

// What begins and ends the plan's modes, measuring and editing rooms, and the buttons for it; those of the tape
// measure.
namespace app {

void SwitchMeasuring(bool on);
// Who began it in 3D returns there.
void SwitchRoomEditing(bool on);

// Turns the measuring mode on or off; shown while it is the other way.
class MeasuringModeState : public Command {
public:
    explicit MeasuringModeState(bool state) : state_(state) {}
    bool Visible() const override;
    void Click() override;

private:
    bool state_;
};

// The way out of the measuring mode. A picture that has no scale yet is given up with it.
Ref<Command> LeaveMeasuringCommand();

// Begins to correct the scale of the picture under the plan.
class BlueprintMeasuringModeState final : public MeasuringModeState {
public:
    BlueprintMeasuringModeState() : MeasuringModeState(true) {}
    bool Visible() const override;
    void Click() override;
};

// Begins a segment, or freezes it; shown where that is a change.
class MeasuringModeSwitch final : public Command, public ICaptionCommand {
public:
    explicit MeasuringModeSwitch(bool isActive) : isActive_(isActive) {}
    bool Visible() const override;
    document::Caption Caption() const override { return isActive_ ? "#AddStartingPoint" : "Done"; }
    void Click() override;

private:
    bool isActive_;
};

// Takes the last segment back.
class MeasureUndo final : public Command {
public:
    bool Visible() const override;
    bool Enabled() const override;
    void Click() override;
};

// Asks for the real length of the segment that was dragged over the picture.
class SpecifySizeDone final : public Command, public ICaptionCommand {
public:
    bool Visible() const override;
    document::Caption Caption() const override { return "Done"; }
    void Click() override;
};

// Visible in the plan while rooms are edited, or while they aren't.
class EditRoomModeVisibility : public Command {
public:
    explicit EditRoomModeVisibility(bool visible) : visible_(visible) {}
    bool Visible() const override;

private:
    bool visible_;
};

// Begins or ends the editing of rooms, where that is a mode of its own. The one that ends it also does so by itself
// when the floor of the whole level is tapped.
class EditRoomModeSwitch final : public EditRoomModeVisibility {
public:
    static inline auto& Switched = *new Event<>();

    explicit EditRoomModeSwitch(bool enable) : EditRoomModeVisibility(!enable), enable_(enable) {}
    bool Visible() const override;
    void Click() override;

private:
    void Init() override;

    bool enable_;
};

}  // namespace app
