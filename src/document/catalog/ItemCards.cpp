#include "document/catalog/ItemCards.h"

#include <algorithm>
#include <numeric>
#include <utility>

#include "document/catalog/CatalogServices.h"
#include "document/catalog/EntityReader.h"
#include "document/catalog/FurnitureSortingHelper.h"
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
    for (const ItemCard& card : cards_) places_.emplace(card.id, NumberOf(&card));
}

const ItemCards::Answer& ItemCards::Listed(const std::string& tag, bool isSearch) {
    const auto [place, isNew] = answers_.try_emplace({tag, isSearch});
    Answer& answer = place->second;
    if (!isNew) return answer;
    EntityStorage::ForEachFile(tag, isSearch, [&](std::string_view file) {
        const auto known = places_.find(file.substr(0, file.rfind('.')));
        if (known != places_.end()) answer.numbers.push_back(known->second);
        else if (const Ref<Entity> entity = EntityStorage::Instance().GetFile(std::string(file)))
            answer.others.push_back(CardOf(entity));
    });
    std::sort(answer.numbers.begin(), answer.numbers.end());
    answer.numbers.erase(std::unique(answer.numbers.begin(), answer.numbers.end()), answer.numbers.end());
    return answer;
}

const ItemCards::Answer& ItemCards::Shortest(const EntityStorage::Tags& tags, bool isSearch) {
    if (tags.empty()) {
        const auto [place, isNew] = answers_.try_emplace({"", false});
        if (isNew) {
            place->second.numbers.resize(cards_.size());
            std::iota(place->second.numbers.begin(), place->second.numbers.end(), 0);
        }
        return place->second;
    }
    const Answer* shortest = &Listed(tags[0], isSearch);
    // A search finds what the first tag names; else an item has all of them, so any list will do.
    for (size_t i = 1; i < tags.size() && !isSearch; ++i)
        if (const Answer& other = Listed(tags[i], false); other.numbers.size() < shortest->numbers.size())
            shortest = &other;
    return *shortest;
}

int ItemCards::Estimate(const EntityStorage::Tags& searchTags, bool isSearch) {
    return int(Shortest(searchTags, isSearch).numbers.size());
}

const ItemCards::List& ItemCards::Popular() {
    const auto& usage = UsageStatsStorage::Furniture().SortOrder();
    if (std::exchange(popularIn_, &usage) == &usage) return popular_;
    popular_.clear();
    for (const auto& [key, position] : usage)
        if (const auto place = places_.find(key); place != places_.end()) popular_.push_back(&cards_[place->second]);
    return popular_;
}

Generator<const ItemCard*> ItemCards::Find(EntityStorage::Tags searchTags, bool isSearch) {
    const Answer& answer = Shortest(searchTags, isSearch);
    const std::string newSince = EntityReader::FirstNewDay();
    const auto& usage = UsageStatsStorage::Furniture().SortOrder();
    const bool onlyNew = std::find(searchTags.begin(), searchTags.end(), EntityStorage::IsNewTag) != searchTags.end();

    // What has a place of its own is put in order here; all others follow the order of the index.
    using Place = FurnitureSortingHelper::ItemPlace;
    std::vector<std::pair<Place, const ItemCard*>> placed;
    const auto place = [&](const ItemCard* card) {
        placed.emplace_back(FurnitureSortingHelper::PlaceOf(*card, newSince, usage), card);
    };
    for (const ItemCard* card : Popular())
        if (std::binary_search(answer.numbers.begin(), answer.numbers.end(), NumberOf(card))) place(card);
    for (const ItemCard* card : answer.others) place(card);
    for (const Ref<Entity>& asset : CatalogServices::Instance().userAssets()) place(CardOf(asset));
    std::sort(placed.begin(), placed.end(), [](const auto& a, const auto& b) { return a.first < b.first; });

    const auto isWanted = [&](const ItemCard& card) {
        return (isSearch || card.HasTags(searchTags, newSince)) &&
               (!card.Is(ItemCard::Draft) || Settings::DebugFurnitureMode());
    };
    auto next = placed.begin();
    for (const uint32_t number : answer.numbers) {
        const ItemCard& card = cards_[number];
        if (onlyNew && card.added < newSince) break;
        if (usage.contains(card.id)) continue;
        const Place here = FurnitureSortingHelper::PlaceOf(card, newSince, usage);
        for (; next != placed.end() && next->first < here; ++next)
            if (isWanted(*next->second)) co_yield next->second;
        if (isWanted(card)) co_yield &card;
    }
    for (; next != placed.end(); ++next)
        if (isWanted(*next->second)) co_yield next->second;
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
        std::string text = Concat("\n", card.id.substr(card.id.rfind('/') + 1), "\n", card.tags, "\n", card.caption,
                                  card.words, card.variations, "\n", card.numbers);
        if (Contains(card.variations, " ")) text += "\n" + Replaced(card.variations, " ", "");
        if (language_ != "en") {
            text += "\n" + I18n::Translate(std::string(card.caption));
            for (const std::string& part : Split(card.variations, "|")) text += "\n" + I18n::Translate(part);
        }
        texts_ += ToLower(text);
    }
}

ItemCards::List ItemCards::Containing(const Words& words) {
    PrepareTexts();
    Numbers found;
    for (const std::string& word : words) {
        const std::string lower = ToLower(word);
        for (size_t at = lower.empty() ? lower.npos : texts_.find(lower); at != texts_.npos;) {
            const auto next = std::upper_bound(begins_.begin(), begins_.end(), at);
            found.push_back(uint32_t(next - begins_.begin()) - 1);
            at = next == begins_.end() ? texts_.npos : texts_.find(lower, *next);
        }
    }
    std::sort(found.begin(), found.end());
    found.erase(std::unique(found.begin(), found.end()), found.end());
    List cards;
    for (const uint32_t number : found)
        if (!cards_[number].Is(ItemCard::Draft) || Settings::DebugFurnitureMode()) cards.push_back(&cards_[number]);
    for (const Ref<Entity>& asset : CatalogServices::Instance().userAssets()) cards.push_back(CardOf(asset));
    return cards;
}

}  // namespace document
