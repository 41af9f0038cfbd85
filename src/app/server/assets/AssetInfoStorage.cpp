/*
 * Keeps one import record for an asset id in memory, and finds it in the profile, in a file beside
 * the definition or in the caller's default. The device's cache holds what must outlast a run
 * besides: the ids of models that the service doesn't know yet, the uploads that a model replaces,
 * and the present id for each earlier one. A lookup changes the state, since it keeps what it
 * finds. Save goes the other way: it puts the record into its lasting place first and into memory
 * last.
 */
#include "app/server/assets/AssetInfoStorage.h"

#include <algorithm>
#include <map>
#include <nlohmann/json.hpp>

#include "app/server/account/UserProfile.h"
#include "document/catalog/AssetSettings.h"
#include "document/core/CacheProvider.h"
#include "engine/base/PerRun.h"
#include "engine/base/Regex.h"

namespace app {

using namespace document;

namespace {

// In the order of AssetStatus: NameOf takes the status as an index, and ParseAssetStatus makes a
// status of the position. A new status needs its name at the same place.
constexpr std::array<std::string_view, 7> kStatusNames = {
    "Empty", "BundleAwaited", "BundleError", "BundleReady", "ThumbnailsAwaited", "ThumbnailsError", "Ready"};
constexpr char kTemporaryIds[] = "temporary-models", kReplaced[] = "replaced-models",
               kSuccessors[] = "successors-of-models";
constexpr int64_t kTicksPerMinute = Clock::kTicksPerSecond * 60;

std::map<std::string, Ref<AssetMetaInfo>>& AssetCache() {
    static PerRun<std::map<std::string, Ref<AssetMetaInfo>>> cache;
    return *cache;
}

// Each account has a list of its own, and so has who isn't signed in.
std::string TemporaryKey() {
    const UserProfile& profile = UserProfile::Current();
    const bool hasAccount = profile.IsAuthenticated() && !profile.ServerUserId().empty();
    return hasAccount ? Concat(kTemporaryIds, "-", profile.ServerUserId()) : kTemporaryIds;
}

// Reading may also write: after a sign-in, the list from before is joined to the account's own.
std::vector<std::string> TemporaryIds() {
    const std::string key = TemporaryKey();
    const auto read = [](const std::string& list) {
        return Split(CacheProvider::Exists(list) ? CacheProvider::GetItem(list).value_or("") : "", ",", false);
    };
    std::vector<std::string> ids = read(key);
    if (key == kTemporaryIds) return ids;
    // What was made before the sign-in is theirs.
    if (const auto before = read(kTemporaryIds); !before.empty()) {
        ids.insert(ids.end(), before.begin(), before.end());
        // The old list goes only once the joined one is saved. If saving fails, both stay stored,
        // the caller still gets all the ids, and the next call tries again.
        if (CacheProvider::SaveItem(key, Join(ids, ","), true)) CacheProvider::RemoveItem(kTemporaryIds);
    }
    return ids;
}

// Whatever is stored under the key, the result is an object, so callers may look up and erase
// members at once. A missing item gives an empty one.
Json StoredObject(const char* key) {
    const auto text = CacheProvider::Exists(key) ? CacheProvider::GetItem(key) : std::nullopt;
    const Json object = ParseJson(text.value_or(""));
    return object.is_object() ? object : Json::object();
}

// Lists of ids, by the id of the model that replaces them.
Json StoredReplaced() { return StoredObject(kReplaced); }

// The present id, by each from before. In memory, for every look into the catalog asks.
Json& Successors() {
    static PerRun<Json> successors;
    // Null means not loaded yet. StoredObject never returns null, so even an empty list is read
    // from the cache only once in a run.
    if (successors->is_null()) *successors = StoredObject(kSuccessors);
    return *successors;
}

bool ListTemporary(const std::string& id, bool isListed) {
    auto ids = TemporaryIds();
    // Erasing first serves both cases: removal is done with it, and an id that is listed again
    // moves to the end instead of standing there twice.
    std::erase(ids, id);
    if (isListed) ids.push_back(id);
    return CacheProvider::SaveItem(TemporaryKey(), Join(ids, ","), true);
}

std::string ToJson(const AssetMetaInfo& info) {
    using Ordered = nlohmann::ordered_json;
    // An empty text is written as null.
    const auto text = [](const std::string& value) { return value.empty() ? Ordered() : Ordered(value); };
    // The ordered type keeps the members in this sequence. The replace handler puts a substitute
    // character for bytes that are no valid UTF-8, where dump would otherwise throw.
    return Ordered{{"ServerId", text(info.serverId)},
                   {"Status", NameOf(info.status)},
                   {"StatusText", text(info.statusText)},
                   {"BundlePath", text(info.bundlePath)},
                   {"LastEdited", ToRoundTripText(info.lastEdited)},
                   {"MaxPolyCount", info.maxPolyCount},
                   {"FbxPolyCount", info.fbxPolyCount},
                   {"CustomImages", info.customImages}}
        .dump(-1, ' ', false, Ordered::error_handler_t::replace);
}

// Throws for what isn't an object, for an unknown status and for an image name that is no text;
// LoadAssetInfo catches it. A missing status keeps the default of a new record, and an unreadable
// time becomes 0.
Ref<AssetMetaInfo> FromJson(const Json& json) {
    if (!json.is_object()) throw std::runtime_error("it is no JSON object");
    const auto info = Make<AssetMetaInfo>();
    const auto status = json.contains("Status") ? ParseAssetStatus(JsonText(json, "Status")) : info->status;
    if (!status) throw std::runtime_error("there is no status " + JsonText(json, "Status"));
    info->status = *status;
    info->serverId = JsonText(json, "ServerId");
    info->statusText = JsonText(json, "StatusText");
    info->bundlePath = JsonText(json, "BundlePath");
    info->lastEdited = ParseRoundTripText(JsonText(json, "LastEdited")).value_or(0);
    info->maxPolyCount = JsonInt(json, "MaxPolyCount");
    info->fbxPolyCount = JsonInt(json, "FbxPolyCount");
    for (const Json& name : JsonMember(json, "CustomImages")) info->customImages.push_back(name.get<std::string>());
    return info;
}

}  // namespace

std::string NameOf(AssetStatus status) { return std::string(kStatusNames[size_t(status)]); }

std::optional<AssetStatus> ParseAssetStatus(std::string_view name) {
    const auto found = std::ranges::find(kStatusNames, name);
    return found == kStatusNames.end() ? std::nullopt : std::optional(AssetStatus(found - kStatusNames.begin()));
}

std::string ToRoundTripText(int64_t ticks) {
    const DateParts at = Clock::Split(ticks);
    char text[64];
    const int length = std::snprintf(text, sizeof text, "%04d-%02d-%02dT%02d:%02d:%02d.%07d", at.year, at.month, at.day,
                                     at.hour, at.minute, at.second, at.ticks);
    // The offset is what local time is ahead of UTC, in minutes: 14:05 here and 13:05 in UTC give
    // 60, written "+01:00". The sign is written apart, so -90 becomes "-01:30". Ticks of 0 get no
    // zone, and so are read back without any shift.
    if (const int offset = ticks > 0 ? int((ticks - Clock::ToUtc(ticks)) / kTicksPerMinute) : 0; ticks > 0)
        std::snprintf(text + length, 16, "%c%02d:%02d", offset < 0 ? '-' : '+', std::abs(offset) / 60,
                      std::abs(offset) % 60);
    return text;
}

std::optional<int64_t> ParseRoundTripText(std::string_view text) {
    static const auto* form =
        new Regex(R"(^([0-9]{4})-(0[1-9]|1[0-2])-(0[1-9]|[12][0-9]|3[01])T([01][0-9]|2[0-3]):([0-5][0-9]):([0-5][0-9]))"
                  R"((?:\.([0-9]+))?(Z|([+-][01][0-9]):([0-5][0-9]))?$)");
    const auto match = form->Find(text);
    if (!match) return {};
    const auto number = [&](size_t group) { return std::atoi(match->Group(group).c_str()); };
    // The pattern lets the year 0000 through, which is raised to 1. The fraction is filled up or
    // cut to seven digits, so stoi can't overflow; without a fraction it is 0.
    const int64_t ticks = Clock::Join({std::max(1, number(1)), number(2), number(3), number(4), number(5), number(6),
                                       std::stoi((match->Group(7) + "0000000").substr(0, 7))});
    if (match->Group(8).empty()) return ticks;
    // Hours carry their own sign, minutes take it from the text: "-03:30" gives -180 - 30 = -210.
    // After "Z" both groups are empty and the offset is 0.
    const int offset = number(9) * 60 + (match->Group(9).starts_with('-') ? -number(10) : number(10));
    // The text's offset leads to UTC, and from there to the local time of this device, which may
    // lie in another zone. The result isn't let below 0.
    return std::max<int64_t>(0, Clock::ToLocal(ticks - offset * kTicksPerMinute));
}

Path AssetInfoStorage::GetPath(const std::string& assetId) {
    return AssetSettings::AuthoringFolder() / (assetId + JsonPathEnd);
}

// The record lies beside the definition: "chair.xml" has "chair_meta.json".
Path AssetInfoStorage::GetPathByXml(const Path& xmlPath) {
    return xmlPath.parent_path() / (xmlPath.stem().string() + JsonPathEnd);
}

// Asks the memory, then the profile or, while authoring, the file, and last the default. When all
// of them have nothing, nothing is kept, so a later call searches again.
Ref<AssetMetaInfo> AssetInfoStorage::Get(const std::string& assetId, bool isUserAsset,
                                         const Ref<AssetMetaInfo>& defaultMetaInfo) {
    if (assetId.empty()) return nullptr;
    if (const auto known = AssetCache().find(assetId); known != AssetCache().end()) return known->second;
    Ref<AssetMetaInfo> info;
    if (isUserAsset) info = UserProfile::Current().assets.Get(assetId);
    else if (AssetSettings::IsAuthoring()) info = LoadAssetInfo(GetPath(assetId), nullptr);
    // The assignment is meant: the default becomes the record. For a user's asset it is then given
    // the replaced ids that SaveReplaced wrote down, which a fresh record can't know.
    if (!info && (info = defaultMetaInfo) && isUserAsset) {
        const Json lists = StoredReplaced();
        for (const Json& id : JsonMember(lists, assetId))
            if (id.is_string()) info->replacedIds.push_back(id.get<std::string>());
    }
    return info ? AssetCache()[assetId] = info : nullptr;
}

// A missing file is no error and isn't logged. What FromJson throws ends here, so callers need not
// catch it.
Ref<AssetMetaInfo> AssetInfoStorage::LoadAssetInfo(const Path& path, const Ref<AssetMetaInfo>& defaultMetaInfo) {
    try {
        if (const auto text = ReadFile(path)) return FromJson(ParseJson(*text));
    } catch (const std::exception& error) {
        ErrorHelper::LogError(Concat("Unable to parse asset meta, path:", path.string(), ", exception:", error.what()));
    }
    return defaultMetaInfo;
}

// Every step that can fail comes before the record enters the profile's table or the memory. False
// also means an empty id, no record, or a temporary id that couldn't be listed on the device. The
// time of the edit is set on the caller's record even then.
bool AssetInfoStorage::Save(const std::string& assetId, bool isUserAsset, const Ref<AssetMetaInfo>& info) {
    if (assetId.empty() || !info) return false;
    info->lastEdited = Clock::LocalNow();
    if (!isUserAsset && !WriteFile(GetPath(assetId), ToJson(*info))) return false;
    if (isUserAsset && IsTemporary(assetId) && !ListTemporary(assetId, true)) return false;
    if (isUserAsset) UserProfile::Current().assets.Set(assetId, info);
    AssetCache()[assetId] = info;
    return true;
}

void AssetInfoStorage::SaveReplaced(const AssetMetaInfo& info) {
    Json lists = StoredReplaced();
    lists.erase(info.serverId);
    // The new list takes the place of those of the models it replaces. When C replaces A and B,
    // the entry of B, which held A, goes, and C holds both.
    for (const std::string& id : info.replacedIds) lists.erase(id);
    if (!info.replacedIds.empty()) lists[info.serverId] = info.replacedIds;
    if (lists.empty()) CacheProvider::RemoveItem(kReplaced);
    else CacheProvider::SaveItem(kReplaced, lists.dump(), true);
}

void AssetInfoStorage::SaveSuccessor(const std::string& id, const std::string& successor) {
    Json& all = Successors();
    // Earlier ids are pointed at the newest one, so that chains don't arise: with temp1 leading to
    // a, a step from a to b leaves both temp1 and a leading to b. CurrentId relies on this, for it
    // looks just once.
    for (Json& each : all)
        if (each == id) each = successor;
    all[id] = successor;
    CacheProvider::SaveItem(kSuccessors, all.dump(), true);
}

std::string AssetInfoStorage::CurrentId(const std::string& id) {
    const std::string successor = JsonText(Successors(), id);
    return successor.empty() ? id : successor;
}

// The record moves as it is, in place of the one under the new id. If the old id has no record,
// the new id still loses its own, and the next Get searches afresh.
void AssetInfoStorage::MoveCache(const std::string& oldAssetId, const std::string& newAssetId) {
    auto moved = AssetCache().extract(oldAssetId);
    AssetCache().erase(newAssetId);
    if (moved) AssetCache()[newAssetId] = moved.mapped();
}

void AssetInfoStorage::AddTemporaryTo(AssetTable& table) {
    for (const std::string& id : TemporaryIds()) {
        // Used only if neither memory nor profile has a record for this id.
        const auto fresh = Make<AssetMetaInfo>();
        fresh->serverId = id;
        table.Set(id, Get(id, true, fresh));
    }
}

void AssetInfoStorage::Remove(const std::string& assetId) {
    UserProfile::Current().assets.Remove(assetId);
    // For other assets the record stays in memory, and Get goes on answering with it.
    if (!IsTemporary(assetId)) return;
    AssetCache().erase(assetId);
    ListTemporary(assetId, false);
}

}  // namespace app
