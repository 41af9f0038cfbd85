/*
 * Checks the shape a wall's footprint takes where walls meet, first against points worked out by
 * hand, then over random joints. End describes one wall leaving the joint, and FootprintOf builds
 * the footprint of one chosen wall among them. A footprint lies in the wall's own frame, x along
 * it and y across, with the origin at the middle of its length. The random test turns the outlines
 * back into the joint's frame to compare them with each other.
 */
#include "app/editor/walls/WallJoint.h"

#include <gtest/gtest.h>

#include <random>

#include "document/core/VectorUtils.h"

namespace app {
namespace {

constexpr float kLength = 4;

WallEnd End(float degrees, float half = .1f, float height = 2.5f, bool passes = false) {
    return {{std::cos(ToRadians(degrees)), std::sin(ToRadians(degrees))}, half, height, passes};
}

// The joint is taken by value, so moving the chosen wall to the front leaves the caller's order
// alone. The far end meets no other wall.
WallFootprint FootprintOf(std::vector<WallEnd> joint, size_t which, float length = kLength) {
    std::swap(joint[0], joint[which]);
    return WallFootprint(length, joint, {{-joint[0].away, joint[0].half, joint[0].height}});
}

void ExpectPoints(const std::vector<FootprintPoint>& points, const std::vector<Vec2>& expected) {
    ASSERT_EQ(points.size(), expected.size());
    for (size_t i = 0; i < points.size(); i++)
        EXPECT_LT(glm::distance(Vec2(points[i]), expected[i]), 1e-4f)
            << i << ": " << points[i].x << ", " << points[i].y;
}

TEST(WallJoint, StartsAsTheirNeighboursLeaveThem) {
    // In the square corner, the front at y = .1 meets the right side of the upward wall at x = .1,
    // and the back at y = -.1 meets its left side at x = -.1. Against passing walls the start is
    // flat at their side, x = .15, without a middle point.
    const struct {
        const char* what;
        std::vector<WallEnd> joint;  // the first wall runs to the right
        std::vector<Vec2> start;     // relative to the joint, from the back to the front
    } cases[] = {
        {"alone", {End(0)}, {{0, -.1f}, {0, 0}, {0, .1f}}},
        {"square corner", {End(0), End(90)}, {{-.1f, -.1f}, {0, 0}, {.1f, .1f}}},
        {"straight on", {End(0), End(180)}, {{0, -.1f}, {0, 0}, {0, .1f}}},
        {"straight on, thinner", {End(0), End(180, .05f)}, {{0, -.1f}, {0, 0}, {0, .1f}}},
        {"against the side of another",
         {End(0), End(90, .15f, 2.5f, true), End(-90, .15f, 2.5f, true)},
         {{.15f, -.1f}, {.15f, .1f}}},
        {"three walls", {End(0), End(90), End(180)}, {{0, -.1f}, {0, 0}, {.1f, .1f}}},
        {"four walls", {End(0), End(90, .2f), End(180), End(270)}, {{.1f, -.1f}, {0, 0}, {.2f, .1f}}},
        {"a lower wall changes nothing", {End(0), End(90, .1f, 1)}, {{0, -.1f}, {0, 0}, {0, .1f}}},
        {"low, beside a higher one", {End(0, .1f, 1), End(90)}, {{-.1f, -.1f}, {-.1f, 0}, {0, 0}, {.1f, .1f}}},
        {"low, in line with one side of a corner",
         {End(0, .1f, 1), End(180), End(90)},
         {{.1f, -.1f}, {0, 0}, {.1f, .1f}}},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.what);
        auto expected = each.start;
        // The joint lies at x = -2 in the footprint, so {.1, .1} is expected at {-1.9, .1}.
        for (Vec2& point : expected) point.x -= kLength / 2;
        ExpectPoints(FootprintOf(each.joint, 0).start, expected);
    }
}

TEST(WallJoint, OutlineRunsClockwiseFromTheBackOfTheStart) {
    const WallFootprint wall = FootprintOf({End(30)}, 0);
    ExpectPoints(wall.Outline(), {{-2, -.1f}, {-2, 0}, {-2, .1f}, {2, .1f}, {2, 0}, {2, -.1f}});
    EXPECT_EQ(wall.front, (WallFootprint::Span{-2, 2}));
}

// Two walls of half thickness .1 meet at a tip .1 / tan(angle / 2) behind the joint: .37 at 30
// degrees, which is kept, but .57 at 20 degrees. The latter is cut within .42, which takes a
// fourth point.
TEST(WallJoint, SharpCornersAreCutOff) {
    EXPECT_EQ(FootprintOf({End(0), End(30)}, 0).start.size(), 3u);
    const WallFootprint sharp = FootprintOf({End(0), End(20)}, 0);
    EXPECT_EQ(sharp.start.size(), 4u);
    for (const FootprintPoint point : sharp.start) EXPECT_GT(point.x, -kLength / 2 - .42f);
}

TEST(WallJoint, VeryShortWallsEndWhereTheirCornersMeet) {
    // 5 cm long, between two walls that turn the same way: nothing is left of its inner face.
    const WallFootprint wall(.05f, {End(0), End(90)}, {End(180), End(90)});
    // The front would run from -.025 + .1 = .075 to .025 - .1 = -.075, so its ends have passed
    // each other. The two slanted cuts then meet at {0, .025}, the single point that replaces the
    // front in the outline.
    EXPECT_GT(wall.front.from, wall.front.to);
    EXPECT_LT(wall.back.from, wall.back.to);
    ExpectPoints(wall.Outline(), {{-.125f, -.1f}, {-.025f, 0}, {0, .025f}, {.025f, 0}, {.125f, -.1f}});
}

// Whatever meets in a joint: the middle of each wall is covered, and no place by two walls of the highest there.
TEST(WallJoint, WallsFillTheirCornersAndNeverOverlap) {
    std::mt19937 random(7);
    const auto pick = [&](std::initializer_list<float> values) { return values.begin()[random() % values.size()]; };
    for (int round = 0; round < 1000; round++) {
        std::vector<WallEnd> joint;
        std::vector<float> angles;
        for (int i = 0, count = 2 + int(random() % 4); i < count; i++) {
            // Even rounds use steps of 15 degrees, so that square corners and walls in line come
            // up often; odd rounds use any whole degree.
            const float angle = round % 2 ? float(random() % 360) : float(random() % 24) * 15;
            const bool isNear = std::any_of(angles.begin(), angles.end(), [&](float other) {
                // The remainder measures across the turn from 359 to 0: 355 and 5 are 10 degrees
                // apart, not 350.
                return std::abs(std::remainder(angle - other, 360.f)) < 12;
            });
            if (isNear) continue;
            angles.push_back(angle);
            joint.push_back(End(angle, pick({.05f, .1f, .1f, .2f}), round % 3 ? 2.5f : pick({1, 2.5f, 2.5f})));
        }
        std::vector<std::vector<Vec2>> outlines;
        for (size_t i = 0; i < joint.size(); i++) {
            outlines.emplace_back();
            for (const FootprintPoint point : FootprintOf(joint, i).Outline()) {
                // Moves the joint to the origin, then turns the wall's x to its direction and its
                // y to the left of that.
                const Vec2 away = joint[i].away, p = Vec2(point) + Vec2(kLength / 2, 0);
                outlines.back().push_back(away * p.x + Vec2(-away.y, away.x) * p.y);
            }
        }
        // Half the thinnest wall, less a millimetre, is the strip along each middle line that has
        // to be covered; thicker walls are held to no more than that.
        float core = 1;
        for (const WallEnd& end : joint) core = std::min(core, end.half - 1e-3f);
        for (int sample = 0; sample < 40; sample++) {
            const Vec2 point(float(random() % 10000) / 10000 - .5f, float(random() % 10000) / 10000 - .5f);
            float needed = 0, covered = 0;
            int highest = 0;
            bool isNearEdge = false;
            for (size_t i = 0; i < joint.size(); i++) {
                const Vec2 away = joint[i].away;
                const Vec2 own(glm::dot(point, away), away.x * point.y - away.y * point.x);
                if (own.x > 1e-3f && std::abs(own.y) < core) needed = std::max(needed, joint[i].height);
                const auto& outline = outlines[i];
                for (size_t k = 0; k < outline.size(); k++) {
                    const Vec2 a = outline[k], way = outline[(k + 1) % outline.size()] - a;
                    // The nearest place on this edge; the lower bound on the divisor keeps an edge
                    // without length from dividing by zero.
                    const float share =
                        std::clamp(glm::dot(point - a, way) / std::max(glm::dot(way, way), 1e-9f), 0.f, 1.f);
                    isNearEdge |= glm::distance(point, a + way * share) < 2e-3f;
                }
                if (!VectorUtils::PolygonContainsPoint(outline, point)) continue;
                // A higher wall restarts the count, so lower walls may lie beneath it. Heights 1,
                // 2.5, 2.5 over one point give counts of 1, 1 and 2, and the last is an overlap.
                if (joint[i].height > covered) covered = joint[i].height, highest = 0;
                highest += joint[i].height == covered;
            }
            // On an edge, rounding alone could decide whether neither or both of two touching
            // walls contain the point.
            if (isNearEdge) continue;
            std::string walls;
            for (const WallEnd& end : joint) {
                walls += " " + std::to_string(ToDegrees(std::atan2(end.away.y, end.away.x))) + "/" +
                         std::to_string(end.half);
                walls += "/" + std::to_string(end.height);
            }
            ASSERT_GE(covered, needed) << "a gap at " << point.x << ", " << point.y << " between" << walls;
            ASSERT_LE(highest, 1) << "an overlap at " << point.x << ", " << point.y << " between" << walls;
        }
    }
}

}  // namespace
}  // namespace app
