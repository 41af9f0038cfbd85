#pragma once

#include "engine/scene/Camera.h"

namespace engine {

// From where light comes to each point of a picture. Points are shares of its width and height, from the bottom left.
class Lens {
public:
    // What the renderer's picture of that size would show, to the pixel.
    static Lens Of(const Camera& camera, float aspect);
    // Everything around the camera: longitude across, latitude up, and its heading in the middle.
    static Lens AllAround(const Camera& camera);

    // Against the light's way: from the camera into the scene.
    Ray At(Vec2 point) const;
    // How much of what is so far away the picture's height shows, in metres.
    float Spread(float distance) const;
    // Whether its left and its right end meet.
    bool IsAllAround() const { return kind_ == Kind::AllAround; }

private:
    enum class Kind { Perspective, Parallel, AllAround };

    Kind kind_;
    Vec3 eye_;
    Quat turn_;
    Vec2 reach_{0};   // half the picture's sides, a metre ahead
    float near_ = 0;  // metres ahead where it begins to see
};

}  // namespace engine
