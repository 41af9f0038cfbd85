#pragma once

#include <filament/Box.h>
#include <filament/IndexBuffer.h>
#include <filament/VertexBuffer.h>

#include "engine/render/Gpu.h"
#include "engine/render/Kept.h"
#include "engine/scene/Mesh.h"

namespace engine {

// A mesh in graphics memory. The parts' triangles stand one after the other in one list.
class GpuMesh : public Kept {
public:
    struct Part {
        size_t first = 0, count = 0;  // in indices
    };

    explicit GpuMesh(Mesh& mesh) : Kept(mesh.mirror), mesh_(mesh) {}

    filament::VertexBuffer* Vertices() const { return vertices_.Get(); }
    filament::IndexBuffer* Indices() const { return indices_.Get(); }
    const std::vector<Part>& Parts() const { return parts_; }
    filament::Box Bounds() const;

private:
    void Update(bool isOnlyMoved) override;
    bool OnlyServes() const override { return true; }

    Mesh& mesh_;
    Own<filament::VertexBuffer> vertices_;
    Own<filament::IndexBuffer> indices_;
    std::vector<Part> parts_;
};

}  // namespace engine
