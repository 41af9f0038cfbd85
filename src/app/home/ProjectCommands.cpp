/*
 * Carries out what the project lists and their buttons ask for: opening a project, beginning a new
 * one, deleting, and switching the list's contents or mode. Work that has to wait runs as a
 * routine, which looks again after its waits whether the screen, the record or the session is
 * still the one it began with. New rooms pass their type and wishes on through RoomBuilderState,
 * which has to be set before the next view opens. Deletions on the server share one counter, by
 * which others can tell that some are still going on.
 */
#include "app/home/ProjectCommands.h"

#include <algorithm>
#include <map>

#include "app/editor/catalog_ui/MissingParts.h"
#include "app/editor/plan2d/BlueprintCommands.h"
#include "app/editor/session/ProjectController.h"
#include "app/editor/session/RoomBuilder.h"
#include "app/gallery/data/OnlineProjectData.h"
#include "app/gallery/data/OnlineProjectsStorage.h"
#include "app/gallery/filters/RoomBuilderState.h"
#include "app/gallery/screens/StartFromDesign.h"
#include "app/server/account/UserProfile.h"
#include "app/server/api/ProjectsApi.h"
#include "app/server/api/ServerApi.h"
#include "app/server/sync/ProjectsSyncApi.h"
#include "app/server/sync/ProjectsSyncController.h"
#include "app/shell/App.h"
#include "app/shell/AppScreen.h"
#include "app/shell/FirstSteps.h"
#include "app/shell/Main.h"
#include "app/shell/Screens.h"
#include "app/social/api/SocialApi.h"
#include "app/state/EditorHelper.h"
#include "app/ui/AppHooks.h"
#include "app/ui/pickers/RoomTypesList.h"
#include "app/ui/popups/BigLoadingImage.h"
#include "app/ui/popups/Dialog.h"
#include "app/ui/popups/MessageBox.h"
#include "app/ui/popups/NotificationBox.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "app/ui/toolbars/TabItem.h"
#include "document/core/AppAnalytics.h"
#include "document/core/AppSettingsController.h"
#include "document/core/ErrorHelper.h"
#include "document/core/I18n.h"
#include "document/core/ReadingOrder.h"
#include "document/core/Settings.h"
#include "document/core/TextureUtils.h"
#include "document/model/Project.h"
#include "document/storage/NewProjectsStorage.h"
#include "engine/base/Clock.h"
#include "engine/base/Frame.h"
#include "engine/base/Log.h"
#include "engine/base/PerRun.h"
#include "engine/base/Text.h"
#include "engine/canvas/Canvas.h"
#include "engine/input/Input.h"

namespace app {

namespace {

// The values are held as std::any, which keeps the exact type it is given: a bare literal would be
// stored as a const char*, so callers wrap texts in std::string.
Parameters With(std::initializer_list<std::pair<const std::string, std::any>> values) {
    return std::make_shared<Parameters::element_type>(values);
}

// Which kind of room it is to be.
class CreateProjectRoomTypes final : public RoomTypesList {
public:
    CreateProjectRoomTypes() : RoomTypesList({.allowFloorPlanRoom = true, .isFullscreen = true}) {}
    std::string Title() const override { return I18n::Translate("Add Room"); }

private:
    void OnSelectionChanged(const RoomTypeInfo& type) override {
        RoomBuilderState::Current().SetRoomType(type);
        // Only the type's name is captured, by value, because the reference may not outlast this
        // call.
        RunAsync([type = type.type] { NavigateCreateProject::StartCreateProject(type); });  // when its sheet closes
    }
};

// Photos that were deleted here, and that the server has too.
struct ServerDeletion {
    std::vector<Ref<IProjectData>> records;  // the user's own
    std::vector<std::string> photoIds;       // whose they are is to be asked first
    std::vector<std::string> guestIds;       // deleted without an account
    std::shared_ptr<int> unanswered;         // how many requests, of all deletions
};

// Being weak, it expires once the last routine and callback that share the counter are gone;
// IsUnderWay relies on that.
std::weak_ptr<int> underWay;  // their `unanswered`

// False too for a record without an owner, or whose owner isn't a UserTopInfo.
bool IsOwn(const IProjectData& record) {
    const auto owner = record.Owner().As<UserTopInfo>();
    return owner && owner->IsCurrent();
}

// Sends all requests at once and then waits for the answers. Each request is counted before it is
// sent and counted off in whichever callback answers it, success or failure; a path that forgot
// this would keep the routine waiting for good. The callbacks hold their own share of the counter.
Routine Deleting(ServerDeletion deletion) {
    const auto unanswered = deletion.unanswered;
    const auto tellError = [] { NotificationBox::Show("#DeleteServerPhotoError", true); };
    const auto remove = [=](const Ref<IProjectData>& record) {
        ++*unanswered;
        SocialApi::DeletePhoto(record, [=](bool success) {
            --*unanswered;
            if (!success) tellError();
        });
    };
    // Sorts out photos known only by id: the user's own are deleted, for another account's a
    // notice names the owner, and records without a known owner are passed over.
    const auto judge = [=](const OnlineProjectsStorage::Page& page) {
        --*unanswered;
        for (const auto& record : page.records) {
            const auto owner = record->Owner().As<UserTopInfo>();
            if (IsOwn(*record)) remove(record);
            else if (owner && (!owner->IsQuenderby() || Settings::IsDebug()))
                NotificationBox::Show(I18n::Translate("#DeleteServerPhotoWrongAccount", {owner->Name()}), true);
        }
    };
    for (const auto& record : deletion.records) remove(record);
    for (const std::string& id : deletion.guestIds) {
        ++*unanswered;
        StartRoutine(ServerApi::Host(),
                     ProjectsApi::DeleteAsGuest(
                         id, [=] { --*unanswered; }, [=](const std::string&) { --*unanswered, tellError(); }));
    }
    // The backend refuses to tell of very many at once.
    const std::vector<std::string>& ids = deletion.photoIds;
    for (size_t first = 0; first < ids.size(); first += OnlineProjectsStorage::kFullPage) {
        // The last part may be shorter, and an empty list sends nothing. Were kFullPage 100, then
        // 250 ids would go out as 100, 100 and 50.
        const size_t end = std::min(first + OnlineProjectsStorage::kFullPage, ids.size());
        const std::vector part(ids.begin() + ptrdiff_t(first), ids.begin() + ptrdiff_t(end));
        ++*unanswered;
        const auto fail = [=](const std::string&) { --*unanswered, tellError(); };
        OnlineProjectsStorage::GetProjectsAsync(ServerApi::GetProjectListUrlById(Join(part, ",")), judge, fail, true);
    }
    while (*unanswered > 0) co_await NextFrame();
}

// It may be bringing what another device has made of the project, and leaves alone what is open.
Routine AwaitingSync(double patienceSeconds) {
    // Ends when the sync does, when the time is up, when a navigation begins or when the screen
    // changes. It doesn't report which, so the caller has to check for itself.
    const double until = Clock::Steady() + patienceSeconds;
    const WeakRef<AppScreen> screen = App::CurrentScreen();
    // Remembered from the start, so that Begin and End stay paired even if the loading image goes
    // away during the wait.
    const bool isCovered = BigLoadingImage::Enabled();
    if (!isCovered) PleaseWaitPopup::Begin(true);
    while (AppHooks::Sync() == AppHooks::SyncStatus::InProcess && Clock::Steady() < until && !App::IsNavigating() &&
           screen.Get() == App::CurrentScreen())
        co_await NextFrame();
    if (!isCovered) PleaseWaitPopup::End();
}

}  // namespace

void NavigateMyProjects(const std::string& roomType) {
    // One step from the home page remembers that page's place.
    const AppScreen* screen = App::CurrentScreen();
    // A step counts only if the home page is the whole path and its screen shows RoomTypesView.
    // Then the path is a relative one; from elsewhere it begins with a slash and names
    // HomeAppScreen twice.
    const bool isStep = App::Path() == App::HomePage && screen && screen->CurrentViewName() == "RoomTypesView";
    App::Navigate(Settings::App() != Settings::AppType::All ? "/HomeAppScreen"
                  : isStep                                  ? "HomeAppScreen"
                                                            : "/HomeAppScreen/HomeAppScreen",
                  With({{"ScreenView", std::string("MyProjectsView")},
                        {"no_tabs", std::string("true")},
                        {"room_type", roomType}}));
}

// ---- Opening -----------------------------------------------------------------------------------------------------

void OpenMyProject::Click() {
    const auto item = listCommand->SelectedItem();
    // A card's own command goes first, which is how the card that begins a new project works
    // within the same list. Other items that aren't projects do nothing.
    if (const auto card = item.As<CardGalleryItem>(); card && card->command) card->command->Click();
    else if (const auto project = item.As<MyProjectsGalleryItem>()) PerformOpen(project);
}

void OpenMyProject::PerformOpen(const Ref<MyProjectsGalleryItem>& item) {
    StartRoutine(RoutineHost(), DoOpen(item->project));
}

// Brings a record into the editor: cover the screen with its picture, let a running sync finish,
// fetch missing parts, then read the file and hand it over. `seen` may be null; otherwise it gives
// the view and camera position to begin with.
Routine OpenMyProject::DoOpen(Ref<ProjectData> record, Ref<Project> seen) {
    if (App::IsNavigating()) co_return;
    // Without a usable screenshot nothing covers the screen, and AwaitingSync shows its own popup
    // instead. From here on, the ways out before the editor opens have to hide the image.
    if (const auto picture = TextureUtils::Load(record->GetScreenshotPath(), false); picture && !picture->IsEmpty())
        BigLoadingImage::Show(picture, true, 15, record->IsPanoramaRender()).RunToEnd();
    co_await NextFrame();
    const std::string path = record->GetProjectPath();
    const WeakRef<AppScreen> screen = App::CurrentScreen();
    // Photos, and projects that have no remote id yet, open without waiting for a sync.
    const bool isSynced = !record->IsPhoto() && !record->remoteId.empty();
    if (isSynced) ProjectsSyncController::StartForOpening();
    if (isSynced && AppHooks::Sync() == AppHooks::SyncStatus::InProcess) {
        co_await AwaitingSync(3);
        // The sync may have removed the project, so the record is looked up by its directory
        // before going on.
        const bool isDeleted = !MyProjectsStorage::Instance().LookupProjectData(record->directoryPath);
        if (isDeleted || screen.Get() != App::CurrentScreen() || App::IsNavigating()) co_return BigLoadingImage::Hide();
    }
    // An unreadable file counts as empty text here; the failure is reported further down, where
    // the file is read for opening.
    co_await FetchMissingParts(ReadFile(path).value_or(""), true);
    if (screen.Get() != App::CurrentScreen() || App::IsNavigating()) co_return BigLoadingImage::Hide();
    // As it is now: a sync may have been at it.
    if (const auto listed = MyProjectsStorage::Instance().LookupProjectData(record->directoryPath)) record = listed;
    // Read anew rather than reusing the text from before the fetch, since the file may have been
    // rewritten during that wait.
    const auto text = ReadFile(path);
    const Ref<Project> project = text ? ProjectStorage::OpenProjectFromXml(*text, path, record->remoteId) : nullptr;
    if (!project) {
        BigLoadingImage::Hide();
        // A file that is too new ends here without the log entry and the general error notice.
        if (text && ProjectStorage::IsTooNew(*text)) co_return;
        ErrorHelper::LogError(text ? "A project can't be opened" : "A project's file is missing");
        NotificationBox::Show("Error opening project. Please contact support.", true);
        co_return;
    }
    // The room of a photo becomes a new project: saving it leaves the photo as it is.
    const bool isPhoto = record->IsPhoto();
    // For a photo, GetAvailableProjectTitle supplies the title, and the empty directory keeps the
    // new project apart from the photo's own.
    project->title = isPhoto ? MyProjectsStorage::Instance().GetAvailableProjectTitle(record->title) : record->title;
    project->directoryPath = isPhoto ? "" : record->directoryPath;
    project->styles = record->styles;
    if (seen) {
        project->initialViewName = seen->initialViewName;
        project->initialCameraPosition = seen->initialCameraPosition;
    }
    Screens::OpenInEditor(project, Screens::WayBack::Present);
}

// Replaces an open project by a newer state, of the time `updated`, once the person isn't busy
// with it. It waits for a quiet moment, leaves the editor, syncs, and opens the project again at
// the view it was left in.
Routine OpenMyProject::OpenAnew(std::string directoryPath, int64_t updated) {
    static PerRun<std::map<std::string, int64_t>> tried;  // once: perhaps it can't be fetched
    // The reference stays valid across the waits, because a std::map doesn't move its elements
    // when others are added.
    int64_t& latest = (*tried)[directoryPath];
    // A second call for the same time ends here. A call for another time takes over: after calls
    // with 5 and then 7, the first finds `latest` to be 7, so its isOld turns false and it gives
    // up, while the second goes on.
    if (std::exchange(latest, updated) == updated) co_return;
    // Looked up at every use instead of being kept, as the session can end or give way to another
    // project during any wait.
    const auto session = [&] {
        ProjectController* open = ProjectController::Instance();
        return open && open->project->directoryPath == directoryPath ? open : nullptr;
    };
    // False as well when there is no session, when SentAsItIs gives no record, or when a later
    // call has taken over. Where it is true, session() is therefore not null.
    const auto isOld = [&] {
        const auto record = session() ? session()->SentAsItIs() : nullptr;
        return record && record->updated < updated && latest == updated;
    };
    const auto isAlone = [] { return Main::IdleTime() > ProjectsSyncController::SyncIntervalSeconds; };
    // Nobody loses the plan below their hands.
    const auto isQuiet = [] {
        // Anything here that is interrupted would be lost or confusing: a held touch, a mode of
        // the editor, or a step of the blueprint.
        const bool isAtWork = Input::IsAnythingHeld() || EditorHelper::RenderMode() ||
                              EditorHelper::IsMeasuringMode() || EditorHelper::DrawWallsMode() ||
                              EditorHelper::blueprintStep != EditorHelper::BlueprintStep::None;
        return !isAtWork && AppHooks::Sync() != AppHooks::SyncStatus::InProcess && App::IsReadyForPopups(5);
    };
    // It may wait behind another screen, or a question.
    while (!session() && (App::IsNavigating() || ProjectsSyncApi::IsOpen(directoryPath))) co_await NextFrame();
    // A drag that is still open may come to nothing.
    while (session() && (!session()->History().TransactionClosed() || (isOld() && !isQuiet()))) {
        // What was left open counts as being at work.
        if (isAlone() && isOld()) session()->selection->Set(nullptr), Dialog::HideAllButNotices();
        co_await NextFrame();
    }
    // Reached also when the project was closed in the meantime, since without a session nothing is
    // old.
    if (!isOld()) {
        // Zero lets a later call with the same time through. If another call has taken over, its
        // value is left alone.
        if (latest == updated) latest = 0;  // its next sync may find it open and old again
        co_return;
    }
    // Taken before navigating back, since the view and camera position come from the session that
    // this ends.
    const Ref<Project> seen = session()->CreateProject();
    App::NavigateBack();
    constexpr double kPatienceSeconds = 10;  // it may have been saved in vain, and stay
    // The wait is for the old session to go and the navigation to finish; the limit keeps it from
    // lasting for ever.
    const double end = Frame::Now() + kPatienceSeconds;
    while ((isOld() || App::IsNavigating()) && Frame::Now() < end) co_await NextFrame();
    // An editor that is still there, be it with this project or another, is left as it is.
    if (ProjectController::Instance()) co_return;
    const WeakRef<AppScreen> screen = App::CurrentScreen();
    ProjectsSyncController::Start();
    co_await AwaitingSync(30);
    const auto record = MyProjectsStorage::Instance().LookupProjectData(directoryPath);
    // Opens only if the sync has left the project in place and the person is still on the screen
    // that the editor gave way to.
    if (record && screen.Get() == App::CurrentScreen()) StartRoutine(RoutineHost(), DoOpen(record, seen));
}

// ---- Beginning ---------------------------------------------------------------------------------------------------

void BlankProject::Click() {
    // When AskForStyle returns true the shapes aren't opened from here; StaticClick goes there
    // without asking.
    if (!App::IsNavigating() && !FirstSteps::AskForStyle()) StaticClick();
}

void BlankProject::StaticClick() {
    // The room type comes from RoomBuilderState, so it has to be set or reset before this.
    App::Navigate(Screens::Home, With({{"ScreenView", std::string("RoomShapesView")},
                                       {"roomType", RoomBuilderState::Current().RoomTypeFilter()}}));
}

std::string NavigateCreateProject::GetLogEventId() const {
    const std::string id = Command::GetLogEventId();
    // Asking for the id also logs an event of its own when a type is set, so every call counts.
    if (type_) AppAnalytics::LogEvent(id, "CreateProjectRoomTypes", "RoomTypeGalleryItem_" + *type_ + ".png");
    return id;
}

// Chooses how a new project begins. Without a wanted type, the app for all rooms asks for one, and
// the answer comes back here as `wanted`; the other apps take their default.
void NavigateCreateProject::StartCreateProject(const std::optional<std::string>& wanted) {
    if (!wanted && Settings::App() == Settings::AppType::All)
        return Make<NavigateSelectRoomType>(Make<CreateProjectRoomTypes>())->Click();
    const std::string type = wanted.value_or(RoomBuilderStorage::DefaultRoomTypeFilter());
    if (type == RoomTypes::FloorPlan) return StartFromOptionDialog(type);
    if (!ServerApi::HasBackend()) return StartFromBlankProject(type);  // no gallery

    const bool isFirstRun = FirstSteps::isUserFirstRun;
    // Compared in lower case. "OnlineOnly" leads a first run to the designs and later runs to the
    // question; on a first run, an empty or unknown option begins with a blank project. Kitchens
    // go to the designs on any run.
    const std::string option = ToLower(AppSettingsController::AppSettingsData().firstRunCreateProjectOption);
    if (Settings::App() == Settings::AppType::Kitchen || type == "kitchens" || (isFirstRun && option == "onlineonly"))
        StartFromDesign(type);
    else if (!isFirstRun || option == "dialog") StartFromOptionDialog(type);
    else StartFromBlankProject(type);
}

void NavigateCreateProject::StartFromOptionDialog(const std::string& type) {
    const auto start = [&](const char* caption, void (*how)(const std::string&)) {
        // Copies the type and the function into the button, because the dialog is answered after
        // this call has returned.
        return DialogButton(caption, [=] { how(type); });
    };
    DialogParameters question{.isVertical = true};
    if (type == RoomTypes::FloorPlan) {
        question.title = "#DrawFromScratchInfo";
        question.buttons = {start("#RoomShapeImportFloorplanImage", StartFromBlueprintImport),
                            start("#StartFromScratch", StartFromBlankProject)};
    } else {
        question.title = "#WhatGoingToDo";
        question.buttons = {start("#StartWithEmpty", StartFromBlankProject), start("#FindIdeasTab", StartFromDesign)};
    }
    MessageBox::Show(std::move(question));
}

void NavigateCreateProject::StartFromBlankProject(const std::string& type) {
    // Comes first, since the view of shapes is given the type from this state.
    RoomBuilderState::Reset(type);
    if (!FirstSteps::AskForStyle()) BlankProject::StaticClick();
}

void NavigateCreateProject::StartFromBlueprintImport(const std::string& type) {
    RoomBuilderState::Reset(type);
    // The type is captured by value, as the picture comes later. It is then laid into the empty
    // shape, without a stop at the view of shapes.
    PickBlueprint([type](Ref<Blueprint> picture) {
        Make<OpenNewProject>(NewProjectsStorage::GetProject(NewProjectsStorage::Empty), type, std::move(picture))
            ->Click();
    });
}

void OpenNewProject::Click() {
    // The shape is told by its remote id, which for these built-in projects is one of the names in
    // NewProjectsStorage.
    const std::string& name = shape_->remoteId;
    if (name == NewProjectsStorage::MeasureWithCamera) {
        AppAnalytics::LogEvent("OpenNewProject", name);
        MessageBox::Show({.title = "#OptionNotReady", .cancelButton = DialogButton("#GotIt")});
        return;
    }
    // Area and styles are what the state holds at the time of the click, while the type and
    // picture are the command's own. A shape whose name is in ProjectNamesToView is built
    // unfurnished, any other furnished.
    const RoomFilterInfo& wishes = RoomBuilderState::Current().Filter();
    RoomBuilder::BuildRoom({.shapeProjectPath = shape_->GetProjectPath(),
                            .roomType = roomType_,
                            .areaFrom = wishes.AreaFrom(),
                            .areaTo = wishes.AreaTo(),
                            .styles = wishes.Styles(),
                            .picture = picture_,
                            .isFurnished = std::ranges::count(NewProjectsStorage::ProjectNamesToView, name) == 0});
}

// ---- Deleting ----------------------------------------------------------------------------------------------------

void DeleteProject::Delete(const ListCommand::ItemList& items) {
    // Only asks; nothing is deleted until the button is pressed. The first item decides whether
    // the question speaks of rooms or renders, also for a mixed selection.
    if (items.empty()) return;
    DialogParameters question;
    const auto first = items[0].As<MyProjectsGalleryItem>();
    if (first && !first->project->IsPhoto())
        question.title = items.size() == 1 ? "#DeleteRoom" : "#DeleteSelectedRooms";
    else question.title = items.size() == 1 ? "#DeleteRender" : "#DeleteSelectedRenders";
    if (first && items.size() == 1) question.text = I18n::Drawn(first->project->title);  // cards can look alike
    question.hidePopups = false;  // what is ticked stays so when the answer is no
    question.cancelButton = DialogButton("Cancel");
    question.isVertical = true;
    const std::string caption = I18n::Translate("Delete");
    // Three items give "Delete" and "(3)", put in the order in which the language is read. The
    // button keeps its own copy of the items, so a later change of the selection doesn't alter
    // what is deleted.
    DialogButton button(
        items.size() == 1 ? caption : JoinInReadingOrder({caption, Concat("(", items.size(), ")")}, " "),
        [list = projectListCmd_, items] { PerformDeleteProject(list, items); });
    button.isDelete = true;
    question.buttons = {button};
    MessageBox::Show(std::move(question));
}

bool DeleteProject::IsUnderWay() { return !underWay.expired(); }

// Deletes on this device at once, and gathers what the server has to be told into a single
// routine. Items that aren't project cards, such as the one that begins a new project, are
// skipped.
void DeleteProject::PerformDeleteProject(const Ref<ProjectList>& list, const ListCommand::ItemList& items) {
    ServerDeletion onServer;
    for (const auto& item : items) {
        const auto card = item.As<ProjectGalleryItem>();
        if (!card) continue;
        const Ref<ProjectData> local = MyProjectsStorage::Instance().GetProject(*card->Record());
        if (local) MyProjectsStorage::Instance().Delete(local, false);
        // Still readable after the deletion, because `local` holds the record.
        const bool isLocalPhoto = local && local->IsPhoto();
        // Signed out, a local photo with a remote id is deleted as a guest's. Signed in, a card
        // with online data goes directly if it is a local photo or the user's own; a local photo
        // known only by its remote id has its owner looked up first. Anything else is deleted only
        // here.
        if (!UserProfile::Current().IsAuthenticated()) {  // an account takes over what its device has there
            if (isLocalPhoto && !local->remoteId.empty() && ServerApi::HasBackend())
                onServer.guestIds.push_back(local->remoteId);
        } else if (card->OnlineData() && (isLocalPhoto || IsOwn(*card->Record()))) {
            onServer.records.push_back(card->Record());
        } else if (isLocalPhoto && !local->remoteId.empty()) {
            onServer.photoIds.push_back(local->remoteId);
        }
    }
    if (!onServer.records.empty() || !onServer.photoIds.empty() || !onServer.guestIds.empty()) {
        const auto others = underWay.lock();
        // Joins the counter of deletions still going on, so their routines wait for each other's
        // answers too; otherwise a new one begins at 0.
        underWay = onServer.unanswered = others ? others : std::make_shared<int>(0);
        static int count = 0;  // each is work of its own kind, so that none is dropped
        PleaseWaitPopup::Show(Concat("DeleteProject", ++count), Deleting(std::move(onServer)), nullptr, true);
    }
    if (list->SelectableMode()) list->SetSelectedItem(nullptr);
    // Lists of this device's projects have heard of it already.
    ListCommand::ItemList left = items;
    // Removing only what the list still holds avoids taking out an item twice.
    std::erase_if(left, [&](const auto& item) { return list->IndexOf(item) < 0; });
    if (!left.empty()) list->RemoveItems(left);
    list->SetSelectableMode(false);
}

// Enabled while at least one item isn't selected; an empty list, with 0 of 0, leaves it disabled.
bool SelectAllMyProjects::Enabled() const {
    return projectListCmd_->GetSelectedItems().size() < projectListCmd_->Items().size();
}

void MyProjectTypes::Init() {
    SetItems({Make<TabItem>("tabRooms", "RoomManyMy"), Make<TabItem>("tabSnapshots", "#MyPhotosTab")});
    // Selected before subscribing, so that setting the first tab doesn't itself make the list
    // anew.
    SetSelectedItem(Items()[projectListCmd_->ShowSnapshots() ? 1 : 0]);
    SelectionChanged.Subscribe(*this, [this] {
        if (!SelectedItem()) return;
        // The tab is seen to change before the list is made anew.
        RunAsync([list = WeakRef(projectListCmd_.Get()), photos = SelectedItem()->id != "tabRooms"] {
            if (list) list->SetShowSnapshots(photos);
        });
    });
}

bool SelectableModeChange::Visible() const {
    // Shown only while the list's mode differs from the one this button sets, and only with at
    // least one real project card: a list with nothing but the card for a new project has nothing
    // to tick.
    const auto& items = projectListCmd_->Items();
    return projectListCmd_->SelectableMode() != setValue_ &&
           std::any_of(items.begin(), items.end(),
                       [](const auto& item) { return bool(item.template As<ProjectGalleryItem>()); });
}

}  // namespace app
