/*
 * Leads from a variation to its parts, from a part to its finishes, and from the catalog into the
 * asset editor and back. EditAssetVariation shows the parts in a popup, or skips it when there is
 * a single one. Both ways meet in OnItemSelected, which opens a ReplaceAssetMaterial list and
 * writes each choice to the view model. EditFurnitureVariation decides who may edit an item, opens
 * the editor on a fresh copy of the variation's data, and picks the place to return to.
 */
#include "app/asset_editor/commands/VariationCommands.h"

#include "app/asset_editor/commands/AssetCommands.h"
#include "app/asset_editor/commands/ReplaceAssetMaterial.h"
#include "app/asset_editor/dialog/AssetEditorDialog.h"
#include "app/editor/catalog_ui/FurnitureInfoDialog.h"
#include "app/editor/finishes/MaterialsPopup.h"
#include "app/editor/finishes/TexturesPopup.h"
#include "app/editor/furniture/FurnitureController.h"
#include "app/server/account/UserProfile.h"
#include "app/server/assets/FurnitureAssetHelper.h"
#include "app/state/EditorHelper.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "document/catalog/AssetSettings.h"
#include "document/catalog/EntityStorage.h"
#include "document/catalog/FurnitureCatalog.h"
#include "document/catalog/SpecialVariations.h"
#include "document/core/RunAsync.h"

namespace app {

void EditAssetVariation::Click() {
    viewModel_->NotifyChanged();  // the viewer shows and selects it
    const auto variation = viewModel_->SelectedInfo();
    if (!variation) return;
    const auto parts = FurnitureMaterialHelper::GetMaterialCategories(
        *variation->item, viewModel_->GetFurnitureController(), variation.Get());
    if (parts.empty()) return;
    const auto list = Make<EditAssetVariationMaterial>(viewModel_, parts);
    // The list is never shown here; it serves just to open the finishes. They get the remove
    // button, which otherwise sits on the popup of parts. Disposing it is fine for the choice to
    // come, as the callback holds a reference and checks IsDisposed before it rebuilds tiles.
    if (parts.size() == 1) return list->OnItemSelected(parts[0], true), list->Dispose();
    const auto popup = Make<MaterialsPopup>(false);
    popup->AddRemoveButton(Make<RemoveAssetVariation>(viewModel_));
    popup->Show(list);
}

// ---- EditAssetVariationMaterial ----

ListCommand::ItemList EditAssetVariationMaterial::CreateTextureItems() {
    ItemList tiles = SelectFurnitureMaterial::CreateTextureItems();
    // Captions are the slot names, so a part used by two slots reads "seat, back". The cast throws
    // on a tile that carries other data.
    for (const auto& tile : tiles)
        tile->caption = Join(std::any_cast<FurnitureMaterialCategory&>(tile->data).forKeys, ", ");
    return tiles;
}

void EditAssetVariationMaterial::SetSelectedItem(Ref<GalleryItem> item) {
    // A cleared selection, or a tile that holds no part, does nothing.
    if (const auto* part = item ? std::any_cast<FurnitureMaterialCategory>(&item->data) : nullptr)
        OnItemSelected(*part, false);
}

void EditAssetVariationMaterial::OnItemSelected(const FurnitureMaterialCategory& part, bool withRemoveButton) {
    // The id is taken now, so a finish chosen later goes to the variation the list was opened for,
    // even if another has been selected since.
    const auto paint = [self = Ref(this), part,
                        id = viewModel_->SelectedVariation()->id](const Ref<MaterialData>& finish) {
        self->viewModel_->SetVariationMaterial(id, part, finish);
        if (!self->IsDisposed()) self->SetItems(self->CreateTextureItems());
    };
    PleaseWaitPopup::Begin(true);
    RunAsync(
        [=, model = viewModel_] {
            PleaseWaitPopup::End();
            // The editor may have been closed, or the selection lost, before this ran. The wait
            // popup is taken down before this test so that it goes in either case.
            if (!PopupsManager::IsShown<AssetEditorDialog>() || !model->SelectedInfo()) return;
            const auto popup = Make<TexturesPopup>(false);
            if (withRemoveButton) popup->AddRemoveButton(Make<RemoveAssetVariation>(model));
            popup->Show(Make<ReplaceAssetMaterial>(model->SelectedInfo()->CreateFurniture(), part,
                                                   model->RecommendedMaterials(), paint),
                        true, false, part);
        },
        0, true);
}

// ---- EditFurnitureVariation ----

bool EditFurnitureVariation::CanEditKind(const FurnitureInfo& item) {
    return !item.isModelTemp && !item.HasModularThumbnails() && !MaterialRegionHelper::IsRegion(item) &&
           !item.IsPrimitive() && !item.IsGap() && !item.IsNiche() &&
           !EntityStorage::HasTagsMatch({"Wallpaper|Arch"}, item.Tags());
}

bool EditFurnitureVariation::CanEdit(const FurnitureInfo* item) {
    // The null test has to stand before CanEditKind, which takes the item by reference.
    if (!AssetSettings::IsSupported() || !item || !EditorHelper::OpenProject() || !CanEditKind(*item)) return false;
    if (item->IsUserAsset()) return UserProfile::Current().assets.Has(item->id);  // not somebody else's
    return AssetSettings::SupportsBuiltinAssets();
}

bool EditFurnitureVariation::Visible() const {
    // A variation with custom materials isn't offered, even where its item could be edited.
    return CanEdit(currentVariation_->item.Get()) && !FurnitureMaterialHelper::IsCustom(currentVariation_.Get());
}

void EditFurnitureVariation::RefreshVariation() {
    // The catalog may hold newer objects under the same ids than the one this command was made
    // with. If the item is no longer there, the held one is searched instead; if no id matches,
    // the variation stays as it was.
    const auto item = FurnitureCatalog::GetFurnitureById(currentVariation_->item->id);
    for (const auto& variation : (item ? item : currentVariation_->item)->GetVariations())
        if (variation->id == currentVariation_->id) currentVariation_ = variation;
}

void EditFurnitureVariation::Click() {
    if (!EditorHelper::OpenProject()) return;
    // Must come before the asset is made, which is built from `currentVariation_->item`.
    RefreshVariation();
    AssetEditorDialog::Show(
        "Edit", Make<Asset>(currentVariation_->item), currentVariation_->id,
        [self = Ref(this)] { self->BackToInfoDialog(); }, AddAsset::BackToCatalogMyItems);
}

void EditFurnitureVariation::BackToInfoDialog() {
    // After editing, the sheet may no longer be available for this variation; the catalog is then
    // the way back.
    if (FurnitureAssetHelper::CanShowInfoDialog(*currentVariation_))
        FurnitureInfoDialog::Create(currentVariation_, true);
    else AddAsset::BackToCatalog();
}

}  // namespace app
