/*
 * Draws the outlined meshes in flat colours into a mask and hands that to the Rim material. Draw()
 * gathers the renderers below active outlines and stops early if nothing differs; otherwise
 * Build() puts them into a scene of their own, DrawFlat() renders it, and FindArea() finds the
 * part of the screen they take up. Build() and FindArea() both read shown_, so it is replaced
 * before they run.
 */
#include "engine/render/GpuOutlines.h"

#include <filament/RenderableManager.h>
#include <filament/TextureSampler.h>

#include "engine/render/Exposure.h"
#include "engine/render/GpuMesh.h"

namespace engine {

namespace {

constexpr float kWidth = 2.5f;  // pixels
// For a window of 800 x 600 the mask has 1600 x 1200 pixels, and a rim of 2.5 screen pixels is 5
// pixels of the mask wide.
constexpr int kFineness = 2;    // pixels of the mask for one of the screen, each way

}  // namespace

// A painted shadow is no part of the shape that casts it.
static bool IsShadow(const MeshRenderer& renderer) {
    const auto& materials = renderer.SharedMaterials();
    return materials.size() == 1 && materials[0] && materials[0]->Shader() == "MaskedTexture";
}

bool GpuOutlines::Draw(const Camera& camera, bool hasChanged) {
    std::vector<Shown> shown;
    for (const Outline* outline : Outline::All()) {
        if (!outline->IsActive() || outline->strength <= 0) continue;
        // Shifting the mask brings the renderer's layer to the lowest bit: a mask of binary 101
        // shows layers 0 and 2. A strength above 1 counts as 1, so it can't raise the colour's own
        // alpha.
        for (const MeshRenderer* renderer : outline->Owner().GetAllBelow<MeshRenderer>(false))
            if (renderer->IsActive() && renderer->SharedMesh() && camera.mask >> renderer->Owner().Layer() & 1 &&
                renderer->Shadows() != ShadowMode::Only && !IsShadow(*renderer))
                shown.push_back(
                    {renderer, outline->color.WithAlpha(outline->color.a * std::min(outline->strength, 1.f))});
    }
    const bool isSame = shown == shown_;
    // The same list still needs a new mask when `hasChanged` is set, as the shapes may stand
    // elsewhere in the picture. When the last outline goes, the lists differ once and the answer
    // is true; after that both are empty.
    if (isSame && (!hasChanged || shown.empty())) return false;
    shown_ = std::move(shown);
    if (shown_.empty()) return true;

    const int width = int(camera.PixelSize().x), height = int(camera.PixelSize().y);
    // The material holds the mask's picture, so the two are made together and a new size replaces
    // both.
    if (width != width_ || height != height_ || !rims_) {
        width_ = width, height_ = height;
        mask_ = TargetTexture(width * kFineness, height * kFineness, filament::Texture::InternalFormat::RGBA8, true);
        rims_ = Shaders::NewInstance(Shader::Rim);
        rims_->setParameter("width", kWidth * kFineness);
        rims_->setParameter("mask", mask_.Picture(),
                            filament::TextureSampler(filament::TextureSampler::MagFilter::LINEAR));
    }
    Build();
    DrawFlat(camera, scene_.Get(), mask_.Target(), width * kFineness, height * kFineness);
    FindArea(camera);
    return true;
}

// Looking for rims takes time, so only where the objects are.
void GpuOutlines::FindArea(const Camera& camera) {
    const Vec2 size(width_, height_);
    // Inside out to begin with, so that the first corner sets both.
    Vec2 low = size, high(0);
    for (const Shown& each : shown_)
        for (const Vec3 corner : each.renderer->WorldBounds().Corners()) {
            const Vec3 point = camera.WorldToScreen(corner);
            // A corner before the near plane has no usable place on the screen, so the area grows
            // to the whole of it. Later corners can't shrink it again, since they only pass
            // through min and max.
            const bool isBehind = point.z < camera.nearClip;
            low = isBehind ? Vec2(0) : glm::min(low, Vec2(point) - 2 * kWidth);
            high = isBehind ? size : glm::max(high, Vec2(point) + 2 * kWidth);
        }
    // On a screen 1000 wide, 250 to 750 becomes x = 0.25 and width 0.5. Objects wholly beyond one
    // side have both ends clamped to the same edge, which leaves no width.
    low = glm::clamp(low, Vec2(0), size) / size, high = glm::clamp(high, Vec2(0), size) / size;
    area_ = {low.x, low.y, std::max(high.x - low.x, 0.f), std::max(high.y - low.y, 0.f)};
}

void GpuOutlines::Build() {
    filament::Engine& engine = Gpu::Engine();
    // Made at the first call and kept; later calls replace only the shapes.
    if (!scene_) {
        scene_ = engine.createScene();
        nothing_ = Shaders::NewInstance(Shader::Sky);
        FullScreen::Build(background_, nothing_.Get());
        scene_->addEntity(background_);
    }
    // They leave the scene before their entities are given up, so that it lists none that is gone.
    for (const auto& shape : shapes_) scene_->remove(*shape);
    shapes_.clear();
    for (size_t i = 0; i < shown_.size(); i++) {
        const auto& renderer = static_cast<const MeshRenderer&>(*shown_[i].renderer);
        auto& mesh = Kept::Of<GpuMesh>(*renderer.SharedMesh());
        if (!mesh.Vertices()) continue;
        if (colors_.size() <= i) colors_.push_back(Shaders::NewInstance(Shader::Flat));
        const Color color = shown_[i].color;
        // Multiplied by alpha beforehand: red at one half becomes (0.5, 0, 0, 0.5).
        colors_[i]->setParameter("color", filament::math::float4(color.r, color.g, color.b, 1) * color.a);
        shapes_.push_back(std::make_unique<OwnEntity>());
        filament::RenderableManager::Builder(1)
            .geometry(0, filament::RenderableManager::PrimitiveType::TRIANGLES, mesh.Vertices(), mesh.Indices())
            .material(0, colors_[i].Get())
            .boundingBox(mesh.Bounds())
            .castShadows(false)
            .build(engine, *shapes_.back());
        Gpu::Place(*shapes_.back(), renderer.Owner().WorldMatrix());
        scene_->addEntity(*shapes_.back());
    }
}

}  // namespace engine
