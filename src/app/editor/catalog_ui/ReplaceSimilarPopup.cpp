/*
 * Opens and runs the sheet that swaps the selected item for a similar one. Create settles where
 * the tiles come from and makes the popup only if it ends up with a list; Init then places the
 * sheet, adds tabs or a title, and calls LoadGallery. Each change of tab swaps list_ and runs
 * LoadGallery again, which first clears the former rows through Unload. Lists under tabs belong to
 * the tabs, while a lone list is disposed by the popup itself.
 */
#include "app/editor/catalog_ui/ReplaceSimilarPopup.h"

#include "app/editor/catalog_ui/ReplaceCurtains.h"
#include "app/editor/scene/AbstractController.h"
#include "app/state/EditorHelper.h"
#include "app/state/SelectionManager.h"
#include "app/ui/AppHooks.h"
#include "app/ui/commands/TagsFilter.h"
#include "app/ui/gallery/UITileGallery.h"
#include "app/ui/toolbars/TabItem.h"
#include "app/ui/widgets/GalleryWidget.h"
#include "document/core/Device.h"

namespace app {

namespace {

Ref<FurnitureList> ListOf(const Ref<View>& view) {
    return GalleryWidget::GetListCommandFromView(view).As<FurnitureList>();
}

}  // namespace

void ReplaceSimilarPopup::Create(int activeTabIndex, Ref<FurnitureList> list) {
    FurnitureInfoDatasource source(list ? list->furniture : nullptr);
    Ref<ViewSelectorCommand> tabs;
    // A given list takes its path from CatalogPages, otherwise the path comes from the selected
    // item. With an empty path the given list is used as it stands, and without one nothing opens.
    if (const auto path = list ? CatalogPages::Path() : source.GetSimilarItemsViewPath(); !path.empty()) {
        // The tabs would show their page in the catalog, if that were open.
        PopupsManager::DisposeAll([](IPopup& popup) { return !popup.IsModal(); });
        // Three sources in order: the tabs in the last view of the path, a list made by the
        // source, and the list already in that view. Whichever is found takes the place of the
        // list passed in.
        if ((tabs = CatalogPages::GetTabsFromView(path.back()))) {
            tabs->Shown();
            // An index outside the tabs, such as the default -1, or 3 where there are three,
            // leaves the tab they chose themselves.
            if (activeTabIndex >= 0 && activeTabIndex < int(tabs->Items().size()))
                tabs->SetSelectedItem(tabs->Items()[size_t(activeTabIndex)]);
            list = ListOf(tabs->ActiveView());
        } else if (!(list = source.CreateSimilarItemsCommand(true).As<FurnitureList>())) {
            list = ListOf(path.back());
            if (const auto items = list.As<AddOrReplaceFurnitureList>()) items->showSelectedFirst = true;
        }
    }
    if (list) Make<ReplaceSimilarPopup>(std::move(source), tabs, list);
}

ReplaceSimilarPopup::ReplaceSimilarPopup(FurnitureInfoDatasource source, Ref<ViewSelectorCommand> tabs,
                                         Ref<FurnitureList> list)
    : BottomSheetPopup({.destroyLastPopup = true, .width = 960}),
      source_(std::move(source)),
      tabs_(std::move(tabs)),
      list_(std::move(list)) {}

void ReplaceSimilarPopup::Init() {
    BottomSheetPopup::Init();
    AppHooks::HideContextToolbar();
    SetFromTop(ShowFromTop());
    ContentContainer().Get<LinearGroup>()->SetPadding({.bottom = 8});
    if (tabs_) AddTabs();
    else InitTitle(I18n::Translate("#FurnitureInfo_MoreCategory", {source_.SimilarCategoryName()}));
    Instance()->SetActive(true);
    UpdateSize();
    LoadGallery();
    Show();
}

// In the plan an item may be anywhere; else what stands on the floor is seen below.
bool ReplaceSimilarPopup::ShowFromTop() const {
    SelectionManager* selection = EditorHelper::IsFloor2D() ? EditorHelper::Selection() : nullptr;
    // In the plan the place on the screen decides: a centre at y 500 on a screen 800 high gives
    // true, one at 300 gives false. Without a fitting controller, or outside the plan, the kind of
    // item decides below.
    if (const auto shown = selection ? selection->ActiveController().As<AbstractController>() : nullptr)
        return shown->GetScreenBounds(false, false).Center().y > float(Device::Height()) / 2;
    const auto& variation = source_.CurrentVariation();
    return variation && variation->item->IsFloorFurniture() && !variation->item->IsOpening();
}

void ReplaceSimilarPopup::AddTabs() {
    strip_ = TabCanvasController::Create(
        tabs_, GetToolbar().Panel(Device::IsPortraitPhone() ? "MiddleBottomToolbar" : "MiddleToolbar"));
    if (tabs_->isWindowsOrCurtains) {
        const auto toAll = Make<ReplaceAllCurtains>();
        // The button belongs to the second tab, index 1. The lambda keeps its own reference to the
        // tabs, so it does not depend on the popup.
        toAll->visibilityCommand = Make<VisibilityCommand>([tabs = tabs_] { return tabs->SelectedIndex() == 1; });
        GetToolbar().Left().AddButton(Make<ToolbarButton>(toAll, "#ApplyToRoom"));
    }
    tabs_->action = [this] {
        // A tab whose view holds no furniture list leaves the present gallery in place.
        if (const auto list = ListOf(tabs_->ActiveView())) list_ = list, LoadGallery();
    };
}

void ReplaceSimilarPopup::LoadGallery() {
    // Must come first: the old controllers and the subscription still point into the rows that are
    // about to be replaced.
    Unload();
    list_->replaceSimilar = true;
    DrawSettings settings;
    settings.outlineSelected = true, settings.size = {200, 250};
    list_->SetDrawSettings(settings);
    list_->SetRowsPattern({{1}});
    list_->SetRowsPadding(0), list_->SetCellMargin(15), list_->SetStartPadding(20);

    rows_ = Templates::Instantiate("Popup/replace-similar-rows", &ContentContainer());
    Ref<ListCommand> shown = list_;
    // With a filter the gallery shows the wrapper, while list_ stays the plain list whose settings
    // and filter are used here.
    if (list_->filter) shown = Make<TagsFilter>(list_);
    shown->Shown();
    InitFilter(list_->filter);
    auto* gallery = UIGalleryBase::Create<UITileGallery>(
        *rows_->Find("Items"), {.isVertical = false, .scrolls = list_->Items().size() > 1, .hasHandle = true});
    tiles_ = Make<GalleryController>(*gallery, shown);
    // A new filter choice starts again at the first tile. The handler holds a bare pointer to the
    // gallery, so the subscription has to end before the rows are destroyed.
    if (list_->filter) filtering_ = list_->filter->SelectionChanged.Subscribe([gallery] { gallery->SetScrollPos(0); });
}

void ReplaceSimilarPopup::InitFilter(const Ref<ListCommand>& filter) {
    SceneObject& place = *rows_->Find("FilterContainer");
    place.SetActive(filter && !filter->Items().empty());
    // Past this point the filter has at least one item, which the reads of Items()[0] below rely
    // on.
    if (!place.IsActive()) return;
    if (filter->Items()[0].As<TabItem>()) {
        filterTabs_ = TabCanvasController::Create(filter, place);
        // The filter belongs to the list, which can be shown again when its tab is chosen once
        // more, so the strip must not dispose it.
        filterTabs_->leaveCommandOnDispose = true;
        return;
    }
    filter->SetCellMargin(filter->Items()[0]->caption.IsEmpty() ? 8 : 35);
    place.Get<LayoutGroup>()->Destroy();
    // At least 44 high: a preferred height of 30 gives 44, one of 60 stays 60.
    place.Add<LayoutElement>()->SetPreferredHeight(std::max(filter->preferredGalleryHeight, 44.f));
    auto* strip = UIGalleryBase::Create<UITileGallery>(place, {.isVertical = false});
    strip->centersFewItems = true;
    chips_ = Make<GalleryController>(*strip, filter);
}

void ReplaceSimilarPopup::Unload() {
    // The order matters: the subscription goes first, then the controllers, and last the scene
    // objects they work on.
    filtering_.End();
    if (filterTabs_) std::exchange(filterTabs_, nullptr)->Dispose();
    for (auto* controller : {&tiles_, &chips_})
        if (*controller) std::exchange(*controller, nullptr)->Dispose();
    if (rows_) rows_->Destroy();
}

void ReplaceSimilarPopup::DestroyPopup() {
    Unload();
    // With tabs only the strip is disposed here, because the lists are not the popup's own. A lone
    // list may already have been disposed elsewhere, hence the check.
    if (strip_) std::exchange(strip_, nullptr)->Dispose();
    else if (!list_->IsDisposed()) list_->Dispose();
    BottomSheetPopup::DestroyPopup();
}

}  // namespace app
