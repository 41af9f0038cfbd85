#pragma once

#include "app/ui/pickers/RoomTypesList.h"

namespace app {

// Gives the selected room, or else the viewed one, another type; a name made of the old type follows, in the same undo
// step. A project that is just this room moves to the new type's folder.
class ChangeRoomType final : public RoomTypesList {
public:
    ChangeRoomType() : RoomTypesList({.allowAnyRoom = true, .isFullscreen = true}) {}

    bool Visible() const override;
    void HighlightOnShow() override;

private:
    ItemList GetGalleryItems() const override;
    void OnSelectionChanged(const document::RoomTypeInfo& type) override;
};

}  // namespace app
