#pragma once

#include "engine/render/Exposure.h"
#include "engine/render/GpuMirror.h"
#include "engine/render/GpuOutlines.h"
#include "engine/render/Kept.h"
#include "engine/scene/Camera.h"

namespace engine {

// What a camera of the scene showed last. It is drawn again when the scene or the camera changed.
class GpuCamera : public Kept {
public:
    explicit GpuCamera(Camera& camera) : Kept(camera.mirror), camera_(camera) {}

    // Draws if something it sees changed, or to make the picture finer. The answer tells whether it did.
    bool Draw(uint32_t changedLayers, bool mayRefine = true);
    // Into its target, at once.
    bool DrawNow();
    const Exposure& Shown() const { return exposure_; }
    // Neither coarse nor with mirrors that wait for their turn.
    bool IsRight() const { return rightMirrors_ == GpuMirror::kMost && exposure_.Width() >= int(settings_.size.x); }
    Vec2 Size() const { return settings_.size; }
    const GpuOutlines& Outlines() const { return outlines_; }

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

    // Whether one picture follows the other. Then a slow machine draws coarser ones.
    bool IsHurried();

    Camera& camera_;
    Settings settings_{};
    Exposure exposure_;
    float fineness_ = 1;  // of hurried pictures, in shares of the full width
    double lastChange_ = 0;
    int64_t drawings_ = 0, lastDrawing_ = 0;  // how often it was asked to draw, and when something had changed
    size_t rightMirrors_ = 0;                 // see GpuMirror::DrawSome
    GpuOutlines outlines_;
};

// A picture of any size, drawn in pieces that fit into graphics memory.
Ref<Texture> TakePicture(Camera& camera, int width, int height);

}  // namespace engine
