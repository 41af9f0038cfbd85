#pragma once

#include <functional>

#include "app/ui/toolbars/Toolbar.h"

namespace app {

struct CloseButtonOptions {
    bool isFullscreen =
        false;  // the panel covers the screen: it is modal, and its bar keeps clear of the screen's edges
    bool isLeft = false;
    document::Caption caption;                       // instead of the icon
    Toolbar::Ground ground = Toolbar::Ground::None;  // white buttons stand on a gradient
    Ref<ToolbarButton> closeButton;                  // instead of the usual one
    std::function<void()> onEnter;                   // when Return is pressed
};

// A bar along the upper edge of `panel`, with a button that runs `onClose`. The back key does the same; for a
// registered popup it does so anyway. Ends with Toolbar::Dispose().
Toolbar& CreateCloseButtonToolbar(SceneObject& panel, std::function<void()> onClose, CloseButtonOptions options = {});

}  // namespace app
