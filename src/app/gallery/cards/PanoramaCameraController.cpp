/*
 * Builds, when its texture is first asked for, a camera and an inward-facing sphere on a layer of
 * their own, and has the camera draw into a square texture. Drags and flings both go through
 * Rotate(), while the slow spin turns the sphere alone. The owner has to call OnInertia() and
 * AnimateHorizontal() once a frame, as nothing here does.
 */
#include "app/gallery/cards/PanoramaCameraController.h"

#include <algorithm>
#include <cmath>

#include "app/editor/scene/CameraHelper.h"
#include "app/gallery/cards/DeviceMotion.h"
#include "document/core/Device.h"
#include "engine/base/Frame.h"
#include "engine/base/Routine.h"
#include "engine/scene/Renderers.h"

namespace app {

namespace {

constexpr int kLayer = 24;  // of the spheres alone
constexpr float kRadius = 10, kResetSeconds = 0.3f;

// Seen from inside. The picture goes by direction, so few corners are as good as many.
Ref<Mesh> InvertedSphere() {
    constexpr uint32_t kAround = 12, kRings = 6;
    const auto mesh = Make<Mesh>();
    // The grid has 7 rings of 13 corners. The last corner of a ring lies where its first does, but
    // has 1 instead of 0 as its share, so that the picture closes without running backwards.
    for (uint32_t ring = 0; ring <= kRings; ring++)
        for (uint32_t step = 0; step <= kAround; step++) {
            const Vec2 share(float(step) / kAround, float(ring) / kRings);
            const Vec3 outwards = FromEuler(90 - 180 * share.y, 360 * share.x, 0) * kForward;
            mesh->positions.push_back(outwards * kRadius);
            mesh->normals.push_back(-outwards);
            mesh->uvs.push_back(share);
            if (ring == kRings || step == kAround) continue;
            // The corner one ring further is 13 places on: for ring 1, step 2, low is 15 and high
            // is 28.
            const uint32_t low = ring * (kAround + 1) + step, high = low + kAround + 1;
            mesh->parts[0].insert(mesh->parts[0].end(), {low, high, high + 1, low, high + 1, low + 1});
        }
    return mesh;
}

// Degrees from level, of an angle in [0, 360) or a little outside.
float FromLevel(float degrees) { return std::abs(degrees > 180 ? 360 - degrees : degrees); }

void TurnSphere(SceneObject& sphere, float degrees) {
    // Normalizing keeps rounding errors from adding up over many small turns.
    sphere.SetLocalRotation(glm::normalize(sphere.LocalRotation() * TurnAbout(-kUp, degrees)));
}

Routine TurningBack(WeakRef<SceneObject> object) {
    // A quaternion and its negative are the same turn; the one with positive w is nearer to no
    // turn.
    const Quat turned = object->LocalRotation(), start = turned.w < 0 ? -turned : turned;  // the short way
    for (float elapsed = 0; elapsed < kResetSeconds; elapsed += Frame::Time()) {
        const float share = elapsed / kResetSeconds;
        object->SetLocalRotation(glm::normalize(start * (1 - share) + kNoTurn * share));
        co_await EndOfFrame();
    }
    // The loop ends before the share reaches 1, so the exact end is set here.
    object->SetLocalRotation(kNoTurn);
}

}  // namespace

Ref<RenderTexture> PanoramaCameraController::GetRenderTexture() {
    if (!instance_ && parent_) InitPanorama();
    return renderTexture_;
}

void PanoramaCameraController::InitPanorama() {
    const auto sky = Make<Material>("Skybox/Panoramic");
    sky->SetMainTexture(picture_);  // unturned, its middle is straight ahead
    sphere_ = SceneObject::Create("Sphere", parent_.Get());
    sphere_->SetLayer(kLayer);
    sphere_->Add<MeshRenderer>(InvertedSphere(), sky)->SetShadows(ShadowMode::Off);

    // A picture of 4096 by 2048 gets a side of 4096, or 2048 if that is the most allowed.
    const int side = std::clamp(picture_ ? std::max(picture_->Width(), picture_->Height()) : 2048, 1, maxSide_);
    renderTexture_ = Make<RenderTexture>(side, side);
    instance_ = SceneObject::Create("PanoramaCamera", parent_.Get());
    Camera& camera = *instance_->Add<Camera>();
    camera.target = renderTexture_;
    camera.mask = 1u << kLayer;
    camera.clear = Camera::Clear::Color, camera.isSmooth = false;
    camera.fieldOfView = CameraHelper::GetMaxFieldOfView(5, 3, 5.5f);  // that of a room which asks for nothing special
}

void PanoramaCameraController::Dispose() {
    // The camera lets go of the texture first, so that it can't draw into it after the texture is
    // destroyed below.
    if (instance_) instance_->Get<Camera>()->target = nullptr, instance_->Destroy();
    if (sphere_) sphere_->Destroy();
    if (const auto texture = std::exchange(renderTexture_, nullptr)) texture->Destroy();  // large: not a frame longer
}

float PanoramaCameraController::AngleHeight() const { return instance_ ? instance_->Get<Camera>()->fieldOfView : 0; }
float PanoramaCameraController::AngleWidth() const {
    return instance_ ? instance_->Get<Camera>()->HorizontalFieldOfView() : 0;
}
float PanoramaCameraController::Pitch() const { return instance_ ? FromLevel(instance_->Euler().x) : 0; }

void PanoramaCameraController::Rotate(Vec2 delta) {
    if (!instance_ || !sphere_) return;
    using document::Device;
    // A drag along the whole longer side of the screen turns by one field of view: at 60 degrees,
    // 100 of 2000 pixels are 3 degrees.
    Vec2 step = delta * Vec2(AngleWidth(), AngleHeight()) / float(std::max(Device::Width(), Device::Height()));
    // The gyroscope may have rolled the camera, so the step is turned along with it to follow the
    // finger on the screen.
    if (DeviceMotion::IsGyroscopeEnabled() && !DeviceMotion::LiesFlat() && Pitch() <= 45)
        step = Vec2(instance_->Rotation() * Vec3(step, 0));
    TurnSphere(*sphere_, step.x);
    Vec3 angles = instance_->LocalEuler();
    angles.x -= step.y;
    // A step that would reach 90 degrees is dropped whole, not shortened: from 88, a step of 3
    // leaves the camera at 88.
    if (FromLevel(angles.x) < 90) instance_->SetLocalEuler(angles);
}

void PanoramaCameraController::OnInertia() {
    if (!underInertia_ || velocity_ == Vec2(0)) return;
    constexpr float kBraking = 5;
    const float kept = std::exp(-kBraking * Frame::Time());
    // This is the way covered while the speed decays, summed over the frame. A fling of 1000
    // pixels a second thus goes about 200 in all.
    Rotate(velocity_ * (1 - kept) / kBraking);  // in a slow frame as far as in several
    velocity_ *= kept;
    if (glm::length(velocity_) < 0.6f) velocity_ = Vec2(0);  // at rest, nothing is drawn again
}

void PanoramaCameraController::AnimateHorizontal() {
    if (sphere_) TurnSphere(*sphere_, PanoramaAnimSpeed * Frame::Time());
}

void PanoramaCameraController::ResetRotation() {
    // A fling still under way would turn against the glide.
    SetInertia(false, Vec2(0));
    for (const auto& object : {sphere_, instance_})
        if (object) StartRoutine(*object, TurningBack(object));
}

void PanoramaCameraController::LookAs(const PanoramaCameraController& other) {
    if (!instance_ || !other.instance_) return;
    instance_->SetLocalRotation(other.instance_->LocalRotation());
    sphere_->SetLocalRotation(other.sphere_->LocalRotation());
}

}  // namespace app
