/*
 * Turns a shop product into a variation that owns its item. Init gets a source entity from the
 * virtual MakeEntity, builds the item from it, loads itself from the same entity and then sets its
 * own fields from the product. CreateEntity passes the sizes on as text attributes, which a
 * subclass can rework before Init uses them.
 */
#include "document/retail/HouzzFurnitureVariationInfo.h"

#include "document/retail/CurrencyController.h"
#include "engine/base/Numbers.h"

namespace document {

namespace {

constexpr float kHighestPrice = 1e9f;

}  // namespace

const HouzzFurniture* HouzzFurnitureVariationInfo::ProductOf(const FurnitureVariationInfo& variation) {
    const auto* product = dynamic_cast<const HouzzFurnitureVariationInfo*>(&variation);
    return product ? &product->furniture_ : nullptr;
}

void HouzzFurnitureVariationInfo::Init() {
    const Ref<Entity> source = MakeEntity();
    item = Make<FurnitureInfo>(source);
    Load(source);
    if (!furniture_.description.empty()) item->description.Set("Features", furniture_.description);
    item->SetVariations({this});
    item->SetDefaultVariation(this);

    // Set after Load, so the product's values stand whatever it took from the entity.
    id = furniture_.id;
    // An unreadable price counts as 0, and so does one without a conversion or outside the limits.
    const auto dollars =
        CurrencyController::GetPriceInfoInUSD({ParseFloat(furniture_.currentPrice).value_or(0), furniture_.currency});
    SetPrice(dollars && dollars->price > 0 && dollars->price < kHighestPrice ? dollars->price : 0);
    onSale = !furniture_.isInStock ? "" : Contains(furniture_.additional.leadTimeString, "Canada") ? "us,ca" : "us";
    caption = furniture_.GetCaption().title;
    colors = furniture_.colors;
    thumbnail = furniture_.imageUrl;
}

Ref<Entity> HouzzFurnitureVariationInfo::CreateEntity(int defaultThickness) {
    const Vec3 size = furniture_.GetDimensions(float(defaultThickness), true);
    const auto source = Make<Entity>();
    source->id = furniture_.id;
    source->caption = furniture_.GetCaption().subtitle;
    source->tags = {BrandTagName};
    source->attributes = {{"Caption", source->caption},
                          {"Path", furniture_.id},
                          {"Url", furniture_.url},
                          {"Width", ToText(GetIntValue(size.x, 1))},
                          {"Height", ToText(GetIntValue(size.y, 1))},
                          {"Depth", ToText(GetIntValue(size.z, defaultThickness))},
                          {"Tags", BrandTagName}};
    return source;
}

int HouzzFurnitureVariationInfo::GetIntValue(float current, int min) {
    // The upper limit is 2^31, the first float that no longer fits an int. NaN fails both
    // comparisons and gives `min`. With `min` 1, 79.6 becomes 80 and 0.6 becomes 1.
    return current >= float(min) && current < 2147483648.f ? Round(current) : min;
}

void HouzzFurnitureVariationInfo::SerializeInner(XmlWriter& writer) const {
    FurnitureVariationInfo::SerializeInner(writer);
    furniture_.SerializeInner(writer);
}

}  // namespace document
