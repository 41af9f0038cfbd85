#pragma once

#include "app/ui/toolbars/ToolbarCanvasController.h"

namespace app {

// The side menu: slides in over the home screen with settings and help, and over the editor with the project's picture
// and its rarer tools as well. It is built anew each time; its rows show and hide themselves as their commands say.
// Rows don't close it: what they open does, as it closes all popups.
class MainMenuController {
public:
    static constexpr float PanelSizeDefault = 375, AnimationDuration = 0.35f;

    // With `noShot` the project's picture is the one of the last time.
    static void Show(bool showBg = true, bool noShot = false);
    // At once. Harmless while it is closed.
    static void Hide();
    static bool IsVisible();

    // In debug mode, for the developers' tools to add their rows.
    static inline auto& AddingDebugRows = *new Event<ToolbarCanvasController&, bool /*isEditor*/>();
};

}  // namespace app
