#include "app/editor/plan2d/RealEstate2DView.h"

#include "app/editor/furniture/OpeningFurnitureController.h"
#include "app/editor/walls/WallController.h"
#include "document/core/RunAsync.h"

namespace app {

namespace {

// Their symbols are black in this view.
void RedrawOpenings() {
    const LevelController* level = BaseEditorView::ViewLevel();
    if (!level) return;
    for (const auto* wall : level->Walls().All<WallController>())
        for (const WallSideController* face : {wall->Front(), wall->Back()})
            if (face)
                for (auto* opening : face->Openings().All<OpeningFurnitureController>())
                    opening->Update2DImageForPicture(opening->GetPlanPicture());
}

}  // namespace

void RealEstate2DView::EnterView(const Parameters& parameters) {
    Plan2DView::EnterView(parameters);
    EditorHelper::UpdateRoomSizeMarkers();
    RedrawOpenings();
}

void RealEstate2DView::ExitView() {
    Plan2DView::ExitView();
    RunAsync(RedrawOpenings);  // once another view has taken its place
}

uint32_t RealEstate2DView::GetCullingMask(uint32_t currentMask) {
    using L = Layers;
    uint32_t on = L::Mask(L::Floor2D, L::Wall2D, L::Background2D, L::WireFurniture);
    uint32_t off =
        L::Mask(L::FloorFurniture, L::Floor3D, L::CeilingFurniture, L::Ceiling3D, L::WallFurniture, L::Wall3D);
    (EditorHelper::isDesignProject2D ? on : off) |= L::Mask(L::SizeMarkersNew);
    return (currentMask | on) & ~off;
}

}  // namespace app
