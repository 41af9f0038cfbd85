#include "engine/render/Drawing.h"

namespace engine {
namespace {

const Color kWall = Color::Bytes(57, 67, 77), kRed = Color::Bytes(200, 30, 40);

TEST_F(Drawing, UnlitMaterialsShowTheirExactColours) {
    Camera& camera = PlanCamera();
    Tile({0, 0, 0}, 3, Painted("Unlit/Color", kWall.WithAlpha(0)));  // its alpha means nothing
    Tile({.6f, 1, .5f}, .5f, Painted("StandardDoubleSide", kRed));
    auto striped = Make<Texture>(2, 1, std::vector<uint8_t>{10, 20, 30, 255, 240, 250, 5, 255});
    striped->filter = Texture::Filter::Point;
    auto material = Make<Material>("Unlit/Texture");
    material->SetMainTexture(striped);
    Tile({-.5f, 1, 0}, .5f, material);
    const auto picture = camera.TakePicture(64, 48);
    EXPECT_TRUE(Shows(*picture, .5f, .1f, Color::Bytes(57, 67, 77)));
    EXPECT_TRUE(Shows(*picture, .25f, .5f, Color::Bytes(10, 20, 30)));
    EXPECT_TRUE(Shows(*picture, .38f, .5f, Color::Bytes(240, 250, 5)));
    // The window shows the same.
    Frame::Run();
    EXPECT_TRUE(Shows(*Graphics::TakeScreenshot(), .5f, .1f, Color::Bytes(57, 67, 77)));
}

TEST_F(Drawing, CamerasSeeTheirLayersOnly) {
    // More masks than the graphics library has bits for.
    Camera& camera = PlanCamera();
    for (int layer = 0; layer < 12; layer++) {
        auto& tile = Tile({0, float(layer) * .1f, 0}, 3, Painted("Unlit/Color", Color::Bytes(layer * 10, 0, 0)));
        tile.Owner().SetLayer(layer);
    }
    for (int layer = 0; layer < 12; layer++) {
        camera.mask = 1u << layer | 1u << 31;
        EXPECT_TRUE(Shows(*camera.TakePicture(4, 4), .5f, .5f, Color::Bytes(layer * 10, 0, 0)));
    }
}

TEST_F(Drawing, GrowingScenesKeepTheirBackground) {
    Camera& camera = PlanCamera();
    camera.background = kWall, camera.isSmooth = false;
    const auto material = Painted("Unlit/Color", kRed);
    for (int count = 0; count < 200; count += 10) {
        for (int i = 0; i < 10; i++) Tile({0, 0, 0}, .5f, material);
        const auto picture = camera.TakePicture(8, 6);
        EXPECT_TRUE(Shows(*picture, .1f, .1f, kWall)) << count;
        EXPECT_TRUE(Shows(*picture, .5f, .5f, kRed)) << count;
    }
}

TEST_F(Drawing, ABackgroundKeepsItsAlpha) {
    Camera& camera = PlanCamera();
    Tile({0, 0, 0}, 1, Painted("Unlit/Color", kRed));
    Tile({1, 0, 0}, .5f, Painted("Sprites/Default", kRed.WithAlpha(.5f)));
    const struct {
        Color background, blended;
    } cases[] = {{{0, 0, 0, 0}, kRed.WithAlpha(.5f)}, {{1, 1, 1, 1}, Mix(kRed, {}, .5f)}};
    for (const auto& each : cases) {
        camera.background = each.background;
        const auto picture = camera.TakePicture(64, 48);
        EXPECT_TRUE(Shows(*picture, .1f, .1f, each.background));
        EXPECT_TRUE(Shows(*picture, .5f, .5f, kRed));
        EXPECT_TRUE(Shows(*picture, .87f, .5f, each.blended));
    }
}

}  // namespace
}  // namespace engine
