#include "app/server/assets/UserAssetEntityStorage.h"

#include <algorithm>
#include <set>

#include "app/server/account/UserProfile.h"
#include "app/server/assets/AssetInfoStorage.h"
#include "app/server/assets/ImportServiceApi.h"
#include "app/server/downloads/ImagesApi.h"
#include "app/server/downloads/UrlHelper.h"
#include "document/catalog/AssetDefinition.h"
#include "document/catalog/AssetSettings.h"
#include "document/catalog/EntityStorage.h"
#include "document/core/CacheProvider.h"
#include "document/core/TextureUtils.h"
#include "document/core/XmlHelper.h"
#include "document/storage/CustomImages.h"
#include "engine/base/PerRun.h"
#include "engine/base/Regex.h"
#include "engine/resources/Pictures.h"

namespace app {

using namespace document;

namespace {

using Storage = UserAssetEntityStorage;

OrderedMap<Ref<Entity>>& Entities() {
    static PerRun<OrderedMap<Ref<Entity>>> entities;
    return *entities;
}

// The cached text stays as it is. False when there is none, or it is damaged.
bool LoadEntities(const AssetMetaInfo& info, const OrderedMap<std::string>& thumbs = {}) {
    const std::string key = Storage::GetXmlCachePath(info.serverId);
    pugi::xml_document document;
    if (!CacheProvider::Exists(key)) return false;
    const pugi::xml_node root = AssetDefinition::Parse(document, CacheProvider::GetItem(key).value_or(""), key);
    if (!root) return false;

    auto tags = Split(root.attribute("Tags").value(), ",");
    if (std::ranges::count(tags, Storage::AssetTag) == 0) tags.push_back(Storage::AssetTag);
    std::erase(tags, "Debug");
    XmlHelper::SetAttribute(root, "Tags", Join(tags, ","));
    XmlHelper::SetAttribute(root, "Added", ToRoundTripText(info.lastEdited).substr(0, 10));
    for (const pugi::xml_node variation : root.child("Variations").children())
        if (const std::string* thumbnail = thumbs.Find(variation.attribute("Id").value()))
            XmlHelper::SetAttribute(variation, "Thumbnail", *thumbnail);

    const auto item = AssetDefinition::ItemOf(root, info.serverId);
    if (item) Entities().Set(info.serverId, item->entity);
    return bool(item);
}

// An empty entry under its address says that the one under the key came from there.
bool IsFetched(const std::string& url, const std::string& key, bool permanent) {
    return CacheProvider::Exists(url, permanent) && CacheProvider::Exists(key, permanent);
}

void Keep(const std::string& url, const std::string& key, std::string_view bytes, bool permanent) {
    permanent |= CacheProvider::Exists(key, true);
    if (CacheProvider::SaveItem(key, bytes, permanent)) CacheProvider::SaveItem(url, "", permanent);
}

// `answer` stays empty after a failure.
Routine Fetch(std::string url, std::string what, std::string& answer) {
    const auto finished = std::make_shared<Ref<WebRequest>>();
    DownloadManager::Download(url, [finished](Ref<WebRequest> request) { *finished = std::move(request); });
    co_await Until([finished] { return bool(*finished); });
    if (!ErrorHelper::ProcessWebError(**finished, Concat("Failed downloading user asset ", what, ", url:", url)))
        answer = (*finished)->Answer();
}

// What the tasks of one download have in common.
struct Progress {
    int running = 0;
    std::vector<std::string> customImages;
};

Routine UpdateXml(ConversionTask task, Ref<AssetMetaInfo> info, bool permanent, std::shared_ptr<Progress> progress) {
    const std::string key = Storage::GetXmlCachePath(task.id);
    if (!UrlHelper::IsUrl(task.definition)) co_return;
    if (!IsFetched(task.definition, key, permanent)) {
        std::string xml;
        co_await Fetch(task.definition, "xml", xml);
        // A broken answer in the cache would never be asked for again.
        pugi::xml_document document;
        const auto root = xml.empty() ? pugi::xml_node() : AssetDefinition::Parse(document, xml, task.definition);
        if (!root || !AssetDefinition::ItemOf(root, task.id)) co_return;
        std::ranges::copy(CustomImages::FindCustomImages(xml), std::back_inserter(progress->customImages));
        Keep(task.definition, key, xml, permanent);
    }
    LoadEntities(*info, task.thumbs);
}

Routine Counted(Routine work, std::shared_ptr<Progress> progress) {
    struct Count {
        int& running;
        ~Count() { --running; }
    } count{++progress->running};
    co_await std::move(work);
}

// What isn't in the account's list is somebody else's, and finished, or waits for whoever is signed in next.
Ref<AssetMetaInfo> RecordOf(const std::string& id) {
    const auto foreign = Make<AssetMetaInfo>();
    foreign->serverId = id;
    if (!AssetInfoStorage::IsTemporary(id)) foreign->status = AssetStatus::Ready;
    return AssetInfoStorage::Get(id, true, foreign);
}

Routine ProcessUserAssetTasks(ImportServiceApi::Tasks tasks, bool fromOpen, bool permanent) {
    const auto progress = std::make_shared<Progress>();
    for (const auto& [id, task] : tasks) {
        if (task.id.empty()) continue;
        const auto info = RecordOf(task.id);
        info->lastEdited = task.updated;
        info->bundlePath = UrlHelper::IsUrl(task.BundleAddress()) ? task.BundleAddress() : "";
        if (task.definition.empty()) ErrorHelper::LogError("Task definition IsNullOrEmpty for " + task.id);
        StartRoutine(ServerApi::Host(), Counted(UpdateXml(task, info, permanent, progress), progress));
        StartRoutine(ServerApi::Host(), Counted(Storage::UpdateShadow(task.id, task.shadow, permanent), progress));
    }
    while (progress->running > 0) co_await NextFrame();
    if (!progress->customImages.empty())
        co_await ImagesApi::DownloadCustomImages(progress->customImages, fromOpen, permanent);
}

}  // namespace

std::vector<std::string> Storage::FindUserAssets(std::string_view projectXml) {
    static const auto* attribute = new Regex(R"re(FurnitureId="((?:temp-)?\w+)")re");
    std::vector<std::string> ids;
    std::set<std::string> seen;
    for (const auto& match : attribute->FindAll(projectXml))
        if (const std::string id = AssetInfoStorage::CurrentId(match.Group(1)); seen.insert(id).second)
            ids.push_back(id);
    return ids;
}

Routine Storage::DownloadUserAssets(std::vector<std::string> ids, bool fromOpen, bool permanent, bool force) {
    // Older projects name the catalog's items by such ids too.
    std::erase_if(ids, [&](const std::string& id) {
        return (!force && Entities().Has(id)) || EntityStorage::IdMapping().Has(id);
    });
    if (ids.empty()) co_return;
    // What an earlier run has fetched will do for those who can't wait for the service.
    for (const std::string& id : ids)
        if (!Entities().Has(id) && CacheProvider::Exists(GetXmlCachePath(id))) LoadEntities(*RecordOf(id));
    ImportServiceApi::Tasks tasks;
    if (ServerApi::HasBackend())
        co_await ImportServiceApi::RequestTasks(ids, [&](const auto& answer) {
            for (const auto& [id, task] : answer.value_or(ImportServiceApi::Tasks())) tasks.Set(id, task);
        });
    co_await ProcessUserAssetTasks(std::move(tasks), fromOpen, permanent);
    for (const std::string& id : ids)
        if (!Entities().Has(id)) ErrorHelper::LogError("Unable to find user asset, id:" + id);
}

Routine Storage::DownloadUserAssets(const AssetTable& assets, bool unprocessedOnly) {
    std::vector<std::string> ids;
    for (const auto& [id, info] : assets)
        if (!(unprocessedOnly && info->status == AssetStatus::Ready) && !AssetInfoStorage::IsTemporary(id))
            ids.push_back(info->serverId);
    return ids.empty() ? Routine() : DownloadUserAssets(std::move(ids), false, true, true);
}

// Only making models needs debug mode: a room shows the same to everybody.
Ref<Entity> Storage::TryGet(const std::string& pathOrId) {
    if (const auto info = UserProfile::Current().assets.Get(pathOrId); info && !Entities().Has(pathOrId))
        LoadEntities(*info);
    return Entities().Get(pathOrId);
}

EntityList Storage::GetAllMy() {
    EntityList entities;
    if (AssetSettings::SupportsUserAssets())
        for (const auto& [id, info] : UserProfile::Current().assets)
            if (auto entity = TryGet(id)) entities.push_back(std::move(entity));
    return entities;
}

const OrderedMap<Ref<Entity>>& Storage::UserAssetEntities() { return Entities(); }

bool Storage::ForceUpdateXml(const AssetMetaInfo& info, std::string_view xml) {
    return CacheProvider::SaveItem(GetXmlCachePath(info.serverId), xml, true) && LoadEntities(info);
}

void Storage::MarkAsFetched(const std::string& definitionUrl) {
    if (UrlHelper::IsUrl(definitionUrl)) CacheProvider::SaveItem(definitionUrl, "", true);
}

Routine Storage::UpdateShadow(std::string id, std::string url, bool permanent) {
    if (id.empty() || !UrlHelper::IsUrl(url) || IsFetched(url, GetShadowCachePath(id), permanent)) co_return;
    std::string bytes;
    co_await Fetch(url, "shadow", bytes);
    if (const auto picture = bytes.empty() ? nullptr : Pictures::Decode(bytes, url); picture && !picture->IsEmpty())
        Keep(url, GetShadowCachePath(id), TextureUtils::SaveAsPng(TextureUtils::ConvertToARGB(picture)), permanent);
}

void Storage::DeleteEntity(const std::string& id) { Entities().Remove(id); }

}  // namespace app
