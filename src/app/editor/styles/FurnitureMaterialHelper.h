#pragma once

#include <string>
#include <vector>

#include "document/catalog/FurnitureVariationInfo.h"
#include "document/model/Furniture.h"
#include "engine/scene/Renderers.h"

namespace app {

using namespace document;

class AbstractController;
class BaseModularStyleController;

// A part of an item that is repainted as one: the seat of a chair, the fronts of a cabinet.
struct FurnitureMaterialCategory {
    std::string title;                 // translated
    std::vector<std::string> forKeys;  // the material slots that it covers
    // Of a part that was found on the model: what it wears there, and the catalog id of the item or module that has it.
    Ref<engine::Material> sourceMaterial;
    std::string sourceFurnitureId;
};

// Reads and changes the finishes of an item's parts. Where a category may be none, the item's first slot is meant.
class FurnitureMaterialHelper {
public:
    using Category = FurnitureMaterialCategory;
    using Categories = std::vector<Category>;
    using Keys = std::vector<std::string>;

    static inline const Keys CubeKeys = {"back", "front", "right", "left", "top", "bottom"},
                             SloppedKeys = {"top", "left", "right", "back", "slope"};

    // ---- Parts: the largest first, those without a name last. No slot is in two of them ----
    // None for a cube or a sloped ceiling. Without a controller, the one that shows the item is asked.
    static Categories GetMaterialCategories(const Furniture& furniture, AbstractController* controller = nullptr);
    // From the catalog's definition, the variation's finishes and the controller's model; the last two may be none.
    static Categories GetMaterialCategories(const FurnitureInfo& item, AbstractController* controller,
                                            const FurnitureVariationInfo* variation);
    // The first name of `defaultOrder` comes first however small it is; the others settle ties.
    static Keys GetMaterialNamesSortedByVolume(const SceneObject& model, const Keys& defaultOrder);
    // Metres: the diagonal of the box around all, or the sum of their own where that is less.
    static float GetVolume(const std::vector<const Renderer*>& renderers);

    // ---- Reading ----
    static Ref<MaterialData> GetMaterial(const FurnitureVariationInfo& variation, const Category* category);
    // `isSlope`: the reveals of an opening.
    static Ref<MaterialData> GetMaterial(const Furniture& furniture, const Category* category,
                                         bool ignoreCategorySourceMaterial, bool isSlope);
    // What isn't furniture has one finish.
    static Ref<MaterialData> GetMaterial(const DomainObject* object, const Category* category);
    // Of the variation or, depth first, of its modules; with a tag only of those whose item has it.
    static Ref<MaterialData> GetModuleFurnitureMaterial(const FurnitureVariationInfo& variation,
                                                        const Category& category, const std::string& searchFilterTag);
    static bool IsCustom(const FurnitureVariationInfo* variation);

    // ---- Changing the open project, in one undo step. Furniture is replaced, and the selection follows ----
    // With `useModularController` a part that belongs to a style is left to that.
    static void SetMaterial(Ref<Furniture> furniture, const Ref<MaterialData>& value, bool useModularController,
                            const Category* category, bool isSlope);
    static void SetMaterial(const Ref<DomainObject>& object, const Category* category, const Ref<MaterialData>& value);

    // ---- Variations of one's own ----
    static Ref<FurnitureVariationInfo> CreateCustomMaterialVariation(const FurnitureVariationInfo& variation,
                                                                     const Ref<MaterialData>& value,
                                                                     BaseModularStyleController* cabinetStyle,
                                                                     const Category* category);
    // In place: never for one of the catalog.
    static void SetCustomMaterial(FurnitureVariationInfo& variation, const Ref<MaterialData>& value,
                                  const Category* category, BaseModularStyleController* cabinetStyle);
    // Gives the finish to the variation and its modules, as far as they have the part and the tag. Answers with the
    // variation to use: a custom copy where its own slots changed, unless `forceModifyCurrent`.
    static Ref<FurnitureVariationInfo> CreateCustomMaterialModuleVariation(Ref<FurnitureVariationInfo> variation,
                                                                           const Ref<MaterialData>& value,
                                                                           const Category& category,
                                                                           const std::string& searchFilterTag,
                                                                           bool forceModifyCurrent);
    // `target`, or a copy of it with what `source` knows of the model's geometry: relief, holes, transparency.
    static Ref<MaterialData> RestoreModelGeometryTextures(const Ref<MaterialData>& target,
                                                          const Ref<MaterialData>& source, bool force = false);
};

}  // namespace app
