#pragma once

#include <set>
#include <string>
#include <string_view>

#include "document/catalog/FurnitureInfo.h"

namespace document {

// What the search and the order of lists need to know of an item without opening its file: one line of "ItemsIndex".
struct ItemCard {
    // Facts, a letter each.
    enum Fact : char {
        Module = 'm',        // part of modular furniture
        Modular = 'l',       // its variations are layouts of modules
        Outdated = 'o',      // never offered
        Multiproduct = 'p',  // its variations are products of their own
        Builtin = 'b',       // belongs to the built-in set
        Draft = 'd',
    };

    std::string_view id;     // the item's: "Models/sofas/021/021"
    std::string_view added;  // "2024-02-20", or empty
    std::string_view facts;
    std::string_view tags;  // ",Sofa,Leather,"
    std::string_view caption;
    std::string_view words;       // of the description and all tags but the first; lower case, between blanks
    std::string_view variations;  // their captions and collections, separated by '|'
    std::string_view details;     // the same in lower case, also without blanks, and their ids
    std::string_view keywords;    // the search words that list it, between blanks

    bool Is(Fact fact) const { return facts.find(fact) != facts.npos; }
    // Parts of modular furniture and items that others have replaced are in no list.
    bool IsOffered() const { return !Is(Module) && !Is(Outdated); }
    bool HasTag(std::string_view tag) const;
    // See EntityStorage::HasTagsMatch. `newSince`: the first day that counts as new.
    bool HasTags(const std::vector<std::string>& searchTags, std::string_view newSince) const;
    // Whether it counts as new if items since that day do: "2024-02-01".
    bool IsNewSince(std::string_view day) const;

    // Points into the line.
    static ItemCard Read(std::string_view line);
    static std::string Write(const FurnitureInfo& item);
    // The search word that lists all items of one name: "=tv stand".
    static constexpr std::string_view NameKey = "=";
    static std::string NameKeyOf(std::string_view name);
    // The search words that list an item, in lower case.
    static std::set<std::string> KeywordsOf(const Entity& entity);
    // The order of items that nobody has used yet.
    static bool IsBefore(const ItemCard& a, const ItemCard& b);
};

}  // namespace document
