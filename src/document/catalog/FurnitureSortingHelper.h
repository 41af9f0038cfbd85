#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "document/catalog/FurnitureInfo.h"
#include "document/catalog/SearchInfo.h"
#include "document/catalog/UsageStatsStorage.h"

namespace document {

struct ItemCard;

// The orders of catalog lists. What is equal keeps its order.
class FurnitureSortingHelper {
public:
    using Variations = std::vector<Ref<FurnitureVariationInfo>>;

    // New ones first, then what homes use most, then by the order asked for.
    static void Sort(SortType order, Variations& variations);
    // Only the list of a category, without keywords, has an order of its own.
    static void Sort(const SearchInfo& search, Variations& variations);
    // New ones first, then what homes use most.
    static void Sort(std::vector<Ref<FurnitureInfo>>& items);

    // Where an item stands in the order of items.
    struct ItemPlace {
        bool isOld;            // not new any more
        std::string_view day;  // the later ones come first
        int position;          // in the usage statistics
        bool isBundled;

        bool operator<(const ItemPlace& other) const;
    };
    // `newSince`: the first day that counts as new.
    static ItemPlace PlaceOf(const ItemCard& item, std::string_view newSince, const UsageStatsStorage::Order& usage);
};

}  // namespace document
