#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "document/catalog/FurnitureCatalog.h"
#include "document/catalog/FurnitureSortingHelper.h"
#include "document/catalog/ItemCards.h"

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
    // A search within another one: that one leaves out what comes again.
    struct Inner {
        bool isInner = false;
        bool usesSearchWords = true;  // looks the tags up among the search words
    };
    // Items by their place in the order of items; only as many are put in order as are taken.
    class Queue {
    public:
        void Add(const FurnitureSortingHelper::ItemPlace& place, const ItemCard* item) {
            items_.push_back({place, item});
        }
        void Close();
        const ItemCard* Take();  // nullptr at the end
        int Count() const { return count_; }

    private:
        struct Entry {
            FurnitureSortingHelper::ItemPlace place;
            const ItemCard* item;
        };
        static bool IsLater(const Entry& a, const Entry& b);

        std::vector<Entry> items_;
        int count_ = 0;
    };
    struct Translation {
        bool isWanted = false;
        std::optional<std::string> english;
    };

    CatalogSearch(Ref<SearchInfo> query, Events events, Inner inner);
    static Results Start(Ref<SearchInfo> request, Events events, Inner inner);
    Results Run();
    Results RunInner(Ref<SearchInfo> request, bool usesSearchWords = true);
    Results RunInner(const Words& tags, bool usesSearchWords = true);
    static Results UserAssets();

    void AskForTranslation();
    // True when it has brought new words.
    bool TakeTranslation();

    std::optional<Categories> FindCategories() const;
    Categories MatchCategories() const;
    std::vector<Words> FindWordTags() const;
    // Sorts the items into the queues. False when the request is for finishes only.
    bool Scan();
    FurnitureCatalog::Variations VariationsOf(const ItemCard& item);

    // Whether the variation is new here.
    bool Accept(const Ref<FurnitureVariationInfo>& variation);
    bool Passes(const Ref<FurnitureVariationInfo>& variation) {
        return !variation || inner_.isInner || Accept(variation);
    }
    bool CollectsCategories() const;
    void AppendCategories(const Categories& categories);

    Ref<SearchInfo> query_, request_;  // the caller's, and the copy that is worked on
    Events events_;
    Inner inner_;
    std::shared_ptr<Translation> translation_ = std::make_shared<Translation>();
    std::unordered_set<std::string> shown_;  // by UniqueId

    Queue matched_, matchedModular_, partial_, partialModular_, unmatched_;
    int variationsTaken_ = 0, itemsTaken_ = 0;
};

}  // namespace document
