/*
 * Shows a category as a tile. The template and the size are chosen by the same conditions: the
 * shop form first, then the grid setting, then whether it is recommended. Load fills the template
 * with title, picture, labels and close button, and a subclass may supply another picture through
 * LoadPicture. ToggleListItem adds a switch on top of that.
 */
#include "app/editor/catalog_ui/CategoryListItem.h"

#include "app/ui/gallery/TileParts.h"
#include "document/core/AppSettingsController.h"
#include "document/core/TextureUtils.h"
#include "engine/base/Text.h"
#include "engine/canvas/Toggle.h"

namespace app {

namespace {

bool IsGrid() { return AppSettingsController::AppSettingsData().furnitureCatalogGridLayout; }

}  // namespace

CategoryListItem::CategoryListItem(Ref<CategoryInfo> shown) : category(std::move(shown)) {
    id = category->name;
    caption = category->GetTranslatedTitle();
}

bool CategoryListItem::IsRecommended() const {
    // The mark alone isn't enough: with recommendations switched off, a marked category looks like
    // any other.
    return category->recommended && AppSettingsController::AppSettingsData().enableCategoryRecommendations;
}

std::string CategoryListItem::ItemTemplateName() const {
    if (isTileItem) return "Galleries/categories-shop-item";
    if (!IsGrid()) return "Galleries/catalog-category-item";
    return IsRecommended() ? "Galleries/catalog-category-item-rec-grid-layout"
                           : "Galleries/catalog-category-item-grid-layout";
}

// A recommended tile is that of two others: its list's pattern says so.
Vec2 CategoryListItem::Size() const {
    if (isTileItem) return {160, 125};
    // Keep this in step with ItemTemplateName. The wide tile is two narrow ones and a gap of 10:
    // 90 + 10 + 90 = 190.
    return !IsGrid() ? Vec2(265, 72) : IsRecommended() ? Vec2(190, 100) : Vec2(90, 100);
}

Ref<Sprite> CategoryListItem::LoadPicture() {
    if (category->name == "Add New Item") return Sprite::Load("Gui/Icons/other/add_room");
    const std::string path = category->GetThumbnailAssetPath();
    if (path.empty()) return nullptr;
    SetTexture(TextureUtils::LoadFromAssets(path));
    // Without a texture the same path is tried as a sprite. Only when both fail is it logged; a
    // category without a path is no error.
    const auto picture = GetTexture() ? ProductIn(GetTexture()) : Sprite::Load(path);
    if (!picture) ErrorHelper::LogError("Unable load thumbnail for: " + category->GetThumbnailFullPath());
    return picture;
}

void CategoryListItem::Load(Rectangle* itemTemplate) {
    GalleryItem::Load(itemTemplate);
    if (!itemTemplate) return;
    SceneObject& cell = itemTemplate->Owner();
    if (Label* title = cell.GetBelow<Label>()) title->SetText(caption.Text());
    // A glyph as large as a photo would shout.
    const auto picture = LoadPicture();
    // An icon goes to "glyph" only where the template has that part, and otherwise to "icon". The
    // part that isn't used is given none.
    const bool isGlyph = picture && picture->IsIcon() && cell.Find("glyph");
    ShowPicture(cell, "icon", isGlyph ? nullptr : picture);
    ShowPicture(cell, "glyph", isGlyph ? picture : nullptr);

    if (IsRecommended()) ShowText(cell, "recommended", I18n::Translate("#IsRecommended"));
    if (const auto close = IsRecommended() && closeCallback ? cell.Find("close-button") : nullptr) {
        close->SetActive(true);
        // The handler holds the tile, because closeCallback may refill the list and so drop the
        // list's own reference to it.
        close->Get<Button>()->Clicked.Subscribe(*close, [self = Ref(this)] { self->closeCallback(*self->category); });
    }
    ShowLabel(*itemTemplate, "IsNew", "#IsNew", category->isNew);
    ShowLabel(*itemTemplate, "IsBeta", ToUpper(I18n::Translate("#IsBeta")), category->beta);
    ShowPart(cell, "arrow", showArrow);
    ShowSelected();
}

void CategoryListItem::SetSelected(bool selected) {
    GalleryItem::SetSelected(selected);
    ShowSelected();
}

void CategoryListItem::ShowSelected() const {
    // Only tiles with tags, which serve as filters, have the mark. Before loading there is nothing
    // to mark; Load calls this at its end to catch up.
    if (ItemTemplate() && !tags.empty()) ShowPart(ItemTemplate()->Owner(), "selected-mark", IsSelected());
}

void ToggleListItem::Load(Rectangle* itemTemplate) {
    CategoryListItem::Load(itemTemplate);
    if (!itemTemplate) return;
    Toggle* toggle = itemTemplate->Owner().GetBelow<Toggle>();
    // A template without a switch would leave a tile that does nothing, so it is hidden.
    if (!toggle) return itemTemplate->Owner().SetActive(false);
    // Set silently, so that showing the present state doesn't run onToggle_.
    toggle->SetOnSilently(value_);
    // The new value is stored as well, so a later Load shows what was chosen last.
    toggle->Changed.Subscribe(*toggle, [self = Ref(this)](bool on) { self->onToggle_(self->value_ = on); });
}

}  // namespace app
