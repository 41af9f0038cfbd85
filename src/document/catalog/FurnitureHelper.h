#pragma once

#include <string_view>

namespace document {

class FurnitureInfo;

// Tells the built-in set (what homes use most, doors, windows, carpets and the like) from the rest of the catalog,
// whose models come as bundles of their own.
class FurnitureHelper {
public:
    static bool IsBundledFurniture(const FurnitureInfo& item);
    // By what the item is, whatever its use.
    static bool IsBuiltinKind(const FurnitureInfo& item);
    // Among the most used of some kind of room in some style.
    static bool IsTopFurniture(std::string_view itemId);

    // The next use reads the statistics again.
    static void Reload();
};

}  // namespace document
