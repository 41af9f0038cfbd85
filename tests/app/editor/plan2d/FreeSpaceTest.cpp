/*
 * Asks FreeSpace for the place nearest to a wish where a rectangle fits into an outline without
 * touching what is taken, and compares it with a table of cases. An empty optional stands for no
 * place at all.
 */
#include "app/editor/plan2d/FreeSpace.h"

#include <gtest/gtest.h>

namespace app {
namespace {

FreeSpace::Polygon Box(float left, float low, float right, float high) {
    return {{left, low}, {left, high}, {right, high}, {right, low}};
}

TEST(FreeSpace, FindsTheNearestFreeRectangle) {
    // Centred at (2.2, 2.2), a rectangle of 1 x .5 would cross the inner corner. Going down to 2 -
    // .25 = 1.75 takes .45 m, going left to 1.5 takes .7 m, so down is nearer.
    const FreeSpace::Polygon corner{{0, 0}, {0, 6}, {2, 6}, {2, 2}, {6, 2}, {6, 0}};  // an L
    const struct {
        const char* what;
        FreeSpace::Polygon outline;
        std::vector<FreeSpace::Polygon> taken;
        Vec2 wish, size;
        std::optional<Vec2> place;
    } cases[] = {{"an empty room", Box(0, 0, 4, 4), {}, {2, 2}, {1, .5f}, Vec2(2, 2)},
                 {"a table in the middle", Box(0, 0, 4, 4), {Box(1, 1, 3, 4)}, {2, 2.5f}, {1, .5f}, Vec2(.5f, 2.5f)},
                 {"nothing wide enough", Box(0, 0, 4, 4), {Box(.9f, 0, 3.1f, 4)}, {2, 2}, {1, .5f}, {}},
                 {"not across the corner", corner, {}, {2.2f, 2.2f}, {1, .5f}, Vec2(2.2f, 1.75f)},
                 {"a room without an outline", {}, {}, {0, 0}, {1, 1}, {}}};
    for (const auto& each : cases) {
        const auto place = FreeSpace(each.outline, each.taken).Nearest(each.wish, each.size);
        ASSERT_EQ(bool(place), bool(each.place)) << each.what;
        if (place)
            EXPECT_LT(glm::distance(*place, *each.place), .06f) << each.what << ": " << place->x << ", " << place->y;
    }
}

}  // namespace
}  // namespace app
