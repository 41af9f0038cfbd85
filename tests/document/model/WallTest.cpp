/*
 * Checks the geometry of walls and the guards on what is set on plan items. A wall can be
 * described by its two ends or by width, rotation and position, and the tests go from one form to
 * the other and back. Its four sides, their plinths and their materials are then checked, with
 * default sizes per unit and the repair of invalid numbers. The fixture supplies metres, a small
 * catalog and the log that the guards write to.
 */
#include "Plan.h"
#include "document/core/UnitBase.h"
#include "document/core/VectorUtils.h"
#include "document/model/ModelSettings.h"
#include "document/model/WallData.h"

namespace document {
namespace {

constexpr float kNaN = std::numeric_limits<float>::quiet_NaN();

// Prints the actual point on failure, as EXPECT_TRUE would say only that it was false. The first
// argument is evaluated twice, so it must have no side effects.
#define EXPECT_NEAR_POINT(a, b) EXPECT_TRUE(VectorUtils::Equal(Vec2(a), Vec2(b))) << Point(a).ToString()

TEST_F(PlanTest, AWallsLengthPlaceAndRotationFollowFromItsEnds) {
    const struct {
        Vec2 start, end;
        // Rotation is 180 degrees minus the angle of the direction from start to end: along +x it
        // is 180, along +y 90, along -y 270.
        float width, rotation;
    } reads[] = {{{0, 0}, {2, 0}, 2, 180}, {{2, 0}, {0, 0}, 2, 0}, {{0, 0}, {0, 2}, 2, 90}, {{0, 2}, {0, 0}, 2, 270}};
    for (const auto& [start, end, width, rotation] : reads) {
        const auto wall = WallBetween(start, end);
        EXPECT_FLOAT_EQ(wall->Width(), width);
        EXPECT_FLOAT_EQ(wall->Rotation(), rotation);
        EXPECT_EQ(wall->Position(), Point((start + end) * .5f));
        // As a file gives it back.
        const auto read = Make<Wall>();
        read->SetWidth(wall->Width());
        read->SetRotation(wall->Rotation());
        read->SetPosition(wall->Position());
        EXPECT_NEAR_POINT(read->Start(), start);
        EXPECT_NEAR_POINT(read->End(), end);
    }
    const struct {
        std::function<void(Wall&)> write;
        // Each setter keeps the rest of the wall. Width and rotation work about the centre, here
        // (1, 0), so a width of 4 gives -1 to 3. A width of NaN is replaced by 1, hence 0.5 to
        // 1.5.
        Vec2 start, end;
    } writes[] = {{[](Wall& wall) { wall.SetWidth(4); }, {-1, 0}, {3, 0}},
                  {[](Wall& wall) {
                       wall.SetPosition({5, 5});
                   },
                   {4, 5},
                   {6, 5}},
                  {[](Wall& wall) { wall.SetRotation(90); }, {1, -1}, {1, 1}},
                  {[](Wall& wall) { wall.SetWidth(kNaN); }, {0.5f, 0}, {1.5f, 0}}};
    for (const auto& [write, start, end] : writes) {
        const auto wall = WallBetween({0, 0}, {2, 0});
        write(*wall);
        EXPECT_NEAR_POINT(wall->Start(), start);
        EXPECT_NEAR_POINT(wall->End(), end);
    }
    EXPECT_TRUE(log.Contains("Set width to NaN"));
}

TEST_F(PlanTest, TheFacesGoRoundTheWallWhateverItsSize) {
    const auto wall = WallBetween({1, 1}, {1, 5});
    wall->SetDepth(0.3f);
    wall->SetHeight(2.5f);
    // In this order each side ends where the next one starts. Odd indexes are the short sides: as
    // long as the wall is deep, and only 0.001 thick.
    const WallSide* ring[] = {wall->Front().Get(), wall->Left().Get(), wall->Back().Get(), wall->Right().Get()};
    for (int i = 0; i < 4; ++i) {
        EXPECT_NEAR_POINT(ring[i]->End(), ring[(i + 1) % 4]->Start());
        EXPECT_FLOAT_EQ(ring[i]->Length(), i % 2 ? 0.3f : 4);
        EXPECT_FLOAT_EQ(ring[i]->Thickness(), i % 2 ? 0.001f : 0.3f);
        EXPECT_EQ(ring[i]->Height(), 2.5f);
        const Vec3 inwards = ring[i]->Normal();
        // The normal points into the wall, against the offset of the side from the wall's centre.
        EXPECT_LT(glm::dot(Vec2(inwards.x, inwards.z), ring[i]->Center()), 0);
    }
    // The shape is in the side's own plane: x runs from its middle, so a length of 4 gives -2 to
    // 2, and y from the floor up.
    EXPECT_EQ(ring[0]->Shape().Points(), (std::vector<Vec2>{{-2, 0}, {2, 0}, {2, 2.5f}, {-2, 2.5f}}));
    EXPECT_FALSE(ring[0]->Plinth()->IsHidden());
    wall->Front()->TogglePlinth(false);
    EXPECT_TRUE(ring[0]->Plinth()->IsHidden());
}

TEST_F(PlanTest, AWallCanBeMadeWithoutACatalog) {
    // Takes away the catalog that the fixture has set. There is then no plinth to make, and
    // toggling it must cope with null.
    ModelServices::Instance() = {};
    const MaterialData red(Color(1, 0, 0));
    const auto wall = Make<Wall>(3.f, 2.f, 0.1f, &red);
    EXPECT_EQ(wall->Front()->Plinth(), nullptr);
    wall->Front()->TogglePlinth(true);
    // Both sides look alike but hold separate materials, so a change to one doesn't reach the
    // other.
    EXPECT_NE(wall->Front()->Material().Raw(), wall->Back()->Material().Raw());
    EXPECT_TRUE(wall->Front()->Material()->Equals(*wall->Back()->Material()));
}

TEST_F(PlanTest, InInchesNewThingsHaveRoundSizes) {
    EXPECT_EQ(ModelSettings::WallMaxLength(), 100);
    UnitsList::UsedUnit().Set([] { return UnitsList::Inches()[0]; });
    // 0.2032 m is 8 inches, and the 0.9144 m below is 36.
    EXPECT_FLOAT_EQ(ModelSettings::DefaultWallThickness(), 0.2032f);
    EXPECT_EQ(ModelSettings::WallMaxLength(), 99);
    EXPECT_FLOAT_EQ(Make<Wall>()->Width(), 0.9144f);
}

TEST_F(PlanTest, InvalidNumbersNeverReachAnItem) {
    const auto item = Make<Furniture>();
    item->SetPosition({2, -100.5f});
    EXPECT_EQ(item->Position(), Point(2, 0));
    item->SetPosition({kNaN, 1});
    // A NaN coordinate becomes 0 and not the earlier 2, while the valid one beside it is kept. For
    // scale the substitute is 1.
    EXPECT_EQ(item->Position(), Point(0, 1));
    item->SetScale({kNaN, 2, 3});
    EXPECT_EQ(item->Scale(), Vec3(1, 2, 3));
    item->SetRotation(kNaN);
    EXPECT_EQ(item->Rotation(), 0);
    const auto door = Make<Opening>();
    door->SetScale({-1, 1, 1});
    EXPECT_FALSE(log.Contains("Opening scale is too small"));
    door->SetScale({1, 0, 1});
    // A zero scale of an opening is logged but kept; a negative one, as above, isn't even logged.
    EXPECT_EQ(door->Scale(), Vec3(1, 0, 1));
    for (const char* text : {"Y was very negative", "invalid position value", "invalid scale value",
                             "invalid rotation value", "Opening scale is too small"})
        EXPECT_TRUE(log.Contains(text)) << text;
}

TEST(WallData, DescribesAWallInSpace) {
    const WallData data({0, 0}, {2, 0}, 3, 0.2f, 1);
    EXPECT_EQ(data.vector2, Vec2(-1, 0));
    EXPECT_EQ(data.normal3, Vec3(0, 0, -1));
    // Half the height of 3 above an elevation of 1 gives 2.5.
    EXPECT_EQ(data.center3, Vec3(1, 2.5f, 0));
    EXPECT_FLOAT_EQ(data.innerAngle, 0);
    EXPECT_FLOAT_EQ(data.angle, 90);
    // The first coordinate runs from the wall's centre along vector2, that is towards the start,
    // so x = 0 gives 1. Height stays, and the distance of 5 from the wall is dropped.
    EXPECT_EQ(data.ProjectTo2D({0, 1, 5}), Point(1, 1));
    EXPECT_FLOAT_EQ(WallData::GetInnerAngle({0, 1}, {0, 0}), -90);
    EXPECT_EQ(WallData({1, 1}, {1, 1}, 3, 0.2f, 0).normal3, Vec3(0));  // no length, no direction
}

}  // namespace
}  // namespace document
