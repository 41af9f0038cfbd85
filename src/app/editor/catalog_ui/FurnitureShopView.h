#pragma once

#include "app/shell/ScreenView.h"
#include "app/ui/gallery/GalleryController.h"
#include "app/ui/widgets/SearchFieldController.h"
#include "document/catalog/CategoryInfo.h"

namespace app {

using namespace document;

// What a shop sells. Its categories know their parents and subcategories.
class Shop : public Object {
public:
    virtual Ref<CategoryInfo> RootCategory() = 0;
    // None when nothing matches.
    virtual Ref<CategoryInfo> SearchCategory(const std::string& text) = 0;
    virtual std::vector<Ref<CategoryInfo>> GetTaxonomyCategories(const CategoryInfo& category) = 0;
    // `category` is none after a search without a match.
    virtual Ref<ListCommand> CreateProductList(const Ref<CategoryInfo>& category, bool isSearch) = 0;
};

// A whole screen to browse a shop: its categories as tiles and, where these end, its products. Parameters:
//     Shop        Ref<Shop>; without one the affiliate shop, where there is that
//     Category    Ref<CategoryInfo> to begin with
class FurnitureShopView final : public ScreenView {
public:
    void EnterView(const Parameters& parameters) override;
    void ExitView() override;
    void Step() override;

private:
    void UpdateCategories(const Ref<CategoryInfo>& category, bool isSearch = false);
    // In the part of that name, which is hidden without a list.
    void ShowList(const char* part, const Ref<ListCommand>& list, bool isVertical);
    void DisposeLists();
    bool CanGoBack() const;
    void GoBack();

    Ref<Shop> shop_;
    Ref<CategoryInfo> current_, found_;
    Ref<SceneObject> instance_;
    Ref<SearchFieldController> search_;
    std::vector<std::pair<Ref<UIGalleryBase>, Ref<GalleryController>>> lists_;
};

}  // namespace app
