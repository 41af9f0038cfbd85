/*
 * Opens packaged and made-up homes in the 2D plan view and checks, or just writes out, the
 * pictures the editor makes of them. Each test sets the screen with Use, then builds a Driver and
 * after it an Application, and only then calls Open, which returns once the view stands and
 * loading is over. Pictures come either from driver.Keep, which shows the editor as it is, or from
 * TakeShot, whose texture is measured pixel by pixel. Device facts and window size are global, so
 * the tests put back a small window at their end.
 */
#include <cstdlib>

#include "app/editor/PackagedHome.h"
#include "app/editor/PlanOfRooms.h"
#include "app/editor/export/MakeScreenshot.h"
#include "app/editor/furniture/FurnitureController.h"
#include "app/editor/furniture/ProjectHelper.h"
#include "app/editor/plan2d/Plan2DView.h"
#include "app/editor/scene/EditorCanvas.h"
#include "app/editor/scene/SceneObjectFactory.h"
#include "app/editor/session/ProjectController.h"
#include "app/shell/App.h"
#include "app/shell/AppScreen.h"
#include "app/shell/Main.h"
#include "app/shell/Screens.h"
#include "app/start/Application.h"
#include "document/core/Device.h"
#include "document/storage/MyProjectsStorage.h"
#include "engine/base/Files.h"
#include "engine/base/Text.h"
#include "engine/render/Drawing.h"
#include "engine/resources/Pictures.h"
#include "engine/resources/Resources.h"
#include "support/Driver.h"

namespace app {
namespace {

// The kind is given apart from the size, because Use has to tell Device which kind of device it is
// as well as resize the window.
struct Screen {
    const char* name;
    Device::Kind kind;
    int width, height;
    float dpi;
};
// The first entry has a role of its own: OnEveryScreen falls back on it when neither a folder nor
// a screen is chosen. The names become parts of file names and are what PICTURES_ON is compared
// with.
constexpr Screen kScreens[] = {{"desktop", Device::Kind::Desktop, 1280, 800, 96},
                               {"portrait", Device::Kind::Phone, 780, 1688, 326},
                               {"landscape", Device::Kind::Phone, 1688, 780, 326}};

// The plan of a home as people see it, with the editor around it. With PICTURES=folder the pictures are written
// there; HOME_NAMES="Tutorial,Corner1" chooses the homes, PICTURES_ON="portrait" the screen. Of a single home there are
// more.
class Plans : public Drawing {
protected:
    // What is set here outlives the test. A test that calls this must bring the small window back
    // when it is done, or the next one starts on its screen.
    static void Use(const Screen& screen) {
        Device::SetKind(screen.kind);
        Device::SetFacts({.dpi = screen.dpi});
        theWindow->Resize(screen.width, screen.height);
    }
    static void Open(Driver& driver, const std::string& name, const std::string& view) {
        Open(driver, PackagedHome(name), view);
    }
    // The first second lets the new application run before it is told to change screens. The last
    // two come after loading, so that what still moves or appears then has settled before a
    // picture is taken.
    static void Open(Driver& driver, const Ref<Project>& home, const std::string& view) {
        driver.Seconds(1);
        Screens::OpenInEditor(home, Screens::WayBack::Home, {{"ScreenView", view}});
        // Both conditions are needed: before the view exists nothing may have begun to load, and a
        // count of zero alone would end the wait too early.
        EXPECT_TRUE(driver.WaitFor([] {
            return App::CurrentScreen() && App::CurrentScreen()->CurrentView() &&
                   SceneObjectFactory::AllLoadingAssetObjectsCount() == 0;
        }));
        driver.Seconds(2);
    }

    // A member and no local, so it is still there when the Application that was given its path is
    // destroyed, and each screen of a test uses the same folder.
    TemporaryFolder folder_;
};

TEST_F(Plans, OnEveryScreen) {
    const char* names = std::getenv("HOME_NAMES");
    const char* folder = std::getenv("PICTURES");
    const char* only = std::getenv("PICTURES_ON");
    const auto homes = Split(names ? names : "Tutorial", ",");
    if (!Resources::Has("Index")) GTEST_SKIP() << "the package isn't made";
    for (const Screen& screen : kScreens) {
        // With PICTURES_ON=portrait only that screen is used. Without it all three are used if
        // there is a folder, otherwise only the first. The string_view makes the comparison one of
        // letters, not of pointers, and comparing addresses works because the loop goes over
        // references.
        if (only ? only != std::string_view(screen.name) : !folder && &screen != kScreens) continue;
        Use(screen);
        for (const std::string& name : homes) {
            Driver driver(screen.width, screen.height);
            const Application application({.folder = folder_.Get()});
            Open(driver, name, "Plan2DView");
            const auto take = [&](const char* what) { driver.Keep(Concat("plan-", name, "-", screen.name, what)); };
            take("");
            // The additional pictures need PICTURES and exactly one name in HOME_NAMES, which is
            // also the case when HOME_NAMES isn't set.
            if (folder && homes.size() == 1) {
                const auto items = ProjectController::Instance()->building->Owner().GetAllBelow<FurnitureController>();
                // With fewer than three pieces of furniture nothing is selected, and the picture
                // is still taken.
                if (items.size() > 2) EditorHelper::Selection()->Set(items[2]->Domain(), items[2]);
                driver.Seconds(1);
                take("-selected");
                EditorHelper::Selection()->Set(nullptr);
                const Vec2 middle = Vec2(screen.width, screen.height) / 2.f;
                Input::MouseMove(middle);
                Input::MouseDown(MouseButton::Left);
                driver.Frames();
                // Seven steps, each with a frame of its own, so the editor sees a drag and not a
                // jump. The last lies 7 x (7.3, 3.7) = (51.1, 25.9) from the middle. The button is
                // still down when the picture is taken.
                for (int i = 1; i < 8; i++) Input::MouseMove(middle + Vec2(7.3f, 3.7f) * float(i)), driver.Frames();
                take("-moving");
                Input::MouseUp(MouseButton::Left);
                driver.Seconds(2);
                for (int i = 0; i < 6; i++) driver.Wheel({0, 3}, middle);
                driver.Seconds(2);
                take("-near");
                const Room& room = *ProjectController::Instance()->project->building->Levels()[0]->Rooms()[0];
                // The plain has to be on the screen as a parameter before the view is set, since
                // the new view is to begin with it. The second after that gives the view time to
                // appear.
                const auto show = [&](Ref<AbstractPlain> plain, const char* what) {
                    App::CurrentScreen()->AddCustomParameter(Plan2DView::TargetPlainParamName, std::move(plain));
                    App::CurrentScreen()->SetCurrentView<Plan2DView>(true);
                    driver.Seconds(1);
                    take(what);
                };
                show(room.Floor(), "-room");
                show(room.Ceiling(), "-ceiling");
                // Only the first wall with an opening is shown. A room without one gives no wall
                // picture.
                for (const auto& side : AbstractController::For<AbstractRoomController>(&room)->WallSides())
                    if (side->Openings().Count() > 0) {
                        show(side, "-wall");
                        break;
                    }
            }
        }
    }
    theWindow->Resize(64, 48);
}

// Cards show the middle of the picture, and are between 1.3 and 1.9 times as wide as high.
TEST_F(Plans, FillEveryCard) {
    if (!Resources::Has("Index")) GTEST_SKIP() << "the package isn't made";
    // These differ from kScreens on purpose of the shapes: 1280 x 800 and 1024 x 768 lie, 412 x
    // 892 stands, so the shot is tried from wide, nearly square and narrow views.
    const Screen devices[] = {{"desktop", Device::Kind::Desktop, 1280, 800, 96},
                              {"tablet", Device::Kind::Tablet, 1024, 768, 132},
                              {"phone", Device::Kind::Phone, 412, 892, 160}};
    for (const Screen& device : devices) {
        Use(device);
        Driver driver(device.width, device.height);
        const Application application({.folder = folder_.Get()});
        // A long row, a tall column and a single small room: the first is limited by the width of
        // a card, the second by its height, and the third needs a much closer view.
        for (const auto& [columns, rows, side] : {std::tuple(7, 1, 4.f), {1, 7, 4.f}, {1, 1, 1.f}}) {
            Open(driver, PlanOfRooms(columns, rows, side), "Plan2DView");
            for (int i = 0; i < 4; i++) driver.Wheel({0, 3}, {100, 300});  // wherever one has looked
            driver.Seconds(1);
            const auto seen = [] {
                // Position and size together are what a shot could leave changed in the main
                // camera. They are compared exactly, without a tolerance.
                return std::pair(Camera::Main()->Owner().Position(), Camera::Main()->orthographicSize);
            };
            const auto before = seen();
            Ref<Texture> kept;
            // The texture is used right after the call, so the test relies on the callback having
            // run by the time TakeShot returns.
            ProjectController::Instance()->TakeShot([&](Ref<Texture> picture) { kept = picture; }, false);
            EXPECT_TRUE(seen() == before) << "the plan has moved";
            const Vec2 size(kept->Width(), kept->Height());
            // They start the wrong way round, so the first dark pixel sets both. If there is none,
            // high - low stays negative and the check for .8 below fails, so an empty picture
            // can't pass.
            Vec2 low = size, high(0);  // of the walls
            for (int x = 0; x < kept->Width(); x++)
                for (int y = 0; y < kept->Height(); y++)
                    if (const Color color = kept->PixelAt(x, y); color.r + color.g + color.b < 1)
                        low = glm::min(low, Vec2(x, y)), high = glm::max(high, Vec2(x + 1, y + 1));
            for (const float shape : {1.3f, 1.9f}) {
                // The largest card of this shape that fits in the picture, and its corner when
                // centred. For a picture of 300 x 200, shape 1.3 gives 260 x 200 from (20, 0), and
                // shape 1.9 gives 300 x 157.9 from (0, 21).
                const Vec2 card = glm::min(size, Vec2(size.y * shape, size.x / shape)), corner = (size - card) / 2.f;
                const Vec2 filled = (high - low) / card;
                const auto what = Concat(columns, " x ", rows, " rooms on a card of the ", device.name, ", ", shape);
                EXPECT_TRUE(low.x > corner.x && low.y > corner.y) << what;
                EXPECT_TRUE(high.x < corner.x + card.x && high.y < corner.y + card.y) << what;
                // One direction is enough: a row of seven rooms can fill the width but never the
                // height of the same card.
                EXPECT_GT(std::max(filled.x, filled.y), .8f) << what;
            }
        }
    }
    Use({"", Device::Kind::Desktop, 64, 48, 96});
}

TEST_F(Plans, HaveTheSameNamesOnTheirCardsWhicheverRoomIsViewed) {
    if (!Resources::Has("Index")) GTEST_SKIP() << "the package isn't made";
    Use({"phone", Device::Kind::Phone, 780, 1688, 320});
    {
        Driver driver(780, 1688);
        const Application application({.folder = folder_.Get()});
        Open(driver, "Tutorial", "Plan2DView");
        // Counts only active markers on the layer of the 2D floor, so names that are hidden or
        // belong elsewhere don't matter.
        const auto names = [] {
            int count = 0;
            for (const auto& each : EditorCanvas::Get()->Children())
                count += each->Name() == "RoomInfoMarker" && each->Layer() == Layers::Floor2D && each->IsActive();
            return count;
        };
        // The count is taken inside the callback, while the shot is being handed over. After
        // TakeShot has returned the plan may show other names again, which is what the last check
        // of the loop looks at.
        const auto onCard = [&] {
            int count = 0;
            ProjectController::Instance()->TakeShot([&](Ref<Texture>) { count = names(); }, false);
            return count;
        };
        const int all = onCard();
        // Without this the comparisons below would also hold if no name were ever shown.
        EXPECT_GT(all, 2);
        for (auto* room : BaseEditorView::ViewLevel()->Rooms().All<AbstractRoomController>()) {
            BaseEditorView::Current()->SetViewRoom(room), driver.Seconds(2);
            // Taken before the shot, as the number of names in the plan may depend on the room
            // that is viewed.
            const int before = names();
            EXPECT_EQ(onCard(), all) << room->RoomName();
            EXPECT_EQ(names(), before) << "in the plan";
        }
    }
    Use({"", Device::Kind::Desktop, 64, 48, 96});
}

TEST_F(Plans, AreKeptWholeOnEveryStorey) {
    if (!Resources::Has("Index")) GTEST_SKIP() << "the package isn't made";
    Use({"phone", Device::Kind::Phone, 412, 892, 160});
    {
        Driver driver(412, 892);
        const Application application({.folder = folder_.Get()});
        Open(driver, "Square", "Plan2DView");
        Ref<Texture> kept;

        // What is no room yet.
        Level& home = *ProjectController::Instance()->project->building->Levels()[0];
        // One wall of length 8 that stands alone, so the picture can't be framed by rooms only.
        const auto wall = ProjectHelper::CreateWall({4, 4}, {4, 12}, 3, .2f, nullptr, true, true);
        home.Walls().Add(wall);
        driver.Seconds(1);
        ProjectController::Instance()->TakeShot([&](Ref<Texture> picture) { kept = picture; }, false);
        // Just the top and bottom rows are looked at. A dark pixel there, with a sum of 1 or less,
        // means that the wall runs on past the picture.
        for (int x = 0; x < kept->Width(); x++)
            for (const int y : {0, kept->Height() - 1}) {
                const Color color = kept->PixelAt(x, y);
                ASSERT_GT(color.r + color.g + color.b, 1) << "the wall is cut off";
            }
        // It has to go before the level is cloned, or both storeys would have it.
        home.Walls().Remove(wall);

        // Upstairs a wall is as large as below.
        auto& levels = ProjectController::Instance()->project->building->Levels();
        levels.Add(Clone(*levels[0]));
        std::vector<std::vector<uint8_t>> pictures;
        for (Level* level : levels) {
            // The level is changed first, because the wall is then taken from the room that is
            // viewed. In the other order the picture would be aimed at a wall of the level before.
            BaseEditorView::SetViewLevel(*AbstractController::For<LevelController>(level));
            App::CurrentScreen()->AddCustomParameter(Plan2DView::TargetPlainParamName,
                                                     Ref<AbstractPlain>(BaseEditorView::ViewRoom()->WallSides()[0]));
            App::CurrentScreen()->SetCurrentView<Plan2DView>(true);
            driver.Seconds(1);
            ProjectController::Instance()->TakeShot([&](Ref<Texture> picture) { kept = picture; }, false);
            pictures.push_back(kept->Pixels());
        }
        int different = 0;  // beyond a shade of the light
        // Counted by colour byte: a difference of 20 is let pass, 21 counts. Fewer than one byte
        // in a hundred may differ, so under 4000 of 400 000. A smaller second picture makes at()
        // throw.
        for (size_t i = 0; i < pictures[0].size(); i++) different += std::abs(pictures[0][i] - pictures[1].at(i)) > 20;
        EXPECT_LT(different, int(pictures[0].size() / 100));
    }
    Use({"", Device::Kind::Desktop, 64, 48, 96});
}

// Taken of all styles, on a sheet that is as wide as the screen or turned.
TEST_F(Plans, AreKeptAsPhotos) {
    const char* folder = std::getenv("PICTURES");
    // Apart from the wait for each photo nothing is checked here; the result is for people to look
    // at.
    if (!folder) GTEST_SKIP() << "nobody looks";
    for (const Screen& screen : kScreens) {
        Use(screen);
        Driver driver(screen.width, screen.height);
        const Application application({.folder = folder_.Get()});
        Open(driver, "Tutorial", "Plan2DView");
        const std::pair<const char*, Ref<MakeScreenshot>> styles[] = {{"regular", Make<MakeScreenshot2D>()},
                                                                      {"estate", Make<MakeRealEstate2D>()},
                                                                      {"design", Make<MakeDesignProject2D>()}};
        for (const auto& [name, command] : styles) {
            const auto photos = [] { return MyProjectsStorage::Instance().Projects().size(); };
            const size_t before = photos();
            command->Click();
            // Waits in steps of a second, six at most, and stops as soon as the storage has one
            // more project than before the click.
            for (int i = 0; i < 6 && photos() == before; i++) driver.Seconds(1);
            ASSERT_GT(photos(), before);
            // Relies on the storage listing the newest project first. If its picture can't be
            // read, an empty file is written instead.
            const auto& photo = MyProjectsStorage::Instance().Projects()[0];
            WriteFile(Path(folder) / Concat("photo-", name, "-", screen.name, ".jpg"),
                      ReadFile(photo->GetScreenshotPath()).value_or(""));
            driver.Seconds(2);
        }
    }
}

}  // namespace
}  // namespace app
