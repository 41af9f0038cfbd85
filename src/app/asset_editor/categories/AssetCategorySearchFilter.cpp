/*
 * Decides which category rows are shown and when a choice is final. DoSearch stores the categories
 * and items found, clears the selection and narrows with no tags; choosing a row runs
 * OnCategoryChosen, which narrows by that category's tags. Both lead to UpdateFilter, which may
 * select a lone remaining row and so run OnCategoryChosen again within the first call. The flags
 * isNarrowing_ and isChoosing_, with the two of the list, keep such nested calls from undoing one
 * another.
 */
#include "app/asset_editor/categories/AssetCategorySearchFilter.h"

#include <set>

#include "app/editor/catalog_ui/AddOrReplaceFurnitureList.h"
#include "app/editor/catalog_ui/FurnitureCatalogController.h"
#include "app/ui/popups/PleaseWaitPopup.h"
#include "document/catalog/EntityStorage.h"
#include "document/catalog/FurnitureCategoriesStorage.h"
#include "document/catalog/FurnitureSearchStorage.h"
#include "document/catalog/FurnitureSortingHelper.h"
#include "document/core/I18n.h"
#include "document/core/Settings.h"

namespace app {

namespace {

using Filter = AssetCategorySearchFilter;

Filter::Furniture Having(const std::vector<std::string>& tags, Filter::Furniture items) {
    std::erase_if(items, [&](const auto& item) { return !EntityStorage::HasTagsMatch(tags, item->Tags()); });
    return items;
}

}  // namespace

void Filter::Init() {
    TagsFilter::Init();
    list_->SelectionChanged.Subscribe(*this, [this] { OnCategoryChosen(); });
}

Ref<CategoryInfo> Filter::SelectedCategory() const {
    const auto row = list_->SelectedItem().As<CategoryListItem>();
    return row ? row->category : nullptr;
}

Ref<FurnitureInfo> Filter::GetMatchedFurniture(const Ref<CategoryInfo>& category, const Furniture& sourceList) {
    const auto tags = category ? category->Tags() : std::vector<std::string>();
    Furniture candidates = Having(tags, sourceList);
    if (candidates.empty() && category) candidates = FurnitureCatalog::GetFurniture(*Make<SearchInfo>(*category));

    // Tags are taken apart at bars and spaces, so "Corner|Chaise Sofa" gives three. Each is tried
    // alone, and those that no candidate matches are dropped before an item is sought with the
    // rest.
    std::vector<std::string> singles, matched;
    for (const std::string& tag : tags) Unite(singles, Split(Replaced(tag, "|", " "), " ", false));
    std::ranges::copy_if(singles, std::back_inserter(matched), [&](const std::string& tag) {
        return !FurnitureCategoriesStorage::IsOptionTag(tag) && !Having({tag}, candidates).empty();
    });
    const Furniture fitting = Having(matched, candidates);
    return !fitting.empty() ? fitting[0] : ItemWithTags(matched.empty() ? singles : matched);
}

// ---- Searching ----

void Filter::DoSearch(const std::string& searchText, std::function<void()> searchComplete) {
    if (std::exchange(text_, searchText) == searchText) return;
    // Both lambdas hold the filter, so it outlives the search. The selection is cleared before
    // Narrow, because UpdateFilter leaves the rows alone while a kind is selected.
    const auto show = [self = Ref(this), searchComplete](std::optional<Rows> rows, Furniture items) {
        self->found_ = std::move(rows), self->furniture_ = std::move(items);
        FurnitureSortingHelper::Sort(self->furniture_);
        self->list_->SetSelectedItem(nullptr);
        self->Narrow({});
        if (searchComplete) searchComplete();
    };
    if (searchText.empty()) return show({}, {});

    const auto take = [self = Ref(this), show](const Ref<SearchInfo>&, const Ref<AddOrReplaceFurnitureList>& results) {
        // Stays without a value if the results have no category filter, and the list's own rows
        // are used then. An empty vector would show no rows at all.
        std::optional<Rows> rows;
        if (results->filter) {
            rows.emplace();
            for (const auto& item : results->filter->Items())
                if (const auto row = item.As<CategoryListItem>())
                    rows->push_back(Make<CategoryListItem>(row->category));
        }
        // Tiles stand for variations, so an item can come up several times but is kept once.
        Furniture items;
        for (const auto& item : results->Items())
            if (const auto tile = item.As<FurnitureListItem>();
                tile && std::ranges::count(items, tile->variation->item) == 0)
                items.push_back(tile->variation->item);
        results->Dispose();
        if (!self->IsDisposed()) show(std::move(rows), std::move(items));
    };
    PleaseWaitPopup::Show("AssetCategorySearch", FurnitureCatalogController::Search(searchText, take, 3), nullptr,
                          true);
}

// ---- Choosing ----

void Filter::SetSelectedItem(Ref<GalleryItem> item) {
    const Ref<GalleryItem> selected = list_->SelectedItem();
    // Calls that arrive while a choice is being carried out are dropped, as is clearing a
    // selection whose row isn't shown here.
    if (isChoosing_ || (!item && IndexOf(selected) < 0)) return;
    const Ref<Filter> self = this;  // a choice may close its sheet
    isChoosing_ = true;
    if (item == selected) list_->isSubcategory = true, CheckCategoryChanged();
    else list_->SetSelectedItem(std::move(item));
    isChoosing_ = false;
}

void Filter::OnCategoryChosen() {
    const auto category = SelectedCategory();
    if (!category) return;
    text_ = category->name.empty() ? category->title : I18n::Translate(category->name);
    // From here on the rows come from the list, which now has the kinds, while furniture_ stays to
    // filter and order them.
    found_.reset();
    Narrow(category->Tags());
    if (category == SelectedCategory()) CheckCategoryChanged();  // else its only kind was chosen meanwhile
}

void Filter::CheckCategoryChanged() {
    const auto category = SelectedCategory();
    // A category with several groups or kinds waits for a second choice.
    if (category && (list_->isSubcategory || (category->Groups().size() == 1 && !list_->hasSubcategories)))
        CategorySelected.Raise();
}

// ---- Which rows are shown ----

void Filter::Narrow(std::vector<std::string> tags) {
    const bool was = std::exchange(isNarrowing_, true);
    SetTags(std::move(tags));
    isNarrowing_ = was;
}

void Filter::UpdateFilter() {
    const bool isSelected = bool(SelectedCategory());
    // Once a kind is selected, narrowing leaves the rows as they are. Outside Narrow nothing
    // happens while kinds are listed without a selection, the state in which ExpandSubcategories
    // sets the items; OnCategoryChosen narrows them once the row is selected.
    if (isNarrowing_ ? isSelected && list_->isSubcategory : !isSelected && list_->hasSubcategories) return;

    Rows rows;
    for (const auto& item : list_->Items()) rows.push_back(item.As<CategoryListItem>());
    if (found_ || !ChosenTags().empty()) {
        rows = Matching(found_.value_or(rows));
        RemoveDoubles(rows);
    }
    // Rows with more of the found items go first: counts of 0, 3, 1 become 3, 1, 0, and equal ones
    // keep their order.
    if (!found_ && !furniture_.empty()) {
        const auto count = [this](const auto& row) { return Having(row->category->Tags(), furniture_).size(); };
        std::ranges::stable_sort(rows, std::greater(), count);
    }
    // A lone row is selected in the user's place only after a category was chosen, not when a
    // search leaves just one.
    if (!text_.empty() && rows.size() == 1 && isSelected) list_->SetSelectedItem(rows[0]);
    else SetItems({rows.begin(), rows.end()});
}

Filter::Rows Filter::Matching(const Rows& candidates) const {
    const std::set chosen(ChosenTags().begin(), ChosenTags().end());
    const auto fits = [this](const auto& group) { return EntityStorage::HasTagsMatch(ChosenTags(), group->Tags()); };
    Rows rows;
    for (const auto& row : candidates) {
        CategoryInfo& category = *row->category;
        const bool isChosen = chosen == std::set(category.Tags().begin(), category.Tags().end());
        // The chosen category gives way to its kinds, but one with a single group stays.
        if (category.Groups().size() > 1 && (isChosen || list_->isSubcategory)) continue;
        if (std::ranges::none_of(category.Groups(), fits)) continue;
        const Furniture items = Having(category.Tags(), furniture_);
        if (items.empty() && !furniture_.empty()) {
            if (Settings::IsDebug()) Log::Info("Category " + category.name + " doesn't match search");
            continue;
        }
        // The list holds the same row, so the kind's item changes there too. It becomes the first
        // match in the sorted furniture_.
        if (const auto kind = row.As<SubcategoryListItem>(); kind && !items.empty()) kind->item = items[0];
        rows.push_back(row);
    }
    return rows;
}

// Of two with the same tags a category stays before a kind, and a short title before a long one.
void Filter::RemoveDoubles(Rows& rows) {
    const auto words = [](const auto& row) { return GetWords(row->category->GetTranslatedTitle()).size(); };
    Rows kept;
    for (const auto& row : rows) {
        const auto earlier = std::ranges::find_if(
            kept, [&](const auto& each) { return AssetCategoryList::HaveSameTags(*each->category, *row->category); });
        if (earlier != kept.end()) {
            const bool isBetter =
                (earlier->As<SubcategoryListItem>() && !row.As<SubcategoryListItem>()) || words(*earlier) > words(row);
            if (!isBetter) continue;
            // The better row is added at the end, not in the old place: with A, B kept, a better A
            // gives B, A.
            kept.erase(earlier);
        }
        kept.push_back(row);
    }
    rows = std::move(kept);
}

}  // namespace app
