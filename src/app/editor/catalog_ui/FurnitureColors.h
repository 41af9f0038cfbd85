#pragma once

#include "app/editor/catalog_ui/SheetCommands.h"
#include "app/ui/commands/ListCommand.h"

namespace document {
class FurnitureVariationInfo;
}

namespace app {

// The "Color" button of an item. It leads from the colours that the catalog has of it, over its parts, to all finishes
// for one part. Cabinets get tabs for fronts, worktop and frames; doors and windows one for their reveals.
class FurnitureColors final : public ReplaceFurniture {
public:
    // With `allowShowElementsForCustomized`, an item that was repainted before begins at its parts.
    static void Show(const Ref<Furniture>& item, bool allowShowElementsForCustomized);
    // The colours of a variation: those of its style, where it is modular.
    static Ref<ListCommand> CreateVariationListCommand(const Ref<FurnitureVariationInfo>& variation,
                                                       bool showMoreColors);

    // It has several parts.
    static bool CanShowMaterialNames(const Furniture& item);
    static void ShowMaterialNames(const Ref<Furniture>& item);
    // The parts of the clicked item, or all finishes where it has only one; with `isSlope` those for its reveals.
    static void ShowElements(bool isSlope = false);
    // To the item's colours.
    static Ref<Command> BackCommand(const Ref<Furniture>& item);

    void Click() override;

private:
    void OnSelectionChanged() override;
    static void ShowMaterials(const Ref<Furniture>& item);
};

}  // namespace app
