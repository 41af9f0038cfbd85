#pragma once

#include "app/ui/pickers/RoomTypesList.h"

namespace app {

// The kind of room that the gallery is filtered for, as tiles. The chosen one follows the filter.
class RoomTypesFilter final : public RoomTypesList {
public:
    // Whole floor plans are always among them.
    explicit RoomTypesFilter(Options options);
    void HighlightOnShow() override;

protected:
    void Init() override;
    ItemList GetGalleryItems() const override;
    void OnSelectionChanged(const document::RoomTypeInfo& type) override;
};

}  // namespace app
