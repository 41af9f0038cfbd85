#pragma once

#include "app/editor/furniture/DraggableFurnitureController.h"

namespace app {

// Shows what hangs from a ceiling, such as a lamp.
class CeilingFurnitureController : public DraggableFurnitureController {
public:
    Vec3 GetPosition(Point point, const BasePlainController& plain, float planeOffset) const override;
    Quat GetRotation(const BasePlainController& plain, float rotation, float tilt) const override;
    bool IsRotatable() const override { return true; }
    bool NeedShowMarkers(AbstractMarkers::Kind kind) const override;
    using DraggableFurnitureController::NeedShowMarkers;
    // The plan shows lamps only to who has selected one, but then all of its ceiling.
    bool IsShownIn2D() const override;
    void ShowSelection() override;
    void HideSelection() override;

protected:
    void ShowPlacement(const ItemPlacement& place) override;
    int GetLayer() const override { return Layers::CeilingFurniture; }
    std::function<void(Material&)> GetAdjustment() const override;
    // The plan in black and white shows what one could walk into.
    bool ShouldBeHidden() const override { return IsBlackAndWhite() && !(Info() && Info()->IsCookerHoodIsland()); }

private:
    std::vector<AbstractController*> LampsOfCeiling() const;
};

}  // namespace app
