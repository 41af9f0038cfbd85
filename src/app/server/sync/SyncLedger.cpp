#include "app/server/sync/SyncLedger.h"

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
    if (Loaded().is_null()) Loaded() = ParseJson(ReadFile(File()).value_or("{}"));
    if (!Loaded().is_object()) Loaded() = Json::object();
    return Loaded();
}

}  // namespace

std::optional<int64_t> SyncLedger::VersionOf(const std::string& remoteId) {
    const Json& version = JsonMember(Versions(), remoteId);
    return version.is_number_integer() ? std::optional(version.get<int64_t>()) : std::nullopt;
}

void SyncLedger::Note(const std::string& remoteId, int64_t updated) {
    Versions()[remoteId] = updated;
    WriteFile(File(), WriteJson(Versions()));
}

void SyncLedger::Forget(const std::string& remoteId) {
    if (Versions().erase(remoteId)) WriteFile(File(), WriteJson(Versions()));
}

}  // namespace app
