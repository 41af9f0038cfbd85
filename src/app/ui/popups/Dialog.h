#pragma once

#include "engine/base/Maths.h"

namespace app {

using namespace engine;

// Whether something floats above the screen, and the ways to close it.
class Dialog {
public:
    // A box, a dimmed screen or a popup that blocks the rest.
    static bool IsShownModal();
    // Anything that the back key closes.
    static bool IsShown();
    // A prompt, or anything on the popup layer but a notice.
    static bool IsNotificationShown();

    // ---- Each also closes the side menu and the menu beside the selection ----
    // All popups but modal ones.
    static void HideAllPopups();
    // The same, but notices stay until they were read.
    static void HideAllButNotices();
    // The last one, at once.
    static void HideLastPopup();
    // For the back key: the last one, as a person sees it; else all, at once.
    static void HideAll(bool hideLastPopup);
};

}  // namespace app
