/*
 * Builds simple objects from three meshes that are made at the first call and then shared, so a
 * change to one mesh shows in every object of that kind. The order in the array must follow the
 * enum, whose value is the index.
 */
#include "engine/physics/Primitives.h"

#include "engine/physics/Colliders.h"
#include "engine/scene/Renderers.h"

namespace engine {

namespace {

Ref<Mesh> MakeMesh(Primitive kind) {
    auto mesh = kind == Primitive::Cube ? Mesh::Cube() : Mesh::Quad();
    if (kind != Primitive::Plane) return mesh;
    // Laid down, to the last digit: what was seen from -z is seen from above.
    const auto lay = [](auto& v) { v.z = std::exchange(v.y, -v.z); };
    // Turns (x, y, z) into (x, -z, y): the normal (0, 0, -1) becomes (0, 1, 0).
    for (Vec3& position : mesh->positions) lay(position);
    for (Vec3& normal : mesh->normals) lay(normal);
    for (Vec4& tangent : mesh->tangents) lay(tangent);
    mesh->Changed();
    return mesh;
}

}  // namespace

Ref<SceneObject> CreatePrimitive(Primitive kind, std::string name, SceneObject* parent, Ref<Material> material) {
    static auto* meshes =
        new Ref<Mesh>[3] { MakeMesh(Primitive::Cube), MakeMesh(Primitive::Quad), MakeMesh(Primitive::Plane) };
    const auto& mesh = meshes[int(kind)];
    auto object = SceneObject::Create(std::move(name), parent);
    object->Add<MeshRenderer>(mesh, material ? material : Make<Material>());
    if (kind == Primitive::Cube) object->Add<BoxCollider>();
    else object->Add<MeshCollider>();
    return object;
}

}  // namespace engine
