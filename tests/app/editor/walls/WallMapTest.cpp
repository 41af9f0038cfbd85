/*
 * Checks which walls the map reports when another one changes, and what it finds at the ends of a
 * wall. The first test is one sequence: each step starts from the positions the steps before it
 * left, and expect empties the list of reported walls for the next. Changes are made on the walls
 * themselves after Add, so the map has to notice them unasked.
 */
#include "app/editor/walls/WallMap.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace app {
namespace {

Ref<Wall> MakeWall(Vec2 start, Vec2 end) {
    auto wall = Make<Wall>();
    wall->SetStartEnd(start, end);
    return wall;
}

TEST(WallMap, TellsOfEveryWallThatMustBeJoinedAnew) {
    std::vector<const Wall*> told;
    WallMap map([&](Wall& wall) {
        // A wall may be reported more than once for one change; only who is told counts here.
        if (std::find(told.begin(), told.end(), &wall) == told.end()) told.push_back(&wall);
    });
    const auto a = MakeWall({0, 0}, {4, 0}), b = MakeWall({4, 0}, {4, 3}), stub = MakeWall({2, 0}, {2, 1.5f}),
               far = MakeWall({10, 0}, {10, 3});
    for (const auto& wall : {a, b, stub, far}) map.Add(*wall);
    const auto expect = [&](std::vector<Ref<Wall>> walls, const char* what) {
        SCOPED_TRACE(what);
        EXPECT_EQ(told.size(), walls.size());
        for (const auto& wall : walls) EXPECT_EQ(std::count(told.begin(), told.end(), wall.Get()), 1);
        told.clear();
    };
    // Forgets what was reported while the walls were being added.
    told.clear();
    a->SetMaterial(Make<MaterialData>());
    expect({}, "a finish");
    // The changed wall itself is not expected, only those that meet it: b at its end and stub
    // against its side.
    a->SetDepth(.3f);
    expect({b, stub}, "its thickness");
    far->SetStartEnd({4, 3}, {10, 3});
    expect({b}, "moved to a new neighbour");
    // Both old neighbours have to close their ends again, a at {4, 0} and far at {4, 3}.
    b->SetStartEnd({20, 0}, {20, 3});
    expect({a, far}, "moved away from both");
    stub->SetIsHidden(true);
    expect({a}, "hidden");
    map.Remove(*stub);
    expect({a}, "removed");
}

TEST(WallMap, JointsHoldWhatMeetsThere) {
    WallMap map([](Wall&) {});
    const auto wall = MakeWall({0, 0}, {4, 0}), next = MakeWall({0, 3}, {0, 0}), across = MakeWall({4, -30}, {4, 25}),
               hidden = MakeWall({0, 0}, {-3, 0});
    hidden->SetIsHidden(true);
    for (const auto& each : {wall, next, across, hidden}) map.Add(*each);

    const auto start = map.JointOf(*wall, true), end = map.JointOf(*wall, false);
    ASSERT_EQ(start.size(), 2u);
    EXPECT_EQ(start[0].away, Vec2(1, 0));
    EXPECT_EQ(start[1].away, Vec2(0, 1));
    EXPECT_FALSE(start[1].passes);
    ASSERT_EQ(end.size(), 3u);
    EXPECT_EQ(end[0].away, Vec2(-1, 0));
    EXPECT_TRUE(end[1].passes && end[2].passes);
    EXPECT_EQ(end[1].away, -end[2].away);
    EXPECT_EQ(map.JointOf(*across, true).size(), 1u);
    // Unlike JointOf, this also lists hidden walls, and it leaves out the wall it is given.
    EXPECT_EQ(map.EndingAt({0, 0}, wall.Get()), (std::vector<Wall*>{next.Get(), hidden.Get()}));
}

}  // namespace
}  // namespace app
