/*
 * Draws small canvas scenes in software and checks single pixels, counts of dark pixels and the
 * batches behind them. A test builds its scene with Box, takes a picture with Draw and compares it
 * with colours or areas worked out by hand. The picture is as large as the screen that SetUp sets,
 * so a canvas unit is one pixel while the scale is 1. Objects and scale are shared by all tests in
 * the process, which is why TearDown clears the scene and puts the scale back.
 */
#include <gtest/gtest.h>

#include "engine/base/Frame.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Colors.h"
#include "engine/canvas/EventSystem.h"
#include "engine/canvas/Label.h"
#include "engine/canvas/Layout.h"
#include "engine/canvas/SoftwarePicture.h"
#include "engine/scene/Camera.h"

using namespace engine;

namespace {

class Pictures2D : public testing::Test {
protected:
    void SetUp() override { Camera::SetScreenSize({100, 100}); }
    void TearDown() override {
        SceneObject::DestroyAll();
        Canvas::SetScale(1);
    }
    // Anchors and pivot both sit in the lower left corner, so place counts from the parent's lower
    // left corner in canvas units, with y upwards.
    static Image* Box(Rect place, Color color, SceneObject* parent = &Canvas::ToolbarLayer().Owner()) {
        Rectangle* area = Rectangle::Create("box", parent);
        area->SetAnchors({0, 0}, {0, 0});
        area->SetPivot({0, 0});
        area->SetAnchoredPosition({place.x, place.y});
        area->SetSize(place.Size());
        auto* image = area->Owner().Add<Image>();
        image->SetColor(color);
        return image;
    }
    static SoftwarePicture Draw() {
        SoftwarePicture picture(100, 100, Colors::kWhite);
        picture.DrawAll();
        return picture;
    }
    // Looks at red alone, so black and blue are dark while pure red is light. An edge pixel of a
    // black shape counts once more than half of it is covered, which brings the count close to the
    // shape's area.
    static int CountDark(const SoftwarePicture& picture) {
        int count = 0;
        for (int y = 0; y < 100; y++)
            for (int x = 0; x < 100; x++) count += picture.At(x, y).r < 0.5f;
        return count;
    }
};

}  // namespace

TEST_F(Pictures2D, ColoursAreExactAndEdgesLieOnPixels) {
    Box({10.3f, 10.3f, 20, 20}, Colors::kAccent);
    Box({50, 10, 30, 0.4f}, Colors::kBlack);  // a hairline is never lost
    const auto picture = Draw();
    EXPECT_EQ(picture.At(10, 10), Colors::kAccent);
    EXPECT_EQ(picture.At(29, 29), Colors::kAccent);
    EXPECT_EQ(picture.At(9, 10), Colors::kWhite);
    EXPECT_EQ(picture.At(30, 29), Colors::kWhite);
    EXPECT_EQ(picture.At(60, 10), Colors::kBlack);
    EXPECT_EQ(CountDark(picture), 20 * 20 + 30);
}

TEST_F(Pictures2D, RoundCornersHaveTheRightSizeAtEveryScale) {
    for (const float scale : {1.f, 1.5f, 2.f}) {
        Canvas::SetScale(scale);
        Image* circle = Box({5, 5, 40, 40}, Colors::kBlack);
        circle->SetCornerRadius(20);
        // Radius 20 on a side of 40 makes a full circle: about 1257 pixels at scale 1 and 5027 at
        // scale 2. The tolerance grows with the scale, as the outline does, and not with the area.
        EXPECT_NEAR(CountDark(Draw()), kPi * 400 * scale * scale, 14 * scale);
        // The same shape, cut out of a square by a mask.
        circle->SetCornerRadius(0);
        // The square must add no dark pixels of its own, so that the count comes from the masked
        // child alone.
        circle->SetColor(Colors::kClear);
        circle->Owner().Add<Mask>()->SetRadius(20);
        Image* inside = Box({-10, -10, 100, 100}, Colors::kBlack, &circle->Owner());
        EXPECT_NEAR(CountDark(Draw()), kPi * 400 * scale * scale, 14 * scale);
        // And a photo with round corners in that mask.
        inside->Area().Fill();
        inside->SetSprite(Make<Sprite>(Texture::Of(Colors::kWhite)));
        inside->SetCornerRadius(20);
        EXPECT_NEAR(CountDark(Draw()), kPi * 400 * scale * scale, 14 * scale);
        circle->Owner().Destroy();
    }
}

TEST_F(Pictures2D, ShadowsFadeOutSoftly) {
    Image* card = Box({30, 40, 40, 40}, Colors::kWhite);
    card->SetShadows({{{0, -4}, 10, Colors::kBlack}});
    const auto picture = Draw();
    float before = 0;
    for (int y = 39; y > 15; y--) {
        const float light = picture.At(50, y).r;
        // Light may fall back by 0.004, just over one 255th, because At rounds to such steps.
        EXPECT_GE(light, before - 0.004f) << y;
        before = light;
    }
    EXPECT_LT(picture.At(50, 39).r, 0.35f);
    // The card's lower edge is at 40 and the shadow lies 4 lower, so its edge is at 36, right
    // above pixel 35.
    EXPECT_NEAR(picture.At(50, 35).r, 0.5f, 0.08f) << "half as dark at the shadow's own edge";
    EXPECT_GT(before, 0.99f);
    EXPECT_EQ(picture.At(50, 60), Colors::kWhite);
}

TEST_F(Pictures2D, TransparencyAndOrder) {
    Image* lower = Box({10, 10, 50, 50}, Colors::kBlack);
    Box({0, 0, 20, 20}, {1, 0, 0, 1}, &lower->Owner());
    lower->Owner().Add<TransparencyGroup>()->SetAlpha(0.5f);
    Box({40, 40, 50, 50}, {0, 0, 1, 1});
    const auto picture = Draw();
    EXPECT_NEAR(picture.At(35, 35).r, 0.5f, 0.01f);
    // The group's alpha acts on each element by itself: half black on white leaves red at 0.5,
    // then half red over that gives 0.5 * 0.5 + 0.5 = 0.75.
    EXPECT_NEAR(picture.At(15, 15).r, 0.75f, 0.01f);
    EXPECT_EQ(picture.At(50, 50), (Color{0, 0, 1, 1}));
    lower->Owner().SetAsLastSibling();
    EXPECT_NEAR(Draw().At(50, 50).b, 0.5f, 0.01f);
}

TEST_F(Pictures2D, OnlyWhatIsSeenIsDrawnAndOnlyWhenItChanged) {
    Image* view = Box({0, 0, 100, 100}, Colors::kWhite);
    view->Owner().Add<Mask>();
    Rectangle* content = &Box({0, 0, 100, 20000}, Colors::kWhite, &view->Owner())->Area();
    for (int i = 0; i < 1000; i++) Box({5, float(i) * 20 + 5, 90, 10}, Colors::kBlack, &content->Owner());
    CanvasBatches::All();
    const CanvasBatches& drawn = Canvas::Screen().Batches();
    const int version = drawn.version;
    // Five of the thousand strips lie in view; batches that held them all would need thousands of
    // vertices.
    EXPECT_LT(drawn.vertices.size(), 60u);
    Frame::Run();
    CanvasBatches::All();
    EXPECT_EQ(drawn.version, version) << "nothing changed";
    content->SetAnchoredPosition({0, -10000});
    // Strip 500 starts at 10005 and now stands at height 5, so strips 500 to 504 are in view with
    // 90 by 10 pixels each.
    EXPECT_EQ(CountDark(Draw()), 5 * 900);
    content->Children()[500]->Owner().SetLocalScale({0, 1, 1});
    EXPECT_EQ(CountDark(Draw()), 4 * 900) << "a change of an element that was out of sight before";
    // One new version for the move and one for the flattened strip.
    EXPECT_EQ(drawn.version, version + 2);
}

TEST_F(Pictures2D, CanvasesInTheWorldKeepTheirPlaceAndLayer) {
    auto* camera = SceneObject::Create("camera")->Add<Camera>();
    camera->Owner().SetTag("MainCamera");
    camera->Owner().SetPosition({1, 10, 3});
    camera->Owner().SetEuler({90, 0, 0});
    camera->isOrthographic = true;
    Canvas* canvas = Canvas::CreateInWorld("EditorCanvas");
    canvas->Owner().SetLocalScale(Vec3(.01f));
    Image* marker = Box({0, 0, 100, 50}, Colors::kAccent, &canvas->Owner());
    marker->Area().SetPivot({.5f, .5f});
    marker->Owner().SetLayer(21);
    marker->Owner().SetPosition({1, 2, 3});
    marker->Owner().SetEuler({90, 0, 0});
    const CanvasBatches& drawn = canvas->Batches();
    ASSERT_EQ(drawn.batches.size(), 1u);
    EXPECT_TRUE(drawn.isInWorld);
    EXPECT_EQ(drawn.batches[0].layer, 21);
    // Within the fixture a plain Box means its helper function, so the type needs its namespace.
    engine::Box bounds;
    for (const auto& vertex : drawn.vertices) bounds.Grow(vertex.position);
    EXPECT_LT(glm::length(bounds.Center() - Vec3(1, 2, 3)), 1e-3);
    EXPECT_LT(glm::length(bounds.Size() - Vec3(1, 0, .5f)), 1e-3);

    canvas->Owner().SetLayer(23, true);
    EXPECT_EQ(canvas->Batches().batches[0].layer, 23);

    // Seen from above, 10 pixels are a metre.
    ASSERT_EQ(EventSystem::HitsAt({54, 52}).size(), 1u);
    // The camera looks straight down on the marker's centre, which puts it at (50, 50). Its 1 by
    // 0.5 metres cover 45 to 55 across and 47.5 to 52.5 upwards, so 52 hits and 53 misses.
    EXPECT_EQ(EventSystem::HitsAt({54, 52})[0].object.Get(), &marker->Owner());
    EXPECT_TRUE(EventSystem::HitsAt({54, 53}).empty());
    EXPECT_LT(glm::length(marker->Area().ToScreen({50, 0}) - Vec2(55, 50)), 1e-3);
}
