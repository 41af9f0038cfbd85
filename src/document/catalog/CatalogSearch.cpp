#include "document/catalog/CatalogSearch.h"

#include <algorithm>

#include "document/catalog/CatalogServices.h"
#include "document/catalog/EntityReader.h"
#include "document/catalog/FurnitureCategoriesStorage.h"
#include "document/catalog/FurnitureSearchStorage.h"
#include "document/core/ErrorHelper.h"
#include "document/core/I18n.h"
#include "document/core/Settings.h"

namespace document {

namespace {

using Words = CatalogSearch::Words;

constexpr size_t kMaxCategories = 12;

void AddOnce(Words& words, const std::string& word) {
    if (std::find(words.begin(), words.end(), word) == words.end()) words.push_back(word);
}

// How well a category's title answers what was typed: 0 for the same, 1 when one is part of the other.
int RankOf(const CategoryInfo& category, const Words& keywords) {
    const std::string typed = ToLower(Join(keywords, " ")), title = ToLower(category.GetTranslatedTitle());
    return title == typed ? 0 : Contains(title, typed) || Contains(typed, title) ? 1 : 2;
}

}  // namespace

// ---- The run ----

CatalogSearch::CatalogSearch(Ref<SearchInfo> query, Events events, Inner inner)
    : query_(std::move(query)), events_(std::move(events)), inner_(inner) {
    if (!events_.found) events_.found = std::make_shared<FurnitureCatalog::Found>();
}

CatalogSearch::Results CatalogSearch::Start(Ref<SearchInfo> request, Events events) {
    return Start(std::move(request), std::move(events), {});
}

CatalogSearch::Results CatalogSearch::Start(Ref<SearchInfo> request, Events events, Inner inner) {
    CatalogSearch search(std::move(request), std::move(events), inner);
    for (auto results = search.Run(); results.Next();) co_yield results.Value();
}

CatalogSearch::Results CatalogSearch::RunInner(Ref<SearchInfo> request, bool usesSearchWords) {
    Events events{.onCountEstimateUpdated = events_.onCountEstimateUpdated};
    if (CollectsCategories()) events.onCategoryFound = [this](const Categories& found) { AppendCategories(found); };
    return Start(std::move(request), std::move(events), {.isInner = true, .usesSearchWords = usesSearchWords});
}

CatalogSearch::Results CatalogSearch::RunInner(const Words& tags, bool usesSearchWords) {
    const auto request = Make<SearchInfo>();
    request->tags = tags;
    return RunInner(request, usesSearchWords);
}

CatalogSearch::Results CatalogSearch::Run() {
    if (!query_) {
        if (Settings::IsDebug()) ErrorHelper::LogError("searchInfo is null");
        co_return;
    }
    request_ = Make<SearchInfo>(*query_);
    request_->fixedKeywords = query_->fixedKeywords ? query_->fixedKeywords
                                                    : FurnitureSearchStorage::GetFixedKeywords(query_->searchKeywords);
    AskForTranslation();
    // The answer may be there in the next frame.
    for (int i = 0; i < 2 && translation_->isWanted; ++i) co_yield nullptr;
    TakeTranslation();
    request_->customCategoryMatched = nullptr;

    if (!request_->furnitureId.empty()) {
        if (const auto item = FurnitureCatalog::GetFurnitureById(request_->furnitureId))
            for (const auto& variation : item->GetVariations())
                if (Accept(variation)) co_yield variation;
        co_return;
    }

    if (const auto categories = FindCategories()) {
        AppendCategories(*categories);
        std::vector<Results> sources;
        for (const auto& category : *categories) {
            if (category->name == "My Items" && Settings::IsDebug()) sources.push_back(UserAssets());
            if (!category->name.empty() && !category->Tags().empty())
                sources.push_back(RunInner(category->Tags(), false));
        }
        while (!sources.empty()) {
            for (size_t i = 0; i < sources.size();) {
                if (!sources[i].Next()) {
                    sources.erase(sources.begin() + int(i));
                    continue;
                }
                if (Passes(sources[i].Value())) co_yield sources[i].Value();
                ++i;
            }
        }
        if (categories->size() == 1 && !categories->front()->name.empty())
            request_->customCategoryMatched = query_->customCategoryMatched = categories->front();
    }
    if (TakeTranslation()) {
        for (auto inner = RunInner(request_); inner.Next();)
            if (Passes(inner.Value())) co_yield inner.Value();
        co_return;
    }

    if (request_->categoryName.empty()) {
        for (const Words& tags : FindWordTags())
            for (auto inner = RunInner(tags); inner.Next();)
                if (Passes(inner.Value())) co_yield inner.Value();
        if (!Scan()) co_return;
    }

    for (Queue* queue : {&matched_, &matchedModular_})
        while (const ItemCard* item = queue->Take())
            for (const auto& variation : VariationsOf(*item))
                if (Accept(variation)) co_yield variation;

    // Variations that hold the rest of the keywords come first, then all others of these items.
    std::vector<const ItemCard*> others;
    while (const ItemCard* item = partial_.Take()) {
        others.push_back(item);
        const SearchInfo::Outcome outcome = request_->Match(*item);
        if (!request_->MayHaveMatch(*item, outcome)) continue;
        for (const auto& variation : VariationsOf(*item))
            if (request_->Match(*variation, outcome) && Accept(variation)) co_yield variation;
    }
    if (TakeTranslation()) {
        for (auto inner = RunInner(request_); inner.Next();)
            if (Passes(inner.Value())) co_yield inner.Value();
        co_return;
    }
    while (const ItemCard* item = partialModular_.Take()) others.push_back(item);
    for (const ItemCard* item : others)
        for (const auto& variation : VariationsOf(*item))
            if (Accept(variation)) co_yield variation;

    while (const ItemCard* item = unmatched_.Take()) {
        const SearchInfo::Outcome outcome = request_->Match(*item);
        if (!request_->MayHaveMatch(*item, outcome)) continue;
        for (const auto& variation : VariationsOf(*item))
            if (request_->Match(*variation, outcome) && Accept(variation)) co_yield variation;
    }

    while (translation_->isWanted && !translation_->english) co_yield nullptr;
    if (!TakeTranslation()) co_return;
    for (auto inner = RunInner(request_); inner.Next();)
        if (Passes(inner.Value())) co_yield inner.Value();
}

CatalogSearch::Results CatalogSearch::UserAssets() {
    for (const Ref<Entity>& asset : CatalogServices::Instance().userAssets())
        if (const auto item = FurnitureCatalog::ItemOf(asset))
            for (const auto& variation : item->GetVariations()) co_yield variation;
}

FurnitureCatalog::Variations CatalogSearch::VariationsOf(const ItemCard& card) {
    const auto item = FurnitureCatalog::GetFurnitureById(std::string(card.id));
    if (!item) return {};
    auto variations = item->GetVariations();
    variationsTaken_ += int(variations.size());
    const int items = matched_.Count() + matchedModular_.Count() + partial_.Count() + unmatched_.Count();
    if (events_.onCountEstimateUpdated) events_.onCountEstimateUpdated(variationsTaken_ * items / ++itemsTaken_);
    return variations;
}

bool CatalogSearch::Accept(const Ref<FurnitureVariationInfo>& variation) {
    if (!variation || !shown_.insert(variation->UniqueId()).second) return false;
    if (CollectsCategories() && events_.found->items.insert(variation->item->id).second)
        AppendCategories(FurnitureCatalog::LookupCategories(*variation->item));
    return true;
}

// ---- Words ----

void CatalogSearch::AskForTranslation() {
    if (inner_.isInner || I18n::LanguageCode() == "en" || request_->searchKeywords.empty()) return;
    translation_->isWanted = true;
    CatalogServices::Instance().translateToEnglish(
        Join(request_->searchKeywords, " "),
        [translation = translation_](const std::string& english) { translation->english = english; });
}

bool CatalogSearch::TakeTranslation() {
    if (!translation_->isWanted || !translation_->english) return false;
    translation_->isWanted = false;
    Words words = *request_->fixedKeywords;
    for (const std::string& word : FurnitureSearchStorage::GetFixedKeywords(GetWords(ToLower(*translation_->english))))
        AddOnce(words, word);
    if (words == *request_->fixedKeywords) return false;
    request_ = Make<SearchInfo>(*query_);
    request_->fixedKeywords = std::move(words);
    return true;
}

std::vector<Words> CatalogSearch::FindWordTags() const {
    if (!request_->tags.empty() || request_->searchKeywords.empty()) return {};
    Words typed, aliases;
    for (const std::string& word : request_->searchKeywords)
        AddOnce(typed, ToCamelCase(FurnitureSearchStorage::ToSingleNumber(word)));
    for (const std::string& word : request_->FixedSearchKeywords()) {
        const std::string tag = ToCamelCase(word);
        const auto isLetter = [](char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); };
        if (std::find(typed.begin(), typed.end(), tag) != typed.end() || !std::all_of(tag.begin(), tag.end(), isLetter))
            continue;
        aliases.push_back(tag);
        aliases.push_back(tag + "s");
    }
    std::vector<Words> searches = {typed};
    if (typed.size() > 1) searches.push_back({Join(typed, "|")});
    if (!aliases.empty()) searches.push_back({Join(aliases, "|")});
    return searches;
}

Words CatalogSearch::GetQueryTags(const SearchInfo& request) {
    Words tags;
    for (size_t i = 0; i < std::min<size_t>(request.tags.size(), 2); ++i) AddOnce(tags, request.tags[i]);
    if (!request.categoryName.empty())
        for (const std::string& tag : FurnitureCategoriesStorage::GetCategoryTags(request.categoryName))
            AddOnce(tags, tag);
    return tags;
}

// ---- Categories ----

bool CatalogSearch::IsSameCategory(const CategoryInfo& a, const CategoryInfo& b) {
    if (&a == &b || a.thumbnailPhoto == b.thumbnailPhoto) return true;
    return a.Tags().size() == b.Tags().size() &&
           std::is_permutation(a.Tags().begin(), a.Tags().end(), b.Tags().begin());
}

std::optional<CatalogSearch::Categories> CatalogSearch::FindCategories() const {
    if (!request_->categoryName.empty()) {
        const auto category = Make<CategoryInfo>(request_->categoryName);
        category->SetTags(GetQueryTags(*request_));
        return Categories{category};
    }
    if (!request_->tags.empty()) return {};
    return MatchCategories();
}

CatalogSearch::Categories CatalogSearch::MatchCategories() const {
    Categories ranked[3];
    const SearchInfo typed(*request_);  // without what was made of the keywords
    for (const auto& category : FurnitureCategoriesStorage::GetAllCategories(false, true)) {
        if (category->hidden) continue;
        for (const auto& group : category->Groups())
            if (const auto outcome = typed.Match(*group); outcome.isMatched || outcome.isPartial)
                ranked[RankOf(*group, query_->searchKeywords)].push_back(group);
    }
    Categories candidates;
    for (const Categories& rank : ranked) candidates.insert(candidates.end(), rank.begin(), rank.end());
    // A category without tags stands for those below it.
    for (size_t i = 0; i < candidates.size();) {
        if (!candidates[i]->Tags().empty()) {
            ++i;
            continue;
        }
        const Categories below = FurnitureCategoriesStorage::GetSubcategories(*candidates[i]);
        candidates.erase(candidates.begin() + int(i));
        if (std::all_of(below.begin(), below.end(), [&](const auto& category) {
                return FurnitureCatalog::IsNewCategoryInList(category, candidates);
            }))
            candidates.insert(candidates.end(), below.begin(), below.end());
    }
    Categories matched;
    for (const auto& category : candidates)
        if (std::none_of(matched.begin(), matched.end(),
                         [&](const auto& other) { return IsSameCategory(*category, *other); }))
            matched.push_back(category);
    return matched;
}

bool CatalogSearch::CollectsCategories() const {
    return events_.onCategoryFound && events_.found->categories.size() < kMaxCategories;
}

void CatalogSearch::AppendCategories(const Categories& categories) {
    if (!CollectsCategories()) return;
    auto& found = events_.found->categories;
    const size_t before = found.size();
    for (const auto& category : categories) {
        if (category->thumbnail.empty() && category->thumbnailPhoto.empty()) continue;
        const auto same = std::find_if(found.begin(), found.end(),
                                       [&](const auto& entry) { return IsSameCategory(*entry.first, *category); });
        if (same != found.end()) ++same->second;
        else found.emplace_back(category, 1);
        if (found.size() >= kMaxCategories) break;
    }
    if (found.size() == before) return;
    if (!query_->searchKeywords.empty()) {
        constexpr int kBonus[] = {10000, 1000, 0};
        for (auto& [category, weight] : found) weight += kBonus[RankOf(*category, query_->searchKeywords)];
    }
    auto ranked = found;
    std::stable_sort(ranked.begin(), ranked.end(), [](const auto& a, const auto& b) { return a.second > b.second; });
    Categories list;
    for (const auto& [category, weight] : ranked) list.push_back(category);
    events_.onCategoryFound(list);
}

// ---- Items ----

bool CatalogSearch::Scan() {
    Words tags = request_->tags;
    std::erase_if(tags, [](const std::string& tag) {
        return tag == "WallRegion" || tag == "FloorRegion" || tag == "CeilingRegion" || tag == "Wallpaper";
    });
    if (tags.empty() && !request_->tags.empty()) return false;

    ItemCards::List items;
    if (tags.empty() && !request_->searchKeywords.empty()) {
        Words words = request_->FixedSearchKeywords();
        words.push_back(request_->ArticleNumber());
        items = ItemCards::Instance().Containing(words);
    } else {
        items = ItemCards::Instance().Find(tags, inner_.isInner && inner_.usesSearchWords);
    }
    const std::string newSince = EntityReader::FirstNewDay();
    const auto& usage = UsageStatsStorage::Furniture().SortOrder();
    for (const ItemCard* item : items) {
        if (item->Is(ItemCard::Module) || item->Is(ItemCard::Outdated)) continue;
        const SearchInfo::Outcome outcome = request_->Match(*item);
        const bool isModular = item->Is(ItemCard::Modular);
        const auto place = FurnitureSortingHelper::PlaceOf(*item, newSince, usage);
        if (outcome.isMatched) (isModular ? matchedModular_ : matched_).Add(place, item);
        else if (outcome.isPartial) (isModular ? partialModular_ : partial_).Add(place, item);
        else if (!isModular && (item->Is(ItemCard::Multiproduct) || !request_->ArticleNumber().empty()))
            unmatched_.Add(place, item);
    }
    for (Queue* queue : {&matched_, &matchedModular_, &partial_, &partialModular_, &unmatched_}) queue->Close();
    return true;
}

bool CatalogSearch::Queue::IsLater(const Entry& a, const Entry& b) {
    if (a.place < b.place) return false;
    return b.place < a.place || b.item->id < a.item->id;
}

void CatalogSearch::Queue::Close() {
    count_ = int(items_.size());
    std::make_heap(items_.begin(), items_.end(), IsLater);
}

const ItemCard* CatalogSearch::Queue::Take() {
    if (items_.empty()) return nullptr;
    std::pop_heap(items_.begin(), items_.end(), IsLater);
    const ItemCard* item = items_.back().item;
    items_.pop_back();
    return item;
}

}  // namespace document
