#pragma once

#include "app/ui/widgets/Widget.h"
#include "engine/base/Event.h"

namespace app {

// The panel that views are shown in.
class IViewPanel {
public:
    virtual ~IViewPanel() = default;
    virtual Rectangle& Instance() = 0;
    virtual Rectangle& Gallery() = 0;  // the room for lists
    virtual void ToggleSearch(bool isShown) = 0;
    virtual void UpdatePanel(const std::string& title) = 0;
};

// One of the things that a panel shows in turn, behind a tab of its own. While no panel is open it shows nothing.
class View : public Widget {
public:
    explicit View(const document::Caption& caption, bool showSearch = true, std::string icon = "",
                  std::string iconActive = "");

    std::string caption, icon, iconActive;
    float scrollPos = 0;  // when it was left

    // The open panel, or none. Filled by the catalog.
    static inline auto& OpenPanel = *new Hook<IViewPanel*()>("View::OpenPanel");

protected:
    Rectangle* CreateInstance() override;
    void DestroyInstance() override {}  // it is the panel's own
    Rectangle* GetWidgetsContainer(const Widget& widget) const override;

private:
    bool showSearch_;
    WeakRef<Rectangle> gallery_;
};

}  // namespace app
