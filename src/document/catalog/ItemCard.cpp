/*
 * Packs what search and lists ask of an item into one line of tab-separated text, and reads such a
 * line back as views of it. Write joins the fields in the order in which Read takes them, so a
 * change to one needs the same change in the other. Field turns tabs and line breaks into blanks,
 * as they would split the line. Tag tests rely on the commas that Write puts around tags, and
 * dates are compared as text, which needs the form "2024-02-20".
 */
#include "document/catalog/ItemCard.h"

#include <array>
#include <set>
#include <tuple>

#include "document/catalog/EntityReader.h"
#include "document/catalog/EntityStorage.h"
#include "document/catalog/FurnitureCategoriesStorage.h"
#include "document/catalog/FurnitureHelper.h"
#include "document/catalog/FurnitureSearchStorage.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/catalog/SearchWords.h"

namespace document {

namespace {

constexpr std::string_view kFirstDay = "2015-01-01";  // of items without a date

// One field of the line: without the characters that end it.
std::string Field(std::string text) {
    for (char& c : text)
        if (c == '\t' || c == '\n' || c == '\r') c = ' ';
    return text;
}

void AddWords(std::set<std::string>& words, std::string_view text) {
    constexpr std::string_view kSeparators = " \r\n\t,;:";
    // An end of npos becomes the text's size, so the last word is taken too and the loop ends.
    // Separators in a row give an empty stretch, which is skipped: "Oak, red" gives "oak" and
    // "red".
    for (size_t begin = 0; begin < text.size();) {
        const size_t end = std::min(text.size(), text.find_first_of(kSeparators, begin));
        if (end > begin) words.insert(ToLower(text.substr(begin, end - begin)));
        begin = end + 1;
    }
}

}  // namespace

bool ItemCard::HasTag(std::string_view tag) const {
    // A hit counts only between commas. For "Sofa" in ",SofaBed,Sofa," the hit at 1 is followed by
    // "B" and fails; the search goes on from 2, and the hit at 9 has a comma on both sides.
    for (size_t at = tags.find(tag); at != tags.npos; at = tags.find(tag, at + 1))
        if (at > 0 && tags[at - 1] == ',' && tags[at + tag.size()] == ',') return !tag.empty();
    return false;
}

bool ItemCard::HasTags(const std::vector<std::string>& searchTags, std::string_view newSince) const {
    return EntityStorage::HasTagsMatch(searchTags, [&](std::string_view tag) {
        return tag == EntityStorage::IsNewTag ? IsNewSince(newSince) : HasTag(tag);
    });
}

bool ItemCard::IsNewSince(std::string_view day) const { return added >= day && !Is(Draft) && !HasTag("UserAsset"); }

ItemCard ItemCard::Read(std::string_view line) {
    ItemCard card;
    for (std::string_view* field : {&card.id, &card.added, &card.facts, &card.tags, &card.caption, &card.words,
                                    &card.variations, &card.details, &card.keywords}) {
        *field = line.substr(0, line.find('\t'));
        // The 1 is for the tab. The last field has none, so the step is limited to what is left;
        // fields missing at the end come out empty.
        line.remove_prefix(std::min(line.size(), field->size() + 1));
    }
    if (card.added.empty()) card.added = kFirstDay;
    return card;
}

bool ItemCard::IsBefore(const ItemCard& a, const ItemCard& b) {
    const bool isBundled = !a.Is(Builtin), isOtherBundled = !b.Is(Builtin);
    // The dates are swapped to put the newest first. On the same day the built-in set comes before
    // the others, as false is less than true, and then the lower id. ItemCards::Find merges its
    // lists by this order.
    return std::tie(b.added, isBundled, a.id) < std::tie(a.added, isOtherBundled, b.id);
}

std::string ItemCard::NameKeyOf(std::string_view name) {
    std::vector<std::string> words = GetWords(SearchWords::Folded(name));
    for (std::string& word : words) word = FurnitureSearchStorage::ToSingleNumber(word);
    return std::string(NameKey) + Join(words, " ");
}

std::set<std::string> ItemCard::KeywordsOf(const Entity& entity) {
    std::set<std::string> keywords;
    // "CornerSofas" is "cornersofas", "corner", "sofas" and "sofa".
    const auto add = [&](std::string_view text) {
        if (text.find_first_of(" :;") == text.npos) keywords.insert(ToLower(text));
        for (const std::string& word : GetWords(text)) {
            keywords.insert(ToLower(word));
            keywords.insert(FurnitureSearchStorage::ToSingleNumber(ToLower(word)));
        }
    };
    for (const std::string& tag : entity.tags) {
        // The part after the prefix is added even where the whole tag is left out below as an
        // option.
        for (const std::string_view maker : {"Collection", "Brand"})
            if (tag.starts_with(maker)) add(tag.substr(maker.size()));
        if (!FurnitureCategoriesStorage::IsOptionTag(tag)) add(tag);
    }
    for (const std::string& word : Split(entity.caption, " ", false)) add(word);
    add(entity.attributes.Get("Words"));
    // Adding an empty text inserts an empty keyword.
    keywords.erase("");
    return keywords;
}

std::string ItemCard::Write(const FurnitureInfo& item) {
    std::string facts;
    for (const auto& [fact, is] :
         std::initializer_list<std::pair<char, bool>>{{Module, item.IsModuleFurniture()},
                                                      {Modular, item.HasModularThumbnails()},
                                                      {Outdated, item.IsOldCabinet() || item.IsOldPrimitive()},
                                                      {Multiproduct, item.IsMultiproductVariation()},
                                                      {Builtin, !FurnitureHelper::IsBundledFurniture(item)},
                                                      {Draft, item.IsDraft()}})
        if (is) facts += fact;

    std::string tags;
    std::set<std::string> words, variations, details;
    for (const std::string& tag : item.Tags()) {
        if (tag == "IsNew") continue;  // depends on the day
        // `tags` is still empty at the first tag kept, which is how that one stays out of the
        // words. "Sofa" and "Leather" make ",Sofa,Leather," but add only "leather" here.
        if (!tags.empty()) AddWords(words, tag);
        tags += (tags.empty() ? "," : "") + tag + ",";
    }
    for (const auto& [language, text] : item.description) AddWords(words, text);

    const auto add = [&](const Entity& source) {
        variations.insert(source.attributes.Get("Caption"));
        for (const std::string& collection : EntityReader::ParseCollections(source.attributes.Get("Collection")))
            variations.insert(collection);
        for (const char* name : {"Id", "Id2", "Id3"}) details.insert(ToLower(source.attributes.Get(name)));
    };
    add(*item.entity);
    for (const EntityVariations& group : item.entity->variations)
        for (const Ref<Entity>& variation : group.items) add(*variation);
    // "Light Oak" can then be found as "light oak" and as "lightoak".
    for (const std::string& text : variations) {
        details.insert(ToLower(text));
        details.insert(Replaced(ToLower(text), " ", ""));
    }
    const auto joined = [](const std::set<std::string>& texts, const char* separator) {
        return Field(Join({texts.begin(), texts.end()}, separator));
    };
    // The outer blanks let a search for " oak " also match the first and the last word.
    return Join({item.id, Field(item.entity->attributes.Get("Added")), facts, Field(tags), Field(item.DefaultCaption()),
                 " " + joined(words, " ") + " ", joined(variations, "|"), joined(details, "|"),
                 " " + joined(KeywordsOf(*item.entity), " ") + " "},
                "\t");
}

}  // namespace document
