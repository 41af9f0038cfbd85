#pragma once

#include <array>
#include <vector>

#include "engine/base/Maths.h"

namespace engine {

// Turns the light of a picture into its colours. It is exposed by the light that falls on things, as with a light meter
// held beside them: white things become white, and dark ones stay dark. A part of the light's own colour is taken out.
class Film {
public:
    // The light that falls on each point of the picture, and the colour of what is there: black where nothing is lit.
    // `brightness`: 1, or more or less than usual.
    Film(const std::vector<Vec3>& light, const std::vector<Vec3>& colors, float brightness);

    struct Point {
        Vec3 light;  // that falls on something
        Vec3 color;  // of that, in even light
        Vec3 shine;  // what it reflects
        Vec3 shown;  // what has colours of its own, however bright the rest is
    };
    // How bright it is in the picture. Pixels that show several points have the mean of this.
    Vec3 Seen(const Point& point) const;
    // Red, green and blue, coded for a screen.
    static std::array<uint8_t, 3> Develop(Vec3 seen);

private:
    Vec3 gain_{1};
};

}  // namespace engine
