#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "app/server/account/AssetMetaInfo.h"
#include "engine/base/Files.h"

namespace app {

// "BundleAwaited", and back; letter case counts.
std::string NameOf(AssetStatus status);
std::optional<AssetStatus> ParseAssetStatus(std::string_view name);
// "2021-03-07T14:05:09.0000000+01:00" from local ticks, and back. A text without a zone is local time.
std::string ToRoundTripText(int64_t ticks);
std::optional<int64_t> ParseRoundTripText(std::string_view text);

// The one record of each asset's import, by the asset's id. That of a user's asset lives in the profile's table, that
// of a built-in one in a file beside its definition.
class AssetInfoStorage {
public:
    static constexpr char JsonPathEnd[] = "_meta.json";
    // In the cache: the account's list of models, with which a run begins.
    static constexpr char StoredListKey[] = "UserProfileModels";

    static Path GetPath(const std::string& assetId);
    static Path GetPathByXml(const Path& xmlPath);

    // The first answer for an id stays, also when it was `defaultMetaInfo`. None for an empty id.
    static Ref<AssetMetaInfo> Get(const std::string& assetId, bool isUserAsset,
                                  const Ref<AssetMetaInfo>& defaultMetaInfo = nullptr);
    // `defaultMetaInfo` for a file that is missing, or that can't be read, which is logged.
    static Ref<AssetMetaInfo> LoadAssetInfo(const Path& path, const Ref<AssetMetaInfo>& defaultMetaInfo);
    // As edited now. False when the file couldn't be written.
    static bool Save(const std::string& assetId, bool isUserAsset, const Ref<AssetMetaInfo>& info);
    static void MoveCache(const std::string& oldAssetId, const std::string& newAssetId);

    // Writes down which earlier uploads it replaces, for the application may end before it is converted.
    static void SaveReplaced(const AssetMetaInfo& info);

    // An item that never had a model goes on as the upload that is to bring it one. Rooms, projects and lists may know
    // it by the id from before: whoever has an id from there asks for the one that it has now.
    static void SaveSuccessor(const std::string& id, const std::string& successor);
    static std::string CurrentId(const std::string& id);

    // ---- A user's assets that have no model yet ----
    // The service doesn't know them, so the account's list lacks them: this device remembers them.
    static bool IsTemporary(std::string_view assetId) { return assetId.starts_with("temp"); }
    static void AddTemporaryTo(AssetTable& table);
    // Takes any of the user's assets out of the profile's table.
    static void Remove(const std::string& assetId);
};

}  // namespace app
