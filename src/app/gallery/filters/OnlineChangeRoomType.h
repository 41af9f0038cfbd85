#pragma once

#include "app/ui/pickers/RoomTypesList.h"

namespace app {

class OnlineProjectData;
class ProjectGalleryItem;

// Gives a project on the server another kind of room. For its owner, and for administrators.
class OnlineChangeRoomType final : public RoomTypesList {
public:
    explicit OnlineChangeRoomType(const Ref<ProjectGalleryItem>& projectGalleryItem);
    bool Visible() const override;

protected:
    void Init() override;
    ItemList GetGalleryItems() const override;
    void OnSelectionChanged(const document::RoomTypeInfo& type) override;

private:
    Ref<OnlineProjectData> Record() const;

    WeakRef<ProjectGalleryItem> card_;
};

}  // namespace app
