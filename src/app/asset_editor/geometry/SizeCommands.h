#pragma once

#include "app/asset_editor/dialog/AssetEditorDialogViewModel.h"
#include "app/ui/commands/Command.h"

// An asset has two sizes: the one that the catalog tells, and that of its model. None of these does anything while the
// viewer has no model.
namespace app {

// Asks for the declared size. A model that had it before follows, unless that isn't wanted.
class EditAssetSize final : public Command {
public:
    EditAssetSize(Ref<AssetEditorDialogViewModel> viewModel, bool doNotApplyToModel)
        : viewModel_(std::move(viewModel)), doNotApplyToModel_(doNotApplyToModel) {}
    void Click() override;

private:
    Ref<AssetEditorDialogViewModel> viewModel_;
    bool doNotApplyToModel_;
};

// Asks for the model's size.
class EditModelScale final : public Command {
public:
    explicit EditModelScale(Ref<AssetEditorDialogViewModel> viewModel) : viewModel_(std::move(viewModel)) {}
    // Metres. Along an axis on which the model is flat its scale stays.
    static void SetModelScale(Vec3 newSize, Asset& asset, const FurnitureController* controller);
    void Click() override;

private:
    Ref<AssetEditorDialogViewModel> viewModel_;
};

// Gives the model the declared size.
class ApplyToModel final : public Command {
public:
    explicit ApplyToModel(Ref<AssetEditorDialogViewModel> viewModel) : viewModel_(std::move(viewModel)) {}
    bool Visible() const override { return viewModel_->IsModelDimensionsAvailable(); }
    void Click() override;

private:
    Ref<AssetEditorDialogViewModel> viewModel_;
};

}  // namespace app
