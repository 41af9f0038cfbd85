#pragma once

#include "document/storage/ProjectStorage.h"

namespace document {

// The copy of the open project that is written every few seconds: into the project's own folder, or into "_autosave"
// while the project has none. After a run that ended without an orderly close the next one offers it.
//
// "_autosave" belongs to the open project alone. A copy that outlives its project moves to a folder of its own, and
// waits there, through any number of runs, until the user has recovered or deleted it.
class AutosaveStorage {
public:
    static Path StaticAutosaveProjectDirPath() { return ProjectStorage::MyProjectsPath() / "_autosave"; }
    // The folder of the last autosave; empty when there is none.
    static std::string AutosaveProjectDirPath();
    // It holds an autosave or a waiting copy, and so no project of the list.
    static bool HoldsCopy(const Path& folder);

    // ---- The open project ----
    // Writes at once. `existing`: the project's record in the list, when it is known. False when it couldn't be
    // written: the copy before it is still there.
    static bool SaveNow(const Ref<ProjectData>& record, Ref<ProjectData> existing, bool needSync);
    // Its first full save fills the autosave's folder and renames it, so that it is never both listed and offered.
    // Empty while that folder holds another project.
    static Path FolderForFirstSave();
    // Forgets the autosave, and deletes it when it has a folder of its own. Waiting copies stay.
    static void Clean();

    // ---- Copies that wait ----
    // What "_autosave" holds is no longer the open project: at the start, and when a project is left unsaved.
    static void SetAside();
    // The newest copy to offer, or none. It stays where it is. `prepare` gets each document before it is read.
    static Ref<Project> Open(const std::function<void(const std::string& text)>& prepare = {});
    // The answers to that offer. A recovered copy becomes a project of the list.
    static void Recover(Project& offered);
    // False when it is still there.
    static bool Delete(const Project& offered);
};

}  // namespace document
