#include "app/editor/views3d/OrbitRoom.h"

#include <gtest/gtest.h>

#include "app/editor/scene/CameraHelper.h"
#include "document/core/VectorUtils.h"

using namespace app;

TEST(OrbitRoom, IsTurnedToItsLongestWay) {
    const OrbitRoom deep({{0, 0}, {0, 6}, {4, 6}, {4, 0}}, 3);
    EXPECT_NEAR(deep.GetSize().Width, 6, 1e-3);
    EXPECT_NEAR(deep.GetSize().Height, 4, 1e-3);
    EXPECT_NEAR(deep.Center().x, 2, 1e-3);
    // Along the room the camera stands further away than across it, and highest when it looks straight down.
    EXPECT_GT(deep.Radius(0, 0), deep.Radius(90, 0) + 1);
    EXPECT_NEAR(deep.Radius(0, 90), 6, 1e-3);
    EXPECT_NEAR(deep.Radius(30, 0), deep.Radius(210, 0), 1e-3);
}

TEST(OrbitRoom, KnowsCornersThatPointInwards) {
    EXPECT_TRUE(VectorUtils::IsConvex({{0, 0}, {0, 4}, {6, 4}, {6, 0}}));
    EXPECT_FALSE(VectorUtils::IsConvex({{0, 0}, {0, 4}, {2, 4}, {2, 2}, {6, 2}, {6, 0}}));
    EXPECT_GT(OrbitRoom({{0, 0}, {0, 4}, {2, 4}, {2, 2}, {6, 2}, {6, 0}}, 3).Radius(0, 0), 1);
    EXPECT_GT(OrbitRoom({}, 3).Radius(0, 0), 0);
}

TEST(CameraHelper, FieldsOfViewGoBothWays) {
    EXPECT_NEAR(CameraHelper::GetHorizontalFOV(60, 1), 60, 1e-3);
    EXPECT_NEAR(CameraHelper::GetVerticalFOV(CameraHelper::GetHorizontalFOV(60, 1.6f), 1.6f), 60, 1e-3);
    EXPECT_NEAR(CameraHelper::GetMinCameraDistance({10, 2}, 3, 20), 3.6, 1e-3);
    EXPECT_NEAR(CameraHelper::GetMinCameraDistance({1, 1}, 3, 1), 5.4, 1e-3);
}
