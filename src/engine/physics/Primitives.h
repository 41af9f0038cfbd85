#pragma once

#include "engine/scene/Material.h"
#include "engine/scene/SceneObject.h"

namespace engine {

enum class Primitive {
    Cube,  // 1 x 1 x 1 around the origin, each face with the whole texture
    Quad,  // 1 x 1 in x and y, seen from -z
    Plane  // 1 x 1 in x and z, seen from above
};

// A simple body that is drawn and can be hit. All of a kind share their mesh.
Ref<SceneObject> CreatePrimitive(Primitive kind, std::string name, SceneObject* parent = nullptr,
                                 Ref<Material> material = nullptr);

}  // namespace engine
