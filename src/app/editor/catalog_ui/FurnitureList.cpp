/*
 * Builds the gallery of furniture tiles and maps between the tiles and the variations they show. A
 * change of selection first refreshes `furniture` and `clickedFurniture`; then, if the gallery had
 * a selected tile, that selection moves to the tile of Value(). GetItems() makes the tiles through
 * CreateGalleryItem(), which hands each one the list's current draw settings.
 */
#include "app/editor/catalog_ui/FurnitureList.h"

#include <algorithm>

#include "app/editor/catalog_ui/FurnitureCatalogPopup.h"

namespace app {

std::vector<std::vector<int>> FurnitureList::RowsPattern() const {
    const auto pattern = DomainListCommand::RowsPattern();
    if (!pattern.empty() || !FurnitureCatalogPopup::IsWide()) return pattern;
    return {{1}, {2}};
}

void FurnitureList::OnSelectionChanged() {
    furniture = SelectedObject().As<Furniture>();
    clickedFurniture = ClickedObject().As<Furniture>();
    // Something else than a tile may have replaced the item, such as a photo.
    if (BaseGetSelectedItem()) BaseSetSelectedItem(DomainToItem(Value()));
}

// A tile has its own copy of the settings and remembers its size once asked, so both are written
// anew.
void FurnitureList::SetDrawSettings(const DrawSettings& settings) {
    drawSettings_ = settings;
    for (const auto& item : Items())
        if (const auto tile = item.As<FurnitureListItem>())
            tile->drawSettings = settings, tile->SetSize(settings.Size());
}

Ref<FurnitureListItem> FurnitureList::DomainToItem(const Ref<FurnitureVariationInfo>& variation) {
    if (!variation) return nullptr;
    for (const auto& item : Items())
        if (const auto tile = item.As<FurnitureListItem>(); tile && tile->variation.Is(*variation)) return tile;
    return nullptr;
}

Ref<FurnitureVariationInfo> FurnitureList::ItemToDomain(const Ref<FurnitureListItem>& tile) {
    return tile ? tile->variation.Get() : nullptr;
}

ListCommand::ItemList FurnitureList::GetItems(Variations variations) {
    // `variations` is this method's own copy, so the caller's order stays as it was. With A, B, C
    // and C in hand the tiles become C, A, B.
    if (const FurnitureVariationInfo* inHand = furniture && replaceSimilar ? furniture->Info() : nullptr)
        std::ranges::stable_partition(variations, [&](const auto& each) { return each->Equals(*inHand); });
    ItemList tiles;
    for (const auto& variation : variations) tiles.push_back(CreateGalleryItem(variation));
    return tiles;
}

Ref<FurnitureListItem> FurnitureList::CreateGalleryItem(const Ref<FurnitureVariationInfo>& variation) {
    return Make<FurnitureListItem>(variation, drawSettings_);
}

}  // namespace app
