/*
 * Fills a screen with a shop's categories as tiles, and with products where a category has no
 * tiles. Tiles, chips and the search field all lead to UpdateCategories, which disposes of the
 * lists on show, notes the new category in current_ and builds the lists for it. The back button
 * reads current_ to see whether there is a way up and where it leads. Step lays out the search
 * field, which stands in the toolbar outside instance_ and so has to be disposed of separately on
 * exit.
 */
#include "app/editor/catalog_ui/FurnitureShopView.h"

#include "app/editor/catalog_ui/ShopCategoriesList.h"
#include "app/retail/affiliate/FurnitureCategoriesStorageHelper.h"
#include "app/retail/affiliate/HouzzCatalog.h"
#include "app/shell/App.h"
#include "app/shell/AppScreen.h"
#include "app/shell/Main.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/RectTools.h"
#include "app/ui/gallery/TileParts.h"
#include "app/ui/gallery/UITileGallery.h"

namespace app {

void FurnitureShopView::EnterView(const Parameters& parameters) {
    ScreenView::EnterView(parameters);
    shop_ = GetValue<Ref<Shop>>(parameters, "Shop");
    if (!shop_ && HouzzCatalog::IsOpen()) shop_ = FurnitureCategoriesStorageHelper::Instance();
    // Without a shop neither instance_ nor search_ is made in this call, which is why ExitView and
    // Step test for them.
    if (!shop_) return;
    AppScreen::ShowTitle("");
    instance_ = Templates::Instantiate("furniture-shop", &Canvas::BackgroundLayer().Owner());
    SetTop(*Rectangle::Of(instance_.Get()), float(GuiUtils::TopMenuHeight()));
    const auto first = GetValue<Ref<CategoryInfo>>(parameters, "Category");
    UpdateCategories(first ? first : shop_->RootCategory());

    search_ = Make<SearchFieldController>(
        *Rectangle::Of(&Main::TopToolbar().Owner()),
        [this](const std::string& text) {
            // A search without a match still counts as one: the category is none, isSearch is
            // true, and the product list is made from that.
            UpdateCategories(text.empty() ? shop_->RootCategory() : shop_->SearchCategory(text), !text.empty());
        },
        [this] { UpdateCategories(shop_->RootCategory()); });
    // The toolbar's layout leaves the field alone, since Step sets its place.
    search_->Instance()->GetOrAdd<LayoutElement>()->SetIgnored(true);
    const auto back = Make<CustomActionCommand>([this] { GoBack(); }, "CategoryNavigateBack");
    back->visibilityCommand = Make<VisibilityCommand>([view = WeakRef(this)] { return view && view->CanGoBack(); });
    AppScreen::LeftToolbar().AddButton(Make<ToolbarButton>(back, "", "other/back@2x.png"));
}

void FurnitureShopView::ExitView() {
    ScreenView::ExitView();
    if (search_) std::exchange(search_, nullptr)->Dispose();
    DisposeLists();
    if (instance_) instance_->Destroy();
}

// The search field has the room between the buttons.
void FurnitureShopView::Step() {
    ScreenView::Step();
    if (!search_ || !search_->Instance()) return;
    Rectangle& field = search_->SearchFieldRect();
    // Each side keeps a gap of 10 to the buttons: with a left toolbar 100 wide and no device
    // offset the field begins at 110.
    float before = AppScreen::LeftToolbar().GetRectWidth() + 10, behind = AppScreen::RightToolbar().GetRectWidth() + 10;
    // Mirrored, the two toolbars change sides, so their widths are swapped, while the device's own
    // offsets below stay with their edges.
    if (Templates::IsMirrored()) std::swap(before, behind);
    const float top = float(Device::TopOffset()) + 8;
    field.SetAnchors({0, 1}, {1, 1});
    field.SetOffsetMin({float(Device::LeftOffset()) + before, -top - 40});
    field.SetOffsetMax({-float(Device::RightOffset()) - behind, -top});
}

void FurnitureShopView::UpdateCategories(const Ref<CategoryInfo>& category, bool isSearch) {
    // The old lists go first, as the new ones are built in the same parts of the screen and
    // entered in the same lists_.
    DisposeLists();
    // What a search has found belongs to nobody, and is the way back from what lies below it.
    if (isSearch) found_ = category;
    current_ = category;
    ShowText(*instance_, "CategoryTitle", category ? category->GetTranslatedTitle() : "");
    const auto open = [this](const Ref<CategoryInfo>& chosen) { UpdateCategories(chosen); };
    Ref<ListCommand> tiles = Make<ShopCategoriesList>(category, open), chips, products;
    tiles->SetRowsPadding(20), tiles->SetCellMargin(10);
    // No tiles means that there is nothing further down to open, so the products take their place.
    if (tiles->Items().empty()) {
        tiles = nullptr;
        products = shop_->CreateProductList(category, isSearch);
        products->SetRowsPadding(20), products->SetStartPadding(0), products->SetCellMargin(10);
    }
    // The shop's chips need an actual category, which a search without a match doesn't give.
    if (products && category) {
        chips = Make<TaxonomyCategoriesList>(shop_->GetTaxonomyCategories(*category), open);
        chips->SetCellMargin(10), chips->SetStartPadding(20);
        if (chips->Items().empty()) chips = nullptr;
    }
    // All three parts are passed on, also without a list, so that what the last category showed is
    // hidden.
    ShowList("CategoriesList", tiles, true);
    ShowList("TaxonomyCategories", chips, false);
    ShowList("FurnitureGallery", products, true);
}

void FurnitureShopView::ShowList(const char* part, const Ref<ListCommand>& list, bool isVertical) {
    ShowPart(*instance_, part, bool(list));
    if (!list) return;
    auto* gallery = UIGalleryBase::Create<UITileGallery>(*instance_->Find(part), {.isVertical = isVertical});
    lists_.emplace_back(gallery, Make<GalleryController>(*gallery, list));
}

void FurnitureShopView::DisposeLists() {
    // lists_ is emptied before anything is disposed of, and each controller goes before the list
    // and the gallery that it joins.
    for (const auto& [gallery, controller] : std::exchange(lists_, {})) {
        controller->Dispose();
        controller->Command()->Dispose();
        if (gallery) gallery->Dispose();
    }
}

// What a search has found has no parent.
bool FurnitureShopView::CanGoBack() const {
    // True without a category, below a parent, and for a parentless category whose request differs
    // from the root's. The root itself has no parent and the same request, so there the button is
    // hidden.
    return !current_ || current_->parent || current_->request != shop_->RootCategory()->request;
}

void FurnitureShopView::GoBack() {
    // Right below the root it leaves for the app's previous screen if there is one, and otherwise
    // shows the root. Without a parent, as after a search, the search field is cleaned instead.
    const Ref<CategoryInfo> parent = current_ ? current_->parent.Lock() : nullptr;
    if (parent == shop_->RootCategory() && App::CanNavigateBack()) App::NavigateBack();
    else if (parent) UpdateCategories(parent);
    else search_->Clean();
}

}  // namespace app
