/*
 * Keeps the finish of each material slot of a variation. Load notes which entity each slot is made
 * from, and Materials turns these into finishes on first use through CreateMaterial, unless
 * Deserialize has already filled the map from a project. A filled map is not rebuilt, so Load has
 * to run before the first call of Materials.
 */
#include "document/catalog/VariationMaterialInfo.h"

#include <set>

#include "document/catalog/CatalogServices.h"
#include "document/catalog/MaterialCatalog.h"
#include "document/core/ColorUtils.h"
#include "document/core/ErrorHelper.h"
#include "document/core/SerializationHelper.h"
#include "document/core/Settings.h"
#include "engine/base/Lists.h"
#include "engine/base/Log.h"

namespace document {

void VariationMaterialInfo::Load(const Entity& entity, const OrderedMap<std::string>* group) {
    const std::string* own = entity.attributes.Find("For");
    // The entity's own "For" wins over the group's; with neither, only the children can bring
    // slots.
    const std::string slots = own ? *own : group ? group->Get("For") : "";
    for (const std::string& slot : Split(slots, ",", false)) {
        if (materialEntities_.Has(slot)) {
            static auto* reported = new std::set<std::string>();
            // What a group offers is meant to give way to the variation's own.
            if (!(group && group->Has("For")) && Settings::IsDebug() && variation_.item &&
                reported->insert(variation_.item->path).second)
                Log::Error(Concat("Material ", slot, " is duplicated for variation",
                                  variation_.item->IsDraft() ? "(isDraft)" : "", ", ", variation_.item->path, " > ",
                                  variation_.caption));
            continue;
        }
        materialEntities_.Set(slot, const_cast<Entity*>(&entity));
        if (!group) continue;
        // Erasing first keeps a slot from being listed twice. If a group has "Source" and
        // For="1,2", an entity that takes both slots makes both random.
        std::erase(randomMaterials_, slot);
        if (group->Has("For") && group->Has("Source")) randomMaterials_.push_back(slot);
    }
    // Children come after their parent, so the parent's claim to a slot wins. They are loaded
    // without the group and thus add no random slots.
    for (const Ref<Entity>& child : entity.Children()) Load(*child);
}

VariationMaterialInfo::MaterialMap& VariationMaterialInfo::Materials() {
    if (materials_.IsEmpty())
        for (const auto& [slot, entity] : materialEntities_) materials_.Set(slot, CreateMaterial(*entity));
    return materials_;
}

Ref<MaterialData> VariationMaterialInfo::CreateMaterial(const Entity& slot) const {
    auto material = Make<MaterialData>(slot);
    const FurnitureInfo* item = variation_.item.Get();
    if (item && !item->path.empty()) {
        // Names without a folder are pictures beside the model.
        const std::string folder = item->path.substr(0, item->path.rfind('/') + 1);
        for (auto* picture : {&material->texturePath, &material->modelBumpPath})
            if (!TextOf(*picture).empty() && !Contains(**picture, "/") && !Contains(**picture, "[custom]"))
                *picture = folder + **picture;
    }
    if (const std::string* texture = slot.attributes.Find("Texture")) {
        // A finish found by its id takes the place of the material built from the entity, which is
        // passed along for its geometry textures. An unknown id leaves that material in use.
        if (const auto finish = MaterialCatalog::CreateMaterialById(*texture))
            material = CatalogServices::Instance().restoreModelGeometryTextures(finish, material);
    }
    // Comes last so that the colour lands on whichever material was kept.
    if (const std::string* color = slot.attributes.Find("Recolor")) material->textureRecolor = ParseHexColor(*color);
    return material;
}

void VariationMaterialInfo::CopyTo(VariationMaterialInfo& target, bool exceptRandom) const {
    // The target takes over everything first, and its old maps are held back so that the random
    // slots can be restored from them.
    const MaterialMap oldMaterials = std::exchange(target.materials_, materials_);
    const auto oldEntities = std::exchange(target.materialEntities_, materialEntities_);
    if (!exceptRandom) return;
    // The random slots are those of the source. One that the target didn't have before keeps the
    // source's entry.
    for (const std::string& slot : randomMaterials_) {
        if (const auto* entity = oldEntities.Find(slot)) target.materialEntities_.Set(slot, *entity);
        if (const auto* material = oldMaterials.Find(slot)) target.materials_.Set(slot, *material);
    }
}

bool VariationMaterialInfo::ContentEquals(VariationMaterialInfo& other) {
    const MaterialMap& others = other.Materials();
    const auto isSame = [&](const auto& entry) {
        const auto* material = others.Find(entry.first);
        // Only this object's random slots are passed over, not those of the other. An empty finish
        // equals only another empty one.
        return Holds(randomMaterials_, entry.first) ||
               (material && (entry.second ? *material && entry.second->Equals(**material) : !*material));
    };
    // Calling Materials here also fills materials_ before the search walks it. Random slots still
    // count towards the number, so a variation with an extra slot differs.
    return Materials().Count() == others.Count() && std::all_of(materials_.begin(), materials_.end(), isSame);
}

void VariationMaterialInfo::SerializeInner(XmlWriter& writer) {
    writer.Begin("Materials");
    for (const auto& [slot, material] : Materials()) {
        if (!material) {
            ErrorHelper::LogError(Concat("MaterialData is null, name:", slot, ", id:", variation_.UniqueId()));
            // Skipped before the entry is opened, so that each Begin still has its End.
            continue;
        }
        writer.Begin("MaterialEntry");
        writer.Begin("Key");
        writer.Text(slot);
        writer.End();
        material->Serialize(writer, "MaterialData");
        writer.End();
    }
    writer.End();
}

VariationMaterialInfo::MaterialMap VariationMaterialInfo::GetMaterialFromNode(pugi::xml_node variation) {
    MaterialMap materials;
    for (const auto entry : variation.child("Materials").children("MaterialEntry")) {
        if (!entry.child("Key")) continue;
        auto material = Make<MaterialData>();
        // A finish that can't be read stays in the map as null, so its slot isn't lost;
        // SerializeInner later logs and leaves out such entries.
        if (!material->Deserialize(entry.child("MaterialData"))) material = nullptr;
        materials.Set(entry.child("Key").text().get(), material);
    }
    return materials;
}

void VariationMaterialInfo::Deserialize(pugi::xml_node variation) {
    // If the project holds no entries the map is empty, and Materials will build the finishes from
    // the catalog entities instead.
    materials_ = GetMaterialFromNode(variation);
    // Needs the variation's item to be set. A missing "FurnitureId" is passed on as an empty
    // string.
    CatalogServices::Instance().fixMaterialPaths(materials_, variation.attribute("FurnitureId").value(),
                                                 variation_.item->id);
}

}  // namespace document
