/*
 * Pins down the conventions of the maths: direction and order of turns, ranges of angles, and
 * boxes, planes and rounding at their edge cases.
 */
#include "engine/base/Maths.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

void ExpectNear(Vec3 a, Vec3 b, float by = 1e-3f) {
    EXPECT_LT(glm::length(a - b), by) << a.x << ' ' << a.y << ' ' << a.z << " is not " << b.x << ' ' << b.y << ' '
                                      << b.z;
}

}  // namespace

TEST(Maths, TurnsAreLeftHanded) {
    ExpectNear(FromEuler(0, 90, 0) * kForward, kRight);
    ExpectNear(FromEuler(90, 0, 0) * kForward, -kUp);
    // The turn about z comes first, then the one about x: right becomes up, which is then tilted
    // by 30.
    ExpectNear(FromEuler(30, 0, 90) * kRight, FromEuler(30, 0, 0) * kUp);
}

TEST(Maths, EulerAnglesReadBack) {
    const Vec3 cases[] = {{0, 0, 0}, {10, 200, 350}, {350, 20, 30}, {90, 130, 0}, {270, 280, 0}, {89.9f, 45, 0}};
    for (const Vec3 angles : cases) ExpectNear(ToEuler(FromEuler(angles)), angles, 0.05f);
    // At 90 degrees of x the other two turn about the same axis, so only their difference is left:
    // 30 - 50 = -20, read as 340.
    ExpectNear(ToEuler(FromEuler(90, 30, 50)), {90, 340, 0}, 0.05f);  // the whole turn comes back in y
    EXPECT_EQ(ToEuler(kNoTurn), Vec3(0));
}

TEST(Maths, LookingAlongUpIsTheShortestTurn) {
    ExpectNear(LookRotation(kRight) * kForward, kRight);
    ExpectNear(LookRotation({1, 1, 0}) * kRight, {0, 0, -1});
    // Straight down leaves the sideways direction open; the shortest turn keeps right where it
    // was.
    const Quat down = LookRotation(-kUp);
    ExpectNear(down * kRight, kRight);
    ExpectNear(down * kUp, kForward);
    ExpectNear(TurnBetween(kForward, -kForward) * kForward, -kForward);
}

TEST(Maths, BoxesAndPlanes) {
    Box box;
    EXPECT_TRUE(box.IsEmpty());
    box.Grow(Vec3(1)), box.Grow(Vec3(3));
    EXPECT_EQ(box.Center(), Vec3(2));
    EXPECT_FLOAT_EQ(box.SquaredDistance({5, 2, 2}), 4);
    const Box turned = box.Transformed(Placement(Vec3(0), FromEuler(0, 45, 0), Vec3(1)));
    EXPECT_NEAR(turned.Size().x, 2 * std::sqrt(2.f), 1e-4);
    const Plane plane = Plane::Through({0, 1, 0}, kUp);
    EXPECT_FLOAT_EQ(plane.DistanceTo({5, 3, 5}), 2);
    // The ray starts above the plane and leads away from it. Hits behind the start do not count.
    EXPECT_FALSE(plane.Hit({{0, 2, 0}, kUp}));
    EXPECT_EQ(plane.Hit({{0, 3, 0}, -kUp}), 2.f);
}

TEST(Maths, SmallRules) {
    // Halves go to the even neighbour.
    EXPECT_EQ(Round(2.5f), 2);
    EXPECT_EQ(Round(3.5f), 4);
    EXPECT_EQ(WrapDegrees(-90), 270);
    // Adding 360 to so small a number gives 360 as a float, which must become 0.
    EXPECT_EQ(WrapDegrees(-1e-9f), 0);
    EXPECT_EQ(Normalized(Vec3(1e-6f, 0, 0)), Vec3(0));
}
