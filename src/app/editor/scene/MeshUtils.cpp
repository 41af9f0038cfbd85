/*
 * Makes flat meshes from plan outlines, and strips outlines of corners that are only gone to and
 * left again.
 */
#include "app/editor/scene/MeshUtils.h"

#include "document/core/Triangulator.h"

namespace app {

Ref<Mesh> MeshUtils::CreateMeshFromVertices(const std::vector<Vec2>& outline, bool facesUp) {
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
    // Swapping two corners turns the winding of a triangle round, to match the downward normals.
    if (!facesUp)
        for (size_t i = 0; i + 2 < indices.size(); i += 3) std::swap(indices[i], indices[i + 1]);
    mesh->Changed();
    return mesh;
}

// Works as a stack. Of A, B, C, B, D the second B equals the point two places back, so C is
// dropped and A, B, D remain. The loop at the end does the same where the outline closes.
std::vector<Vec2> MeshUtils::WithoutSpikes(const std::vector<Vec2>& outline) {
    std::vector<Vec2> points;
    for (const Vec2 point : outline) {
        const bool comesBack = points.size() > 1 && AlmostEqual(points[points.size() - 2], point);
        comesBack ? points.pop_back() : points.push_back(point);
    }
    while (points.size() > 3 && AlmostEqual(points.back(), points[1])) points.erase(points.begin()), points.pop_back();
    return points;
}

}  // namespace app
