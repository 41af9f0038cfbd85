#include "app/gallery/filters/RoomTypesFilter.h"

#include "app/gallery/filters/RoomBuilderState.h"

namespace app {

RoomTypesFilter::RoomTypesFilter(Options options)
    : RoomTypesList({.allowAnyRoom = options.allowAnyRoom,
                     .allowFloorPlanRoom = true,
                     .forcePhoneLayout = options.forcePhoneLayout,
                     .isFullscreen = options.isFullscreen}) {}

void RoomTypesFilter::Init() {
    RoomTypesList::Init();
    HighlightOnShow();
    RoomBuilderState::RoomTypeChanged.Subscribe(*this, [this] {
        if (!IsDisposed()) HighlightOnShow();
    });
}

ListCommand::ItemList RoomTypesFilter::GetGalleryItems() const {
    const ItemList items = RoomTypesList::GetGalleryItems();
    for (const auto& item : items)
        if (item->id.empty()) item->caption = RoomBuilderStorage::GetRoomTypeInfo(RoomTypes::AnyRoom).TitleMany();
    return items;
}

void RoomTypesFilter::HighlightOnShow() {
    const std::string& type = RoomBuilderState::Current().RoomTypeFilter();
    if (SelectedItem() && SelectedItem()->id != type) SetSelectedItem(nullptr);  // the new one may have no tile
    HighlightSelection(type);
}

void RoomTypesFilter::OnSelectionChanged(const RoomTypeInfo& type) { RoomBuilderState::Current().SetRoomType(type); }

}  // namespace app
