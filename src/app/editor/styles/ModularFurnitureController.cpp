/*
 * Decides which style governs a cabinet, a sofa or one of its parts, builds the catalog filters
 * that go with it, and dresses new items in the project's finishes. Two sets of styles are in
 * play: the one kept on the open session, which knows the room's choices, and a process-wide one
 * used where the item itself holds the answer. Lookup by part goes through the slot names in each
 * style's traits, so those names and the order of the tests decide who gets a part.
 */
#include "app/editor/styles/ModularFurnitureController.h"

#include <algorithm>

#include "app/editor/session/ProjectController.h"
#include "document/furnishing/LevelFurniture.h"

namespace app {

using Styles = ModularFurnitureController;

// Created on first use and owned by the session's controller, so the pointer shouldn't be kept
// after the session goes. Callers have to handle null.
Styles* Styles::OfSession() {
    ProjectController* session = ProjectController::Instance();
    if (!session) return nullptr;
    if (!session->modularFurniture) session->modularFurniture = std::make_shared<Styles>();
    return session->modularFurniture.get();
}

Styles& Styles::Instance() {
    static auto* instance = new Styles();
    return *instance;
}

// Tries fronts, then worktop, then frames, and the first that covers the part wins. Without a part
// everything is covered, so a base cabinet gives its fronts at once.
BaseModularStyleController* Styles::GetModularStyleController(const FurnitureInfo& item,
                                                              const FurnitureMaterialCategory* category) {
    // One shared slot name is enough. A part with an empty `forKeys` is covered by no style.
    const auto covers = [&](const BaseModularStyleController& style) {
        return !category ||
               std::ranges::find_first_of(category->forKeys, style.traits.materialNames) != category->forKeys.end();
    };
    if (item.IsBaseCabinet() || item.IsWallCabinet()) {
        if (item.IsBaseCabinet() && covers(baseCabinets)) return &baseCabinets;
        if (item.IsWallCabinet() && covers(wallCabinets)) return &wallCabinets;
        if (covers(countertop)) return &countertop;
        return covers(frames) ? &frames : nullptr;
    }
    return item.IsModularSofa() && covers(vallentuna) ? &vallentuna : nullptr;
}

// Each tag is paired with one caption, and a filter for the default frame goes last. For base
// cabinets with `disableCabinetBackward`, the facade and high cabinet tags stay and "BaseCabinet"
// drops out: three filters with the frame's.
VariationFilters Styles::GetDefaultCabinetFilter(BaseModularStyleController& style, bool disableCabinetBackward) {
    // A tinted front keeps its shape, which goes by the name.
    const std::string worn = style.RequestValue([&] { return style.VariationCaption(); }, true);
    // A caption that none of the style's materials has gives way to the default one.
    const bool isNamed =
        std::ranges::any_of(style.GetVariationMaterials(), [&](const auto& each) { return each->caption == worn; });
    const std::string& caption = isNamed ? worn : style.traits.defaultVariationCaption;
    VariationFilters filters;
    for (const std::string& tag : style.traits.variationFilterSearchTags)
        if (!disableCabinetBackward || tag != style.traits.furnitureSearchTag) filters.push_back({{tag}, caption});
    filters.push_back({{frames.traits.moduleSearchTag}, frames.traits.defaultVariationCaption});
    return filters;
}

// An empty list and no value differ here: a modular sofa gets the empty list, an item that isn't
// modular gets no value.
std::optional<VariationFilters> Styles::GetModularFilter(const FurnitureInfo& item) {
    Styles* styles = OfSession();
    if (!styles) return {};
    if (item.IsBaseCabinet()) return styles->GetDefaultCabinetFilter(styles->baseCabinets, true);
    if (item.IsWallCabinet()) return styles->GetDefaultCabinetFilter(styles->wallCabinets, false);
    return item.IsModularSofa() ? std::optional(VariationFilters()) : std::nullopt;
}

// The check of the item's kind also guarantees that the second style below isn't null. A style
// that finds no material on the furniture adds no filter.
VariationFilters Styles::GetFilterByFurniture(const Furniture& furniture, bool isBackward) {
    const FurnitureInfo* item = CatalogItemOf(furniture);
    if (!item || (!item->IsBaseCabinet() && !item->IsWallCabinet())) return {};
    VariationFilters filters;
    for (auto* style :
         {static_cast<BaseModularStyleController*>(&Instance().frames), Instance().GetModularStyleController(*item)})
        if (const auto material = style->GetFurnitureMaterial(furniture, isBackward))
            style->SetFilterMaterial(filters, material.Get());
    return filters;
}

// The worktop goes first, so that the copy made for the fronts is taken from a variation that
// already has it. If neither step applies, the argument itself comes back.
Ref<FurnitureVariationInfo> Styles::ProcessCreatedVariationInfo(Ref<FurnitureVariationInfo> variation) {
    Styles* styles = OfSession();
    if (!styles) return variation;
    if (CountertopStyleController::GetCountertopMaterial(*variation)) {
        // `ApplyMaterial` writes in place, so it must get a copy and not the caller's variation.
        variation = Clone(variation);
        styles->countertop.ApplyMaterial(*variation);
    }
    if (auto* style = styles->GetModularStyleController(*variation->item))
        style->Request(
            [&] {
                if (!style->HasCustomColor() || !style->GetMaterialData()) return;
                const FurnitureMaterialCategory part{.forKeys = style->traits.materialNames};
                variation = FurnitureMaterialHelper::CreateCustomMaterialVariation(*variation, style->GetMaterialData(),
                                                                                   style, &part);
            },
            true);
    return variation;
}

// The series name may stand anywhere in the caption. Any other caption, an empty one included,
// counts as Contemporary.
RoomStyles Styles::GetFacadeStyle(const std::string& colorCaption) {
    for (const char* series : {"Bodbyn", "Flipstad", "Brokhult"})
        if (Contains(colorCaption, series)) return RoomStyles::Traditional;
    return RoomStyles::Contemporary;
}

}  // namespace app
