/*
 * Checks how anchors, pivot, position and size turn into a place on the screen, and that this
 * place follows changes further up the tree. Every test runs on 800 x 600 pixels at scale 2, so
 * that a mix-up of units and pixels shows: ScreenRect and Position are expected in pixels, Size,
 * SizeDelta and AnchoredPosition in units. No frame runs between a write and the read after it, so
 * values have to be right at once.
 */
#include "engine/canvas/Rectangle.h"

#include <gtest/gtest.h>

#include "engine/canvas/Canvas.h"
#include "engine/scene/Camera.h"

using namespace engine;

namespace {

class Rectangles : public testing::Test {
protected:
    void SetUp() override {
        Camera::SetScreenSize({800, 600});
        Canvas::SetScale(2);
    }
    void TearDown() override {
        SceneObject::DestroyAll();
        Canvas::SetScale(1);
    }
    // Fetched anew for each test, since GoogleTest builds a fixture per test, and before SetUp
    // runs.
    SceneObject* layer = &Canvas::ToolbarLayer().Owner();  // 400 x 300 units
};

void ExpectRect(Rect actual, Rect expected, const char* what) {
    EXPECT_NEAR(actual.x, expected.x, 1e-3) << what;
    EXPECT_NEAR(actual.y, expected.y, 1e-3) << what;
    EXPECT_NEAR(actual.width, expected.width, 1e-3) << what;
    EXPECT_NEAR(actual.height, expected.height, 1e-3) << what;
}

}  // namespace

TEST_F(Rectangles, StandWhereAnchorsPivotAndSizeSay) {
    struct Case {
        const char* what;
        Vec2 anchorMin, anchorMax, pivot, position, size;
        Rect pixels;
    };
    // Where the anchors lie apart, size is added to the span between them: 400 - 20 and 300 - 40
    // units give 760 x 520 pixels. In the upper right corner, (-10, -20) units put the pivot at
    // (780, 560), and 200 x 100 pixels to its left and below begin at (580, 460).
    for (const Case& c :
         {Case{"middle", {.5f, .5f}, {.5f, .5f}, {.5f, .5f}, {0, 0}, {100, 50}, {300, 250, 200, 100}},
          Case{"upper right corner", {1, 1}, {1, 1}, {1, 1}, {-10, -20}, {100, 50}, {580, 460, 200, 100}},
          Case{"all of it with margins", {0, 0}, {1, 1}, {.5f, .5f}, {0, 0}, {-20, -40}, {20, 40, 760, 520}},
          Case{"bottom strip", {0, 0}, {1, 0}, {.5f, 0}, {0, 0}, {0, 50}, {0, 0, 800, 100}}}) {
        Rectangle* area = Rectangle::Create("area", layer);
        area->SetAnchors(c.anchorMin, c.anchorMax);
        area->SetPivot(c.pivot);
        area->SetAnchoredPosition(c.position);
        area->SetSizeDelta(c.size);
        ExpectRect(area->ScreenRect(), c.pixels, c.what);
    }
}

TEST_F(Rectangles, FollowEveryWriteAboveThemAtOnce) {
    Rectangle* panel = Rectangle::Create("panel", layer);
    Rectangle* filling = Rectangle::Create("filling", &panel->Owner());
    Rectangle* corner = Rectangle::Create("corner", &filling->Owner());
    filling->Fill(5, 5, 5, 5);
    corner->SetAnchors({1, 1}, {1, 1});
    EXPECT_EQ(filling->Size(), Vec2(90, 90));
    // The panel is 100 units wide around the middle and ends at pixel 500; the margin of 5 units
    // takes off 10.
    EXPECT_EQ(Vec2(corner->Owner().Position()), Vec2(490, 390));

    panel->SetSize({200, 100});
    EXPECT_EQ(filling->Size(), Vec2(190, 90));
    EXPECT_EQ(Vec2(corner->Owner().Position()), Vec2(590, 390));
    Camera::SetScreenSize({1000, 600});
    Canvas::FollowScreen();
    EXPECT_EQ(Vec2(corner->Owner().Position()), Vec2(690, 390));

    Rectangle* other = Rectangle::Create("other", layer);
    other->SetSize({20, 20});
    filling->Owner().SetParent(&other->Owner());
    EXPECT_EQ(filling->Size(), Vec2(10, 10)) << "local values stay, so it fills its new parent";
    other->Owner().Destroy();
    // The filling went with its new parent, so the panel alone is left. Without a placer the count
    // is 0, which fails the test instead of reading through null.
    EXPECT_EQ(layer->GetPlacer() ? Rectangle::Of(layer)->Children().size() : 0, 1u);
}

TEST_F(Rectangles, KeepTheirValuesWhenAnchorsOrPivotChange) {
    Rectangle* area = Rectangle::Create("area", layer);
    area->SetAnchoredPosition({10, 10});
    area->SetAnchors({0, 0}, {0, 0});
    area->SetPivot({0, 0});
    EXPECT_EQ(area->AnchoredPosition(), Vec2(10, 10));
    EXPECT_EQ(area->SizeDelta(), Vec2(100, 100));
    ExpectRect(area->ScreenRect(), {20, 20, 200, 200}, "moved");
}

TEST_F(Rectangles, CanBePutSomewhereInTheWorld) {
    Rectangle* area = Rectangle::Create("area", layer);
    area->SetAnchors({0, 1}, {0, 1});
    area->Owner().SetPosition({100, 500, 0});
    EXPECT_EQ(Vec2(area->Owner().Position()), Vec2(100, 500));
    // The anchor is the upper left corner at (0, 600), so (100, 500) is 100 pixels right and 100
    // down, half of that in units.
    EXPECT_EQ(area->AnchoredPosition(), Vec2(50, -50));
    EXPECT_TRUE(area->ContainsScreenPoint({10, 410}));
    EXPECT_FALSE(area->ContainsScreenPoint({10, 390}));

    Rectangle* other = Rectangle::Create("other", layer);
    // From the other's pivot at (400, 300) to (100, 500) it is (-300, 200) pixels.
    EXPECT_EQ(area->PointIn(*other, {0, 0}), Vec2(-150, 100));
}
