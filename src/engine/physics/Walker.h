#pragma once

#include <functional>

#include "engine/physics/Colliders.h"

namespace engine {

// Moves its object like a person who can't walk through things: an upright column around the object's position that
// slides along what it meets. Rays don't hit it.
class Walker : public Component {
public:
    float radius = 0.2f;    // metres
    uint32_t layers = ~0u;  // what it can't pass
    Vec3 center{0};         // of the column, from the object's position
    // What it passes all the same; asked only about what is near.
    std::function<bool(const Collider&)> ignores;

    float Height() const { return height_; }
    void SetHeight(float metres) { height_ = metres; }

    // The object is at its new place when the call returns.
    void Move(Vec3 motion);
    // Metres a second that the last move really made.
    Vec3 Velocity() const { return velocity_; }

private:
    float height_ = 1;
    Vec3 velocity_{0};
};

}  // namespace engine
