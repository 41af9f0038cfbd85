/*
 * Gathers the triangle edges that would read as lines from one fixed direction and turns them into
 * thin flat quads. Trace() works in world space and may run for several renderers, each adding to
 * the same mesh and triangle list. Show() then moves that list into the mesh and puts one object
 * in the scene, so it comes after the last Trace().
 */
#include "app/editor/scene/EdgeLines.h"

#include <algorithm>
#include <array>
#include <map>

#include "app/editor/scene/PlanLook.h"

namespace app {

namespace {

// Dividing by kSame turns a coordinate into whole steps of .2 mm: .5 becomes 2500.
constexpr float kSame = .0002f, kApart = .0015f;  // metres: between two points; from a model to its lines
// As angles: a triangle turned about 81 degrees or more from the camera is left out, and normals
// more than about 41 degrees apart make a crease.
constexpr float kFacing = .15f, kCrease = .75f;   // cosines

struct Edge {
    Vec3 from, to;
    Vec3 normal;  // of the first triangle along it
    enum { Outline, Crease, Smooth } kind = Outline;
};

std::array<int, 3> Rounded(Vec3 point) {
    const glm::ivec3 steps = glm::round(point / kSame);
    return {steps.x, steps.y, steps.z};
}

}  // namespace

EdgeLines::~EdgeLines() {
    if (object_) object_->Destroy();
}

// Of the triangles that face the camera: where one has no neighbour, or meets it at an angle.
void EdgeLines::Trace(const MeshRenderer& renderer) {
    const Ref<Mesh> mesh = renderer.SharedMesh();
    if (!mesh || !renderer.IsActive() || renderer.Shadows() == ShadowMode::Only) return;
    std::vector<Vec3> points;
    for (const Vec3 point : mesh->positions) points.push_back(renderer.Owner().ToWorld(point));
    // A mirroring matrix reverses the order of the corners, which would turn the computed normals
    // round.
    const float winding = glm::determinant(renderer.Owner().WorldMatrix()) < 0 ? -1 : 1;

    std::map<std::pair<std::array<int, 3>, std::array<int, 3>>, Edge> edges;
    for (const auto& part : mesh->parts)
        for (size_t at = 0; at + 2 < part.size(); at += 3) {
            const std::array corners{points[part[at]], points[part[at + 1]], points[part[at + 2]]};
            const Vec3 across = glm::cross(corners[1] - corners[0], corners[2] - corners[0]) * winding;
            // Multiplying by the length instead of dividing also drops triangles without area (0
            // <= 0), which normalize() below couldn't handle.
            if (-glm::dot(across, forward_) <= kFacing * glm::length(across)) continue;
            for (size_t i = 0; i < 3; i++) {
                const Edge edge{corners[i], corners[(i + 1) % 3], glm::normalize(across)};
                const auto a = Rounded(edge.from), b = Rounded(edge.to);
                if (a == b) continue;
                // Two neighbours usually run along their common edge in opposite directions; the
                // sorted key lets them meet.
                const auto [known, isNew] = edges.try_emplace(std::minmax(a, b), edge);
                const bool isBent = glm::dot(known->second.normal, edge.normal) < kCrease;
                if (!isNew) known->second.kind = isBent ? Edge::Crease : Edge::Smooth;
            }
        }
    for (const auto& [ends, edge] : edges) {
        const Vec3 outwards = Normalized(glm::cross(forward_, edge.to - edge.from)) * (width_ * winding);
        // An outline lies beside its surface and just behind: a surface that goes on in the same plane hides it.
        if (edge.kind == Edge::Outline) AddLine(edge.from + forward_ * kApart, edge.to - edge.from, outwards);
        // A crease lies on visible surfaces, so its line is lifted towards the camera, and half a
        // width back centres it on the edge.
        if (edge.kind == Edge::Crease)
            AddLine(edge.from - forward_ * kApart - outwards / 2.f, edge.to - edge.from, outwards);
    }
}

void EdgeLines::AddLine(Vec3 corner, Vec3 along, Vec3 across) {
    // Swapping the sides reverses the winding, so that each quad faces the camera.
    if (glm::dot(glm::cross(along, across), forward_) > 0) std::swap(along, across);
    const auto first = uint32_t(mesh_->positions.size());
    mesh_->positions.insert(mesh_->positions.end(), {corner, corner + along, corner + along + across, corner + across});
    for (const uint32_t each : {0, 1, 2, 0, 2, 3}) triangles_.push_back(first + each);
}

void EdgeLines::Show(int layer) {
    if (triangles_.empty()) return;
    mesh_->parts = {std::move(triangles_)};
    mesh_->normals.assign(mesh_->positions.size(), -forward_);
    mesh_->Changed();
    static const auto* ink = new Ref<Material>(Make<Material>("Unlit/Color"));
    (*ink)->SetMainColor(PlanLook::OpeningLine);
    object_ = SceneObject::Create("EdgeLines");
    object_->SetLayer(layer);
    object_->Add<MeshRenderer>(mesh_, *ink)->SetShadows(ShadowMode::Off);
}

}  // namespace app
