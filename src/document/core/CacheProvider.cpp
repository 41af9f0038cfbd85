/*
 * Keeps data in files named after a hash of their key, in a temporary store that expires and a
 * permanent one that doesn't. Each store lists its folder when it is built and then answers from
 * the names in memory, so saving, removing and cleaning must change names and files together.
 * CacheProvider reads the temporary store first, then the permanent one.
 */
#include "document/core/CacheProvider.h"

#include "document/core/ErrorHelper.h"
#include "engine/base/Clock.h"
#include "engine/base/PerRun.h"
#include "engine/base/Text.h"
#include "engine/base/UnfinishedWrites.h"

namespace document {

namespace {

// The hash makes a valid file name of fixed length from any key, even an address with slashes; the
// key can't be read back from it.
std::string NameOf(const std::string& key) { return Md5Hex(key) + ".cache"; }

}  // namespace

CacheStorage::CacheStorage(Path folder, int daysBeforeExpires) : folder_(std::move(folder)) {
    // Done before the listing, so that leftovers don't get in as items.
    DeleteUnfinishedWrites(folder_);
    for (const Path& file : ListFiles(folder_)) {
        const int64_t age = Clock::UtcNow() - LastWriteTicks(file);
        // Listed when nothing expires, when young enough, or when deleting failed. With 14 days, a
        // file of exactly that age stays. Age runs from the last write, so saving an item again
        // renews it.
        if (daysBeforeExpires < 0 || age <= daysBeforeExpires * Clock::kTicksPerDay || !DeleteFileOrFolder(file))
            names_.Insert(file.filename().string());
    }
}

Path CacheStorage::GetPathByKey(const std::string& key) const { return folder_ / NameOf(key); }

bool CacheStorage::Exists(const std::string& key) const { return !key.empty() && names_.Contains(NameOf(key)); }

std::optional<std::string> CacheStorage::GetItem(const std::string& key) const {
    if (!Exists(key)) return {};
    auto data = ReadFile(GetPathByKey(key));
    if (!data) ErrorHelper::LogError("file exists in _paths, but not exist on disk, key(Get): " + key);
    return data;
}

bool CacheStorage::SaveItem(const std::string& key, std::string_view data) {
    if (key.empty() || !WriteFile(GetPathByKey(key), data)) return false;
    // Only after the write, so that a failed one doesn't add a name without a file.
    names_.Insert(NameOf(key));
    return true;
}

void CacheStorage::RemoveItem(const std::string& key) {
    if (!Exists(key)) return;
    const Path file = GetPathByKey(key);
    names_.Erase(NameOf(key));
    if (!FileExists(file)) ErrorHelper::LogError("file exists in _paths, but not exist on disk, key(Remove): " + key);
    else DeleteFileOrFolder(file);
}

void CacheStorage::Clean() {
    // Files that this store hasn't listed, such as those another process added since, are left
    // alone.
    for (const Path& file : ListFiles(folder_))
        if (names_.Contains(file.filename().string())) DeleteFileOrFolder(file);
    names_.Clear();
}

namespace {

struct Caches {
    Path cacheFolder = CacheFolder(), dataFolder = DataFolder();
    CacheStorage temporary{CacheFolder() / "Cache", 14}, permanent{DataFolder() / "Cache", -1};
};

Caches& All() {
    static PerRun<std::optional<Caches>> known;
    std::optional<Caches>& caches = *known;
    // The stores remember the folders they were built for; when either changes, both are built
    // again and list their folders anew.
    const bool isThere = caches && caches->cacheFolder == CacheFolder() && caches->dataFolder == DataFolder();
    return isThere ? *caches : caches.emplace();
}

}  // namespace

bool CacheProvider::Exists(const std::string& key, bool permanentOnly) {
    return (!permanentOnly && All().temporary.Exists(key)) || All().permanent.Exists(key);
}

std::optional<std::string> CacheProvider::GetItem(const std::string& key) {
    auto data = All().temporary.GetItem(key);
    return data ? data : All().permanent.GetItem(key);
}

bool CacheProvider::SaveItem(const std::string& key, std::string_view data, bool permanent) {
    return (permanent ? All().permanent : All().temporary).SaveItem(key, data);
}

std::string CacheProvider::GetItemPath(const std::string& key) {
    for (const CacheStorage* cache : {&All().temporary, &All().permanent})
        if (cache->Exists(key)) return cache->GetPathByKey(key).string();
    return key;
}

void CacheProvider::RemoveItem(const std::string& key) {
    // SaveItem writes to one store only, so the same key may lie in both.
    All().temporary.RemoveItem(key);
    All().permanent.RemoveItem(key);
}

void CacheProvider::Clean(bool temporaryOnly) {
    All().temporary.Clean();
    if (!temporaryOnly) All().permanent.Clean();
}

}  // namespace document
