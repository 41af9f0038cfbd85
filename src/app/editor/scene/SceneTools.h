#pragma once

#include "app/state/IDomainController.h"
#include "engine/physics/Colliders.h"
#include "engine/scene/Renderers.h"

namespace app {

// The controller that shows a domain object on this scene object; none once it is disposed.
inline IDomainController* GetDomainController(const SceneObject& object) {
    IDomainController* controller = object.Get<IDomainController>();
    return controller && !controller->IsDisposed() ? controller : nullptr;
}

// The object's collider as if it stood unturned at the origin, in its size in the world; an empty box without one.
inline Box GetColliderBounds(const SceneObject& object) {
    const Collider* collider = object.Get<Collider>();
    return collider ? collider->LocalBounds().Transformed(Placement(Vec3(0), kNoTurn, object.WorldScale())) : Box();
}

// Makes the object show meshes that can be hit. It keeps both when it has them.
inline void AddMeshParts(SceneObject& object, int layer) {
    object.GetOrAdd<MeshRenderer>();
    object.GetOrAdd<MeshCollider>();
    object.SetLayer(layer);
}
inline void SetMesh(SceneObject& object, const Ref<Mesh>& mesh) {
    object.Get<MeshRenderer>()->SetSharedMesh(mesh);
    object.Get<MeshCollider>()->SetSharedMesh(mesh);
}

}  // namespace app
