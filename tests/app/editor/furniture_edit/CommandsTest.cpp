/*
 * Drives the editor the way a user does, by taps, keys and buttons, and checks what the commands
 * on a selected item, wall, room or level do to the plan. A test opens a plan, puts items into it,
 * selects one and chooses a command; then it compares the plan, the scene and the history. The
 * plan changes at once while the scene follows with an animation, so the time a test lets pass
 * after a command decides which of the two states it sees. Text() gives the plan as text, and
 * before holds the text from which a command started.
 */
#include "app/editor/RoomWithinRoom.h"
#include "app/editor/catalog_ui/FurnitureColors.h"
#include "app/editor/catalog_ui/SheetCommands.h"
#include "app/editor/finishes/StreetViewPopup.h"
#include "app/editor/furniture/drag/Stacking.h"
#include "app/editor/furniture_edit/ItemCommands.h"
#include "app/editor/furniture_edit/ItemTurn.h"
#include "app/editor/furniture_edit/RemoveCommands.h"
#include "app/editor/furniture_edit/RotateFurniture.h"
#include "app/editor/furniture_edit/SelectionEditor.h"
#include "app/editor/furniture_edit/WallFaceCommands.h"
#include "app/editor/furniture_edit/markers/ResizeDrag.h"
#include "app/editor/input/RotateAction.h"
#include "app/editor/plan2d/AddLevel.h"
#include "app/editor/plan2d/LevelCommands.h"
#include "app/editor/plan2d/ViewSwitchCommands.h"
#include "app/editor/plan2d/Wall2DController.h"
#include "app/editor/plan2d/WallSizeCommands.h"
#include "app/editor/scene/Drag.h"
#include "app/editor/scene/SelectionView.h"
#include "app/editor/session/Screenshot.h"
#include "app/ui/popups/NotificationBox.h"
#include "app/ui/popups/ViewPanelController.h"
#include "document/core/AppSettingsController.h"
#include "document/core/I18n.h"
#include "document/core/ReadingOrder.h"
#include "engine/physics/Colliders.h"

namespace app {
namespace {

class SelectionCommandsTest : public SelectionEditor {
protected:
    // A strip that was never made and one that is hidden both count as not shown.
    static bool IsShown(const Ref<Plinth>& strip) { return strip && !strip->IsHidden(); }
    template <class T>
    static bool IsOffered() {
        // A new command is made for each question, so the answer belongs to what is selected at
        // that moment.
        const auto command = Make<T>();
        return command->Visible() && command->Enabled();
    }
};

TEST_F(SelectionCommandsTest, ACloneSlidesOutOfItsOriginalAndIsOneStep) {
    OpenPlan();
    const auto chair = Put(kChair, Floor(), {2, 2});
    driver.TapAt(PixelsOf({2, 0, 2}));
    driver.Seconds(1);
    ASSERT_TRUE(Choose("Duplicate", .05f));
    const auto copy = Session().selection->Get().As<Furniture>();
    ASSERT_TRUE(copy && copy != chair);
    // After .05 s the plan already has the copy at its final place, while its object still starts
    // out from the original at x = 2. A second later the two agree.
    EXPECT_AT(copy->Position(), 2.6f, 2);
    EXPECT_NEAR(Shown(copy).Owner().Position().x, 2, .02f);
    driver.Seconds(1);
    EXPECT_NEAR(Shown(copy).Owner().Position().x, 2.6f, .002f);
    ExpectOneStep();
}

TEST_F(SelectionCommandsTest, ACloneThatHasNoRoomOnItsWallIsSeenOnTheOtherOneAtOnce) {
    Open3D();
    const auto picture = Put(kPicture, Face(kForward).Side(), {1, .2f});
    // The picture covers 3 m of a wall that is 3.8 m wide, and nearly its height, so a copy has no
    // room beside it.
    Change([&] { Shown(picture).SetUserDimensions({3, 2.6f, .03f}), picture->SetPosition({.3f, .2f}); });
    Select(picture);
    ASSERT_TRUE(Choose("Duplicate", .05f));
    const auto copy = Session().selection->Get().As<Furniture>();
    ASSERT_TRUE(copy && copy != picture);
    ASSERT_NE(Shown(copy).ParentPlain(), &Face(kForward));
    // On another wall there is nothing to slide along, so the copy is drawn at its place from the
    // first frame on.
    EXPECT_LT(glm::distance(Shown(copy).Owner().Position(), Shown(copy).DomainPosition()), .01f);
}

TEST_F(SelectionCommandsTest, TheSecondOfTwoQuickPressesOnDuplicateLeavesTheCopySelected) {
    OpenPlan();
    const auto chair = Put(kChair, Floor(), {2, 2});
    driver.TapAt(PixelsOf({2, 0, 2}));
    driver.Seconds(1);
    // The button's place is read before the first press, as a second quick press lands where the
    // first one was. It must neither make a third chair nor, by missing the button, take the
    // selection away.
    const Vec2 button = Rectangle::Of(driver.Find("Duplicate"))->ScreenRect().Center();
    driver.TapAt(button), driver.Seconds(.15f), driver.TapAt(button);
    driver.Seconds(1);
    ASSERT_EQ(Floor().Furniture().Count(), 2);
    EXPECT_EQ(Session().selection->Get(), Floor().Furniture()[1]);
}

// A door has a copy on each side of its wall, and both have a bar that can be outlined. Exactly
// one may be at any time, whichever way the door opens, and the frame around it stays at z = 4,
// the middle of the wall.
TEST_F(SelectionCommandsTest, ADoorStaysOutlinedInThePlanWhicheverSideItOpensTo) {
    OpenPlan();
    const auto door = Put(kDoor, Face(kForward).Side(), {0, 0}).As<Opening>();
    const auto outlined = [] {
        int count = 0;
        for (const auto* face : {&Face(kForward), Face(kForward).Opposite()})
            for (const AbstractController* each : face->Openings().All())
                if (const auto bar = each->Owner().Find("topDragger")) count += SelectionView::IsShown(*bar);
        return count;
    };
    Select(door);
    for (int i = 0; i < 4; i++) {
        EXPECT_EQ(outlined(), 1) << "after " << i << " turns";
        EXPECT_NEAR(HandleFrame::ForSize(Shown(door), *RoomShown().Floor()).center.z, 4, .001f) << "in its middle";
        ASSERT_TRUE(Choose("Rotate"));
    }
    Select(nullptr);
    EXPECT_EQ(outlined(), 0);
}

// Seen from the front, a change between opening inwards and outwards would hardly be visible.
// There each turn swaps the side of the hinge, and the door goes on opening inwards.
TEST_F(SelectionCommandsTest, FromTheFrontEachTurnOfADoorIsSeen) {
    OpenPlan();
    const auto door = Put(kDoor, Face(kForward).Side(), {0, 0}).As<Opening>();
    ShowPlan(&Face(kForward).Plain());
    driver.Seconds(1);
    Select(door);
    for (int i = 0; i < 2; i++) {
        const float hinge = door->Scale().x;
        ASSERT_TRUE(Choose("Rotate"));
        EXPECT_EQ(door->Scale().x, -hinge);
        EXPECT_FALSE(door->OpenOutside());
    }
}

// The next stop is the next multiple of 45 or the angle of a wall, whichever comes first: from 0
// with a wall at 30 it is 30. Stops that are too near are passed over, so 3 goes to 45 and 88 goes
// to 135. The result may pass the full circle, 270 to 360 and 360 to 405, so that the item keeps
// turning the same way.
TEST(RotateAnimationTest, FindsTheNextAngle) {
    const std::vector<float> square{0, 90, 180, 270}, slanted{0, 30, 90, 120, 180, 210, 270, 300};
    const struct {
        float from;
        std::vector<float> walls;
        bool onlyRightAngles;
        float to;
    } cases[] = {{0, {}, false, 45},      {3, {}, false, 45},       {45, {}, false, 90},    {10, square, false, 45},
                 {0, slanted, false, 30}, {88, square, false, 135}, {0, slanted, true, 90}, {270, {}, true, 360},
                 {0, {0, 2}, false, 45},  {360, square, false, 405}};
    for (const auto& each : cases)
        EXPECT_FLOAT_EQ(RotateAnimation::GetTargetAngle(each.from, each.walls, each.onlyRightAngles), each.to)
            << "from " << each.from;
}

TEST_F(SelectionCommandsTest, QuickTapsOnRotateAreOneTurnThatTakesTheLampAlong) {
    OpenPlan();
    const auto table = Put(kTable, Floor(), {2, 2});
    const auto lamp = Put(kLamp, Floor(), {2.5f, 2}, 0, table->Height());
    Select(table);
    ASSERT_TRUE(Choose("Rotate", .3f));
    EXPECT_EQ(table->Rotation(), 45);
    EXPECT_GT(Shown(table).Owner().Euler().y, 30);
    // The next Choose() overwrites before. The text from ahead of the first turn is put back
    // afterwards, so that both turns are judged together as one step.
    const std::string unturned = before;
    ASSERT_TRUE(Choose("Rotate"));
    before = unturned;
    EXPECT_EQ(table->Rotation(), 90);
    // The lamp stood .5 to the right of the table's middle; a turn by 90 takes it from 2.5, 2 to
    // 2, 1.5.
    EXPECT_AT(lamp->Position(), 2, 1.5f);
    ExpectOneStep();

    // Nine turns by 45 are 405 degrees: from 90 that is 495, a full circle and 135.
    for (int i = 0; i < 9; i++) ASSERT_TRUE(Choose("Rotate", .1f));
    EXPECT_EQ(table->Rotation(), 135) << "once around and on";
}

TEST_F(SelectionCommandsTest, WhatTurnsComesOffTheWallBehindItAndIsBackAfterAllTurns) {
    OpenPlan();
    const auto table = Put(kTable, Floor(), {2, 2});
    // The back of the table touches the wall, whose surface is at z = .1.
    const Vec2 start(2, .1f + table->Depth() / 2);
    Change([&] { table->SetPosition(start); });
    const auto lamp = Put(kLamp, Floor(), start, 0, table->Height());
    Select(table);
    // At a slant the corners would go into the wall, so the table moves away just far enough to
    // touch it again. These shifts must not add up: after eight turns it is back where it began,
    // and its lamp with it at each stop.
    for (const float angle : {45, 90, 135, 180, 225, 270, 315, 0}) {
        ASSERT_TRUE(Choose("Rotate"));
        EXPECT_EQ(table->Rotation(), angle);
        EXPECT_NEAR(BoxOf(table).min.z, .1f, .001f);
        EXPECT_AT(lamp->Position(), table->Position().X, table->Position().Y);
    }
    EXPECT_AT(table->Position(), start.x, start.y);
    const auto picture = Put("085", Face(kForward).Side(), {1.3f, 1.5f});
    Select(picture);
    ASSERT_TRUE(Choose("Rotate"));
    // A picture near the end of its wall is pushed in as well: its corners stay within 1.9 m of
    // the middle and above the floor.
    for (const Vec3 corner : Shown(picture).GetBoxVertices()) {
        EXPECT_LT(std::abs(corner.x - 2), 1.901f);
        EXPECT_GT(corner.y, -.001f);
    }
    // By two fingers or the wheel, too.
    Select(table);
    auto turn = RotateAction::OfSelection();
    turn->Add(90), turn->End();
    EXPECT_NEAR(BoxOf(table).min.z, .1f, .001f);
    // Nine steps of -10 take back the 90 degrees and the shift away from the wall. The second
    // round uses a new action made from the old one, which must still know the place where the
    // first one began.
    for (const bool isLater : {false, true}) {
        for (int i = 0; i < 9; i++) turn->Add(-10), turn->End();
        EXPECT_AT(table->Position(), start.x, start.y);
        EXPECT_AT(lamp->Position(), start.x, start.y);
        if (isLater) break;
        turn->Add(90), turn->End();
        turn = RotateAction::OfSelection(turn);
    }
}

TEST_F(SelectionCommandsTest, ALongRugThatTheWheelTurnsPastASmallOneLeavesItWhereItIs) {
    OpenPlan();
    const auto small = Put("205", Floor(), {2.55f, 2}), rug = Put("202", Floor(), {2, 2});
    // The rug is made narrow and stays long along z, so at first it does not reach the small one,
    // .55 m beside its middle.
    Change([&] { small->SetScale({.2f, 1, .2f}), rug->SetScale({.2f, 1, 1}); });
    Change([&] { small->SetPlaneOffset(DraggableFurnitureController::PictureOffset); });
    Select(rug);
    auto turn = RotateAction::OfSelection();
    // After 90 degrees the long rug lies beneath the small one, which is lifted by it. After
    // another 90 it has passed, and the small one is down again. It never moves sideways, and all
    // eighteen steps can be undone as one.
    for (const bool isBelow : {true, false}) {
        for (int i = 0; i < 9; i++) turn->Add(10), turn->End();
        EXPECT_EQ(small->PlaneOffset() > .01f, isBelow) << rug->Rotation();
        EXPECT_AT(small->Position(), 2.55f, 2);
    }
    ExpectOneStep();
}

TEST_F(SelectionCommandsTest, WhatHasNoRoomOnceItIsTurnedToTheNextWallSaysSo) {
    OpenPlan(PlanOfRooms(1, 1, 2));
    const auto table = Put(kTable, Floor(), {1, 1});
    // The room is 1.8 m wide, and the shorter one 1.87 m from corner to corner.
    for (const float length : {1.75f, 1.9f}) {
        Change([&] { table->SetRotation(0), Shown(table).SetUserDimensions({length, .7f, .9f}); });
        Select(table);
        for (const float angle : {45.f, 90.f}) {
            ASSERT_TRUE(Choose("Rotate"));
            EXPECT_EQ(table->Rotation(), angle);
            EXPECT_EQ(NotificationBox::IsShown(), length > 1.8f && angle == 90) << length << " " << angle;
        }
    }
}

TEST_F(SelectionCommandsTest, ASpotlightRailComesOffTheWallBetweenTwoRoomsWhenItTurns) {
    OpenPlan(PlanOfRooms(2));
    const auto rail = Put("426", *RoomNumber().Ceiling(), {0, 0});
    // Which way the rail runs when it is not turned depends on its model, so it is measured first
    // and then laid along the wall.
    const bool isAlong = BoxOf(rail).Size().z > BoxOf(rail).Size().x;
    Change([&] {
        // The rail's middle is .2 m from the wall's surface, too near for its long side. The place
        // goes through ProjectTo2D because the ceiling has its own direction of x.
        const Vec3 beside(RoomShown().Floor()->Center3().x + 1.7f, 0, 2);
        rail->SetRotation(isAlong ? 0 : 90), rail->SetPosition(RoomShown().Ceiling()->ProjectTo2D(beside));
    });
    Select(rail);
    for (int i = 0; i < 4; i++) {
        ASSERT_TRUE(Choose("Rotate"));
        // The surface is 1.9 m from the room's middle; on no turn may the rail stick through it
        // into the next room.
        EXPECT_LT(BoxOf(rail).max.x, RoomShown().Floor()->Center3().x + 1.901f) << rail->Rotation();
    }
}

// The place of a picture in the plan is at its foot, so it has to change with each turn for the
// middle to stay. This holds for a mirrored picture, too, and for turns that come before the last
// one has ended. After four of them the place is again 0, .8 without a rounding error that would
// grow.
TEST_F(SelectionCommandsTest, APictureTurnsAboutItsMiddle) {
    Open3D();
    const auto picture = Put("085", Face(kForward).Side(), {0, .8f});
    const Vec3 middle = BoxOf(picture).Center();
    for (const float side : {1.f, -1.f}) {
        Change([&] { picture->SetScale(picture->Scale() * Vec3(side, 1, 1)); });
        Select(picture);
        for (const float pause : {1.f, .1f, .1f, 1.f}) {
            ASSERT_TRUE(Choose("Rotate", pause));
            EXPECT_LT(glm::distance(BoxOf(picture).Center(), middle), .001f) << picture->Rotation();
        }
        EXPECT_EQ(picture->Rotation(), 0);
        EXPECT_LT(glm::distance(Vec2(picture->Position()), {0, .8f}), 1e-5f);
        ASSERT_TRUE(Choose("Rotate"));
        ExpectOneStep();
        // Takes back the fifth turn, so that the mirrored round starts from an angle of 0 as well.
        Session().History().Undo();
    }
}

// When turned, the picture no longer fits on its short piece of wall and goes over to the next
// one. That gives it another controller, yet it has to stay selected, or the next turn would find
// nothing. The fourth turn brings it back to the piece and the place it came from, also when the
// turns follow each other quickly.
TEST_F(SelectionCommandsTest, APictureThatTurnsOntoTheNextPieceOfItsWallStaysSelectedAndComesBack) {
    OpenPlan(PlanWithWallInPieces());
    WallSideController* piece = &ShortPiece();
    const Point start = piece->ProjectTo2D({3.2f, 1, 3.9f});
    for (const float pause : {1.f, .1f}) {
        const auto picture = Put("085", piece->Side(), start);
        Select(picture);
        ASSERT_TRUE(Choose("Rotate", pause));
        EXPECT_NE(Shown(picture).ParentPlain(), piece);
        for (int i = 1; i < 4; i++) ASSERT_TRUE(Choose("Rotate", pause));
        EXPECT_EQ(picture->Rotation(), 0);
        EXPECT_EQ(Shown(picture).ParentPlain(), piece);
        EXPECT_AT(picture->Position(), start.X, start.Y);
    }
}

TEST_F(SelectionCommandsTest, WhatTurnsStaysOnItsTableAndInItsCorridor) {
    OpenPlan();
    // The new wall leaves a corridor from about 2.85 to 3.9, and the table stands nearly in its
    // middle. It fits there at a slant, so there is no reason to push it anywhere.
    const auto wall = ProjectHelper::CreateWall({.1f, 2.8f}, {2.9f, 2.8f}, 3, .1f, nullptr, false, false);
    Change([&] { FirstLevel().Walls().Add(wall); });
    const auto inCorridor = Put(kTable, Floor(), {1.2f, 3.36f});
    Select(inCorridor);
    ASSERT_TRUE(Choose("Rotate"));
    EXPECT_AT(inCorridor->Position(), 1.2f, 3.36f);

    const auto unit = Put("882", Floor(), {2, .33f});
    const auto television = Put("883", Floor(), {2, .33f}, 0, unit->Height());
    ASSERT_TRUE(Stacking(Shown(television)).IsCarried());
    Select(television);
    // The television has to come away from the wall to turn, but not so far that the unit no
    // longer carries it.
    for (int i = 0; i < 2; i++) {
        ASSERT_TRUE(Choose("Rotate"));
        EXPECT_GT(television->Position().Y, .5f) << "it comes off the wall";
        EXPECT_TRUE(Stacking(Shown(television)).IsCarried());
    }
}

// The string collects hinge and direction after each press. From right and in, the four presses
// pass through all combinations, change one of the two at a time and end where they began.
TEST_F(SelectionCommandsTest, ADoorGoesThroughItsFourWaysInThePlanAndIsMirroredIn3D) {
    OpenPlan();
    const auto door = Put(kDoor, Face(kForward).Side(), {0, 0}).As<Opening>();
    Change([&] { door->SetOpenOutside(false); });
    Select(door);
    std::string ways;
    for (int i = 0; i < 4; i++) {
        ASSERT_TRUE(Choose("Rotate"));
        ways += Concat(door->Scale().x > 0 ? "right " : "left ", door->OpenOutside() ? "out, " : "in, ");
    }
    EXPECT_EQ(ways, "left in, left out, right out, right in, ");
    ExpectOneStep();
}

TEST_F(SelectionCommandsTest, ARemovedTableShrinksAndItsLampComesToTheFloor) {
    OpenPlan();
    const auto table = Put(kTable, Floor(), {2, 2}, 45);
    // The table stands at 45 degrees, so this lamp is on its long axis and rests on it. The other
    // one is beyond its edge; it only happens to have the same height and must keep it.
    const auto lamp = Put(kLamp, Floor(), {2.3f, 1.7f}, 0, table->Height());
    const auto other = Put(kLamp, Floor(), {2.6f, 2.6f}, 0, table->Height());
    const Ref<SceneObject> surface = Shown(table).Owner().Parent();
    Select(table);
    ASSERT_TRUE(Choose("Remove", .35f));
    EXPECT_FALSE(Floor().Furniture().Contains(table));
    // The plan lost the table at once. What still shrinks is an object that was added last to the
    // same surface, and the reference to it becomes empty when that is destroyed.
    const Ref<SceneObject> seen = surface->Children().back();
    EXPECT_LT(seen->LocalScale().x, .5f);
    driver.Seconds(1);
    EXPECT_FALSE(seen);
    EXPECT_EQ(lamp->PlaneOffset(), 0);
    EXPECT_EQ(other->PlaneOffset(), table->Height());
    ExpectOneStep();
}

// The same rule on a wall, a ceiling and a floor: what was before the cube goes back to the
// surface itself, but a rug keeps the small offset it has when it lies on a bare floor. The item a
// cube's width away did not rest on the cube, so its offset is left as it is.
TEST_F(SelectionCommandsTest, WhatRestedOnARemovedSolidComesBackToItsOwnSurface) {
    Open3D();
    const struct {
        AbstractPlain* surface;
        const char* id;
        Point place;
        float left;
    } cases[] = {{&Face(kForward).Side(), kPicture, {0, 1}, 0},
                 {RoomNumber().Ceiling().Get(), kPendant, {2, 2}, 0},
                 {&Floor(), kRug, {2, 2}, DraggableFurnitureController::PictureOffset}};
    for (const auto& [surface, id, place, left] : cases) {
        SCOPED_TRACE(id);
        const auto cube = Put(kCube, *surface, place);
        const auto item = Put(id, *surface, place + Point(.1f, .1f), 0, cube->Height());
        const auto beside = Put(id, *surface, place + Point(cube->Width(), 0), 0, cube->Height());
        RemoveFurniture::Remove(Shown(cube));
        EXPECT_EQ(item->PlaneOffset(), left);
        EXPECT_EQ(beside->PlaneOffset(), cube->Height());
    }
}

// Removing a cube does not simply mean an offset of zero. The clock had only the first cube behind
// it and goes to the wall. The television also reaches over the second one, so it keeps the .1 m
// of that cube's depth.
TEST_F(SelectionCommandsTest, WhatHungBeforeARemovedSolidComesToWhatIsBehindItThen) {
    constexpr char kClock[] = "093", kTelevision[] = "884";
    const struct {
        const char* name;
        std::vector<float> cubes;  // the first one is removed
        float depth;
        const char* id;
        float place, left;
    } cases[] = {{"only its edge was before the cube", {0}, .5f, kClock, .35f, 0},
                 {"it hangs across two", {-.5f, .5f}, .1f, kTelevision, -.2f, .1f}};
    for (const auto& [name, cubes, depth, id, place, left] : cases) {
        SCOPED_TRACE(name);
        Open3D();
        auto& wall = Face(kForward).Side();
        std::vector<Ref<Furniture>> placed;
        for (const float x : cubes) {
            placed.push_back(Put(kCube, wall, {x, 1.1f}));
            // A cube of scale 1 is .5 m deep, so twice the wanted depth is the scale. Two cubes
            // are also made twice as wide, so that they meet.
            Change([&] { placed.back()->SetScale({float(cubes.size()), 2, depth * 2}); });
        }
        const auto item = Put(id, wall, {place, 1.4f}, 0, depth);
        // Makes sure the item really rests on the cube first; else a right offset at the end would
        // prove nothing.
        ASSERT_NEAR(Stacking(Shown(item)).OffsetAt(Shown(item).DomainPlacement()), depth, .005f);
        RemoveFurniture::Remove(Shown(placed[0]));
        EXPECT_NEAR(item->PlaneOffset(), left, .005f);
    }
}

TEST_F(SelectionCommandsTest, AClockFollowsTheShelfBehindItToTheWallWhenTheCubeBehindThatGoes) {
    // The clock hangs on the shelf and the shelf on the cube. The order in which they were added
    // changes their order in the list, and the result may not depend on it.
    for (const bool isClockFirst : {false, true}) {
        Open3D();
        auto& wall = Face(kForward).Side();
        const auto cube = Put(kCube, wall, {0, 1});
        Ref<Furniture> clock;
        if (isClockFirst) clock = Put("093", wall, {.63f, 1.2f}, 0, 1);
        const auto shelf = Put("875", wall, {.2f, 1.2f}, 0, cube->Depth());
        const Box front = BoxOf(shelf);
        if (!isClockFirst) clock = Put("093", wall, {.63f, 1.2f}, 0, 1);
        ItemPlacement place = Shown(clock).DomainPlacement();
        // The clock goes to the shelf's middle height and right before its front, at the depth of
        // cube and shelf together. Once the cube is gone, the shelf is at 0 and the clock at the
        // depth of the shelf alone.
        place.point.Y = front.Center().y, place.offset = cube->Depth() + front.Size().z;
        Shown(clock).PutAt(place);
        ASSERT_NEAR(Stacking(Shown(clock)).OffsetAt(Shown(clock).DomainPlacement()), clock->PlaneOffset(), .005f);
        RemoveFurniture::Remove(Shown(cube));
        EXPECT_EQ(shelf->PlaneOffset(), 0);
        EXPECT_NEAR(clock->PlaneOffset(), front.Size().z, .005f) << isClockFirst;
    }
}

TEST_F(SelectionCommandsTest, RemovesWhatWasTouchedAlsoByTheKey) {
    Open3D();
    WallSide& side = Face(kForward).Side();
    const auto window = Put(kWindow, side, {0, 1}).As<Opening>();
    const auto remove = [&](const Ref<DomainObject>& what) {
        Select(what);
        driver.Press(Key::Delete);
        driver.Seconds(1);
        ExpectOneStep();
    };
    Change([&] { window->SetCurtain(New(kCurtains)), side.TogglePlinth(true); });
    // The curtain is part of its window, so the key must take only the curtain and leave the
    // opening where it is.
    remove(window->Curtain());
    EXPECT_FALSE(window->Curtain());
    EXPECT_EQ(side.Openings().Count(), 1);
    remove(side.Plinth());
    // A removed plinth remains in the plan as a hidden one.
    EXPECT_TRUE(side.Plinth() && side.Plinth()->IsHidden());
    remove(window);
    EXPECT_EQ(side.Openings().Count(), 0);

    // Side and controller are both given: a wall of the room is selected, not a thing that stands
    // in it, and so it can be neither removed nor cloned nor turned.
    Select(&side, &Face(kForward));  // a wall of the room
    EXPECT_FALSE(IsOffered<RemoveItem>());
    EXPECT_FALSE(IsOffered<CloneFurniture>());
    EXPECT_FALSE(IsOffered<RotateFurniture>());
}

// Quicker than it is seen going or turning.
TEST_F(SelectionCommandsTest, UndoRightAfterARemovalOrATurnTakesBackJustThat) {
    OpenPlan();
    const auto chair = Put(kChair, Floor(), {2, 2});
    // An earlier step, the move to 2.5, is in the history as well. An undo that took back too much
    // would bring the chair to 2.
    Change([&] { chair->SetPosition({2, 2.5f}); });
    const auto undo = [&] {
        driver.Press(Key::Z, true);
        driver.Seconds(1);
        EXPECT_EQ(Floor().Furniture().Count(), 1);
        EXPECT_EQ(chair->Position(), Point(2, 2.5f));
    };
    Select(chair);
    driver.Press(Key::Delete);
    EXPECT_EQ(Floor().Furniture().Count(), 0);
    undo();

    const float before = chair->Rotation();
    Select(chair);
    ASSERT_TRUE(Choose("Rotate", .05f));
    const float turned = chair->Rotation();
    // The plan has the new angle already, while the object is still on its way to it. The undo
    // comes in between and must leave both at the old angle.
    EXPECT_GT(AngleApart(turned, before), 40);
    EXPECT_LT(AngleApart(Shown(chair).LocalRotationValue(), turned), 40) << "it is seen turning";
    undo();
    EXPECT_EQ(chair->Rotation(), before);
    EXPECT_NEAR(Shown(chair).LocalRotationValue(), before, .01f);
    driver.Press(Key::Y, true);
    EXPECT_EQ(chair->Rotation(), turned);
}

// A save that comes meanwhile gives the project its picture.
TEST_F(SelectionCommandsTest, NoPictureShowsAnItemOnItsWay) {
    OpenPlan();
    const auto chair = Put(kChair, Floor(), {2, 2});
    const auto take = [] { Screenshot::TakeViewPicture({40, 30}); };
    Select(chair);
    ASSERT_TRUE(Choose("Rotate", .05f));
    take();
    EXPECT_EQ(Shown(chair).LocalRotationValue(), chair->Rotation());
    ASSERT_TRUE(Choose("Duplicate", .05f));
    const auto copy = Session().selection->Get().As<Furniture>();
    take();
    EXPECT_NEAR(Shown(copy).Owner().Position().x, Shown(copy).DomainPosition().x, .002f);
    const Ref<SceneObject> surface = Shown(copy).Owner().Parent();
    driver.Press(Key::Delete);
    const Ref<SceneObject> seen = surface->Children().back();
    EXPECT_TRUE(seen->IsActive());
    take();
    EXPECT_FALSE(seen->IsActive());
}

TEST_F(SelectionCommandsTest, WhereTheSettingsSaySoItFliesApart) {
    Open3D();
    // The settings are shared by the whole program, so the last line of this test switches it off
    // again.
    const_cast<AppSettingsInfo&>(AppSettingsController::AppSettingsData()).explosionDelete = true;
    const auto chair = Put(kChair, Floor(), {2, 2});
    const Ref<SceneObject> surface = Shown(chair).Owner().Parent();
    const float height = Shown(chair).Asset()->GetBelow<BoxCollider>()->WorldBounds().Center().y;
    Select(chair);
    driver.Press(Key::Delete);
    // The parts are found at the last object on the surface, which replaces the removed chair.
    // After .4 s this one has flown up by more than .3 m, and after 1.8 s it has been destroyed.
    const Ref<BoxCollider> part = surface->Children().back()->GetBelow<BoxCollider>();
    driver.Seconds(.4f);
    EXPECT_GT(part->WorldBounds().Center().y, height + .3f);
    driver.Seconds(1.4f);
    EXPECT_FALSE(part);
    EXPECT_EQ(Floor().Furniture().Count(), 0);
    ExpectOneStep();
    const_cast<AppSettingsInfo&>(AppSettingsController::AppSettingsData()).explosionDelete = false;
}

TEST_F(SelectionCommandsTest, TheItemsSheetResetsItsSizeAndClonesIt) {
    OpenPlan();
    const auto bed = Put(kBed, Floor(), {2, 2});
    // The negative width is a mirrored bed. Reset gives back the size of the catalog but not the
    // other form, so -1.2 becomes -1, and then there is nothing left to reset.
    Change([&] { bed->SetScale({-1.2f, 1, .8f}); });
    Select(bed);
    ASSERT_TRUE(Choose("Properties"));
    // Scrolls the sheet, as Reset is further down.
    driver.Wheel({0, -30}, Camera::ScreenSize() / 2.f);
    driver.Seconds(1);
    ASSERT_TRUE(driver.Tap("Reset"));
    driver.Frames(3);
    EXPECT_TRUE(AlmostEqual(bed->Scale(), Vec3(-1, 1, 1)));
    EXPECT_FALSE(driver.Shows("Reset"));
    ExpectOneStep();
    ASSERT_TRUE(driver.Tap("Duplicate"));
    driver.Seconds(1);
    EXPECT_EQ(Floor().Furniture().Count(), 2);
    EXPECT_FALSE(driver.Shows("Duplicate"));
}

// Takes each catalog item that can be placed by itself through add, move, turn, resize, clone and
// remove. The text of the plan is kept after each change, and at the end the history is undone one
// step at a time and compared with these texts backwards.
TEST_F(SelectionCommandsTest, EveryItemIsMovedTurnedResizedClonedAndRemovedStepByStepAndReadsBackTheSame) {
    OpenPlan();
    HistoryManager& history = Session().History();
    const std::string empty = Text();
    int count = 0;
    for (const auto& kind : FurnitureCatalog::GetFurniture({}, false)) {
        if (kind->IsModuleFurniture() || kind->IsPlinthOrCeilingMolding() || kind->IsCurtains() || kind->IsWall() ||
            kind->IsDraft())
            continue;
        SCOPED_TRACE(kind->id);
        const auto item = Add(kind->id);
        ASSERT_TRUE(item);
        Session().selection->Set(item);
        // The first entry is the empty room, the second the plan with the new item. A change that
        // leaves the text as it was would be a step that undoes nothing, so done() asks for a
        // difference.
        std::vector<std::string> steps{empty, Text()};
        const auto done = [&] {
            steps.push_back(Text());
            EXPECT_TRUE(steps.back() != steps[steps.size() - 2]);
        };
        const Vec3 middle = Shown(item).GetBoxCenter();
        Drag& move = *Shown(item).GetDrag();
        move.Start(PixelsOf(middle), middle);
        move.Move({.position = PixelsOf(middle + Vec3(.3f, 0, 0))});
        move.End({});
        // An item wider than 3.6 m has hardly any room to move by .3 m in 3.8 m. For such a one no
        // change is accepted, and then there is no step either.
        if (item->Width() < 3.6f || Text() != steps.back()) done();
        if (Shown(item).IsRotatable()) ItemTurn(Shown(item)).Keep(item->Rotation() + 90), done();

        const HandleFrame frame = HandleFrame::ForSize(Shown(item), *RoomShown().Floor());
        // The right handle is pulled halfway to the middle, and the left edge must not move. This
        // is checked for what stands on the floor.
        const Vec3 fixed = frame.At({-1, 0});
        ResizeDrag drag(Shown(item), frame, {1, 0}, PixelsOf(frame.At({1, 0})));
        drag.MoveTo(PixelsOf(frame.At({.5f, 0})));
        drag.End(true);
        done();
        if (Shown(item).DomainPlacement().IsOnFloor())
            EXPECT_LT(glm::distance(HandleFrame::ForSize(Shown(item), *RoomShown().Floor()).At({-1, 0}), fixed), .005f);

        Make<CloneFurniture>()->Click();
        done();
        XmlWriter read;
        // The project is written, opened again and written once more. Both texts must be equal, or
        // saving would lose something of this item.
        Project::Open(Session().CreateProjectData()->project)->building->Serialize(read, "Building");
        EXPECT_EQ(read.Result(), steps.back());
        RemoveFurniture::Remove(Shown(item));
        done();
        // The last text is the present state, so it is dropped first. Each undo must then lead
        // exactly to the one before, down to the empty room.
        for (steps.pop_back(); !steps.empty(); steps.pop_back()) {
            history.Undo();
            ASSERT_TRUE(Text() == steps.back()) << "step " << steps.size();
        }
        count++;
    }
    // Guards against a catalog that is empty or a filter that skips too much, with which the loop
    // would pass without testing anything.
    EXPECT_GT(count, 200);
}

TEST_F(SelectionCommandsTest, AWallThatStandsByItselfIsTurnedClonedAndRemovedLikeAnItem) {
    OpenPlan();
    EditorHelper::SetEditRoomMode(true);
    for (const float height : {1.f, 3.f}) {
        SCOPED_TRACE(height);
        const auto wall = ProjectHelper::CreateWall({1.5f, 2}, {2.5f, 2}, height, .1f, nullptr, false, false);
        Change([&] { FirstLevel().Walls().Add(wall); });
        // Deselects first, so that the tap selects the wall anew and does not act on one that is
        // selected already.
        const auto tap = [&] { Select(nullptr), driver.TapAt(PixelsOf({2, 0, 2})), driver.Seconds(1); };
        const auto button = [&] { return Rectangle::Of(driver.Find("Rotate"))->ScreenRect().Center(); };
        const float rotation = wall->Rotation();
        tap();
        const Vec2 pressed = button();
        ASSERT_TRUE(Choose("Rotate"));
        // The buttons may not follow the wall while it turns: a second press at the same spot
        // would miss.
        EXPECT_LT(glm::distance(button(), pressed), 1) << "the next press is meant for it, too";
        EXPECT_NEAR(AngleApart(wall->Rotation(), rotation), 45, .01f);
        const auto isDrawnAsItStands = [&] {
            const Vec3 way = AbstractController::For<Wall2DController>(wall.Get())->Owner().Rotation() * kRight;
            // Compares the direction in which the wall is drawn with the one in the plan. The sign
            // does not matter, as a wall looks the same from either end.
            return std::abs(glm::dot(Vec2(way.x, way.z), wall->Vector())) > .999f;
        };
        EXPECT_TRUE(isDrawnAsItStands());
        ExpectOneStep();
        EXPECT_TRUE(isDrawnAsItStands());
        Select(nullptr);
        Session().History().Undo();
        driver.Seconds(1);
        EXPECT_TRUE(isDrawnAsItStands());
        Session().History().Redo();
        tap();
        ASSERT_TRUE(Choose("Duplicate"));
        // Four walls of the room, this one and its copy. After the undo and the removal only the
        // first four are left.
        EXPECT_EQ(FirstLevel().Walls().Count(), 6);
        ExpectOneStep();
        Session().History().Undo();
        tap();
        ASSERT_TRUE(Choose("Remove"));
        EXPECT_EQ(FirstLevel().Walls().Count(), 4);
        ExpectOneStep();
    }
}

TEST_F(SelectionCommandsTest, AWallThatCannotBeTurnedBesideItsCopySaysSo) {
    OpenPlan();
    EditorHelper::SetEditRoomMode(true);
    const auto wall = ProjectHelper::CreateWall({1.5f, 2}, {2.5f, 2}, 3, .1f, nullptr, false, false);
    Change([&] { FirstLevel().Walls().Add(wall); });
    Select(wall);
    ASSERT_TRUE(Choose("Duplicate"));
    // The copy follows the four walls of the room and its original, so its index is 5. It stands
    // close beside that one, and a turn would cross it; then the angle stays and a message says
    // why.
    const auto copy = FirstLevel().Walls()[5];
    const float rotation = copy->Rotation();
    Select(nullptr), Select(copy);
    ASSERT_TRUE(Choose("Rotate"));
    EXPECT_EQ(copy->Rotation(), rotation);
    EXPECT_TRUE(driver.Shows("There’s no room for it there"));
}

TEST_F(SelectionCommandsTest, OnlyWhatHasALeftAndARightFormIsMirrored) {
    OpenPlan();
    const auto figure = Put("1498-cutout-man-1", Floor(), {1, 1});
    Select(Put(kChair, Floor(), {3, 3}));
    EXPECT_FALSE(IsOffered<Flip>());
    Select(figure);
    ASSERT_TRUE(Choose("Mirror"));
    // The flag names the wanted form and does not swap it. The figure is mirrored already, so this
    // call leaves it at -1 instead of turning it back.
    Flip::ChangeDirection(figure.Get(), true);
    EXPECT_EQ(figure->Scale(), Vec3(-1, 1, 1));
    ExpectOneStep();
}

TEST_F(SelectionCommandsTest, WhatLiesOnACornerSofaIsMirroredWithIt) {
    OpenPlan();
    const auto sofa = Put("703", Floor(), {2, 2}, 90);
    const Box box = BoxOf(sofa);
    const auto isOnSofa = [&](const Ref<Furniture>& cushion) { return Stacking(Shown(cushion)).RestsOn(Shown(sofa)); };
    // One of the two ends is the long seat's.
    Ref<Furniture> cushion;
    // On a corner sofa one end is deep and the other is not. The cushion is tried at both and
    // stays at the first where the sofa carries it, .42 m above the floor.
    for (const float z : {box.min.z + .4f, box.max.z - .4f}) {
        cushion = Put("107", Floor(), {box.max.x - .4f, z}, 30, .42f);
        if (isOnSofa(cushion)) break;
    }
    ASSERT_TRUE(isOnSofa(cushion));
    const Point place = cushion->Position();
    Select(sofa);
    ASSERT_TRUE(Choose("Mirror"));
    EXPECT_TRUE(isOnSofa(cushion));
    EXPECT_NEAR(cushion->Position().X, place.X, .01f);
    // The sofa is turned by 90, so its left and right lie along z and it is mirrored at z = 2. The
    // cushion goes from z to 4 - z, its x stays, and its angle becomes 180 - 30 = 150.
    EXPECT_NEAR(cushion->Position().Y, 4 - place.Y, .03f);
    EXPECT_NEAR(cushion->Rotation(), 150, .1f);
    ExpectOneStep();
}

TEST_F(SelectionCommandsTest, AWallOfThePlanGetsAWindowWhereItWasTapped) {
    OpenPlan();
    // In this mode a tap on the plan selects the wall itself. The window goes where the finger
    // was, at x = 1.5, and not to the wall's middle at 2.
    EditorHelper::SetEditRoomMode(true);
    driver.Seconds(1);
    driver.TapAt(PixelsOf({1.5f, 0, 4}));
    driver.Seconds(1);
    ASSERT_TRUE(Choose("Add window"));
    const auto window = Session().selection->Get().As<Opening>();
    ASSERT_TRUE(window);
    EXPECT_NEAR(BoxOf(window).Center().x, 1.5f, .03f);
    ExpectOneStep();
}

TEST_F(SelectionCommandsTest, WhatTheCatalogNoLongerHasCanBeRemovedButOpensNoSheet) {
    OpenPlan();
    // An item that has only its size and an unknown info, as when the catalog no longer knows it.
    // Commands that need the catalog's data are not offered for it, while removing has to work.
    const auto known = Put(kChair, Floor(), {1, 1}), gone = Make<Furniture>(.5f, 1.f, .5f);
    Change([&] { gone->SetPosition({2, 2}), gone->SetUnknownInfo("<Info/>"), Floor().Furniture().Add(gone); });
    for (const auto& each : {known, gone}) {
        Select(each);
        const bool isKnown = each == known;
        EXPECT_EQ(IsOffered<FurnitureProperties>(), isKnown);
        EXPECT_EQ(IsOffered<FurnitureDetailsInfo>(), isKnown);
        EXPECT_EQ(IsOffered<FurnitureColors>(), isKnown);
        EXPECT_EQ(IsOffered<ReplaceSimilarFurniture>(), isKnown);
        EXPECT_TRUE(IsOffered<RemoveItem>());
    }
}

TEST_F(SelectionCommandsTest, PlinthsAreAddedToAFaceAndCopiedToItsRoom) {
    Open3D(PlanOfRooms(2));
    WallSideController &face = Face(kForward), &beside = Face(-kRight), &elsewhere = Face(kForward, 1);
    // All walls start with plinths and without moldings, so the command has just the missing strip
    // to add. It adds that on both sides of the wall and selects the one on the side that was
    // touched.
    Change([] {
        for (const auto& side : FirstLevel().GetAllWalls()) side->TogglePlinth(true), side->ToggleMolding(false);
    });
    Select(&face.Side(), &face);
    ASSERT_TRUE(Choose(I18n::Translate("#AddPlinths")));
    EXPECT_TRUE(IsShown(face.Side().CeilingMolding()) && IsShown(face.Opposite()->Side().CeilingMolding()));
    EXPECT_EQ(Session().selection->Get(), face.Side().CeilingMolding());
    EXPECT_FALSE(IsOffered<CloneFurniture>() || IsOffered<FurnitureProperties>() ||
                 IsOffered<ReplaceSimilarFurniture>());
    ExpectOneStep();

    Change([&] { face.Side().TogglePlinth(false); });
    Select(&face.Side(), &face);
    ASSERT_TRUE(Choose(I18n::Translate("#AddPlinths")));
    // Now the molding is there and the plinth is missing, so the same command adds the plinth.
    EXPECT_EQ(Session().selection->Get(), face.Side().Plinth());

    Change([&] { face.Side().TogglePlinth(false); });
    Select(&face.Side(), &face);
    ASSERT_TRUE(Choose("Properties"));
    // The face has a molding and no plinth, and both facts are copied, so the other walls of this
    // room lose their plinths. The next room and the outside of the house keep theirs.
    ASSERT_TRUE(driver.Tap("Apply to all"));
    EXPECT_TRUE(IsShown(beside.Side().CeilingMolding()) && !IsShown(beside.Side().Plinth()));
    EXPECT_TRUE(IsShown(elsewhere.Side().Plinth()) && IsShown(beside.Opposite()->Side().Plinth()));
    ExpectOneStep();

    // From the outer side the same command goes around the house and leaves the walls inside the
    // rooms alone.
    Make<ApplyPlinthsToAllWalls>(face.Opposite())->Click();  // the outside of the house
    EXPECT_TRUE(IsShown(elsewhere.Opposite()->Side().CeilingMolding()));
    EXPECT_FALSE(IsShown(elsewhere.Side().CeilingMolding()));
    Make<AddPlinthsToRoom>(&RoomShown(1))->Click();
    EXPECT_TRUE(IsShown(elsewhere.Side().CeilingMolding()));
}

// A wall that stands free belongs to the room with both of its sides. Both commands, the one for a
// room and the one that copies from a face, have to reach them.
TEST_F(SelectionCommandsTest, ARoomsPlinthsRunAroundTheWallsThatStandInIt) {
    Open3D();
    const auto screen = ProjectHelper::CreateWall({1.5f, 2}, {2.5f, 2}, 3, .1f, nullptr, false, false);
    Change([&] { FirstLevel().Walls().Add(screen); });
    const auto expectAround = [&](bool plinth, bool molding) {
        for (const WallSide* side : screen->Sides()) {
            EXPECT_EQ(IsShown(side->Plinth()), plinth);
            EXPECT_EQ(IsShown(side->CeilingMolding()), molding);
        }
    };
    // The first call leaves the room without moldings, the second one puts plinths everywhere, so
    // the start does not depend on what a new wall has.
    Make<TogglePlinthsInRoom>(&RoomShown(), false, false)->Click();
    Make<TogglePlinthsInRoom>(&RoomShown(), true, true)->Click();
    expectAround(true, false);
    WallSideController& face = Face(kForward);
    Change([&] { face.Side().TogglePlinth(false), face.Side().ToggleMolding(true); });
    Make<ApplyPlinthsToAllWalls>(&face)->Click();
    expectAround(false, true);
}

TEST_F(SelectionCommandsTest, TheOnlyRoomTakesItsProjectToTheFolderOfItsNewType) {
    OpenPlan();
    Select(RoomNumber().Floor(), RoomShown().Floor());
    ASSERT_TRUE(Choose("Room type"));
    ASSERT_TRUE(driver.Tap("Bedroom"));
    driver.Seconds(1.5f);
    EXPECT_FALSE(ViewPanelController::IsShown());
    EXPECT_EQ(RoomShown().RoomName(), "Bedroom");
    // The name is translated when it is asked for: the type is what the plan holds, and another
    // language gives another name for it. The language is set back for the tests that follow.
    I18n::SetLanguageCodeUI("de");
    EXPECT_EQ(RoomShown().RoomName(), "Schlafzimmer");
    I18n::SetLanguageCodeUI("en");
    EXPECT_EQ(Session().project->roomType, RoomTypes::Bedroom);
    EXPECT_TRUE(driver.Shows("Moved to Bedrooms"));
    ExpectOneStep();
}

// Undo takes back the type of the room. The project must still go along when the next type is
// chosen, as it was this room that brought it to its folder.
TEST_F(SelectionCommandsTest, TheOnlyRoomTakesItsProjectAlongAlsoAfterAnUndo) {
    OpenPlan();
    for (const char* kind : {"Bedroom", "Kitchen"}) {
        Select(RoomNumber().Floor(), RoomShown().Floor());
        ASSERT_TRUE(Choose("Room type"));
        ASSERT_TRUE(driver.Tap(kind));
        driver.Seconds(4);
        EXPECT_EQ(Session().project->roomType, RoomNumber().RoomType());
        Session().History().Undo();
    }
    // One that lies elsewhere on purpose stays there.
    Session().project->roomType = RoomTypes::Livingroom;
    Select(RoomNumber().Floor(), RoomShown().Floor());
    ASSERT_TRUE(Choose("Room type"));
    ASSERT_TRUE(driver.Tap("Bedroom"));
    driver.Seconds(4);
    EXPECT_EQ(Session().project->roomType, RoomTypes::Livingroom);
}

TEST_F(SelectionCommandsTest, TheTypesStayWhenTheDeviceIsTurned) {
    OpenPlan();
    Select(RoomNumber().Floor(), RoomShown().Floor());
    ASSERT_TRUE(Choose("Room type"));
    for (const Vec2 screen : {Vec2(800, 1280), Vec2(1280, 800)}) {
        // Upright and then across: the panel is laid out anew each time, and it must stay open and
        // its entries must still work.
        Camera::SetScreenSize(screen);
        driver.Seconds(1);
        EXPECT_TRUE(ViewPanelController::IsShown());
    }
    ASSERT_TRUE(driver.Tap("Bedroom"));
    driver.Seconds(1);
    EXPECT_FALSE(ViewPanelController::IsShown());
    EXPECT_EQ(RoomNumber().RoomType(), RoomTypes::Bedroom);
}

TEST_F(SelectionCommandsTest, OneOfSeveralRoomsAsksOnceAboutTheFolder) {
    OpenPlan(PlanOfRooms(2));
    BaseEditorView::Current()->SetFloorplanActive();
    driver.Seconds(1.5f);
    Select(RoomNumber(1).Floor(), RoomShown(1).Floor());
    ASSERT_TRUE(Choose("Room type"));
    // Choose() has kept the text from before the press, so an equal text means that opening the
    // list changed nothing.
    EXPECT_TRUE(Text() == before) << "showing the list chooses nothing";
    ASSERT_TRUE(driver.Tap("Bedroom"));
    driver.Seconds(1);
    ASSERT_TRUE(driver.Tap("Move"));
    driver.Seconds(4);
    // With several rooms the project goes to the folder of floor plans, not to that of the room,
    // and only after the question was answered with Move.
    EXPECT_EQ(Session().project->roomType, RoomTypes::FloorPlan);
    EXPECT_EQ(RoomNumber(1).RoomType(), RoomTypes::Bedroom);
    EXPECT_EQ(RoomNumber(0).RoomType(), "");

    Session().project->roomType = RoomTypes::Bedroom;
    ASSERT_TRUE(Choose("Properties"));
    ASSERT_TRUE(driver.Tap("Room type"));
    driver.Seconds(1);
    ASSERT_TRUE(driver.Tap("Kitchen"));
    // The second choice comes from the sheet of properties. The question is not put again, and the
    // sheet shows the new type in its title.
    driver.Seconds(1);
    EXPECT_EQ(RoomNumber(1).RoomType(), RoomTypes::Kitchen);
    EXPECT_FALSE(driver.Shows("No, thanks"));
    EXPECT_TRUE(driver.Shows("Settings: Kitchen"));
}

TEST_F(SelectionCommandsTest, TheOnlyRoomOfItsFloorDoesNotTakeTheWholeHouseToItsFolder) {
    OpenPlan();
    // A second floor makes the only room of the first one a part of a house. The type is then set
    // for the room alone, and the project is asked about instead of being moved.
    Change([&] { Session().project->building->Levels().Add(Clone(FirstLevel())); });
    Select(RoomNumber().Floor(), RoomShown().Floor());
    ASSERT_TRUE(Choose("Room type"));
    ASSERT_TRUE(driver.Tap("Bedroom"));
    driver.Seconds(1.5f);
    EXPECT_EQ(RoomNumber().RoomType(), RoomTypes::Bedroom);
    EXPECT_EQ(Session().project->roomType, "");
    EXPECT_TRUE(driver.Shows("No, thanks"));
}

TEST_F(SelectionCommandsTest, ANewLevelKeepsWhatIsBuiltIn) {
    OpenPlan();
    Put(kChair, Floor(), {1, 1}), Put(kCube, Floor(), {2, 2}), Put(kPendant, *RoomNumber().Ceiling(), {-2, 2});
    Put(kWindow, Face(kForward).Side(), {0, 1}), Put(kPicture, Face(kRight).Side(), {0, 1});
    auto& levels = Session().project->building->Levels();
    const auto add = [&](const std::string& button, const std::string& name) {
        before = Text();
        AddLevel::StaticClick();
        driver.Seconds(1);
        // Selects the offered title and types over it. The spaces around the name are dropped.
        if (!name.empty()) driver.Press(Key::A, true), driver.Type(name);
        ASSERT_TRUE(driver.Tap(button));
        driver.Seconds(1);
    };
    add("Add floor", " Attic ");
    ASSERT_EQ(levels.Count(), 2);
    EXPECT_EQ(levels[1]->LevelName(), "Attic");
    EXPECT_EQ(EditorHelper::ViewedLevel(), levels[1]);
    std::string kept;
    // Strips belong to the walls and are left out of the list. The ids that remain are in the
    // order in which the new level is searched, so this line also depends on that order.
    for (const auto& item : ProjectHelper::FindAllFurniture(*levels[1]))
        if (!item.As<Plinth>()) kept += Split(item->Info()->item->id, "/").back() + " ";
    EXPECT_EQ(kept, "421 1496 011 011 ");
    EXPECT_EQ(levels[0]->Rooms()[0]->Floor()->Furniture().Count(), 2);
    ExpectOneStep();

    add("Add basement", "");
    // A basement goes to the front of the list, so the index of the other levels grows by one. It
    // has no name of its own, as nothing was typed.
    EXPECT_TRUE(levels[0]->IsLowerLevel() && levels[0]->LevelName().empty());
    add("Add floor", "");
    // With four levels another one is allowed, with five it is not.
    EXPECT_TRUE(AddLevel::IsAllowed());
    add("Add floor", "");
    EXPECT_FALSE(AddLevel::IsAllowed());
}

TEST_F(SelectionCommandsTest, UndoneLevelsLeadBackToWhereOneCameFrom) {
    OpenPlan();
    auto& levels = Session().project->building->Levels();
    for (const char* button : {"Add floor", "Add floor", "Add basement"}) {
        AddLevel::StaticClick();
        driver.Seconds(1);
        ASSERT_TRUE(driver.Tap(button));
        driver.Seconds(1);
    }
    ASSERT_EQ(levels.Count(), 4);
    for (int left = 3; left > 0; left--) {
        driver.Press(Key::Z, true), driver.Seconds(1);
        ASSERT_EQ(levels.Count(), left);
        // The basement came last and was put in front. Without it the list is ground floor, first
        // and second, and the view goes back to the last of them, where the user was before; each
        // further undo goes one floor down.
        EXPECT_EQ(EditorHelper::ViewedLevel(), levels[left - 1]);
    }
}

TEST_F(SelectionCommandsTest, WhoListensToTheSelectionCanMeasureALevelThatGoes) {
    Open3D();
    Change([&] { Session().project->building->Levels().Add(Clone(FirstLevel())); });
    Level& upper = *Session().project->building->Levels()[1];
    // Held weakly, so that the listener itself does not keep the floor of the removed level alive.
    const WeakRef floor(AbstractController::For<BasePlainController>(upper.Rooms()[0]->Floor().Get()));
    BaseEditorView::SetViewLevel(*AbstractController::For<LevelController>(&upper));
    driver.Seconds(1);
    Session().selection->Set(upper.Walls()[0]->Front());
    ASSERT_TRUE(Session().selection->Get());
    int asked = 0;
    std::string errors;
    const auto listening = Session().selection->SelectionChanged.Subscribe([&](const SelectionChange&) {
        // Undoing the level takes the selected wall away, and this tells the listeners. A floor
        // that is not yet disposed must still be able to answer then, and without an error in the
        // log.
        if (floor && !floor->IsDisposed()) asked++, floor->ProjectTo3D({});
    });
    const auto before = Log::SetSink([&](Log::Channel channel, std::string_view text) {
        if (channel == Log::Channel::Error) errors += text;
    });
    Session().History().Undo();
    // The old sink is put back before the checks, as the other one writes to a local string.
    Log::SetSink(before);
    // Without this the test would also pass if no listener was told while the floor existed.
    EXPECT_GT(asked, 0);
    EXPECT_EQ(errors, "");
}

TEST_F(SelectionCommandsTest, WhereALevelWasDeletedTheNearestOneIsShown) {
    OpenPlan();
    auto& levels = Session().project->building->Levels();
    for (int i = 0; i < 2; i++) Change([&] { levels.Add(Clone(FirstLevel())); });
    BaseEditorView::SetViewLevel(*AbstractController::For<LevelController>(levels[2]));
    // The level that is shown is deleted each time: after 2 comes 1, after 1 comes 0.
    for (const int next : {1, 0}) {
        RemoveLevel::StaticClick(next + 1, nullptr);
        driver.Seconds(1);
        ASSERT_TRUE(driver.Tap("Delete"));
        driver.Seconds(1);
        ASSERT_EQ(levels.Count(), next + 1);
        EXPECT_EQ(EditorHelper::ViewedLevel(), levels[next]);
    }
}

// They would hold a wall where somebody else wants it.
TEST_F(SelectionCommandsTest, OnANewLevelNobodyHasTypedASize) {
    OpenPlan(PlanOfRooms(2));
    Change([&] {
        for (int room : {0, 1}) RoomNumber(room).SetTypedSize({3.8f, 0});
        Face(kForward).Side().SetTypedLength(3.8f);
    });
    AddLevel::StaticClick();
    driver.Seconds(1);
    ASSERT_TRUE(driver.Tap("Add floor"));
    driver.Seconds(1);
    const Level& level = *Session().project->building->Levels()[1];
    for (const Room* room : level.Rooms()) EXPECT_EQ(room->TypedSize(), Vec2(0));
    for (const auto& side : level.GetAllWalls()) EXPECT_EQ(side->TypedLength(), 0);
    EXPECT_EQ(RoomNumber().TypedSize(), Vec2(3.8f, 0));
}

// It would lie in the air, and hide the real one.
TEST_F(SelectionCommandsTest, NoNewLevelHasAGarden) {
    // Its fences meet the middle of the house's far wall.
    const auto planWithGardenBehind = [] {
        const auto plan = PlanOfRooms();
        Level& level = *plan->building->Levels()[0];
        const auto isFar = [](const Wall& wall) { return wall.Center().y > 3.9f; };
        for (const auto& wall : level.Walls().FindAll(isFar)) level.Walls().Remove(wall);
        // The pieces run from point i to point i + 1. Three of them, 0, 4 and 6, replace the far
        // wall at y = 4, and 1 to 3 are the fences of the garden; 5 is only the jump between two
        // lines and is left out.
        const Vec2 line[] = {{0, 4}, {1, 4}, {1, 7}, {3, 7}, {3, 4}, {4, 4}, {1, 4}, {3, 4}};
        for (const int i : {0, 1, 2, 3, 4, 6}) {
            const auto wall = Make<Wall>(1.f, 3.f, .2f);
            wall->SetStartEnd(line[i], line[i + 1]);
            // The fences have their middle beyond 4.1 and are hidden, the pieces of the house wall
            // at 4 are not.
            wall->SetIsHidden(wall->Center().y > 4.1f);
            level.Walls().Add(wall);
        }
        // The rooms are made again from the changed walls, as the old one knows nothing of the
        // garden.
        level.Rooms().Clear();
        AddRooms(level);
        return plan;
    };
    const auto isHouse = [](const Room& room) { return glm::distance(Vec2(room.Center()), Vec2(2)) < .01f; };
    for (const bool isAround : {true, false})
        for (const bool isBelow : {false, true}) {
            OpenPlan(isAround ? PlanOfARoomWithinARoom() : planWithGardenBehind());
            ASSERT_EQ(FirstLevel().Rooms().Count(), 2);
            // Where one room lies around the other, it is the first one. Behind the house the
            // order is not given, so the one that is not centered at 2, 2 is taken.
            Room& garden = RoomNumber(isAround || !isHouse(RoomNumber(0)) ? 0 : 1);
            Change([&] { garden.SetRoomType(RoomTypes::Outdoor); });
            before = Text();
            AddLevel::StaticClick();
            driver.Seconds(1);
            ASSERT_TRUE(driver.Tap(isBelow ? "Add basement" : "Add floor"));
            driver.Seconds(1);
            auto& levels = Session().project->building->Levels();
            ASSERT_EQ(levels.Count(), 2);
            Level& level = *levels[isBelow ? 0 : 1];
            ASSERT_EQ(level.Rooms().Count(), 1) << isAround << isBelow;
            EXPECT_NE(level.Rooms()[0]->RoomType(), RoomTypes::Outdoor);
            EXPECT_TRUE(isHouse(*level.Rooms()[0]));
            // The fences are gone, and the three pieces of the far wall have become one again, so
            // a house with four outer walls is left.
            EXPECT_EQ(level.Walls().Count(), 4);
            LevelPlan& plan = AbstractController::For<LevelController>(&level)->Plan();
            for (const Wall* wall : level.Walls()) EXPECT_TRUE(plan.IsExteriorWall(*wall) && !wall->IsHidden());
            EXPECT_EQ(levels[isBelow ? 1 : 0]->Rooms().Count(), 2);
            ExpectOneStep();
        }
}

// What has a roof, or lies upstairs, is no garden; and a garden alone is all there is to copy.
TEST_F(SelectionCommandsTest, ANewLevelHasTheBalconiesAndLoggiasOfTheOneBelow) {
    // The outdoor room still has visible walls, so the first new level takes it along. On that
    // level its walls beyond x = 4.1 are hidden, which makes it open like a garden, but it lies
    // upstairs and is copied again. Last, a plan that is nothing but an open garden is copied as
    // it is, or the new level would be empty.
    OpenPlan(PlanOfRooms(2));
    const auto add = [&] {
        AddLevel::StaticClick();
        driver.Seconds(1);
        ASSERT_TRUE(driver.Tap("Add floor"));
        driver.Seconds(1);
    };
    auto& levels = Session().project->building->Levels();
    Change([&] { RoomNumber(1).SetRoomType(RoomTypes::Outdoor); });
    add();
    ASSERT_EQ(levels[1]->Rooms().Count(), 2);
    Change([&] {
        for (Wall* wall : levels[1]->Walls())
            if (wall->Center().x > 4.1f) wall->SetIsHidden(true);
    });
    add();
    EXPECT_EQ(levels[2]->Rooms().Count(), 2);

    OpenPlan();
    Change([&] {
        RoomNumber().SetRoomType(RoomTypes::Outdoor);
        for (Wall* wall : FirstLevel().Walls()) wall->SetIsHidden(true);
    });
    add();
    EXPECT_EQ(Session().project->building->Levels()[1]->Rooms().Count(), 1);
}

TEST_F(SelectionCommandsTest, TheOfferedTitleOfALevelIsNoNameOfItsOwnAlsoFromRightToLeft) {
    OpenPlan();
    I18n::SetLanguageCodeUI("he");
    AddLevel::StaticClick();
    driver.Seconds(1);
    EXPECT_TRUE(driver.Tap(I18n::Translate("#AddLowerLevel")));
    driver.Seconds(1);
    const Level& basement = *Session().project->building->Levels()[0];
    EXPECT_TRUE(basement.IsLowerLevel());
    EXPECT_EQ(basement.LevelName(), "");
    auto& shown = *AbstractController::For<LevelController>(&basement);
    // The title is given back as it is displayed, in reading order from right to left, and then as
    // mere spaces. Neither is a name that somebody chose, so the level's own name stays empty and
    // the title can follow the language.
    for (const std::string& title : {ToReadingOrder(shown.Title()), std::string("  ")}) {
        shown.SetTitle(title);
        EXPECT_EQ(basement.LevelName(), "");
    }
    I18n::SetLanguageCodeUI("en");
}

TEST_F(SelectionCommandsTest, KeysLeaveAloneWhatAFingerIsMoving) {
    OpenPlan();
    const auto chair = Put(kChair, Floor(), {2, 2});
    driver.TapAt(PixelsOf({2, 0, 2}));
    driver.Seconds(1);
    Input::MouseDown(MouseButton::Left);
    // The pointer goes from x = 2 to 1 in small steps with the button held. In the middle undo,
    // delete and escape are pressed; none of them may remove the chair, end the drag or close the
    // project.
    for (int step = 0; step <= 20; step++) {
        Input::MouseMove(PixelsOf({2 - float(step) / 20, 0, 2}));
        driver.Frames();
        if (step == 10) driver.Press(Key::Z, true), driver.Press(Key::Delete), driver.Press(Key::Escape);
    }
    Input::MouseUp(MouseButton::Left);
    driver.Seconds(1);
    ASSERT_TRUE(ProjectController::Instance());
    EXPECT_EQ(Floor().Furniture().Count(), 1);
    EXPECT_NEAR(chair->Position().X, 1, .2f);
}

TEST_F(SelectionCommandsTest, AnUndoOnAnotherFloorShowsItAndSelectsTheItem) {
    OpenPlan();
    AddLevel::StaticClick();
    driver.Seconds(1);
    ASSERT_TRUE(driver.Tap("Add floor"));
    driver.Seconds(1);
    auto& levels = Session().project->building->Levels();
    const auto chair = Put(kChair, *levels[1]->Rooms()[0]->Floor(), {1, 1});
    // The chair is upstairs. Whether that floor or the one below is seen when undo is pressed, the
    // upper one is shown afterwards with the chair selected.
    for (const int seen : {1, 0}) {
        Select(chair);
        ASSERT_TRUE(Choose("Rotate"));
        Select(nullptr);
        BaseEditorView::SetViewLevel(*AbstractController::For<LevelController>(levels[seen]));
        driver.Seconds(1);
        Session().History().Undo();
        EXPECT_EQ(chair->Rotation(), 0);
        EXPECT_EQ(EditorHelper::ViewedLevel(), levels[1]);
        EXPECT_TRUE(EditorHelper::Selection()->ActiveController());
    }
}

TEST_F(SelectionCommandsTest, AnUndoSelectsNothingBesideTheWallThatIsShown) {
    OpenPlan();
    const auto picture = Put("331", Face(kRight).Side(), {0, 1});
    // In the first round the wall with the picture is shown, in the second another one. The undo
    // changes the picture's length both times, but it selects it only where it can be seen.
    for (const Vec3 shown : {kRight, kForward}) {
        ShowPlan(&Face(kRight).Plain());
        driver.Seconds(1);
        Select(picture);
        Change([&] { Shown(picture).SetLength(1.5f, IChangeLengthController::Length); });
        ShowPlan(&Face(shown).Plain());
        driver.Seconds(1);
        Select(nullptr);
        Session().History().Undo();
        EXPECT_LT(BoxOf(picture).Size().z, 1);
        EXPECT_EQ(bool(EditorHelper::Selection()->ActiveController()), shown == kRight);
    }
}

TEST_F(SelectionCommandsTest, ALevelIsAddedWhileARoomIsSeenFromAbove) {
    Open3D();
    // The camera is far above the house and outside its walls. Adding a level must work from there
    // as well.
    Look({2, 12, -4}, {2, 0, 2});
    AddLevel::StaticClick();
    driver.Seconds(1);
    ASSERT_TRUE(driver.Tap("Add basement"));
    driver.Seconds(1);
    EXPECT_EQ(Session().project->building->Levels().Count(), 2);
}

TEST_F(SelectionCommandsTest, OnlyInnerDoorsLeadIntoARoomAndOnlyOuterWindowsHaveAView) {
    Open3D(PlanOfRooms(2));
    // Either of the two rooms may be the first in the list, so the wall they share is found from
    // the side on which this room lies.
    const bool isLeft = RoomShown().Floor()->Center3().x < 4;
    WallSide &inner = Face(isLeft ? kRight : -kRight).Side(), &outer = Face(kForward).Side();
    const struct {
        Ref<Furniture> opening;
        bool leadsOn, hasView;
    } cases[] = {{Put(kDoor, inner, {1, 0}), true, false},
                 {Put(kDoor, outer, {1, 0}), false, false},
                 {Put(kWindow, inner, {-1, 1}), false, false},
                 {Put(kWindow, outer, {-1, 1}), false, true}};
    for (const auto& each : cases) {
        // Of the four openings the inner door alone leads into another room, and the outer window
        // alone has a view that can be replaced.
        Select(each.opening);
        EXPECT_EQ(IsOffered<EnterRoom>(), each.leadsOn);
        EXPECT_EQ(IsOffered<ReplaceStreetView>(), each.hasView);
    }
}

}  // namespace
}  // namespace app
