/*
 * Browses a small made-up shop through FurnitureShopView, driven by taps and keys. The shop notes
 * the request of each product list it is asked for, so the test follows the view's moves by
 * reading that one string after each step. Steps build on each other: the way back depends on the
 * categories entered before.
 */
#include "app/editor/catalog_ui/CatalogEditor.h"
#include "app/editor/catalog_ui/FurnitureShopView.h"

namespace app {

namespace {

// Seating, with chairs and a hidden category in it. Its one product tells what was asked for.
class SmallShop final : public Shop {
public:
    SmallShop() {
        root_->subcategories = {seating_};
        seating_->subcategories = {Make<CategoryInfo>("Chairs", "seating/chairs"), Make<CategoryInfo>("Secret")};
        seating_->subcategories[1]->hidden = true;
        seating_->parent = root_;
        for (const auto& each : seating_->subcategories) each->parent = seating_;
    }
    Ref<CategoryInfo> RootCategory() override { return root_; }
    Ref<CategoryInfo> SearchCategory(const std::string& text) override { return Make<CategoryInfo>("", text); }
    std::vector<Ref<CategoryInfo>> GetTaxonomyCategories(const CategoryInfo& category) override {
        // Only Chairs gets a narrower level, so tapping it lists products and still offers a
        // further step down.
        if (category.name != "Chairs") return {};
        const auto narrower = Make<CategoryInfo>("Chairs for the very young", "seating/chairs/young");
        narrower->parent = seating_->subcategories[0];
        return {narrower};
    }
    Ref<ListCommand> CreateProductList(const Ref<CategoryInfo>& category, bool isSearch) override {
        // A trailing "?" marks a search: typing "stool" leaves "stool?", while browsing leaves the
        // bare request.
        asked = category->request + (isSearch ? "?" : "");
        return Make<ListCommand>();
    }
    std::string asked;

private:
    Ref<CategoryInfo> root_ = Make<CategoryInfo>("", "all"), seating_ = Make<CategoryInfo>("Seating", "seating");
};

}  // namespace

TEST_F(CatalogEditor, AShopIsBrowsedDownToItsProductsAndSearched) {
    const auto shop = Make<SmallShop>();
    App::CurrentScreen()->AddCustomParameter("Shop", Ref<Shop>(shop));
    App::CurrentScreen()->SetCurrentView<FurnitureShopView>();
    driver.Frames(3);
    const auto back = [] { return AppScreen::LeftToolbar().ToolbarButtons().back()->GetCommand(); };
    EXPECT_FALSE(back()->Visible());
    Tap("Seating");
    EXPECT_FALSE(driver.Shows("Secret"));
    // Seating only leads to subcategories, so no products are requested yet.
    EXPECT_EQ(shop->asked, "");
    Tap("Chairs");
    EXPECT_EQ(shop->asked, "seating/chairs");
    // Long names are cut to 17 characters and three dots.
    Tap("Chairs for the ve...");
    EXPECT_EQ(shop->asked, "seating/chairs/young");
    back()->Click();
    EXPECT_EQ(shop->asked, "seating/chairs");

    Tap("search-field(Clone)");
    driver.Type("stool");
    driver.Press(Key::Return);
    EXPECT_EQ(shop->asked, "stool?");
    ASSERT_TRUE(back()->Visible());
    // Back from a search ends at the top level, not at Chairs, where the search began.
    back()->Click();
    driver.Frames(3);
    EXPECT_TRUE(driver.Shows("Seating"));
}

}  // namespace app
