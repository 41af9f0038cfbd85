#pragma once

#include "app/editor/finishes/FurnitureMaterialLists.h"
#include "document/catalog/CategoryInfo.h"

namespace app {

// All finishes for one part of an asset, with recommended ones under a chip of their own. A choice goes to `onSelect`;
// until the list is disposed nothing that its sheet does reaches the plan.
class ReplaceAssetMaterial final : public ReplaceFurnitureMaterial {
public:
    using Materials = std::vector<Ref<MaterialData>>;
    using Chosen = std::function<void(const Ref<MaterialData>&)>;

    ReplaceAssetMaterial(const Ref<Furniture>& item, const FurnitureMaterialCategory& part, Materials recommended,
                         Chosen onSelect)
        : ReplaceFurnitureMaterial(item, part, false),
          item_(item),
          part_(part),
          recommended_(std::move(recommended)),
          onSelect_(std::move(onSelect)) {}

    // Its own, those of its collection and its category, and popular ones; each once, and a caption at most twice.
    // `controller`, which may be none, has the textures of its model.
    static Materials GetRecommendedMaterials(const FurnitureInfo& item, const AbstractController* controller);

    Ref<DomainObject> Target() const override { return item_; }
    Ref<MaterialData> Value() override {
        return value_ ? value_ : FurnitureMaterialHelper::GetMaterial(*item_->Info(), &part_);
    }
    Ref<MaterialData> EditedValue() override { return Value(); }
    void SetValue(Ref<MaterialData> value) override;
    void Dispose() override;

private:
    void Init() override;
    bool OffersAllFinishes() const override { return true; }
    ItemList CreateTextureItems() override;

    Ref<Furniture> item_;
    FurnitureMaterialCategory part_;
    Materials recommended_;
    Chosen onSelect_;
    Ref<MaterialData> value_;
};

}  // namespace app
