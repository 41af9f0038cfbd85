#include "document/catalog/SearchInfo.h"

#include <algorithm>

#include "document/catalog/ItemCard.h"
#include "document/core/ReadingOrder.h"
#include "document/retail/IkeaUtils.h"
#include "engine/base/Text.h"

namespace document {

namespace {

using Words = SearchInfo::Words;

// With its translation, since people type either.
void AddText(Words& texts, const std::string& text) {
    if (text.empty()) return;
    texts.push_back(text);
    if (std::string translated = AsTyped(text); !EqualIgnoringCase(translated, text))
        texts.push_back(std::move(translated));
}

// Whether the word stands in the text by itself, but for up to two letters at its end: "chair" in "chairs, table".
bool HasWord(std::string_view text, std::string_view word) {
    constexpr std::string_view kSeparators = " \r\n\t,;:";
    for (size_t at = text.find(word); at != text.npos; at = text.find(word, at + 1)) {
        if (at > 0 && !Contains(kSeparators, text.substr(at - 1, 1))) continue;
        const size_t end = std::min(text.size(), text.find_first_of(kSeparators, at + word.size()));
        if (end - at - word.size() <= 2) return true;
    }
    return false;
}

}  // namespace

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
    tags.insert(tags.end(), more.begin(), more.end());
}

std::string SearchInfo::ArticleNumber() const {
    std::string number;
    for (std::string digits : searchKeywords) {
        std::erase_if(digits, [](char c) { return c < '0' || c > '9'; });
        if (digits.size() >= 5) number = digits;
    }
    return number;
}

SearchInfo::Outcome SearchInfo::MatchWords(const Words& keywords, const Words& texts, bool wholeWords) const {
    static constexpr std::string_view kVague[] = {"color",  "white", "brown", "black", "pink",   "red", "blue",
                                                  "yellow", "size",  "large", "small", "medium", "tiny"};
    if (searchKeywords.empty()) return {.isMatched = true};
    Words lowerTexts;
    for (const std::string& text : texts) lowerTexts.push_back(ToLower(text));

    Outcome outcome;
    bool isVague = false;
    for (const std::string& keyword : keywords) {
        const std::string word = ToLower(keyword);
        const bool isFound = !word.empty() && std::any_of(lowerTexts.begin(), lowerTexts.end(), [&](const auto& text) {
            return wholeWords ? HasWord(text, word) : Contains(text, word);
        });
        if (!isFound) outcome.unmatched.push_back(keyword);
        else isVague |= std::find(std::begin(kVague), std::end(kVague), keyword) != std::end(kVague);
    }
    outcome.isMatched = outcome.unmatched.empty() && !keywords.empty();
    outcome.isPartial = outcome.unmatched.size() < keywords.size() && !isVague;
    return outcome;
}

SearchInfo::Outcome SearchInfo::Match(const CategoryInfo& category) const {
    Words texts;
    AddText(texts, category.title);
    AddText(texts, category.name);
    for (const std::string& tag : category.Tags())
        for (const std::string& alternative : Split(tag, "|", false)) AddText(texts, Trimmed(alternative));
    for (const std::string& alias : category.aliases) AddText(texts, alias);
    return MatchWords(FixedSearchKeywords(), texts, false);
}

SearchInfo::Outcome SearchInfo::Match(const ItemCard& item) const {
    if (searchKeywords.empty()) return {.isMatched = true};
    Words texts;
    AddText(texts, std::string(item.caption));
    texts.emplace_back(item.FirstTag());
    texts.emplace_back(item.id.substr(item.id.rfind('/') + 1));
    Outcome outcome = MatchWords(FixedSearchKeywords(), texts, false);
    if (!outcome.isMatched)
        outcome.isPartial |= MatchWords(FixedSearchKeywords(), {std::string(item.words)}, true).isMatched;
    return outcome;
}

bool SearchInfo::Match(const FurnitureVariationInfo& variation, const Outcome& item) const {
    if (item.isMatched) return true;
    if (const std::string number = ArticleNumber(); !number.empty())
        for (const std::string& article : IkeaUtils::GetArticleNumbers(variation))
            if (Contains(article, number)) return true;
    Words texts;
    AddText(texts, variation.caption);
    for (const std::string& collection : variation.Collections()) {
        AddText(texts, collection);
        if (Contains(collection, " ")) AddText(texts, Replaced(collection, " ", ""));
    }
    return MatchWords(item.unmatched, texts, false).isMatched;
}

bool SearchInfo::MayHaveMatch(const ItemCard& item, const Outcome& outcome) const {
    if (const std::string number = ArticleNumber(); !number.empty() && Contains(item.details, number)) return true;
    Words texts;
    for (const std::string& text : Split(item.variations, "|", false)) {
        AddText(texts, text);
        if (Contains(text, " ")) AddText(texts, Replaced(text, " ", ""));
    }
    return MatchWords(outcome.unmatched, texts, false).isMatched;
}

}  // namespace document
