#pragma once

#include <limits>

#include "engine/base/Maths.h"

namespace app {

using namespace engine;

// Where the main camera stands, for those who decide by it what is seen. Each question also notes how far the camera
// can move before its answer may be another one. So a controller that asks only here is left alone until then, and
// moving the camera doesn't cost more in a larger home. Without a camera every answer is false.
class Viewpoint {
public:
    // How far behind the camera one may ask about, metres.
    static constexpr float Behind = .2f;

    static bool IsAbove(float height);
    static bool IsBelow(float height);
    // On the side of the plane that its normal points to.
    static bool IsBefore(const engine::Plane& plane, float behindCamera = 0);
    static bool IsFartherThan(float metres, Vec3 point);

    // Metres: in any direction, and up or down.
    struct Way {
        double any = 0, upright = 0;
    };
    // How far the camera has come since the application started; a turn counts as the way of a point behind it.
    static Way Travelled();

    // Collects what the questions note while it lasts. One within another keeps its notes to itself.
    class Notes {
    public:
        Notes();
        ~Notes();
        Notes(const Notes&) = delete;
        // All answers hold for this much further; infinite where nothing depends on it.
        Way slack{std::numeric_limits<double>::infinity(), std::numeric_limits<double>::infinity()};

    private:
        Notes* outer_;
    };
};

}  // namespace app
