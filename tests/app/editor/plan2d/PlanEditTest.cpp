#include "app/editor/plan2d/PlanEdit.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "app/editor/OpenHome.h"
#include "app/editor/PlanOfRooms.h"
#include "document/core/VectorUtils.h"

namespace app {
namespace {

// Square rooms side by side, 4 m from wall to wall, and a person who changes their walls.
struct Plan {
    OpenHome home;
    Level& level = home.FirstLevel();
    LevelController& controller = *AbstractController::For<LevelController>(&level);

    explicit Plan(int columns = 1) : home(PlanOfRooms(columns, 1)) {}

    Ref<Wall> Between(Vec2 a, Vec2 b) const {
        for (Wall* wall : level.Walls())
            if ((VectorUtils::Equal(wall->Start(), a) && VectorUtils::Equal(wall->End(), b)) ||
                (VectorUtils::Equal(wall->Start(), b) && VectorUtils::Equal(wall->End(), a)))
                return wall;
        return nullptr;
    }
    // As the tools do it: one transaction, taken back when it fails.
    template <class Action>
    bool Change(const Action& action) {
        HistoryManager& history = *home.project->history;
        PlanEdit edit(controller);
        history.OpenTransaction();
        const bool isDone = edit.Apply(action());
        isDone ? history.CommitTransaction() : history.CancelTransaction();
        return isDone;
    }
    bool Draw(Vec2 from, Vec2 to) {
        return Change([&] {
            const auto wall = Make<Wall>(1.f, 3.f, .2f);
            wall->SetStartEnd(from, to);
            level.Walls().Add(wall);
            return WallChange{.wall = wall, .isDrawn = true, .leastLength = .2f};
        });
    }
    bool Remove(const Ref<Wall>& wall) {
        return Change([&] { return WallChange{.wall = wall, .isRemoval = true}; });
    }
    static Ref<Furniture> Put(const AbstractPlain& plain, Point at) {
        const auto item = Make<Furniture>(.5f, .5f, .1f);
        item->SetPosition(at);
        plain.Furniture().Add(item);
        return item;
    }
    Room& RoomAt(Vec2 point) const { return *LevelPlan(&level).RoomAt(point); }
    // Where something that hangs on a wall is in the world; none when no wall has it.
    std::optional<Vec3> PlaceOf(const Furniture& item) const {
        for (const auto& side : level.GetAllWalls())
            if (side->Furniture().IndexOf(&item) >= 0)
                return AbstractController::For<WallSideController>(side.Get())->ProjectTo3D(item.Position());
        return {};
    }
    // "2 rooms, 7 walls"
    std::string Count() const { return Concat(level.Rooms().Count(), " rooms, ", level.Walls().Count(), " walls"); }
};

TEST(PlanEdit, AWallAcrossARoomMakesTwo) {
    Plan plan;
    Room& before = *plan.level.Rooms()[0];
    before.SetRoomType("bedroom"), before.SetRoomName("Mine");
    before.Floor()->SetMaterial(Make<MaterialData>(Color::Bytes(1, 2, 3)));
    const auto left = Plan::Put(*before.Floor(), {.5f, 2}), right = Plan::Put(*before.Floor(), {3, 2});
    const auto lamp = Plan::Put(*before.Ceiling(), {-3, 2});

    ASSERT_TRUE(plan.Draw({1, 0}, {1, 4}));
    EXPECT_EQ(plan.Count(), "2 rooms, 7 walls");
    Room &small = plan.RoomAt({.5f, 2}), &large = plan.RoomAt({3, 2});
    EXPECT_NE(small.RoomName(), large.RoomName()) << "only one of them is still the old one";
    for (const Room* room : {&small, &large}) {
        EXPECT_EQ(room->RoomType(), "bedroom");
        EXPECT_EQ(room->Floor()->Material()->color, Color::Bytes(1, 2, 3));
    }
    EXPECT_TRUE(small.Floor()->Furniture().Contains(left));
    EXPECT_TRUE(large.Floor()->Furniture().Contains(right));
    EXPECT_TRUE(large.Ceiling()->Furniture().Contains(lamp));

    plan.home.project->history->Undo();
    EXPECT_EQ(plan.Count(), "1 rooms, 4 walls");
    EXPECT_EQ(before.Floor()->Furniture().Count(), 2);
}

TEST(PlanEdit, TheLargestPartKeepsTheRoomsName) {
    for (const bool isClosetLeft : {true, false}) {
        Plan plan;
        plan.level.Rooms()[0]->SetRoomName("Anna");
        const float place = isClosetLeft ? 1 : 3;
        ASSERT_TRUE(plan.Draw({place, 0}, {place, 4}));
        Room &left = plan.RoomAt({.5f, 2}), &right = plan.RoomAt({3.5f, 2});
        EXPECT_EQ(left.RoomName(), isClosetLeft ? "" : "Anna");
        EXPECT_EQ(right.RoomName(), isClosetLeft ? "Anna" : "");
    }
    Plan plan(3);
    for (Room* room : plan.level.Rooms()) room->SetRoomName(room->Center().x < 4 ? "Hall" : "Anna");
    ASSERT_TRUE(plan.Remove(plan.Between({8, 0}, {8, 4})));
    ASSERT_TRUE(plan.Remove(plan.Between({4, 0}, {4, 4})));
    ASSERT_EQ(plan.level.Rooms().Count(), 1);
    EXPECT_EQ(plan.level.Rooms()[0]->RoomName(), "Anna");
}

TEST(PlanEdit, RoomsFollowTheirWalls) {
    Plan joined(2);
    const Ref<Room> first = joined.level.Rooms()[0], second = joined.level.Rooms()[1];
    const auto item = Plan::Put(*second->Floor(), second->Center());
    ASSERT_TRUE(joined.Remove(joined.Between({4, 0}, {4, 4})));
    EXPECT_EQ(joined.Count(), "1 rooms, 6 walls");
    EXPECT_EQ(joined.level.Rooms()[0], first.Raw());
    EXPECT_FLOAT_EQ(VectorUtils::GetPolygonArea(first->Shape()), 32);
    EXPECT_TRUE(first->Floor()->Furniture().Contains(item));

    Plan opened;
    const auto chair = Plan::Put(*opened.level.Rooms()[0]->Floor(), {2, 2});
    ASSERT_TRUE(opened.Remove(opened.Between({0, 0}, {4, 0})));
    EXPECT_EQ(opened.Count(), "0 rooms, 3 walls");
    EXPECT_TRUE(opened.level.Floor()->Furniture().Contains(chair)) << "it stands in the open now";
    ASSERT_TRUE(opened.Draw({0, 0}, {4, 0}));
    EXPECT_TRUE(opened.level.Rooms()[0]->Floor()->Furniture().Contains(chair));

    // The room's corner is pulled out; both walls there have moved along.
    Plan moved;
    const auto wall = moved.Between({4, 0}, {4, 4}), next = moved.Between({0, 4}, {4, 4});
    EXPECT_TRUE(moved.Change([&] {
        const auto pull = [](const Ref<Wall>& each) { each->SetStartEnd(each->Start(), {5, 5}); };
        pull(wall), pull(next);
        return WallChange{wall, ClickZone::End, {}, {next}};
    }));
    EXPECT_EQ(moved.Count(), "1 rooms, 4 walls");
    EXPECT_FLOAT_EQ(VectorUtils::GetPolygonArea(moved.level.Rooms()[0]->Shape()), 20);
}

TEST(PlanEdit, WhatHangsOnAWallStaysInItsPlace) {
    struct {
        const char* what;
        Vec2 start, end;  // of the wall that is there
        std::pair<Vec2, Vec2> drawn;
    } cases[] = {{"a wall that is cut", {10, 0}, {16, 0}, {{12, -3}, {12, 3}}},
                 {"one that is cut near its start", {10, 0}, {16, 0}, {{10.005f, -3}, {10.005f, 3}}},
                 {"one that is drawn on", {10, 0}, {16, 0}, {{16, 0}, {20, 0}}},
                 {"drawn on, though it runs the other way", {16, 0}, {10, 0}, {{16, 0}, {20, 0}}},
                 {"one that a longer one covers", {10, 0}, {16, 0}, {{8, 0}, {20, 0}}},
                 {"covered the other way", {16, 0}, {10, 0}, {{8, 0}, {20, 0}}}};
    for (const auto& each : cases) {
        SCOPED_TRACE(each.what);
        Plan plan;
        const auto wall = Make<Wall>(1.f, 3.f, .2f);
        wall->SetStartEnd(each.start, each.end);
        plan.level.Walls().Add(wall);
        std::vector<std::pair<Ref<Furniture>, Vec3>> items;
        for (const auto& face : {wall->Front(), wall->Back()})
            for (const float x : {-2.f, 2.2f}) {
                const auto item = Plan::Put(*face, {x, 1.5f});
                items.emplace_back(item, *plan.PlaceOf(*item));
            }
        ASSERT_TRUE(plan.Draw(each.drawn.first, each.drawn.second));
        for (const auto& [item, place] : items) {
            const auto now = plan.PlaceOf(*item);
            ASSERT_TRUE(now) << "lost from " << place.x;
            EXPECT_LT(glm::distance(*now, place), .01f) << "from " << place.x << ", " << place.z;
        }
    }
}

TEST(PlanEdit, WallsMeetAndGoOn) {
    const struct {
        const char* what;
        std::vector<std::pair<Vec2, Vec2>> drawn;
        const char* result;
    } cases[] = {{"through a room and out on both sides", {{{1, -1}, {1, 5}}}, "2 rooms, 9 walls"},
                 {"ends a little short of the wall", {{{1, 0}, {1, 3.996f}}}, "2 rooms, 7 walls"},
                 {"ends well before it", {{{1, 0}, {1, 3}}}, "1 rooms, 6 walls"},
                 {"goes on in line", {{{10, 0}, {12, 0}}, {{12, 0}, {14, 0}}}, "1 rooms, 5 walls"},
                 {"covers the ends of others",
                  {{{1, 0}, {1, 1.95f}}, {{1.005f, 4}, {1.005f, 2.05f}}, {{0, 2}, {4, 2}}},
                  "4 rooms, 12 walls"},
                 {"covers an end that goes through", {{{1, 0}, {1, 2.05f}}, {{0, 2}, {4, 2}}}, "3 rooms, 10 walls"},
                 {"crosses others a little before their ends",
                  {{{1, 0}, {1, 2.006f}}, {{2, 4}, {2, 1.995f}}, {{0, 2}, {4, 2}}},
                  "4 rooms, 13 walls"},
                 {"passes well beside an end", {{{1, 0}, {1, 1.8f}}, {{0, 2}, {4, 2}}}, "2 rooms, 9 walls"},
                 {"lies on a part of another", {{{10, 0}, {14, 0}}, {{12, 0}, {16, 0}}}, "1 rooms, 5 walls"},
                 {"lies within another", {{{1, 0}, {3, 0}}}, "1 rooms, 4 walls"},
                 {"too short to be meant", {{{1, 1}, {1.1f, 1}}}, "1 rooms, 4 walls"}};
    for (const auto& each : cases) {
        Plan plan;
        for (const auto& [from, to] : each.drawn) plan.Draw(from, to);
        EXPECT_EQ(plan.Count(), each.result) << each.what;
        for (const Wall* wall : plan.level.Walls()) EXPECT_TRUE(IsOrthogonal(*wall)) << each.what;
    }
}

TEST(PlanEdit, WhatWouldSpoilThePlanIsRefused) {
    Plan plan(2);
    const auto middle = plan.Between({4, 0}, {4, 4});
    const auto shapes = [&] { return std::pair(plan.level.Rooms()[0]->Shape(), plan.level.Rooms()[1]->Shape()); };
    const auto before = shapes();

    // Across another wall.
    EXPECT_FALSE(plan.Change([&] {
        middle->SetStartEnd({3, 2}, {3, 6});
        return WallChange{middle, ClickZone::Center};
    }));
    EXPECT_EQ(middle->Start(), Vec2(4, 0));
    EXPECT_EQ(shapes(), before);
    EXPECT_EQ(plan.Count(), "2 rooms, 7 walls");
}

TEST(PlanEdit, APreviewShowsARoomThatWouldBeMade) {
    Plan plan;
    const auto count = [&] {
        int floors = 0;
        plan.controller.Owner().ForEach([&](SceneObject& object) { floors += object.Name() == "TEMP_FLOOR"; });
        return floors;
    };
    PlanEdit edit(plan.controller);
    const auto wall = Make<Wall>(1.f, 3.f, .2f);
    plan.level.Walls().Add(wall);
    const auto drawTo = [&](Vec2 end) {
        wall->SetStartEnd({4, 1}, end);
        return edit.Preview({.wall = wall, .isDrawn = true});
    };
    for (const auto& [from, to] : {std::pair(Vec2(6, 1), Vec2(6, 3)), std::pair(Vec2(6, 3), Vec2(4, 3))}) {
        const auto other = Make<Wall>(1.f, 3.f, .2f);
        other->SetStartEnd(from, to);
        plan.level.Walls().Add(other);
    }
    EXPECT_TRUE(drawTo({5, 1}));
    EXPECT_EQ(count(), 0);
    EXPECT_TRUE(drawTo({6, 1}));
    EXPECT_EQ(count(), 1);
    edit.EndPreview();
    EXPECT_EQ(count(), 0);
    EXPECT_EQ(plan.level.Rooms().Count(), 1) << "nothing has happened";
}

}  // namespace
}  // namespace app
