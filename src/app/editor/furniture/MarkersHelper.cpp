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
    if (const auto* face = dynamic_cast<const BasePlainController*>(&other); face && face->Domain().As<WallSide>())
        return Math3d::LinePlaneIntersection(a, Normalized(b - a), face->Normal(), face->ProjectTo3D({0, 0}));

    std::optional<Vec3> nearest;
    const auto corners = other.GetBoxVertices();
    for (size_t i = 0; i < corners.size(); i++)
        for (size_t k = i + 1; k < corners.size(); k++) {
            const Vec3 from = onPlane(corners[i]), to = onPlane(corners[k]);
            const auto crossing =
                VectorUtils::Equal(from, to) ? std::nullopt : VectorUtils::SegmentsIntersection(from, to, a, b);
            if (crossing && (!nearest || glm::distance(*crossing, b) < glm::distance(*nearest, b))) nearest = crossing;
        }
    return nearest;
}

float MarkersHelper::GetWallAngle(const WallData& wall) {
    const float angle = std::fmod(wall.angle + 360, 360.f);
    return 270 - (angle > 0 && angle < 180 ? angle + 180 : angle);
}

bool MarkersHelper::AreParallel(Vec3 start1, Vec3 end1, Vec3 start2, Vec3 end2) {
    const float angle = AngleBetween(start1 - end1, start2 - end2);
    return angle < WallDegreesEps || angle > 180 - WallDegreesEps;
}

bool MarkersHelper::ArePerpendicular(Vec3 start1, Vec3 end1, Vec3 start2) {
    if (glm::distance(start1, start2) >= glm::distance(end1, start2)) std::swap(start1, end1);
    return std::abs(AngleBetween(end1 - start1, start2 - start1) - 90) < WallDegreesEps;
}

int MarkersHelper::GetRoomInfoMarkerMaxWidth(Vec2 center, const std::vector<Vec2>& roomShape, float roomArea) {
    constexpr int kNarrow = 25, kWide = 40;
    std::vector<float> crossings;
    for (size_t i = 0; i < roomShape.size() && crossings.size() < 2; i++) {
        const Vec2 a = roomShape[i], b = roomShape[(i + 1) % roomShape.size()];
        if ((a.y > center.y) != (b.y > center.y))
            crossings.push_back(a.x + (b.x - a.x) * (center.y - a.y) / (b.y - a.y));
    }
    const float width = crossings.size() < 2 ? 0 : std::abs(crossings[0] - crossings[1]);
    return (width < 1e-4f ? roomArea < 6 : width < 3) ? kNarrow : kWide;
}

}  // namespace app
