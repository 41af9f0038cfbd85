#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include <pugixml.hpp>

#include "document/catalog/VariationFilter.h"
#include "document/catalog/VariationMaterialInfo.h"
#include "engine/base/Event.h"

namespace document {

class Blueprint;
class Furniture;
class FurnitureInfo;
class Level;
class Plinth;
class Project;
class WallSide;

// All that keeps older documents readable. A repair changes only what is out of date, so most of them run on every
// document.
class Backward {
public:
    using MaterialMap = VariationMaterialInfo::MaterialMap;

    // ---- While elements are read; each when its values are set ----
    static void FixMaterialData(MaterialData& material);
    // Older documents give that colour to what has none. Today it is one that somebody has chosen: without a colour,
    // furniture shows its own finish.
    static void FixDefaultColor(MaterialData& material, pugi::xml_node node);
    // A face always has a plinth and a ceiling moulding, if only hidden ones.
    static void FixWallSide(WallSide& side);
    static void FixPlinthMaterial(Plinth& plinth);
    // A plan picture from before pictures had a catalog variation.
    static void FixBlueprint(Blueprint& blueprint, pugi::xml_node node);
    // A placed item that has its variation.
    static void FixFurniture(Furniture& furniture, bool isOnFloor);

    // ---- Catalog items that moved ----
    // Before a variation's ids are read: one that shows the user's own pictures is a custom one.
    static void FixFurnitureVariationId(pugi::xml_node variation);
    // Today's id of an item; `variation` helps when none was stored.
    static std::string FixFurnitureId(std::string furnitureId, pugi::xml_node variation);
    // Paths below the folder that the item had, when it was saved under `furnitureId`, move to its present one.
    static void FixMaterialInfo(MaterialMap& materials, std::string_view furnitureId,
                                std::string_view currentFurnitureId);
    // Slots that a few models no longer have.
    static bool IsRenamedMaterial(std::string_view slot, std::string_view modelId);
    // Once one finish stood for all parts of an item: each slot gets its own.
    static void FixCustomMaterials(Furniture& furniture);
    // Filled by who knows the shown models: the slots of each part of the item.
    static inline auto& SlotsOfParts =
        *new Hook<std::vector<std::vector<std::string>>(const Furniture& item)>("Backward::SlotsOfParts");

    // ---- Kitchen cabinets from before doors, frames and worktops were chosen one by one ----
    static bool RequireKitchenBackward(const FurnitureInfo* item);
    // What the colours of such a cabinet are called today.
    static VariationFilters GetBackwardVariationFilter(const FurnitureInfo& item);
    // Filled by the editor of kitchens: the finishes that the cabinet has now, as filters.
    static inline auto& GetFilterByFurniture =
        *new Hook<VariationFilters(const Furniture& cabinet)>("Backward::GetFilterByFurniture");
    static inline auto& CopyCountertop =
        *new Hook<void(FurnitureVariationInfo& from, FurnitureVariationInfo& to)>("Backward::CopyCountertop");

    // ---- Whole documents ----
    // All that is placed: first on the floors and ceilings of the rooms, then on the faces of the walls, each opening
    // followed by its curtain, each face by its plinth and its ceiling moulding.
    static void WalkFurniture(const Level& level, const std::function<void(Furniture&)>& visit,
                              bool floorsAndCeilings = true, bool walls = true);
    // Documents up to revision 6 hold one room and its faces instead of a building.
    static Ref<Level> CreateLevelFromRoom(pugi::xml_node document, Project& project);
    // The room and the project get that type; a suggested one for an empty text, the default one for an unknown.
    static void SetRoomTypeForFloorplan(Project& project, Level& level, std::string roomType);
    // By what stands in the room; empty when that could be several.
    static std::string SuggestRoomType(const std::vector<const Furniture*>& roomFurniture);
    // Projects of the gallery up to revision 6 take the first type that the server knows them under.
    static void FixRoomTypeForOnlineProject(Project& project, const std::vector<std::string>& serverRoomTypes,
                                            bool useProjectRoomType);
    // Walls on one line that overlap: one end moves, so that they meet.
    static void CorrectMagnetsIgnore(Project& project);

private:
    static void FixKitchenCabinets(Furniture& furniture);
};

}  // namespace document
