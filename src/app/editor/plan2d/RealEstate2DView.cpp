/*
 * Redraws the size markers on entry and picks the layers that this plan shows.
 */
#include "app/editor/plan2d/RealEstate2DView.h"

namespace app {

void RealEstate2DView::EnterView(const Parameters& parameters) {
    Plan2DView::EnterView(parameters);
    EditorHelper::UpdateRoomSizeMarkers();  // floors and walls change their colours at once
}

uint32_t RealEstate2DView::GetCullingMask(uint32_t currentMask) {
    using L = Layers;
    uint32_t on = L::Mask(L::Floor2D, L::Wall2D, L::Background2D, L::WireFurniture);
    uint32_t off =
        L::Mask(L::FloorFurniture, L::Floor3D, L::CeilingFurniture, L::Ceiling3D, L::WallFurniture, L::Wall3D);
    (EditorHelper::isDesignProject2D ? on : off) |= L::Mask(L::SizeMarkersNew);
    // Taking away comes last, so a layer in `off` is hidden even if `currentMask` had it; layers
    // in neither stay as they were.
    return (currentMask | on) & ~off;
}

}  // namespace app
