/*
 * Runs one catalog search as a chain of lazy generators, so work is done as results are drawn.
 * Start owns the search object, drops variations already given and passes on a null, which means
 * that a translation is still awaited. Run picks the kind of request: an item, a category or
 * words. For words it scores categories, then item cards, and loads an item's variations when its
 * turn comes. The stages share the tallies behind the estimate and write the matched category into
 * the caller's request.
 */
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
#include "document/retail/IkeaUtils.h"
#include "engine/base/Lists.h"

namespace document {

namespace {

using Words = CatalogSearch::Words;

constexpr size_t kMaxCategories = 12;

const std::string& TitleOf(const CategoryInfo& category) {
    return category.title.empty() ? category.name : category.title;
}

// How well a category's title answers what was typed.
enum Rank { kSameName, kPartOfName, kOtherName };
// The values index ranked in ChooseNamed and kBonus in AppendCategories, so order and count must
// fit both. Equality is tested first because equal texts also contain each other. Containment goes
// both ways: typed "bed" is part of "bedding", and the title "beds" is part of typed "kids beds".
Rank RankOf(const CategoryInfo& category, const Words& keywords) {
    const std::string typed = ToLower(Join(keywords, " ")), title = AsTyped(TitleOf(category));
    return title == typed ? kSameName : Contains(title, typed) || Contains(typed, title) ? kPartOfName : kOtherName;
}

// What a variation is called besides its item, in English and in the interface language.
Words TextsOf(const FurnitureVariationInfo& variation) {
    Words texts = {variation.caption};
    for (const std::string& collection : variation.Collections()) {
        texts.push_back(collection);
        texts.push_back(Replaced(collection, " ", ""));
    }
    // The count is fixed beforehand because the loop appends: a caption and one collection make 3
    // texts, then 6. AsTyped must read texts[i] before it is overwritten with its folded form.
    for (size_t i = 0, count = texts.size(); i < count; i++) {
        texts.push_back(SearchWords::Folded(AsTyped(texts[i])));
        texts[i] = SearchWords::Folded(texts[i]);
    }
    return texts;
}

// The typed words in English, once somebody has translated them.
struct Translation {
    bool isWanted = false;
    std::optional<std::string> english;
};

// The callback may come after the search was dropped, so it shares ownership of the result instead
// of pointing into the generator. An empty text counts as an answer, too, and ends the wait in
// Run.
std::shared_ptr<Translation> Translate(const Words& words) {
    auto translation = std::make_shared<Translation>();
    translation->isWanted = I18n::LanguageCodeUI() != "en" && !words.empty();
    if (translation->isWanted)
        CatalogServices::Instance().translateToEnglish(
            Join(words, " "), [translation](const std::string& english) { translation->english = english; });
    return translation;
}

}  // namespace

// ---- The run ----

CatalogSearch::Results CatalogSearch::Start(Ref<SearchInfo> request, Events events) {
    // IsNew and AppendCategories use this record without a check, so there must be one.
    if (!events.found) events.found = std::make_shared<FurnitureCatalog::Found>();
    // Declared before the generator that works on it, and so destroyed after it.
    CatalogSearch search(std::move(request), std::move(events));
    for (auto results = search.Run(); results.Next();)
        if (!results.Value() || search.IsNew(*results.Value())) co_yield results.Value();
}

CatalogSearch::Results CatalogSearch::Run() {
    if (!request_) {
        if (Settings::IsDebug()) ErrorHelper::LogError("searchInfo is null");
        co_return;
    }
    if (!request_->furnitureId.empty()) {
        if (const auto item = FurnitureCatalog::GetFurnitureById(request_->furnitureId))
            for (const auto& variation : item->GetVariations()) co_yield variation;
        co_return;
    }
    if (!request_->categoryName.empty()) {
        const auto category = Make<CategoryInfo>(request_->categoryName);
        category->SetTags(GetQueryTags(*request_));
        request_->customCategoryMatched = category;
        for (auto all = RunInTurn({category}); all.Next();) co_yield all.Value();
        co_return;
    }
    const Words typed = request_->searchKeywords;
    // Asked before the first run, so that the translation can proceed while that run's results are
    // drawn. If they end first, nulls fill the wait.
    const auto translation = Translate(typed);
    for (auto all = RunWords(SearchWords(typed), typed); all.Next();) co_yield all.Value();
    while (translation->isWanted && !translation->english) co_yield nullptr;
    if (!translation->isWanted) co_return;
    // Compared word by word, so an answer that brings back the typed words costs no second run.
    if (const Words english = GetWords(ToLower(*translation->english)); english != typed)
        for (auto all = RunWords(SearchWords(english), english); all.Next();) co_yield all.Value();
}

// Parameters are taken by value because the coroutine goes on after the caller's temporaries are
// gone.
CatalogSearch::Results CatalogSearch::RunWords(SearchWords words, Words typed) {
    for (auto all = RunArticle(request_->ArticleNumber()); all.Next();) co_yield all.Value();
    for (const ItemCard* item : ItemCards::Instance().Called(typed))
        if (IsWanted(*item))
            for (const auto& variation : VariationsOf(*item)) co_yield variation;

    const auto categories = FindCategories(words);
    // RunInTurn looks at the categories' own tags and not at the request's. When the request has
    // tags, this stage is therefore skipped, and the later ones apply them.
    if (request_->tags.empty()) {
        const Categories named = ChooseNamed(words, categories);
        AppendCategories(named);
        if (named.size() == 1 && !typed.empty()) request_->customCategoryMatched = named[0];
        // Blinds are found among the curtains, and yet are no curtains.
        const auto hasOtherName = [&](const auto& category) { return RankOf(*category, typed) == kOtherName; };
        // These categories were found by a tag or another form of their name, so items that sum
        // higher go first. With the best category at 20 and items at 30, 30 and 20, the two at 30
        // are given here and the third is left to later stages.
        if (!named.empty() && std::ranges::all_of(named, hasOtherName)) {
            auto called = FindMatches(words, categories, words.TypedForms());
            const int above = SumOf(words, categories);
            NamedFirst(named, called, above);
            for (auto all = RunMatches(words, called, above); all.Next();) co_yield all.Value();
        }
        for (auto all = RunInTurn(named); all.Next();) co_yield all.Value();
    }
    if (typed.empty()) {
        for (auto all = RunTags(request_->tags); all.Next();) co_yield all.Value();
        co_return;
    }
    // An item answers what its categories are called, too.
    Words holding = words.Forms();
    // Widens the candidates to items that are linked to the words by a category's tags: "Sofa|Bed"
    // adds "sofa" and "bed". Whether they answer is decided by their sum in FindMatches.
    for (const auto& [category, answer] : categories)
        for (const std::string& tag : category->Tags())
            for (const std::string& each : Split(tag, "|", false)) AddOnce(holding, ToLower(each));
    const auto matches = FindMatches(words, categories, holding);
    itemCount_ = itemsTaken_ + int(matches.size());
    for (auto all = RunMatches(words, matches, 0); all.Next();) co_yield all.Value();
}

CatalogSearch::Results CatalogSearch::RunMatches(SearchWords words, std::vector<Match> matches, int above) {
    for (const Match& match : matches) {
        // The matches are sorted by falling sum, so the first one not above the bar ends the
        // stage.
        if (match.sum <= above) co_return;
        for (const auto& variation : VariationsOf(*match.item)) {
            // This match was won by one of the item's looks, so a variation must reach the sum
            // with its own texts. Say the item sums to 10 and to 20 with "red": red variations
            // pass here, the others follow with the item's second match at 10.
            if (match.ownAnswer) {
                SearchWords::Answer answer = *match.ownAnswer;
                for (const std::string& text : TextsOf(*variation)) SearchWords::Improve(answer, words.ByMention(text));
                if (words.Sum(answer) < match.sum) continue;
            }
            co_yield variation;
        }
    }
}

void CatalogSearch::NamedFirst(const Categories& named, std::vector<Match>& matches, int above) {
    const std::string newSince = EntityReader::FirstNewDay();
    const auto isNamed = [&](const Match& match) {
        return std::ranges::any_of(
            named, [&](const auto& category) { return match.item->HasTags(category->Tags(), newSince); });
    };
    // Works on runs of equal sum, so the matches must be sorted. Within a run both halves keep
    // their order. With sums 30, 30 and 20 and a bar of 20, the first two are rearranged and the
    // third stays.
    for (auto from = matches.begin(); from != matches.end() && from->sum > above;) {
        const auto to = std::find_if(from, matches.end(), [sum = from->sum](const Match& m) { return m.sum != sum; });
        std::stable_partition(from, to, isNamed);
        from = to;
    }
}

CatalogSearch::Results CatalogSearch::RunInTurn(Categories categories) {
    std::vector<Results> sources;
    for (const auto& category : categories) {
        if (category->name == "My Items" && Settings::IsDebug()) sources.push_back(UserAssets());
        if (!category->name.empty() && !category->Tags().empty()) sources.push_back(RunTags(category->Tags()));
    }
    while (!sources.empty()) {
        // Takes one result from each source per round. An ended source is erased without moving i,
        // since the next one slides into its place. Sources a1 a2 a3 and b1 give a1, b1, a2, a3.
        for (size_t i = 0; i < sources.size();) {
            if (sources[i].Next()) co_yield sources[i++].Value();
            else sources.erase(sources.begin() + int(i));
        }
    }
}

CatalogSearch::Results CatalogSearch::RunTags(Words tags) {
    // Tells a list that was empty from the start, which goes on, from one emptied by the removal:
    // {"Wallpaper"} must end with nothing instead of running without tags.
    const bool hadTags = !tags.empty();
    // Finishes are no items.
    std::erase_if(tags, [](const std::string& tag) {
        return tag == "WallRegion" || tag == "FloorRegion" || tag == "CeilingRegion" || tag == "Wallpaper";
    });
    if (tags.empty() && hadTags) co_return;
    itemCount_ += ItemCards::Instance().Estimate(tags);
    // Two passes put modular items last without gathering all results first.
    for (const bool isModular : {false, true})
        for (auto items = ItemCards::Instance().Find(tags); items.Next();)
            if (items.Value().IsOffered() && items.Value().Is(ItemCard::Modular) == isModular)
                for (const auto& variation : VariationsOf(items.Value())) co_yield variation;
}

CatalogSearch::Results CatalogSearch::RunArticle(std::string number) {
    if (number.empty()) co_return;
    // The card's details are checked before the item is loaded. Then the variations are tested one
    // by one, since the number may belong to just some of them. A part is enough: 1234 finds
    // 00123456.
    for (const ItemCard* item : ItemCards::Instance().Containing({number})) {
        if (!IsWanted(*item) || !Contains(item->details, number)) continue;
        for (const auto& variation : VariationsOf(*item))
            if (std::ranges::any_of(IkeaUtils::GetArticleNumbers(*variation),
                                    [&](const auto& article) { return Contains(article, number); }))
                co_yield variation;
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
    // Counted before the division, so the divisor is at least 1. The estimate scales up the
    // average so far: 15 variations from 5 of 40 items give 15 * 40 / 5 = 120. The product is
    // taken in 64 bits because it may not fit an int.
    ++itemsTaken_;
    if (events_.onCountEstimateUpdated)
        events_.onCountEstimateUpdated(
            int(int64_t(variationsTaken_) * std::max(itemCount_, itemsTaken_) / itemsTaken_));
    return variations;
}

bool CatalogSearch::IsNew(const FurnitureVariationInfo& variation) {
    if (!shown_.Insert(variation.UniqueId())) return false;
    // The order of the tests matters: an item is noted as looked up while its categories can still
    // be added. Its further variations then skip the lookup.
    if (CollectsCategories() && events_.found->items.Insert(variation.item->id))
        AppendCategories(FurnitureCatalog::LookupCategories(*variation.item));
    return true;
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
    // Order doesn't matter: {A, B} equals {B, A}. Sizes are compared first because this form of
    // is_permutation reads as many elements of b as a has.
    return a.Tags().size() == b.Tags().size() &&
           std::is_permutation(a.Tags().begin(), a.Tags().end(), b.Tags().begin());
}

std::vector<CatalogSearch::NamedCategory> CatalogSearch::FindCategories(const SearchWords& words) {
    std::vector<NamedCategory> found;
    for (const auto& category : FurnitureCategoriesStorage::GetAllCategories(false, true)) {
        if (category->hidden) continue;
        const auto& groups = category->Groups();
        for (const auto& group : groups) {
            const std::string& title = TitleOf(*group);
            auto answer = words.ByName(SearchWords::Folded(title), SearchWords::Folded(AsTyped(title)));
            for (const std::string& tag : group->Tags())
                SearchWords::Improve(answer, words.ByName(SearchWords::Folded(Join(GetWords(tag), " ")), ""));
            // Without words there is nothing to score, and the group is kept. A single group is
            // replaced by its category, which also has the settings that groups lack, such as the
            // filter.
            if (words.Sum(answer) > 0 || words.Count() == 0)
                found.push_back({groups.size() == 1 ? category : group, std::move(answer)});
        }
        // What it holds goes by its name, too: wall cabinets are in the kitchen.
        if (!category->Tags().empty() || words.Count() == 0) continue;
        const std::string& title = TitleOf(*category);
        // A category without tags can't be matched to items, so its answer goes to those below it,
        // weighed as a mention like an item's keywords.
        const auto mention = words.ByMention(SearchWords::Folded(title) + ", " + SearchWords::Folded(AsTyped(title)));
        if (words.Sum(mention) > 0)
            for (const auto& below : FurnitureCategoriesStorage::GetSubcategories(*category))
                found.push_back({below, mention});
    }
    return found;
}

int CatalogSearch::SumOf(const SearchWords& words, const std::vector<NamedCategory>& categories) {
    int best = 0;
    for (const auto& [category, answer] : categories)
        if (words.IsNamed(answer)) best = std::max(best, words.Sum(answer));
    return best;
}

CatalogSearch::Categories CatalogSearch::ChooseNamed(const SearchWords& words,
                                                     const std::vector<NamedCategory>& candidates) const {
    const int best = SumOf(words, candidates);
    Categories ranked[3], chosen;
    for (const auto& [category, answer] : candidates)
        if (words.IsNamed(answer) && words.Sum(answer) == best)
            ranked[RankOf(*category, request_->searchKeywords)].push_back(category);
    const auto add = [&](const Ref<CategoryInfo>& category) {
        if (std::ranges::none_of(chosen, [&](const auto& other) { return IsSameCategory(*category, *other); }))
            chosen.push_back(category);
    };
    for (const Categories& rank : ranked)
        for (const auto& category : rank)
            if (!category->Tags().empty()) add(category);
    // Taken before the next loop adds to chosen, so that opening one category without tags doesn't
    // keep the next one closed.
    const bool hasOwnItems = !chosen.empty();
    for (const Categories& rank : ranked)
        for (const auto& category : rank)
            if (category->Tags().empty() && !hasOwnItems)
                for (const auto& below : FurnitureCategoriesStorage::GetSubcategories(*category))
                    if (!below->Tags().empty()) add(below);  // the others are tools, not lists of items
    return chosen;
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
    // A higher weight alone isn't reported; it takes effect when the next new category is.
    if (found.size() == before) return;
    if (!request_->searchKeywords.empty()) {
        constexpr int kBonus[] = {10000, 1000, 0};
        for (auto& [category, weight] : found) weight += kBonus[RankOf(*category, request_->searchKeywords)];
    }
    // A copy is sorted, so found keeps the order of discovery, which the stable sort also keeps
    // among equal weights.
    auto ranked = found;
    std::stable_sort(ranked.begin(), ranked.end(), [](const auto& a, const auto& b) { return a.second > b.second; });
    Categories list;
    for (const auto& [category, weight] : ranked) list.push_back(category);
    events_.onCategoryFound(list);
}

// ---- Items ----

bool CatalogSearch::IsWanted(const ItemCard& item) const {
    return item.IsOffered() && item.HasTags(request_->tags, EntityReader::FirstNewDay());
}

std::vector<CatalogSearch::Match> CatalogSearch::FindMatches(const SearchWords& words,
                                                             const std::vector<NamedCategory>& categories,
                                                             const Words& holding) const {
    const std::string newSince = EntityReader::FirstNewDay();
    const auto& usage = UsageStatsStorage::Furniture().SortOrder();
    // Matches point to their cards, so the cards must stay in place while a search is suspended.
    std::vector<Match> matches;
    for (const ItemCard* item : ItemCards::Instance().Containing(holding)) {
        if (!IsWanted(*item)) continue;
        const auto [name, looks] = ItemCards::Instance().TranslationOf(*item);
        auto answer = words.ByName(SearchWords::Folded(item->caption), name);
        // The last part of the id counts, too: "a/b/Sofa1" gives "Sofa1". Without a slash rfind
        // returns npos, npos + 1 wraps to 0, and the whole id is taken.
        for (const std::string_view text : {item->keywords, item->words, item->id.substr(item->id.rfind('/') + 1)})
            SearchWords::Improve(answer, words.ByMention(SearchWords::Folded(text)));
        // Lets an item owe one word to its name and another to a category that holds it.
        for (const auto& [category, ofCategory] : categories)
            if (!category->Tags().empty() && item->HasTags(category->Tags(), newSince))
                SearchWords::Improve(answer, ofCategory);

        const int sum = words.Sum(answer);
        int best = sum;
        for (const std::string_view all : {std::string_view(item->variations), looks})
            for (const std::string& look : Split(all, "|", false)) {
                // Starts from a fresh copy for each look, so that words met by two different looks
                // don't add up as if one variation had both.
                auto withLook = answer;
                SearchWords::Improve(withLook, words.ByMention(SearchWords::Folded(look)));
                best = std::max(best, words.Sum(withLook));
            }
        const auto place = FurnitureSortingHelper::PlaceOf(*item, newSince, usage);
        // An item can enter twice: with sum 10 and best 20 it comes at 20 for the fitting
        // variations and at 10 for all. With sum 0 and best 20 the first entry stands alone; with
        // 0 and 0 there is none.
        if (best > sum) matches.push_back({best, place, item, answer});
        if (sum > 0) matches.push_back({sum, place, item, {}});
    }
    // Higher sum, then non-modular items, then the smaller place. Equal matches give false both
    // ways, as sorting requires.
    const auto isBefore = [](const Match& a, const Match& b) {
        const bool isModular = a.item->Is(ItemCard::Modular), isOtherModular = b.item->Is(ItemCard::Modular);
        if (a.sum != b.sum) return a.sum > b.sum;
        return isModular != isOtherModular ? isOtherModular : a.place < b.place;
    };
    std::stable_sort(matches.begin(), matches.end(), isBefore);
    return matches;
}

}  // namespace document
