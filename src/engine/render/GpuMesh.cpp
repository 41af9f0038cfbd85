/*
 * Copies a mesh into one vertex buffer, with all that belongs to a vertex side by side, and one
 * index buffer. Update starts afresh each time: it joins the parts' indices, finds normals and
 * tangent frames, and hands the finished arrays to the graphics library. A mesh without points or
 * triangles leaves both buffers null, so users must look before they draw.
 */
#include "engine/render/GpuMesh.h"

#include <geometry/SurfaceOrientation.h>

#include <memory>

namespace engine {

namespace {

using filament::IndexBuffer;
using filament::VertexAttribute;
using filament::VertexBuffer;
using filament::geometry::SurfaceOrientation;
namespace math = filament::math;

// The attributes declared in Update repeat these types and offsets; a change here needs the same
// change there.
struct Vertex {
    Vec3 position;
    math::short4 frame;  // normal and tangent
    Vec2 uv;
    uint32_t color;
};

// Red lands in the lowest byte, so that the bytes lie in memory as r, g, b, a: opaque red is
// 0xFF0000FF. Values outside 0 to 1 are cut off.
uint32_t Packed(Color color) {
    const auto byte = [](float value) { return uint32_t(Round(std::clamp(value, 0.f, 1.f) * 255)); };
    return byte(color.r) | byte(color.g) << 8 | byte(color.b) << 16 | byte(color.a) << 24;
}

// Everything crosses into a right-handed world later, which turns the third axis of each frame round; the sign of the
// whole quaternion turns it back.
std::vector<math::short4> Frames(const Mesh& mesh, const std::vector<Vec3>& normals,
                                 const std::vector<uint32_t>& indices) {
    SurfaceOrientation::Builder builder;
    builder.vertexCount(normals.size()).normals(reinterpret_cast<const math::float3*>(normals.data()));
    // The mesh's own tangents are taken if there is one for each normal. Otherwise they are worked
    // out from the uvs, which needs the triangles too, and without uvs the frames rest on the
    // normals alone.
    if (mesh.tangents.size() == normals.size()) {
        builder.tangents(reinterpret_cast<const math::float4*>(mesh.tangents.data()));
    } else if (mesh.uvs.size() == normals.size()) {
        builder.positions(reinterpret_cast<const math::float3*>(mesh.positions.data()))
            .uvs(reinterpret_cast<const math::float2*>(mesh.uvs.data()))
            .triangleCount(indices.size() / 3)
            .triangles(reinterpret_cast<const math::uint3*>(indices.data()));
    }
    std::vector<math::short4> frames(normals.size());
    const std::unique_ptr<SurfaceOrientation> orientation(builder.build());
    orientation->getQuats(frames.data(), frames.size());
    for (auto& frame : frames) frame = -frame;
    return frames;
}

}  // namespace

void GpuMesh::Update(bool) {
    const size_t count = mesh_.positions.size();
    std::vector<uint32_t> indices;
    parts_.clear();
    for (const auto& part : mesh_.parts) {
        // Indices left over after the last whole triangle are dropped: of 8, 6 are kept.
        parts_.push_back({indices.size(), part.size() / 3 * 3});
        // An index beyond the last point becomes 0, so neither Frames nor the graphics card reads
        // past the vertices.
        for (size_t i = 0; i < parts_.back().count; i++) indices.push_back(part[i] < count ? part[i] : 0);
    }
    // This stands before the early return, so that users also hear of it when the mesh has become
    // empty.
    vertices_ = nullptr, indices_ = nullptr;
    TellUsers();
    if (count == 0 || indices.empty()) return;

    std::vector<Vec3> normals = mesh_.normals;
    if (normals.size() != count) {
        // The normals are worked out on a copy, which leaves the scene's mesh as it was.
        const Ref<Mesh> smooth = mesh_.Copy();
        smooth->RecalculateNormals();
        normals = smooth->normals;
    }
    const auto frames = Frames(mesh_, normals, indices);
    std::vector<Vertex> vertices(count);
    // Uvs and colours may be fewer than the points: the rest get (0, 0) and opaque white.
    for (size_t i = 0; i < count; i++)
        vertices[i] = {mesh_.positions[i], frames[i], i < mesh_.uvs.size() ? mesh_.uvs[i] : Vec2(0),
                       i < mesh_.colors.size() ? Packed(mesh_.colors[i]) : ~0u};

    using Type = VertexBuffer::AttributeType;
    filament::Engine& engine = Gpu::Engine();
    vertices_ = VertexBuffer::Builder()
                    .vertexCount(uint32_t(count))
                    .bufferCount(1)
                    .attribute(VertexAttribute::POSITION, 0, Type::FLOAT3, offsetof(Vertex, position), sizeof(Vertex))
                    .attribute(VertexAttribute::TANGENTS, 0, Type::SHORT4, offsetof(Vertex, frame), sizeof(Vertex))
                    .normalized(VertexAttribute::TANGENTS)
                    .attribute(VertexAttribute::UV0, 0, Type::FLOAT2, offsetof(Vertex, uv), sizeof(Vertex))
                    .attribute(VertexAttribute::COLOR, 0, Type::UBYTE4, offsetof(Vertex, color), sizeof(Vertex))
                    .normalized(VertexAttribute::COLOR)
                    .build(engine);
    // The library reads the array later, on its own thread, so the array itself is given away and
    // is not to be used after this.
    vertices_->setBufferAt(engine, 0, Handed<VertexBuffer::BufferDescriptor>(std::move(vertices)));
    indices_ = IndexBuffer::Builder()
                   .indexCount(uint32_t(indices.size()))
                   .bufferType(IndexBuffer::IndexType::UINT)
                   .build(engine);
    indices_->setBuffer(engine, Handed<IndexBuffer::BufferDescriptor>(std::move(indices)));
}

filament::Box GpuMesh::Bounds() const {
    // A flat mesh has no extent along one axis; the minimum gives its box some thickness there.
    const Vec3 center = mesh_.Bounds().Center(), half = glm::max(mesh_.Bounds().Extents(), Vec3(1e-4f));
    return {{center.x, center.y, center.z}, {half.x, half.y, half.z}};
}

}  // namespace engine
