#pragma once

#include "app/editor/furniture/DraggableFurnitureController.h"

namespace app {

// The base of what a wall's face carries. An item looks into the room; its rotation is about the face's normal.
class VerticalFurnitureController : public DraggableFurnitureController {
public:
    Vec3 GetPosition(Point point, const BasePlainController& plain, float planeOffset) const override;
    Quat GetRotation(const BasePlainController& plain, float rotation, float tilt) const override;
    std::vector<Vec2> GetBaseResizeMarkers() const override;
    bool NeedShowMarkers(AbstractMarkers::Kind kind) const override;
    using DraggableFurnitureController::NeedShowMarkers;

protected:
    Pose PoseAt(const ItemPlacement& place) const override;
    float GetDefaultMaxLength(Dimension which) const override;
    Vec3 GetSymbolPosition() const override;
};

}  // namespace app
