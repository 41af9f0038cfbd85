/*
 * Checks the geometry behind the orbiting camera without opening an editor: how an outline is
 * turned and centred, how far away the camera stands at a given angle, and how fields of view are
 * converted.
 */
#include "app/editor/views3d/OrbitRoom.h"

#include <gtest/gtest.h>

#include "app/editor/scene/CameraHelper.h"
#include "document/core/VectorUtils.h"

using namespace app;

TEST(OrbitRoom, IsTurnedToItsLongestWay) {
    // 4 wide and 6 deep. The width reported is 6, since the longest way becomes the width
    // whichever axis it lies on.
    const OrbitRoom deep({{0, 0}, {0, 6}, {4, 6}, {4, 0}}, 3);
    EXPECT_NEAR(deep.GetSize().Width, 6, 1e-3);
    EXPECT_NEAR(deep.GetSize().Height, 4, 1e-3);
    EXPECT_NEAR(deep.Center().x, 2, 1e-3);
    // Along the room the camera stands further away than across it, and highest when it looks straight down.
    EXPECT_GT(deep.Radius(0, 0), deep.Radius(90, 0) + 1);
    EXPECT_NEAR(deep.Radius(0, 90), 6, 1e-3);
    EXPECT_NEAR(deep.Radius(30, 0), deep.Radius(210, 0), 1e-3);
}

// Its two longest ways are mirrored. The camera stood outside after the project was opened again.
TEST(OrbitRoom, IsTheSameWhenARoomWithABayIsRounded) {
    const std::vector<Vec2> bay{{-.447f, 0},      {-.447f, 4.2f},   {4.135f, 4.2f}, {4.925f, 4.04f},
                                {5.596f, 3.585f}, {6.045f, 2.903f}, {6.202f, 2.1f}, {6.045f, 1.297f},
                                {5.596f, .615f},  {4.925f, .16f},   {4.135f, 0}},
        pointed{{0, 0}, {0, 4}, {5, 4}, {7, 2}, {5, 0}};
    // In the pointed room two corners lie equally far from the tip: from (0, 0) and from (0, 4) it
    // is √53, about 7.28.
    for (const auto& room : {bay, pointed})
        for (size_t i = 0; i < room.size(); i++)
            for (const float rounding : {-1e-4f, 1e-4f}) {
                // A ten-thousandth is enough to decide such a tie the other way; the center may
                // not jump with it.
                auto rounded = room;
                rounded[i].y += rounding;
                EXPECT_LT(glm::distance(OrbitRoom(rounded, 3).Center(), OrbitRoom(room, 3).Center()), .01f) << i;
            }
}

TEST(OrbitRoom, KnowsCornersThatPointInwards) {
    EXPECT_TRUE(VectorUtils::IsConvex({{0, 0}, {0, 4}, {6, 4}, {6, 0}}));
    EXPECT_FALSE(VectorUtils::IsConvex({{0, 0}, {0, 4}, {2, 4}, {2, 2}, {6, 2}, {6, 0}}));
    EXPECT_GT(OrbitRoom({{0, 0}, {0, 4}, {2, 4}, {2, 2}, {6, 2}, {6, 0}}, 3).Radius(0, 0), 1);
    // An outline without corners must still give a usable distance.
    EXPECT_GT(OrbitRoom({}, 3).Radius(0, 0), 0);
}

TEST(CameraHelper, FieldsOfViewGoBothWays) {
    EXPECT_NEAR(CameraHelper::GetHorizontalFOV(60, 1), 60, 1e-3);
    EXPECT_NEAR(CameraHelper::GetVerticalFOV(CameraHelper::GetHorizontalFOV(60, 1.6f), 1.6f), 60, 1e-3);
    EXPECT_NEAR(CameraHelper::GetMinCameraDistance({10, 2}, 3, 20), 3.6, 1e-3);
    EXPECT_NEAR(CameraHelper::GetMinCameraDistance({1, 1}, 3, 1), 5.4, 1e-3);
}
