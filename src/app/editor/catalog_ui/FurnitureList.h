#pragma once

#include "app/editor/catalog_ui/FurnitureListItem.h"
#include "app/ui/commands/DomainCommand.h"
#include "document/model/Furniture.h"

namespace app {

// The base of all lists of the catalog's furniture: one tile for each variation. The tile of Value() is the selected
// one.
class FurnitureList : public DomainListCommand<FurnitureListItem, Ref<FurnitureVariationInfo>> {
public:
    using Variations = std::vector<Ref<FurnitureVariationInfo>>;

    // In the sheet of similar items: every choice replaces the item in hand, whose tile comes first.
    bool replaceSimilar = false;
    // What the editor has selected, and what was clicked for that; none unless it is furniture.
    Ref<Furniture> furniture, clickedFurniture;
    // Until the next selection the list acts as if there were none.
    void IgnoreSelection() { furniture = clickedFurniture = nullptr; }

    const DrawSettings& GetDrawSettings() const { return drawSettings_; }
    // Also for the tiles that it has already.
    void SetDrawSettings(const DrawSettings& settings);

    Ref<FurnitureVariationInfo> Value() override = 0;
    void SetValue(Ref<FurnitureVariationInfo> value) override = 0;

    // Unless it is set: as many side by side as the catalog has room for, also after the device was turned.
    std::vector<std::vector<int>> RowsPattern() const override;

protected:
    void OnSelectionChanged() override;
    Ref<FurnitureListItem> DomainToItem(const Ref<FurnitureVariationInfo>& variation) override;
    Ref<FurnitureVariationInfo> ItemToDomain(const Ref<FurnitureListItem>& tile) override;

    virtual ItemList GetItems(Variations variations);
    virtual Ref<FurnitureListItem> CreateGalleryItem(const Ref<FurnitureVariationInfo>& variation);

private:
    DrawSettings drawSettings_;
};

}  // namespace app
