/*
 * Checks what a level's plan knows about its walls and rooms, and beside it the controllers, wall
 * coordinates and outlines that work on the same geometry. TwoRooms supplies the plan for the
 * level tests, and extra walls or rooms are drawn into it before or after a LevelPlan is made. A
 * LevelPlan that is kept over changes has to be told of them through Removed and Changed, so one
 * test compares it with a freshly built one after each round of edits. The RoomController tests
 * open the project first, since they ask for controllers, while the last two tests need no level
 * at all.
 */
#include "app/editor/scene/LevelPlan.h"

#include <gtest/gtest.h>

#include "app/editor/OpenHome.h"
#include "app/editor/PlanOfRooms.h"
#include "app/editor/scene/MeshUtils.h"
#include "app/editor/scene/RoomController.h"
#include "app/editor/scene/WallFrame.h"
#include "document/core/VectorUtils.h"

namespace app {
namespace {

// Two rooms side by side, 4 m from wall to wall, and what else is drawn into them.
struct TwoRooms {
    Ref<Project> project = PlanOfRooms(2, 1);
    Level& level = *project->building->Levels()[0];

    // Either direction will do, but both ends must match, so a wall that was moved is no longer
    // found by its old corners. Gives null if there is none.
    Ref<Wall> Between(Vec2 a, Vec2 b) const {
        for (Wall* wall : level.Walls())
            if ((AlmostEqual(wall->Start(), a) && AlmostEqual(wall->End(), b)) ||
                (AlmostEqual(wall->Start(), b) && AlmostEqual(wall->End(), a)))
                return wall;
        return nullptr;
    }
    // The wall is only put into the level. A LevelPlan that already exists doesn't know it before
    // Changed() is called.
    Ref<Wall> Add(Vec2 a, Vec2 b) const {
        const auto wall = Make<Wall>(1.f, 3.f, .1f);
        wall->SetStartEnd(a, b);
        level.Walls().Add(wall);
        return wall;
    }
    // Builds a plan for this one question, so it sees the level as it is now. The point must lie
    // in a room, for the result is dereferenced unchecked.
    Room& At(Vec2 point) const { return *LevelPlan(&level).RoomAt(point); }
};

TEST(LevelPlan, KnowsWhichWallsBoundWhichRooms) {
    const TwoRooms home;
    const auto alone = home.Add({1, 1}, {3, 1}), outside = home.Add({20, 0}, {22, 0});
    // Made after both walls were added, so nothing has to be reported to it.
    LevelPlan plan(&home.level);
    const auto outer = home.Between({0, 0}, {0, 4}), shared = home.Between({4, 0}, {4, 4});
    const Room &left = home.At({1, 2}), &right = home.At({5, 2});

    for (const Room* room : {&left, &right}) {
        const RoomShape shape = home.level.GetRoomShape(*room);
        EXPECT_EQ(plan.Of(*room).shape.walls, shape.walls);
        EXPECT_EQ(plan.Of(*room).shape.wallSides, shape.wallSides);
    }
    // A wall within the room that isn't part of its outline turns both its faces to that same
    // room.
    EXPECT_EQ(plan.Of(left).innerFaces, (std::vector<Ref<WallSide>>{alone->Front(), alone->Back()}));
    EXPECT_TRUE(plan.Of(right).innerFaces.empty());
    for (const auto& [face, other] :
         {std::pair(shared->Front(), shared->Back()), std::pair(shared->Back(), shared->Front())}) {
        // Seen from its other face, what was behind the shared wall is in front of it. The flags
        // are compared index by index, so both faces must also list their surroundings in the same
        // order.
        ASSERT_EQ(plan.Around(face.Get()).size(), 2u);
        for (int i : {0, 1})
            EXPECT_NE(plan.Around(face.Get())[size_t(i)].isBehind, plan.Around(other.Get())[size_t(i)].isBehind);
    }
    // The two answers don't depend on each other: a wall is exterior if it has no room on at least
    // one side, and separate if it is in no room's outline. So the wall at x = 20 is both, and the
    // shared one neither.
    const std::pair<Ref<Wall>, std::pair<bool, bool>> kinds[] = {// exterior, separate
                                                                 {outer, {true, false}},
                                                                 {shared, {false, false}},
                                                                 {alone, {false, true}},
                                                                 {outside, {true, true}}};
    for (const auto& [wall, expected] : kinds) {
        EXPECT_EQ(plan.IsExteriorWall(*wall), expected.first);
        EXPECT_EQ(plan.IsSeparateWall(*wall), expected.second);
    }
}

TEST(LevelPlan, StaysRightWhileThePlanChanges) {
    const TwoRooms home;
    LevelPlan plan(&home.level);
    // Compares the kept plan with one built from scratch. For the surroundings of a face only
    // their number is compared, not what they are.
    const auto isRight = [&] {
        LevelPlan fresh(&home.level);
        for (const Room* room : home.level.Rooms())
            if (plan.Of(*room).shape.wallSides != fresh.Of(*room).shape.wallSides ||
                plan.Of(*room).innerFaces != fresh.Of(*room).innerFaces)
                return false;
        for (const Wall* wall : home.level.Walls())
            for (const WallSide* face : wall->Sides())
                if (plan.Around(face).size() != fresh.Around(face).size()) return false;
        return true;
    };
    ASSERT_TRUE(isRight());

    const auto shared = home.Between({4, 0}, {4, 4});
    home.level.Walls().Remove(shared);
    // The local reference keeps the wall alive after the level has let go of it, so the plan can
    // still be told which one it was.
    plan.Removed(*shared);
    // Drawn from the other end, so its front lies where the back of the old wall was. Faces
    // remembered from before would be wrong here.
    const auto other = home.Add({4, 4}, {4, 0});
    plan.Changed();
    EXPECT_TRUE(isRight()) << "another wall in its place";
    EXPECT_EQ(plan.Around(other->Front().Get()).size(), 2u);

    const Ref<Room> right = &home.At({5, 2});
    // The corner at (8, 4) goes to (9, 4). The floor and the two walls that meet there are changed
    // one by one, each wall found by its old ends, and the plan hears of it once all of them fit
    // together again.
    right->Floor()->SetShape({{4, 0}, {4, 4}, {9, 4}, {8, 0}});
    home.Between({8, 0}, {8, 4})->SetStartEnd({8, 0}, {9, 4});
    home.Between({4, 4}, {8, 4})->SetStartEnd({4, 4}, {9, 4});
    // The right edge now runs from (8, 0) to (9, 4), so it is at x = 8.5 where y = 2 and at x =
    // 8.75 where y = 3. This wall lies just inside it, but would have been outside the old edge at
    // x = 8.
    home.Add({8.2f, 2}, {8.4f, 3});
    plan.Changed();
    EXPECT_TRUE(isRight()) << "a corner was dragged, over a wall that stands alone";
    EXPECT_EQ(plan.Of(*right).innerFaces.size(), 2u);

    home.level.Rooms().Remove(right);
    plan.Changed();
    EXPECT_TRUE(isRight()) << "a room less";
    // With the right room gone, the wall that was shared has a room on one side only.
    EXPECT_TRUE(plan.IsExteriorWall(*other));
}

TEST(LevelPlan, KnowsRoomsWithinRooms) {
    const TwoRooms home;
    const auto small = Make<Room>(3.f);
    small->Floor()->SetShape({{1, 1}, {1, 2}, {2, 2}, {2, 1}});
    home.level.Rooms().Add(small);
    LevelPlan plan(&home.level);
    EXPECT_TRUE(plan.IsInscribed(*small));
    EXPECT_FALSE(plan.IsInscribed(home.At({3, 3})));
    // The point lies in the small room and in the large one around it. The inner one wins.
    EXPECT_EQ(plan.RoomAt({1.5f, 1.5f}), small);
    EXPECT_FALSE(plan.RoomAt({-1, 0}));
}

TEST(RoomController, MeasuresBetweenItsWalls) {
    const TwoRooms home;
    OpenHome open(home.project);
    const auto* room = AbstractController::For<RoomController>(&home.At({1, 2}));
    // The walls' axes are 4 m apart and half a thickness of .1 is lost at either end: 4 - 2 * .1 =
    // 3.8.
    EXPECT_NEAR(room->Size().Width, 3.8f, 1e-4f);
    EXPECT_NEAR(room->GetArea(), 3.8f * 3.8f, 1e-3f);
}

TEST(RoomController, TakesItsOwnWallsWithIt) {
    const TwoRooms home;
    OpenHome open(home.project);
    std::vector<Ref<Wall>> removed;
    // The callback is static and writes to a local variable, so it must be reset before the test
    // ends.
    AbstractRoomController::RemoveWalls.Set([&](const std::vector<Ref<Wall>>& walls) { removed = walls; });
    const auto shared = home.Between({4, 0}, {4, 4});
    shared->Front()->Furniture().Add(Make<Furniture>());
    shared->Back()->Furniture().Add(Make<Furniture>());
    AbstractController::For<RoomController>(&home.At({1, 2}))->Remove();
    // The left room has four walls. The one at x = 4 also bounds the right room and isn't handed
    // over for removal.
    EXPECT_EQ(removed.size(), 3u);
    EXPECT_EQ(shared->Front()->Furniture().Count() + shared->Back()->Furniture().Count(), 1)
        << "what hangs in the other room stays";
    AbstractRoomController::RemoveWalls.Reset();
}

TEST(WallFrame, TwoFramesHalfATurnApart) {
    const auto wall = Make<Wall>(1.f, 3.f, .2f);
    wall->SetStartEnd({1, 1}, {1, 5});  // up the plan
    const WallFrame frame(*wall);
    // The wall is 4 m long around its centre (1, 3). Two metres along x is its end in the
    // footprint's frame, but its start in the wall's own.
    EXPECT_TRUE(AlmostEqual(frame.ToPlan(FootprintPoint(2, 0)), Vec2(1, 5)));
    EXPECT_TRUE(AlmostEqual(frame.ToPlan(WallPoint(2, 0)), Vec2(1, 1)));
    EXPECT_TRUE(AlmostEqual(frame.ToPlan(FootprintPoint(0, .1f)), Vec2(.9f, 3)));
    // In the footprint's frame this point is (2, .1). Half a turn changes both signs.
    EXPECT_TRUE(AlmostEqual(Vec2(frame.ToWall({.9f, 5})), Vec2(-2, -.1f)));
    // As the wall's scene object turns it, and as its faces are stored.
    const Vec3 turned = FromEuler(0, wall->Rotation(), 0) * WallPoint(2, -.1f).At(0);
    EXPECT_TRUE(AlmostEqual(Vec2(turned.x, turned.z) + wall->Center(), frame.ToPlan(WallPoint(2, -.1f))));
    // Half the thickness of .2 towards negative y, which by the lines above is the side at x = .9.
    EXPECT_TRUE(AlmostEqual(wall->Front()->Center(), Vec2(0, -.1f)));
}

TEST(MeshUtils, OutlinesFaceTheWantedWayWithoutTheirSpikes) {
    const std::vector<Vec2> square{{0, 0}, {2, 0}, {2, 2}, {0, 2}}, turned(square.rbegin(), square.rend());
    for (const auto& outline : {square, turned})
        for (const bool up : {true, false}) {
            const auto mesh = MeshUtils::CreateMeshFromVertices(outline, up);
            ASSERT_EQ(mesh->TriangleCount(), 2);
            const auto& p = mesh->positions;
            const auto& t = mesh->parts[0];
            // The sign of y in the cross product tells which way a triangle faces. It must follow
            // the flag, whichever way round the outline was given.
            EXPECT_EQ(glm::cross(p[t[1]] - p[t[0]], p[t[2]] - p[t[0]]).y > 0, up);
            // Texture coordinates are the outline's points in the order given, also where the
            // triangles had to be turned over.
            EXPECT_EQ(mesh->uvs, outline);
        }
    // The outline runs on from (2, 0) to (5, 0) and straight back. The tip goes, and the two
    // visits to (2, 0) become one.
    EXPECT_EQ(MeshUtils::WithoutSpikes({{0, 0}, {2, 0}, {5, 0}, {2, 0}, {2, 2}}),
              (std::vector<Vec2>{{0, 0}, {2, 0}, {2, 2}}));
    // One wall joins an inner loop to the outer one: the way along it leads to floor.
    const std::vector<Vec2> ring{{0, 0}, {0, 6}, {6, 6}, {6, 0}, {2, 0}, {2, 2},
                                 {4, 2}, {4, 4}, {2, 4}, {2, 2}, {2, 0}};
    EXPECT_EQ(MeshUtils::WithoutSpikes(ring), ring);
}

}  // namespace
}  // namespace app
