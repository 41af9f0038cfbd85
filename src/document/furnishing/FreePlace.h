#pragma once

#include <optional>
#include <vector>

#include "document/catalog/FurnitureInfo.h"
#include "document/furnishing/FurnitureArea.h"
#include "document/model/WallSide.h"

namespace document {

// Finds room for an item that nobody puts down by hand.
class FreePlace {
public:
    using Areas = std::vector<FurnitureArea>;
    static constexpr float Step = .15f;                // metres
    static constexpr float WallCabinetHeight = 1.35f;  // of its foot

    // Where the box may go: up to so many metres along each direction of its surface, there and back.
    struct Field {
        Vec3 along, across;
        float length, breadth;
        bool closesUp = false;  // also to where it touches an obstacle: cabinets stand side by side
    };
    // The ways from where the box is to where it meets no obstacle, the shortest first, in whole steps. Of equally
    // short ones, those along the first direction come first, and there before back.
    static std::vector<Vec3> Find(const FurnitureArea& box, const Field& field, const Areas& obstacles);
    // Also to where it touches an obstacle in either direction.
    static std::vector<Vec3> FindClosingUp(const FurnitureArea& box, Field field, const Areas& obstacles);

    // How high above the floor the foot of such a thing belongs; none for a picture.
    static std::optional<float> UsualHeight(const FurnitureInfo& kind);
    // Where on a face the search for an item begins: at its usual height, at a sill's, or half way up; lower where it
    // would reach through the ceiling.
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
