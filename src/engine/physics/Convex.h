#pragma once

#include <functional>
#include <optional>
#include <span>

#include "engine/base/Maths.h"

namespace engine {

// A body without dents, for sweeps: its corners, and the directions of its sides and of its edges.
struct ConvexBody {
    std::span<const Vec3> points, normals, edges;
};

struct Contact {
    float share = 0;  // of the motion
    Vec3 normal{0};   // against the motion; from inside, the shortest way out
    bool isInside = false;
};

// Where a body that moves without turning first touches another. Sliding along it is no touch.
std::optional<Contact> FirstTouch(const ConvexBody& moving, Vec3 motion, const ConvexBody& other);

}  // namespace engine
