/*
 * Wraps a list command in a TagsFilter and, where that has a filter, adds a strip for it to the
 * child widgets at construction. Load builds the tile gallery on the instance, with a controller
 * between it and command_; Unload ends the subscription and the controller. A strip can be a
 * gallery of this same class, lying flat, hence the two branches in Load.
 */
#include "app/ui/widgets/GalleryWidget.h"

#include "app/ui/toolbars/TabItem.h"
#include "app/ui/widgets/TabsWidget.h"
#include "app/ui/widgets/View.h"
#include "engine/canvas/Layout.h"

namespace app {

GalleryWidget::GalleryWidget(Ref<ListCommand> command, Settings settings)
    : settings_(std::move(settings)), command_(Make<TagsFilter>(std::move(command))) {
    if (command_->filter && settings_.showFilters) AddFilterStrip(command_->filter);
}

void GalleryWidget::AddFilterStrip(const Ref<ListCommand>& filter) {
    const std::string kind = settings_.category ? settings_.category->filterName : "";
    const bool isColors = kind == "Colors8" || kind == "Colors_frame" || kind == "Colors4";
    // Without a category the kind is empty and the margin is -2, as for kinds not named here.
    filter->SetCellMargin(isColors ? 8 : kind == "Window" ? 20 : -2);
    // The first item decides for the whole strip; an empty filter gets a gallery.
    if (!filter->Items().empty() && filter->Items()[0].As<TabItem>()) {
        widgets.push_back(Make<TabsWidget>(filter));
        return;
    }
    Settings strip;
    strip.isVertical = false;
    // With no preferred height, a pattern of one entry gives 50 and one of two gives 105.
    strip.height = filter->preferredGalleryHeight > 0  ? filter->preferredGalleryHeight
                   : filter->RowsPattern().size() == 1 ? 50
                                                       : 105;
    widgets.push_back(Make<GalleryWidget>(filter, strip));
}

void GalleryWidget::Show(Rectangle& container) {
    Widget::Show(container);
    if (settings_.isVertical && Instance()) Instance()->Owner().SetAsLastSibling();  // below its filters
}

void GalleryWidget::Load(Rectangle& instance) {
    instance.Owner().SetName(settings_.isVertical ? "Items" : "Filters");
    auto* element = instance.Owner().GetOrAdd<LayoutElement>();
    if (settings_.isVertical) {
        element->SetFlexibleHeight(1);
    } else {
        // Equal minimum and preferred heights with no flexible share keep the column from
        // squeezing or stretching the strip.
        const float height = settings_.height > 0 ? settings_.height : instance.Height();
        instance.SetHeight(height);
        element->SetPreferredHeight(height);
        element->SetMinHeight(height);
        element->SetFlexibleHeight(0);
    }
    if (auto* background = Container()->Owner().Get<Image>()) background->SetEnabled(settings_.showBackground);
    gallery_ = UIGalleryBase::Create<UITileGallery>(
        instance.Owner(),
        {.isVertical = settings_.isVertical, .hasHandle = settings_.isVertical && settings_.showScrollbar});
    gallery_->centersFewItems = true;
    controller_ = Make<GalleryController>(*gallery_, command_);
    if (command_->filter)
        filtering_ = command_->filter->SelectionChanged.Subscribe([this] {
            // The old position belonged to the list as it was before the new choice.
            if (gallery_) gallery_->SetScrollPos(0);
        });
}

void GalleryWidget::Unload() {
    // The handler holds a bare this, so it is ended before the rest is taken down.
    filtering_.End();
    if (controller_) std::exchange(controller_, nullptr)->Dispose();
}

void GalleryWidget::Dispose() {
    Widget::Dispose();
    command_->Dispose();
}

Ref<ListCommand> GalleryWidget::GetListCommandFromView(const Ref<Widget>& view) {
    if (!view) return nullptr;
    // Searches from the end. The first View met this way settles the answer, even if it holds no
    // gallery.
    for (auto widget = view->widgets.rbegin(); widget != view->widgets.rend(); ++widget) {
        if (const auto gallery = widget->As<GalleryWidget>()) return gallery->Command()->InnerCommand();
        if (widget->As<View>()) return GetListCommandFromView(*widget);
    }
    return nullptr;
}

}  // namespace app
