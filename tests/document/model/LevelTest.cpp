/*
 * Checks how a level keeps its parts in step and how rooms are found from walls. The first tests
 * cover altitudes, heights, the extent of a level and lamps on a ceiling. The later ones build
 * walls from plain lines with Walls, Ring and operator+, then let Level::GetRoomShapes find the
 * loops in them, or set a room's outline and ask GetRoomShape which walls run along it. Outlines
 * go clockwise with y upwards, and the lookup by outline depends on that.
 */
#include "Plan.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/core/Device.h"
#include "document/core/VectorUtils.h"
#include "document/furnishing/LevelFurniture.h"

namespace document {
namespace {

using Points = std::vector<Vec2>;

TEST_F(PlanTest, StoreysStandOnEachOther) {
    const auto building = Make<Building>();
    for (const float height : {3.f, 2.5f, 2.8f}) building->Levels().Add(Make<Level>(height));
    const auto& levels = building->Levels();
    EXPECT_FLOAT_EQ(building->GetLevelAltitude(levels[0]), 0);
    // A gap of 0.001 lies above each storey: 3 + 0.001, then 2.5 + 0.001 more gives 5.502. A null
    // level is logged and yields the top of the building, 5.502 + 2.8 + 0.001.
    EXPECT_FLOAT_EQ(building->GetLevelAltitude(levels[1]), 3.001f);
    EXPECT_FLOAT_EQ(building->GetLevelAltitude(levels[2]), 5.502f);
    EXPECT_FLOAT_EQ(building->GetLevelAltitude(nullptr), 8.303f);
    EXPECT_TRUE(log.Contains("level is null in GetLevelAltitude"));
}

TEST_F(PlanTest, WallsFollowTheHeightOfTheirStorey) {
    const struct {
        float height;
        // The storey starts at 3. Lowered to 2.5 it cuts the walls of 3 and 2.8 and leaves the one
        // of 1. Raised to 3.5 it takes along just the wall that was as high as itself.
        std::array<float, 3> walls;
    } cases[] = {{2.5f, {2.5f, 2.5f, 1}}, {3.5f, {3.5f, 2.8f, 1}}};
    for (const auto& [height, expected] : cases) {
        const auto level = Make<Level>(3.f);
        for (const float wallHeight : {3.f, 2.8f, 1.f}) level->Walls().Add(Make<Wall>(1.f, wallHeight, 0.2f));
        level->SetHeight(height);
        for (int i = 0; i < 3; ++i) EXPECT_EQ(level->Walls()[i]->Height(), expected[size_t(i)]);
        EXPECT_EQ(level->Rooms()[0]->Height(), height);
    }
}

TEST_F(PlanTest, ALevelIsAsLargeAsWhatIsOnIt) {
    const auto level = Make<Level>();
    EXPECT_EQ(level->Shape().size(), 4);
    const Vec2 empty = Device::IsPortrait() ? Vec2(3, 4) : Vec2(4, 3);
    EXPECT_EQ(level->Shape().Points(), (Points{-empty, {-empty.x, empty.y}, empty, {empty.x, -empty.y}}));
    level->Rooms()[0]->Floor()->SetShape({{0, 0}, {0, 10}, {2, 10}, {2, 0}});
    // The floor is 2 wide, and the shape widens evenly about its middle at x = 1 to 4, while y
    // keeps its 0 to 10.
    EXPECT_EQ(level->Shape().Points(), (Points{{-1, 0}, {-1, 10}, {3, 10}, {3, 0}}));
}

TEST_F(PlanTest, ALampAtTheCentreOfTheCeilingStaysThere) {
    const auto ceiling = Make<Ceiling>();
    const auto lamp = Make<Furniture>(), other = Make<Furniture>();
    // Off the centre (-2, 2) by 0.4, which still counts as central. When the ceiling becomes 6
    // wide the lamp goes to the new centre, (-3, 2), without keeping its offset; the other one is
    // too far away and stays.
    lamp->SetPosition({-2.4f, 2});
    other->SetPosition({-1, 1});
    ceiling->Furniture().Add(other);
    ceiling->Furniture().Add(lamp);
    ceiling->SetShape({{0, 0}, {4, 0}, {4, 4}, {0, 4}});
    ceiling->SetShape({{0, 0}, {3, 0}, {4, 0}, {4, 4}, {0, 4}});
    EXPECT_EQ(lamp->Position(), Point(-2.4f, 2)) << "the next room's wall comes to another place";
    ceiling->SetShape({{0, 0}, {6, 0}, {6, 4}, {0, 4}});
    EXPECT_EQ(lamp->Position(), Point(-3, 2));
    EXPECT_EQ(other->Position(), Point(-1, 1));
}

// ---- Rooms from walls ----

struct Line {
    Vec2 start, end;
};
std::vector<Ref<Wall>> Walls(const std::vector<Line>& lines) {
    std::vector<Ref<Wall>> walls;
    for (const auto& [start, end] : lines) walls.push_back(WallBetween(start, end));
    return walls;
}
// Four lines in the order bottom, right, top, left, each starting where the last one ended. Tests
// pick walls by these positions.
std::vector<Line> Ring(Vec2 min, Vec2 max) {
    return {{min, {max.x, min.y}}, {{max.x, min.y}, max}, {max, {min.x, max.y}}, {{min.x, max.y}, min}};
}
std::vector<Line> operator+(std::vector<Line> a, const std::vector<Line>& b) {
    a.insert(a.end(), b.begin(), b.end());
    return a;
}

TEST_F(PlanTest, RoomsAreTheSmallestLoopsOfWalls) {
    const auto square = Ring({0, 0}, {4, 4});
    // Lines are the middles of walls, so a side of 4 leaves 4 - 0.2 = 3.8 for the room. An inner
    // ring of side 2 takes 2.2 * 2.2 from the room around it. Ends 0.00005 apart still meet; 0.001
    // is too much.
    const struct {
        const char* what;
        std::vector<Line> lines;
        std::vector<std::pair<int, float>> rooms;  // corners, and area between walls that are 0.2 thick
    } cases[] = {
        {"one room", square, {{4, 3.8f * 3.8f}}},
        {"three walls", {square[0], square[1], square[2]}, {}},
        {"a shared wall",
         square + std::vector<Line>{{{4, 0}, {8, 0}}, {{8, 0}, {8, 4}}, {{8, 4}, {4, 4}}},
         {{4, 3.8f * 3.8f}, {4, 3.8f * 3.8f}}},
        {"a wall that ends freely", square + std::vector<Line>{{{0, 0}, {1, 1}}, {{1, 1}, {2, 1}}}, {{4, 3.8f * 3.8f}}},
        {"ends that nearly meet",
         {square[0], square[1], square[2], {{0, 4.00005f}, {0.00005f, 0}}},
         {{4, 3.8f * 3.8f}}},
        {"ends that don't", {square[0], square[1], square[2], {{0, 4}, {0, 0.001f}}}, {}},
        {"a wall that ends on two others",
         square + std::vector<Line>{{{2, 0}, {2, 4}}},
         {{4, 1.8f * 3.8f}, {4, 1.8f * 3.8f}}},
        {"two that cross, beyond the outer ones",
         square + std::vector<Line>{{{2, -1}, {2, 5}}, {{-1, 2}, {5, 2}}},
         {{4, 1.8f * 1.8f}, {4, 1.8f * 1.8f}, {4, 1.8f * 1.8f}, {4, 1.8f * 1.8f}}},
        {"a room in a room", square + Ring({1, 1}, {3, 3}), {{4, 1.8f * 1.8f}, {4, 3.8f * 3.8f - 2.2f * 2.2f}}},
        {"two walls in one place", square + std::vector<Line>{{{0, 0}, {4, 0}}, {{1, 0}, {3, 0}}}, {{6, 3.8f * 3.8f}}},
        {"a wall without length", square + std::vector<Line>{{{0, 0}, {0, 0}}}, {{4, 3.8f * 3.8f}}},
        {"two rooms that touch at a corner", square + Ring({4, 4}, {8, 8}), {{4, 3.8f * 3.8f}, {4, 3.8f * 3.8f}}},
    };
    for (const auto& [what, lines, rooms] : cases) {
        std::vector<std::pair<int, float>> found;
        for (const RoomShape& shape : Level::GetRoomShapes(Walls(lines))) {
            found.emplace_back(int(shape.shape.size()), shape.Area());
            for (size_t i = 0; i < shape.shape.size(); ++i) {
                // The face looks into the room: its middle, seen from the wall's, lies to the right of the edge.
                const Wall& wall = *shape.walls[i];
                const Vec2 from = shape.shape[i], to = shape.shape[(i + 1) % shape.shape.size()];
                // The centre of a side is given in the wall's own frame, so it is turned by the
                // wall's rotation before it is compared with the edge.
                const Vec2 face = VectorUtils::Rotate(shape.wallSides[i]->Center(), Vec2(0), wall.Rotation());
                // For an edge going up, (0, 1), a face to the right, (1, 0), gives 0 * 0 - 1 * 1 =
                // -1.
                EXPECT_LT((to - from).x * face.y - (to - from).y * face.x, 0) << what;
                // Tests the middle of the edge, since an edge may be just a piece of its wall
                // where others divide it.
                EXPECT_TRUE(VectorUtils::IsPointOnSegment((from + to) * .5f, wall.Start(), wall.End())) << what;
            }
        }
        // The shapes may come in another order than the table, which lists them by corners and
        // then by area.
        std::sort(found.begin(), found.end());
        ASSERT_EQ(found.size(), rooms.size()) << what;
        for (size_t i = 0; i < rooms.size(); ++i) {
            EXPECT_EQ(found[i].first, rooms[i].first) << what;
            EXPECT_NEAR(found[i].second, rooms[i].second, 1e-3) << what;
        }
    }
}

TEST_F(PlanTest, AnInnerRoomThatAWallHoldsIsLeftOutOfTheFloorAroundIt) {
    const auto shapes =
        Level::GetRoomShapes(Walls(Ring({0, 0}, {6, 6}) + Ring({2, 2}, {4, 4}) + std::vector<Line>{{{0, 0}, {2, 2}}}));
    ASSERT_EQ(shapes.size(), 2);
    const auto& around = shapes[0].shape.size() > 4 ? shapes[0] : shapes[1];
    // The outline goes round the outer ring, along the joining wall, round the inner ring and
    // back, so both ends of that wall appear twice: 4 + 4 + 2. The area here is taken between the
    // middles of the walls.
    EXPECT_EQ(around.shape.size(), 10);
    EXPECT_NEAR(VectorUtils::GetPolygonArea(around.shape), 36 - 4, 1e-3);
}

TEST_F(PlanTest, ARoomKnowsItsWallsByItsOutline) {
    const auto level = Make<Level>(3.f);
    for (const auto& wall : Walls(Ring({0, 0}, {4, 4}))) level->Walls().Add(wall);
    level->Walls().Add(Make<Wall>(4.f, 1.f, 0.2f));  // lower than the room
    Room& room = *level->Rooms()[0];
    room.Floor()->SetShape({{4, 4}, {4, 0}, {0, 0}, {0, 4}});  // clockwise
    const RoomShape shape = level->GetRoomShape(room);
    EXPECT_EQ(shape.shape, room.Shape().Points());
    ASSERT_EQ(shape.walls.size(), 4);
    // The first edge runs from (4, 4) to (4, 0), which is the right wall, second in the ring.
    EXPECT_EQ(shape.walls[0], level->Walls()[1]);
    EXPECT_NEAR(room.GetArea(shape.walls), 3.8f * 3.8f, 1e-4);
    EXPECT_NEAR(level->GetArea(), 3.8f * 3.8f, 1e-4);
    EXPECT_EQ(level->GetAllWalls(&room).size(), 4);
    EXPECT_EQ(level->GetAllWalls().size(), 20);
    EXPECT_EQ(LevelFurniture::GetRoomShapeIndex(*level, room, 16), "c4c4c4c4");
    const auto sides = level->GetAllWalls(&room);
    for (const auto& [side, tag] : {std::pair(0, "Window"), {2, "Door"}}) {
        const auto info = Make<FurnitureInfo>(Vec3(1));
        info->SetTags({tag});
        const auto opening = Make<Opening>();
        opening->SetInfo(Make<FurnitureVariationInfo>(info));
        sides[size_t(side)]->Openings().Add(opening);
    }
    // The text starts with the door, though it is on side 2 and the window on side 0.
    EXPECT_EQ(LevelFurniture::GetRoomShapeIndex(*level, room, 16), "dc4c4wc4c4");

    // Found anew when a wall, or a face of one, is another than before.
    const auto wall = level->Walls()[1];
    wall->SetFront(Make<WallSide>());
    EXPECT_EQ(level->GetRoomShape(room).wallSides[0], wall->Front());
    // Moving one end takes the wall off the outline, and a single missing wall leaves the whole
    // result empty.
    wall->SetStartEnd({5, 0}, wall->End());
    EXPECT_TRUE(level->GetBoundingWalls(room).empty());
    wall->SetStartEnd({4, 0}, wall->End());
    EXPECT_EQ(level->GetBoundingWalls(room).size(), 4);

    // The same square counterclockwise: no walls are found, though they all stand in place.
    room.Floor()->SetShape({{4, 4}, {0, 4}, {0, 0}, {4, 0}});
    EXPECT_TRUE(level->GetBoundingWalls(room).empty());
}

}  // namespace
}  // namespace document
