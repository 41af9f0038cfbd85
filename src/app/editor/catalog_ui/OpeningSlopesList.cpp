/*
 * Offers a short row of finishes for the selected opening and writes the chosen one back to it.
 * slopes_ decides whether Value and SetValue work on the material of the slopes or on that of the
 * opening itself. An opening without a material counts as having the first tile, so white has to
 * stay first.
 */
#include "app/editor/catalog_ui/OpeningSlopesList.h"

#include "app/editor/catalog_ui/FurnitureColors.h"
#include "app/editor/finishes/MaterialTiles.h"
#include "app/editor/furniture/OpeningFurnitureController.h"
#include "app/editor/walls/WallSideController.h"
#include "document/catalog/MaterialCatalog.h"
#include "document/core/ColorUtils.h"

namespace app {

ListCommand::ItemList OpeningSlopesList::CreateTextureItems() {
    ItemList tiles;
    const auto add = [&](const Ref<MaterialData>& finish, const char* caption) {
        // A missing finish gives no tile. The others are cloned, so that a tile doesn't share its
        // material with the wall.
        if (!finish) return;
        tiles.push_back(Make<MaterialListItem>(Clone(finish)));
        tiles.back()->caption = caption;
    };
    const auto white = Make<MaterialData>(ColorUtils::SlopeColor);
    white->shaderName = "Unlit/Color";
    add(white, "White");
    // White was just made and can't be missing, so there is a first tile.
    tiles[0]->id = "DEFAULT_ID";

    const auto* opening = AbstractController::For<OpeningFurnitureController>(SelectedObject().Get());
    if (const WallSideController* face = opening ? opening->ParentWallSide() : nullptr) {
        add(face->Side().Material(), "Wall");
        const auto plinth = face->Side().Plinth() ? face->Side().Plinth()->Material() : nullptr;
        // A plinth in the colour of the slopes would only repeat the white tile.
        if (plinth && plinth->color != ColorUtils::SlopeColor) add(plinth, "#AddPlinths");
    }
    add(MaterialCatalog::FindMaterial({"Textures/furniture/metal", "defaultMetal"}), "Metal");
    if (const auto more = CustomTexturesGalleryItem::GetMoreColorsGalleryItem(false)) tiles.push_back(more);
    return tiles;
}

Ref<MaterialData> OpeningSlopesList::Value() {
    const auto opening = SelectedObject().As<Opening>();
    return !opening ? nullptr : slopes_ ? opening->SlopesMaterial() : opening->Material();
}

void OpeningSlopesList::SetValue(Ref<MaterialData> value) {
    const auto opening = SelectedObject().As<Opening>();
    if (!opening || !value) return;
    if (slopes_) opening->SetSlopesMaterial(std::move(value));
    else opening->SetMaterial(std::move(value));
}

Ref<GalleryItem> OpeningSlopesList::SelectedItem() {
    // Marks the first tile through the base setter, which leaves the opening without a material of
    // its own.
    if (!MaterialList::SelectedItem() && !Value() && !Items().empty()) BaseSetSelectedItem(Items()[0]);
    return BaseGetSelectedItem();
}

void OpeningSlopesList::SetSelectedItem(Ref<GalleryItem> item) {
    // The tile to more colours has no finish to set; it shows the elements, for the same part of
    // the opening that this list edits.
    if (!item.As<CustomTexturesGalleryItem>()) return MaterialList::SetSelectedItem(std::move(item));
    BaseSetSelectedItem(std::move(item));
    FurnitureColors::ShowElements(slopes_);
}

}  // namespace app
