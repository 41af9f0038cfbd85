/*
 * Buttons that lead from the selected item to a sheet or to the catalog. On each change of
 * selection the base class goes first, then OfferIf decides whether the button applies; a click
 * passes the item, its tags or a tab number on to a popup or the catalog controller. Except for
 * resizing, the commands turn down walls and clicked moldings.
 */
#include "app/editor/catalog_ui/SheetCommands.h"

#include <cmath>

#include "app/editor/catalog_ui/FurnitureCatalogController.h"
#include "app/editor/catalog_ui/FurnitureInfoPopup.h"
#include "app/editor/catalog_ui/ReplaceSimilarPopup.h"
#include "app/editor/dimensions/DimensionCommands.h"
#include "app/editor/furniture/OpeningFurnitureController.h"
#include "app/editor/walls/WallSideController.h"
#include "app/ui/popups/Dialog.h"
#include "document/catalog/SpecialVariations.h"
#include "document/core/AppSettingsController.h"

namespace app {

// ---- About the item ----

void FurnitureDetailsInfo::OnSelectionChanged() {
    FurnitureCommand::OnSelectionChanged();
    OfferIf(KindOf(furniture) && !furniture.As<Wall>() && !IsMoldingClicked());
}

void FurnitureDetailsInfo::Click() {
    // Taken before the popups close, so the page is about the item that was clicked even if
    // closing them changes the field.
    const Ref<Furniture> item = clickedFurniture;
    Dialog::HideAllPopups();
    if (KindOf(item)) FurnitureCatalogController::Instance().FurnitureDetails(item->Info());
}

void FurnitureProperties::OnSelectionChanged() {
    FurnitureCommand::OnSelectionChanged();
    OfferIf(KindOf(furniture) && !furniture.As<Wall>() && !IsMoldingClicked());
}

void FurnitureProperties::Click() { FurnitureInfoPopup::Create(); }

// ---- Another item ----

void ReplaceFurniture::OnSelectionChanged() {
    FurnitureCommand::OnSelectionChanged();
    OfferIf(KindOf(furniture) && !furniture.As<Wall>() && !IsMoldingClicked());
}

void ReplaceFurniture::Click() {
    // The clicked item goes before the selected one; if the one taken has no kind, nothing opens.
    if (const FurnitureInfo* kind = KindOf(clickedFurniture ? clickedFurniture : furniture))
        FurnitureCatalogController::Instance().ReplaceFurniture(kind->Tags());
}

void ReplaceSimilarFurniture::OnSelectionChanged() {
    FurnitureCommand::OnSelectionChanged();
    const FurnitureInfo* kind = KindOf(clickedFurniture);
    // The kind is tested first, so Info() is never called on a missing item. Panels are turned
    // down because the cast succeeds for them.
    const bool isRegion = kind && dynamic_cast<MaterialRegionVariationInfo*>(clickedFurniture->Info());
    OfferIf(KindOf(furniture) && !IsMoldingClicked() && !furniture.As<Wall>() && !(kind && kind->IsWall()) &&
            !isRegion);
}

void ReplaceSimilarFurniture::Click() { ReplaceSimilarPopup::Create(activeTabIndex); }

// ---- Its sizes ----

void ResizeFurniture::OnSelectionChanged() {
    FurnitureCommand::OnSelectionChanged();
    // Walls and moldings are not excluded here, unlike in the commands above.
    OfferIf(bool(KindOf(furniture)));
}

void ResizeFurniture::Click() {
    const FurnitureInfo* kind = KindOf(furniture);
    if (!kind) return;
    // Any turn that is not a multiple of 180 counts: 90, -90 and 45 give true, 180 and 360 give
    // false. An item that can also stand on the floor never counts.
    const bool liesOnItsSide =
        kind->IsWallFurniture() && !kind->IsFloorFurniture() && std::fmod(furniture->Rotation(), 180.f) != 0;
    const auto shown = activeController.As<DraggableFurnitureController>();
    // Without a draggable controller the placement is unknown, and the shape is treated as not
    // being off the wall.
    const bool isShapeOffWall = kind->IsPrimitive() && shown && !shown->DomainPlacement().IsOnWall();
    FurnitureCatalogController::ExpandResizeFurniture(furniture->Info(), liesOnItsSide, isShapeOffWall);
}

}  // namespace app
