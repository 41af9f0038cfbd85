/*
 * Measures, copies, joins and builds triangle meshes. Vertex lists run in parallel to positions,
 * and each part is a list of indices into them, three to a triangle. A change to the geometry has
 * to keep both in step: Append shifts the incoming indices and pads optional lists, and AddFace
 * adds four vertices with their six indices. Cube and Quad are made of such faces.
 */
#include "engine/scene/Mesh.h"

#include <algorithm>

namespace engine {

const Box& Mesh::Bounds() const {
    // The box is rebuilt only while this flag is set. It covers every position, even one that no
    // triangle uses.
    if (areBoundsOld_) {
        bounds_ = Box();
        for (const Vec3& position : positions) bounds_.Grow(position);
        areBoundsOld_ = false;
    }
    return bounds_;
}

int Mesh::TriangleCount() const {
    size_t count = 0;
    // Divided part by part, so leftover indices don't add up to a triangle: 7 indices count as 2.
    for (const auto& part : parts) count += part.size() / 3;
    return int(count);
}

void Mesh::RecalculateNormals() {
    normals.assign(positions.size(), Vec3(0));
    for (const auto& part : parts)
        for (size_t i = 0; i + 2 < part.size(); i += 3) {
            const Vec3 a = positions[part[i]], b = positions[part[i + 1]], c = positions[part[i + 2]];
            // The cross product is twice the triangle's area long, so large faces weigh more:
            // sides of 2 and 3 at a right angle count 6, sides of 1 and 1 count 1.
            const Vec3 weighted = glm::cross(b - a, c - a);
            for (size_t k = 0; k < 3; k++) normals[part[i + k]] += weighted;
        }
    for (Vec3& normal : normals) {
        const float length = glm::length(normal);
        // A vertex that no triangle uses, or whose faces cancel out, has no direction of its own
        // and points up.
        normal = length > 0 ? normal / length : kUp;
    }
    Changed();
}

Ref<Mesh> Mesh::Copy() const {
    auto copy = Make<Mesh>();
    copy->name = name;
    copy->positions = positions, copy->normals = normals, copy->uvs = uvs, copy->tangents = tangents;
    copy->colors = colors, copy->parts = parts;
    return copy;
}

// A negative `part` keeps the other mesh's parts apart, by their index; otherwise all go into that
// one. `other` must be a different mesh, since its lists are read while this one's grow.
void Mesh::Append(const Mesh& other, const Mat4& place, int part) {
    // Taken before the positions grow: it is the shift for the new indices and the length to which
    // older lists are padded.
    const uint32_t first = uint32_t(positions.size());
    // The inverse transpose keeps normals upright under uneven scale: with x doubled, (1, 1, 0)
    // turns towards (.5, 1, 0). `place` must be invertible for this.
    const glm::mat3 turn(place), normalTurn = glm::transpose(glm::inverse(turn));
    const bool isMirrored = glm::determinant(turn) < 0;
    for (const Vec3& position : other.positions) positions.push_back(Vec3(place * Vec4(position, 1)));
    const auto append = [&](auto& list, const auto& from, auto missing, auto&& change) {
        if (list.empty() && from.empty()) return;
        // If 4 vertices without uvs meet 3 that have them, the 4 get `missing` first and the list
        // ends at 7. The last resize fills up when only this mesh had the list.
        list.resize(first, missing);
        for (const auto& each : from) list.push_back(change(each));
        list.resize(positions.size(), missing);
    };
    const auto same = [](const auto& each) { return each; };
    append(normals, other.normals, kUp, [&](Vec3 normal) { return Normalized(normalTurn * normal); });
    append(uvs, other.uvs, Vec2(0), same);
    append(tangents, other.tangents, Vec4(1, 0, 0, 1),
           [&](Vec4 tangent) { return Vec4(Normalized(turn * Vec3(tangent)), tangent.w); });
    append(colors, other.colors, Color(), same);
    for (size_t i = 0; i < other.parts.size(); i++) {
        const size_t target = part < 0 ? i : size_t(part);
        // Parts skipped over stay empty: part 3 on a mesh with one part leaves 1 and 2 without
        // triangles.
        if (parts.size() <= target) parts.resize(target + 1);
        const auto& from = other.parts[i];
        for (size_t k = 0; k + 2 < from.size(); k += 3) {
            parts[target].push_back(first + from[k]);
            // Mirroring reverses the winding, so 0, 1, 2 is added as 0, 2, 1 and the face keeps
            // its front.
            parts[target].push_back(first + from[k + (isMirrored ? 2 : 1)]);
            parts[target].push_back(first + from[k + (isMirrored ? 1 : 2)]);
        }
    }
    Changed();
}

namespace {

// Seen from where -normal looks: right x up must point against the viewer's direction.
void AddFace(Mesh& mesh, Vec3 center, Vec3 right, Vec3 up) {
    const uint32_t first = uint32_t(mesh.positions.size());
    // Unit long only if `right` and `up` are perpendicular unit vectors. The index order below
    // winds the same way, so RecalculateNormals would give this normal again.
    const Vec3 normal = glm::cross(up, right);
    for (const Vec2 corner : {Vec2(0, 0), Vec2(0, 1), Vec2(1, 1), Vec2(1, 0)}) {
        mesh.positions.push_back(center + right * (corner.x - .5f) + up * (corner.y - .5f));
        mesh.normals.push_back(normal);
        mesh.uvs.push_back(corner);
    }
    for (const uint32_t index : {0, 1, 2, 0, 2, 3}) mesh.parts[0].push_back(first + index);
}

}  // namespace

Ref<Mesh> Mesh::Cube() {
    auto mesh = Make<Mesh>();
    mesh->name = "Cube";
    // The four sides are the front face turned about the vertical axis. Faces share no vertices,
    // 24 in all, so each has its own flat normal and full uv square.
    for (const float angle : {0.f, 90.f, 180.f, 270.f}) {
        const Quat turn = FromEuler(0, angle, 0);
        AddFace(*mesh, turn * Vec3(0, 0, -.5f), turn * kRight, kUp);
    }
    AddFace(*mesh, {0, .5f, 0}, kRight, kForward);
    AddFace(*mesh, {0, -.5f, 0}, kRight, -kForward);
    return mesh;
}

Ref<Mesh> Mesh::Quad() {
    auto mesh = Make<Mesh>();
    mesh->name = "Quad";
    AddFace(*mesh, Vec3(0), kRight, kUp);
    return mesh;
}

}  // namespace engine
