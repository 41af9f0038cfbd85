/*
 * Builds a catalog request from a category or from another request, and picks an article number
 * out of the typed words.
 */
#include "document/catalog/SearchInfo.h"

namespace document {

SearchInfo::SearchInfo(const CategoryInfo& category, const std::optional<Words>& tags, Words keywords)
    : tags(tags ? *tags : category.Tags()),
      searchKeywords(std::move(keywords)),
      categoryName(category.name),
      sort(category.sort) {}

SearchInfo::SearchInfo(const SearchInfo& parent, const Words& more)
    : tags(parent.tags),
      searchKeywords(parent.searchKeywords),
      categoryName(parent.categoryName),
      furnitureId(parent.furnitureId),
      customCategoryMatched(parent.customCategoryMatched) {
    // Tags are added, not replaced, and all must hold, so the new request can only be narrower.
    tags.insert(tags.end(), more.begin(), more.end());
}

std::string SearchInfo::ArticleNumber() const {
    std::string number;
    for (std::string digits : searchKeywords) {
        // Separators within a keyword vanish: "604.123-45" gives "60412345", while "160x200" gives
        // six digits and counts as well.
        std::erase_if(digits, [](char c) { return c < '0' || c > '9'; });
        if (digits.size() >= 5) number = digits;
    }
    return number;
}

}  // namespace document
