#include "app/editor/export/PictureStage.h"
#include "app/editor/measuring/MeasuredPlan.h"
#include "app/editor/plan2d/AngleCorrection.h"
#include "app/editor/plan2d/BlueprintCommands.h"
#include "app/editor/plan2d/BlueprintController.h"
#include "app/editor/plan2d/MeasuringModeController.h"
#include "app/editor/plan2d/ModeCommands.h"
#include "app/editor/scene/EditorCanvas.h"
#include "app/ui/popups/MessageBox.h"
#include "app/ui/popups/NotificationBox.h"
#include "support/RecordingNative.h"

namespace app {
namespace {

// The room of 240 x 180 pixels lies in the middle of the photo, so its left wall is centred on
// column 210 - 120 = 90.
constexpr Vec2 kRoom{240, 180};  // pixels, along the middle of its walls

// A dark rectangle on greyish paper of 420 x 300, turned against the clock.
ImageMatrix Photo(float degrees) {
    ImageMatrix photo{420, 300, 3, std::vector<uint8_t>(420 * 300 * 3)};
    const float sine = std::sin(ToRadians(degrees)), cosine = std::cos(ToRadians(degrees));
    for (int y = 0; y < photo.height; y++)
        for (int x = 0; x < photo.width; x++) {
            // Measured from the centre of the photo with up as positive, since rows count
            // downwards.
            const float right = float(x - 210), up = float(150 - y);
            // Turns the pixel back and takes its distance to the rectangle: 0 along the middle of
            // a wall, negative inside. At x = 330, y = 150 of an unturned photo this is max(120 -
            // 120, 0 - 90) = 0, which is wall.
            const float outside = std::max(std::abs(right * cosine + up * sine) - kRoom.x / 2,
                                           std::abs(up * cosine - right * sine) - kRoom.y / 2);
            // Walls are dark within 3 pixels of their middle. The paper varies from 200 to 230 by
            // a fixed pattern and gets lighter to the right, so it is uneven yet the same in each
            // run.
            std::fill_n(photo.At(x, y), 3, std::abs(outside) < 3 ? 40 : 200 + (x * 7 + y * 13) % 11 + x / 20);
        }
    return photo;
}

// What is left of a photo that was cut off there.
ImageMatrix CutOff(const ImageMatrix& photo, int left) {
    // Drops the first `left` columns and keeps the height; the rows are copied one by one because
    // they become shorter.
    ImageMatrix part{photo.width - left, photo.height, 3, {}};
    for (int y = 0; y < photo.height; y++)
        part.data.insert(part.data.end(), photo.data.begin() + (y * photo.width + left) * 3,
                         photo.data.begin() + (y + 1) * photo.width * 3);
    return part;
}

// A plan whose left wall leans by one pixel in so many; the other ones are straight.
ImageMatrix Leaning(int run, float degrees = 0) {
    // The source stays untouched, as pixels are read from beside the place that is written.
    const ImageMatrix straight = Photo(degrees);
    ImageMatrix plan = straight;
    // Shifts the left half row by row. With a run of 4 the top row is off by -150 / 4 = -37 pixels
    // and the bottom row by 37, while the middle row stays; the clamp keeps the reading within the
    // left half.
    for (int y = 0; y < plan.height; y++)
        for (int x = 0; x < 210; x++)
            std::copy_n(&straight.data[size_t(y * 420 + std::clamp(x + (y - 150) / run, 0, 210)) * 3], 3,
                        plan.At(x, y));
    return plan;
}

TEST(AngleCorrectionTest, FindsTheTurnThatStraightensAPhoto) {
    for (const float degrees : {3.f, -6.5f, 20.f})
        EXPECT_NEAR(AngleCorrection::GetAngle(Photo(degrees)), degrees, .51f);
    // Exactly 0 is wanted: a straight picture must not be turned even slightly.
    EXPECT_EQ(AngleCorrection::GetAngle(Photo(0)), 0);
    // The left wall covers columns 88 to 92, so the cuts fall just before it, at its edge and
    // through its middle. A wall at the border of the picture must not suggest a turn.
    for (const int left : {86, 88, 90}) EXPECT_EQ(AngleCorrection::GetAngle(CutOff(Photo(0), left)), 0) << left;
    // The wall leans by about 14, 4 and 1.4 degrees, but the three straight ones must outweigh it.
    for (const int run : {4, 15, 40}) EXPECT_EQ(AngleCorrection::GetAngle(Leaning(run)), 0) << run;
    for (const float degrees : {-2.f, -1.f, 1.f, 2.f})
        EXPECT_NEAR(AngleCorrection::GetAngle(Leaning(4, degrees)), degrees, 1.01f) << "a scan that isn't quite level";
    EXPECT_EQ(AngleCorrection::GetAngle({40, 40, 3, std::vector<uint8_t>(40 * 40 * 3, 255)}), 0) << "blank";
    // A picture one pixel wide has no lines to judge by and gives 0, like the blank one.
    EXPECT_EQ(AngleCorrection::GetAngle({1, 9, 3, std::vector<uint8_t>(27)}), 0);
}

class PlanPictureTest : public MeasuredPlan {
protected:
    ~PlanPictureTest() override { Native::Use(nullptr); }

    void WillPick(const std::string& bytes) {
        // The picker answers with this path, whose contents are replaced by each call.
        native.files = {folder.Get() / "plan.png"};
        WriteFile(native.files[0], bytes);
    }
    void WillPickPhoto(float degrees) { WillPick(TextureUtils::SaveAsPng(TextureUtils::MatToTexture(Photo(degrees)))); }
    // Needs a level that shows a picture; without one there is nothing to dereference.
    static BlueprintController& Picture() {
        return *AbstractController::For<BlueprintController>(ViewedBlueprint().Get());
    }
    static MeshRenderer& Sheet() { return *Picture().Owner().Find("Sheet")->Get<MeshRenderer>(); }
    // Where a corner of the photographed room lies in the plan.
    static Vec2 Corner(Vec2 which, float degrees) {
        // An unscaled picture is 7 m wide, so its 420 pixels make the room 240 * 7 / 420 = 4 m
        // wide and 3 m deep.
        const Vec2 straight = which * kRoom / 2.f * (7.f / 420);
        const float sine = std::sin(ToRadians(degrees)), cosine = std::cos(ToRadians(degrees));
        // The corner is turned as in the photo, then the sheet adds its own straightening, scale
        // and place. The result therefore stays right after any of these change.
        const Vec3 world = Sheet().Owner().ToWorld(
            {straight.x * cosine - straight.y * sine, 0, straight.x * sine + straight.y * cosine});
        return {world.x, world.z};
    }
    static bool IsFloorOpaque(int room = 0) {
        const auto floor = RoomShown(room).Floor()->Owner().Find("Floor2D")->Get<MeshRenderer>()->SharedMaterials()[0];
        return floor->MainColor().a == 1;
    }
    // Expects the measuring mode and leaves the keypad open for the length, which the caller
    // enters or cancels.
    void MeasureLowerWall(float degrees) {
        LookAt(Corner({-1, -1}, degrees)), Tap("Add a point");
        LookAt(Corner({1, -1}, degrees)), Tap("Done");
    }

    // Installed when the fixture is built, before a test can open the picker.
    RecordingNative& native = RecordingNative::Use();
};

TEST_F(PlanPictureTest, APhotographedPlanIsStraightenedScaledAndTraced) {
    WillPickPhoto(4);
    Tap("New floor plan"), Tap("Use a picture of my floor plan");
    ASSERT_TRUE(driver.WaitFor([] { return EditorHelper::IsFloor2D() && !App::IsNavigating(); }));
    driver.Seconds(2);
    ASSERT_TRUE(ViewedBlueprint());
    EXPECT_TRUE(driver.Shows("Mark a length that you know, then enter it"));
    EXPECT_NEAR(Corner({-1, -1}, 4).y, Corner({1, -1}, 4).y, .04f) << "its lower wall is level";

    // One point is set and the target has moved on. "Back" then takes back that point and stays in
    // the measuring mode.
    LookAt(Corner({-1, -1}, 4)), Tap("Add a point");
    LookAt(Corner({0, -1}, 4)), Tap("Back"), driver.Seconds(1);
    ASSERT_TRUE(EditorHelper::IsMeasuringMode()) << "back by one step";
    EXPECT_FALSE(MeasuringModeController::HasSegment());

    MeasureLowerWall(4);
    EXPECT_EQ(Lengths(), "") << "it has no scale yet";
    driver.Press(Key::Escape), driver.Seconds(1);
    EXPECT_FALSE(MeasuringModeController::HasSegment()) << "closed in any way, it was for nothing";
    MeasureLowerWall(4), Tap("Cancel");
    EXPECT_FALSE(MeasuringModeController::HasSegment());
    MeasureLowerWall(4);
    // Return on an empty keypad must leave it open, otherwise the next Enter would find no keypad.
    Enter("");
    EXPECT_TRUE(MeasuringModeController::HasSegment()) << "a length of nothing is asked for again";
    Enter("6");
    EXPECT_NEAR(glm::distance(Corner({-1, -1}, 4), Corner({1, -1}, 4)), 6, .001f);
    EXPECT_TRUE(EditorHelper::DrawWallsMode());
    EXPECT_FALSE(Session().History().CanUndo()) << "nobody loses the scale by one undo too many";
    EXPECT_TRUE(Session().IsModified()) << "nor by leaving before the first wall";
    // The picture is fully visible while walls are traced and fades to half once that is done.
    EXPECT_EQ(Sheet().SharedMaterials()[0]->MainColor().a, 1);

    // Five points for four walls: the last one repeats the first, which closes the room.
    const Vec2 around[] = {{-1, -1}, {1, -1}, {1, 1}, {-1, 1}, {-1, -1}};
    for (size_t i = 1; i < 5; i++) Drag(Corner(around[i - 1], 4), Corner(around[i], 4));
    ASSERT_EQ(FirstLevel().Rooms().Count(), 1);
    // The lower wall of 240 pixels was entered as 6 m, so the 180 pixels of the side are 6 * 180 /
    // 240 = 4.5 m.
    EXPECT_NEAR(FirstLevel().Rooms()[0]->Size().Height, 4.5f, .2f);
    driver.Frames(3);
    // How far the room's name stands from the middle of the room: more than 2 m while the picture
    // is shown, close to it when the picture is hidden.
    const auto fromMiddle = [] {
        const Vec3 name = EditorCanvas::Get()->Find("RoomInfoMarker")->Position();
        return glm::distance(Vec2(name.x, name.z), Vec2(FirstLevel().Rooms()[0]->Center()));
    };
    EXPECT_GT(fromMiddle(), 2) << "there the picture has texts of its own";
    Tap("Done");
    EXPECT_EQ(Sheet().SharedMaterials()[0]->MainColor().a, .5f);
    {
        // The sheet is hidden for as long as the stage exists and comes back at the end of this
        // block.
        const PictureStage forOthers({.room = Ref<Room>(&FirstLevel())});
        EXPECT_FALSE(Sheet().IsActive()) << "they are given what was made of it";
    }
    EXPECT_TRUE(Sheet().IsActive());
    Choose("Hide floor plan picture");
    EXPECT_LT(fromMiddle(), .5f);
    Tap("3D view");
    EXPECT_FALSE(Sheet().IsActive());
}

TEST_F(PlanPictureTest, ItsScaleIsCorrectedByDraggingTheSegment) {
    OpenPlan();
    WillPickPhoto(0);
    Choose("Add floor plan picture");
    driver.Seconds(1.5f);
    // With the picture at the origin and a lower wall of 8 m, the wall runs from {-4, -3} to {4,
    // -3}; the numbers below rely on that.
    Change([] { ViewedBlueprint()->SetPosition({0, 0}); });
    MeasureLowerWall(0), Enter("8");
    EXPECT_FALSE(EditorHelper::DrawWallsMode());
    Session().History().Undo();
    EXPECT_FALSE(ViewedBlueprint()) << "the picture and its first scale are one step";
    Session().History().Redo();
    driver.Frames(3);
    // The wall was 4 m long unscaled and was entered as 8, so the scale is 2.
    EXPECT_NEAR(ViewedBlueprint()->Scale().x, 2, .001f);
    const float start = ViewedBlueprint()->SizeSegmentStart().x;
    EXPECT_NEAR(start, -4, .01f);

    Choose("Hide floor plan picture"), Choose("Set picture scale");
    EXPECT_TRUE(Sheet().IsActive() && !IsFloorOpaque()) << "one must see what one measures";
    LookAt({0, 0}, 6);
    const Vec3 camera = Main::MainCamera().Owner().Position();
    // Begins a little beside the start of the segment, which must still be caught. From x = 2 to 4
    // a length of 2 remains, and the camera stands still because the finger moves the end and not
    // the plan.
    Drag({-4.2f, -3.1f}, {2, -3});
    EXPECT_TRUE(AlmostEqual(Main::MainCamera().Owner().Position(), camera));
    EXPECT_NEAR(MeasureNear({3, -3}).Length(), 2, .02f);
    // The end is dropped on the label of a room's length and has to come off again with the next
    // drag.
    const Vec2 label = PlaceOf(MeasureNear({0, -2}));
    Drag({2, -3}, label), Drag(label, {2, -3});
    EXPECT_NEAR(MeasureNear({3, -3}).Length(), 2, .02f) << "a room's length doesn't keep the end that lies below it";
    Tap("Done"), Enter("1");
    EXPECT_FALSE(EditorHelper::IsMeasuringMode());
    EXPECT_FALSE(IsFloorOpaque()) << "one furnishes by it, too";
    // 2 m on the picture are now said to be 1 m, which halves the scale of 2. The start stays at x
    // = 2, so the picture shrinks around that point.
    EXPECT_NEAR(ViewedBlueprint()->Scale().x, 1, .02f);
    EXPECT_NEAR(ViewedBlueprint()->SizeSegmentStart().x, 2, .03f);
    Session().History().Undo();
    EXPECT_NEAR(ViewedBlueprint()->Scale().x, 2, .001f);
    EXPECT_EQ(ViewedBlueprint()->SizeSegmentStart().x, start);

    SwitchMeasuring(true);
    driver.Frames(2);
    EXPECT_TRUE(driver.Find("Add a point")) << "the tape works as before";
    Tap("Back");

    // Kept for comparing identity: after a change is given up, the very same blueprint has to be
    // back and not an equal one.
    const Ref<Blueprint> scaled = ViewedBlueprint();
    Choose("Change floor plan picture");
    driver.Seconds(1.5f);
    ASSERT_NE(ViewedBlueprint(), scaled);
    driver.Press(Key::Escape), driver.Seconds(1);
    ASSERT_EQ(ViewedBlueprint(), scaled) << "the change is given up";
    EXPECT_FALSE(Session().History().CanRedo()) << "it would come without a scale";

    Change([] {
        for (Wall* wall : FirstLevel().Walls()) wall->SetOffPicture({.1f, 0});
    });
    Choose("Change floor plan picture");
    driver.Seconds(1.5f);
    Session().History().Undo();
    EXPECT_EQ(ViewedBlueprint(), scaled) << "at once, also where walls have left it";
    Tap("Cancel");
    EXPECT_EQ(ViewedBlueprint(), scaled) << "undone already, it takes nothing else along";
    EXPECT_FALSE(Session().History().CanRedo());

    Choose("Hide floor plan picture");
    EXPECT_FALSE(Sheet().IsActive());
    Tap("Draw walls");
    // Drawing walls brings a hidden picture back, since it is what one traces.
    EXPECT_TRUE(Sheet().IsActive());
    Tap("Done");
    Choose("Remove floor plan picture");
    EXPECT_FALSE(ViewedBlueprint());

    // This one carries no measured segment. Entering 8 doubles the scale, so the segment offered
    // must be 4 m long, half of the picture's width.
    Change([] { FirstLevel().SetBlueprint(Make<Blueprint>(8.f, .01f, 6.f)); });
    Choose("Set picture scale"), Tap("Done"), Enter("8");
    EXPECT_NEAR(ViewedBlueprint()->Scale().x, 2, .001f) << "no length was ever measured on it";
}

// Who traces one room goes on in the next.
TEST_F(PlanPictureTest, ItIsSeenThroughTheFloorsOfAllRoomsUntilItIsHidden) {
    OpenPlan(PlanOfRooms(2, 1));
    Change([] { FirstLevel().SetBlueprint(Make<Blueprint>(8.f, 0.f, 6.f)); });
    BaseEditorView::Current()->SetViewRoom(&RoomShown());
    // Both rooms are checked, as the one being viewed could differ from the other.
    const auto expectOpaque = [&](bool areOpaque, const char* when) {
        for (const int room : {0, 1}) EXPECT_EQ(IsFloorOpaque(room), areOpaque) << when << ", room " << room;
    };
    Choose("Hide floor plan picture"), expectOpaque(true, "hidden");
    Choose("Show floor plan picture"), expectOpaque(false, "shown");
    Tap("Draw walls");
    ASSERT_FALSE(BaseEditorView::ViewRoom()->IsLevel());
    expectOpaque(false, "while walls are drawn");
}

TEST_F(PlanPictureTest, TheMeasuredLengthStaysInItsPlaceOnAPictureThatHasMoved) {
    OpenPlan();
    WillPickPhoto(0);
    Choose("Add floor plan picture");
    driver.Seconds(1.5f);
    MeasureLowerWall(0), Enter("8");
    const auto expectOnLowerWall = [] {
        // The segment's ends are compared with corners taken from the sheet's transform, so the
        // two must move and scale together.
        const Vec3 start = ViewedBlueprint()->SizeSegmentStart(), end = ViewedBlueprint()->SizeSegmentEnd();
        EXPECT_LT(glm::distance(Vec2(start.x, start.z), Corner({-1, -1}, 0)), .01f);
        EXPECT_LT(glm::distance(Vec2(end.x, end.z), Corner({1, -1}, 0)), .01f);
    };
    expectOnLowerWall();
    ViewedBlueprint()->MoveBy({.7f, .3f});  // as a typed size does
    driver.Frames(3);
    expectOnLowerWall();
    // "Done" without dragging keeps the old segment: 8 m become 4, and the scale goes from 2 to 1.
    Choose("Set picture scale"), Tap("Done"), Enter("4");
    EXPECT_NEAR(ViewedBlueprint()->Scale().x, 1, .01f);
    expectOnLowerWall();
}

// The next storey's page is traced over the same walls.
TEST_F(PlanPictureTest, AnotherPictureComesToThePlaceOfTheOneBefore) {
    OpenPlan();
    WillPickPhoto(0);
    Choose("Add floor plan picture");
    driver.Seconds(1.5f);
    MeasureLowerWall(0), Enter("8");
    Change([] { ViewedBlueprint()->MoveBy({.7f, .3f}); });
    // The corner opposite the measured wall agrees only if both the place and the scale were
    // carried over.
    const Vec2 corner = Corner({1, 1}, 0);
    Choose("Change floor plan picture");
    driver.Seconds(1.5f);
    MeasureLowerWall(0), Enter("8");
    EXPECT_LT(glm::distance(Corner({1, 1}, 0), corner), .02f);
}

TEST_F(PlanPictureTest, TheFirstPictureOfEachStoreyComesBelowTheHouse) {
    OpenPlan();
    const Vec2 middle = RoomShown().GetRoom().Center();
    // The second storey has no rooms, yet its picture must come to the middle of the first
    // storey's room as well.
    Change([] { Session().project->building->Levels().Add(Make<Level>()); });
    for (auto* level : Session().building->Levels().All<LevelController>()) {
        BaseEditorView::SetViewLevel(*level);
        driver.Seconds(1);
        WillPickPhoto(0);
        Choose("Add floor plan picture");
        driver.Seconds(1.5f);
        ASSERT_TRUE(ViewedBlueprint());
        EXPECT_LT(glm::distance(Vec2(ViewedBlueprint()->Position()), middle), .11f);
        // Gives the picture up, so the loop leaves no measuring open when it goes to the next
        // storey.
        Tap("Cancel");
    }
}

TEST_F(PlanPictureTest, WhatIsDoneWhileThePickerIsOpenIsNotGivenUpWithThePicture) {
    OpenPlan();
    const auto make = [&](const char* type) { Change([=] { FirstLevel().Rooms()[0]->SetRoomType(type); }); };
    // After the undo there is one step to undo and one to redo. A redo is lost with the next
    // change, so it shows whether the history was touched.
    make("office"), make("kitchen");
    Session().History().Undo();
    // The picker now stays open until pick() is called.
    native.takesTime = true;
    Choose("Add floor plan picture");
    Choose("Measure"), Tap("Cancel");
    EXPECT_TRUE(Session().History().CanRedo());

    Choose("Add floor plan picture");
    make("bathroom");
    Choose("Measure"), Tap("Cancel");
    // "office" and "bathroom" remain: the new change replaced the undone "kitchen", and cancelling
    // the tape took neither away.
    EXPECT_EQ(Session().History().Count(), 2);

    WillPickPhoto(0);
    // The file has to be written before this, because the answer to the open picker leads to it.
    native.pick();
    driver.Seconds(1.5f);
    ASSERT_TRUE(ViewedBlueprint());
    Tap("Cancel");
    EXPECT_FALSE(ViewedBlueprint());
}

TEST_F(PlanPictureTest, WhatIsBrokenHugeOrCancelledLeavesThePlanAsItWas) {
    OpenPlan();
    const std::string tiny = TextureUtils::SaveAsPng(Make<Texture>(8, 8));
    std::string huge = tiny;
    // In a PNG the width is stored in bytes 16 to 19 and the height in 20 to 23, highest byte
    // first, so a 1 in the second byte adds 65536 to the 8.
    huge[17] = huge[21] = 1;  // 65544 pixels each way
    // Text, a file that ends soon after its header, a huge size in the header and a valid picture
    // that is too small: all are refused with a message.
    for (const std::string& bytes : {std::string("no picture"), tiny.substr(0, 40), huge, tiny}) {
        WillPick(bytes);
        Make<ChangeBlueprint>()->Click();
        driver.Seconds(1);
        EXPECT_TRUE(NotificationBox::IsShown() || MessageBox::IsDialogShown());
        EXPECT_FALSE(Session().History().CanUndo());
        EXPECT_TRUE(Make<ChangeBlueprint>()->Visible());
        driver.Seconds(5);
    }
    Tap("OK");

    WillPickPhoto(0);
    Make<ChangeBlueprint>()->Click();
    driver.Seconds(1.5f);
    // Angles snap within half a degree: 89.6 is .4 away from 90 and snaps, 89.4 is .6 away and
    // stays.
    EXPECT_EQ(Picture().SnapRotation(89.6f), 90);
    EXPECT_EQ(Picture().SnapRotation(89.4f), 89.4f);
    Change([] { ViewedBlueprint()->SetRotation(90); });
    // The place is taken beforehand, because the second tap lands there after the button may have
    // gone.
    const Vec2 cancel = Rectangle::Of(driver.Find("Cancel"))->ScreenRect().Center();
    driver.TapAt(cancel), driver.Frames(3), driver.TapAt(cancel), driver.Seconds(2);
    ASSERT_TRUE(ProjectController::Instance()) << "the second tap doesn't leave the editor";
    EXPECT_FALSE(ViewedBlueprint());
    EXPECT_FALSE(Session().History().CanUndo());
    EXPECT_FALSE(EditorHelper::IsMeasuringMode());
}

}  // namespace
}  // namespace app
