#pragma once

#include "app/ui/commands/Command.h"
#include "engine/canvas/EventSystem.h"

namespace app {

// Beside a button: holding that without moving runs a command, which this owns, and then the button's own listeners.
// Lifting the finger afterwards clicks nothing.
class UILongTap final : public Component, public PointerHandler {
public:
    static constexpr float kPressedTime = 0.8f;  // seconds

    Ref<Command> command;
    Ref<Command> visibility;  // while it isn't visible, holding means nothing

    bool Handles(PointerAction action) const override;
    void OnPointer(PointerAction action, PointerEvent& event) override;
    void Destroyed() override;

private:
    static Routine Holding(WeakRef<UILongTap> tap);

    RunningRoutine holding_;
};

}  // namespace app
