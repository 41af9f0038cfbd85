/*
 * Opens the furniture catalog on a category that is looked up at each click. The constructor may
 * exchange the name for the developer's own items, and Click then goes by the name that is left.
 */
#include "app/editor/catalog_ui/AddFurniture.h"

#include "app/editor/catalog_ui/FurnitureCatalogController.h"
#include "app/state/EditorHelper.h"
#include "document/catalog/EntityStorage.h"
#include "document/catalog/FurnitureCategoriesStorage.h"
#include "document/core/Settings.h"

namespace app {

namespace {

constexpr char kEditRoomCategory[] = "EditRoomCategory";

bool HasOwnItems() {
    return !EntityStorage::Instance().Get({"Debug"}, false, true).empty() ||
           !EntityStorage::Instance().Get({"Published"}, false, true).empty();
}

}  // namespace

AddFurniture::AddFurniture(std::string categoryName, SortType sort, bool isTutorial)
    : categoryName_(std::move(categoryName)), sort_(sort), isTutorial_(isTutorial) {
    // Decided once, when the button is made: items that appear later don't change it. From then on
    // the button counts as a named one, so Click neither touches the hint nor opens the whole
    // catalog.
    if (Settings::DebugFurnitureMode() && (categoryName_.empty() || categoryName_ == kEditRoomCategory) &&
        HasOwnItems())
        categoryName_ = "My Items";
}

bool AddFurniture::Visible() const {
    const auto level = EditorHelper::ViewedLevel();
    return Command::Visible() && level && (level->Walls().Count() > 0 || level->Rooms().Count() > 0);
}

void AddFurniture::Click() {
    // The general button alone puts an end to the hint; one with a category, or of the tutorial,
    // leaves it.
    if (SessionInfo* session = EditorHelper::Session(); session && categoryName_.empty() && !isTutorial_) {
        Settings::AddFurnitureHintShowed.Set(true);
        session->needShowAddFurnitureHint = false;
    }
    // Outside the strict mode the category for editing a room stands for the whole catalog too.
    const bool isAll =
        categoryName_.empty() || (categoryName_ == kEditRoomCategory && !EditorHelper::EditRoomModeStrict());
    // Looked up now: the tree is that for the room which is viewed.
    auto category = isAll ? Make<CategoryInfo>() : FurnitureCategoriesStorage::GetCategory(categoryName_);
    // A name the catalog doesn't know becomes a category of its own, and here alone `sort_`
    // counts.
    if (!category) category = Make<CategoryInfo>(categoryName_), category->sort = sort_;
    FurnitureCatalogController::Instance().AddFurniture(category);
}

}  // namespace app
