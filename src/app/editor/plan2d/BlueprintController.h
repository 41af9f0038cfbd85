#pragma once

#include "app/editor/furniture/FurnitureController.h"
#include "document/model/Blueprint.h"

namespace app {

// Shows the picture under the plan of its level, between the grid and the floors. It is opaque while it is scaled or
// traced, else half transparent. It can be turned by its handle, but never moved.
class BlueprintController final : public FurnitureController {
public:
    Blueprint& Picture() const { return Domain<Blueprint>(); }

    Drag* GetDrag() const override { return nullptr; }
    bool IsRotatable() const override { return false; }
    // Only to the four right angles, and only from half a degree away.
    float SnapRotation(float degrees) const override;
    bool NeedShowMarkers(AbstractMarkers::Kind kind) const override;
    using FurnitureController::NeedShowMarkers;

    void DomainUpdate() override;
    bool IsShownIn2D() const override;
    bool IsShownIn3D() const override { return false; }
    bool AsksOnlyViewpoint() const override { return true; }
    void HideShowObject(SceneObject& object, bool visible) override;

protected:
    void Build(AbstractController* parent) override;
    int GetLayer() const override { return Layers::Background2D; }
    void UpdateMaterial() override;
    void UpdateSymbol() override {}

private:
    Ref<SceneObject> sheet_;
};

}  // namespace app
