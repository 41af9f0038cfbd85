/*
 * Takes a picture of one object by putting it, with everything below it, on a layer of its own and
 * aiming a temporary camera at that layer. TakePicture() measures the visible renderers, builds a
 * set of camera, light and optional floor, and lets Frame() place the camera. After the picture it
 * gives back the old layers and destroys the set; the object itself is not moved.
 */
#include "engine/render/Studio.h"

#include <algorithm>

#include "engine/scene/Camera.h"
#include "engine/scene/Renderers.h"

namespace engine {

namespace {

constexpr int kLayer = 31;

// Moves the camera until the box fills its picture.
void Frame(Camera& camera, const Box& bounds, float margin) {
    SceneObject& eye = camera.Owner();
    // Slopes of the view's edges with the margin taken off: 22 degrees and a margin of .06 leave
    // tan 11° * .88 = .171 upward.
    const float up = std::tan(ToRadians(camera.fieldOfView) / 2) * (1 - 2 * margin), across = up * camera.Aspect();
    const Quat toEye = glm::inverse(eye.Rotation());
    Vec3 center = bounds.Center();
    float distance = 0;
    // Nearer corners look larger, so centring the box changes the distance it needs, and the other
    // way round; several rounds let the two settle.
    for (int i = 0; i < 8; i++) {
        distance = 0;
        Vec2 low(1e9f), high(-1e9f);
        for (const Vec3 corner : bounds.Corners()) {
            const Vec3 seen = toEye * (corner - center);
            // A corner at x = 1, z = .5 with across = .5 needs 1 / .5 - .5 = 1.5: it is then 2
            // away and sits just on the edge.
            distance = std::max({distance, std::abs(seen.x) / across - seen.z, std::abs(seen.y) / up - seen.z});
        }
        for (const Vec3 corner : bounds.Corners()) {
            const Vec3 seen = toEye * (corner - center);
            const Vec2 point = Vec2(seen) / (seen.z + distance);
            low = glm::min(low, point), high = glm::max(high, point);
        }
        center += eye.Rotation() * Vec3((low + high) * .5f * distance, 0);
    }
    eye.SetPosition(center - eye.Forward() * distance);
    camera.nearClip = std::max(distance - glm::length(bounds.Size()), distance * .01f);
    camera.farClip = distance + glm::length(bounds.Size()) * 2;
}

}  // namespace

Ref<Texture> Studio::TakePicture(SceneObject& object, int width, int height) const {
    Box bounds;
    for (const Renderer* renderer : object.GetAllBelow<Renderer>(false))
        if (renderer->IsActive() && renderer->Shadows() != ShadowMode::Only) bounds.Grow(renderer->WorldBounds());
    if (bounds.IsEmpty()) return nullptr;

    std::vector<std::pair<SceneObject*, int>> layers;
    // Children may be on other layers than their parent, so each one's own is noted for the way
    // back.
    object.ForEach([&](SceneObject& each) { layers.emplace_back(&each, each.Layer()); });
    object.SetLayer(kLayer, true);

    auto set = SceneObject::Create("Studio");
    auto eye = SceneObject::Create("Eye", set.Get());
    eye->SetRotation(FromEuler(pitch, yaw, 0));
    auto* camera = eye->Add<Camera>();
    camera->SetEnabled(false);
    camera->target = Make<RenderTexture>(width, height);
    camera->fieldOfView = 22;
    camera->mask = 1u << kLayer;
    camera->clear = Camera::Clear::Color, camera->background = background;
    camera->hasAmbientOcclusion = true;
    Frame(*camera, bounds, margin);
    Daylight light;
    light.around = {.74f, .74f, .735f};
    light.sun = 1.45f, light.sunSize = 40;
    // Turned with the camera, so that light falls the same way in the picture at any yaw.
    light.sunDirection = FromEuler(0, yaw, 0) * Vec3(.12f, -1, .32f);
    light.sunColor = Color::Bytes(255, 251, 245);
    light.hasLamps = false;
    camera->daylight = light;

    if (hasShadow) {
        auto floor = SceneObject::Create("Floor", set.Get());
        floor->SetLayer(kLayer);
        floor->SetPosition({bounds.Center().x, bounds.min.y, bounds.Center().z});
        floor->SetRotation(FromEuler(90, 0, 0));
        floor->SetLocalScale(Vec3(glm::length(bounds.Size()) * 4));
        auto material = Make<Material>("Unlit/Shadow");
        material->SetMainColor({.12f, .10f, .08f, .34f});
        floor->Add<MeshRenderer>(Mesh::Quad(), material)->SetShadows(ShadowMode::Off);
    }
    const Ref<Texture> picture = camera->TakePicture(width, height);
    for (const auto& [each, layer] : layers) each->SetLayer(layer);
    set->Destroy();
    return picture;
}

}  // namespace engine
