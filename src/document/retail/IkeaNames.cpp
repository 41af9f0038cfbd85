/*
 * Builds the phrases to search a store with, and looks up article numbers in a packaged text
 * index. SearchProductIn2012 takes a variation's numbers to a line of the index, ParseIndexLine
 * splits that line by one pattern, and FixShortenings writes out its abbreviations before the
 * names are capitalised. The index is read on first use and kept. GetSearchKeywords switches the
 * language of the interface while it runs, and the colour functions bring names into a form to
 * show or to compare.
 */
#include "document/retail/IkeaNames.h"

#include <algorithm>
#include <map>

#include "document/catalog/FurnitureSearchStorage.h"
#include "document/core/Distance.h"
#include "document/core/I18n.h"
#include "document/core/Settings.h"
#include "document/retail/IkeaUtils.h"
#include "engine/base/Log.h"
#include "engine/base/Regex.h"
#include "engine/resources/Resources.h"

namespace document {

namespace {

using Row = std::pair<std::string_view, std::string_view>;
// Matched against whole pieces and with their case: "STHLM" is found, "sthlm" is not, and "w"
// doesn't touch "wll".
constexpr Row kShortenings[] = {
    {"wll", "wall"},       {"cff", "coffee"},    {"STHLM", "stockholm"}, {"wso", "white stained oak"},
    {"bb", "black-brown"}, {"bi", "birch"},      {"bk", "black"},        {"dr", "door"},
    {"ut", "unit"},        {"gry", "gray"},      {"bnch", "bench"},      {"gls", "glass"},
    {"bds", "bedside"},    {"wh", "white"},      {"slid", "sliding"},    {"flatw", "flatwoven"},
    {"cast", "on wheels"}, {"shlf", "shelving"}, {"tbl", "table"},       {"frm", "frame"},
    {"stor", "storage"},   {"drw", "drawers"},   {"w", "with"},          {"cst", "chest"}};
// FixColorName compares the right side with a name already in lower case and without hyphens, so
// entries must be written that way. The first row that holds the name wins.
constexpr Row kColors[] = {{"black brown", "черно коричневый|marrone scuro|schwarz braun|svart brun"},
                           {"black", "idhult black|schwarz|черный"},
                           {"white", "белый|weiß|bianca|ransta natural"},
                           {"red", "rosso|rouge|rot|красный"},
                           {"pink", "розовый"},
                           {"brown",
                            "brown stained ash|marrone|brun|braun|коричневый|коричневый ясеневый шпон|"
                            "коричневая морилка ясеневый шпон"},
                           {"white stained oak", "oak|дубовый шпон, беленый"}};

// The interface's texts are in that language while it lives.
class OtherLanguage {
public:
    explicit OtherLanguage(const std::string& language) { I18n::SetLanguageCodeUI(language); }
    ~OtherLanguage() { I18n::SetLanguageCodeUI(before_); }

private:
    // Initialised before the constructor's body runs, so it still gets the language to go back to.
    const std::string before_ = I18n::LanguageCodeUI();
};

const std::map<std::string, std::string>& Index2012() {
    static const auto* index = [] {
        auto* entries = new std::map<std::string, std::string>();
        // Without the resource the text is empty, and so is the index: every lookup then finds
        // nothing.
        const std::string text = Resources::Read("Models/ikea_20120201_NO").value_or("");
        for (const std::string& line : Split(Replaced(text, "\r", "\n"), "\n", false))
            if (const auto parts = Split(line, ";"); parts.size() > 1) entries->emplace(parts[0], parts[1]);
        return entries;
    }();
    return *index;
}

// Each piece as `change` answers; empty ones are dropped.
std::string EachPiece(std::string_view text, std::string_view separator, const auto& change) {
    std::vector<std::string> pieces;
    for (const std::string& piece : Split(text, separator))
        if (std::string changed = change(piece); !changed.empty()) pieces.push_back(std::move(changed));
    return Join(pieces, separator);
}

Regex Literally(const std::string& text) {
    // Between \Q and \E a pattern is plain text. A \E inside the text would end that early, so it
    // is closed, written as an escaped backslash with E, and opened again.
    return Regex("\\Q" + Replaced(text, "\\E", "\\E\\\\E\\Q") + "\\E", Regex::IgnoreCase);
}

}  // namespace

std::vector<std::string> IkeaNames::GetSearchKeywords(const FurnitureVariationInfo& variation,
                                                      const std::string& languageCode) {
    // Texts from right to left come ready to be drawn, which no search understands.
    const OtherLanguage language(languageCode == "ar" || languageCode == "he" ? "en" : languageCode);
    // Has to come after the switch of language, since the texts are made in the one that is set
    // now.
    const BriefText brief = variation.GetBriefText(false);
    std::vector<std::string> texts = brief.texts, keywords;
    // Cuts or pads to two texts; the padding is then erased with other empty ones.
    texts.resize(2);
    std::erase(texts, "");

    for (const std::string& text : texts) keywords.push_back(brief.title + " " + text);
    if (!brief.color.empty()) keywords.push_back(brief.title + " " + brief.color);
    // From narrow to wide. With title "NAME" and texts "table" and "oak" the list starts with
    // "NAME table" and "NAME oak", then the title with the colour. Where the variations are
    // separate products, the texts with a size stand in for the bare title, since the size tells
    // them apart. The texts alone come last.
    if (const FurnitureInfo& item = *variation.item; item.IsMultiproductVariation()) {
        const std::string size = Distance(item.IsCarpet() ? item.depth : item.height).ToStringCentimeters(false);
        for (const std::string& text : texts) keywords.push_back(text + " " + size);
    } else {
        keywords.push_back(brief.title);
    }
    keywords.insert(keywords.end(), texts.begin(), texts.end());
    for (std::string& keyword : keywords) keyword = ToCamelCase(keyword);
    std::erase_if(keywords, IsBlank);
    return keywords;
}

// ---- The index ----

std::optional<IkeaVariation> IkeaNames::SearchProductIn2012(const FurnitureVariationInfo& variation) {
    // The first number whose line can be parsed wins; a line that can't be parsed only moves the
    // search on to the next number.
    for (const std::string& number : IkeaUtils::GetArticleNumbers(variation)) {
        const auto line = Index2012().find(number);
        if (line == Index2012().end()) continue;
        const auto entry = ParseIndexLine(line->second);
        if (Settings::IsDebug() && !entry) Log::Warning("Unable to parse: " + line->second);
        if (!entry) continue;
        if (Settings::IsDebug()) {
            Log::Warning(Concat("Found (", variation.UniqueId(), "): ", entry->collection, " - ", entry->name,
                                " (color: ", entry->color, ", sz: ", entry->metric, ")"));
            const auto keywords = GetSearchKeywords(variation, "en");
            Log::Debug(Concat("Known: ", variation.Collection(), " ", keywords.empty() ? "" : keywords.front()));
        }
        return entry;
    }
    return {};
}

std::optional<IkeaVariation> IkeaNames::ParseIndexLine(const std::string& description) {
    // Group 1 is the run of capitals, 2 the words in lower case, 6 the size and 8 the colour; a
    // capitalised word between size and colour is group 7 and is passed over. "NAME dr 80x30
    // white" gives the name from "door", the size "80x30" and the colour "White". A new bracket
    // shifts the numbers used below.
    static const auto* pattern = new Regex(
        R"(([A-ZÅÆÖØ\-\/ ]+)((([a-zåäöæø][a-zåäöæø\+0-9\-]*(\/[0-9] |\/[a-zåäöæø]+ | [0-9] )?)\s*)*)([0-9][\dx]+)?)"
        R"(( [A-ZÅÆÖØ][a-zåäöæø\-\/]+)?((\s[^/\\/0-9][a-z\-\/åäöæø]+)+))");
    const auto match = pattern->Find(description);
    // The size is optional in the pattern, but a line without one is refused.
    if (!match || match->Group(6).empty()) return {};
    const auto words = [&](size_t group) { return FixShortenings(Trimmed(match->Group(group))); };
    return IkeaVariation{.name = ToCamelCase(words(2)),
                         .collection = ToCamelCase(words(1)),
                         .color = GetVariationColorName(words(8)),
                         .metric = match->Group(6)};
}

std::string IkeaNames::FixShortenings(std::string_view line) {
    // The table comes first, so "w" becomes "with" before single letters are dropped. Single
    // digits stay.
    const auto fixPiece = [](const std::string& piece) -> std::string {
        for (const auto& [shortening, word] : kShortenings)
            if (piece == shortening) return std::string(word);
        const std::string lower = ToLower(piece);
        const bool isLetter = CharacterCount(piece) == 1 && !ParseInt(piece);
        return isLetter || lower == "ikea" || lower == "sultan" || lower == "rand" ? "" : piece;
    };
    // Splits at spaces, then slashes, then hyphens, and joins again with the same signs, so
    // abbreviations inside compounds are found: "cff-tbl+stor" becomes "coffee-table/storage". A
    // compound that loses all its pieces disappears with its separator.
    return EachPiece(Replaced(line, "+", "/"), " ", [&](const std::string& word) {
        return EachPiece(word, "/", [&](const std::string& part) { return EachPiece(part, "-", fixPiece); });
    });
}

// ---- Colours ----

std::string IkeaNames::GetVariationColorName(std::string_view colorName) {
    std::vector<std::string> parts = Split(colorName, "/");
    // Keeps the last two parts, then drops those of three or more words: "birch/black/red" gives
    // "Black/red", and "dark brown stained ash/white" gives "White". The result can be empty.
    if (parts.size() > 2) parts.erase(parts.begin(), parts.end() - 2);
    std::erase_if(parts, [](const std::string& part) { return GetWords(part).size() >= 3; });
    return UpperFirst(Join(parts, "/"));
}

std::string IkeaNames::FixColorName(std::string_view colorName) {
    // Hyphens go first, so that "Oak-effect" turns into "oak effect", loses " effect" and is found
    // in the table as "white stained oak". A name the table lacks is returned in this simplified
    // form.
    const std::string name = Replaced(Replaced(Replaced(ToLower(colorName), "-", " "), " effect", ""), " veneer", "");
    if (Contains(name, "беленый дуб")) return "white stained oak";
    for (const auto& [color, others] : kColors)
        if (std::ranges::count(Split(others, "|"), name) > 0) return std::string(color);
    return name;
}

std::string IkeaNames::CutCaseInsensitive(const std::string& text, const std::string& substring) {
    // Only the first occurrence is cut, and an empty substring cuts nothing. What stands before it
    // stays untouched while the rest is trimmed: "Table WHITE oak" without "white" is "Table oak".
    const auto match = substring.empty() ? std::nullopt : Literally(substring).Find(text);
    if (!match) return text;
    return text.substr(0, match->position) +
           Trimmed(Replaced(text.substr(match->position + match->Text().size()), "  ", " "));
}

std::string IkeaNames::ReplaceCaseInsensitive(const std::string& text, const std::string& what,
                                              const std::string& with) {
    // The replacement comes from a function, so `with` is inserted as it stands and not read as a
    // replacement pattern.
    return what.empty() ? text : Literally(what).Replace(text, [&](const Regex::Match&) { return with; });
}

}  // namespace document
