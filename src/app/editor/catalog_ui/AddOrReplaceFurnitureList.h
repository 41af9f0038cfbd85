#pragma once

#include "app/editor/catalog_ui/FurnitureList.h"
#include "app/ui/commands/IDraggableCommand.h"
#include "document/catalog/FurnitureCatalog.h"

namespace app {

// The results of one search of the catalog, fetched page by page as they are scrolled to. A tile that is dragged out
// becomes a new item; one that is tapped replaces the selected item of its kind, and else opens its sheet.
class AddOrReplaceFurnitureList : public FurnitureList, public IDraggableCommand {
public:
    // With `addCategoryFilters` the categories that the search finds become the list's filters.
    explicit AddOrReplaceFurnitureList(Ref<SearchInfo> searchInfo, bool addCategoryFilters = false)
        : searchInfo_(std::move(searchInfo)), addsCategoryFilters_(addCategoryFilters) {}

    // ---- Requests; none without an open project ----
    // All variations of its item.
    static Ref<SearchInfo> CreateSearchInfoForColors(const FurnitureVariationInfo& variation);
    static Ref<SearchInfo> CreateSearchInfoForSimilarFurniture(const FurnitureInfo& item);

    // ---- To be set before it is shown ----
    Ref<FurnitureVariationInfo> excludeVariation;  // with all of its item
    bool canFilterByPlain = true;                  // only what could replace the selected item
    bool showSelectedFirst = false;
    bool isColorVariation = false;  // it holds the colours of one item

    // The variation of the item in hand. Setting it replaces that item where it can.
    Ref<FurnitureVariationInfo> Value() override;
    void SetValue(Ref<FurnitureVariationInfo> value) override;
    // A tile that asks for a photo does so, and isn't selected.
    void SetSelectedItem(Ref<GalleryItem> item) override;
    void DragStart(const Ref<GalleryItem>& item, Vec2 pixels) override;

    void Shown() override;
    void ExtendItems() override;
    bool IsLoading() const override { return isLoading_; }
    document::Caption EmptyItemsTitle() const override { return isLoading_ ? "#Loading" : "#NothingFound"; }
    document::Caption EmptyItemsMessage() const override;
    std::string GetLogEventCategory() const override;
    void Dispose() override;

    // For hints and praise: a category's list is seen; a tap replaced an item; a tile was dragged out of any list.
    static inline auto& CategoryShown = *new Event<>();
    static inline auto& ItemReplaced = *new Event<>();
    static inline auto& TileTaken = *new Event<const FurnitureListItem&>();

protected:
    void Init() override;
    Ref<Furniture> GetActiveFurniture() const {
        return clickedFurniture && !replaceSimilar ? clickedFurniture : furniture;
    }
    // Answers what now stands in the plan; none when nothing has changed.
    virtual Ref<Furniture> ReplaceFurniture(const Ref<Furniture>& old, const Ref<Furniture>& replacement);
    // When it is first shown, and again when the kitchen has got other fronts than its cabinets show.
    virtual void LoadItems() { ExtendItems(); }

private:
    // None: nothing is ready yet.
    using Pages = Generator<std::optional<ItemList>>;
    Pages LoadPages();
    void StopLoading();
    static Routine LoadItemsRoutine(WeakRef<AddOrReplaceFurnitureList> list);
    // False while the tile that is to come first hasn't been found.
    bool Append(ItemList& items, const ItemList& page, bool isFirstRun);
    void DropUnwanted(Variations& page) const;
    ItemList FirstTiles();
    ItemList ShopTiles();  // the affiliate shop's posters and rugs, which come last
    void LoadSearchResultsFilterCategories(const FurnitureCatalog::Categories& categories);

    Ref<SearchInfo> searchInfo_;
    bool addsCategoryFilters_;
    std::optional<Pages> pages_;
    RunningRoutine loading_;
    Ref<ListCommand> painting_;  // waits for a photo for the item in hand
    bool isLoading_ = false, isLoaded_ = false;
};

}  // namespace app
