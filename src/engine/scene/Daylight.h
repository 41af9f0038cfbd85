#pragma once

#include "engine/base/Maths.h"

namespace engine {

// The light that no lamp makes: from the sun, and from all around. Change it at any time.
struct Daylight {
    Color around;   // tints and strengthens what comes from all around; parts may exceed 1
    float sun = 1;  // 0: none, 1: a clear day
    Color sunColor = Color::Bytes(255, 244, 228);
    Vec3 sunDirection{0.72f, -0.62f, 0.30f};  // where its rays go
    float sunSize = 1.5f;                     // degrees across; a larger sun casts softer shadows
    Color horizon = Color::Bytes(240, 244, 247), zenith = Color::Bytes(214, 228, 240);  // the sky behind everything

    // Above 0 this is the light of a room: the sun is as soft as through a curtain and casts no shadow of its own. What
    // stands under something else loses this share of its light instead, over a sky `sunSize` wide. Only what is seen
    // and on `shadingLayers` shades so, for a ceiling would leave nothing to tell apart.
    float shade = 0;
    uint32_t shadingLayers = ~0u;

    bool hasLamps = true;  // whether the scene's own lights shine too

    friend bool operator==(const Daylight&, const Daylight&) = default;
    // What every camera shows that has none of its own.
    static Daylight& OfScene() {
        static Daylight daylight;
        return daylight;
    }
};

}  // namespace engine
