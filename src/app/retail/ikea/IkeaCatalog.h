#pragma once

#include <functional>
#include <optional>

#include "document/catalog/FurnitureVariationInfo.h"
#include "document/retail/IkeaRecords.h"
#include "document/retail/IkeaStore.h"

namespace app {

using namespace document;

// Asks the backend's product-data service for a product's pictures, rating and reviews.
class IkeaCatalog {
public:
    // None for both after a failure. No callback at all for what the retailer doesn't sell, without any page to ask
    // about, and without a backend.
    using Callback =
        std::function<void(const std::optional<IkeaVariation>& article, const std::optional<IkeaFurniture>& product)>;
    static void GetIkeaVariation(const Ref<FurnitureVariationInfo>& variation, Callback callback,
                                 const IkeaStore& store);
};

}  // namespace app
