#pragma once

#include "app/ui/commands/ListCommand.h"
#include "app/ui/widgets/View.h"

namespace app {

// Tabs that switch between the views of a panel. It owns the views.
class ViewSelectorCommand final : public ListCommand {
public:
    ViewSelectorCommand(std::vector<Ref<View>> views, int selectedIndex, bool isWindowsOrCurtains = false)
        : isWindowsOrCurtains(isWindowsOrCurtains), views_(std::move(views)), startIndex_(selectedIndex) {}

    const bool isWindowsOrCurtains;
    // After every change of the tab.
    std::function<void()> action;

    // None while no tab is selected.
    Ref<View> ActiveView();
    void SetSelectedItem(Ref<GalleryItem> item) override;
    // Makes the tabs and shows the view to begin with.
    void Shown() override;
    void Hidden() override;
    void Dispose() override;

private:
    void ShowActive();

    std::vector<Ref<View>> views_;
    int startIndex_;
};

}  // namespace app
