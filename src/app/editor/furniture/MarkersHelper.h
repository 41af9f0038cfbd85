#pragma once

#include <optional>
#include <vector>

#include "app/editor/scene/BasePlainController.h"

namespace app {

// Where the lines and texts of markers go: between a selected item and what is around it, and between walls.
struct MarkersHelper {
    // Two walls count as equally long, or as parallel, up to these differences (metres, degrees).
    static constexpr float WallLengthEps = .016f, WallDegreesEps = 1;
    // Of a size's text and lines: over a picture under the plan, and while it is selected.
    static constexpr Color SizeMarkerColorOnBlueprint = Color::Bytes(30, 30, 30),
                           SizeMarkerColorActive = Color::Bytes(8, 123, 218);

    // The middle of the item on the surface. On the viewed room's floor markers stay at the height of an item that
    // stands higher.
    static Vec3 GetObjectCenterOnPlane(const AbstractController& item, const BasePlainController& plain,
                                       std::optional<Vec3> domainScale = {});
    // The end of a line on the surface, or where it leaves the surface.
    static std::optional<Vec3> CorrectByMarkersPlainShape(std::optional<Vec3> start, std::optional<Vec3> end,
                                                          const BasePlainController& plain);
    // Where a line on the surface meets another item, as near to the line's end as possible, or the plane of a wall's
    // face.
    static std::optional<Vec3> GetObjectsIntersectionOnPlane(Vec3 start, Vec3 end, const AbstractController& other,
                                                             const BasePlainController& plain);

    static bool AreParallel(Vec3 start1, Vec3 end1, Vec3 start2, Vec3 end2);
    // The second segment begins straight beside one end of the first.
    static bool ArePerpendicular(Vec3 start1, Vec3 end1, Vec3 start2);
    // The segments are opposite sides of one rectangle.
    static bool AreTheParallelSidesOfRectangle(Vec3 start1, Vec3 end1, Vec3 start2, Vec3 end2) {
        return AreParallel(start1, end1, start2, end2) && ArePerpendicular(start1, end1, start2);
    }
};

}  // namespace app
