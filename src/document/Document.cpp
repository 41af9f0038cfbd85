/*
 * Fills the hooks of the model and of the catalog with functions from other folders, so that
 * furniture can be created by id, variations read from XML, and stored ids and paths corrected.
 */
#include "document/Document.h"

#include "document/catalog/CatalogServices.h"
#include "document/catalog/FurnitureCatalog.h"
#include "document/model/Furniture.h"
#include "document/model/ModelServices.h"
#include "document/storage/Backward.h"

namespace document {

void ConnectDocument() {
    auto& model = ModelServices::Instance();
    model.createFurniture.Set([](const std::string& id) -> Ref<Furniture> {
        const auto item = FurnitureCatalog::GetFurnitureById(id);
        // An unknown id gives an empty list and thus no furniture; a known one is made from its
        // first variation.
        const auto variations = item ? item->GetVariations() : FurnitureCatalog::Variations();
        return variations.empty() ? nullptr : variations[0]->CreateFurniture();
    });
    model.readVariation.Set(
        [](pugi::xml_node info) { return Ref<SerializableObjectBase>(FurnitureVariationInfo::Read(info)); });

    auto& catalog = CatalogServices::Instance();
    catalog.fixStoredVariation.Set(Backward::FixFurnitureVariationId);
    catalog.fixFurnitureId.Set(Backward::FixFurnitureId);
    catalog.fixMaterialPaths.Set(Backward::FixMaterialInfo);
}

}  // namespace document
