#include "app/editor/catalog_ui/TileVariation.h"

#include "document/catalog/FurnitureCatalog.h"

namespace app {

FurnitureVariationInfo* TileVariation::Get() const {
    if (!held_) held_ = FurnitureCatalog::FindAgain(itemId_, id_);
    // Its file is gone since: an item without a model.
    if (!held_) held_ = Make<FurnitureInfo>(Vec3(1))->DefaultVariation();
    return held_.Get();
}

void TileVariation::Release() {
    if (!held_ || !FurnitureCatalog::Release(*held_)) return;
    itemId_ = held_->item->id, id_ = held_->id;
    held_ = nullptr;
}

bool TileVariation::Is(const FurnitureVariationInfo& other) const {
    return held_ ? held_->Equals(other) : other.item && other.item->id == itemId_ && other.id == id_;
}

}  // namespace app
