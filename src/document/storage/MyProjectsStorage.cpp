/*
 * Keeps the device's projects and renders as one sorted list in memory, in step with their folders
 * on disk. The list is read from the folders on first use; after that a save writes the files
 * first and touches the list only when that worked. The order, live before deleted and newer
 * before older, carries the searches: Find stops at the first match, and Insert finds its place by
 * binary search. A listed record whose time changes therefore has to be taken out and inserted
 * anew. Hooks tell the synchronisation about rooms, and Changed tells other listeners.
 */
#include "document/storage/MyProjectsStorage.h"

#include <algorithm>
#include <set>

#include "document/core/ErrorHelper.h"
#include "document/core/I18n.h"
#include "document/core/ReadingOrder.h"
#include "document/storage/AutosaveStorage.h"
#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"

namespace document {

namespace {

bool IsOfType(const ProjectData& record, MyProjectType type) {
    switch (type) {
        case MyProjectType::Room: return !record.IsPhoto();
        case MyProjectType::PendingAndCompletedRender: return record.IsPhoto();
        case MyProjectType::Render: return record.renderingStatus == RenderingStatus::Complete;
    }
    return false;
}

// Newest first, deleted ones last.
bool IsBefore(const Ref<ProjectData>& a, const Ref<ProjectData>& b) {
    // Pairs compare their first members first, and true is greater than false: a live record of
    // time 10 stands before a deleted one of time 50. Equal records give false both ways, as the
    // binary searches need.
    return std::pair(!a->isDeleted, a->updated) > std::pair(!b->isDeleted, b->updated);
}

// For new projects other than the open one. What is found there was never finished.
Path DraftFolder() { return ProjectStorage::MyProjectsPath() / "_new"; }

// `open`: the title of a project that may not be in the list yet.
std::string FreeTitle(const MyProjectsStorage& list, std::string_view wanted, std::string_view open) {
    std::string title = Trimmed(ToReadingOrder(std::string(wanted)));
    // Takes off trailing digits together with the blanks before them: "Flat 2 3" becomes "Flat 2",
    // then "Flat".
    while (!title.empty() && title.back() >= '0' && title.back() <= '9') {
        title.pop_back();
        title = Trimmed(title);
    }
    if (title.empty()) title = Trimmed(ToReadingOrder(I18n::Translate("Room")));
    std::string free = title;
    // With "Flat" and "Flat 1" in the list the result is "Flat 2". Only rooms count, since the
    // lookup by title passes over photos.
    for (int number = 1; free == open || list.LookupProjectDataByTitle(free); ++number)
        free = title + " " + std::to_string(number);
    return free;
}

}  // namespace

MyProjectsStorage& MyProjectsStorage::Instance() {
    // Made once and never destroyed, so it can still be used while other statics are torn down.
    // Nothing that Reload calls may call Instance, because re-entering a static's initialisation
    // is undefined.
    static auto* storage = [] {
        auto* made = new MyProjectsStorage;
        made->Reload();
        return made;
    }();
    return *storage;
}

MyProjectsStorage::Records MyProjectsStorage::LoadProjectsInfo() {
    Records records;
    const Path all = ProjectStorage::MyProjectsPath();
    if (!FolderExists(all)) return records;
    if (FolderExists(DraftFolder())) DeleteFileOrFolder(DraftFolder());
    for (const Path& folder : ListFolders(all)) {
        if (AutosaveStorage::HoldsCopy(folder) || folder == DraftFolder()) continue;
        ProjectStorage::FinishInterruptedWrites(folder);
        auto record = Make<ProjectData>();
        record->directoryPath = folder.string();
        ProjectStorage::LoadMetadataInfoFromDisk(*record);
        // A render is its picture; without the project it can still be looked at.
        const bool isThere =
            FileExists(record->GetProjectPath()) || (record->IsPhoto() && FileExists(record->GetScreenshotPath()));
        // The deletion mark counts only when the files are gone; a folder that still has its
        // project is live whatever the mark says. A folder with neither is skipped and left on
        // disk.
        record->isDeleted = !isThere && ProjectStorage::IsDeleted(folder);
        if (!isThere && !record->isDeleted) continue;
        // What is left of a room that the server knows is the order to delete it there too.
        if (record->isDeleted && (record->IsPhoto() || record->remoteId.empty())) {
            ProjectStorage::DeleteFiles(folder, false);
            continue;
        }
        // Of two of the same time the later folder stands first.
        records.insert(std::lower_bound(records.begin(), records.end(), record, IsBefore), record);
    }
    ResetDuplicateProjectId(records);
    return records;
}

// The newest room keeps the id; the others go to the server as new projects.
void MyProjectsStorage::ResetDuplicateProjectId(const Records& records) {
    // Photos claim their ids first, so a room with a photo's id loses it even when it is the
    // newest. The list must be sorted already: the first room to insert an id keeps it, so of two
    // with times 300 and 200 the older one is cleared.
    std::set<std::string> taken;
    for (const auto& record : records)
        if (record->IsPhoto()) taken.insert(record->remoteId);
    for (const auto& record : records) {
        if (record->IsPhoto() || record->remoteId.empty() || taken.insert(record->remoteId).second) continue;
        record->remoteId.clear();
        record->updated -= Clock::kTicksPerSecond;  // else the server takes it for the other one, sent again
        ProjectStorage::SaveMetadata(*record);
        ErrorHelper::LogError("duplicate project data id");
    }
}

// ---- Saving ----

Routine MyProjectsStorage::Save(Ref<IProjectSession> session, bool isSaveACopy, bool isSnapshot,
                                std::function<void(Ref<ProjectData>)> onSuccess) {
    if (!session) co_return;
    struct Progress {
        bool isComplete = false;
        Ref<ProjectData> saved;
    };
    // Shared with the callbacks, which may still run after the wait below has ended because the
    // session went away.
    const auto progress = std::make_shared<Progress>();
    const bool isCopy = isSaveACopy || isSnapshot;
    ProjectStorage::BuildProjectData(
        session,
        [=, this](Ref<ProjectData> record, ProjectStorage::Done done) {
            if (isSnapshot && !record->screenshot) return done(false);
            if (isSnapshot) record->renderingStatus = RenderingStatus::Complete;
            if (isCopy) {
                // A photo is called like its project.
                if (!isSnapshot || record->title.empty())
                    record->title = FreeTitle(*this, record->title, record->title);
                // Without a folder and a server id the copy can't be taken for the project it came
                // from.
                record->directoryPath.clear();
                record->remoteId.clear();
            }
            // Where only the view is another one, the project is as old as before, and other devices needn't know.
            const Ref<ProjectData> listed = isCopy ? nullptr : LookupProjectData(record.Get());
            // A room not yet listed, or a session that has changed, counts as news. Otherwise the
            // old time stays and Store is told not to renew it, which also keeps ProjectChanges
            // from being called.
            const bool isNews = !listed || !session || session->IsModified();
            if (!isNews) record->updated = listed->updated;
            // Only the open project itself may use the autosave's folder as its draft; a copy goes
            // through the common one.
            const Path draft = isCopy ? Path() : AutosaveStorage::FolderForFirstSave();
            if (!Store(record, !isCopy, isNews, draft.empty() ? DraftFolder() : draft)) return done(false);
            if (!isCopy && session) {
                // Only after Store has succeeded: a failed save leaves the session modified, and a
                // copy leaves it tied to its own folder.
                session->SetIsModified(false);
                session->SetDirectoryPath(record->directoryPath);
            }
            progress->saved = record;
            done(true);
        },
        [progress](bool) { progress->isComplete = true; }, isSnapshot);
    while (!progress->isComplete && session) co_await EndOfFrame();
    for (int i = 0; i < 3; ++i) co_await EndOfFrame();
    // Called after a failure too, then with none, so the callback has to check its record.
    if (onSuccess) onSuccess(progress->saved);
    if (progress->saved && !progress->saved->IsPhoto()) ProjectSaved(progress->saved);
}

bool MyProjectsStorage::SaveProjectData(Ref<ProjectData> record, bool allowOverride, bool updateTime) {
    return Store(record, allowOverride, updateTime, DraftFolder());
}

bool MyProjectsStorage::Store(const Ref<ProjectData>& record, bool allowOverride, bool updateTime, const Path& draft) {
    const Ref<ProjectData> replaced = allowOverride ? LookupProjectData(record.Get()) : nullptr;
    // Copies, not references: the fields are overwritten below and put back from here when writing
    // fails.
    const auto [path, remoteId, updated] = std::tuple(record->directoryPath, record->remoteId, record->updated);
    record->directoryPath = replaced ? replaced->directoryPath : draft.string();
    if (replaced && record->remoteId.empty()) record->remoteId = replaced->remoteId;
    if (replaced) record->waitsFor = replaced->waitsFor;
    // The hook runs before the files are written, so what it changes in the record is stored with
    // it.
    if (updateTime) record->updated = Clock::UtcNow(), ProjectChanges(*record);

    bool isSaved = ProjectStorage::SaveDocumentAndMetadata(*record) && ProjectStorage::SaveImages(*record);
    if (isSaved && !replaced) {
        do record->directoryPath = (ProjectStorage::MyProjectsPath() / NewGuid()).string();
        while (FolderExists(record->directoryPath));
        isSaved = RenameFile(draft, record->directoryPath);
    }
    if (!isSaved) {
        // Only the common draft is cleared away; when `draft` was the autosave's folder, that one
        // stays.
        if (FolderExists(DraftFolder())) DeleteFileOrFolder(DraftFolder());
        std::tie(record->directoryPath, record->remoteId, record->updated) = std::tie(path, remoteId, updated);
        return false;
    }
    if (replaced) std::erase(projects_, replaced);
    Insert(record);
    if (!replaced) Changed.Raise(record);
    return true;
}

void MyProjectsStorage::Insert(const Ref<ProjectData>& record) {
    // Goes behind records of the same time, and relies on the list being sorted. With times 30,
    // 20, 10 a new record of 20 comes third.
    projects_.insert(std::upper_bound(projects_.begin(), projects_.end(), record, IsBefore), record);
}

void MyProjectsStorage::Resort(const Ref<ProjectData>& record) {
    const Ref<ProjectData> changed = record;  // it may be given as one of the list
    if (std::erase(projects_, changed) > 0) Insert(changed);
}

bool MyProjectsStorage::SaveRenderedProjectData(Ref<ProjectData> record) {
    record->renderingStatus = RenderingStatus::Complete;
    DeleteFileOrFolder(record->GetThumbnailPath());
    // The metadata is saved only after the images, so it can't call a render complete whose
    // picture wasn't written. If either fails, the status in memory goes back to Pending, and
    // Changed is raised all the same.
    const bool isSaved = ProjectStorage::SaveImages(*record) && ProjectStorage::SaveMetadata(*record);
    if (!isSaved) record->renderingStatus = RenderingStatus::Pending;
    Changed.Raise(record);
    return isSaved;
}

// ---- Deleting ----

void MyProjectsStorage::Delete(Ref<ProjectData> record, bool force) {
    DeleteProjectData(record, force);
    if (!record->IsPhoto()) ProjectRemoved(record);
}

void MyProjectsStorage::DeleteProjectData(Ref<ProjectData> record, bool force) {
    // Set before Insert, which goes by it and puts the marker behind the live records.
    record->isDeleted = true;
    record->project.clear();
    record->screenshot = record->thumbnail = {};
    std::erase(projects_, record);
    // Photos leave no marker, and neither does a room while synchronisation isn't allowed.
    const bool isMarker = !force && !record->IsPhoto() && SyncAllowed();
    if (!record->directoryPath.empty()) {
        if (isMarker) ProjectStorage::SaveMetadata(*record);
        ProjectStorage::DeleteFiles(record->directoryPath, isMarker);
    }
    if (isMarker) Insert(record);
    Changed.Raise(record);
}

// ---- Finding ----

template <class Predicate>
Ref<ProjectData> MyProjectsStorage::Find(Predicate&& predicate) const {
    for (const auto& record : projects_)
        if (predicate(*record)) return record;
    return nullptr;
}

Ref<ProjectData> MyProjectsStorage::LookupProjectData(const ProjectData* record) const {
    if (!record) return nullptr;
    if (!record->remoteId.empty())
        if (auto found =
                Find([&](const ProjectData& each) { return !each.IsPhoto() && each.remoteId == record->remoteId; }))
            return found;
    return LookupProjectData(record->directoryPath);
}

Ref<ProjectData> MyProjectsStorage::LookupProjectData(std::string_view path) const {
    if (path.empty()) return nullptr;
    return Find([&](const ProjectData& each) { return !each.IsPhoto() && each.directoryPath == path; });
}

Ref<ProjectData> MyProjectsStorage::LookupProjectDataByTitle(std::string_view title) const {
    if (title.empty()) return nullptr;
    // Deleted markers match as well, so FreeTitle treats their titles as used.
    return Find([&](const ProjectData& each) { return !each.IsPhoto() && each.title == title; });
}

Ref<ProjectData> MyProjectsStorage::GetProjectById(std::string_view id) const {
    // An empty id would otherwise match the first record without a server id.
    if (id.empty()) return nullptr;
    return Find([&](const ProjectData& each) { return each.Id() == id || each.remoteId == id; });
}

Ref<ProjectData> MyProjectsStorage::GetProject(const IProjectData& lookup) const {
    const std::string ids[] = {lookup.Id(), lookup.RemoteId()};
    // Each of the two ids is tried against both ids of a record, and the list's order decides, not
    // which id matched. Empty ones are skipped, or projects unknown to the server would match each
    // other.
    return Find([&](const ProjectData& each) {
        return std::any_of(std::begin(ids), std::end(ids), [&](const std::string& id) {
            return !id.empty() && (each.remoteId == id || each.Id() == id);
        });
    });
}

Ref<ProjectData> MyProjectsStorage::GetLastProject(MyProjectType type) const {
    return Find([&](const ProjectData& each) { return !each.isDeleted && IsOfType(each, type); });
}

// ---- Lists ----

MyProjectsStorage::Records MyProjectsStorage::GetProjects(MyProjectType type,
                                                          const std::optional<std::string>& roomType) const {
    // No room type means no filter. An empty one picks, among rooms, those whose own type is
    // empty, and is ignored for renders.
    const bool isFiltered = roomType && (type == MyProjectType::Room || !roomType->empty());
    Records found;
    for (const auto& record : projects_)
        if (!record->isDeleted && IsOfType(*record, type) && (!isFiltered || record->roomType == *roomType))
            found.push_back(record);
    return found;
}

int64_t MyProjectsStorage::GetProjectsUpdatedByType(std::string_view roomType, RenderingStatus status) const {
    int64_t latest = 0;
    for (const auto& record : projects_)
        if (!record->isDeleted && record->roomType == roomType && record->renderingStatus == status)
            latest = std::max(latest, record->updated);
    return latest;
}

std::vector<std::string> MyProjectsStorage::GetProjectsThumbnailsByType(std::string_view roomType,
                                                                        RenderingStatus status, int maxCount) const {
    std::vector<std::string> paths;
    for (const auto& record : projects_) {
        if (maxCount > 0 && int(paths.size()) > maxCount) break;
        if (record->isDeleted || record->roomType != roomType || record->renderingStatus != status) continue;
        std::string path = record->UpdateThumbnail();
        // Two records with the same thumbnail path give one entry; the second is only logged.
        if (std::find(paths.begin(), paths.end(), path) == paths.end()) paths.push_back(std::move(path));
        else ErrorHelper::LogError("Duplicated project thumbnail:" + path);
    }
    return paths;
}

std::string MyProjectsStorage::GetAvailableProjectTitle(std::string_view wanted) const {
    return FreeTitle(*this, wanted, "");
}

}  // namespace document
