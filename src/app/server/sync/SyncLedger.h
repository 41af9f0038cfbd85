#pragma once

#include <cstdint>
#include <optional>
#include <string>

namespace app {

// Which version of each project the backend has got from this device, or has given it: the project's own time then, by
// its server id. A project whose time is another one has changes that exist only here. Lasts through restarts.
class SyncLedger {
public:
    static std::optional<int64_t> VersionOf(const std::string& remoteId);
    static void Note(const std::string& remoteId, int64_t updated);
    static void Forget(const std::string& remoteId);
};

}  // namespace app
