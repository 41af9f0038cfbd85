/*
 * Tests segments against boxes and mesh triangles, and hands out the same shapes as convex bodies
 * for other tests. Meets and MeetsDrawn work in the owner's own space and report a hit as a share
 * of the way, 0 at its start and 1 at its end; ForEachBody gives its points in world space. Mesh
 * triangles live in Bullet search trees that colliders of one mesh share through ShapeOf, which
 * replaces them when the mesh has a new version. Colliders also tell CollisionTree when they
 * become active, inactive or move.
 */
#include "engine/physics/Colliders.h"

#include <BulletCollision/CollisionShapes/btBvhTriangleMeshShape.h>
#include <BulletCollision/CollisionShapes/btTriangleIndexVertexArray.h>
#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>

#include <unordered_map>

#include "engine/physics/CollisionTree.h"
#include "engine/scene/Renderers.h"

namespace engine {

// ---- Triangles -------------------------------------------------------------------------------------------------

// One version of a mesh, sorted for the search. It keeps copies: the mesh's lists may be rewritten at any time.
struct MeshTriangles {
    WeakRef<Mesh> mesh;  // a new mesh may lie where another one was
    int version;
    std::vector<Vec3> points;
    std::vector<int> corners;
    // Points into the two lists above, as the shape points to this. The order of the members lets
    // the shape go first, and the whole must stay where it was built.
    btTriangleIndexVertexArray lists;
    std::optional<btBvhTriangleMeshShape> shape;  // none without triangles

    bool AreOf(const Mesh& other) const { return mesh == &other && version == other.Version(); }

    explicit MeshTriangles(Mesh& mesh) : mesh(&mesh), version(mesh.Version()), points(mesh.positions) {
        const auto isGood = [&](uint32_t corner) {
            // The range is checked before the point is read. One sum tests all three coordinates,
            // as an infinite or NaN one makes it not finite.
            return corner < points.size() && std::isfinite(points[corner].x + points[corner].y + points[corner].z);
        };
        // Triangles with a bad corner are left out one by one, and so are one or two corners left
        // over at the end of a part: 7 corners give at most 2 triangles.
        for (const auto& part : mesh.parts)
            for (size_t i = 0; i + 2 < part.size(); i += 3)
                if (isGood(part[i]) && isGood(part[i + 1]) && isGood(part[i + 2]))
                    corners.insert(corners.end(), {int(part[i]), int(part[i + 1]), int(part[i + 2])});
        if (corners.empty()) return;
        // Bullet keeps these addresses instead of copying, so neither list may change after this.
        btIndexedMesh list;
        list.m_numTriangles = int(corners.size() / 3);
        list.m_triangleIndexBase = reinterpret_cast<const unsigned char*>(corners.data());
        list.m_triangleIndexStride = 3 * sizeof(int);
        list.m_numVertices = int(points.size());
        list.m_vertexBase = reinterpret_cast<const unsigned char*>(points.data());
        list.m_vertexStride = sizeof(Vec3);
        lists.addIndexedMesh(list);
        // From 2,097,152 triangles on, the tree is built uncompressed.
        shape.emplace(&lists, list.m_numTriangles < 1 << 21);  // its compressed tree counts no further
    }
};

namespace {

using Triangles = std::shared_ptr<MeshTriangles>;

// What is known of meshes, as long as a collider holds it. None without triangles.
std::optional<btBvhTriangleMeshShape>& ShapeOf(const Ref<Mesh>& mesh, Triangles& held) {
    static auto* known = new std::unordered_map<const Mesh*, std::weak_ptr<MeshTriangles>>();
    // The usual case: what the collider holds still fits the mesh, and the shared map isn't
    // touched.
    if (!held || !held->AreOf(*mesh)) {
        // Entries don't keep triangles alive. Those that no collider holds any more are swept out
        // once there are more than 1000, before a reference into the map is taken.
        if (known->size() > 1000) std::erase_if(*known, [](const auto& each) { return each.second.expired(); });
        auto& shared = (*known)[mesh.Get()];
        held = shared.lock();
        // The entry may be of an older version or of a former mesh at the same address, so it is
        // checked too. Colliders that hold the old triangles keep them until they ask again.
        if (!held || !held->AreOf(*mesh)) shared = held = std::make_shared<MeshTriangles>(*mesh);
    }
    return held->shape;
}

bool Meet(std::optional<btBvhTriangleMeshShape>& shape, Vec3 from, Vec3 to, bool both, Collider::Entry& entry) {
    struct Nearest : btTriangleRaycastCallback {
        using btTriangleRaycastCallback::btTriangleRaycastCallback;
        btVector3 normal{0, 0, 0};
        btScalar reportHit(const btVector3& hitNormal, btScalar share, int, int) override {
            normal = hitNormal;
            // The returned share becomes Bullet's new limit, so only nearer triangles are reported
            // afterwards and the last normal kept belongs to the nearest hit.
            return share;
        }
    } nearest(ToBullet(from), ToBullet(to), both ? 0 : btTriangleRaycastCallback::kF_FilterBackfaces);
    if (!shape) return false;
    shape->performRaycast(&nearest, ToBullet(from), ToBullet(to));
    // The limit starts at 1, so 1 means that nothing was hit. A triangle exactly at the end of the
    // way doesn't count.
    if (nearest.m_hitFraction >= 1) return false;
    entry.share = nearest.m_hitFraction;
    entry.normal = FromBullet(nearest.normal);
    return true;
}

}  // namespace

void Collider::Created() {
    static int64_t created = 0;
    // Numbers begin at 1 and rise in the order of creation.
    number_ = ++created;
    WatchMoves();
}

void Collider::ActiveChanged() {
    if (IsActive()) CollisionTree::Instance().Add(*this);
    else CollisionTree::Instance().Remove(*this);
}

void Collider::PlaceChanged() {
    // Several moves in a row are reported once, until the mark is cleared. An inactive collider
    // isn't in the tree and has nothing to report.
    if (isOld_ || !IsActive()) return;
    isOld_ = true;
    CollisionTree::Instance().PlaceChanged(*this);
}

// ---- Boxes -----------------------------------------------------------------------------------------------------

void BoxCollider::Created() {
    Collider::Created();
    const auto* renderer = Owner().Get<MeshRenderer>();
    // A box that was given stays; only an empty one takes the mesh's bounds.
    if (box_.IsEmpty() && renderer && renderer->SharedMesh()) box_ = renderer->SharedMesh()->Bounds();
}

void BoxCollider::CopyTo(SceneObject& target) const { target.Add<BoxCollider>(box_)->SetEnabled(IsEnabled()); }

bool BoxCollider::Meets(Vec3 from, Vec3 to, bool both, Entry& entry) const {
    // Each axis narrows the part of the way that lies between its two walls, from `in` to `out`.
    // The starting values lie outside 0 to 1, so a start inside leaves `in` negative and an end
    // inside leaves `out` above 1. For a box from 0 to 1 and a way along x from -1 to 3, they
    // become 0.25 and 0.5, and the hit is at 0.25.
    float in = -1, out = 2;
    int inAxis = 0, outAxis = 0;
    const Vec3 way = to - from;
    for (int axis = 0; axis < 3; axis++) {
        // A way along the walls never crosses them, and dividing by it would fail. It either
        // misses the box altogether or this axis sets no limit.
        if (way[axis] == 0) {
            if (from[axis] < box_.min[axis] || from[axis] > box_.max[axis]) return false;
            continue;
        }
        float near = (box_.min[axis] - from[axis]) / way[axis], far = (box_.max[axis] - from[axis]) / way[axis];
        if (near > far) std::swap(near, far);
        if (near > in) in = near, inAxis = axis;
        if (far < out) out = far, outAxis = axis;
    }
    // The axes have no stretch in common, or the box lies behind the start or beyond the end.
    if (in > out || out < 0 || in > 1) return false;
    const bool isInside = in < 0;
    // From inside only the far wall can be hit, and only if both sides count and the way reaches
    // it. A way of no length inside the box ends here too.
    if (isInside && (!both || out > 1)) return false;
    const int axis = isInside ? outAxis : inAxis;
    entry.share = isInside ? out : in;
    entry.normal = Vec3(0);
    // The normal points against the way, so a wall hit from inside has one that points inwards.
    entry.normal[axis] = way[axis] > 0 ? -1.f : 1.f;
    return true;
}

bool BoxCollider::MeetsDrawn(Vec3 from, Vec3 to, bool both, Entry& entry) const {
    const auto* renderer = Owner().Get<MeshRenderer>();
    const Ref<Mesh> mesh = renderer ? renderer->SharedMesh() : nullptr;
    // Without a drawn mesh the box itself has to do.
    if (!mesh) return Meets(from, to, both, entry);
    return Meet(ShapeOf(mesh, drawn_), from, to, both, entry);
}

void BoxCollider::ForEachBody(const Box&, const std::function<void(const ConvexBody&)>& action) const {
    const Mat4& matrix = Owner().WorldMatrix();
    auto corners = box_.Corners();
    for (Vec3& corner : corners) corner = Vec3(matrix * Vec4(corner, 1));
    // The matrix's columns are the box's axes in the world. Normals come from cross products of
    // these edges, so they stay perpendicular to the faces when the scale is uneven. They aren't
    // of unit length.
    const Vec3 edges[] = {Vec3(matrix[0]), Vec3(matrix[1]), Vec3(matrix[2])};
    const Vec3 normals[] = {glm::cross(edges[1], edges[2]), glm::cross(edges[2], edges[0]),
                            glm::cross(edges[0], edges[1])};
    action({corners, normals, edges});
}

// ---- Meshes ----------------------------------------------------------------------------------------------------

void MeshCollider::Created() {
    Collider::Created();
    // As with boxes, the renderer's mesh is taken only when none was given.
    if (const auto* renderer = Owner().Get<MeshRenderer>(); !mesh_ && renderer) mesh_ = renderer->SharedMesh();
}

void MeshCollider::CopyTo(SceneObject& target) const { target.Add<MeshCollider>(mesh_)->SetEnabled(IsEnabled()); }

bool MeshCollider::Meets(Vec3 from, Vec3 to, bool both, Entry& entry) const {
    return Meet(ShapeOf(mesh_, triangles_), from, to, both, entry);
}

void MeshCollider::ForEachBody(const Box& area, const std::function<void(const ConvexBody&)>& action) const {
    struct Visitor : btTriangleCallback {
        const Mat4& matrix;
        const std::function<void(const ConvexBody&)>& action;
        Visitor(const Mat4& matrix, const std::function<void(const ConvexBody&)>& action)
            : matrix(matrix), action(action) {}
        void processTriangle(btVector3* triangle, int, int) override {
            Vec3 points[3];
            for (int i = 0; i < 3; i++) points[i] = Vec3(matrix * Vec4(FromBullet(triangle[i]), 1));
            const Vec3 edges[] = {points[1] - points[0], points[2] - points[1], points[0] - points[2]};
            // A triangle is flat, so one normal does; the edges run around it from corner to
            // corner.
            const Vec3 normals[] = {glm::cross(edges[0], edges[1])};
            action({points, normals, edges});
        }
    } visitor(Owner().WorldMatrix(), action);
    // The tree is searched in the mesh's own space, so the area is brought there, and the visitor
    // takes each triangle back to the world. Bullet compares bounding boxes only, so some of these
    // triangles may lie near the area without touching it.
    const Box local = area.Transformed(glm::inverse(Owner().WorldMatrix()));
    if (auto& shape = ShapeOf(mesh_, triangles_))
        shape->processAllTriangles(&visitor, ToBullet(local.min), ToBullet(local.max));
}

}  // namespace engine
