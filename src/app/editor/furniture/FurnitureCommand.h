#pragma once

#include "app/ui/commands/DomainCommand.h"
#include "document/model/Furniture.h"

namespace document {
class FurnitureInfo;
}

namespace app {

// The base of the commands for the selected item. It is enabled for any item but the picture under the plan, and for a
// wall only when that stands by itself. Subclasses call its OnSelectionChanged() first, then decide whether they show.
class FurnitureCommand : public DomainCommand {
public:
    // What is selected, and what was touched for it: a window, and its curtain. None unless it is a Furniture.
    Ref<Furniture> furniture, clickedFurniture;

protected:
    void OnSelectionChanged() override;

    // None without an item, or while the catalog lacks it.
    static const FurnitureInfo* KindOf(const Ref<Furniture>& item);
    // A plinth or a ceiling moulding was touched.
    bool IsMoldingClicked() const;
    // Narrows when it is enabled, and shows it just then.
    void OfferIf(bool condition);
};

}  // namespace app
