#pragma once

#include "app/ui/commands/Command.h"

namespace app {

// While an item is resized by its handles, the editor's toolbars give way to one button at the bottom: "Change Size".
class ContextResizeModeToolbar {
public:
    // In place of one that is shown. It owns the button's command.
    static void Show(Ref<Command> changeSize);
    static void Hide();
    static bool IsShown();
};

}  // namespace app
