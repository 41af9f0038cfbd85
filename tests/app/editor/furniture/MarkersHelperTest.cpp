/*
 * Checks the geometry behind the markers and two things that are drawn for a limited time. The
 * first test asks which edges count as parallel or as opposite sides of a rectangle. The others
 * run frames by hand and look whether debug lines and outlines are still in the scene, so the
 * number of frames and their length are part of what is tested.
 */
#include "app/editor/furniture/MarkersHelper.h"

#include <gtest/gtest.h>

#include "app/editor/furniture/GLHelper.h"
#include "app/editor/scene/SelectionView.h"
#include "engine/base/Frame.h"

namespace app {
namespace {

// Half a degree still counts as parallel and one and a half does not. Which end of an edge comes
// first makes no difference, but the sides must lie right opposite each other: shifted by 1 along
// their own direction they are parallel and no rectangle.
TEST(Markers, OppositeSidesOfARectangle) {
    const Vec3 a(0), b(4, 0, 0);
    const auto turned = [](float degrees) {
        return Vec3(std::cos(ToRadians(degrees)), 0, std::sin(ToRadians(degrees))) * 4.f;
    };
    EXPECT_TRUE(MarkersHelper::AreParallel(a, b, a, turned(.5f)));
    EXPECT_TRUE(MarkersHelper::AreParallel(a, b, turned(.5f), a));
    EXPECT_FALSE(MarkersHelper::AreParallel(a, b, a, turned(1.5f)));
    const Vec3 up(0, 0, 3);
    EXPECT_TRUE(MarkersHelper::AreTheParallelSidesOfRectangle(a, b, a + up, b + up));
    EXPECT_TRUE(MarkersHelper::AreTheParallelSidesOfRectangle(a, b, b + up, a + up));
    EXPECT_FALSE(MarkersHelper::AreTheParallelSidesOfRectangle(a, b, a + up + Vec3(1, 0, 0), b + up + Vec3(1, 0, 0)));
}

TEST(Markers, DebugLinesShowForOneFrame) {
    // Each point is joined with each other one once: 4 * 3 / 2 = 6.
    EXPECT_EQ(GLHelper::GetAllLineSegments({{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}}).size(), 6u);
    const auto dashes = GLHelper::GetAllLineSegments({{0, 0, 0}, {.12f, 0, 0}}, true);
    ASSERT_EQ(dashes.size(), 2u);
    // Of a line of .12 m the second dash starts at .1 and is cut off where the line ends, instead
    // of running past it.
    EXPECT_NEAR(dashes[1][0].x, .1f, 1e-5f);
    EXPECT_NEAR(dashes[1][1].x, .12f, 1e-5f);
    GLHelper::DrawLines(dashes);
    EXPECT_TRUE(SceneObject::FindInScene("GLHelper"));
    Frame::Run();
    EXPECT_FALSE(SceneObject::FindInScene("GLHelper"));
}

TEST(Markers, AnOutlineGoesOutByItselfOrWhenItIsHidden) {
    const auto chair = SceneObject::Create("chair"), lamp = SceneObject::Create("lamp");
    SelectionView::Show(*chair, SelectionType::HighlightOnce);
    // Shown twice, the lamp still has a single outline, and that fades in from zero.
    SelectionView::Show(*lamp, SelectionType::ConstantWithFade);
    SelectionView::Show(*lamp, SelectionType::ConstantWithFade);
    EXPECT_EQ(lamp->GetAllBelow<engine::Outline>().size(), 1u);
    EXPECT_EQ(lamp->Get<engine::Outline>()->strength, 0);
    // Twenty-five frames of .01 s: both outlines are at full strength. After another .2 s the one
    // that lights up once has removed itself, while the constant one remains until it is hidden.
    for (int i = 0; i < 25; i++) Frame::Run(.01f);
    EXPECT_EQ(chair->Get<engine::Outline>()->strength, 1);
    for (int i = 0; i < 20; i++) Frame::Run(.01f);
    EXPECT_FALSE(chair->Get<engine::Outline>() || SelectionView::IsShown(*chair));
    EXPECT_EQ(lamp->Get<engine::Outline>()->strength, 1);
    SelectionView::Hide(*lamp);
    EXPECT_FALSE(lamp->Get<engine::Outline>());
    SceneObject::DestroyAll();
}

}  // namespace
}  // namespace app
