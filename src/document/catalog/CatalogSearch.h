#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "document/catalog/FurnitureCatalog.h"
#include "document/catalog/FurnitureSortingHelper.h"
#include "document/catalog/ItemCards.h"
#include "document/catalog/SearchWords.h"
#include "engine/base/Fingerprints.h"

namespace document {

// One run of the catalog's search. It works through these, and only as far as its results are asked for:
//  1. the items that are called as was typed;
//  2. the items whose names answer the words better than any category's, then those of the categories that the words
//     name, from each in turn;
//  3. all items that answer the words, those first that answer most of them.
// Words of another language are translated meanwhile; when that brings new ones, the search goes on with them and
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
    struct NamedCategory {
        Ref<CategoryInfo> category;
        SearchWords::Answer answer;
    };
    // An item, or those of its variations that answer the words better than it does by itself.
    struct Match {
        int sum;
        FurnitureSortingHelper::ItemPlace place;
        const ItemCard* item;
        std::optional<SearchWords::Answer> ownAnswer;
    };

    CatalogSearch(Ref<SearchInfo> request, Events events) : request_(std::move(request)), events_(std::move(events)) {}
    // The results of each stage; some may come again.
    Results Run();
    Results RunWords(SearchWords words, Words typed);
    // Of those with the same sum, higher than `above`, the ones in these categories come first: a pet's bed is called a
    // bed, and is none for people.
    static void NamedFirst(const Categories& named, std::vector<Match>& matches, int above);
    // Those with a higher sum.
    Results RunMatches(SearchWords words, std::vector<Match> matches, int above);
    Results RunInTurn(Categories categories);
    Results RunTags(Words tags);
    Results RunArticle(std::string number);
    static Results UserAssets();

    // Those that have a word in their name.
    static std::vector<NamedCategory> FindCategories(const SearchWords& words);
    // Of the one that best answers all words; 0 when none does.
    static int SumOf(const SearchWords& words, const std::vector<NamedCategory>& categories);
    // Those that best answer all words. One without tags stands for those below it.
    Categories ChooseNamed(const SearchWords& words, const std::vector<NamedCategory>& candidates) const;
    // Among the items that hold one of these words.
    std::vector<Match> FindMatches(const SearchWords& words, const std::vector<NamedCategory>& categories,
                                   const Words& holding) const;
    bool IsWanted(const ItemCard& item) const;
    FurnitureCatalog::Variations VariationsOf(const ItemCard& item);

    // Whether the variation hasn't been shown yet.
    bool IsNew(const FurnitureVariationInfo& variation);
    bool CollectsCategories() const;
    void AppendCategories(const Categories& categories);

    Ref<SearchInfo> request_;
    Events events_;
    Fingerprints shown_;  // by UniqueId

    int itemCount_ = 0, variationsTaken_ = 0, itemsTaken_ = 0;  // for the estimate
};

}  // namespace document
