/*
 * Goes through the home screen as a person would, from beginning a room to renaming, moving and
 * deleting projects and photos. A test starts the application on a temporary folder, fills the
 * storage with Save, taps what it finds on the screen and then checks the screen, the storage or
 * the project that was handed to the editor. A small screen takes the editor's place and keeps
 * that project in a static member, which TearDown empties. Screens change over many frames, so the
 * driver has to run for a while between two steps.
 */
#include <gtest/gtest.h>

#include "app/gallery/screens/ShowPhotoMenu.h"
#include "app/home/NavigationCommands.h"
#include "app/home/ProjectCommands.h"
#include "app/shell/App.h"
#include "app/shell/AppScreen.h"
#include "app/shell/Main.h"
#include "app/start/Application.h"
#include "app/ui/Screens.h"
#include "app/ui/gallery/UIGalleryBase.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/core/I18n.h"
#include "document/core/Settings.h"
#include "document/core/TextureUtils.h"
#include "document/model/Project.h"
#include "document/storage/MyProjectsStorage.h"
#include "document/storage/NewProjectsStorage.h"
#include "engine/base/Text.h"
#include "engine/canvas/Image.h"
#include "engine/resources/Resources.h"

using namespace app;

namespace {

constexpr char kDelete[] = "1-delete_red@2x-DeleteProject";
constexpr char kMore[] = "2-more_black@2x-ShowRoomMenu";

// Stands for the editor.
class EditorAppScreen : public AppScreen {
public:
    void Started() override {
        AppScreen::Started();
        // A navigation without "projectInfo" fails here. NothingCanBeTappedWhileTheScreenChanges
        // makes use of that and expects to end on the home page.
        opened = std::any_cast<Ref<Project>>(parameters->at("projectInfo"));
    }
    static inline Ref<Project> opened;
};

void Save(const std::string& title, const std::string& roomType, RenderingStatus status = RenderingStatus::None) {
    const auto record = Make<ProjectData>();
    record->renderingStatus = status;
    record->title = title, record->roomType = roomType;
    // The document is that of a packaged room, so the record can really be opened. With the status
    // None it is listed among the rooms, with Complete among the photos.
    record->project = Resources::Read(NewProjectsStorage::GetProject("Rectangular")->GetProjectPath()).value_or("");
    ASSERT_TRUE(MyProjectsStorage::Instance().SaveProjectData(record, false, true));
}

class Home : public testing::Test {
protected:
    void SetUp() override {
        // A skip in SetUp also keeps the body of the test from running, which would need the
        // packaged projects.
        if (!Resources::Has("NewProjects/Rectangular/metadata")) GTEST_SKIP() << "the package isn't made";
    }
    // Both the opened project and the language outlive a test, so they are put back for the next
    // one.
    void TearDown() override { EditorAppScreen::opened = nullptr, I18n::SetLanguageCodeUI("en"); }
    void Start() {
        // Can be called again after application_.reset(). The folder stays the same, so a new
        // application finds what an earlier one has stored.
        application_.emplace(Surroundings{.folder = folder_.Get()});
        App::RegisterScreen<EditorAppScreen>();
    }
    static void SwipeRight(Driver& driver, Vec2 from) {
        Input::FingerDown(1, from);
        // One move a frame, so the gesture has a course and a speed: eight steps of 20 pixels lead
        // to 160, and the finger is lifted at 180.
        for (int i = 1; i <= 8; i++) driver.Frames(), Input::FingerMove(1, from + Vec2(20 * i, 0));
        Input::FingerUp(1, from + Vec2(180, 0));
        driver.Seconds(1);
    }

    // Declared before the application and therefore destroyed after it, so the folder is still
    // there while the application shuts down.
    TemporaryFolder folder_;
    std::optional<Application> application_;
};

}  // namespace

TEST_F(Home, BeginsARoomInTwoTaps) {
    Driver driver;
    Start();
    driver.Seconds(2);
    EXPECT_TRUE(driver.Tap("New bedroom"));
    driver.Seconds(1);
    EXPECT_TRUE(driver.Shows("Room shape"));
    EXPECT_TRUE(driver.Tap("L-shaped"));
    driver.Seconds(1);
    ASSERT_TRUE(EditorAppScreen::opened);
    EXPECT_EQ(EditorAppScreen::opened->roomType, "bedroom");
    // The new room has no folder of its own yet and isn't tied to that of the packaged shape it
    // came from.
    EXPECT_EQ(EditorAppScreen::opened->directoryPath, "");
    App::NavigateBack();
    driver.Seconds(1);
    EXPECT_TRUE(driver.Shows("Room shape"));
}

TEST_F(Home, ProjectsAreListedOpenedAndDeleted) {
    Driver driver;
    Start();
    driver.Seconds(2);
    Save("Loft", "kitchens");
    Save("Cabin", "kitchens");
    driver.Seconds(2);
    EXPECT_TRUE(driver.Tap("My kitchens (2)"));
    driver.Seconds(1);
    EXPECT_TRUE(driver.Tap("Edit"));
    driver.Seconds(0.5f);
    EXPECT_TRUE(driver.Tap("Loft"));
    driver.Seconds(0.5f);
    EXPECT_TRUE(driver.Tap(kDelete));
    driver.Seconds(1);
    EXPECT_TRUE(driver.Tap("Delete"));
    driver.Seconds(1);
    EXPECT_FALSE(driver.Shows("Loft"));
    // The tap has to open the project and not tick it, so the deletion must have ended the editing
    // of the list.
    EXPECT_TRUE(driver.Tap("Cabin"));
    driver.Seconds(2);
    ASSERT_TRUE(EditorAppScreen::opened);
    EXPECT_EQ(EditorAppScreen::opened->title, "Cabin");
}

TEST_F(Home, ATickedProjectIsRenamedCopiedMovedAndDeleted) {
    Driver driver;
    Start();
    driver.Seconds(2);
    Save("Loft", "kitchens");
    NavigateMyProjects("kitchens");
    const auto tap = [&](std::initializer_list<const char*> steps) {
        driver.Seconds(1);
        for (const char* step : steps) {
            ASSERT_TRUE(driver.Tap(step));
            driver.Seconds(1);
        }
    };
    const auto stored = [] {
        // A storage of its own, read anew, shows what is really on the disk and not what the
        // running application has in memory.
        MyProjectsStorage list;
        list.Reload();
        std::string all;
        for (const auto& each : list.Projects()) all += each->title + ":" + each->roomType + " ";
        return all;
    };
    // A name of blanks must be refused: the second round still looks for "Loft". The name after it
    // loses the blanks at its ends and is found as "Attic" from then on.
    for (const char* title : {"   ", " Attic "}) {
        tap({"Edit", "Loft", kMore, "Rename"});
        // Selects the old name first, so that the typed one replaces it and isn't added to it.
        driver.Press(Key::A, true), driver.Type(title);
        tap({"Rename"});
    }
    std::string sent;
    MyProjectsStorage::ProjectSaved.Set([&](const Ref<ProjectData>& record) { sent += record->title; });
    tap({"Edit", "Attic", kMore, "Copy"});
    EXPECT_EQ(sent, "Attic 1");
    // The handler refers to the local `sent`, so it must not stay behind when the test is over. It
    // also has to be gone before the moves below save again.
    MyProjectsStorage::ProjectSaved.Reset();
    EXPECT_EQ(stored(), "Attic 1:kitchens Attic:kitchens ");

    // The project is already a kitchen, so this move changes nothing, and the next line must still
    // find it in the same list.
    tap({"Edit", "Attic", kMore, "Move", "Kitchen"});
    tap({"Edit", "Attic", kMore, "Move", "Bedroom"});
    EXPECT_TRUE(driver.Shows("Moved to Bedrooms"));
    // Counts whole texts, because "Attic 1" is still in the list and contains the name.
    EXPECT_EQ(std::ranges::count(driver.Texts(), "Attic"), 0);
    driver.Seconds(3);
    tap({"Edit", "Attic 1", kMore, "Delete", "Delete"});
    EXPECT_EQ(stored(), "Attic:bedroom ");

    NavigateMyProjects("bedroom");
    tap({"Edit", "Attic", kMore, "Edit room"});
    ASSERT_TRUE(EditorAppScreen::opened);
    EXPECT_EQ(EditorAppScreen::opened->roomType, "bedroom") << "or its next save would move it back";
}

TEST_F(Home, AMoveThatCantBeStoredLeavesTheWholeProjectWhereItWas) {
    Driver driver;
    Start();
    driver.Seconds(2);
    Save("Loft", "kitchens");
    const auto record = MyProjectsStorage::Instance().Projects()[0];
    const auto document = ReadFile(record->GetProjectPath());
    DeleteFileOrFolder(record->GetMetadataPath());
    // A folder with a file in it now stands where the metadata should be written, so storing fails
    // at that point.
    WriteFile(Path(record->GetMetadataPath()) / "in the way", "");
    NavigateMyProjects("kitchens");
    for (const char* step : {"Edit", "Loft", kMore, "Move", "Bedroom"}) {
        driver.Seconds(1);
        ASSERT_TRUE(driver.Tap(step));
    }
    driver.Seconds(1);
    EXPECT_TRUE(driver.Shows("couldn’t be saved"));
    // Neither the record in memory nor the document on the disk may be left half moved.
    EXPECT_EQ(record->roomType, "kitchens");
    EXPECT_EQ(ReadFile(record->GetProjectPath()), document);
}

TEST_F(Home, ANameThatCantBeStoredLeavesTheProjectToItsOwner) {
    Driver driver;
    Start();
    driver.Seconds(2);
    Save("Loft", "kitchens");
    const auto record = MyProjectsStorage::Instance().Projects()[0];
    record->remoteId = "7", record->waitsFor = "Ada";
    // Plays a change of account: whoever changes the project now takes it over from Ada. When the
    // rename can't be stored, this has to be undone as well, not just the title.
    MyProjectsStorage::ProjectChanges.Set([](ProjectData& each) { each.remoteId = "", each.waitsFor = "Bob"; });
    DeleteFileOrFolder(record->GetMetadataPath());
    WriteFile(Path(record->GetMetadataPath()) / "in the way", "");
    NavigateMyProjects("kitchens");
    for (const char* step : {"Edit", "Loft", kMore, "Rename"}) {
        driver.Seconds(1);
        ASSERT_TRUE(driver.Tap(step));
    }
    driver.Seconds(1), driver.Type(" 2");
    ASSERT_TRUE(driver.Tap("Rename"));
    driver.Seconds(1);
    EXPECT_TRUE(driver.Shows("couldn’t be saved"));
    // Three fields in one comparison: the title "Loft" without the typed " 2", the id "7" and the
    // owner "Ada".
    EXPECT_EQ(record->title + record->remoteId + record->waitsFor, "Loft7Ada");
}

TEST_F(Home, TabsLeadToThePhotosAndTheWayBackKeepsThePlaceInTheList) {
    Driver driver;
    Start();
    driver.Seconds(2);
    ASSERT_TRUE(driver.Tap("My photos"));
    driver.Seconds(1);
    EXPECT_TRUE(driver.Shows("No photos yet"));
    ASSERT_TRUE(driver.Tap("My rooms"));
    EXPECT_EQ(App::CurrentScreen()->CurrentViewName(), "RoomTypesView");
    ASSERT_TRUE(driver.Tap("My photos"));
    driver.Press(Key::Escape), driver.Seconds(1);
    EXPECT_EQ(App::CurrentScreen()->CurrentViewName(), "RoomTypesView") << "the back key ends nothing before";

    for (int i = 0; i < 30; i++) Save(Concat("Room ", i), "hall");
    NavigateMyProjects("hall");
    driver.Seconds(1);
    // Looked up at each call, since the gallery of one view is not that of the next and a kept
    // pointer could outlive it.
    const auto gallery = [] { return Canvas::BackgroundLayer().Owner().GetBelow<UIGalleryBase>(); };
    gallery()->SetScrollPos(600);
    App::Navigate("HomeAppScreen?ScreenView=RoomShapesView");
    driver.Seconds(1);
    const auto back = Make<NavigateBack>();
    // Both clicks come before a frame has passed. If each counted, the way back would lead past
    // the list.
    back->Click(), back->Click();
    driver.Seconds(2);
    EXPECT_EQ(App::CurrentScreen()->CurrentViewName(), "MyProjectsView") << "two clicks are one step";
    EXPECT_NEAR(gallery()->ScrollPos(), 600, 1);
}

TEST_F(Home, ListsKeepTheirPlaceAndTheirTicks) {
    Driver driver;
    Start();
    driver.Seconds(2);
    for (int i = 0; i < 30; i++) Save(Concat("Room ", i), "hall");
    driver.Seconds(2);
    const auto gallery = [] { return Canvas::BackgroundLayer().Owner().GetBelow<UIGalleryBase>(); };
    gallery()->SetScrollPos(120);
    // Read back and not taken as 120, since the gallery may stop earlier if its list is short. The
    // later comparison needs the place that was really reached.
    const float home = gallery()->ScrollPos();
    ASSERT_GT(home, 0);

    NavigateMyProjects("hall");
    driver.Seconds(1);
    gallery()->SetScrollPos(600);
    ASSERT_TRUE(driver.Tap("Edit"));
    driver.Seconds(.5f);
    ASSERT_TRUE(driver.Tap("Room 18"));
    // The new project moves the others in the list. The tick has to stay with "Room 18" itself, or
    // the deletion below would hit whatever has taken its position.
    Save("From another device", "hall");  // meanwhile, by the sync
    driver.Seconds(1);
    ASSERT_TRUE(driver.Tap(kDelete));
    driver.Seconds(1);
    ASSERT_TRUE(driver.Tap("Delete"));
    driver.Seconds(1);
    EXPECT_FALSE(MyProjectsStorage::Instance().LookupProjectDataByTitle("Room 18"));
    EXPECT_NEAR(gallery()->ScrollPos(), 600, 1);
    App::NavigateBack();
    driver.Seconds(2);
    EXPECT_NEAR(gallery()->ScrollPos(), home, 1);
}

TEST_F(Home, RoomsOfNoKindHaveAFolderOfTheirOwn) {
    Driver driver;
    Start();
    driver.Seconds(2);
    EXPECT_TRUE(driver.Shows("New room"));
    Save("Loft", "kitchens");
    Save("Shed", "");
    driver.Seconds(2);
    ASSERT_TRUE(driver.Tap("Other rooms (1)"));
    driver.Seconds(1);
    EXPECT_TRUE(driver.Shows("Shed"));
    EXPECT_FALSE(driver.Shows("Loft"));

    SwipeRight(driver, {300, 100});
    EXPECT_EQ(App::CurrentScreen()->CurrentViewName(), "RoomTypesView") << "a swipe to the right leads back";
}

TEST_F(Home, ASwipeOnWhatScrollsSidewaysLeadsNowhere) {
    Driver driver;
    Start();
    driver.Seconds(2);
    App::Navigate("HomeAppScreen?ScreenView=ProfileView&currentTabId=RewardsGallery");
    driver.Seconds(2);
    const auto gallery = driver.Find("RewardsGallery");
    ASSERT_TRUE(gallery);
    const Rect strip = Rectangle::Of(gallery)->ScreenRect();
    SwipeRight(driver, strip.Center());
    EXPECT_EQ(App::CurrentScreen()->CurrentViewName(), "ProfileView");
    // The same swipe 60 pixels outside the strip does lead back. That shows that the strip kept
    // the first one to itself and that the gesture as such works.
    SwipeRight(driver, {strip.Center().x, strip.y - 60});
    EXPECT_EQ(App::CurrentScreen()->CurrentViewName(), "RoomTypesView");
}

TEST_F(Home, CountsFollowTheirTitlesFromTheRightToo) {
    Driver driver;
    Start();
    I18n::SetLanguageCodeUI("he");
    for (const char* title : {"Loft", "Den"}) Save(title, "bedroom");
    driver.Seconds(2);
    // From the right the count stands at the beginning of the text, "(2) title", where English has
    // "title (2)".
    ASSERT_TRUE(driver.Tap("(2) " + I18n::Translate("#RoomBedroomManyMy")));
    driver.Seconds(1);
    for (const std::string& step :
         {I18n::Translate("Edit"), std::string("Loft"), std::string("Den"), std::string(kDelete)}) {
        ASSERT_TRUE(driver.Tap(step)) << step;
        driver.Seconds(1);
    }
    EXPECT_TRUE(driver.Shows("(2) " + I18n::Translate("Delete")));
}

TEST_F(Home, PhotosAreListedOpenedAndDeletedAsPhotos) {
    Driver driver;
    Start();
    driver.Seconds(2);
    Save("Loft", "kitchens");
    App::Navigate("HomeAppScreen?ScreenView=MyProjectsView&no_tabs=false");
    driver.Seconds(1);
    ASSERT_TRUE(driver.Tap("My photos"));
    driver.Seconds(.5f);
    EXPECT_TRUE(driver.Shows("No photos yet"));
    // The title and kind are those of the project saved above; the status alone makes this one a
    // photo. The list was empty until now, so the project wasn't taken for one.
    Save("Loft", "kitchens", RenderingStatus::Complete);
    driver.Seconds(.5f);
    for (const char* step : {"Edit", "Loft", kDelete}) {
        ASSERT_TRUE(driver.Tap(step));
        driver.Seconds(1);
    }
    EXPECT_TRUE(driver.Shows("Delete this photo?"));
    // The first "Cancel" closes the question and the second ends the editing of the list. Only
    // then does a tap on the photo open it.
    for (const char* step : {"Cancel", "Cancel", "Loft"}) {
        ASSERT_TRUE(driver.Tap(step));
        driver.Seconds(1);
    }
    ASSERT_EQ(App::CurrentScreen()->CurrentViewName(), "DetailsView");
    const auto list = GetValue<Ref<Object>>(App::CurrentScreen()->parameters, "command").As<ProjectList>();
    Make<ShowPhotoMenu>(list)->Click();
    driver.Seconds(1);
    ASSERT_TRUE(driver.Tap("Edit room"));
    driver.Seconds(1);
    ASSERT_TRUE(EditorAppScreen::opened);
    // A photo's room opens as a new project: another title, because "Loft" is taken, and no
    // folder, so the photo itself isn't written over.
    EXPECT_NE(EditorAppScreen::opened->title, "Loft");
    EXPECT_EQ(EditorAppScreen::opened->directoryPath, "");
}

TEST_F(Home, AFolderShowsUpToFourOfItsProjects) {
    Driver driver;
    Start();
    for (const auto& [type, count] : {std::pair("kitchens", 5), {"bedroom", 3}, {"hall", 2}, {"kids", 1}})
        for (int i = 0; i < count; i++) Save(Concat(type, i), type);
    const auto picture = TextureUtils::LoadFromAssets(NewProjectsStorage::GetProject("Square")->GetScreenshotPath3x());
    for (const auto& record : MyProjectsStorage::Instance().Projects())
        ASSERT_TRUE(WriteFile(record->UpdateThumbnail(), TextureUtils::SaveAsJpeg(picture)));
    driver.Seconds(2);
    EXPECT_TRUE(driver.Shows("My kitchens (5)"));
    // The thumbnails are loaded bit by bit, so their number is waited for. The folders hold 5, 3,
    // 2 and 1 projects, and at most four of each are shown, which makes 4 + 3 + 2 + 1 = 10.
    EXPECT_TRUE(driver.WaitFor([] {
        const auto pictures = Canvas::BackgroundLayer().Owner().GetAllBelow<RawImage>();
        return std::ranges::count(pictures, "Thumbnail", [](RawImage* each) { return each->Owner().Name(); }) ==
               4 + 3 + 2 + 1;
    }));
}

TEST_F(Home, NothingCanBeTappedWhileTheScreenChanges) {
    Driver driver;
    Start();
    driver.Seconds(2);
    Save("Loft", "kitchens");
    App::Navigate("HomeAppScreen?ScreenView=MyProjectsView");
    // Eight frames bring the new view far enough for "Edit" to be found while the change is still
    // going on. The line below makes sure of that moment; "Cancel" would appear later if the tap
    // had counted.
    driver.Frames(8);
    ASSERT_TRUE(App::IsNavigating() && driver.Find("Edit"));
    driver.TapAt(driver.Find("Edit")->Get<Rectangle>()->ScreenRect().Center());
    driver.Seconds(1);
    EXPECT_FALSE(driver.Shows("Cancel"));

    App::Navigate("EditorAppScreen");  // without a project
    driver.Seconds(1);
    EXPECT_EQ(App::Path(), App::HomePage);
}

TEST_F(Home, NoticesLeaveTheBarAndTheTabsFreeAndOneThatStaysCanBeClosed) {
    for (const Screen& screen : kScreens) {
        SCOPED_TRACE(screen.name);
        OnScreen on(screen, "en");
        Driver& driver = on.driver;
        Start();
        driver.Seconds(2);
        // Run while a notice is up. It must not cover the last button of the bar, and a tab must
        // still take a tap and lead to its view.
        const auto leavesFree = [&](const char* name, const char* tab, const char* view) {
            const Rect notice = driver.Find(name)->Get<Rectangle>()->ScreenRect();
            EXPECT_FALSE(
                notice.Overlaps(AppScreen::RightToolbar().ToolbarButtons().back()->ItemTemplate()->ScreenRect()));
            EXPECT_TRUE(driver.Tap(tab));
            driver.Seconds(1);
            EXPECT_EQ(App::CurrentScreen()->CurrentViewName(), view);
        };
        NotificationBox::Show("Saved");
        driver.Seconds(1);
        leavesFree("NotificationBox", "My photos", "MyPhotosView");
        driver.Seconds(4);

        bool isFollowed = false;
        NotificationButton::Show(
            "Ready", "", [&] { isFollowed = true; }, false);
        // Longer than the notice above was given to go, so this one is shown to stay: the lookup
        // and the tap on "Close" need it.
        driver.Seconds(6);
        leavesFree("NotificationButton", "My rooms", "RoomTypesView");
        ASSERT_TRUE(driver.Tap("Close"));
        driver.Seconds(1);
        EXPECT_FALSE(driver.Shows("Ready"));
        // Closing the notice must not do what a tap on the notice itself would.
        EXPECT_FALSE(isFollowed);
        application_.reset();
    }
}

TEST_F(Home, LooksRightOnEveryScreen) {
    Start();
    Save("Loft", "kitchens");
    for (int i = 0; i < 4; i++) Save("Loft", "kitchens", RenderingStatus::Complete);
    const std::string photo = TextureUtils::SaveAsJpeg(
        TextureUtils::LoadFromAssets(NewProjectsStorage::GetProject("Square")->GetScreenshotPath3x()));
    for (const auto& record : MyProjectsStorage::Instance().Projects()) WriteFile(record->GetScreenshotPath(), photo);
    // Ends the application that filled the folder. Those below start with the projects and
    // pictures already stored, so each screen and language shows the same content.
    application_.reset();
    for (const Screen& screen : kScreens)
        for (const char* language : {"en", "ar"}) {
            OnScreen on(screen, language);
            Start();
            on.driver.Seconds(3);
            on.SavePicture("home");
            App::CurrentScreen()->SetCurrentView("MyPhotosView");
            NotificationButton::Show("#RenderingCompleteMessageBox_Title", photo);
            on.driver.Seconds(2);
            on.SavePicture("photos");
            on.driver.Seconds(3);
            App::Navigate("HomeAppScreen?ScreenView=RoomShapesView&roomType=bedroom");
            on.driver.Seconds(2);
            on.SavePicture("shapes");
            application_.reset();
        }
}
