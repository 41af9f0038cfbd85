/*
 * Draws given renderers through Filament directly, as a measure for what the engine adds. The
 * constructor turns each renderer into an entity of a new scene and sets up one view with its own
 * target; after that Look and Move change the camera and the places, and Draw renders and waits.
 * Meshes, materials and lights are shared with the engine, not copied, so the Gpu engine has to
 * run before a BareScene is made and until it is gone.
 */
#pragma once

#include <filament/Camera.h>
#include <filament/IndirectLight.h>
#include <filament/LightManager.h>
#include <filament/RenderableManager.h>
#include <filament/Renderer.h>
#include <filament/Scene.h>
#include <filament/TransformManager.h>
#include <filament/View.h>
#include <filament/Viewport.h>

#include <memory>
#include <vector>

#include "engine/render/Exposure.h"
#include "engine/render/GpuMaterial.h"
#include "engine/render/GpuMesh.h"
#include "engine/scene/Renderers.h"

namespace engine {

// What the graphics library alone makes of the same meshes and materials: one view into a picture of its own, with the
// lights, shadows and ambient occlusion that `like` had in its last picture. No sky, no second scene, no mirror.
class BareScene {
public:
    BareScene(const std::vector<MeshRenderer*>& renderers, const Camera& like, int width, int height)
        : scene_(engine_.createScene()), picture_(width, height, filament::Texture::InternalFormat::RGBA8, true) {
        const Daylight& daylight = like.Light();
        // With a shade, only layers whose bit is set cast shadows: for shadingLayers 4, layer 2
        // gives 4 >> 2 & 1 = 1 and casts, layer 1 gives 0 and doesn't.
        for (const MeshRenderer* renderer : renderers)
            Add(*renderer, renderer->Shadows() == ShadowMode::On &&
                               (daylight.shade == 0 || daylight.shadingLayers >> renderer->Owner().Layer() & 1));
        // Takes the lights that exist at this moment; those made later don't join.
        const auto& lights = engine_.getLightManager();
        scene_->addEntities(lights.getEntities(), lights.getComponentCount());
        const filament::math::float3 white{1};
        // One band of irradiance is the same light from all directions.
        around_ = filament::IndirectLight::Builder().irradiance(1, &white).intensity(1).build(engine_);
        scene_->setIndirectLight(around_.Get());
        camera_ = engine_.createCamera(eye_);
        camera_->setExposure(1);
        camera_->setProjection(like.fieldOfView, double(width) / height, like.nearClip, like.farClip);
        view_ = engine_.createView();
        view_->setScene(scene_);
        view_->setRenderTarget(picture_.Target());
        view_->setCamera(camera_);
        view_->setViewport({0, 0, uint32_t(width), uint32_t(height)});
        view_->setPostProcessingEnabled(false);
        view_->setAmbientOcclusionOptions(OcclusionOf(like, 0));
    }
    ~BareScene() {
        // The view goes first, as it refers to the scene and the target. The target, the camera's
        // entity and the indirect light are members, so they outlast this body.
        engine_.destroy(view_);
        entities_.clear();
        engine_.destroy(scene_);
    }

    // In our own, left-handed space.
    void Look(Vec3 from, Vec3 at) { camera_->lookAt({from.x, from.y, -from.z}, {at.x, at.y, -at.z}); }
    // The index counts the renderers that Add accepted, so one it skipped shifts those after it.
    // The whole transform is replaced, so rotation and scale are lost. z changes its sign for
    // Filament's right-handed space.
    void Move(size_t index, Vec3 place) {
        auto& transforms = engine_.getTransformManager();
        transforms.setTransform(transforms.getInstance(*entities_[index]),
                                filament::math::mat4f::translation(filament::math::float3{place.x, place.y, -place.z}));
    }
    // A standalone view is rendered outside of a frame of the renderer. The wait makes the time of
    // the call include the work of the GPU.
    void Draw() {
        Gpu::Renderer().renderStandaloneView(view_);
        engine_.flushAndWait();
    }

private:
    void Add(const MeshRenderer& renderer, bool castsShadow) {
        const Ref<Mesh> shape = renderer.SharedMesh();
        if (!shape) return;
        auto& mesh = Kept::Of<GpuMesh>(*shape);
        const auto& materials = renderer.SharedMaterials();
        // Parts and materials are paired by position, and those without a partner are left out: 3
        // parts with 2 materials draw 2.
        const size_t count = std::min(mesh.Parts().size(), materials.size());
        if (!mesh.Vertices() || count == 0) return;
        filament::RenderableManager::Builder builder(count);
        for (size_t i = 0; i < count; i++)
            builder
                .geometry(i, filament::RenderableManager::PrimitiveType::TRIANGLES, mesh.Vertices(), mesh.Indices(),
                          mesh.Parts()[i].first, mesh.Parts()[i].count)
                .material(i, Kept::Of<GpuMaterial>(*materials[i]).Instance());
        // Made only after the checks above, so that entities_ holds nothing that can't be drawn.
        entities_.push_back(std::make_unique<OwnEntity>());
        builder.boundingBox(mesh.Bounds())
            .castShadows(castsShadow)
            .receiveShadows(renderer.ReceivesShadows())
            .build(engine_, *entities_.back());
        // build() has given the entity a transform component; before it there would be no instance
        // to set.
        auto& transforms = engine_.getTransformManager();
        transforms.setTransform(transforms.getInstance(*entities_.back()), Across(renderer.Owner().WorldMatrix()));
        scene_->addEntity(*entities_.back());
    }

    // Declared before scene_, whose initialiser already uses it.
    filament::Engine& engine_ = Gpu::Engine();
    filament::Scene* scene_;
    TargetTexture picture_;
    std::vector<std::unique_ptr<OwnEntity>> entities_;
    OwnEntity eye_;
    Own<filament::IndirectLight> around_;
    filament::Camera* camera_ = nullptr;
    filament::View* view_ = nullptr;
};

}  // namespace engine
