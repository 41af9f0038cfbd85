/*
 * Turns catalog entities into shared furniture items and hands out search results in pages. Single
 * lookups, tag lists and FindAgain all pass through ItemOf, whose map gives the same item for the
 * same entity until it is emptied. CloseFiles and Release undo this: they drop the variations that
 * items keep, forget the items and let the entity storage read the files anew. Reload does that
 * for the whole catalog and then resets the storages built on the same files.
 */
#include "document/catalog/FurnitureCatalog.h"

#include <algorithm>
#include <unordered_map>

#include "document/catalog/CatalogSearch.h"
#include "document/catalog/CatalogServices.h"
#include "document/catalog/EntityStorage.h"
#include "document/catalog/FurnitureCategoriesStorage.h"
#include "document/catalog/FurnitureHelper.h"
#include "document/catalog/FurnitureSearchStorage.h"
#include "document/catalog/FurnitureSortingHelper.h"
#include "document/catalog/ItemCards.h"
#include "document/catalog/ModuleVariations.h"
#include "document/catalog/Wire2DFurnitureHelper.h"
#include "document/core/ErrorHelper.h"

namespace document {

namespace {

// One item for each entity, so that its variations are made once. Damaged ones are none.
auto& SharedItems() {
    static auto* items = new std::unordered_map<Ref<Entity>, Ref<FurnitureInfo>>();
    return *items;
}

}  // namespace

Ref<FurnitureInfo> FurnitureCatalog::ItemOf(const Ref<Entity>& entity) {
    if (!entity) return {};
    // The empty place is entered before the item is made. If making it throws, the place stays
    // none, so a damaged entity is logged once and not tried again until the map is emptied.
    const auto [place, isNew] = SharedItems().try_emplace(entity);
    if (!isNew) return place->second;
    try {
        place->second = Make<FurnitureInfo>(entity);
        // Marks the items that came from the map; Release refuses others.
        place->second->isShared_ = true;
    } catch (const std::exception& error) {
        ErrorHelper::LogError(std::string("A catalog item is left out. ") + error.what());
    }
    return place->second;
}

Ref<FurnitureInfo> FurnitureCatalog::GetFurnitureById(const std::string& id) {
    return ItemOf(EntityStorage::Instance().Get(id));
}

FurnitureCatalog::Items FurnitureCatalog::GetFurniture(const std::vector<std::string>& tags, bool isSearch) {
    Items items;
    for (const Ref<Entity>& entity : EntityStorage::Instance().Get(tags, isSearch))
        if (entity->IsItem() && !entity->tags.empty())
            if (auto item = ItemOf(entity)) items.push_back(std::move(item));
    return items;
}

bool FurnitureCatalog::HasFurniture(const std::vector<std::string>& tags) {
    // Stops at the first item that counts. Plinths and ceiling moldings don't, as the paged search
    // leaves them out too: a list with nothing else would look empty.
    for (auto items = ItemCards::Instance().Find(tags); items.Next();)
        if (const ItemCard& item = items.Value();
            item.IsOffered() && !item.HasTag("Plinth") && !item.HasTag("CeilingMolding"))
            return true;
    return false;
}

FurnitureCatalog::Items FurnitureCatalog::GetFurniture(const SearchInfo& request) {
    return GetFurniture(CatalogSearch::GetQueryTags(request), false);
}

FurnitureCatalog::Categories FurnitureCatalog::LookupCategories(const FurnitureInfo& item) {
    return FurnitureCategoriesStorage::GetCategoriesByTags(item.SearchTags());
}

bool FurnitureCatalog::IsNewCategoryInList(const Ref<CategoryInfo>& category, const Categories& categories) {
    return category && !category->thumbnailPhoto.empty() &&
           std::none_of(categories.begin(), categories.end(),
                        [&](const auto& other) { return CatalogSearch::IsSameCategory(*category, *other); });
}

Generator<Ref<FurnitureVariationInfo>> FurnitureCatalog::SearchFurnitureVariations(Ref<SearchInfo> request,
                                                                                   SearchEvents events) {
    return CatalogSearch::Start(std::move(request), std::move(events));
}

Generator<std::optional<FurnitureCatalog::Variations>> FurnitureCatalog::SearchFurnitureVariationsPaged(
    Ref<SearchInfo> request, SearchEvents events) {
    if (request && request->categoryName == "Recent") {
        // A copy, since the caller may do other things between the pages. The recent variations
        // come as one page of whatever length, in their own order, without a search.
        const Variations recent = CatalogServices::Instance().recentVariations();
        if (events.onCountEstimateUpdated) events.onCountEstimateUpdated(int(recent.size()));
        co_yield recent;
        co_return;
    }
    const size_t pageSize = request && !request->searchKeywords.empty() ? 20 : 35;
    // The request is copied here, not moved, because sorting the pages needs it later.
    auto results = CatalogSearch::Start(request, std::move(events));
    Variations page;
    bool isFirst = true;
    while (results.Next()) {
        const Ref<FurnitureVariationInfo>& variation = results.Value();
        // Passed on at once, so that the caller gets control back while the search is still busy.
        // What the page has gathered so far is kept for the next round.
        if (!variation) co_yield std::nullopt;
        if (!variation || variation->item->IsPlinthOrCeilingMolding()) continue;
        page.push_back(variation);
        if (page.size() < pageSize) continue;
        // Sorts within this page only; what was already handed out stays where it is. 80
        // variations without keywords give pages of 35, 35 and 10.
        FurnitureSortingHelper::Sort(*request, page);
        co_yield std::exchange(page, {});
        isFirst = false;
    }
    // With exactly 70 variations the second page was the last, and no empty third one follows.
    // Only a search that gave no page before gets an empty one.
    if (page.empty() && !isFirst) co_return;
    if (request) FurnitureSortingHelper::Sort(*request, page);
    co_yield page;
}

void FurnitureCatalog::CloseFiles() {
    for (const auto& [entity, item] : SharedItems()) {
        if (!item) continue;
        // Emptying the map alone wouldn't reach the variations kept by an item that somebody still
        // holds, so they are let go of here first.
        item->keptDefault_ = nullptr;
        item->kept_.clear();
    }
    SharedItems().clear();
    ModuleVariations::Reload();
    EntityStorage::Reset();
}

bool FurnitureCatalog::Release(const FurnitureVariationInfo& variation) {
    FurnitureInfo& item = *variation.item;
    const auto hasThisId = [&](const auto& each) { return each && each->id == variation.id; };
    // The variation must be the item's own object, and no other of its variations may have the
    // same id: FindAgain goes by id and returns the first, so with two of id "a" it could give
    // back the wrong one. A refusal leaves everything as it was.
    if (!item.isShared_ || item.HasModularThumbnails() || variation.MaterialInfo().HasRandomMaterials() ||
        std::count(item.variations_.begin(), item.variations_.end(), &variation) != 1 ||
        std::ranges::count_if(item.variations_, hasThisId) != 1)
        return false;
    // Another variation of it may have been first.
    if (SharedItems().contains(item.entity) && !EntityStorage::Instance().Forget(item.entity)) return false;
    // Also reached when the entity has already left the map; the kept variations are dropped all
    // the same, and erasing does nothing.
    item.keptDefault_ = nullptr;
    item.kept_.clear();
    SharedItems().erase(item.entity);
    return true;
}

Ref<FurnitureVariationInfo> FurnitureCatalog::FindAgain(const std::string& itemId, const std::string& variationId) {
    // Asks for the file directly, so the id must be the path without its extension. After Release
    // this reads the definition again and makes a new item.
    const auto item = ItemOf(EntityStorage::Instance().GetFile(itemId + ".xml"));
    for (const auto& variation : item ? item->GetVariations() : Variations())
        if (variation->id == variationId) return variation;
    return nullptr;
}

void FurnitureCatalog::Reload() {
    // Comes first, so that no item made from an old entity is handed out again. It only resets the
    // entities; the call after it renews their indexes as well.
    CloseFiles();
    EntityStorage::Reload();
    ItemCards::Reload();
    ConfigStorage::Reload();
    FurnitureCategoriesStorage::Reload();
    FurnitureSearchStorage::Reload();
    FurnitureHelper::Reload();
    Wire2DFurnitureHelper::Reload();
    UsageStatsStorage::Furniture() = UsageStatsStorage("AddOrReplaceFurnitureList");
}

}  // namespace document
