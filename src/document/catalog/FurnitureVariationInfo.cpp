/*
 * Describes one variation of a catalog item: its texts, prices, brand and finishes, and the piece
 * of furniture it becomes in the plan. Load fills it from the attributes of an entity and can run
 * twice, for the item and then for the variation, where later values replace earlier ones. The
 * item must be set before that, since prices and pictures depend on it. Read and Deserialize
 * restore a variation from a project file and prefer what the catalog says now to what was stored.
 * Default finishes are loaded when MaterialInfo() is first asked for them.
 */
#include "document/catalog/FurnitureVariationInfo.h"

#include <algorithm>

#include "document/catalog/CatalogServices.h"
#include "document/catalog/EntityReader.h"
#include "document/catalog/FurnitureCatalog.h"
#include "document/catalog/FurnitureCategoriesStorage.h"
#include "document/catalog/FurnitureDimensions.h"
#include "document/catalog/FurnitureSearchStorage.h"
#include "document/catalog/MaterialCatalog.h"
#include "document/catalog/ModuleVariations.h"
#include "document/catalog/SpecialVariations.h"
#include "document/core/AppSettingsController.h"
#include "document/core/ColorUtils.h"
#include "document/core/ErrorHelper.h"
#include "document/core/I18n.h"
#include "document/core/ReadingOrder.h"
#include "document/core/SerializationHelper.h"
#include "document/core/Settings.h"
#include "document/model/ModelSettings.h"
#include "document/model/Opening.h"
#include "document/model/Plinth.h"
#include "document/model/RoomTypes.h"
#include "document/model/Wall.h"
#include "document/retail/CurrencyController.h"
#include "document/retail/HouzzPictureOrCarpetVariationInfo.h"
#include "document/retail/IkeaUtils.h"
#include "engine/base/Files.h"

namespace document {

namespace {

// A missing attribute is normal and stays silent; one that can't be read is logged. Callers get an
// empty result for both.
std::optional<float> Number(const Entity& entity, std::string_view name) {
    const std::string* text = entity.attributes.Find(name);
    if (!text) return {};
    const auto number = ParseFloat(*text);
    if (!number) ErrorHelper::LogError(Concat(entity.path, ": ", name, " can't be read: ", *text));
    return number;
}

bool HasBrandsHidden() { return AppSettingsController::AppSettingsData().hideBranding; }

}  // namespace

// ---- What the catalog says ----

FurnitureVariationInfo::FurnitureVariationInfo() : moduleInfo(Make<ModuleInfo>()), materialInfo_(*this) {}

// The other constructor runs first, so `moduleInfo` exists when Load fills it.
FurnitureVariationInfo::FurnitureVariationInfo(const Ref<FurnitureInfo>& item) : FurnitureVariationInfo() {
    this->item = item;
    Load(item->entity);
    if (!caption.empty() || item->path.empty()) return;
    // "Assets/Resources/Models/sofas.corner/021/Model/021.glb" is a corner sofa, or at least a sofa.
    const Path folder = Path(item->path).parent_path().parent_path().parent_path();
    // stem() cuts off the text behind the last dot, so "sofas.corner" is searched as "sofas" and
    // the caption begins with "Sofa".
    if (const std::string name = folder.stem().string(); !name.empty())
        caption = ToCamelCase(Join(FurnitureSearchStorage::GetFixedKeywords({name}), " "));
}

// Written by hand because the modules must be cloned and the finishes tied to the new object. A
// field that isn't listed here doesn't reach the copy.
FurnitureVariationInfo::FurnitureVariationInfo(const FurnitureVariationInfo& other)
    : SerializableObjectBase(other),
      item(other.item),
      entity(other.entity),
      id(other.id),
      id2(other.id2),
      id3(other.id3),
      caption(other.caption),
      thumbnail(other.thumbnail),
      url(other.url),
      onSale(other.onSale),
      colors(other.colors),
      moduleInfo(Clone(other.moduleInfo)),
      customId_(other.customId_),
      materialInfo_(*this),
      price_(other.price_),
      uiPrice_(other.uiPrice_),
      isPriceLocalized_(other.isPriceLocalized_),
      collection_(other.collection_),
      collections_(other.collections_) {
    // Goes through MaterialInfo(), not the field, so that default finishes are loaded before they
    // are copied.
    other.MaterialInfo().CopyTo(materialInfo_, false);
}

void FurnitureVariationInfo::Load(const Ref<Entity>& source) {
    // A source without attributes changes nothing, not even `entity`.
    if (!source || source->attributes.IsEmpty()) return;
    entity = source;
    moduleInfo->Load(*source);
    const auto& attributes = source->attributes;
    const std::pair<const char*, std::string*> texts[] = {
        {"Id2", &id2}, {"Id3", &id3}, {"Caption", &caption}, {"Url", &url}, {"OnSale", &onSale}};
    // An absent attribute leaves the field alone, which lets a variation inherit the texts of its
    // item.
    for (const auto& [name, field] : texts)
        if (const std::string* value = attributes.Find(name)) *field = *value;
    if (const std::string* value = attributes.Find("Colors")) colors = Split(Trimmed(*value), ",", false);
    if (const std::string* value = attributes.Find("Collection")) SetCollection(*value);

    // The order matters, since SetPrice sets `uiPrice_` too: "UIPrice" replaces that, and the
    // price of the country replaces both. With Price 200, UIPrice 190 and PriceDE 180, Germany
    // shows 180 while `price_` stays 200.
    if (const auto price = Number(*source, "Price")) SetPrice(*price);
    if (const auto price = Number(*source, "UIPrice")) uiPrice_ = Round(*price);
    const std::string country = I18n::CountryCode();
    if (const auto price = country == "US" ? std::nullopt : Number(*source, "Price" + country)) {
        uiPrice_ = Round(*price);
        isPriceLocalized_ = true;
    }

    const std::string newId = attributes.Get("Id");
    // The variation's own picture goes first. If just the item names one, the thumbnail stays as
    // an earlier Load left it. Otherwise the file name is made from the new id, or from the item's
    // id where that can stand for the variation.
    if (item && item->entity) {
        std::string picture;
        if (attributes.Has("Thumbnail")) picture = attributes.Get("Thumbnail");
        else if (item->entity->attributes.Has("Thumbnail")) picture = "";
        else if (!newId.empty()) picture = "Thumbnail/" + newId + ".jpg";
        else if (!item->IsMultiproductVariation() && !dynamic_cast<MaterialRegionVariationInfo*>(this))
            picture = "Thumbnail/" + Path(item->id).stem().string() + ".jpg";
        // Resolved from the item's entity, even when the variation names the picture.
        if (!picture.empty()) thumbnail = item->entity->ResolveFilePath(picture);
    }
    // A custom variation keeps CustomId as its `id`, by which other methods recognize it, and the
    // id that was read goes to `id2`.
    if (newId.empty()) return;
    (id == CustomId ? id2 : id) = newId;
    // Comes last, when the ids and `url` have been read; `url` also helps to tell the brand.
    if (BrandTag() == IkeaUtils::BrandTag) IkeaUtils::SetProductUrlIfEmpty(*this);
}

// Fills in the finishes on demand, though const, and for the item's default variation alone. As
// long as there are no slots, each call tries again.
VariationMaterialInfo& FurnitureVariationInfo::MaterialInfo() const {
    if (item && !materialInfo_.HasSlots() && item->IsDefaultVariation(*this))
        item->LoadDefaultMaterials(const_cast<FurnitureVariationInfo&>(*this));
    return materialInfo_;
}

std::string FurnitureVariationInfo::UniqueId() const {
    // Item "021" with variation "oak" gives "021@oak"; without an item it is "@oak".
    return !customId_.empty() ? customId_ : (item ? item->id : "") + "@" + id;
}

void FurnitureVariationInfo::SetCollection(const std::string& value) {
    // The text is kept as it came for SerializeInner, and the parsed names serve GetBriefText.
    // Setting both here keeps them in step.
    collection_ = value;
    collections_ = EntityReader::ParseCollections(value);
}

// ---- Prices and shops ----

void FurnitureVariationInfo::SetPrice(float value) {
    price_ = value;
    // Openings and curtains show no price, and a negative one becomes 0. `price_` keeps the value
    // as given.
    uiPrice_ = item && (item->IsOpening() || item->IsCurtains()) ? 0 : std::max(0, Round(value));
}

std::string FurnitureVariationInfo::GetPriceText() const {
    // Without a price of its own the variation shows an empty text, not a zero.
    return HasOwnPrice() ? CurrencyController::GetLocalPriceString(LocalPrice()) : "";
}

float FurnitureVariationInfo::LocalPrice() const {
    if (!HasOwnPrice()) return CurrencyController::GetPriceInfo(price_).price;
    // A price read for this country is already in its currency and must not be converted again.
    return isPriceLocalized_ ? float(uiPrice_) : CurrencyController::GetPriceInfo(float(uiPrice_)).price;
}

bool FurnitureVariationInfo::InStock() const {
    if (onSale.empty() || HasBrandsHidden()) return false;
    const std::string country = I18n::CountryCode();
    // The shops are in capitals and `onSale` is compared in small letters: Germany needs "DE" in
    // the first list and "de" in the second. Debugging lifts the first condition, not the second.
    const std::vector<std::string> countries = Split(onSale, ","), shops = {"US", "GB", "DE", "RU", "FR", "IT", "CA"};
    return (Settings::IsDebug() || std::find(shops.begin(), shops.end(), country) != shops.end()) &&
           std::find(countries.begin(), countries.end(), ToLower(country)) != countries.end();
}

std::string FurnitureVariationInfo::BrandTag() const {
    // The first tag that begins with "Brand" decides. The address counts when the item has none,
    // and without an address either the result is empty.
    if (item)
        for (const std::string& tag : item->Tags())
            if (tag.starts_with("Brand")) return tag;
    if (url.empty()) return "";
    return IkeaUtils::IsIkeaUrl(url) ? IkeaUtils::BrandTag : "BrandOther";
}

// ---- Lists ----

namespace {

// A name that the tables lack may stand there as its category: "Sofa" as "Sofas".
std::string TranslateName(const std::string& name) {
    const std::string text = I18n::Translate(name), many = I18n::Translate(name + "s");
    // An unchanged text means that the tables lack the name. If they lack the plural as well, the
    // name stays.
    if (text != name || many == name + "s") return text;
    // Without this test a word that is spelled alike in both languages would look untranslated and
    // be shown in the plural.
    const bool isTheSameInBothLanguages = I18n::TranslateCaseInsensitive(ToLower(name)) == name;  // a German "Vase"
    return isTheSameInBothLanguages ? name : many;
}

}  // namespace

std::string BriefText::GetCaption(bool withColor) const {
    // `texts` may be empty, since GetBriefText takes the color out of it.
    return JoinInReadingOrder({texts.empty() ? "" : texts[0], withColor ? color : ""}, ", ");
}

std::string BriefText::ToString(bool withColor) const {
    return JoinInReadingOrder({title, GetCaption(withColor)}, " ");
}

// Collects names from the general to the particular. The first becomes the title, the last the
// color if there is one, and those between stay in `texts`.
BriefText FurnitureVariationInfo::GetBriefText(bool isListItem) const {
    std::vector<std::string> texts;
    const auto add = [&](const std::string& name, bool isTyped) {
        if (name.empty()) return;
        const std::string text = isTyped ? I18n::Drawn(name) : TranslateName(name);
        // Compares the texts as shown, so two names with the same translation appear once.
        if (std::find(texts.begin(), texts.end(), text) == texts.end()) texts.push_back(text);
    };
    const bool isTyped = item->IsUserAsset();
    // Hidden brands also hide the collection names of Ikea, which would tell the brand.
    if (!HasBrandsHidden() || !IkeaUtils::IsIkeaFurniture(*this))
        for (const std::string& collection : collections_) add(collection, isTyped);

    const std::string itemCaption = item->DefaultCaption();
    bool hasColor = true;
    if (moduleInfo->IsEmpty()) {
        const bool isProduct = item->IsMultiproductVariation() || IsRetailProduct();
        // The variation's caption comes last and is the color when something else names the piece.
        // In a list, the item caption "Armchair" with the caption "Red" gives the title "Armchair"
        // and the color "Red".
        hasColor = isProduct ? !collections_.empty() : !itemCaption.empty() && itemCaption != caption;
        // Without a collection the product's caption is the title. The same text is skipped when
        // it is added again below.
        if (isProduct && collections_.empty()) add(caption, isTyped);
        add(itemCaption, isTyped);
        if (!isListItem)
            if (const auto category = FurnitureCategoriesStorage::GetCategoryByTags(item->SearchTags()))
                add(category->title.empty() ? category->name : category->title, false);
        add(caption, isTyped);
    } else {
        // The last part of a modular caption is its color: "Sofa;Left;Grey" without collections
        // has the title "Sofa", the text "Left" and the color "Grey".
        for (const std::string& part : Split(caption, ";")) add(part, isTyped);
    }
    // At least two entries keep front() and the range behind it valid, and leave pop_back()
    // something to remove. With a single name the color is empty.
    texts.resize(std::max<size_t>(texts.size(), 2));
    BriefText brief{.title = texts.front(), .texts = {texts.begin() + 1, texts.end()}};
    if (hasColor) {
        brief.color = texts.back();
        brief.texts.pop_back();
    }
    return brief;
}

bool FurnitureVariationInfo::HasColorVariations() const {
    return (!MaterialInfo().Materials().IsEmpty() || item->HasModularThumbnails()) && !item->IsCarpet() &&
           !item->IsAbstractPicture();
}

Ref<MaterialData> FurnitureVariationInfo::GetColorMaterial() const {
    const auto& materials = MaterialInfo().Materials();
    // The finish of the first slot in the order of the container; null without finishes, which
    // callers have to expect.
    return materials.IsEmpty() ? nullptr : materials.begin()->second;
}

bool FurnitureVariationInfo::IsWallPanel() const {
    return item->IsPrimitive() && MaterialRegionHelper::IsWallRegion(this);
}

bool FurnitureVariationInfo::IsCeilingPanel() const {
    return item->IsPrimitive() && MaterialRegionHelper::IsCeilingRegion(this);
}

bool FurnitureVariationInfo::IsFloorPanel() const {
    return item->IsPrimitive() && MaterialRegionHelper::IsFloorRegion(this);
}

// ---- Into the plan ----

Ref<Furniture> FurnitureVariationInfo::CreateFurniture() {
    const auto& services = CatalogServices::Instance();
    const auto room = services.viewedRoom();
    const float roomHeight = room ? room->height : ModelSettings::DefaultCeilingHeight();
    Vec3 size = item->Size();

    Ref<Furniture> furniture;
    if (item->IsOpening()) {
        furniture = Make<Opening>(size.x, size.y, size.z);
    } else if (item->IsWall()) {
        // Narrow pieces keep their width and low ones their height. In a room 2.7 high, a wall of
        // 1 by 2.5 gets the default length and a height of 2.7, while one of 0.5 by 1 stays as it
        // is.
        if (size.x >= 0.9f) size.x = ModelSettings::DefaultWallLength();
        if (size.y >= 2) size.y = roomHeight;
        // The item's own finish goes first, then that of the room's walls, then the one its room
        // type prescribes. Without a room, or on a level, the project's room type counts.
        Ref<MaterialData> material = item->DefaultVariation()->GetColorMaterial();
        if (!material && room) material = room->wallMaterial;
        if (!material) {
            const auto& type =
                RoomBuilderStorage::GetRoomTypeInfo(room && !room->isLevel ? room->type : services.projectRoomType());
            material = MaterialCatalog::FindMaterial(type.wallMaterial);
        }
        // A new wall in a garden is one.
        if (MaterialCatalog::IsSky(material))
            material = MaterialCatalog::FindMaterial(RoomBuilderStorage::DefaultRoomTypeInfo().wallMaterial);
        furniture = Make<Wall>(size.x, size.y, size.z, material.Get());
    } else if (item->IsPlinthOrCeilingMolding()) {
        furniture = Make<Plinth>(size.x, size.y, size.z);
    } else {
        furniture = Make<Furniture>(size.x, size.y, size.z);
    }
    // A panel or picture is fitted to its size through its finishes, so it can't share them.
    Ref<FurnitureVariationInfo> info(this);
    if (item->IsPrimitive() || item->IsAbstractPicture()) {
        // Other furniture refers to this very object. Here each finish is cloned too, so that
        // fitting one piece leaves the catalog and other pieces alone.
        info = Clone(*this);
        for (auto& [slot, finish] : info->materialInfo_.Materials()) finish = Clone(finish);
    }
    furniture->SetInfo(info);
    // Just the height is stretched, and only if the item has a stretch for this room height.
    if (const auto stretch = FurnitureDimensions::StretchIn(roomHeight, *item)) furniture->SetScale({1, *stretch, 1});
    IkeaUtils::ConvertSizeToSektionOrMetod(*furniture, std::nullopt);
    furniture->SetLight(CreateLight());
    return furniture;
}

Vec3 FurnitureVariationInfo::StandardScale() const {
    // Makes a whole piece of furniture to read its scale, so the answer follows the viewed room
    // and the call isn't cheap.
    return Ref(const_cast<FurnitureVariationInfo*>(this))->CreateFurniture()->Scale();
}

Ref<LightData> FurnitureVariationInfo::CreateLight() const {
    // Light is described by the item, not by the variation, so all its variations shine alike.
    if (!item->entity) return {};
    const Entity& source = *item->entity;
    const auto light = Make<LightData>();
    light->intensity = Number(source, "LightIntensity").value_or(0);
    // A missing or unreadable intensity counts as 0 and means no light at all.
    if (light->intensity < 0.0001f) return {};
    if (const std::string* color = source.attributes.Find("LightColor")) light->color = ParseHexColor(*color);
    light->range = Number(source, "LightRange").value_or(0);
    light->shadowStrength = Number(source, "LightShadowStreight").value_or(0);
    // A height of 180 in the attributes becomes 1.8.
    light->position.y = Number(source, "LightHeight").value_or(0) / 100;
    light->rotation = {0, 180, 180};
    return light;
}

// ---- Project files ----

bool FurnitureVariationInfo::Equals(const SerializableObjectBase& other) const {
    const auto* variation = dynamic_cast<const FurnitureVariationInfo*>(&other);
    // Without items there is nothing to compare by, and an object equals just itself.
    if (!variation || !item || !variation->item) return this == &other;
    // `id2`, prices and finishes don't count, so two custom variations of one item are equal.
    return id == variation->id && item->id == variation->item->id;
}

// The names must match those in Deserialize. `price_` is stored and not the shown price, which
// SetPrice derives again. The item must be set.
void FurnitureVariationInfo::SerializeInner(XmlWriter& writer) const {
    SerializeProperty(writer, "Id", id, true);
    SerializeProperty(writer, "Id2", id2, true);
    SerializeProperty(writer, "Id3", id3, true);
    SerializeProperty(writer, "Price", price_);
    SerializeProperty(writer, "Caption", caption, true);
    SerializeProperty(writer, "Collection", collection_);
    SerializeProperty(writer, "Url", url, true);
    SerializeProperty(writer, "FurnitureId", item->id);
    MaterialInfo().SerializeInner(writer);
    moduleInfo->SerializeInner(writer);
}

Ref<FurnitureVariationInfo> FurnitureVariationInfo::Read(pugi::xml_node node) {
    if (!node) return {};
    const auto& services = CatalogServices::Instance();
    // Special kinds are tried first, because the general way below would read their nodes as plain
    // variations.
    if (auto product = HouzzPictureOrCarpetVariationInfo::TryDeserialize(node)) return product;
    if (auto special = ReadSpecialVariation(node)) return special;

    // Must precede Deserialize, which reads the node that this call may have changed.
    services.fixStoredVariation(node);
    const auto variation = Make<FurnitureVariationInfo>();
    if (!variation->Deserialize(node)) return {};
    // Custom and modular variations are returned as they were read.
    const bool isFromCatalog = variation->id != CustomId && variation->moduleInfo->IsEmpty();
    return isFromCatalog ? services.restoreCountertop(variation, node) : variation;
}

bool FurnitureVariationInfo::Deserialize(pugi::xml_node node) {
    if (!node) return false;
    id = DeserializeProperty(node, "Id", "");
    id2 = DeserializeProperty(node, "Id2", "");
    id3 = DeserializeProperty(node, "Id3", "");
    const std::string storedItem = DeserializeProperty(node, "FurnitureId", "");
    // Keeps what follows the last slash or backslash: "sofas/021" becomes "021". Without one, npos
    // + 1 is 0 and the whole text stays.
    const std::string itemId =
        CatalogServices::Instance().fixFurnitureId(storedItem.substr(storedItem.find_last_of("/\\") + 1), node);
    if (itemId.empty()) {
        ErrorHelper::LogError(
            Concat("furnitureId IsNullOrEmpty in Deserialize, id:", id, ", id2:", id2, ", id3:", id3));
        return false;
    }
    item = FurnitureCatalog::GetFurnitureById(itemId);
    if (!item) return false;

    // Read into an object of its own, since the modules first decide whether to look in the
    // catalog, and Load would write over them if they were already in place.
    const auto modules = Make<ModuleInfo>();
    modules->Deserialize(node);
    Ref<FurnitureVariationInfo> known;
    if (id != CustomId && modules->IsEmpty()) {
        const auto variations = item->GetVariations();
        const auto same =
            std::find_if(variations.begin(), variations.end(), [&](const auto& v) { return v->id == id; });
        // An id that the catalog no longer has, or an empty one, falls back to the first variation
        // of the item.
        if (same != variations.end() && !id.empty()) known = *same;
        else if (!variations.empty()) known = variations.front();
    }
    // The item's values are the base, over which those of the known or the stored variation are
    // laid.
    Load(item->entity);
    // The catalog's present values count; only finishes that were chosen by chance stay as they were.
    if (!known || known->MaterialInfo().HasRandomMaterials()) materialInfo_.Deserialize(node);
    if (known) {
        Load(known->entity);
        // Called for its effect: MaterialInfo() loads the default finishes of `known`, whose field
        // the next line reads directly.
        known->MaterialInfo().Materials();
        known->materialInfo_.CopyTo(materialInfo_, true);
        known->moduleInfo->CopyTo(*moduleInfo);
        // For a variation from the catalog, the stored price, caption, collection and address are
        // left unread.
        return true;
    }
    // What the node lacks keeps the value that Load took from the item.
    SetPrice(DeserializeProperty(node, "Price", price_));
    caption = DeserializeProperty(node, "Caption", caption);
    SetCollection(DeserializeProperty(node, "Collection", collection_));
    url = DeserializeProperty(node, "Url", url);
    modules->CopyTo(*moduleInfo);
    // Needs the stored modules, so it follows their copying.
    if (!moduleInfo->IsEmpty()) ModuleVariations::SetModularIdAndThumbnail(*this);
    return true;
}

}  // namespace document
