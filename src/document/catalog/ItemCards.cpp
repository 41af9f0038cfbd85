/*
 * Finds items through the text of "ItemsIndex" without opening their files. FindLine looks up a
 * line by id; CardOf falls back to the entity when there is no line or the id is in changed_, and
 * keeps the card. Find merges the lists of one tag with the items that people use. Called,
 * Containing and Vocabulary work on words and also use Translations, a second text that is rebuilt
 * when the language changes. Cards are views and last only as long as the text behind them.
 */
#include "document/catalog/ItemCards.h"

#include <algorithm>
#include <cstring>
#include <numeric>
#include <set>
#include <utility>

#include "document/catalog/CatalogServices.h"
#include "document/catalog/EntityReader.h"
#include "document/catalog/FurnitureSearchStorage.h"
#include "document/catalog/FurnitureSortingHelper.h"
#include "document/catalog/SearchWords.h"
#include "document/core/I18n.h"
#include "document/core/ReadingOrder.h"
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

// The next call of Instance reads the index anew. Cards and references taken before belong to the
// deleted object and must not be used after this.
void ItemCards::Reload() { delete std::exchange(instance, nullptr); }

ItemCards::ItemCards() {
    if (const auto path = Resources::Find("ItemsIndex", Resources::Kind::Text)) index_ = MappedText(*path);
}

std::string_view ItemCards::FindLine(std::string_view text, std::string_view id) {
    // Halves a range of bytes, not of lines, and needs the lines sorted by id. `middle` falls
    // somewhere in a line, whose start and end are then sought; `low` and `high` stay at starts of
    // lines. In "a\t1\nb\t2\n" a search for "a" first hits byte 4, the line of "b", sets `high` to
    // 4 and then finds "a" from byte 2.
    for (size_t low = 0, high = text.size(); low < high;) {
        const size_t middle = low + (high - low) / 2;
        // Looking back from middle - 1 makes a line break at `middle` count as the end of its own
        // line.
        const size_t before = middle == 0 ? text.npos : text.rfind('\n', middle - 1);
        const size_t begin = before == text.npos ? 0 : before + 1;
        const std::string_view line = text.substr(begin, text.find('\n', middle) - begin);
        const std::string_view found = line.substr(0, line.find('\t'));
        if (found == id) return line;
        if (found < id) low = begin + line.size() + 1;
        else high = begin;
    }
    return {};
}

std::optional<ItemCard> ItemCards::Read(std::string_view id) {
    // Unlike CardOf, this doesn't keep the card of an indexed item, so a walk through long lists
    // doesn't fill known_.
    if (const std::string_view line = FindLine(index_.Get(), id); !line.empty() && !changed_.contains(id))
        return ItemCard::Read(line);
    const ItemCard* other = CardOf(id);
    return other ? std::optional(*other) : std::nullopt;
}

const ItemCard* ItemCards::CardOf(std::string_view id) {
    const bool isIndexed = !changed_.contains(id);
    if (const auto known = known_.find(id); isIndexed && known != known_.end()) return &known->second;
    if (const std::string_view line = FindLine(index_.Get(), id); isIndexed && !line.empty()) {
        const ItemCard card = ItemCard::Read(line);
        return &known_.emplace(card.id, card).first->second;
    }
    const Ref<Entity> entity = EntityStorage::Instance().GetFile(std::string(id) + ".xml");
    return entity ? CardOf(entity) : nullptr;
}

const ItemCard* ItemCards::CardOf(const Ref<Entity>& entity) {
    auto& other = others_[entity];
    if (!other) {
        other = std::make_unique<Known>(ItemCard::Write(*Make<FurnitureInfo>(entity)));
        // Read only once the line is in its final place, since the card points into it.
        other->card = ItemCard::Read(other->line);
    }
    return &other->card;
}

// Compares lists by bytes, without counting their files. The result covers one tag only, so Find
// still checks each card against all tags.
ItemCards::Lists ItemCards::ShortestLists(const EntityStorage::Tags& tags) {
    const auto length = [](const Lists& lists) {
        return std::accumulate(lists.begin(), lists.end(), size_t(0),
                               [](size_t sum, auto list) { return sum + list.size(); });
    };
    Lists shortest = EntityStorage::ListsOf(tags.empty() ? "" : tags[0], false);
    // An item has all of them, so any list will do.
    for (size_t i = 1; i < tags.size(); ++i)
        if (Lists lists = EntityStorage::ListsOf(tags[i], false); length(lists) < length(shortest))
            shortest = std::move(lists);
    return shortest;
}

int ItemCards::Estimate(const EntityStorage::Tags& searchTags) const {
    int count = 0;
    // Files are separated by ';', so "a;b;c" has two of them and counts as 3, an empty list as 0.
    // The other tags aren't checked, and a file in two lists counts twice.
    for (const std::string_view list : ShortestLists(searchTags))
        count += int(std::count(list.begin(), list.end(), ';')) + !list.empty();
    return count;
}

const ItemCards::List& ItemCards::Popular() {
    const auto& usage = UsageStatsStorage::Furniture().SortOrder();
    // The list is kept while SortOrder returns the same map, told by its address and not by what
    // it holds.
    if (std::exchange(popularIn_, &usage) == &usage) return popular_;
    popular_.clear();
    for (const auto& [key, position] : usage)
        if (!FindLine(index_.Get(), key).empty() && CardOf(key)) popular_.push_back(CardOf(key));
    return popular_;
}

// The tags are taken by value because the body of a coroutine goes on after the call has returned.
Generator<ItemCard> ItemCards::Find(EntityStorage::Tags searchTags) {
    const std::string newSince = EntityReader::FirstNewDay();
    const auto& usage = UsageStatsStorage::Furniture().SortOrder();
    const bool onlyNew = std::find(searchTags.begin(), searchTags.end(), EntityStorage::IsNewTag) != searchTags.end();
    const auto isWanted = [&](const ItemCard& card) {
        return card.HasTags(searchTags, newSince) && (!card.Is(ItemCard::Draft) || Settings::DebugFurnitureMode());
    };

    // What people use has a place of its own; all others follow the order of the lists.
    using Place = FurnitureSortingHelper::ItemPlace;
    std::vector<std::pair<Place, const ItemCard*>> placed;
    const auto add = [&](const ItemCard* card) {
        if (isWanted(*card)) placed.emplace_back(FurnitureSortingHelper::PlaceOf(*card, newSince, usage), card);
    };
    for (const ItemCard* card : Popular()) add(card);
    for (const Ref<Entity>& asset : CatalogServices::Instance().userAssets()) add(CardOf(asset));
    std::sort(placed.begin(), placed.end(), [](const auto& a, const auto& b) { return a.first < b.first; });

    Lists lists = ShortestLists(searchTags);
    const auto take = [&](std::string_view& list) {
        std::optional<ItemCard> card;
        // Passes over files that have no card. An empty result means that the list is used up.
        for (std::string_view file; !card && !(file = TextIndex::TakeFile(list)).empty();)
            card = Read(file.substr(0, file.rfind('.')));
        return card;
    };
    std::vector<std::optional<ItemCard>> heads;
    for (std::string_view& list : lists) heads.push_back(take(list));
    auto next = placed.begin();
    while (true) {
        std::optional<ItemCard> first;
        for (const auto& head : heads)
            if (head && (!first || ItemCard::IsBefore(*head, *first))) first = head;
        // Each list has to be in the order of IsBefore, newest first, so once the best head is too
        // old, all that follow are too. Used items still waiting come out after the loop.
        if (!first || (onlyNew && first->added < newSince)) break;
        // An item may be in several lists. Each that has it at its head moves on, so that it comes
        // once; `first` is a copy and keeps its value.
        for (size_t i = 0; i < heads.size(); ++i)
            if (heads[i] && heads[i]->id == first->id) heads[i] = take(lists[i]);
        if (usage.contains(first->id) || !isWanted(*first)) continue;
        const Place here = FurnitureSortingHelper::PlaceOf(*first, newSince, usage);
        // Gives out the waiting items whose place is before this one; at equal places the item
        // from the lists goes first.
        for (; next != placed.end() && next->first < here; ++next) co_yield *next->second;
        co_yield *first;
    }
    for (; next != placed.end(); ++next) co_yield *next->second;
}

// ---- Names ----

std::string ItemCards::Translated(const ItemCard& card) {
    const auto text = [](std::string_view key) {
        // A tab within a name would shift the fields that TranslationOf cuts out.
        return Replaced(SearchWords::Folded(AsTyped(std::string(key))), "\t", " ");
    };
    Words looks;
    for (const std::string& look : Split(card.variations, "|")) looks.push_back(text(look));
    return Concat(card.id, "\t", text(card.caption), "\t", Join(looks, "|"));
}

const std::string& ItemCards::Translations() {
    const std::string& language = I18n::LanguageCodeUI();
    if (std::exchange(language_, language) == language) return translations_;
    translations_.clear();
    translatedNames_.clear();
    // In English both results stay empty and the index alone serves. Otherwise the lines follow
    // those of the index, which keeps them sorted for FindLine.
    for (std::string_view rest = language == "en" ? "" : index_.Get(); !rest.empty();) {
        const std::string_view line = rest.substr(0, rest.find('\n'));
        rest.remove_prefix(std::min(rest.size(), line.size() + 1));
        const ItemCard card = ItemCard::Read(line);
        const std::string translated = Translated(card);
        translations_ += translated + "\n";
        translatedNames_[ItemCard::NameKeyOf(Split(translated, "\t").at(1))].emplace_back(card.id);
    }
    return translations_;
}

ItemCards::Shown ItemCards::TranslationOf(const ItemCard& card) {
    const std::string_view line = FindLine(Translations(), card.id);
    if (line.empty()) return {};
    // In "a\tsofa\toak|red" `name` is 2 and `looks` is 7, so the name is the 4 characters "sofa"
    // and the rest is "oak|red".
    const size_t name = line.find('\t') + 1, looks = line.find('\t', name) + 1;
    return {line.substr(name, looks - name - 1), line.substr(looks)};
}

ItemCards::List ItemCards::Called(const Words& words) {
    const std::string key = ItemCard::NameKeyOf(Join(words, " "));
    // Called for its effect: it fills translatedNames_ for the present language.
    Translations();
    Words ids;
    for (const std::string& file : EntityStorage::KeywordMapping().Find(key))
        ids.push_back(file.substr(0, file.rfind('.')));
    if (const auto found = translatedNames_.find(key); found != translatedNames_.end())
        ids.insert(ids.end(), found->second.begin(), found->second.end());
    List cards;
    for (const std::string& id : ids)
        if (const ItemCard* card = CardOf(id); card && (!card->Is(ItemCard::Draft) || Settings::DebugFurnitureMode()))
            cards.push_back(card);
    return cards;
}

std::set<std::string> ItemCards::Vocabulary() {
    std::set<std::string> words;
    for (const std::string_view key : EntityStorage::KeywordMapping().Keys())
        if (!key.starts_with(ItemCard::NameKey)) words.insert(SearchWords::Folded(key));
    const std::string_view translations = Translations();
    for (size_t begin = 0; begin < translations.size();) {
        const size_t end = translations.find('\n', begin), name = translations.find('\t', begin) + 1;
        for (const std::string& word : GetWords(Replaced(translations.substr(name, end - name), "|", " ")))
            words.insert(word);
        // Relies on the line break that Translations puts after every line.
        begin = end + 1;
    }
    return words;
}

void ItemCards::FindHolders(std::string_view text, const std::string& word, std::set<std::string_view>& ids) {
    // Several times as fast as string_view::find, which matters where all cards are looked through.
    const auto find = [&](size_t from) {
        const void* found = memmem(text.data() + from, text.size() - from, word.data(), word.size());
        return found ? size_t(static_cast<const char*>(found) - text.data()) : text.size();
    };
    for (size_t at = find(0); at < text.size();) {
        const size_t begin = text.rfind('\n', at) + 1;  // 0 in the first line
        const std::string_view id = text.substr(begin, text.find('\t', begin) - begin);
        // Hits count only from the last part of the id on, so a folder's name is none. In
        // "Models/sofas/021/021" that part begins at 17: "sofas" at 7 is passed over and the
        // search resumes at 17. After a hit that counts, the rest of the line is skipped, as its
        // id is in the set.
        const size_t name = begin + id.rfind('/') + 1;
        if (at >= name) ids.insert(id);
        at = find(at < name ? name : std::min(text.size(), text.find('\n', at)));
    }
}

ItemCards::List ItemCards::Containing(const Words& words) {
    std::set<std::string_view> ids;
    for (const std::string& word : words) {
        // An empty word would be found in every card.
        if (word.empty()) continue;
        FindHolders(index_.Get(), ToLower(word), ids);
        FindHolders(Translations(), ToLower(word), ids);
    }
    List cards;
    for (const std::string_view id : ids)
        if (const ItemCard* card = CardOf(id); card && (!card->Is(ItemCard::Draft) || Settings::DebugFurnitureMode()))
            cards.push_back(card);
    // The user's assets are added without a look at the words, so the result may hold cards that
    // contain none of them.
    for (const Ref<Entity>& asset : CatalogServices::Instance().userAssets()) cards.push_back(CardOf(asset));
    return cards;
}

}  // namespace document
