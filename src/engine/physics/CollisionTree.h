/*
 * Finds the colliders whose bounds a line or an area touches, with a Bullet tree of boxes. Both
 * searches call Update before they walk the tree, then hand the collider of each leaf they reach
 * to the action. The bounds are only a first sieve, so an exact test is the action's work. An
 * action mustn't remove colliders, since that changes the tree while it is walked.
 */
#pragma once

#include <BulletCollision/BroadphaseCollision/btDbvt.h>

#include <unordered_set>

#include "engine/physics/Colliders.h"

namespace engine {

inline btVector3 ToBullet(Vec3 v) { return {v.x, v.y, v.z}; }
inline Vec3 FromBullet(const btVector3& v) { return {v.x(), v.y(), v.z()}; }

// The active colliders by where they are. Catches up with what was moved before it answers.
class CollisionTree {
public:
    static CollisionTree& Instance();

    void Add(Collider& collider);
    void Remove(Collider& collider);
    // In a set, so that ten moves between two searches cost one update.
    void PlaceChanged(Collider& collider) { old_.insert(&collider); }

    // All that can be hit lies in it.
    Box Bounds();
    // Calls action(collider, from, to), in the collider's own space, for each whose bounds a line touches.
    template <class Action>
    void ForEachOnLine(Vec3 from, Vec3 to, const Action& action) {
        struct Visitor : btDbvt::ICollide {
            const Action& action;
            Vec3 from, to;
            Visitor(const Action& action, Vec3 from, Vec3 to) : action(action), from(from), to(to) {}
            void Process(const btDbvtNode* leaf) {
                Collider& collider = *static_cast<Collider*>(leaf->data);
                action(collider, Vec3(collider.toLocal_ * Vec4(from, 1)), Vec3(collider.toLocal_ * Vec4(to, 1)));
            }
        } visitor(action, from, to);
        Update();
        const Vec3 way = to - from;
        btVector3 inverse;
        unsigned int signs[3];
        for (int axis = 0; axis < 3; axis++) {
            // The direction isn't normalized, so the line runs from 0 to 1, and 1 is the limit
            // passed below. An axis without motion gets a huge number in place of a division by
            // zero.
            inverse[axis] = way[axis] == 0 ? BT_LARGE_FLOAT : 1 / way[axis];
            signs[axis] = inverse[axis] < 0;
        }
        const btVector3 none(0, 0, 0);
        tree_.rayTestInternal(tree_.m_root, ToBullet(from), ToBullet(to), inverse, signs, 1, none, none, stack_,
                              visitor);
    }
    template <class Action>
    void ForEachIn(const Box& area, const Action& action) {
        struct Visitor : btDbvt::ICollide {
            const Action& action;
            explicit Visitor(const Action& action) : action(action) {}
            void Process(const btDbvtNode* leaf) { action(*static_cast<Collider*>(leaf->data)); }
        } visitor(action);
        Update();
        tree_.collideTV(tree_.m_root, btDbvtVolume::FromMM(ToBullet(area.min), ToBullet(area.max)), visitor);
    }

private:
    CollisionTree();
    void Update();
    void BringUpToDate(size_t most);

    btDbvt tree_;
    // Kept so that its memory serves the next line too; an action therefore mustn't start a line
    // search of its own.
    btAlignedObjectArray<const btDbvtNode*> stack_;
    std::unordered_set<Collider*> old_;
    std::unordered_set<MeshCollider*> meshes_;
    int64_t meshChanges_ = 0;
    Subscription settling_;
};

}  // namespace engine
