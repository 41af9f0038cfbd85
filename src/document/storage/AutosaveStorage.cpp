#include "document/storage/AutosaveStorage.h"

#include <algorithm>

#include "document/core/AppAnalytics.h"
#include "document/core/ErrorHelper.h"
#include "document/model/Project.h"
#include "document/storage/MyProjectsStorage.h"
#include "engine/base/Clock.h"
#include "engine/base/PerRun.h"
#include "engine/base/Text.h"
#include "engine/resources/Preferences.h"

namespace document {

namespace {

constexpr char kKey[] = "AutosaveProjectDirPath";
constexpr char kWaiting[] = "_recover-";  // and an id

// "_autosave" holds a copy that couldn't be set aside: nothing is written there, nor deleted, until it could.
PerRun<bool> isOccupied;

Path OwnFolder() { return AutosaveStorage::StaticAutosaveProjectDirPath(); }
bool IsWaiting(const Path& folder) { return folder.filename().string().starts_with(kWaiting); }

bool IsOwnFolderFree() {
    if (isOccupied) AutosaveStorage::SetAside();
    return !isOccupied;
}

void Forget() {
    if (Preferences::Has(kKey)) Preferences::Delete(kKey);
}

// The document first: what is half deleted must not be offered.
bool DeleteCopy(const Path& folder) {
    return !FolderExists(folder) ||
           (DeleteFileOrFolder(folder / ProjectStorage::ProjectFileName) && DeleteFileOrFolder(folder));
}

// Its new folder; empty when it stays where it is.
std::string MoveIntoList(const Path& folder) {
    const Path listed = ProjectStorage::MyProjectsPath() / NewGuid();
    if (!RenameFile(folder, listed)) return "";
    MyProjectsStorage::Instance().Reload();
    MyProjectsStorage::Instance().Changed.Raise(nullptr);
    return listed.string();
}

Ref<Project> Parse(const std::string& text) {
    try {
        return Project::Open(text);
    } catch (const std::exception& error) {
        AppAnalytics::LogEvent("Autosave", "Autosave::RecoverError");
        ErrorHelper::LogError(std::string("Unable to recover autosaved project. ExcMessage:") + error.what(), text);
        return nullptr;
    }
}

Ref<Project> OpenIn(const Path& folder, const std::function<void(const std::string&)>& prepare) {
    const bool isCopy = AutosaveStorage::HoldsCopy(folder);
    ProjectStorage::FinishInterruptedWrites(folder);
    ProjectData record;
    record.directoryPath = folder.string();
    const auto text = record.LoadFile(ProjectStorage::ProjectFileName);
    if (!text && FileExists(record.GetProjectPath())) return nullptr;  // perhaps it can be read another time
    if (!text || IsBlank(*text)) {
        if (text) ErrorHelper::LogError("Autosave Project is empty");
        if (isCopy) DeleteCopy(folder);
        else if (text) Forget();
        return nullptr;
    }
    ProjectStorage::LoadMetadataInfoFromDisk(record);
    if (prepare) prepare(*text);
    const Ref<Project> project = Parse(*text);
    if (project && project->revision <= Project::kCurrentRevision) {
        project->title = record.title;
        project->directoryPath = folder.string();
        return project;
    }
    // This version can't read it, but a later one may: it becomes a project like the others.
    if (project) ProjectStorage::ShowRevisionErrorMessageBox();
    if (isCopy) MoveIntoList(folder);
    else Forget();
    return nullptr;
}

}  // namespace

std::string AutosaveStorage::AutosaveProjectDirPath() {
    // By name: the data folder may have moved.
    const Path name = Path(Preferences::GetText(kKey, "")).filename();
    return name.empty() ? "" : (ProjectStorage::MyProjectsPath() / name).string();
}

bool AutosaveStorage::HoldsCopy(const Path& folder) { return folder == OwnFolder() || IsWaiting(folder); }

// ---- The open project ----

bool AutosaveStorage::SaveNow(const Ref<ProjectData>& record, Ref<ProjectData> existing, bool needSync) {
    if (!record) return false;
    if (!existing) existing = MyProjectsStorage::Instance().LookupProjectData(record.Get());
    if (existing && existing->isDeleted) existing = nullptr;  // its folder goes as soon as the server knows
    if (existing && record->remoteId.empty()) record->remoteId = existing->remoteId;
    if (existing) record->waitsFor = existing->waitsFor;
    const bool hasFolder = existing && !existing->directoryPath.empty() && FolderExists(existing->directoryPath);
    if (!hasFolder && !IsOwnFolderFree()) return false;

    const std::string folder = hasFolder ? existing->directoryPath : OwnFolder().string();
    const std::string ownPath = std::exchange(record->directoryPath, folder);
    record->updated = Clock::UtcNow();
    MyProjectsStorage::ProjectChanges(*record);
    const bool isSaved = ProjectStorage::SaveDocumentAndMetadata(*record) && ProjectStorage::KeepCustomImages(*record);
    record->directoryPath = ownPath;
    if (!isSaved) return false;

    Preferences::SetText(kKey, folder);
    if (hasFolder && !isOccupied) DeleteCopy(OwnFolder());  // from a time when its own folder couldn't be written
    if (existing) {
        existing->project = record->project;
        existing->updated = record->updated;
        ProjectStorage::LoadMetadataInfoFromDisk(*existing);
        MyProjectsStorage::Instance().Resort(existing);
        if (needSync) MyProjectsStorage::ProjectSaved(existing);
    }
    return true;
}

Path AutosaveStorage::FolderForFirstSave() { return IsOwnFolderFree() ? OwnFolder() : Path(); }

void AutosaveStorage::Clean() {
    Forget();
    if (IsOwnFolderFree()) DeleteCopy(OwnFolder());
}

// ---- Copies that wait ----

void AutosaveStorage::SetAside() {
    // Beside it, not into a folder of copies: a full disk may have no room for another folder.
    isOccupied = FolderExists(OwnFolder()) &&
                 !RenameFile(OwnFolder(), ProjectStorage::MyProjectsPath() / (kWaiting + NewGuid()));
    if (AutosaveProjectDirPath() == OwnFolder()) Forget();
}

Ref<Project> AutosaveStorage::Open(const std::function<void(const std::string&)>& prepare) {
    SetAside();
    std::vector<Path> folders;
    if (FolderExists(ProjectStorage::MyProjectsPath())) folders = ListFolders(ProjectStorage::MyProjectsPath());
    const Path last = AutosaveProjectDirPath();
    std::erase_if(folders, [&](const Path& folder) { return !HoldsCopy(folder) && folder != last; });
    std::ranges::stable_sort(folders, std::greater(), [](const Path& folder) {
        return LastWriteTicks(folder / ProjectStorage::ProjectFileName);
    });
    for (const Path& folder : folders)
        if (const auto project = OpenIn(folder, prepare)) return project;
    return nullptr;
}

void AutosaveStorage::Recover(Project& offered) {
    if (!HoldsCopy(offered.directoryPath)) return;
    // The copy of a project whose own folder couldn't be written will stand beside that one.
    auto& list = MyProjectsStorage::Instance();
    if (list.LookupProjectDataByTitle(offered.title)) offered.title = list.GetAvailableProjectTitle(offered.title);
    offered.directoryPath = MoveIntoList(offered.directoryPath);
}

bool AutosaveStorage::Delete(const Project& offered) {
    if (HoldsCopy(offered.directoryPath)) return DeleteCopy(offered.directoryPath);
    Forget();  // a project of the list stays
    return true;
}

}  // namespace document
