/*
 * Shows the shared room filter as tabs and writes taps back into it. No selection is stored:
 * SelectedItem works it out from the filter each time, so changes made elsewhere show as well.
 * Each choice made here goes through Choose, which sets the filter and then reloads the gallery.
 */
#include "app/gallery/filters/OnlineProjectFilterTabs.h"

#include "app/gallery/filters/RoomBuilderState.h"
#include "app/gallery/filters/RoomTypesFilter.h"
#include "app/ui/toolbars/TabItem.h"
#include "document/core/AppAnalytics.h"

namespace app {

namespace {

constexpr char kOtherKey[] = "other", kTemplate[] = "Tabs/room-filter-tab";

}  // namespace

void OnlineProjectFilterTabs::Init() {
    ListCommand::Init();
    // A tap on the active tab must come through too, as SetSelectedItem takes it for switching
    // off.
    forceSelectionChanged = true;
    ItemList tabs;
    for (const char* type : {RoomTypes::Bedroom, RoomTypes::Livingroom, RoomTypes::Kitchen})
        tabs.push_back(Make<TabItem>(type, RoomBuilderStorage::GetRoomTypeInfo(type).TitleMany(), "", "", kTemplate));
    tabs.push_back(Make<TabItem>(kOtherKey, "Other Rooms", "filter/dialog/icon/down@2x.png",
                                 "filter/dialog/icon/down_white@2x.png", kTemplate));
    SetItems(std::move(tabs));
    RoomBuilderState::RoomTypeChanged.Subscribe(*this, [this] { FireSelectionChanged(); });
}

Ref<GalleryItem> OnlineProjectFilterTabs::SelectedItem() {
    const std::string& type = RoomBuilderState::Current().RoomTypeFilter();
    if (type.empty()) return nullptr;
    for (const auto& tab : Items())
        if (tab->id == type) return tab;
    // A type without its own tab, such as a bathroom, belongs to "other", which must therefore
    // stay the last tab.
    return Items().back();
}

void OnlineProjectFilterTabs::SetSelectedItem(Ref<GalleryItem> item) {
    if (!item) return;
    AppAnalytics::LogEvent(ClassName(*this), "filterRoomType", item->id);
    if (item->id != kOtherKey) return Choose(item == SelectedItem() ? RoomTypes::AnyRoom : item->id);
    // Made at the first tap and then reused until Dispose.
    if (!selectOtherRooms_)
        selectOtherRooms_ = Make<NavigateSelectRoomType>(
            Make<RoomTypesFilter>(RoomTypesList::Options{.allowAnyRoom = true, .isFullscreen = true}),
            [this] { Choose(RoomTypes::AnyRoom); });
    selectOtherRooms_->Click();
}

void OnlineProjectFilterTabs::Choose(const std::string& roomType) {
    RoomBuilderState::Current().SetRoomTypeFilter(roomType);
    // The size goes back to its default, since size ranges differ between kinds of room. The
    // gallery is reset last, when both filters are in place.
    RoomBuilderState::Current().SetRoomSizeFilter(RoomBuilderState::DefaultState);
    if (projectList_) projectList_->ResetGallery();
}

void OnlineProjectFilterTabs::Dispose() {
    if (selectOtherRooms_) std::exchange(selectOtherRooms_, nullptr)->Dispose();
    ListCommand::Dispose();
}

}  // namespace app
