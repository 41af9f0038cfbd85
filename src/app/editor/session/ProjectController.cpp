#include "app/editor/session/ProjectController.h"

#include "app/editor/scene/SceneUpdates.h"
#include "app/editor/session/BaseEditorView.h"
#include "app/editor/session/NewRoom.h"
#include "app/editor/views3d/PanoramaView.h"
#include "app/shell/App.h"
#include "app/shell/AppScreen.h"
#include "app/shell/Main.h"
#include "app/shell/TimersController.h"
#include "app/ui/popups/Dialog.h"
#include "app/ui/popups/NotificationBox.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "document/core/AppAnalytics.h"
#include "document/core/ErrorHelper.h"
#include "document/core/RunAsync.h"
#include "document/storage/AutosaveStorage.h"
#include "document/storage/MyProjectsStorage.h"
#include "document/storage/ProjectMigration.h"
#include "engine/base/Frame.h"

namespace app {

namespace {

// Seconds: between saves, between full ones, and between those that also go to the server.
constexpr double kAutosaveTime = 15, kSaveTime = 600, kSyncTime = 60;

Ref<ProjectController>& TheOne() {
    static auto* session = new Ref<ProjectController>();
    return *session;
}

// Saving waits for a screen that is there to stay. False when the session has ended meanwhile.
bool IsStill(const Ref<ProjectController>& session) { return ProjectController::Instance() == session.Raw(); }
bool IsBusy() { return App::IsNavigating() || !App::CurrentScreen(); }

}  // namespace

ProjectController* ProjectController::Instance() { return TheOne().Get(); }

// ---- Opening and closing ---------------------------------------------------------------------------------------

Routine ProjectController::OpenProject(Ref<Project> project, SessionInfo info, bool isModified) {
    CloseProject();
    co_await NextFrame();
    std::string error = project ? "" : "project is null";
    if (project) try {
            ProjectMigration::Run(*project);
            Open(project, info).isModified_ = isModified;
        } catch (const std::exception& exception) {
            error = exception.what();
        }
    if (error.empty()) co_return;

    ErrorHelper::LogError("Error opening project: " + error, project ? project->sourceXml : "");
    const RoomTypeInfo& type = RoomTypes::Get(project ? project->roomType : "");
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
    recorder_ = Make<EventListener>(project->building, project->history);
    History().Clear();
    finished_ = History().TransactionsFinished.Subscribe([this] {
        isModified_ = isSaveDue_ = true;
        SceneUpdates::DomainUpdate();
        DomainUpdate.Raise();
        TimersController::ResetCleanupTimer();
        SaveWhenDue();
    });
    lifted_ = GestureSystem::TouchEnded.Subscribe([this](const TouchEvent&) { History().TouchEnded(); });
    selected_ =
        selection->SelectionChanged.Subscribe([](const SelectionChange& change) { SelectionChanged.Raise(change); });
    SceneUpdates::DomainUpdate();
    input = Make<InputController>();
    savedAt_ = autosavedAt_ = Frame::Now();
    if (info.isNewProject)
        AppAnalytics::LogEvent("RoomTypes.CreateProject", project->roomType, "Bind.Session.IsNewProject");
    StartRoutine(*this, SavingByItself(this));
}

void ProjectController::CloseProject() {
    const Ref<ProjectController> session = TheOne();
    if (!session) return;
    Guarded("closing a project", [&] { session->Close(); });  // while Instance() still answers
    TheOne() = nullptr;
    session->Destroy();
}

void ProjectController::Close() {
    selection->Set(nullptr);
    finished_.End(), lifted_.End(), selected_.End();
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
    const bool isWalk = room && AppScreen::HasView("WalkView") && !PanoramaView::IsPanoramaRecommended(*room);
    return isWalk ? "WalkView" : "PanoramaView";
}

// ---- Saving ----------------------------------------------------------------------------------------------------

Routine ProjectController::SavingByItself(WeakRef<ProjectController> session) {
    while (session) {
        session->SaveWhenDue();
        co_await Seconds(1);
    }
}

void ProjectController::SaveWhenDue() {
    const double sinceAutosave = Frame::Now() - autosavedAt_;
    if (!isSaveDue_ || isSaving_ || sinceAutosave <= kAutosaveTime || Dialog::IsShown() ||
        !History().TransactionClosed())
        return;
    const auto entry = MyProjectsStorage::Instance().LookupProjectData(std::string_view(project->directoryPath));
    const bool isFull = !entry || !FolderExists(entry->directoryPath) || Frame::Now() - savedAt_ > kSaveTime;
    autosavedAt_ = Frame::Now();
    StartRoutine(RoutineHost(),
                 isFull ? Save(this, false, std::make_shared<bool>()) : Autosave(this, sinceAutosave > kSyncTime));
}

Routine ProjectController::Save(Ref<ProjectController> session, bool isCopy, std::shared_ptr<bool> isSafe) {
    while (IsStill(session) && (session->isSaving_ || IsBusy())) co_await EndOfFrame();
    if (!IsStill(session)) co_return;
    struct Guard {
        Ref<ProjectController> session;
        ~Guard() { session.Raw()->isSaving_ = false; }
    } guard{session};
    session->isSaving_ = true;
    session->isSaveDue_ = false;

    const auto saved = std::make_shared<Ref<ProjectData>>();
    co_await MyProjectsStorage::Instance().Save(session, isCopy, false,
                                                [saved](Ref<ProjectData> record) { *saved = record; });
    if (*saved) {
        *isSafe = true;
        session->savedAt_ = session->autosavedAt_ = Frame::Now();
        if (std::exchange(session->hasCopy_, false)) AutosaveStorage::Answer(false);
        else AutosaveStorage::Clean();
        App::CheckIsReadyForPopups([] { NotificationBox::Show("#YourChangesSaved", false, nullptr, 2); });
        co_return;
    }
    // What couldn't be written to its place is kept elsewhere, and offered at the next start.
    NotificationBox::Show("#ChangesNotSaved", true);
    if (!IsStill(session)) co_return;
    session->isSaveDue_ = true;
    const Ref<ProjectData> record = session->CreateProjectData();
    record->directoryPath.clear();
    *isSafe = session->hasCopy_ = AutosaveStorage::SaveNow(record, nullptr, false);
    if (*isSafe) AutosaveStorage::OfferAtNextStart();
}

Routine ProjectController::Autosave(Ref<ProjectController> session, bool needSync) {
    while (IsStill(session) && (session->isSaving_ || IsBusy())) co_await EndOfFrame();
    if (!IsStill(session)) co_return;
    session->isSaveDue_ = !AutosaveStorage::SaveNow(session->CreateProjectData(), nullptr, needSync);
}

void ProjectController::CheckModified(std::function<void()> navigate) {
    ProjectController* session = Instance();
    if (!session || !session->IsLoaded() || (!session->IsModified() && session->History().TransactionClosed()))
        return navigate();
    session->History().CheckAndLogLastTransaction(true);
    const auto isSafe = std::make_shared<bool>();
    PleaseWaitPopup::Show(
        "saving", Save(session, false, isSafe),
        [=] {
            if (*isSafe) navigate();
        },
        true);
}

void ProjectController::SaveACopy() {
    if (Instance()) PleaseWaitPopup::Show("saving", Save(Instance(), true, std::make_shared<bool>()), nullptr, true);
}

bool ProjectController::SaveWhenPaused() {
    ProjectController* session = Instance();
    if (!session || !session->IsLoaded() || (!session->IsModified() && session->History().TransactionClosed()))
        return false;
    session->isSaveDue_ = !AutosaveStorage::SaveNow(session->CreateProjectData(), nullptr, false);
    return true;
}

// ---- What is stored --------------------------------------------------------------------------------------------

Ref<Project> ProjectController::CreateProject() const {
    auto copy = Make<Project>(project->building);
    copy->roomType = project->roomType;
    copy->styles = project->styles;
    copy->parentsId = project->parentsId;
    copy->title = project->title;
    copy->directoryPath = project->directoryPath;
    copy->units = project->units;
    copy->workingTime = project->workingTime;
    if (BaseEditorView* view = BaseEditorView::Current()) {
        copy->initialCameraPosition = view->SavePosition();
        copy->initialViewName = ClassName(*view);
    } else {
        copy->initialCameraPosition = project->initialCameraPosition;
        copy->initialViewName = project->initialViewName;
    }
    return copy;
}

Ref<ProjectData> ProjectController::CreateProjectData() {
    const Ref<Project> now = CreateProject();
    auto record = Make<ProjectData>();
    record->title = now->title;
    record->directoryPath = now->directoryPath;
    record->roomType = now->roomType;
    record->styles = now->styles;
    record->units = now->units;
    record->project = now->Save();
    if (const AbstractRoomController* room = BaseEditorView::ViewRoom()) {
        const Size size = room->Size();
        record->roomArea = room->GetArea();
        record->roomLength = std::max(size.Width, size.Height);
        record->roomWidth = std::min(size.Width, size.Height);
    }
    return record;
}

void ProjectController::TakeShot(std::function<void(Ref<Texture>)> callback, bool) {
    const Vec2 size = Camera::ScreenSize();
    callback(Main::MainCamera().TakePicture(int(size.x), int(size.y)));
}

}  // namespace app
