/*
 * Turns catalog entities into MaterialData records and looks up which entities to turn. The
 * lookups ask EntityStorage for a list or a single entity and hand the chosen one to the
 * constructor. That reads the attributes in one pass and then derives the fields that need more
 * than one of them, so the steps after its loop rely on the loop being done. A lookup that finds
 * no entity gives an empty result, while a number that can't be parsed is logged and leaves its
 * field as it was.
 */
#include "document/catalog/MaterialCatalog.h"

#include <algorithm>

#include "document/catalog/EntityStorage.h"
#include "document/core/ColorUtils.h"
#include "document/core/ErrorHelper.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"
#include "engine/resources/Resources.h"

namespace document {

MaterialData::MaterialData(const Entity& entity) {
    if (!entity.id.empty() && !entity.path.empty()) entityId = entity.id;

    // Two names lead to bumpPath: when an entity has both SourceBump and BumpPath, the one that
    // comes later in its attributes wins.
    const std::pair<std::string_view, std::optional<std::string>*> texts[] = {
        {"Material", &materialName}, {"Source", &texturePath},
        {"SourceBump", &bumpPath},   {"ModelBump", &modelBumpPath},
        {"Shader", &shaderName},     {"Caption", &caption},
        {"Collection", &collection}, {"Url", &url},
        {"BumpPath", &bumpPath}};
    const std::pair<std::string_view, float*> numbers[] = {{"ModelBumpHTiling", &modelBumpHTiling},
                                                           {"ModelBumpVTiling", &modelBumpVTiling},
                                                           {"Width", &width},
                                                           {"Height", &height},
                                                           {"Shininess", &shininess}};
    for (const auto& [name, value] : entity.attributes) {
        const auto isName = [&name = name](const auto& entry) { return entry.first == name; };
        // A failed parse must not touch the target, so that the field's default survives a bad
        // attribute.
        const auto keep = [&](auto& target, const auto& parsed) {
            if (parsed) target = *parsed;
            else ErrorHelper::LogError(Concat("Material ", entity.path, ": ", name, " can't be \"", value, "\""));
        };
        if (const auto text = std::ranges::find_if(texts, isName); text != std::end(texts)) {
            *text->second = value;
        } else if (const auto number = std::ranges::find_if(numbers, isName); number != std::end(numbers)) {
            keep(*number->second, ParseFloat(value));
            // A Shininess that also parses as a whole number counts as hundredths: 80 becomes 0.8.
            // Other numbers stay as ParseFloat read them.
            if (name == "Shininess" && ParseInt(value)) shininess /= 100;
        } else if (name == "Rotation") {
            keep(rotation, ParseInt(value));
        } else if (name == "Mode") {
            mode = ParseBlendMode(value);
        } else if (name == "Color") {
            color = ParseHexColor(value);
        } else if (name == "NoTiling") {
            noTiling = EqualIgnoringCase(Trimmed(value), "true");
        } else if (name == "Tags") {
            roomType = ToLower(value);
        }
        // Stands apart from the chain above because the two tilings are needed twice: as parsed
        // numbers in their fields and as raw text among the render attributes. Type goes to the
        // render attributes alone.
        if (name == "Type" || name == "ModelBumpHTiling" || name == "ModelBumpVTiling")
            renderAttributes.Set(name, value);
    }
    if (entity.IsItem() && HasTexture()) {
        SetTiling(entity.tiling);
        SetOffset(entity.offset);
    }
    // The id leads the collection: id "oak" with the collection "Floors" gives "oak/Floors", and
    // without a collection just "oak". An entity without an id keeps what the attribute said.
    if (!entity.id.empty()) collection = TextOf(collection).empty() ? entity.id : entity.id + "/" + *collection;
    // Paths are written relative to the entity, so they are resolved through it. This has to
    // follow the loop, which sets them; absent ones stay absent.
    for (auto* path : {&texturePath, &bumpPath, &modelBumpPath})
        if (*path) *path = entity.ResolveFilePath(**path);
}

std::vector<Ref<MaterialData>> MaterialCatalog::GetMaterials(const std::string& query) {
    std::vector<Ref<MaterialData>> materials;
    // Hidden is compared in lower case, so "True" hides an entity too. An unknown query gives an
    // empty list.
    if (const Ref<Entity> list = EntityStorage::Instance().Get(query))
        for (const Ref<Entity>& entity : list->FindMaterialOrFurniture())
            if (ToLower(entity->attributes.Get("Hidden")) != "true") materials.push_back(Make<MaterialData>(*entity));
    return materials;
}

Ref<MaterialData> MaterialCatalog::FindMaterial(const std::pair<std::string, std::string>& pathAndName) {
    const auto& [path, name] = pathAndName;
    const Ref<Entity> list = path.empty() ? nullptr : EntityStorage::Instance().Get(path);
    // Returning for a list without finishes also keeps the front() at the end valid.
    if (!list || list->FindMaterialOrFurniture().empty()) return {};
    // The order of the list decides, not the kind of match: an early entity with a fitting caption
    // wins over a later one with a fitting id.
    for (const Ref<Entity>& entity : list->FindMaterialOrFurniture())
        if (entity->id == name || entity->attributes.Get("Id") == name || entity->caption == name)
            return Make<MaterialData>(*entity);
    ErrorHelper::LogError(Concat("Unable to find material by name: ", name, " in ", path));
    return Make<MaterialData>(*list->FindMaterialOrFurniture().front());
}

Ref<MaterialData> MaterialCatalog::CreateMaterialById(const std::string& textureId) {
    EntityStorage& storage = EntityStorage::Instance();
    // A slash marks a path, which the storage can be asked for directly even if the id mapping
    // lacks it. Anything else, and a direct question without an answer, is looked up under
    // Textures/furniture.
    const bool isKnown = EntityStorage::IdMapping().Has(textureId) || Contains(textureId, "/");
    Ref<Entity> entity = isKnown ? storage.Get(textureId) : nullptr;
    if (!entity) entity = storage.Get("Textures/furniture", textureId);
    if (!entity) return {};
    // With several children the record is made from the list entity itself, not from one of them;
    // the warning tells of it.
    if (entity->Children().size() > 1) Log::Warning(Concat(textureId, " is a list of finishes, not one"));
    return Make<MaterialData>(entity->Children().size() == 1 ? *entity->Children()[0] : *entity);
}

bool MaterialCatalog::IsSky(const Ref<MaterialData>& finish) {
    return finish && Resources::Normalized(TextOf(finish->texturePath)).starts_with("textures/sky/");
}

}  // namespace document
