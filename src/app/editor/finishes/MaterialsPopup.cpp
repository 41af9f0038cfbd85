/*
 * Puts a title, optional tabs and a strip of filter chips around the row of tiles that the base
 * shows. Show and the tabs both go through ShowList, which takes the old filter down before it
 * builds the next. DestroyPopup releases chips, gallery and tabs before the base goes.
 */
#include "app/editor/finishes/MaterialsPopup.h"

#include "app/editor/finishes/MaterialList.h"
#include "app/ui/commands/TagsFilter.h"
#include "app/ui/commands/ViewSelectorCommand.h"
#include "app/ui/toolbars/TabCanvasController.h"
#include "app/ui/widgets/GalleryWidget.h"

namespace app {

MaterialsPopup::MaterialsPopup(bool destroyActivePopup, std::function<void()> closeCallback)
    : MaterialsPopupBase(destroyActivePopup), closeCallback_(std::move(closeCallback)) {}

MaterialsPopup::~MaterialsPopup() = default;

void MaterialsPopup::AddTabs(Ref<ViewSelectorCommand> tabs) {
    tabs_ = std::move(tabs);
    strip_ = TabCanvasController::Create(tabs_, GetToolbar().Panel("MiddleBottomToolbar"));
    tabs_->action = [this] {
        // A view without a list leaves the sheet as it is.
        if (const auto list = GalleryWidget::GetListCommandFromView(tabs_->ActiveView())) ShowList(list);
    };
}

void MaterialsPopup::Show(const Ref<ListCommand>& list) {
    GetToolbar().SetOffsets(false, true);
    ShowList(list);
    ShowBesideSelection();
}

void MaterialsPopup::ShowList(const Ref<ListCommand>& list) {
    const auto finishes = list.As<MaterialList>();
    InitTitle((finishes ? finishes->Caption() : "Change Color").Text());
    DisposeFilter();
    // Without a filter the list is shown directly, with no wrapper.
    if (!list->filter) return LoadGalleryTab(list, true);
    const auto filtered = Make<TagsFilter>(list);
    // The chips come first: they take height from the sheet, and the tiles are measured by the
    // room that is left.
    InitFilter(list->filter);
    LoadGalleryTab(filtered, true);
    filtering_ = list->filter->SelectionChanged.Subscribe([this] {
        // The old position means nothing among other tiles.
        if (gallery_) gallery_->SetScrollPos(0);
    });
}

void MaterialsPopup::InitFilter(const Ref<ListCommand>& filter) {
    if (filter->Items().empty()) return;
    filterContainer_ = &Rectangle::Create("FilterContainer", &ContentContainer())->Owner();
    // Puts the chips before the row of tiles.
    filterContainer_->SetSiblingIndex(0);
    filterContainer_->Add<LayoutElement>()->SetPreferredHeight(MaterialFilters::StripHeight());
    Instance()->SetActive(true);
    UpdateSize();
    auto* strip = UIGalleryBase::Create<UITileGallery>(*filterContainer_, {.isVertical = false});
    strip->centersFewItems = true;
    chips_ = Make<GalleryController>(*strip, filter);
}

void MaterialsPopup::DisposeFilter() {
    // Each member is emptied as it is released, so a second call does nothing.
    filtering_.End();
    if (chips_) std::exchange(chips_, nullptr)->Dispose();
    if (filterContainer_) std::exchange(filterContainer_, nullptr)->Destroy();
}

void MaterialsPopup::Dispose() {
    // Taken out first, so a second Dispose finds none. The local copy doesn't need the sheet when
    // it is called at the end.
    const auto closeCallback = std::exchange(closeCallback_, nullptr);
    MaterialsPopupBase::Dispose();
    if (closeCallback) closeCallback();
}

void MaterialsPopup::DestroyPopup() {
    DisposeFilter();
    DisposeGallery();
    // The base disposes of `command_`, and this list isn't the sheet's own to dispose of.
    if (tabs_) command_ = nullptr;  // its view has it
    if (strip_) std::exchange(strip_, nullptr)->Dispose();
    MaterialsPopupBase::DestroyPopup();
}

}  // namespace app
