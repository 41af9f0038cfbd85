/*
 * Lists the finishes for a furniture item or a part of it, and reads and writes the one it wears.
 * Target settles which object is meant, and Read takes its finish from a cabinet style if one
 * stands behind it, otherwise from the item. The second class shows one tile for each part that
 * has a finish and hands the chosen part's category on to ShowFinishes, which opens the finishes
 * for it.
 */
#include "app/editor/finishes/FurnitureMaterialLists.h"

#include "app/editor/finishes/ReplaceColor.h"
#include "app/editor/materials/MaterialUtils.h"
#include "app/editor/styles/ModularFurnitureController.h"
#include "app/state/EditorHelper.h"
#include "document/core/ColorUtils.h"
#include "document/furnishing/LevelFurniture.h"
#include "document/storage/CustomImages.h"

namespace app {

namespace {

// The style that a made-up cabinet stands for; none for an item of the plan.
BaseModularStyleController* StyleFor(const Ref<Furniture>& item) {
    const FurnitureInfo* kind = item ? CatalogItemOf(*item) : nullptr;
    ModularFurnitureController* styles = ModularFurnitureController::OfSession();
    // An empty catalogue id marks the made-up item. Without an item, a catalogue entry or a
    // session the answer is null.
    return kind && kind->id.empty() && styles ? styles->GetModularStyleController(*kind) : nullptr;
}

}  // namespace

// ---- ReplaceFurnitureMaterial ----

Ref<DomainObject> ReplaceFurnitureMaterial::Target() const {
    // An item that stands for a style wins even over a clicked object; any other is used only
    // while nothing is clicked.
    if (StyleFor(additional_) || !ClickedObject()) return additional_;
    return isSlope_ && SelectedObject().As<Opening>() ? SelectedObject() : ClickedObject();  // not its curtains
}

bool ReplaceFurnitureMaterial::IsOffered() const { return bool(Target().As<Furniture>()); }

bool ReplaceFurnitureMaterial::OffersAllFinishes() const {
    const auto item = Target().As<Furniture>();
    return item && CatalogItemOf(*item) && CatalogItemOf(*item)->IsPrimitive();
}

ListCommand::ItemList ReplaceFurnitureMaterial::CreateTextureItems() {
    ItemList items = BaseCreateTextureItems();
    AddItemsWithTag(items, "Fabric",
                    {"Textures/furniture/fabric", "Textures/furniture/pillow", "Textures/furniture/bedclothes"}, true);
    AddItemsWithTag(items, "Wood", {"Textures/furniture/wood"});
    // Each further tile is compared by id with all that are in the list by then, including those
    // just added. One that both walls and floors offer thus appears once, from the wall set.
    if (!OffersAllFinishes()) return items;
    // The three sets have much in common.
    for (const ItemList& extra :
         {CreateWallTextureItems(true), CreateFloorTextureItems(true), CreateCeilingTextureItems(true)})
        for (const auto& tile : extra)
            if (std::ranges::none_of(items, [&](const auto& each) { return each->id == tile->id; }))
                items.push_back(tile);
    return items;
}

Ref<MaterialData> ReplaceFurnitureMaterial::Read(bool ignoreCategorySourceMaterial) const {
    const auto item = Target().As<Furniture>();
    if (!item) return nullptr;
    // A style has one finish, so category, slope and the flag play no part here.
    if (auto* style = StyleFor(item)) return style->RequestValue([&] { return style->GetMaterialData(); }, true);
    return FurnitureMaterialHelper::GetMaterial(*item, category_ ? &*category_ : nullptr, ignoreCategorySourceMaterial,
                                                isSlope_);
}

Ref<MaterialData> ReplaceFurnitureMaterial::EditedValue() {
    const auto worn = Read(false);
    // Reveals that were never painted have no finish, and are white.
    return worn || !isSlope_ || !Target().As<Opening>() ? worn : Make<MaterialData>(ColorUtils::SlopeColor);
}

void ReplaceFurnitureMaterial::SetValue(Ref<MaterialData> value) {
    // Without a furniture target or an open project the choice is dropped silently.
    if (const auto item = Target().As<Furniture>(); item && EditorHelper::OpenProject())
        FurnitureMaterialHelper::SetMaterial(item, value, true, category_ ? &*category_ : nullptr, isSlope_);
}

Ref<MaterialData> ReplaceFurnitureMaterial::GetCustomMaterialData(const std::string& path, int textureWidth,
                                                                  int textureHeight) const {
    const auto photo = MaterialList::GetCustomMaterialData(path, textureWidth, textureHeight), worn = Read(false);
    if (!worn || OffersAllFinishes()) return photo;  // such an item may wear a mural, and is no frame
    const std::string& picture = TextOf(worn->texturePath);
    // A stored picture of the user's with a width or height of 0 counts as one without a real
    // size. One of 50 by 50 doesn't.
    const bool isOwnPicture = CustomImages::IsCustomImagePath(picture) && worn->width * worn->height == 0;
    // Any one of the three signs is enough to treat the worn finish as a single picture. With none
    // of them the photo stays as the base class made it.
    if (!worn->noTiling && !isOwnPicture && !MaterialUtils::IsPrint(*worn)) return photo;
    // The size is fixed whatever the photo measures: one of 800 by 600 pixels gets 100 by 100 as
    // well, without repeats.
    photo->width = photo->height = 100;
    photo->noTiling = true;
    return photo;
}

// ---- SelectFurnitureMaterial ----

bool SelectFurnitureMaterial::IsOffered() const { return bool(Target().As<Furniture>()); }

ListCommand::ItemList SelectFurnitureMaterial::CreateTextureItems() {
    ItemList tiles;
    const auto item = Target().As<Furniture>();
    if (!item) return tiles;
    for (const FurnitureMaterialCategory& part : PartsOf(*item)) {
        const auto finish = FurnitureMaterialHelper::GetMaterial(*item, &part, false, false);
        // A part without a finish is logged and left out, so the others can still be offered.
        if (!finish) {
            ErrorHelper::LogError(Concat("Unable to find material for '", Join(part.forKeys, ","), "' in '",
                                         CatalogItemOf(*item) ? CatalogItemOf(*item)->id : "null", "'"));
            continue;
        }
        const auto& tile = tiles.emplace_back(Make<MaterialListItem>(finish));
        // The category travels in the tile's data, and SetSelectedItem gets it back by exactly
        // this type.
        tile->caption = part.title, tile->data = part;
        tile->SetItemTemplateName("Galleries/furniture-part-texture-gallery-item");
    }
    return tiles;
}

// The base class isn't called: a tap opens the finishes and doesn't record a selection.
void SelectFurnitureMaterial::SetSelectedItem(Ref<GalleryItem> item) {
    if (!item) return;
    ReplaceColorOptions options;
    // The pointer form of any_cast gives null for data of another type and doesn't throw; the
    // options then carry no category.
    if (const auto* part = std::any_cast<FurnitureMaterialCategory>(&item->data)) options.category = *part;
    ShowFinishes(Target(), options);
}

}  // namespace app
