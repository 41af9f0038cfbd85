/*
 * Chooses the items and categories to offer first in a room. The constructor reads a table of
 * homes into two indexes that must agree: homes_ holds the keys by a home's number, homesOf_ leads
 * from a key back to those numbers. Choose weighs the homes by their likeness to the room and
 * scores a candidate by the homes that have it; GetRecommended feeds it search results once the
 * room has enough furniture. Categories take another path: first what the type of room usually
 * has, then what the usage statistics rank highest.
 */
#include "document/catalog/Recommendations.h"

#include <algorithm>
#include <array>

#include "document/catalog/FurnitureCategoriesStorage.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/catalog/UsageStatsStorage.h"
#include "document/core/AppSettingsController.h"
#include "document/core/ErrorHelper.h"
#include "document/core/Settings.h"
#include "document/model/RoomTypes.h"
#include "document/retail/HouzzPictureOrCarpetVariationInfo.h"
#include "engine/base/Lists.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"
#include "engine/resources/Resources.h"

namespace document {

namespace {

constexpr size_t kRecommended = 2;
constexpr int kFurnished = 5;        // items on the floor tell enough of a room
constexpr size_t kCandidates = 105;  // results that are weighed: a large category opens as quickly as a small one
constexpr int kMostHomes = 1'000'000;
constexpr std::array kNotRecommendedCategories = {"Windows",    "Doors", "Arches",    "Interior Wall",
                                                  "Primitives", "Pets",  "Characters"};
// They are popular for other reasons than their category.
constexpr std::array kItemsWithoutCategory = {"Models/storage.cabinet.kitchen.ikea/cabinet/h51-w66-d38-us-wall",
                                              "Models/storage.cabinet.kitchen.ikea/cabinet/h90-w96-d61-us-base",
                                              "Models/storage.cabinet.kitchen.ikea/cabinet/h90-w119-d61-us-base",
                                              "Models/storage.cabinet.kitchen.ikea/cabinet/h76-w66-d38-us-wall",
                                              "Models/decor.primitives/1089/1089wall",
                                              "Models/decor.paintings/082/082-houzz",
                                              "Models/decor.paintings/082/082-fbavatar"};

// True when there are enough.
bool AddCategoryToRecommended(const Recommendations::Names& forbidden, const Recommendations::Categories& candidates,
                              Recommendations::Categories& result) {
    // One candidate that is forbidden or already chosen rules out the whole group, not just
    // itself. An empty group passes both loops and changes nothing.
    for (const auto& candidate : candidates)
        if (Holds(forbidden, candidate->name) ||
            std::ranges::any_of(result, [&](const auto& each) { return each->name == candidate->name; }))
            return false;
    // One call adds at most one category, the first that isn't hidden. Hidden ones are logged and
    // the next is tried.
    for (const auto& candidate : candidates) {
        if (candidate->hidden) {
            Log::Warning("Hidden category was recommended: " + candidate->name);
            continue;
        }
        // Those of a path are shared.
        const auto own = FurnitureCategoriesStorage::GetCategory(candidate->name);
        own->positionIndex = -1, own->recommended = true;
        result.push_back(own);
        break;
    }
    return result.size() == kRecommended;
}

// Keys of variations, the most used first.
Recommendations::Names PopularVariations() {
    std::vector<std::pair<int, std::string>> ranked;
    for (const auto& [key, rank] : UsageStatsStorage::Furniture().SortOrder())
        if (Contains(key, "-")) ranked.emplace_back(rank, key);
    // A lower rank means more use, so the ascending order is the wanted one. Equal ranks are
    // ordered by key, which keeps the result the same from call to call.
    std::ranges::sort(ranked);
    Recommendations::Names keys;
    for (auto& [rank, key] : ranked) keys.push_back(std::move(key));
    return keys;
}

}  // namespace

// ---- The table ----

Recommendations::Recommendations(std::string_view table) {
    // Both kinds of line end are accepted, since a "\r" becomes a line end of its own.
    for (const std::string& line : Split(Replaced(table, "\r", "\n"), "\n", false)) {
        // The last colon separates the numbers, so a key may have colons itself.
        const size_t colon = line.rfind(':');
        if (colon == std::string::npos) continue;
        const std::string key = line.substr(0, colon);
        for (const std::string& number : Split(line.substr(colon + 1), " ", false)) {
            const int home = ParseInt(number).value_or(-1);
            // The home's number becomes an index into homes_, so the limit also bounds how large
            // one odd number can make that list.
            if (home < 0 || home >= kMostHomes) continue;
            // Numbers may come in any order and with gaps. After "706&706-2:0 3 7" there are eight
            // homes, of which 1, 2, 4, 5 and 6 are empty until another line fills them.
            if (size_t(home) >= homes_.size()) homes_.resize(size_t(home) + 1);
            homes_[size_t(home)].insert(key);
            homesOf_[key].push_back(size_t(home));
        }
    }
}

const Recommendations& Recommendations::Packaged() {
    // Made at the first call and kept until the program ends. If the resource can't be read the
    // table is empty, and Choose then finds nothing.
    static const auto* table = new Recommendations(Resources::Read("Recommendations").value_or(""));
    return *table;
}

std::string Recommendations::GetId(const FurnitureVariationInfo* variation) {
    const auto missing = [](const std::string& error) {
        if (Settings::App() == Settings::AppType::All) ErrorHelper::LogError(error);
        return std::string();
    };
    if (!variation) return missing("info is null (GetId)");
    if (!variation->item) return missing("FurnitureInfo is null in info(GetId), info.Id:" + variation->id);
    const std::string& path = variation->item->id;
    if (path.empty())
        return missing("FurnitureInfo Id is IsNullOrEmpty in info(GetId), info.Id:" + variation->id +
                       ", path:" + variation->item->path);
    // For the item "Models/x/706" and the variation "706-2" this gives "706&706-2", the form of
    // the table's keys. Without a variation id the item's part stands alone.
    return path.substr(path.rfind('/') + 1) + (variation->id.empty() ? "" : "&" + variation->id);
}

Recommendations::Variations Recommendations::Choose(const Variations& candidates, const Variations& room) const {
    // Variations without a key are left out, so they neither help nor lower the likeness.
    Names keys;
    for (const auto& variation : room)
        if (std::string key = GetId(variation.Get()); !key.empty()) keys.push_back(std::move(key));
    // How alike each home is to the room: what they share, of all that they have.
    std::vector<double> weights;
    for (const auto& home : homes_) {
        const auto hits = double(std::ranges::count_if(keys, [&](const auto& key) { return home.contains(key); }));
        // With two keys in the room and a home of three items, one of them shared, the weight is 1
        // / (2 + 3 - 1) = 0.25. Asking for a hit first also avoids 0 / 0 when both the room and
        // the home are empty.
        weights.push_back(hits > 0 ? hits / (double(keys.size() + home.size()) - hits) : 0);
    }
    std::vector<std::pair<double, Ref<FurnitureVariationInfo>>> scored;
    for (const auto& candidate : candidates) {
        const std::string key = GetId(candidate.Get());
        const auto homes = homesOf_.find(key);
        // An item that no home has can't be scored and is left out, even if fewer than two remain.
        if (homes == homesOf_.end() || (candidate->item->IsPainting() && Holds(keys, key))) continue;
        double sum = 0;
        // The score is the mean over the homes that have the item, so being in many homes is no
        // advantage by itself: weights of 0.25 and 0 give 0.125. The divisor isn't zero, because a
        // key enters homesOf_ only together with a number.
        for (const size_t home : homes->second) sum += weights[home];
        scored.emplace_back(sum / double(homes->second.size()), candidate);
    }
    // Must be stable: in an empty room all scores are 0, and the order of the candidates has to
    // decide.
    std::ranges::stable_sort(scored, [](const auto& a, const auto& b) { return a.first > b.first; });
    Variations best;
    for (size_t i = 0; i < std::min(kRecommended, scored.size()); i++) best.push_back(scored[i].second);
    return best;
}

// ---- Items ----

bool Recommendations::AreOfferedIn(std::string_view name) {
    return !name.empty() && !Holds(kNotRecommendedCategories, name) && name != "My Items" && name != "Recent";
}

Recommendations::Variations Recommendations::GetRecommended(const Ref<SearchInfo>& request, const Variations& room,
                                                            FurnitureCatalog::SearchEvents events) {
    if (!AppSettingsController::AppSettingsData().useCollabFilter) return {};
    // Every variation in the room needs an item here. Five that stand on the floor are enough to
    // compare the room with homes; below that the search's own order is used.
    const bool isFurnished =
        std::ranges::count_if(room, [](const auto& each) { return each->item->IsFloorFurniture(); }) >= kFurnished;
    Variations found;
    // Results are drawn one by one, and the count is checked before the next is asked for, so the
    // search goes no further than needed. Plinths and ceiling mouldings don't count towards the
    // limit.
    auto results = FurnitureCatalog::SearchFurnitureVariations(request, std::move(events));
    // A none means that the search waits for something, which this can't.
    while (found.size() < (isFurnished ? kCandidates : kRecommended) && results.Next() && results.Value())
        if (!results.Value()->item->IsPlinthOrCeilingMolding()) found.push_back(results.Value());
    return isFurnished ? Packaged().Choose(found, room) : found;
}

// ---- Rooms ----

int Recommendations::Suitability(const FurnitureInfo& item, const RoomTypeInfo& type) {
    // The scale is 3 for a usual category, 2 for a relative of one, 1 when the type lists no
    // furniture, and 0 when it lists some but nothing fits. With an empty list isUsual can't hold,
    // so the 1 stays.
    int best = type.furniture.empty() ? 1 : 0;
    const auto isUsual = [&](const auto& category) {
        return std::ranges::count(type.furniture, category->name, &RoomTypeInfo::RoomFurnitureInfo::category) > 0;
    };
    for (const auto& path : FurnitureCategoriesStorage::GetCategoryPathsByTags(item.Tags(), false, false)) {
        if (isUsual(path.back())) return 3;
        // A relative is any subcategory of the path's first category. The loop goes on after a 2,
        // because another path of the same item may still give 3.
        if (std::ranges::any_of(FurnitureCategoriesStorage::GetSubcategories(*path.front()), isUsual)) best = 2;
    }
    return best;
}

// ---- Categories ----

Recommendations::Categories Recommendations::GetRecommendedCategories(const RoomTypeInfo& type, const Variations& room,
                                                                      Names forbidden) {
    // `forbidden` is a copy that grows: to the caller's names come the categories that are never
    // offered and all those of the items in the room.
    forbidden.insert(forbidden.end(), kNotRecommendedCategories.begin(), kNotRecommendedCategories.end());
    for (const auto& variation : room)
        for (const auto& category : GetCategoriesByFurniture(*variation->item, false))
            if (!Holds(forbidden, category->name)) forbidden.push_back(category->name);
    Categories result;
    // The order of the type's list is the order of preference. An unknown name is logged and
    // passed over, so one wrong entry doesn't spoil the rest.
    for (const auto& usual : type.furniture) {
        const auto category = FurnitureCategoriesStorage::GetCategory(usual.category);
        if (!category) ErrorHelper::LogError("Invalid category: " + usual.category);
        else if (AddCategoryToRecommended(forbidden, {category}, result)) return result;
    }
    // Reached only while fewer than two were found. It may run out of keys, so the result can have
    // one category or none.
    for (const std::string& key : PopularVariations())
        if (AddCategoryToRecommended(forbidden, GetCategoriesByIdAndArticle(key, true), result)) break;
    return result;
}

Recommendations::Categories Recommendations::GetCategoriesByFurniture(const FurnitureInfo& item,
                                                                      bool singleCategoryOnly) {
    Categories categories;
    for (const auto& path : FurnitureCategoriesStorage::GetCategoryPathsByTags(item.Tags(), false, singleCategoryOnly))
        categories.push_back(path.back());
    return categories;
}

Recommendations::Categories Recommendations::GetCategoriesByIdAndArticle(const std::string& key,
                                                                         bool singleCategoryOnly) {
    // The id is what stands before the last colon: "Models/x/706:706-2" gives "Models/x/706". A
    // key without a colon gives no categories.
    const size_t colon = key.rfind(':');
    const std::string id = colon == std::string::npos ? "" : key.substr(0, colon);
    if (id.empty() || Holds(kItemsWithoutCategory, id)) return {};
    // Asked before the catalog, so a category of the shop wins over what the item's tags would
    // say.
    if (const auto ofShop = HouzzPictureOrCarpetVariationInfo::TryGetCategoryInfo(id)) return {ofShop};
    const auto item = FurnitureCatalog::GetFurnitureById(id);
    return item ? GetCategoriesByFurniture(*item, singleCategoryOnly) : Categories();
}

}  // namespace document
