#pragma once

#include "engine/render/Gpu.h"
#include "engine/scene/Daylight.h"

namespace engine {

// The lamps of the scene, the sun, and the light from all around.
class Lighting {
public:
    // Follows the Light components.
    static void Update();
    // Follows the ReflectionProbe components. Takes pictures, so not while one is taken; waits for them so many
    // seconds. True while one is on its way.
    static bool UpdateProbe(double patience = .1);
    // For the next picture. Each sample sees the sun at another spot of its disc: their average has soft shadows.
    // `pixels`: the picture's larger side, for shadows as fine as it needs them.
    static void Shine(const Daylight& daylight, int sample, int pixels);
    static void ForgetAll();
};

// The nth of a sequence of points that fills the unit square evenly.
Vec2 EvenPoint(int n);

}  // namespace engine
