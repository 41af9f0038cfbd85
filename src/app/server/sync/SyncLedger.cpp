/*
 * Keeps a JSON file with one integer version per remote id and, under "uploads", lists of upload
 * times per project folder. The first access reads the file into memory, and every later lookup
 * works on that copy. Whatever changes an entry writes the whole file back at once. An upload's
 * time stays listed until an answer clears its folder's list.
 */
#include "app/server/sync/SyncLedger.h"

#include <algorithm>

#include <nlohmann/json.hpp>

#include "app/server/api/Json.h"
#include "engine/base/Files.h"
#include "engine/base/PerRun.h"

namespace app {

using namespace engine;

namespace {

Path File() { return DataFolder() / "synced.json"; }

Json& Loaded() {
    static PerRun<Json> versions;
    return *versions;
}

Json& Versions() {
    // Null means not read yet; a missing file counts as an empty object.
    if (Loaded().is_null()) Loaded() = ParseJson(ReadFile(File()).value_or("{}"));
    if (!Loaded().is_object()) Loaded() = Json::object();
    return Loaded();
}

void Save() { WriteFile(File(), WriteJson(Versions())); }

// By folder, beside the versions.
Json& Uploads() {
    Json& uploads = Versions()["uploads"];
    if (!uploads.is_object()) uploads = Json::object();
    return uploads;
}

// The last part of the path is the key, so entries still match if the parent folder differs.
std::string NameOf(const std::string& folder) { return Path(folder).filename().string(); }

}  // namespace

std::optional<int64_t> SyncLedger::VersionOf(const std::string& remoteId) {
    const Json& version = JsonMember(Versions(), remoteId);
    return version.is_number_integer() ? std::optional(version.get<int64_t>()) : std::nullopt;
}

void SyncLedger::Note(const std::string& remoteId, int64_t updated) {
    Versions()[remoteId] = updated;
    Save();
}

void SyncLedger::Forget(const std::string& remoteId) {
    // Writes only if something was erased.
    if (Versions().erase(remoteId)) Save();
}

std::vector<int64_t> SyncLedger::Unanswered(const std::string& folder) {
    std::vector<int64_t> times;
    if (const Json& list = JsonMember(Uploads(), NameOf(folder)); list.is_array())
        for (const Json& time : list)
            if (time.is_number_integer()) times.push_back(time.get<int64_t>());
    return times;
}

void SyncLedger::NoteUpload(const std::string& folder, int64_t updated) {
    constexpr size_t kMost = 100;  // without a connection none arrives, but the first may have
    auto times = Unanswered(folder);
    if (std::ranges::count(times, updated)) return;
    // The oldest stays and the second oldest goes: with 1 to 100 listed, adding 101 leaves 1, 3 to
    // 101.
    if (times.size() == kMost) times.erase(times.begin() + 1);
    times.push_back(updated);
    Uploads()[NameOf(folder)] = times;
    Save();
}

void SyncLedger::NoteAnswer(const std::string& folder) {
    // Drops all of the folder's times together, whichever upload was answered.
    if (Uploads().erase(NameOf(folder))) Save();
}

}  // namespace app
