#pragma once

#include "app/asset_editor/dialog/AssetEditorDialogViewModel.h"
#include "app/ui/popups/BottomSheetPopup.h"

namespace app {

class PlacementTabList;
class ToggleController;

// The sheet over the editor for an asset's tags, the surfaces that take it, and its options. It opens when it is made.
class EditAssetSettingsPopup final : public BottomSheetPopup {
public:
    explicit EditAssetSettingsPopup(Ref<AssetEditorDialogViewModel> viewModel);
    ~EditAssetSettingsPopup() override;

private:
    void Init() override;
    Toolbar& InitializeToolbar() override;
    void UpdateControls();

    Ref<AssetEditorDialogViewModel> viewModel_;
    Ref<PlacementTabList> placements_;
    WeakRef<SceneObject> placementLabel_, placementTabs_;
    std::vector<std::pair<AssetEditorDialogViewModel::Option, WeakRef<ToggleController>>> toggles_;
};

}  // namespace app
