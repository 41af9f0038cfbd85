#include "engine/physics/CollisionTree.h"

namespace engine {

CollisionTree& CollisionTree::Instance() {
    static auto* tree = new CollisionTree();
    return *tree;
}

void CollisionTree::Add(Collider& collider) {
    collider.isOld_ = true;
    old_.insert(&collider);
    if (auto* mesh = dynamic_cast<MeshCollider*>(&collider)) meshes_.insert(mesh);
}

void CollisionTree::Remove(Collider& collider) {
    if (collider.node_) tree_.remove(collider.node_);
    collider.node_ = nullptr;
    old_.erase(&collider);
    if (auto* mesh = dynamic_cast<MeshCollider*>(&collider)) meshes_.erase(mesh);
}

void CollisionTree::Update() {
    if (Mesh::Changes() != meshChanges_) {
        meshChanges_ = Mesh::Changes();
        for (MeshCollider* collider : meshes_)
            if (collider->mesh_ && collider->mesh_->Version() != collider->version_) collider->PlaceChanged();
    }
    if (old_.empty()) return;
    for (Collider* collider : old_) {
        collider->isOld_ = false;
        if (auto* mesh = dynamic_cast<MeshCollider*>(collider); mesh && mesh->mesh_)
            mesh->version_ = mesh->mesh_->Version();
        const Box bounds = collider->WorldBounds();
        const Mat4& matrix = collider->Owner().WorldMatrix();
        // What has no volume left in one direction can't be turned back into its own space: nothing hits it.
        const bool isThere =
            !bounds.IsEmpty() && std::isfinite(glm::dot(bounds.min, bounds.max)) && glm::determinant(matrix) != 0;
        if (!isThere) {
            if (collider->node_) tree_.remove(collider->node_);
            collider->node_ = nullptr;
            continue;
        }
        collider->toLocal_ = glm::inverse(matrix);
        btDbvtVolume volume = btDbvtVolume::FromMM(ToBullet(bounds.min), ToBullet(bounds.max));
        if (collider->node_) tree_.update(collider->node_, volume);
        else collider->node_ = tree_.insert(volume, collider);
    }
    tree_.optimizeIncremental(int(old_.size()));
    old_.clear();
}

Box CollisionTree::Bounds() {
    Update();
    if (!tree_.m_root) return {};
    return {FromBullet(tree_.m_root->volume.Mins()), FromBullet(tree_.m_root->volume.Maxs())};
}

}  // namespace engine
