#pragma once

#include "app/editor/furniture/FurnitureController.h"

namespace app {

// Shows an item that stands in no room, for a capture rig: whatever the editor views, and without symbol or markers.
class PreviewController final : public FurnitureController {
public:
    // None after a failure. `loaded` is called once the model stands there, possibly within this call.
    static Ref<PreviewController> Create(FurnitureVariationInfo& variation, const Loaded& loaded = {});
    // Ends when it has its model. One whose model doesn't come is disposed.
    static Routine WaitForModel(Ref<PreviewController> controller);

    bool IsShownIn2D() const override { return true; }
    bool IsShownIn3D() const override { return true; }
    bool NeedShowMarkers() const override { return false; }
    using FurnitureController::NeedShowMarkers;
    void ShowSelection() override {}
    // A rig has put the model where it wants it: from now on only its finishes follow the item.
    void HoldPose() { holdsPose_ = true; }
    void DomainUpdate() override { holdsPose_ ? UpdateMaterial() : FurnitureController::DomainUpdate(); }

protected:
    // A flat picture doesn't turn to the editor's camera here.
    void Build(AbstractController* parent) override { DraggableFurnitureController::Build(parent); }
    int GetLayer() const override { return Layers::ModelPreview; }
    void UpdateSymbol() override {}

private:
    bool holdsPose_ = false;
};

}  // namespace app
