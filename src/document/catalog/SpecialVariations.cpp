/*
 * Makes variations that are built in code: a placeholder, the user's portrait and panels of a
 * finish. Each Init describes an item, and MakeItem turns that into an entity, an item and its
 * single variation, all tied together. The item's path carries a token of its kind, and
 * ReadSpecialVariation uses that token to tell which class a saved node needs. A new kind
 * therefore needs a token that doesn't occur in other items' paths.
 */
#include "document/catalog/SpecialVariations.h"

#include <algorithm>

#include "document/catalog/CatalogServices.h"
#include "document/catalog/FurnitureCategoriesStorage.h"
#include "document/core/ErrorHelper.h"
#include "document/core/I18n.h"
#include "document/core/SerializationHelper.h"
#include "document/core/TextureUtils.h"
#include "document/model/Furniture.h"
#include "engine/base/Clock.h"
#include "engine/base/Files.h"
#include "engine/base/Lists.h"

namespace document {

namespace {

struct Item {
    std::string caption, id, path;  // the path is completed by the id
    std::vector<std::string> tags;
    Vec3 size;  // centimetres
    OrderedMap<std::string> more;
};

// Gives the variation an item of its own, which has no other variations.
void MakeItem(FurnitureVariationInfo& variation, const Item& values) {
    const auto entity = Make<Entity>();
    entity->caption = values.caption;
    entity->id = values.id;
    entity->tags = values.tags;
    // Slashes in the id would add folders to the path, so they become "-".
    entity->path = values.path + Replaced(values.id, "/", "-");
    entity->attributes = {{"Caption", values.caption},      {"Path", values.id},
                          {"Width", ToText(values.size.x)}, {"Height", ToText(values.size.y)},
                          {"Depth", ToText(values.size.z)}, {"Tags", Join(values.tags, ",")}};
    // Comes after the common attributes and before the item is made, so that the item and Load see
    // the complete entity.
    for (const auto& [name, value] : values.more) entity->attributes.Set(name, value);

    variation.item = Make<FurnitureInfo>(entity);
    variation.Load(entity);
    // Set after Load, so the id is the given one whatever loading put there. The item in turn gets
    // this variation as its only one and its default.
    variation.id = values.id;
    variation.item->SetVariations({&variation});
    variation.item->SetDefaultVariation(&variation);
}

}  // namespace

void DummyFurnitureVariationInfo::Init() {
    // The new GUID gives each placeholder an id of its own, so two in a project stay distinct.
    MakeItem(*this, {.caption = "DummyFurniture",
                     .id = "DummyFurniture-" + NewGuid(),
                     .path = std::string("Models/DummyFurniture") + PathToken,
                     .tags = {"DummyFurniture"},
                     .size = {100, 100, 5}});
}

void UserAvatarFurnitureVariationInfo::Init() {
    const auto user = CatalogServices::Instance().user();
    MakeItem(*this, {.caption = "Photo",
                     .id = "User-" + NewGuid(),
                     .path = std::string("Models/decor.paintings/082/082") + PathToken,
                     .tags = {"BrandAvatar", "Painting", GetPictureSizeTag({100, 100})},
                     .size = {100, 100, 5},
                     .more = {{"Url", user.avatarPath}, {"Model", "Model/082.fbx"}}});
    // Must follow MakeItem, which loads the variation from an entity with the caption "Photo"; the
    // user's name and picture replace that here.
    caption = user.fullName;
    thumbnail = user.avatarPath;
}

std::string UserAvatarFurnitureVariationInfo::GetPictureSizeTag(Vec2 size) {
    const float area = size.x * size.y;
    // An area equal to a limit belongs to the next size: 3100 is "MediumSize". The portrait of 100
    // by 100 has 10000 and is "LargeSize".
    return area < 3100    ? "SmallSize"
           : area < 4000  ? "MediumSize"
           : area < 13000 ? "LargeSize"
           : area < 27000 ? "XLargeSize"
                          : "2XLargeSize";
}

Ref<Texture> UserAvatarFurnitureVariationInfo::AdjustImage(const Texture& texture, int targetHeight) const {
    // The height serves as width too, so the picture becomes a square and what sticks out is
    // cropped.
    return TextureUtils::ResampleAndCrop(texture, targetHeight, targetHeight);
}

void UserAvatarFurnitureVariationInfo::AddImageToProject() {
    const Ref<Texture> picture = FileExists(thumbnail) ? TextureUtils::LoadFromDisk(thumbnail) : nullptr;
    // Without a readable picture the materials stay as they are.
    if (!picture || picture->Width() == 0) return;
    // The callback holds a reference to the variation, which thus lives at least as long as the
    // callback. An empty path leaves slot "2" unchanged.
    const auto show = [self = Ref<UserAvatarFurnitureVariationInfo>(this)](const std::string& path) {
        if (!path.empty()) self->MaterialInfo().Materials().Set("2", Make<MaterialData>(path, 0.f, 0.f));
    };
    CatalogServices::Instance().addCustomPicture(AdjustImage(*picture, 512), id, show);
}

MaterialRegionVariationInfo::MaterialRegionVariationInfo(Ref<MaterialData> material, std::string category)
    : material_(std::move(material)), category_(std::move(category)) {}

void MaterialRegionVariationInfo::Init() {
    const std::string model = MaterialRegionHelper::GetFurnitureId();
    MakeItem(*this, {.caption = category_,
                     .id = category_ + "-" + NewGuid(),
                     .path = "Models/decor.primitives/" + model + "/" + model + PathToken,
                     .tags = MaterialRegionHelper::GetTagsByCategory(category_),
                     .size = {50, 50, 50},
                     .more = {{"Model", "Model/" + model + ".fbx"}}});
    // The finish is moved into slot "1" below, so its url has to be read before. With a url the
    // panel is on sale in the user's country alone.
    url = TextOf(material_->url);
    if (!url.empty()) onSale = ToLower(I18n::CountryCode());
    MaterialSlots().Materials().Set("1", std::move(material_));
    caption = GetCaption(category_);
}

std::string MaterialRegionVariationInfo::GetCaption(const std::string& category) {
    const auto found = FurnitureCategoriesStorage::GetCategory(category);
    // An unknown category is shown by its key, and one without a title by its name.
    return !found ? category : found->title.empty() ? found->name : found->title;
}

Ref<Furniture> MaterialRegionVariationInfo::CreateFurniture() {
    const auto furniture = FurnitureVariationInfo::CreateFurniture();
    // The model is a cube of half a metre.
    furniture->SetScale(MaterialRegionHelper::IsWall(category_) ? Vec3(2, 2, .01f) : Vec3(2, .01f, 2));
    return furniture;
}

void MaterialRegionVariationInfo::SerializeInner(XmlWriter& writer) const {
    // ReadSpecialVariation reads this back for the constructor; without it a loaded panel would
    // have no category.
    SerializeProperty(writer, "FurnitureCategory", category_);
    FurnitureVariationInfo::SerializeInner(writer);
}

std::string MaterialRegionHelper::GetCategoryByTags(const std::vector<std::string>& tags) {
    // Tags with neither "Wall" nor "Ceiling" give a floor, and "Wall" wins if both are there.
    return Holds(tags, "Wall") ? "WallRegion" : Holds(tags, "Ceiling") ? "CeilingRegion" : "FloorRegion";
}

std::vector<std::string> MaterialRegionHelper::GetTagsByCategory(std::string_view category) {
    return {"Primitives", IsFloor(category) ? "Floor" : IsCeiling(category) ? "Ceiling" : "Wall"};
}

bool MaterialRegionHelper::IsRegion(const FurnitureInfo& item) {
    return Holds(item.Tags(), "FloorRegion") || Holds(item.Tags(), "WallRegion") || Holds(item.Tags(), "CeilingRegion");
}

std::string MaterialRegionHelper::CategoryOf(const FurnitureVariationInfo* variation) {
    // The cast gives null for a null variation as well as for another class, so both return an
    // empty text.
    return dynamic_cast<const MaterialRegionVariationInfo*>(variation) ? GetCategoryByTags(variation->item->Tags())
                                                                       : "";
}

Ref<FurnitureVariationInfo> ReadSpecialVariation(pugi::xml_node node) {
    const std::string_view item = node.attribute("FurnitureId").value();
    // A node without the attribute gives an empty text, which holds no token, and ends as "not
    // special" with an empty result.
    if (Contains(item, UserAvatarFurnitureVariationInfo::PathToken)) {
        const auto avatar = Make<UserAvatarFurnitureVariationInfo>();
        // With the bare id "FB-" the user's current picture is put in; any other id keeps the
        // materials that the node has.
        if (DeserializeProperty(node, "Id", "") == "FB-") avatar->AddImageToProject();
        else avatar->MaterialSlots().Deserialize(node);
        return avatar;
    }
    if (Contains(item, DummyFurnitureVariationInfo::PathToken)) return Make<DummyFurnitureVariationInfo>();
    if (!Contains(item, MaterialRegionVariationInfo::PathToken)) return {};

    // The finish is needed before the panel exists, as Init reads its url. A panel without one
    // also gives an empty result, and only the log tells it from an ordinary item.
    const Ref<MaterialData> finish = VariationMaterialInfo::GetMaterialFromNode(node).Get("1");
    if (!finish) {
        ErrorHelper::LogError("A panel without a finish is left out");
        return {};
    }
    const auto panel = Make<MaterialRegionVariationInfo>(finish, DeserializeProperty(node, "FurnitureCategory", ""));
    // Reads the node's slots once more, now into the panel, so that slots besides "1" are restored
    // too.
    panel->MaterialSlots().Deserialize(node);
    return panel;
}

}  // namespace document
