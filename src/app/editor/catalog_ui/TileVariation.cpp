/*
 * Hands out a tile's variation and looks it up in the catalog again after a release; an id that
 * the catalog no longer finds yields the default variation of a bare item.
 */
#include "app/editor/catalog_ui/TileVariation.h"

#include "document/catalog/FurnitureCatalog.h"

namespace app {

FurnitureVariationInfo* TileVariation::Get() const {
    if (!held_) held_ = FurnitureCatalog::FindAgain(std::string(ItemId()), std::string(VariationId()));
    // Its file is gone since: an item without a model.
    if (!held_) held_ = Make<FurnitureInfo>(Vec3(1))->DefaultVariation();
    return held_.Get();
}

void TileVariation::Release() {
    if (!held_ || IdOf(*held_) != tileId_ || !FurnitureCatalog::Release(*held_)) return;
    // Marks where the tile's id splits: for "ab:c" it is 2, so ItemId() gives "ab" and
    // VariationId() "c".
    itemIdLength_ = held_->item->id.size();
    held_ = nullptr;
}

bool TileVariation::Is(const FurnitureVariationInfo& other) const {
    return held_ ? held_->Equals(other) : other.item && other.item->id == ItemId() && other.id == VariationId();
}

}  // namespace app
