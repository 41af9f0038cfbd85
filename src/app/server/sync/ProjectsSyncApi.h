#pragma once

#include <functional>
#include <string>
#include <unordered_map>
#include <vector>

#include "document/storage/ProjectData.h"
#include "engine/base/Routine.h"

namespace app {

using namespace document;

// A project as the two sides list it to each other.
struct ProjectDataTrimmed {
    std::string id, updated, title;
    bool deleted = false;
};

// Keeps the projects on this device and the account's copies in step. The later version wins, with two exceptions:
// the open project is left alone, and changes that the backend hasn't got are never replaced or deleted. Where both
// sides have changed, both versions stay, as two projects; and who deletes a project deletes the version that they had,
// not what another device has made of it since. Photos take no part.
//
// ProjectsSyncController says when. Each routine calls back once, and stops at its next step after a sign-out.
class ProjectsSyncApi {
public:
    using Progress = std::function<void(const std::string& translatedText)>;
    using Done = std::function<void(bool success)>;

    static std::string SyncUrl();

    // New projects go up, the lists are compared, and what differs travels.
    static Routine Sync(Progress progress, Done callback);
    static Routine CreateNewProjectsOnServer(Progress progress, Done callback);
    // `asked`: the ids that the request named; true: as deleted.
    static Routine ProcessSyncResponse(std::unordered_map<std::string, bool> asked,
                                       std::vector<ProjectDataTrimmed> answer, Progress progress, Done callback);
    // Fetches a project with its models and pictures. `updatedTime`: the server's, UTC ticks.
    static Routine LoadAndSave(std::string remoteId, std::string title, int64_t updatedTime, Done callback);

    // ---- One project, at once ----
    static Routine ProjectSaved(Ref<ProjectData> record, Done callback);
    // Of the version that the server has. Where that is another one by now, it keeps its own.
    static Routine SendPicture(Ref<ProjectData> record);
    // Its marker goes when the server has heard of it.
    static Routine ProjectRemoved(Ref<ProjectData> record, Done callback);
    // Sends what its folder holds now, after any upload of it that is still under way.
    static Routine ProcessProjectChange(Ref<ProjectData> record, Done callback);

    // An upload waits for its answer.
    static bool IsSending();

    // Another device has gone on with the project in that folder, which is open, and of which all has been sent.
    // `updated`: the server's time of it.
    static inline auto& OpenOneIsOld = *new Event<const std::string& /*directoryPath*/, int64_t /*updated*/>();
    // Whether the project in that folder is in the editor, or may be on its way there.
    static inline auto& IsOpen = *new Hook<bool(const std::string& directoryPath)>("ProjectsSyncApi::IsOpen");
};

}  // namespace app
