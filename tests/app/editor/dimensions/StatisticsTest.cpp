/*
 * Checks the figures worked out for rooms, levels and a building against sums done by hand on
 * plans of known size. A test opens a plan through the fixture, may draw walls, put in openings or
 * hide a wall, and then builds the info data from what the editor shows. The expected numbers rest
 * on rooms 4 wide between the middles of walls .2 thick and 3 high, so 3.8 inside and 4.2 outside.
 * The last test also opens the popup and checks its blocks.
 */
#include "app/editor/RoomWithinRoom.h"
#include "app/editor/dimensions/LevelInfoData.h"
#include "app/editor/dimensions/RoomInfoData.h"
#include "app/editor/dimensions/RoomStatisticsPopup.h"
#include "app/editor/furnishing/FurnishedEditor.h"
#include "app/editor/plan2d/PlanEdit.h"
#include "app/ui/GuiUtils.h"
#include "document/core/I18n.h"
#include "engine/canvas/ScrollView.h"

using namespace app;

namespace {

class Statistics : public FurnishedEditor {
protected:
    // Makes one room per type. The types are set before the plan opens, so the editor starts with
    // them.
    void OpenRooms(const std::vector<std::string>& types) {
        const auto project = PlanOfRooms(int(types.size()));
        for (size_t i = 0; i < types.size(); i++)
            project->building->Levels()[0]->Rooms()[int(i)]->SetRoomType(types[i]);
        OpenPlan(project);
    }
    // A failed ASSERT returns from this helper only, and the calling test goes on.
    void Draw(Vec2 from, Vec2 to) {
        LevelController& level = *BaseEditorView::ViewLevel();
        ASSERT_TRUE(PlanEdit::Try([&] {
            const auto wall = ProjectHelper::CreateWall(from, to, 3, .2f, nullptr, true, true);
            PlanEdit edit(level);
            level.GetLevel().Walls().Add(wall);
            return edit.Apply({.wall = wall, .isDrawn = true});
        }));
        driver.Frames(3);
    }
    // Works the figures out anew on each call, so a test has to call it again after a change.
    static LevelInfoData Data() { return LevelInfoData(*BaseEditorView::ViewLevel()); }
};

}  // namespace

TEST_F(Statistics, OfOneRoom) {
    OpenRooms({"bedroom"});
    const auto window = Put("011", Face({0, 0, 1}).Side(), {0, 1.5f});
    const RoomInfoData room(RoomShown());
    EXPECT_NEAR(room.floorArea, 3.8 * 3.8, .001);
    EXPECT_NEAR(room.perimeter, 4 * 3.8, .001);
    EXPECT_NEAR(room.volume, 3.8 * 3.8 * 3, .001);
    EXPECT_NEAR(room.windowArea, window->Width() * window->Height(), .001);
    // wallsArea includes the openings, so the difference is just the window.
    EXPECT_NEAR(room.wallsArea - room.wallWithoutOpeningArea, room.windowArea, .001);

    const LevelInfoData level = Data();
    EXPECT_NEAR(level.floorAreaWithWalls, 4.2 * 4.2, .001);
    EXPECT_NEAR(level.perimeter, 4 * 4.2, .001);
    EXPECT_EQ(level.windowCount, 1);
    EXPECT_EQ(level.livingArea, room.floorArea);
}

TEST_F(Statistics, OfARoomAroundAnotherOne) {
    OpenPlan(PlanOfARoomWithinARoom());
    const RoomInfoData around(RoomShown(0)), within(RoomShown(1));
    // The inner room is 2 between its wall middles: 2.2 outside, which is cut out of this floor,
    // and 1.8 inside.
    EXPECT_NEAR(around.floorArea, 3.8 * 3.8 - 2.2 * 2.2, .001);
    // The edge of the hole counts too: 15.2 + 8.8 = 24.
    EXPECT_NEAR(around.perimeter, 4 * 3.8 + 4 * 2.2, .001);
    EXPECT_NEAR(around.wallsArea, around.perimeter * 3, .001);
    EXPECT_NEAR(within.perimeter, 4 * 1.8, .001);
}

// Its middle lies in the other room, which is larger.
TEST_F(Statistics, OfAHallRoundACorner) {
    OpenPlan();
    Draw({1, 0}, {1, 3}), Draw({1, 3}, {4, 3});
    ASSERT_EQ(FirstLevel().Rooms().Count(), 2);
    EXPECT_NEAR(Data().perimeter, 4 * 4.2, .001);
    EXPECT_NEAR(Data().floorAreaWithInteriorWalls, 3.8 * 3.8, .05);
}

TEST_F(Statistics, CountTheGroundUnderAWallThatEndsInTheRoomOnce) {
    OpenPlan();
    // About 1.4 * .2 = .28 of this wall stands on the room's floor, far more than the tolerance,
    // so counting it twice would fail.
    Draw({0, 2}, {1.5f, 2});
    EXPECT_NEAR(Data().floorAreaWithWalls, 4.2 * 4.2, .01);
}

TEST_F(Statistics, LeaveOutAHiddenWall) {
    OpenRooms({"bedroom", "hall"});
    // Picks the wall shared with a neighbour: the first room has one only towards greater x, the
    // others have one towards smaller x.
    const auto& face = Face({RoomNumber().Floor()->Center().x < 4 ? 1 : -1, 0, 0});
    Put("582", face.Side(), {0, 1});
    const float before = Data().wallsArea;
    Change([&] { face.ParentWall()->GetWall().SetIsHidden(true); });
    const LevelInfoData level = Data();
    // Both faces go, 22.8 in all. The four wall ends that met it grow by .1 * 3 each, 1.2
    // together, which the tolerance of 2 takes in.
    EXPECT_NEAR(level.wallsArea, before - 2 * 3.8 * 3, 2) << "the others go on to its middle";
    EXPECT_EQ(level.wallWithoutOpeningArea, level.wallsArea);
    EXPECT_EQ(level.doorCount, 0);
}

TEST_F(Statistics, CountRoomsByTheirKindAndADoorOnce) {
    OpenRooms({"bedroom", "garage", "hall", "kitchens", "outdoor"});
    Put("582", Face({RoomNumber().Floor()->Center().x < 4 ? 1 : -1, 0, 0}).Side(), {0, 1});
    constexpr double kRoom = 3.8 * 3.8, kInnerWalls = 4 * 3.9 * .2;  // they reach to the middle of the outer ones
    LevelInfoData level = Data();
    EXPECT_EQ(level.doorCount, 1);
    EXPECT_NEAR(level.floorAreaWithInteriorWalls, 5 * kRoom + kInnerWalls, .01);
    EXPECT_NEAR(level.floorAreaWithoutWalls, 5 * kRoom, .01);
    EXPECT_NEAR(level.floorAreaWithWalls, 20.2 * 4.2, .01);
    EXPECT_NEAR(level.livingArea, 4 * kRoom, .01);
    EXPECT_NEAR(level.volume, 4 * kRoom * 3, .01);
    EXPECT_EQ(std::tuple(level.roomCount, level.kitchenCount, level.otherCount), std::tuple(3, 0, 3));

    I18n::SetLanguageCodeUI("ru");
    level = Data();
    // The counts are already taken, so the language, which is shared, can go back before the
    // check.
    I18n::SetLanguageCodeUI("en");
    EXPECT_EQ(std::tuple(level.roomCount, level.kitchenCount, level.otherCount), std::tuple(2, 1, 2));
}

TEST_F(Statistics, OfABuildingSumAllButThePerimeterAndAreShownInOrder) {
    const auto project = PlanOfRooms(2);
    project->building->Levels()[0]->SetIsLowerLevel(true);
    const auto other = PlanOfRooms();
    // The reference keeps the level alive between its removal from one building and its adding to
    // the other.
    const Ref<Level> upper = other->building->Levels()[0];
    other->building->Levels().Remove(upper);
    project->building->Levels().Add(upper);
    OpenPlan(project);
    GuiUtils::SetUseInches(false);
    const BuildingInfoData building(Session().building->Levels().All<LevelController>());
    EXPECT_EQ(building.roomCount, 3);
    // This is the outline of the one-room upper level alone; the lower one, 8.2 by 4.2, would have
    // 24.8.
    EXPECT_NEAR(building.perimeter, 4 * 4.2, .001);

    Make<RoomStatistics>()->Click();
    driver.Seconds(1);
    EXPECT_TRUE(driver.Shows("BUILDING SUMMARY"));
    std::string kinds;
    for (const auto& block : driver.Find("RoomStatisticsPopup")->Find("ContentContainer")->Children())
        kinds += block->Name().substr(0, block->Name().find("Block")) + " ";
    // The wheel turns them also where nothing is written.
    const auto* list = driver.Find("RoomStatisticsPopup")->Find("View")->Get<ScrollView>();
    for (int i = 0; i < 80; i++) driver.Wheel({0, -1}, list->Area().ScreenRect().Center());
    EXPECT_NEAR(list->NormalizedPosition().y, 0, .01f);
    EXPECT_EQ(kinds, "LevelSummary LevelSummary LevelSummary LevelTitle Room Room LevelTitle Room ");
}
