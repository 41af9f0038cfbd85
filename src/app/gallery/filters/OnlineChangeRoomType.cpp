/*
 * Lets a picker of room types change a project's type through the server. The project is reached
 * through its gallery card, held weakly, so each step asks Record again and does nothing once that
 * is gone. The local record and the cached pages change only after the server has agreed.
 */
#include "app/gallery/filters/OnlineChangeRoomType.h"

#include "app/gallery/cards/ProjectGalleryItem.h"
#include "app/gallery/data/OnlineProjectsStorage.h"
#include "app/server/account/UserProfile.h"
#include "app/server/api/ProjectsApi.h"
#include "app/ui/popups/NotificationBox.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "document/core/I18n.h"

namespace app {

OnlineChangeRoomType::OnlineChangeRoomType(const Ref<ProjectGalleryItem>& projectGalleryItem)
    : RoomTypesList({.allowAnyRoom = true, .isFullscreen = true}), card_(projectGalleryItem) {}

Ref<OnlineProjectData> OnlineChangeRoomType::Record() const { return card_ ? card_->OnlineData() : nullptr; }

ListCommand::ItemList OnlineChangeRoomType::GetGalleryItems() const {
    const ItemList items = RoomTypesList::GetGalleryItems();
    // The entry without an id gets another caption here.
    for (const auto& item : items)
        if (item->id.empty()) item->caption = I18n::Translate("Other Rooms");
    return items;
}

void OnlineChangeRoomType::Init() {
    RoomTypesList::Init();
    // A project may have several types: they are tried in order until one has given a selection,
    // and the rest are skipped.
    if (const auto record = Record())
        for (const std::string& type : record->roomTypes)
            if (!SelectedItem()) HighlightSelection(type);
}

// Record is tested first, which ensures that the card exists when it is asked for its owner.
bool OnlineChangeRoomType::Visible() const { return Record() && (card_->IsMine() || UserProfile::Current().IsAdmin()); }

void OnlineChangeRoomType::OnSelectionChanged(const RoomTypeInfo& type) {
    const auto record = Record();
    if (!record) return;
    // Holds the record and a copy of the key, since card and `type` may be gone when the answer
    // comes.
    const auto success = [record, key = type.type] {
        record->roomTypes = {key};
        // Kept pages were fetched under the old type.
        OnlineProjectsStorage::ClearCache();
        NotificationBox::Show(I18n::Translate("Success"), false, nullptr, 2);
    };
    const auto failed = [](const std::string& error) { NotificationBox::Show(Caption::Key(error), true); };
    PleaseWaitPopup::Show("ChangeRoomType", ProjectsApi::ChangeRoomType(record->id, type.type, success, failed),
                          nullptr, true);
}

}  // namespace app
