#pragma once

#include "app/editor/catalog_ui/AddOrReplaceFurnitureList.h"

namespace app {

// The catalog's curtains. In the sheet of similar items a choice hangs them on the selected window or door; in the
// catalog it opens their own sheet.
class ReplaceCurtains final : public AddOrReplaceFurnitureList {
public:
    ReplaceCurtains();

    Ref<FurnitureVariationInfo> Value() override;
    void SetValue(Ref<FurnitureVariationInfo> value) override;

    // For the hint about the whole room.
    static inline auto& Hung = *new Event<>();

private:
    void OnSelectionChanged() override;
    // The selected curtains, or those of the selected window or door.
    Ref<Furniture> Hanging();
};

// Gives the clicked curtains to all windows of the viewed room, or to all its doors and arches where they hang on one.
// A window without curtains takes all away. One undo step.
class ReplaceAllCurtains final : public DomainCommand {
public:
    void Click() override;
};

}  // namespace app
