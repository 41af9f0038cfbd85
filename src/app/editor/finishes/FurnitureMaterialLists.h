#pragma once

#include "app/editor/finishes/MaterialList.h"
#include "app/editor/styles/FurnitureMaterialHelper.h"

namespace app {

// All finishes, for one part of the clicked item. The item is replaced by a copy that wears the choice, and the
// selection follows. A simple shape may stand for anything, so it is also offered what walls and floors wear.
class ReplaceFurnitureMaterial : public MaterialList {
public:
    // `additional` is painted while nothing is clicked. One that is in no plan stands for all cabinets with its tag.
    // Without a category the item's main finish is meant, with `isSlope` an opening's reveals.
    ReplaceFurnitureMaterial(Ref<Furniture> additional, std::optional<FurnitureMaterialCategory> category, bool isSlope)
        : additional_(std::move(additional)), category_(std::move(category)), isSlope_(isSlope) {}

    Ref<DomainObject> Target() const override;
    Ref<MaterialData> Value() override { return Read(true); }
    Ref<MaterialData> EditedValue() override;
    void SetValue(Ref<MaterialData> value) override;
    // In a frame it takes the picture's place, as a whole.
    Ref<MaterialData> GetCustomMaterialData(const std::string& path, int textureWidth,
                                            int textureHeight) const override;

protected:
    ItemList CreateTextureItems() override;
    virtual bool OffersAllFinishes() const;

private:
    MaterialFilters::Kinds GetFilterItems() const override {
        return MaterialFilters::ForFurniture(OffersAllFinishes());
    }
    bool IsOffered() const override;
    Ref<MaterialData> Read(bool ignoreCategorySourceMaterial) const;

    Ref<Furniture> additional_;
    std::optional<FurnitureMaterialCategory> category_;
    bool isSlope_;
};

// The parts of the clicked item, each in what it wears. Choosing one opens the finishes for it.
class SelectFurnitureMaterial : public MaterialList {
public:
    document::Caption Caption() const override { return "#SelectFurnitureElement"; }
    void SetSelectedItem(Ref<GalleryItem> item) override;

protected:
    ItemList CreateTextureItems() override;
    virtual FurnitureMaterialHelper::Categories PartsOf(const Furniture& item) const {
        return FurnitureMaterialHelper::GetMaterialCategories(item);
    }

private:
    MaterialFilters::Kinds GetFilterItems() const override { return {}; }
    bool IsOffered() const override;
    // No part is the chosen one.
    Ref<MaterialListItem> DomainToItem(const Ref<MaterialData>&) override { return nullptr; }
};

}  // namespace app
