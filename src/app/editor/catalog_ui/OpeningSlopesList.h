#pragma once

#include "app/editor/finishes/MaterialList.h"

namespace app {

// A few finishes for the reveals of the selected opening: white, those of the wall and its plinth, metal.
class OpeningSlopesList final : public MaterialList {
public:
    // Without `slopes` they are for the opening itself, as a niche needs it.
    explicit OpeningSlopesList(bool slopes) : slopes_(slopes) {}

    Ref<MaterialData> Value() override;
    void SetValue(Ref<MaterialData> value) override;
    Ref<GalleryItem> SelectedItem() override;
    void SetSelectedItem(Ref<GalleryItem> item) override;

private:
    ItemList CreateTextureItems() override;
    MaterialFilters::Kinds GetFilterItems() const override { return {}; }

    bool slopes_;
};

}  // namespace app
