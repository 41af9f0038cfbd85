#pragma once

#include <optional>
#include <string>
#include <vector>

#include "document/catalog/CategoryInfo.h"
#include "document/catalog/VariationFilter.h"

namespace document {

struct ItemCard;

// One question to the catalog: which items, and in which order. All parts that are set must hold.
class SearchInfo : public Object {
public:
    using Words = std::vector<std::string>;

    SearchInfo() = default;
    // The category's own tags unless others are given.
    explicit SearchInfo(const CategoryInfo& category, const std::optional<Words>& tags = {}, Words keywords = {});
    // The same question, for items that also have `tags`.
    explicit SearchInfo(const SearchInfo& parent, const Words& tags = {});

    Words tags;                // each may hold alternatives: "Sofa|Armchair"
    Words searchKeywords;      // as typed
    std::string categoryName;  // of the category tree, or "Recent"
    std::string furnitureId;   // only the variations of this item
    SortType sort = SortType::PriceLow;
    // Normalized, and with their translations. The search sets them.
    std::optional<Words> fixedKeywords;
    // What the search found out: the one category that the words name.
    Ref<CategoryInfo> customCategoryMatched;

    const Words& FixedSearchKeywords() const { return fixedKeywords ? *fixedKeywords : searchKeywords; }
    // The digits of the last keyword that has at least five; empty without one.
    std::string ArticleNumber() const;

    // How far something answers the keywords.
    struct Outcome {
        Words unmatched;
        bool isMatched = false;
        bool isPartial = false;  // some were found, not only words for colours and sizes
    };
    Outcome Match(const CategoryInfo& category) const;
    Outcome Match(const ItemCard& item) const;
    // Whether a variation has all that its item left unmatched.
    bool Match(const FurnitureVariationInfo& variation, const Outcome& item) const;
    // False when no variation of the item can have it.
    bool MayHaveMatch(const ItemCard& item, const Outcome& outcome) const;

private:
    Outcome MatchWords(const Words& keywords, const Words& texts, bool wholeWords) const;
};

}  // namespace document
