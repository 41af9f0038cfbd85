#pragma once

#include "app/ui/commands/TagsFilter.h"
#include "app/ui/toolbars/ToolbarButton.h"

namespace app {

// The strip of colour families above a palette. In the new look, choosing a family also chooses a colour of it.
class ColorTags final : public Tags {
public:
    void SetSelectedItem(Ref<GalleryItem> item) override;

protected:
    void Init() override;
};

}  // namespace app
