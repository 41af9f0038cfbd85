/*
 * Checks the floor that remains when each edge of an outline moves inwards by half its wall's
 * thickness, above all where steps, niches and gaps are narrower than the walls beside them.
 */
#include "document/model/FloorOutline.h"

#include <gtest/gtest.h>

#include "document/core/VectorUtils.h"

namespace document {
namespace {

TEST(FloorOutline, IsWhatTheWallsLeave) {
    const struct {
        const char* name;
        std::vector<Vec2> outline;
        // A single entry serves for the whole outline; otherwise entry i belongs to the edge from
        // corner i to the next.
        std::vector<float> depths;
        size_t corners;
        // The square leaves 3.8 * 3.8 = 14.44, and a stretch that is 0.2 thicker takes another 0.1
        // * 1.9. Where the floor falls into two pieces the larger one counts: 2.8 * 3.8 + 0.5 *
        // 1.9 = 11.59, without the 1.8 * 3.8 on the right.
        float area;
    } cases[] = {
        {"a square", {{0, 0}, {0, 4}, {4, 4}, {4, 0}}, {.2f}, 4, 14.44f},
        {"a wall that goes on thicker", {{0, 0}, {0, 2}, {0, 4}, {4, 4}, {4, 0}}, {.2f, .4f, .2f, .2f, .2f}, 6, 14.25f},
        {"a niche narrower than its walls",
         {{0, 0}, {0, 4}, {2, 4}, {2, 5}, {2.15f, 5}, {2.15f, 4}, {4, 4}, {4, 0}},
         {.2f},
         4,
         14.44f},
        {"a wall that steps by less than its thickness",
         {{0, 0}, {0, 2}, {-.05f, 2}, {-.05f, 4}, {4, 4}, {4, 0}},
         {.2f},
         6,
         14.44f + .05f * 1.8f},
        {"two halves with a gap narrower than its walls",
         {{0, 0},
          {0, 4},
          {3, 4},
          {3, 2.1f},
          {5, 2.1f},
          {5, 4},
          {7, 4},
          {7, 0},
          {5, 0},
          {5, 1.95f},
          {3.5f, 1.95f},
          {3.5f, 0}},
         {.2f},
         6,
         11.59f},
        {"a thick wall parted from a thin one at either end",
         {{0, .1f}, {0, 4}, {4, 4}, {4, .1f}, {4, 0}, {0, 0}},
         {.14f, .36f, .14f, .36f, .36f, .36f},
         4,
         3.86f * 3.64f},
        {"the same across from a slanted wall",
         {{0, .1f}, {0, 4}, {4, 4}, {4.4f, 0}, {0, 0}},
         {.14f, .36f, .14f, .36f, .36f},
         4,
         4.0597f * 3.64f},
        {"nothing", {{0, 0}, {0, 4}, {.15f, 4}, {.15f, 0}}, {.2f}, 0, 0},
        {"nothing that one could see", {{0, 0}, {0, 4}, {.2001f, 4}, {.2001f, 0}}, {.2f}, 0, 0},
    };
    for (const auto& each : cases) {
        const FloorOutline floor(each.outline, each.depths);
        EXPECT_EQ(floor.Corners().size(), each.corners) << each.name;
        EXPECT_NEAR(VectorUtils::GetPolygonArea(floor.Corners()), each.area, 1e-3f) << each.name;
    }
}

}  // namespace
}  // namespace document
