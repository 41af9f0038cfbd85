/*
 * Decides whether an item belongs to the built-in set or comes as a bundle. An item is built in by
 * its kind, which follows from its folder, tags and model, or by its rank in the usage statistics.
 * The ranking is gathered at first use into one shared set, which stays until Reload() drops it.
 */
#include "document/catalog/FurnitureHelper.h"

#include <algorithm>
#include <set>

#include "document/catalog/FurnitureInfo.h"
#include "document/catalog/UsageStatsStorage.h"
#include "document/core/ErrorHelper.h"
#include "document/model/RoomTypes.h"
#include "engine/base/Files.h"

namespace document {

namespace {

// Null until TopItems() fills it. Reload() frees the set, so no reference to it may be kept across
// that call.
std::set<std::string, std::less<>>* topItems = nullptr;

// Merges the leading keys of each style and room into one set. A key goes in with every shorter
// form that ends before a hyphen: "sofas/021-a-b" also adds "sofas/021-a" and "sofas/021", so that
// the item is found by its bare id.
const std::set<std::string, std::less<>>& TopItems() {
    constexpr int kLastPosition = 50;
    if (topItems) return *topItems;
    topItems = new std::set<std::string, std::less<>>();
    for (const RoomStyles style : {RoomStyles::Contemporary, RoomStyles::Other, RoomStyles::Traditional})
        for (const std::string& room : RoomTypes::All()) {
            std::vector<std::pair<int, std::string>> keys;
            for (const auto& [key, position] : UsageStatsStorage::Furniture().ReloadOrders(style, room))
                if (!Contains(key, "wall.")) keys.emplace_back(position, key);
            std::sort(keys.begin(), keys.end());
            // Positions count from 0 here, so up to 51 keys stay. The minimum keeps a short list
            // from being padded with empty keys.
            keys.resize(std::min<size_t>(keys.size(), kLastPosition + 1));
            // A key may be an item, or an item and one of its variations.
            for (const auto& [position, key] : keys)
                for (size_t end = key.size(); end != key.npos && end > 0; end = key.rfind('-', end - 1))
                    topItems->insert(key.substr(0, end));
        }
    return *topItems;
}

}  // namespace

bool FurnitureHelper::IsTopFurniture(std::string_view itemId) { return TopItems().contains(itemId); }

bool FurnitureHelper::IsBuiltinKind(const FurnitureInfo& item) {
    static constexpr std::string_view kFolders[] = {"029",  "082",  "998",  "999",    "1497",
                                                    "1498", "1499", "1141", "1141-sp"};
    static constexpr std::string_view kTags[] = {"Door",     "Window",   "Arch",       "InteriorWall", "Carpet",
                                                 "Painting", "Curtains", "Primitives", "Debug"};
    // The folder right above the item: "Models/sofas/021/021" gives "021".
    const std::string folder = Path(item.id).parent_path().stem().string();
    const auto holds = [](const auto& list, std::string_view text) {
        return std::find(std::begin(list), std::end(list), text) != std::end(list);
    };
    return holds(kFolders, folder) || !item.IsAsset() || !item.animator.empty() || item.HasModularThumbnails() ||
           item.IsModuleFurniture() ||
           std::any_of(item.Tags().begin(), item.Tags().end(), [&](const auto& tag) { return holds(kTags, tag); });
}

bool FurnitureHelper::IsBundledFurniture(const FurnitureInfo& item) {
    // Both checks below need the id, so an item without one is logged and counts as not bundled.
    if (item.id.empty()) {
        ErrorHelper::LogError("furnitureInfo.Id IsNullOrEmpty" + item.path);
        return false;
    }
    // The kind is checked first, so the statistics aren't read for items that it already settles.
    return !IsBuiltinKind(item) && !IsTopFurniture(item.id);
}

// The pointer is cleared as the set is deleted; calling this before the first use does no harm.
void FurnitureHelper::Reload() { delete std::exchange(topItems, nullptr); }

}  // namespace document
