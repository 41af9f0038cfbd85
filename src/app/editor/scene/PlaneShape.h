#pragma once

#include <vector>

#include "app/editor/scene/BasePlainController.h"

namespace app {

// A flat outline in the world, and the floor, ceiling or wall face that it stands for. Parts of it may stand for
// others.
class PlaneShape {
public:
    PlaneShape(std::vector<Vec3> points, Vec3 normal, BasePlainController* controller,
               std::vector<PlaneShape> inner = {});

    const std::vector<Vec3>& Points() const { return points_; }
    const engine::Plane& Plane() const { return plane_; }
    BasePlainController* Controller() const { return controller_.Get(); }
    // The point's projection lies within the outline.
    bool Contains(Vec3 point) const;
    // Of the first inner part that contains the point, else its own.
    BasePlainController* GetPlainControllerByPoint(Vec3 point) const;

private:
    std::vector<Vec3> points_;
    engine::Plane plane_;
    WeakRef<BasePlainController> controller_;
    std::vector<PlaneShape> inner_;
};

}  // namespace app
