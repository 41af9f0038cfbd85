/*
 * Keeps a user's own model in step between the import service, the profile's list and the local
 * cache. Saving writes a temporary item only locally; otherwise it sends the pictures or the
 * definition, writes the XML and then submits the status. UpdateServerId moves the asset to the id
 * of a new upload and notes the old one in replacedIds, which TakeModel later has deleted from the
 * service. Routines can outlast a sign-out, so SaveXml and UpdateServerId check the owner before
 * they write.
 */
#include "app/asset_editor/model/UserAssetStorage.h"

#include "app/asset_editor/import/ThumbnailRenderer.h"
#include "app/asset_editor/model/Answer.h"
#include "app/server/account/UserProfile.h"
#include "app/server/assets/AssetInfoStorage.h"
#include "app/server/assets/ImportServiceApi.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/catalog/AssetSettings.h"
#include "document/catalog/FurnitureCatalog.h"
#include "document/core/CacheProvider.h"

namespace app {

namespace {

// Takes only an id, so it must run while the caller still has the old one: both cache paths are
// derived from it.
void ForgetItem(const std::string& id) {
    AssetInfoStorage::Remove(id);
    UserAssetEntityStorage::DeleteEntity(id);
    CacheProvider::RemoveItem(UserAssetEntityStorage::GetXmlCachePath(id));
    CacheProvider::RemoveItem(UserAssetEntityStorage::GetShadowCachePath(id));
}

}  // namespace

bool UserAssetStorage::Supported() { return AssetSettings::SupportsUserAssets(); }

Ref<Asset> UserAssetStorage::CreateAsset() {
    const auto asset = Make<Asset>();
    // The ticks are cut to 32 bits, so ids can repeat or hold a minus sign: 4294967297 gives
    // "temp1". An id that the profile already has is passed over by counting one tick on.
    for (int64_t ticks = Clock::UtcNow(); asset->id.empty() || UserProfile::Current().assets.Has(asset->id); ++ticks)
        asset->id = asset->metaInfo->serverId = Concat("temp", int32_t(ticks));
    asset->tags = {AssetTag};
    return asset;
}

std::vector<Ref<Asset>> UserAssetStorage::GetAssets(bool unprocessedOnly) {
    std::vector<Ref<Asset>> assets;
    // Entries that the catalog can't find are left out, so the result may be shorter than the
    // profile's table.
    for (const auto& [id, info] : UserProfile::Current().assets)
        if (!unprocessedOnly || info->status != AssetStatus::Ready)
            if (const auto item = FurnitureCatalog::ItemOf(UserAssetEntityStorage::TryGet(id)))
                assets.push_back(Make<Asset>(item, info));
    return assets;
}

bool UserAssetStorage::IsSaved() const { return UserProfile::Current().assets.Has(asset_.id); }

Routine UserAssetStorage::Saving() {
    // A temporary id has no upload behind it, so nothing is sent.
    if (AssetInfoStorage::IsTemporary(asset_.id)) co_return SaveXml();
    // An order for pictures takes the definition along. Without one, other devices need it all the same.
    if (ThumbnailRenderer::Due(asset_).empty()) co_await ThumbnailRenderer::SendDefinition(&asset_);
    else co_await ThumbnailRenderer::MakeThumbnails(&asset_);
    // After the waits on purpose: the owner is checked again here, and a failure throws before
    // Submit can tell the service about it.
    SaveXml();
    co_await Submit();
}

void UserAssetStorage::CheckOwner() const {
    // A sign-out alone does no harm: the same user may be back, and an asset begun without a user
    // has an empty owner_ that fits whoever is there. Only another user id after a sign-out
    // throws.
    if (signOuts_ != UserProfile::SignOuts() && !owner_.empty() && owner_ != UserProfile::Current().ServerUserId())
        throw AssetFailure("Its owner has signed out");
}

void UserAssetStorage::SaveXml() {
    CheckOwner();
    asset_.OnPropertyChanged();
    const auto xml = asset_.id.empty() ? std::nullopt : asset_.ToXml(false);
    // The order matters: the profile's info is saved only once the XML is written, so a failed
    // write adds no entry without a definition. An asset without an id has no XML and fails here
    // too.
    if (!xml || !UserAssetEntityStorage::ForceUpdateXml(*asset_.metaInfo, *xml) ||
        !AssetInfoStorage::Save(asset_.id, true, asset_.metaInfo))
        throw AssetFailure("The item can't be written");
}

Routine UserAssetStorage::Submit() {
    // Both callbacks feed one answer, and a text that isn't empty is the error.
    const Answer<std::string> error;
    ImportServiceApi::SubmitUserModel(*asset_.metaInfo, !isSubmitted_, std::bind_front(error.Callback(), ""),
                                      error.Callback());
    co_await error.Wait();
    if (!(*error).empty()) throw AssetFailure(*error);
    // Set only after success, so that a failed first submission is sent as a first one again.
    isSubmitted_ = true;
}

void UserAssetStorage::Delete(Done onDeleted) {
    // The Ref keeps the asset alive until the service has answered.
    const auto deleted = [this, asset = Ref(&asset_), onDeleted] {
        Forget();
        if (onDeleted) onDeleted();
    };
    // Nothing to delete at the service, so the local data goes at once and onDeleted runs before
    // this returns.
    if (!IsSaved() || AssetInfoStorage::IsTemporary(asset_.id)) return deleted();
    ImportServiceApi::DeleteUserModel(asset_.id, [deleted, id = asset_.id](bool success, int status) {
        // On failure the local data stays and onDeleted isn't called, so the item can be deleted
        // again.
        if (!success || status != 200) return NotificationBox::Show(I18n::Translate("#DeleteModelError"), true);
        Log::Info("Model " + id + " deleted from account");
        deleted();
    });
}

// Reads the id, the bundle path and the variations of the asset as they are now, so it has to run
// before any of them is replaced.
void UserAssetStorage::Forget() {
    ForgetItem(asset_.id);
    CacheProvider::RemoveItem(asset_.metaInfo->bundlePath + ".manifest");
    for (const auto& variation : asset_.variations) CacheProvider::RemoveItem(GetTempThumbnailPath(variation->id));
}

bool UserAssetStorage::UpdateServerId(const std::string& serverId) {
    if (serverId == asset_.metaInfo->serverId) return false;
    CheckOwner();
    // A new object instead of a change to the old one: whoever still holds the old info goes on
    // seeing the old serverId.
    const auto info = Make<AssetMetaInfo>();
    info->serverId = serverId;
    info->replacedIds = asset_.metaInfo->replacedIds;
    const bool hadModel = asset_.GetStatus() > AssetStatus::BundleError || !asset_.metaInfo->bundlePath.empty();
    // This and the next steps look the asset up by its old id, so they must come before asset_.id
    // changes.
    if (IsSaved() && !hadModel) AssetInfoStorage::SaveSuccessor(asset_.id, serverId);
    // A temporary item leaves nothing to delete at the service. A saved upload does, and is
    // queued: with "A" in replacedIds and "B" as the present id, a change to "C" leaves "A" and
    // "B" in the list.
    if (AssetInfoStorage::IsTemporary(asset_.id)) Forget();
    else if (IsSaved()) info->replacedIds.push_back(asset_.id);
    // The next model brings its own pictures. Who places it before it is converted would look for these in it.
    for (const auto& variation : asset_.variations)
        std::erase_if(variation->materialsData, [](const AssetMaterial& material) {
            return material.materialData && Contains(TextOf(material.materialData->texturePath), "/Model/");
        });
    asset_.id = serverId;
    asset_.metaInfo = info;
    AssetInfoStorage::SaveReplaced(*info);
    // The new id is unknown to the account's list, so the next Submit counts as a first one.
    isSubmitted_ = false;
    return true;
}

Routine UserAssetStorage::TakeModel(std::string, std::string) {
    // The new model has arrived, so the uploads it replaces are no longer needed. The deletions
    // run on by themselves; this doesn't wait for them.
    DeleteReplaced(asset_.metaInfo);
    co_return;
}

void UserAssetStorage::DeleteReplaced(const Ref<AssetMetaInfo>& info) {
    // Loops over a copy, since the answers erase from the list itself.
    for (const std::string& id : std::vector(info->replacedIds))
        ImportServiceApi::DeleteUserModel(id, [id, info](bool success, int status) {
            // 404 means that it is gone already, which is as good as deleted. After another
            // failure the id stays in the list, and the next call tries it again.
            if (!success && status != 404) return;
            AssetInfoStorage::Remove(id);
            std::erase(info->replacedIds, id);
            AssetInfoStorage::SaveReplaced(*info);
        });
}

Routine UserAssetStorage::SaveTempThumbnail(Ref<AssetVariation> variation, std::string jpgBytes) {
    const Answer<std::optional<ConversionTask>> task;
    ImportServiceApi::SubmitTempThumbnail(jpgBytes, asset_.id, variation->id, task.Callback());
    co_await task.Wait();
    // No task and a task without this variation's picture both end as an empty url; the old
    // thumbnail then stays.
    const std::string url = *task ? (*task)->thumbs.Get(variation->id) : "";
    if (url.empty()) {
        NotificationBox::Show(Concat("Unable to upload temporary thumbnail ", asset_.id, "@", variation->id), true);
        co_return;
    }
    // Removed under the old url before the new one is set. The bytes are then stored under the new
    // url, and this order keeps them even if both urls are the same.
    CacheProvider::RemoveItem(variation->thumbnail);
    CacheProvider::SaveItem(variation->thumbnail = url, jpgBytes, true);
}

Routine UserAssetStorage::SaveThumbnailsAndShadow(OrderedMap<std::string> variationThumbnailUrls, std::string shadowUrl,
                                                  std::function<void(const std::string&)>) {
    co_await UserAssetEntityStorage::UpdateShadow(asset_.id, shadowUrl, true);
    // Only a changed url drops the cached picture. A variation that the map doesn't name keeps its
    // thumbnail.
    for (const auto& variation : asset_.variations)
        if (const std::string* url = variationThumbnailUrls.Find(variation->id); url && *url != variation->thumbnail)
            CacheProvider::RemoveItem(std::exchange(variation->thumbnail, *url));
}

std::string UserAssetStorage::GetTempThumbnailPath(const std::string& variationId) const {
    return Concat(ImportServiceApi::FilesUrl(), "/", asset_.id, "/",
                  AbstractAssetStorage::GetTempThumbnailPath(variationId));
}

// The cache may hold that of an earlier order: only the task can tell.
bool UserAssetStorage::ShadowRendered() const { return false; }

}  // namespace app
