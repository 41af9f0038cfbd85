#pragma once

#include <limits>
#include <optional>
#include <vector>

#include "engine/physics/Colliders.h"

namespace engine {

struct RayHit {
    float distance = 0;  // metres from the start
    Vec3 point{0};
    Vec3 normal{0};  // of the side that was hit, towards where the ray came from
    Collider* collider = nullptr;

    SceneObject& Object() const { return collider->Owner(); }
};

// Questions to all active colliders of the scene. They know what was written in the statement before. A collider counts
// once, by its nearest hit; `layers` has a bit for each layer that counts.
class Physics {
public:
    static constexpr uint32_t kAllLayers = ~0u;
    static constexpr float kNoEnd = std::numeric_limits<float>::infinity();
    enum class Sides { Front, Both };
    enum class Shapes { Simple, Drawn };  // Drawn: no box stands for a mesh

    // Nearest first. A ray that starts inside a collider meets it only from the inside, if it wants both sides.
    static std::vector<RayHit> RayCast(const Ray& ray, float length = kNoEnd, uint32_t layers = kAllLayers,
                                       Sides sides = Sides::Front, Shapes shapes = Shapes::Simple);
    static std::optional<RayHit> Nearest(const Ray& ray, float length = kNoEnd, uint32_t layers = kAllLayers,
                                         Sides sides = Sides::Front);
    // Moves a box along a direction without turning it. What it touches from the start has the distance 0. The point is
    // where the box's middle line stands when it touches.
    static std::vector<RayHit> BoxCast(const Box& box, Vec3 direction, float length, uint32_t layers = kAllLayers);
};

}  // namespace engine
