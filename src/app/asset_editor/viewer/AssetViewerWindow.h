#pragma once

#include "app/asset_editor/viewer/AssetViewer.h"

namespace app {

// A viewer in a floating frame, above a sheet that is `bottomOffset` high.
class AssetViewerWindow final : public Object {
public:
    AssetViewerWindow(const Ref<FurnitureVariationInfo>& variation, float bottomOffset,
                      std::function<void(FurnitureController&)> onControllerCreated);

    void SetVariation(const Ref<FurnitureVariationInfo>& info);
    void Dispose();

private:
    WeakRef<SceneObject> window_;
    WeakRef<AssetViewer> viewer_;
};

}  // namespace app
