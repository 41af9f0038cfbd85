#include "app/editor/session/ProjectController.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>

#include "app/editor/scene/SceneUpdates.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/session/NewRoom.h"
#include "app/editor/session/Screenshot.h"
#include "app/server/assets/FurnitureAssetHelper.h"
#include "app/server/sync/SyncLedger.h"
#include "app/shell/App.h"
#include "app/shell/AppScreen.h"
#include "app/shell/FirstSteps.h"
#include "app/shell/Main.h"
#include "app/shell/TimersController.h"
#include "app/ui/popups/Dialog.h"
#include "app/ui/popups/MessageBox.h"
#include "app/ui/popups/NotificationBox.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "document/core/AppAnalytics.h"
#include "document/core/ErrorHelper.h"
#include "document/core/I18n.h"
#include "document/core/RunAsync.h"
#include "document/model/Plinth.h"
#include "document/storage/AutosaveStorage.h"
#include "document/storage/Backward.h"
#include "document/storage/MyProjectsStorage.h"
#include "document/storage/ProjectMigration.h"
#include "engine/base/Frame.h"
#include "engine/canvas/EventSystem.h"

namespace app {

namespace {

// Seconds: between saves, between full ones, and between those that also go to the server.
constexpr double kAutosaveTime = 15, kSaveTime = 600, kSyncTime = 60;
// A full save takes a picture, which stops slow machines for some seconds. Unless it is asked for, it waits for a pause
// without a touch, but not for ever.
constexpr float kPauseTime = 5;
constexpr double kLongestWait = 300;
constexpr float kRestTime = 15;     // without a touch: the person may have gone
constexpr float kFailureTime = 10;  // of the notice that a save failed

Ref<ProjectController>& TheOne() {
    static auto* session = new Ref<ProjectController>();
    return *session;
}

// Saving waits for a screen that is there to stay. False when the session has ended meanwhile.
bool IsStill(const Ref<ProjectController>& session) { return ProjectController::Instance() == session.Raw(); }
bool IsBusy() { return App::IsNavigating() || !App::CurrentScreen(); }

bool IsPause() { return Main::IdleTime() > kPauseTime && !Input::IsAnythingHeld(); }

// What is being typed, such as a room's name, reaches its place only when its field lets go of the keys.
void FinishTyping() { EventSystem::SetFocused(nullptr); }

// `key`: "#ChangesNotSaved" or "#ChangesWillBeLost", both of which guess that the disk is full.
std::string WithReason(const std::string& key) {
    const Path folder = ProjectStorage::MyProjectsPath();
    const bool isReadOnly = FolderExists(folder) && faccessat(AT_FDCWD, folder.c_str(), W_OK, AT_EACCESS) != 0;
    return isReadOnly ? I18n::Translate(key + "ReadOnly", {folder.string()}) : I18n::Translate(key);
}

void TellNotSaved() { NotificationBox::Show(WithReason("#ChangesNotSaved"), true, nullptr, kFailureTime); }
void TellSaved() { NotificationBox::Show("#YourChangesSaved", false, nullptr, 2); }

Routine WaitingInPause() {
    while (Main::IsPaused()) co_await NextFrame();
}

}  // namespace

ProjectController* ProjectController::Instance() { return TheOne().Get(); }

// ---- Opening and closing ---------------------------------------------------------------------------------------

Routine ProjectController::OpenProject(Ref<Project> project, SessionInfo info, bool isModified) {
    CloseProject();
    co_await NextFrame();
    std::string error = project ? "" : "project is null";
    if (project) try {
            const int revision = project->revision;
            ProjectMigration::Run(*project);
            ProjectController& session = Open(project, info);
            session.cameraRevision = revision;
            session.isModified_ = isModified;
            session.isSaveDue_ = isModified && !session.SentAsItIs();
            session.info.hasChanged = info.hasChanged || isModified;
        } catch (const std::exception& exception) {
            error = exception.what();
        }
    if (error.empty()) co_return;

    ErrorHelper::LogError("Error opening project: " + error, project ? project->sourceXml : "");
    const RoomTypeInfo& type = RoomBuilderStorage::GetRoomTypeInfo(project ? project->roomType : "");
    Guarded("opening an empty room instead", [&] { Open(NewRoom::Rectangle(type, {6, 6}, 3)); });
    NotificationBox::Show("Error opening project. Please contact support.", true);
}

ProjectController& ProjectController::Open(Ref<Project> project, SessionInfo info) {
    CloseProject();
    TheOne() = Make<ProjectController>(std::move(project), std::move(info));
    try {
        TheOne()->Bind();
    } catch (...) {
        CloseProject();
        throw;
    }
    return *TheOne();
}

void ProjectController::Bind() {
    Main::MainCamera().Owner().SetActive(true);
    building = BuildingController::Open(*project);
    if (!building) throw std::runtime_error("its building can't be shown");
    History().CheckAndLogLastTransaction(false);  // a hand may have been dragging when this building was left
    recorder_ = Make<EventListener>(project->building, project->history);
    finished_ = History().TransactionsFinished.Subscribe([this] {
        isModified_ = isSaveDue_ = info.hasChanged = true;
        SceneUpdates::DomainUpdate();
        DomainUpdate.Raise();
        if (!History().HasOnlyRepainted()) Reshaped.Raise();
        TimersController::ResetCleanupTimer();
        NoteDueSave();
    });
    followed_ =
        FurnitureAssetHelper::FollowedToModel.Subscribe([this] { isModified_ = isSaveDue_ = info.hasChanged = true; });
    lifted_ = GestureSystem::TouchEnded.Subscribe([this](const TouchEvent&) { History().TouchEnded(); });
    selected_ =
        selection->SelectionChanged.Subscribe([](const SelectionChange& change) { SelectionChanged.Raise(change); });
    SceneUpdates::DomainUpdate();
    input = Make<InputController>();
    savedAt_ = writtenAt_ = sentAt_ = Frame::Now();
    if (info.isNewProject)
        AppAnalytics::LogEvent("RoomTypes.CreateProject",
                               project->roomType.empty() ? "RoomTypeIsNullOrEmpty" : project->roomType,
                               "Bind.Session.IsNewProject");
    StartRoutine(*this, SavingWhenDue(this));
}

void ProjectController::CloseProject() {
    Closing.Raise();
    const Ref<ProjectController> session = TheOne();
    if (!session) return;
    Guarded("closing a project", [&] { session->Close(); });  // while Instance() still answers
    TheOne() = nullptr;
    session->Destroy();
}

void ProjectController::Close() {
    if (isModified_) AutosaveStorage::SetAside();
    selection->Set(nullptr);
    finished_.End(), lifted_.End(), selected_.End(), followed_.End();
    if (input) input->Destroy();
    if (recorder_) recorder_->Destroy();
    // From here on nothing is viewed.
    if (const auto closed = std::exchange(building, nullptr)) closed->Dispose();
    Main::MainCamera().Owner().SetActive(false);
    TimersController::ResetCleanupTimer();
}

std::string ProjectController::FixInitialViewName(const std::string& name) {
    const bool isOpen = name.empty() || name == "PanoramaView" || name == "WalkView";
    const auto& levels = project->building->Levels();
    if (isViewChosen_ || !info.isNewProject || !isOpen || levels.Count() != 1 || levels[0]->Rooms().Count() != 1)
        return name;
    isViewChosen_ = true;
    const auto* room = AbstractController::For<AbstractRoomController>(levels[0]->Rooms()[0]);
    const bool isWalk = room && !BaseEditorView::IsPanoramaRecommended(*room);
    return isWalk ? "WalkView" : "PanoramaView";
}

// ---- Saving ----------------------------------------------------------------------------------------------------

bool ProjectController::HasUnsavedChanges() const {
    return IsLoaded() && (isModified_ || !History().TransactionClosed());
}

// At the end of each change.
void ProjectController::NoteDueSave() {
    const double sinceSaved = Frame::Now() - savedAt_;
    if (fullDueAt_ || isSaving_ || sinceSaved <= kAutosaveTime || FirstSteps::IsHintShown()) return;
    const auto entry = MyProjectsStorage::Instance().LookupProjectData(std::string_view(project->directoryPath));
    if (!entry || !FolderExists(entry->directoryPath) || sinceSaved > kSaveTime) fullDueAt_ = Frame::Now();
}

void ProjectController::SaveInFull(bool isTold) {
    StartRoutine(RoutineHost(), Save(this, false, [=, this](Saved saved) {
                     if (saved != Saved::Yes) return TellFailure();
                     isViewDue_ = true;
                     if (isTold) App::CheckIsReadyForPopups(TellSaved);
                 }));
}

// Once the hand rests, the server gets the last change: a lid that is shut says nothing, and the person may go on with
// it on another device. After a minute without a change all is saved; leaving it here must then send nothing more.
Routine ProjectController::SavingWhenDue(WeakRef<ProjectController> session) {
    while (session) {
        const double now = Frame::Now(), sinceWritten = now - session->writtenAt_;
        const std::optional<double> due = session->fullDueAt_;
        const bool isFree =
            !session->isSaving_ && session->History().TransactionClosed() && !IsBusy() && Main::IdleTime() > 0;
        if (isFree && due && (IsPause() || now - *due > kLongestWait)) session->SaveInFull(true);
        else if (isFree && session->isSaveDue_ && sinceWritten > kAutosaveTime) session->AutosaveNow();
        else if (isFree && IsPause() && session->isModified_ && sinceWritten > kSyncTime) session->SaveInFull(false);
        else if (isFree && session->sentAt_ < session->writtenAt_ && Main::IdleTime() > kRestTime) session->SendNow();
        co_await EndOfFrame();
    }
}

// `done` isn't called when the session has ended meanwhile.
Routine ProjectController::Save(Ref<ProjectController> session, bool isCopy, std::function<void(Saved)> done) {
    while (IsStill(session) && (session->isSaving_ || IsBusy())) co_await EndOfFrame();
    if (!IsStill(session)) co_return;
    struct Guard {
        Ref<ProjectController> session;
        ~Guard() { session.Raw()->isSaving_ = false; }
    } guard{session};
    session->isSaving_ = true;
    // What is new here is only the picture then. That must not look like a change of the plan: another device may have
    // gone on with it.
    if (!isCopy && session->SentAsItIs()) session->isModified_ = false;
    if (!isCopy) {
        session->fullDueAt_.reset();
        session->savedAt_ = session->writtenAt_ = session->sentAt_ = Frame::Now();
    }

    bool isSaved = false;
    try {
        co_await MyProjectsStorage::Instance().Save(session, isCopy, false,
                                                    [&](const Ref<ProjectData>& record) { isSaved = bool(record); });
    } catch (const std::exception& error) {
        ErrorHelper::LogError(Concat("Saving a project: ", error.what()));
    }
    if (!IsStill(session)) co_return;
    if (isCopy) {
        done(isSaved ? Saved::Yes : Saved::No);
    } else if (isSaved) {
        session->isFailing_ = session->isViewDue_ = false;
        AutosaveStorage::Clean();
        done(Saved::Yes);
    } else {
        session->isSaveDue_ = session->isModified_;
        done(session->isModified_ && session->Rescue() ? Saved::OnlyAsCopy : Saved::No);
    }
}

// It starts some frames after it was asked for: what was added just before is put down by then.
Routine ProjectController::SaveToLeave(Ref<ProjectController> session, std::function<void(Saved)> done) {
    if (!IsStill(session)) co_return;
    session->History().CheckAndLogLastTransaction(true);
    session->selection->Set(nullptr);  // else the project's picture has its colour
    co_await Save(session, false, std::move(done));
}

Ref<ProjectData> ProjectController::SentAsItIs() const {
    if (isSaveDue_ || !History().TransactionClosed()) return nullptr;
    const auto record = MyProjectsStorage::Instance().LookupProjectData(std::string_view(project->directoryPath));
    return record && SyncLedger::VersionOf(record->remoteId) == record->updated ? record : nullptr;
}

void ProjectController::AutosaveNow(bool isLast) {
    writtenAt_ = Frame::Now();
    const bool needSync = isLast || writtenAt_ - sentAt_ > kSyncTime;
    if (needSync) sentAt_ = writtenAt_;
    isSaveDue_ = true;
    Guarded("an autosave", [&] { isSaveDue_ = !AutosaveStorage::SaveNow(CreateProjectData(), nullptr, needSync); });
    if (isSaveDue_) return Rescue(), TellFailure();
    isFailing_ = false;
}

void ProjectController::SendNow() {
    sentAt_ = writtenAt_;
    const auto record = MyProjectsStorage::Instance().LookupProjectData(std::string_view(project->directoryPath));
    if (record) MyProjectsStorage::ProjectSaved(record);
}

bool ProjectController::Rescue() {
    bool isKept = false;
    Guarded("rescuing a project", [&] {
        const Ref<ProjectData> record = CreateProjectData();
        record->directoryPath.clear();
        isKept = AutosaveStorage::SaveNow(record, nullptr, false);
    });
    return isKept;
}

void ProjectController::TellFailure() {
    if (!std::exchange(isFailing_, true)) TellNotSaved();
}

void ProjectController::CheckModified(std::function<void()> navigate) {
    FinishTyping();
    ProjectController* session = Instance();
    if (!session || !(session->HasUnsavedChanges() || session->isViewDue_)) return navigate();
    session->leave_ = std::move(navigate);
    // The answer is given once the wait indicator is done.
    const auto answer = std::make_shared<std::optional<Saved>>();
    PleaseWaitPopup::Show(
        "leaving", SaveToLeave(session, [answer](Saved saved) { *answer = saved; }),
        [=] {
            if (!*answer) return;
            const auto leave = std::exchange(session->leave_, nullptr);
            if (*answer != Saved::Yes && session->isModified_)
                return session->AskToLeaveUnsaved(*answer == Saved::OnlyAsCopy, leave);
            session->isViewDue_ = false;
            leave();
            if (*answer == Saved::Yes) App::CheckIsReadyForPopups(TellSaved);
        },
        true);
}

void ProjectController::AskToLeaveUnsaved(bool hasCopy, std::function<void()> navigate) {
    isFailing_ = true;
    if (MessageBox::IsDialogShown()) Dialog::HideAll(false);  // the same question, when the window was closed twice
    DialogButton leave("#LeaveWithoutSaving", [session = Ref<ProjectController>(this), navigate] {
        if (!IsStill(session)) return;
        AutosaveStorage::SetAside();
        session->isModified_ = session->isSaveDue_ = session->isViewDue_ = false;
        navigate();
    });
    leave.isDelete = true;
    DialogParameters question{
        .title = "#ChangesNotSavedTitle", .buttons = {leave}, .cancelButton = DialogButton("#StayInProject")};
    question.text = hasCopy ? I18n::Translate("#ChangesKeptAsCopy") : WithReason("#ChangesWillBeLost");
    MessageBox::Show(std::move(question));
}

void ProjectController::MoveToFolder(const RoomTypeInfo& type) {
    if (!Instance() || std::exchange(Instance()->project->roomType, type.type) == type.type) return;
    Instance()->isModified_ = Instance()->isSaveDue_ = true;
    const auto tell = [title = type.TitleMany()](Saved saved) {
        if (saved != Saved::Yes) return TellNotSaved();
        NotificationBox::Show(I18n::Translate("#YourProjectMoved", {title}), false, nullptr, 2);
    };
    PleaseWaitPopup::Show("moving", Save(Instance(), false, tell), nullptr, true);
}

void ProjectController::SaveACopy() {
    if (!Instance()) return;
    const auto tell = [](Saved saved) {
        if (saved != Saved::Yes) return TellNotSaved();
        App::CheckIsReadyForPopups(TellSaved, 2);
    };
    PleaseWaitPopup::Show("saving", Save(Instance(), true, tell), nullptr, true);
}

bool ProjectController::SaveWhenPaused() {
    FinishTyping();
    ProjectController* session = Instance();
    if (!session) return false;
    if (BaseEditorView::Current()) PleaseWaitPopup::Show("pause", WaitingInPause(), nullptr, true);
    if (!session->HasUnsavedChanges()) return false;
    if (session->SentAsItIs()) return true;
    session->History().CheckAndLogLastTransaction(false);
    session->AutosaveNow(true);  // the device may sleep from now on, and the person go on with it on another one
    return true;
}

// ---- What is stored --------------------------------------------------------------------------------------------

Ref<Project> ProjectController::CreateProject() const {
    auto copy = Make<Project>(project->building, project->history);
    copy->roomType = project->roomType;
    copy->styles = project->styles;
    copy->parentsId = project->parentsId;
    copy->title = project->title;
    copy->directoryPath = project->directoryPath;
    copy->units = project->units;
    copy->workingTime = project->workingTime;
    if (BaseEditorView* view = BaseEditorView::Current()) {
        copy->initialCameraPosition = view->SavePosition();
        // That style is put on only for the moment of a picture.
        copy->initialViewName = view->Kind() == EditorHelper::View::RealEstatePlan ? "Plan2DView" : ClassName(*view);
    } else {
        copy->initialCameraPosition = project->initialCameraPosition;
        copy->initialViewName = project->initialViewName;
    }
    return copy;
}

Ref<ProjectData> ProjectController::CreateProjectData() {
    return RecordOf(*CreateProject(), BaseEditorView::ViewRoom());
}

Ref<ProjectData> ProjectController::RecordOf(const Project& now, const AbstractRoomController* room) {
    auto record = Make<ProjectData>();
    record->title = now.title;
    record->directoryPath = now.directoryPath;
    record->roomType = now.roomType;
    record->styles = now.styles;
    record->units = now.units;
    record->project = now.Save();
    if (room) {
        const Size size = room->Size();
        record->roomArea = room->GetArea();
        record->roomLength = std::max(size.Width, size.Height);
        record->roomWidth = std::min(size.Width, size.Height);
    }
    return record;
}

void ProjectController::TakeShot(std::function<void(Ref<Texture>)> callback, bool withMeasurements) {
    const uint32_t measures = withMeasurements ? 0 : Layers::Mask(Layers::SizeMarkersNew);
    // Everybody waits for it. That a large home's is rough shows little, for what people see is a smaller one; but a
    // photo, which has the measures, is seen as it is.
    constexpr int kManyItems = 500;
    int items = 0;
    for (const Level* level : project->building->Levels())
        Backward::WalkFurniture(*level, [&](const Furniture& item) { items += !dynamic_cast<const Plinth*>(&item); });
    const bool isRough = !withMeasurements && items > kManyItems;
    // What else marks the selection is on no picture.
    auto* outlined = AbstractController::For<AbstractRoomController>(selection->Get().Get());
    if (outlined) outlined->HideSelection();
    const auto take = [&](Vec2 size) {
        const float part = size.y / Camera::ScreenSize().y;
        callback(Screenshot::TakeViewPicture(size, Layers::Mask(Layers::UI) | measures, isRough, part));
    };
    if (BaseEditorView* view = withMeasurements ? nullptr : BaseEditorView::Current()) view->Picture(take);
    else take(Camera::ScreenSize());
    if (outlined && outlined->IsSelected()) outlined->ShowSelection();
}

}  // namespace app
