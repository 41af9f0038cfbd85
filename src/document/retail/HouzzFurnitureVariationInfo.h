#pragma once

#include "document/catalog/CategoryInfo.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/retail/HouzzFurniture.h"

namespace document {

// A product of the affiliate shop in the form of a variation, so that tiles and sheets can show it. It brings an item
// of its own, which the catalog doesn't know, and has no model.
class HouzzFurnitureVariationInfo : public FurnitureVariationInfo {
public:
    static constexpr char PathToken[] = "-houzz-", BrandTagName[] = "BrandHouzz";

    HouzzFurnitureVariationInfo(HouzzFurniture furniture, Ref<CategoryInfo> category)
        : furniture_(std::move(furniture)), category_(std::move(category)) {}
    // None for any other variation.
    static const HouzzFurniture* ProductOf(const FurnitureVariationInfo& variation);

    const HouzzFurniture& Product() const { return furniture_; }
    // For which it was loaded; may be none.
    const Ref<CategoryInfo>& Category() const { return category_; }

    bool IsRetailProduct() const override { return true; }
    void SerializeInner(XmlWriter& writer) const override;
    // Rounded; `min` for what is smaller, or too large to count.
    static int GetIntValue(float current, int min);

protected:
    void Init() override;
    // What its item is made from.
    virtual Ref<Entity> MakeEntity() { return CreateEntity(1); }
    // With sizes in whole centimetres.
    Ref<Entity> CreateEntity(int defaultThickness);

private:
    SerializableObjectBase* MakeCopy() const override { return new HouzzFurnitureVariationInfo(*this); }

    HouzzFurniture furniture_;
    Ref<CategoryInfo> category_;
};

}  // namespace document
