#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "document/catalog/FurnitureCatalog.h"
#include "document/catalog/FurnitureSortingHelper.h"
#include "document/catalog/ItemCards.h"
#include "engine/base/Fingerprints.h"

namespace document {

// One run of the catalog's search. It works through these, and only as far as its results are asked for:
//  1. the items of the categories that the request or its keywords name, in turn;
//  2. items whose tags or captions hold the typed words, then any of them, then what the catalog calls them;
//  3. all other items that answer the keywords, wholly or in part.
// Words of another language are translated meanwhile; when that brings new ones, the search begins again with them and
// leaves out what it has shown.
class CatalogSearch {
public:
    using Results = Generator<Ref<FurnitureVariationInfo>>;
    using Words = std::vector<std::string>;
    using Categories = FurnitureCatalog::Categories;
    using Events = FurnitureCatalog::SearchEvents;

    static Results Start(Ref<SearchInfo> request, Events events);

    // The first two tags of the request and those of its category.
    static Words GetQueryTags(const SearchInfo& request);
    // The same photo, or the same tags.
    static bool IsSameCategory(const CategoryInfo& a, const CategoryInfo& b);

private:
    // A search within another one.
    struct Inner {
        bool isInner = false;
        bool usesSearchWords = true;  // looks the tags up among the search words
    };
    // The items that answer keywords, each list in the order of items. Those whose variations are layouts come last.
    struct Matches {
        ItemCards::List whole, wholeModular, partial, partialModular, others;
    };
    struct Translation {
        bool isWanted = false;
        std::optional<std::string> english;
    };

    CatalogSearch(Ref<SearchInfo> query, Events events, Inner inner);
    static Results Start(Ref<SearchInfo> request, Events events, Inner inner);
    // The results of each stage; some may come again.
    Results Run();
    Results RunCategories(Categories categories);
    Results RunTags();
    Results RunWords();
    Results RunMatching(ItemCards::List items);
    Results RunInner(Ref<SearchInfo> request, bool usesSearchWords = true);
    Results RunInner(const Words& tags, bool usesSearchWords = true);
    static Results UserAssets();

    void AskForTranslation();
    // True when it has brought new words.
    bool TakeTranslation();

    std::optional<Categories> FindCategories() const;
    Categories MatchCategories() const;
    std::vector<Words> FindWordTags() const;
    // The request's tags without those for finishes, which are no items.
    Words FindItemTags() const;
    Matches FindMatches(const SearchInfo& request, const Words& tags);
    FurnitureCatalog::Variations VariationsOf(const ItemCard& item);

    // Whether the variation hasn't been shown yet.
    bool IsNew(const FurnitureVariationInfo& variation);
    bool CollectsCategories() const;
    void AppendCategories(const Categories& categories);

    Ref<SearchInfo> query_, request_;  // the caller's, and the copy that is worked on
    Events events_;
    Inner inner_;
    std::shared_ptr<Translation> translation_ = std::make_shared<Translation>();
    Fingerprints shown_;  // by UniqueId

    int itemCount_ = 0, variationsTaken_ = 0, itemsTaken_ = 0;  // for the estimate
};

}  // namespace document
