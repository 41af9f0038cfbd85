#pragma once

#include "app/asset_editor/categories/AssetCategory.h"
#include "app/editor/catalog_ui/CategoryListItem.h"
#include "app/ui/commands/ListCommand.h"

namespace app {

// A kind within a category, such as "Corner / Sofas". It shows the item that stands for it.
class SubcategoryListItem final : public CategoryListItem {
public:
    SubcategoryListItem(Ref<CategoryInfo> category, Ref<FurnitureInfo> item)
        : CategoryListItem(std::move(category)), item(std::move(item)) {}

    Ref<FurnitureInfo> item;

private:
    Ref<Sprite> LoadPicture() override;
};

// The categories into which an asset can be put. Choosing one first lists the kinds within it behind it.
class AssetCategoryList final : public ListCommand {
public:
    // The selection was made while there was one already, or was confirmed.
    bool isSubcategory = false;
    // The last choice brought more than one kind.
    bool hasSubcategories = false;

    void SetSelectedItem(Ref<GalleryItem> item) override;
    document::Caption EmptyItemsTitle() const override { return "#SearchNotFound"; }
    // Fills it, once.
    void Shown() override;

    // Of its most expensive variation.
    static Ref<Texture> LoadFurnitureThumbnail(const FurnitureInfo& furniture);
    // From the names of a kind, of the category in which it was found and of the chosen one, as far as they differ.
    static std::string SubcategoryTitle(const std::string& kind, const std::string& found, const std::string& chosen);
    static bool HaveSameTags(const CategoryInfo& a, const CategoryInfo& b);

private:
    void FillItems();
    void ExpandSubcategories(const Ref<CategoryListItem>& row);

    bool isSelecting_ = false;
};

}  // namespace app
