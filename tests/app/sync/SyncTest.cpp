/*
 * Projects on a device are kept in step with a local test backend, and the tests play the second
 * device by writing to that backend directly. A typical test changes one side or both, perhaps
 * while the backend is down or somebody else is signed in, then runs a sync and compares short
 * texts of "title:mark" for both sides. The backend outlives restarts of the application, so tests
 * can also check what the program remembers across them. Two further fixtures delay or falsify the
 * backend's answers.
 */
#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "app/editor/catalog_ui/AddFurniture.h"
#include "app/editor/session/ProjectController.h"
#include "app/home/ProjectCommands.h"
#include "app/server/api/ServerTime.h"
#include "app/server/sync/ProjectsSyncApi.h"
#include "app/server/sync/SyncLedger.h"
#include "app/shell/AppScreen.h"
#include "app/shell/Main.h"
#include "app/sync/Synced.h"
#include "document/core/TextureUtils.h"
#include "document/model/Project.h"
#include "document/storage/CustomImages.h"
#include "engine/render/Window.h"
#include "engine/resources/Pictures.h"

using namespace app;
using namespace app::synced;

namespace {

// Ada is signed in here, and has "Loft" in step. Her other device is played by hand.
class SyncTest : public OnlineApplication {
protected:
    void SetUp() override {
        Start(backend_.Url());
        ASSERT_TRUE(SignInAs(*driver_, backend_, "Ada"));
        const auto loft = Save("Loft", "first");
        ASSERT_EQ(synced::Sync(*driver_), Status::Ready);
        id_ = loft->remoteId;
        ASSERT_NE(id_, "");
    }

    // The clock moves first, so that consecutive versions don't get the same time.
    void SaveHere(const std::string& mark) { PassSeconds(10), Save("Loft", mark); }
    // Writes to the backend as the other device would, past the application. The date is that of
    // the shared test clock, ten seconds on, and no `basedOn` is sent. A call changes one field,
    // so "deleted" goes without a document.
    void Elsewhere(const char* field, const std::string& value) {
        PassSeconds(10);
        Form form;
        form.Add(field, value), form.Add("title", "Loft"), form.Add("type", "project");
        form.Add("updated", ServerTime::Write(now_));
        ASSERT_EQ(backend_.Ask("PUT", "/projects/" + id_, form, token_).status, 200);
    }
    void SaveElsewhere(const std::string& mark) { Elsewhere("project", Document(mark)); }
    void DeleteElsewhere() { Elsewhere("deleted", "true"); }

    // By hand, the second one while the program doesn't run.
    void BackUp(const Path& project) { std::filesystem::copy(project, folder_ / "backup"); }
    void PutBack(const Path& project) {
        // The old folder goes first, because std::filesystem::copy fails on files that exist
        // already. Without the recursive option it copies the files directly in the folder but not
        // those in subfolders.
        DeleteFileOrFolder(project);
        std::filesystem::copy(folder_ / "backup", project);
    }

    void SignOut() {
        std::optional<bool> isOut;
        UserProfile::SignOut([&](bool success) { isOut = success; });
        ASSERT_TRUE(driver_->WaitFor([&] { return isOut.has_value(); }));
    }
    void Become(const char* name) {
        SignOut();
        ASSERT_TRUE(SignInAs(*driver_, backend_, name));
    }

    void AwaitEditor() {
        ASSERT_TRUE(driver_->WaitFor([] { return ProjectController::Instance() && !App::IsNavigating(); }));
        driver_->Seconds(1);
    }
    void Open(const char* title) {
        OpenMyProject::PerformOpen(Make<MyProjectsGalleryItem>(Storage().LookupProjectDataByTitle(title)));
        AwaitEditor();
    }
    // What the editor saves has no mark.
    void Change() {
        AwaitEditor();
        ProjectController& session = *ProjectController::Instance();
        session.History().OpenTransaction();
        // Another wall height is enough for a new version. Its document appears as "Loft:?" in the
        // comparisons.
        session.project->building->Levels()[0]->Walls()[0]->SetHeight(2);
        session.History().CommitTransaction();
        PassSeconds(10);
    }
    void Leave(const char* link = App::HomePage) {
        App::Navigate(link);
        ASSERT_TRUE(driver_->WaitFor([] { return !ProjectController::Instance() && !App::IsNavigating(); }));
    }

    // As OnDevice().
    std::string OnBackend() const {
        // With an empty list the device claims to know no project, so the backend answers with
        // those the account has. Each document is then fetched to read its mark.
        const auto reply = backend_.Send("POST", "/projects/sync", R"({"projects":[]})",
                                         {{"Authorization", "Bearer " + token_}, {"Content-Type", "application/json"}});
        std::vector<std::string> all;
        for (const Json& entry : ParseJson(reply.body))
            all.push_back(
                JsonText(entry, "title") + ":" +
                MarkOf(backend_.Ask("GET", "/projects/" + JsonText(entry, "id") + "/project", {}, token_).body));
        // Sorting makes the result independent of the backend's order. A space sorts before a
        // colon, hence "Loft 1:mine" stands before "Loft:theirs" in the expected texts.
        std::ranges::sort(all);
        return Join(all, " ");
    }
    // Its address, which is another one for each picture.
    std::string PictureOnBackend() const {
        return backend_.Ask("GET", "/projects/" + id_ + "/image.url", {}, token_).body;
    }
    void ExpectOnBothSides(const std::string& projects) {
        // Both sides are read after one finished sync. Tests that call this twice in a row check
        // that a second sync adds or undoes nothing.
        EXPECT_EQ(synced::Sync(*driver_), Status::Ready);
        EXPECT_EQ(OnDevice(), projects);
        EXPECT_EQ(OnBackend(), projects);
    }

    // The backend's list has that project only; `meanwhile`: what happens while the sync acts on it.
    void ProcessList(
        ProjectDataTrimmed entry, const std::function<void()>& meanwhile = [] {}) {
        // Feeds a made-up list straight to the code that acts on it, as if the backend had
        // answered earlier. `meanwhile` runs after the routine has been started and before the
        // wait begins. The callbacks refer to locals of this method, so it must not return before
        // the routine is done.
        std::optional<bool> isDone;
        StartRoutine(ServerApi::Host(),
                     ProjectsSyncApi::ProcessSyncResponse(
                         {}, {std::move(entry)}, [](const std::string&) {}, [&](bool success) { isDone = success; }));
        meanwhile();
        ASSERT_TRUE(driver_->WaitFor([&] { return isDone.has_value(); }));
    }

    // The backend belongs to the test and not to the application, so it keeps its data when Start
    // replaces the application. It must stand before `token_`, which it issues.
    TestBackend backend_;
    const std::string token_ = backend_.SignIn("Ada");
    std::string id_;
};

}  // namespace

TEST_F(SyncTest, ALaterVersionReplacesTheProjectInItsFolder) {
    const std::string folder = Storage().Projects()[0]->directoryPath;
    SaveElsewhere("theirs");
    ExpectOnBothSides("Loft:theirs");
    EXPECT_EQ(Storage().Projects()[0]->directoryPath, folder);
}

TEST_F(SyncTest, WhereBothSidesHaveChangedBothVersionsStay) {
    SaveHere("mine");
    SaveElsewhere("theirs");
    Start(backend_.Url());  // what the backend has got is remembered
    ProjectsSyncController::Start();
    EXPECT_TRUE(driver_->WaitFor([&] {
        return driver_->Shows("Another device has changed “Loft”, too. Both versions are in your projects.");
    }));
    // The version from here gives way and gets the next free number, whichever is later: "mine" is
    // ten seconds older than "theirs", while "mine again" below is ten seconds newer and still
    // becomes "Loft 2".
    ExpectOnBothSides("Loft 1:mine Loft:theirs");

    SaveElsewhere("theirs again");
    SaveHere("mine again");
    ExpectOnBothSides("Loft 1:mine Loft 2:mine again Loft:theirs again");
}

TEST_F(SyncTest, ASaveOfAStaleCopyTakesNothingFromTheOtherDevice) {
    // Sends a single project without a whole sync. A sync asks for the backend's list and could
    // notice the other version there; this way the stale copy itself reaches the backend.
    const auto saveAndPush = [&](const char* mark) {
        PassSeconds(10);
        std::optional<bool> isSent;
        StartRoutine(ServerApi::Host(),
                     ProjectsSyncApi::ProjectSaved(Save("Loft", mark), [&](bool is) { isSent = is; }));
        EXPECT_TRUE(driver_->WaitFor([&] { return isSent.has_value(); }) && *isSent);
    };
    saveAndPush("second");
    EXPECT_EQ(OnBackend(), "Loft:second");
    // It goes up once more, as after an answer that was lost.
    SyncLedger::Note(id_, now_ - 10 * Clock::kTicksPerSecond);
    MyProjectsStorage::ProjectSaved(Storage().Projects()[0]);
    ExpectOnBothSides("Loft:second");

    SaveElsewhere("theirs");
    saveAndPush("mine");
    saveAndPush("mine again");
    // Both are called "Loft" until a sync has renamed the one here. The second push goes to the
    // copy that the first has made, so there are two projects and not three.
    EXPECT_EQ(OnBackend(), "Loft:mine again Loft:theirs");
    ExpectOnBothSides("Loft 1:mine again Loft:theirs");
    ExpectOnBothSides("Loft 1:mine again Loft:theirs");
}

TEST_F(SyncTest, ADeletionElsewhereSparesChangesThatTheBackendHasNotGot) {
    SaveHere("mine");
    DeleteElsewhere();
    // "mine" hadn't been uploaded when the deletion came, so it survives. This sync also brings it
    // to the backend, and so the next deletion finds nothing unsent to spare.
    ExpectOnBothSides("Loft:mine");
    DeleteElsewhere();
    ExpectOnBothSides("");
}

TEST_F(SyncTest, ADeletionHereSparesWhatAnotherDeviceHasMadeOfItSince) {
    SaveElsewhere("theirs");
    PassSeconds(10);
    // The device still has "first" and deletes that, ten seconds after "theirs" was stored. The
    // deletion is later, but was made without knowledge of "theirs", so the project comes back.
    Storage().Delete(Storage().Projects()[0], false);
    EXPECT_EQ(synced::Sync(*driver_), Status::Ready);
    ExpectOnBothSides("Loft:theirs");

    SaveElsewhere("theirs again");
    backend_.Kill();
    PassSeconds(10);
    Storage().Delete(Storage().Projects()[0], false);  // the next sync tells of it
    EXPECT_EQ(synced::Sync(*driver_), Status::Pending);
    backend_.Start();
    EXPECT_EQ(synced::Sync(*driver_), Status::Ready);
    EXPECT_EQ(OnDevice(), "Loft:theirs again") << "at once: the next sync may be far away";
    ExpectOnBothSides("Loft:theirs again");
    Storage().Delete(Storage().Projects()[0], false);
    ExpectOnBothSides("");
}

TEST_F(SyncTest, TheOpenProjectIsLeftAlone) {
    Open("Loft");
    SaveElsewhere("theirs");
    // Neither the newer version nor the deletion below touches the stored project while the editor
    // has it open, and the sync still ends as Ready.
    EXPECT_EQ(synced::Sync(*driver_), Status::Ready);
    EXPECT_EQ(OnDevice(), "Loft:first");
    DeleteElsewhere();
    EXPECT_EQ(synced::Sync(*driver_), Status::Ready);
    EXPECT_EQ(OnDevice(), "Loft:first");
}

TEST_F(SyncTest, WhatIsTappedDuringASyncOpensAsAnotherDeviceHasLeftIt) {
    const auto tap = [&] {
        ProjectsSyncController::Start();
        OpenMyProject::PerformOpen(Make<MyProjectsGalleryItem>(Storage().LookupProjectDataByTitle("Loft")));
    };
    SaveElsewhere("theirs");
    tap();
    AwaitEditor();
    EXPECT_EQ(OnDevice(), "Loft:theirs");
    Change(), Leave();
    // There is no "Loft 1", because the change was made on top of "theirs".
    ExpectOnBothSides("Loft:?");

    SaveElsewhere("theirs again");
    tap();
    driver_->Frames(2);
    EXPECT_TRUE(PleaseWaitPopup::IsShown());
    // The opening is still waiting here. After this navigation it must neither bring up the editor
    // nor leave its popup behind.
    App::Navigate("HomeAppScreen?ScreenView=MyPhotosView");  // the person has changed their mind
    driver_->Seconds(5);
    EXPECT_FALSE(ProjectController::Instance());
    EXPECT_FALSE(PleaseWaitPopup::IsShown());
    App::Navigate(App::HomePage);
    driver_->Seconds(2);

    EXPECT_EQ(synced::Sync(*driver_), Status::Ready);  // the one that was under way knows nothing of what follows
    DeleteElsewhere();
    tap();
    // The sync removes the very project that the opening waits for. The opening must then end
    // quietly, without editor, popup or error message.
    ASSERT_TRUE(driver_->WaitFor([] { return Storage().Projects().empty(); }));
    driver_->Seconds(2);
    EXPECT_FALSE(ProjectController::Instance());
    EXPECT_FALSE(PleaseWaitPopup::IsShown());
    EXPECT_FALSE(driver_->Shows("Error opening project. Please contact support."));
}

TEST_F(SyncTest, WhatIsTappedRightAfterASleepOpensAsAnotherDeviceHasLeftIt) {
    driver_->Seconds(1);
    // The clock jumps an hour at once, which stands for the sleep. The test asks for no sync, so
    // opening the project has to see to it.
    PassSeconds(3600);
    SaveElsewhere("theirs");
    Open("Loft");
    EXPECT_EQ(OnDevice(), "Loft:theirs");
}

TEST_F(SyncTest, AProjectThatWasOpenOverASleepOpensAnewAsAnotherDeviceHasLeftIt) {
    Open("Loft");
    PassSeconds(3600);
    SaveElsewhere("theirs");
    // This changes "first" before "theirs" has been seen, so it is a true conflict, and the
    // project must not be opened anew over it during the 30 seconds. Once it is left, the change
    // ends up as "Loft 1".
    Change();  // before the network is back
    driver_->Seconds(30);
    EXPECT_TRUE(ProjectController::Instance());
    Leave();
    ExpectOnBothSides("Loft 1:? Loft:theirs");

    Open("Loft");
    driver_->Seconds(330);
    ASSERT_TRUE(driver_->WaitFor([] { return ProjectsSyncController::Status() == Status::Ready; }));
    PassSeconds(3600);
    SaveElsewhere("theirs again");
    driver_->Seconds(5);
    EXPECT_EQ(ProjectsSyncController::Status(), Status::Ready) << "it would fail: there is no network yet";
    EXPECT_EQ(OnDevice(), "Loft 1:? Loft:theirs");
    EXPECT_TRUE(driver_->WaitFor([] { return OnDevice() == "Loft 1:? Loft:theirs again"; }));
    // This time there was no unsent change when the newer version came. The editor has opened it,
    // and the change continues it without another copy.
    Change(), Leave();
    ExpectOnBothSides("Loft 1:? Loft:?");
}

TEST_F(SyncTest, AProjectThatIsTappedIsAsAnotherDeviceHasJustLeftIt) {
    driver_->Seconds(10);
    SaveElsewhere("theirs");
    Open("Loft");
    EXPECT_EQ(OnDevice(), "Loft:theirs");
}

TEST_F(SyncTest, AProjectThatNobodyTouchesOpensAnewAsAnotherDeviceHasLeftIt) {
    Open("Loft");
    App::CurrentScreen()->SetCurrentView("PanoramaView");
    driver_->Seconds(1);
    Make<AddFurniture>("Chairs")->Click();  // the catalog stays open
    SaveElsewhere("theirs");
    driver_->Seconds(70);
    EXPECT_TRUE(driver_->WaitFor([] { return OnDevice() == "Loft:theirs"; }));
    driver_->Seconds(3);
    EXPECT_EQ(App::CurrentScreen()->CurrentViewName(), "PanoramaView");
    Change(), Leave();
    ExpectOnBothSides("Loft:?");
}

TEST_F(SyncTest, AfterASleepTheNetworkMayComeBackLate) {
    Open("Loft");
    SaveElsewhere("theirs");
    backend_.Kill();
    PassSeconds(3600);
    ASSERT_TRUE(driver_->WaitFor([] { return ProjectsSyncController::Status() == Status::Pending; }));
    backend_.Start();
    // Twelve seconds must be enough for a new attempt after the failed one.
    driver_->Seconds(12);
    EXPECT_NE(ProjectsSyncController::Status(), Status::Pending);
    EXPECT_TRUE(driver_->WaitFor([] { return OnDevice() == "Loft:theirs"; }));
}

// The last change had gone up.
TEST_F(SyncTest, AProjectThatWasLeftOpenMakesNoCopyOfWhatAnotherDeviceHasMadeOfIt) {
    Open("Loft");
    driver_->Seconds(70), PassSeconds(70);
    Change();
    driver_->Seconds(90);
    // The change has reached the backend before the other device saves. Leaving must therefore not
    // count the open copy as changed, or it would come back as "Loft 1".
    EXPECT_EQ(OnBackend(), "Loft:?");
    SaveElsewhere("theirs");
    Leave();
    ExpectOnBothSides("Loft:theirs");
}

// The picture that is taken then makes no version of its own.
TEST_F(SyncTest, WhoLeavesAPlanThatHasJustGoneUpSendsOnlyItsPicture) {
    for (const bool hasChangedElsewhere : {false, true}) {
        Open("Loft");
        driver_->Seconds(70), PassSeconds(70);
        Change();
        ASSERT_TRUE(driver_->WaitFor([&] {
            std::this_thread::sleep_for(std::chrono::milliseconds(20));  // else a minute passes, and all is saved
            return OnBackend() == "Loft:?";
        }));
        driver_->Seconds(1);
        PassSeconds(10);
        const int64_t sent = Storage().Projects()[0]->updated;
        if (hasChangedElsewhere) SaveElsewhere("theirs");
        const std::string before = PictureOnBackend();
        Leave();
        const auto loft = Storage().Projects()[0];
        // Leaving must not store a new date, because a new date means a new version, which in the
        // second round would conflict with "theirs".
        EXPECT_EQ(loft->updated, sent);
        loft->screenshot = Pictures::EncodeJpeg(*TextureUtils::CreateTexture({1, 0, 0, 1}, 8, 8));  // nothing is drawn
        MyProjectsStorage::ProjectSaved(loft);
        ASSERT_TRUE(driver_->WaitFor([] { return !ProjectsSyncApi::IsSending(); }));
        // In the first round the backend gets the new picture. In the second one the picture shows
        // a plan that "theirs" has replaced, so the backend must keep the one it has.
        EXPECT_EQ(PictureOnBackend() != before, !hasChangedElsewhere);
        ExpectOnBothSides(hasChangedElsewhere ? "Loft:theirs" : "Loft:?");
    }
}

TEST_F(SyncTest, WhatWasSavedWithoutConnectionGoesUpWhenTheProjectIsLeft) {
    Open("Loft");
    backend_.Kill();
    Change();
    driver_->Seconds(90);
    backend_.Start();
    // Nothing has gone up by itself at this point, so the upload awaited below is due to
    // CheckModified.
    EXPECT_EQ(OnBackend(), "Loft:first");
    App::CheckModified([] {});
    EXPECT_TRUE(driver_->WaitFor([&] { return OnBackend() == "Loft:?"; }));
}

TEST_F(SyncTest, AChangeJustBeforeTheDeviceSleepsGoesUpOnce) {
    Open("Loft");
    Change();
    Main::Instance()->Pause();
    driver_->Seconds(2);
    ASSERT_TRUE(driver_->WaitFor([] { return !ProjectsSyncApi::IsSending(); }));
    // The pause itself has to send the change. After that the copy here counts as unchanged, and
    // "theirs" can replace it in the end without a second project.
    EXPECT_EQ(OnBackend(), "Loft:?");
    PassSeconds(3600);
    SaveElsewhere("theirs");
    for (int i = 0; i < 2; i++) {  // a short look at it
        Main::Instance()->Resume();
        driver_->Seconds(5);
        Main::Instance()->Pause();
        driver_->Seconds(5);
    }
    Main::Instance()->Resume();
    driver_->Seconds(90);
    Leave();
    ExpectOnBothSides("Loft:theirs");

    Open("Loft");
    Change();
    Main::Instance()->Pause();
    driver_->Seconds(2);
    ASSERT_TRUE(driver_->WaitFor([] { return !ProjectsSyncApi::IsSending(); }));
    PassSeconds(3600);
    SaveElsewhere("theirs again");
    // The program ends here without leaving the project, so the next one offers to recover it.
    // What is recovered had been sent before the sleep, and must give way to "theirs again"
    // without becoming a copy.
    Start(backend_.Url());  // it was killed meanwhile
    driver_->Seconds(1);
    ASSERT_TRUE(driver_->Tap("Recover"));
    AwaitEditor();
    driver_->Seconds(30);
    Leave();
    ExpectOnBothSides("Loft:theirs again");
}

// The side menu, or a question, keeps the project as it was; the sync goes on meanwhile.
TEST_F(SyncTest, AProjectThatCanComeBackIsNotReplacedUnseen) {
    Open("Loft");
    Leave("HomeAppScreen?ScreenView=MyPhotosView");
    SaveElsewhere("theirs");
    EXPECT_EQ(synced::Sync(*driver_), Status::Ready);
    // The stored project was kept for this way back. It must not reappear as it was, but as the
    // other device's version.
    App::NavigateBack();
    EXPECT_TRUE(driver_->WaitFor([] { return OnDevice() == "Loft:theirs"; }));
    Change(), Leave();
    ExpectOnBothSides("Loft:?");

    SaveHere("mine");
    Open("Loft");
    Change();
    Main::Instance()->Pause();
    Start(backend_.Url());  // it was killed
    driver_->Seconds(1);
    ASSERT_TRUE(driver_->Shows("Loft")) << "which project it is about";
    // SaveElsewhere writes to `id_`, so it is read again to be the project that is called "Loft"
    // now.
    id_ = Storage().LookupProjectDataByTitle("Loft")->remoteId;
    SaveElsewhere("theirs again");
    EXPECT_EQ(synced::Sync(*driver_), Status::Ready);
    ASSERT_TRUE(driver_->Tap("Recover"));
    Change(), Leave();
    // The change after the recovery was made to a version from before "theirs again", so it is
    // kept as a copy.
    ExpectOnBothSides("Loft 1:? Loft:theirs again");
}

TEST_F(SyncTest, AProjectWhoseFileIsGoneComesBackFromTheBackend) {
    // The file goes without the storage being told, and the restart finds a project without its
    // document. That must not be taken for a deletion.
    DeleteFileOrFolder(Storage().Projects()[0]->GetProjectPath());
    Start(backend_.Url());
    ExpectOnBothSides("Loft:first");
}

TEST_F(SyncTest, AClockThatWasSetBackCostsNothing) {
    // From here on the clock is an hour behind the version that the backend has. The saves and the
    // deletion must still count as later, so the clock's time alone can't decide.
    PassSeconds(-3600);
    Save("Loft", "second");
    MyProjectsStorage::ProjectSaved(Storage().Projects()[0]);
    ExpectOnBothSides("Loft:second");
    SaveHere("third");
    ExpectOnBothSides("Loft:third");
    Storage().Delete(Storage().Projects()[0], false);
    ExpectOnBothSides("");
}

TEST_F(SyncTest, WhatHappensWhileTheBackendIsAwayFollowsLater) {
    Save("Shed", "1");
    ExpectOnBothSides("Loft:first Shed:1");
    backend_.Kill();
    PassSeconds(10);
    MyProjectsStorage::ProjectSaved(Save("Loft", "offline"));
    ASSERT_TRUE(driver_->WaitFor([] { return !ProjectsSyncApi::IsSending(); }));
    EXPECT_EQ(ProjectsSyncController::Status(), Status::Pending);  // which the home screen says
    MyProjectsStorage::ProjectSaved(Save("Cabin", "new"));
    Storage().Delete(Storage().LookupProjectDataByTitle("Shed"), false);
    EXPECT_EQ(synced::Sync(*driver_), Status::Pending);
    EXPECT_EQ(OnDevice(), "Cabin:new Loft:offline");
    EXPECT_FALSE(PleaseWaitPopup::IsShown());
    backend_.Start();
    // The restart comes before the sync, so the unsent save, the new project and the deletion must
    // all be remembered outside the running application.
    Start(backend_.Url());
    ExpectOnBothSides("Cabin:new Loft:offline");
    EXPECT_EQ(Storage().Projects().size(), 2u);
}

TEST_F(SyncTest, SavesAndADeletionDuringTheFirstUploadConcernOneProject) {
    // The saves follow each other without a frame in between, so the later ones come before the
    // first upload is answered. They must still end up as one project, with the last mark.
    for (const char* mark : {"1", "2", "3"}) MyProjectsStorage::ProjectSaved(Save("Cabin", mark));
    const auto shed = Save("Shed", "1");
    MyProjectsStorage::ProjectSaved(shed);
    Storage().Delete(shed, false);
    ASSERT_TRUE(driver_->WaitFor([] { return Storage().Projects().size() == 2; }));
    ExpectOnBothSides("Cabin:3 Loft:first");
}

TEST_F(SyncTest, WhatWasPublishedStaysOnlineAndDoesNotComeBack) {
    // The mark limits the deletion to this device: the backend keeps the project, and a sync
    // doesn't fetch it again although it is still listed.
    Storage().Projects()[0]->published = true;
    PassSeconds(10);
    Storage().Delete(Storage().Projects()[0], false);
    EXPECT_EQ(synced::Sync(*driver_), Status::Ready);
    EXPECT_EQ(OnDevice(), "");
    EXPECT_EQ(OnBackend(), "Loft:first");
}

TEST_F(SyncTest, ANewProjectWhoseUploadGotNoAnswerGoesUpAgainAsTheSameOne) {
    const auto cabin = Save("Cabin", "1");
    Save("Cabin 1", "1");  // a copy of it
    ExpectOnBothSides("Cabin 1:1 Cabin:1 Loft:first");
    // Without its id the project is in the state after an upload whose answer never came. It has
    // to find its own entry on the backend again, although "Cabin 1" has the same mark, and no
    // fourth project may appear.
    const std::string id = std::exchange(cabin->remoteId, "");
    ExpectOnBothSides("Cabin 1:1 Cabin:1 Loft:first");

    // The backend lists it before it goes up again.
    cabin->remoteId.clear(), SyncLedger::NoteUpload(cabin->directoryPath, cabin->updated);
    ProcessList({id, ServerTime::Write(cabin->updated) + "Z", cabin->title});
    ExpectOnBothSides("Cabin 1:1 Cabin:1 Loft:first");
}

TEST_F(SyncTest, WhatIsDeletedAfterTheBackendWasAskedStaysDeleted) {
    const auto loft = Storage().LookupProjectDataByTitle("Loft");
    // Write leaves out the zone, so a "Z" is added to have the date read as UTC.
    const std::string then = ServerTime::Write(loft->updated) + "Z";
    backend_.Kill();
    Storage().Delete(loft, false);
    driver_->Seconds(1);
    // The list is older than the deletion and still has "Loft" with its last date. With the
    // backend down the deletion hasn't been sent either, so the device's own memory of it has to
    // keep the project away.
    ProcessList({id_, then, "Loft"});
    backend_.Start();
    ExpectOnBothSides("");
}

// A device whose clock was an hour fast has stored it: each next version is one second later, on both devices.
TEST_F(SyncTest, AConflictIsSeenAlsoWhereBothClocksAreBehind) {
    const auto loft = Storage().LookupProjectDataByTitle("Loft");
    const std::string stored = ServerTime::Write(loft->updated);
    PassSeconds(-3600);
    backend_.Kill();
    SaveHere("mine");
    MyProjectsStorage::ProjectSaved(Storage().LookupProjectDataByTitle("Loft"));
    driver_->Seconds(1);
    backend_.Start();
    // Suppose the stored date is 15:00:00 and both clocks show about 14:00: by the rule above both
    // versions are dated 15:00:01, and dates can't reveal the conflict. `basedOn` names the
    // version that this one continues; the form is filled in here because Elsewhere doesn't send
    // that field.
    Form form;
    form.Add("project", Document("theirs")), form.Add("title", "Loft"), form.Add("type", "project");
    form.Add("updated", ServerTime::Write(now_)), form.Add("basedOn", stored), form.Add("folder", "theirs");
    ASSERT_EQ(backend_.Ask("PUT", "/projects/" + id_, form, token_).status, 200);
    EXPECT_EQ(synced::Sync(*driver_), Status::Ready);
    ExpectOnBothSides("Loft 1:mine Loft:theirs");
}

TEST_F(SyncTest, WhatIsSavedOnTheWayOutGoesUpWhileThePersonSeesThatItTakesTime) {
    Open("Loft");
    Change();
    // The flag starts as true and would stay so if nothing were sent; the look at the backend at
    // the end shows that something was.
    bool isSeen = true;
    const auto watching = Frame::On(Frame::Phase::End).Subscribe([&] {
        if (ProjectsSyncApi::IsSending()) isSeen &= PleaseWaitPopup::IsShown();
    });
    App::CheckModified([] { App::Quit(); });
    application_->Run(*Window::OffScreen(1280, 800));
    EXPECT_TRUE(isSeen);
    EXPECT_EQ(OnBackend(), "Loft:?");
}

TEST_F(SyncTest, WhoStartsTheProgramAgainWhileItEndsKeepsIt) {
    Open("Loft");
    Change();
    bool wasSending = false;
    int framesAfter = 0;
    const auto watching = Frame::On(Frame::Phase::End).Subscribe([&] {
        // The exchange raises the event once, in the first frame that finds something being sent.
        // The Quit from below must then have no effect, and the test ends the program itself, 20
        // frames after the sending; a program that ended with its upload would count fewer.
        if (ProjectsSyncApi::IsSending() && !std::exchange(wasSending, true)) App::StartedAgain.Raise();
        if (wasSending && !ProjectsSyncApi::IsSending() && ++framesAfter == 20) App::Quit();
    });
    App::CheckModified([] { App::Quit(); });
    application_->Run(*Window::OffScreen(1280, 800));
    EXPECT_EQ(framesAfter, 20);
}

TEST_F(SyncTest, AProjectThatGoesUpDuringASyncGetsItsOwnTitleThereToo) {
    const auto loft = Storage().LookupProjectDataByTitle("Loft");
    const std::string then = ServerTime::Write(loft->updated) + "Z";
    loft->remoteId.clear();  // as when somebody goes on with what another person has changed here
    SaveHere("mine");
    // The upload starts while the list is being acted on. The sync renames the project here to
    // "Loft 1", and the backend must get that title even if the upload began with the old one.
    ProcessList({id_, then, "Loft"}, [] { MyProjectsStorage::ProjectSaved(Storage().Projects()[0]); });
    ExpectOnBothSides("Loft 1:mine Loft:first");
}

TEST_F(SyncTest, OfTwoProjectsThatAreAlikeEachIsOneOfItsOwn) {
    // As when a backup of its folder is put beside it.
    const auto loft = Storage().LookupProjectDataByTitle("Loft"), twin = loft->Clone(), older = loft->Clone();
    for (const auto& backup : {twin, older}) backup->title = loft->title, backup->updated = loft->updated;
    ASSERT_TRUE(Storage().SaveProjectData(twin, false, false));
    ExpectOnBothSides("Loft:first Loft:first");
    EXPECT_NE(twin->remoteId, id_);
    // Without its id the twin can't be told from "Loft" by title, date or mark. It must get its
    // own project back, neither taking the other's nor making a third.
    twin->remoteId.clear();  // an answer that was lost
    ExpectOnBothSides("Loft:first Loft:first");

    PassSeconds(10);
    Storage().Delete(twin, false);
    ExpectOnBothSides("Loft:first");
    ExpectOnBothSides("Loft:first");

    SaveHere("second");  // the backend still has what equals the backup
    ASSERT_TRUE(Storage().SaveProjectData(older, false, false));
    ExpectOnBothSides("Loft:first Loft:second");
    PassSeconds(10);
    Storage().Delete(older, false);
    ExpectOnBothSides("Loft:second");
    ExpectOnBothSides("Loft:second");
}

TEST_F(SyncTest, AFolderThatIsCopiedWithAllItsFilesIsAProjectOfItsOwn) {
    const Path loft = Storage().LookupProjectDataByTitle("Loft")->directoryPath;
    std::filesystem::copy(loft, loft.parent_path() / "zz", std::filesystem::copy_options::recursive);
    // Both folders hold the same files now, so two projects claim the backend's one. One of them
    // has to go up anew, and deleting one later must leave the other on both sides.
    Storage().Reload();
    ExpectOnBothSides("Loft:first Loft:first");
    PassSeconds(10);
    Storage().Delete(Storage().LookupProjectDataByTitle("Loft"), false);
    ExpectOnBothSides("Loft:first");
    ExpectOnBothSides("Loft:first");
}

TEST_F(SyncTest, ADeletedProjectThatIsPutBackFromABackupStays) {
    const Path folder = Storage().Projects()[0]->directoryPath;
    BackUp(folder);
    for (const bool isDeletedHere : {true, false})
        for (const bool isChangedElsewhere : {false, true}) {  // before this device starts with the backup
            SCOPED_TRACE(Concat(isDeletedHere, " ", isChangedElsewhere));
            PassSeconds(10);
            if (isDeletedHere) Storage().Delete(Storage().LookupProjectDataByTitle("Loft"), false);
            else DeleteElsewhere();
            ExpectOnBothSides("");
            application_.reset();
            if (isChangedElsewhere) SaveElsewhere("theirs");
            PutBack(folder);
            Start(backend_.Url());
            EXPECT_EQ(synced::Sync(*driver_), Status::Ready);
            // The backup is older than the deletion, and yet it stays. If the other device has
            // saved in between, the backend's version keeps the title and the backup becomes "Loft
            // 1".
            const std::string expected = isChangedElsewhere ? "Loft 1:first Loft:theirs" : "Loft:first";
            ExpectOnBothSides(expected);
            ExpectOnBothSides(expected);
            // Leaves a single project called "Loft" for the next round.
            if (isChangedElsewhere) Storage().Delete(Storage().LookupProjectDataByTitle("Loft 1"), false);
        }
}

TEST_F(SyncTest, AFolderThatCannotBeDeletedHereRevivesNothing) {
    const Path folder = Storage().Projects()[0]->directoryPath;
    BackUp(folder);
    for (const bool isDeletedHere : {false, true}) {
        SCOPED_TRACE(isDeletedHere);
        PassSeconds(10);
        {
            // Puts the folder back whenever the storage reports a change, as if it couldn't be
            // deleted. The block ends this before the restart.
            const auto keeping = Storage().Changed.Subscribe([&](const auto&) { PutBack(folder); });
            if (isDeletedHere) Storage().Delete(Storage().Projects()[0], false);
            else DeleteElsewhere();
            EXPECT_EQ(synced::Sync(*driver_), Status::Ready);
        }
        Start(backend_.Url());
        ExpectOnBothSides("");
        // The same files give another result now. Before, the folder had outlasted its deletion
        // and counted as a leftover; here it comes back after the deletion was completed and
        // counts as a backup.
        PutBack(folder);
        Start(backend_.Url());
        ExpectOnBothSides("Loft:first");
    }
}

TEST_F(SyncTest, AProjectThatThisAccountDoesNotHaveGoesUpAnew) {
    const auto cabin = Save("Cabin", "1");
    cabin->remoteId = "0123456789abcdef01234567";
    MyProjectsStorage::ProjectSaved(cabin);
    ASSERT_TRUE(driver_->WaitFor([&] { return cabin->remoteId != "0123456789abcdef01234567"; }));
    ExpectOnBothSides("Cabin:1 Loft:first");
}

// Ada's projects stay on the device when she signs out.
TEST_F(SyncTest, WhatTheNextPersonDeletesHereIsDeletedForNobodyElse) {
    Become("Bob");
    PassSeconds(10);
    // The project is one of Ada's account, so Bob's deletion removes the copy on this device, and
    // her next sync fetches it again.
    Storage().Delete(Storage().Projects()[0], false);
    EXPECT_EQ(synced::Sync(*driver_), Status::Ready);
    Become("Ada");
    ExpectOnBothSides("Loft:first");
}

TEST_F(SyncTest, ADeletionWithoutConnectionWaitsForWhoeverMadeIt) {
    // Deletes while the backend is down, signs out and restarts, so that the deletion is still
    // unsent when the next person signs in. It has to be remembered together with who made it.
    const auto deleteAndLeave = [&] {
        backend_.Kill();
        PassSeconds(10);
        Storage().Delete(Storage().Projects()[0], false);
        SignOut();
        backend_.Start();
        Start(backend_.Url());
    };
    Become("Bob");
    deleteAndLeave();
    Become("Ada");
    ExpectOnBothSides("Loft:first");

    deleteAndLeave();
    // Ada's deletion must not go out in Bob's sync, and must still be known afterwards.
    Become("Bob");
    EXPECT_EQ(synced::Sync(*driver_), Status::Ready);
    EXPECT_EQ(OnBackend(), "Loft:first");
    Become("Ada");
    ExpectOnBothSides("");
}

TEST_F(SyncTest, AChangeWithoutConnectionFollowsWhenItsOwnerIsBack) {
    backend_.Kill();
    SaveHere("offline");
    SignOut();
    backend_.Start();
    Start(backend_.Url());
    ASSERT_TRUE(SignInAs(*driver_, backend_, "Bob"));
    EXPECT_EQ(synced::Sync(*driver_), Status::Ready);
    Become("Ada");
    ExpectOnBothSides("Loft:offline");
    EXPECT_EQ(Storage().Projects()[0]->waitsFor, "");
}

TEST_F(SyncTest, WhatSomebodyElseChangesWithoutConnectionReplacesNothingInTheAccount) {
    const auto bobChangesIt = [&] {
        Become("Bob");
        backend_.Kill();
        SaveHere("Bob's");
        SignOut();
        backend_.Start();
        Start(backend_.Url());
    };
    bobChangesIt();
    Become("Ada");
    EXPECT_EQ(synced::Sync(*driver_), Status::Ready);
    EXPECT_EQ(OnBackend(), "Loft:first");
    // Bob's version stays on the device as "Loft 1" and isn't uploaded to Ada's account, whose own
    // version is fetched beside it.
    EXPECT_EQ(OnDevice(), "Loft 1:Bob's Loft:first");

    // What she goes on with becomes hers, beside what she had. That doesn't come before she has left it.
    bobChangesIt();
    Open("Loft");
    ASSERT_TRUE(SignInAs(*driver_, backend_, "Ada"));
    Change();
    EXPECT_TRUE(ProjectController::SaveWhenPaused());
    EXPECT_EQ(synced::Sync(*driver_), Status::Ready);
    // The project is still open, so it keeps its title although the sync is Ready. After leaving,
    // it becomes "Loft 2", because Bob's version has the number 1.
    EXPECT_EQ(OnDevice(), "Loft 1:Bob's Loft:?");
    Leave();
    EXPECT_EQ(synced::Sync(*driver_), Status::Ready);
    EXPECT_EQ(OnBackend(), "Loft 2:? Loft:first");
    EXPECT_EQ(OnDevice(), "Loft 1:Bob's Loft 2:? Loft:first");
}

TEST_F(SyncTest, WhatSomebodyElseChangesHereIsTheirs) {
    Become("Bob");
    PassSeconds(10);
    MyProjectsStorage::ProjectSaved(Save("Loft", "Bob's"));
    // Bob's upload can't go to Ada's `id_`; a different id shows that it went to a project of his
    // own.
    ASSERT_TRUE(driver_->WaitFor([&] { return Storage().Projects()[0]->remoteId != id_; }));
    EXPECT_EQ(synced::Sync(*driver_), Status::Ready);
    Become("Ada");
    EXPECT_EQ(synced::Sync(*driver_), Status::Ready);
    EXPECT_EQ(OnBackend(), "Loft:first");
    EXPECT_EQ(OnDevice(), "Loft 1:Bob's Loft:first");
}

TEST_F(SyncTest, AChangeWhileSignedOutFollowsWhenItsOwnerIsBack) {
    SignOut();
    SaveHere("mine");
    // Bob's sync must not take along what was changed before he signed in: the project was Ada's,
    // so the change waits for her.
    ASSERT_TRUE(SignInAs(*driver_, backend_, "Bob"));
    EXPECT_EQ(synced::Sync(*driver_), Status::Ready);
    Become("Ada");
    ExpectOnBothSides("Loft:mine");
}

TEST_F(SyncTest, WhatSomebodyElseChangesWithoutConnectionReachesTheirAccount) {
    Become("Bob");
    SaveHere("Bob's");
    EXPECT_EQ(synced::Sync(*driver_), Status::Ready);
    EXPECT_NE(Storage().Projects()[0]->remoteId, id_);
    Become("Ada");
    EXPECT_EQ(synced::Sync(*driver_), Status::Ready);
    EXPECT_EQ(OnBackend(), "Loft:first");
    EXPECT_EQ(OnDevice(), "Loft 1:Bob's Loft:first");
}

// Between the application and the backend, whose answers to `slow_` take ten seconds: a method and how its path begins.
class SlowLine : public SyncTest {
protected:
    void SetUp() override {
        // The base class signs in and uploads "Loft" at the backend directly. After that the
        // application starts anew with `line_` as its server, so the requests that follow go
        // through the handler below.
        SyncTest::SetUp();
        SignOut();
        Start(line_.Url(""));
        Become("Ada");
    }
    void Become(const char* name) {
        if (Profile().IsAuthenticated()) SignOut();
        PretendSignedIn(backend_.SignIn(name));
        ASSERT_TRUE(Uploads());
        EXPECT_EQ(Profile().fullName, name);
    }
    void Slow(const std::string& requests, const std::function<void()>& action) {
        slow_ = requests, isUnderWay_ = false;
        action();
        // When this returns, the backend has already handled the request, but the answer is held
        // back for ten seconds. The tests use that gap for their next step.
        ASSERT_TRUE(driver_->WaitFor([&] { return isUnderWay_; }));
    }

    std::string slow_ = "none";
    bool isLosingAnswers_ = false;
    bool isUnderWay_ = false;
    const TestServer line_{[this](const TestServer::Request& request) -> TestServer::Answer {
        Headers headers = request.headers;
        // These headers describe the message as it came in, to this host. It is sent anew to
        // another one, so they are not passed on.
        for (const char* each : {"Content-Encoding", "Content-Length", "Host"}) headers.erase(each);
        const std::string query = request.query.empty() ? "" : "?" + request.query;
        const auto reply = backend_.Send(request.method, request.path + query, request.body, headers);
        const bool isSlow = (request.method + " " + request.path).starts_with(slow_);
        isUnderWay_ |= isSlow;
        // The request has been passed on before this, so the backend has acted although the
        // application is told 504.
        if (isLosingAnswers_) return {.status = 504};
        return {.body = reply.body, .status = reply.status, .delay = isSlow ? 10.f : 0};
    }};
};

TEST_F(SlowLine, WhatAPersonHasAskedForIsNotDoneAsTheNextOne) {
    const std::string picture = CustomImages::AddCustomTexture(*TextureUtils::CreateTexture({1, 0, 0, 1}, 8, 8), "a");
    Save("Shed", "1");
    ExpectOnBothSides("Loft:first Shed:1");
    // The second pair has a picture's path as its mark, so that the document mentions a picture to
    // upload, and the sync is held up at that request instead.
    for (const auto& [requests, mark] :
         {std::pair("POST /projects/sync", std::string("mine")), {"POST /images/", picture}}) {
        SCOPED_TRACE(requests);
        SignOut();
        PassSeconds(10);
        Save("Shed", "2");
        Become("Ada");
        SaveHere(mark);
        Slow(requests, ProjectsSyncController::Start);
        Become("Bob");
        slow_ = "none";
        EXPECT_TRUE(driver_->WaitFor([] { return ProjectsSyncController::Status() != Status::InProcess; }));
        EXPECT_EQ(synced::Sync(*driver_), Status::Ready);
        const auto bobs = backend_.Send(
            "POST", "/projects/sync", R"({"projects":[]})",
            {{"Authorization", "Bearer " + backend_.SignIn("Bob")}, {"Content-Type", "application/json"}});
        // Bob's account stays empty: the sync that was started for Ada must not go on under his
        // sign-in.
        EXPECT_EQ(bobs.body, "[]");
        Become("Ada");
        ExpectOnBothSides(Concat("Loft:", mark, " Shed:2"));
    }
}

TEST_F(SlowLine, WhatComesWhenItsProjectHasBeenOpenedOpensAnew) {
    SaveElsewhere("theirs");
    Slow(Concat("GET /projects/", id_, "/project"), ProjectsSyncController::Start);
    OpenMyProject::PerformOpen(Make<MyProjectsGalleryItem>(Storage().Projects()[0]));
    ASSERT_TRUE(driver_->WaitFor([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(15));  // as in life: nobody waits for ever
        return ProjectController::Instance();
    }));
    // The editor has opened the version at hand because the download takes too long. When that
    // arrives, the open project has to change over to it.
    EXPECT_EQ(OnDevice(), "Loft:first");
    slow_ = "none";
    EXPECT_TRUE(driver_->WaitFor([] { return OnDevice() == "Loft:theirs"; }));
    Change(), Leave();
    ExpectOnBothSides("Loft:?");
}

TEST_F(SlowLine, WhatWaitsForAnUploadAtASignOutIsDoneWhenTheyAreBackAtOnce) {
    for (const bool isDeleted : {false, true}) {
        Slow("PUT /projects/",
             [&] { SaveHere("sent"), ProjectsSyncController::ProjectSaved(Storage().Projects()[0]); });
        // The upload of "sent" is still unanswered, so the save or deletion that follows has to
        // wait for it. Signing out and in again must not lose it.
        SaveHere("later");
        const auto loft = Storage().Projects()[0];
        isDeleted ? Storage().Delete(loft, false) : ProjectsSyncController::ProjectSaved(loft);
        Become("Ada");
        ExpectOnBothSides(isDeleted ? "" : "Loft:later");
    }
}

TEST_F(SlowLine, ABackupThatIsPutBackStaysAlsoWhereTheLastAnswerWasLost) {
    const Path folder = Storage().Projects()[0]->directoryPath;
    BackUp(folder);
    for (const bool isDeleted : {false, true}) {
        SCOPED_TRACE(isDeleted);
        PassSeconds(10);
        Slow("PUT /projects/", [&] {
            if (isDeleted) Storage().Delete(Storage().Projects()[0], false);
            else MyProjectsStorage::ProjectSaved(Save("Loft", "second"));
        });
        // The backend has done its part, but the application ends below before it hears of it. The
        // restored folder is older than "second" and still prevails on both sides, without a copy.
        EXPECT_EQ(OnBackend(), isDeleted ? "" : "Loft:second");
        application_.reset();
        PutBack(folder);
        slow_ = "none";
        Start(line_.Url(""));
        ExpectOnBothSides("Loft:first");
        ExpectOnBothSides("Loft:first");
    }
}

TEST_F(SlowLine, ALostAnswerTakesNothingFromTheProfileThatAnotherDeviceHasChanged) {
    const Headers phone = {{"Authorization", "Bearer " + backend_.SignIn("Ada")}, {"Content-Type", "application/json"}};
    // Sends the profile, lets the other device change it while the answer is held back, and ends
    // the application before the answer arrives. The profile is compared after the restarted
    // application has finished its own uploads.
    const auto expectAfterLostAnswer = [&](const char* profile, const auto& changeElsewhere) {
        Slow("POST /accounts/", [] { UserProfile::SaveChanges(true); });
        changeElsewhere();
        application_.reset();
        slow_ = "none";
        Start(line_.Url(""));
        ASSERT_TRUE(Uploads());
        EXPECT_EQ(Profile().favorites + " " + Profile().aboutText, profile);
    };
    Profile().AddToFavorites("mine");
    ASSERT_TRUE(Uploads());
    backend_.Send("POST", "/accounts/", R"({"favourites":"theirs","about":"I am Ada"})", phone);
    expectAfterLostAnswer("theirs,mine I am Ada", [] {});

    Profile().AddToFavorites("new");
    Profile().aboutText = "I am Ada King";
    expectAfterLostAnswer("theirs,mine I am the Countess", [&] {
        backend_.Send("POST", "/accounts/", R"({"favourites":"new,theirs,mine","about":"I am Ada"})", phone);
        backend_.Send("POST", "/accounts/", R"({"favourites":"theirs,mine","about":"I am the Countess"})", phone);
    });

    isLosingAnswers_ = true;
    Profile().AddToFavorites("new");
    Profile().aboutText = "I am Ada King";
    ASSERT_TRUE(Uploads());
    backend_.Send("POST", "/accounts/", R"({"favourites":"new,theirs,mine","about":"I am Ada King"})", phone);
    backend_.Send("POST", "/accounts/", R"({"favourites":"theirs,mine","about":"I am the Countess"})", phone);
    ASSERT_TRUE(Uploads());
    isLosingAnswers_ = false;
    ASSERT_TRUE(Uploads());
    EXPECT_EQ(Profile().favorites + " " + Profile().aboutText, "theirs,mine I am the Countess") << "lost twice";
}

TEST_F(SlowLine, WhoSignsInBeforeASignOutIsAnsweredStaysSignedIn) {
    Slow("DELETE /accounts/", [] { UserProfile::SignOut(); });
    std::optional<bool> isIn;
    SignInDialogController::SignIn(SignInType::Google, [&](bool success) { isIn = success; });
    // The page's address leads through the slow line; it is turned back to the backend, which
    // fills in the page.
    const std::string page = Replaced(OpenedPage(*native_), line_.Url(""), backend_.Url());
    Native::LinkActivated.Raise(backend_.FillInSignInPage(page, "Bob"));
    ASSERT_TRUE(driver_->WaitFor([&] { return isIn.has_value(); }));
    // Twelve seconds are more than the delay of ten, so the sign-out's late answer has come by
    // then. It must not sign Bob out.
    driver_->Seconds(12);
    EXPECT_TRUE(Profile().IsAuthenticated());
    EXPECT_EQ(Profile().fullName, "Bob");
}

TEST_F(SlowLine, ASyncThatASignOutOvertookIsNoneForTheNextPerson) {
    ASSERT_EQ(synced::Sync(*driver_), Status::Ready);
    Slow("POST /accounts/", ProjectsSyncController::Start);
    SignOut();
    EXPECT_TRUE(driver_->WaitFor([] { return ProjectsSyncController::Status() != Status::InProcess; }));
    // A sync that was broken off must not pass for a finished one, so this is Pending and not
    // Ready.
    EXPECT_EQ(ProjectsSyncController::Status(), Status::Pending);
}

using BrokenSync = OnlineApplication;

TEST_F(BrokenSync, IsAFailureAndCostsNothing) {
    // The date lies far ahead, so the device wants this version and goes on to ask for its
    // document and picture.
    const std::string later = R"([{"id":"7","title":"Loft","updated":"2999-01-01T00:00:00Z"}])";
    struct Case {
        const char* name;
        TestServer::Answer list, document = {}, picture = {.status = 404};
    };
    const Case cases[] = {
        {"an error", {.status = 500}},
        {"no list", {""}},
        {"a cut-off list", {.body = later, .breakOff = 20}},
        {"a page", {"<html>"}},
        {"an object", {R"({"id":"7","deleted":true})"}},
        {"entries without ids", {R"([{"deleted":true}, 5])"}},
        {"no date", {R"([{"id":"7","deleted":true,"updated":"soon"}])"}},
        {"no document", {later}, {.status = 500}},
        {"an empty document", {later}, {""}},
        {"half a document", {later}, {Document("theirs").substr(0, 900)}},
        {"a page for a document", {later}, {"<html></html>"}},
        {"no picture", {later}, {Document("theirs")}, {.status = 500}},
        {"a file for a picture", {later}, {Document("theirs")}, {"file:///etc/hostname"}},
    };
    // The handler reads its answers through `now`, so moving this pointer changes what the server
    // says without a restart.
    const Case* now = cases;
    const TestServer server([&](const TestServer::Request& request) -> TestServer::Answer {
        if (request.path == "/projects/sync") return now->list;
        if (request.path == "/projects/7/project") return now->document;
        return request.path == "/projects/7/image.url" ? now->picture : TestServer::Answer{.status = 404};
    });
    Start(server.Url(""));
    Save("Loft", "mine")->remoteId = "7";
    PretendSignedIn();
    for (const Case& each : cases) {
        now = &each;
        EXPECT_EQ(synced::Sync(*driver_), Status::Pending) << each.name;
        EXPECT_EQ(OnDevice(), "Loft:mine") << each.name;
    }
}

TEST_F(BrokenSync, AnAnswerFromBeforeADeletionDoesNotBringTheProjectBack) {
    std::string list;
    const TestServer server([&](const TestServer::Request& request) -> TestServer::Answer {
        // The first answer still lists the project, the later ones are empty. Its document is on
        // offer too, so it is the deletion noted here that keeps the project from coming back.
        if (request.path == "/projects/sync") return {std::exchange(list, "[]")};
        if (request.path == "/projects/7/project") return {Document("mine")};
        return {.status = request.method == "PUT" ? 500 : 404};
    });
    Start(server.Url(""));
    const auto loft = Save("Loft", "mine");
    loft->remoteId = "7";
    SyncLedger::Note("7", loft->updated);
    list = Json::array({{{"id", "7"}, {"updated", ServerTime::Write(loft->updated) + "Z"}}}).dump();
    PretendSignedIn();
    Storage().Delete(loft, false);
    EXPECT_EQ(synced::Sync(*driver_), Status::Ready);
    EXPECT_EQ(OnDevice(), "");
}

TEST_F(BrokenSync, UnchangedProjectsAreOneRequestAMinuteWhileSignedIn) {
    const TestServer server([&](const TestServer::Request& request) -> TestServer::Answer {
        if (request.path != "/projects/sync") return {.status = 404};
        Json list = ParseJson(request.body)["projects"];
        // Echoes the device's own dates, so that there is nothing to fetch or to send.
        for (Json& entry : list) entry["updated"] = JsonText(entry, "updated") + "Z";
        return {list.dump()};
    });
    const auto asked = [&] {
        return std::ranges::count_if(server.Requests(), [](auto& each) { return each.path.starts_with("/projects"); });
    };
    Start(server.Url(""));
    for (const char* id : {"1", "2", "3"}) Save(id, "")->remoteId = id;
    Save("Photo", "")->renderingStatus = RenderingStatus::Complete;
    driver_->Seconds(2);
    EXPECT_EQ(asked(), 0);
    PretendSignedIn();
    ASSERT_TRUE(driver_->WaitFor([] { return ProjectsSyncController::Status() == Status::Ready; }));
    driver_->Seconds(55);
    // The one request is that of the first sync. After 55 seconds there is no other, and after 6
    // more, 61 in all, the second is due.
    EXPECT_EQ(asked(), 1);
    // Four projects were saved and three are named: the finished photo isn't in the list.
    EXPECT_EQ(ParseJson(Asked(server, "/projects/sync")[0].body)["projects"].size(), 3u);
    driver_->Seconds(6);
    EXPECT_TRUE(driver_->WaitFor([&] { return asked() == 2; }));
}

TEST(ServerTime, ReadsTheBackendsDates) {
    const int64_t moment = Clock::Join({2021, 3, 7, 14, 5, 9});
    EXPECT_EQ(ServerTime::Write(moment + 5), "03/07/2021 14:05:09");
    // Offsets are taken into account: 10:35:09 at -03:30 and 15:05:09 at +01:00 are both 14:05:09
    // UTC.
    for (const char* text : {"2021-03-07T14:05:09Z", "2021-03-07T14:05:09.000Z", "2021-03-07T10:35:09-03:30",
                             "2021-03-07T15:05:09+01:00", "03/07/2021 14:05:09Z"})
        EXPECT_EQ(ServerTime::Read(text), moment) << text;
    // Without a zone the text is taken as local time.
    EXPECT_EQ(ServerTime::Read("2021-03-07 14:05:09"), Clock::ToUtc(moment));
    // A date must exist in the calendar: 30 February, month 13 and hour 25 give no value.
    for (const char* text : {"", "soon", "2021-02-30T00:00:00Z", "2021-13-01", "2021-03-07T25:00:00Z"})
        EXPECT_FALSE(ServerTime::Read(text)) << text;
}
