/*
 * Gathers finishes that suit one part of an asset and offers them in the list of all finishes.
 * GetRecommendedMaterials merges five sources, from the model's own textures to a few popular
 * finishes, and removes repeats. The list object gets that result ready-made, adds it as tagged
 * tiles and puts a chip in front that filters for them. A choice, whether a tile or a piece of
 * furniture picked through the ProjectHelper hook, ends in SetValue, which remembers it and calls
 * `onSelect_`. The hook is shared by the whole program, so Dispose must follow Init.
 */
#include "app/asset_editor/commands/ReplaceAssetMaterial.h"

#include "app/editor/furniture/ProjectHelper.h"
#include "app/editor/scene/AbstractController.h"
#include "app/ui/gallery/FilterListItem.h"
#include "document/catalog/FurnitureCatalog.h"
#include "document/catalog/FurnitureFacts.h"
#include "document/catalog/MaterialCatalog.h"

namespace app {

namespace {

using Materials = ReplaceAssetMaterial::Materials;

// Renames the object it is given, so a finish that belongs to the catalog has to be cloned first.
Ref<MaterialData> Named(const Ref<MaterialData>& finish, std::string caption) {
    finish->caption = std::move(caption);
    return finish;
}

Materials GetEmbeddedMaterials(const FurnitureInfo& item, const AbstractController* controller) {
    Materials found;
    // No open model, no textures; the other sources still count.
    if (!controller || !controller->Assets()) return found;
    // The folder follows from the id: "Models/Sofas/Alba" gives
    // "Assets/Resources/Models/Sofas/Model/".
    const std::string folder = "Assets/Resources" / Path(item.id).parent_path() / "Model/";
    for (const auto& [name, object] : controller->Assets()->Assets())
        if (object.As<Texture>() && !name.ends_with("_shadow"))
            found.push_back(Named(Make<MaterialData>(folder + name + ".jpg", 0.f, 0.f), "[BUILTIN] " + name));
    return found;
}

Materials GetVariationMaterials(const FurnitureInfo& item) {
    Materials found;
    for (const auto& variation : item.GetVariations())
        if (const auto finish = variation->GetColorMaterial())
            found.push_back(Named(Clone(*finish), FurnitureFacts::GetColorCaption(*variation, "Material")));
    return found;
}

// The most used first.
Materials GetRecommendedMaterialsByCategory(const CategoryInfo& category, size_t maxSourceFurnitureCount) {
    auto items = FurnitureCatalog::GetFurniture(*Make<SearchInfo>(category));
    // Limits the work to the first items in the order that the search returns.
    items.resize(std::min(items.size(), maxSourceFurnitureCount));
    std::vector<std::pair<Ref<MaterialData>, int>> counted;
    for (const auto& item : items) {
        if (item->HasModularThumbnails() || item->IsModuleFurniture() || item->IsMultiproductVariation()) continue;
        for (const auto& finish : GetVariationMaterials(*item)) {
            // Equal finishes share one entry and the count is of variations, not items: a finish
            // on three variations of one sofa counts 3 and goes before one that two chairs have
            // once each.
            const auto known =
                std::ranges::find_if(counted, [&](const auto& each) { return each.first->Equals(*finish); });
            if (known == counted.end()) counted.emplace_back(finish, 1);
            else known->second++;
        }
    }
    // Stable, so finishes with equal counts stay in the order in which they were met.
    std::ranges::stable_sort(counted, std::greater(), [](const auto& each) { return each.second; });
    Materials found;
    // Textures in a model's own folder are made for that model and are left out. Slashes are
    // unified first so that paths written with backslashes are caught too.
    for (const auto& [finish, count] : counted)
        if (!Contains(Replaced(TextOf(finish->texturePath), "\\", "/"), "/Model/")) found.push_back(finish);
    return found;
}

Materials GetRecommendedMaterialsByCollection(const FurnitureInfo& item) {
    // The first variation that names a collection decides; later ones aren't looked at.
    for (const auto& variation : item.GetVariations()) {
        if (variation->Collection().empty()) continue;
        const auto collection = Make<CategoryInfo>();
        collection->title = variation->Collection(), collection->sort = SortType::PriceHigh,
        collection->filterName = "Colors4";
        // The tag has no spaces: "Nordic Light" becomes "CollectionNordicLight".
        collection->SetTags({"Collection" + Replaced(collection->title, " ", "")});
        return GetRecommendedMaterialsByCategory(*collection, 1000);
    }
    return {};
}

Materials GetPopularMaterials() {
    return {Named(Make<MaterialData>(Color::Bytes(0xF2, 0xF1, 0xEC)), "White"),
            Named(Make<MaterialData>(Color::Bytes(0x22, 0x22, 0x22)), "Black"),
            MaterialCatalog::FindMaterial({"Textures/furniture/metal", "defaultMetal"}),
            MaterialCatalog::FindMaterial({"Textures/furniture/metal", "metal-bronze"}),
            MaterialCatalog::FindMaterial({"Textures/furniture/glass", "defaultGlass"})};
}

}  // namespace

Materials ReplaceAssetMaterial::GetRecommendedMaterials(const FurnitureInfo& item,
                                                        const AbstractController* controller) {
    const auto categories = FurnitureCatalog::LookupCategories(item);
    // Takes the first category that isn't hidden and has a thumbnail; without one this source is
    // empty.
    const auto category =
        std::ranges::find_if(categories, [](const auto& each) { return !each->hidden && !each->thumbnail.empty(); });
    Materials seen, list;
    // The order is the priority: of equal finishes the one from the earlier source stays, with its
    // caption.
    for (const Materials& source :
         {GetEmbeddedMaterials(item, controller), GetVariationMaterials(item),
          GetRecommendedMaterialsByCollection(item),
          category == categories.end() ? Materials() : GetRecommendedMaterialsByCategory(**category, 50),
          GetPopularMaterials()})
        for (const auto& finish : source) {
            // `seen` also keeps finishes that the caption rule below turns down. Null ones, such
            // as a lookup may yield, are skipped here.
            if (!finish || std::ranges::any_of(seen, [&](const auto& each) { return each->Equals(*finish); })) continue;
            seen.push_back(finish);
            const auto isNamesake = [&](const auto& each) {
                return !TextOf(finish->caption).empty() && each->caption == finish->caption;
            };
            const auto first = std::ranges::find_if(list, isNamesake);
            // A second finish of the same caption goes right behind the first, a third is dropped:
            // A, B, A, A ends as A, A, B. Finishes without a caption have no namesakes, so they
            // are appended without a limit.
            if (std::ranges::count_if(list, isNamesake) < 2)
                list.insert(first == list.end() ? first : first + 1, finish);
        }
    return list;
}

void ReplaceAssetMaterial::Init() {
    // Goes first, as the chip is put in front of those that the filter has by then.
    ReplaceFurnitureMaterial::Init();
    const auto chip = Make<FilterListItem>("Recommended", "icon_3d_editor/top/recommended2@3x.png");
    // "SameCollection" is the tag that CreateTextureItems gives to the recommended tiles; without
    // it the chip wouldn't find them.
    chip->id = "Recommended", chip->tags = {"Recommended | AssetBuiltin | SameCollection"};
    ItemList chips = filter->Items();
    chips.insert(chips.begin(), chip);
    filter->SetItems(std::move(chips));
    // Picking furniture now hands over its material for this part. The reference is weak so that
    // the global hook doesn't keep the list alive.
    ProjectHelper::ReplaceFurnitureInAssetEditor = [self =
                                                        WeakRef(this)](const Ref<FurnitureVariationInfo>& variation) {
        if (self) self->SetValue(FurnitureMaterialHelper::GetMaterial(*variation, &self->part_));
    };
}

ListCommand::ItemList ReplaceAssetMaterial::CreateTextureItems() {
    ItemList tiles = ReplaceFurnitureMaterial::CreateTextureItems();
    for (const auto& finish : recommended_) {
        const auto& tile = tiles.emplace_back(Make<MaterialListItem>(finish));
        tile->tags = {"SameCollection"};
        tile->SetSize(LargeItemSize);
    }
    return tiles;
}

void ReplaceAssetMaterial::SetValue(Ref<MaterialData> value) {
    // Null is ignored and keeps the last choice. The value is stored before the callback runs, so
    // Value() already returns it there.
    if (value) onSelect_(value_ = std::move(value));
}

void ReplaceAssetMaterial::Dispose() {
    // Cleared first, so that furniture picked from now on no longer comes to this list.
    ProjectHelper::ReplaceFurnitureInAssetEditor = nullptr;
    ReplaceFurnitureMaterial::Dispose();
}

}  // namespace app
