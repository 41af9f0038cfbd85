#pragma once

#include <map>
#include <string>

#include "engine/base/PerRun.h"

namespace document {

// Where the shops are: each a scheme and a host, without a slash at the end. What is empty is off.
struct ShopAddresses {
    // Those of this run.
    static ShopAddresses& Current() {
        static engine::PerRun<ShopAddresses> addresses;
        return *addresses;
    }

    // The retailer's web stores, and its search service.
    std::string store, search;
    // By country, the stores that don't live under that host.
    static constexpr const char* kNationalStores[] = {"bg", "il", "tr", "gr", "is", "cy", "tw", "do", "cn"};
    std::map<std::string, std::string> national;
    // Fetches a store's page and answers with it in tidy form. Without it a page is read as the store sent it.
    std::string pageCleaner;

    bool hasAffiliateShop = false;  // the backend relays that shop's products
};

}  // namespace document
