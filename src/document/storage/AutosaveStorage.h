#pragma once

#include "document/storage/ProjectStorage.h"

namespace document {

// The copy of the open project that is written every few seconds: into the project's own folder, or into one of its own
// while the project has none. After a run that ended without an orderly close the next one offers it.
class AutosaveStorage {
public:
    static Path StaticAutosaveProjectDirPath() { return ProjectStorage::MyProjectsPath() / "_autosave"; }
    // The folder of the last autosave; empty when there is none to offer.
    static std::string AutosaveProjectDirPath();

    // Writes at once. `existing`: the project's record in the list, when it is known. False when it couldn't be
    // written: the copy before it is still there.
    static bool SaveNow(const Ref<ProjectData>& record, Ref<ProjectData> existing, bool needSync);
    // The same as soon as nobody touches the screen.
    static void Save(const Ref<ProjectData>& record, const Ref<ProjectData>& existing, bool needSync);
    static inline auto& WhenReadyForNavigate = *new Hook<void(std::function<void()>)>(
        "AutosaveStorage::WhenReadyForNavigate", [](std::function<void()> action) { action(); });

    // The copy of a run that didn't end well, or none. It stays until the user has answered.
    static Ref<Project> Open();
    // The answer to the offer: the copy is opened, or deleted.
    static void Answer(bool recover);
    // It holds what couldn't be saved otherwise: it stays when the project is closed.
    static void OfferAtNextStart();
    // Forgets the autosave, and deletes it when it has a folder of its own. Nothing happens while an offer waits.
    static void Clean();
};

}  // namespace document
