/*
 * Lets the user choose the picture seen through an opening in an outer wall. ReplaceStreetView
 * decides whether the button shows and opens StreetViewPopup, which hosts a StreetViewList. The
 * list keeps the picture in one of two places, at the opening if StreetView::IsOwnView() says so
 * and otherwise at the wall's face, so Value() and SetValue() must choose between them in the same
 * way. No picture is null in the plan but a tile in the list, and DomainToItem() and
 * ItemToDomain() translate between the two.
 */
#include "app/editor/finishes/StreetViewPopup.h"

#include "app/editor/furniture/OpeningFurnitureController.h"
#include "app/editor/session/EditingContext.h"
#include "app/editor/walls/StreetView.h"
#include "app/editor/walls/WallSideController.h"
#include "app/state/EditorHelper.h"
#include "app/state/SelectionManager.h"
#include "document/core/AppSettingsController.h"

namespace app {

// ---- StreetViewList ----

ListCommand::ItemList StreetViewList::CreateTextureItems() {
    // This plain colour is just for the tile. ItemToDomain() turns the tile into null, so the
    // colour does not get into the plan.
    const auto daylight = Make<MaterialData>(Color::Bytes(238, 249, 253));
    daylight->shaderName = "Unlit/Color", daylight->caption = "No Photo";
    // The tile for no photo must stay first, because DomainToItem() finds it by its place and not
    // by its id.
    ItemList tiles{Make<MaterialListItem>(daylight), CreateCustomImageItem()};
    tiles[0]->id = NoImageItemId;
    for (const auto& tile : GetItems("Textures/streetview")) tiles.push_back(tile);
    for (const auto& tile : tiles) {
        tile->SetItemTemplateName("Galleries/street-view-gallery-item");
        tile->SetSize({180, 200});
        // The cast is not tested, so whatever GetItems() and CreateCustomImageItem() return must
        // be a MaterialListItem.
        tile.As<MaterialListItem>()->textureDim = Vec2(0);
    }
    return tiles;
}

OpeningFurnitureController* StreetViewList::OpeningController() const {
    return AbstractController::For<OpeningFurnitureController>(SelectedObject().As<Opening>().Get());
}

Ref<MaterialData> StreetViewList::Value() {
    const OpeningFurnitureController* opening = OpeningController();
    // Without an opening in a wall the answer is null, the same as for an opening without a
    // picture.
    if (!opening || !opening->ParentWallSide()) return nullptr;
    return StreetView::IsOwnView(opening->Item()) ? opening->GetOpening().View()
                                                  : opening->ParentWallSide()->Side().View();
}

void StreetViewList::SetValue(Ref<MaterialData> value) {
    // With a face being edited and no opening selected, the face's first opening gets selected.
    // The controller is therefore looked up again below.
    if (const WallSideController* face = OpeningController() ? nullptr : EditingContext::EditingWallSide())
        if (const auto& openings = face->Side().Openings(); openings.begin() != openings.end())
            EditorHelper::Selection()->Set(*openings.begin());
    const OpeningFurnitureController* opening = OpeningController();
    const WallSideController* face = opening ? opening->ParentWallSide() : nullptr;
    // Leaving here changes nothing and raises no Chosen, as for an opening in an inner wall.
    if (!face || !face->IsInnerSideOfExternalWall()) return;
    if (StreetView::IsOwnView(opening->Item())) opening->GetOpening().SetView(std::move(value));
    else face->Side().SetView(std::move(value));
    Chosen.Raise(*this);
}

Ref<MaterialData> StreetViewList::GetCustomMaterialData(const std::string& path, int textureWidth,
                                                        int textureHeight) const {
    const auto photo = MaterialList::GetCustomMaterialData(path, textureWidth, textureHeight);
    photo->noTiling = true;
    return photo;
}

Ref<MaterialListItem> StreetViewList::DomainToItem(const Ref<MaterialData>& value) {
    // Null selects the first tile. While there are no tiles yet, the base class answers for null,
    // too.
    return value || Items().empty() ? MaterialList::DomainToItem(value) : Items()[0].As<MaterialListItem>();
}

Ref<MaterialData> StreetViewList::ItemToDomain(const Ref<MaterialListItem>& tile) {
    return tile && tile->id == NoImageItemId ? nullptr : MaterialList::ItemToDomain(tile);
}

// ---- StreetViewPopup ----

void StreetViewPopup::Init() {
    MaterialsPopupBase::Init();
    const auto list = Make<StreetViewList>();
    InitTitle(list->Caption().Text());
    LoadGalleryTab(list, true);
    ShowBesideSelection();
}

void StreetViewPopup::SetSize() { galleryArea_->GetOrAdd<LayoutElement>()->SetPreferredHeight(170); }

// ---- ReplaceStreetView ----

bool ReplaceStreetView::Visible() const {
    if (!Enabled() || !AppSettingsController::AppSettingsData().enableStreetView || !EditorHelper::Is3D()) return false;
    const auto active = EditorHelper::Selection()->ActiveController().As<AbstractController>();
    // The selection may still hold a controller that has been disposed of, and its owner must not
    // be asked then.
    const bool isThere = active && !active->IsDisposed();
    const auto* window =
        isThere ? active->Owner().GetAbove<OpeningFurnitureController>() : nullptr;  // also of a curtain
    return window && window->ParentWallSide() && window->ParentWallSide()->IsInnerSideOfExternalWall() &&
           (StreetView::IsOwnView(window->Item()) || StreetView::IsGeneralView(window->Item()));
}

void ReplaceStreetView::Click() {
    // Just the setting is tested again here. Whether the opening can take a picture is tested in
    // SetValue().
    if (AppSettingsController::AppSettingsData().enableStreetView) StreetViewPopup::Create();
}

}  // namespace app
