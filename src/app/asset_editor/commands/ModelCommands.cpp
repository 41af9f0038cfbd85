/*
 * Runs the commands that replace, reimport, redraw and tidy up an asset's model files. Uploads go
 * through ModelUploader behind a wait popup, which the last callback takes down on success and on
 * failure alike. Reimporting first gets the source as the bytes of an archive, downloaded or
 * packed from local files, and hands them to one shared Upload step. Work that outlasts a click
 * holds a reference to its command or asset. Deleting unused files rests on a list that Refresh
 * rebuilds, and that needs built-in storage, which Init checks first.
 */
#include "app/asset_editor/commands/ModelCommands.h"

#include "app/asset_editor/import/AssetProcessor.h"
#include "app/asset_editor/import/ModelUploader.h"
#include "app/asset_editor/import/ThumbnailRenderer.h"
#include "app/asset_editor/model/BuiltinAssetStorage.h"
#include "app/server/assets/ImportServiceApi.h"
#include "app/ui/FileDialog.h"
#include "app/ui/popups/MessageBox.h"
#include "app/ui/popups/NotificationBox.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "document/core/ErrorHelper.h"
#include "document/core/I18n.h"
#include "engine/native/Native.h"
#include "engine/resources/Archive.h"

namespace app {

namespace {

// Null for an asset that is kept in another kind of storage.
BuiltinAssetStorage* FilesOf(Asset& asset) { return dynamic_cast<BuiltinAssetStorage*>(&asset.Storage()); }

// A line such as "Unused: a.png, b.png", or nothing for an empty list, so that the dialog shows no
// bare heading.
std::string Listed(const char* heading, const std::vector<Path>& files) {
    std::vector<std::string> names;
    for (const Path& file : files) names.push_back(file.filename());
    return names.empty() ? "" : heading + Join(names, ", ") + "\n";
}

}  // namespace

// ---- Uploading ----

bool ReplaceAssetModel::CheckFileSize(const Path& file) {
    // The limit is 10 << 20, or 10,485,760 bytes; a file of exactly that size still passes.
    const bool isTooLarge = FileSize(file) > kLargestFile;
    if (isTooLarge) MessageBox::Show("#TooLargeFile", "#ZipOrRemove", nullptr, false);
    return isTooLarge;
}

void ReplaceAssetModel::Click() {
    FileDialog::Open("#ChooseModel", "#ModelFilesFilter", ModelUploader::SupportedFileFormats,
                     [asset = asset_](const Path& file) {
                         // Checked before the wait popup begins, since nothing would take it down
                         // after this return.
                         if (CheckFileSize(file)) return;
                         PleaseWaitPopup::Begin(true);
                         ModelUploader::UploadModel(asset, file, [](const std::string&) { PleaseWaitPopup::End(); });
                     });
}

void ReimportModel::Click() {
    // The command holds itself here, because the download may answer after the dialog and the form
    // have let go of it. Upload ends the wait popup on each of its ways out.
    const auto reimport = [self = Ref(this)] {
        PleaseWaitPopup::Begin(true);
        const std::string& bundle = self->asset_->metaInfo->bundlePath;
        // Without a stored bundle the source is put together from the files beside the definition.
        if (bundle.empty()) self->Upload(self->PackLocalFiles());
        else
            ImportServiceApi::DownloadSource(
                bundle, [self](const std::optional<std::string>& archive) { self->Upload(archive); });
    };
    MessageBox::Show({.title = "#ReimportModel?",
                      .buttons = {DialogButton("Confirm", reimport)},
                      .cancelButton = DialogButton("Cancel"),
                      .hidePopups = false});
}

std::optional<std::string> ReimportModel::PackLocalFiles() const {
    const BuiltinAssetStorage* storage = FilesOf(*asset_);
    if (!storage) return {};
    const Path folder = Path(storage->XmlPath()).parent_path();
    const std::string name = Path(asset_->id).stem();
    // In order of preference: the first that exists is packed. For an id whose stem is "Alba" the
    // second is Alba/Alba.fbx within the asset's folder.
    const std::array models{storage->ResourcesMaxFilePath(), folder / name / (name + ".fbx"), folder / asset_->model};
    const auto model = std::ranges::find_if(models, FileExists);
    // An empty result makes Upload report that the source is missing.
    if (model == models.end()) return {};
    std::vector<Path> files{*model};
    for (const Path& file : ListFiles(folder / "Model")) {
        const std::string own = file.filename(), lower = ToLower(own);
        // The chosen model is in the list already, so other models are left out, as are meta files
        // and names with "_ao" or "_shadow". The endings are compared in lower case, those two
        // marks as written.
        if (!lower.ends_with("fbx") && !lower.ends_with("glb") && !lower.ends_with("meta") && !Contains(own, "_ao") &&
            !Contains(own, "_shadow"))
            files.push_back(file);
    }
    const TemporaryFolder work;
    // One file that can't be copied gives up the whole archive, so a partial source is never
    // uploaded.
    for (const Path& file : files)
        if (const auto bytes = ReadFile(file); !bytes || !WriteFile(work / "files" / file.filename(), *bytes))
            return {};
    return Archive::Pack(work / "files", work / "source.zip") ? ReadFile(work / "source.zip") : std::nullopt;
}

void ReimportModel::Upload(const std::optional<std::string>& archive) {
    // Shared with the upload's callback, so that the folder object lives until the uploader has
    // let go of that callback and not just until this method returns.
    const auto work = std::make_shared<TemporaryFolder>();
    if (!archive || !WriteFile(*work / "source.zip", *archive)) {
        PleaseWaitPopup::End();
        return NotificationBox::Show(I18n::Translate("#ModelSourceMissing"), true);
    }
    ModelUploader::UploadModel(asset_, *work / "source.zip", [work, onDone = onDone_](const std::string& error) {
        PleaseWaitPopup::End();
        if (error.empty()) onDone();
    });
}

// ---- Pictures ----

void ForceRenderThumbnails::Click() {
    // Only sets marks and then runs `onDone_`, which AssetCommand has made callable even if none
    // was given. Without a getter for the current variation, "current" marks nothing, yet
    // `onDone_` still runs.
    const auto mark = [self = Ref(this)](bool all) {
        for (const auto& variation : self->asset_->variations)
            if (all || (self->current_ && variation == self->current_())) variation->SetThumbnailDirty();
        self->onDone_();
    };
    MessageBox::Show({.title = "#RerenderAllThumbs?",
                      .buttons = {DialogButton("#RerenderAll", [mark] { mark(true); }),
                                  DialogButton("#RerenderCurrent", [mark] { mark(false); })},
                      .cancelButton = DialogButton("Cancel"),
                      .hidePopups = false});
}

// False too while the asset has no furniture info, which Visible relies on.
bool ForceRenderShadow::StandsOnFloor() const {
    const auto& item = asset_->furnitureInfo;
    return item && item->IsFloorFurniture() && !item->IsOpening();
}

void ForceRenderShadow::Click() {
    // Visible has the same test, but the asset may have changed since it was last asked.
    if (!StandsOnFloor())
        return MessageBox::Show("Not floor furniture", "Should be floor furniture to render shadow", nullptr, false);
    ThumbnailRenderer::RequestShadowRender(asset_, onDone_, [](const std::string& error) {
        NotificationBox::Show("Unable to request shadow render " + error, true);
    });
}

// ---- DeleteUnusedFiles ----

void DeleteUnusedFiles::Init() {
    // Refresh and Click use the storage without a check of their own, so a command without it
    // stays hidden and never subscribes.
    if (!FilesOf(*asset_)) return SetVisible(false), ErrorHelper::LogError("_assetStorage is invalid");
    // Processing can change which files are in use; news of other assets is ignored.
    AssetProcessor::StatusChanged.Subscribe(*this, [this](const Ref<Asset>& asset) {
        if (asset == asset_) Refresh();
    });
    Refresh();
}

void DeleteUnusedFiles::Refresh() {
    int64_t bytes = 0;
    unused_.clear();
    // For a multiproduct variation the list stays empty, which hides the command.
    if (!asset_->furnitureInfo || !asset_->furnitureInfo->IsMultiproductVariation())
        for (const auto& [file, size] : FilesOf(*asset_)->GetUnusedFiles()) unused_.push_back(file), bytes += size;
    SetVisible(bytes > 0);
    // In whole kilobytes, but at least 1: 300 bytes show as 1, 5000 as 4.
    caption_ = I18n::Translate("#DeleteUnusedFiles", {std::to_string(std::max<int64_t>(1, bytes / 1024))});
}

void DeleteUnusedFiles::Click() {
    if (unused_.empty()) return;
    Refresh();  // the form may have taken one into use since
    static constexpr std::array kPictures{".jpg", ".jpeg", ".png", ".ico", ".tiff", ".gif", ".bmp"};
    const auto models = FilesOf(*asset_)->GetFbxFiles();
    std::vector<Path> inModel, unused;
    for (const Path& file : unused_) {
        // A picture counts as used by a model if its file name occurs in the text that GetFbxFiles
        // gives for one. The extension may be in either case, the name must match exactly.
        const bool isNamed = std::ranges::count(kPictures, ToLower(file.extension().string())) > 0 &&
                             std::ranges::any_of(models, [&](const auto& model) {
                                 return Contains(model.second, file.filename().string());
                             });
        (isNamed ? inModel : unused).push_back(file);
    }
    DialogParameters box{.title = "Delete unused files?",
                         .text = Trimmed(Listed("Unused: ", unused) + Listed("Used in FBX: ", inModel)),
                         .cancelButton = DialogButton("Cancel"),
                         .hidePopups = false,
                         .isVertical = true};
    // The files are copied into the button, as it is pressed after Click has returned. What goes
    // is therefore what the dialog listed, even if `unused_` is rebuilt meanwhile. The Refresh
    // afterwards updates the caption and hides the command when nothing is left.
    const auto offer = [&](const char* caption, const std::vector<Path>& files) {
        box.buttons
            .emplace_back(caption,
                          [self = Ref(this), files] { BuiltinAssetStorage::DeleteFiles(files), self->Refresh(); })
            .isDelete = true;
    };
    // Left out when a model names every one of the files; "Delete All" then covers them.
    if (!unused.empty()) offer("Delete Unused", unused);
    offer("Delete All", unused_);
    box.buttons.emplace_back("Open Folder", [folder = Path(asset_->Storage().XmlPath()).parent_path()] {
        Native::Get().OpenFolder(folder);
    });
    MessageBox::Show(std::move(box));
}

}  // namespace app
