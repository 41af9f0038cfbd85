#pragma once

#include "engine/light/Chance.h"
#include "engine/light/Surface.h"

namespace engine {

// Where light that falls on one point of a surface goes on to the eye, or to whatever else stands there.
class Scattering {
public:
    Scattering(const Skin& skin, Vec3 normal, Vec3 toEye);

    // The parts of the light from one way that reach the eye, each already less for light that falls at an angle.
    struct Shares {
        Vec3 matt{0}, shine{0};
        Vec3 Sum() const { return matt + shine; }
        Shares operator/(float number) const { return {matt / number, shine / number}; }
    };
    Shares From(Vec3 way) const;
    // Of light from everywhere, without what the surface reflects.
    Vec3 Matt() const { return matt_; }

    // A way from which much may come, none if that one ends in the surface; and how likely one is chosen, per
    // steradian.
    Vec3 Choose(Chance& chance) const;
    float Likelihood(Vec3 way) const;

private:
    Vec3 ToWorld(Vec3 v) const { return side_ * v.x + ahead_ * v.y + normal_ * v.z; }
    float Slopes(float up) const;       // how many of the tiny mirrors on it lean so far
    float Unshaded(float slant) const;  // the part of them that others don't hide

    Vec3 normal_, side_, ahead_, eye_;  // eye_ in the surface's own axes
    Vec3 matt_, shine_;
    float translucency_, width_;  // of the slopes
    float gloss_;                 // how often the reflection is looked into
};

}  // namespace engine
