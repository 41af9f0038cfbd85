#pragma once

#include "app/asset_editor/viewer/AssetCapturer.h"
#include "engine/canvas/EventSystem.h"
#include "engine/canvas/Image.h"

namespace app {

// Shows one variation in 3D within the interface, and lets a drag circle it. It owns its rig and the item's controller,
// which is also the selection of an open project: the finishes' popups work on that.
//
// Add it to an element with an inactive child "Template" that has a raw image.
class AssetViewer final : public Component, public PointerHandler {
public:
    struct Options {
        Vec3 angle{17, 209, 0};
        bool transparent = false, pivot = false, orthographic = false, allowRotation = true;
        std::function<void(FurnitureController&)> onFurnitureControllerCreated;  // after each load
        std::function<void()> onPivotSpawned;
    };
    // Returns at once. Neither callback comes for a model that can't be loaded.
    void Initialize(const Ref<FurnitureVariationInfo>& variation, Options options);
    // From the angle that the person chose. One that looks the same isn't loaded. Nothing happens before Initialize().
    void SetVariation(const Ref<FurnitureVariationInfo>& info, std::function<void()> onControllerReady = nullptr);
    void RemoveVariation();

    bool Initialized() const { return controller_ && !controller_->IsDisposed(); }
    FurnitureController* GetFurnitureController() const { return controller_.Get(); }
    // For the pivot and the fixed views. None before Initialize().
    AssetCapturer* Rig() const { return rig_.Get(); }
    // AssetCapturer::FurnitureType flags.
    int FurnitureType() const;
    void SetViewAngle(Vec3 rotation);
    void EnableLines();

    bool Handles(PointerAction action) const override;
    void OnPointer(PointerAction action, PointerEvent& event) override;
    void Destroyed() override { RemoveVariation(); }

private:
    Routine Load(Ref<FurnitureVariationInfo> variation, std::optional<Vec3> angle,
                 std::function<void()> onControllerReady);

    Options options_;
    WeakRef<AssetCapturer> rig_;
    WeakRef<PreviewController> controller_;
    WeakRef<SceneObject> image_;
    RunningRoutine loading_;
    bool isLoaded_ = false;
};

}  // namespace app
