#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "document/retail/IkeaNames.h"
#include "document/retail/IkeaStore.h"
#include "engine/base/Routine.h"

namespace app {

using namespace document;

// Finds a store's article for a variation of the catalog: by its numbers, by those of related articles, by words, or on
// the store's pages.
//
//     StartRoutine(ServerApi::Host(), IkeaSearchApi::SearchProduct(variation, store, [](const auto& found) { ... },
//     {}));
//
// Each search calls back exactly once, just before it ends, whatever the stores answer. Answers are cached.
class IkeaSearchApi {
public:
    struct Result {
        std::optional<IkeaVariation> article;
        std::string url;      // the article's page; without an article it may be the store's search page
        std::string keyword;  // that found it in the search service
        // The store answered every question. If not, finding nothing says nothing about the product.
        bool wasAnswered = false;
    };
    using Callback = std::function<void(const Result&)>;

    struct Options {
        // No search by words, related articles only where they are the same, and pages are read, not only found.
        bool onlyById = false;
        bool allowRelatedSearch = true;
        bool trySearchWebIfJsonEmpty = false;
    };
    static Routine SearchProduct(Ref<FurnitureVariationInfo> variation, IkeaStore store, Callback callback,
                                 Options options);

    // ---- Its sources, one by one ----
    // The first of the keywords, numbers or words, that the store's search service knows.
    static Routine SearchProductJson(std::vector<std::string> keywords, IkeaStore store, bool isWallFurniture,
                                     Callback callback);
    // The first of the addresses that is a real page. With `onlyById` it must be a product's, and is read.
    static Routine SearchProductWeb(std::vector<std::string> urls, IkeaStore store, Callback callback, bool onlyById,
                                    bool isWallFurniture);
    // The other articles of its product, as the backend knows them.
    struct Related {
        std::vector<IkeaVariation> exact;    // of the same colour
        std::vector<IkeaVariation> related;  // all, those of a similar colour first
    };
    // `colorName` also counts as the variation's colour; it may be empty.
    static Routine SearchProductRelatedIds(Ref<FurnitureVariationInfo> variation, std::string colorName,
                                           std::function<void(const Related&)> callback);
};

}  // namespace app
