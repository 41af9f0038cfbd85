/*
 * Answers ray and box questions in two steps: the collision tree gives the colliders whose bounds
 * are near, then each collider's own shape decides. Rays are tested in the collider's own space,
 * boxes in the world against the convex bodies that a collider yields. Layers are checked before
 * the costly test.
 */
#include "engine/physics/Physics.h"

#include <algorithm>

#include "engine/physics/CollisionTree.h"

namespace engine {

namespace {

bool IsNearer(const RayHit& a, const RayHit& b) {
    // Equal distances fall back on the order of creation, so that results don't depend on the
    // order in which the tree is walked.
    return a.distance != b.distance ? a.distance < b.distance : a.collider->Number() < b.collider->Number();
}

template <class Action>
void ForEachHit(const Ray& ray, float length, uint32_t layers, Physics::Sides sides, Physics::Shapes shapes,
                const Action& action) {
    auto& tree = CollisionTree::Instance();
    const Box bounds = tree.Bounds();
    if (bounds.IsEmpty()) return;
    // An endless ray ends behind the last collider, where numbers are still exact.
    const Vec3 direction = Normalized(ray.direction);
    float farthest = 0;
    for (const Vec3& corner : bounds.Corners()) farthest = std::max(farthest, glm::dot(corner - ray.origin, direction));
    // With the farthest corner 30 metres ahead, an infinite ray becomes 31 metres long, which
    // keeps infinity out of the products below. If everything lies behind the start, at most 1
    // metre is left.
    length = std::min(length, farthest + 1);
    const Vec3 way = direction * length;
    tree.ForEachOnLine(ray.origin, ray.origin + way, [&](Collider& collider, Vec3 from, Vec3 to) {
        Collider::Entry entry;
        const auto meets = shapes == Physics::Shapes::Drawn ? &Collider::MeetsDrawn : &Collider::Meets;
        if (!(layers >> collider.Owner().Layer() & 1) ||
            !(collider.*meets)(from, to, sides == Physics::Sides::Both, entry))
            return;
        // A normal turns with the sides, not with the edges.
        const Vec3 normal = Normalized(glm::transpose(glm::mat3(collider.ToLocalSpace())) * entry.normal);
        // A share of the line is the same in both spaces, even when the object is scaled, so it
        // gives the distance in the world.
        action(RayHit{length * entry.share, ray.origin + way * entry.share,
                      glm::dot(normal, way) > 0 ? -normal : normal, &collider});
    });
}

}  // namespace

std::vector<RayHit> Physics::RayCast(const Ray& ray, float length, uint32_t layers, Sides sides, Shapes shapes) {
    std::vector<RayHit> hits;
    ForEachHit(ray, length, layers, sides, shapes, [&](const RayHit& hit) { hits.push_back(hit); });
    std::sort(hits.begin(), hits.end(), IsNearer);
    return hits;
}

std::optional<RayHit> Physics::Nearest(const Ray& ray, float length, uint32_t layers, Sides sides) {
    std::optional<RayHit> nearest;
    ForEachHit(ray, length, layers, sides, Shapes::Simple, [&](const RayHit& hit) {
        if (!nearest || IsNearer(hit, *nearest)) nearest = hit;
    });
    return nearest;
}

std::vector<RayHit> Physics::BoxCast(const Box& box, Vec3 direction, float length, uint32_t layers) {
    std::vector<RayHit> hits;
    direction = Normalized(direction);
    // The length must be finite, as nothing shortens it here.
    const Vec3 motion = direction * length;
    Box area = box;
    area.Grow(Box{box.min + motion, box.max + motion});
    const auto corners = box.Corners();
    const Vec3 axes[] = {kRight, kUp, kForward};
    // From the middle to the side that goes first.
    const Vec3 reach = box.Extents() / glm::max(glm::abs(direction), Vec3(1e-6f));
    // The middle line leaves the box through the side that it reaches first: extents of 1, 0.5 and
    // 1 with a direction of (0.6, 0.8, 0) give 1.67 and 0.625 and something huge, so 0.625.
    const float front = std::min({reach.x, reach.y, reach.z});
    CollisionTree::Instance().ForEachIn(area, [&](Collider& collider) {
        if (!(layers >> collider.Owner().Layer() & 1)) return;
        std::optional<RayHit> nearest;
        collider.ForEachBody(area, [&](const ConvexBody& body) {
            const auto touch = FirstTouch({corners, axes, axes}, motion, body);
            if (!touch || (nearest && nearest->distance <= touch->share * length)) return;
            const float distance = touch->share * length;
            nearest = RayHit{distance, box.Center() + direction * (distance + front), touch->normal, &collider};
        });
        if (nearest) hits.push_back(*nearest);
    });
    std::sort(hits.begin(), hits.end(), IsNearer);
    return hits;
}

}  // namespace engine
