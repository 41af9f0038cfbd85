/*
 * Keeps the catalog's pages and moves between them inside one popup. The page in view is
 * currentView_, the way back to it is breadcrumbs_, and lastShowedView_ is the page to reopen
 * after the popup has closed. Every change of page ends in DisplayView, and Drop disposes of a
 * page only when none of those three still holds it, so they must be updated before Drop is
 * called. Opening by category and searching run as routines that can outlast the popup, so they
 * check that it is still open before they show anything.
 */
#include "app/editor/catalog_ui/FurnitureCatalogController.h"

#include <algorithm>

#include "app/editor/catalog_ui/AddOrReplaceFurnitureList.h"
#include "app/editor/catalog_ui/CatalogPages.h"
#include "app/editor/catalog_ui/FurnitureCatalogPopup.h"
#include "app/editor/catalog_ui/FurnitureInfoDialog.h"
#include "app/editor/dimensions/DimensionCommands.h"
#include "app/editor/dimensions/ShowSizePicker.h"
#include "app/state/EditorHelper.h"
#include "app/ui/gallery/UIGalleryBase.h"
#include "app/ui/popups/Dialog.h"
#include "app/ui/popups/InputBox.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "document/catalog/CatalogServices.h"
#include "document/catalog/FurnitureDimensions.h"
#include "document/catalog/FurnitureSearchStorage.h"
#include "document/core/AppAnalytics.h"
#include "document/core/Settings.h"
#include "engine/base/Regex.h"
#include "engine/input/Input.h"

namespace app {

namespace {

// A category named kEditRoomCategory gets a root page beneath it instead of a path found by tags,
// and like the root it may bring back a remembered page.
constexpr char kEventCategory[] = "FurnitureCatalogController", kEditRoomCategory[] = "EditRoomCategory";

}  // namespace

FurnitureCatalogController::FurnitureCatalogController() = default;

FurnitureCatalogController& FurnitureCatalogController::Instance() {
    // Made on first use and never deleted, so it has no destructor run at exit.
    static auto* controller = new FurnitureCatalogController();
    return *controller;
}

// ---- The panel ----

bool FurnitureCatalogController::IsOpen() const { return popup_ && popup_->Instance() && !popup_->IsClosing(); }

// Null while the popup is closing as well, so no page is shown in a panel that is about to go.
IViewPanel* FurnitureCatalogController::Panel() const { return IsOpen() ? &popup_->Main() : nullptr; }

void FurnitureCatalogController::EnsurePopup() {
    Input::SkipSecondPress();  // it isn't meant for the page that comes
    if (IsOpen()) return;
    // A popup still closing is not used again. The local reference keeps it alive through
    // DestroyPopup, even if popup_ is cleared meanwhile.
    if (const auto closing = popup_) closing->DestroyPopup();
    popup_ = Make<FurnitureCatalogPopup>();
}

// ---- Opening ----

void FurnitureCatalogController::AddFurniture(const Ref<CategoryInfo>& category, Ref<View> view) {
    SelectionManager* selection = EditorHelper::Selection();
    if (!selection) return ErrorHelper::LogError("ProjectController.Instance is null in FCC AddFurniture");
    selection->LayAside();
    FurnitureInfoDialog::ResetView();
    EnsurePopup();

    const auto room = CatalogServices::Instance().viewedRoom();
    const std::string roomType = room ? room->type : "";
    // The new type is stored even when a view was passed in; only the clearing is skipped then.
    // Otherwise a page remembered for one type of room would come back in another.
    if (std::exchange(roomType_, roomType) != roomType && !view) {
        ResetCachedView();
        Drop(std::exchange(breadcrumbs_, {}));
    }
    const bool isRoot = category->name.empty() && category->Tags().empty();
    // The remembered page stands in for a missing view, except when the root is asked for and
    // there are no breadcrumbs: then the root is built anew.
    if (!view && !(isRoot && breadcrumbs_.empty())) view = lastShowedView_;
    if (view && (isRoot || category->name == kEditRoomCategory)) {
        // Set before DisplayView, which would otherwise forget the remembered page and might
        // dispose of it.
        const auto before = std::exchange(lastShowedView_, view);
        DisplayView(view);
        Drop({before});
        return ScrollAsLeft();
    }
    ExpandCategory(category, false);
}

void FurnitureCatalogController::ReplaceFurniture(const std::vector<std::string>& furnitureTags) {
    // With no path for these tags nothing opens, and an open catalog stays as it was.
    Path path = CatalogPages::GetViewPathByTags(furnitureTags, false);
    if (path.empty()) return;
    EnsurePopup();
    PleaseWaitPopup::Show("NavigatePath", Navigating(std::move(path), false), nullptr, true);
}

void FurnitureCatalogController::OpenCabinetWebsite(const FurnitureVariationInfo& cabinet) {
    EnsurePopup();
    Navigate(CatalogPages::GetCabinetPartsView(cabinet));
}

void FurnitureCatalogController::ExpandFurnitureDetails(const Ref<FurnitureVariationInfo>& variation) {
    // In the sheet itself one goes from item to item, and the way out stays what it was.
    if (PopupsManager::GetActivePopup().As<FurnitureInfoDialog>()) return FurnitureInfoDialog::Create(variation, true);
    const Ref<View> page = IsOpen() ? currentView_ : nullptr;
    // Done before the popups are hidden: ResetView spares the remembered page and its breadcrumbs,
    // and the sheet still needs that page.
    if (page) RememberView();
    Dialog::HideAllPopups();
    FurnitureInfoDialog::Create(variation, bool(page), page);
}

void FurnitureCatalogController::FurnitureDetails(const Ref<FurnitureVariationInfo>& variation) {
    // Unlike ExpandFurnitureDetails, this hands the sheet no page to return to.
    if (IsOpen()) popup_->Dispose();
    FurnitureInfoDialog::Create(variation, false);
}

void FurnitureCatalogController::SwitchBasicOrFullCatalog() {
    Settings::BasicCatalogShowed.Set(!Settings::BasicCatalogShowed());
    AddFurniture(Make<CategoryInfo>());
    AppAnalytics::LogEvent(kEventCategory, "OpenCatalog", "OpenAllCatalog");
}

void FurnitureCatalogController::ExpandResizeFurniture(const Ref<FurnitureVariationInfo>& variation,
                                                       bool swapWidthHeight, bool swapHeightDepth) {
    if (!variation) return;
    const FurnitureInfo& item = *variation->item;
    const auto titles = FurnitureDimensions::GetFurnitureDimensions(*variation, false);
    // The dimension a row changes and the title it bears are given apart, so that the swap below
    // can cross them.
    const auto row = [&](size_t changed, size_t named, bool onlyInches) {
        return Make<ChangeDimension>(IChangeLengthController::Dimension(changed), onlyInches, titles[named]);
    };
    std::vector<Ref<ChangeDimensionBase>> rows;
    for (size_t i = 0; i < titles.size(); i++)
        if (!titles[i].IsEmpty()) rows.push_back(row(i, i, !item.IsOpening()));
    if (!item.IsWallFurniture() || swapHeightDepth) {
        FurnitureDimensions::OrderDimensionList(rows, false, true);
    } else if (swapWidthHeight && rows.size() == 3) {
        // The first row now changes dimension 1 under title 0, and the second changes dimension 0
        // under title 1. This needs all three rows, since a skipped empty title would shift the
        // indices.
        rows[0]->Dispose(), rows[1]->Dispose();
        rows[0] = row(1, 0, true), rows[1] = row(0, 1, true);
    }
    ShowSizePicker::Open(
        "Furniture Size", {{"", std::move(rows)}},
        {.isBesideSelection = true, .showAR = true, .enableAR = std::ranges::count(item.Tags(), "Objects2D") > 0});
}

// ---- Going about ----

void FurnitureCatalogController::ExpandCategory(const Ref<CategoryInfo>& category, bool keepsWayBack) {
    EnsurePopup();
    Path path;
    if (currentView_ && keepsWayBack) {
        // With breadcrumbs A and page B in view, opening C gives the path A, B, C: B becomes a
        // breadcrumb and survives the change.
        path = breadcrumbs_;
        path.push_back(currentView_);
    } else if (category->name == kEditRoomCategory) {
        path = {CatalogPages::GetCategoryView(Make<CategoryInfo>())};
    } else {
        path = CatalogPages::GetViewPathByTags(category->Tags(), true);
        // The category itself takes the place of the first one with its tags.
        if (!path.empty()) path.back()->Dispose(), path.pop_back();
    }
    path.push_back(CatalogPages::GetCategoryView(category));
    // Read before the path is moved away. A page without breadcrumbs, such as the root alone, is
    // not remembered.
    const bool remembers = path.size() > 1;
    if (category->Tags().empty()) StartRoutine(RoutineHost(), Navigating(std::move(path), remembers));
    else PleaseWaitPopup::Show("NavigatePath", Navigating(std::move(path), remembers));
}

// The path is taken by value because the routine may go on after its caller has returned.
Routine FurnitureCatalogController::Navigating(Path path, bool remembers) {
    FurnitureCatalogController& catalog = Instance();
    if (!catalog.IsOpen()) {  // closed while it waited
        // The pages made for this path were never shown and must be disposed of here; those still
        // in the breadcrumbs are spared.
        catalog.Drop(path);
        co_return;
    }
    catalog.NavigatePath(std::move(path));
    if (remembers) catalog.RememberView();
}

// The path must not be empty; its last page is shown and the rest become the breadcrumbs. The old
// ones are dropped last, so pages common to both ways live on: going from A, B, C to A, D keeps A.
void FurnitureCatalogController::NavigatePath(Path path) {
    const Ref<View> view = path.back();
    path.pop_back();
    const Path before = std::exchange(breadcrumbs_, std::move(path));
    DisplayView(view);
    Drop(before);
}

void FurnitureCatalogController::Navigate(const Ref<View>& view) {
    // Pushed before DisplayView, which would otherwise dispose of the page being left.
    if (currentView_) breadcrumbs_.push_back(currentView_);
    DisplayView(view);
}

// New results replace the former ones instead of piling up on them. With breadcrumbs A, R, B,
// where R is the former results page, the new page S leaves only A behind it, so going back from S
// leads to A.
void FurnitureCatalogController::NavigateToResults(const Ref<View>& view) {
    const Ref<View> former = std::exchange(results_, view);
    if (former && former == currentView_) return DisplayView(view);
    const auto place = std::ranges::find(breadcrumbs_, former);
    if (!former || place == breadcrumbs_.end()) return Navigate(view);
    // Copied before the erase, which invalidates the iterator; the copy is then used to dispose of
    // the pages.
    const Path left(place, breadcrumbs_.end());
    breadcrumbs_.erase(place, breadcrumbs_.end());
    DisplayView(view);
    Drop(left);
}

void FurnitureCatalogController::NavigateBack() {
    // A search still pending is reported and its text forgotten even when there is no page to go
    // back to.
    OnValidateSearchResults(nullptr);
    lastSearchText_.clear();
    if (breadcrumbs_.empty()) return;
    const Ref<View> view = breadcrumbs_.back();
    breadcrumbs_.pop_back();
    DisplayView(view);
    ScrollAsLeft();
}

void FurnitureCatalogController::DisplayView(const Ref<View>& view) {
    // The position must be read while the gallery still belongs to the page being left.
    NoteScrollPos();
    const Ref<View> before = std::exchange(currentView_, view);
    if (before) before->Hide();
    if (view != lastShowedView_) ResetCachedView();
    Drop({before});
    // Without an open panel the page still becomes the current one, but isn't shown.
    if (IViewPanel* panel = Panel()) view->Show(panel->Instance());
}

// Takes null entries too. Pages are compared by identity, and results_ does not keep a page from
// being disposed of.
void FurnitureCatalogController::Drop(const Path& pages) {
    for (const Ref<View>& page : pages)
        if (page && page != currentView_ && page != lastShowedView_ && std::ranges::count(breadcrumbs_, page) == 0)
            page->Dispose();
}

// ---- Coming back ----

void FurnitureCatalogController::RememberView() {
    // Cleared without an event, so a search followed by this call is not reported as failed.
    lastUnusedSearchInfo_ = nullptr;
    Drop({std::exchange(lastShowedView_, currentView_)});
    if (!currentView_) return Drop(std::exchange(breadcrumbs_, {}));  // they lead to nothing any more
    NoteScrollPos();
}

void FurnitureCatalogController::NoteScrollPos() {
    const UIGalleryBase* gallery = popup_ ? popup_->Main().GetUITileGallery() : nullptr;
    if (currentView_) currentView_->scrollPos = gallery ? gallery->ScrollPos() : 0;
}

void FurnitureCatalogController::ScrollAsLeft() {
    // Call it after DisplayView, since the position comes from the page that is current by then.
    UIGalleryBase* gallery = popup_ ? popup_->Main().GetUITileGallery() : nullptr;
    if (gallery) gallery->SetScrollPos(currentView_->scrollPos);
}

void FurnitureCatalogController::ResetCachedView() { Drop({std::exchange(lastShowedView_, nullptr)}); }

void FurnitureCatalogController::ResetView() {
    OnValidateSearchResults(nullptr);
    lastSearchText_.clear();
    popup_ = nullptr;
    // The breadcrumbs stay while a page is remembered, so that there is still a way back from it
    // when it is reopened.
    Path pages = lastShowedView_ ? Path() : std::exchange(breadcrumbs_, {});
    if (currentView_) currentView_->Hide();
    // Taken out of currentView_ first, or Drop would spare it. It survives if it is also the
    // remembered page.
    pages.push_back(std::exchange(currentView_, nullptr));
    Drop(pages);
}

void FurnitureCatalogController::Reset() {
    if (const auto popup = popup_) popup->DestroyPopup();
    FurnitureInfoDialog::ResetView();
    // Comes before ResetView, which would otherwise keep the breadcrumbs and the remembered page.
    ResetCachedView();
    ResetView();
    results_ = nullptr;
}

// ---- Searching ----

void FurnitureCatalogController::Search() {
    InputBoxParameters box;
    box.title = I18n::Concat({"Search Furniture", ":"});
    box.inputValue = lastSearchText_;
    box.validate = [](const std::string& text) { return !IsBlank(text); };
    box.validationErrorMessage = "#SearchFurnitureValidationMessage";
    box.hidePopups = false;
    box.cancelButton = DialogButton("Cancel");
    box.activeButton = 1;
    box.buttons.emplace_back("Search", [this](const std::string& text) {
        lastSearchText_ = text;
        PleaseWaitPopup::Show("Search", Search(text, [this, text](const auto& request, const auto& list) {
                                  ShowResults(text, request, list);
                              }));
    });
    InputBox::Show(std::move(box));
}

Routine FurnitureCatalogController::Search(std::string text, SearchComplete complete, int loadPages) {
    AppAnalytics::LogEvent(kEventCategory, "SearchFurnitureStart", text);
    static const auto* articleNumber = new Regex(R"(\d\d\d\.\d\d\d\.\d\d)");
    const auto request = Make<SearchInfo>();
    // An article number loses its dots before the text is split, so "Lamp 123.456.78" is searched
    // as "lamp" and "12345678".
    const auto digits = [](const Regex::Match& match) { return Replaced(match.Text(), ".", ""); };
    const std::string typed = Replaced(text, "\u3000", " ");  // the blank of Chinese and Japanese keyboards
    request->searchKeywords = GetWords(ToLower(articleNumber->Replace(typed, digits)));
    const auto list = Make<AddOrReplaceFurnitureList>(request, true);
    list->Shown();
    while (list->IsLoading()) co_await NextFrame();

    // An empty list counts as a failure only if there were keywords and no category of its own
    // answered them.
    if (list->Items().empty() && !request->searchKeywords.empty() && !request->customCategoryMatched) {
        const std::string keywords = Join(request->searchKeywords, ",");
        AppAnalytics::LogEvent(keywords, "SearchFurnitureFailed", text);
        if (Settings::IsDebug()) ErrorHelper::LogError("SearchFurnitureFailed: " + keywords);
    }
    // Counting starts at 1 because the first page is already loaded: with loadPages 3 the list is
    // extended at most twice.
    for (int page = 1; page < loadPages && list->CanExtendItems(); page++) {
        list->ExtendItems();
        while (list->IsLoading()) co_await NextFrame();
    }
    // Called for an empty list as well. From here on the list is the receiver's to show or dispose
    // of.
    complete(request, list);
}

void FurnitureCatalogController::ShowResults(const std::string& text, const Ref<SearchInfo>& request,
                                             const Ref<AddOrReplaceFurnitureList>& list) {
    // The popup may have closed during the search; no page will take the list then, so it is
    // disposed of here.
    if (!IsOpen()) return list->Dispose();
    OnValidateSearchResults(request);
    // With no items but a matching category, that category's page is shown as the result and the
    // list isn't needed.
    if (list->Items().empty() && request->customCategoryMatched) {
        list->Dispose();
        return NavigateToResults(CatalogPages::GetCategoryView(request->customCategoryMatched));
    }
    const auto page = CatalogPages::GetListView("", list);
    page->caption = I18n::Drawn(Trimmed(text));  // what was typed is no key
    NavigateToResults(page);
}

void FurnitureCatalogController::OnValidateSearchResults(Ref<SearchInfo> request) {
    // Reports the search that was still pending and puts the new one in its place. Two searches in
    // a row without RememberView between them report the first; null only ends the pending one.
    if (const auto unused = std::exchange(lastUnusedSearchInfo_, std::move(request)))
        AppAnalytics::LogEvent(Join(unused->searchKeywords, ","), "SearchAndAddFurnitureFailed",
                               Join(unused->searchKeywords, ","));
}

}  // namespace app
