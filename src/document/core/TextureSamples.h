#pragma once

#include <algorithm>
#include <functional>

#include "engine/scene/Texture.h"

// What functions of TextureUtils share that work out new pixels from a texture's.
namespace document {

using namespace engine;

// Large pictures are shared out among the processor's cores, by rows.
void ForEachRow(int width, int height, const std::function<void(int)>& work);

struct Samples {
    const uint8_t* pixels;
    int width, height;

    explicit Samples(const Texture& texture)
        : pixels(texture.Pixels().data()), width(texture.Width()), height(texture.Height()) {}

    const uint8_t* At(int x, int y) const { return pixels + (size_t(y) * size_t(width) + size_t(x)) * 4; }
    // Between four pixels; at the last row and column, of those that there are.
    void Blend(float x, float y, uint8_t* result) const {
        const int left = std::clamp(int(std::floor(x)), 0, width - 1),
                  bottom = std::clamp(int(std::floor(y)), 0, height - 1);
        const int right = std::min(left + 1, width - 1), top = std::min(bottom + 1, height - 1);
        const float acrossShare = x - float(left), upShare = y - float(bottom);
        for (int i = 0; i < 4; i++) {
            const float below = std::lerp(float(At(left, bottom)[i]), float(At(right, bottom)[i]), acrossShare);
            const float above = std::lerp(float(At(left, top)[i]), float(At(right, top)[i]), acrossShare);
            result[i] = uint8_t(engine::Round(std::clamp(std::lerp(below, above, upShare), 0.f, 255.f)));
        }
    }
};

inline Vec2 Turned(float angle, Vec2 v) {
    const float radians = ToRadians(angle), c = std::cos(radians), s = std::sin(radians);
    return {c * v.x - s * v.y, c * v.y + s * v.x};
}

// Calls sample(position, result) for each pixel of a new texture. Positions run in steps that are turned by the angle
// about the middle; each is taken one step on, as it always was.
template <class Sample>
Ref<Texture> Resampled(int width, int height, float angle, const Sample& sample) {
    if (width <= 0 || height <= 0) return Make<Texture>();
    auto target = Make<Texture>(width, height);
    uint8_t* pixels = target->MutablePixels().data();
    const Vec2 half(float(width) / 2, float(height) / 2), start = half + Turned(angle, -half);
    const Vec2 column = Turned(angle, {1, 0}), row = Turned(angle, {0, 1});
    ForEachRow(width, height, [&](int y) {
        const Vec2 begin = start + row * float(y);
        for (int x = 0; x < width; x++)
            sample(begin + column * float(x + 1), pixels + (size_t(y) * size_t(width) + size_t(x)) * 4);
    });
    return target;
}

}  // namespace document
