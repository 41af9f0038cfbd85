/*
 * Builds a framed popup from a template, sizes it to the space above the sheet and puts an
 * AssetViewer into it. Later calls are passed on to that viewer, and do nothing once the window or
 * viewer is gone.
 */
#include "app/asset_editor/viewer/AssetViewerWindow.h"

#include "app/ui/GuiUtils.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Templates.h"

namespace app {

AssetViewerWindow::AssetViewerWindow(const Ref<FurnitureVariationInfo>& variation, float bottomOffset,
                                     std::function<void(FurnitureController&)> onControllerCreated) {
    const auto window = Templates::Instantiate("Popup/ImportDialogue/view-model-framed", &Canvas::PopupLayer().Owner());
    window->SetName(ClassName(*this));
    // A square, 20 from the edges of what the sheet leaves free.
    const Vec2 free = GuiUtils::ScreenSize() - Vec2(0, bottomOffset);
    // With a 1000 x 800 screen and an offset of 300, 1000 x 500 is free: the side is 460 and the
    // frame starts at 300 + 20 = 320. Too little room gives 0, not a negative size.
    const float side = std::max(0.f, std::min(free.x, free.y) - 40);
    Rectangle& frame = *Rectangle::Of(window.Get());
    frame.SetSize(Vec2(side));
    frame.SetAnchoredPosition({0, bottomOffset + (free.y - side) / 2});
    window_ = window, viewer_ = window->Find("Viewer")->Add<AssetViewer>();
    viewer_->Initialize(variation, {.onFurnitureControllerCreated = std::move(onControllerCreated)});
}

void AssetViewerWindow::SetVariation(const Ref<FurnitureVariationInfo>& info) {
    if (viewer_) viewer_->SetVariation(info);
}

void AssetViewerWindow::Dispose() {
    if (window_) window_->Destroy();
}

}  // namespace app
