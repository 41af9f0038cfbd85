/*
 * Keeps vertex buffers, index buffers and materials for the interface's canvases, and uploads a
 * canvas again only when its version differs. Canvases on the screen are handed out as a list of
 * draws, those in the world become shapes in the scene. UpdateOnScreen() has to come before
 * OnScreen(), which pairs the current batches with the materials kept for them.
 */
#include "engine/render/GpuCanvases.h"

#include <algorithm>
#include <set>

#include "engine/render/GpuTexture.h"

namespace engine {

namespace {

using filament::IndexBuffer;
using filament::RenderableManager;
using filament::VertexAttribute;
using filament::VertexBuffer;

std::vector<const CanvasBatches*> Canvases(bool inWorld) {
    auto canvases = CanvasBatches::All();
    std::erase_if(canvases, [&](const CanvasBatches* each) { return each->isInWorld != inWorld; });
    return canvases;
}

}  // namespace

bool GpuCanvases::UpdateOnScreen() { return Update(onScreen_, Canvases(false)); }

void GpuCanvases::UpdateInWorld() {
    const auto canvases = Canvases(true);
    // Without a change the old shapes stay in the scene. A change in one canvas builds the shapes
    // of all of them anew.
    if (!Update(inWorld_, canvases)) return;
    for (const CanvasBatches* canvas : canvases) inWorld_[canvas].AddToScene(*canvas);
}

bool GpuCanvases::Update(ByCanvas& kept, const std::vector<const CanvasBatches*>& canvases) {
    // A canvas that is gone counts as a change too. Its pointer is only compared here, not
    // followed.
    bool hasChanged = std::erase_if(kept, [&](const auto& each) {
                          return std::find(canvases.begin(), canvases.end(), each.first) == canvases.end();
                      }) > 0;
    for (size_t i = 0; i < canvases.size(); i++) {
        Kept& canvas = kept[canvases[i]];
        // The place in the list counts as well. If the first of three canvases goes, the others
        // move from 1 and 2 to 0 and 1: nothing is uploaded for that, yet the answer is true.
        if (canvas.version != canvases[i]->version || canvas.order != int(i)) {
            if (canvas.version != canvases[i]->version) canvas.Upload(*canvases[i]);
            canvas.order = int(i), hasChanged = true;
        }
        // After Upload(), which makes sure that there is a material for each batch.
        canvas.SetTextures(*canvases[i]);
    }
    return hasChanged;
}

std::vector<GpuCanvases::Drawn> GpuCanvases::OnScreen() const {
    std::vector<Drawn> drawn;
    for (const CanvasBatches* canvas : Canvases(false)) {
        const auto found = onScreen_.find(canvas);
        // A canvas with nothing to draw has no buffers. The pointers handed out below are
        // borrowed; the kept canvas goes on owning them.
        if (found == onScreen_.end() || !found->second.vertices) continue;
        const Kept& kept = found->second;
        for (size_t i = 0; i < canvas->batches.size(); i++)
            if (const CanvasBatch& batch = canvas->batches[i]; batch.indexCount > 0)
                drawn.push_back({kept.vertices.Get(), kept.indices.Get(), batch.firstIndex, batch.indexCount,
                                 kept.materials[i].Get()});
    }
    return drawn;
}

void GpuCanvases::Kept::Upload(const CanvasBatches& canvas) {
    version = canvas.version;
    // The shapes were built on the buffers, so they go first.
    shapes.clear();
    vertices = nullptr, indices = nullptr;
    // Materials are only added: a canvas that shrinks from five batches to three keeps five for
    // later. The one at a batch's index belongs to that batch.
    while (materials.size() < canvas.batches.size()) {
        materials.push_back(Shaders::NewUnlit(Shader::UnlitTransparent));
        materials.back()->setParameter("vertexColors", 1.f);
    }
    // The buffers stay null, which OnScreen() and AddToScene() take as nothing to draw.
    if (canvas.vertices.empty() || canvas.indices.empty()) return;
    filament::Engine& engine = Gpu::Engine();
    using Type = VertexBuffer::AttributeType;
    constexpr uint8_t kStride = sizeof(CanvasVertex);
    // Position, uv and colour lie interleaved in one buffer. Colour bytes are normalized, so 255
    // reaches the shader as 1.
    vertices = VertexBuffer::Builder()
                   .vertexCount(uint32_t(canvas.vertices.size()))
                   .bufferCount(1)
                   .attribute(VertexAttribute::POSITION, 0, Type::FLOAT3, offsetof(CanvasVertex, position), kStride)
                   .attribute(VertexAttribute::UV0, 0, Type::FLOAT2, offsetof(CanvasVertex, uv), kStride)
                   .attribute(VertexAttribute::COLOR, 0, Type::UBYTE4, offsetof(CanvasVertex, color), kStride)
                   .normalized(VertexAttribute::COLOR)
                   .build(engine);
    // Handed() gets a copy, because the library reads it later, when the canvas may have changed
    // its own list.
    vertices->setBufferAt(engine, 0, Handed<VertexBuffer::BufferDescriptor>(canvas.vertices));
    indices = IndexBuffer::Builder()
                  .indexCount(uint32_t(canvas.indices.size()))
                  .bufferType(IndexBuffer::IndexType::UINT)
                  .build(engine);
    indices->setBuffer(engine, Handed<IndexBuffer::BufferDescriptor>(canvas.indices));
}

// Each time, for a texture may have been made anew since.
void GpuCanvases::Kept::SetTextures(const CanvasBatches& canvas) {
    for (size_t i = 0; i < canvas.batches.size(); i++) {
        const Ref<Texture>& texture = canvas.batches[i].texture;
        // A batch without a texture, or with an empty one, takes the shared white one.
        auto& gpuTexture =
            engine::Kept::Of<GpuTexture>(texture && !texture->IsEmpty() ? *texture : GpuTexture::White());
        materials[i]->setParameter("picture", gpuTexture.AsItIs(), gpuTexture.Sampler());
        materials[i]->setParameter("multiplied", texture && texture->IsRenderTarget() ? 1.f : 0.f);
    }
}

void GpuCanvases::Kept::AddToScene(const CanvasBatches& canvas) {
    shapes.clear();
    if (!vertices) return;
    Box bounds;
    // One box around all vertices serves every layer's shape, so it may be larger than what a
    // layer shows. A flat canvas has no depth, hence the least half size of a millimetre-like
    // 0.001.
    for (const CanvasVertex& vertex : canvas.vertices) bounds.Grow(vertex.position);
    const Vec3 center = bounds.Center(), half = glm::max(bounds.Extents(), Vec3(1e-3f));
    // A shape has a single layer, so batches are sorted by it. Layers 0, 5, 0 give two shapes: one
    // with batches 0 and 2, one with batch 1. Within a layer the order stays, and the blend order
    // below draws later batches over earlier ones.
    std::map<int, std::vector<size_t>> batchesByLayer;
    for (size_t i = 0; i < canvas.batches.size(); i++)
        if (canvas.batches[i].indexCount > 0) batchesByLayer[canvas.batches[i].layer].push_back(i);
    for (const auto& [layer, batches] : batchesByLayer) {
        RenderableManager::Builder builder(batches.size());
        for (size_t i = 0; i < batches.size(); i++) {
            const CanvasBatch& batch = canvas.batches[batches[i]];
            builder
                .geometry(i, RenderableManager::PrimitiveType::TRIANGLES, vertices.Get(), indices.Get(),
                          batch.firstIndex, batch.indexCount)
                .material(i, materials[batches[i]].Get())
                .blendOrder(i, uint16_t(i));
        }
        // Priorities go from 0 to 7 and higher ones are drawn later, so 6 comes after things with
        // the usual 4.
        builder.boundingBox({{center.x, center.y, center.z}, {half.x, half.y, half.z}})
            .priority(6)
            .castShadows(false)
            .receiveShadows(false);
        shapes.push_back(std::make_unique<SceneShape>(builder, Mat4(1), layer));
    }
}

}  // namespace engine
