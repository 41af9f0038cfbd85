#pragma once

#include "app/ui/context_menu/ContextMenu.h"

namespace app {

class AbstractController;

// The menu beside the selection: a tap that selects something shows it, the next touch hides it. While it stands beside
// furniture, the editor's own toolbars are hidden.
class ContextToolbar {
public:
    // Hidden and empty, in place of the one before; the editor's screen fills it. From now on it follows the touches.
    static ContextMenu& Create();
    // With its commands.
    static void Dispose();
    // None outside the editor.
    static ContextMenu* Menu();

    // For the selection, beside that controller or else the active one. Nothing shows in a visited room, or when no
    // command applies. Ends the resize mode.
    static void Show(AbstractController* controller = nullptr);
    // The editor's toolbars come back once no finger is down and no popup is open.
    static void Hide();
    static bool IsShown();

    // The texts beside the selection that one may tap; the plan fills it.
    static inline auto& LengthsToType = *new Hook<std::vector<const SceneObject*>()>("ContextToolbar::LengthsToType");
    // It was shown for that, with its bar or ring in place.
    static inline auto& Shown = *new Event<AbstractController&>();
};

}  // namespace app
