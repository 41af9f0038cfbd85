/*
 * Checks how often a pattern repeats on a solid that has been stretched, and where it starts. The
 * fit is worked out from the item's tags, the slot of the material, the size of the pattern and
 * the item's scale. A second test starts from a finish that already has a tiling and an offset.
 */
#include "app/editor/furniture/TextureFit.h"

#include <gtest/gtest.h>

namespace app {
namespace {

// The pattern repeats twice for each unit of scale, so 2 by 3 gives 4 by 6. The slot decides which
// two directions count: the front of a cube takes x and y, its left side y and z, its top x and z.
// A mirrored item has the same fit, as the sign of its scale is dropped.
TEST(TextureFitting, PatternsKeepTheirSizeOnStretchedSolids) {
    const struct {
        const char* name;
        std::vector<std::string> tags;
        const char* slot;
        Vec3 scale;
        Vec2 fitted, offset;
    } cases[] = {
        {"box", {"Primitives"}, "1", {2, 1, 3}, {4, 6}, {-2, -3}},
        {"mirrored box", {"Primitives"}, "1", {-2, 1, 3}, {4, 6}, {-2, -3}},
        {"wall panel", {"Primitives", "Wall"}, "1", {2, 1, 3}, {4, 2}, {1, 1}},
        {"cube, front", {"Primitives", "Cube"}, "front", {2, 1, 3}, {4, 2}, {0, -3}},
        {"cube, left", {"Primitives", "Cube"}, "left", {2, 1, 3}, {2, 6}, {0, -9}},
        {"cube, top", {"Primitives", "Cube"}, "top", {2, 1, 3}, {4, 6}, {0, -9}},
        {"slope", {"Primitives", "SloppedCeiling"}, "slope", {2, 1, 3}, {4, 4}, {0, 0}},
    };
    for (const auto& each : cases) {
        FurnitureInfo item;
        item.SetTags(each.tags);
        const MaterialData finish("Textures/oak", 50, 50);
        const auto fit = TextureFit::Of(item, each.slot, finish, each.scale);
        ASSERT_TRUE(fit) << each.name;
        EXPECT_EQ(fit->scale, each.fitted) << each.name;
        EXPECT_EQ(fit->offset, each.offset) << each.name;
    }
    FurnitureInfo chair;
    chair.SetTags({"Chair"});
    // Only solids are fitted; for other furniture there is no result at all, even when it is
    // scaled.
    EXPECT_FALSE(TextureFit::Of(chair, "1", MaterialData("Textures/oak", 50, 50), Vec3(2)));
}

// What an older document says of the place of a pattern stays.
TEST(TextureFitting, GoesOnFromWhatIsStored) {
    FurnitureInfo box;
    box.SetTags({"Primitives"});
    MaterialData finish("Textures/oak", 50, 50);
    finish.SetTiling({4, 6}), finish.SetOffset({.1f, .2f});
    // The stored tiling of 4 by 6 is just what a scale of 2, 1, 3 asks for, so the stored offset
    // stays. With a depth of 4 there are 8 repeats instead of 6, and the offset goes back by half
    // of the two new ones, which keeps the pattern's middle in place.
    const auto same = TextureFit::Of(box, "1", finish, {2, 1, 3}), deeper = TextureFit::Of(box, "1", finish, {2, 1, 4});
    EXPECT_EQ(same->offset, Vec2(.1f, .2f));
    EXPECT_EQ(deeper->scale, Vec2(4, 8));
    EXPECT_EQ(deeper->offset, Vec2(.1f, .2f - 1));
}

}  // namespace
}  // namespace app
