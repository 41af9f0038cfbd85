/*
 * Shows one category's products as tiles that grow page by page. LoadItems takes a page from the
 * cache or asks HouzzCatalog for it, FillItems appends its tiles and decides whether more can
 * follow, and SetStatus gives the gallery the tiles together with the text for an empty list. The
 * number of tiles and afterId_ together mark the position, so they have to advance together.
 */
#include "app/retail/affiliate/HouzzFurnitureList.h"

#include <map>

#include "app/editor/catalog_ui/FurnitureCatalogController.h"
#include "document/core/AppAnalytics.h"
#include "document/core/Device.h"
#include "document/core/Settings.h"
#include "engine/base/PerRun.h"

namespace app {

namespace {

using PageKey = std::pair<std::string /* category's request */, size_t /* products before it */>;

// A category's first page is kept under {request, 0}; after 20 tiles the next is under {request,
// 20}.
std::map<PageKey, HouzzCatalog::Page>& ItemsCache() {
    static PerRun<std::map<PageKey, HouzzCatalog::Page>> pages;
    return *pages;
}

}  // namespace

void HouzzFurnitureList::Init() {
    FurnitureList::Init();
    DrawSettings settings;
    settings.horizontalLayout = true;
    settings.size = {375, 185};
    SetDrawSettings(settings);
    LoadItems();
}

std::vector<std::vector<int>> HouzzFurnitureList::RowsPattern() const {
    if (Device::IsTablet() && Device::IsLandscape()) return {{1}, {2}};
    if (Device::IsLandscapePhone()) return {{2}};  // one alone would be higher than the list
    return {{1}};
}

// ---- Loading ----

void HouzzFurnitureList::ExtendItems() {
    // While a page is loading, afterId_ still names that page, so a second request would bring the
    // same products twice.
    if (CanExtendItems() && !IsLoading() && !IsDisposed()) LoadItems();
}

void HouzzFurnitureList::LoadItems() {
    if (!category_) return SetStatus(Status::Error);
    const PageKey key{category_->request, tiles_.size()};
    if (const auto kept = ItemsCache().find(key); kept != ItemsCache().end()) return FillItems(kept->second);
    SetStatus(Status::Loading);
    HouzzCatalog::LoadFurnitureByCategory(category_, ItemsPerPage, afterId_,
                                          [list = WeakRef(this), key](const auto& page) {
                                              // Kept before the list is checked, so a page that
                                              // arrives after the list was closed still serves the
                                              // next one. Failures aren't kept, so a later list
                                              // asks again.
                                              if (page) ItemsCache()[key] = *page;
                                              if (!list || list->IsDisposed()) return;
                                              if (page) list->FillItems(*page);
                                              else list->SetStatus(Status::Error);
                                          });
}

void HouzzFurnitureList::FillItems(const HouzzCatalog::Page& page) {
    for (const auto& product : page.products) tiles_.push_back(CreateGalleryItem(product));
    // An id equal to the one just used would bring the same page forever, so it ends the list too.
    // The comparison needs the old afterId_, which the next line overwrites.
    SetCanExtendItems(!page.products.empty() && !page.afterId.empty() && page.afterId != afterId_);
    afterId_ = page.afterId;
    // Has to come before ExtendItems, which refuses while the status is Loading.
    SetStatus(Status::Ready);
    // Unreadable records can leave a page short: with 6 tiles the next page is fetched at once,
    // with 10 it isn't.
    if (tiles_.size() < ItemsPerPage / 2) ExtendItems();
}

void HouzzFurnitureList::SetStatus(Status status) {
    status_ = status;
    statusText_ = status == Status::Loading ? "#Loading"
                  : status == Status::Ready ? (tiles_.empty() ? "#SearchNotFound" : "")
                  : Settings::IsDebug()     ? "items is empty"
                                            : "#NoInternetError";
    if (status != Status::Loading && !searchText_.empty()) {
        // No category after a search means that the search matched nothing, so the connection
        // isn't blamed.
        if (!category_) statusText_ = "#SearchNotFound";
        if (!Settings::IsDebug())
            AppAnalytics::LogEvent(searchText_, "SearchHouzzProduct", tiles_.empty() ? "fail" : "success", -1);
    }
    // The gallery reads the text when it is given the items.
    if (tiles_.empty() || tiles_ != Items()) SetItems(tiles_);
}

void HouzzFurnitureList::Dispose() {
    // Ends the loading state, which the answer won't do once the list is disposed.
    if (IsLoading()) SetStatus(Status::Error);
    FurnitureList::Dispose();
}

// ---- Choosing ----

Ref<FurnitureVariationInfo> HouzzFurnitureList::Value() {
    const Ref<Furniture>& placed = clickedFurniture ? clickedFurniture : furniture;
    return placed ? placed->Info() : nullptr;
}

void HouzzFurnitureList::SetValue(Ref<FurnitureVariationInfo> value) {
    const HouzzFurniture* product = value ? HouzzFurnitureVariationInfo::ProductOf(*value) : nullptr;
    if (!product) return;
    // Choosing the present value again only reopens its details, without reporting it a second
    // time.
    if (value != Value()) {
        // A product that isn't among the tiles is ignored. Tiles are added only when there is a
        // category, so category_ can be used below.
        if (!DomainToItem(value)) return;
        if (!Settings::IsDebug())
            AppAnalytics::LogEvent(category_->name, "HouzzProductInfo", product->additional.id, -1);
    }
    FurnitureCatalogController::Instance().ExpandFurnitureDetails(value);
}

}  // namespace app
