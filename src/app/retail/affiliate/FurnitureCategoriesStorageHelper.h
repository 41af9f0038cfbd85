#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "app/editor/catalog_ui/FurnitureShopView.h"

namespace app {

// The affiliate shop as the shop's view sees it: a tree of categories to browse, and a taxonomy to search, whose lines
// ("Home & Garden > Decor > Rugs") are what products are asked for by.
class FurnitureCategoriesStorageHelper final : public Shop {
public:
    // With the package's tree and taxonomy.
    static Ref<FurnitureCategoriesStorageHelper> Instance();
    // `tree` is JSON. A category named "Include" stands for the children of the one that its request names: "A/B".
    FurnitureCategoriesStorageHelper(std::string_view tree, std::string_view taxonomy);

    Ref<CategoryInfo> RootCategory() override { return root_; }
    // For the first line that holds all its words.
    Ref<CategoryInfo> SearchCategory(const std::string& text) override;
    // All lines below its own, however deep.
    std::vector<Ref<CategoryInfo>> GetTaxonomyCategories(const CategoryInfo& category) override;
    Ref<ListCommand> CreateProductList(const Ref<CategoryInfo>& category, bool isSearch) override;

private:
    Ref<CategoryInfo> root_;
    std::vector<std::string> taxonomy_;
    std::string lastSearchRequest_;
};

}  // namespace app
