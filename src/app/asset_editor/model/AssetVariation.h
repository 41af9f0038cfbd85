#pragma once

#include <functional>
#include <string>
#include <vector>

#include "document/catalog/FurnitureVariationInfo.h"
#include "document/retail/CurrencyController.h"

namespace app {

using namespace document;

class AbstractController;

// The finish of one material slot of an asset's model.
struct AssetMaterial {
    std::string materialName;  // the slot; empty for the grey that stands in where there is none
    Ref<MaterialData> materialData;
    bool isRandomSource = false;  // the catalog chooses it by chance

    // Whether a definition has anything to say of it.
    bool AllowSerialize() const;
    void SerializeInner(XmlWriter& writer) const;

    // One for each slot, the largest part first. The controller, which may be none, adds the slots of its model.
    static std::vector<AssetMaterial> GetMaterials(const FurnitureVariationInfo& info,
                                                   const std::vector<std::string>& randomSourceMaterials,
                                                   AbstractController* controller);
};

// One colour or product version of an asset.
class AssetVariation final : public Object {
public:
    AssetVariation() = default;
    AssetVariation(Ref<FurnitureVariationInfo> info, const std::vector<std::string>& randomSourceMaterials);
    Ref<AssetVariation> Clone() const;

    Ref<FurnitureVariationInfo> info;  // in the asset's present item; another one after each change
    std::string id;                    // within the asset
    std::string caption;               // empty where it is the asset's
    std::string collection, url, thumbnail;
    std::vector<std::string> colors;
    std::vector<std::string> onSale;  // countries, in lower case
    OrderedMap<float> prices;         // by country, in upper case; "US" are dollars
    std::vector<AssetMaterial> materialsData;
    bool isThumbnailDirty = false;

    // The id alone while none are stored.
    std::vector<std::string> ArticleNumbers() const;
    // An empty list changes nothing. When the id isn't among them, the first becomes the id.
    void SetArticleNumbers(std::vector<std::string> numbers);

    void SetThumbnailDirty();
    // That of the first slot, or none.
    Ref<MaterialData> GetColorMaterial() const;
    std::string GetPriceText() const { return info ? info->GetPriceText() : ""; }
    // The first price in another currency also gives the one in dollars.
    void SetPrice(const PriceInfo& priceInfo);
    void SetPrice(const std::string& countryCode, float price);

    void SerializeInner(XmlWriter& writer) const;

private:
    void SetPrice(const std::string& country, const PriceInfo& priceInfo);

    std::vector<std::string> articleNumbers_;
};

}  // namespace app
