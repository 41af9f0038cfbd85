#include "app/server/sync/ProjectsSyncApi.h"

#include <set>
#include <unordered_map>

#include <nlohmann/json.hpp>

#include "app/server/account/UserProfile.h"
#include "app/server/api/ProjectsApi.h"
#include "app/server/api/ServerApi.h"
#include "app/server/api/ServerTime.h"
#include "app/server/assets/UserAssetEntityStorage.h"
#include "app/server/downloads/ImagesApi.h"
#include "app/server/sync/ProjectsSyncController.h"
#include "app/server/sync/SyncLedger.h"
#include "app/shell/App.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/core/Device.h"
#include "document/core/ErrorHelper.h"
#include "document/core/I18n.h"
#include "document/model/Project.h"
#include "document/model/RoomTypes.h"
#include "document/storage/CustomImages.h"
#include "document/storage/MyProjectsStorage.h"
#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"
#include "engine/resources/Pictures.h"

namespace app {

namespace {

using Records = MyProjectsStorage::Records;

MyProjectsStorage& Storage() { return MyProjectsStorage::Instance(); }

// For the person who is signed in when it is made.
class Permission {
public:
    explicit operator bool() const {
        return ProjectsSyncController::SyncAllowed() && signOuts_ == UserProfile::SignOuts();
    }

private:
    int signOuts_ = UserProfile::SignOuts();
};

void Tell(const ProjectsSyncApi::Done& callback, bool success) {
    if (callback) callback(success);
}

// Stands for an upload from that folder as long as it lives.
class UnderWay {
public:
    explicit UnderWay(std::string folder) : folder_(std::move(folder)) { Folders().insert(folder_); }
    ~UnderWay() { Folders().erase(folder_); }
    UnderWay(const UnderWay&) = delete;
    static bool From(const std::string& folder) { return Folders().contains(folder); }
    static bool Any() { return !Folders().empty(); }

private:
    static std::set<std::string>& Folders() {
        static auto* folders = new std::set<std::string>();
        return *folders;
    }
    std::string folder_;
};

Ref<ProjectData> ByRemoteId(const std::string& id) {
    for (const auto& record : Storage().Projects())
        if (record->remoteId == id) return record;
    return nullptr;
}

// What was published is deleted only here. Its marker stays, so that it doesn't come back.
bool StaysOnline(const ProjectData& record) { return record.isDeleted && record.published && !record.remoteId.empty(); }

bool IsNew(const ProjectData& record) {
    return record.remoteId.empty() && !record.IsPhoto() && !record.isDeleted &&
           !ProjectsSyncController::WaitsForSomebodyElse(record);
}

// The server may have that version from an upload that got no answer.
bool MayComeFrom(const ProjectData& record, int64_t serverTime) {
    return std::ranges::count(SyncLedger::Unanswered(record.directoryPath), serverTime, ServerTime::Whole) > 0;
}

std::string UnansweredOf(const ProjectData& record) {
    std::vector<std::string> times;
    for (const int64_t time : SyncLedger::Unanswered(record.directoryPath)) times.push_back(ServerTime::Write(time));
    return Join(times, ",");
}

// As a new one. The next upload tells.
bool MayBeHere(int64_t serverTime) {
    return std::ranges::any_of(Storage().Projects(),
                               [&](const auto& each) { return IsNew(*each) && MayComeFrom(*each, serverTime); });
}

// Where the ledger knows nothing of it, only the server's time can tell. What was put back from a backup counts, too:
// the ledger has another version then, or the server a later one, or a deletion, that came from here.
bool HasUnsentChanges(const ProjectData& record, int64_t serverTime) {
    if (record.isDeleted) return false;
    const auto sent = SyncLedger::VersionOf(record.remoteId);
    if (!sent) return ServerTime::Whole(record.updated) > serverTime;
    return *sent != record.updated || (serverTime > *sent && MayComeFrom(record, serverTime));
}

// The server's is neither the version that this device last exchanged with it, nor one that it has sent since.
bool HasChangedElsewhere(const ProjectData& record, int64_t serverTime) {
    const auto sent = SyncLedger::VersionOf(record.remoteId);
    return sent && serverTime > *sent && !MayComeFrom(record, serverTime);
}

// A clock that was set back, or two saves within a second, would make a change look older than what it comes from.
void MakeLaterThanSent(ProjectData& record) {
    int64_t sent = SyncLedger::VersionOf(record.remoteId).value_or(0);
    for (const int64_t time : SyncLedger::Unanswered(record.directoryPath))
        if (time != record.updated) sent = std::max(sent, time);  // else it is the same once more
    if (!sent || ServerTime::Whole(record.updated) > ServerTime::Whole(sent)) return;
    record.updated = sent + Clock::kTicksPerSecond;
    if (FileExists(record.GetMetadataPath())) ProjectStorage::SaveMetadata(record);
}

// The ledger remembers when: a backup that is put back afterwards is another version. What can't be deleted is none.
void DeleteForGood(const Ref<ProjectData>& record, int64_t time) {
    Storage().DeleteProjectData(record, true);
    if (FileExists(record->GetProjectPath())) SyncLedger::Forget(record->remoteId);
    else if (!record->remoteId.empty()) SyncLedger::Note(record->remoteId, time);
    SyncLedger::NoteAnswer(record->directoryPath);
}

void TellBothStay(const std::string& title) {
    NotificationBox::Tell(I18n::Translate("#SyncBothVersionsStay", {title}));
}

// It goes on as a project of its own, and leaves its id to the server's version.
bool SetApart(ProjectData& record) {
    const std::string id = std::exchange(record.remoteId, "");
    const std::string title = std::exchange(record.title, Storage().GetAvailableProjectTitle(record.title));
    if (ProjectStorage::SaveMetadata(record)) return true;
    record.remoteId = id, record.title = title;
    return false;
}

// The server has kept a stale upload beside its own version, which has now arrived under the same title. The record of
// that upload, with a title of its own; none where there is nothing to tell apart.
Ref<ProjectData> RenameTwinOf(const Ref<ProjectData>& arrived) {
    if (!arrived) return nullptr;
    for (const auto& twin : Storage().GetProjects(MyProjectType::Room, {})) {
        if (twin == arrived || twin->title != arrived->title || ProjectsSyncApi::IsOpen(twin->directoryPath)) continue;
        twin->title = Storage().GetAvailableProjectTitle(twin->title);
        ProjectStorage::SaveMetadata(*twin);
        return twin;
    }
    return nullptr;
}

// That one can't get another title now.
bool HasOpenTwin(const std::string& title) {
    return std::ranges::any_of(Storage().GetProjects(MyProjectType::Room, {}), [&](const auto& each) {
        return each->title == title && ProjectsSyncApi::IsOpen(each->directoryPath);
    });
}

// None when it isn't a list of projects.
std::optional<std::vector<ProjectDataTrimmed>> ReadList(const Json& answer) {
    if (!answer.is_array()) return {};
    std::vector<ProjectDataTrimmed> list;
    for (const Json& entry : answer) {
        list.push_back(
            {JsonText(entry, "id"), JsonText(entry, "updated"), JsonText(entry, "title"), JsonBool(entry, "deleted")});
        if (list.back().id.empty()) return {};
    }
    return list;
}

// None for a text that isn't a project.
Ref<ProjectData> RecordOf(const std::string& xml) try {
    pugi::xml_document document;
    if (!document.load_buffer(xml.data(), xml.size()) || !document.child("Project"))
        throw std::runtime_error("That is no whole project");
    const Ref<Project> project = Project::Open(xml);
    const auto record = Make<ProjectData>();
    record->project = xml;
    record->roomType = project->roomType;
    record->styles = project->styles;
    return record;
} catch (const std::exception& error) {
    Log::Exception(error, "Reading a project from the server");
    return nullptr;
}

Routine Upload(Records records, ProjectsSyncApi::Progress progress, bool* success) {
    const Permission isAllowed;
    for (size_t i = 0; i < records.size() && isAllowed; i++) {
        progress(I18n::Translate("#SyncUploading", {ToText(int(i + 1)), ToText(int(records.size()))}));
        if (FileExists(records[i]->GetProjectPath()))
            co_await ProjectsSyncApi::ProcessProjectChange(records[i], [&](bool isSent) { *success &= isSent; });
        co_await EndOfFrame();
    }
}

}  // namespace

std::string ProjectsSyncApi::SyncUrl() { return ServerApi::BackendUrl() + "/projects/sync"; }

// ---- All projects ----

Routine ProjectsSyncApi::Sync(Progress progress, Done callback) {
    const Permission isAllowed;
    bool success = true;
    const auto note = [&](bool isDone) { success &= isDone; };
    co_await CreateNewProjectsOnServer(progress, note);
    // Without its answer the server's version would look like another device's, and a deletion here would be stale.
    while (UnderWay::Any()) co_await EndOfFrame();
    if (!isAllowed) co_return Tell(callback, success);

    Json projects = Json::array();
    std::unordered_map<std::string, bool> asked;
    for (const auto& record : Storage().Projects()) {
        if (record->IsPhoto() || StaysOnline(*record) || ProjectsSyncController::WaitsForSomebodyElse(*record))
            continue;
        if (record->remoteId.empty()) {
            ErrorHelper::LogError("empty id");
            continue;
        }
        asked[record->remoteId] = record->isDeleted;
        projects.push_back({{"id", record->remoteId},
                            {"updated", ServerTime::Write(record->updated)},
                            {"title", record->title},
                            {"deleted", record->isDeleted}});
        if (const auto sent = SyncLedger::VersionOf(record->remoteId))
            projects.back()["basedOn"] = ServerTime::Write(*sent);
        if (std::string times = UnansweredOf(*record); !times.empty()) {
            projects.back()["unanswered"] = std::move(times);
            projects.back()["folder"] = Path(record->directoryPath).filename().string();
        }
    }
    const std::string request = WriteJson({{"projects", std::move(projects)}, {"device", Device::UniqueIdentifier()}});
    progress(I18n::Translate("#SyncUpdatingPrepare"));
    co_await EndOfFrame();

    std::optional<std::vector<ProjectDataTrimmed>> answer;
    co_await ServerApi::SendJsonRequest(SyncUrl(), request, [&](const Json& result) { answer = ReadList(result); });
    if (!isAllowed) co_return Tell(callback, success);
    if (answer) co_await ProcessSyncResponse(std::move(asked), std::move(*answer), progress, note);
    Tell(callback, success && answer);
}

Routine ProjectsSyncApi::CreateNewProjectsOnServer(Progress progress, Done callback) {
    Records records = Storage().Projects();
    std::erase_if(records, [](const auto& each) { return !IsNew(*each); });
    bool success = true;
    co_await Upload(std::move(records), progress, &success);
    Tell(callback, success);
}

Routine ProjectsSyncApi::ProcessSyncResponse(std::unordered_map<std::string, bool> asked,
                                             std::vector<ProjectDataTrimmed> answer, Progress progress, Done callback) {
    const Permission isAllowed;
    // The answer may name a project whose id is still on its way here; and a navigation may be opening one.
    while (UnderWay::Any() || App::IsNavigating()) co_await EndOfFrame();
    if (!isAllowed) co_return Tell(callback, true);

    std::unordered_map<std::string, Ref<ProjectData>> locals;
    for (const auto& record : Storage().Projects()) locals.try_emplace(record->remoteId, record);
    std::unordered_set<std::string> seen;
    std::vector<std::pair<const ProjectDataTrimmed*, int64_t>> downloads;
    Records uploads;
    bool success = true;
    for (const ProjectDataTrimmed& entry : answer) {
        if (entry.id.empty() || !seen.insert(entry.id).second) continue;
        const auto time = entry.updated.empty() ? Clock::UtcNow() : ServerTime::Read(entry.updated);
        Ref<ProjectData> local = locals[entry.id];
        if (local && ProjectsSyncController::WaitsForSomebodyElse(*local) && !IsOpen(local->directoryPath)) {
            // What somebody else has made of it here isn't this account's, and only its owner may order to delete it.
            if (local->isDeleted) DeleteForGood(local, local->updated);
            else if (!SetApart(*local)) {
                success = false;
                continue;
            }
            local = nullptr;
        }
        if (!time) {
            ErrorHelper::LogError("The server's time of a project is unreadable");
            success = false;
        } else if (!local) {
            if (!entry.deleted && !MayBeHere(*time)) downloads.emplace_back(&entry, *time);
        } else if (local->IsPhoto() || StaysOnline(*local)) {
            continue;
        } else if (IsOpen(local->directoryPath)) {
            if (!entry.deleted && !HasUnsentChanges(*local, *time) && local->updated < *time)
                OpenOneIsOld.Raise(local->directoryPath, *time);
        } else if (HasUnsentChanges(*local, *time)) {
            if (!entry.deleted && HasChangedElsewhere(*local, *time)) {
                if (!SetApart(*local)) {
                    success = false;
                    continue;
                }
                TellBothStay(entry.title);
                downloads.emplace_back(&entry, *time);
            }
            uploads.push_back(local);
        } else if (!entry.deleted && local->updated < *time) {
            downloads.emplace_back(&entry, *time);
        } else if (entry.deleted || (local->isDeleted && asked[entry.id])) {
            if (!entry.deleted && HasChangedElsewhere(*local, *time)) downloads.emplace_back(&entry, *time);
            DeleteForGood(local, std::max(local->updated, *time));
        }
    }
    // This person has changed somebody else's project without a connection.
    for (const auto& record : Storage().Projects())
        if (!record->waitsFor.empty() && !ProjectsSyncController::WaitsForSomebodyElse(*record) && !record->isDeleted &&
            !record->IsPhoto() && !record->remoteId.empty() && !seen.contains(record->remoteId))
            uploads.push_back(record);

    co_await Upload(std::move(uploads), progress, &success);
    if (downloads.empty()) co_return Tell(callback, success);
    co_await EndOfFrame();
    std::vector<std::string> returned;
    for (size_t i = 0; i < downloads.size() && isAllowed; i++) {
        progress(I18n::Translate("#SyncUpdating", {ToText(int(i + 1)), ToText(int(downloads.size()))}));
        const auto [entry, time] = downloads[i];
        if (!locals[entry->id] && SyncLedger::VersionOf(entry->id)) {
            if (HasOpenTwin(entry->title)) continue;  // it comes with a later sync
            returned.push_back(entry->id);
        }
        co_await LoadAndSave(entry->id, entry->title, time, [&](bool isLoaded) { success &= isLoaded; });
        co_await EndOfFrame();
    }
    // When all have come, as the twin may have been changed elsewhere, too.
    for (const std::string& id : returned) {
        const auto twin = isAllowed ? RenameTwinOf(ByRemoteId(id)) : nullptr;
        // One that was asked about and isn't in the answer is in somebody else's account. Others have gone up since.
        const auto isHere = [&](const std::string& each) { return seen.contains(each) || !asked.contains(each); };
        if (twin && !ProjectsSyncController::WaitsForSomebodyElse(*twin) && isHere(twin->remoteId)) {
            TellBothStay(ByRemoteId(id)->title);
            co_await ProcessProjectChange(twin, [&](bool isSent) { success &= isSent; });
        }
        co_await EndOfFrame();
    }
    Storage().Changed.Raise(nullptr);
    Tell(callback, success);
}

Routine ProjectsSyncApi::LoadAndSave(std::string remoteId, std::string title, int64_t updatedTime, Done callback) {
    const Permission isAllowed;
    const auto mayReplace = [&](const Ref<ProjectData>& local) {
        if (!local) return true;
        if (local->updated >= updatedTime || local->IsPhoto() || HasUnsentChanges(*local, updatedTime)) return false;
        if (!IsOpen(local->directoryPath)) return true;
        OpenOneIsOld.Raise(local->directoryPath, updatedTime);
        return false;
    };
    const Ref<ProjectData> before = ByRemoteId(remoteId);
    if (!mayReplace(before)) co_return Tell(callback, true);

    const auto request = ProjectsApi::GetAsOwner(ServerApi::GetProjectUrl(remoteId));
    co_await request->Send();
    if (ErrorHelper::ProcessWebError(*request, "Invalid sync project.")) co_return Tell(callback, false);
    if (request->Answer().empty()) {
        ErrorHelper::LogError("projectXml is empty, url:" + request->url);
        co_return Tell(callback, false);
    }
    co_await UserAssetEntityStorage::DownloadUserAssets(UserAssetEntityStorage::FindUserAssets(request->Answer()),
                                                        false, true);
    const Ref<ProjectData> record = RecordOf(request->Answer());
    if (!record) co_return Tell(callback, false);
    record->remoteId = remoteId;
    record->updated = updatedTime;

    co_await ImagesApi::DownloadCustomImages(CustomImages::FindCustomImages(record->project), false, true);
    std::string error;
    co_await ProjectsApi::DownloadProjectImageIfAny(record, &error);
    if (!error.empty()) {
        ErrorHelper::LogError(error);
        co_return Tell(callback, false);
    }

    // Meanwhile the person may have opened, changed or deleted it, or signed out.
    while (App::IsNavigating()) co_await EndOfFrame();
    const Ref<ProjectData> local = ByRemoteId(remoteId);
    if (!isAllowed || !mayReplace(local) || (before && !local)) co_return Tell(callback, true);
    record->title =
        !title.empty() ? title
        : local && !local->title.empty()
            ? local->title
            : Storage().GetAvailableProjectTitle(RoomBuilderStorage::GetRoomTypeInfo(record->roomType).Title());
    if (local)
        record->directoryPath = local->directoryPath, record->published = local->published, local->waitsFor.clear();
    if (local && record->screenshot) DeleteFileOrFolder(local->GetThumbnailPath());
    const bool isSaved = Storage().SaveProjectData(record, true, false);
    if (isSaved) SyncLedger::Note(remoteId, updatedTime);
    record->project.clear();
    record->screenshot.reset();
    Tell(callback, isSaved);
}

// ---- One project ----

bool ProjectsSyncApi::IsSending() { return UnderWay::Any(); }

Routine ProjectsSyncApi::ProjectSaved(Ref<ProjectData> record, Done callback) {
    if (!record || record->IsPhoto()) co_return Tell(callback, false);
    co_await ProcessProjectChange(record, callback);
}

Routine ProjectsSyncApi::SendPicture(Ref<ProjectData> record) {
    const auto picture = record->screenshot;
    const Permission isAllowed;
    while (UnderWay::From(record->directoryPath)) co_await EndOfFrame();
    if (!isAllowed || !picture) co_return;
    const UnderWay underWay(record->directoryPath);
    co_await ProjectsApi::SendPicture(record->remoteId, *picture, record->updated);
}

Routine ProjectsSyncApi::ProjectRemoved(Ref<ProjectData> record, Done callback) {
    if (!record || record->IsPhoto()) co_return Tell(callback, true);
    if (!record->isDeleted) {
        ErrorHelper::LogError("projectData is invalid");
        co_return Tell(callback, false);
    }
    // The marker's time decides against a change made elsewhere, also after a restart.
    record->updated = Clock::UtcNow();
    if (FileExists(record->GetMetadataPath())) ProjectStorage::SaveMetadata(*record);
    MakeLaterThanSent(*record);
    if (StaysOnline(*record)) co_return Tell(callback, true);
    bool success = false;
    co_await ProcessProjectChange(record, [&](bool isSent) { success = isSent; });
    // A sync may have brought a later version into its folder.
    const auto now = Storage().LookupProjectData(record->directoryPath);
    if (success && now && now->isDeleted) DeleteForGood(now, now->updated);
    Tell(callback, success);
}

Routine ProjectsSyncApi::ProcessProjectChange(Ref<ProjectData> record, Done callback) {
    // A save puts a new record in the place of the one before; the folder stays.
    const std::string folder = record->directoryPath;
    const auto current = [&] {
        const auto listed = Storage().LookupProjectData(folder);
        return listed ? listed : record;
    };
    const Permission isAllowed;
    while (UnderWay::From(folder)) co_await EndOfFrame();
    if (!isAllowed) co_return Tell(callback, false);
    record = current();
    if (record->isDeleted && record->remoteId.empty()) co_return Tell(callback, true);
    MakeLaterThanSent(*record);

    // The upload works on a copy: the listed record never looks like a photo, and may change meanwhile.
    const auto sent = Make<ProjectData>();
    sent->remoteId = record->remoteId;
    sent->directoryPath = folder;
    sent->title = record->title;
    sent->roomType = record->roomType;
    sent->updated = record->updated;
    sent->isDeleted = record->isDeleted;
    ExportParameters parameters{.exportType = ExportType::Project,
                                .basedOn = SyncLedger::VersionOf(record->remoteId).value_or(0),
                                .unanswered = UnansweredOf(*record)};
    if (!record->isDeleted) {
        sent->project = record->LoadFile(ProjectStorage::ProjectFileName).value_or(record->project);
        auto picture = record->screenshot ? record->screenshot : record->LoadFile(ProjectStorage::ScreenshotFileName);
        if (!picture) picture = record->LoadFile(ProjectStorage::ThumbnailFileName);
        // A damaged picture must not keep the project from going up.
        if (picture && Pictures::SizeOf(*picture).x > 0) parameters.screenshotBytes = std::move(*picture);
        if (sent->project.empty()) co_return Tell(callback, false);
    }

    bool success = false;
    {
        const UnderWay underWay(folder);
        SyncLedger::NoteUpload(folder, sent->updated);
        co_await ProjectsApi::AddProjectDataToRenderQueue(
            sent, std::move(parameters), [&] { success = true; },
            [](const std::string& error) { ErrorHelper::LogError(error); });
    }
    if (success && !sent->isDeleted) {
        SyncLedger::Note(sent->remoteId, sent->updated);
        SyncLedger::NoteAnswer(folder);
        if (const auto now = current(); now->remoteId != sent->remoteId || !now->waitsFor.empty()) {
            now->remoteId = sent->remoteId, now->waitsFor.clear();
            if (FileExists(now->GetMetadataPath())) success = ProjectStorage::SaveMetadata(*now);
        }
    }
    Tell(callback, success);
}

}  // namespace app
