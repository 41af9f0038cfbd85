/*
 * Uses the open panel itself as the instance, after setting its search and title, and notes its
 * gallery as the room for the pieces.
 */
#include "app/ui/widgets/View.h"

#include "app/ui/widgets/TabsWidget.h"

namespace app {

View::View(const document::Caption& caption, bool showSearch, std::string icon, std::string iconActive)
    : caption(caption.Text()), icon(std::move(icon)), iconActive(std::move(iconActive)), showSearch_(showSearch) {}

Rectangle* View::CreateInstance() {
    IViewPanel* panel = OpenPanel();
    if (!panel) return nullptr;
    gallery_ = &panel->Gallery();
    panel->ToggleSearch(showSearch_);
    panel->UpdatePanel(caption);
    return &panel->Instance();
}

Rectangle* View::GetWidgetsContainer(const Widget& widget) const {
    // A strip of tabs looks for its place by name, so it gets the whole panel.
    return dynamic_cast<const TabsWidget*>(&widget) ? Instance() : gallery_.Get();
}

}  // namespace app
