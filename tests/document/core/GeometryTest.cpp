/*
 * Checks the geometry helpers on small shapes whose results can be worked out by hand: angles,
 * lines and planes, polygons, triangles, overlaps, label places, easing curves and gliding motion.
 * The first tests share a square and an L, often in both directions of turn, because several
 * functions depend on the direction and others must not. The Inertia tests drive time themselves
 * through Frame::Run, so their order of touches and frames decides the expected speeds.
 */
#include <gtest/gtest.h>

#include "document/core/CommonArea.h"
#include "document/core/Easing.h"
#include "document/core/Inertia.h"
#include "document/core/Math3d.h"
#include "document/core/PolyLabel.h"
#include "document/core/ShapeTests.h"
#include "document/core/Triangulator.h"
#include "document/core/VectorUtils.h"
#include "engine/base/Frame.h"
#include "engine/scene/SceneObject.h"

namespace document {
namespace {

using namespace VectorUtils;

const Polygon kSquare{{0, 0}, {4, 0}, {4, 4}, {0, 4}};  // counter-clockwise
// Its arms are one wide, so its area is 4 + 3 = 7.
const Polygon kL{{0, 0}, {4, 0}, {4, 1}, {1, 1}, {1, 4}, {0, 4}};

Polygon Reversed(Polygon polygon) {
    std::reverse(polygon.begin(), polygon.end());
    return polygon;
}

// Works for Vec2 and Vec3 alike, as glm::distance takes both.
#define EXPECT_NEAR_VECTOR(a, b) EXPECT_LT(glm::distance(a, b), 1e-4f)

TEST(VectorUtils, TurnsAndAngles) {
    EXPECT_FLOAT_EQ(GetAngle(Vec2(1, 0), Vec2(0, 1)), -90);
    EXPECT_FLOAT_EQ(GetAngle(Vec2(0, 1), Vec2(1, 0)), 90);
    EXPECT_NEAR_VECTOR(Rotate(Vec2(1, 0), Vec2(0), 90), Vec2(0, -1));
    // The overload for polygons turns the other way than the one for a point: the same 90 degrees
    // end at +y here and at -y above.
    EXPECT_NEAR_VECTOR(Rotate(Polygon{{1, 0}}, 90)[0], Vec2(0, 1));
    // The difference takes the short way over 360 degrees, so 350 to 10 is +20 and not -340.
    EXPECT_EQ(GetRotationDelta({0, 350, 0}, {0, 10, 0}), Vec3(0, 20, 0));
    EXPECT_EQ(GetRotationDelta({0, 10, 0}, {0, 350, 0}), Vec3(0, -20, 0));
    // Rounds to two decimals. The tie of -12.5 hundredths becomes -12, not -13.
    EXPECT_FLOAT_EQ(Round(-0.125f), -0.12f);
}

TEST(VectorUtils, ValidShapes) {
    // In the third case two separate edges lie on the line y = 4 without touching, which must not
    // be taken for a crossing.
    const struct {
        const char* what;
        Polygon shape;
        bool isValid;
    } cases[] = {
        {"counter-clockwise", kSquare, true},
        {"an L", kL, true},
        {"edges in one line", {{0, 0}, {5, 0}, {5, 4}, {4, 4}, {4, 1}, {1, 1}, {1, 4}, {0, 4}}, true},
        {"clockwise", Reversed(kSquare), false},
        {"its edges cross", {{0, 0}, {4, 4}, {4, 0}, {0, 4}}, false},
        {"a doubled point", {{0, 0}, {0, 0}, {4, 0}, {4, 4}}, false},
        {"a line", {{0, 0}, {4, 0}}, false},
        {"nothing", {}, false},
    };
    for (const auto& [what, shape, isValid] : cases) EXPECT_EQ(IsValidShape(shape), isValid) << what;
    // An end that just touches the other segment counts as an intersection.
    EXPECT_TRUE(IsLineIntersection({0, 0}, {2, 0}, {2, -1}, {2, 1}));
    EXPECT_FALSE(IsLineIntersection({0, 0}, {1.9f, 0}, {2, -1}, {2, 1}));
}

TEST(Math3d, LinesAndPlanes) {
    using namespace Math3d;
    EXPECT_EQ(ProjectPointOnLine({0, 1, 0}, kRight, {3, 5, 5}), Vec3(3, 1, 0));
    EXPECT_EQ(ProjectVectorOnPlane(kUp, {3, 5, 5}), Vec3(3, 0, 5));
    // Lines are given as point and direction. They run on both ways, so the second reaches z = 0
    // although its point is at z = 7. Parallel lines have no single nearest pair and give nothing.
    const auto nearest = ClosestPointsOnTwoLines(Vec3(0), kRight, {2, 1, 7}, kForward);
    ASSERT_TRUE(nearest);
    EXPECT_EQ(*nearest, std::pair(Vec3(2, 0, 0), Vec3(2, 1, 0)));
    EXPECT_FALSE(ClosestPointsOnTwoLines(Vec3(0), kRight, kUp, kRight));
    const auto line = PlanePlaneIntersection(kUp, {0, 1, 0}, kRight, {2, 0, 0});
    ASSERT_TRUE(line);
    // Only x and y are compared, as a point on this line may have any z.
    EXPECT_EQ(Vec2(line->point), Vec2(2, 1));
    EXPECT_FALSE(PlanePlaneIntersection(kUp, Vec3(0), kUp, Vec3(1)));
    const auto plane = PlaneFrom3Points({0, 1, 0}, {0, 1, 3}, {3, 1, 0});
    ASSERT_TRUE(plane);
    EXPECT_EQ(plane->normal, kUp);
    // The point is the mean of the three corners, for x (0 + 0 + 3) / 3 = 1. Three points in one
    // line define no plane and give nothing.
    EXPECT_EQ(plane->point, Vec3(1));
    EXPECT_FALSE(PlaneFrom3Points(Vec3(0), Vec3(1), Vec3(2)));
    // The length of 5 shrinks by 2.5, which halves the vector.
    EXPECT_EQ(AddVectorLength({0, 3, 4}, -2.5f), Vec3(0, 1.5f, 2));

    EXPECT_EQ(GetVertices({2, 4, 6})[1], Vec3(1, -2, -3));
    // After the quarter turn the half depth of 3 lies along x, so the corner is at 5 + 3 = 8.
    EXPECT_NEAR_VECTOR(GetVertices({2, 4, 6}, {5, 0, 0}, {0, 90, 0})[6], Vec3(8, 2, -1));

    const auto object = SceneObject::Create("picture");
    // The last three arguments are the object's own forward, up and anchor point. They are brought
    // onto the first three, so its point (0, 0, 1) ends at (5, 5, 5).
    PreciseAlign(*object, kRight, kUp, {5, 5, 5}, kForward, kUp, {0, 0, 1});
    EXPECT_NEAR_VECTOR(object->Forward(), kRight);
    EXPECT_NEAR_VECTOR(object->ToWorld({0, 0, 1}), Vec3(5));
    object->Destroy();
}

TEST(VectorUtils, Polygons) {
    for (const Polygon& square : {kSquare, Reversed(kSquare)}) {
        EXPECT_FLOAT_EQ(GetPolygonArea(square), 16);
        EXPECT_NEAR_VECTOR(GetPolygonCenter(square, PolygonCenterFormula::CenterOfMass), Vec2(2));
    }
    // The arms have areas 4 and 3 with centers at x = 2 and .5, so (4 * 2 + 3 * .5) / 7 = 19 / 14,
    // and the same for y.
    EXPECT_NEAR_VECTOR(GetPolygonCentroid(kL), Vec2(19 / 14.f));
    EXPECT_NEAR_VECTOR(GetPolygonCentroid({{0, 0}, {2, 0}, {4, 0}, {2, 0}}), Vec2(2, 0));  // no area
    // The left edge belongs to the square and the right one does not.
    EXPECT_TRUE(PolygonContainsPoint(kSquare, {0, 2}));
    EXPECT_FALSE(PolygonContainsPoint(kSquare, {4, 2}));
    EXPECT_FALSE(PolygonContainsPoint(kL, {2, 2}));
    // The corner moves by half the width of the walls, .2 / 2, outward or inward.
    EXPECT_NEAR_VECTOR(GetShapePoint(kSquare, {0.2f}, 0, true), Vec2(-0.1f));
    EXPECT_NEAR_VECTOR(GetShapePoint(kSquare, {0.2f}, 0, false), Vec2(0.1f));
    // With a clockwise shape the same flag leads inward. The corner is (0, 4): the edge above it
    // is .2 wide and moves it by .1 down, the one on the left is .4 wide and moves it by .2 to the
    // right.
    EXPECT_NEAR_VECTOR(GetShapePoint(Reversed(kSquare), {0.2f, 0.4f}, 0, true), Vec2(0.2f, 3.9f));
}

TEST(VectorUtils, LinesAndSegments) {
    EXPECT_EQ(LineIntersectionPoint({1, 0}, {1, 5}, {0, 2}, {9, 2}), Vec2(1, 2));
    EXPECT_FALSE(LineIntersectionPoint({0, 0}, {1, 1}, {1, 0}, {2, 1}));
    // The first segment ends .01 before the second. That is too far for a tolerance of 1e-4, but
    // within .03.
    EXPECT_FALSE(SegmentsIntersection(Vec2(0, 0), Vec2(0.99f, 0), Vec2(1, -1), Vec2(1, 1), 1e-4f, 1e-4f));
    EXPECT_TRUE(SegmentsIntersection(Vec2(0, 0), Vec2(0.99f, 0), Vec2(1, -1), Vec2(1, 1), 0.03f, 1e-4f));
    EXPECT_TRUE(IsPointOnSegment({1, 0}, {0, 0}, {1, 0}));
    EXPECT_FALSE(IsPointOnSegment({2, 0}, {0, 0}, {1, 0}));
    EXPECT_FALSE(Math3d::LinePlaneIntersection(Vec3(0), kRight, kUp, Vec3(0, 1, 0)));
    // The segment ends at x = 1, before the line at x = 2. With a length of 4 it reaches it.
    EXPECT_FALSE(Math3d::SegmentLineIntersection(Vec3(0), kRight, {2, 0, -1}, kForward));
    EXPECT_EQ(Math3d::SegmentLineIntersection(Vec3(0), kRight * 4.f, {2, 0, -1}, kForward), Vec3(2, 0, 0));
}

TEST(Triangulator, CoversThePolygonWithTrianglesOfOneTurn) {
    // The hole is joined to the outline by a bridge walked twice, so the corners (0, 0) and (2, 2)
    // occur twice. Ten points give 8 triangles, and the area is 36 - 4 = 32.
    const Polygon withIsland{{0, 0}, {0, 6}, {6, 6}, {6, 0}, {0, 0}, {2, 2}, {4, 2}, {4, 4}, {2, 4}, {2, 2}};
    for (const Polygon& polygon : {kSquare, Reversed(kSquare), kL, Reversed(kL), withIsland}) {
        const auto triangles = Triangulate(polygon);
        EXPECT_EQ(triangles.size(), 3 * (polygon.size() - 2));
        float area = 0;
        for (size_t i = 0; i + 2 < triangles.size(); i += 3) {
            const Vec2 a = polygon[size_t(triangles[i])], b = polygon[size_t(triangles[i + 1])],
                       c = polygon[size_t(triangles[i + 2])];
            // Positive for a clockwise triangle. One that turned the other way would be
            // subtracted, and the sum would miss the area of the polygon.
            area += ((c.x - a.x) * (b.y - a.y) - (c.y - a.y) * (b.x - a.x)) / 2;
        }
        EXPECT_NEAR(area, GetPolygonArea(polygon), 1e-4);
    }
    // Edges that cross have no proper result; only the number of indices is bounded, by two
    // triangles.
    EXPECT_LE(Triangulate({{0, 0}, {4, 4}, {4, 0}, {0, 4}}).size(), 6);

    // It comes back to its corners by a rounding error beside them.
    for (const Vec2 beside : {Vec2(5e-7f, 0), {-5e-7f, 0}, {0, 5e-7f}, {0, -5e-7f}, {5e-7f, 5e-7f}, {-5e-7f, -5e-7f}}) {
        Polygon polygon = withIsland;
        // Points 4 and 9 are the second visits to the corners 0 and 5.
        polygon[4] += beside, polygon[9] += beside;
        EXPECT_EQ(Triangulate(polygon).size(), 3 * (polygon.size() - 2)) << beside.x << ' ' << beside.y;
    }
}

TEST(CommonArea, OfOutlines) {
    const Polygon far{{5, 0}, {6, 0}, {6, 1}}, slanted{{2, 0}, {4, 2}, {2, 4}, {0, 2}},
        back{{0, 0}, {4, 0}, {4, 4}, {4, 0}};
    // The sign tells whether both outlines turn the same way, hence -7 for the reversed square.
    // The last shape retraces its own edges and encloses nothing.
    const struct {
        Polygon a, b;
        float area;
    } cases[] = {{kSquare, kSquare, 16},
                 {kSquare, kL, 7},
                 {kL, kSquare, 7},
                 {kL, slanted, 2},
                 {kL, far, 0},
                 {kSquare, slanted, 8},
                 {kL, Reversed(kSquare), -7},
                 {kSquare, back, 0}};
    for (const auto& [a, b, area] : cases)
        for (const Vec2 by : {Vec2(0), Vec2(-70.3f, 55.1f)}) {
            // The same shapes far from the origin must give the same area within the tolerance.
            const auto moved = [&](Polygon polygon) {
                for (Vec2& corner : polygon) corner += by;
                return polygon;
            };
            EXPECT_NEAR(document::CommonArea(moved(a), moved(b)), area, 1e-3f) << &area - &cases[0].area;
        }
}

TEST(PolyLabel, FindsTheWidestPlace) {
    EXPECT_EQ(PolyLabel::GetPolyLabel(kSquare, 0.01f), Vec2(2));
    const Polygon room{{0, 0}, {6, 0}, {6, 3}, {1, 3}, {1, 6}, {0, 6}};
    const Vec2 label = PolyLabel::GetPolyLabel(room, 0.01f);
    // Many places in the lower part, which is 3 high, are equally far from the walls, so the
    // distance is checked and not the place.
    EXPECT_NEAR(PolyLabel::PointToPolygonDist(label, room), 1.5f, 0.02f);
    EXPECT_EQ(PolyLabel::GetPolyLabel({{1, 1}, {5, 1}}, 0.01f), Vec2(1));
}

TEST(Easing, BeginsAndEndsWhereItShould) {
    using namespace Easing;
    for (const Curve curve : {Quad, Cubic, Quart, Quint, Sine, Expo, Circ, Bounce, Back, WideBack, Elastic}) {
        for (const auto ease : {Easing::In, Easing::Out, Easing::InOut}) {
            // The tolerance leaves room for Expo, which begins at 2^-10 of the way: 10 / 1024 is
            // about .0098.
            EXPECT_NEAR(ease(curve, 2, 12, 0), 2, 0.011);
            EXPECT_NEAR(ease(curve, 2, 12, 1), 12, 0.011);
        }
        EXPECT_NEAR(Easing::InOut(curve, 0, 10, 0.5f), 5, 0.01);
    }
    // Worked by hand: quart gives 1 - .5^4 = .9375, sine (1 - cos 60°) / 2 = .25, and expo 2^(10 *
    // (.9 - 1)) = .5. Back and elastic may leave the range between start and end, which is why
    // some values are below 0 or above 1.
    const struct {
        const char* what;
        float value, expected;
    } cases[] = {
        {"quad", In(Quad, 0, 1, .5f), .25f},
        {"quart", Out(Quart, 0, 1, .5f), .9375f},
        {"sine", InOut(Sine, 0, 1, 1 / 3.f), .25f},
        {"expo", In(Expo, 0, 1, .9f), .5f},
        {"bounce", Out(Bounce, 0, 1, .5f), .765625f},
        {"back", In(Back, 0, 1, .5f), -.0876975f},
        {"back, both ways", InOut(WideBack, 0, 1, .25f), -.0996818f},
        {"elastic", Out(Elastic, 0, 1, .15f), 1.3535534f},
        {"no farther than its end", Linear(0, 10, 1.5f), 10},
        {"angles go the short way", Clerp(350, 10, .5f), 360},
        {"a spring settles", Spring(0, 10, 1), 10},
        {"a punch comes back", Punch(3, 1), 0},
        {"a punch", Punch(1, .075f), .5946036f},
    };
    for (const auto& [what, value, expected] : cases) EXPECT_NEAR(value, expected, 1e-5) << what;
}

TEST(Inertia, GlidesBackFromBeyondItsLimits) {
    Inertia hard(0.9f, 0, 10, false), soft(0.9f, 0, 10, true);
    hard.value = soft.value = 8;
    Frame::Run(0.02f);
    // Both are dragged from 8 to 11. The hard one stops at its limit of 10, the soft one may stay
    // beyond it until it is released.
    for (Inertia* each : {&hard, &soft}) each->OnTouchBegan(8), each->OnDrag(3);
    EXPECT_EQ(hard.value, 10);
    EXPECT_EQ(soft.value, 11);
    soft.ReleaseAndStop();
    // The limit of 200 frames lets a motion that never settles fail the check instead of hanging
    // the test.
    for (int i = 0; i < 200 && !soft.IsStopped(); ++i) Frame::Run(0.02f), soft.OnInertia();
    EXPECT_TRUE(soft.IsStopped());
    EXPECT_EQ(soft.value, 10);
}

TEST(Inertia, AFlickAddsToTheMotionItInterrupts) {
    const auto flick = [](float second) {
        Inertia free(0.9f);
        Frame::Run();
        free.OnTouchBegan(0), free.OnDrag(1), free.OnTouchEnded();
        Frame::Run();
        free.OnTouchBegan(free.value), free.OnDrag(second), free.OnTouchEnded();
        return free.velocity;
    };
    // A step of 1 in a frame of 1/60 second is a speed of 60. One frame of gliding leaves 54, the
    // second flick adds 60, and the next frame takes the factor .9 again. A flick the other way
    // drops the old motion: -60 * .9 = -54.
    EXPECT_NEAR(flick(1), (60 + 54) * 0.9f, 0.1f);
    EXPECT_NEAR(flick(-1), -54, 0.1f);
}

TEST(Inertia, ASlipAfterALongPressIsNoFlick) {
    Inertia free(0.9f);
    Frame::Run();
    free.OnTouchBegan(0);
    for (int i = 0; i < 6; i++) Frame::Run();
    free.OnDrag(1);
    // The way of 1 is spread over the six frames of rest and the one of the press, so the speed is
    // 60 / 7. The next drag is measured against its own frame alone.
    EXPECT_NEAR(free.velocity, 60 / 7.f, .1f);
    Frame::Run(), free.OnDrag(1);
    EXPECT_NEAR(free.velocity, 60, .1f);
    free.OnTouchBegan(0), Frame::Run(), free.OnDrag(1);
    EXPECT_NEAR(free.velocity, 30, .1f) << "it may hold what the finger went in the frame of the press";
}

TEST(Inertia, GlidesNoFartherInSlowFrames) {
    const auto glide = [](float frameTime) {
        Inertia free(0.95f);
        Frame::Run();
        free.OnTouchBegan(0), free.OnDrag(1);
        Frame::Run(frameTime);
        for (free.OnTouchEnded(); free.velocity > .1f; free.OnInertia()) Frame::Run(frameTime);
        return free.value;
    };
    const float smoothly = glide(1 / 60.f);
    // The steps shrink by .95 each frame, so they add up to 1 / (1 - .95) = 20. Longer frames must
    // end at the same place, although they take fewer steps.
    EXPECT_NEAR(smoothly, 20, .5f);
    for (const float frameTime : {.03f, .2f, 1.f}) EXPECT_NEAR(glide(frameTime), smoothly, .5f) << frameTime;
}

}  // namespace
}  // namespace document
