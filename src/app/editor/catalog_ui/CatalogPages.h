#pragma once

#include <optional>
#include <string>
#include <vector>

#include "app/ui/commands/ViewSelectorCommand.h"
#include "app/ui/widgets/View.h"
#include "document/catalog/CategoryInfo.h"
#include "document/catalog/FurnitureVariationInfo.h"

namespace app {

using namespace document;

// Builds the pages that the catalog's panel shows, and finds the lists in them. A page costs little until it is shown.
// Whoever asks for one disposes it.
class CatalogPages {
public:
    using Tags = std::vector<std::string>;
    using Path = std::vector<Ref<View>>;

    // Its categories, its items, or tabs where several kinds belong together. `furnitureTags`: those of the item for
    // which it is opened, in place of its own.
    static Ref<View> GetCategoryView(const Ref<CategoryInfo>& category, const std::optional<Tags>& furnitureTags = {});
    // False for a category that leads nowhere, such as the new items when none is new.
    static bool HasPage(const CategoryInfo& category);
    // From the first page down to the category of these tags; empty when there is none.
    static Path GetViewPathByTags(const Tags& furnitureTags, bool fullMatch);
    // One list of furniture under a title.
    static Ref<View> GetListView(const document::Caption& caption, const Ref<ListCommand>& list,
                                 const Ref<CategoryInfo>& category = nullptr);
    // What a cabinet is made of, as a shop sells it.
    static Ref<View> GetCabinetPartsView(const FurnitureVariationInfo& cabinet);

    // The strip of tabs on a page, or none. The page keeps it.
    static Ref<ViewSelectorCommand> GetTabsFromView(const Ref<View>& view);
};

}  // namespace app
