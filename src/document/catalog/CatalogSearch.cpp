#include "document/catalog/CatalogSearch.h"

#include <algorithm>

#include "document/catalog/CatalogServices.h"
#include "document/catalog/EntityReader.h"
#include "document/catalog/FurnitureCategoriesStorage.h"
#include "document/catalog/FurnitureSearchStorage.h"
#include "document/core/ErrorHelper.h"
#include "document/core/I18n.h"
#include "document/core/ReadingOrder.h"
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
    const std::string typed = ToLower(Join(keywords, " ")),
                      title = AsTyped(category.title.empty() ? category.name : category.title);
    return title == typed ? 0 : Contains(title, typed) || Contains(typed, title) ? 1 : 2;
}

// Parts of modular furniture and items that others have replaced are not.
bool IsOffered(const ItemCard& item) { return !item.Is(ItemCard::Module) && !item.Is(ItemCard::Outdated); }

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
    for (auto results = search.Run(); results.Next();)
        if (!results.Value() || search.IsNew(*results.Value())) co_yield results.Value();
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
            for (const auto& variation : item->GetVariations()) co_yield variation;
        co_return;
    }
    if (const auto categories = FindCategories()) {
        for (auto all = RunCategories(*categories); all.Next();) co_yield all.Value();
        if (categories->size() == 1 && !categories->front()->name.empty())
            request_->customCategoryMatched = query_->customCategoryMatched = categories->front();
    }
    if (!request_->categoryName.empty()) co_return;
    if (request_->searchKeywords.empty()) {
        for (auto all = RunTags(); all.Next();) co_yield all.Value();
        co_return;
    }
    bool hasNewWords = TakeTranslation();
    if (!hasNewWords) {
        for (auto all = RunWords(); all.Next();) co_yield all.Value();
        while (translation_->isWanted && !translation_->english) co_yield nullptr;
        hasNewWords = TakeTranslation();
    }
    if (!hasNewWords) co_return;
    for (auto all = RunInner(request_); all.Next();) co_yield all.Value();
}

CatalogSearch::Results CatalogSearch::RunCategories(Categories categories) {
    AppendCategories(categories);
    std::vector<Results> sources;
    for (const auto& category : categories) {
        if (category->name == "My Items" && Settings::IsDebug()) sources.push_back(UserAssets());
        if (!category->name.empty() && !category->Tags().empty()) sources.push_back(RunInner(category->Tags(), false));
    }
    while (!sources.empty()) {
        for (size_t i = 0; i < sources.size();) {
            if (sources[i].Next()) co_yield sources[i++].Value();
            else sources.erase(sources.begin() + int(i));
        }
    }
}

CatalogSearch::Results CatalogSearch::RunTags() {
    const Words tags = FindItemTags();
    if (tags.empty() && !request_->tags.empty()) co_return;
    const bool usesSearchWords = inner_.isInner && inner_.usesSearchWords;
    itemCount_ = ItemCards::Instance().Estimate(tags, usesSearchWords);
    for (const bool isModular : {false, true})
        for (auto items = ItemCards::Instance().Find(tags, usesSearchWords); items.Next();)
            if (IsOffered(items.Value()) && items.Value().Is(ItemCard::Modular) == isModular)
                for (const auto& variation : VariationsOf(items.Value())) co_yield variation;
}

CatalogSearch::Results CatalogSearch::RunWords() {
    const Words tags = FindItemTags();
    // The English words that were made of another language's find more, but what bears the very name comes first.
    if (I18n::LanguageCodeUI() != "en" && tags.size() == request_->tags.size()) {
        const Matches named = FindMatches(SearchInfo(*request_), tags);
        for (const ItemCard* item : named.whole)
            for (const auto& variation : VariationsOf(*item)) co_yield variation;
    }
    for (const Words& wordTags : FindWordTags())
        for (auto all = RunInner(wordTags); all.Next();) co_yield all.Value();

    if (tags.empty() && !request_->tags.empty()) co_return;
    const Matches matches = FindMatches(*request_, tags);
    for (const ItemCards::List* items : {&matches.whole, &matches.wholeModular})
        for (const ItemCard* item : *items)
            for (const auto& variation : VariationsOf(*item)) co_yield variation;
    // Of the others, first the variations that hold the rest of the keywords.
    for (auto all = RunMatching(matches.partial); all.Next();) co_yield all.Value();
    for (const ItemCards::List* items : {&matches.partial, &matches.partialModular})
        for (const ItemCard* item : *items)
            for (const auto& variation : VariationsOf(*item)) co_yield variation;
    for (auto all = RunMatching(matches.others); all.Next();) co_yield all.Value();
}

CatalogSearch::Results CatalogSearch::RunMatching(ItemCards::List items) {
    for (const ItemCard* item : items) {
        const SearchInfo::Outcome outcome = request_->Match(*item);
        if (!request_->MayHaveMatch(*item, outcome)) continue;
        for (const auto& variation : VariationsOf(*item))
            if (request_->Match(*variation, outcome)) co_yield variation;
    }
}

CatalogSearch::Results CatalogSearch::UserAssets() {
    for (const Ref<Entity>& asset : CatalogServices::Instance().userAssets())
        if (const auto item = FurnitureCatalog::ItemOf(asset))
            for (const auto& variation : item->GetVariations()) co_yield variation;
}

FurnitureCatalog::Variations CatalogSearch::VariationsOf(const ItemCard& card) {
    const std::string id(card.id);
    const Ref<Entity> entity = EntityStorage::Instance().GetFile(id + ".xml");
    const auto item = entity ? FurnitureCatalog::ItemOf(entity) : FurnitureCatalog::GetFurnitureById(id);
    if (!item) return {};
    auto variations = item->GetVariations();
    variationsTaken_ += int(variations.size());
    ++itemsTaken_;
    if (events_.onCountEstimateUpdated)
        events_.onCountEstimateUpdated(int(int64_t(variationsTaken_) * itemCount_ / itemsTaken_));
    return variations;
}

bool CatalogSearch::IsNew(const FurnitureVariationInfo& variation) {
    if (!shown_.Insert(variation.UniqueId())) return false;
    if (CollectsCategories() && events_.found->items.Insert(variation.item->id))
        AppendCategories(FurnitureCatalog::LookupCategories(*variation.item));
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
        Categories below = FurnitureCategoriesStorage::GetSubcategories(*candidates[i]);
        std::erase_if(below,
                      [](const auto& category) { return category->Tags().empty(); });  // tools, not lists of items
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

Words CatalogSearch::FindItemTags() const {
    Words tags = request_->tags;
    std::erase_if(tags, [](const std::string& tag) {
        return tag == "WallRegion" || tag == "FloorRegion" || tag == "CeilingRegion" || tag == "Wallpaper";
    });
    return tags;
}

CatalogSearch::Matches CatalogSearch::FindMatches(const SearchInfo& request, const Words& tags) {
    Words words = request.FixedSearchKeywords();
    words.push_back(request.ArticleNumber());
    const std::string newSince = EntityReader::FirstNewDay();
    const auto& usage = UsageStatsStorage::Furniture().SortOrder();
    std::vector<std::pair<FurnitureSortingHelper::ItemPlace, const ItemCard*>> items;
    for (const ItemCard* item : ItemCards::Instance().Containing(words))
        if (IsOffered(*item) && item->HasTags(tags, newSince))
            items.emplace_back(FurnitureSortingHelper::PlaceOf(*item, newSince, usage), item);
    std::stable_sort(items.begin(), items.end(), [](const auto& a, const auto& b) { return a.first < b.first; });

    itemCount_ = int(items.size());
    Matches matches;
    for (const auto& [place, item] : items) {
        const SearchInfo::Outcome outcome = request.Match(*item);
        const bool isModular = item->Is(ItemCard::Modular);
        if (outcome.isMatched) (isModular ? matches.wholeModular : matches.whole).push_back(item);
        else if (outcome.isPartial) (isModular ? matches.partialModular : matches.partial).push_back(item);
        else if (!isModular && (item->Is(ItemCard::Multiproduct) || !words.back().empty()))
            matches.others.push_back(item);
    }
    return matches;
}

}  // namespace document
