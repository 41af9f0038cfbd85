#pragma once

#include "app/editor/scene/BasePlainController.h"
#include "app/editor/scene/CollectionController.h"
#include "document/model/Floor.h"

namespace app {

// Shows the floor of a room, or the ground of a whole level, with the furniture that stands on it. Its 2D frame is the plan.
class FloorController : public BasePlainController {
public:
    CollectionController& Furniture() const { return *furniture_; }
    // In the world.
    float GetYPosition() const;

    Vec3 Normal() const override { return -kUp; }
    Point ProjectTo2D(Vec3 world) const override { return {world.x, world.z}; }
    Vec3 ProjectTo3D(Point point) const override { return {point.X, GetYPosition(), point.Y}; }
    std::vector<Vec3> Shape() const override;
    Vec3 Center3() const override;

    void DomainUpdate() override;
    void Dispose() override;
    bool IsShownIn2D() const override;
    bool IsShownIn3D() const override;

protected:
    void Build(AbstractController* parent) override;

private:
    std::unique_ptr<CollectionController> furniture_;
};

}  // namespace app
