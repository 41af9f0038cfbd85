/*
 * Keeps catalog items as files below the authoring folder and brings the running catalog into step
 * with them. A save turns custom images into files, writes the definition and its record, lists
 * the item, sees to its thumbnails and writes again what that changed. Items can share a folder,
 * so deleting, moving and naming pictures first consult the text of the neighbours' definitions.
 * File paths are derived from the asset's id, which therefore has to stay as it is until its files
 * have moved. Saving and downloading report failure by throwing AssetFailure; a refused deletion
 * shows a notice, a refused move is logged.
 */
#include "app/asset_editor/model/BuiltinAssetStorage.h"

#include <algorithm>

#include "app/asset_editor/import/ModelUploader.h"
#include "app/asset_editor/import/ThumbnailRenderer.h"
#include "app/asset_editor/model/Answer.h"
#include "app/server/assets/AssetInfoStorage.h"
#include "app/server/assets/FurnitureAssetHelper.h"
#include "app/server/downloads/DownloadManager.h"
#include "app/server/downloads/UrlHelper.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/catalog/AssetSettings.h"
#include "document/catalog/EntityStorage.h"
#include "document/catalog/FurnitureCatalog.h"
#include "document/catalog/ItemCards.h"
#include "document/core/CacheProvider.h"
#include "document/core/SerializationHelper.h"
#include "document/core/TextureUtils.h"
#include "document/storage/CustomImages.h"
#include "engine/base/Regex.h"
#include "engine/resources/Archive.h"
#include "engine/resources/Resources.h"

namespace app {

namespace {

const Path& Root() { return AssetSettings::AuthoringFolder(); }
// From a path of the catalog.
Path FileOf(const std::string& path) { return Root() / GetRelativePath("", path); }
// Compares text alone, so links aren't followed. Normalising resolves "..", and the added
// separator keeps "/a/Models2" from passing as below "/a/Models". A folder isn't below itself.
bool IsBelow(const Path& file, const Path& folder) {
    return file.lexically_normal().string().starts_with((folder.lexically_normal() / "").string());
}

// The place is checked before the disk is touched: an id that leads out of the authoring folder
// through ".." ends in an exception, with nothing written.
void Write(const Path& file, std::string_view bytes) {
    if (!IsBelow(file, Root()) || !WriteFile(file, bytes)) throw AssetFailure(file.string() + " can't be written");
}

// The ending is added to the whole name: "12.glb" goes with "12.glb.meta", and a folder "12" with
// the "12.meta" beside it.
void DeleteWithCompanion(const Path& path) {
    DeleteFileOrFolder(path);
    DeleteFileOrFolder(path.string() + ".meta");
}

// The address and the title are taken by value because they must outlive the wait. `bytes` is a
// reference, so the caller has to keep its string alive until the routine ends; it is set only on
// success.
Routine Fetch(std::string url, std::string what, std::string& bytes) {
    if (!UrlHelper::IsUrl(url)) throw AssetFailure(what + " failed: there is no address");
    const Answer<Ref<WebRequest>> request;
    DownloadManager::DownloadAsap(url, request.Callback());
    co_await request.Wait();
    if (ErrorHelper::ProcessWebError(**request, what)) throw AssetFailure(what + " failed");
    bytes = (*request)->Answer();
}

// The catalog reads the file, and lists the item under its tags.
void List(const std::string& id, const Ref<Entity>& entity) {
    // The mapping holds file names, hence the ".xml", while the storage goes by the bare id.
    const auto mark = [&](const char* key, bool isListed) {
        isListed ? EntityStorage::TagMapping().Add(key, id + ".xml")
                 : EntityStorage::TagMapping().Remove(key, id + ".xml");
    };
    // Draft and published exclude each other here. Erasing the tag first covers both directions: a
    // draft loses it, and any other item has it once however often it is saved.
    const bool isDraft = entity->HasTag(BuiltinAssetStorage::DraftAssetTag);
    std::erase(entity->tags, EntityStorage::PublishedTag);
    if (!isDraft) entity->AddTag(EntityStorage::PublishedTag);
    // The former entry has to go before the new one is stored, since both have the same id and the
    // reverse order would remove what was just saved.
    EntityStorage::Instance().DeleteEntity(id, true);
    EntityStorage::Instance().SaveEntity(id, entity);
    ItemCards::Instance().Changed(id);
    // The empty key takes drafts as well. The other two leave them out, so a draft tagged as new
    // isn't listed as new until it is published.
    mark("", true);
    mark(EntityStorage::IsNewTag, !isDraft && entity->HasTag(EntityStorage::IsNewTag));
    mark(EntityStorage::PublishedTag, !isDraft);
}

void Unlist(const std::string& id, bool silent) {
    EntityStorage::Instance().DeleteEntity(id, silent);
    EntityStorage::TagMapping().Remove("", id + ".xml");
}

}  // namespace

bool BuiltinAssetStorage::Supported() { return AssetSettings::SupportsBuiltinAssets(); }

void BuiltinAssetStorage::ListAuthored() {
    Resources::Mount(Root());
    MakeFolder(Resources3dsMaxPath());
    for (const Path& file : ListFiles(Root() / "Models", true)) {
        // A definition without its record beside it is passed over, which also leaves out other
        // XML files that happen to lie there.
        if (file.extension() != ".xml" || !FileExists(AssetInfoStorage::GetPathByXml(file))) continue;
        const Path path = file.lexically_relative(Root());
        if (const auto entity = EntityStorage::Instance().GetFile(path)) List(entity->path, entity);
    }
}

// Tries three places in turn. For the root "/w/a/b/c/d" these are "/w/resources/3dsmax" if it
// exists, then the folder named in "/w/a/Render/config.ms", then "/w/a/b/c/model-sources". The
// last two are returned without a look at the disk, which is why CheckValid tests the result.
Path BuiltinAssetStorage::Resources3dsMaxPath() {
    std::error_code error;
    const Path root = std::filesystem::weakly_canonical(Root(), error);
    if (const Path usual = (root / "../../../../resources/3dsmax").lexically_normal(); FolderExists(usual))
        return usual;
    const std::string settings = ReadFile(root / "../../../Render/config.ms").value_or("");
    if (const auto named = Regex(R"re(maxModelsFolder\s*=\s*"([^"]+)")re").Find(settings)) return named->Group(1);
    return root.parent_path() / "model-sources";
}

// Saving and TakeModel pass a callback that throws, so they can ignore the result; other callers
// have to look at it. The callback may be empty.
bool BuiltinAssetStorage::CheckValid(const Failed& onError) {
    const Path folder = Resources3dsMaxPath();
    if (AssetSettings::IsAuthoring() && FolderExists(folder)) return true;
    if (onError)
        onError("Unable to find 3ds Max folder: " + folder.string() + " (fix BuiltinAssetStorage.Resources3dsMaxPath)");
    return false;
}

Ref<Asset> BuiltinAssetStorage::CreateAsset() {
    // These two numbers are neither handed out nor counted towards the highest. With the ids 12
    // and 8524 the next is 13; with 8523 the search steps over both and arrives at 8526.
    const auto isSkipped = [](int number) { return number == 8524 || number == 8525; };
    int number = 0;
    // An id that isn't a number counts as 0 and so has no influence.
    for (const std::string_view id : EntityStorage::IdMapping().Keys())
        if (const int each = ParseInt(id).value_or(0); !isSkipped(each)) number = std::max(number, each);
    // The folders are checked too, because sources or files can lie on disk under a number that
    // the index doesn't know.
    do ++number;
    while (isSkipped(number) || FolderExists(Resources3dsMaxPath() / ToText(number)) ||
           FolderExists(Root() / "Models/Imports" / ToText(number)));
    // Nothing is written yet, so the number isn't reserved: a second call before this asset is
    // saved gives the same one.
    const auto asset = Make<Asset>();
    asset->id = Concat("Models/Imports/", number, "/", number);
    asset->tags = {DraftAssetTag};
    return asset;
}

std::vector<Ref<Asset>> BuiltinAssetStorage::GetAssets(bool unprocessedOnly) {
    std::vector<Ref<Asset>> assets;
    if (!Supported()) return assets;
    // List gives the published tag just to items without the draft tag, so an item it has listed
    // turns up in one of the two rounds, not in both.
    for (const char* tag : {DraftAssetTag, EntityStorage::PublishedTag})
        for (const auto& entity : EntityStorage::Instance().Get({tag}, false, true))
            if (const auto item = FurnitureCatalog::ItemOf(entity);
                item && (!unprocessedOnly || FurnitureAssetHelper::GetAssetStatus(*item) != AssetStatus::Ready))
                assets.push_back(Make<Asset>(item));
    return assets;
}

// ---- Its files ----

std::string BuiltinAssetStorage::Name() const { return Path(asset_.id).filename().string(); }
Path BuiltinAssetStorage::Folder() const { return (Root() / asset_.id).parent_path(); }
std::string BuiltinAssetStorage::XmlPath() const { return Root() / (asset_.id + ".xml"); }
Path BuiltinAssetStorage::ShadowPath() const { return Folder() / "Model" / (Name() + "_shadow.jpg"); }
// The variation holds the catalog's path, such as one ending in "red.jpg"; the file on disk has
// ".bytes" after that.
Path BuiltinAssetStorage::ThumbnailFile(const AssetVariation& variation) {
    return FileOf(variation.thumbnail + ".bytes");
}

std::string BuiltinAssetStorage::PictureName(const std::string& variationId) const {
    // The neighbours' text is in lower case, so the id is lowered for the search; the name
    // returned keeps its case. For item 12, "Red" becomes "12_Red" when a neighbour has a
    // variation "red" or a picture "red.jpg". "Red/Blue" becomes "12_Red_Blue" in any case, since
    // a slash would lead into another folder.
    const std::string neighbours = Neighbours(), id = ToLower(variationId);
    const bool isTaken = Contains(neighbours, " id=\"" + id + "\"") || Contains(neighbours, "/" + id + ".jpg\"");
    return isTaken || Contains(id, "/") ? Name() + "_" + Replaced(variationId, "/", "_") : variationId;
}

std::string BuiltinAssetStorage::GetTempThumbnailPath(const std::string& variationId) const {
    return "Thumbnail/" + AbstractAssetStorage::GetTempThumbnailPath(PictureName(variationId));
}

Path BuiltinAssetStorage::ResourcesMaxFilePath() const {
    const std::string base = Resources3dsMaxPath() / Name() / Name();
    // A .max file wins over the other formats; among those, the order of the supported formats
    // decides.
    for (const std::string& format : ModelUploader::SupportedFileFormats)
        if (!FileExists(base + ".max") && FileExists(base + "." + format)) return base + "." + format;
    return base + ".max";
}

// Delete and MoveAsset read an empty result as having the folder to themselves and then treat it
// as a whole. The text is gathered anew at each call, so it reflects the definitions of that
// moment, and whatever is sought in it must be in lower case.
std::string BuiltinAssetStorage::Neighbours() const {
    std::string text;
    const std::string folder = Path(asset_.id).parent_path();
    // Definitions in subfolders don't count as neighbours, nor do the records, whose ids end in
    // "_meta".
    for (const std::string& id : Resources::List(folder, Resources::Kind::Text))
        if (id != asset_.id && Path(id).parent_path() == folder && !id.ends_with("_meta"))
            text += ToLower(Resources::Read(id).value_or(""));
    return text;
}

std::map<Path, bool> BuiltinAssetStorage::OwnFiles() const {
    const std::string neighbours = Neighbours(), own = ToLower(asset_.ToXml(false).value_or(""));
    // The quote or slash in front and the quote behind make the whole file name match: "2.glb"
    // isn't found in "Model/12.glb".
    const auto names = [](const std::string& text, const std::string& name) {
        return Contains(text, "\"" + ToLower(name) + "\"") || Contains(text, "/" + ToLower(name) + "\"");
    };
    std::map<Path, bool> files;
    // These belong to the item by their name, without its definition having to mention them. One
    // below "Model" that the definition does mention gets its mark anew in the next loop.
    for (const Path& file : {Path(XmlPath()), AssetInfoStorage::GetPath(asset_.id), ShadowPath(),
                             Folder() / "Model" / (Name() + "_ao.txt")})
        if (FileExists(file)) files[file] = false;
    for (const Path& file : ListFiles(Folder() / "Model", true))
        if (names(own, file.filename())) files[file] = names(neighbours, file.filename());
    for (const Path& file : ListFiles(Folder() / "Thumbnail")) {
        // Two endings come off: "red.jpg.bytes" gives the picture "red.jpg" and the id "red". A
        // picture named "12_red.jpg" matches no variation id and is recognised by the definition
        // naming it.
        const std::string picture = file.stem(), id = Path(picture).stem();
        if (asset_.FindVariation(id) || names(own, picture))
            files[file] = names(neighbours, id) || names(neighbours, picture);
    }
    return files;
}

std::map<Path, int64_t> BuiltinAssetStorage::GetUnusedFiles() const {
    // The bare name is sought anywhere in the text, which errs towards keeping: "wood.jpg" counts
    // as used when a definition names "oakwood.jpg". Models, records of materials and shadows are
    // left out whether named or not.
    const std::string definitions = ToLower(asset_.ToXml(false).value_or("")) + Neighbours();
    std::map<Path, int64_t> files;
    for (const Path& file : ListFiles(Folder() / "Model", true)) {
        const std::string name = ToLower(file.filename().string());
        const auto endsIn = [&](const char* end) { return name.ends_with(end); };
        if (std::ranges::none_of(std::array{".meta", ".fbx", ".glb", ".txt", ".mat", "_shadow.jpg"}, endsIn) &&
            !Contains(definitions, name))
            files[file] = FileSize(file);
    }
    return files;
}

std::map<Path, std::string> BuiltinAssetStorage::GetFbxFiles() const {
    std::map<Path, std::string> files;
    // Each model is read into memory whole; one that can't be read is still listed, with empty
    // bytes.
    for (const Path& file : ListFiles(Folder() / "Model", true))
        if (const std::string kind = ToLower(file.extension().string()); kind == ".fbx" || kind == ".glb")
            files[file] = ReadFile(file).value_or("");
    return files;
}

void BuiltinAssetStorage::DeleteFiles(const std::vector<Path>& files) {
    for (const Path& file : files) DeleteWithCompanion(file);
    Resources::Mount(Root());
}

// ---- Saving ----

bool BuiltinAssetStorage::IsSaved() const {
    // The index finds by the last part of the id, which items in different folders may share, so
    // the full path is compared as well.
    return std::ranges::count(EntityStorage::IdMapping().Find(Name()), asset_.id + ".xml") > 0;
}

Routine BuiltinAssetStorage::Saving() {
    CheckValid([](const std::string& error) { throw AssetFailure(error); });
    asset_.OnPropertyChanged();
    // Has to come before the definition is written, so that this names the files in the folder and
    // not the entries of the cache.
    TakeCustomImages();
    SaveXml();
    // The definition is already on disk by now, so a rendering that fails doesn't lose the edit.
    // An abstract picture isn't rendered, as TakeCustomImages has made its thumbnail from the
    // image itself.
    if (!asset_.furnitureInfo->IsAbstractPicture()) co_await ThumbnailRenderer::MakeThumbnails(&asset_);
    else if (asset_.GetStatus() == AssetStatus::BundleReady)
        asset_.SetStatus(AssetStatus::Ready);  // it is its own thumbnail
    // Written a second time for the status and the thumbnails that changed since the first.
    SaveXml();
}

// The checks all come before the first write, so a refused save leaves the former files as they
// were.
void BuiltinAssetStorage::SaveXml() {
    if (!AssetSettings::IsAuthoring()) throw AssetFailure("The catalog's items are changed only with --authoring");
    if (asset_.HasForeignParts()) throw AssetFailure("This item has parts that the editor would lose");
    asset_.OnPropertyChanged();
    const auto xml = asset_.ToXml(true);
    if (!xml || !asset_.furnitureInfo) throw AssetFailure("The item can't be written");
    Write(XmlPath(), *xml);
    // A missing folder of sources doesn't stop the definition from being written; Saving is
    // stricter and asks CheckValid first.
    if (FolderExists(Resources3dsMaxPath())) MakeFolder(Resources3dsMaxPath() / Name());
    // The record is needed beside the definition: ListAuthored ignores an item that lacks it at
    // the next start.
    if (!AssetInfoStorage::Save(asset_.id, false, asset_.metaInfo))
        throw AssetFailure("The item's record can't be written");
    Resources::Mount(Root());
    EntityStorage::Instance().GetFile(asset_.id + ".xml");  // now, so that it isn't read over what follows
    List(asset_.id, asset_.furnitureInfo->entity);
}

void BuiltinAssetStorage::TakeCustomImages() {
    constexpr int kThumbnailSide = 512;
    for (const auto& variation : asset_.variations)
        for (AssetMaterial& material : variation->materialsData) {
            const std::string path = material.materialData ? TextOf(material.materialData->texturePath) : "";
            // Other textures, and custom images whose bytes the cache no longer has, keep their
            // path.
            const auto bytes = CustomImages::IsCustomImagePath(path) ? CacheProvider::GetItem(path) : std::nullopt;
            if (!bytes) continue;
            std::string name = Path(path.substr(CustomImages::kPrefix.size())).filename();
            // For item 12, "oak.png" becomes "12_oak.png" when a neighbour names a file "oak.png",
            // so that the neighbour's texture isn't painted over.
            if (Contains(Neighbours(), "\"" + ToLower(name) + "\"")) name = Name() + "_" + name;
            Write(Folder() / "Model" / name, *bytes);
            // The data is held by reference and may be shared; the copy confines the new path to
            // this slot.
            material.materialData = Clone(material.materialData);
            material.materialData->texturePath = name;
            // Such an item is its own thumbnail, reduced to the side above where it is larger.
            // JPEG has no transparency, hence the conversion to RGB.
            if (asset_.furnitureInfo && asset_.furnitureInfo->IsAbstractPicture()) {
                const auto picture =
                    TextureUtils::ResizeLargeTexture(TextureUtils::LoadFromBytes(*bytes, path), kThumbnailSide);
                SaveThumbnail(*variation, TextureUtils::SaveAsJpeg(TextureUtils::ConvertToRGB(picture)), false);
            }
            auto& names = asset_.metaInfo->customImages;
            if (std::ranges::count(names, name) == 0) names.push_back(name);
        }
}

// ---- The model ----

void BuiltinAssetStorage::PrepareUpload(const Path& folder, const Path& model) {
    // For item 12, "chair.fbx" becomes "12.fbx" if that is the model, and a .max file becomes
    // "12.max"; the rest keep their names. An existing file isn't replaced, so of several .max
    // files one gets the name.
    for (const Path& file : ListFiles(folder))
        if (const Path named = folder / (Name() + file.extension().string());
            (file == model || file.extension() == ".max") && !FileExists(named))
            RenameFile(file, named);
    WriteFile(folder / "debug", "");  // tells the service to keep that name
}

// Both downloads finish before anything on disk changes, so a failed one leaves the present model
// and sources alone. The definition isn't written here: the new model path lasts only once the
// asset is saved.
Routine BuiltinAssetStorage::TakeModel(std::string bundleUrl, std::string sourceUrl) {
    CheckValid([](const std::string& error) { throw AssetFailure(error); });
    std::string bundle, source;
    co_await Fetch(bundleUrl, "Download asset model", bundle);
    co_await Fetch(sourceUrl, "Download asset source", source);

    // The old sources go only when the new ones lie beside them.
    const TemporaryFolder work;
    // The fresh and the old folder are siblings of the final one, so that plain renames suffice to
    // exchange them.
    const Path sources = Resources3dsMaxPath() / Name(), fresh = sources.string() + "." + NewGuid(),
               old = fresh.string() + ".old";
    if (!WriteFile(work / "source.zip", source) || !Archive::Unpack(work / "source.zip", fresh))
        throw AssetFailure("The model's sources can't be unpacked");
    // The marker that PrepareUpload adds for the service doesn't belong among the sources.
    DeleteFileOrFolder(fresh / "debug");
    if ((FolderExists(sources) && !RenameFile(sources, old)) || !RenameFile(fresh, sources))
        throw AssetFailure("The model's sources can't be replaced");
    DeleteFileOrFolder(old);
    Write(Folder() / "Model" / (Name() + ".glb"), bundle);
    // Relative to the item's folder, as MoveAsset expects when it looks for the model.
    asset_.model = "Model/" + Name() + ".glb";
}

// ---- Pictures ----

void BuiltinAssetStorage::SaveThumbnail(AssetVariation& variation, const std::string& jpgBytes, bool isTempThumbnail) {
    const std::string temporary = GetTempThumbnailPath(variation.id);
    const std::string path = isTempThumbnail ? temporary : "Thumbnail/" + PictureName(variation.id) + ".jpg";
    // Must come before the write: for a temporary thumbnail it is the very file written next. For
    // a final one it clears away the temporary picture that this replaces.
    DeleteWithCompanion(Folder() / (temporary + ".bytes"));
    Write(Folder() / (path + ".bytes"), jpgBytes);
    variation.thumbnail = asset_.furnitureInfo ? asset_.furnitureInfo->entity->ResolveFilePath(path) : "";
    // A temporary picture leaves the mark in place, since the final one is still to come.
    if (!isTempThumbnail) variation.isThumbnailDirty = false;
}

// Finishes without waiting for anything. It changes the variation in memory and leaves the
// definition unsaved.
Routine BuiltinAssetStorage::SaveTempThumbnail(Ref<AssetVariation> variation, std::string jpgBytes) {
    co_return SaveThumbnail(*variation, jpgBytes, true);
}

Routine BuiltinAssetStorage::SaveThumbnailsAndShadow(OrderedMap<std::string> variationThumbnailUrls,
                                                     std::string shadowUrl,
                                                     std::function<void(const std::string&)> onThumbnailSaved) {
    std::string bytes;
    // A shadow already on disk is kept, so a new one arrives only after DeleteShadow.
    if (!shadowUrl.empty() && !ShadowRendered()) {
        co_await Fetch(shadowUrl, "Download asset thumbnail", bytes);
        Write(ShadowPath(), bytes);
    }
    // Walks a copy of the list, which keeps the loop and its variations valid if the asset's own
    // list changes during a download.
    for (const auto variations = asset_.variations; const auto& variation : variations) {
        const std::string url = variationThumbnailUrls.Get(variation->id);
        // A final picture on disk with no temporary one beside it counts as done, so a repeated
        // run fetches just what is left.
        if (url.empty() || (!HasTempThumbnail(*variation) && FileExists(ThumbnailFile(*variation)))) continue;
        co_await Fetch(url, "Download asset thumbnail", bytes);
        SaveThumbnail(*variation, bytes, false);
        // Saved after each picture, so that an interruption keeps those that have arrived; the
        // callback therefore hears of a variation whose definition is already written.
        SaveXml();
        if (onThumbnailSaved) onThumbnailSaved(variation->id);
    }
}

// ---- Deleting and moving ----

void BuiltinAssetStorage::Delete(Done onDeleted) {
    if (!AssetSettings::IsAuthoring() || !FileExists(XmlPath()))
        return NotificationBox::Show(I18n::Translate("#DeleteModelError"), true);
    // Alone in its folder, the item takes the folder with it. Otherwise only files that no
    // neighbour names are deleted.
    if (Neighbours().empty()) DeleteWithCompanion(Folder());
    else
        for (const auto& [file, isShared] : OwnFiles())
            if (!isShared) DeleteWithCompanion(file);
    const Path sources = Resources3dsMaxPath() / Name();
    if (FolderExists(sources)) DeleteFileOrFolder(sources);
    else Log::Warning("Unable to find 3ds Max model folder: " + sources.string());
    Resources::Mount(Root());
    Unlist(asset_.id, false);
    if (onDeleted) onDeleted();
}

std::string BuiltinAssetStorage::GetFixedAssetId(const FurnitureInfo* furnitureInfo) const {
    // Takes off the item's folder and its name: "Models/Imports/12/12" gives "Models/Imports".
    const auto groupOf = [](const std::string& id) {
        return Path(Replaced(id, "\\", "/")).parent_path().parent_path().string();
    };
    const std::string own = groupOf(asset_.id), other = furnitureInfo ? groupOf(furnitureInfo->id) : "";
    const std::string target = other.empty() ? own : other, rest = "/" + Name() + "/" + Name();
    // Item 12 goes from "Models/Imports" to "Models/Beds/12/12" when the other item is
    // "Models/Beds/7/7". Within the same group the path stays, which keeps an item in a shared
    // folder, such as "Models/Imports/5/12", where it is.
    const std::string path = target == own ? Replaced(asset_.id, "\\", "/") : target + rest;
    if (asset_.brand != "Ikea") return Replaced(path, ".ikea/", "/");
    // The group with the brand's ending is chosen only if that folder exists already; the item
    // then gets a folder of its own name there. For other brands the line above takes the ending
    // off.
    return !Contains(path, ".ikea/") && FolderExists(Root() / (target + ".ikea")) ? target + ".ikea" + rest : path;
}

void BuiltinAssetStorage::CorrectAssetId(const FurnitureInfo* furnitureInfo) {
    const std::string id = GetFixedAssetId(furnitureInfo), old = asset_.id;
    // The move comes first, while the id still leads to the old files. If it is refused, the
    // catalog and the asset remain unchanged. The sources go by the item's name, which stays the
    // same, so they needn't move.
    if (id == old || !MoveAsset(id)) return;
    Unlist(old, true);
    asset_.id = id;
    // What it shows lies in the new folder too.
    const std::string from = Path(old).parent_path() / "", to = Path(id).parent_path() / "";
    for (const auto& variation : asset_.variations) variation->thumbnail = Replaced(variation->thumbnail, from, to);
    Guarded("Moving an asset", [&] { SaveXml(); });
    NotificationBox::Show("Asset moved to: " + id);
}

// Leaves the asset's id as it is; on success the caller has to set the new one and save.
bool BuiltinAssetStorage::MoveAsset(const std::string& newAssetId) {
    const Path from = Folder(), to = (Root() / newAssetId).parent_path();
    const auto refuse = [&](const std::string& why) {
        Log::Warning(Concat("Unable to move ", asset_.id, " to ", newAssetId, ": ", why));
        return false;
    };
    if (!IsBelow(from, Root()) || !IsBelow(to, Root()) || !FileExists(XmlPath())) return refuse("it has no files");
    if (!asset_.model.empty() && !FileExists(from / asset_.model)) return refuse("its model is the package's");
    // Looks on disk and in the resources, since the package can have an item at a place where the
    // authoring folder has none.
    if (FolderExists(to) || !Resources::List(Path(newAssetId).parent_path().string()).empty())
        return refuse("that folder is taken");

    if (Neighbours().empty()) {
        if (!MakeFolder(to.parent_path()) || !RenameFile(from, to)) return refuse("its folder can't be moved");
        // The rename has already taken the folder away; what this still removes is the ".meta"
        // file beside its old place.
        DeleteWithCompanion(from);
    } else {
        // Listed once, before anything is copied or deleted, so that both loops work on the same
        // files. Shared ones are copied too, because the item needs them in its new place, but
        // their originals stay for the neighbours.
        const auto files = OwnFiles();
        for (const auto& [file, isShared] : files)
            if (const auto bytes = ReadFile(file); !bytes || !WriteFile(to / file.lexically_relative(from), *bytes)) {
                // The target didn't exist before, so it can be removed whole; no original has been
                // deleted yet.
                DeleteFileOrFolder(to);
                return refuse("its files can't be copied");
            }
        for (const auto& [file, isShared] : files)
            if (!isShared) DeleteWithCompanion(file);
    }
    AssetInfoStorage::MoveCache(asset_.id, newAssetId);
    return true;
}

}  // namespace app
