#include "app/editor/scene/MeshUtils.h"

#include <algorithm>

#include "document/core/Triangulator.h"
#include "engine/scene/Renderers.h"

namespace app {

Ref<Mesh> MeshUtils::FromOutline(const std::vector<Vec2>& outline, bool facesUp) {
    auto mesh = Make<Mesh>();
    for (const Vec2 point : outline) {
        mesh->positions.emplace_back(point.x, 0, point.y);
        mesh->uvs.push_back(point);
    }
    mesh->normals.assign(outline.size(), facesUp ? kUp : -kUp);
    // Clockwise in the plan is what is seen from above.
    const auto triangles = document::Triangulate(outline);
    auto& indices = mesh->parts[0];
    indices.assign(triangles.begin(), triangles.end());
    if (!facesUp)
        for (size_t i = 0; i + 2 < indices.size(); i += 3) std::swap(indices[i], indices[i + 1]);
    mesh->Changed();
    return mesh;
}

Ref<Mesh> MeshUtils::FromTriangles(const std::vector<Vec3>& vertices, const std::vector<std::array<int, 3>>& triangles,
                                   const std::vector<Vec2>& uvs) {
    auto mesh = Make<Mesh>();
    for (const auto& triangle : triangles) {
        const Vec3 a = vertices[size_t(triangle[0])], b = vertices[size_t(triangle[1])],
                   c = vertices[size_t(triangle[2])];
        const Vec3 normal = Normalized(glm::cross(b - a, c - a));
        for (const int corner : triangle) {
            mesh->parts[0].push_back(uint32_t(mesh->positions.size()));
            mesh->positions.push_back(vertices[size_t(corner)]);
            mesh->uvs.push_back(uvs[size_t(corner)]);
            mesh->normals.push_back(normal);
        }
    }
    mesh->Changed();
    return mesh;
}

Ref<Mesh> MeshUtils::Combined(SceneObject& root) {
    auto all = Make<Mesh>();
    const Mat4 toRoot = glm::inverse(root.WorldMatrix());
    for (const MeshRenderer* renderer : root.GetAllBelow<MeshRenderer>())
        if (const auto mesh = renderer->SharedMesh()) all->Append(*mesh, toRoot * renderer->Owner().WorldMatrix(), 0);
    all->Changed();
    return all;
}

std::vector<Vec2> MeshUtils::WithoutLoops(const std::vector<Vec2>& outline) {
    std::vector<Vec2> points;
    for (const Vec2 point : outline) {
        const auto same =
            std::find_if(points.rbegin(), points.rend(), [&](Vec2 each) { return AlmostEqual(each, point); });
        if (same != points.rend()) points.erase(same.base() - 1, points.end());
        points.push_back(point);
    }
    return points;
}

}  // namespace app
