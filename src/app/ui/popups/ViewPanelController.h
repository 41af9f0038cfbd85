#pragma once

#include <functional>
#include <string>
#include <vector>

#include "app/ui/commands/ListCommand.h"
#include "app/ui/toolbars/ToolbarButton.h"

namespace app {

// What the bar of a view panel shows. The texts are already translated.
struct ToolBarData {
    std::string title;
    std::string text;  // a grey second line
    std::vector<Ref<ToolbarButton>> leftButtons, middleButtons, rightButtons;
    std::string closeEventId;  // with one, there is a close button, which names it in usage events
};

// The one panel that can slide up over the whole width of the screen's lower part: a bar, and below it perhaps the
// tiles of a list. It closes as every popup does.
class ViewPanelController {
public:
    static constexpr float AnimationDuration = 0.35f;  // seconds

    struct Options {
        bool showBg = false;  // what is behind it is dimmed, and a tap there closes it
        // Interface units that it is higher than a tab bar. Asked again when the screen is turned.
        std::function<float()> getExtraPanelHeight;
        std::function<void()> onCloseAction;  // once, however it goes
        bool disposeCommands = true;          // of the buttons and the list, when it goes
    };
    // In place of the one that is shown. `list` may be none.
    static void ShowViewPanel(const ToolBarData& toolbar, Ref<ListCommand> list, Options options);
    static void HideViewPanel();
    static bool IsShown();
};

}  // namespace app
