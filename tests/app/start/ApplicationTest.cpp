/*
 * Starts the real Application in a temporary folder and checks what holds for it as a whole:
 * filled hooks, stable names, the kind of start, links, and that nothing is left over when it
 * ends. Several tests build one Application after another in the same process, which brings out
 * state that would leak from one to the next. Where a test prepares settings or files, it does so
 * before the Application is built. The folder is declared ahead of the Application and so outlives
 * it, and the driver's seconds let queued work run.
 */
#include "app/home/ProjectCommands.h"
#include "app/shell/App.h"
#include "app/shell/AppScreen.h"
#include "app/shell/Main.h"
#include "app/social/rewards/Rewards.h"
#include "app/start/Application.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/popups/PopupsManager.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "document/core/AppSettingsController.h"
#include "document/core/RunAsync.h"
#include "document/core/Settings.h"
#include "document/storage/MyProjectsStorage.h"
#include "engine/base/Text.h"
#include "support/Driver.h"

using namespace app;

// The list of excuses is compared in both directions: an empty hook that isn't listed fails, and
// so does a listed one that has been filled since. Blank lines and those beginning with # are
// skipped.
TEST(Application, FillsEveryHookThatHasNoReasonToBeEmpty) {
    std::vector<std::string> excused;
    for (const std::string& line : Split(ReadFile(SOURCE_FOLDER "/../tests/app/start/empty-hooks.txt").value(), "\n"))
        if (!line.empty() && line[0] != '#') excused.push_back(line);

    const TemporaryFolder folder;
    Driver driver;
    const Application application({.folder = folder.Get()});
    driver.Seconds(2);

    const auto empty = HookBase::Empty();
    for (const std::string& name : empty) EXPECT_TRUE(std::ranges::count(excused, name)) << "nobody fills " << name;
    for (const std::string& name : excused)
        EXPECT_TRUE(std::ranges::count(empty, name)) << name << " needs no excuse any more";
}

// Screens, views and rewards get a prefix with their kind, so that equal names of different kinds
// stay apart in the set. A renamed one fails twice, as a new name and as a kept one that is gone.
TEST(Application, KeepsTheNamesThatAreStoredAndSent) {
    const TemporaryFolder folder;
    Driver driver;
    const Application application({.folder = folder.Get()});
    std::set<std::string> names, kept;
    for (const auto& name : App::ScreenNames()) names.insert("screen " + name);
    for (const auto& name : AppScreen::ViewNames()) names.insert("view " + name);
    for (const auto& reward : Rewards::All()) names.insert("reward " + reward->Id());
    for (const std::string& line : Split(ReadFile(SOURCE_FOLDER "/../tests/app/start/stored-names.txt").value(), "\n"))
        if (!line.empty() && line[0] != '#') kept.insert(line);

    for (const auto& name : names) EXPECT_TRUE(kept.contains(name)) << "write down the new " << name;
    for (const auto& name : kept) EXPECT_TRUE(names.contains(name)) << "files and links still say " << name;
}

TEST(Application, TellsWhatKindOfStartItIsAndAdaptsTheSwitchesToTheEdition) {
    const TemporaryFolder folder;
    Driver driver;
    std::vector<std::pair<bool, bool>> starts;
    const auto hearing = Main::AppLoaded.Subscribe(
        [&](const AppLoadedEventArgs& start) { starts.emplace_back(start.isNewVersion, start.versionUpdated); });
    // No saved version is a new one but no update, giving {true, false}. The current version is
    // neither. A different saved version, here 1000, is both new and an update.
    for (const char* before : {"", Settings::AppVersion, "1000"}) {
        // The second round is the kitchen edition, recognised by the one start recorded so far.
        const bool isKitchen = starts.size() == 1;
        Settings::SetAppId(isKitchen ? "kitchen" : "all");
        SetFolders(folder / "data", folder / "cache");
        Settings::SavedAppVersion.Set(before);
        const Application application({.folder = folder.Get()});
        EXPECT_EQ(AppSettingsController::AppSettingsData().furnitureCatalogPhotoIcons, !isKitchen);
        EXPECT_EQ(Settings::SavedAppVersion(), Settings::AppVersion);
        // The event must have arrived by the end of this second, because the next round chooses
        // its edition by the number of starts.
        driver.Seconds(1);
    }
    EXPECT_EQ(starts, (std::vector<std::pair<bool, bool>>{{true, false}, {false, false}, {true, true}}));
}

// Each start gets a fresh folder, so a value that survives can't come from a file.
TEST(Application, KnowsNothingOfTheOneBefore) {
    Driver driver;
    std::vector<bool> found;
    for (int start = 0; start < 2; start++) {
        const TemporaryFolder folder;
        const Application application({.folder = folder.Get()});
        EXPECT_FALSE(Settings::IsDebug());
        found.push_back(GuiUtils::UseInches());
        // Leaves the opposite of what was found. If the first start found no inches, it switches
        // them on, and the second must again find none.
        Settings::SetIsDebug(true), GuiUtils::SetUseInches(!found.back());
    }
    EXPECT_EQ(found[0], found[1]);
}

TEST(Application, TakesWhatItMeantToDoLaterWithIt) {
    const TemporaryFolder folder;
    Driver driver;
    int done = 0;
    for (int start = 0; start < 2; start++) {
        const Application application({.folder = folder.Get()});
        RunAsync([&] { done++; });
        driver.Seconds(2);
        // Queued right before the Application ends, one for the next frame and one for a second
        // later. Neither may run, although the driver goes on, through the next start or the
        // seconds after the loop.
        for (const float seconds : {0.f, 1.f}) RunAsync([] { ADD_FAILURE() << "it has ended"; }, seconds);
    }
    driver.Seconds(2);
    EXPECT_EQ(done, 2);
}

TEST(Application, ClosesItsPopupsWhileTheirPartsAreStillThere) {
    // Its DestroyPopup goes through its scene object, so it works only while that object still
    // exists.
    struct Popup : IPopup {
        Ref<SceneObject> root = SceneObject::Create("Popup");
        SceneObject* Instance() const override { return root.Get(); }
        void DestroyPopup() override { root->Destroy(); }
    };
    const TemporaryFolder folder;
    Driver driver;
    // Held outside the block, so that the popup can still be asked after the Application has
    // ended.
    const auto popup = Make<Popup>();
    {
        const Application application({.folder = folder.Get()});
        PopupsManager::AddPopup(popup);
    }
    EXPECT_FALSE(popup->Instance());
}

TEST(Application, OpensTheLinkOfASecondStart) {
    const TemporaryFolder folder;
    Driver driver;
    const Application application({.folder = folder.Get()});
    driver.Seconds(2);
    Native::LinkActivated.Raise("marbelvine://HomeAppScreen?ScreenView=RoomShapesView");
    driver.Seconds(2);
    EXPECT_EQ(App::Path(), "/HomeAppScreen?ScreenView=RoomShapesView");

    const LogCapture log;
    // None of these views can be entered through a link, and each time the screen falls back to
    // its list of room types. As the link before led to RoomShapesView, the first round also shows
    // that the view really changes.
    for (const char* view : {"WalkView", "PanoramaView", "Plan2DView", "NoSuchView"}) {
        Native::LinkActivated.Raise(Concat("marbelvine://HomeAppScreen?ScreenView=", view));
        driver.Seconds(2);
        EXPECT_EQ(App::CurrentScreen()->CurrentViewName(), "RoomTypesView") << view;
    }
}

TEST(Application, SaysThatAProjectIsOfANewerVersion) {
    const TemporaryFolder folder;
    Driver driver;
    // Both projects are on disk before the start. The one in _autosave brings up the message by
    // itself, the other when it is opened by hand.
    for (const char* name : {"_autosave", "listed"})
        WriteFile(folder / "data/projects" / name / ProjectStorage::ProjectFileName, "<Project Revision='12'/>");
    const Application application({.folder = folder.Get()});
    driver.Seconds(2);
    EXPECT_TRUE(driver.Shows("newer version"));
    ASSERT_TRUE(driver.Tap("Cancel"));
    driver.Seconds(1);

    // Begins after the start, so that the count of errors covers just the opening that follows.
    const LogCapture log;
    OpenMyProject::PerformOpen(Make<MyProjectsGalleryItem>(MyProjectsStorage::Instance().Projects().at(0)));
    driver.Seconds(1);
    EXPECT_TRUE(driver.Shows("newer version"));
    // A newer project is no failure of the program: the message doesn't speak of support, and no
    // error is logged.
    EXPECT_FALSE(driver.Shows("support"));
    EXPECT_EQ(log.Count(Log::Channel::Error), 0);
    driver.Tap("Cancel");
}
