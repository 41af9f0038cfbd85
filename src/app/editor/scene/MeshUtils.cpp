#include "app/editor/scene/MeshUtils.h"

#include <algorithm>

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
    if (!facesUp)
        for (size_t i = 0; i + 2 < indices.size(); i += 3) std::swap(indices[i], indices[i + 1]);
    mesh->Changed();
    return mesh;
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
