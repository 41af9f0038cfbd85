/*
 * Turns shop categories into tiles or chips and reports the chosen one to a callback. The base
 * class makes one item for each visible category through CreateItem, which the subclasses supply,
 * and stores the category in the item's data, where the selection finds it again.
 */
#include "app/editor/catalog_ui/ShopCategoriesList.h"

#include "app/editor/catalog_ui/CategoryListItem.h"
#include "app/ui/AppHooks.h"
#include "app/ui/GuiUtils.h"

namespace app {

namespace {

class TaxonomyCategoryListItem final : public GalleryItem {
public:
    std::string ItemTemplateName() const override { return "Galleries/shop-taxonomy-item"; }
    Vec2 Size() const override { return {130, 50}; }
    void Load(Rectangle* itemTemplate) override {
        GalleryItem::Load(itemTemplate);
        // The template may be null; then only the base class's loading takes place.
        if (itemTemplate)
            itemTemplate->Owner().GetBelow<Label>()->SetText(GuiUtils::GetTruncatedTitle(caption.Text(), 19));
    }
};

}  // namespace

void CategoryChoice::Init() {
    ListCommand::Init();
    ItemList items;
    for (const auto& category : categories_) {
        if (category->hidden) continue;
        items.push_back(CreateItem(category));
        // SetSelectedItem casts this back to exactly Ref<CategoryInfo>; data of another type would
        // make the cast throw.
        items.back()->data = category;
    }
    SetItems(std::move(items));
}

void CategoryChoice::SetSelectedItem(Ref<GalleryItem> item) {
    ListCommand::SetSelectedItem(item);
    // Clearing the selection is not reported.
    if (item) onSelectItem_(std::any_cast<Ref<CategoryInfo>>(item->data));
}

void ShopCategoriesList::Init() {
    CategoryChoice::Init();
    SetStartPadding(0);
}

std::vector<std::vector<int>> ShopCategoriesList::RowsPattern() const {
    // The first match wins: a pattern set from outside, then the home view on any device, then the
    // device. A tablet held upright falls through to three entries.
    if (auto own = CategoryChoice::RowsPattern(); !own.empty()) return own;
    if (AppHooks::CurrentViewName() == "HomeView") return {{1}};
    if (Device::IsTablet() && Device::IsLandscape()) return {{1}, {2}, {3}, {4}};
    if (Device::IsPortraitPhone()) return {{1}, {2}};
    return {{1}, {2}, {3}};
}

Ref<GalleryItem> ShopCategoriesList::CreateItem(const Ref<CategoryInfo>& category) const {
    const auto tile = Make<CategoryListItem>(category);
    tile->isTileItem = true;
    return tile;
}

Ref<GalleryItem> TaxonomyCategoriesList::CreateItem(const Ref<CategoryInfo>& category) const {
    const auto chip = Make<TaxonomyCategoryListItem>();
    chip->id = category->name, chip->caption = category->name;
    return chip;
}

}  // namespace app
