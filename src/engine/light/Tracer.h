#pragma once

#include "engine/light/Scattering.h"
#include "engine/light/Sources.h"

namespace engine {

// What one sample of a point of a picture finds.
struct Look {
    Vec3 shown{0};  // pictures, lamps and the sky, in their own colours
    Vec3 matt{0};   // light that the surface seen there scatters,
    Vec3 shine{0};  // and light that it reflects
    Vec3 color{0};  // of the surface: what `matt` would be in even light of 1
    Vec3 normal{0}, place{0};
    float distance = 0;   // from the eye, along the way
    float surfaces = 0;   // 1 where there is one
    float reflected = 0;  // 1 where only what a pane or a polished surface reflects was looked at
    float nothing = 0;    // 1 where the picture is transparent
    int rays = 0;         // that it took

    Look& operator+=(const Look& other);
};

// Follows light backwards: from the eye to what it sees, and on to where that has its light from.
class Tracer {
public:
    Tracer(const LitScene& scene, const Sources& sources, const Illumination& illumination)
        : scene_(scene), sources_(sources), illumination_(illumination) {}

    Look Follow(const Ray& ray, Chance& chance) const;
    // With the same chance the same surface, but not the light on it, which takes nearly all of the time.
    Look See(const Ray& ray, Chance& chance) const;

private:
    struct Path;

    Look Follow(Path path, Chance& chance) const;
    void AddSky(const Path& path, Look& look) const;
    void AddGlow(const RayEnd& end, const Skin& skin, const Path& path, Look& look) const;
    // Mirrors and glass only send light on: by chance the path goes there, or stays to look at the surface itself.
    bool IsSentOn(const RayEnd& end, const Skin& skin, Path& path, Chance& chance) const;
    void Scatter(const RayEnd& end, const Skin& skin, Path& path, Look& look, Chance& chance) const;
    // What comes from the sources themselves, as far as nothing is in its way.
    Scattering::Shares Direct(const RayEnd& end, const Scattering& scattering, const Path& path, Look& look,
                              Chance& chance) const;

    const LitScene& scene_;
    const Sources& sources_;
    const Illumination& illumination_;
};

}  // namespace engine
