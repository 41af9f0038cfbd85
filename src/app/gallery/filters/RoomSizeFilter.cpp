#include "app/gallery/filters/RoomSizeFilter.h"

#include "app/gallery/filters/RoomBuilderState.h"
#include "app/ui/toolbars/TabItem.h"
#include "document/core/AppAnalytics.h"
#include "engine/base/Text.h"

namespace app {

void RoomSizeFilter::Init() {
    ListCommand::Init();
    ItemList tabs;
    for (const std::string size : {"small", "medium", "large"}) {
        const auto tab =
            Make<TabItem>(size, Caption::Key(UpperFirst(size) + " Room"), "room_size/" + size + "_room@2x.png",
                          "room_size/" + size + "_room_activ@2x.png", "Tabs/ios-toolbar-filter-tab");
        tab->passiveColor = Color::Bytes(68, 77, 85);
        tabs.push_back(tab);
    }
    SetItems(std::move(tabs));
    UpdateSelectedItemToCurrentState();
}

bool RoomSizeFilter::Enabled() const {
    const_cast<RoomSizeFilter*>(this)->UpdateSelectedItemToCurrentState();
    return ListCommand::Enabled();
}

void RoomSizeFilter::UpdateSelectedItemToCurrentState() {
    Ref<GalleryItem> current;
    for (const auto& tab : Items())
        if (tab->id == RoomBuilderState::Current().RoomSizeFilter()) current = tab;
    BaseSetSelectedItem(current);
}

void RoomSizeFilter::SetSelectedItem(Ref<GalleryItem> item) {
    const std::string size = item ? item->id : "";
    AppAnalytics::LogEvent(ClassName(*this), "filterRoomSize", size);
    RoomBuilderState::Current().SetRoomSizeFilter(size);
    UpdateSelectedItemToCurrentState();
    Chosen.Raise();
}

}  // namespace app
