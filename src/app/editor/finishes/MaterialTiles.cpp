/*
 * Adapts the finish tile to the different lists by changing its template, size, caption and the
 * way it looks when chosen. The constructors run after the base has taken id, caption and tags
 * from the finish, and overwrite what should differ. Load and SetSelected both lead to SelectItem,
 * which the tiles with a look of their own override. Tiles that show no real finish go past parts
 * of MaterialListItem and call GalleryItem directly.
 */
#include "app/editor/finishes/MaterialTiles.h"

#include "app/ui/GuiUtils.h"
#include "document/core/AppSettingsController.h"
#include "document/core/TextureUtils.h"

namespace app {

namespace {

// Grey on a swatch that counts as white, so that the mark stands out from it.
Color MarkOn(const MaterialListItem& swatch) { return swatch.IsWhite() ? Color(.5f, .5f, .5f) : Color(); }

}  // namespace

// ---- ColorListItem ----

ColorListItem::ColorListItem(Ref<MaterialData> material) : MaterialListItem(std::move(material)) {
    showCaption = false;
    SetSize(ColorItemSize);
    SetItemTemplateName("Galleries/furniture-colors-gallery-item");
}

void ColorListItem::Load(Rectangle* itemTemplate) {
    MaterialListItem::Load(itemTemplate);
    if (!Swatch()) return;
    // Read before the strip is widened, since this is the width it shrinks back to.
    minWidth_ = Swatch()->Area().Width();
    if (IsSelected()) Swatch()->Area().SetWidth(ColorItemMaxWidth);
}

void ColorListItem::SetSelected(bool selected) {
    MaterialListItem::SetSelected(selected);
    // A run still under way would pull the width towards the old target while the new one pulls
    // the other way.
    selectItemAnimation_.Stop();
    if (Swatch())
        selectItemAnimation_ = StartRoutine(*this, Resize(&Swatch()->Area(), selected ? ColorItemMaxWidth : minWidth_));
}

// Static and with a weak reference, because the strip can vanish between two frames.
Routine ColorListItem::Resize(WeakRef<Rectangle> strip, float width) {
    constexpr float kSpeed = 5;
    while (strip && std::abs(strip->Width() - width) > 1) {
        // From 27 towards 40 with a frame of .02 s the share is .1, so the width goes to 28.3,
        // then 29.47. The limit of 1 makes a frame longer than .2 s land on the target instead of
        // beyond it. The last unit is closed after the loop.
        strip->SetWidth(std::lerp(strip->Width(), width, std::min(1.f, kSpeed * Frame::Time())));
        co_await NextFrame();
    }
    if (strip) strip->SetWidth(width);
}

void ColorListItem::SelectItem(bool isSelected) {
    // Needs a cell; Load and SetSelected call it only when there is one.
    SceneObject& cell = ItemTemplate()->Owner();
    if (isSelected) cell.SetAsLastSibling();  // over its neighbours
    else cell.SetSiblingIndex(0);
    ShowMark(isSelected, MarkOn(*this));
    UpdateText(isSelected);
}

// ---- SmallColorListItem ----

SmallColorListItem::SmallColorListItem(Ref<MaterialData> material) : MaterialListItem(material) {
    // The base was given a copy of the reference, not a moved one, because the material is still
    // read here.
    showCaption = material->IsGlass() || material->IsMirror();
    if (material->IsMirror()) caption = "Mirrors";
    SetSize(ColorItemSize);
    SetItemTemplateName("Galleries/color-gallery-item");
}

void SmallColorListItem::SelectItem(bool isSelected) {
    ShowMark(isSelected, MarkOn(*this));
    UpdateText(isSelected || showCaption);
}

// ---- TextureListItem ----

TextureListItem::TextureListItem(const std::string& name, Color color) : MaterialListItem(Make<MaterialData>(color)) {
    id = name, tags = {name};
    SetSize(Vec2(40));
    SetItemTemplateName("Galleries/texture-gallery-item");
}

void TextureListItem::Load(Rectangle* itemTemplate) {
    MaterialListItem::Load(itemTemplate);
    if (itemTemplate) itemTemplate->Owner().SetName(id);
}

// ---- TextGalleryItem ----

TextGalleryItem::TextGalleryItem(Caption text, std::string icon)
    : MaterialListItem(Make<MaterialData>(icon, 0.f, 0.f)), icon_(std::move(icon)) {
    caption = std::move(text);
}

void TextGalleryItem::LoadContent() {
    // Skips the loading of MaterialListItem, which would look for a finish's picture under the
    // icon's path.
    GalleryItem::LoadContent();
    if (!GetTexture()) SetTexture(TextureUtils::CreateTexture({.9f, .9f, .9f, .5f}, 1, 1));
}

void TextGalleryItem::Load(Rectangle* itemTemplate) {
    MaterialListItem::Load(itemTemplate);
    SceneObject* icon = Part("icon");
    if (!icon) return;
    GuiUtils::SetIcon(*icon->Get<Image>(), icon_);
    icon->SetActive(true);
    // About a third of the cell in whole units: a width of 180 gives 63.
    Rectangle::Of(icon)->SetSizeDelta(Vec2(std::nearbyint(itemTemplate->Width() * .35f)));
}

Ref<CustomTexturesGalleryItem> CustomTexturesGalleryItem::GetMoreColorsGalleryItem(bool isSelected) {
    // Callers have to expect null.
    if (!AppSettingsController::AppSettingsData().allowCustomColors) return nullptr;
    const auto tile = Make<CustomTexturesGalleryItem>("#MoreColors", "icon_3d_editor/edit_furniture/custom_color");
    tile->id = "CustomTextures";
    tile->SetSelected(isSelected);
    return tile;
}

// ---- MaterialTextItem ----

MaterialTextItem::MaterialTextItem(Caption text, const std::string& tag) {
    caption = std::move(text), id = tag, tags = {tag};
    SetSize({95, 45});
    SetItemTemplateName("Galleries/gray-text-gallery-item");
}

void MaterialTextItem::Load(Rectangle* itemTemplate) {
    // This tile has no material, so the steps for swatch and caption are left out and its text is
    // always set.
    GalleryItem::Load(itemTemplate);
    if (!itemTemplate) return;
    if (Label* label = itemTemplate->Owner().GetBelow<Label>()) label->SetText(caption.Text());
    SelectItem(IsSelected());
}

void MaterialTextItem::SelectItem(bool isSelected) {
    // The ground itself shows the choice, in place of a mark.
    if (Graphic* ground = Swatch()) ground->SetColor(isSelected ? ActiveColor : PassiveColor);
}

}  // namespace app
