/*
 * Turns canvas batches into pixels on the CPU, triangle by triangle. DrawAll goes through the
 * canvases and their batches in order, Triangle finds the pixels that each triangle covers, Sample
 * fetches the texture's colour, and the result is blended into one shared array. There is no depth
 * test, so what comes later lies on top, and repeated calls go on painting over the same picture.
 * Row 0 is the lowest.
 */
#pragma once

#include <algorithm>
#include <cmath>
#include <string>
#include <vector>

#include "engine/render/CanvasBatches.h"

namespace engine {

// Draws the screen's canvas without a renderer, so that tests can look at single pixels.
class SoftwarePicture {
public:
    SoftwarePicture(int width, int height, Color background)
        : width_(width), height_(height), pixels_(size_t(width) * height, background) {}

    void Draw(const CanvasBatches& canvas) {
        for (const CanvasBatch& batch : canvas.batches)
            for (uint32_t i = 0; i < batch.indexCount; i += 3) {
                // Indices count from the start of the canvas's vertices, not the batch's, and come
                // in threes.
                const uint32_t* corner = &canvas.indices[batch.firstIndex + i];
                Triangle(*batch.texture, canvas.vertices[corner[0]], canvas.vertices[corner[1]],
                         canvas.vertices[corner[2]]);
            }
    }
    void DrawAll() {
        for (const CanvasBatches* canvas : CanvasBatches::All())
            if (!canvas->isInWorld) Draw(*canvas);
    }

    // From the lower left corner; as a screen would show it, in whole 255ths.
    Color At(int x, int y) const {
        const Color& pixel = pixels_[size_t(y) * width_ + x];
        const auto byte = [](float value) { return int(std::lround(value * 255)); };
        return Color::Bytes(byte(pixel.r), byte(pixel.g), byte(pixel.b), byte(pixel.a));
    }
    int Width() const { return width_; }
    int Height() const { return height_; }

private:
    static Color Sample(const Texture& texture, Vec2 uv) {
        // Texel centres lie at halves. On a texture 4 wide, uv 0.5 gives 1.5: an even mix of
        // columns 1 and 2.
        const float x = uv.x * float(texture.Width()) - .5f, y = uv.y * float(texture.Height()) - .5f;
        const int left = int(std::floor(x)), bottom = int(std::floor(y));
        const auto inside = [&](int place, int size) {
            if (texture.wrap == Texture::Wrap::Clamp) return std::clamp(place, 0, size - 1);
            // The remainder of a negative number is negative in C++, so the size is added: -1 of 4
            // becomes 3.
            return (place % size + size) % size;
        };
        const auto at = [&](int column, int row) {
            return texture.PixelAt(inside(column, texture.Width()), inside(row, texture.Height()));
        };
        const float right = x - float(left), up = y - float(bottom);
        return Mix(Mix(at(left, bottom), at(left + 1, bottom), right),
                   Mix(at(left, bottom + 1), at(left + 1, bottom + 1), right), up);
    }

    void Triangle(const Texture& texture, CanvasVertex a, CanvasVertex b, CanvasVertex c) {
        // Twice the signed area of the three points, above zero when the last lies left of the way
        // from the first to the second.
        const auto side = [](Vec2 from, Vec2 to, Vec2 point) {
            return (to.x - from.x) * (point.y - from.y) - (to.y - from.y) * (point.x - from.x);
        };
        float area = side(Vec2(a.position), Vec2(b.position), Vec2(c.position));
        if (area == 0) return;
        // Brings the corners into counterclockwise order, so that inside points have no negative
        // weight. Whole vertices are swapped, which keeps uv and colour with their corner.
        if (area < 0) std::swap(b, c), area = -area;
        const Vec2 p[3] = {Vec2(a.position), Vec2(b.position), Vec2(c.position)};
        const Vec2 low = glm::min(p[0], glm::min(p[1], p[2])), high = glm::max(p[0], glm::max(p[1], p[2]));
        // A pixel on a shared edge belongs to one triangle only.
        const auto owns = [](Vec2 from, Vec2 to) { return to.y < from.y || (to.y == from.y && to.x > from.x); };
        for (int y = std::max(0, int(low.y)); y < std::min(height_, int(high.y) + 1); y++)
            for (int x = std::max(0, int(low.x)); x < std::min(width_, int(high.x) + 1); x++) {
                const Vec2 point(float(x) + .5f, float(y) + .5f);
                // Each weight belongs to the corner opposite its edge, and the three add up to
                // area.
                const float w[3] = {side(p[1], p[2], point), side(p[2], p[0], point), side(p[0], p[1], point)};
                if (w[0] < 0 || w[1] < 0 || w[2] < 0) continue;
                if ((w[0] == 0 && !owns(p[1], p[2])) || (w[1] == 0 && !owns(p[2], p[0])) ||
                    (w[2] == 0 && !owns(p[0], p[1])))
                    continue;
                const auto mix = [&](auto of) { return (of(a) * w[0] + of(b) * w[1] + of(c) * w[2]) / area; };
                const Vec2 uv = mix([](const CanvasVertex& v) { return v.uv; });
                const Vec4 tint =
                    mix([](const CanvasVertex& v) {
                        // Red is in the lowest byte: 0x800000FF is red with alpha 128 / 255.
                        return Vec4(v.color & 255, v.color >> 8 & 255, v.color >> 16 & 255, v.color >> 24);
                    }) /
                    255.f;
                const Color color = Sample(texture, uv) * Color{tint.x, tint.y, tint.z, tint.w};
                Color& pixel = pixels_[size_t(y) * width_ + x];
                // Alpha serves as the share of the new colour; blending towards alpha 1 keeps an
                // opaque background opaque.
                pixel = Mix(pixel, color.WithAlpha(1), color.a);
            }
    }

    int width_, height_;
    std::vector<Color> pixels_;
};

}  // namespace engine
