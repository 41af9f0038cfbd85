#pragma once

#include "app/asset_editor/model/Asset.h"
#include "app/asset_editor/viewer/AssetViewer.h"
#include "app/ui/popups/BottomSheetPopup.h"

namespace app {

// Steers the pivot's marker by the joystick, and the model by two buttons. On the root of "edit-pivot-popup".
class EditPivotPopupController final : public Component {
public:
    float pivotMoveSpeed = 1;

    AssetViewer& Viewer() const { return *Owner().Find("Viewer")->GetOrAdd<AssetViewer>(); }
    // `onAssetRendered`: when the marker is there.
    void RenderAsset(const Ref<FurnitureVariationInfo>& variation, std::function<void()> onAssetRendered);
    void SetAssetView(AssetViewSide side);

    void Created() override;
    void Step() override;
};

// The sheet in which the person moves a marker to the point by which an item is placed, and turns its model. It opens
// when it is made, and changes nothing itself.
class EditPivotPopup final : public BottomSheetPopup {
public:
    using Done = std::function<void(Vec3 position, Vec3 rotation)>;
    // `onBack`: after the close button.
    EditPivotPopup(Ref<Asset> asset, Done onDone, std::function<void()> onBack);

private:
    void Init() override;
    Toolbar& InitializeToolbar() override;
    void UpdateSize() override;
    void OnAssetRendered();
    void AddTabs();

    Ref<Asset> asset_;
    Done onDone_;
    std::function<void()> onBack_;
    WeakRef<EditPivotPopupController> controller_;
};

class EditAssetPivot final : public Command {
public:
    EditAssetPivot(Ref<Asset> asset, std::function<void()> onDone, std::function<void()> onCancel)
        : asset_(std::move(asset)), onDone_(std::move(onDone)), onCancel_(std::move(onCancel)) {}

    bool Visible() const override { return asset_->GetStatus() > AssetStatus::BundleError; }
    void Click() override;
    // A real change calls for new thumbnails.
    void OnSave(Vec3 position, Vec3 rotation);

private:
    Ref<Asset> asset_;
    std::function<void()> onDone_, onCancel_;
};

}  // namespace app
