#pragma once

#include <vector>

#include "app/editor/furniture/OpeningFurnitureController.h"
#include "app/editor/walls/WallController.h"

namespace app {

// One length that is written beside the walls of the plan.
struct SizeMarkerData {
    enum Kind {
        Whole,    // a face of a wall, or several that go on in one line
        Stretch,  // a part of a face between its corners and openings
        Opening
    };
    Kind kind = Whole;
    Vec2 start{0}, end{0};  // on the wall's middle line, with `normal` on their right
    Vec2 normal{0};         // towards the side on which it is written
    float thickness = 0;    // of the wall
    float length = 0;
    bool isHigh = false;  // farther out, beyond the stretches
    bool isFloorplanInner = false, isSelected = false;
    bool isRoomsSide = false;                // also where that goes on beyond the face
    std::vector<WallSideController*> faces;  // that it measures
    OpeningFurnitureController* opening = nullptr;

    friend bool operator==(const SizeMarkerData&, const SizeMarkerData&) = default;
    // The two measure opposite sides of one rectangle.
    bool AreTheParallelSidesOfRectangle(const SizeMarkerData& other) const;
};

// Which lengths the plan shows. MarkersController draws them.
struct WallMeasures {
    using List = std::vector<SizeMarkerData>;

    // Those of one wall, in the present view and selection.
    static List Of(const WallController& wall);
    // Makes one of those that go on in one line. `withStretches`: where nobody types into them.
    static List Joined(List measures, bool withStretches);
    // Leaves out those of inner walls that the other side of their room shows, too.
    static void RemoveInnerDubles(List& measures);
};

}  // namespace app
