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

    // A cabinet that stands on the floor goes beside the row in the middle of the face, on the nearer side. Nothing
    // happens unless there is room on both.
    static void PutBesideRow(Furniture& cabinet, const WallSide& side);

    // A stretch along a face.
    struct Range {
        float start, end;
        friend bool operator==(Range, Range) = default;
    };
    // Sorted; those less than 10 cm apart are joined, those within another dropped.
    static std::vector<Range> CombineRanges(std::vector<Range> ranges);
    // What sorted ranges leave of the whole, where something of that width has room.
    static std::vector<Range> FreeRanges(const std::vector<Range>& taken, Range whole, float width);
};

}  // namespace document
