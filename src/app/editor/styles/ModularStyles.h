#pragma once

#include "app/editor/styles/BaseModularStyleController.h"

namespace app {

// The fronts of base and high cabinets. It is read from a base cabinet where there is one.
class BaseCabinetStyleController final : public BaseModularStyleController {
public:
    BaseCabinetStyleController();
    static int BaseCabinetOrder(const FurnitureInfo& item);
    bool Supports(const FurnitureVariationInfo& variation) const override { return variation.item->IsBaseCabinet(); }
    std::optional<Items> GetAllFurniture() override;
};

// The fronts of wall cabinets.
class WallCabinetStyleController final : public BaseModularStyleController {
public:
    WallCabinetStyleController();
    bool Supports(const FurnitureVariationInfo& variation) const override { return variation.item->IsWallCabinet(); }
};

// The frames of all cabinets; while an item is selected, of those of its kind.
class FramesStyleController final : public BaseModularStyleController {
public:
    FramesStyleController();
    bool Supports(const FurnitureVariationInfo& variation) const override;
};

// Worktops. They can be of any stone, wood or tile, so they are no variations of the catalog: the finish is written
// into the module.
class CountertopStyleController final : public BaseModularStyleController {
public:
    CountertopStyleController();
    bool Supports(const FurnitureVariationInfo& variation) const override { return variation.item->IsCountertop(); }

    // These change a variation in place: never one of the catalog.
    // Gives it the room's worktop.
    void ApplyMaterial(FurnitureVariationInfo& variation);
    // A pattern that repeats within half a metre is made a metre wide, unless somebody has typed its size.
    static void SetCountertopMaterial(FurnitureVariationInfo& variation, Ref<MaterialData> material);
    // One that was a worktop before, as it is.
    static void KeepCountertopMaterial(FurnitureVariationInfo& variation, const Ref<MaterialData>& material);
    static Ref<MaterialData> GetCountertopMaterial(const FurnitureVariationInfo& variation);
    // A variation that was read from the catalog again gets back the worktop that its element holds.
    static Ref<FurnitureVariationInfo> ProcessDeserializedVariationInfo(Ref<FurnitureVariationInfo> variation,
                                                                        pugi::xml_node node);

private:
    Materials LoadVariationMaterials() const override;
    void ApplyMaterial(const Ref<Furniture>& furniture, const Ref<MaterialData>& material) override;
};

// The fabric of a modular sofa: always of the selected one alone.
class VallentunaController final : public BaseModularStyleController {
public:
    VallentunaController();
    std::optional<Items> GetAllFurniture() override;
};

}  // namespace app
