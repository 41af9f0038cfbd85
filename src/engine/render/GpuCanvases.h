#pragma once

#include <filament/IndexBuffer.h>
#include <filament/VertexBuffer.h>

#include <map>
#include <memory>

#include "engine/render/CanvasBatches.h"
#include "engine/render/SceneShape.h"
#include "engine/render/Shaders.h"

namespace engine {

// The interface's canvases in graphics memory.
class GpuCanvases {
public:
    struct Drawn {
        filament::VertexBuffer* vertices;
        filament::IndexBuffer* indices;
        size_t first, count;
        filament::MaterialInstance* material;
    };

    // Before drawing. Canvases in the world become part of the scene.
    void UpdateInWorld();
    // The answer tells whether anything looks different.
    bool UpdateOnScreen();
    // Those on the screen, in their order.
    std::vector<Drawn> OnScreen() const;

private:
    struct Kept {
        int version = -1, order = 0;
        Own<filament::VertexBuffer> vertices;
        Own<filament::IndexBuffer> indices;
        std::vector<Own<filament::MaterialInstance>> materials;  // one a batch
        std::vector<std::unique_ptr<SceneShape>> shapes;         // in the world, one a layer

        void Upload(const CanvasBatches& canvas);
        void SetTextures(const CanvasBatches& canvas);
        void AddToScene(const CanvasBatches& canvas);
    };
    using ByCanvas = std::map<const CanvasBatches*, Kept>;
    static bool Update(ByCanvas& kept, const std::vector<const CanvasBatches*>& canvases);

    ByCanvas onScreen_, inWorld_;
};

}  // namespace engine
