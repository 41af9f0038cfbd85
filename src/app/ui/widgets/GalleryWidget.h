#pragma once

#include "app/ui/commands/TagsFilter.h"
#include "app/ui/gallery/GalleryController.h"
#include "app/ui/gallery/UITileGallery.h"
#include "app/ui/widgets/Widget.h"
#include "document/catalog/CategoryInfo.h"

namespace app {

// A list with the strip that filters it, where it has one: tabs when the filter's items are tabs, else a gallery of its
// own. The strip stands above the list in the same container, which arranges its children in a column.
class GalleryWidget : public Widget {
public:
    struct Settings {
        bool isVertical = true;
        float height = 0;  // of a horizontal one; 0: as its container says
        bool showBackground = true, showScrollbar = true, showFilters = true;
        Ref<document::CategoryInfo> category;  // what the list shows, for the gaps between the filters
    };
    explicit GalleryWidget(Ref<ListCommand> command) : GalleryWidget(std::move(command), Settings()) {}
    GalleryWidget(Ref<ListCommand> command, Settings settings);

    // The last list of a panel's page, or none. The page keeps it.
    static Ref<ListCommand> GetListCommandFromView(const Ref<Widget>& view);

    const Ref<TagsFilter>& Command() const { return command_; }
    UITileGallery* Gallery() const { return gallery_.Get(); }
    void Show(Rectangle& container) override;
    void Dispose() override;

protected:
    std::string TemplateName() const override { return "Galleries/filters-gallery-container"; }
    void Load(Rectangle& instance) override;
    void Unload() override;
    Rectangle* GetWidgetsContainer(const Widget& /*widget*/) const override { return Container(); }

private:
    void AddFilterStrip(const Ref<ListCommand>& filter);

    Settings settings_;
    Ref<TagsFilter> command_;
    Ref<GalleryController> controller_;
    WeakRef<UITileGallery> gallery_;
    Subscription filtering_;
};

}  // namespace app
