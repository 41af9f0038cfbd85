#pragma once

#include "document/storage/ProjectStorage.h"
#include "engine/base/Routine.h"

namespace document {

enum class MyProjectType { Room, PendingAndCompletedRender, Render };

// The projects and renders on this device, newest first. Deleted ones that the server still has to delete stand at the
// end.
class MyProjectsStorage {
public:
    using Records = std::vector<Ref<ProjectData>>;

    // Built from the project folders on first use.
    static MyProjectsStorage& Instance();
    // Reads the folders again.
    void Reload() { projects_ = LoadProjectsInfo(); }

    const Records& Projects() const { return projects_; }
    // A record was added, finished as a render or deleted. It may be none.
    Event<Ref<ProjectData>> Changed;

    // The synchronisation with the server. It hears of rooms only.
    static inline auto& SyncAllowed = *new Hook<bool()>("MyProjectsStorage::SyncAllowed");
    static inline auto& ProjectChanges = *new Hook<void(ProjectData&)>("MyProjectsStorage::ProjectChanges");
    static inline auto& ProjectSaved = *new Hook<void(Ref<ProjectData>)>("MyProjectsStorage::ProjectSaved");
    static inline auto& ProjectRemoved = *new Hook<void(Ref<ProjectData>)>("MyProjectsStorage::ProjectRemoved");

    // ---- Saving ----
    // Saves the open project: as itself, as a copy under a free title, or as a snapshot, a copy that is a finished
    // render. Gives the stored record; none when it failed, and then the project still counts as modified.
    Routine Save(Ref<IProjectSession> session, bool isSaveACopy, bool isSnapshot,
                 std::function<void(Ref<ProjectData>)> onSuccess);
    // Writes a record's files and puts it into the list; with `allowOverride` in the place of the same project's
    // record. False when it couldn't be written: the list is then as before.
    bool SaveProjectData(Ref<ProjectData> record, bool allowOverride, bool updateTime);
    // It was changed just now, and stands first again.
    void Resort(const Ref<ProjectData>& record);
    // Of a photo whose picture has come; one that couldn't be written is awaited as before.
    bool SaveRenderedProjectData(Ref<ProjectData> record);

    // ---- Deleting ----
    void Delete(Ref<ProjectData> record, bool force);
    // Without telling the synchronisation. Unless forced, a marker of what the server has stays until it is deleted
    // there too.
    void DeleteProjectData(Ref<ProjectData> record, bool force);

    // ---- Finding; the first in the list, or none ----
    // The room of the same server id, else of the same folder.
    Ref<ProjectData> LookupProjectData(const ProjectData* record) const;
    Ref<ProjectData> LookupProjectData(std::string_view directoryPath) const;
    Ref<ProjectData> LookupProjectDataByTitle(std::string_view title) const;
    Ref<ProjectData> GetProjectById(std::string_view id) const;
    Ref<ProjectData> GetProject(const IProjectData& lookup) const;
    Ref<ProjectData> GetLastProject(MyProjectType type) const;

    // ---- Lists; without deleted records ----
    // An empty room type filters rooms, but not renders.
    Records GetProjects(MyProjectType type, const std::optional<std::string>& roomType) const;
    int64_t GetProjectsUpdatedByType(std::string_view roomType, RenderingStatus status) const;
    // 0: all of them.
    std::vector<std::string> GetProjectsThumbnailsByType(std::string_view roomType, RenderingStatus status,
                                                         int maxCount) const;

    // Without the number at its end, then with the first one that makes it unused.
    std::string GetAvailableProjectTitle(std::string_view title) const;

private:
    static Records LoadProjectsInfo();
    // A new project's files are written to `draft`, which then gets the project's name in one step.
    bool Store(const Ref<ProjectData>& record, bool allowOverride, bool updateTime, const Path& draft);
    static void ResetDuplicateProjectId(const Records& records);
    template <class Predicate>
    Ref<ProjectData> Find(Predicate&& predicate) const;
    void Insert(const Ref<ProjectData>& record);

    Records projects_;
};

}  // namespace document
