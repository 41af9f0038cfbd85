#include "app/gallery/filters/RoomFurnitureList.h"

#include "app/gallery/filters/OnlineProjectsFiltersDialog.h"
#include "app/gallery/filters/RoomBuilderState.h"
#include "app/ui/pickers/OnboardingTypesList.h"
#include "document/catalog/CategoryInfo.h"
#include "document/catalog/FurnitureCategoriesStorage.h"
#include "document/core/AppAnalytics.h"

namespace app {

namespace {

std::vector<std::string> ChosenCategories() {
    return RoomBuilderState::Current().Filter().Furniture().value_or(std::vector<std::string>());
}

// Its own, or that of the catalog's category.
std::string IconOf(const RoomTypeInfo::RoomFurnitureInfo& furniture) {
    if (!furniture.icon.empty()) return furniture.icon;
    const auto category = FurnitureCategoriesStorage::GetCategory(furniture.category);
    return category ? category->GetThumbnailFullPath() : "";
}

}  // namespace

void RoomFurnitureList::Init() {
    ListCommand::Init();
    forceSelectionChanged = true;
    SetRowsPattern({{1}, {2}, {3}});
    SetRowsPadding(10);
    SetCellMargin(10);
    FillItems();
    SelectionChanged.Subscribe(*this, [this] {
        if (const auto tile = SelectedItem()) Toggle(tile->id);
    });
    RoomBuilderState::RoomTypeChanged.Subscribe(*this, [this] { FillItems(); });
}

void RoomFurnitureList::FillItems() {
    const ItemList before = Items();
    RemoveItems(before);
    ItemList tiles;
    for (const auto& furniture : RoomBuilderState::Current().RoomType().furniture) {
        tiles.push_back(Make<OnboardingRoomTypeGalleryItem>(IconOf(furniture), furniture.title, false));
        tiles.back()->id = furniture.category;
    }
    SetItems(std::move(tiles));
    UpdateCheckmarks();
}

void RoomFurnitureList::UpdateCheckmarks() {
    const auto chosen = ChosenCategories();
    for (const auto& item : Items()) {
        item->SetSelected(std::ranges::count(chosen, item->id) > 0);
        item.As<OnboardingRoomTypeGalleryItem>()->UpdateCheckmark(item->IsSelected());
    }
}

void RoomFurnitureList::Toggle(const std::string& category) {
    auto chosen = ChosenCategories();
    std::erase(chosen, "-" + category);  // a preset may ask for designs without it
    const bool isOn = std::erase(chosen, category) == 0;
    if (isOn) chosen.push_back(category);
    AppAnalytics::LogEvent(ClassName(*this), "filterFurnitureTypes", isOn ? category : category + "_false");
    RoomFilterInfo& filter = RoomBuilderState::Current().Filter();
    filter.SetFurniture(chosen.empty() ? RoomFilterInfo::Categories() : std::move(chosen));
    UpdateCheckmarks();
}

// ---- Its section among the filters ----

void OnlineProjectsFiltersDialog::AddFurnitureSection() {
    const auto furniture = Make<RoomFurnitureList>();
    const auto clear = [this, furniture] {
        Log("filterFurnitureTypes", "clear");
        RoomBuilderState::Current().Filter().SetFurniture({});
        furniture->UpdateCheckmarks();
    };
    AddTiles(AddSection("#FurnitureDecor", clear), furniture);
    furniture->ItemsChanged.Subscribe(*this, [this] { UpdateSize(); });
    UpdateSize();
}

}  // namespace app
