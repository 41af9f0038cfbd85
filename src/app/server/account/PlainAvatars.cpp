#include "app/server/account/PlainAvatars.h"

#include "engine/canvas/Colors.h"

namespace app {

using namespace engine;

namespace {

// `distance` is that of a point from the figure's edge, negative inside; the picture reaches from -1 to 1, y up.
Ref<Texture> Drawn(Color ground, Color figure, float (*distance)(Vec2)) {
    constexpr int kSize = 192;
    const auto texture = Make<Texture>(kSize, kSize);
    texture->wrap = Texture::Wrap::Clamp;
    for (int y = 0; y < kSize; ++y)
        for (int x = 0; x < kSize; ++x) {
            // The distance times 96 is in pixels, as 192 of them span 2 units. On the edge the
            // cover is .5, and half a pixel to either side it reaches 1 or 0, which smooths the
            // outline.
            const float cover =
                std::clamp(.5f - distance((Vec2(x, y) + .5f) * (2.f / kSize) - 1.f) * kSize / 2, 0.f, 1.f);
            texture->SetPixel(x, y,
                              {std::lerp(ground.r, figure.r, cover), std::lerp(ground.g, figure.g, cover),
                               std::lerp(ground.b, figure.b, cover), 1});
        }
    return texture;
}

float FromPerson(Vec2 at) {
    // The smaller distance joins two circles. The head ends at -.11 and the shoulders begin at
    // -.23, which leaves a gap for the neck.
    return std::min(glm::distance(at, {0, .24f}) - .35f, glm::distance(at, {0, -.98f}) - .75f);
}

float FromHouse(Vec2 at) {
    const float x = std::abs(at.x), y = at.y;
    const float roof = std::max((x + y - .58f) * .7071f, .02f - y), walls = std::max({x - .4f, y - .05f, -.46f - y});
    const float door = std::max(x - .11f, y + .12f);
    // The smaller value joins roof and walls; the larger with the negated door cuts the door out.
    return std::max(std::min(roof, walls), -door);
}

}  // namespace

Ref<Texture> PlainAvatars::Person() {
    static auto* picture = new Ref<Texture>();
    if (!*picture) *picture = Drawn(Color::Bytes(225, 228, 232), Color::Bytes(165, 172, 180), FromPerson);
    return *picture;
}

Ref<Texture> PlainAvatars::Application() {
    static auto* picture = new Ref<Texture>();
    if (!*picture) *picture = Drawn(Colors::kAccent, Colors::kWhite, FromHouse);
    return *picture;
}

}  // namespace app
