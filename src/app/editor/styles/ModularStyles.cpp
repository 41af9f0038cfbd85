/*
 * Defines the concrete styles for fronts, frames, worktops and sofa fabric. Most of each is the
 * set of traits handed to the base class: slot names, search tags and a default caption; overrides
 * cover just what differs, such as the order of items or the dependence on the selection. Worktops
 * go their own way: a finish is sized in `SetCountertopMaterial`, then written by
 * `KeepCountertopMaterial`, while a stored one enters at the second step. Both write into the
 * variation they are given, so callers clone first.
 */
#include "app/editor/styles/ModularStyles.h"

#include <algorithm>

#include "app/editor/furniture/ProjectHelper.h"
#include "app/state/EditorHelper.h"
#include "document/catalog/MaterialCatalog.h"
#include "document/furnishing/LevelFurniture.h"

namespace app {

namespace {

// The worktop tag serves both to write a finish and to read it back, so the two uses must stay the
// same.
constexpr char kFacadeTag[] = "KitchenCabinetFacade", kCountertopModuleTag[] = "CountertopFrame";

// Built on first call and never destroyed, so it can be used whenever a style is constructed. The
// style's traits, reading, writing and restoring all take the slot names from here.
const FurnitureMaterialCategory& Worktop() {
    static const auto* part = new FurnitureMaterialCategory{.forKeys = {"tabletop", "tabletop1"}};
    return *part;
}

}  // namespace

// ---- Fronts and frames ----

BaseCabinetStyleController::BaseCabinetStyleController()
    : BaseModularStyleController({.furnitureSearchTag = "BaseCabinet",
                                  .thumbnailSearchTags = {"BaseCabinet", "Height90", "Depth38", "Width61"},
                                  .allVariationsSearchTag = {kFacadeTag, "Facade76x61"},
                                  .variationFilterSearchTags = {kFacadeTag, "BaseCabinet", "HighCabinet"}}) {}

// Lower numbers come first. "BaseCabinet" is tested before "HighCabinet", so an item with both
// tags counts as 1.
int BaseCabinetStyleController::BaseCabinetOrder(const FurnitureInfo& item) {
    return std::ranges::count(item.Tags(), "BaseCabinet") ? 1 : std::ranges::count(item.Tags(), "HighCabinet") ? 2 : 4;
}

// The sort is stable, so items of one rank keep the order the base class gave them: high, base A,
// base B becomes base A, base B, high. No value is passed on as it is.
std::optional<BaseModularStyleController::Items> BaseCabinetStyleController::GetAllFurniture() {
    auto items = BaseModularStyleController::GetAllFurniture();
    if (items)
        std::ranges::stable_sort(*items, {}, [](const auto& each) { return BaseCabinetOrder(*each->Info()->item); });
    return items;
}

WallCabinetStyleController::WallCabinetStyleController()
    : BaseModularStyleController({.furnitureSearchTag = "WallCabinet",
                                  .thumbnailSearchTags = {"WallCabinet", "Height76", "Depth38", "Width38"},
                                  .allVariationsSearchTag = {kFacadeTag, "Facade38x76"},
                                  .variationFilterSearchTags = {kFacadeTag, "WallCabinet"}}) {}

FramesStyleController::FramesStyleController()
    : BaseModularStyleController({.materialNames = {"karkas", "cokol"},
                                  .defaultVariationCaption = "White",
                                  .moduleSearchTag = "KitchenCabinetFrame",
                                  .allVariationsSearchTag = {"KitchenCabinetFrame", "Depth38", "Size101x30"}}) {}

// With a base cabinet selected, wall cabinets are refused, and the other way round. A selected
// item that is no cabinet, or has no catalog item, makes this false for everything; with no
// selection both kinds pass.
bool FramesStyleController::Supports(const FurnitureVariationInfo& variation) const {
    const FurnitureInfo& item = *variation.item;
    const auto selected = Selected();
    if (!selected) return item.IsBaseCabinet() || item.IsWallCabinet();
    const FurnitureInfo* like = CatalogItemOf(*selected);
    return like && (like->IsBaseCabinet() ? item.IsBaseCabinet() : like->IsWallCabinet() && item.IsWallCabinet());
}

// ---- Worktops ----

CountertopStyleController::CountertopStyleController()
    : BaseModularStyleController({.materialNames = Worktop().forKeys,
                                  .defaultVariationCaption = "Carrara White",
                                  .moduleSearchTag = kCountertopModuleTag},
                                 true) {}

// The choices come from texture folders, in the order listed: marble, granite, wood, tile.
BaseModularStyleController::Materials CountertopStyleController::LoadVariationMaterials() const {
    Materials all;
    for (const char* folder : {"floor/stone/marble", "floor/stone/granite", "furniture/wood", "floor/tile"})
        for (auto& material : MaterialCatalog::GetMaterials(Concat("Textures/", folder))) all.push_back(material);
    return all;
}

// The finish is set on a clone of the item's variation and a new piece of furniture takes the old
// one's place, so `furniture` is no longer the current one afterwards.
void CountertopStyleController::ApplyMaterial(const Ref<Furniture>& furniture, const Ref<MaterialData>& material) {
    const auto variation = Clone(*furniture->Info());
    SetCountertopMaterial(*variation, material);
    ProjectHelper::ReplaceFurniture(furniture, variation->CreateFurniture());
}

// The callback holds `variation` by reference and so must not outlive this call.
void CountertopStyleController::ApplyMaterial(FurnitureVariationInfo& variation) {
    Request([&] { SetCountertopMaterial(variation, GetMaterialData()); }, true);
}

// A width of 30 without tiling becomes 100 by 100; a width of 50 or more stays, and so does 30
// with a tiling set. The height is overwritten too, whatever it was. Null skips the sizing and is
// passed on.
void CountertopStyleController::SetCountertopMaterial(FurnitureVariationInfo& variation, Ref<MaterialData> material) {
    const bool isTyped = material && glm::length(material->Tiling()) > 0;
    if (material && material->width < 50 && !isTyped) {
        // The material may be in use elsewhere, so the new size goes on a copy.
        material = Clone(material);
        material->width = material->height = 100;
    }
    KeepCountertopMaterial(variation, material);
}

// `hasModule` is false just for a countertop item with empty module info, whose worktop is in its
// own slots and not in a tagged module.
void CountertopStyleController::KeepCountertopMaterial(FurnitureVariationInfo& variation,
                                                       const Ref<MaterialData>& material) {
    // A kitchen island is of one piece.
    const bool hasModule = !variation.moduleInfo->IsEmpty() || !variation.item->IsCountertop();
    // The last argument forces the change into `variation` itself, which is why the result can be
    // dropped.
    FurnitureMaterialHelper::CreateCustomMaterialModuleVariation(&variation, material, Worktop(),
                                                                 hasModule ? kCountertopModuleTag : "", true);
}

// `ProcessCreatedVariationInfo` takes a result from here as the sign that an item has a worktop to
// dress.
Ref<MaterialData> CountertopStyleController::GetCountertopMaterial(const FurnitureVariationInfo& variation) {
    return FurnitureMaterialHelper::GetModuleFurnitureMaterial(variation, Worktop(), kCountertopModuleTag);
}

// The first slot that the variation has and the node holds a material for decides; if there is
// none, the argument comes back uncloned. The finish is kept without sizing, so a stored width of
// 30 stays 30 on loading.
Ref<FurnitureVariationInfo> CountertopStyleController::ProcessDeserializedVariationInfo(
    Ref<FurnitureVariationInfo> variation, pugi::xml_node node) {
    for (const std::string& key : Worktop().forKeys) {
        if (!variation->MaterialInfo().Materials().Has(key)) continue;
        const auto stored = VariationMaterialInfo::GetMaterialFromNode(node).Get(key);
        if (!stored) continue;
        variation = Clone(variation);
        KeepCountertopMaterial(*variation, stored);
        // One write is made for the whole worktop part, which names both slots, so the second key
        // needs no turn of its own.
        break;
    }
    return variation;
}

// ---- Sofas ----

VallentunaController::VallentunaController()
    : BaseModularStyleController({.materialNames = {"fabric"},
                                  .defaultVariationCaption = "Murum beige",
                                  .moduleSearchTag = "SofaModule",
                                  .furnitureSearchTag = "CollectionVallentuna",
                                  .allVariationsSearchTag = {"SofaModule", "SofaPillow"}}) {}

// No selection object gives no value, while a selection that isn't a modular sofa gives an empty
// list.
std::optional<BaseModularStyleController::Items> VallentunaController::GetAllFurniture() {
    if (!EditorHelper::Selection()) return {};
    const auto selected = Selected();
    const FurnitureInfo* item = selected ? CatalogItemOf(*selected) : nullptr;
    return item && item->IsModularSofa() ? Items{selected} : Items();
}

}  // namespace app
