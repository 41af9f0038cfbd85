#pragma once

#include "app/editor/finishes/MaterialList.h"
#include "app/ui/commands/IDraggableCommand.h"

namespace app {

class AddOrReplaceFurnitureList;

// The finishes for panels: thin items that cover a part of a floor, a wall or a ceiling. A tile that is dragged out
// becomes a new panel; one that is tapped replaces the clicked panel.
class ReplaceRegionMaterial final : public MaterialList, public IDraggableCommand {
public:
    static inline auto& PanelsShown = *new Event<>();

    // "FloorRegion", "WallRegion" or "CeilingRegion".
    explicit ReplaceRegionMaterial(std::string categoryName);
    ~ReplaceRegionMaterial() override;

    Ref<MaterialData> Value() override;
    void SetValue(Ref<MaterialData> value) override;
    void DragStart(const Ref<GalleryItem>& item, Vec2 pixels) override;
    void Shown() override;
    void Dispose() override;

private:
    void Init() override;
    ItemList CreateTextureItems() override;
    MaterialFilters::Kinds GetFilterItems() const override;
    AddOrReplaceFurnitureList& AddFurnitureCommand();

    std::string categoryName_;
    Ref<AddOrReplaceFurnitureList> addFurnitureCommand_;
};

}  // namespace app
