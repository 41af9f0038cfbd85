#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "document/catalog/EntityStorage.h"
#include "document/catalog/ItemCard.h"

namespace document {

// The cards of all items. A search looks through these and opens the file of an item only when it shows it.
class ItemCards {
public:
    using List = std::vector<const ItemCard*>;
    using Words = std::vector<std::string>;

    static ItemCards& Instance();
    // The next use reads the index again. Cards handed out before are gone.
    static void Reload();

    // The items that EntityStorage::Get finds for the same question.
    List Find(const EntityStorage::Tags& searchTags, bool isSearch);
    // All items that hold one of the words anywhere, also within others.
    List Containing(const Words& words);

private:
    struct Own {
        std::string line;
        ItemCard card;
    };

    ItemCards();
    void Add(List& list, std::string_view file);
    void AddUserAssets(List& list);
    const ItemCard* CardOf(const Ref<Entity>& entity);
    void PrepareTexts();

    std::string index_;
    std::vector<ItemCard> cards_;
    std::unordered_map<std::string_view, size_t> places_;             // by id
    std::unordered_map<Ref<Entity>, std::unique_ptr<Own>> ownCards_;  // of items that the index lacks
    // The lower-case texts of all cards one after another, with their translations, and where each begins.
    std::string texts_, language_;
    std::vector<size_t> begins_;
};

}  // namespace document
