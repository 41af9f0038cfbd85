#pragma once

#include "app/ui/toolbars/TabCanvasController.h"
#include "app/ui/widgets/Widget.h"

namespace app {

// A strip of tabs in a place that the container's template holds ready.
class TabsWidget : public Widget {
public:
    static constexpr char kHorizontal[] = "TabHorizontal";

    explicit TabsWidget(Ref<ListCommand> tabs, std::string place = kHorizontal)
        : tabs_(std::move(tabs)), place_(std::move(place)) {}

    const Ref<ListCommand>& TabsListCommand() const { return tabs_; }
    void Dispose() override;

protected:
    // In the container, else beside it.
    Rectangle* CreateInstance() override;
    void DestroyInstance() override { Instance()->Owner().SetActive(false); }
    void Load(Rectangle& instance) override;
    void Unload() override;

private:
    Ref<ListCommand> tabs_;
    std::string place_;
    Ref<TabCanvasController> strip_;
};

}  // namespace app
