#include "app/editor/scene/PlanDrawing.h"

#include <algorithm>

#include "document/core/Triangulator.h"
#include "engine/physics/Colliders.h"

namespace app {

namespace {

// Metres between two shapes that lie on each other: as much as a camera far above still tells apart.
constexpr float kLayer = .0005f;
// Metres that a line of one interface unit covers at most.
constexpr float kWidest = .016f;

// Opaque and translucent shapes.
const std::vector<Ref<Material>>& Inks() {
    static auto* inks =
        new std::vector<Ref<Material>>{Make<Material>("Unlit/Drawing"), Make<Material>("Unlit/Drawing")};
    (*inks)[1]->SetBlendMode(Material::Blend::Fade);
    return *inks;
}

}  // namespace

Ref<Mesh> PlanDrawing::Empty() {
    auto mesh = Make<Mesh>();
    mesh->parts.resize(2);
    return mesh;
}

void PlanDrawing::Begin(Color color) {
    if (color != std::exchange(last_, color)) height_ += kLayer;
}

uint32_t PlanDrawing::Add(Vec2 point, Vec2 toEdge, Color color) {
    mesh_->positions.emplace_back(point.x, height_, point.y);
    mesh_->uvs.push_back(toEdge);
    mesh_->colors.push_back(color);
    return uint32_t(mesh_->positions.size() - 1);
}

void PlanDrawing::Area(const std::vector<Vec2>& outline, Color color) {
    Begin(color);
    const auto first = uint32_t(mesh_->positions.size());
    for (const Vec2 point : outline) Add(point, Vec2(0), color);
    for (const int corner : document::Triangulate(outline)) Triangles(color).push_back(first + uint32_t(corner));
}

void PlanDrawing::Line(const std::vector<Vec2>& points, Color color, float width, bool isClosed) {
    const size_t count = points.size(), pieces = isClosed ? count : count - 1;
    if (count < 2) return;
    Begin(color);
    const auto leftOf = [&](size_t from) {
        const Vec2 way = Normalized(points[(from + 1) % count] - points[from % count]);
        return Vec2(-way.y, way.x);
    };
    const auto first = uint32_t(mesh_->positions.size());
    for (size_t i = 0; i <= pieces; i++) {
        const Vec2 before = leftOf(i > 0 || isClosed ? i + count - 1 : i),
                   after = i < pieces || isClosed ? leftOf(i) : before;
        const Vec2 middle = Normalized(before + after);
        // A sharp corner isn't drawn out to its point.
        const Vec2 toEdge = middle * (width / 2 / std::max(glm::dot(middle, after), .4f));
        Add(points[i % count], toEdge, color), Add(points[i % count], -toEdge, color);
    }
    for (uint32_t at = first; at < first + uint32_t(pieces) * 2; at += 2)
        for (const uint32_t corner : {0, 2, 1, 1, 2, 3}) Triangles(color).push_back(at + corner);
}

Ref<Mesh> PlanDrawing::TakeMesh() {
    const Ref<Mesh> mesh = std::exchange(mesh_, Empty());
    height_ = 0;
    mesh->normals.assign(mesh->positions.size(), kUp);
    mesh->Changed();
    return mesh;
}

void PlanDrawing::Show(const Ref<Mesh>& mesh, SceneObject& object) {
    auto* renderer = object.GetOrAdd<MeshRenderer>();
    if (renderer->SharedMaterials().empty()) {
        renderer->SetShadows(ShadowMode::Off);
        renderer->SetSharedMaterials(Inks());
    }
    renderer->SetSharedMesh(mesh);
    if (auto* collider = object.Get<MeshCollider>()) collider->SetSharedMesh(mesh);
}

void PlanDrawing::SetUnit(float metres) {
    if (metres == std::exchange(unit_, metres)) return;
    // From far away, lines get thinner with what they belong to, as far as one sees them well.
    const float stroke = std::clamp(kWidest, metres * .6f, metres);
    for (const auto& ink : Inks()) ink->SetFloat("_Stroke", stroke);
}

}  // namespace app
