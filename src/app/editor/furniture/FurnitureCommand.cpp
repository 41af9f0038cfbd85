/*
 * Keeps track of the selected item for commands that act on it, and decides whether they are
 * offered. A new selection sets the enabled state, which OfferIf() can then only narrow.
 */
#include "app/editor/furniture/FurnitureCommand.h"

#include "app/editor/walls/WallController.h"
#include "document/furnishing/LevelFurniture.h"

namespace app {

void FurnitureCommand::OnSelectionChanged() {
    furniture = selectedObject.As<Furniture>(), clickedFurniture = clickedObject.As<Furniture>();
    // Looked up for walls only; for other items it stays null, which lets the condition below
    // pass.
    const WallController* wall = furniture.As<Wall>() ? WallController::FindIn(activeController.Get()) : nullptr;
    SetEnabled(furniture && !furniture.As<Blueprint>() && (!wall || wall->IsSeparateWallWithoutSiblings()));
}

const FurnitureInfo* FurnitureCommand::KindOf(const Ref<Furniture>& item) {
    return item ? CatalogItemOf(*item) : nullptr;
}

bool FurnitureCommand::IsMoldingClicked() const {
    return clickedFurniture.As<Plinth>() ||
           (KindOf(clickedFurniture) && KindOf(clickedFurniture)->IsPlinthOrCeilingMolding());
}

void FurnitureCommand::OfferIf(bool condition) {
    SetEnabled(Enabled() && condition);
    SetVisible(Enabled());
}

}  // namespace app
