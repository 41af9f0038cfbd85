/*
 * Puts a catalog variation into a rendered picture inside the interface. Initialize() and
 * SetVariation() both end in Load(), which replaces the controller, waits for its model, hands it
 * to the rig and shows the rig's texture in a raw image. The rig, controller and image are held
 * weakly, so the code tests them before use and again after each wait. Stopping loading_ before a
 * new start keeps two loads from running side by side. Pointer drags reach the rig only after a
 * load has finished.
 */
#include "app/asset_editor/viewer/AssetViewer.h"

#include "app/editor/session/ProjectController.h"
#include "app/server/assets/FurnitureAssetHelper.h"

namespace app {

// Does nothing without an open project, or if this controller is already the active one, so the
// selection isn't set again needlessly.
static void Select(PreviewController* controller) {
    ProjectController* session = ProjectController::Instance();
    if (session && session->selection->ActiveController().Get() != controller)
        session->selection->Set(controller->Domain(), controller);
}

void AssetViewer::Initialize(const Ref<FurnitureVariationInfo>& variation, Options options) {
    if (!variation) return;
    options_ = std::move(options);
    // The rig outlives a change of variation. A second Initialize() therefore keeps the projection
    // that the first one chose, whatever its orthographic option says.
    if (!rig_) rig_ = AssetCapturer::Create(options_.orthographic);
    loading_.Stop();
    loading_ = StartRoutine(*this, Load(variation, options_.angle, nullptr));
}

void AssetViewer::SetVariation(const Ref<FurnitureVariationInfo>& info, std::function<void()> onControllerReady) {
    if (!info || !info->item || !rig_) return;
    // Equal content skips the load, but the caller still gets its callback, here before
    // SetVariation() returns.
    if (Initialized() && FurnitureAssetHelper::ContentEquals(info.Get(), controller_->Item().Info())) {
        Select(controller_.Get());  // another viewer may have taken the selection meanwhile
        return onControllerReady ? onControllerReady() : void();
    }
    loading_.Stop();
    // The configured angle counts until a first load has finished. After that no angle is passed,
    // so a view that was turned by hand isn't reset.
    loading_ = StartRoutine(
        *this, Load(info, isLoaded_ ? std::nullopt : std::optional(options_.angle), std::move(onControllerReady)));
}

Routine AssetViewer::Load(Ref<FurnitureVariationInfo> variation, std::optional<Vec3> angle,
                          std::function<void()> onControllerReady) {
    if (const auto controller = controller_.Lock()) controller->Dispose();
    const auto controller = PreviewController::Create(*variation);
    controller_ = controller;
    co_await PreviewController::WaitForModel(controller);
    if (!controller || !rig_) co_return;
    Select(controller.Get());
    co_await rig_->Initialize(controller, angle, true);
    if (!controller || !rig_) co_return;

    // The template is cloned on the first load only. Later loads find image_ set and just give it
    // the texture again.
    if (const auto pattern = image_ ? nullptr : Owner().Find("Template")) {
        image_ = pattern->Clone();
        image_->SetName("Imported Model");
        image_->SetSiblingIndex(pattern->SiblingIndex());
        image_->SetActive(true);
        rig_->SetPictureShape(Rectangle::Of(&Owner())->Size());
    }
    if (image_) image_->GetOrAdd<RawImage>()->SetTexture(rig_->GetTexture());
    isLoaded_ = true;
    if (options_.transparent) rig_->SetTransparent();
    const Options options = options_;  // a callback may initialize it anew
    if (options.pivot) rig_->ShowPivot();
    if (options.pivot && options.onPivotSpawned) options.onPivotSpawned();
    if (controller && options.onFurnitureControllerCreated) options.onFurnitureControllerCreated(*controller);
    if (onControllerReady) onControllerReady();
}

void AssetViewer::RemoveVariation() {
    loading_.Stop();
    isLoaded_ = false;
    if (const auto controller = controller_.Lock()) controller->Dispose();
    if (rig_) rig_->Owner().Destroy();
    if (image_) image_->Destroy();
}

int AssetViewer::FurnitureType() const {
    const FurnitureInfo* item = controller_ ? controller_->Info() : nullptr;
    if (!item) return AssetCapturer::Floor;
    // Curtains count for both wall and ceiling, so they give Wall | Ceiling. An item for both
    // ceiling and floor is cut down to Floor before the flags are joined.
    const bool isWall = item->IsWallFurniture() || item->IsCurtains(),
               isCeiling = item->IsCeilingFurniture() || item->IsCurtains();
    if (item->IsCeilingFurniture() && item->IsFloorFurniture()) return AssetCapturer::Floor;
    return (isWall ? AssetCapturer::Wall : 0) | (isCeiling ? AssetCapturer::Ceiling : 0) |
           (item->IsFloorFurniture() ? AssetCapturer::Floor : 0);
}

void AssetViewer::SetViewAngle(Vec3 rotation) {
    if (rig_) rig_->SetCameraAngleAndFit(rotation, true);
}

void AssetViewer::EnableLines() {
    if (rig_) rig_->EnableGuideLines(FurnitureType());
}

bool AssetViewer::Handles(PointerAction action) const {
    // Relies on the order of the enum: the drag actions must lie between PotentialDrag and
    // EndDrag. All of them are claimed, though OnPointer() acts on Drag alone.
    return options_.allowRotation && isLoaded_ && action >= PointerAction::PotentialDrag &&
           action <= PointerAction::EndDrag;
}

void AssetViewer::OnPointer(PointerAction action, PointerEvent& event) {
    if (action == PointerAction::Drag && rig_) rig_->RotateAsset(event.delta * .3f, FurnitureType());
}

}  // namespace app
