#pragma once

#include "app/asset_editor/dialog/AssetEditorDialogViewModel.h"
#include "app/ui/commands/ListCommand.h"

namespace app {

// The surfaces on which an item can be placed.
enum class FurniturePlane { Floor, Wall, FloorByTheWall, Ceiling, WallsAndCeiling, WallsAndFloor, Everywhere };
std::string NameOf(FurniturePlane plane);

// The surfaces on which an item can be placed, as its tags say them.
struct FurniturePositioning {
    bool floor = false, wall = false, ceiling = false;
    bool fullDragOnPlanes = false;  // it can be dragged from one to another

    static FurniturePositioning FromPlain(FurniturePlane plane);
    FurniturePlane GetPlain() const;
};

// The planes that the asset's category allows, as tabs. Choosing one writes its tags.
class PlacementTabList final : public ListCommand {
public:
    explicit PlacementTabList(Ref<AssetEditorDialogViewModel> viewModel) : viewModel_(std::move(viewModel)) {}

    static FurniturePlane GetPlacementFromViewModel(const AssetEditorDialogViewModel& viewModel);
    static bool IsFloorByCategory(const FurnitureInfo& item);
    void SetPlacement(FurniturePlane plane);

    // Not where the category says where it hangs.
    bool Visible() const override;
    Ref<GalleryItem> SelectedItem() override;
    void SetSelectedItem(Ref<GalleryItem> item) override;
    void Shown() override;
    void Dispose() override;

protected:
    void Init() override;

private:
    void UpdateItems();

    Ref<AssetEditorDialogViewModel> viewModel_;
    Subscription changes_;
};

}  // namespace app
