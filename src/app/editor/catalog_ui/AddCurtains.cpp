/*
 * Follows the selection to its catalog item, which decides whether the command is enabled and
 * shown, and opens the popup of replacements on a click.
 */
#include "app/editor/catalog_ui/AddCurtains.h"

#include "app/editor/catalog_ui/ReplaceSimilarPopup.h"
#include "app/state/EditorHelper.h"
#include "document/furnishing/LevelFurniture.h"

namespace app {

namespace {

// Null for an object that isn't furniture; both callers take that as nothing to offer.
const FurnitureInfo* ItemOf(const Ref<DomainObject>& object) {
    const auto furniture = object.As<Furniture>();
    return furniture ? CatalogItemOf(*furniture) : nullptr;
}

}  // namespace

void AddCurtains::OnSelectionChanged() {
    const FurnitureInfo* item = ItemOf(selectedObject);
    SetEnabled(item);
    SetVisible(item && item->CanAddCurtains() && (EditorHelper::Is3D() || EditorHelper::IsWall2D()));
}

void AddCurtains::Click() {
    if (const FurnitureInfo* item = ItemOf(selectedObject)) ReplaceSimilarPopup::Create(item->IsDoorOrArch() ? 2 : 1);
}

}  // namespace app
