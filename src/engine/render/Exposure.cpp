/*
 * Draws a camera's picture as the average of several slightly shifted samples, with one Filament
 * view that serves all cameras. Begin sets the size and the part and starts the count at 0; each
 * AddSample then draws into one texture and, from the second on, mixes it into a running average.
 * CopyTo and ReadPixels hand out the result. DrawThroughWindow and DrawFlat borrow the same view
 * for single pictures. The view keeps its last camera, target and layers, so each of them sets
 * these before it draws.
 */
#include "engine/render/Exposure.h"

#include <backend/PixelBufferDescriptor.h>
#include <filament/Camera.h>
#include <filament/Renderer.h>
#include <filament/TextureSampler.h>
#include <filament/View.h>
#include <filament/Viewport.h>

#include <algorithm>
#include <memory>

#include "engine/render/GpuMirror.h"
#include "engine/render/Lighting.h"
#include "engine/render/SceneShape.h"

namespace engine {

namespace {

using filament::View;
using filament::math::mat4;

// The texture that samples are drawn into is larger than the picture by twice this in each
// direction, which leaves room for the shift by whole pixels.
constexpr int kMargin = 8;
// So many pixels beyond its edge the first sample is drawn, since the Smooth material looks so far aside.
constexpr int kReach = 4;

// One view serves all cameras, one after the other.
struct Eye {
    OwnEntity eye, sky;
    filament::Camera* camera;
    Own<View> view;
    Own<filament::MaterialInstance> skyMaterial = Shaders::NewInstance(Shader::Sky);

    Eye() {
        camera = Gpu::Engine().createCamera(eye);
        camera->setExposure(1);
        view = Gpu::Engine().createView();
        view->setCamera(camera);
        view->setScene(SceneShape::Scene());
        view->setPostProcessingEnabled(false);
        FullScreen::Build(sky, skyMaterial.Get());
        SceneShape::Scene()->addEntity(sky);
    }
};

std::unique_ptr<Eye> eye;

Eye& Ready() {
    if (!eye) eye = std::make_unique<Eye>();
    return *eye;
}

void SetSky(const Camera& camera) {
    const Daylight& light = camera.Light();
    const Color background = camera.clear == Camera::Clear::Nothing ? Color(0, 0, 0, 0) : camera.background;
    const bool isSky = camera.clear == Camera::Clear::Sky;
    // Colours go in with their alpha multiplied: (1, 0.5, 0, 0.5) becomes (0.5, 0.25, 0, 0.5).
    // Without a sky both ends get the same colour, which makes the background plain.
    const auto coded = [](Color color) {
        return filament::math::float4{color.r * color.a, color.g * color.a, color.b * color.a, color.a};
    };
    Ready().skyMaterial->setParameter("horizon", coded(isSky ? light.horizon : background));
    Ready().skyMaterial->setParameter("zenith", coded(isSky ? light.zenith : background));
}

void Stand(Vec3 position, Quat rotation) {
    auto place = Across(Placement(position, rotation, Vec3(1)));
    // Aim negates the same axis of its projection, so the two cancel out and must change together.
    // DrawThroughWindow needs this one alone, as its projection is the library's own.
    place[2] = -place[2];
    Ready().camera->setModelMatrix(place);
}

// `part` of the whole picture fills the view.
void Aim(const Camera& camera, const Rect& part) {
    // For the right half, x 0.5 and width 0.5, the scale is 2 and the offset (1 - 1.5) / 0.5 = -1,
    // so the middle goes to -1 and the right edge stays at 1.
    Mat4 crop(1);
    crop[0][0] = 1 / part.width, crop[1][1] = 1 / part.height;
    crop[3][0] = (1 - 2 * part.Center().x) / part.width;
    crop[3][1] = (1 - 2 * part.Center().y) / part.height;
    Mat4 projection = crop * camera.Projection();
    projection[2] = -projection[2];  // the graphics library looks along -z
    const glm::dmat4 exact(projection);
    mat4 given;
    std::memcpy(&given, &exact, sizeof(given));
    Ready().camera->setCustomProjection(given, camera.nearClip, camera.farClip);

    Stand(camera.Owner().Position(), camera.Owner().Rotation());
}

}  // namespace

View::AmbientOcclusionOptions OcclusionOf(const Camera& camera, int sample) {
    using Quality = View::QualityLevel;
    return {.radius = camera.Light().shade > 0 ? .6f : .4f,
            .power = 1.2f,
            .bias = .006f,
            .intensity = 1.f,
            .quality = Quality::MEDIUM,
            .lowPassFilter = sample == 0 ? Quality::MEDIUM : Quality::HIGH,
            .upsampling = Quality::HIGH,
            .enabled = camera.hasAmbientOcclusion && !camera.isOrthographic,
            .minHorizonAngleRad = .2f};  // or a flat ceiling would shade itself
}

void Exposure::Begin(int width, int height, const Rect& part) {
    part_ = part, samples_ = 0;
    width_ = width, height_ = height;
    if (width <= mostWidth_ && height <= mostHeight_) return;
    // Textures only grow: 800 x 600 and then 600 x 800 leaves 800 x 800, which serves both. The
    // averages are dropped here and made anew only when a second sample comes.
    mostWidth_ = std::max(width, mostWidth_), mostHeight_ = std::max(height, mostHeight_);
    latest_ = TargetTexture(mostWidth_ + 2 * kMargin, mostHeight_ + 2 * kMargin,
                            filament::Texture::InternalFormat::RGBA8, true);
    for (TargetTexture& average : averages_) average = {};
}

size_t Exposure::DrawMirrors(const Camera& camera, size_t right, size_t count) const {
    Lighting::Shine(camera.Light(), samples_, std::max(width_, height_));
    return GpuMirror::DrawSome(camera, float(height_) / part_.height, right, count);
}

size_t Exposure::AddSample(const Camera& camera, size_t mirrors) {
    if (samples_ == 1) {
        // The first picture stands where the second will be drawn.
        if (!averages_[0])
            for (TargetTexture& average : averages_)
                average = TargetTexture(mostWidth_, mostHeight_, filament::Texture::InternalFormat::RGBA16F);
        Mix(latest_.Picture(), latest_.Picture(), 1, Vec2(0), averages_[1].Target());
    }
    // Every later sample is moved by a part of a pixel, for smooth edges, and by some whole pixels, which are taken
    // back when it is mixed in: so the grain of the ambient occlusion, which sticks to the screen, averages out too.
    const Vec2 size(width_, height_);
    const Vec2 whole = samples_ == 0 ? Vec2(0) : glm::floor(EvenPoint(samples_ * 7) * float(2 * kMargin));
    const Vec2 shift = samples_ == 0 ? Vec2(0) : EvenPoint(samples_) - .5f;
    // For a width of 100 and 3 whole pixels, the view starts 0.03 of the part further left and
    // spans 1.16 of it over 116 pixels: a pixel keeps its size, and the picture's own left edge
    // lies at pixel 3.
    const Vec2 drawn = size + float(samples_ == 0 ? kReach : 2 * kMargin), low = (shift - whole) / size * part_.Size();
    const size_t rightMirrors = DrawMirrors(camera, 0, mirrors);
    Eye& ready = Ready();
    Aim(camera, {part_.x + low.x, part_.y + low.y, part_.width * drawn.x / size.x, part_.height * drawn.y / size.y});
    SetSky(camera);
    ready.view->setVisibleLayers(0xff, SceneShape::BitOf(camera.mask));
    ready.view->setAmbientOcclusionOptions(OcclusionOf(camera, samples_));
    ready.view->setRenderTarget(latest_.Target());
    ready.view->setViewport({0, 0, uint32_t(drawn.x), uint32_t(drawn.y)});
    Gpu::Renderer().renderStandaloneView(ready.view.Get());
    if (++samples_ == 1) return rightMirrors;
    // A texture can't be read while it is drawn to, so the two averages swap roles: sample 2 reads
    // the second and writes the first, sample 3 the other way round. Shares of 1/2, 1/3 and so on
    // give each sample the same weight.
    const TargetTexture &before = averages_[(samples_ + 1) % 2], &after = averages_[samples_ % 2];
    Mix(before.Picture(), latest_.Picture(), 1 / float(samples_), whole, after.Target());
    return rightMirrors;
}

// The default sampler takes the nearest pixel, so nothing is blurred. With a share of 1 and no
// corner this is a plain copy.
void Exposure::Mix(filament::Texture* before, filament::Texture* picture, float share, Vec2 corner,
                   filament::RenderTarget* target) {
    if (!mixing_) mixing_ = Shaders::NewInstance(Shader::Average);
    mixing_->setParameter("picture", picture, filament::TextureSampler());
    mixing_->setParameter("before", before, filament::TextureSampler());
    mixing_->setParameter("share", share);
    mixing_->setParameter("corner", filament::math::float2(corner.x, corner.y));
    FullScreen::Draw(mixing_.Get(), target, width_, height_);
}

void Exposure::CopyTo(filament::RenderTarget* target) { Mix(Picture(), Picture(), 1, Vec2(0), target); }

void Exposure::ForgetAll() { eye.reset(); }

std::vector<uint8_t> Exposure::ReadPixels() {
    // The average may overwrite the latest sample, since the next one is drawn anew before it is
    // read. After a single sample the picture is there already.
    if (samples_ > 1) CopyTo(latest_.Target());
    return engine::ReadPixels(latest_.Target(), width_, height_);
}

void DrawThroughWindow(const Camera& camera, Vec3 eye, Quat rotation, const Rect& window, float distance,
                       filament::RenderTarget* target, int width, int height) {
    Eye& ready = Ready();
    // The window's edges are given at its distance, but the library wants them at the near plane:
    // at distance 1 that plane is at 1.003, and an edge at 0.5 moves to 0.5015. The distance must
    // be above 0.
    const double near = distance + .003, scale = near / distance;  // what stands in the window itself isn't seen
    ready.camera->setProjection(filament::Camera::Projection::PERSPECTIVE, window.x * scale, window.Right() * scale,
                                window.y * scale, window.Top() * scale, near, near + camera.farClip);
    Stand(eye, rotation);
    SetSky(camera);
    ready.view->setVisibleLayers(0xff, SceneShape::BitOf(camera.mask));
    ready.view->setAmbientOcclusionOptions({.enabled = false});
    ready.view->setRenderTarget(target);
    ready.view->setViewport({0, 0, uint32_t(width), uint32_t(height)});
    Gpu::Renderer().renderStandaloneView(ready.view.Get());
}

void DrawFlat(const Camera& camera, filament::Scene* scene, filament::RenderTarget* target, int width, int height) {
    Eye& ready = Ready();
    Aim(camera, {0, 0, 1, 1});
    ready.view->setVisibleLayers(0xff, 0xff);
    ready.view->setAmbientOcclusionOptions({.enabled = false});
    ready.view->setScene(scene);
    ready.view->setRenderTarget(target);
    ready.view->setViewport({0, 0, uint32_t(width), uint32_t(height)});
    Gpu::Renderer().renderStandaloneView(ready.view.Get());
    // The other drawings rely on the usual scene, as they don't set it themselves.
    ready.view->setScene(SceneShape::Scene());
}

void FlipRows(std::vector<uint8_t>& pixels, int width, int height) {
    const auto row = [&](int y) { return pixels.begin() + ptrdiff_t(y) * width * 4; };
    // With 5 rows, 0 and 4 swap, then 1 and 3; the middle one stays.
    for (int low = 0, high = height - 1; low < high; low++, high--) std::swap_ranges(row(low), row(low + 1), row(high));
}

std::vector<uint8_t> ReadPixels(filament::RenderTarget* target, int width, int height) {
    namespace backend = filament::backend;
    std::vector<uint8_t> pixels(size_t(width) * size_t(height) * 4);
    Gpu::Renderer().readPixels(
        target, 0, 0, uint32_t(width), uint32_t(height),
        backend::PixelBufferDescriptor(pixels.data(), pixels.size(), backend::PixelDataFormat::RGBA,
                                       backend::PixelDataType::UBYTE));
    // The pixels arrive later, in memory that this function owns, so it must wait before it
    // touches or returns them.
    Gpu::Engine().flushAndWait();
    FlipRows(pixels, width, height);
    // Divides the alpha out again, rounded: 64 at alpha 128 gives (16320 + 64) / 128 = 128. Alpha
    // 0 would divide by zero, and 255 would change nothing.
    for (size_t i = 0; i < pixels.size(); i += 4)
        if (const int alpha = pixels[i + 3]; alpha > 0 && alpha < 255)
            for (size_t k = i; k < i + 3; k++)
                pixels[k] = uint8_t(std::min(255, (pixels[k] * 255 + alpha / 2) / alpha));
    return pixels;
}

}  // namespace engine
