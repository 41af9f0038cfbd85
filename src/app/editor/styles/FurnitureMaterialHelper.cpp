/*
 * Reads and writes the finishes in an item's slots, where a category stands for one part and names
 * its slots. Reading looks into the item's own slots, then those of its modules, then at the
 * material found on the model. SetMaterial either hands the finish to the style that owns the part
 * or builds a repainted copy of the variation and replaces the furniture with one made from it. To
 * reach slots in nested modules, SetCustomMaterial and CreateCustomMaterialModuleVariation call
 * each other.
 */
#include "app/editor/styles/FurnitureMaterialHelper.h"

#include <algorithm>

#include "app/editor/furniture/DraggableFurnitureController.h"
#include "app/editor/furniture/ProjectHelper.h"
#include "app/editor/styles/ModularFurnitureController.h"
#include "document/furnishing/LevelFurniture.h"
#include "document/model/Opening.h"

namespace app {

namespace {

using Helper = FurnitureMaterialHelper;

bool IsMeant(const FurnitureVariationInfo& variation, const std::string& tag) {
    return tag.empty() || std::ranges::count(variation.item->Tags(), tag);
}

// The first of the part's slots that the variation has.
const Ref<MaterialData>* FindSlot(const FurnitureVariationInfo& variation, const Helper::Category& category) {
    for (const std::string& key : category.forKeys)
        if (const auto* slot = variation.MaterialInfo().Materials().Find(key)) return slot;
    return nullptr;
}

// The catalog isn't asked again for a module that is known: it would answer without the module's own finishes.
Ref<FurnitureVariationInfo> VariationOf(ModuleInfo& module) {
    return module.GetCachedVariation() ? module.GetCachedVariation() : module.GetVariation();
}

// A part that the catalog names lacks the module in which it lies; the same part on the selected model has it.
Helper::Category WithSource(Helper::Category category, const FurnitureVariationInfo& variation) {
    auto* shown = category.sourceFurnitureId.empty() ? ProjectHelper::GetFurnitureController(variation) : nullptr;
    if (!shown) return category;
    for (const auto& other : Helper::GetMaterialCategories(shown->Item(), shown))
        if (std::ranges::find_first_of(other.forKeys, category.forKeys) != other.forKeys.end()) {
            category.sourceFurnitureId = other.sourceFurnitureId;
            break;
        }
    return category;
}

void WriteSlots(FurnitureVariationInfo& variation, const Ref<MaterialData>& value, const Helper::Category* category) {
    auto& slots = variation.MaterialInfo().Materials();
    const auto write = [&](Ref<MaterialData>& slot) { slot = Helper::RestoreModelGeometryTextures(value, slot); };
    // Without a part only the first slot is painted. With one, all of its slots that are there; if
    // none is, the modules are searched where the item has modular thumbnails, and otherwise the
    // slots are created.
    if (!category || category->forKeys.empty()) {
        if (!slots.IsEmpty()) write(slots.begin()->second);
    } else if (FindSlot(variation, *category)) {
        for (const std::string& key : category->forKeys)
            if (auto* slot = slots.Find(key)) write(*slot);
    } else if (variation.item->HasModularThumbnails()) {
        const auto part = WithSource(*category, variation);
        // The caller keeps its own reference to `variation`, so a copy returned here would be
        // lost; that is why the two are compared.
        if (Helper::CreateCustomMaterialModuleVariation(&variation, value, part, "", false).Get() != &variation)
            Log::Error("Module variation is customized, but was not used");
    } else {
        for (const std::string& key : category->forKeys) slots.Set(key, value);
    }
}

}  // namespace

// ---- Reading ----

Ref<MaterialData> Helper::GetMaterial(const FurnitureVariationInfo& variation, const Category* category) {
    if (!category) return {};
    if (const auto* slot = FindSlot(variation, *category); slot && *slot) return *slot;
    return category->sourceMaterial ? Make<MaterialData>(category->sourceMaterial) : nullptr;
}

Ref<MaterialData> Helper::GetMaterial(const Furniture& furniture, const Category* category,
                                      bool ignoreCategorySourceMaterial, bool isSlope) {
    const FurnitureVariationInfo* variation = furniture.Info();
    if (const auto* opening = dynamic_cast<const Opening*>(&furniture)) {
        if (isSlope) return opening->SlopesMaterial();
        if (variation && variation->item->IsNiche()) return opening->Material();
    }
    if (!variation) return furniture.Material();

    if (category) {
        // What the catalog or the person chose has a name and a size, which the model's material has lost.
        auto holders = variation->moduleInfo->GetModuleLayout();
        // The item itself is asked before its modules. The cast only fits it into the list;
        // nothing is written through it.
        holders.insert(holders.begin(), const_cast<FurnitureVariationInfo*>(variation));
        for (const auto& holder : holders)
            if (const auto* slot = FindSlot(*holder, *category); slot && *slot) return *slot;
        if (category->sourceMaterial && !ignoreCategorySourceMaterial) return GetMaterial(*variation, category);
        if (!category->forKeys.empty()) Log::Warning("Unable to find material: " + Join(category->forKeys, ","));
    }
    // Also reached when the part wasn't found: the answer is then the first slot's finish,
    // whichever part that belongs to.
    const auto& slots = variation->MaterialInfo().Materials();
    return slots.IsEmpty() ? nullptr : slots.begin()->second;
}

Ref<MaterialData> Helper::GetMaterial(const DomainObject* object, const Category* category) {
    if (const auto* furniture = dynamic_cast<const Furniture*>(object))
        return GetMaterial(*furniture, category, false, false);
    return object ? object->Material() : nullptr;
}

Ref<MaterialData> Helper::GetModuleFurnitureMaterial(const FurnitureVariationInfo& variation, const Category& category,
                                                     const std::string& searchFilterTag) {
    // The item goes before its modules, and these depth first. A slot without a finish ends the
    // search in its own branch, but the caller goes on to the next module.
    if (IsMeant(variation, searchFilterTag))
        if (const auto* slot = FindSlot(variation, category)) return *slot;
    for (const auto& [name, module] : variation.moduleInfo->modules)
        if (const auto part = VariationOf(*module))
            if (auto found = GetModuleFurnitureMaterial(*part, category, searchFilterTag)) return found;
    return {};
}

bool Helper::IsCustom(const FurnitureVariationInfo* variation) {
    return variation && Contains(variation->UniqueId(), FurnitureVariationInfo::CustomId);
}

// ---- Changing the project ----

void Helper::SetMaterial(Ref<Furniture> furniture, const Ref<MaterialData>& value, bool useModularController,
                         const Category* category, bool isSlope) {
    if (!value) return;
    const auto opening = furniture.As<Opening>();
    if (opening && isSlope) return opening->SetSlopesMaterial(value);
    const FurnitureInfo* item = CatalogItemOf(*furniture);
    if (!item) return;
    if (item->IsNiche()) return furniture->SetMaterial(value);

    auto* styles = ModularFurnitureController::OfSession();
    BaseModularStyleController* style = styles ? styles->GetModularStyleController(*item, category) : nullptr;
    // A variation without an id makes this a request for all furniture in view. Otherwise the
    // style goes by the selection and not by `furniture`. It replaces the items itself, so nothing
    // below runs.
    if (style && useModularController)
        return style->Request([&] { style->SetMaterialData(value); }, furniture->Info()->id.empty());

    const auto variation = CreateCustomMaterialVariation(*furniture->Info(), value, style, category);
    const auto painted = variation->CreateFurniture();
    // The slopes' finish is kept on the opening and not in the variation, so it has to be copied
    // over or the replacement would lose it.
    if (const auto paintedOpening = painted.As<Opening>(); opening && paintedOpening)
        paintedOpening->SetSlopesMaterial(Clone(opening->SlopesMaterial()));
    if (item->IsCube() || item->IsSloppedCeiling()) {
        for (const std::string& key : item->IsCube() ? CubeKeys : SloppedKeys)
            painted->Info()->MaterialInfo().Materials().Set(key, Clone(value));
        painted->SetMaterial(value);
    }
    ProjectHelper::ReplaceFurniture(furniture, painted);
}

void Helper::SetMaterial(const Ref<DomainObject>& object, const Category* category, const Ref<MaterialData>& value) {
    if (!value || !object) return;
    if (value->IsEmpty()) value->color = Color(1, 1, 1);
    if (const auto furniture = object.As<Furniture>()) SetMaterial(furniture, value, true, category, false);
    else object->SetMaterial(value);
}

// ---- Variations ----

Ref<FurnitureVariationInfo> Helper::CreateCustomMaterialVariation(const FurnitureVariationInfo& variation,
                                                                  const Ref<MaterialData>& value,
                                                                  BaseModularStyleController* cabinetStyle,
                                                                  const Category* category) {
    const auto copy = Clone(variation);
    SetCustomMaterial(*copy, value, category, cabinetStyle);
    return copy;
}

void Helper::SetCustomMaterial(FurnitureVariationInfo& variation, const Ref<MaterialData>& value,
                               const Category* category, BaseModularStyleController* cabinetStyle) {
    if (!value) return;
    if (cabinetStyle) {
        cabinetStyle->SetFurnitureMaterial(variation, value, category);
        // A finish that the catalog offers leaves the variation its id, caption and price, though
        // its modules were repainted.
        if (!cabinetStyle->HasCustomColor()) return;
    } else {
        WriteSlots(variation, value, category);
    }
    // The custom id tells later calls that this is no catalog variation:
    // CreateCustomMaterialModuleVariation then writes to it without cloning, and IsCustom
    // recognizes it by the unique id.
    variation.id = FurnitureVariationInfo::CustomId;
    variation.SetUniqueId(FurnitureVariationInfo::CustomId);
    variation.caption = TextOf(value->caption);
    variation.SetPrice(0);
}

// Callers must go on with the result: it is the given variation if that could be changed in place,
// and otherwise a copy.
Ref<FurnitureVariationInfo> Helper::CreateCustomMaterialModuleVariation(Ref<FurnitureVariationInfo> variation,
                                                                        const Ref<MaterialData>& value,
                                                                        const Category& category,
                                                                        const std::string& searchFilterTag,
                                                                        bool forceModifyCurrent) {
    if (!value) return {};
    if (IsMeant(*variation, searchFilterTag))
        for (const std::string& key : category.forKeys) {
            // A variation takes part if it has the slot, or if it is the item in which the part
            // was found; in that case the slot is created.
            if (!variation->MaterialInfo().Materials().Has(key) && category.sourceFurnitureId != variation->item->id)
                continue;
            // Copied once at most: after the first key it has the custom id, and further keys are
            // written to the same copy.
            if (variation->id != FurnitureVariationInfo::CustomId && !forceModifyCurrent) {
                variation = Clone(variation);
                // Without the slot, WriteSlots could turn to its branch for modules, which calls
                // this method again.
                variation->MaterialInfo().Materials().Set(key, value);  // so that the copy finds it among its own slots
                SetCustomMaterial(*variation, value, &category, nullptr);
            }
            variation->MaterialInfo().Materials().Set(key, Clone(value));
        }
    for (const auto& [name, module] : variation->moduleInfo->modules) {
        // One that is read from the catalog just now may be shared.
        const auto part = module->GetCachedVariation() ? module->GetCachedVariation() : Clone(module->GetVariation());
        if (!part) continue;
        const auto used =
            CreateCustomMaterialModuleVariation(part, value, category, searchFilterTag, forceModifyCurrent);
        // A cached variation that was changed in place needs no setting. A new copy, or one just
        // read from the catalog, must be handed over or the change is lost.
        if (used != module->GetCachedVariation()) module->SetVariation(used);
    }
    return variation;
}

Ref<MaterialData> Helper::RestoreModelGeometryTextures(const Ref<MaterialData>& target, const Ref<MaterialData>& source,
                                                       bool force) {
    // With the same texture it is the model's own finish, as somebody has changed it.
    const bool isOther = target && source && target->texturePath != source->texturePath;
    // If either is null, `target` itself goes back and not a copy, as it does for equal textures
    // or a source whose id lacks "Model/". `force` lifts the last two tests but not the one for
    // null.
    if (!target || !source || (!force && (!isOther || !Contains(source->Id(), "Model/")))) return target;
    // One finish may go into many slots; the copy keeps the details of one slot out of the others.
    const auto result = Clone(target);
    // A bump texture that the new finish brings itself wins. Otherwise the old path goes over
    // together with its tiling.
    if (!TextOf(source->modelBumpPath).empty() && TextOf(result->modelBumpPath).empty()) {
        result->modelBumpPath = source->modelBumpPath;
        result->modelBumpHTiling = source->modelBumpHTiling;
        result->modelBumpVTiling = source->modelBumpVTiling;
    }
    if (source->mode) result->mode = source->mode;
    // A texture marked "[custom]" stops here, so it is never replaced by the model's below.
    if (TextOf(source->materialName).empty() || Contains(TextOf(result->texturePath), "[custom]")) return result;
    if (TextOf(result->materialName).empty()) result->materialName = source->materialName;
    // Such a material keeps the model's texture, tiling and offset, so the new finish shows only
    // in its other properties. The name can be read here because the line above has filled it if
    // it was empty.
    if (Contains(*result->materialName, "mtl_mesh")) {
        result->texturePath = source->texturePath;
        result->SetTiling(source->Tiling());
        result->SetOffset(source->Offset());
    }
    if (const std::string* type = source->renderAttributes.Find("Type")) result->SetType(*type);
    return result;
}

}  // namespace app
