/*
 * Builds the rows of categories that an asset can be put in and, once one is chosen, adds rows for
 * the kinds within it. Shown fills the empty list; SetSelectedItem then notes whether this is a
 * second choice and lets ExpandSubcategories query the catalog before the base class records the
 * selection. The flags isSubcategory and hasSubcategories are set before that, since the filter
 * over this list reads them to tell whether a choice is final.
 */
#include "app/asset_editor/categories/AssetCategoryList.h"

#include <set>

#include "app/asset_editor/commands/VariationCommands.h"
#include "app/ui/GuiUtils.h"
#include "app/ui/gallery/TileParts.h"
#include "document/catalog/FurnitureCatalog.h"
#include "document/catalog/FurnitureCategoriesStorage.h"
#include "document/catalog/FurnitureSearchStorage.h"
#include "document/catalog/FurnitureSortingHelper.h"
#include "document/core/I18n.h"
#include "document/core/TextureUtils.h"

namespace app {

namespace {

// The categories that the first page of a group's items belongs to, else the group itself.
FurnitureCatalog::Categories CategoriesWithin(const Ref<CategoryInfo>& group) {
    // The search runs only up to its first page that has a value, and ranked holds what the last
    // callback until then reported. A group without any category stands for itself, so the result
    // is never empty.
    FurnitureCatalog::Categories ranked, found;
    auto pages = FurnitureCatalog::SearchFurnitureVariationsPaged(
        Make<SearchInfo>(*group), {.onCategoryFound = [&](const auto& all) { ranked = all; },
                                   .found = std::make_shared<FurnitureCatalog::Found>()});
    while (pages.Next() && !pages.Value()) {
    }
    for (const auto& category : ranked)
        if (FurnitureCatalog::IsNewCategoryInList(category, found)) found.push_back(category);
    return found.empty() ? FurnitureCatalog::Categories{group} : found;
}

std::string NameOfKind(const std::vector<std::string>& tags) {
    std::vector<std::string> words;
    for (const std::string& tag : tags)
        if (!FurnitureCategoriesStorage::IsOptionTag(tag)) std::ranges::copy(GetWords(tag), std::back_inserter(words));
    return I18n::TranslateCaseInsensitive(ToCamelCase(Join(words, " ")));
}

}  // namespace

Ref<Sprite> SubcategoryListItem::LoadPicture() {
    SetTexture(AssetCategoryList::LoadFurnitureThumbnail(*item));
    return GetTexture() ? ProductIn(GetTexture()) : nullptr;
}

Ref<Texture> AssetCategoryList::LoadFurnitureThumbnail(const FurnitureInfo& furniture) {
    // A copy is sorted, so the item keeps its own order. Only the first variation counts: if it
    // has no thumbnail the result is null, even where a cheaper one has.
    auto variations = furniture.GetVariations();
    FurnitureSortingHelper::Sort(SortType::PriceHigh, variations);
    return variations.empty() || variations[0]->thumbnail.empty()
               ? nullptr
               : TextureUtils::LoadFromAssets(variations[0]->thumbnail);
}

std::string AssetCategoryList::SubcategoryTitle(const std::string& kind, const std::string& found,
                                                const std::string& chosen) {
    std::vector<std::string> texts;
    Unite(texts, {kind, found, chosen});
    // Of three different names the kind's own is dropped. "Corner", "Sofas", "Sofas" leave two
    // with 11 characters together and give "Corner / Sofas".
    if (texts.size() == 3) texts.erase(texts.begin());
    const auto singular = [](const std::string& text) { return FurnitureSearchStorage::ToSingleNumber(ToLower(text)); };
    const std::string first = singular(texts.front()), second = singular(texts.back());
    // A single name contains itself and so ends here too. The limit of 14 doesn't count the
    // separator.
    if (Contains(first, second) || Contains(second, first) || CharacterCount(Join(texts, "")) > 14)
        return GuiUtils::GetTruncatedTitle(texts[0], 17);
    return Join(texts, " / ");
}

bool AssetCategoryList::HaveSameTags(const CategoryInfo& a, const CategoryInfo& b) {
    return std::set(a.Tags().begin(), a.Tags().end()) == std::set(b.Tags().begin(), b.Tags().end());
}

void AssetCategoryList::Shown() {
    ListCommand::Shown();
    if (Items().empty()) FillItems();
}

void AssetCategoryList::FillItems() {
    // Names already in the set fail to insert, which leaves out these two and later namesakes. The
    // insertion comes first in the condition, so a hidden category also blocks a later one of its
    // name.
    std::set<std::string> names{"Add Level", "My Items"};
    const auto isEditable = [](const auto& group) {
        return EditFurnitureVariation::CanEditKind(*ItemWithTags(group->Tags()));
    };
    ItemList rows;
    for (const auto& category : FurnitureCategoriesStorage::GetAllCategories(true, true))
        if (names.insert(category->name).second && !category->hidden &&
            std::ranges::any_of(category->Groups(), isEditable))
            rows.push_back(Make<CategoryListItem>(category));
    SetItems(std::move(rows));
}

void AssetCategoryList::SetSelectedItem(Ref<GalleryItem> item) {
    // A null that comes in while another selection is under way is ignored, so it can't reset the
    // flags set for that one.
    if (!item && isSelecting_) return;
    if (!item) hasSubcategories = false;
    // Read before the base class replaces the selection, as it asks whether there was one already.
    isSubcategory = item && SelectedItem();
    const bool wasSelecting = std::exchange(isSelecting_, true);
    if (const auto row = item.As<CategoryListItem>(); row && !hasSubcategories && !isSubcategory)
        ExpandSubcategories(row);
    ListCommand::SetSelectedItem(std::move(item));
    isSelecting_ = wasSelecting;
}

void AssetCategoryList::ExpandSubcategories(const Ref<CategoryListItem>& row) {
    const std::string title = row->category->GetTranslatedTitle();
    ItemList rows = Items();
    // One that a search found isn't among them yet.
    if (IndexOf(row) < 0) rows.push_back(row);
    // Kinds go in behind the row in the order found: with the row at index 2 they get 3, 4 and so
    // on.
    auto place = std::ranges::find(rows, Ref<GalleryItem>(row)) - rows.begin();
    int made = 0;
    for (const auto& group : row->category->Groups())
        for (const auto& within : CategoriesWithin(group)) {
            const auto narrowed = Make<CategoryInfo>(within->name);
            narrowed->filterName = within->filterName;
            auto tags = group->Tags();
            Unite(tags, within->Tags());
            narrowed->SetTags(std::move(tags));
            for (const auto& each : narrowed->Groups()) {
                auto items = FurnitureCatalog::GetFurniture(each->Tags(), false);
                if (items.empty()) {
                    Log::Warning(
                        Concat("Unable to find furniture match for ", title, " > [", Join(each->Tags(), ","), "]"));
                    continue;
                }
                FurnitureSortingHelper::Sort(items);
                const auto kind = Make<CategoryInfo>("-" + within->name);
                kind->SetTags(each->Tags());
                kind->title = SubcategoryTitle(NameOfKind(each->Tags()), within->GetTranslatedTitle(), title);
                // Counted before the check for doubles, so a category whose kinds are still listed
                // from an earlier choice reports them again. If the only kind has the category's
                // own tags, the count is 1 and no row is added.
                made++;
                const auto isSame = [&](const Ref<GalleryItem>& other) {
                    return HaveSameTags(*other.As<CategoryListItem>()->category, *kind);
                };
                if (std::ranges::none_of(rows, isSame))
                    rows.insert(rows.begin() + ++place, Make<SubcategoryListItem>(kind, items[0]));
            }
        }
    // Set before the items change, because the filter's UpdateFilter looks at it while no row is
    // selected yet.
    hasSubcategories = made > 1;
    SetItems(std::move(rows));
}

}  // namespace app
