#pragma once

#include <cstddef>

namespace app {

class WallController;

// Which faces of a wall the present 3D view shows. A wall that stands between the camera and the room is cut away: none
// of its faces shows, only its foot, and its upper edge when one looks at that from below.
struct WallFaces {
    bool front = true, back = true, ends = true, top = true;

    bool IsCutAway() const { return !front && !back; }
    // By the index of the face: front, right, back, left.
    bool operator[](size_t side) const { return side == 0 ? front : side == 2 ? back : ends; }

    friend bool operator==(WallFaces, WallFaces) = default;

    // Nothing of a wall that the user has hidden.
    static WallFaces Of(const WallController& wall);
};

}  // namespace app
