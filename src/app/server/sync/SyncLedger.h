#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace app {

// Which version of each project the backend has got from this device, or has given it: the project's own time then, by
// its server id; of a deleted one, when that was. A project whose time is another one has changes that exist only here.
// Lasts through restarts.
class SyncLedger {
public:
    static std::optional<int64_t> VersionOf(const std::string& remoteId);
    static void Note(const std::string& remoteId, int64_t updated);
    static void Forget(const std::string& remoteId);

    // The times of the uploads from that project folder, and of its deletion, since the last one that got an answer.
    // The backend may have each of them, or not.
    static std::vector<int64_t> Unanswered(const std::string& folder);
    static void NoteUpload(const std::string& folder, int64_t updated);
    static void NoteAnswer(const std::string& folder);
};

}  // namespace app
