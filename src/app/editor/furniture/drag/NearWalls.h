#pragma once

#include <array>
#include <optional>
#include <vector>

#include "app/editor/scene/AbstractRoomController.h"

namespace app {

class WallSideController;

// The faces of a room's walls, measured once, and how near a box is to them. Metres and degrees.
class NearWalls {
public:
    using Corners = std::array<Vec3, 8>;
    struct Found {
        WallSideController* face;
        float distance;  // of the nearest corner that lies before the face; negative within the wall
    };

    NearWalls() = default;
    explicit NearWalls(const AbstractRoomController& room);

    // In the room's order.
    std::vector<Found> Within(const Corners& box, float distance) const;
    std::optional<Found> Nearest(const Corners& box) const;
    // How far a box that looks that way is from the wall at its back, which may be shorter than the box.
    float DistanceBehind(const Corners& box, float heading) const;
    // The face that a floor item stands against. In a corner the one behind it, or none.
    WallSideController* Touched(const Corners& box, float heading) const;

private:
    struct Face {
        WeakRef<BasePlainController> controller;
        Vec3 middle, right, normal;
        float halfLength;
    };
    std::vector<Face> faces_;
};

}  // namespace app
