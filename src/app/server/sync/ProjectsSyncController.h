#pragma once

#include <string>

#include "app/ui/AppHooks.h"
#include "document/storage/ProjectData.h"

namespace app {

// Says when projects are synchronised: all of them once a minute while the home screen shows, before one is opened, and
// in the editor after a sleep and while nobody touches it; and each one as soon as it is saved or deleted.
class ProjectsSyncController {
public:
    using SyncStatus = AppHooks::SyncStatus;
    static constexpr int SyncIntervalSeconds = 60;

    // Somebody is signed in.
    static bool SyncAllowed();
    static bool WaitingForSync();
    // Nothing happens while one runs, or where it isn't allowed.
    static void Start();
    // For who is about to open a project: unless the last one has just ended, or there seems to be no connection.
    static void StartForOpening();

    // Pending before the first one, and after one that failed or a change that didn't reach the backend.
    static SyncStatus Status();
    // What the running one does, in words; else empty.
    static const std::string& ProgressText();

    // Before it is written: until the server has got that, it waits for whoever is signed in now.
    static void ProjectChanges(document::ProjectData& record);
    static void ProjectSaved(const Ref<document::ProjectData>& record);
    static void ProjectRemoved(const Ref<document::ProjectData>& record);

    // The account is a new one in the place of one that is gone: the next sync uploads every project anew.
    static void ForgetServerIds(const std::string& formerAccount);
    static bool WaitsForSomebodyElse(const document::ProjectData& record);
};

}  // namespace app
