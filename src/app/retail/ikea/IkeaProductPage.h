#pragma once

#include <optional>
#include <string>

#include "document/retail/IkeaRecords.h"
#include "document/retail/IkeaStore.h"

namespace app {

using namespace document;

// Reads the product pages of the retailer's web stores, in the several layouts that they have.
class IkeaProductPage {
public:
    // What the address of a product's page tells; none for any other address.
    struct Address {
        IkeaStore store;
        std::string articleNumber;
    };
    static std::optional<Address> TryParseProductUrl(const std::string& ikeaUrl);

    // A search that has found nothing.
    static bool Is404Page(const std::string& pageContent);
    // None for a page that can't be read, lists search results, or has no price.
    static std::optional<IkeaVariation> Read(const std::string& html, const std::string& url, const IkeaStore& store,
                                             bool isWallFurniture);
};

}  // namespace app
