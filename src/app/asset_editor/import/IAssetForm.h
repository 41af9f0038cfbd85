#pragma once

#include "app/asset_editor/model/Asset.h"
#include "app/editor/styles/FurnitureMaterialHelper.h"

namespace app {

// What filling an asset in from a shop needs of the editor's form.
class IAssetForm : public Object {
public:
    virtual Asset& GetAsset() const = 0;
    virtual Ref<AssetVariation> SelectedVariation() const = 0;
    virtual void SetSelectedVariation(const Ref<AssetVariation>& variation) = 0;
    // The asset has changed: its item is made anew, and the form shows it.
    virtual void NotifyChanged() = 0;

    // As if they were typed.
    virtual void SetBrand(const std::string& brand) = 0;
    virtual void SetArticleNumber(const std::string& numbers) = 0;
    virtual void SetProductUrl(const std::string& url) = 0;

    virtual void SetVariationMaterial(const std::string& variationId, const FurnitureMaterialCategory& category,
                                      const Ref<MaterialData>& material) = 0;
    // Finishes that suit the asset, its own first.
    virtual std::vector<Ref<MaterialData>> RecommendedMaterials() const = 0;
};

}  // namespace app
