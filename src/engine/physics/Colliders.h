#pragma once

#include <memory>

#include "engine/physics/Convex.h"
#include "engine/scene/Component.h"
#include "engine/scene/Mesh.h"

struct btDbvtNode;

namespace engine {

struct MeshTriangles;

// Makes its object solid for rays, sweeps and walkers, whether it is drawn or not. It follows its object's place at
// once and takes part while it is active.
class Collider : public Component {
public:
    virtual Box LocalBounds() const = 0;
    // Right in the statement after anything above it was moved.
    Box WorldBounds() const { return LocalBounds().Transformed(Owner().WorldMatrix()); }

    void Created() override;
    void ActiveChanged() override;
    void Moved() override { PlaceChanged(); }

    // ---- For the searches ----
    // Where a line between two points in the object's own space first comes in, or also out when `both` sides count.
    struct Entry {
        float share = 1;  // of the line
        Vec3 normal{0};
    };
    virtual bool Meets(Vec3 from, Vec3 to, bool both, Entry& entry) const = 0;
    // The same for the mesh that the object draws, where a simpler shape stands for it.
    virtual bool MeetsDrawn(Vec3 from, Vec3 to, bool both, Entry& entry) const { return Meets(from, to, both, entry); }
    // The boxes and triangles in the world that can reach into an area.
    virtual void ForEachBody(const Box& area, const std::function<void(const ConvexBody&)>& action) const = 0;
    // The inverse of the world matrix that the last search used.
    const Mat4& ToLocalSpace() const { return toLocal_; }
    // In order of creation: decides between equal distances.
    int64_t Number() const { return number_; }

protected:
    // The bounds or the place are no longer what they were.
    void PlaceChanged();

private:
    friend class CollisionTree;

    btDbvtNode* node_ = nullptr;  // in the tree, while there is something to hit
    bool isOld_ = false;          // the tree knows an earlier place
    Mat4 toLocal_{1};
    int64_t number_ = 0;
};

class BoxCollider : public Collider {
public:
    // Without a box: as large as the mesh that the object draws.
    BoxCollider() = default;
    explicit BoxCollider(const Box& box) : box_(box) {}

    void SetLocalBounds(const Box& box) { box_ = box, PlaceChanged(); }

    void Created() override;
    Box LocalBounds() const override { return box_; }
    void CopyTo(SceneObject& target) const override;
    bool Meets(Vec3 from, Vec3 to, bool both, Entry& entry) const override;
    bool MeetsDrawn(Vec3 from, Vec3 to, bool both, Entry& entry) const override;
    void ForEachBody(const Box& area, const std::function<void(const ConvexBody&)>& action) const override;

private:
    Box box_;
    mutable std::shared_ptr<MeshTriangles> drawn_;
};

// Follows every change of its mesh. What a search needs of a mesh is made once for all its colliders, when a ray first
// comes near one.
class MeshCollider : public Collider {
public:
    // Without a mesh: the one that the object draws.
    explicit MeshCollider(Ref<Mesh> mesh = nullptr) : mesh_(std::move(mesh)) {}

    Ref<Mesh> SharedMesh() const { return mesh_; }
    void SetSharedMesh(Ref<Mesh> mesh) { mesh_ = std::move(mesh), PlaceChanged(); }

    void Created() override;
    Box LocalBounds() const override { return mesh_ ? mesh_->Bounds() : Box(); }
    void CopyTo(SceneObject& target) const override;
    bool Meets(Vec3 from, Vec3 to, bool both, Entry& entry) const override;
    void ForEachBody(const Box& area, const std::function<void(const ConvexBody&)>& action) const override;

private:
    friend class CollisionTree;

    Ref<Mesh> mesh_;
    int version_ = -1;  // of the mesh whose bounds the tree knows
    mutable std::shared_ptr<MeshTriangles> triangles_;
};

}  // namespace engine
