/*
 * Makes pictures smaller, cuts them to shape or sums them up in one colour. The ResampleAndCrop
 * that takes just a size and an angle works out a Cover and hands its scale and offsets to the
 * longer one, which fills the target through Resampled and Samples::Blend; CutTextureToSquare,
 * ResizeLargeTexture and the colour search build on that. Shrink averages blocks instead and
 * changes its texture in place. ForEachRow spreads rows over threads, so the work passed to it
 * must write to its own row alone.
 */
#include <algorithm>
#include <thread>

#include "document/core/TextureSamples.h"
#include "document/core/TextureUtils.h"
#include "engine/scene/Camera.h"

namespace document {

namespace {

// The middle part of a source that fills a target of another shape.
struct Cover {
    float scale;
    int xOffset = 0, yOffset = 0;

    Cover(const Texture& source, int width, int height) {
        const float w = float(source.Width()), h = float(source.Height()), shape = float(width) / float(height);
        // The side that is too long is cut equally at both ends: 400 x 200 into 100 x 100 gives
        // scale 0.5 and an xOffset of 100 source pixels.
        if (w / h > shape) scale = float(height) / h, xOffset = int((w - shape * h) / 2);
        else scale = float(width) / w, yOffset = int((h - w / shape) / 2);
    }
};

// As many bytes as the larger side has when it becomes `longest`.
Vec2 FittedSize(const Texture& texture, float longest) {
    // The result is in pixels: 400 x 200 with longest 50 gives 50 x 25. A thin picture can round
    // to 0, as 1000 x 5 does.
    const float share = longest / float(std::max(texture.Width(), texture.Height()));
    return {engine::Round(float(texture.Width()) * share), engine::Round(float(texture.Height()) * share)};
}

}  // namespace

void ForEachRow(int width, int height, const std::function<void(int)>& work) {
    constexpr int kPixelsWorthAThread = 100'000;
    const int most = std::min(int(std::thread::hardware_concurrency()), height);
    // 1000 x 500 pixels are shared by up to 5 threads, the calling one included. The product is
    // taken in 64 bits because it could overflow an int.
    const int cores = std::clamp(int(int64_t(width) * height / kPixelsWorthAThread), 1, std::max(most, 1));
    const auto slice = [&](int core) {
        // The last slice takes the remainder: 10 rows on 3 cores run as 0 to 2, 3 to 5 and 6 to 9.
        for (int y = height / cores * core; y < (core + 1 == cores ? height : height / cores * (core + 1)); y++)
            work(y);
    };
    // A jthread joins when it is destroyed, so the function returns after the last row is done.
    // Callers rely on this, as their work captures locals by reference.
    std::vector<std::jthread> threads;
    for (int core = 0; core + 1 < cores; core++) threads.emplace_back(slice, core);
    slice(cores - 1);
}

void TextureUtils::Shrink(Texture& texture, int newWidth, int newHeight) {
    if (newWidth < 1 || newHeight < 1 || texture.Pixels().empty()) return;
    const Samples source(texture);
    std::vector<uint8_t> pixels(size_t(newWidth) * size_t(newHeight) * 4);
    ForEachRow(newWidth, newHeight, [&](int y) {
        // When shrinking, blocks meet without gap or overlap: 5 pixels to 2 gives 0 to 1 and 2 to
        // 4. At least one row and one column are taken, so count can't be 0.
        const int bottom = y * source.height / newHeight,
                  top = std::max(bottom + 1, (y + 1) * source.height / newHeight);
        for (int x = 0; x < newWidth; x++) {
            const int left = x * source.width / newWidth, right = std::max(left + 1, (x + 1) * source.width / newWidth);
            int sums[4] = {}, count = (right - left) * (top - bottom);
            for (int row = bottom; row < top; row++)
                for (int column = left; column < right; column++)
                    for (int i = 0; i < 4; i++) sums[i] += source.At(column, row)[i];
            // Half of count is added to round: a sum of 7 over 2 pixels gives 4, not 3.
            for (int i = 0; i < 4; i++)
                pixels[(size_t(y) * size_t(newWidth) + size_t(x)) * 4 + size_t(i)] =
                    uint8_t((sums[i] + count / 2) / count);
        }
    });
    // Comes last, as source points into the pixels that this replaces.
    texture.Reset(newWidth, newHeight, std::move(pixels));
}

Ref<Texture> TextureUtils::ResampleAndCrop(const Texture& source, int targetWidth, int targetHeight, int xOffset,
                                           int yOffset, float scale, float angle) {
    if (source.Pixels().empty()) return Make<Texture>();
    const Samples samples(source);
    auto target = Resampled(targetWidth, targetHeight, angle, [&](Vec2 at, uint8_t* pixel) {
        // Positions are one step on, so with scale 1, angle 0 and xOffset 10, target column 0
        // reads source column 11. Places outside the source repeat its border pixels.
        const Vec2 from = glm::floor(at) / scale + Vec2(xOffset, yOffset);
        samples.Blend(std::clamp(from.x, 0.f, float(samples.width - 1)),
                      std::clamp(from.y, 0.f, float(samples.height - 1)), pixel);
    });
    target->hasAlpha = source.hasAlpha, target->name = source.name;
    return target;
}

Ref<Texture> TextureUtils::ResampleAndCrop(const Texture& source, int targetWidth, int targetHeight, float angle) {
    if (source.IsEmpty() || targetWidth < 1 || targetHeight < 1) return Make<Texture>();
    const Cover cover(source, targetWidth, targetHeight);
    return ResampleAndCrop(source, targetWidth, targetHeight, cover.xOffset, cover.yOffset, cover.scale, angle);
}

Ref<Texture> TextureUtils::CutTextureToSquare(const Ref<Texture>& source) {
    const auto readable = CreateReadableTexture(source);
    // 400 x 300 gives side 300, so Cover has scale 1 and xOffset 50: the picture is cut, not
    // scaled.
    const int side = readable ? std::min(readable->Width(), readable->Height()) : 0;
    return readable ? ResampleAndCrop(*readable, side, side) : nullptr;
}

Ref<Texture> TextureUtils::ResizeLargeTexture(const Ref<Texture>& texture, float maxSize) {
    // A picture that is small enough comes back as the same object, not as a copy.
    if (!texture || float(std::max(texture->Width(), texture->Height())) <= maxSize) return texture;
    const Vec2 size = FittedSize(*texture, maxSize);
    const auto readable = CreateReadableTexture(texture);
    return readable ? ResampleAndCrop(*readable, int(size.x), int(size.y)) : nullptr;
}

// ---- Colours ---------------------------------------------------------------------------------------------------

Color TextureUtils::GetAverageColor(const Texture& texture) {
    const auto& pixels = texture.Pixels();
    const size_t count = pixels.size() / 4;
    if (count == 0) return {0, 0, 0};
    uint64_t sums[3] = {};
    for (size_t i = 0; i < pixels.size(); i++)
        if (i % 4 < 3) sums[i % 4] += pixels[i];
    return Color::Bytes(int(sums[0] / count), int(sums[1] / count), int(sums[2] / count));
}

Color TextureUtils::GetTextureAverageColor(const Ref<Texture>& texture, Color defaultColor,
                                           bool onlySidesForScreenRatio) {
    const auto readable = CreateReadableTexture(texture);
    if (!readable || readable->IsEmpty()) return defaultColor;
    const Vec2 size = glm::max(FittedSize(*readable, 50), Vec2(1));
    const bool isLarge = std::max(readable->Width(), readable->Height()) > 50;
    auto small = isLarge ? ResampleAndCrop(*readable, int(size.x), int(size.y)) : readable;
    Color mean = GetAverageColor(*small);
    if (onlySidesForScreenRatio) {
        const int width = small->Width(), height = small->Height();
        const Vec2 screen = Camera::ScreenSize();
        // If the screen is wider in shape than the picture, the strips are its left and right
        // tenth, otherwise the first and last tenth of its rows.
        const bool isWide = screen.x / screen.y > float(width) / float(height);
        const int side = std::max(engine::Round(float(isWide ? width : height) * 0.1f), 1);
        const Vec2 strip = isWide ? Vec2(side, height) : Vec2(width, side);
        const auto first = GetPart(small, {0, 0, strip.x, strip.y});
        const auto last = GetPart(small, {float(width) - strip.x, float(height) - strip.y, strip.x, strip.y});
        const Color a = GetAverageColor(*first), b = GetAverageColor(*last);
        mean = Mix(a, b, 0.5f);
        auto both = first->Pixels();
        both.insert(both.end(), last->Pixels().begin(), last->Pixels().end());
        const int count = int(both.size() / 4);
        // Holds the pixels of both strips in one row, so that the search below picks a colour from
        // them alone.
        small = Make<Texture>(count, 1, std::move(both));
    }
    // A colour that really is there.
    Color nearest = mean;
    float smallest = std::numeric_limits<float>::max();
    for (int i = 0; i < small->Width() * small->Height(); i++) {
        const Color color = small->PixelAt(i % small->Width(), i / small->Width());
        const float distance = std::abs(color.r - mean.r) + std::abs(color.g - mean.g) + std::abs(color.b - mean.b);
        // The first of equals wins. A small picture, half black and half white, has a mean of 127
        // and gives black, which is 127 away per channel against 128.
        if (distance < smallest) smallest = distance, nearest = color;
    }
    return nearest;
}

}  // namespace document
