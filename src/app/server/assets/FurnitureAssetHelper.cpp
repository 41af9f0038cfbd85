/*
 * Answers questions about a catalog item from its import record, with fixed answers for items that
 * have none. Status and last edit come from any record, while bundle and server id leave out
 * published built-in items. It also compares two placed items by what they show, and moves a
 * placed item on to the id that its model has now.
 */
#include "app/server/assets/FurnitureAssetHelper.h"

#include <algorithm>

#include "app/server/api/ServerApi.h"
#include "app/server/assets/AssetInfoStorage.h"
#include "app/server/assets/ImportServiceApi.h"
#include "app/server/assets/UserAssetEntityStorage.h"
#include "document/catalog/AssetSettings.h"
#include "document/catalog/FurnitureCatalog.h"

namespace app {

namespace {

// None for a built-in item where built-in assets aren't supported; the storage isn't even asked
// then.
Ref<AssetMetaInfo> RecordOf(const FurnitureInfo& info) {
    const bool hasRecord = AssetSettings::SupportsBuiltinAssets() || info.IsUserAsset();
    return hasRecord ? AssetInfoStorage::Get(info.id, info.IsUserAsset()) : nullptr;
}

Ref<AssetMetaInfo> RecordOfUnpublished(const FurnitureInfo& info) {
    const auto record = RecordOf(info);
    return record && (info.IsUserAsset() || std::ranges::count(info.Tags(), "Published") == 0) ? record : nullptr;
}

}  // namespace

AssetStatus FurnitureAssetHelper::GetAssetStatus(const FurnitureInfo& info) {
    const auto record = RecordOf(info);
    return record ? record->status : AssetStatus::Ready;
}

std::string FurnitureAssetHelper::GetAssetBundlePath(const FurnitureInfo& info) {
    const auto record = RecordOfUnpublished(info);
    if (!record) return "";
    // A run without the service isn't told the address, but may have the model in its cache.
    const bool isUntold = record->bundlePath.empty() && info.IsUserAsset() && record->status > AssetStatus::BundleError;
    // The rebuilt address is empty as well if the record has no server id.
    return isUntold ? CreateBundlePath(record->serverId) : record->bundlePath;
}

std::string FurnitureAssetHelper::GetAssetServerId(const FurnitureInfo& info) {
    const auto record = RecordOfUnpublished(info);
    return record ? record->serverId : "";
}

int64_t FurnitureAssetHelper::GetAssetLastEdit(const FurnitureInfo& info) {
    const auto record = RecordOf(info);
    return record ? record->lastEdited : 0;
}

bool FurnitureAssetHelper::CanShowInfoDialog(const FurnitureVariationInfo& furnitureVariation) {
    // Relies on the order of AssetStatus: everything from BundleReady on has a model, also when
    // its thumbnails failed. An item without a record counts as Ready.
    return GetAssetStatus(*furnitureVariation.item) > AssetStatus::BundleError;
}

bool FurnitureAssetHelper::ContentEquals(const FurnitureVariationInfo* info, const FurnitureVariationInfo* prevInfo) {
    // Two absent ones are equal; the next check makes a single absent one differ.
    if (info == prevInfo) return true;
    if (!info || !prevInfo || info->id != prevInfo->id || info->item->id != prevInfo->item->id) return false;
    const FurnitureInfo &item = *info->item, &before = *prevInfo->item;
    // The turn that leads from one rotation to the other. Comparing the angles themselves would
    // tell 0 from 360 degrees, though both look the same.
    const Quat turn = glm::inverse(FromEuler(item.rotation)) * FromEuler(before.rotation);
    // The vector part's length is the sine of half the angle, and twice that is nearly the angle
    // while it is small. For larger turns it is too low, but far above the limit: half a turn
    // gives about 115 degrees.
    const float degrees = ToDegrees(2 * glm::length(Vec3(turn.x, turn.y, turn.z)));  // true for small ones
    return item.Size() == before.Size() && glm::distance(item.position, before.position) <= .001f && degrees <= .001f &&
           VectorUtils::Equal(item.scale, before.scale, 1e-4f) &&
           prevInfo->MaterialInfo().ContentEquals(info->MaterialInfo());
}

void FurnitureAssetHelper::FollowToModel(FurnitureVariationInfo& placed) {
    const std::string id = AssetInfoStorage::CurrentId(placed.item->id);
    // None if the id hasn't changed or the new item can't be found. The placed item then stays as
    // it is, and a later call can try again.
    const auto now = id == placed.item->id ? nullptr : FurnitureCatalog::ItemOf(UserAssetEntityStorage::TryGet(id));
    if (!now) return;
    placed.item = now;
    FollowedToModel.Raise();
}

std::string FurnitureAssetHelper::CreateBundlePath(const std::string& serverId) {
    return serverId.empty() ? "" : ImportServiceApi::FilesUrl() + "/" + ServerApi::PathPart(serverId) + ".model.glb";
}

}  // namespace app
