#pragma once

#include "app/asset_editor/categories/AssetCategory.h"
#include "app/asset_editor/import/IAssetForm.h"

namespace app {

class DraggableFurnitureController;
class FurnitureController;

// What the editor's form shows and changes: one asset and its selected variation. It turns typed texts into changes of
// the asset; each accepted one ends in NotifyChanged(), after which all controls read their values again.
class AssetEditorDialogViewModel final : public IAssetForm {
public:
    using Tags = std::vector<std::string>;

    // Without a variation of that id the first is selected.
    AssetEditorDialogViewModel(Ref<Asset> asset, const std::string& selectedVariationId);

    Event<> Changed;
    void NotifyChanged() override;
    // Its dialog is gone: it asks for nothing any more.
    void Close() { isClosed_ = true; }

    Asset& GetAsset() const override { return *asset_; }
    Ref<AssetVariation> SelectedVariation() const override { return selected_; }
    void SetSelectedVariation(const Ref<AssetVariation>& variation) override;
    // The selected variation as the catalog would have it, or none.
    Ref<FurnitureVariationInfo> SelectedInfo() const { return selected_ ? selected_->info : nullptr; }
    // Of the model in the viewer; none while there is none. The first one tells which parts the model has.
    FurnitureController* GetFurnitureController() const;
    void SetFurnitureController(FurnitureController* controller);

    // ---- Texts ----
    std::string DocumentTitle() const;
    std::string Caption() const { return asset_->caption; }
    // That of an asset without a category also suggests categories.
    void SetCaption(const std::string& caption);
    std::string VariationTitle() const;
    void SetVariationTitle(const std::string& title);
    std::string Brand() const { return asset_->brand; }
    void SetBrand(const std::string& brand) override;
    std::string Collection() const { return selected_ ? selected_->collection : ""; }
    // For all variations that were in the same one.
    void SetCollection(const std::string& collection);
    std::string ProductUrl() const { return selected_ ? selected_->url : ""; }
    void SetProductUrl(const std::string& url) override;
    // "123.456.78, 223.456.78"; none for what the retailer doesn't sell.
    std::optional<std::string> ArticleNumber() const;
    void SetArticleNumber(const std::string& numbers) override;
    std::string PriceText() const { return selected_ ? selected_->GetPriceText() : ""; }
    // In the user's currency, written as their culture does.
    void SetPriceText(const std::string& text);

    // ---- What it is: its tags but the options ----
    AssetCategory Category();
    void SetCategory(const AssetCategory& category);
    Tags CategoryTags() const;
    void SetCategoryTags(const Tags& tags);
    std::string TagsString() const;
    void SetTagsString(const std::string& text);
    // An item that has only those.
    Ref<FurnitureInfo> CategoryItem() const;

    // ---- How it behaves. An option that the category implies isn't offered ----
    enum class Option { TablePlaneFurniture, TableTopFurniture, Flippable, RoundedShape };
    bool IsSupported(Option option) const;
    bool Has(Option option) const;
    void Set(Option option, bool value);
    bool HasTag(const std::string& tag) const;
    // Without a notification.
    void SetTag(const std::string& tag, bool enable);

    // ---- Variations ----
    void RemoveSelectedVariation();
    void SetVariationMaterial(const std::string& variationId, const FurnitureMaterialCategory& category,
                              const Ref<MaterialData>& material) override;
    std::vector<Ref<MaterialData>> RecommendedMaterials() const override;
    // The families under which the catalog's filters find it.
    std::vector<std::string> DetermineColors(const FurnitureVariationInfo& info) const;
    // An item of the catalog moves to where its category and brand belong.
    void CorrectAssetId();

    // ---- The declared size against the model's. A controller may be none ----
    struct SizeDelta {
        float centimetres = 0;  // along the axis that agrees least
        float relative = 0;     // along the one that agrees best: it tells a wrong unit
    };
    static SizeDelta GetXMLAndModelSizeDelta(const Asset& asset, const DraggableFurnitureController* controller);
    static bool IsDimensionsValid(const Asset& asset, const DraggableFurnitureController* controller, float maxDelta);
    bool IsDimensionsValid() const;
    // They differ enough for the model's to be shown.
    bool IsModelDimensionsAvailable() const;
    std::string GetDimensionsTitle() const;
    std::string GetModelDimensionsTitle() const;

protected:
    void Init() override;

private:
    void SuggestCategory();
    std::string TextOfSize(Vec3 metres) const;

    Ref<Asset> asset_;
    Ref<AssetVariation> selected_;
    WeakRef<Object> controller_;
    std::optional<AssetCategory> category_;  // chosen or found last
    bool areMaterialsLoaded_ = false, isClosed_ = false;
};

}  // namespace app
