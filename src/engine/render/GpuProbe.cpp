/*
 * Draws six square pictures around a ReflectionProbe and makes a cube texture with prefiltered
 * levels of them. Update() can stop and go on in a later call: it drops what is out of date, then
 * takes turns between DrawSide() and ReadSide() until all sides are there. Between calls the
 * length of light_ tells which side is next, and drawn_ whether one is under way.
 */
#include "engine/render/GpuProbe.h"

#include <algorithm>
#include <utility>

#include "engine/base/Clock.h"
#include "engine/scene/Camera.h"

namespace engine {

namespace {

constexpr int kSide = 64;
constexpr size_t kPixels = size_t(kSide) * kSide;

// The sides of a cube as graphics libraries count them: where each looks, and where its rows grow to.
struct Face {
    Vec3 forward, up;
};
// The order is that of the faces in the finished texture, because light_ is uploaded as it was
// filled.
constexpr Face kFaces[] = {{{1, 0, 0}, {0, -1, 0}},  {{-1, 0, 0}, {0, -1, 0}}, {{0, 1, 0}, {0, 0, 1}},
                           {{0, -1, 0}, {0, 0, -1}}, {{0, 0, 1}, {0, -1, 0}},  {{0, 0, -1}, {0, -1, 0}}};

}  // namespace

void GpuProbe::DrawSide(float turn) {
    // light_ holds whole sides only: with 8192 pixels in it, two are done and the face at index 2
    // is next.
    const Face& face = kFaces[light_.size() / kPixels];
    const auto intoScene = [&](Vec3 side) {
        const Vec3 turned = TurnAbout(kUp, ToDegrees(turn)) * side;
        // The scene's z runs against the cube's: without a turn, the face that looks along +z is
        // drawn looking along -z.
        return Vec3(turned.x, turned.y, -turned.z);
    };
    auto eye = SceneObject::Create("Probe");
    eye->SetPosition(probe_->Owner().Position());
    eye->SetRotation(LookRotation(intoScene(face.forward), intoScene(face.up)));
    auto* camera = eye->Add<Camera>();
    camera->SetEnabled(false);
    // A right angle on a square picture covers just one side of the cube, so the six meet without
    // gaps.
    camera->fieldOfView = 90, camera->nearClip = 0.02f;
    if (const Camera* main = Camera::Main()) camera->mask = main->mask;  // of what the window shows
    side_.Begin(kSide, kSide);
    side_.AddSample(*camera, 0);
    eye->Destroy();
    drawn_ = Gpu::Engine().createFence();
}

void GpuProbe::ReadSide(float strength) {
    drawn_ = nullptr;
    const auto picture = Make<engine::Texture>(kSide, kSide, side_.ReadPixels());
    for (int y = 0; y < kSide; y++)
        for (int x = 0; x < kSide; x++) {
            // Divided by `strength` because the surroundings are shown that much brighter: 0.6 at
            // strength 2 is kept as 0.3.
            const auto color = ToLinear(picture->PixelAt(x, y));
            light_.push_back(Vec3(color.r, color.g, color.b) / strength);
        }
}

void GpuProbe::Forget() { light_.clear(), drawn_ = nullptr; }

bool GpuProbe::Update(float turn, float strength, double patience) {
    const auto& all = ReflectionProbe::All();
    const auto found =
        std::find_if(all.begin(), all.end(), [](auto* each) { return each->IsActive() && each->Requests() > 0; });
    ReflectionProbe* probe = found == all.end() ? nullptr : *found;
    const Camera* main = Camera::Main();
    if (!probe) {
        Forget();
        probe_ = nullptr, isDone_ = true;
        // True only if there were reflections to drop, so once.
        return bool(std::exchange(reflections_, {}));
    }
    if (main && main->isOrthographic) {  // a plan has nothing that reflects
        Forget();
        return false;
    }
    const Daylight& daylight = Daylight::OfScene();
    // Any difference starts again at the first side. The old reflections stay in use until all the
    // new sides are there.
    if (probe != probe_.Get() || probe->Requests() != requests_ || daylight != daylight_) {
        Forget();
        probe_ = probe, requests_ = probe->Requests(), daylight_ = daylight;
        isDone_ = false;
    }
    if (isDone_) return false;

    while (light_.size() < std::size(kFaces) * kPixels) {
        // The time counts from the first side, over all calls. Once it is used up, a call takes
        // the sides that are ready and doesn't wait for others.
        if (light_.empty() && !drawn_) beganAt_ = Clock::Steady();
        if (!drawn_) DrawSide(turn);
        const double left = std::max(beganAt_ + patience - Clock::Steady(), 0.);
        using filament::Fence;
        // drawn_ stays set, so the next call waits for this same side instead of drawing it again.
        if (drawn_->wait(Fence::Mode::FLUSH, uint64_t(left * 1e9)) == Fence::FenceStatus::TIMEOUT_EXPIRED) return false;
        ReadSide(strength);
    }
    isDone_ = true;

    using filament::Texture;
    reflections_ = Texture::Builder()
                       .width(kSide)
                       .height(kSide)
                       .levels(5)
                       .sampler(Texture::Sampler::SAMPLER_CUBEMAP)
                       .format(Texture::InternalFormat::R11F_G11F_B10F)
                       .build(Gpu::Engine());
    Texture::PrefilterOptions options;
    options.mirror = false;
    // The exchange leaves light_ empty for the next round, while the upload owns the pixels.
    reflections_->generatePrefilterMipmap(
        Gpu::Engine(),
        Handed<Texture::PixelBufferDescriptor>(std::exchange(light_, {}), Texture::Format::RGB, Texture::Type::FLOAT),
        Texture::FaceOffsets(kPixels * sizeof(Vec3)), &options);
    return true;
}

}  // namespace engine
