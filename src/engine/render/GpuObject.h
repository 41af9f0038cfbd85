#pragma once

#include <memory>
#include <unordered_set>

#include "engine/render/GpuMaterial.h"
#include "engine/render/GpuMesh.h"
#include "engine/render/GpuMirror.h"
#include "engine/render/SceneShape.h"
#include "engine/scene/Renderers.h"

namespace engine {

// An object that is drawn. GpuCrowd says when.
class GpuObject : public Kept {
public:
    using Group = std::unordered_set<GpuObject*>;

    ~GpuObject() override;

    const Renderer& Source() const { return renderer_; }
    // Says what the object looks like, through AddShape().
    virtual void Build() = 0;
    virtual void Clear();
    // At most so many will be drawn.
    virtual int CountParts() const { return 1; }

    // ---- For GpuCrowd ----
    Group* group = nullptr;
    int parts = 0;

protected:
    explicit GpuObject(Renderer& renderer) : Kept(renderer.mirror), renderer_(renderer) {}

    struct Triangles {
        filament::VertexBuffer* vertices;
        filament::IndexBuffer* indices;
        size_t first, count;
        filament::MaterialInstance* material;
    };
    void AddShape(const std::vector<Triangles>& parts, const filament::Box& bounds, uint8_t priority, bool castsShadow);

private:
    void Update(bool isOnlyMoved) override;

    Renderer& renderer_;
    // Solid parts and see-through ones stand apart: glass casts no shadow.
    std::vector<std::unique_ptr<SceneShape>> shapes_;
};

class GpuMeshObject : public GpuObject {
public:
    explicit GpuMeshObject(MeshRenderer& renderer) : GpuObject(renderer), object_(renderer) {}

    void Build() override;
    void Clear() override;
    int CountParts() const override;

private:
    MeshRenderer& object_;
    std::vector<std::unique_ptr<GpuMirror>> mirrors_;
};

class GpuLine : public GpuObject {
public:
    explicit GpuLine(LineRenderer& renderer) : GpuObject(renderer), line_(renderer) {}

    void Build() override;

private:
    LineRenderer& line_;
    Own<filament::VertexBuffer> vertices_;
    Own<filament::IndexBuffer> indices_;
    Own<filament::MaterialInstance> material_;
};

}  // namespace engine
