#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "document/catalog/EntityStorage.h"
#include "document/catalog/ItemCard.h"
#include "engine/base/Generator.h"

namespace document {

// The cards of all items. A search looks through these and opens the file of an item only when it shows it.
//
// The index holds them in the order in which lists show items that nobody has used yet, so the first page of a list
// needs only the first few of its cards, however long it is.
class ItemCards {
public:
    using List = std::vector<const ItemCard*>;
    using Words = std::vector<std::string>;

    static ItemCards& Instance();
    // The next use reads the index again. Cards handed out before are gone.
    static void Reload();

    // The items that EntityStorage::Get finds for the same question, in the order of items. Without tags: all.
    Generator<const ItemCard*> Find(EntityStorage::Tags searchTags, bool isSearch);
    // How many there are, before the tags but one are looked at.
    int Estimate(const EntityStorage::Tags& searchTags, bool isSearch);
    // The items that hold one of the words anywhere, also within others.
    List Containing(const Words& words);

private:
    using Numbers = std::vector<uint32_t>;  // places in cards_, sorted
    struct Own {
        std::string line;
        ItemCard card;
    };
    struct Answer {
        Numbers numbers;
        List others;  // that the index lacks
    };

    ItemCards();
    const Answer& Listed(const std::string& tag, bool isSearch);
    const Answer& Shortest(const EntityStorage::Tags& tags, bool isSearch);
    // The items of the usage statistics.
    const List& Popular();
    const ItemCard* CardOf(const Ref<Entity>& entity);
    uint32_t NumberOf(const ItemCard* card) const { return uint32_t(card - cards_.data()); }
    void PrepareTexts();

    std::string index_;
    std::vector<ItemCard> cards_;
    std::unordered_map<std::string_view, uint32_t> places_;           // by id
    std::unordered_map<Ref<Entity>, std::unique_ptr<Own>> ownCards_;  // of items that the index lacks
    std::map<std::pair<std::string, bool>, Answer> answers_;
    List popular_;
    const void* popularIn_ = nullptr;  // the statistics that these are from

    // The lower-case texts of all cards one after another, with their translations, and where each begins.
    std::string texts_, language_;
    std::vector<size_t> begins_;
};

}  // namespace document
