/*
 * Drives the editor through taking pictures of a plan, as photos or shared files, and checks both
 * the result and that the editor is left as it was. The fixture puts a function into
 * Camera::DrawPicture that notes what the camera would see and returns a small blank texture, so
 * the checks rest on these notes and on files, not on drawn pixels. A test opens a plan, taps a
 * button or calls a command, and lets the driver run for a while before it looks. Some tests put
 * their own function into the same hook to count other things. The metadata test at the end needs
 * no editor and asks exiftool about the bytes.
 */
#include <cstdlib>

#include "app/editor/PackagedHome.h"
#include "app/editor/export/ExportPictureUtils.h"
#include "app/editor/export/ExportingEditor.h"
#include "app/editor/export/FloorPlanCommands.h"
#include "app/editor/export/FloorPlanSnapshotPopup.h"
#include "app/editor/export/MakeScreenshot.h"
#include "app/editor/export/PlanPicture.h"
#include "app/editor/export/ScreenshotController.h"
#include "app/editor/plan2d/MarkersController.h"
#include "app/editor/plan2d/WallCorners.h"
#include "app/editor/scene/CeilingController.h"
#include "app/editor/scene/EditorCanvas.h"
#include "app/editor/scene/SelectionView.h"
#include "app/editor/session/PrintSizeCalculator.h"
#include "app/editor/views3d/PanoramaView.h"
#include "app/shell/Main.h"
#include "app/ui/GuiUtils.h"
#include "engine/base/Files.h"
#include "engine/resources/Pictures.h"

namespace app {
namespace {

using View = EditorHelper::View;

class PlanPhoto : public test::ExportingEditor {
protected:
    // In the renderer's place: notes what the camera would see.
    PlanPhoto() {
        AppScreen::RegisterView<PanoramaView>();
        Camera::DrawPicture.Set([this](Camera& camera, int width, int height) {
            // A plan's y is the scene's z, so a corner goes to height 0 on the floor before it is
            // projected.
            const auto within = [&](Vec2 corner) {
                return Rect{0, 0, float(width), float(height)}.Contains(camera.WorldToScreen({corner.x, 0, corner.y}));
            };
            // Whether a home is loaded is asked first, so that FirstLevel() isn't reached without
            // one. Such a picture counts as not whole.
            const bool isWhole = EditorHelper::IsLoaded() && std::ranges::all_of(FirstLevel().Shape(), within);
            // A text can be active and still be on a layer that this camera leaves out, so both
            // are asked.
            const auto isSeen = [&](const DimensionMarker* marker) {
                return marker->Text().IsActive() && (camera.mask & Layers::Mask(marker->Text().Owner().Layer()));
            };
            taken.push_back({EditorHelper::CurrentView(), std::ranges::any_of(DimensionMarker::All(), isSeen), isWhole,
                             width > height});
            return Make<Texture>(8, 8);
        });
    }
    // The hook is static and its function holds `this`, so it must be emptied before the fixture
    // is gone. This also removes a function that a test has put there, with its references to that
    // test's locals.
    ~PlanPhoto() override { Camera::DrawPicture.Reset(); }

    // A failed ASSERT leaves this method but not the test that called it, which then goes on
    // without a chosen style.
    void Choose(const char* style) {
        ASSERT_TRUE(driver.Tap("Take photo"));
        driver.Seconds(1);
        ASSERT_TRUE(driver.Tap(style));
    }
    static size_t Photos() {
        return size_t(std::ranges::count_if(MyProjectsStorage::Instance().Projects(), &ProjectData::IsPhoto));
    }

    // What one call of the hook saw. As whole vectors of these are compared, a test also notices a
    // picture that was drawn twice or not at all.
    struct Taken {
        View view;
        bool hasMeasures, isWhole, isWide;
        friend bool operator==(const Taken&, const Taken&) = default;
    };
    std::vector<Taken> taken;
};

TEST_F(PlanPhoto, EachStyleIsKeptAsAPhotoAndTheEditorStaysAsItIs) {
    OpenPlan(PlanOfRooms(3, 1));
    const std::pair<const char*, Taken> styles[] = {{"As you see it", {View::Plan, true, true, true}},
                                                    {"For an advert", {View::RealEstatePlan, false, true, true}},
                                                    {"For the builder", {View::RealEstatePlan, true, true, true}}};
    // One room is in view, yet the picture has to hold the whole home, and afterwards the same
    // room must be in view at the same zoom.
    BaseEditorView::Current()->SetViewRoom(&RoomShown());
    driver.Seconds(1);
    const float height = Main::MainCamera().orthographicSize;
    for (const auto& [style, expected] : styles) {
        SCOPED_TRACE(style);
        const size_t before = Photos();
        taken.clear();
        Choose(style);
        driver.Seconds(3);
        EXPECT_EQ(taken, std::vector{expected});
        EXPECT_EQ(Photos(), before + 1);
        EXPECT_TRUE(driver.Shows("Your photo is ready"));
        EXPECT_EQ(EditorHelper::CurrentView(), View::Plan);
        EXPECT_EQ(BaseEditorView::ViewRoom(), &RoomShown());
        EXPECT_EQ(Main::MainCamera().orthographicSize, height);
        // Gives the notice time to go. If it were still there, it could pass for the notice of the
        // next style.
        driver.Seconds(10);
    }
}

TEST_F(PlanPhoto, ItsNoticeLeadsToItAndBackToThePlanAndItsHistory) {
    OpenPlan(PlanOfRooms(2, 1));
    // The whole building as text, so that two states of the plan can be compared at once.
    const auto plan = [] { return Make<Project>(Session().project->building)->Save(); };
    const std::string first = plan();
    SetHeight(2);
    Ref<Wall> between;
    // Rooms are 4 metres wide and deep here, so the wall that two neighbours share has its middle
    // at (4, 2).
    for (Wall* wall : FirstLevel().Walls())
        if (wall->Center() == Vec2(4, 2)) between = wall;
    ASSERT_TRUE(between && WallCorners::Remove(between));
    const std::string last = plan();
    // Of the two changes, the height and the removed wall, the second is undone. That leaves one
    // step to undo and one to redo, and both must outlast the way to the photo and back.
    Session().History().Undo();

    Choose("As you see it");
    driver.Seconds(2);
    Session().History().OpenTransaction();  // by a hand that is still dragging
    ASSERT_TRUE(driver.Tap("Your photo is ready"));
    driver.Seconds(3);
    EXPECT_EQ(App::CurrentScreen()->CurrentViewName(), "DetailsView");
    App::NavigateBack();
    driver.Seconds(3);
    EXPECT_EQ(EditorHelper::CurrentView(), View::Plan);

    EXPECT_TRUE(Session().History().TransactionClosed());
    // Closing the open transaction must not add a step, since a new step would also cost the one
    // that can be redone.
    EXPECT_EQ(Session().History().Count(), 1);
    Session().History().Redo();
    // Compared outside of EXPECT_EQ, which would print both projects in full when they differ.
    EXPECT_TRUE(plan() == last);
    while (Session().History().CanUndo()) Session().History().Undo();
    EXPECT_TRUE(plan() == first);
}

TEST_F(PlanPhoto, ALongHomeIsPicturedWholeOnATurnedSheetFromAnyView) {
    Open3D(PlanOfRooms(1, 4));
    // Sets all that the picture has to give back: the panorama view, the single room and render
    // mode.
    BaseEditorView::Current()->SetViewRoom(&RoomShown());
    EditorHelper::SetRenderMode(true);
    driver.Seconds(1);
    // Stays empty if the callback never comes, which differs from a callback with no bytes.
    std::optional<std::string> bytes;
    Make<MakeScreenshot2D>()->LoadProjectPhoto([&](const std::string& picture) { bytes = picture; });
    driver.Seconds(3);
    // One room wide and four deep, the home needs a sheet that is higher than wide, hence the last
    // false. The view is Plan while the picture is drawn, though the editor was in the panorama.
    EXPECT_EQ(taken, (std::vector<Taken>{{View::Plan, true, true, false}}));
    EXPECT_TRUE(bytes && bytes->starts_with("\x89PNG"));
    EXPECT_EQ(EditorHelper::CurrentView(), View::Panorama);
    EXPECT_EQ(BaseEditorView::ViewRoom(), &RoomShown());
    EXPECT_TRUE(EditorHelper::RenderMode());
    EditorHelper::SetRenderMode(false);
}

TEST_F(PlanPhoto, OfAHomeThatIsSmallerThanItsMeasuresThereIsOneToo) {
    OpenPlan(PlanOfRooms(1, 1));
    // The frame is 30 by 10 centimetres, less than the written measures need around it, and there
    // must still be a picture.
    EXPECT_TRUE(PlanPicture::Take(*BaseEditorView::ViewLevel(), {0, 0, .3f, .1f}, PlanPicture::Style::Architectural));
}

TEST_F(PlanPhoto, OnAPhoneTheOuterRowOfMeasuresIsNotCutOff) {
    Device::SetKind(Device::Kind::Phone);
    Camera::SetScreenSize({1290, 2796});
    OpenPlan(PackagedHome("Tutorial"));
    int inside = 0, outside = 0, tooShort = 0;
    // Takes the place of the fixture's function, so `taken` stays empty in this test.
    Camera::DrawPicture.Set([&](Camera& camera, int width, int height) {
        for (const auto* marker : MarkersController::Instance()->Owner().GetAllBelow<DimensionMarker>(false)) {
            // A text that doesn't fit is accepted on a piece of up to 60 centimetres. Adding the
            // bool counts the longer ones.
            tooShort += !marker->TextFits() && marker->Length() > .6f;  // as long as a narrow door
            for (const Vec3 corner : marker->TextCorners())
                (Rect{0, 0, float(width), float(height)}.Contains(camera.WorldToScreen(corner)) ? inside : outside)++;
        }
        return Make<Texture>(8, 8);
    });
    Make<MakeDesignProject2D>()->Click();
    driver.Seconds(3);
    // Without this lower bound a picture that has no measures at all would pass the two checks
    // below.
    EXPECT_GT(inside, 80);
    EXPECT_EQ(outside, 0);
    EXPECT_EQ(tooShort, 0);
}

// The flat of five rooms, and 19 x 15 metres of garden around it.
Ref<Project> WithinItsGarden() {
    const auto home = PackagedHome("Tutorial");
    const Vec2 corners[] = {{-5, -4}, {14, -4}, {14, 11}, {-5, 11}};
    for (int i = 0; i < 4; i++) {
        const auto fence = Make<Wall>(1.f, 3.f, .1f);
        // The last fence closes the ring: for i = 3 the end is corner (3 + 1) % 4 = 0, so it runs
        // from (-5, 11) to (-5, -4).
        fence->SetStartEnd(corners[i], corners[(i + 1) % 4]);
        home->building->Levels()[0]->Walls().Add(fence);
    }
    return home;
}

TEST_F(PlanPhoto, ForTheBuilderOnlyTheShortestPiecesOfWallLackTheirMeasure) {
    // The last value is the length in metres that a piece without its measure must stay below.
    // With the garden there is more ground to picture, so longer pieces may go without.
    const std::tuple<Device::Kind, Vec2, Ref<Project>, float> cases[] = {
        {Device::Kind::Desktop, {1280, 800}, PackagedHome("Tutorial"), .3f},
        {Device::Kind::Desktop, {1280, 800}, WithinItsGarden(), .6f},
        {Device::Kind::Phone, {412, 892}, WithinItsGarden(), .6f},
    };
    for (const auto& [device, screen, home, shortest] : cases) {
        SCOPED_TRACE(Concat(screen.x, " ", shortest));
        Device::SetKind(device);
        Camera::SetScreenSize(screen);
        GuiUtils::SetUseInches(false);
        OpenPlan(home);
        int written = 0;
        float missing = 0;
        Camera::DrawPicture.Set([&](Camera&, int, int) {
            for (const auto* marker : MarkersController::Instance()->Owner().GetAllBelow<DimensionMarker>(false)) {
                // Keeps the longest piece without a text. If pieces of .1 and .25 lack theirs,
                // `missing` is .25, which passes below .3.
                if (marker->Text().IsActive()) written++;
                else missing = std::max(missing, marker->Length());
            }
            return Make<Texture>(8, 8);
        });
        PlanPicture::TakeSheet(*BaseEditorView::ViewLevel(), PlanPicture::Style::Architectural);
        EXPECT_GT(written, 30);
        EXPECT_LT(missing, shortest);
    }
}

TEST_F(PlanPhoto, ForAnAdvertEachRoomHasItsAreaAlsoFromAPhone) {
    Device::SetKind(Device::Kind::Phone);
    Camera::SetScreenSize({412, 892});
    GuiUtils::SetUseInches(false);
    OpenPlan(PackagedHome("Tutorial"));
    int areas = 0;
    Camera::DrawPicture.Set([&](Camera&, int, int) {
        // The name is asked first, so that Find("Area") is called on room markers alone; another
        // child may have no such part. The layer tells the markers of the picture from those on
        // the screen.
        for (const auto& each : EditorCanvas::Get()->Children())
            areas += each->Name() == "RoomInfoMarker" && each->Layer() == Layers::Screenshot && each->IsActive() &&
                     each->Find("Area")->IsActive();
        return Make<Texture>(8, 8);
    });
    PlanPicture::TakeSheet(*BaseEditorView::ViewLevel(), PlanPicture::Style::RealEstate);
    // The tutorial home has five rooms. The count adds up over drawings, so a second drawing with
    // its areas would show here as well.
    EXPECT_EQ(areas, 5);
}

// It isn't shown there.
TEST_F(PlanPhoto, ASheetIsAsLargeAsTheHomeWhateverPictureWasTraced) {
    std::vector<float> heights;
    Camera::DrawPicture.Set([&](Camera& camera, int, int) {
        heights.push_back(camera.orthographicSize);
        return Make<Texture>(8, 8);
    });
    for (const bool isTraced : {false, true}) {
        const auto project = PackagedHome("Tutorial");
        if (isTraced) project->building->Levels()[0]->SetBlueprint(Make<Blueprint>(60.f, 0.f, 60.f));
        OpenPlan(project);
        // Drops what was drawn while the plan was opening, so that the last height belongs to the
        // sheet.
        heights.clear();
        PlanPicture::TakeSheet(*BaseEditorView::ViewLevel(), PlanPicture::Style::RealEstate);
        ASSERT_FALSE(heights.empty());
        // A camera that also took in the blueprint would need a larger size than the home alone
        // does.
        EXPECT_LT(heights.back(), 10) << isTraced;
    }
}

// Names, areas and lengths with their places, as they stand in the plan on the screen.
std::vector<std::string> WrittenInPlan() {
    std::vector<std::string> texts;
    for (const auto* label : EditorCanvas::Get()->GetAllBelow<Label>(false)) {
        const Vec3 place = label->Owner().Position();
        // Places are rounded to whole centimetres, so 1.234 becomes 123 and the noise of a float
        // doesn't count as a move.
        texts.push_back(Concat(label->Text(), " ", std::lround(place.x * 100), " ", std::lround(place.z * 100)));
    }
    // Labels made anew may stand in another order among the canvas's children, which is no
    // difference in the plan.
    std::ranges::sort(texts);
    return texts;
}

TEST_F(PlanPhoto, WhatIsWrittenInThePlanStaysWhereItWas) {
    using Style = PlanPicture::Style;
    // All five are taken one after the other in the same open plan, so what one of them leaves
    // behind also meets the next.
    const std::function<void()> pictures[] = {
        [] { PlanPicture::TakeSheet(*BaseEditorView::ViewLevel(), Style::AsSeen); },
        [] { PlanPicture::TakeSheet(*BaseEditorView::ViewLevel(), Style::RealEstate); },
        [] { PlanPicture::TakeSheet(*BaseEditorView::ViewLevel(), Style::Architectural); },
        [] { ScreenshotController::GetArchitecturalScreenshotMeters(); },
        [] { ScreenshotController::GetCeilingScreenshot(); },
    };
    // Kept as functions because they need the current view and session, which belong to the plan
    // that is opened later in the loop.
    const std::pair<const char*, std::function<void()>> views[] = {
        {"all rooms", [] {}},
        {"one room", [] { BaseEditorView::Current()->SetViewRoom(&RoomShown()); }},
        {"an item", [] { Session().selection->Set(RoomShown().Floor()->Furniture().All().front()->Domain()); }},
    };
    for (const auto& [view, show] : views) {
        OpenPlan(PackagedHome("Tutorial"));
        show();
        driver.Seconds(1);
        const auto before = WrittenInPlan();
        ASSERT_GT(before.size(), 8u);
        for (size_t i = 0; i < std::size(pictures); i++) {
            SCOPED_TRACE(Concat(view, ", picture ", i));
            pictures[i]();
            // Checked at once and again a second later, as a text can also be moved by an update
            // in a later frame.
            EXPECT_EQ(WrittenInPlan(), before);
            driver.Seconds(1);
            EXPECT_EQ(WrittenInPlan(), before);
        }
    }
}

// Which it doesn't show, so that its symbol is made anew.
TEST_F(PlanPhoto, ASelectedLampKeepsItsOutline) {
    OpenPlan();
    auto* ceiling = AbstractController::For<CeilingController>(FirstLevel().Rooms()[0]->Ceiling().Get());
    ceiling->AddDefaultLight();
    AbstractController* lamp = ceiling->Furniture().All().front();
    Session().selection->Set(lamp->Domain());
    driver.Seconds(1);
    // Looks up the symbol on each call. A pointer kept from before the picture would belong to the
    // symbol that has since been replaced.
    const auto isOutlined = [&] { return SelectionView::IsShown(*lamp->Owner().Find("furnitureObj")); };
    ASSERT_TRUE(isOutlined());
    PlanPicture::TakeSheet(*BaseEditorView::ViewLevel(), PlanPicture::Style::RealEstate);
    EXPECT_TRUE(isOutlined());
}

TEST_F(PlanPhoto, ASharedPlanBecomesAFileAndNoPhoto) {
    OpenPlan();
    Make<ShareFloorplanFromEditor>()->Click();
    driver.Seconds(1);
    Tap("For the builder", 3);
    // Drawn just like the photo in this style; what differs is that the result goes to a file and
    // no project is added.
    EXPECT_EQ(taken, (std::vector<Taken>{{View::RealEstatePlan, true, true, true}}));
    EXPECT_TRUE(FileExists(Exports() / RoomShown().Info().Title() / "image_2024-03-05_14-07-09.png"));
    EXPECT_EQ(Photos(), 0u);
}

TEST_F(PlanPhoto, ClosingTheProjectInTheMiddleLeavesNoPhoto) {
    OpenPlan();
    Choose("For the builder");
    // Half a second is after the choice but before the picture is done. The three seconds after
    // leaving give late work the time to show itself.
    driver.Seconds(.5f);
    App::NavigateBack();
    driver.Seconds(3);
    EXPECT_EQ(Photos(), 0u);
}

TEST_F(PlanPhoto, APictureThatFailsIsNoPhoto) {
    OpenPlan();
    // With the hook empty no picture comes back, which is the failure that both lists, for photos
    // and for sharing, have to report.
    Camera::DrawPicture.Reset();
    for (const bool isShare : {false, true}) {
        FloorPlanSnapshotPopup::Create(Make<FloorPlanTypesList>(isShare));
        driver.Seconds(1);
        Tap("For the builder", 3);
        EXPECT_TRUE(driver.Shows("couldn’t be made"));
        EXPECT_EQ(Photos(), 0u);
        EXPECT_EQ(EditorHelper::CurrentView(), View::Plan);
    }
}

TEST_F(PlanPhoto, TheProjectsOwnPictureHasNoMeasures) {
    OpenPlan();
    Session().TakeShot([](Ref<Texture>) {}, false);
    // Read without letting time pass, so the picture has to be drawn within TakeShot itself.
    ASSERT_EQ(taken.size(), 1u);
    EXPECT_FALSE(taken[0].hasMeasures);
}

TEST_F(PlanPhoto, TheStylesStandInARowOrAColumnAsTheScreenTurns) {
    OpenPlan();
    ASSERT_TRUE(driver.Tap("Take photo"));
    driver.Seconds(1);
    const auto place = [&](const char* text) { return Rectangle::Of(driver.Find(text))->ScreenRect().Center(); };
    // In a row the styles share their y, in a column their x, each to within one pixel.
    EXPECT_NEAR(place("As you see it").y, place("For the builder").y, 1);
    EXPECT_FALSE(Main::TopToolbar().Owner().IsActive());
    driver.Keep("styles-row");
    Camera::SetScreenSize({400, 800});
    driver.Seconds(1);
    EXPECT_NEAR(place("As you see it").x, place("For the builder").x, 1);
    driver.Keep("styles-column");
    driver.Press(Key::Escape), driver.Seconds(1);
    EXPECT_FALSE(driver.Shows("As you see it"));
    EXPECT_TRUE(Main::TopToolbar().Owner().IsActive());
}

TEST_F(PlanPhoto, TheWallsOfARoomAreWrittenAsFiles) {
    OpenPlan();
    Make<ExportScreenshotAllWalls>(false)->Click();
    // The drawings here are 8 x 8, so 32 x 8 is four of them side by side. A missing file gives an
    // empty string, whose size doesn't match, instead of an exception.
    EXPECT_EQ(Pictures::SizeOf(ReadFile(CacheFolder() / "0.png").value_or("")), Vec2(32, 8));
    EXPECT_TRUE(FileExists(CacheFolder() / "4.png"));
    EXPECT_FALSE(FileExists(CacheFolder() / "5.png"));
}

TEST_F(PlanPhoto, PrintSizes) {
    OpenPlan(PlanOfRooms(5, 2));
    const Vec2 screen = Camera::ScreenSize();
    EXPECT_EQ(PrintSizeCalculator::GetResolutionCoefficient(screen - 1.f), 1);
    // Five rooms of 4 metres make 20, and at 150 pixels a metre the picture should be 3000 wide,
    // give or take 40.
    EXPECT_NEAR(PrintSizeCalculator::GetResolutionCoefficient(screen) * screen.x, 20 * 150, 40);
    // For a picture six screens wide the limit is 8192 pixels; the half above it allows for
    // rounding.
    EXPECT_LE(PrintSizeCalculator::GetResolutionCoefficient({screen.x * 6, screen.y}) * screen.x * 6, 8192.5f);
    Camera::SetScreenSize({2800 / Device::DpiScale(), 1400}), driver.Frames(3);
    // The font sizes below hold for this scale factor alone, so the test stops here if it is
    // another.
    ASSERT_NEAR(PrintSizeCalculator::GetScaleFactorA3(), .4f, .001f);
    // The size doesn't simply fall with the height: it goes from 75 at 2 down to 30 at 10, then
    // gives 34 at 14, and a height of 0 gets 30 too.
    for (const auto [height, font] : {std::pair(0, 30), {2, 75}, {5, 48}, {10, 30}, {14, 34}, {30, 30}})
        EXPECT_EQ(PrintSizeCalculator::GetScreenshotFontSize(float(height)), float(font)) << height;
}

// What a reader that nobody here wrote finds in it.
std::string Metadata(const std::string& bytes) {
    const TemporaryFolder folder;
    // The name has no ending, so the format has to be told from the bytes themselves.
    WriteFile(folder.Get() / "picture", bytes);
    const auto file = [&](const char* name) { return Concat(" '", (folder.Get() / name).string(), "'"); };
    // A status other than 0, as when the program isn't installed, ends in "unreadable", which
    // matches none of the expected texts.
    const int status =
        std::system(Concat("exiftool -S -validate -warning -xmp:all", file("picture"), " >", file("read")).c_str());
    return status == 0 ? ReadFile(folder.Get() / "read").value_or("") : "unreadable";
}

TEST(PictureFiles, OnlyAPanoramaSaysThatItIsOne) {
    const auto picture = Make<Texture>(192, 96);
    for (const bool isPng : {false, true}) {
        const std::string bytes = ExportPictureUtils::GetTextureBytes(picture, true, isPng), read = Metadata(bytes);
        EXPECT_EQ(Pictures::Decode(bytes, "panorama")->Width(), 192);
        for (const char* line : {"ProjectionType: equirectangular", "FullPanoWidthPixels: 192",
                                 "CroppedAreaImageHeightPixels: 96", "PoseHeadingDegrees: 180.0", "Validate: OK"})
            EXPECT_NE(read.find(line), std::string::npos) << line << " in\n" << read;
        // Compared as a whole, so that any XMP entry in an ordinary picture would make it fail.
        EXPECT_EQ(Metadata(ExportPictureUtils::GetTextureBytes(picture, false, isPng)), "Validate: OK\n");
    }
    // No texture gives no bytes, and asking for a panorama doesn't change that.
    EXPECT_EQ(ExportPictureUtils::GetTextureBytes(nullptr, true, false), "");
}

}  // namespace
}  // namespace app
