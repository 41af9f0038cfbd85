#pragma once

#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

#include <pugixml.hpp>

#include "document/core/Caption.h"

namespace document {

// The texts of one language by their keys, in the order of the file.
class TranslationTable {
public:
    TranslationTable() = default;
    // From `<Key name="...">text</Key>` elements. Keys without a name, doubled keys and empty texts are reported.
    TranslationTable(pugi::xml_node translations, std::string source);

    const std::string* Find(const std::string& key) const;
    const std::vector<std::pair<std::string, std::string>>& Entries() const { return entries_; }
    const std::string& Source() const { return source_; }

private:
    std::vector<std::pair<std::string, std::string>> entries_;
    std::unordered_map<std::string, size_t> places_;
    std::string source_;
};

// One interface language, with English behind it.
class TranslationModel {
public:
    // `reportsMissing`: a "#" key that the language lacks is reported, outside debug mode also when English has it.
    TranslationModel(std::string language, TranslationTable texts, TranslationTable english, bool reportsMissing);

    // The text for a key, ready to be drawn; a key that no table holds comes back as it is. "{0}", "{1}", ... become
    // the arguments; "|" begins a new line.
    std::string Translate(const std::string& key, const std::vector<Caption>& arguments = {}) const;
    // The English word for one of this language, in the same letter case; the word itself when no table holds it.
    std::string TranslateToEnglish(const std::string& text) const;
    // The key that equals `text`, or whose English text does, whatever the case. Empty when there is none.
    std::string FindKey(std::string_view text) const;

    // In Arabic and Hebrew: the letters joined, in the order in which they are drawn from left to right. What came from
    // here already stays as it is.
    std::string Drawn(const std::string& text) const;
    // A text as a part of a longer one that goes through Drawn().
    std::string Part(const std::string& text) const;
    bool IsRtl() const { return language_ == "ar" || language_ == "he"; }

private:
    // The text behind one that Drawn() gave; any other comes back as it is.
    static std::string InReadingOrder(const std::string& text);

    std::string language_;
    TranslationTable texts_, english_;
    bool reportsMissing_;
};

}  // namespace document
