/*
 * Puts a bar with one button on a panel and, where no registered popup has that panel as its
 * instance, lets the back key run the same closing action.
 */
#include "app/ui/popups/CloseButtonToolbar.h"

#include "app/ui/popups/CloseOnEscOrBackPopup.h"
#include "app/ui/toolbars/ToolbarButtons.h"
#include "engine/input/Input.h"

namespace app {

Toolbar& CreateCloseButtonToolbar(SceneObject& panel, std::function<void()> onClose, CloseButtonOptions options) {
    Toolbar& toolbar = Toolbar::Create(panel, "CloseButtonToolbar");
    toolbar.SetGround(options.ground, options.ground == Toolbar::Ground::Gradient ? Color{0, 0, 0, 0.6f} : Color());
    toolbar.SetOffsets(options.isFullscreen, options.isFullscreen);

    std::function<void()> unregister;
    if (!PopupsManager::Any([&](IPopup& popup) { return popup.Instance() == &panel; })) {
        // onClose is copied here, since the button's command below needs it as well and moves it.
        const auto backKey =
            CloseOnEscOrBackPopup::Register(panel, onClose, options.isFullscreen, std::move(options.onEnter));
        // Handed to the command, so that the back key's entry can be withdrawn together with the
        // button.
        unregister = [backKey] { backKey->Unregister(); };
    }
    Ref<ToolbarButton> button = options.closeButton;
    if (!button) {
        const auto close = [onClose = std::move(onClose)] {
            Input::SkipSecondPress();  // it isn't meant for what lies behind
            onClose();
        };
        const auto command = Make<CustomActionCommand>(close, panel.Name(), std::move(unregister));
        // A caption takes the place of the icon, so the path is left empty when there is one.
        const char* icon = options.caption.IsEmpty() ? "icon_3d_editor/edit_furniture/close@2x.png" : "";
        if (options.ground == Toolbar::Ground::Gradient)
            button = Make<WhiteToolbarButton>(command, options.caption, icon), button->iconColor = Colors::kWhite;
        else button = Make<ToolbarButton>(command, options.caption, icon), button->color = Colors::kAccent;
    }
    (options.isLeft ? toolbar.Left() : toolbar.Right()).AddButton(button);
    return toolbar;
}

}  // namespace app
