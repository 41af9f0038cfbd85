/*
 * Holds a flat outline and finds which controller a world point belongs to: inner parts are asked
 * first, in their order, and the shape's own controller answers for the rest.
 */
#include "app/editor/scene/PlaneShape.h"

#include "document/core/Math3d.h"
#include "document/core/VectorUtils.h"

namespace app {

// The plane is made from points_, as the parameter has been moved from by then. An empty list
// throws at at(0).
PlaneShape::PlaneShape(std::vector<Vec3> points, Vec3 normal, BasePlainController* controller,
                       std::vector<PlaneShape> inner)
    : points_(std::move(points)),
      plane_(engine::Plane::Through(points_.at(0), normal)),
      controller_(controller),
      inner_(std::move(inner)) {}

bool PlaneShape::Contains(Vec3 point) const {
    const auto onPlane = [&](Vec3 each) { return Math3d::ProjectPointOnPlane2D(plane_.normal, points_[0], each); };
    std::vector<Vec2> outline;
    for (const Vec3 corner : points_) outline.push_back(onPlane(corner));
    return VectorUtils::PolygonContainsPoint(outline, onPlane(point));
}

BasePlainController* PlaneShape::GetPlainControllerByPoint(Vec3 point) const {
    for (const PlaneShape& part : inner_)
        if (part.Contains(point)) return part.controller_.Get();
    return controller_.Get();
}

}  // namespace app
