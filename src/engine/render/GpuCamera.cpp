/*
 * Keeps a camera's picture current and makes it finer from call to call. A change starts a new
 * picture, coarser if changes come fast. Later calls first bring it to full size, then renew the
 * waiting mirrors, then add samples until there are enough. TakePicture() does without these steps
 * and puts a large picture together from pieces.
 */
#include "engine/render/GpuCamera.h"

#include <algorithm>

#include "engine/base/Clock.h"
#include "engine/render/GpuTexture.h"

namespace engine {

namespace {

// Until the picture is fine: the wider the sun, the more of its spots must be seen for an even shadow.
int SamplesFor(const Camera& camera) {
    if (!camera.isSmooth) return 1;
    return camera.Light().sunSize > 4 && !camera.isOrthographic ? 32 : 16;
}

}  // namespace

bool GpuCamera::Draw(uint32_t changedLayers, bool mayRefine) {
    drawings_++;
    const Vec2 size = glm::max(glm::floor(camera_.PixelSize()), Vec2(1));
    const Settings settings{
        camera_.View(),     camera_.Projection(),        size,           camera_.mask, camera_.clear,
        camera_.background, camera_.hasAmbientOcclusion, camera_.Light()};
    const bool isNew = (changedLayers & camera_.mask) || settings != settings_;
    const bool haveOutlinesChanged = !camera_.target && outlines_.Draw(camera_, isNew);
    // Asked only after a change, since IsHurried() notes the time and number of each call.
    const bool isHurried = isNew && IsHurried();
    if (isNew) {
        settings_ = settings;
        // A drawing's thin lines and small texts don't bear a coarser picture.
        const bool mayBeCoarse = isHurried && !camera_.target && !camera_.isOrthographic;
        // Rounded up, so a width of 1001 at a fineness of 0.5 gives 501. That is below the full
        // width, by which a later call knows that the picture is still coarse.
        const Vec2 drawn = glm::ceil(size * (mayBeCoarse ? fineness_ : 1));
        exposure_.Begin(int(drawn.x), int(drawn.y));
    } else if (!mayRefine) {
        return haveOutlinesChanged;
    } else if (exposure_.Width() < int(size.x)) {
        exposure_.Begin(int(size.x), int(size.y));
    } else if (rightMirrors_ < GpuMirror::kMost) {
        // The average starts again only when the last mirror is done, because the samples so far
        // show old mirror pictures.
        rightMirrors_ = exposure_.DrawMirrors(camera_, rightMirrors_, GpuMirror::kAtOnce);
        if (rightMirrors_ < GpuMirror::kMost) return true;
        exposure_.Begin(int(size.x), int(size.y));
    } else if (exposure_.Samples() >= (size.x * size.y <= 4e6f ? SamplesFor(camera_) : 1)) {
        // 2560 by 1440 is about 3.7 million pixels and gets all its samples; 3840 by 2160 is about
        // 8.3 million and stops at one.
        return haveOutlinesChanged;
    }
    const size_t rightMirrors = exposure_.AddSample(camera_, GpuMirror::kAtOnce);
    if (isNew) rightMirrors_ = rightMirrors;
    if (camera_.target) exposure_.CopyTo(Of<GpuTexture>(*camera_.target).Target());
    return true;
}

// Changes in two calls running count as hurried; a call without a change between them breaks the
// series. Within a series, gaps above 0.05 s lower the fineness by an eighth, down to a half, and
// gaps below 0.03 s raise it again. Between the two it stays, so it doesn't flicker.
bool GpuCamera::IsHurried() {
    const double now = Clock::Steady(), passed = now - std::exchange(lastChange_, now);
    if (drawings_ - std::exchange(lastDrawing_, drawings_) > 1) return false;
    if (passed > 0.05) fineness_ = std::max(fineness_ - 0.125f, 0.5f);
    if (passed < 0.03) fineness_ = std::min(fineness_ + 0.125f, 1.f);
    return true;
}

bool GpuCamera::DrawNow() {
    if (!camera_.target) return false;
    // All bits are set, so any layer the camera shows counts as changed. The calls after it report
    // no change and refine until nothing is left to do.
    Draw(~0u);
    while (Draw(0)) {
    }
    return true;
}

// The pieces overlap, and one passes softly into the next: ambient occlusion knows only what its own piece shows.
Ref<Texture> TakePicture(Camera& camera, int width, int height) {
    constexpr int kPiece = 2048, kOverlap = 256;  // kOverlap: to both sides of the line between two pieces
    auto picture = Make<Texture>(width, height);
    picture->hasMipmaps = false;
    Exposure exposure;
    // Large pictures get fewer samples: 2000 by 1000 gets 8, 8000 by 8000 gets 4. A camera that
    // isn't smooth stays at 1. The product is taken in double, as it could overflow an int.
    const int samples = std::min(SamplesFor(camera), std::max(4, int(16e6 / (double(width) * height))));
    // The weight of a piece over what is already there. For a piece that begins at 2048 it is 0 at
    // 1792, a half at 2048 and 1 from 2304 on. The first piece has nothing before it and counts
    // fully.
    const auto share = [&](int at, int begin) {
        return begin == 0 ? 1 : std::clamp(float(at - begin + kOverlap) / (2 * kOverlap), 0.f, 1.f);
    };
    for (int top = 0; top < height; top += kPiece)
        for (int left = 0; left < width; left += kPiece) {
            // With a width of 5000, the pieces cover 0 to 2304, 1792 to 4352 and 3840 to 5000.
            const int x = std::max(left - kOverlap, 0), across = std::min(left + kPiece + kOverlap, width) - x;
            const int y = std::max(top - kOverlap, 0), up = std::min(top + kPiece + kOverlap, height) - y;
            exposure.Begin(across, up,
                           {float(x) / float(width), float(y) / float(height), float(across) / float(width),
                            float(up) / float(height)});
            // A rough picture shows mirrors as they are.
            for (int i = 0; i < samples; i++)
                exposure.AddSample(camera, !camera.isSmooth ? 0 : i == 0 ? GpuMirror::kMost : GpuMirror::kAtOnce);
            const std::vector<uint8_t> piece = exposure.ReadPixels();
            Gpu::EmptyRubbish();  // the textures of a piece of another size
            for (int row = 0; row < up; row++)
                for (int column = 0; column < across; column++) {
                    const float weight = share(x + column, left) * share(y + row, top);
                    uint8_t* to = &picture->MutablePixels()[(size_t(y + row) * size_t(width) + size_t(x + column)) * 4];
                    const uint8_t* from = &piece[(size_t(row) * size_t(across) + size_t(column)) * 4];
                    if (weight == 1) std::memcpy(to, from, 4);
                    else
                        for (int i = 0; i < 4; i++)
                            to[i] = uint8_t(std::lround(float(to[i]) + (float(from[i]) - float(to[i])) * weight));
                }
        }
    return picture;
}

}  // namespace engine
