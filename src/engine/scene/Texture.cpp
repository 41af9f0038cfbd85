/*
 * Keeps an image as rows of four bytes a pixel, read and written with bounds checks, and reports
 * each change through Changed().
 */
#include "engine/scene/Texture.h"

#include <algorithm>

namespace engine {

Texture::Texture(int width, int height, std::vector<uint8_t> pixels) { Reset(width, height, std::move(pixels)); }

Ref<Texture> Texture::Of(Color color) {
    auto texture = Make<Texture>(1, 1);
    texture->SetPixel(0, 0, color);
    return texture;
}

void Texture::Reset(int width, int height, std::vector<uint8_t> pixels) {
    width_ = width, height_ = height, pixels_ = std::move(pixels);
    // Fits the bytes to the size: 2 x 2 needs 16, so with 8 given the last two pixels become
    // opaque white, and surplus bytes are cut off. A render target keeps none.
    pixels_.resize(IsRenderTarget() ? 0 : size_t(width) * size_t(height) * 4, 255);
    Changed();
}

Color Texture::PixelAt(int x, int y) const {
    if (x < 0 || y < 0 || x >= width_ || y >= height_ || pixels_.empty()) return {0, 0, 0, 0};
    // At a width of 4, pixel (1, 2) starts at byte (2 * 4 + 1) * 4 = 36.
    const uint8_t* pixel = &pixels_[(size_t(y) * size_t(width_) + size_t(x)) * 4];
    return Color::Bytes(pixel[0], pixel[1], pixel[2], pixel[3]);
}

void Texture::SetPixel(int x, int y, Color color) {
    if (x < 0 || y < 0 || x >= width_ || y >= height_ || pixels_.empty()) return;
    uint8_t* pixel = &pixels_[(size_t(y) * size_t(width_) + size_t(x)) * 4];
    const float channels[] = {color.r, color.g, color.b, color.a};
    // 0.2 becomes 51, and 1.5 is clamped to 255.
    for (int i = 0; i < 4; i++) pixel[i] = uint8_t(Round(std::clamp(channels[i], 0.f, 1.f) * 255));
    Changed();
}

Ref<Texture> Texture::Copy() const {
    auto copy = Make<Texture>(width_, height_, pixels_);
    copy->name = name, copy->hasAlpha = hasAlpha, copy->hasMipmaps = hasMipmaps, copy->isLinear = isLinear;
    copy->wrap = wrap, copy->filter = filter;
    return copy;
}

}  // namespace engine
