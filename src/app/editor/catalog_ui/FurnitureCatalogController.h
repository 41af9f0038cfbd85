#pragma once

#include <functional>
#include <string>
#include <vector>

#include "app/ui/widgets/View.h"
#include "document/catalog/FurnitureVariationInfo.h"
#include "document/catalog/SearchInfo.h"
#include "engine/base/Routine.h"

namespace app {

using namespace document;

class AddOrReplaceFurnitureList;
class FurnitureCatalogPopup;

// Decides what the catalog shows: the page in its panel, the pages that led there, and the one to come back to after an
// item was taken from it. It owns these pages; CatalogPages builds them.
//
//     FurnitureCatalogController::Instance().AddFurniture(Make<CategoryInfo>());   // a category without a name: all
class FurnitureCatalogController {
public:
    static FurnitureCatalogController& Instance();

    // ---- Opening ----
    // On that category; the whole catalog opens on `view`, else where it was left in a room of the same kind. Lays
    // the selection aside.
    void AddFurniture(const Ref<CategoryInfo>& category, Ref<View> view = nullptr);
    // On the page for an item with these tags, where a tap replaces the selected one.
    void ReplaceFurniture(const std::vector<std::string>& furnitureTags);
    // The parts of a cabinet.
    void OpenCabinetWebsite(const FurnitureVariationInfo& cabinet);
    // The item's sheet in place of the catalog. Closing the first one leads back to the page.
    void ExpandFurnitureDetails(const Ref<FurnitureVariationInfo>& variation);
    void FurnitureDetails(const Ref<FurnitureVariationInfo>& variation);

    // Asks for the sizes of the selected item. A swap is for one that lies turned: each row then changes what it names.
    static void ExpandResizeFurniture(const Ref<FurnitureVariationInfo>& variation, bool swapWidthHeight,
                                      bool swapHeightDepth);

    // The panel is there, and not on its way out.
    bool IsOpen() const;
    // For the pages; none unless it is open.
    IViewPanel* Panel() const;

    // ---- Going about ----
    // With `keepsWayBack` one step further; else the way back is that through the category tree.
    void ExpandCategory(const Ref<CategoryInfo>& category, bool keepsWayBack);
    bool AllowBack() const { return !breadcrumbs_.empty(); }
    void NavigateBack();
    void SwitchBasicOrFullCatalog();

    // ---- Searching ----
    // Asks for words, and shows what they find in place of what the search before found.
    void Search();
    // Calls `complete` when so many pages of results are there.
    using SearchComplete = std::function<void(Ref<SearchInfo>, Ref<AddOrReplaceFurnitureList>)>;
    static Routine Search(std::string text, SearchComplete complete, int loadPages = 1);

    // ---- Coming back ----
    // The next opening shows the present page again, scrolled as it is.
    void RememberView();
    void ResetCachedView();
    // The panel goes away. Without a page to come back to, the way back is forgotten too.
    void ResetView();
    // The project closes: nothing is kept.
    void Reset();

private:
    using Path = std::vector<Ref<View>>;

    FurnitureCatalogController();
    void EnsurePopup();
    // One step further.
    void Navigate(const Ref<View>& view);
    void NavigateToResults(const Ref<View>& view);
    // To the last page, with the others as the way back.
    void NavigatePath(Path path);
    static Routine Navigating(Path path, bool remembers);
    void DisplayView(const Ref<View>& view);
    void NoteScrollPos();
    void ScrollAsLeft();
    // Disposes those that are neither shown, nor on the way back, nor remembered.
    void Drop(const Path& pages);
    void ShowResults(const std::string& text, const Ref<SearchInfo>& request,
                     const Ref<AddOrReplaceFurnitureList>& list);
    // A search from which nothing was taken is a usage event when `request` takes its place.
    void OnValidateSearchResults(Ref<SearchInfo> request);

    Ref<FurnitureCatalogPopup> popup_;
    Path breadcrumbs_;  // the oldest first
    Ref<View> currentView_, lastShowedView_;
    Ref<View> results_;     // of the last search
    std::string roomType_;  // for which it was opened last
    std::string lastSearchText_;
    Ref<SearchInfo> lastUnusedSearchInfo_;
};

}  // namespace app
