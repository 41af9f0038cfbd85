#pragma once

#include "app/editor/furniture/VerticalFurnitureController.h"

namespace app {

// Shows what is fixed to a wall's face: cabinets, shelves, pictures.
class WallFurnitureController : public VerticalFurnitureController {
public:
    bool IsRotatable() const override { return Info() && Info()->IsRotatableWallFurniture(); }
    bool IsRotatableOnly90Degrees() const override { return IsRotatable(); }
    bool IsShownIn2D() const override;
    bool IsShownIn3D() const override;
    bool NeedShowMarkers(AbstractMarkers::Kind kind) const override;
    using DraggableFurnitureController::NeedShowMarkers;

protected:
    void ShowPlacement(const ItemPlacement& place) override;
    int GetLayer() const override;
    float GetMinVisibilityDistanceToCamera() const override;
    bool ShouldBeHidden() const override;

private:
    // Whatever stands on the floor stays when its wall is cut away.
    bool IsVisibleOnHiddenWall() const;
};

}  // namespace app
