#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "document/retail/HouzzFurnitureVariationInfo.h"
#include "engine/base/Routine.h"

namespace app {

using namespace document;

// The affiliate shop's products that are in stock, as the backend relays them, a page at a time.
class HouzzCatalog {
public:
    using Variations = std::vector<Ref<FurnitureVariationInfo>>;

    // There is a backend, and it is set to have that shop.
    static bool IsOpen();

    struct Page {
        Variations products;  // without those whose record can't be read
        std::string afterId;  // to ask for the next page with; empty after the last
    };
    // `lastItemId` is empty for the first page. None after three failures in a row, and at once without a category.
    static void LoadFurnitureByCategory(const Ref<CategoryInfo>& category, int pageSize, const std::string& lastItemId,
                                        std::function<void(const std::optional<Page>&)> callback);
    using Parameters = std::vector<std::pair<std::string, std::string>>;
    static std::string GetApiUrl(const std::string& productId, const Parameters& additionalParams);

    // ---- Posters and rugs, which the catalog lists behind its own ----
    // In the background, and without a word about failures.
    static void LoadPicturesAndCarpets();
    // None until they have come.
    static const Variations& HouzzPictures();
    static const Variations& HouzzCarpets();
};

}  // namespace app
