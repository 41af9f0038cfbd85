/*
 * Offers the styles as gallery tiles and runs the command of the chosen one. Init makes a tile
 * from each row of kTypes, and Load fills its template with the row's icon and translated texts.
 * The row's name links both ends: SetSelectedItem reads it back from the tile, and CommandFor
 * picks the MakeScreenshot to run.
 */
#include "app/editor/export/FloorPlanTypesList.h"

#include "app/editor/export/MakeScreenshot.h"
#include "document/core/Device.h"
#include "document/core/I18n.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Label.h"

namespace app {

using namespace document;

namespace {

// CommandFor compares these names and takes any but the first two for the design project, so a new
// row needs its own branch there. The tiles copy only the pointers, which is enough for literals.
constexpr FloorPlanTypeInfo kTypes[] = {
    {"Regular", "Gui/Icons/floorplan/Regular.png", "#RegularSnapshot", "#RegularSnapshotDescr"},
    {"RealEstate", "Gui/Icons/floorplan/RealEstate.png", "#ProRealEstate", "#ProRealEstateDescr"},
    {"InteriorDesign", "Gui/Icons/floorplan/InteriorDesign.png", "#ProDesignProject", "#ProDesignProjectDescr"}};

Ref<MakeScreenshot> CommandFor(std::string_view name) {
    if (name == "Regular") return Make<MakeScreenshot2D>();
    if (name == "RealEstate") return Make<MakeRealEstate2D>();
    return Make<MakeDesignProject2D>();
}

}  // namespace

FloorPlanGalleryItem::FloorPlanGalleryItem(const FloorPlanTypeInfo& info) : info_(info) {
    id = info.name;
    caption = info.title;
}

// The popup asks this as well, so the tile's template and the gallery's direction agree.
bool FloorPlanGalleryItem::IsVertical() {
    return Device::IsPortraitPhone() || (Device::IsPortrait() && Device::IsWideAspectRatio());
}

std::string FloorPlanGalleryItem::ItemTemplateName() const {
    return IsVertical() ? "Galleries/floorplan-portrait-gallery-item" : "Galleries/floorplan-gallery-item";
}

void FloorPlanGalleryItem::Load(Rectangle* itemTemplate) {
    GalleryItem::Load(itemTemplate);
    if (!itemTemplate) return;
    const SceneObject& tile = itemTemplate->Owner();
    tile.Find("Picture")->Get<Image>()->SetSprite(Sprite::Load(info_.icon));
    tile.Find("Text")->Get<Label>()->SetText(I18n::Translate(info_.title));
    tile.Find("Description")->Get<Label>()->SetText(I18n::Translate(info_.subTitle));
}

void FloorPlanTypesList::Init() {
    ListCommand::Init();
    ItemList items;
    for (const FloorPlanTypeInfo& type : kTypes) items.push_back(Make<FloorPlanGalleryItem>(type));
    SetItems(std::move(items));
}

int FloorPlanTypesList::RowsPadding() const { return Device::IsPortraitPhone() ? 22 : 15; }

void FloorPlanTypesList::SetSelectedItem(Ref<GalleryItem> item) {
    const auto tile = item.As<FloorPlanGalleryItem>();
    if (!tile) return;
    const Ref<MakeScreenshot> command = CommandFor(tile->Info().name);
    command->isShare = isShare_;
    command->Click();
    // When a picture is kept, Click hands its remaining work to AfterFlash with a copy of the
    // style, so that work does not need the command any more.
    command->Dispose();
}

}  // namespace app
