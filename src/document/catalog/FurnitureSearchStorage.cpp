#include "document/catalog/FurnitureSearchStorage.h"

#include <algorithm>
#include <map>
#include <optional>

#include "document/catalog/FurnitureCategoriesStorage.h"
#include "document/core/I18n.h"
#include "document/core/ReadingOrder.h"
#include "document/core/Settings.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/resources/Resources.h"

namespace document {

namespace {

using Words = std::vector<std::string>;

constexpr size_t kShortestWithTypo = 5;

bool IsTooShort(std::string_view word) {
    for (const char* filler : {"", "and", "or", "not", "the", "this", "is"})
        if (word == filler) return true;
    return false;
}

void AddOnce(Words& words, const std::string& word) {
    if (std::find(words.begin(), words.end(), word) == words.end()) words.push_back(word);
}

// Calls `use` with each text that lacks one character of `word`, until it answers true.
template <class Use>
bool WithoutOneCharacter(const std::string& word, Use&& use) {
    const std::u32string characters = ToCharacters(word);
    // In other scripts a word may be one or two characters long, and one character more or less is another word.
    if (characters.size() != word.size() && characters.size() < kShortestWithTypo) return false;
    for (size_t i = 0; i < characters.size(); ++i)
        if (use(FromCharacters(std::u32string(characters).erase(i, 1)))) return true;
    return false;
}

// What a person may type, with the catalog's word for it. The first entry for a word counts.
class Aliases {
public:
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
        for (const std::string& word : known) Add(word, word, true);
    }

    const std::string& Language() const { return language_; }
    bool IsEmpty() const { return aliases_.empty(); }

    std::optional<std::string> Find(const std::string& word) const {
        if (const auto* found = FindExactly(word)) return *found;
        if (std::string english = I18n::TranslateToEnglish(word); !EqualIgnoringCase(english, word)) return english;
        std::optional<std::string> found;
        WithoutOneCharacter(word, [&](const std::string& shorter) {
            if (const auto* near = FindExactly(shorter)) found = *near;
            return found.has_value();
        });
        return found;
    }

private:
    using Map = std::map<std::string, std::string>;

    void Add(const std::string& alias, const std::string& word, bool silent) {
        if (IsTooShort(alias) || IsTooShort(word)) return;
        if (!aliases_.emplace(alias, word).second) {
            if (Settings::IsDebug() && !silent) Log::Warning("Duplicate alias: " + alias);
            return;
        }
        WithoutOneCharacter(alias, [&](const std::string& shorter) {
            cut_[shorter] = word;
            return false;
        });
    }

    void Load(const std::string& file) {
        const std::string text = ToLower(Resources::Read("SearchAliases/" + file).value_or(""));
        for (const std::string& line : Split(Replaced(text, "\r", "\n"), "\n", false)) {
            const Words fields = Split(line, ";");
            if (fields.size() < 2) Log::Error(file + ": " + line);
            else Add(fields[0], fields[1], false);
        }
    }

    const std::string* FindExactly(const std::string& word) const {
        for (const Map* map : {&aliases_, &cut_})
            if (const auto found = map->find(word); found != map->end()) return &found->second;
        return nullptr;
    }

    std::string language_;
    Map aliases_, cut_;  // the second by aliases that lack one character
};

Aliases* aliases = nullptr;

const Aliases& Loaded() {
    if (aliases && aliases->Language() != I18n::LanguageCodeUI()) FurnitureSearchStorage::Reload();
    if (!aliases) aliases = new Aliases(I18n::LanguageCodeUI());
    return *aliases;
}

// The catalog's word for `keyword`, the word for that, and so on.
void FollowAliases(const std::string& keyword, Words& chain) {
    const std::string single = FurnitureSearchStorage::ToSingleNumber(keyword);
    auto alias = Loaded().Find(single);
    if (!alias) alias = Loaded().Find(single + "s");
    if (!alias || *alias == single || *alias == single + "s") return;
    if (std::find(chain.begin(), chain.end(), *alias) != chain.end()) return;
    chain.push_back(*alias);
    FollowAliases(*alias, chain);
}

}  // namespace

Words GetWords(std::string_view text) {
    const auto isIn = [](char c, char first, char last) { return c >= first && c <= last; };
    Words words(1);
    for (size_t i = 0; i < text.size(); ++i) {
        const bool isSeparator = std::string_view(" /&-,.\r\n\t;:'").find(text[i]) != std::string_view::npos;
        const bool beginsWord = i > 0 && isIn(text[i - 1], 'a', 'z') && isIn(text[i], 'A', 'Z');
        if ((isSeparator || beginsWord) && !words.back().empty()) words.emplace_back();
        if (!isSeparator) words.back() += text[i];
    }
    if (words.back().empty()) words.pop_back();
    return words;
}

std::string ToCamelCase(std::string_view text) { return UpperFirst(ToLower(text)); }

std::string FurnitureSearchStorage::ToSingleNumber(std::string_view word) {
    if (word.ends_with('s') && !word.ends_with("ss")) word.remove_suffix(1);
    return std::string(word);
}

Words FurnitureSearchStorage::GetFixedKeywords(const Words& searchKeywords) {
    Words fixed;
    for (const std::string& keyword : searchKeywords) {
        if (IsTooShort(keyword)) continue;
        AddOnce(fixed, ToSingleNumber(keyword));
        Words chain;
        if (!Loaded().IsEmpty()) FollowAliases(keyword, chain);
        for (const std::string& alias : chain)
            for (const std::string& word : GetWords(alias))
                if (!IsTooShort(ToSingleNumber(word))) AddOnce(fixed, ToSingleNumber(word));
    }
    return fixed;
}

void FurnitureSearchStorage::Reload() { delete std::exchange(aliases, nullptr); }

}  // namespace document
