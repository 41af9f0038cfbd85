/*
 * Keeps a list of recently added variations as one comma-separated string in a setting. Adding
 * turns a variation into an entry and moves it to the front; reading goes the other way, looks the
 * entries up in the catalog and drops those that lead nowhere. Each change reads the list from the
 * setting and writes it back, so there is no second copy in memory to keep in step.
 */
#include "document/catalog/RecentFurnitureController.h"

#include <algorithm>

#include "document/catalog/CatalogServices.h"
#include "document/catalog/EntityStorage.h"
#include "document/catalog/FurnitureCatalog.h"
#include "document/catalog/SpecialVariations.h"
#include "document/core/Settings.h"

namespace document {

namespace {

constexpr Setting<std::string> kStored{"RecentFurnitureVariationsId"};

// The id of a layout of modules has commas, which separate the entries here.
std::string IdOf(const FurnitureVariationInfo& variation) { return Replaced(variation.id, ",", ";"); }

// Own items are deleted at times. Asking for one that is gone would be logged as an error.
bool IsThere(const std::string& id) {
    return CatalogServices::Instance().findUserAsset(id) || !EntityStorage::IdMapping().Find(id).empty();
}

Ref<FurnitureVariationInfo> Resolve(const std::string& entry) {
    const auto parts = Split(entry, ":");
    const auto item = parts.size() >= 2 && IsThere(parts[0]) ? FurnitureCatalog::GetFurnitureById(parts[0]) : nullptr;
    if (!item) return nullptr;
    const auto variations = item->GetVariations();
    // Stored ids have ";" for ",", so the variations' ids are compared in that form too:
    // "frame[oak,steel]" is found as "frame[oak;steel]".
    const auto same = std::ranges::find_if(variations, [&](const auto& each) { return IdOf(*each) == parts[1]; });
    return same != variations.end() ? *same : variations.empty() ? nullptr : variations[0];
}

}  // namespace

std::vector<std::string> RecentFurnitureController::VariationsId() { return Split(kStored(), ",", false); }

void RecentFurnitureController::AddFurniture(const Ref<FurnitureVariationInfo>& variation) {
    if (!variation || variation.As<MaterialRegionVariationInfo>() || variation.As<UserAvatarFurnitureVariationInfo>())
        return;
    const std::string& path = variation->item->id;
    AddToRecent({path.substr(path.rfind('/') + 1) + ":" + IdOf(*variation)});
}

void RecentFurnitureController::AddToRecent(const std::vector<std::string>& entries) {
    auto list = VariationsId();
    for (const std::string& entry : entries) {
        // Erasing first keeps an entry from being there twice. The last of `entries` ends up
        // newest: adding c and b to the list a, b gives b, c, a.
        std::erase(list, entry);
        list.insert(list.begin(), entry);
    }
    if (list.size() > HistoryLength) list.resize(HistoryLength);
    kStored.Set(Join(list, ","));
}

void RecentFurnitureController::RemoveFromRecent(const std::string& entry) {
    auto list = VariationsId();
    if (std::erase(list, entry) > 0) kStored.Set(Join(list, ","));
}

std::vector<Ref<FurnitureVariationInfo>> RecentFurnitureController::GetVariations() {
    std::vector<Ref<FurnitureVariationInfo>> variations;
    // The loop has its own copy of the list, so removing from the setting doesn't disturb it. Of
    // two entries that lead to the same variation the older one is removed.
    for (const std::string& entry : VariationsId()) {
        // An item that has got another id may be there under both.
        auto variation = Resolve(entry);
        if (variation && !std::ranges::count(variations, variation)) variations.push_back(std::move(variation));
        else RemoveFromRecent(entry);
    }
    return variations;
}

}  // namespace document
