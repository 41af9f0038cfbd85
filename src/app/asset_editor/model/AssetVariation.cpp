#include "app/asset_editor/model/AssetVariation.h"

#include <algorithm>

#include "app/editor/styles/FurnitureMaterialHelper.h"
#include "document/catalog/MaterialCatalog.h"
#include "document/core/ColorUtils.h"
#include "document/core/I18n.h"
#include "document/core/SerializationHelper.h"
#include "document/retail/IkeaUtils.h"

namespace app {

namespace {

constexpr bool kUnlessZero = true;
constexpr char kDollars[] = "US";

std::string BesideModel(const std::optional<std::string>& path) { return GetRelativePath("/Model/", TextOf(path)); }

}  // namespace

// ---- A slot ----

bool AssetMaterial::AllowSerialize() const {
    return !isRandomSource && materialData && !materialData->sourceMaterial && !materialData->IsEmpty();
}

void AssetMaterial::SerializeInner(XmlWriter& writer) const {
    const MaterialData& data = *materialData;
    writer.Attribute("For", materialName);
    if (const std::string& id = TextOf(data.entityId); !id.empty())
        if (const auto listed = MaterialCatalog::CreateMaterialById(id); listed && listed->Equals(data))
            return writer.Attribute("Texture", id);

    if (data.HasTexture()) {
        writer.Attribute("Source", BesideModel(data.texturePath));
        SerializeProperty(writer, "Width", data.width, kUnlessZero);
        SerializeProperty(writer, "Height", data.height, kUnlessZero);
        SerializeProperty(writer, "NoTiling", data.noTiling, kUnlessZero);
        SerializeProperty(writer, "Rotation", data.rotation, kUnlessZero);
    }
    SerializeProperty(writer, "BumpPath", BesideModel(data.bumpPath), kUnlessZero);
    if (!TextOf(data.modelBumpPath).empty()) {
        writer.Attribute("ModelBump", BesideModel(data.modelBumpPath));
        SerializeProperty(writer, "ModelBumpHTiling", data.modelBumpHTiling, kUnlessZero);
        SerializeProperty(writer, "ModelBumpVTiling", data.modelBumpVTiling, kUnlessZero);
    }
    if (data.mode) writer.Attribute("Mode", MaterialData::BlendModeName(*data.mode));
    if (data.shaderName && !data.shaderName->starts_with("Standard")) writer.Attribute("Shader", *data.shaderName);
    SerializeProperty(writer, "Material", data.materialName);
    // Only a whole number is read as hundredths.
    if (data.shininess >= 0) SerializeProperty(writer, "Shininess", Round(data.shininess * 100));
    if (data.color) writer.Attribute("Color", ColorUtils::ToHtmlRGBWithHash(*data.color));
    if (data.textureRecolor.a > 0) writer.Attribute("Recolor", "#" + ToHex(data.textureRecolor));
    if (data.HasTexture() && data.Tiling() != Vec2(0)) SerializeProperty(writer, "Tiling", data.Tiling());
    if (data.HasTexture() && data.Offset() != Vec2(0)) SerializeProperty(writer, "Offset", data.Offset());
}

std::vector<AssetMaterial> AssetMaterial::GetMaterials(const FurnitureVariationInfo& info,
                                                       const std::vector<std::string>& randomSourceMaterials,
                                                       AbstractController* controller) {
    std::vector<AssetMaterial> materials;
    for (const auto& category : FurnitureMaterialHelper::GetMaterialCategories(*info.item, controller, &info))
        if (const auto material = FurnitureMaterialHelper::GetMaterial(info, &category))
            for (const std::string& key : category.forKeys)
                materials.push_back({key, material, std::ranges::count(randomSourceMaterials, key) > 0});
    if (materials.empty()) materials.push_back({"", Make<MaterialData>(Color{.5f, .5f, .5f})});
    return materials;
}

// ---- A variation ----

AssetVariation::AssetVariation(Ref<FurnitureVariationInfo> from, const std::vector<std::string>& randomSourceMaterials)
    : info(std::move(from)),
      id(info->id),
      caption(info->caption),
      collection(info->Collection()),
      url(info->url),
      thumbnail(info->thumbnail),
      colors(info->colors),
      onSale(Split(info->onSale, ",", false)),
      materialsData(AssetMaterial::GetMaterials(*info, randomSourceMaterials, nullptr)) {
    for (const Ref<Entity>& entity : {info->item->entity, info->entity})
        if (entity)
            for (const auto& [name, value] : entity->attributes)
                if (const auto price = name.starts_with("Price") ? ParseFloat(value) : std::nullopt)
                    prices.Set(name == "Price" ? kDollars : name.substr(5), *price);
    if (id.empty())
        id =
            thumbnail.empty() ? ToText(Clock::Split(Clock::LocalNow()).ticks / 10000) : Path(thumbnail).stem().string();
    articleNumbers_ = Split(Concat(id, ",", info->id2, ",", info->id3), ",", false);
}

Ref<AssetVariation> AssetVariation::Clone() const {
    const auto copy = Make<AssetVariation>();
    copy->info = info, copy->id = id, copy->caption = caption;
    copy->collection = collection, copy->url = url, copy->thumbnail = thumbnail;
    copy->colors = colors, copy->onSale = onSale, copy->prices = prices;
    copy->materialsData = materialsData, copy->isThumbnailDirty = isThumbnailDirty;
    copy->articleNumbers_ = articleNumbers_;
    return copy;
}

std::vector<std::string> AssetVariation::ArticleNumbers() const {
    return articleNumbers_.empty() ? std::vector{id} : articleNumbers_;
}

void AssetVariation::SetArticleNumbers(std::vector<std::string> numbers) {
    if (numbers.empty() || numbers == articleNumbers_) return;
    if (std::ranges::count(numbers, id) == 0) id = numbers[0];
    articleNumbers_ = std::move(numbers);
}

void AssetVariation::SetThumbnailDirty() {
    isThumbnailDirty = true;
    Log::Debug(Concat(info ? info->item->id : "", " variation ", id, " is thumbnail dirty"));
}

Ref<MaterialData> AssetVariation::GetColorMaterial() const {
    return materialsData.empty() ? nullptr : materialsData[0].materialData;
}

void AssetVariation::SetPrice(const PriceInfo& priceInfo) {
    const std::string& currency = priceInfo.currencyCode;
    const std::string own = I18n::CountryCode();  // one of many that have the euro
    SetPrice(CurrencyController::CurrencyOf(own) == currency
                 ? own
                 : ToUpper(CurrencyController::GetCountryCodeByCurrency(currency)),
             priceInfo);
}

void AssetVariation::SetPrice(const std::string& countryCode, float price) {
    const std::string country = ToUpper(countryCode);
    SetPrice(country, PriceInfo{price, CurrencyController::CurrencyOf(country)});
}

void AssetVariation::SetPrice(const std::string& country, const PriceInfo& priceInfo) {
    if (country != kDollars && !prices.Has(kDollars))
        if (const auto dollars = CurrencyController::GetPriceInfoInUSD(priceInfo)) prices.Set(kDollars, dollars->price);
    prices.Set(country, priceInfo.price);
}

void AssetVariation::SerializeInner(XmlWriter& writer) const {
    SerializeProperty(writer, "Caption", caption, kUnlessZero);
    SerializeProperty(writer, "Collection", collection, kUnlessZero);
    std::vector<std::string> names = colors;
    for (std::string& name : names) name = Trimmed(name);
    SerializeProperty(writer, "Colors", Join(names, ","), kUnlessZero);
    // One that is named after the variation goes without saying.
    if (const std::string name = GetRelativePath("/Thumbnail/", thumbnail); !name.empty() && Path(name).stem() != id)
        writer.Attribute("Thumbnail", name == thumbnail ? name : "Thumbnail/" + name);
    for (const auto& [country, price] : prices)
        if (price > 0) SerializeProperty(writer, country == kDollars ? "Price" : "Price" + country, price);
    if (!IkeaUtils::IsIkeaId(id) && !IkeaUtils::IsIkeaUrl(url)) SerializeProperty(writer, "Url", url, kUnlessZero);
    writer.Attribute("Id", id);
    std::vector<std::string> others = ArticleNumbers();
    std::erase(others, id);
    if (!others.empty()) writer.Attribute("Id2", others[0]);
    if (others.size() > 1) writer.Attribute("Id3", Join({others.begin() + 1, others.end()}, ","));
    SerializeProperty(writer, "OnSale", Join(onSale, ","), kUnlessZero);
    if (info && info->entity && info->entity != info->item->entity)
        for (const char* name : {"Model", "UIPrice"})
            SerializeProperty(writer, name, info->entity->attributes.Get(name), kUnlessZero);

    for (const AssetMaterial& material : materialsData) {
        if (!material.AllowSerialize()) continue;
        writer.Begin("Item");
        material.SerializeInner(writer);
        writer.End();
    }
}

}  // namespace app
