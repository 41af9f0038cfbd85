#include <malloc.h>
#include <sys/resource.h>
#include <unistd.h>
#include <csignal>

#include "app/editor/OpenEditor.h"
#include "app/editor/session/Screenshot.h"
#include "app/ui/popups/MessageBox.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/InputField.h"
#include "engine/resources/Preferences.h"

using namespace app;
using namespace app::test;

namespace {

// No file gets longer than a few bytes while it lives.
struct FullDisk {
    FullDisk() {
        // Writing beyond the limit raises this signal, which would end the process. Ignored, it
        // lets the write fail with an error, as on a disk that is full.
        signal(SIGXFSZ, SIG_IGN);
        getrlimit(RLIMIT_FSIZE, &before);
        // Only the soft limit is lowered. The hard one stays as it was, so the destructor may
        // raise the soft one again without special rights.
        const rlimit limit{10, before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &limit);
    }
    ~FullDisk() { setrlimit(RLIMIT_FSIZE, &before); }

    rlimit before{};
    LogCapture log;  // the log may be a file too
};

// Nothing can be saved while it shows.
struct FailingView final : NotingView {
    EditorHelper::View Kind() const override { return EditorHelper::View::Panorama; }
    // Thrown in the middle of saving, to show that an exception is treated like a write that
    // fails.
    Ref<CameraPosition> SavePosition() override { throw std::runtime_error("no camera"); }
};

class EditorSession : public EditorTest {
protected:
    static auto Listed() { return MyProjectsStorage::Instance().GetProjects(MyProjectType::Room, {}); }
    // What is on the disk, in the list's first project.
    static float SavedHeight() {
        const auto text = Listed().empty() ? std::nullopt : ReadFile(Listed()[0]->GetProjectPath());
        return text ? Project::Open(*text)->building->Levels()[0]->Walls()[0]->Height() : 0;
    }
};

}  // namespace

TEST_F(EditorSession, WhatIsUndoneOnAnotherFloorComesIntoView) {
    const auto project = PlanOfRooms(), other = PlanOfRooms();
    const Ref<Level> upper = other->building->Levels()[0];
    // Taken out of its own building first, so that the level belongs to one building at a time.
    other->building->Levels().Remove(upper);
    project->building->Levels().Add(upper);
    Open(project);
    const auto isUpstairs = [&] { return EditorHelper::ViewedLevel() == upper; };
    const auto goDown = [this] {
        BaseEditorView::SetViewLevel(*Session().building->Levels().All<LevelController>()[0]);
        driver.Frames();
    };
    auto& items = upper->Rooms()[0]->Floor()->Furniture();
    // Two steps in the history, both on the upper floor. The loop undoes them last first, so the
    // height comes before the item, and goes downstairs before each.
    items.Add(Make<Furniture>());
    upper->Walls()[0]->SetHeight(1);
    for (const char* what : {"a wall's height", "a new item"}) {
        goDown();
        Session().History().Undo();
        EXPECT_TRUE(isUpstairs()) << what;
    }
    goDown();
    Session().History().Redo();
    EXPECT_TRUE(isUpstairs());
    goDown();
    // A change on the floor in view: undoing it must not lead upstairs.
    SetHeight(2);
    Session().History().Undo();
    EXPECT_FALSE(isUpstairs());

    // Here the floor itself is what comes back, so the view must turn to a level that didn't exist
    // a moment before.
    project->building->Levels().Remove(upper);
    driver.Frames();
    Session().History().Undo();
    EXPECT_TRUE(isUpstairs());
}

TEST_F(EditorSession, OpensIsChangedUndoneAndLeft) {
    Open(PlanOfRooms());
    ASSERT_EQ(ScreenName(), "EditorAppScreen");
    EXPECT_EQ(App::CurrentScreen()->CurrentViewName(), "PanoramaView");
    EXPECT_FALSE(Session().IsModified());

    int updates = 0;
    Session().DomainUpdate.Subscribe(Session(), [&] { updates++; });
    SetHeight(2);
    SetHeight(1);
    EXPECT_EQ(updates, 2);
    driver.Frames();
    // The height goes from 3 to 2 to 1. The button takes it back to 2, the first key to 3, and the
    // second key forward to 2, which is the height to be saved.
    EXPECT_TRUE(driver.Tap("1-undo-Undo"));
    EXPECT_EQ(Height(), 2);
    driver.Press(Key::Z, true);
    EXPECT_EQ(Height(), 3);
    driver.Press(Key::Y, true);
    EXPECT_EQ(Height(), 2);

    EXPECT_TRUE(driver.Tap("Plan"));
    driver.Seconds(1);
    EXPECT_EQ(App::CurrentScreen()->CurrentViewName(), "Plan2DView");
    driver.Press(Key::Escape);
    driver.Seconds(3);
    EXPECT_EQ(ScreenName(), "HomeAppScreen");
    EXPECT_FALSE(ProjectController::Instance());
    EXPECT_EQ(SavedHeight(), 2);
    // Leaving with a full save also clears away the autosaved copy, so the next start has nothing
    // to offer.
    EXPECT_FALSE(AutosaveStorage::Open());

    // It begins where it was left.
    Open(Project::Open(*ReadFile(Listed()[0]->GetProjectPath())));
    EXPECT_EQ(App::CurrentScreen()->CurrentViewName(), "Plan2DView");
}

TEST_F(EditorSession, WhatIsTappedDuringALongFirstPictureCountsForNothing) {
    auto parameters = std::make_shared<Parameters::element_type>();
    (*parameters)["projectInfo"] = PlanOfRooms();
    // Navigates by hand, to get hold of the moment when the view exists but its first picture
    // isn't done.
    App::Navigate("/HomeAppScreen/EditorAppScreen?ScreenView=Plan2DView", parameters);
    ASSERT_TRUE(driver.WaitFor([] { return bool(BaseEditorView::Current()); }));
    const auto tap = [] { Input::MouseDown(MouseButton::Left), Input::MouseUp(MouseButton::Left); };
    Input::MouseMove(Plan2DView::At({2, 2}));
    for (int i = 0; i < 5; i++) tap();
    // One very long frame, with the five taps waiting in front of it. They must be dropped, not
    // delivered late.
    Frame::Run(5);
    driver.Seconds(2);
    EXPECT_EQ(NotingView::Notes(), "");
    tap();
    driver.Seconds(1);
    EXPECT_EQ(NotingView::Notes(), "tap");
}

TEST_F(EditorSession, SavesByItselfWhileItChanges) {
    Open(PlanOfRooms());
    // The project has been open for a while when it is changed, so the waiting time for a new
    // project is partly over already.
    driver.Seconds(10);
    SetHeight(2);
    driver.Seconds(1);
    EXPECT_TRUE(Listed().empty());  // no save for each step
    driver.Seconds(5);
    EXPECT_TRUE(FolderExists(AutosaveStorage::StaticAutosaveProjectDirPath()));  // but it doesn't wait for the next one
    SetHeight(2.5f);
    driver.Seconds(1);
    EXPECT_EQ(SavedHeight(), 2.5f);  // in full, since it was in no list
    EXPECT_FALSE(Session().IsModified());

    // As long as the transaction is open, even 20 seconds bring no save. Committing it brings one
    // within a second.
    Session().History().OpenTransaction();
    FirstLevel().Walls()[0]->SetHeight(1);
    driver.Seconds(20);
    EXPECT_EQ(SavedHeight(), 2.5f);  // not in the middle of a change
    Session().History().CommitTransaction();
    driver.Seconds(1);
    EXPECT_EQ(SavedHeight(), 1);
    EXPECT_TRUE(Session().IsModified());  // only its document; the rest follows when it is left
    EXPECT_EQ(Listed().size(), 1u);
}

TEST_F(EditorSession, AFullSaveWaitsForAPauseButNotForEver) {
    Open(PlanOfRooms(), "ScreenView=Plan2DView");
    driver.Seconds(16);
    // Only a full save takes a picture, so pictures tell it from a save of the document alone.
    int pictures = 0;
    const auto listening = Screenshot::Taking.Subscribe([&] { pictures++; });
    float height = 1;
    const auto work = [&] {
        driver.TapAt(Plan2DView::At({-0.5f, 2}));  // beside the house
        SetHeight(height += 0.01f);
        driver.Seconds(4);
    };
    work();
    EXPECT_EQ(pictures, 0);
    EXPECT_TRUE(FolderExists(AutosaveStorage::StaticAutosaveProjectDirPath())) << "it is kept meanwhile";
    driver.Seconds(3);
    // Seven seconds after the last touch the pause is long enough.
    EXPECT_EQ(pictures, 1);
    EXPECT_EQ(SavedHeight(), height);

    // The long rest puts the last full save far back. Then each round touches and changes
    // something every four seconds, so no pause is ever long enough. The bound of 3 ends the loop
    // if no picture comes.
    driver.Seconds(600);
    while (pictures == 1 && height < 3) work();
    EXPECT_EQ(pictures, 2);
    // From 1.01 to 1.8 are 79 rounds of .01, at 4 seconds each about 316 seconds. The tolerance of
    // .1 is ten rounds, or 40 seconds.
    EXPECT_NEAR(height, 1.8f, 0.1f) << "after some five minutes";
}

// Who shuts a lid then finds it on another device.
TEST_F(EditorSession, TheServerHearsOfTheLastChangeOnceTheHandRests) {
    Open(PlanOfRooms());
    driver.Seconds(16);
    SetHeight(2);
    driver.Seconds(5);
    // Counted only from here, when the first save of the new project is done.
    int pushes = 0;
    MyProjectsStorage::ProjectSaved.Set([&](const Ref<ProjectData>&) { pushes++; });
    // A key that changes nothing, yet shows that a hand is at work and so starts the wait afresh.
    driver.Press(Key::LeftShift);
    SetHeight(1);
    driver.Seconds(14);
    EXPECT_EQ(pushes, 0);
    driver.Seconds(3);
    // After 17 seconds of rest the document alone is saved and passed on. The project still counts
    // as modified, for its picture is old.
    EXPECT_EQ(pushes, 1);
    EXPECT_EQ(SavedHeight(), 1);
    EXPECT_TRUE(Session().IsModified());
    driver.Seconds(300);
    EXPECT_EQ(pushes, 2) << "once more, with its picture";
    EXPECT_FALSE(Session().IsModified());
    MyProjectsStorage::ProjectSaved.Reset();
}

TEST_F(EditorSession, TheServerHearsOfSteadyWorkOnceAMinute) {
    Open(PlanOfRooms());
    driver.Seconds(16);
    SetHeight(1);
    driver.Seconds(1);
    int pushes = 0;
    MyProjectsStorage::ProjectSaved.Set([&](const Ref<ProjectData>&) { pushes++; });
    float height = 1;
    for (const bool isDialogOpen : {false, true}) {  // lengths are typed into one
        // Each half is counted by itself, while the height goes on rising so that each step is a
        // real change.
        pushes = 0;
        if (isDialogOpen) MessageBox::Show({.title = "Length"});
        // Twenty rounds of 12 seconds are four minutes, hence three or four pushes. The key in
        // each round keeps the hand from ever resting long.
        for (int i = 0; i < 20; i++) driver.Press(Key::LeftShift), SetHeight(height += 0.02f), driver.Seconds(12);
        EXPECT_GE(pushes, 3) << isDialogOpen;
        EXPECT_LE(pushes, 4) << isDialogOpen;
    }
    MyProjectsStorage::ProjectSaved.Reset();
}

TEST_F(EditorSession, ANewPlanWhoseLengthsAreTypedIsSoonListed) {
    Open(PlanOfRooms());
    driver.Seconds(10);
    MessageBox::Show({.title = "Length"});
    float height = 1;
    // Changes 20 seconds apart, with the dialog open all the time. Neither may keep the new
    // project out of the list.
    for (int i = 0; i < 2; i++) SetHeight(height += 0.05f), driver.Seconds(20);
    EXPECT_EQ(Listed().size(), 1u);
}

TEST_F(EditorSession, AnUnansweredOfferSurvivesTheNextProject) {
    Open(PlanOfRooms());
    SetHeight(2);
    // Pausing stores the rescue copy that is offered after the kill.
    Main::Instance()->Pause();
    Kill();
    Start();
    ASSERT_TRUE(driver.Find("Recover"));
    // Closes the question without an answer. The copy must then outlive a second project that is
    // opened, changed and left in the normal way.
    driver.Press(Key::Escape);
    Open(PlanOfRooms());
    SetHeight(1);
    App::NavigateBack();
    driver.Seconds(3);
    Kill();
    Start();
    ASSERT_TRUE(driver.Tap("Recover"));
    driver.Seconds(3);
    // The height of the first project, not the 1 of the second.
    EXPECT_EQ(Height(), 2);
    App::NavigateBack();
    driver.Seconds(3);
    Kill();
    Start();
    // Recovered and left properly, the first project is now in the list beside the second, and the
    // question doesn't come again.
    EXPECT_FALSE(driver.Find("Recover"));
    EXPECT_EQ(Listed().size(), 2u);
}

TEST_F(EditorSession, ComesBackAfterACrash) {
    Open(PlanOfRooms());
    driver.Seconds(16);
    SetHeight(2);
    driver.Seconds(17);
    SetHeight(1);
    driver.Seconds(17);
    // Nothing is left or closed first, so only what was saved along the way can come back.
    Kill();
    Start();
    ASSERT_TRUE(driver.Find("Recover"));
    Input::MouseMove(Rectangle::Of(driver.Find("Recover"))->ScreenRect().Center());
    Input::MouseDown(MouseButton::Left), driver.Frames();
    // Released and pressed again before the next frame, so the second press arrives while the
    // answer to the first is being carried out.
    Input::MouseUp(MouseButton::Left), Input::MouseDown(MouseButton::Left), driver.Frames();
    EXPECT_TRUE(App::IsNavigating()) << "a second press finds nothing behind the question";
    Input::MouseUp(MouseButton::Left);
    driver.Seconds(3);
    ASSERT_EQ(ScreenName(), "EditorAppScreen");
    EXPECT_EQ(Height(), 1);
    // What was recovered still counts as unsaved, so leaving it writes it in full, into the
    // project it came from and not into a second one.
    EXPECT_TRUE(Session().IsModified());
    App::NavigateBack();
    driver.Seconds(3);
    EXPECT_EQ(Listed().size(), 1u);

    Kill();
    Start();
    EXPECT_FALSE(driver.Find("Recover"));
}

TEST_F(EditorSession, AFailedSaveIsToldAndLosesNothing) {
    Open(PlanOfRooms());
    SetHeight(2);
    // Nothing can be written where projects lie.
    DeleteFileOrFolder(ProjectStorage::MyProjectsPath());
    // A file now has the name of the projects' folder, so no folder can be made there.
    WriteFile(ProjectStorage::MyProjectsPath(), "full");
    App::NavigateBack();
    driver.Seconds(1);
    EXPECT_TRUE(driver.Shows("couldn’t be saved"));
    ASSERT_TRUE(driver.Tap("Stay"));
    driver.Seconds(2);
    ASSERT_EQ(ScreenName(), "EditorAppScreen");
    // Staying must keep the change and the mark that it is unsaved. Otherwise the next attempt to
    // leave would go without saving.
    EXPECT_TRUE(Session().IsModified());

    DeleteFileOrFolder(ProjectStorage::MyProjectsPath());
    App::NavigateBack();
    driver.Seconds(3);
    EXPECT_EQ(ScreenName(), "HomeAppScreen");
    EXPECT_EQ(SavedHeight(), 2);
}

TEST_F(EditorSession, OneIsToldWhichFolderIsWriteProtected) {
    Open(PlanOfRooms());
    SetHeight(2);
    MakeFolder(ProjectStorage::MyProjectsPath());
    // Others may enter the parent folder, so that it is the projects' folder alone that refuses.
    std::filesystem::permissions(folder.Get(), std::filesystem::perms(0755));
    std::filesystem::permissions(ProjectStorage::MyProjectsPath(), std::filesystem::perms(0555));
    const uid_t user = geteuid();
    // Permission bits don't hold for root, so the effective user changes for the attempt. The real
    // one stays, which is what allows the way back.
    if (user == 0) ASSERT_EQ(seteuid(65534), 0);  // nothing is write-protected for the administrator
    App::NavigateBack();
    driver.Seconds(1);
    EXPECT_TRUE(driver.Shows("is write-protected"));
    // The user comes back before the permissions do, since only a file's owner or root may change
    // them.
    if (user == 0) ASSERT_EQ(seteuid(user), 0);
    std::filesystem::permissions(ProjectStorage::MyProjectsPath(), std::filesystem::perms(0755));
}

TEST_F(EditorSession, OnAFullDiskOneIsToldAtOnceAndCanLeave) {
    Open(PlanOfRooms());
    driver.Seconds(16);
    SetHeight(2);
    driver.Seconds(16);
    ASSERT_EQ(SavedHeight(), 2);
    {
        // The limit holds for this block only, and what is checked after it runs on a normal disk
        // again.
        const FullDisk full;
        SetHeight(1);
        driver.Seconds(1);
        EXPECT_TRUE(driver.Shows("couldn’t be saved"));
        driver.Seconds(17);
        EXPECT_FALSE(driver.Shows("couldn’t be saved"));  // not at each further try
        App::NavigateBack();
        driver.Seconds(1);
        // Not even a rescue copy fits, so the message has to say that the changes are lost instead
        // of promising a recovery.
        EXPECT_TRUE(driver.Shows("are lost"));
        EXPECT_TRUE(driver.Tap("Leave without saving"));
        driver.Seconds(2);
    }
    EXPECT_EQ(ScreenName(), "HomeAppScreen");
    // The save that failed has left the older document whole.
    EXPECT_EQ(SavedHeight(), 2);
    EXPECT_FALSE(AutosaveStorage::Open());
}

TEST_F(EditorSession, ASaveThatThrowsIsAFailureLikeAnyOther) {
    const LogCapture log;
    AppScreen::RegisterView<FailingView>();
    Open(PlanOfRooms(), "ScreenView=FailingView");
    SetHeight(2);
    driver.Seconds(16);
    EXPECT_TRUE(driver.Shows("couldn’t be saved"));
    App::NavigateBack();
    driver.Seconds(1);
    ASSERT_TRUE(driver.Tap("Stay"));

    // A view whose position can be saved takes over, and the next try succeeds without a further
    // change.
    App::CurrentScreen()->SetCurrentView("PanoramaView");
    driver.Seconds(17);
    EXPECT_TRUE(FolderExists(AutosaveStorage::StaticAutosaveProjectDirPath())) << "it goes on trying";
}

TEST_F(EditorSession, WhatIsBeingTypedIsSavedWhenTheWindowCloses) {
    Open(PlanOfRooms());
    auto* field = Rectangle::Create("Height", &Canvas::PopupLayer().Owner())->Owner().Add<InputField>();
    // The change is made only when the edit ends, so closing has to end it before it looks for
    // anything to save.
    field->EditEnded.Subscribe(*field, [](const std::string&) { SetHeight(2); });
    field->Activate();
    App::CheckModified([] {});
    driver.Seconds(1);
    EXPECT_EQ(SavedHeight(), 2);
    field->Owner().Destroy();
}

TEST_F(EditorSession, ThePictureOfAProjectThatIsLeftShowsNothingSelected) {
    Open(PlanOfRooms());
    SetHeight(2);
    Session().selection->Set(Session().project->building->Levels()[0]->Walls()[0]);
    ASSERT_TRUE(Session().selection->Get());
    int pictures = 0;
    // The selection is checked at the moment the picture is taken; afterwards the session is gone.
    const auto listening = Screenshot::Taking.Subscribe([&] {
        pictures++;
        EXPECT_FALSE(Session().selection->Get());
    });
    App::NavigateBack();
    driver.Seconds(3);
    EXPECT_EQ(pictures, 1);
}

TEST_F(EditorSession, WhoRestsAMinuteFindsAllSavedAndTheSelectionAsItWas) {
    Open(PlanOfRooms(2, 1), "ScreenView=Plan2DView");
    SetHeight(2);
    const Ref<Room> room = FirstLevel().Rooms()[1];
    Session().selection->Set(room);
    const auto isOutlined = [&] {
        const auto* line = AbstractController::For<AbstractRoomController>(room.Get())->Owner().Get<LineRenderer>();
        return line && line->IsEnabled();
    };
    ASSERT_TRUE(isOutlined());
    int pictures = 0;
    const auto listening = Screenshot::Taking.Subscribe([&] {
        pictures++;
        // The outline is off while the picture is taken. The checks below find it on again and the
        // selection the same.
        EXPECT_FALSE(isOutlined());
    });
    driver.Seconds(90);
    EXPECT_FALSE(Session().IsModified());
    EXPECT_EQ(Session().selection->Get(), room);
    EXPECT_TRUE(isOutlined());
    EXPECT_EQ(pictures, 1);
    const auto listed = [] { return MyProjectsStorage::Instance().Projects().at(0); };
    const int64_t savedAt = listed()->updated;
    // Only the view changes. Leaving then takes a new picture but must not touch the project's
    // time, since the document is the same.
    BaseEditorView::Current()->SetFloorplanActive(), driver.Seconds(1);
    App::NavigateBack();
    driver.Seconds(3);
    EXPECT_EQ(pictures, 2) << "as it was left";
    EXPECT_EQ(listed()->updated, savedAt) << "nothing is newer for other devices";
    EXPECT_EQ(SavedHeight(), 2);
}

// The way to where it leads asks once more whether all is saved.
TEST_F(EditorSession, ALinkThatIsTappedAfterARestIsOpened) {
    Open(PlanOfRooms());
    SetHeight(2);
    driver.Seconds(90);
    // The callback runs when the first check is done and leaves the editor, which asks a second
    // time. That question, from within the first, must be answered too.
    App::CheckModified([] { App::NavigateBack(); });
    driver.Seconds(4);
    EXPECT_EQ(ScreenName(), "HomeAppScreen");
}

TEST_F(EditorSession, ARescuedCopySurvivesTheNextProject) {
    Open(PlanOfRooms());
    driver.Seconds(16);
    SetHeight(2);
    driver.Seconds(1);
    // Its own folder takes no document any more.
    const Path document = Listed().at(0)->GetProjectPath();
    DeleteFileOrFolder(document);
    // A folder with something in it now stands where the document was, so no file can take that
    // place.
    WriteFile(document / "in the way", "");
    SetHeight(1);
    App::NavigateBack();
    driver.Seconds(3);
    EXPECT_TRUE(driver.Shows("recover it at the next start"));
    ASSERT_TRUE(driver.Tap("Leave without saving"));
    driver.Seconds(2);

    Open(PlanOfRooms());
    SetHeight(2.5f);
    App::NavigateBack();
    driver.Seconds(3);
    Kill();
    Start();
    ASSERT_TRUE(driver.Tap("Recover"));
    driver.Seconds(3);
    // The height that couldn't be saved, not the 2 saved before it nor the 2.5 of the project in
    // between.
    EXPECT_EQ(Height(), 1);
}

TEST_F(EditorSession, OneSaveAtATime) {
    Open(PlanOfRooms());
    driver.Seconds(16);
    SetHeight(2);  // starts a save
    // Asked to leave twice while a save is already running. It must still end at home, with the
    // project listed once.
    App::NavigateBack();
    App::NavigateBack();
    driver.Seconds(4);
    EXPECT_EQ(ScreenName(), "HomeAppScreen");
    EXPECT_EQ(Listed().size(), 1u);
}

// It would look like a change, also to other devices.
TEST_F(EditorSession, ACopyOfWhatIsSavedSavesItNotOnceMore) {
    Open(PlanOfRooms());
    driver.Seconds(16);
    SetHeight(2);
    driver.Seconds(6);
    SetHeight(1);
    driver.Seconds(20);
    ASSERT_TRUE(Session().IsModified() && SavedHeight() == 1) << "but its picture is old";
    const auto original = Listed().at(0);
    const int64_t updated = original->updated;
    // The project is marked as modified, but its document on the disk is up to date, so only the
    // copy is written.
    ProjectController::SaveACopy();
    driver.Seconds(2);
    EXPECT_EQ(Listed().size(), 2u);
    EXPECT_EQ(original->updated, updated);
    SetHeight(1.5f);
    ProjectController::SaveACopy();
    driver.Seconds(2);
    // This time the document did differ, so the original is saved as well and its time moves on.
    EXPECT_GT(original->updated, updated);
}

TEST_F(EditorSession, WhoClosesTheWindowWhileAProjectIsLeftOrCopiedIsHeard) {
    // Both start a save of their own. Closing the window during it must wait for the end and then
    // still run its callback.
    for (const auto begin : {App::NavigateBack, ProjectController::SaveACopy}) {
        Open(PlanOfRooms());
        SetHeight(2);
        bool isClosed = false;
        begin();
        App::CheckModified([&] { isClosed = true; });
        driver.Seconds(4);
        EXPECT_TRUE(isClosed);
        EXPECT_EQ(SavedHeight(), 2);
    }
}

TEST_F(EditorSession, APausedApplicationKeepsItsChanges) {
    Open(PlanOfRooms());
    Session().History().OpenTransaction();
    SetHeight(2);
    Main::Instance()->Pause();
    // Pausing closes the open transaction, so that the change in it becomes part of the copy
    // recovered below.
    EXPECT_TRUE(Session().History().TransactionClosed());
    EXPECT_NE(Preferences::GetText("LastAppQuitTime", ""), "");
    driver.Seconds(1);
    EXPECT_TRUE(PleaseWaitPopup::IsShown());
    Main::Instance()->Resume();
    driver.Frames(2);
    EXPECT_FALSE(PleaseWaitPopup::IsShown());
    Kill();
    Start();
    ASSERT_TRUE(driver.Tap("Recover"));
    driver.Seconds(2);
    EXPECT_EQ(Height(), 2);
}

TEST_F(EditorSession, WhatCantBeOpenedIsAnEmptyRoom) {
    LogCapture log;
    Open(nullptr);
    ASSERT_EQ(ScreenName(), "EditorAppScreen");
    EXPECT_TRUE(log.Contains("Error opening project: project is null"));
    EXPECT_TRUE(driver.Shows("can’t be opened"));
    // The room that takes the place of the missing project: four walls, 6 m wide.
    EXPECT_EQ(FirstLevel().Walls().Count(), 4);
    EXPECT_EQ(FirstLevel().Rooms()[0]->Size().Width, 6);
}

TEST_F(EditorSession, LeavesNothingBehind) {
    const std::string home = PlanOfRooms(5, 4)->Save();
    size_t after[40];
    for (size_t& memory : after) {
        Open(Project::Open(home), "ScreenView=Plan2DView");
        SetHeight(2);
        Session().History().Undo();
        // The undo has restored the document, and with the mark cleared, leaving saves nothing.
        // Otherwise each round would add a project to the list and memory with it.
        Session().SetIsModified(false);
        App::NavigateBack();
        driver.Seconds(2);
        ASSERT_EQ(ScreenName(), "HomeAppScreen");
        AwaitPictures();
        // The bytes that malloc has given out and not got back, read when the editor is left.
        memory = mallinfo2().uordblks;
    }
    // The figure drifts by some 25,000 bytes; one small object left behind for each wall would add far more.
    EXPECT_LT(after[39], after[3] + 60'000) << "from " << after[3];
}

TEST_F(EditorSession, ShowsOneRoomOfSeveral) {
    Open(PlanOfRooms(2, 1), "ScreenView=Plan2DView");
    BaseEditorView* view = BaseEditorView::Current();
    LevelController* level = view->ViewLevel();
    // With no room chosen, the level's controller stands for all of them.
    EXPECT_EQ(view->ViewRoom(), level);
    auto* second = AbstractController::For<AbstractRoomController>(FirstLevel().Rooms()[1]);
    int changes = 0;
    const auto counting = BaseEditorView::ViewRoomChanged.Subscribe([&] { changes++; });
    view->SetViewRoom(second);
    view->SetViewRoom(second);
    EXPECT_EQ(view->ViewRoom(), second);
    EXPECT_EQ(EditorHelper::ViewedRoom(), FirstLevel().Rooms()[1]);
    // Choosing the room that is already in view is no change and tells nobody.
    EXPECT_EQ(changes, 1);
    driver.Frames();
    EXPECT_TRUE(driver.Tap("Floor plans"));
    EXPECT_EQ(NotingView::Notes(), "pan to LevelController");

    FirstLevel().Rooms().RemoveAt(0);
    EXPECT_EQ(&view->ViewRoom()->GetRoom(), FirstLevel().Rooms()[0]);  // the only one that is left

    FirstLevel().Rooms().Clear();
    // With no rooms left it falls back to the level, so the result is never null here.
    EXPECT_EQ(view->ViewRoom(), level);
}
