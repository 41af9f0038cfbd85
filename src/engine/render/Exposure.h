#pragma once

#include <filament/Scene.h>
#include <filament/View.h>

#include "engine/render/FullScreen.h"
#include "engine/scene/Camera.h"

namespace engine {

// A picture that grows finer: each time it is drawn, by hair's breadths apart and under another spot of the sun, goes
// into the average. That smooths edges, softens shadows, and costs nothing once it is done.
class Exposure {
public:
    // The whole of what a camera shows, or a part of it (in shares).
    void Begin(int width, int height, const Rect& part = {0, 0, 1, 1});
    // Before that, so many of its mirrors show their pictures anew. Answers as GpuMirror::DrawSome() does.
    size_t AddSample(const Camera& camera, size_t mirrors);
    // Goes on with mirrors where the last answer ended.
    size_t DrawMirrors(const Camera& camera, size_t right, size_t count) const;

    int Samples() const { return samples_; }
    int Width() const { return width_; }
    int Height() const { return height_; }
    // Coded colours, multiplied by their alpha, in the lower left corner of a texture.
    filament::Texture* Picture() const { return samples_ < 2 ? latest_.Picture() : averages_[samples_ % 2].Picture(); }
    void CopyTo(filament::RenderTarget* target);
    std::vector<uint8_t> ReadPixels();

    // What all of them share.
    static void ForgetAll();

private:
    // Fills `target` with the given share of `picture`, which begins at `corner`, over `before`.
    void Mix(filament::Texture* before, filament::Texture* picture, float share, Vec2 corner,
             filament::RenderTarget* target);

    int width_ = 0, height_ = 0, samples_ = 0;
    int mostWidth_ = 0, mostHeight_ = 0;  // that the textures hold
    Rect part_;
    TargetTexture latest_, averages_[2];
    Own<filament::MaterialInstance> mixing_;
};

// As strong in every sample, and less smoothed in the first, which is all that a moving camera shows.
filament::View::AmbientOcclusionOptions OcclusionOf(const Camera& camera, int sample);
// Draws the scene for `camera`, but as it is seen from `eye` through a window that stands `distance` before it:
// `window` is counted in metres from where the eye looks straight ahead.
void DrawThroughWindow(const Camera& camera, Vec3 eye, Quat rotation, const Rect& window, float distance,
                       filament::RenderTarget* target, int width, int height);
// Draws what `scene` holds without light, as the camera sees it.
void DrawFlat(const Camera& camera, filament::Scene* scene, filament::RenderTarget* target, int width, int height);
// From the bottom row up, alpha no longer multiplied in. Waits until everything is drawn.
std::vector<uint8_t> ReadPixels(filament::RenderTarget* target, int width, int height);
// The graphics library hands pictures over from the top row down.
void FlipRows(std::vector<uint8_t>& pixels, int width, int height);

}  // namespace engine
