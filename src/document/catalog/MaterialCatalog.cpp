#include "document/catalog/MaterialCatalog.h"

#include "document/catalog/EntityStorage.h"
#include "document/core/ErrorHelper.h"
#include "engine/base/Log.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"

namespace document {

std::vector<Ref<MaterialData>> MaterialCatalog::GetMaterials(const std::string& query) {
    std::vector<Ref<MaterialData>> materials;
    if (const Ref<Entity> list = EntityStorage::Instance().Get(query))
        for (const Ref<Entity>& entity : list->FindMaterialOrFurniture())
            if (ToLower(entity->attributes.Get("Hidden")) != "true") materials.push_back(Make<MaterialData>(*entity));
    return materials;
}

Ref<MaterialData> MaterialCatalog::FindMaterial(const std::pair<std::string, std::string>& pathAndName) {
    const auto& [path, name] = pathAndName;
    const Ref<Entity> list = path.empty() ? nullptr : EntityStorage::Instance().Get(path);
    if (!list || list->FindMaterialOrFurniture().empty()) return {};
    for (const Ref<Entity>& entity : list->FindMaterialOrFurniture())
        if (entity->id == name || entity->attributes.Get("Id") == name || entity->caption == name)
            return Make<MaterialData>(*entity);
    ErrorHelper::LogError(Concat("Unable to find material by name: ", name, " in ", path));
    return Make<MaterialData>(*list->FindMaterialOrFurniture().front());
}

Ref<MaterialData> MaterialCatalog::CreateMaterialById(const std::string& textureId) {
    EntityStorage& storage = EntityStorage::Instance();
    const bool isKnown = EntityStorage::IdMapping().Has(textureId) || Contains(textureId, "/");
    Ref<Entity> entity = isKnown ? storage.Get(textureId) : nullptr;
    if (!entity) entity = storage.Get("Textures/furniture", textureId);
    if (!entity) return {};
    if (entity->Children().size() > 1) Log::Warning(Concat(textureId, " is a list of finishes, not one"));
    return Make<MaterialData>(entity->Children().size() == 1 ? *entity->Children()[0] : *entity);
}

}  // namespace document
