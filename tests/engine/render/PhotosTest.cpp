/*
 * Takes the same scene twice, with the renderer and with Photograph, which works from a LitScene
 * and a Lens made from the same camera. The two must agree in where things lie, with and without
 * perspective.
 */
#include "engine/light/Photograph.h"
#include "engine/render/Drawing.h"

namespace engine {
namespace {

TEST_F(Drawing, APhotoLiesOnTheRenderersPictureToThePixel) {
    constexpr int kWidth = 96, kHeight = 60;
    for (int i = 0; i < 24; i++) {
        // Six columns and four rows at five depths: tile 9 stands at (0.5, -0.5, 5). Different
        // depths, turns and colours leave no shift that looks alike.
        const Vec3 place(i % 6 - 2.5f, i / 6 - 1.5f, 1 + i % 5);
        auto& tile = Tile(place, .7f, Painted("Unlit/Color", Color::Bytes(40 + i * 8, 230 - i * 9, i % 2 * 200)));
        tile.Owner().SetRotation(FromEuler(0, float(i * 7 % 50) - 25, float(i * 13)));
    }
    Camera& camera = PlanCamera();
    camera.Owner().SetPosition({.3f, .8f, -4});
    camera.Owner().SetRotation(FromEuler(9, -4, 11));
    camera.orthographicSize = 2, camera.isSmooth = false, camera.background = {0, 0, 0, 1};
    const Illumination night{.horizon = Vec3(0), .zenith = Vec3(0)};
    for (const bool isOrthographic : {false, true}) {
        camera.isOrthographic = isOrthographic;
        const auto picture = camera.TakePicture(kWidth, kHeight);
        const LitScene scene(camera);
        Photograph photo(scene, night, Lens::Of(camera, float(kWidth) / kHeight), kWidth, kHeight);
        photo.Expose(1, 60);
        const auto light = photo.Light();
        // As sums over the pictures, one of them moved by a pixel.
        const auto difference = [&](int right, int up) {
            float sum = 0;
            // The outermost pixels are left out, so that the moved picture is never read beyond
            // its edge.
            for (int y = 1; y < kHeight - 1; y++)
                for (int x = 1; x < kWidth - 1; x++) {
                    // The picture holds sRGB values and the photo linear light, so green is
                    // converted before it is compared with y.
                    const float drawn = std::pow((picture->PixelAt(x + right, y + up).g + .055f) / 1.055f, 2.4f);
                    sum += std::abs(drawn - light[size_t(y * kWidth + x)].y);
                }
            return sum;
        };
        for (const auto& [right, up] : {std::pair(1, 0), {-1, 0}, {0, 1}, {0, -1}})
            EXPECT_LT(difference(0, 0), difference(right, up) * .6f) << isOrthographic << right << up;
    }
}

}  // namespace
}  // namespace engine
