#pragma once

#include "app/editor/furniture/DraggableFurnitureController.h"

namespace app {

// Shows what stands on a floor, turned about the vertical.
class FurnitureController : public DraggableFurnitureController {
public:
    Quat GetRotation(const BasePlainController& plain, float rotation, float tilt) const override;
    bool IsRotatable() const override { return !isCutOut_; }
    bool IsShownIn2D() const override;
    bool IsShownIn3D() const override;
    bool NeedShowMarkers(AbstractMarkers::Kind kind) const override;
    using DraggableFurnitureController::NeedShowMarkers;
    std::vector<Vec2> GetBaseResizeMarkers() const override;
    void DomainUpdate() override;

protected:
    void Build(AbstractController* parent) override;
    int GetLayer() const override { return Layers::FloorFurniture; }

private:
    // On a shelf that is out of sight because the user has hidden its wall, or on what stands there.
    bool IsOnHiddenWall() const;
    bool FindHiddenCarrier() const;

    mutable bool isOnHiddenWall_ = false;
    mutable int knownSince_ = -1;  // the number of the plan's last change
    bool isCutOut_ = false;        // a flat picture that always faces the camera
};

}  // namespace app
