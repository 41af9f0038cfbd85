#include "app/asset_editor/model/Asset.h"

#include <algorithm>
#include <set>
#include <sstream>

#include "app/asset_editor/model/BuiltinAssetStorage.h"
#include "app/asset_editor/model/ReadableDefinition.h"
#include "app/asset_editor/model/UserAssetStorage.h"
#include "app/editor/materials/MaterialUtils.h"
#include "app/editor/scene/AbstractController.h"
#include "app/editor/scene/SceneObjectFactory.h"
#include "app/server/assets/AssetInfoStorage.h"
#include "document/catalog/AssetDefinition.h"
#include "document/catalog/FurnitureCategoriesStorage.h"
#include "document/catalog/FurnitureSearchStorage.h"
#include "document/core/AppAnalytics.h"
#include "document/core/SerializationHelper.h"
#include "document/retail/IkeaUtils.h"

namespace app {

namespace {

// An asset doesn't edit these; they are written as they were read.
constexpr const char* kInfoProperties[] = {"WallMaterial",        "Animator",    "GroundSize",
                                           "LightColor",          "LightRange",  "LightIntensity",
                                           "LightShadowStreight", "LightHeight", "Words"};

std::string ProductTypeKey(const std::string& languageCode) {
    return "ProductType" + (languageCode == "en" ? "" : ToUpper(languageCode));
}

bool IsError(AssetStatus status) {
    return status == AssetStatus::BundleError || status == AssetStatus::ThumbnailsError;
}

}  // namespace

Asset::Asset() : variations{Make<AssetVariation>()} { variations[0]->id = "1"; }
Asset::~Asset() = default;

Asset::Asset(const Ref<FurnitureInfo>& item, const Ref<AssetMetaInfo>& assetMetaInfo) : Asset() {
    if (!item || !item->entity) return;
    const Entity& entity = *item->entity;
    const auto centimetres = [&](const char* name) { return ParseFloat(entity.attributes.Get(name)).value_or(0); };
    furnitureInfo = item;
    id = item->id;
    caption = item->DefaultCaption();
    if (entity.attributes.Has("Tags")) tags = Split(entity.attributes.Get("Tags"), ",");
    std::erase_if(tags, [](const auto& tag) { return tag.starts_with("Brand") || tag.starts_with("Collection"); });
    width = centimetres("Width"), height = centimetres("Height"), depth = centimetres("Depth");
    description = item->description;
    position = item->position, rotation = item->rotation, scale = item->scale;
    added = item->dateAdded;
    model = entity.attributes.Get("Model");
    brand = entity.attributes.Has("Brand")
                ? entity.attributes.Get("Brand")
                : Join(GetWords(Replaced(item->DefaultVariation()->BrandTag(), "Brand", "")), " ");
    hasForeignParts_ = entity.onWall || !entity.Children().empty();

    for (const EntityVariations& group : entity.variations) {
        const auto& attributes = group.attributes;
        if (!attributes.Has("For")) continue;
        if (attributes.Has("Source")) randomSourceMaterials_.push_back(attributes);
        const std::string* title = attributes.Find("Caption");
        if (!title && group.items.size() == 1) title = group.items[0]->attributes.Find("Caption");
        if (title && !attributes.Has("Id")) materialCategoryCaptions_.Set(attributes.Get("For"), *title);
    }
    const auto listed = item->GetVariations();
    if (!listed.empty()) variations.clear();
    for (const auto& info : listed) {
        const auto variation = Make<AssetVariation>(info, RandomSourceKeys());
        if (variation->caption == caption) variation->caption.clear();
        for (int number = int(variations.size()); info->id.empty() && FindVariation(variation->id); ++number)
            variation->id = ToText(number);
        hasForeignParts_ |= !info->moduleInfo->IsEmpty();
        variations.push_back(variation);
    }

    metaInfo->status = AssetStatus::Ready;
    metaInfo->serverId = item->IsUserAsset() ? id : "";
    metaInfo = AssetInfoStorage::Get(id, item->IsUserAsset(), assetMetaInfo ? assetMetaInfo : metaInfo);
}

bool Asset::IsBuiltin() const { return std::ranges::count(tags, UserAssetStorage::AssetTag) == 0; }

AbstractAssetStorage& Asset::Storage() {
    if (!storage_ && IsBuiltin()) storage_ = std::make_unique<BuiltinAssetStorage>(*this);
    if (!storage_) storage_ = std::make_unique<UserAssetStorage>(*this);
    return *storage_;
}

void Asset::SetStatus(AssetStatus status, const std::string& statusText) {
    const AssetStatus old = std::exchange(metaInfo->status, status);
    Log::Info(Concat("Asset.SetStatus (", id, "): ", NameOf(old), " => ", NameOf(status)));
    if (IsError(status) || status == AssetStatus::BundleReady || IsError(old) || !statusText.empty())
        metaInfo->statusText = statusText;
    if (old == AssetStatus::Ready) metaInfo->statusText.clear();
    if (IsError(status) || !statusText.empty())
        AppAnalytics::LogEvent(statusText, IsError(status) ? "AssetImportError" : "AssetImportWarning",
                               metaInfo->serverId);
}

Vec3 Asset::RotatedSize() const { return VectorUtils::RotateAbsolute(Size(), rotation); }
Vec3 Asset::RotatedScale() const { return VectorUtils::RotateAbsolute(scale, rotation); }

void Asset::SetRotatedSize(Vec3 size) {
    size = VectorUtils::RotateAbsolute(size, glm::inverse(FromEuler(rotation)));
    width = size.x, height = size.y, depth = size.z;
}

void Asset::SetRotatedScale(Vec3 value) {
    scale = VectorUtils::RotateAbsolute(value, glm::inverse(FromEuler(rotation)));
}

std::string Asset::GetProductTypeDescription(const std::string& languageCode) const {
    return description.Get(ProductTypeKey(languageCode));
}

void Asset::SetProductTypeDescription(const std::string& productTypeCaption, const std::string& languageCode) {
    description.Set(ProductTypeKey(languageCode), productTypeCaption);
}

// ---- Variations ----

Ref<AssetVariation> Asset::FindVariation(const std::string& variationId) const {
    const auto found = std::ranges::find(variations, variationId, [](const auto& each) { return each->id; });
    return found == variations.end() ? nullptr : *found;
}

void Asset::AddVariation(const Ref<AssetVariation>& newVar) {
    if (std::ranges::count(variations, newVar) == 0) {
        // A copy doesn't share the number of the variation that it was made from.
        for (int number = int(variations.size()); FindVariation(newVar->id); ++number)
            newVar->SetArticleNumbers({newVar->id = ToText(number)});
        variations.push_back(newVar);
    }
    newVar->SetThumbnailDirty();
    OnPropertyChanged();
}

std::pair<bool, std::string> Asset::TryRemoveVariationById(const std::string& variationId) {
    if (variations.size() < 2) return {false, "Furniture must have at least 1 variation"};
    if (std::erase(variations, FindVariation(variationId)) == 0) return {false, "There's no such variation"};
    OnPropertyChanged();
    return {true, "Removed successfully"};
}

std::vector<std::string> Asset::FreeNumbers(const AssetVariation& of, std::vector<std::string> numbers) const {
    std::erase_if(numbers, [&](const std::string& number) {
        return number != of.id && std::ranges::any_of(variations, [&](const auto& each) {
                   return each.Get() != &of && std::ranges::count(each->ArticleNumbers(), number) > 0;
               });
    });
    return numbers;
}

void Asset::SetVariationMaterials(const FurnitureVariationInfo& info) {
    const auto variation = FindVariation(info.id);
    if (!variation) return ErrorHelper::LogError("Variation " + info.id + " not found");
    variation->SetThumbnailDirty();
    variation->colors = info.colors;
    variation->materialsData = AssetMaterial::GetMaterials(info, RandomSourceKeys(), nullptr);
    OnPropertyChanged();
}

void Asset::SetVariationMaterials(AbstractController& controller) {
    if (!controller.Asset()) return;
    const std::string shadow = MaterialUtils::GetShadowName(*controller.Domain<Furniture>().Info());
    std::set<std::string> worn;
    for (const MeshRenderer* renderer : controller.Asset()->GetAllBelow<MeshRenderer>())
        for (const auto& material : renderer->SharedMaterials())
            if (material && renderer->Owner().Name() != shadow)
                worn.insert(Replaced(material->name, " (Instance)", ""));
    for (const auto& variation : variations) {
        if (variation->info)
            variation->materialsData = AssetMaterial::GetMaterials(*variation->info, RandomSourceKeys(), &controller);
        std::vector<std::string> deleted;
        for (const AssetMaterial& material : variation->materialsData)
            if (!worn.contains(material.materialName)) deleted.push_back(material.materialName);
        std::erase_if(variation->materialsData, [&](const auto& each) { return !worn.contains(each.materialName); });
        if (!deleted.empty()) Log::Warning("Materials deleted: " + Join(deleted, ", "));
    }
    OnPropertyChanged();
}

std::vector<std::string> Asset::RandomSourceKeys() const {
    std::vector<std::string> keys;
    for (const auto& group : randomSourceMaterials_)
        std::ranges::copy(Split(group.Get("For"), ",", false), std::back_inserter(keys));
    return keys;
}

// ---- The definition ----

void Asset::OnPropertyChanged() {
    const auto xml = ToXml(false);
    pugi::xml_document document;
    const auto item = xml ? AssetDefinition::ItemOf(AssetDefinition::Parse(document, *xml, id), id) : nullptr;
    if (!item) return;
    furnitureInfo = item;
    const auto listed = item->GetVariations();
    for (const auto& variation : variations) {
        const auto same = std::ranges::find(listed, variation->id, [](const auto& each) { return each->id; });
        variation->info = same == listed.end() ? nullptr : *same;
    }
}

std::optional<std::string> Asset::ToXml(bool humanReadable) const {
    XmlWriter writer;
    pugi::xml_document document;
    writer.Begin("Item");
    SerializeInner(writer);
    writer.End();
    // Keys of the description become the names of elements, and not every text can.
    if (const auto result = document.load_string(writer.Result().c_str()); !result) {
        ErrorHelper::LogError(Concat("The asset ", id, " can't be written: ", result.description()));
        return {};
    }
    if (humanReadable) OptimizeXmlForHumans(document.document_element(), id, materialCategoryCaptions_);
    std::ostringstream text;
    document.save(text, "  ", pugi::format_indent | pugi::format_no_declaration);
    return std::move(text).str();
}

std::vector<std::string> Asset::WrittenTags() const {
    std::vector<std::string> all = tags, written;
    const bool isImplied = brand == "Ikea" && std::ranges::all_of(variations, [](const auto& each) {
                               return IkeaUtils::IsIkeaId(each->id);
                           });
    if (!brand.empty() && !isImplied) all.push_back("Brand" + Replaced(Replaced(brand, "&", ""), " ", ""));
    for (const std::string& tag : all)
        if (tag != "BrandOther" && std::ranges::count(written, tag) == 0) written.push_back(tag);
    std::ranges::stable_partition(written,
                                  [](const auto& tag) { return !FurnitureCategoriesStorage::IsOptionTag(tag); });
    return written;
}

void Asset::SerializeInner(XmlWriter& writer) const {
    writer.Attribute("Tags", Join(WrittenTags(), ","));
    if (!caption.empty()) writer.Attribute("Caption", caption);
    if (!brand.empty() && brand != "Ikea" && brand != "Other") writer.Attribute("Brand", brand);
    for (const auto& [name, size] : {std::pair("Width", width), {"Depth", depth}, {"Height", height}})
        if (size > 0) SerializeProperty(writer, name, size);
    if (!model.empty()) writer.Attribute("Model", model);
    if (Clock::Split(added).year > 2015) writer.Attribute("Added", ToRoundTripText(added).substr(0, 10));
    if (modelTextureScale > 0) SerializeProperty(writer, "ModelTextureScale", modelTextureScale);
    if (furnitureInfo)
        for (const char* name : kInfoProperties)
            SerializeProperty(writer, name, furnitureInfo->entity->attributes.Get(name), true);

    constexpr float kNoDifference = 1e-4f;
    if (!VectorUtils::Equal(position, Vec3(0), kNoDifference)) SerializeProperty(writer, "Position", position * 100.f);
    if (!VectorUtils::Equal(rotation, Vec3(0), kNoDifference)) SerializeProperty(writer, "Rotation", rotation);
    if (!VectorUtils::Equal(scale, Vec3(1), kNoDifference)) SerializeProperty(writer, "Scale", scale);
    writer.Begin("Variations");
    for (const auto& variation : variations) {
        writer.Begin("Item");
        variation->SerializeInner(writer);
        writer.End();
    }
    writer.End();
    for (const auto& group : randomSourceMaterials_) {
        writer.Begin("Variations");
        for (const auto& [name, value] : group) writer.Attribute(name, value);
        writer.End();
    }
    if (description.IsEmpty()) return;
    writer.Begin("Description");
    for (const auto& [key, text] : description) {
        writer.Begin(key);
        writer.Text(text);
        writer.End();
    }
    writer.End();
}

}  // namespace app
