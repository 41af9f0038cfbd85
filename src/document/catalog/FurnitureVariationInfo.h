#pragma once

#include <optional>
#include <string>
#include <vector>

#include "document/catalog/FurnitureInfo.h"
#include "document/catalog/ModuleInfo.h"
#include "document/catalog/VariationMaterialInfo.h"
#include "document/core/SerializableObjectBase.h"

namespace document {

class Furniture;
class LightData;

// What a list cell says of a variation.
struct BriefText {
    std::string title;
    std::vector<std::string> texts;
    std::string color;

    // The first text and, if wanted, the colour: "Table, Oak".
    std::string GetCaption(bool withColor) const;
    std::string ToString(bool withColor) const;
};

// One version of a catalog item: a colour, a finish, a size, a layout of modules. Lists show one cell for each; a
// placed Furniture points to the one it was made from. Those of the catalog are shared: give an item its own finishes
// on a Clone.
class FurnitureVariationInfo : public SerializableObjectBase {
public:
    // The id of a variation that the user has changed.
    static constexpr char CustomId[] = "CustomId";

    FurnitureVariationInfo();
    explicit FurnitureVariationInfo(const Ref<FurnitureInfo>& item);

    Ref<FurnitureInfo> item;
    Ref<Entity> entity;  // what it was last loaded from
    std::string id;      // within its item
    std::string id2;     // the catalog's id of a custom variation; the base of a layout of modules
    std::string id3;
    std::string caption;  // a translation key; captions of several parts are separated by ';'
    std::string thumbnail;
    std::string url;     // the product's page
    std::string onSale;  // countries: "us,gb"
    std::vector<std::string> colors;
    const Ref<ModuleInfo> moduleInfo;

    // The finishes by slot. Those of an item's default variation are chosen on the first call.
    VariationMaterialInfo& MaterialInfo() const;
    // The same without that choice.
    VariationMaterialInfo& MaterialSlots() const { return materialInfo_; }

    // Fills in what the entity says; the rest stays.
    void Load(const Ref<Entity>& entity);

    // The key by which all lists know it: the item's id, "@" and its own.
    std::string UniqueId() const;
    void SetUniqueId(std::string value) { customId_ = std::move(value); }

    // US dollars.
    float Price() const { return price_; }
    void SetPrice(float value);
    // Whole units of the user's currency when it has a local price, else US dollars; 0 for none.
    int UIPrice() const { return uiPrice_; }
    std::string GetPriceText() const;
    // In the user's currency; also of one in the user's own colours, which has no text.
    float LocalPrice() const;
    // On sale where the user is.
    bool InStock() const;
    // Belongs to a shop's list, not to the catalog.
    virtual bool IsRetailProduct() const { return false; }

    const std::string& Collection() const { return collection_; }
    void SetCollection(const std::string& value);
    const std::vector<std::string>& Collections() const { return collections_; }
    // "BrandIkea", "BrandOther", or the item's own brand tag; empty without a brand.
    std::string BrandTag() const;

    BriefText GetBriefText(bool isListItem) const;
    bool HasColorVariations() const;
    Ref<MaterialData> GetColorMaterial() const;
    // Panels that carry a finish.
    bool IsWallPanel() const;
    bool IsCeilingPanel() const;
    bool IsFloorPanel() const;

    // The object for the plan: an Opening, a Wall, a Plinth or a Furniture, with size, finish and light but no place
    // yet.
    virtual Ref<Furniture> CreateFurniture();
    // Of a new one: a pillar is as high as the room, a cabinet as wide as those of the person's country.
    Vec3 StandardScale() const;
    // None for what doesn't shine. A new one each time.
    Ref<LightData> CreateLight() const;

    // The same variation of the same item.
    bool Equals(const SerializableObjectBase& other) const override;
    void SerializeInner(XmlWriter& writer) const override;
    // Reads the stored values into this one; false when the catalog lacks the item. Use Read, which knows the special
    // kinds.
    bool Deserialize(pugi::xml_node node) override;
    // The variation that a placed item's element "Info" describes, with the catalog's present values; none when the
    // catalog lacks the item.
    static Ref<FurnitureVariationInfo> Read(pugi::xml_node node);

protected:
    FurnitureVariationInfo(const FurnitureVariationInfo& other);

private:
    SerializableObjectBase* MakeCopy() const override { return new FurnitureVariationInfo(*this); }
    bool HasOwnPrice() const { return id != CustomId && uiPrice_ > 0; }

    std::string customId_;
    mutable VariationMaterialInfo materialInfo_;
    float price_ = 0;
    int uiPrice_ = 0;
    bool isPriceLocalized_ = false;
    std::string collection_;
    std::vector<std::string> collections_;
};

}  // namespace document
