/*
 * Matches typed search words to the words the catalog uses, allowing for plurals, aliases,
 * translations, slips and compounds. An alias table, built on first use for the interface
 * language, backs the lookups; Loaded() hands it out and drops it when that language changes. The
 * vocabulary is gathered later, when a lookup first asks for it, and lives as long as the table.
 * GetFixedKeywords follows chains of aliases, while the other lookups each test one word in one
 * way.
 */
#include "document/catalog/FurnitureSearchStorage.h"

#include <algorithm>
#include <array>
#include <map>
#include <optional>
#include <set>

#include "document/catalog/FurnitureCategoriesStorage.h"
#include "document/catalog/ItemCards.h"
#include "document/catalog/SearchWords.h"
#include "document/core/I18n.h"
#include "document/core/ReadingOrder.h"
#include "document/core/Settings.h"
#include "engine/base/Lists.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/resources/Resources.h"

namespace document {

namespace {

using Words = std::vector<std::string>;

// Also the measure in FindNear: one wrong letter needs a word of 5 - 1 = 4 characters, two need 10
// - 1 = 9.
constexpr size_t kShortestWithTypo = 5;
constexpr size_t kShortestInCompound = 3, kShortestInWord = 4, kLongestEnding = 2;  // letters

// Goes by the list alone, not by length: "" and "the" answer true, "a" and "The" don't.
bool IsTooShort(std::string_view word) {
    for (const char* filler : {"", "and", "or", "not", "the", "this", "is"})
        if (word == filler) return true;
    return false;
}

// Calls `use` with each text that lacks one character of `word`, until it answers true.
template <class Use>
bool WithoutOneCharacter(const std::string& word, Use&& use) {
    // The byte count exceeds the character count as soon as one character isn't ASCII, so the
    // minimum of five holds for such words alone.
    const std::u32string characters = ToCharacters(word);
    // In other scripts a word may be one or two characters long, and one character more or less is another word.
    if (characters.size() != word.size() && characters.size() < kShortestWithTypo) return false;
    // "sofa" gives "ofa", "sfa", "soa" and "sof". Each round erases from a fresh copy.
    for (size_t i = 0; i < characters.size(); ++i)
        if (use(FromCharacters(std::u32string(characters).erase(i, 1)))) return true;
    return false;
}

bool IsAscii(std::string_view text) {
    return std::ranges::none_of(text, [](char c) { return c & 0x80; });
}

// How many letters must be changed, left out, added or swapped with the next one, as far as that is at most `most`.
int DifferenceOf(const std::u32string& a, const std::u32string& b, int most) {
    // Each letter left out or added changes the length by one, so the gap in length is a lower
    // bound. The result then means "too many", not the exact number.
    if (std::abs(int(a.size()) - int(b.size())) > most) return most + 1;
    // `row[j]` is the cost of turning the letters of `a` handled so far into the first j letters
    // of `b`; `before` is the row ahead of it, which a swap looks back to.
    std::vector<int> before, row(b.size() + 1), next(b.size() + 1);
    for (size_t j = 0; j <= b.size(); j++) row[j] = int(j);
    for (size_t i = 1; i <= a.size(); i++) {
        next[0] = int(i);
        for (size_t j = 1; j <= b.size(); j++) {
            // The three choices are to leave out a letter of `a`, to add one of `b`, or to change
            // one, which is free when both are equal.
            next[j] = std::min({row[j] + 1, next[j - 1] + 1, row[j - 1] + (a[i - 1] != b[j - 1])});
            if (i > 1 && j > 1 && a[i - 1] == b[j - 2] && a[i - 2] == b[j - 1])
                next[j] = std::min(next[j], before[j - 2] + 1);
        }
        // `next` is copied, not moved, so it keeps its length for the following round.
        before = std::exchange(row, next);
    }
    return row.back();
}

// What a person may type, with the catalog's word for it. The first entry for a word counts.
class Aliases {
public:
    // Add keeps the first entry, so the order here is the precedence: categories, then the list of
    // the language, then the general list.
    explicit Aliases(std::string language) : language_(std::move(language)) {
        for (const auto& category : FurnitureCategoriesStorage::GetAllCategories(false, true)) {
            const std::string word = FurnitureSearchStorage::ToSingleNumber(ToLower(category->name));
            const std::string translated = FurnitureSearchStorage::ToSingleNumber(AsTyped(category->name));
            if (translated != word) Add(translated, word, true);
            for (const std::string& alias : category->aliases) Add(alias, word, true);
        }
        if (language_ != "en") Load("FurnitureSearchAliases." + language_ + ".txt");
        Load("FurnitureSearchAliases.txt");
        Words known;
        for (const auto& [alias, word] : aliases_) known.push_back(word);
        // Entries of a word for itself let Find recognize a slip in the catalog's own word: "sfa"
        // leads to "sofa". They are added from a copy, so that the loop doesn't run over its own
        // additions.
        for (const std::string& word : known) Add(word, word, true);
    }

    // The catalog's word for exactly this one; empty without one.
    std::string Of(const std::string& word) const {
        const auto found = aliases_.find(word);
        // An entry of a word for itself serves the search for slips and counts as no alias.
        return found == aliases_.end() || found->second == word ? "" : found->second;
    }
    bool IsFiller(const std::string& word) const { return IsTooShort(word) || fillers_.contains(word); }

    // All words by which items and categories are called.
    const std::set<std::string>& Vocabulary() const {
        // Filled by the first call although the method is const. Words that the catalog gains
        // later appear after Reload.
        if (vocabulary_.empty()) {
            vocabulary_ = ItemCards::Instance().Vocabulary();
            const auto add = [&](const std::string& text) {
                // Lookups ask for single words, so an alias like "corner sofa" goes in as "corner"
                // and "sofa".
                for (const std::string& word : GetWords(text)) vocabulary_.insert(word);
            };
            for (const auto& [alias, word] : aliases_) add(alias);
            for (const auto& category : FurnitureCategoriesStorage::GetAllCategories(false, true))
                add(SearchWords::Folded(AsTyped(category->title.empty() ? category->name : category->title)));
        }
        return vocabulary_;
    }

    const std::string& Language() const { return language_; }
    bool IsEmpty() const { return aliases_.empty(); }

    // Tries the cheap and certain ways first: the alias itself or one letter missing, then the
    // translation, then one letter too many or wrong.
    std::optional<std::string> Find(const std::string& typed) const {
        const std::string word = SearchWords::Folded(typed);
        if (const auto* found = FindExactly(word)) return *found;
        if (std::string english = I18n::TranslateToEnglish(typed); !EqualIgnoringCase(english, typed)) return english;
        std::optional<std::string> found;
        // Dropping a letter on both sides covers more than extra letters: "sopa" without "p" is
        // "soa", which is also "sofa" without "f". The swapped "sfoa" meets it there too.
        WithoutOneCharacter(word, [&](const std::string& shorter) {
            if (const auto* near = FindExactly(shorter)) found = *near;
            return found.has_value();
        });
        return found;
    }

private:
    using Map = std::map<std::string, std::string>;

    void Add(const std::string& typed, const std::string& word, bool silent) {
        const std::string alias = SearchWords::Folded(typed);
        if (IsTooShort(alias) || IsTooShort(word)) return;
        // Returning here also keeps a duplicate from replacing the shortened forms of the first
        // entry.
        if (!aliases_.emplace(alias, word).second) {
            if (Settings::IsDebug() && !silent) Log::Warning("Duplicate alias: " + alias);
            return;
        }
        WithoutOneCharacter(alias, [&](const std::string& shorter) {
            // Unlike in `aliases_`, the last entry wins when two aliases share a shortened form.
            // Answering false goes on through all characters.
            cut_[shorter] = word;
            return false;
        });
    }

    // A line is "alias;word"; with nothing behind the semicolon it names a filler. A list that
    // can't be read counts as empty.
    void Load(const std::string& file) {
        const std::string text = ToLower(Resources::Read("SearchAliases/" + file).value_or(""));
        for (const std::string& line : Split(Replaced(text, "\r", "\n"), "\n", false)) {
            const Words fields = Split(line, ";");
            if (fields.size() < 2) Log::Error(file + ": " + line);
            else if (fields[1].empty()) fillers_.insert(SearchWords::Folded(fields[0]));
            else Add(fields[0], fields[1], false);
        }
    }

    // A full alias goes before a shortened one. The pointer leads into the map and holds until the
    // table is deleted.
    const std::string* FindExactly(const std::string& word) const {
        for (const Map* map : {&aliases_, &cut_})
            if (const auto found = map->find(word); found != map->end()) return &found->second;
        return nullptr;
    }

    std::string language_;
    Map aliases_, cut_;  // the second by aliases that lack one character
    std::set<std::string> fillers_;
    mutable std::set<std::string> vocabulary_;
};

// Owned here: made by Loaded, deleted by Reload.
Aliases* aliases = nullptr;

const Aliases& Loaded() {
    if (aliases && aliases->Language() != I18n::LanguageCodeUI()) FurnitureSearchStorage::Reload();
    // The pointer is still null while the constructor runs, so nothing that the constructor calls
    // may come back to Loaded, or it would build tables without end.
    if (!aliases) aliases = new Aliases(I18n::LanguageCodeUI());
    return *aliases;
}

// The catalog's word for `keyword`, the word for that, and so on.
void FollowAliases(const std::string& keyword, Words& chain) {
    // Lists may hold a word in the plural alone, so the form with "s" is tried second.
    const std::string single = FurnitureSearchStorage::ToSingleNumber(keyword);
    auto alias = Loaded().Find(single);
    if (!alias) alias = Loaded().Find(single + "s");
    if (!alias || *alias == single || *alias == single + "s") return;
    // Ends circles. If "a" leads to "b" and "b" to "a", the chain becomes "b", "a" and stops when
    // "b" returns.
    if (std::find(chain.begin(), chain.end(), *alias) != chain.end()) return;
    chain.push_back(*alias);
    FollowAliases(*alias, chain);
}

}  // namespace

Words GetWords(std::string_view typed) {
    const std::string text = Replaced(typed, "’", "'");
    const auto isIn = [](char c, char first, char last) { return c >= first && c <= last; };
    // Starts with one empty word so that back() is valid; a word left empty at the end is removed,
    // which makes the list empty for an empty text.
    Words words(1);
    for (size_t i = 0; i < text.size(); ++i) {
        // "Children's" is one word, "d'angle" are two.
        const bool isOfWord = text[i] == '\'' && !words.back().empty() && i + 1 < text.size() && text[i + 1] == 's' &&
                              (i + 2 == text.size() || text[i + 2] == ' ');
        const bool isSeparator =
            !isOfWord && std::string_view(" /&-,.\r\n\t;:'").find(text[i]) != std::string_view::npos;
        // Holds for ASCII letters, and just from small to capital: "KitchenCabinets" is split,
        // "LEDLamp" isn't.
        const bool beginsWord = i > 0 && isIn(text[i - 1], 'a', 'z') && isIn(text[i], 'A', 'Z');
        // An empty last word is used again, so several separators in a row leave no empty words.
        if ((isSeparator || beginsWord) && !words.back().empty()) words.emplace_back();
        if (!isSeparator) words.back() += text[i];
    }
    if (words.back().empty()) words.pop_back();
    return words;
}

bool StandsAlone(std::string_view word) {
    // Four bytes hold the longest UTF-8 character. An empty word counts as a Latin one.
    const char32_t first = word.empty() ? U'a' : ToCharacters(word.substr(0, 4))[0];
    return first < 0xE00 || (first >= 0xF00 && first < 0x1100) || (first >= 0x1200 && first < 0x2E80);
}

std::string ToCamelCase(std::string_view text) { return UpperFirst(ToLower(text)); }

std::string FurnitureSearchStorage::ToSingleNumber(std::string_view word) {
    // "shelves" loses three letters and gets an "f": "shel" and "f".
    if (word.ends_with("lves")) return std::string(word.substr(0, word.size() - 3)) + "f";
    const auto endsWith = [&](const char* ending) { return word.ends_with(ending); };
    // "benches" becomes "bench" and "glasses" "glass". The rule knows spelling, not words:
    // "canvas" becomes "canva", so both sides of a comparison need the same treatment.
    if (std::ranges::any_of(std::array{"'s", "ches", "shes", "sses", "xes"}, endsWith)) word.remove_suffix(2);
    else if (word.ends_with('s') && !word.ends_with("ss")) word.remove_suffix(1);
    return std::string(word);
}

// Words are added once over all keywords, so places in the result don't match places in the input.
Words FurnitureSearchStorage::GetFixedKeywords(const Words& searchKeywords) {
    Words fixed;
    for (const std::string& keyword : searchKeywords) {
        if (IsTooShort(keyword)) continue;
        AddOnce(fixed, ToSingleNumber(keyword));
        Words chain;
        if (!Loaded().IsEmpty()) FollowAliases(keyword, chain);
        // An alias may consist of several words, and each of them is tested and put in the
        // singular by itself.
        for (const std::string& alias : chain)
            for (const std::string& word : GetWords(alias))
                if (!IsTooShort(ToSingleNumber(word))) AddOnce(fixed, ToSingleNumber(word));
    }
    return fixed;
}

std::string FurnitureSearchStorage::AliasOf(const std::string& word) { return Loaded().Of(word); }

bool FurnitureSearchStorage::IsFiller(std::string_view word) {
    // One ASCII letter is a filler even without the lists. A digit, or a single character of
    // another script, is left to them.
    return (word.size() == 1 && word[0] >= 'a' && word[0] <= 'z') || Loaded().IsFiller(std::string(word));
}

bool FurnitureSearchStorage::IsKnown(const std::string& word) {
    const auto& vocabulary = Loaded().Vocabulary();
    if (vocabulary.contains(word) || vocabulary.contains(ToSingleNumber(word))) return true;
    // "frige" stands in the midst of "refrigerator", and is a slip.
    const auto isPart = [&](const std::string& known) {
        return StandsAlone(word) ? known.starts_with(word) || known.ends_with(word) : Contains(known, word);
    };
    // Short ASCII words would be part of too many others, so parts count from four letters on;
    // FindBegun takes those of three.
    return (size_t(CharacterCount(word)) >= kShortestInWord || !IsAscii(word)) &&
           std::ranges::any_of(vocabulary, isPart);
}

Words FurnitureSearchStorage::FindNear(const std::string& word, int letters) {
    const std::u32string typed = ToCharacters(word);
    // In a word with digits another digit makes another number, not a slip.
    if (typed.size() < kShortestWithTypo * size_t(letters) - 1 || word.find_first_of("0123456789") != word.npos)
        return {};
    Words near;
    // The result is in alphabetical order, not by nearness, and includes the word itself if the
    // catalog uses it.
    for (const std::string& known : Loaded().Vocabulary())
        if (DifferenceOf(typed, ToCharacters(known), letters) <= letters) near.push_back(known);
    return near;
}

Words FurnitureSearchStorage::FindStem(const std::string& word) {
    const std::u32string letters = ToCharacters(word);
    // Takes off one letter, then two, and keeps at least four: "graues" is tried as "graue", then
    // "grau".
    for (size_t length = letters.size() - 1; length >= kShortestInWord && length + 2 >= letters.size(); length--)
        if (const std::string stem = FromCharacters(letters.substr(0, length)); Loaded().Vocabulary().contains(stem))
            return {stem};
    return {};
}

Words FurnitureSearchStorage::FindBegun(const std::string& word) {
    if (word.size() + 1 != kShortestInWord) return {};
    const auto& vocabulary = Loaded().Vocabulary();
    Words begun;
    // The set is sorted, so all words with this beginning follow each other from lower_bound on.
    for (auto next = vocabulary.lower_bound(word); next != vocabulary.end() && next->starts_with(word); ++next)
        begun.push_back(*next);
    return begun;
}

Words FurnitureSearchStorage::SplitCompound(const std::string& word) {
    const auto& vocabulary = Loaded().Vocabulary();
    // "Fernsehtisch" has only the beginning of "Fernseher", "Arbeitstisch" an "s" behind "Arbeit".
    const auto whole = [&](const std::string& part) -> std::string {
        // Looks at one candidate, the first word from `part` on in the sorted set, which may be up
        // to two bytes longer: "fernseh" finds "fernseher".
        if (const auto next = vocabulary.lower_bound(part);
            next != vocabulary.end() && next->starts_with(part) && next->size() <= part.size() + kLongestEnding)
            return *next;
        const std::string single = ToSingleNumber(part);
        return vocabulary.contains(single) ? single : "";
    };
    const std::u32string letters = ToCharacters(word);
    const bool isThai = Loaded().Language() == "th";
    // At least three letters for an ASCII part, two for other spaced scripts and Thai, one for the
    // rest, where a single character can be a word.
    const size_t shortest = IsAscii(word) ? kShortestInCompound : StandsAlone(word) || isThai ? 2 : 1;
    const auto ending = [&](size_t begin) { return FromCharacters(letters.substr(begin)); };
    // Moves the cut from the end to the front, so the shortest known last part wins: "bunkbed"
    // skips the tails "d" and "ed" and is cut before "bed".
    for (size_t length = letters.size(); length-- > shortest;) {
        if (letters.size() - length < shortest || !vocabulary.contains(ending(length))) continue;
        if (const std::string first = whole(FromCharacters(letters.substr(0, length))); !first.empty())
            return {first, ending(length)};
    }
    // Where such words are made freely, the last part says enough.
    for (const char* language : {"da", "de", "hu", "nb", "nl", "sv"})
        for (size_t begin = shortest; language == Loaded().Language() && begin + kShortestInWord <= letters.size();
             begin++)
            if (vocabulary.contains(ending(begin))) return {ending(begin)};
    // In Thai the first one does.
    for (size_t length = letters.size(); isThai && length-- > shortest;)
        if (const std::string first = FromCharacters(letters.substr(0, length)); vocabulary.contains(first))
            return {first};
    return {};
}

// The pointer is cleared together with the deletion, and the next call of Loaded builds a new
// table. References taken from the old one end here.
void FurnitureSearchStorage::Reload() { delete std::exchange(aliases, nullptr); }

}  // namespace document
