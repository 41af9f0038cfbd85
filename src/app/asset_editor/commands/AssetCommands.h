#pragma once

#include "app/asset_editor/commands/ModelCommands.h"
#include "app/asset_editor/dialog/AssetEditorDialogViewModel.h"

// An asset's life outside its form: it is made, gets and loses colours, is published and deleted.
namespace app {

// Opens the asset editor with a new asset, from the catalog. An author chooses between a model and a flat picture.
class AddAsset final : public Command {
public:
    bool Visible() const override;
    void Click() override;
    static void OnImportModel3D();
    static void OnImportImage2D();
    // A panel 1 m wide that shows a stored picture of that many pixels.
    static Ref<Asset> CreatePictureAsset(const std::string& texturePath, int width, int height,
                                         const std::string& fileName);
    static void BackToCatalog();
    static void BackToCatalogMyItems();
};

// A command of the editor's form.
class AssetFormCommand : public Command {
public:
    explicit AssetFormCommand(Ref<AssetEditorDialogViewModel> viewModel) : viewModel_(std::move(viewModel)) {}

protected:
    const Ref<AssetEditorDialogViewModel> viewModel_;
};

// A copy of the selected one.
class AddAssetVariation final : public AssetFormCommand {
public:
    using AssetFormCommand::AssetFormCommand;
    void Click() override;
};

class RemoveAssetVariation final : public AssetFormCommand {
public:
    using AssetFormCommand::AssetFormCommand;
    bool Visible() const override { return viewModel_->GetAsset().variations.size() > 1; }
    void Click() override;
};

class ShowAssetSettings final : public AssetFormCommand {
public:
    using AssetFormCommand::AssetFormCommand;
    void Click() override;
};

// What is rarely done to a saved asset.
class ShowAssetMenu final : public AssetFormCommand {
public:
    ShowAssetMenu(Ref<AssetEditorDialogViewModel> viewModel, std::function<void()> saveAndClose,
                  std::function<void()> close)
        : AssetFormCommand(std::move(viewModel)), saveAndClose_(std::move(saveAndClose)), close_(std::move(close)) {}
    bool Visible() const override;
    void Click() override;

private:
    std::function<void()> saveAndClose_, close_;
};

// Asks first. `onDone` runs when it is really gone.
class RemoveAsset final : public AssetCommand {
public:
    using AssetCommand::AssetCommand;
    bool Visible() const override;
    void Click() override;
};

// A draft becomes a new item of the catalog, if its source is there. `onDone` saves it.
class PublishFurniture final : public AssetCommand {
public:
    using AssetCommand::AssetCommand;
    bool MaxFileExists() const;
    bool Visible() const override;
    void Click() override;
};

class UnpublishFurniture final : public AssetCommand {
public:
    using AssetCommand::AssetCommand;
    bool Visible() const override;
    void Click() override;
};

}  // namespace app
