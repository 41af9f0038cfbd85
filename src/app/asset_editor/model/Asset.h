#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "app/asset_editor/model/AssetVariation.h"
#include "app/server/account/AssetMetaInfo.h"

namespace app {

class AbstractAssetStorage;

// One catalog item while it is made or edited: a model of the user's, or one of the catalog's own. Change its fields,
// then call OnPropertyChanged(). It is written as the catalog's definitions are, and read only by way of the catalog.
class Asset final : public Object {
public:
    Asset();
    // `assetMetaInfo` counts where no record of that item is known yet. Without an item it is a new asset.
    explicit Asset(const Ref<FurnitureInfo>& furnitureInfo, const Ref<AssetMetaInfo>& assetMetaInfo = nullptr);
    ~Asset() override;

    std::string id;  // of a user's asset its server id, else its definition's path: "Models/Imports/12/12"
    std::string caption, brand;
    std::string model;  // "Model/12.glb"
    std::vector<std::string> tags;
    OrderedMap<std::string> description;
    float width = 0, height = 0, depth = 0;  // centimetres
    Vec3 position{0};                        // of the model from its pivot, metres
    Vec3 rotation{0}, scale{1};
    int64_t added = 0;  // local ticks
    int modelTextureScale = 0;
    std::vector<Ref<AssetVariation>> variations;  // never none
    Ref<AssetMetaInfo> metaInfo = Make<AssetMetaInfo>();
    // What the catalog would make of it; another one after each change. None for a new asset before its first.
    Ref<FurnitureInfo> furnitureInfo;

    bool IsBuiltin() const;
    // Chosen at the first call.
    AbstractAssetStorage& Storage();
    // Of the model, as the catalog has it; empty without one.
    std::string Path() const { return furnitureInfo ? furnitureInfo->path : ""; }
    // Its definition has parts that an asset can't hold (modules, a look on walls): saving would lose them.
    bool HasForeignParts() const { return hasForeignParts_; }

    AssetStatus GetStatus() const { return metaInfo->status; }
    // An empty text keeps a warning, but not an error that is over.
    void SetStatus(AssetStatus status, const std::string& statusText = "");

    // ---- Sizes; the rotated ones as they are seen ----
    Vec3 Size() const { return {width, height, depth}; }
    Vec3 RotatedSize() const;
    void SetRotatedSize(Vec3 size);
    Vec3 RotatedScale() const;
    void SetRotatedScale(Vec3 value);

    // Empty where there is none.
    std::string GetProductTypeDescription(const std::string& languageCode) const;
    void SetProductTypeDescription(const std::string& productTypeCaption, const std::string& languageCode);

    // ---- Variations. Each change ends in OnPropertyChanged() ----
    Ref<AssetVariation> DefaultVariation() const { return variations.empty() ? nullptr : variations[0]; }
    Ref<AssetVariation> FindVariation(const std::string& variationId) const;
    // It gets another id when its own is taken.
    void AddVariation(const Ref<AssetVariation>& newVar);
    // Whether it was removed, and why.
    std::pair<bool, std::string> TryRemoveVariationById(const std::string& variationId);
    // Without those that its other colours have: a number means one of them.
    std::vector<std::string> FreeNumbers(const AssetVariation& of, std::vector<std::string> numbers) const;
    // Colours and finishes of the variation with the same id.
    void SetVariationMaterials(const FurnitureVariationInfo& info);
    // Every variation gets the slots that the loaded model really has.
    void SetVariationMaterials(AbstractController& controller);

    // Makes `furnitureInfo` and the variations' `info` anew. They stay as they are when there is no definition.
    void OnPropertyChanged();
    // The definition; for people with all that the variations have in common said once. None after a logged error.
    std::optional<std::string> ToXml(bool humanReadable) const;

private:
    void SerializeInner(XmlWriter& writer) const;
    std::vector<std::string> WrittenTags() const;
    std::vector<std::string> RandomSourceKeys() const;

    OrderedMap<std::string> materialCategoryCaptions_;            // by slot
    std::vector<OrderedMap<std::string>> randomSourceMaterials_;  // the attributes of such groups
    bool hasForeignParts_ = false;
    std::unique_ptr<AbstractAssetStorage> storage_;
};

}  // namespace app
