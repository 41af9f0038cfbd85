#pragma once

#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "document/catalog/FurnitureCatalog.h"

namespace document {

struct RoomTypeInfo;

// What to offer first: the items that sample homes have together with what a room holds already, and the categories
// that the room still lacks.
class Recommendations {
public:
    using Variations = FurnitureCatalog::Variations;
    using Categories = FurnitureCatalog::Categories;
    using Names = std::vector<std::string>;

    // One line for each item: its key, ":", and the numbers of the homes that have it: "706&706-2:0 3 7". A line that
    // can't be read is left out.
    explicit Recommendations(std::string_view table);
    // The package's, read once.
    static const Recommendations& Packaged();
    // Empty for a variation without item.
    static std::string GetId(const FurnitureVariationInfo* variation);

    // The two candidates that go best with the room's furniture, the better first; of equals the earlier. A picture
    // that hangs there already is left out.
    Variations Choose(const Variations& candidates, const Variations& room) const;

    // ---- Items ----
    // Whether the list of that category begins with recommended items.
    static bool AreOfferedIn(std::string_view categoryName);
    // Up to two of the request's results. While the room is nearly empty, simply the first ones.
    static Variations GetRecommended(const Ref<SearchInfo>& request, const Variations& room,
                                     FurnitureCatalog::SearchEvents events = {});

    // ---- Rooms ----
    // How well an item goes into such a room: the higher, the better. Best where one usually is, then where others of
    // its main category are, then in a room of which nobody has said what it is.
    static int Suitability(const FurnitureInfo& item, const RoomTypeInfo& type);

    // ---- Categories ----
    // Up to two: what such a room usually has, then what is popular. Not those that are skipped or in the room.
    static Categories GetRecommendedCategories(const RoomTypeInfo& type, const Variations& room, Names skipped);
    static Categories GetCategoriesByFurniture(const FurnitureInfo& item, bool singleCategoryOnly);
    // Of "<item id>:<variation id>".
    static Categories GetCategoriesByIdAndArticle(const std::string& key, bool singleCategoryOnly);

private:
    std::unordered_map<std::string, std::vector<size_t>> homesOf_;
    std::vector<std::unordered_set<std::string>> homes_;
};

}  // namespace document
