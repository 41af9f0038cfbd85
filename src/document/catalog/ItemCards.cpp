#include "document/catalog/ItemCards.h"

#include <algorithm>

#include "document/catalog/CatalogServices.h"
#include "document/catalog/EntityReader.h"
#include "document/core/I18n.h"
#include "document/core/Settings.h"
#include "engine/resources/Resources.h"

namespace document {

namespace {

ItemCards* instance = nullptr;

}  // namespace

ItemCards& ItemCards::Instance() {
    if (!instance) instance = new ItemCards();
    return *instance;
}

void ItemCards::Reload() { delete std::exchange(instance, nullptr); }

ItemCards::ItemCards() : index_(Resources::Read("ItemsIndex").value_or("")) {
    cards_.reserve(size_t(std::count(index_.begin(), index_.end(), '\n')));
    for (std::string_view rest = index_; !rest.empty();) {
        const std::string_view line = rest.substr(0, rest.find('\n'));
        if (!line.empty()) cards_.push_back(ItemCard::Read(line));
        rest.remove_prefix(std::min(rest.size(), line.size() + 1));
    }
    places_.reserve(cards_.size());
    for (size_t i = 0; i < cards_.size(); ++i) places_.emplace(cards_[i].id, i);
}

ItemCards::List ItemCards::Find(const EntityStorage::Tags& searchTags, bool isSearch) {
    List found;
    if (searchTags.empty()) {
        for (const ItemCard& card : cards_) found.push_back(&card);
        AddUserAssets(found);
        return found;
    }
    EntityStorage::ForEachFile(searchTags[0], isSearch, [&](std::string_view file) { Add(found, file); });
    AddUserAssets(found);
    const std::string newSince = EntityReader::FirstNewDay();
    std::erase_if(found, [&](const ItemCard* card) {
        const auto has = [&](std::string_view tag) {
            return tag == EntityStorage::IsNewTag ? card->IsNewSince(newSince) : card->HasTag(tag);
        };
        return (!isSearch && !EntityStorage::HasTagsMatch(searchTags, has)) ||
               (card->Is(ItemCard::Draft) && !Settings::DebugFurnitureMode());
    });
    return found;
}

void ItemCards::Add(List& list, std::string_view file) {
    const std::string_view id = file.substr(0, file.rfind('.'));
    if (const auto place = places_.find(id); place != places_.end()) list.push_back(&cards_[place->second]);
    else if (const Ref<Entity> entity = EntityStorage::Instance().GetFile(std::string(file)))
        list.push_back(CardOf(entity));
}

void ItemCards::AddUserAssets(List& list) {
    for (const Ref<Entity>& asset : CatalogServices::Instance().userAssets()) list.push_back(CardOf(asset));
}

const ItemCard* ItemCards::CardOf(const Ref<Entity>& entity) {
    auto& own = ownCards_[entity];
    if (!own) {
        own = std::make_unique<Own>(ItemCard::Write(*Make<FurnitureInfo>(entity)));
        own->card = ItemCard::Read(own->line);
    }
    return &own->card;
}

void ItemCards::PrepareTexts() {
    if (language_ == I18n::LanguageCodeUI()) return;
    language_ = I18n::LanguageCodeUI();
    texts_.clear();
    begins_.clear();
    for (const ItemCard& card : cards_) {
        begins_.push_back(texts_.size());
        const std::string_view name = card.id.substr(card.id.rfind('/') + 1);
        std::string text = Concat("\n", name, "\n", card.tags, "\n", card.caption, "\n", card.words, "\n",
                                  card.variations, "\n", card.numbers);
        if (language_ != "en") {
            text += "\n" + I18n::Translate(std::string(card.caption));
            for (const std::string& part : Split(card.variations, "|")) text += "\n" + I18n::Translate(part);
        }
        texts_ += ToLower(text);
    }
}

ItemCards::List ItemCards::Containing(const Words& words) {
    PrepareTexts();
    std::vector<size_t> places;
    for (const std::string& word : words) {
        const std::string lower = ToLower(word);
        if (lower.empty()) continue;
        for (size_t at = texts_.find(lower); at != texts_.npos;) {
            const size_t place = size_t(std::upper_bound(begins_.begin(), begins_.end(), at) - begins_.begin()) - 1;
            places.push_back(place);
            at = place + 1 < begins_.size() ? texts_.find(lower, begins_[place + 1]) : texts_.npos;
        }
    }
    std::sort(places.begin(), places.end());
    places.erase(std::unique(places.begin(), places.end()), places.end());
    List found;
    for (const size_t place : places)
        if (!cards_[place].Is(ItemCard::Draft) || Settings::DebugFurnitureMode()) found.push_back(&cards_[place]);
    AddUserAssets(found);
    return found;
}

}  // namespace document
