/*
 * Puts "3d" and "2d" tabs over a list of designs and passes each new pick to that list, held
 * weakly.
 */
#include "app/gallery/filters/OnlineProjectViewModeTabs.h"

#include "app/ui/toolbars/TabItem.h"
#include "document/core/AppAnalytics.h"

namespace app {

void OnlineProjectViewModeTabs::Init() {
    ListCommand::Init();
    ItemList tabs;
    for (const auto& [value, caption] : {std::pair("3d", "3D"), std::pair("2d", "2D")}) {
        const auto tab = Make<TabItem>(value, caption);
        tab->passiveColor = Colors::kIcon;
        tabs.push_back(tab);
    }
    SetItems(tabs);
    // False is index 0, "3d", also when the list is gone. Selecting before subscribing keeps this
    // first choice unlogged.
    SetSelectedItem(tabs[projectList_ && projectList_->Is2DViewMode()]);
    SelectionChanged.Subscribe(*this, [this] {
        const Ref<GalleryItem> tab = SelectedItem();
        if (!tab || !projectList_) return;
        document::AppAnalytics::LogEvent(ClassName(*this), "filterViewMode", tab->id);
        projectList_->SetIs2DViewMode(tab->id == "2d");
    });
}

}  // namespace app
