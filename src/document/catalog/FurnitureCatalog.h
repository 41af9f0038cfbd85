#pragma once

#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "document/catalog/FurnitureInfo.h"
#include "document/catalog/SearchInfo.h"
#include "engine/base/Fingerprints.h"
#include "engine/base/Generator.h"

namespace document {

// The way into the catalog: one item, the items with some tags, or a search.
//
//     auto pages = FurnitureCatalog::SearchFurnitureVariationsPaged(request);
//     while (pages.Next())
//         if (const auto& page = pages.Value()) Show(*page);   // none: ask again in a later frame
class FurnitureCatalog {
public:
    using Items = std::vector<Ref<FurnitureInfo>>;
    using Variations = std::vector<Ref<FurnitureVariationInfo>>;
    using Categories = std::vector<Ref<CategoryInfo>>;

    // By id ("021") or path ("Models/sofas/021/021"). None, with a word in the log, for an unknown or damaged one.
    static Ref<FurnitureInfo> GetFurnitureById(const std::string& id);
    // All that satisfy the tags, each read from its file. See EntityStorage::Get.
    static Items GetFurniture(const std::vector<std::string>& tags, bool isSearch);
    // Whether a list of these tags would show any item today. Opens no file.
    static bool HasFurniture(const std::vector<std::string>& tags);
    // By the request's first two tags and its category's.
    static Items GetFurniture(const SearchInfo& request);

    // Where the item belongs.
    static Categories LookupCategories(const FurnitureInfo& item);
    // False for a category without a photo, too.
    static bool IsNewCategoryInList(const Ref<CategoryInfo>& category, const Categories& categories);

    // What a search has found so far besides its results. Several searches may share one.
    struct Found {
        std::vector<std::pair<Ref<CategoryInfo>, int>> categories;  // with their weights
        Fingerprints items;                                         // whose categories are known
    };
    struct SearchEvents {
        std::function<void(const Categories& ranked)> onCategoryFound;
        std::function<void(int count)> onCountEstimateUpdated;
        std::shared_ptr<Found> found;
    };

    // The variations that answer the request, the best first; a none says that nothing is ready yet.
    static Generator<Ref<FurnitureVariationInfo>> SearchFurnitureVariations(Ref<SearchInfo> request,
                                                                            SearchEvents events = {});
    // The same in pages of 20 with keywords and 35 without. Nothing found is one empty page.
    static Generator<std::optional<Variations>> SearchFurnitureVariationsPaged(Ref<SearchInfo> request,
                                                                               SearchEvents events = {});

    // The one item for an entity; none for a damaged one.
    static Ref<FurnitureInfo> ItemOf(const Ref<Entity>& entity);
    // Definition files are read again when they are next needed. Items in use stay as they are.
    static void CloseFiles();
    // The same for one variation's item, where FindAgain will give an equal one: not for what was chosen by chance or
    // by a kitchen's style, or was made by somebody else.
    static bool Release(const FurnitureVariationInfo& variation);
    static Ref<FurnitureVariationInfo> FindAgain(const std::string& itemId, const std::string& variationId);
    // The catalog's files have changed: everything is read again when it is next asked for.
    static void Reload();
};

}  // namespace document
