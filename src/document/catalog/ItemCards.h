#pragma once

#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "document/catalog/EntityStorage.h"
#include "document/catalog/ItemCard.h"
#include "engine/base/Generator.h"
#include "engine/base/MappedText.h"

namespace document {

// The cards of all items. A search looks through these and opens the file of an item only when it shows it.
//
// The lists in the indexes follow the order of items, and a card is found without reading the others. So the first page
// of a list costs the same, however long the list is, also right after the start.
class ItemCards {
public:
    using List = std::vector<const ItemCard*>;
    using Words = std::vector<std::string>;

    static ItemCards& Instance();
    // The next use opens the index again. Cards handed out before are gone.
    static void Reload();

    // The items that EntityStorage::Get finds for the same question, in the order of items. Without tags: all.
    // Nothing stays of those that were passed.
    Generator<ItemCard> Find(EntityStorage::Tags searchTags);
    // About how many there are.
    int Estimate(const EntityStorage::Tags& searchTags) const;
    // The items that hold one of the words anywhere, also within others. Looks through all cards.
    List Containing(const Words& words);
    // The items whose name is made of these words, in English or in the interface language.
    List Called(const Words& words);
    // In the interface language, as SearchWords compares texts. Empty in English and for one's own items.
    struct Shown {
        std::string_view name, looks;  // the looks separated by '|'
    };
    Shown TranslationOf(const ItemCard& card);
    // All words that items are found by, in English and in the interface language.
    std::set<std::string> Vocabulary();
    // Its definition is newer than the index.
    void Changed(const std::string& id) { changed_.insert(id); }

private:
    // A card with the line that it points into, if that isn't the index's.
    struct Known {
        std::string line;
        ItemCard card;
    };
    using Lists = std::vector<std::string_view>;

    ItemCards();
    // Of the tag with the fewest items.
    static Lists ShortestLists(const EntityStorage::Tags& tags);
    // None when there is no such item.
    std::optional<ItemCard> Read(std::string_view id);
    // The same, kept for lists to point to.
    const ItemCard* CardOf(std::string_view id);
    const ItemCard* CardOf(const Ref<Entity>& entity);
    // The line that begins with the id, in a text sorted by ids.
    static std::string_view FindLine(std::string_view text, std::string_view id);
    // The items of the usage statistics.
    const List& Popular();
    // Adds the ids of the lines that hold the word, but for the folders in their ids.
    static void FindHolders(std::string_view text, const std::string& word, std::set<std::string_view>& ids);
    // Reads the translations when the interface language has changed. Empty in English.
    const std::string& Translations();
    static std::string Translated(const ItemCard& card);

    MappedText index_;                                                // a line an item, sorted by id
    std::unordered_map<std::string_view, ItemCard> known_;            // by id
    std::unordered_map<Ref<Entity>, std::unique_ptr<Known>> others_;  // that the index lacks
    std::set<std::string, std::less<>> changed_;
    List popular_;
    const void* popularIn_ = nullptr;  // the statistics that these are from

    // The cards' texts in another language, a line an item: its id, its name and its looks.
    std::string translations_, language_;
    std::unordered_map<std::string, std::vector<std::string>> translatedNames_;  // ids by ItemCard::NameKeyOf
};

}  // namespace document
