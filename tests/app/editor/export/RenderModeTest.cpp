/*
 * Follows the order for a realistic picture from the camera button through framing, quality and
 * brightness to the answer and the list of projects. With a backend URL set, the camera button
 * leads to render mode; without one it keeps what the screen shows. Functions put into
 * ExportFactory::Upload answer in the backend's place, either at once or when the test calls
 * `answer`, and have to be set before the order is tapped. The tests look at what was sent, what
 * is listed afterwards and whether a late answer disturbs what is on the screen. Two short tests
 * at the end cover picture sizes and email addresses.
 */
#include "app/editor/export/ExportFactory.h"
#include "app/editor/export/RenderController.h"
#include "app/editor/furnishing/FurnishedEditor.h"
#include "app/editor/views3d/PanoramaView.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "document/core/AppSettingsController.h"
#include "document/core/Settings.h"
#include "engine/scene/Daylight.h"

namespace app {
namespace {

class RenderMode : public FurnishedEditor {
protected:
    RenderMode() { AppScreen::RegisterView<PanoramaView>(); }
    // Both hooks are static, and Upload's function holds `this`, so neither may outlast the
    // fixture.
    ~RenderMode() override { ExportFactory::Upload.Reset(), AppSettingsController::BackendUrl.Reset(); }

    void Tap(const std::string& what, float seconds = 1) {
        ASSERT_TRUE(driver.Tap(what));
        driver.Seconds(seconds);
    }
    void OpenOnline() {
        Open3D();
        // Nothing is expected to answer there, so an order without a function in Upload ends as if
        // there were no internet.
        AppSettingsController::BackendUrl.Set([] { return "http://127.0.0.1:1"; });
    }
    void Enter() {
        // Opens a home on the first call only, so a test can enter render mode again in the same
        // project.
        if (!EditorHelper::IsLoaded()) OpenOnline();
        Tap("Take photo");
        // An empty room brings up a hint first, and its button leads on to render mode.
        if (driver.Shows("a little empty")) Tap("Realistic photo");
        ASSERT_TRUE(EditorHelper::RenderMode());
    }
    // In the backend's place.
    void AnswerWith(const std::string& id) {
        ExportFactory::Upload.Set([this, id](const ExportParameters& parameters, auto, auto done) {
            sent.push_back(parameters);
            const auto record = Session().CreateProjectData();
            record->remoteId = id, record->renderingStatus = RenderingStatus::Pending;
            done(record, "");
        });
    }
    // When `answer` is called.
    void AnswerLater() {
        ExportFactory::Upload.Set([this](const ExportParameters&, auto, auto done) {
            const auto record = Session().CreateProjectData();
            record->remoteId = "77";
            // Copies `record` and `done`, since the upload call has long returned when the test
            // uses them.
            answer = [=] { done(record, ""); };
        });
    }
    static size_t Listed() { return MyProjectsStorage::Instance().Projects().size(); }

    std::vector<ExportParameters> sent;
    std::function<void()> answer;
};

TEST_F(RenderMode, APanoramaIsFramedLitAndOrdered) {
    AnswerWith("77");
    const Color own = Daylight::OfScene().around;
    Enter();
    Tap("Panorama");
    // The chosen kind moves to the middle of the screen, which is 1280 wide.
    EXPECT_NEAR(Rectangle::Of(driver.Find("Panorama"))->ScreenRect().Center().x, 640, 2);
    Tap("Quality: HD");
    EXPECT_FALSE(driver.Shows("Full HD"));
    Tap("4K");
    Tap("Panorama");  // as it is already
    Tap("Brightness");
    ASSERT_TRUE(driver.Drag("Handle", Vec2(400, 0)));
    EXPECT_TRUE(driver.Find("50"));
    EXPECT_GT(Daylight::OfScene().around.r, own.r * 1.5f);
    driver.Press(Key::Escape), driver.Seconds(1);

    Tap("Realistic panorama 4K", 2);
    ASSERT_EQ(sent.size(), 1u);
    // The slider's label counts from the middle, so its 50 goes out as 100 on a scale from 0 to
    // 100. A panorama is twice as wide as high: 3840 x 1920.
    EXPECT_EQ(std::tuple(sent[0].width, sent[0].height, sent[0].brightness), std::tuple(3840, 1920, 100));
    EXPECT_TRUE(sent[0].isPanoramaRender && sent[0].isPublic && sent[0].sceneXml.starts_with("<Scene"));
    EXPECT_TRUE(driver.Shows("half an hour"));
    EXPECT_EQ(Listed(), 1u);
    EXPECT_EQ(Settings::RenderedPanoramaProjectCount(), 1);
    EXPECT_FALSE(EditorHelper::RenderMode());
    // The brighter light was for framing, and leaving render mode gives the scene its own light
    // back.
    EXPECT_EQ(Daylight::OfScene().around, own);

    driver.Seconds(5);
    Enter();
    EXPECT_TRUE(driver.Find("Realistic photo")) << "each time begins with a photo in HD";
    ASSERT_TRUE(driver.Drag("Photo", Vec2(-150, 0)));
    driver.Seconds(1);
    EXPECT_TRUE(driver.Shows("Realistic panorama HD"));
    driver.Press(Key::Escape);
    EXPECT_FALSE(driver.Find("Panorama"));
    EXPECT_EQ(ScreenName(), "EditorAppScreen");
}

// Also the one that keeps what the screen shows.
TEST_F(RenderMode, TheShutterStopsAViewThatGlides) {
    const auto expectStops = [&](const char* shutter) {
        // Throws if the current view isn't a panorama, so the angles below can't come from another
        // view.
        auto& view = dynamic_cast<PanoramaView&>(*BaseEditorView::Current());
        driver.DragFrom({400, 400}, {700, 400});
        ASSERT_FALSE(view.Stopped());
        // No time passes in this tap, so the angle is read before a view that still glides could
        // get further.
        Tap(shutter, 0);
        const float angle = view.HorizAngle();
        driver.Seconds(2);
        EXPECT_EQ(view.HorizAngle(), angle) << shutter;
    };
    Open3D();
    Camera::DrawPicture.Set([](Camera&, int, int) { return Make<Texture>(8, 8); });
    expectStops("Take photo");
    Camera::DrawPicture.Reset();
    driver.Seconds(5);

    AnswerWith("77");
    OpenOnline();
    Enter();
    expectStops("Realistic photo");
}

TEST_F(RenderMode, AnOrderThatFailsSaysSoAndListsNothing) {
    for (const bool isReached : {false, true}) {
        // The first round has no function in Upload and can't reach a backend; the second gets an
        // answer, but one without an id.
        if (isReached) AnswerWith("");
        Enter();
        Tap("Realistic photo", 2);
        EXPECT_TRUE(driver.Shows(isReached ? "couldn’t be made" : "No internet connection"));
        EXPECT_FALSE(EditorHelper::RenderMode() || PleaseWaitPopup::IsShown());
        EXPECT_EQ(Listed(), 0u);
        EXPECT_EQ(Settings::RenderedProjectCount(), 0);
        driver.Seconds(5);
    }
}

TEST_F(RenderMode, ASlowAnswerDisturbsNobodyWhoHasGoneOn) {
    AnswerLater();
    Enter();
    Tap("Realistic photo", 20);
    driver.Press(Key::Escape), driver.Seconds(1);
    ASSERT_FALSE(EditorHelper::RenderMode());
    Tap("Add furniture");
    ASSERT_TRUE(driver.Find("SearchButton"));
    // The user is in the catalog by now. The answer must add the photo to the list and leave the
    // catalog open.
    answer(), driver.Seconds(1);
    EXPECT_TRUE(driver.Find("SearchButton"));
    EXPECT_EQ(Listed(), 1u);
}

TEST_F(RenderMode, ASlowAnswerBelongsToItsOwnFramingAndPlan) {
    AnswerLater();
    Enter();
    Camera::DrawPicture.Set([](Camera&, int width, int height) { return Make<Texture>(width, height); });
    Tap("Realistic photo", 20);
    // The plan pictures must therefore be made with the order. If they were drawn when the answer
    // comes, the two files below would be missing.
    Camera::DrawPicture.Reset();  // what is viewed from now on has no plan
    driver.Press(Key::Escape), driver.Seconds(1);
    Enter();
    answer(), driver.Seconds(1);
    EXPECT_TRUE(EditorHelper::RenderMode());
    ASSERT_EQ(Listed(), 1u);
    const auto& photo = *MyProjectsStorage::Instance().Projects()[0];
    EXPECT_TRUE(photo.LoadFile(ProjectStorage::Screenshot2dFeetFileName));
    EXPECT_TRUE(photo.LoadFile(ProjectStorage::Screenshot2dMetersFileName));
}

TEST_F(RenderMode, WithoutABackendTheCameraKeepsWhatTheScreenShows) {
    Open3D();
    Camera::DrawPicture.Set([](Camera&, int, int) { return Make<Texture>(8, 8); });
    Tap("Take photo", 3);
    Camera::DrawPicture.Reset();
    EXPECT_FALSE(EditorHelper::RenderMode());
    ASSERT_EQ(Listed(), 1u);
    EXPECT_EQ(MyProjectsStorage::Instance().Projects()[0]->renderingStatus, RenderingStatus::Complete);
    EXPECT_TRUE(driver.Shows("Your photo is ready"));
}

TEST_F(RenderMode, AnEmptyRoomLeadsToTheCatalog) {
    OpenOnline();
    Tap("Take photo");
    driver.Keep("render-help");
    std::vector<Rect> places;
    for (const Image* dot : Canvas::PopupLayer().Owner().Find("Navigator")->GetAllBelow<Image>(false))
        if (dot->Owner().Name() == "Image") places.push_back(Rectangle::Of(&dot->Owner())->ScreenRect());
    ASSERT_GT(places.size(), 1u);
    EXPECT_GT(std::abs(places[1].x - places[0].x), places[0].width) << "the slides' dots stand apart";
    ASSERT_TRUE(driver.Tap("CancelButton"));
    driver.Seconds(1);
    EXPECT_FALSE(EditorHelper::RenderMode());
    EXPECT_TRUE(driver.Find("SearchButton"));
}

TEST(RenderSize, FollowsTheScreen) {
    using enum RenderQualityType;
    // The screen's ratio is kept: 2400 x 1080 becomes 1920 wide and 1920 * 1080 / 2400 = 864 high.
    // A height of 1078 is close enough to 16:9 to give 2160 and not 2156, while 1076 stays as it
    // is.
    const struct {
        Vec2 screen;
        RenderQualityType quality;
        std::pair<int, int> size;
    } cases[] = {{{1600, 900}, HD, {1136, 639}},        {{1200, 900}, HD, {1024, 768}},
                 {{900, 1600}, FullHD, {1080, 1920}},   {{2400, 1080}, FullHD, {1920, 864}},
                 {{1920, 1078}, UltraHD, {3840, 2160}}, {{1920, 1076}, FullHD, {1920, 1076}}};
    for (const auto& each : cases) {
        Camera::SetScreenSize(each.screen);
        Device::Update();
        EXPECT_EQ(ExportFactory::GetRenderSize(each.quality, false), each.size);
    }
}

TEST(EmailAddress, IsOneWholeAddress) {
    EXPECT_TRUE(ExportFactory::IsEmailValid("A.b+c@x-y.example"));
    // The last two begin with a valid address, so they fail only if the whole text is matched and
    // not just its start.
    for (const char* wrong : {"", "a@b", "a..b@c.de", "a@-b.de", "a@b.de\n", "a@b.de, c@d.de"})
        EXPECT_FALSE(ExportFactory::IsEmailValid(wrong)) << wrong;
}

}  // namespace
}  // namespace app
