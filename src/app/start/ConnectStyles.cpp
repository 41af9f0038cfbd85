/*
 * Lends functions of the furniture and style controllers to the catalog and to the code for old
 * projects, through hooks on CatalogServices and Backward.
 */
#include "app/editor/furniture/DraggableFurnitureController.h"
#include "app/editor/styles/ModularFurnitureController.h"
#include "app/start/Connect.h"
#include "document/catalog/CatalogServices.h"
#include "document/storage/Backward.h"

namespace app {

void ConnectStyles() {
    auto& catalog = CatalogServices::Instance();
    catalog.modularFilter.Set(
        [](Ref<FurnitureInfo> item) { return ModularFurnitureController::GetModularFilter(*item); });
    catalog.restoreCountertop.Set(CountertopStyleController::ProcessDeserializedVariationInfo);
    catalog.restoreModelGeometryTextures.Set([](Ref<MaterialData> finish, Ref<MaterialData> own) {
        return FurnitureMaterialHelper::RestoreModelGeometryTextures(finish, own);
    });
    Backward::GetFilterByFurniture.Set([](const Furniture& cabinet) {
        // The information is checked first, so a cabinet without any counts as not old instead of
        // being dereferenced.
        const bool isOld = cabinet.Info() && Backward::RequireKitchenBackward(cabinet.Info()->item.Get());
        return ModularFurnitureController::GetFilterByFurniture(cabinet, isOld);
    });
    Backward::CopyCountertop.Set([](FurnitureVariationInfo& from, FurnitureVariationInfo& to) {
        // The target comes first in this call: the material is read from the first variation and
        // set on the second.
        CountertopStyleController::SetCountertopMaterial(to, CountertopStyleController::GetCountertopMaterial(from));
    });
    Backward::SlotsOfParts.Set([](const Furniture& item) {
        std::vector<std::vector<std::string>> parts;
        auto* shown = AbstractController::For<DraggableFurnitureController>(&item);
        // Gives one list of keys for each material category, in the order the categories come, so
        // an index in the result matches that of the category.
        for (auto& part : FurnitureMaterialHelper::GetMaterialCategories(item, shown)) parts.push_back(part.forKeys);
        return parts;
    });
}

}  // namespace app
