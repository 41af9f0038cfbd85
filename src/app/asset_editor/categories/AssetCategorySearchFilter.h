#pragma once

#include "app/asset_editor/categories/AssetCategoryList.h"
#include "app/ui/commands/TagsFilter.h"
#include "app/ui/toolbars/ToolbarButton.h"

namespace app {

// Narrows the categories to those of the items that some words find, then to the kinds within the chosen one, until the
// choice is final.
class AssetCategorySearchFilter final : public TagsFilter {
public:
    using Furniture = std::vector<Ref<FurnitureInfo>>;

    explicit AssetCategorySearchFilter(Ref<AssetCategoryList> list) : TagsFilter(list), list_(std::move(list)) {}

    // A category without kinds was chosen, one of its kinds, or it a second time.
    Event<> CategorySelected;
    Ref<CategoryInfo> SelectedCategory() const;
    AssetCategory GetSearchResult() const {
        return {SelectedCategory(), GetMatchedFurniture(SelectedCategory(), furniture_)};
    }
    // The item that stands for a category: one of these, else of the catalog, else one that has only its tags.
    static Ref<FurnitureInfo> GetMatchedFurniture(const Ref<CategoryInfo>& category, const Furniture& sourceList);

    // An empty text brings all back. The last text again does nothing at all.
    void DoSearch(const std::string& searchText, std::function<void()> searchComplete = nullptr);
    const std::string& LastSearchText() const { return text_; }

    void SetSelectedItem(Ref<GalleryItem> item) override;

protected:
    void Init() override;
    void UpdateFilter() override;

private:
    using Rows = std::vector<Ref<CategoryListItem>>;

    void Narrow(std::vector<std::string> tags);
    void OnCategoryChosen();
    void CheckCategoryChanged();
    Rows Matching(const Rows& candidates) const;
    static void RemoveDoubles(Rows& rows);

    Ref<AssetCategoryList> list_;
    std::string text_;
    std::optional<Rows> found_;  // by the last search, where it found categories
    Furniture furniture_;        // likewise
    bool isNarrowing_ = false, isChoosing_ = false;
};

}  // namespace app
