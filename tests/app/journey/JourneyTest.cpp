/*
 * Drives the whole application as a user would and checks what the screens, the camera and the
 * stored projects then show. Start builds the application over a temporary folder, OpenFurnished
 * taps from the home screen into a loaded room, and each later step is an input followed by driven
 * time or a WaitFor. The checks read global state behind App, ProjectController and
 * Main::MainCamera. Two tests span processes: one kills a forked worker, then runs this executable
 * again with KILLED_IN set, so that the other opens the folder which the worker left.
 */
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include "app/editor/session/ProjectController.h"
#include "app/shell/App.h"
#include "app/shell/AppScreen.h"
#include "app/shell/Main.h"
#include "app/start/Application.h"
#include "app/ui/Screens.h"
#include "document/model/Project.h"
#include "document/storage/MyProjectsStorage.h"
#include "engine/base/Text.h"
#include "engine/render/Graphics.h"
#include "engine/render/Window.h"
#include "engine/resources/Resources.h"

using namespace app;

// From the first screen into a room and back, as a person goes. PICTURES=folder on a display shows every step,
// SCREEN=phone on one kind of screen.
class Journey : public testing::Test {
protected:
    void SetUp() override {
        // A skip in SetUp keeps the test body from running, but TearDown still runs, so its resets
        // must cope with empty members.
        if (!Resources::Has("NewProjects/Tutorial/metadata")) GTEST_SKIP() << "the package isn't made";
        // Graphics start once per process. The released window stays in a static pointer, because
        // gtest makes a new fixture for each test while the graphics go on drawing into the same
        // window.
        if (std::getenv("PICTURES") && Window::HasDisplay() && !Graphics::IsRunning()) {
            window_ = Window::OffScreen(1280, 800).release();
            Graphics::Start(*window_);
        }
    }
    void TearDown() override {
        application_.reset();
        driver_.reset();
    }
    void Start() {
        // After a crash the application must open the folder of the killed process, not the fresh
        // one of this fixture.
        const char* left = std::getenv("KILLED_IN");
        application_.emplace(Surroundings{.folder = left ? Path(left) : folder_.Get()});
    }

    // Without a session this is false, so it can be polled while the editor is still on its way.
    static bool IsInEditor() {
        const ProjectController* session = ProjectController::Instance();
        return session && session->IsLoaded() && session->info.allFurnitureDownloaded && !App::IsNavigating();
    }
    // From the start of the application into a room with furniture.
    void OpenFurnished(Driver& driver, const char* kind) {
        Start();
        driver.Seconds(3);
        // A failed ASSERT leaves only this helper, so callers wrap it in ASSERT_NO_FATAL_FAILURE
        // or ask HasFailure.
        ASSERT_TRUE(driver.Tap(kind));
        driver.Seconds(1);
        ASSERT_TRUE(driver.Tap("Furnished"));
        ASSERT_TRUE(driver.WaitFor(IsInEditor));
    }
    static std::string View() { return App::CurrentScreen() ? App::CurrentScreen()->CurrentViewName() : ""; }

    std::unique_ptr<Driver> driver_;
    static inline Window* window_ = nullptr;

    // Members are destroyed in reverse order, so the application is gone before its folder is.
    TemporaryFolder folder_;
    std::optional<Application> application_;
};

TEST_F(Journey, FromHomeIntoAFurnishedRoomAndBack) {
    // The driver belongs to the fixture, not to this body, because the application lives on until
    // TearDown, which ends it before the driver.
    Driver& driver = *(driver_ = std::make_unique<Driver>());
    ASSERT_NO_FATAL_FAILURE(OpenFurnished(driver, "New living room"));
    driver.Seconds(2);
    EXPECT_EQ(View(), "PanoramaView");

    const Vec3 before = Main::MainCamera().Owner().Position();
    driver.DragFrom({700, 400}, {500, 400});
    driver.Seconds(1);
    EXPECT_GT(glm::length(Main::MainCamera().Owner().Position() - before), 0.1f) << "a drag circles the room";

    ASSERT_TRUE(driver.Tap("Plan"));
    driver.Seconds(2);
    EXPECT_EQ(View(), "Plan2DView");
    // A smaller orthographic size shows less of the plan, so zooming in has to lower it.
    const float size = Main::MainCamera().orthographicSize;
    driver.Wheel({0, 3}, {640, 400});
    driver.Seconds(1);
    EXPECT_LT(Main::MainCamera().orthographicSize, size) << "the wheel zooms";

    ASSERT_TRUE(driver.Tap("3D view"));
    driver.Seconds(2);
    EXPECT_EQ(View(), "PanoramaView");

    // A changed room is kept when one leaves it.
    const Ref<Project> project = ProjectController::Instance()->project;
    auto& history = *project->history;
    history.OpenTransaction("test");
    auto& furniture = (*(*project->building->Levels()[0]).Rooms()[0]).Floor()->Furniture();
    const int count = furniture.Count();
    // There must be a piece to remove, and the room must still be furnished afterwards.
    ASSERT_GT(count, 2);
    furniture.Remove(furniture[0]);
    history.CommitTransaction();
    driver.Seconds(1);
    driver.Press(Key::Escape);
    // Both conditions count: the session has ended and the next screen has arrived.
    ASSERT_TRUE(driver.WaitFor([] { return !ProjectController::Instance() && !App::IsNavigating(); }));
    driver.Seconds(3);
    ASSERT_EQ(MyProjectsStorage::Instance().GetProjects(MyProjectType::Room, {}).size(), 1u);

    App::Navigate("/HomeAppScreen");
    driver.Seconds(2);
    ASSERT_TRUE(driver.Tap("My living rooms (1)"));
    driver.Seconds(1);
    ASSERT_TRUE(driver.Tap("Living room"));
    ASSERT_TRUE(driver.WaitFor(IsInEditor));
    // The room now comes from storage, so with five pieces before the removal it has to show four.
    EXPECT_EQ(ProjectController::Instance()->project->building->Levels()[0]->Rooms()[0]->Floor()->Furniture().Count(),
              count - 1);
}

// The same on a tablet, with fingers.
TEST_F(Journey, ByTouch) {
    OnScreen on(kScreens[1], "en");
    // The setting is global, so the end of the test turns it off again.
    Input::SetMouseIsFinger(true);
    Driver& driver = on.driver;
    ASSERT_NO_FATAL_FAILURE(OpenFurnished(driver, "New bedroom"));
    driver.Seconds(2);

    // One of the things that one sees can be selected by a tap on it.
    const Ref<Project> project = ProjectController::Instance()->project;
    Ref<DomainObject> selected;
    for (Furniture* item : project->building->Levels()[0]->Rooms()[0]->Floor()->Furniture()) {
        // A position on the plan has X and Y, and the world has its height in y. A piece at (2, 3)
        // that is 0.8 high is aimed at in (2, 0.4, 3).
        const Vec3 middle(item->Position().X, item->Height() / 2, item->Position().Y);
        const Vec3 seen = Main::MainCamera().WorldToScreen(middle);
        // Skips what is behind the camera or outside x 200 to 1800 and y 300 to 1200.
        if (seen.z < 0 || !Rect{200, 300, 1600, 900}.Contains(Vec2(seen))) continue;
        driver.TapAt(Vec2(seen));
        driver.Seconds(1);
        // A tap can hit something that stands in front, so the search goes on until a piece
        // answers to its own tap. The last selection is kept either way.
        if ((selected = ProjectController::Instance()->selection->Get()) == Ref<DomainObject>(item)) break;
    }
    EXPECT_TRUE(selected.As<Furniture>());
    // Its menu has taken the toolbars' place, until a tap beside it.
    EXPECT_TRUE(driver.Shows("Duplicate"));
    driver.TapAt(Camera::ScreenSize() * Vec2(.25f, .97f));  // a lamp hangs in the middle
    driver.Seconds(1);

    ASSERT_TRUE(driver.Tap("Plan"));
    driver.Seconds(2);
    // The two numbers are distances between the fingers, and each finger goes half of the way.
    // From 300 to 700 they start at x 874 and 1174 and end at 674 and 1374, in twelve moves with a
    // frame after each.
    const auto pinch = [&](float from, float to) {
        const Vec2 middle(1024, 768);
        for (int step = 0; step <= 12; step++) {
            const Vec2 away((from + (to - from) * float(step) / 12) / 2, 0);
            if (step == 0) Input::FingerDown(1, middle - away), Input::FingerDown(2, middle + away);
            else Input::FingerMove(1, middle - away), Input::FingerMove(2, middle + away);
            driver.Frames(1);
        }
        Input::FingerUp(1, middle), Input::FingerUp(2, middle);
        driver.Seconds(1);
    };
    const float size = Main::MainCamera().orthographicSize;
    pinch(300, 700);
    EXPECT_LT(Main::MainCamera().orthographicSize, size) << "fingers that move apart bring it nearer";
    const Vec3 before = Main::MainCamera().Owner().Position();
    driver.DragFrom({1024, 768}, {700, 600});
    driver.Seconds(1);
    // Dragging the plan to the left moves the camera to the right.
    EXPECT_GT(Main::MainCamera().Owner().Position().x, before.x) << "the plan follows the finger";

    // The session is closed here, while the screen and driver of this body still exist; TearDown
    // comes after they are gone.
    ProjectController::CloseProject();
    App::Reset();
    Input::SetMouseIsFinger(false);
}

// Another process works on a room and is killed in the middle. The next start offers what it had.
TEST_F(Journey, AKilledProcessLosesNothing) {
    // The temporary folder was made before the fork, so both processes know the same path. The
    // child never leaves its block: it exits by _exit, which runs no destructors and so leaves the
    // folder to the parent, or it is killed.
    const pid_t worker = fork();
    if (worker == 0) {
        Driver driver;
        OpenFurnished(driver, "New living room");
        if (HasFailure()) _exit(1);
        // The first change is saved in full, the second one only by itself.
        const Ref<Project> project = ProjectController::Instance()->project;
        driver.Seconds(16);
        for (const char* name : {"First", "Kept"}) {
            project->history->OpenTransaction("test");
            project->building->Levels()[0]->Rooms()[0]->SetRoomName(name);
            project->history->CommitTransaction();
            driver.Seconds(20);
        }
        while (true) pause();
    }
    // Last of all, a save notes what is to be offered.
    const auto isSaved = [this] {
        // A file that can't be read yet counts as empty, so this can be asked from the first
        // moment on.
        if (!Contains(ReadFile(folder_ / "data/preferences.json").value_or(""), "AutosaveProjectDirPath")) return false;
        for (const Path& file : ListFiles(folder_ / "data", true))
            if (file.filename() == "project.kveproj" && Contains(ReadFile(file).value_or(""), "Kept")) return true;
        return false;
    };
    // Waits up to 2400 times 50 ms, which is two minutes of real time, as the worker runs by
    // itself.
    for (int i = 0; i < 2400 && !isSaved(); i++) usleep(50'000);
    // SIGKILL can't be caught, so the worker gets no chance to save or tidy up.
    kill(worker, SIGKILL);
    // Once this returns the worker is gone, and the next process has the folder to itself.
    waitpid(worker, nullptr, 0);
    ASSERT_TRUE(isSaved());

    const pid_t next = fork();
    if (next == 0) {
        setenv("KILLED_IN", folder_.Get().c_str(), 1);
        // A new image of the same executable begins with fresh static state but keeps the
        // environment. The line after it is reached only if execl fails.
        execl("/proc/self/exe", "journey", "--gtest_filter=Journey.StartsAfterACrash", nullptr);
        _exit(1);
    }
    // Starts as a failure, so that a waitpid which sets nothing doesn't pass.
    int status = 1;
    waitpid(next, &status, 0);
    EXPECT_EQ(status, 0);
}

// That next start; the test above runs it.
TEST_F(Journey, StartsAfterACrash) {
    if (!std::getenv("KILLED_IN")) GTEST_SKIP() << "nothing was killed";
    Driver& driver = *(driver_ = std::make_unique<Driver>());
    Start();
    driver.Seconds(3);
    ASSERT_TRUE(driver.Tap("Recover"));
    ASSERT_TRUE(driver.WaitFor(IsInEditor));
    EXPECT_EQ(ProjectController::Instance()->project->building->Levels()[0]->Rooms()[0]->RoomName(), "Kept");
}

TEST_F(Journey, LooksRightOnEveryScreen) {
    if (!Graphics::IsRunning()) GTEST_SKIP() << "needs PICTURES and a display";
    for (const Screen& screen : kScreens) {
        const char* wanted = std::getenv("SCREEN");
        // SCREEN picks one screen by name, whatever its size. Without it, those up to 2000 pixels
        // wide are drawn.
        if (wanted ? std::string(wanted) != screen.name : screen.width > 2000) continue;  // large ones are slow to draw
        window_->Resize(screen.width, screen.height);
        OnScreen on(screen, "en");
        Start();
        on.driver.Seconds(3);
        on.SavePicture("1-home");
        on.driver.Tap("New living room");
        on.driver.Seconds(1);
        on.SavePicture("2-shapes");
        on.driver.Tap("Furnished");
        // Only an expectation, so that a screen which fails still leaves its pictures and the next
        // ones get their turn.
        EXPECT_TRUE(on.driver.WaitFor(IsInEditor));
        on.driver.Seconds(2);
        on.SavePicture("3-room");
        on.driver.Tap("Plan");
        on.driver.Seconds(2);
        on.SavePicture("4-plan");
        // Ends the application while the screen it was started on still exists.
        application_.reset();
    }
}

TEST_F(Journey, TheViewCanBeLeftWithAFingerOnTheJoystick) {
    OnScreen on(kScreens[1], "en");
    ASSERT_NO_FATAL_FAILURE(OpenFurnished(on.driver, "New bedroom"));
    on.driver.Seconds(1);
    const SceneObject* stick = on.driver.Find("Joystick");
    ASSERT_TRUE(stick);
    const Vec2 middle = stick->Get<Rectangle>()->ScreenRect().Center();
    Input::FingerDown(1, middle);
    // A frame between touching and moving lets the joystick take the finger before it is pulled.
    on.driver.Frames(2);
    Input::FingerMove(1, middle + Vec2(90, 0));
    on.driver.Frames(2);
    // If the stick weren't deflected here, the zero at the end would prove nothing.
    ASSERT_NE(Input::Axis("Horizontal"), 0);
    // Switched by code, since the finger has to stay down on the joystick meanwhile.
    App::CurrentScreen()->SetCurrentView("Plan2DView");
    on.driver.Frames(2);
    Input::FingerUp(1, middle);
    on.driver.Frames(2);
    EXPECT_EQ(Input::Axis("Horizontal"), 0);
    application_.reset();
}
