#pragma once

#include "app/editor/input/InputController.h"
#include "app/editor/scene/BuildingController.h"
#include "app/state/SelectionManager.h"
#include "app/state/SessionInfo.h"
#include "document/model/EventListener.h"
#include "document/model/RoomTypes.h"
#include "document/storage/ProjectStorage.h"

namespace app {

class AbstractRoomController;
class ModularFurnitureController;

// The editor's session: everything around the one open project, from its opening to its closing. It shows the project
// in the scene, records its changes, says when it changed, and saves it: every 15 seconds while it changes, in full
// with its picture every ten minutes, after a minute without a change and when it is left.
class ProjectController final : public IProjectSession {
public:
    // None while no project is open.
    static ProjectController* Instance();

    // Opens a project, and closes the one before. When it can't be opened, the person is told and gets an empty room.
    static Routine OpenProject(Ref<Project> project, SessionInfo info, bool isModified);
    // The same at once. Throws when it can't be opened; then none is.
    static ProjectController& Open(Ref<Project> project, SessionInfo info = {});
    static void CloseProject();
    // Before that, while the project still is open; also when none was.
    static inline auto& Closing = *new Event<>();

    // ---- What belongs to it ----
    const Ref<Project> project;
    const Ref<SelectionManager> selection = Make<SelectionManager>();
    Ref<BuildingController> building;
    Ref<InputController> input;
    std::shared_ptr<ModularFurnitureController> modularFurniture;  // see ModularFurnitureController::OfSession
    SessionInfo info;
    // Of the document that was opened, until its camera has been put in place.
    int cameraRevision = Project::kCurrentRevision;
    HistoryManager& History() const { return *project->history; }
    bool IsLoaded() const { return bool(input); }

    // The viewed level comes last, after those that were viewed before it. Of the viewed one, the viewed room; none for
    // the whole level. See BaseEditorView.
    std::vector<WeakRef<Level>> viewedLevels;
    WeakRef<Room> viewedRoom;

    // The plan has settled after a change, an undo or a redo. The scene has been told before.
    Event<> DomainUpdate;
    // The same, unless only finishes have changed: for who measures.
    Event<> Reshaped;
    // Of whatever session is open.
    static inline auto& SelectionChanged = *new Event<const SelectionChange&>();

    // ---- Saving ----
    // Changes that no full save holds.
    bool IsModified() const override { return isModified_; }
    bool IsSaveDue() const override { return isSaveDue_; }
    void SetIsModified(bool value) override { isModified_ = isSaveDue_ = value; }
    // Its record, when nothing has changed since it was last written and the server has got that.
    Ref<ProjectData> SentAsItIs() const;
    // Saves the open project when it needs it, then does it. When the save fails, the person chooses between staying
    // and leaving.
    static void CheckModified(std::function<void()> navigate);
    // As another project of the list.
    static void SaveACopy();
    // Makes it a project of that kind of room, saves it and says where it is listed now.
    static void MoveToFolder(const RoomTypeInfo& type);
    // Into the autosave, at once; false without changes. For a window that goes away.
    static bool SaveWhenPaused();

    // The plan with the present view and camera: to come back to, and to be stored.
    Ref<Project> CreateProject() const;
    Ref<ProjectData> CreateProjectData() override;
    // `room`: what its sizes are of.
    static Ref<ProjectData> RecordOf(const Project& now, const AbstractRoomController* room);
    void SetDirectoryPath(const std::string& path) override { project->directoryPath = path; }
    void TakeShot(std::function<void(Ref<Texture>)> callback, bool withMeasurements) override;

    // The view that a project begins with: a new room is shown in 3D as it suits its shape. Asked once.
    std::string FixInitialViewName(const std::string& name);

private:
    template <class T, class... Args>
    friend Ref<T> engine::Make(Args&&... args);
    ProjectController(Ref<Project> project, SessionInfo info) : project(std::move(project)), info(std::move(info)) {}

    void Bind();
    void Close();
    bool HasUnsavedChanges() const;
    void NoteDueSave();
    // Without being asked. `isTold`: also of its success.
    void SaveInFull(bool isTold);
    static Routine SavingWhenDue(WeakRef<ProjectController> session);
    enum class Saved { No, OnlyAsCopy, Yes };
    static Routine Save(Ref<ProjectController> session, bool isCopy, std::function<void(Saved)> done);
    static Routine SaveToLeave(Ref<ProjectController> session, std::function<void(Saved)> done);
    // The server hears of it once a minute, and of the last one before a pause.
    void AutosaveNow(bool isLast = false);
    // What was written last.
    void SendNow();
    // For a project whose own folder can't be written: into the autosave's.
    bool Rescue();
    // The first of a row of failures is told.
    void TellFailure();
    void AskToLeaveUnsaved(bool hasCopy, std::function<void()> navigate);

    std::function<void()> leave_;  // the latest way out that was wished for, taken once all is saved
    Ref<EventListener> recorder_;
    Subscription finished_, selected_, lifted_, followed_;
    bool isModified_ = false;  // since the last full save
    bool isSaveDue_ = false;   // since the last save of any kind
    bool isViewDue_ = false;   // saved by the clock: the card and the next opening shall show what is seen at the end
    bool isSaving_ = false, isFailing_ = false, isViewChosen_ = false;
    // When a full save last began, when anything was last written, and written and sent to the server.
    double savedAt_ = 0, writtenAt_ = 0, sentAt_ = 0;
    std::optional<double> fullDueAt_;  // since when a full save waits for a pause
};

}  // namespace app
