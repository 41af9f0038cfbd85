/*
 * Checks the search for free places: whether turned boxes overlap, which steps across a field are
 * free, which stretches of a wall remain, and where a cabinet goes beside a row. Find returns ways
 * to go from where the furniture stands, not positions, and the nearest come first, so the tests
 * look at the head of the list or take the first that suits them.
 */
#include "document/furnishing/FreePlace.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "document/catalog/FurnitureInfo.h"
#include "document/catalog/FurnitureVariationInfo.h"

namespace document {
namespace {

TEST(FurnitureAreaTest, BoxesOverlapWhenTheyDoMoreThanTouch) {
    const FurnitureArea box{Vec3(1)};
    EXPECT_FALSE(box.IntersectsWith({Vec3(1), {1, 0, 0}}));
    EXPECT_FALSE(box.IntersectsWith({Vec3(1), {0, 1, 0}}));
    EXPECT_TRUE(box.IntersectsWith({Vec3(1), {.99f, 0, 0}}));
    // Turned by 45 degrees, the cube reaches .707 along x, and .5 + .707 is more than 1.1. Placed
    // diagonally at 1, 1 it shows its flat side to the other's corner and stays clear.
    EXPECT_TRUE(box.IntersectsWith({Vec3(1), {1.1f, 0, 0}, 45}));
    EXPECT_FALSE(box.IntersectsWith({Vec3(1), {1, 0, 1}, 45}));
    // Lies wholly inside, so no sides cross, yet it overlaps.
    EXPECT_TRUE(box.IntersectsWith({Vec3(.1f), {0, .5f, 0}}));
    // Turned by 90 degrees, its front looks along x.
    const FurnitureArea wardrobe{Vec3(1), Vec3(0), 90, {.front = .5f}};
    // The clearance in front stretches the wardrobe to x = 1, and the other box begins at .9.
    // Nothing is kept free behind it, so there the boxes only touch.
    EXPECT_TRUE(wardrobe.IntersectsWith({Vec3(1), {1.4f, 0, 0}}));
    EXPECT_FALSE(wardrobe.IntersectsWith({Vec3(1), {-1, 0, 0}}));
}

TEST(FreePlaceTest, TheNearestFreeStepsComeFirst) {
    const FurnitureArea table{Vec3(1)}, bench{{1, 1, 4}};
    // The row may move only along its first direction, and its last value adds places that exactly
    // touch an obstacle.
    const FreePlace::Field floor{kForward, kRight, 3, 3}, row{kForward, kRight, 3, 0, true};
    // Steps are .15 long, so the first that clears a cube of 1 is the seventh, 1.05; the row also
    // offers 1 itself. Past the end of the bench it would take more than 2.5, so going across is
    // nearer. An obstacle 9 long can't be passed within 3.
    const struct {
        const char* what;
        FreePlace::Field field;
        FreePlace::Areas obstacles;
        std::vector<Vec3> places;
    } cases[] = {
        {"nothing is in the way", floor, {}, {Vec3(0), {0, 0, .15f}, {0, 0, -.15f}, {.15f, 0, 0}, {-.15f, 0, 0}}},
        {"along the first direction", floor, {table}, {{0, 0, 1.05f}, {0, 0, -1.05f}, {1.05f, 0, 0}}},
        {"nearer across", floor, {bench}, {{1.05f, 0, 0}, {-1.05f, 0, 0}}},
        {"one behind another", floor, {bench, {Vec3(1), {1.6f, 0, 0}}}, {{-1.05f, 0, 0}}},
        {"touching", row, {table}, {{0, 0, -1}, {0, 0, 1}, {0, 0, 1.05f}}},
        {"full", row, {{{1, 1, 9}}}, {}},
    };
    for (const auto& each : cases) {
        const auto places = FreePlace::Find({Vec3(1)}, each.field, each.obstacles);
        // Only the head of the list is compared, so further places may follow; where none is
        // expected the list must be empty.
        ASSERT_GE(places.size(), each.places.size()) << each.what;
        for (size_t i = 0; i < each.places.size(); i++)
            EXPECT_LT(glm::distance(places[i], each.places[i]), .001f) << each.what << ", " << i;
        if (each.places.empty()) EXPECT_TRUE(places.empty()) << each.what;
    }
}

// A wall cabinet between the hood and the fridge, as wide as the one below it: wherever the row stands.
TEST(FreePlaceTest, AGapThatIsJustWideEnoughIsFree) {
    const Vec3 cabinet(.61f, .8f, .4f);
    const auto beside = [&](const FurnitureArea& last) {
        FurnitureArea next{.size = cabinet, .position = last.position};
        const auto places = FreePlace::Find(next, {kRight, kUp, 1, 0, true}, {last});
        // The nearest way to the right, since the list is sorted. The field reaches 1 and the
        // cabinet is .61 wide, so there is one to dereference.
        next.position += *std::ranges::find_if(places, [](Vec3 way) { return way.x > 0; });
        return next;
    };
    // The starts are .137 apart, so the sums are rounded differently each time. The gap between
    // first and last is exactly one cabinet wide, and rounding must not close it.
    for (int start = 0; start < 50; start++) {
        const FurnitureArea first{.size = cabinet, .position = {.137f * float(start), 0, 0}};
        const FurnitureArea middle = beside(first), last = beside(middle);
        const auto places = FreePlace::Find(first, {kRight, kUp, 1, 0, true}, {first, last});
        EXPECT_TRUE(std::ranges::any_of(places, [&](Vec3 way) {
            return glm::distance(first.position + way, middle.position) < .001f;
        })) << start;
    }
}

TEST(FreePlaceTest, StretchesOfAWall) {
    using Ranges = std::vector<FreePlace::Range>;
    // The ranges come out sorted, and a gap as small as .05 is closed.
    EXPECT_EQ(FreePlace::CombineRanges({{3, 4}, {0, 1}, {1.05f, 2}}), (Ranges{{0, 2}, {3, 4}}));
    EXPECT_EQ(FreePlace::CombineRanges({{0, 2}, {.5f, 1}}), (Ranges{{0, 2}}));
    // The first two join to -1 to .5. What is left between .5 and 1 is shorter than the 1 asked
    // for and drops out.
    EXPECT_EQ(FreePlace::FreeRanges({{-1, 0}, {-.5f, .5f}, {1, 1.5f}}, {-3, 3}, 1), (Ranges{{-3, -1}, {1.5f, 3}}));
}

TEST(FreePlaceTest, ACabinetGoesBesideTheRowOnTheNearerSide) {
    const auto placed = [](std::string tag, float x, float width) {
        const auto item = Make<FurnitureInfo>(Vec3(width, .9f, .6f));
        item->SetTags({std::move(tag), "Wall"});
        const auto furniture = Make<Furniture>(width / 2, .9f, .6f);
        furniture->SetScale({-2, 1, 1});  // mirrored, and stretched to its width
        furniture->SetInfo(item->DefaultVariation());
        furniture->SetPosition({x, .1f});
        return furniture;
    };
    // Cabinet and fridge fill -1 to .5, so a width of .6 goes to .5 + .3 = .8, nearer than -1.3 on
    // the left. A width of 2.6 would end at 3.1 or -3.6, beyond the wall's ends at 3 and -3, and
    // stays where it is.
    const struct {
        const char *what, *tag;
        float width, place;
    } cases[] = {{"nearer on the right", "BaseCabinet", .6f, .8f},
                 {"no room on the right", "BaseCabinet", 2.6f, 0},
                 {"no cabinet", "Painting", .6f, 0}};
    for (const auto& each : cases) {
        const auto side = Make<WallSide>();
        side->SetStart({-3, 0}), side->SetEnd({3, 0});
        for (const auto& one : {placed("BaseCabinet", -.5f, 1), placed("Fridge", .25f, .5f), placed("Painting", 2, 1)})
            side->Furniture().Add(one);
        const auto cabinet = placed(each.tag, 0, each.width);
        FreePlace::PutBesideRow(*cabinet, *side);
        EXPECT_FLOAT_EQ(cabinet->Position().X, each.place) << each.what;
        EXPECT_FLOAT_EQ(cabinet->Position().Y, .1f);
    }
}

}  // namespace
}  // namespace document
