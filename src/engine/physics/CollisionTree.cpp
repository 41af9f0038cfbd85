/*
 * Keeps a Bullet tree of bounding boxes in step with colliders that come, go and move. Changes are
 * at first only noted in a set; the costly part, new bounds and a new inverse matrix, is done in
 * BringUpToDate, for up to a hundred at the end of a frame or for the whole set before a search.
 * Remove acts on the tree at once, since the tree and the sets hold bare pointers.
 */
#include "engine/physics/CollisionTree.h"

#include <algorithm>

#include "engine/base/Frame.h"

namespace engine {

namespace {

// So many are brought up to date after each frame, that the first touch of a home needn't wait for all of them.
constexpr size_t kInFrame = 100;

}  // namespace

CollisionTree::CollisionTree()
    : settling_(Frame::On(Frame::Phase::End).Subscribe([this] { BringUpToDate(kInFrame); })) {}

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

// A mesh can change while its collider stays where it is, so versions are compared, but only once
// the count of all mesh changes differs from the last one seen.
void CollisionTree::Update() {
    if (Mesh::Changes() != meshChanges_) {
        meshChanges_ = Mesh::Changes();
        for (MeshCollider* collider : meshes_)
            if (collider->mesh_ && collider->mesh_->Version() != collider->version_) collider->PlaceChanged();
    }
    BringUpToDate(old_.size());
}

void CollisionTree::BringUpToDate(size_t most) {
    const size_t count = std::min(most, old_.size());
    for (size_t i = 0; i < count; i++) {
        Collider* collider = *old_.begin();
        old_.erase(old_.begin());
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
        // The searches carry their lines into the collider's space with it; the test above makes
        // sure that an inverse exists.
        collider->toLocal_ = glm::inverse(matrix);
        btDbvtVolume volume = btDbvtVolume::FromMM(ToBullet(bounds.min), ToBullet(bounds.max));
        if (collider->node_) tree_.update(collider->node_, volume);
        else collider->node_ = tree_.insert(volume, collider);
    }
    // One step of rebalancing for each collider handled, in place of a rebuilt tree.
    if (count > 0) tree_.optimizeIncremental(int(count));
}

Box CollisionTree::Bounds() {
    Update();
    if (!tree_.m_root) return {};
    return {FromBullet(tree_.m_root->volume.Mins()), FromBullet(tree_.m_root->volume.Maxs())};
}

}  // namespace engine
