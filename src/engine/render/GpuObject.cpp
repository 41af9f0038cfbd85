/*
 * Makes what is drawn of one renderer, be it a mesh or a line. Update merely moves the shapes that
 * exist if nothing else has changed; otherwise it drops them and reports to GpuCrowd that the
 * object is waiting or gone. The Build methods gather triangles and materials, register what they
 * depend on with Use, and pass them to AddShape, which turns each call into at most one
 * SceneShape.
 */
#include "engine/render/GpuObject.h"

#include <algorithm>

#include "engine/render/GpuCrowd.h"

namespace engine {

namespace {

using filament::RenderableManager;
using filament::VertexAttribute;
using filament::VertexBuffer;

// Stands in for the real materials of an object that is there only for its shadow.
filament::MaterialInstance* Invisible() { return Shaders::Get(Shader::Hidden)->getDefaultInstance(); }

}  // namespace

GpuObject::~GpuObject() { GpuCrowd::Remove(*this); }

void GpuObject::Clear() {
    shapes_.clear();
    UseNothing();
}

void GpuObject::Update(bool isOnlyMoved) {
    // Without shapes there is nothing to move, so an object that isn't built yet goes the longer
    // way even if it has only moved.
    if (isOnlyMoved && !shapes_.empty()) {
        for (const auto& shape : shapes_) shape->Place(renderer_.Owner().WorldMatrix(), renderer_.Owner().Layer());
        return;
    }
    Clear();
    renderer_.IsActive() ? GpuCrowd::Await(*this) : GpuCrowd::Remove(*this);
}

// The parts' buffers and materials are only pointed to, so they must outlive the shape. Nothing is
// made for an empty list, nor for an object that would be unseen and cast no shadow either.
void GpuObject::AddShape(const std::vector<Triangles>& parts, const filament::Box& bounds, uint8_t priority,
                         bool castsShadow) {
    if (parts.empty()) return;
    const bool isHidden = renderer_.Shadows() == ShadowMode::Only;
    if (isHidden && !castsShadow) return;
    RenderableManager::Builder builder(parts.size());
    for (size_t i = 0; i < parts.size(); i++)
        builder
            .geometry(i, RenderableManager::PrimitiveType::TRIANGLES, parts[i].vertices, parts[i].indices,
                      parts[i].first, parts[i].count)
            .material(i, isHidden ? Invisible() : parts[i].material);
    builder.boundingBox(bounds)
        .priority(priority)
        .castShadows(castsShadow && renderer_.Shadows() != ShadowMode::Off)
        .receiveShadows(renderer_.ReceivesShadows());
    shapes_.push_back(
        std::make_unique<SceneShape>(builder, renderer_.Owner().WorldMatrix(), renderer_.Owner().Layer(), isHidden));
}

// Empty parts don't count, and without a mesh the answer is 0.
int GpuMeshObject::CountParts() const {
    const Ref<Mesh> mesh = object_.SharedMesh();
    return mesh ? int(std::ranges::count_if(mesh->parts, [](const auto& part) { return !part.empty(); })) : 0;
}

void GpuMeshObject::Clear() {
    // The shapes go first, because they still point to the mirrors' materials, which the next line
    // destroys.
    GpuObject::Clear();
    mirrors_.clear();
}

void GpuMeshObject::Build() {
    const Ref<Mesh> mesh = object_.SharedMesh();
    if (!mesh) return;
    auto& shape = Of<GpuMesh>(*mesh);
    // Registered before the check for vertices, so that an object whose mesh is still empty hears
    // when it is filled.
    Use(shape);
    if (!shape.Vertices()) return;
    std::vector<Triangles> solid, clear;
    uint8_t priority = 4;
    const auto& materials = object_.SharedMaterials();
    // Parts without a material and materials without a part are left out.
    for (size_t i = 0; i < std::min(materials.size(), shape.Parts().size()); i++) {
        const auto [first, count] = shape.Parts()[i];
        if (!materials[i] || count == 0) continue;
        auto& material = Of<GpuMaterial>(*materials[i]);
        Use(material);
        filament::MaterialInstance* instance = material.Instance();
        // A flat part shows its own mirror's material instead of the shared one. An object that
        // only casts a shadow needs no reflection, and a part that isn't flat keeps the ordinary
        // instance.
        if (material.IsMirror() && object_.Shadows() != ShadowMode::Only)
            if (auto mirror = GpuMirror::For(object_, mesh->parts[i])) {
                mirror->SetGlass(material.MirrorGlass());
                instance = mirror->Material();
                mirrors_.push_back(std::move(mirror));
            }
        (material.IsSeeThrough() ? clear : solid)
            .push_back({shape.Vertices(), shape.Indices(), first, count, instance});
        // The highest priority of all parts, solid ones included, and at least 4; the see-through
        // shape as a whole gets it.
        priority = std::max(priority, material.Priority());
    }
    // Solid and see-through parts become separate shapes, since priority and shadow hold for a
    // whole shape. Only the solid one casts a shadow.
    AddShape(solid, shape.Bounds(), 4, true);
    AddShape(clear, shape.Bounds(), priority, false);
}

// ---- Lines -----------------------------------------------------------------------------------------------------

void GpuLine::Build() {
    // The points aren't spread to the line's width here: both vertices of a pair have the same
    // position, and differ only in the sign of the distance in `before`.
    struct Vertex {
        Vec3 position;
        Color color;
        Vec4 before;  // the direction of the piece that ends here, and how far this side stands off
        Vec4 after;
    };
    // A piece without a length has no direction.
    std::vector<Vec3> points;
    for (const Vec3 point : line_.Points())
        if (points.empty() || points.back() != point) points.push_back(point);
    // A closed line may repeat its first point at the end. The closing piece is added below
    // anyway, and would have no length.
    if (line_.IsClosed() && points.size() > 1 && points.front() == points.back()) points.pop_back();
    // Four points make three pieces, or four when closed. For no points the subtraction wraps
    // round, but the next line returns before the result is used.
    const size_t count = points.size(), pieces = line_.IsClosed() ? count : count - 1;
    if (count < 2) return;
    std::vector<Vertex> vertices;
    std::vector<uint32_t> indices;
    Box bounds;
    // One pair of vertices more than there are pieces. A closed line thus has its first point
    // twice, once with the start colour and once with the end colour.
    for (size_t i = 0; i <= pieces; i++) {
        const Vec3 point = points[i % count];
        const auto direction = [&](size_t from) {
            return Normalized(points[(from + 1) % count] - points[from % count]);
        };
        const bool hasBefore = i > 0 || line_.IsClosed(), hasAfter = i < pieces || line_.IsClosed();
        // Adding `count` before taking one away keeps the index from falling below zero at the
        // first point. The ends of an open line have one neighbour only and use its direction for
        // both.
        const Vec3 before = direction(hasBefore ? i + count - 1 : i), after = hasAfter ? direction(i) : before;
        const Color color = Mix(line_.StartColor(), line_.EndColor(), float(i) / float(pieces));
        for (const float side : {-.5f, .5f})
            vertices.push_back({point, color, Vec4(hasBefore ? before : after, side * line_.Width()), Vec4(after, 0)});
        // The box grows by the whole width although the sides stand off by half, which leaves room
        // to spare.
        bounds.Grow(point - line_.Width()), bounds.Grow(point + line_.Width());
        const uint32_t next = uint32_t(i * 2);
        // Two triangles for each piece, between this pair and the next: for the second piece 2, 3,
        // 4 and 4, 3, 5.
        if (i < pieces) indices.insert(indices.end(), {next, next + 1, next + 2, next + 2, next + 1, next + 3});
    }

    using Type = VertexBuffer::AttributeType;
    filament::Engine& engine = Gpu::Engine();
    vertices_ = VertexBuffer::Builder()
                    .vertexCount(uint32_t(vertices.size()))
                    .bufferCount(1)
                    .attribute(VertexAttribute::POSITION, 0, Type::FLOAT3, offsetof(Vertex, position), sizeof(Vertex))
                    .attribute(VertexAttribute::COLOR, 0, Type::FLOAT4, offsetof(Vertex, color), sizeof(Vertex))
                    .attribute(VertexAttribute::CUSTOM0, 0, Type::FLOAT4, offsetof(Vertex, before), sizeof(Vertex))
                    .attribute(VertexAttribute::CUSTOM1, 0, Type::FLOAT4, offsetof(Vertex, after), sizeof(Vertex))
                    .build(engine);
    // Kept because the array is given away before AddShape needs its length.
    const size_t indexCount = indices.size();
    vertices_->setBufferAt(engine, 0, Handed<VertexBuffer::BufferDescriptor>(std::move(vertices)));
    indices_ = filament::IndexBuffer::Builder()
                   .indexCount(uint32_t(indexCount))
                   .bufferType(filament::IndexBuffer::IndexType::UINT)
                   .build(engine);
    indices_->setBuffer(engine, Handed<filament::IndexBuffer::BufferDescriptor>(std::move(indices)));

    // Only the colour of the first material counts, and the shader is the line's own. Registering
    // the material makes the line hear when it changes.
    const Ref<Material> material = line_.SharedMaterials().empty() ? nullptr : line_.SharedMaterials()[0];
    if (material) Use(Of<GpuMaterial>(*material));
    material_ = Shaders::NewInstance(Shader::Line);
    material_->setParameter("color", ToFloat4(material ? material->MainColor() : Color()));
    const Vec3 center = bounds.Center(), half = bounds.Extents();
    // Priority 5 draws lines after the solid shapes, which have 4. As they cast no shadow,
    // AddShape makes nothing of a line that is there only for its shadow.
    AddShape({{vertices_.Get(), indices_.Get(), 0, indexCount, material_.Get()}},
             {{center.x, center.y, center.z}, {half.x, half.y, half.z}}, 5, false);
}

}  // namespace engine
