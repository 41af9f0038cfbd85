/*
 * Turns a camera's settings and its object's place into matrices, screen points, rays and a
 * visibility test. PixelSize is the root of it: Aspect is taken from it, Projection from Aspect,
 * and the conversions between world and screen rest on these. Nothing is kept between calls, so a
 * change of target, viewport or window size shows in the next answer. Drawing is left to the
 * hooks, to which Render and TakePicture hand the camera.
 */
#include "engine/scene/Camera.h"

#include <algorithm>

#include "engine/base/Log.h"

namespace engine {

namespace {

// Shared by all cameras that have no target.
Vec2 screenSize{1280, 800};

}  // namespace

Hook<bool(Camera&)> Camera::DrawNow("Camera::DrawNow");
Hook<Ref<Texture>(Camera&, int, int)> Camera::DrawPicture("Camera::DrawPicture");
Hook<Ref<Texture>(RenderTexture&)> Camera::ReadBack("Camera::ReadBack");

Vec2 Camera::ScreenSize() { return screenSize; }
void Camera::SetScreenSize(Vec2 pixels) { screenSize = pixels; }

Camera* Camera::Main() {
    // All() keeps the order of creation, so of several cameras that fit, the one made first is
    // returned.
    for (Camera* camera : All())
        if (camera->IsActive() && camera->Owner().Tag() == "MainCamera") return camera;
    return nullptr;
}

void Camera::Destroyed() {
    // This takes the camera out of All(); without it the list would keep a pointer to a dead
    // camera.
    Listed::Destroyed();
    mirror.Set(nullptr);
}

Vec2 Camera::PixelSize() const {
    const Vec2 whole = target ? Vec2(target->Width(), target->Height()) : screenSize;
    return whole * viewport.Size();
}

float Camera::Aspect() const {
    const Vec2 size = PixelSize();
    // A picture without height counts as square, which avoids a division by zero. 1280 x 800 gives
    // 1.6.
    return size.y > 0 ? size.x / size.y : 1;
}

float Camera::HorizontalFieldOfView() const {
    // The aspect scales the tangent of the half angle, not the angle: 60 degrees at an aspect of
    // 1.6 give about 85.5, not 96.
    return ToDegrees(2 * std::atan(std::tan(ToRadians(fieldOfView) / 2) * Aspect()));
}

// Depth, target and daylight are not taken over, so this camera keeps its turn in the drawing
// order and its own output.
void Camera::CopyFrom(const Camera& other) {
    isOrthographic = other.isOrthographic, fieldOfView = other.fieldOfView, orthographicSize = other.orthographicSize;
    nearClip = other.nearClip, farClip = other.farClip, viewport = other.viewport, mask = other.mask;
    clear = other.clear, background = other.background, hasAmbientOcclusion = other.hasAmbientOcclusion;
    isSmooth = other.isSmooth;
    Owner().SetPosition(other.Owner().Position());
    Owner().SetRotation(other.Owner().Rotation());
}

Mat4 Camera::Projection() const {
    Mat4 projection(0);
    const float depthRange = farClip - nearClip;
    if (isOrthographic) {
        projection[0][0] = 1 / (orthographicSize * Aspect());
        projection[1][1] = 1 / orthographicSize;
        projection[2][2] = 2 / depthRange;
        projection[3][2] = -(farClip + nearClip) / depthRange;
        projection[3][3] = 1;
    } else {
        const float focus = 1 / std::tan(ToRadians(fieldOfView) / 2);
        projection[0][0] = focus / Aspect();
        projection[1][1] = focus;
        // Since w becomes z itself, a point at nearClip gets -nearClip / nearClip = -1 and one at
        // farClip gets 1.
        projection[2][2] = (farClip + nearClip) / depthRange;
        projection[2][3] = 1;
        projection[3][2] = -2 * farClip * nearClip / depthRange;
    }
    return projection;
}

// A camera's place without its object's scale.
Mat4 Camera::View() const { return glm::inverse(Placement(Owner().Position(), Owner().Rotation(), Vec3(1))); }

Vec3 Camera::WorldToScreen(Vec3 world) const {
    const Vec4 seen = View() * Vec4(world, 1), clip = Projection() * seen;
    const Vec2 size = PixelSize(), share = Vec2(clip) / (clip.w == 0 ? 1e-6f : clip.w);
    return {(share.x + 1) / 2 * size.x, (share.y + 1) / 2 * size.y, seen.z};
}

Vec3 Camera::ScreenToWorld(Vec3 screen) const {
    const Vec2 size = PixelSize(), share = Vec2(screen) / size * 2.f - 1.f;
    // Half of the visible height at that distance: at 60 degrees and 10 metres about 5.77. An
    // orthographic view has the same at every distance.
    const float height = isOrthographic ? orthographicSize : std::tan(ToRadians(fieldOfView) / 2) * screen.z;
    const Vec3 seen(share.x * height * Aspect(), share.y * height, screen.z);
    return Owner().Position() + Owner().Rotation() * seen;
}

Ray Camera::ScreenRay(Vec2 screen) const {
    const Vec3 start = ScreenToWorld(Vec3(screen, nearClip));
    if (isOrthographic) return {start, Owner().Forward()};
    // A second point one metre deeper on the same pixel gives the direction, as perspective rays
    // spread from the camera.
    return {start, Normalized(ScreenToWorld(Vec3(screen, nearClip + 1)) - start)};
}

bool Camera::Sees(const Box& box) const {
    const Mat4 toClip = Projection() * View();
    int outside[6] = {};
    for (const Vec3 corner : box.Corners()) {
        const Vec4 clip = toClip * Vec4(corner, 1);
        for (int axis = 0; axis < 3; axis++) {
            // Comparing with w instead of dividing by it keeps the test right for corners behind
            // the camera, where w is negative.
            outside[axis * 2] += clip[axis] < -clip.w;
            outside[axis * 2 + 1] += clip[axis] > clip.w;
        }
    }
    // Only a box with all eight corners beyond the same plane is ruled out. One that passes by a
    // corner of the view may still count as seen, but a visible one is never lost.
    return std::none_of(outside, outside + 6, [](int count) { return count == 8; });
}

bool Camera::Render() { return DrawNow(*this); }

Ref<Texture> Camera::TakePicture(int width, int height) {
    if (width < 1 || height < 1 || width > LargestPicture || height > LargestPicture) {
        Log::Error("No picture of " + std::to_string(width) + " x " + std::to_string(height) + " pixels can be taken");
        return nullptr;
    }
    // For the aspect; nothing is drawn into it.
    const Ref<RenderTexture> before = std::exchange(target, Make<RenderTexture>(width, height));
    // With the whole viewport and the new target, PixelSize is exactly width x height while the
    // hook runs.
    const Rect viewportBefore = std::exchange(viewport, Rect{0, 0, 1, 1});
    const Ref<Texture> picture = DrawPicture(*this, width, height);
    target = before, viewport = viewportBefore;
    return picture;
}

}  // namespace engine
