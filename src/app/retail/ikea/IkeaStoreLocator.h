#pragma once

#include <functional>
#include <string>
#include <vector>

#include "document/core/Settings.h"
#include "document/retail/IkeaStore.h"

namespace app {

using namespace document;

// Finds the web stores that serve the user, by asking those of their country and languages, and remembers which one
// they chose. Without the address of the search service nothing is asked, and there is one store.
class IkeaStoreLocator {
public:
    using Stores = std::vector<IkeaStore>;

    // At least one, the chosen one first. At once when they are known. What is found while the network fails is used
    // this once.
    static void FindNearestStores(std::function<void(const Stores&)> callback);
    // Asks the user where there is a choice and none was made, or with `force`. No callback when they cancel.
    static void ChooseIkeaStore(std::function<void(const IkeaStore&)> callback, bool force);
    static bool CanChooseIkeaStore();

    // The locale of the user's choice; it survives a restart.
    static std::string UserSelectedIkeaStore();
    // The last search found one in the user's own country.
    static constexpr Setting<bool> IsLocalStore{"IsLocalStore"};

    // In the interface's language once LocalizeTitle has had its answer, in English until then.
    static std::string TitleOf(const IkeaStore& store);
    static void LocalizeTitle(const IkeaStore& store);
};

}  // namespace app
