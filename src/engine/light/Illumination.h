#pragma once

#include <vector>

#include "engine/base/Maths.h"

namespace engine {

// What lights a photo. A white surface that light of 1 meets from everywhere is as bright as white paper.
struct Illumination {
    // Where the sky shines into the scene: a window or a glazed door. `right` and `up` lead from its middle to its
    // sides.
    struct Opening {
        Vec3 middle, right, up;
    };
    std::vector<Opening> openings;  // none: the scene lies in the open

    Vec3 sky{0}, ground{0};  // above and below the horizon
    Vec3 sun{0};             // on a surface that faces it
    Vec3 toSun = kUp;
    float sunSize = 1;  // degrees across: a larger one casts softer shadows
    float lamps = 1;    // how much more light the scene's lamps give than one sees on them

    Vec3 horizon{1}, zenith{1};  // the sky as one sees it, however bright it is
    bool isSkySeen = true;       // false: the picture is transparent there

    Vec3 From(Vec3 way) const { return glm::mix(ground, sky, glm::smoothstep(-.1f, .1f, way.y)); }
    Vec3 Seen(Vec3 way) const { return glm::mix(horizon, zenith, glm::smoothstep(0.f, .5f, way.y)); }
};

}  // namespace engine
