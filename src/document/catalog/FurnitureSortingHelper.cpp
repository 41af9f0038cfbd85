/*
 * Sorts catalog lists by giving each entry a key of numbers and a text, and comparing the keys.
 * Smaller comes first, so whatever is to lead is stored as 0 for a flag or with a minus sign for a
 * date or size. The sort is stable, and a short key thus leaves the rest of the order as it was.
 * ItemPlace compares item cards directly, without such keys.
 */
#include "document/catalog/FurnitureSortingHelper.h"

#include <algorithm>
#include <limits>
#include <tuple>

#include "document/catalog/AssetSettings.h"
#include "document/catalog/FurnitureHelper.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/catalog/ItemCard.h"
#include "document/catalog/SpecialVariations.h"
#include "document/core/AppSettingsController.h"
#include "document/retail/IkeaUtils.h"

namespace document {

namespace {

// What an order compares, the most important first: smaller numbers, then smaller texts.
struct Key {
    // Compared place by place, so two keys must hold the same kind of number at a place unless an
    // earlier number already differs.
    std::vector<double> numbers;
    std::string text;

    bool operator<(const Key& other) const { return std::tie(numbers, text) < std::tie(other.numbers, other.text); }
};

template <class List, class MakeKey>
void SortByKey(List& list, MakeKey&& makeKey) {
    // Keys are made once for each entry, not in each comparison. The entries must not be null.
    std::vector<std::pair<Key, typename List::value_type>> keyed;
    for (auto& entry : list) keyed.emplace_back(makeKey(*entry), entry);
    std::stable_sort(keyed.begin(), keyed.end(), [](const auto& a, const auto& b) { return a.first < b.first; });
    for (size_t i = 0; i < list.size(); ++i) list[i] = std::move(keyed[i].second);
}

double Position(std::string_view key) {
    const auto& usage = UsageStatsStorage::Furniture().SortOrder();
    const auto found = usage.find(key);
    // What the statistics don't list goes behind everything they do.
    return found == usage.end() ? std::numeric_limits<int>::max() : found->second;
}

void Add(Key& key, std::initializer_list<double> numbers) { key.numbers.insert(key.numbers.end(), numbers); }

// While authoring, what is being worked on comes first: that of the last hour, then the drafts, the highest id first,
// then what was published, the latest first.
void AddAuthoring(Key& key, const FurnitureInfo& item) {
    if (!AssetSettings::SupportsBuiltinAssets()) return;
    const bool isEdited = item.IsDraft() || std::ranges::count(item.Tags(), "Published") > 0;
    const double hours =
        double(Clock::LocalNow() / Clock::kTicksPerSecond - AssetSettings::LastEdit(item) / Clock::kTicksPerSecond) /
        3600;
    // Keys may end early below, because this number already separates edited items from the
    // others.
    Add(key, {double(!isEdited)});
    if (!isEdited) return;
    // Within the last hour the exact time counts; older edits all get 2, so that drafts and then
    // age decide: half an hour gives 0.5, thirty hours give 2.
    Add(key, {hours <= 1 ? hours : 2, double(!item.IsDraft()), item.IsDraft() ? 0 : hours});
    if (!item.IsDraft()) return;
    // Negated letters put the higher id first. They are unsigned, so that bytes above 127 count as
    // high ones.
    for (const unsigned char letter : item.entity->id) Add(key, {-double(letter)});
    // Ends the id: "abc" has -99 where "ab" has 0 and goes first. Without it a letter would be
    // compared with a number of AddBase.
    Add(key, {0});
}

void AddBase(Key& key, const FurnitureVariationInfo& variation) {
    const FurnitureInfo& item = *variation.item;
    AddAuthoring(key, item);
    const std::string brand = variation.BrandTag();
    // With brands hidden no variation counts as one of Ikea, and the order doesn't give the brand
    // away.
    const bool isIkea = IkeaUtils::IsIkeaFurniture(variation) && !AppSettingsController::AppSettingsData().hideBranding;
    Add(key, {double(!dynamic_cast<const UserAvatarFurnitureVariationInfo*>(&variation)), double(!item.IsNew()),
              -double(item.dateAdded), Position(item.id + "-" + variation.id), double(!variation.InStock()),
              double(!isIkea), double(brand.empty()), double(FurnitureHelper::IsBundledFurniture(item))});
}

Key KeyOf(const FurnitureVariationInfo& variation, SortType order) {
    const FurnitureInfo& item = *variation.item;
    const double sign = order == SortType::PriceHigh ? -1 : 1;
    Key key;
    switch (order) {
        case SortType::PriceLow:
        case SortType::PriceHigh:
            // The base comes first, so size and price decide just between variations that are
            // equal in all of it.
            AddBase(key, variation);
            // The volume goes before the prices. For PriceHigh the sign turns 1200 and 800 into
            // -1200 and -800, which puts 1200 first.
            Add(key,
                {sign * item.width * item.height * item.depth, sign * variation.UIPrice(), sign * variation.Price()});
            key.text = item.id;
            break;
        case SortType::Caption:
            Add(key, {double(variation.BrandTag() == "BrandHouzz"), double(!variation.InStock()), double(!item.IsNew()),
                      -double(item.dateAdded)});
            key.text = variation.caption;
            break;
        // Splits the list in two; inside both parts the former order stays.
        case SortType::InStock: Add(key, {double(!variation.InStock())}); break;
        case SortType::Date:
            // The date precedes even the authoring numbers, which here decide among variations of
            // one date.
            Add(key, {-double(item.dateAdded)});
            AddBase(key, variation);
            break;
        case SortType::Unsorted: break;
    }
    return key;
}

}  // namespace

void FurnitureSortingHelper::Sort(SortType order, Variations& variations) {
    if (order != SortType::Unsorted)
        SortByKey(variations, [&](const FurnitureVariationInfo& variation) { return KeyOf(variation, order); });
}

void FurnitureSortingHelper::Sort(const SearchInfo& search, Variations& variations) {
    // Results of a keyword search keep the order in which they arrive.
    if (!search.categoryName.empty() && search.searchKeywords.empty()) Sort(search.sort, variations);
}

void FurnitureSortingHelper::Sort(std::vector<Ref<FurnitureInfo>>& items) {
    SortByKey(items, [](const FurnitureInfo& item) {
        Key key;
        AddAuthoring(key, item);
        Add(key, {double(!item.IsNew()), -double(item.dateAdded), Position(item.id),
                  double(FurnitureHelper::IsBundledFurniture(item))});
        return key;
    });
}

bool FurnitureSortingHelper::ItemPlace::operator<(const ItemPlace& other) const {
    // `day` and `other.day` stand on opposite sides, which turns their order around. They are
    // compared as text, so they need a form that sorts by date.
    return std::tie(isOld, other.day, position, isBundled) <
           std::tie(other.isOld, day, other.position, other.isBundled);
}

FurnitureSortingHelper::ItemPlace FurnitureSortingHelper::PlaceOf(const ItemCard& item, std::string_view newSince,
                                                                  const UsageStatsStorage::Order& usage) {
    const auto position = usage.find(item.id);
    // `day` is a view, so the place must not outlive the text it points to.
    return {!item.IsNewSince(newSince), item.added,
            position == usage.end() ? std::numeric_limits<int>::max() : position->second, !item.Is(ItemCard::Builtin)};
}

}  // namespace document
