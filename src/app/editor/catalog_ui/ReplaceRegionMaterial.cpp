/*
 * Lists finishes for panels and hands each choice on as a furniture variation, because a panel is
 * placed and replaced like any other item. The category name given at construction picks the
 * filters and the tiles and goes into each variation made here. Tapping and dragging both end in
 * one inner furniture list, which does the actual replacing or placing and is disposed together
 * with this one.
 */
#include "app/editor/catalog_ui/ReplaceRegionMaterial.h"

#include "app/editor/catalog_ui/AddOrReplaceFurnitureList.h"
#include "app/editor/catalog_ui/FurnitureCatalogPopup.h"
#include "app/editor/finishes/MaterialTiles.h"
#include "app/editor/styles/FurnitureMaterialHelper.h"
#include "app/ui/popups/PopupsManager.h"
#include "document/catalog/SpecialVariations.h"

namespace app {

ReplaceRegionMaterial::ReplaceRegionMaterial(std::string categoryName) : categoryName_(std::move(categoryName)) {}

ReplaceRegionMaterial::~ReplaceRegionMaterial() = default;

void ReplaceRegionMaterial::Init() {
    MaterialList::Init();
    SetRowsPattern({{1}, {2}});
}

MaterialFilters::Kinds ReplaceRegionMaterial::GetFilterItems() const {
    if (MaterialRegionHelper::IsFloor(categoryName_)) return MaterialFilters::ForFloor();
    // A name that is neither floor nor wall gets the ceiling's filters, whereas CreateTextureItems
    // falls back to the base tiles unless the name is a ceiling's.
    return MaterialRegionHelper::IsWall(categoryName_) ? MaterialFilters::ForWall(false)
                                                       : MaterialFilters::ForCeiling();
}

ListCommand::ItemList ReplaceRegionMaterial::CreateTextureItems() {
    if (MaterialRegionHelper::IsFloor(categoryName_)) return CreateFloorTextureItems(false);
    if (MaterialRegionHelper::IsWall(categoryName_)) return CreateWallTextureItems(false);
    return MaterialRegionHelper::IsCeiling(categoryName_) ? CreateCeilingTextureItems(false) : BaseCreateTextureItems();
}

AddOrReplaceFurnitureList& ReplaceRegionMaterial::AddFurnitureCommand() {
    // Made at the first tap or drag, so a list that is only looked at has none.
    if (!addFurnitureCommand_) addFurnitureCommand_ = Make<AddOrReplaceFurnitureList>(nullptr);
    return *addFurnitureCommand_;
}

Ref<MaterialData> ReplaceRegionMaterial::Value() {
    return FurnitureMaterialHelper::GetMaterial(Target().Get(), nullptr);
}

void ReplaceRegionMaterial::SetValue(Ref<MaterialData> value) {
    // The panel writes its own scale into its finish.
    if (value) AddFurnitureCommand().SetValue(Make<MaterialRegionVariationInfo>(Clone(value), categoryName_));
}

void ReplaceRegionMaterial::DragStart(const Ref<GalleryItem>& item, Vec2 pixels) {
    // A text tile starts no drag, yet the catalog is hidden all the same.
    if (const auto tile = item.As<MaterialListItem>(); tile && !tile.As<TextGalleryItem>()) {
        const auto panel = Make<MaterialRegionVariationInfo>(Clone(tile->GetMaterialData()), categoryName_);
        AddFurnitureCommand().DragStart(Make<FurnitureListItem>(panel), pixels);
    }
    PopupsManager::HidePopup<FurnitureCatalogPopup>();
}

void ReplaceRegionMaterial::Shown() {
    MaterialList::Shown();
    PanelsShown.Raise();
}

void ReplaceRegionMaterial::Dispose() {
    MaterialList::Dispose();
    // The field is emptied before the call, so a second Dispose finds nothing to do.
    if (addFurnitureCommand_) std::exchange(addFurnitureCommand_, nullptr)->Dispose();
}

}  // namespace app
