#include "engine/render/GpuCamera.h"

#include <backend/PixelBufferDescriptor.h>
#include <filament/Camera.h>
#include <filament/Renderer.h>
#include <filament/View.h>
#include <filament/Viewport.h>

#include <algorithm>
#include <memory>

#include "engine/base/Clock.h"
#include "engine/base/Frame.h"
#include "engine/render/GpuTexture.h"
#include "engine/render/Lighting.h"
#include "engine/render/SceneShape.h"

namespace engine {

namespace {

using filament::View;
using filament::math::mat4;

constexpr int kMargin = 8;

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

const Daylight& LightOf(const Camera& camera) { return camera.daylight ? *camera.daylight : Daylight::OfScene(); }

// Until the picture is fine: the wider the sun, the more of its spots must be seen for an even shadow.
int SamplesFor(const Camera& camera) { return !camera.isSmooth ? 1 : LightOf(camera).sunSize > 4 ? 32 : 16; }

void SetSky(const Camera& camera) {
    const Daylight& light = LightOf(camera);
    const Color background = camera.clear == Camera::Clear::Nothing ? Color(0, 0, 0, 0) : camera.background;
    const bool isSky = camera.clear == Camera::Clear::Sky;
    const auto coded = [](Color color) { return filament::math::float4{color.r * color.a, color.g * color.a, color.b * color.a, color.a}; };
    Ready().skyMaterial->setParameter("horizon", coded(isSky ? light.horizon : background));
    Ready().skyMaterial->setParameter("zenith", coded(isSky ? light.zenith : background));
}

// `part` of the whole picture fills the view.
void Aim(const Camera& camera, const Rect& part) {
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

    auto place = Across(Placement(camera.Owner().Position(), camera.Owner().Rotation(), Vec3(1)));
    place[2] = -place[2];
    Ready().camera->setModelMatrix(place);
}

}  // namespace

// ---- Exposure --------------------------------------------------------------------------------------------------

void Exposure::Begin(int width, int height, const Rect& part) {
    part_ = part, samples_ = 0;
    width_ = width, height_ = height;
    if (width <= mostWidth_ && height <= mostHeight_) return;
    mostWidth_ = std::max(width, mostWidth_), mostHeight_ = std::max(height, mostHeight_);
    latest_ = TargetTexture(mostWidth_ + 2 * kMargin, mostHeight_ + 2 * kMargin, filament::Texture::InternalFormat::RGBA8, true);
    for (TargetTexture& average : averages_) average = {};
}

void Exposure::AddSample(const Camera& camera) {
    if (samples_ == 1) {
        // The first picture stands where the second will be drawn.
        if (!averages_[0])
            for (TargetTexture& average : averages_)
                average = TargetTexture(mostWidth_, mostHeight_, filament::Texture::InternalFormat::RGBA16F);
        Mix(latest_.Picture(), 1, Vec2(0));
    }
    // Every later sample is moved by a part of a pixel, for smooth edges, and by some whole pixels, which are taken back
    // when it is mixed in: so the grain of the ambient occlusion, which sticks to the screen, averages out too.
    const Vec2 size(width_, height_);
    const Vec2 whole = samples_ == 0 ? Vec2(0) : glm::floor(EvenPoint(samples_ * 7) * float(2 * kMargin));
    const Vec2 shift = samples_ == 0 ? Vec2(0) : EvenPoint(samples_) - .5f;
    const Vec2 drawn = samples_ == 0 ? size : size + float(2 * kMargin), low = (shift - whole) / size * part_.Size();
    Eye& ready = Ready();
    Aim(camera, {part_.x + low.x, part_.y + low.y, part_.width * drawn.x / size.x, part_.height * drawn.y / size.y});
    SetSky(camera);
    Lighting::Shine(LightOf(camera), samples_, std::max(width_, height_));
    ready.view->setVisibleLayers(0xff, SceneShape::BitOf(camera.mask));
    ready.view->setAmbientOcclusionOptions({.radius = .5f,
                                            .power = 1.4f,
                                            .intensity = 1.2f,
                                            .quality = View::QualityLevel::MEDIUM,
                                            .lowPassFilter = View::QualityLevel::HIGH,
                                            .upsampling = View::QualityLevel::HIGH,
                                            .enabled = camera.hasAmbientOcclusion});
    ready.view->setRenderTarget(latest_.Target());
    ready.view->setViewport({0, 0, uint32_t(drawn.x), uint32_t(drawn.y)});
    Gpu::Renderer().renderStandaloneView(ready.view.Get());
    if (++samples_ > 1) Mix(averages_[(samples_ + 1) % 2].Picture(), 1 / float(samples_), whole);
}

void Exposure::Mix(filament::Texture* before, float share, Vec2 corner) {
    if (!mixing_) mixing_ = Shaders::NewInstance(Shader::Average);
    mixing_->setParameter("picture", latest_.Picture(), filament::TextureSampler());
    mixing_->setParameter("before", before, filament::TextureSampler());
    mixing_->setParameter("share", share);
    mixing_->setParameter("corner", filament::math::float2(corner.x, corner.y));
    FullScreen::Draw(mixing_.Get(), averages_[samples_ % 2].Target(), width_, height_);
}

void Exposure::CopyTo(filament::RenderTarget* target) {
    if (!mixing_) mixing_ = Shaders::NewInstance(Shader::Average);
    mixing_->setParameter("picture", Picture(), filament::TextureSampler());
    mixing_->setParameter("before", Picture(), filament::TextureSampler());
    mixing_->setParameter("share", 1.f);
    mixing_->setParameter("corner", filament::math::float2(0));
    FullScreen::Draw(mixing_.Get(), target, width_, height_);
}

std::vector<uint8_t> Exposure::ReadPixels() {
    if (samples_ > 1) CopyTo(latest_.Target());
    return engine::ReadPixels(latest_.Target(), width_, height_);
}

// ---- Cameras ---------------------------------------------------------------------------------------------------

bool GpuCamera::Draw(uint32_t changedLayers, bool mayRefine) {
    const Vec2 size = glm::max(glm::floor(camera_.PixelSize()), Vec2(1));
    const Settings settings{camera_.View(), camera_.Projection(), size, camera_.mask, camera_.clear, camera_.background,
                            camera_.hasAmbientOcclusion, LightOf(camera_)};
    const bool isNew = (changedLayers & camera_.mask) || settings != settings_;
    const bool haveOutlinesChanged = !camera_.target && outlines_.Draw(camera_, isNew);
    if (isNew) {
        settings_ = settings;
        const Vec2 drawn = glm::ceil(size * (camera_.target ? 1 : Fineness()));
        exposure_.Begin(int(drawn.x), int(drawn.y));
    } else if (mayRefine && exposure_.Width() < int(size.x)) {
        exposure_.Begin(int(size.x), int(size.y));
    } else if (!mayRefine || exposure_.Samples() >= (size.x * size.y <= 4e6f ? SamplesFor(camera_) : 1)) {
        return haveOutlinesChanged;
    }
    exposure_.AddSample(camera_);
    if (camera_.target) exposure_.CopyTo(Of<GpuTexture>(*camera_.target).Target());
    return true;
}

float GpuCamera::Fineness() {
    const double now = Clock::Steady(), passed = now - std::exchange(lastChange_, now);
    const int64_t frame = Frame::Count();
    if (frame - std::exchange(lastFrame_, frame) > 1) return 1;
    if (passed > 0.05) fineness_ = std::max(fineness_ - 0.125f, 0.5f);
    if (passed < 0.03) fineness_ = std::min(fineness_ + 0.125f, 1.f);
    return fineness_;
}

bool GpuCamera::DrawNow() {
    if (!camera_.target) return false;
    Draw(~0u);
    while (Draw(0)) {
    }
    return true;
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
    ready.view->setScene(SceneShape::Scene());
}

void GpuCamera::ForgetAll() { eye.reset(); }

void FlipRows(std::vector<uint8_t>& pixels, int width, int height) {
    const auto row = [&](int y) { return pixels.begin() + ptrdiff_t(y) * width * 4; };
    for (int low = 0, high = height - 1; low < high; low++, high--) std::swap_ranges(row(low), row(low + 1), row(high));
}

std::vector<uint8_t> ReadPixels(filament::RenderTarget* target, int width, int height) {
    namespace backend = filament::backend;
    std::vector<uint8_t> pixels(size_t(width) * size_t(height) * 4);
    Gpu::Renderer().readPixels(target, 0, 0, uint32_t(width), uint32_t(height),
                               backend::PixelBufferDescriptor(pixels.data(), pixels.size(), backend::PixelDataFormat::RGBA,
                                                              backend::PixelDataType::UBYTE));
    Gpu::Engine().flushAndWait();
    FlipRows(pixels, width, height);
    for (size_t i = 0; i < pixels.size(); i += 4)
        if (const int alpha = pixels[i + 3]; alpha > 0 && alpha < 255)
            for (size_t k = i; k < i + 3; k++) pixels[k] = uint8_t(std::min(255, (pixels[k] * 255 + alpha / 2) / alpha));
    return pixels;
}

// The pieces overlap, and one passes softly into the next: ambient occlusion knows only what its own piece shows.
Ref<Texture> TakePicture(Camera& camera, int width, int height) {
    constexpr int kPiece = 2048, kOverlap = 256;  // kOverlap: to both sides of the line between two pieces
    auto picture = Make<Texture>(width, height);
    picture->hasMipmaps = false;
    Exposure exposure;
    const int samples = std::min(SamplesFor(camera), std::max(4, int(16e6 / (double(width) * height))));
    const auto share = [&](int at, int begin) { return begin == 0 ? 1 : std::clamp(float(at - begin + kOverlap) / (2 * kOverlap), 0.f, 1.f); };
    for (int top = 0; top < height; top += kPiece)
        for (int left = 0; left < width; left += kPiece) {
            const int x = std::max(left - kOverlap, 0), across = std::min(left + kPiece + kOverlap, width) - x;
            const int y = std::max(top - kOverlap, 0), up = std::min(top + kPiece + kOverlap, height) - y;
            exposure.Begin(across, up, {float(x) / float(width), float(y) / float(height), float(across) / float(width), float(up) / float(height)});
            for (int i = 0; i < samples; i++) exposure.AddSample(camera);
            const std::vector<uint8_t> piece = exposure.ReadPixels();
            Gpu::EmptyRubbish();  // the textures of a piece of another size
            for (int row = 0; row < up; row++)
                for (int column = 0; column < across; column++) {
                    const float weight = share(x + column, left) * share(y + row, top);
                    uint8_t* to = &picture->MutablePixels()[(size_t(y + row) * size_t(width) + size_t(x + column)) * 4];
                    const uint8_t* from = &piece[(size_t(row) * size_t(across) + size_t(column)) * 4];
                    if (weight == 1) std::memcpy(to, from, 4);
                    else
                        for (int i = 0; i < 4; i++) to[i] = uint8_t(std::lround(float(to[i]) + (float(from[i]) - float(to[i])) * weight));
                }
        }
    return picture;
}

}  // namespace engine
