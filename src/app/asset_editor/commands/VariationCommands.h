#pragma once

#include "app/asset_editor/dialog/AssetEditorDialogViewModel.h"
#include "app/editor/finishes/FurnitureMaterialLists.h"

namespace app {

// Opens the parts of the selected variation, or all finishes where it has only one.
class EditAssetVariation final : public Command {
public:
    explicit EditAssetVariation(Ref<AssetEditorDialogViewModel> viewModel) : viewModel_(std::move(viewModel)) {}
    void Click() override;

private:
    Ref<AssetEditorDialogViewModel> viewModel_;
};

// The parts of the selected variation, named by their slots. Choosing one opens the finishes for it.
class EditAssetVariationMaterial final : public SelectFurnitureMaterial {
public:
    EditAssetVariationMaterial(Ref<AssetEditorDialogViewModel> viewModel, FurnitureMaterialHelper::Categories parts)
        : viewModel_(std::move(viewModel)), parts_(std::move(parts)) {}

    document::Caption Caption() const override { return "Edit"; }
    Ref<DomainObject> Target() const override {
        return viewModel_->SelectedInfo() ? viewModel_->SelectedInfo()->CreateFurniture() : nullptr;
    }
    void SetSelectedItem(Ref<GalleryItem> item) override;
    void OnItemSelected(const FurnitureMaterialCategory& part, bool withRemoveButton);

private:
    ItemList CreateTextureItems() override;
    FurnitureMaterialHelper::Categories PartsOf(const Furniture&) const override { return parts_; }

    Ref<AssetEditorDialogViewModel> viewModel_;
    FurnitureMaterialHelper::Categories parts_;
};

// The way from an item's sheet in the catalog into the asset editor, and back.
class EditFurnitureVariation final : public Command {
public:
    explicit EditFurnitureVariation(Ref<FurnitureVariationInfo> variation) : currentVariation_(std::move(variation)) {}

    static bool CanEdit(const FurnitureInfo* item);
    // As far as its tags say, whoever owns it.
    static bool CanEditKind(const FurnitureInfo& item);
    bool Visible() const override;
    void Click() override;

private:
    void RefreshVariation();
    void BackToInfoDialog();

    Ref<FurnitureVariationInfo> currentVariation_;
};

}  // namespace app
