#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/base/Event.h"

namespace app {

// Saves encoded pictures among the person's own, says so, and a second later shows their folder and runs `action`.
// When one can't be written, that is said instead and nothing follows. Without a picture only `action` runs.
class SavePhotoAction {
public:
    using Action = std::function<void()>;

    static void Run(std::string snapshot, Action action, bool isPng);
    // Each is named with its place in the list; empty ones are left out.
    static void Run(std::vector<std::string> snapshots, Action action, bool isPng);

    // The kind of the room that is viewed, else that of the project, else the one that the gallery shows.
    static std::string GetAlbumName();
    static inline auto& BrowsedRoomType = *new engine::Hook<std::string()>("SavePhotoAction::BrowsedRoomType");
};

}  // namespace app
