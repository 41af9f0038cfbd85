#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "app/server/account/AssetMetaInfo.h"
#include "document/catalog/Entity.h"
#include "engine/base/Routine.h"

namespace app {

// The catalog's entities for models that people imported. Their definitions, shadows and pictures come from the import
// service into the cache, in every mode; the catalog lists them only in debug mode. The model itself is fetched when it
// is shown. Who is about to read a project's text does this first:
//
//     co_await UserAssetEntityStorage::DownloadUserAssets(UserAssetEntityStorage::FindUserAssets(text), true, true);
class UserAssetEntityStorage {
public:
    static constexpr char AssetTag[] = "UserAsset";

    // The ids of a project's furniture that can be such assets, each once.
    static std::vector<std::string> FindUserAssets(std::string_view projectXml);
    // Ends when all has come or failed; at once when there is nothing to ask. `fromOpen`: the person waits for it.
    // `force`: also those that are loaded.
    static Routine DownloadUserAssets(std::vector<std::string> ids, bool fromOpen, bool permanent, bool force = false);
    // For good, and by force. `unprocessedOnly`: those that aren't Ready.
    static Routine DownloadUserAssets(const AssetTable& assets, bool unprocessedOnly);

    static Ref<document::Entity> TryGet(const std::string& pathOrId);
    // Those of the profile's table; none outside debug mode.
    static document::EntityList GetAllMy();
    // All that are loaded, by server id.
    static const OrderedMap<Ref<document::Entity>>& UserAssetEntities();

    // Keeps a definition that was saved here, and loads it. False when it couldn't be written or read.
    static bool ForceUpdateXml(const AssetMetaInfo& info, std::string_view xml);
    // The definition at that address came from here: it isn't fetched over what may have been saved since.
    static void MarkAsFetched(const std::string& definitionUrl);
    static Routine UpdateShadow(std::string id, std::string url, bool permanent);
    static void DeleteEntity(const std::string& id);

    // Keys of the cache.
    static std::string GetXmlCachePath(const std::string& id) { return id + ".model.xml"; }
    static std::string GetShadowCachePath(const std::string& id) { return id + "_shadow"; }
};

}  // namespace app
