#pragma once

#include <optional>
#include <string>
#include <vector>

#include "document/catalog/CategoryInfo.h"
#include "document/catalog/VariationFilter.h"

namespace document {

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
    // What the search found out: the one category that the words name.
    Ref<CategoryInfo> customCategoryMatched;

    // The digits of the last keyword that has at least five; empty without one.
    std::string ArticleNumber() const;
};

}  // namespace document
