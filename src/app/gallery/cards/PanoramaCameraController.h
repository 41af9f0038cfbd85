#pragma once

#include "engine/scene/Camera.h"

namespace app {

using namespace engine;

// Looks around in a picture of everything around: a camera in the middle of a sphere that wears it, drawing into a
// square texture. To the sides the sphere turns, up and down the camera.
class PanoramaCameraController final : public Object {
public:
    static constexpr float PanoramaAnimSpeed = 6;  // degrees a second
    static constexpr int kLargestSide = 8192;

    // Camera and sphere will stand below `parent`. The square has as many pixels as the picture's longer side, unless
    // `maxSide` allows fewer.
    PanoramaCameraController(SceneObject& parent, Ref<Texture> picture, int maxSide = kLargestSide)
        : parent_(&parent), picture_(std::move(picture)), maxSide_(maxSide) {}

    // Sets everything up when it isn't, also after Dispose().
    Ref<RenderTexture> GetRenderTexture();
    // None until it is set up.
    SceneObject* Instance() const { return instance_.Get(); }
    SceneObject* GetSphere() const { return sphere_.Get(); }
    // What the camera sees, in degrees; 0 without one.
    float AngleHeight() const;
    float AngleWidth() const;
    // Degrees above or below the horizon, whichever it is.
    float Pitch() const;

    // By a drag, in pixels. It never looks straight up or down.
    void Rotate(Vec2 delta);
    // A fling: `velocity` is in pixels a second.
    void SetInertia(bool inertia, Vec2 velocity) { underInertia_ = inertia, velocity_ = velocity; }
    // One frame of the fling, and of the slow spin.
    void OnInertia();
    void AnimateHorizontal();
    // Glides back to where it began.
    void ResetRotation();
    void LookAs(const PanoramaCameraController& other);

    void Dispose();

private:
    void OnDestroy() override { Dispose(); }
    void InitPanorama();

    WeakRef<SceneObject> parent_, instance_, sphere_;
    Ref<Texture> picture_;
    int maxSide_;
    Ref<RenderTexture> renderTexture_;
    bool underInertia_ = false;
    Vec2 velocity_{0};
};

}  // namespace app
