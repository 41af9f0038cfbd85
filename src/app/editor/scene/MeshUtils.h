#pragma once

#include <array>
#include <vector>

#include "engine/scene/Mesh.h"
#include "engine/scene/SceneObject.h"

namespace app {

using namespace engine;

// Flat shapes of the plan as meshes. Their textures run on in metres, from one shape to the next.
struct MeshUtils {
    // What an outline encloses, at height 0 of its object: (x, 0, y). Seen from above, or else from below.
    static Ref<Mesh> CreateMeshFromVertices(const std::vector<Vec2>& outline, bool facesUp = true);
    // Where the outline goes to a corner and comes back the same way, both are left out.
    static std::vector<Vec2> WithoutSpikes(const std::vector<Vec2>& outline);
};

}  // namespace app
