#pragma once

#include "app/asset_editor/import/IAssetForm.h"
#include "document/retail/IkeaRecords.h"
#include "document/retail/IkeaStore.h"

namespace app {

// Brings what the retailer's stores say of a product into the asset that models it. Article numbers are compared and
// stored without the "S" of a set. English stores decide names; all others only fill gaps.
class IkeaImportApi {
public:
    // Variations that have the same colour afterwards are merged.
    static void CopyFromIkeaVariation(const Ref<AssetVariation>& target, IAssetForm& viewModel,
                                      const IkeaVariation& ikeaVariation, const IkeaStore& ikeaStore);
    // Into the first, which is then selected.
    static void MergeVariations(const std::vector<Ref<AssetVariation>>& variations, IAssetForm& viewModel);

    // ---- While somebody types ----
    static std::string TryFixBrandName(const std::string& brand);
    // The product's address has changed: brand and article number follow it.
    static void TryParseProductUrl(IAssetForm& viewModel);
    // The numbers have changed: an address of another article follows them.
    static void TryFixProductUrl(IAssetForm& viewModel);

    // Where the product can be looked at, and whether that variation is on sale there. None for another maker's.
    using Stores = std::vector<std::pair<IkeaStore, bool>>;
    static void GetIkeaUrls(const Ref<Asset>& asset, const Ref<AssetVariation>& selectedVariation, int maxCount,
                            std::function<void(const Stores&)> callback);

    // Each once, as they are compared.
    static std::vector<std::string> Normalized(const std::vector<std::string>& articleNumbers);
    static bool HasNumber(const AssetVariation& variation, const std::string& articleNumber);
};

}  // namespace app
