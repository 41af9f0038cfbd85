/*
 * Paints a shadow picture from an item's triangles as seen from straight above. The triangles are
 * first rasterized into a grid that holds the lowest height over each spot. That grid then becomes
 * three layers, each fading with height at its own rate and blurred by its own radius, and their
 * weighted sum is written to the pixels. Without triangles the picture is zero throughout.
 */
#include "engine/scene/ContactShadow.h"

#include <algorithm>
#include <tuple>

namespace engine {

Ref<Texture> ContactShadow(const std::vector<Vec3>& corners) {
    constexpr int kSide = 96;
    Box box;
    for (const Vec3 corner : corners) box.Grow(corner);
    // The tenth of margin leaves room for the blur: the footprint spans about 87 of the 96 spots,
    // with some 4 free on either side. The lower limit keeps a flat item from dividing by zero.
    const Vec3 size = glm::max(box.Size() * 1.1f, Vec3(1e-3f));
    // How low the item hangs over each spot; where it stands on the ground the shadow is full.
    std::vector<float> low(kSide * kSide, 1e9f);
    for (size_t i = 0; i + 2 < corners.size(); i += 3) {
        Vec3 p[3];
        for (int k = 0; k < 3; k++) {
            p[k] = corners[i + size_t(k)] - box.Center();
            // x and z become grid positions, while y stays a length, measured from the item's
            // lowest point.
            p[k] = {(p[k].x / size.x + .5f) * kSide, p[k].y + box.Center().y - box.min.y,
                    (p[k].z / size.z + .5f) * kSide};
        }
        const Vec3 from = glm::min(p[0], glm::min(p[1], p[2])), to = glm::max(p[0], glm::max(p[1], p[2]));
        const auto cross = [](Vec3 a, Vec3 b, Vec2 c) { return (b.x - a.x) * (c.y - a.z) - (b.z - a.z) * (c.x - a.x); };
        const float area = cross(p[0], p[1], {p[2].x, p[2].z});
        for (int z = std::max(0, int(from.z)); z <= std::min(kSide - 1, int(to.z)); z++)
            for (int x = std::max(0, int(from.x)); x <= std::min(kSide - 1, int(to.x)); x++) {
                float& here = low[size_t(z * kSide + x)];
                const Vec2 at(float(x) + .5f, float(z) + .5f);
                const float a = cross(p[1], p[2], at), b = cross(p[2], p[0], at), c = cross(p[0], p[1], at);
                const bool isThin = to.x - from.x < 1.5f && to.z - from.z < 1.5f;  // legs are narrower than a spot
                // A face seen edge-on has no area here and is skipped before anything is divided
                // by it. Dividing by the signed area makes the test hold for both windings; the
                // small tolerance closes gaps between neighbours.
                if (!isThin && (std::abs(area) < 1e-6f || std::min({a / area, b / area, c / area}) < -.01f)) continue;
                // a, b and c over the area are the weights of the three corners, so this is the
                // triangle's height at the spot's middle. A thin triangle gives its lowest corner
                // to every spot it touches.
                here = std::min(here, isThin ? from.y : (a * p[0].y + b * p[1].y + c * p[2].y) / area);
            }
    }
    // The further above the ground, the fainter and the softer.
    std::vector<float> dark(kSide * kSide, 0);
    // Fading height, blur radius in spots, and strength. On a wide surface 18 above the ground the
    // layers give about .006 + .110 + .205 = .32, against 1.05 at the ground.
    for (const auto& [height, radius, strength] : {std::tuple{4.f, 1, .5f}, {18.f, 4, .3f}, {90.f, 7, .25f}}) {
        std::vector<float> layer(kSide * kSide), soft = layer;
        for (size_t i = 0; i < low.size(); i++)
            layer[i] = low[i] < 1e8f ? std::exp(-std::max(0.f, low[i]) / height) : 0;
        for (int pass = 0; pass < 4; pass++) {
            // Passes alternate between z and x, so each direction is blurred twice, which is
            // smoother than a single box.
            const int dx = pass % 2, dz = 1 - dx;
            for (int z = 0; z < kSide; z++)
                for (int x = 0; x < kSide; x++) {
                    float sum = 0;
                    for (int k = -radius; k <= radius; k++) {
                        const int sx = x + k * dx, sz = z + k * dz;
                        if (sx >= 0 && sz >= 0 && sx < kSide && sz < kSide) sum += layer[size_t(sz * kSide + sx)];
                    }
                    // Spots outside the grid add nothing but still count in the divisor, so the
                    // shadow thins towards the border.
                    soft[size_t(z * kSide + x)] = sum / float(2 * radius + 1);
                }
            std::swap(layer, soft);
        }
        for (size_t i = 0; i < dark.size(); i++) dark[i] += layer[i] * strength;
    }
    std::vector<uint8_t> pixels(dark.size() * 4);
    for (int z = 0; z < kSide; z++)
        for (int x = 0; x < kSide; x++) {
            const int edge = std::min({x, z, kSide - 1 - x, kSide - 1 - z});  // nothing is left at the border
            // The factor is 0 on the outermost spots, then 1/3, 2/3 and 1. As the texture clamps,
            // a border that wasn't empty would be smeared outwards.
            const float value = std::min(1.f, dark[size_t(z * kSide + x)] * 1.15f) * std::min(1.f, float(edge) / 3);
            for (int k = 0; k < 4; k++) pixels[size_t(z * kSide + x) * 4 + size_t(k)] = uint8_t(value * 255 + .5f);
        }
    auto texture = Make<Texture>(kSide, kSide, std::move(pixels));
    texture->wrap = Texture::Wrap::Clamp;
    return texture;
}

}  // namespace engine
