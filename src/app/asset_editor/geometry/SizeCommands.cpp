/*
 * Lets a person change an asset's declared size and its model's scale through one keypad. The
 * declared size is kept in centimetres while the keypad and the controller work in metres, hence
 * the factors .01 and 100. The two commands that ask read the present values at the click, pass
 * them to AskForSize and write the result when the keypad applies it, then notify the view model.
 * Here the scale is changed through SetModelScale alone, which does nothing without a controller.
 */
#include "app/asset_editor/geometry/SizeCommands.h"

#include "app/editor/dimensions/DimensionCommands.h"
#include "app/editor/dimensions/NumericKeypadPopup.h"
#include "app/editor/furniture/FurnitureController.h"
#include "document/catalog/FurnitureDimensions.h"

namespace app {

namespace {

// The keypad for the first so many axes of a size, in metres.
void AskForSize(const Caption& title, const FurnitureInfo& item, int axes, Vec3 present, Vec3 original,
                std::function<void(Vec3)> apply) {
    // The rows and the apply callback outlive this call and must see the same numbers, so they
    // share one Vec3. An axis without a row keeps its present value.
    const auto size = std::make_shared<Vec3>(present);
    const auto titles = FurnitureDimensions::GetFurnitureDimensions(*item.DefaultVariation(), true);
    std::vector<Ref<ChangeDimensionBase>> rows;
    for (int axis = 0; axis < axes; axis++)
        rows.push_back(Make<ChangeCustomDimension>([=](float value) { (*size)[axis] = value; },
                                                   [=] { return (*size)[axis]; }, titles[size_t(axis)], true,
                                                   original[axis]));
    // Sorting can come last because each row has already captured its own axis and title.
    FurnitureDimensions::OrderDimensionList(rows, item.IsWallFurniture(), true);
    Make<NumericKeypadPopup>(SizeSheetOptions{.title = title, .tabs = {{"", std::move(rows)}}},
                             KeypadOptions{.showAR = true, .onAfterApply = [=] { apply(*size); }});
}

}  // namespace

void EditAssetSize::Click() {
    const FurnitureController* controller = viewModel_->GetFurnitureController();
    const Asset& asset = viewModel_->GetAsset();
    if (!controller || !asset.furnitureInfo) return;
    const bool isPicture = asset.furnitureInfo->IsAbstractPicture();
    // Settled before the keypad opens, since applying changes the declared size that is compared
    // here. A model more than a centimetre off keeps its own scale.
    const bool modelFollows =
        !doNotApplyToModel_ && AssetEditorDialogViewModel::GetXMLAndModelSizeDelta(asset, controller).centimetres <= 1;
    // The model's size at scale 1, in whole centimetres: 1.5 m at scale 2 gives 75, so .75 m.
    const Vec3 unscaled = glm::roundEven(controller->GetInitialSize() * 100.f / asset.RotatedScale()) / 100.f;
    AskForSize("Change Size", *asset.furnitureInfo, isPicture ? 2 : 3, asset.RotatedSize() * .01f, unscaled,
               [=, model = viewModel_](Vec3 size) {
                   Asset& edited = model->GetAsset();
                   // A picture has no row for its depth, and its position is raised by half its
                   // height: .8 m high gives y = .4.
                   if (isPicture) edited.position = {0, size.y / 2, 0};
                   edited.SetRotatedSize(size * 100.f);
                   if (modelFollows) EditModelScale::SetModelScale(size, edited, model->GetFurnitureController());
                   model->NotifyChanged();
               });
}

void EditModelScale::SetModelScale(Vec3 newSize, Asset& asset, const FurnitureController* controller) {
    if (!controller) return;
    // The controller's size must be the one at the asset's present scale, as the ratio is
    // multiplied onto that scale: .5 m at scale 2, wanted .75 m, gives 2 * 1.5 = 3. A second call
    // before the controller's size has followed would apply the ratio twice.
    const Vec3 size = controller->GetInitialSize();
    Vec3 scale = asset.RotatedScale();
    for (int axis = 0; axis < 3; axis++)
        if (size[axis] > 1e-6f && newSize[axis] > 0) scale[axis] *= newSize[axis] / size[axis];
    asset.SetRotatedScale(scale);
}

void EditModelScale::Click() {
    const FurnitureController* controller = viewModel_->GetFurnitureController();
    const Asset& asset = viewModel_->GetAsset();
    if (!controller || !asset.furnitureInfo) return;
    const Vec3 present = controller->GetInitialSize();
    AskForSize("#ChangeModelScale", *asset.furnitureInfo, 3, present, present / asset.RotatedScale(),
               [model = viewModel_](Vec3 size) {
                   SetModelScale(size, model->GetAsset(), model->GetFurnitureController());
                   model->NotifyChanged();
               });
}

void ApplyToModel::Click() {
    Asset& asset = viewModel_->GetAsset();
    EditModelScale::SetModelScale(asset.RotatedSize() * .01f, asset, viewModel_->GetFurnitureController());
    viewModel_->NotifyChanged();
}

}  // namespace app
