#include "engine/light/Film.h"

#include <algorithm>

#include "engine/light/Surface.h"

namespace engine {

namespace {

constexpr float kExposure = .97f;  // how bright white paper becomes where the meter is held
constexpr float kNeutral = .85f;   // how much of the light's own colour goes
constexpr float kShown = 1.25f;    // the sky and lamps are brighter than paper
constexpr float kMiddle = .5f, kContrast = .12f;

// Follows `value` up to `start` and then grows ever slower, towards `most`.
float Rounded(float value, float start, float most) {
    return value <= start ? value : most - (most - start) * std::exp((start - value) / (most - start));
}

// What stands in the sun or beside a lamp keeps its colour.
Vec3 Tamed(Vec3 light) {
    const float bright = Brightness(light);
    return light * (Rounded(bright, .8f, 2.2f) / std::max(bright, 1e-6f));
}

float Coded(float c) { return c <= .0031308f ? c * 12.92f : 1.055f * std::pow(c, 1 / 2.4f) - .055f; }

}  // namespace

Film::Film(const std::vector<Vec3>& light, const std::vector<Vec3>& colors, float brightness) {
    constexpr float kLeastColor = .01f;  // of a thing that tells what colour falls on it
    Vec3 tint(0);
    float tinted = 0;
    std::vector<float> levels;
    for (size_t i = 0; i < light.size(); i++) {
        const float level = Brightness(light[i]);
        if (level <= 0 || colors[i] == Vec3(0)) continue;
        levels.push_back(level);
        if (std::min({colors[i].r, colors[i].g, colors[i].b}) >= kLeastColor) tint += light[i] / level, tinted++;
    }
    if (levels.empty()) return;
    // Between where most of the picture lies and its bright parts, so that neither is lost.
    const auto level = [&](float share) {
        const auto found = levels.begin() + ptrdiff_t(float(levels.size()) * share);
        std::ranges::nth_element(levels, found);
        return *found;
    };
    const float metered = std::sqrt(level(.6f) * level(.9f));
    gain_ = brightness * kExposure / metered / glm::mix(Vec3(1), tinted > 0 ? tint / tinted : Vec3(1), kNeutral);
}

Vec3 Film::Seen(const Point& point) const {
    return point.color * Tamed(point.light * gain_) + Tamed(point.shine * gain_) + point.shown * kShown;
}

std::array<uint8_t, 3> Film::Develop(Vec3 seen) {
    seen *= std::pow(Brightness(seen) / kMiddle, kContrast);
    std::array<uint8_t, 3> bytes;
    for (int i = 0; i < 3; i++)
        bytes[size_t(i)] = uint8_t(std::lround(255 * Coded(std::clamp(Rounded(seen[i], .65f, 1.f), 0.f, 1.f))));
    return bytes;
}

}  // namespace engine
