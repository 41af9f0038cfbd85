/*
 * Computes points for marker lines: an item's centre laid flat on a surface, and where a line
 * there is cut by the surface's outline or by another item. It also tells how two segments lie to
 * each other. No state is kept, and an empty result means that there is no such point.
 */
#include "app/editor/furniture/MarkersHelper.h"

#include <cmath>

#include "app/state/EditorHelper.h"
#include "document/core/Math3d.h"
#include "document/core/VectorUtils.h"
#include "document/model/Room.h"
#include "document/model/WallSide.h"

namespace app {

Vec3 MarkersHelper::GetObjectCenterOnPlane(const AbstractController& item, const BasePlainController& plain,
                                           std::optional<Vec3> domainScale) {
    Vec3 center =
        Math3d::ProjectPointOnPlane(plain.Normal(), plain.ProjectTo3D({0, 0}), item.GetBoxCenter(domainScale));
    const float height = item.Owner().Position().y;
    const Ref<Room> room = EditorHelper::ViewedRoom();
    if (height > 0 && room && plain.Domain() == room->Floor()) center.y = height;
    return center;
}

std::optional<Vec3> MarkersHelper::CorrectByMarkersPlainShape(std::optional<Vec3> start, std::optional<Vec3> end,
                                                              const BasePlainController& plain) {
    if (!start || !end) return end;
    const auto shape = plain.Shape();
    // The modulo closes the outline: with four corners, the last edge runs from 3 to 0.
    for (size_t i = 0; i < shape.size(); i++)
        if (const auto crossing =
                VectorUtils::SegmentsIntersection(*start, *end, shape[i], shape[(i + 1) % shape.size()]))
            return crossing;
    return end;
}

std::optional<Vec3> MarkersHelper::GetObjectsIntersectionOnPlane(Vec3 start, Vec3 end, const AbstractController& other,
                                                                 const BasePlainController& plain) {
    const Vec3 origin = plain.ProjectTo3D({0, 0});
    const auto onPlane = [&](Vec3 point) { return Math3d::ProjectPointOnPlane(plain.Normal(), origin, point); };
    const Vec3 a = onPlane(start), b = onPlane(end);
    // Of a wall face only the normal and one point are handed on, so its edges don't limit the
    // crossing.
    if (const auto* face = dynamic_cast<const BasePlainController*>(&other); face && face->Domain().As<WallSide>())
        return Math3d::LinePlaneIntersection(a, Normalized(b - a), face->Normal(), face->ProjectTo3D({0, 0}));

    std::optional<Vec3> nearest;
    const auto corners = other.GetBoxVertices();
    // Takes every pair of corners, diagonals too, so their order doesn't matter: 8 corners give 28
    // pairs. Pairs that fall together once flat, such as an edge along the normal, are left out.
    for (size_t i = 0; i < corners.size(); i++)
        for (size_t k = i + 1; k < corners.size(); k++) {
            const Vec3 from = onPlane(corners[i]), to = onPlane(corners[k]);
            const auto crossing =
                VectorUtils::Equal(from, to) ? std::nullopt : VectorUtils::SegmentsIntersection(from, to, a, b);
            if (crossing && (!nearest || glm::distance(*crossing, b) < glm::distance(*nearest, b))) nearest = crossing;
        }
    return nearest;
}

bool MarkersHelper::AreParallel(Vec3 start1, Vec3 end1, Vec3 start2, Vec3 end2) {
    // Segments may run in opposite directions, so 179.5 degrees counts as well as .5.
    const float angle = AngleBetween(start1 - end1, start2 - end2);
    return angle < WallDegreesEps || angle > 180 - WallDegreesEps;
}

bool MarkersHelper::ArePerpendicular(Vec3 start1, Vec3 end1, Vec3 start2) {
    // The angle has to be taken at the end next to start2. For (0, 0) to (4, 0) and start2 (4, 3)
    // the distances are 5 and 3, so the ends are swapped and the angle at (4, 0) is 90; at (0, 0)
    // it would be about 37.
    if (glm::distance(start1, start2) >= glm::distance(end1, start2)) std::swap(start1, end1);
    return std::abs(AngleBetween(end1 - start1, start2 - start1) - 90) < WallDegreesEps;
}

}  // namespace app
