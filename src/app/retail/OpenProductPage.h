#pragma once

#include "app/ui/commands/Command.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/retail/IkeaStore.h"

namespace app {

using namespace document;

// Leads to where a variation is sold: for a cabinet to the list of its parts, for the retailer's products to their page
// in the user's store, for all others to their own address. Visible when there is such a place.
class OpenProductPage final : public Command {
public:
    explicit OpenProductPage(Ref<FurnitureVariationInfo> variation);
    // None where it wouldn't be visible.
    static Ref<Command> Create(const Ref<FurnitureVariationInfo>& variation);
    static bool IsProductPageExist(const FurnitureVariationInfo& variation);

    void Click() override;

    // In the browser. Addresses come from shops and from other people's projects: for all but http and https the user
    // is told that there is no such page.
    static void OpenProductUrl(const std::string& url);
    static void OpenProductUrl(const FurnitureVariationInfo& variation);
    static void OpenIkeaProductUrl(const Ref<FurnitureVariationInfo>& variation, const IkeaStore& store);

private:
    void LogUse() const;

    Ref<FurnitureVariationInfo> variation_;
};

}  // namespace app
