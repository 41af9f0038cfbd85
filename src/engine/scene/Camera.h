#pragma once

#include "engine/base/Event.h"
#include "engine/scene/Component.h"
#include "engine/scene/Daylight.h"
#include "engine/scene/Texture.h"

namespace engine {

// Looks along its object's forward axis. Screen points are pixels of its picture, from the bottom left, y up; their z
// is the distance along forward in metres.
//
// Enabled cameras draw once a frame, by depth, into their target or the window. Render() draws now.
class Camera : public Listed<Camera> {
public:
    enum class Clear { Sky, Color, Nothing };

    // The enabled camera with the tag "MainCamera", or none.
    static Camera* Main();

    bool isOrthographic = false;
    float fieldOfView = 60;      // vertical, degrees
    float orthographicSize = 5;  // half of the visible height, metres
    float nearClip = 0.1f, farClip = 1000;
    Rect viewport{0, 0, 1, 1};  // share of the target
    uint32_t mask = ~0u;        // the layers that it draws
    Clear clear = Clear::Sky;
    Color background{0, 0, 0, 0};
    float depth = 0;
    Ref<RenderTexture> target;  // none: the window
    bool hasAmbientOcclusion = false;
    bool isSmooth = true;              // antialiasing
    std::optional<Daylight> daylight;  // none: the scene's
    const Daylight& Light() const { return daylight ? *daylight : Daylight::OfScene(); }

    // The picture's size in pixels.
    Vec2 PixelSize() const;
    float Aspect() const;
    float HorizontalFieldOfView() const;
    void CopyFrom(const Camera& other);

    Mat4 Projection() const;  // to clip space: x, y and depth from -1 to 1, z forward
    Mat4 View() const;
    // z is negative for points behind the camera.
    Vec3 WorldToScreen(Vec3 world) const;
    Vec3 ScreenToWorld(Vec3 screen) const;
    Ray ScreenRay(Vec2 screen) const;
    // Whether any of the box can be in the picture.
    bool Sees(const Box& box) const;

    // Draws into the target within this call. Without a renderer nothing happens and the answer is false.
    bool Render();
    // Takes a picture within this call. With Clear::Color the background's alpha stays.
    static constexpr int LargestPicture = 8192;  // pixels, either way
    Ref<Texture> TakePicture(int width, int height);

    void Destroyed() override;

    MirrorSlot mirror;
    // Filled by the renderer.
    static Hook<bool(Camera&)> DrawNow;
    static Hook<Ref<Texture>(Camera&, int width, int height)> DrawPicture;
    static Hook<Ref<Texture>(RenderTexture&)> ReadBack;
    // The window's size in pixels. Tests set it.
    static Vec2 ScreenSize();
    static void SetScreenSize(Vec2 pixels);
};

}  // namespace engine
