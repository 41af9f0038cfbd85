/*
 * Fills a page with tiles for the subcategories of one category and acts on a tap. Each time the
 * list is shown, FillItems fetches the subcategories, drops those without a page, arranges them
 * and makes a tile for each. On the first page ArrangeRoot moves categories to the front and
 * answers how many are recommended, which decides the grid pattern. InFixedPositions comes after
 * it, because it counts positions from the end of the recommended ones. A tap runs an action, or
 * opens the category through FurnitureCatalogController.
 */
#include "app/editor/catalog_ui/CategoryList.h"

#include <algorithm>

#include "app/editor/catalog_ui/CatalogEditing.h"
#include "app/editor/catalog_ui/CatalogPages.h"
#include "app/editor/catalog_ui/CategoryListItem.h"
#include "app/editor/catalog_ui/FurnitureCatalogController.h"
#include "app/editor/catalog_ui/ViewedRoom.h"
#include "app/editor/plan2d/AddLevel.h"
#include "app/editor/plan2d/WallSizeCommands.h"
#include "app/editor/styles/ModularFurnitureController.h"
#include "app/state/EditorHelper.h"
#include "app/state/SelectionManager.h"
#include "app/ui/popups/Dialog.h"
#include "document/catalog/FurnitureCategoriesStorage.h"
#include "document/catalog/RecentFurnitureController.h"
#include "document/core/AppAnalytics.h"
#include "document/core/AppSettingsController.h"
#include "document/core/TextureUtils.h"

namespace app {

namespace {

const AppSettingsInfo& Switches() { return AppSettingsController::AppSettingsData(); }

// Answers the first of that name, or none.
Ref<CategoryInfo> TakeOut(CategoryList::Categories& categories, std::string_view name) {
    const auto found = std::ranges::find_if(categories, [&](const auto& each) { return each->name == name; });
    if (found == categories.end()) return nullptr;
    // Copied before the erase, which invalidates the iterator.
    Ref<CategoryInfo> taken = *found;
    categories.erase(found);
    return taken;
}

bool IsSwitch(const CategoryInfo& category) { return category.name == "AddPlinths" || category.name == "AddMoldings"; }

// A part of the kitchen, which shows the finish that it has at present.
class StyleListItem final : public CategoryListItem {
public:
    using CategoryListItem::CategoryListItem;

    // None for any other category.
    static BaseModularStyleController* StyleOf(const CategoryInfo& category) {
        // There is a style only while a session has its controller, and only for a category
        // without a thumbnail of its own; CreateTile then falls through to the plain tile.
        ModularFurnitureController* styles = ModularFurnitureController::OfSession();
        if (!styles || !category.GetThumbnailAssetPath().empty()) return nullptr;
        if (category.name == "Countertop") return &styles->countertop;
        if (category.name == "BaseCabinetFront") return &styles->baseCabinets;
        if (category.name == "WallCabinetFront") return &styles->wallCabinets;
        return category.name == "CabinetFrame" ? &styles->frames : nullptr;
    }

private:
    Ref<Sprite> LoadPicture() override {
        // Looked up again at loading instead of being kept from CreateTile. With no style or no
        // finish the tile stays without a picture.
        BaseModularStyleController* style = StyleOf(*category);
        const auto finish = style ? style->RequestValue([&] { return style->GetMaterialData(); }, true) : nullptr;
        if (!finish) return nullptr;
        const auto texture = finish->HasTexture() ? TextureUtils::LoadFromAssets(*finish->texturePath) : nullptr;
        // A finish without a texture, or with one that fails to load, is shown as a small plain
        // square of its colour.
        SetTexture(texture ? texture : TextureUtils::CreateTexture(finish->ThumbnailColor(), 8, 8));
        return Make<Sprite>(GetTexture());
    }
};

Ref<CategoryListItem> CreateTile(const Ref<CategoryInfo>& category) {
    if (StyleListItem::StyleOf(*category)) return Make<StyleListItem>(category);
    if (!IsSwitch(*category)) return Make<CategoryListItem>(category);
    const bool isPlinth = category->name == "AddPlinths";
    // The state is read once, when the tile is made; the refill in Shown brings it up to date.
    return Make<ToggleListItem>(category, TogglePlinthsInRoom::HasPlinths(isPlinth),
                                [isPlinth](bool on) { TogglePlinthsInRoom::StaticClick(on, isPlinth); });
}

}  // namespace

void CategoryList::Init() {
    ListCommand::Init();
    SetRowsPattern(GetGridPattern(0));
    if (!Switches().furnitureCatalogGridLayout) return;
    SetCellMargin(5);
    SetRowsPadding(13), SetStartPadding(2), SetEndPadding(16);
}

std::vector<std::vector<int>> CategoryList::GetGridPattern(int recommended) {
    if (!Switches().furnitureCatalogGridLayout) return {{1}};
    if (recommended == 0) return {{1}, {2}};
    std::vector<std::vector<int>> columns(2);
    // A slot listed in both columns is a tile across both. With one recommended the columns are
    // 1,2,4,... and 1,3,5,...; with two they are 1,2,3,5,... and 1,2,4,6,...
    for (int slot = 1; slot <= recommended; slot++) columns[0].push_back(slot), columns[1].push_back(slot);
    for (int slot = recommended + 1; slot <= 100; slot += 2) columns[0].push_back(slot), columns[1].push_back(slot + 1);
    return columns;
}

void CategoryList::Shown() {
    ListCommand::Shown();
    FillItems();
    if (SelectionManager* selection = EditorHelper::Selection()) selection->LayAside();
}

void CategoryList::SetSelectedItem(Ref<GalleryItem> item) {
    const auto tile = item.As<CategoryListItem>();
    // These two names stand for actions and not for pages, so they must be caught before
    // ExpandCategory.
    if (tile && tile->category->name == "Add Level") {
        Dialog::HideAll(false);
        return AddLevel::StaticClick();
    }
    if (tile && tile->category->name == "Add New Item") {
        AppAnalytics::LogEvent(ClassName(*this), "AddAsset");
        return CatalogEditing::AddAsset();
    }
    // A tap on a toggle tile does nothing here: its own switch does the work.
    if (tile && !tile.As<ToggleListItem>()) FurnitureCatalogController::Instance().ExpandCategory(tile->category, true);
}

// ---- Which categories, in which order ----

void CategoryList::FillItems() {
    Categories categories = FurnitureCategoriesStorage::GetSubcategories(*category_);
    // Switches stay without being asked for a page, since they open none.
    std::erase_if(categories, [](const auto& each) { return !IsSwitch(*each) && !CatalogPages::HasPage(*each); });
    // ArrangeRoot reorders the list in place, and its count must reach the pattern, or the wide
    // slots would go to the wrong tiles.
    if (category_->name.empty()) SetRowsPattern(GetGridPattern(ArrangeRoot(categories)));
    if (Switches().enableCategoryPositionIndex) categories = InFixedPositions(categories);

    ItemList tiles;
    for (const auto& category : categories) {
        // Needed for when InFixedPositions, which drops hidden ones itself, is switched off.
        if (category->hidden) continue;
        const auto tile = CreateTile(category);
        // The list holds its tiles, so a strong reference back would keep both alive for good. If
        // the list is gone, the category is still recorded as skipped and only the refill is left
        // out.
        tile->closeCallback = [list = WeakRef(this)](const CategoryInfo& closed) {
            ViewedRoom::SkipCategory(closed.name);
            if (list) list->FillItems();
        };
        tiles.push_back(tile);
    }
    SetItems(std::move(tiles));
}

int CategoryList::ArrangeRoot(Categories& categories) {
    if (RecentFurnitureController::VariationsId().empty()) TakeOut(categories, "Recent");
    if (EditorHelper::Is2D() && EditorHelper::EditRoomModeMixed()) return PutOpeningsFirst(categories);
    if (!Switches().enableCategoryRecommendations) return 0;

    const Categories recommended = ViewedRoom::GetRecommendedCategories();
    // Taken out first so that none appears twice: A, B, C with C recommended becomes C, A, B, and
    // the answer is 1.
    for (const auto& category : recommended) TakeOut(categories, category->name);
    categories.insert(categories.begin(), recommended.begin(), recommended.end());
    return int(recommended.size());
}

int CategoryList::PutOpeningsFirst(Categories& categories) {
    auto walls = TakeOut(categories, "Interior Wall");
    // The walls may be missing from this page's categories, and are then looked up by tag.
    if (!walls) walls = FurnitureCategoriesStorage::GetCategoryByTags({"InteriorWall"});
    if (walls) categories.insert(categories.begin(), walls);
    const auto parent = TakeOut(categories, "Windows and Doors");
    const Categories openings = parent ? FurnitureCategoriesStorage::GetSubcategories(*parent) : Categories();
    // Inserted after the walls but at the same place, so the order is openings, walls, then the
    // rest.
    categories.insert(categories.begin(), openings.begin(), openings.end());
    if (!Switches().enableCategoryRecommendations) return 0;

    const auto skipped = ViewedRoom::SkippedCategories();
    // Skipping "Windows" leaves no opening recommended, skipping only "Doors" leaves the first
    // one, and skipping neither leaves two.
    const size_t wanted = std::ranges::count(skipped, "Windows") ? 0 : std::ranges::count(skipped, "Doors") ? 1 : 2;
    const size_t count = std::min(wanted, openings.size());
    // These are the same objects that were inserted above, so the marks reach the tiles. The index
    // of -1 keeps InFixedPositions from moving them out of the front.
    for (size_t i = 0; i < count; i++) openings[i]->recommended = true, openings[i]->positionIndex = -1;
    return int(count);
}

CategoryList::Categories CategoryList::InFixedPositions(const Categories& categories) {
    // The number of recommended ones at the very front; a later one behind an ordinary category
    // doesn't count.
    const auto recommended =
        std::ranges::find_if(categories, [](const auto& each) { return !each->recommended; }) - categories.begin();
    Categories list;
    for (const auto& category : categories)
        if (!category->hidden && category->positionIndex < 0) list.push_back(category);
    for (const auto& category : categories) {
        if (category->hidden || category->positionIndex < 0) continue;
        // Nothing is inserted behind the last category without a position, so that one stays last.
        // An empty list gives 0 instead of -1.
        const auto beforeLast = std::max<std::ptrdiff_t>(std::ssize(list) - 1, 0);
        // With R recommended and A, B free, index 1 gives min(1 + 1, 2) = 2, so R, A, P, B. Index
        // 9 ends up there too. A second one with the same index goes before the first.
        list.insert(list.begin() + std::min(recommended + category->positionIndex, beforeLast), category);
    }
    return list;
}

}  // namespace app
