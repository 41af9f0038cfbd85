/*
 * Stretches, extends and turns pictures. Scale and ResizeTextureCanvas fill a new array while
 * Samples still points into the old pixels, and so call Reset as their last step. RotateTexture
 * leaves its texture alone and returns a new one of the same size, so corners that turn out of the
 * frame are lost.
 */
#include "document/core/TextureSamples.h"
#include "document/core/TextureUtils.h"

namespace document {

void TextureUtils::Scale(Texture& texture, int newWidth, int newHeight, bool useBilinear) {
    if (newWidth < 1 || newHeight < 1 || texture.IsEmpty() || texture.Pixels().empty()) return;
    const Samples source(texture);
    std::vector<uint8_t> pixels(size_t(newWidth) * size_t(newHeight) * 4);
    // Blending also reads the next pixel, so its steps span one less: 5 pixels to 4 gives steps of
    // 1, from 0 to 3.
    const float across = float(source.width - int(useBilinear)) / float(newWidth);
    const float up = float(source.height - int(useBilinear)) / float(newHeight);
    ForEachRow(newWidth, newHeight, [&](int y) {
        uint8_t* pixel = &pixels[size_t(y) * size_t(newWidth) * 4];
        for (int x = 0; x < newWidth; x++, pixel += 4)
            if (useBilinear) source.Blend(float(x) * across, float(y) * up, pixel);
            else std::copy_n(source.At(int(float(x) * across), int(float(y) * up)), 4, pixel);
    });
    texture.Reset(newWidth, newHeight, std::move(pixels));
}

void TextureUtils::ResizeTextureCanvas(Texture& texture, int width, int height) {
    if (width < 1 || height < 1 || texture.Pixels().empty()) return;
    const Samples source(texture);
    std::vector<uint8_t> pixels(size_t(width) * size_t(height) * 4);
    for (int y = 0; y < std::min(height, source.height); y++)
        std::copy_n(source.At(0, y), size_t(std::min(width, source.width)) * 4, &pixels[size_t(y) * size_t(width) * 4]);
    // Added pixels stay at zero and are thus transparent.
    texture.hasAlpha |= width > source.width || height > source.height;
    texture.Reset(width, height, std::move(pixels));
}

Ref<Texture> TextureUtils::RotateTexture(const Texture& texture, float angle) {
    if (texture.Pixels().empty()) return Make<Texture>();
    const Samples samples(texture);
    // The middles of pixels lie well within others, so that straight turns tear no lines.
    const Vec2 toMiddle = (Turned(angle, {0, 1}) - Turned(angle, {1, 0})) / 2.f;
    return Resampled(samples.width, samples.height, angle, [&](Vec2 at, uint8_t* pixel) {
        // toMiddle takes back half of the extra step in Resampled: at angle 0, pixel (3, 2)
        // arrives as (4, 2), becomes (3.5, 2.5) and reads (3, 2).
        const Vec2 from = glm::floor(at + toMiddle);
        const bool isInside =
            from.x >= 0 && from.y >= 0 && from.x < float(samples.width) && from.y < float(samples.height);
        if (isInside) std::copy_n(samples.At(int(from.x), int(from.y)), 4, pixel);
        else std::fill_n(pixel, 4, uint8_t(0));
    });
}

}  // namespace document
