#pragma once

#include <functional>

#include "app/ui/commands/ListCommand.h"
#include "document/catalog/CategoryInfo.h"

namespace app {

using namespace document;

// Categories of a shop, without the hidden ones. Choosing one tells whoever made the list.
class CategoryChoice : public ListCommand {
public:
    using Categories = std::vector<Ref<CategoryInfo>>;
    using OnSelect = std::function<void(const Ref<CategoryInfo>&)>;

    CategoryChoice(Categories categories, OnSelect onSelectItem)
        : categories_(std::move(categories)), onSelectItem_(std::move(onSelectItem)) {}
    void SetSelectedItem(Ref<GalleryItem> item) override;

protected:
    void Init() override;
    virtual Ref<GalleryItem> CreateItem(const Ref<CategoryInfo>& category) const = 0;

private:
    Categories categories_;
    OnSelect onSelectItem_;
};

// The categories within one category, as tiles, in as many columns as suit the screen.
class ShopCategoriesList final : public CategoryChoice {
public:
    ShopCategoriesList(const Ref<CategoryInfo>& category, OnSelect onSelectItem)
        : CategoryChoice(category ? category->subcategories : Categories(), std::move(onSelectItem)) {}
    std::vector<std::vector<int>> RowsPattern() const override;
    int EndPadding() const override { return 20; }

private:
    void Init() override;
    Ref<GalleryItem> CreateItem(const Ref<CategoryInfo>& category) const override;
};

// Narrower kinds of product, as one row of chips.
class TaxonomyCategoriesList final : public CategoryChoice {
public:
    using CategoryChoice::CategoryChoice;

private:
    Ref<GalleryItem> CreateItem(const Ref<CategoryInfo>& category) const override;
};

}  // namespace app
