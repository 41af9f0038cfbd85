#pragma once

#include "app/editor/styles/ModularStyles.h"
#include "document/model/RoomStyles.h"

namespace app {

// The styles of a project's cabinets and modular sofas. Each session has its own.
class ModularFurnitureController {
public:
    // None while no project is open.
    static ModularFurnitureController* OfSession();
    // For questions to the catalog, which need no project.
    static ModularFurnitureController& Instance();

    BaseCabinetStyleController baseCabinets;
    CountertopStyleController countertop;
    FramesStyleController frames;
    WallCabinetStyleController wallCabinets;
    VallentunaController vallentuna;

    // The style that the part belongs to; without a part, that of the fronts or the fabric. None for other items.
    BaseModularStyleController* GetModularStyleController(const FurnitureInfo& item,
                                                          const FurnitureMaterialCategory* category = nullptr);

    // ---- Filters for the catalog ----
    // Cabinets with the room's fronts and a white frame. `disableCabinetBackward` leaves out the filter on the
    // cabinet's own caption, which only old cabinets have.
    VariationFilters GetDefaultCabinetFilter(BaseModularStyleController& cabinetStyle, bool disableCabinetBackward);
    // In which a modular item is listed; none for any other, and without a project.
    static std::optional<VariationFilters> GetModularFilter(const FurnitureInfo& item);
    // The frame and fronts that a cabinet has; empty for anything else.
    static VariationFilters GetFilterByFurniture(const Furniture& furniture, bool isBackward);

    // What to make a new item from: the variation itself, or a copy with the room's worktop and fronts of one's own.
    static Ref<FurnitureVariationInfo> ProcessCreatedVariationInfo(Ref<FurnitureVariationInfo> variation);
    static RoomStyles GetFacadeStyle(const std::string& colorCaption);
};

}  // namespace app
