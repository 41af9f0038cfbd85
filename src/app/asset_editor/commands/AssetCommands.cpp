/*
 * Carries out the commands that add, vary, publish, unpublish and delete assets. AddAsset creates
 * an asset in the built-in storage or the user's and opens it in the editor dialog; the variation
 * commands work on a view model of the asset. ShowAssetMenu creates the remaining commands for a
 * saved asset, then logs, runs and disposes the one picked. A question that a command asks can
 * still be open at that point, so its lambda has to hold the asset and the callback itself.
 */
#include "app/asset_editor/commands/AssetCommands.h"

#include "app/asset_editor/dialog/AssetEditorDialog.h"
#include "app/asset_editor/dialog/EditAssetSettingsPopup.h"
#include "app/asset_editor/model/BuiltinAssetStorage.h"
#include "app/asset_editor/model/UserAssetStorage.h"
#include "app/editor/catalog_ui/FurnitureCatalogController.h"
#include "app/editor/finishes/LoadCustomImage.h"
#include "app/server/account/SignInDialogController.h"
#include "app/state/EditorHelper.h"
#include "app/ui/popups/Dialog.h"
#include "app/ui/popups/MessageBox.h"
#include "document/catalog/AssetSettings.h"
#include "document/catalog/FurnitureCategoriesStorage.h"
#include "document/catalog/FurnitureSearchStorage.h"
#include "document/core/AppAnalytics.h"
#include "document/core/I18n.h"
#include "document/core/RunAsync.h"
#include "engine/resources/Resources.h"

namespace app {

namespace {

constexpr const char* kDraft = BuiltinAssetStorage::DraftAssetTag;

void OpenNew(const Ref<Asset>& asset) {
    AssetEditorDialog::Show("Add", asset, "", AddAsset::BackToCatalog, AddAsset::BackToCatalogMyItems);
}

bool IsFinished(const Asset& asset, bool asDraft) {
    // The tag must be there for a draft and absent otherwise, so publishing and unpublishing are
    // never both offered for an asset.
    return asset.IsBuiltin() && asset.GetStatus() == AssetStatus::Ready &&
           (std::ranges::count(asset.tags, kDraft) > 0) == asDraft;
}

void ConfirmLoss(const Caption& title, const char* caption, std::function<void()> action, bool isVertical = false) {
    DialogButton button(caption, std::move(action));
    button.isDelete = true;
    MessageBox::Show({.title = title,
                      .buttons = {button},
                      .cancelButton = DialogButton("Cancel"),
                      .hidePopups = false,
                      .isVertical = isVertical});
}

}  // namespace

// ---- AddAsset ----

bool AddAsset::Visible() const { return AssetSettings::IsSupported(); }

void AddAsset::Click() {
    if (!EditorHelper::OpenProject()) return;
    // Picture assets are made in the built-in storage, so without it there is nothing to ask.
    if (!BuiltinAssetStorage::Supported()) return OnImportModel3D();
    MessageBoxCanvas::Show({.buttons = {DialogButton("Import image", OnImportImage2D),
                                        DialogButton("Import 3D model", OnImportModel3D), DialogButton("Cancel")},
                            .activeButton = 2,
                            .isVertical = true});
}

void AddAsset::OnImportModel3D() {
    // The built-in storage goes first and asks for no sign-in. Otherwise nothing opens if user
    // assets aren't supported or the user isn't signed in.
    if (BuiltinAssetStorage::Supported()) return OpenNew(BuiltinAssetStorage::CreateAsset());
    if (!UserAssetStorage::Supported()) return;
    SignInDialogController::CheckAuthorised([](bool isSignedIn) {
        if (isSignedIn) OpenNew(UserAssetStorage::CreateAsset());
    });
}

void AddAsset::OnImportImage2D() {
    if (!EditorHelper::OpenProject()) return;
    LoadCustomImage([](const std::string& path, int width, int height, const std::string& fileName) {
        // The captured path and file name are copies, since the callback's references may be gone
        // when this runs.
        RunAsync([=] { OpenNew(CreatePictureAsset(path, width, height, fileName)); }, 0, true);
    });
}

Ref<Asset> AddAsset::CreatePictureAsset(const std::string& texturePath, int width, int height,
                                        const std::string& fileName) {
    const auto finish = Make<MaterialData>(texturePath, 0.f, 0.f);
    // The ending is compared in lower case, so "Cat.PNG" counts too.
    if (ToLower(fileName).ends_with(".png")) finish->materialName = "mtl_mesh_colored", finish->SetType("mtl_mesh");
    const std::string folder = "Models/decor/1498/", name = Path(fileName).stem();
    std::string id = "1498-" + name;
    // The first free id is taken: "1498-cat", else "1498-cat-1", then "1498-cat-2". Free means
    // that no text resource has it.
    for (int number = 1; Resources::Has(folder + id, Resources::Kind::Text); number++)
        id = Concat("1498-", name, "-", number);

    const auto asset = BuiltinAssetStorage::CreateAsset();
    asset->id = folder + id;
    asset->caption = ToCamelCase(Join(GetWords(name), " "));
    asset->model = "Model/1498.glb";
    Unite(asset->tags, {"AbstractPicture", "Objects2D"});
    asset->DefaultVariation()->materialsData = {{"sticker", finish}};
    asset->DefaultVariation()->id = id;
    // The width is fixed and the height follows the picture: 800 by 600 gives 75. The position
    // below is then .375 up, half the height at a scale of one to a hundred. The picture's width
    // must not be zero.
    asset->width = 100, asset->depth = 1, asset->height = 100 * float(height) / float(width);
    asset->position = {0, asset->height * .005f, 0};
    asset->SetStatus(AssetStatus::BundleReady);
    return asset;
}

void AddAsset::BackToCatalog() { FurnitureCatalogController::Instance().AddFurniture(Make<CategoryInfo>()); }

void AddAsset::BackToCatalogMyItems() {
    FurnitureCatalogController::Instance().ResetCachedView();
    const auto own = FurnitureCategoriesStorage::GetCategory("My Items");
    FurnitureCatalogController::Instance().AddFurniture(own ? own : Make<CategoryInfo>());
}

// ---- In the form ----

void AddAssetVariation::Click() {
    const auto copy = viewModel_->SelectedVariation()->Clone();
    // Until it gets a caption of its own, the copy goes by its material's name in
    // RemoveAssetVariation.
    copy->caption.clear();
    viewModel_->GetAsset().AddVariation(copy);
    viewModel_->SetSelectedVariation(copy);
}

void RemoveAssetVariation::Click() {
    const auto variation = viewModel_->SelectedVariation();
    const auto finish = variation->GetColorMaterial();
    // The question names the caption as it is, else the translated name of the material, with
    // "dark_oak" looked up as "dark oak", else "Color".
    const std::string kind = finish && !finish->MaterialName().empty() ? finish->MaterialName() : "Color";
    const std::string name =
        variation->caption.empty() ? I18n::Translate(Replaced(kind, "_", " ")) : variation->caption;
    ConfirmLoss(
        I18n::Translate("#DeleteNamedItem", {name}), "Delete",
        [model = viewModel_] {
            Dialog::HideLastPopup();
            model->RemoveSelectedVariation();
        },
        true);
}

void ShowAssetSettings::Click() { Make<EditAssetSettingsPopup>(viewModel_); }

// A new asset has no menu until it has been saved.
bool ShowAssetMenu::Visible() const { return viewModel_->GetAsset().Storage().IsSaved(); }

void ShowAssetMenu::Click() {
    const Ref<Asset> asset = &viewModel_->GetAsset();
    DialogParameters menu{.cancelButton = DialogButton("Cancel"), .hidePopups = false, .isVertical = true};
    const auto offer = [&](const char* caption, const Ref<Command>& command, bool isDelete = false) {
        // Commands that don't apply get no button. The others are kept alive by the lambda of
        // their button.
        if (!command->Visible()) return;
        menu.buttons
            .emplace_back(caption,
                          [command] {
                              AppAnalytics::LogEvent("AssetEditorDialog", command->GetLogEventId());
                              command->Click();
                              command->Dispose();
                          })
            .isDelete = isDelete;
    };
    offer("#Publish", Make<PublishFurniture>(asset, saveAndClose_));
    // The variation is passed as a function, so it is the one selected when the command asks for
    // it.
    offer("#ForceRenderThumbnail",
          Make<ForceRenderThumbnails>(
              asset, [model = viewModel_] { return model->SelectedVariation(); }, saveAndClose_));
    offer("Force Reimport", Make<ReimportModel>(asset, saveAndClose_));
    offer("#RerenderShadow", Make<ForceRenderShadow>(asset, saveAndClose_));
    offer("#Unpublish", Make<UnpublishFurniture>(asset, saveAndClose_), true);
    // Ends with close_ and not saveAndClose_, since a deleted asset must not be saved again.
    offer("#DeleteItem", Make<RemoveAsset>(asset, close_), true);
    MessageBox::Show(std::move(menu));
}

// ---- From the menu ----

bool RemoveAsset::Visible() const { return Command::Visible() && asset_->Storage().IsSaved(); }

void RemoveAsset::Click() {
    ConfirmLoss("#DeleteItemTitle", "#DeleteItem", [asset = asset_, onDone = onDone_] {
        // The catalog's view is reset and onDone called only when the storage reports back, not
        // when the deletion starts.
        asset->Storage().Delete([onDone] {
            FurnitureCatalogController::Instance().ResetCachedView();
            onDone();
        });
    });
}

bool PublishFurniture::MaxFileExists() const {
    // The cast gives null for other storages, which count as having no such file.
    const auto* storage = dynamic_cast<BuiltinAssetStorage*>(&asset_->Storage());
    return storage && FileExists(storage->ResourcesMaxFilePath());
}

bool PublishFurniture::Visible() const { return IsFinished(*asset_, true); }

void PublishFurniture::Click() {
    // Without the file nothing is published: the asset stays a draft, and confirming starts a
    // reimport in its place.
    if (!MaxFileExists())
        return MessageBox::Show({.title = "#MaxFileMissing",
                                 .text = "#ReimportNow?",
                                 .buttons = {DialogButton("Confirm", [reimport = Make<ReimportModel>(
                                                                          asset_, onDone_)] { reimport->Click(); })},
                                 .cancelButton = DialogButton("Cancel"),
                                 .hidePopups = false});
    // Tag and date change only the asset in memory. The callback, which is saveAndClose_ when the
    // menu made this command, comes last so that it covers both.
    std::erase(asset_->tags, kDraft);
    asset_->added = Clock::LocalNow();
    onDone_();
}

bool UnpublishFurniture::Visible() const { return IsFinished(*asset_, false); }

// The tag is added only if it is absent. An asset added 5 days ago is dated back to 31 days, while
// one of 40 days keeps its date. Both changes come before onDone, as in publishing.
void UnpublishFurniture::Click() {
    ConfirmLoss("#Unpublish", "#Unpublish", [asset = asset_, onDone = onDone_] {
        Unite(asset->tags, {kDraft});
        // It no longer counts as new.
        if (const int64_t now = Clock::LocalNow(); now - asset->added <= 30 * Clock::kTicksPerDay)
            asset->added = now - 31 * Clock::kTicksPerDay;
        onDone();
    });
}

}  // namespace app
