#pragma once

#include "engine/render/FullScreen.h"
#include "engine/render/GpuOutlines.h"
#include "engine/render/Kept.h"
#include "engine/scene/Camera.h"

namespace engine {

// A picture that grows finer: each time it is drawn, by hair's breadths apart and under another spot of the sun, goes
// into the average. That smooths edges, softens shadows, and costs nothing once it is done.
class Exposure {
public:
    // The whole of what a camera shows, or a part of it (in shares).
    void Begin(int width, int height, const Rect& part = {0, 0, 1, 1});
    void AddSample(const Camera& camera);

    int Samples() const { return samples_; }
    int Width() const { return width_; }
    int Height() const { return height_; }
    // Coded colours, multiplied by their alpha, in the lower left corner of a texture.
    filament::Texture* Picture() const { return samples_ < 2 ? latest_.Picture() : averages_[samples_ % 2].Picture(); }
    void CopyTo(filament::RenderTarget* target);
    std::vector<uint8_t> ReadPixels();

private:
    // The latest sample, which stands that far from the corner, goes into the average that Picture() shows from now on.
    void Mix(filament::Texture* before, float share, Vec2 corner);

    int width_ = 0, height_ = 0, samples_ = 0;
    int mostWidth_ = 0, mostHeight_ = 0;  // that the textures hold
    Rect part_;
    TargetTexture latest_, averages_[2];
    Own<filament::MaterialInstance> mixing_;
};

// What a camera of the scene showed last. It is drawn again when the scene or the camera changed.
class GpuCamera : public Kept {
public:
    explicit GpuCamera(Camera& camera) : Kept(camera.mirror), camera_(camera) {}

    // Draws if something it sees changed, or to make the picture finer. The answer tells whether it did.
    bool Draw(uint32_t changedLayers, bool mayRefine = true);
    // Into its target, at once.
    bool DrawNow();
    const Exposure& Shown() const { return exposure_; }
    Vec2 Size() const { return settings_.size; }
    const GpuOutlines& Outlines() const { return outlines_; }

    // What all cameras share.
    static void ForgetAll();

private:
    struct Settings {
        Mat4 view, projection;
        Vec2 size;
        uint32_t mask;
        Camera::Clear clear;
        Color background;
        bool hasAmbientOcclusion;
        Daylight daylight;

        friend bool operator==(const Settings&, const Settings&) = default;
    };

    void Update(bool) override {}

    // How fine the next picture is, in shares of the full width: while one changes after the other, a slow machine draws
    // coarser ones.
    float Fineness();

    Camera& camera_;
    Settings settings_{};
    Exposure exposure_;
    float fineness_ = 1;
    double lastChange_ = 0;
    int64_t lastFrame_ = 0;
    GpuOutlines outlines_;
};

// Draws what `scene` holds without light, as the camera sees it.
void DrawFlat(const Camera& camera, filament::Scene* scene, filament::RenderTarget* target, int width, int height);
// A picture of any size, drawn in pieces that fit into graphics memory.
Ref<Texture> TakePicture(Camera& camera, int width, int height);
// Alpha is no longer multiplied in. Waits until everything is drawn.
std::vector<uint8_t> ReadPixels(filament::RenderTarget* target, int width, int height);
// The graphics library hands pictures over from the top row down, ours go from the bottom row up.
void FlipRows(std::vector<uint8_t>& pixels, int width, int height);

}  // namespace engine
