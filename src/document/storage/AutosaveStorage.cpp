#include "document/storage/AutosaveStorage.h"

#include "document/core/AppAnalytics.h"
#include "document/core/ErrorHelper.h"
#include "document/core/Settings.h"
#include "document/model/Project.h"
#include "document/storage/MyProjectsStorage.h"
#include "engine/base/Clock.h"
#include "engine/base/Text.h"

namespace document {

namespace {

constexpr char kKey[] = "AutosaveProjectDirPath";
bool isOffered = false;

bool IsOwnFolder(const std::string& path) { return path == AutosaveStorage::StaticAutosaveProjectDirPath(); }

Ref<Project> Parse(const std::string& text) {
    try {
        return Project::Open(text);
    } catch (const std::exception& error) {
        AppAnalytics::LogEvent("Autosave", "Autosave::RecoverError");
        ErrorHelper::LogError(std::string("Unable to recover autosaved project. ExcMessage:") + error.what(), text);
        return nullptr;
    }
}

}  // namespace

std::string AutosaveStorage::AutosaveProjectDirPath() {
    // By name: the data folder may have moved. The preference itself may be lost too, but a copy in the autosave's own
    // folder is always one that nobody closed.
    const Path own = StaticAutosaveProjectDirPath();
    Path name = Path(Settings::GetString(kKey)).filename();
    if (name.empty() && FileExists(own / ProjectStorage::ProjectFileName)) name = own.filename();
    return name.empty() ? "" : (ProjectStorage::MyProjectsPath() / name).string();
}

bool AutosaveStorage::SaveNow(const Ref<ProjectData>& record, Ref<ProjectData> existing, bool needSync) {
    if (!record) return false;
    if (!existing) existing = MyProjectsStorage::Instance().LookupProjectData(record.Get());
    const std::string ownPath = record->directoryPath;
    std::string folder = StaticAutosaveProjectDirPath().string();
    if (existing) {
        if (!existing->directoryPath.empty() && FolderExists(existing->directoryPath)) folder = existing->directoryPath;
        if (record->remoteId.empty()) record->remoteId = existing->remoteId;
    }
    record->directoryPath = folder;
    record->updated = Clock::UtcNow();
    const bool isSaved = ProjectStorage::SaveProject(*record) && ProjectStorage::SaveMetadata(*record);
    record->directoryPath = ownPath;
    if (!isSaved) return false;

    if (AutosaveProjectDirPath() != folder) Settings::SetString(kKey, folder);
    if (existing) {
        existing->project = record->project;
        existing->updated = record->updated;
        ProjectStorage::LoadMetadataInfoFromDisk(*existing);
        if (needSync) MyProjectsStorage::ProjectSaved(existing);
    }
    return true;
}

void AutosaveStorage::Save(const Ref<ProjectData>& record, const Ref<ProjectData>& existing, bool needSync) {
    WhenReadyForNavigate([=] { SaveNow(record, existing, needSync); });
}

Ref<Project> AutosaveStorage::Open() {
    const std::string folder = AutosaveProjectDirPath();
    if (folder.empty() || !FolderExists(folder)) return nullptr;
    ProjectStorage::FinishInterruptedWrites(folder);
    ProjectData record;
    record.directoryPath = folder;
    const auto text = record.LoadFile(ProjectStorage::ProjectFileName);
    if (!text) return nullptr;
    if (IsBlank(*text)) {
        ErrorHelper::LogError("Autosave Project is empty");
        Clean();
        return nullptr;
    }
    ProjectStorage::LoadMetadataInfoFromDisk(record);
    const Ref<Project> project = Parse(*text);
    if (project && project->revision <= Project::kCurrentRevision) {
        project->title = record.title;
        project->directoryPath = IsOwnFolder(folder) ? "" : folder;
        isOffered = true;
        return project;
    }
    // This version can't read it, but a later one may: it becomes a project like the others.
    if (project) ProjectStorage::ShowRevisionErrorMessageBox();
    if (IsOwnFolder(folder)) RenameFile(folder, ProjectStorage::MyProjectsPath() / NewGuid());
    Settings::SetString(kKey, "");
    MyProjectsStorage::Instance().Reload();
    return nullptr;
}

void AutosaveStorage::Answer(bool recover) {
    isOffered = false;
    if (!recover) Clean();
}

void AutosaveStorage::OfferAtNextStart() { isOffered = true; }

void AutosaveStorage::Clean() {
    const std::string folder = AutosaveProjectDirPath();
    if (isOffered || folder.empty()) return;
    Settings::SetString(kKey, "");
    if (!IsOwnFolder(folder)) return;
    // The document first: what is half deleted must not be offered.
    DeleteFileOrFolder(Path(folder) / ProjectStorage::ProjectFileName);
    DeleteFileOrFolder(folder);
}

}  // namespace document
