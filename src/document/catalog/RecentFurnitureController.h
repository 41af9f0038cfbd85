#pragma once

#include <string>
#include <vector>

#include "document/catalog/FurnitureVariationInfo.h"

namespace document {

// The variations that the user added last, in any project, the newest first. They are kept over restarts, each as
// "706:706-2": the item's id without its folders, and the variation's.
class RecentFurnitureController {
public:
    static constexpr size_t HistoryLength = 20;

    // Panels of a finish and the user's own portrait don't count.
    static void AddFurniture(const Ref<FurnitureVariationInfo>& variation);
    static void AddToRecent(const std::vector<std::string>& entries);
    static void RemoveFromRecent(const std::string& entry);

    static std::vector<std::string> VariationsId();
    // For a variation that is gone, its item's first one. An item that is gone is forgotten.
    static std::vector<Ref<FurnitureVariationInfo>> GetVariations();
};

}  // namespace document
