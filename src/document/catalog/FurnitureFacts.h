#pragma once

#include <string>
#include <vector>

#include "document/catalog/CategoryInfo.h"
#include "document/catalog/FurnitureVariationInfo.h"

namespace document {

// What the catalog's sheets tell of a variation besides its name and size.
class FurnitureFacts {
public:
    // The title of the category that holds it, a key; empty when none does.
    static std::string GetCategoryCaption(const FurnitureInfo& item);
    // The other items of its collection, else of its maker; none when there are no others to speak of.
    static Ref<CategoryInfo> GetSerieInfo(const FurnitureVariationInfo& variation);
    // With markup for its headings, in the interface's language where it has several.
    static std::string GetDescription(const FurnitureInfo& item);
    // Translated; empty for a variation without finishes.
    static std::string GetColorCaption(const FurnitureVariationInfo& variation, const std::string& defaultCaption);
    // Its maker's name is not to be seen.
    static bool IsBrandHidden(const FurnitureVariationInfo& variation);

    // The fronts, frames and handles of a cabinet that a shop sells, each item once.
    struct Part {
        Ref<FurnitureVariationInfo> variation;
        int count = 1;
    };
    static std::vector<Part> GetCabinetParts(const FurnitureVariationInfo& cabinet);
};

}  // namespace document
