#pragma once

#include <vector>

#include "document/furnishing/FurnitureArea.h"
#include "document/model/WallSide.h"

namespace document {

// Finds room for a new item.
class FreePlace {
public:
    using Areas = std::vector<FurnitureArea>;
    static constexpr float Step = .15f;                // metres
    static constexpr float WallCabinetHeight = 1.35f;  // of its foot

    // Moves the box in whole steps along one of the directions to the nearest place where it meets no obstacle; of two
    // equally near ones the earlier direction wins. A direction ends where the box meets one of the `bounds` that lie
    // across a direction. False, and the box has stayed, when there is no such place.
    static bool Find(FurnitureArea& box, const std::vector<Vec3>& directions, const Areas& obstacles,
                     const Areas& bounds);

    // Where on a face the search for an item begins: on the floor, at a sill's height, above a worktop, or half way up;
    // lower where it would reach through the ceiling.
    static Point StartOnWall(const Furniture& furniture, const WallSide& side, Point wanted);
};

}  // namespace document
