/*
 * Translates between an item's placement tags and one of seven planes, and offers the planes that
 * suit its category as tabs. The row order of kPlanes ties this together: a plane's number picks
 * its name, its flags and its entry in isLeftOut. Reading goes from the tags through GetPlain to a
 * plane, whose name finds the tab; choosing goes from the tab's data through FromPlain back to the
 * tags. The choice isn't stored here but derived from the view model anew, at Init, at Shown and
 * at its changes.
 */
#include "app/asset_editor/geometry/PlacementTabList.h"

#include "app/ui/toolbars/TabItem.h"

namespace app {

namespace {

using enum FurniturePlane;

// By plane.
constexpr std::pair<const char*, FurniturePositioning> kPlanes[] = {
    {"Floor", {.floor = true}},
    {"Wall", {.wall = true}},
    {"FloorByTheWall", {.floor = true, .wall = true}},
    {"Ceiling", {.ceiling = true}},
    {"WallsAndCeiling", {.wall = true, .ceiling = true, .fullDragOnPlanes = true}},
    {"WallsAndFloor", {.floor = true, .wall = true, .fullDragOnPlanes = true}},
    {"Everywhere", {true, true, true, true}}};

}  // namespace

// The plane's number is the index, so the rows must keep the enum's order. The name is also the
// tab's id and, after "#On", its caption's key.
std::string NameOf(FurniturePlane plane) { return kPlanes[int(plane)].first; }

FurniturePositioning FurniturePositioning::FromPlain(FurniturePlane plane) { return kPlanes[int(plane)].second; }

// Undoes FromPlain: WallsAndCeiling gives wall, ceiling and fullDragOnPlanes, passes the first two
// lines and comes back at the third. Without a wall the drag flag has no say, and floor with
// ceiling counts as Ceiling.
FurniturePlane FurniturePositioning::GetPlain() const {
    if (!wall) return ceiling ? FurniturePlane::Ceiling : FurniturePlane::Floor;
    if (!fullDragOnPlanes) return floor ? FloorByTheWall : FurniturePlane::Wall;
    if (ceiling) return floor ? Everywhere : WallsAndCeiling;
    return floor ? WallsAndFloor : FurniturePlane::Floor;
}

FurniturePlane PlacementTabList::GetPlacementFromViewModel(const AssetEditorDialogViewModel& viewModel) {
    const auto& item = viewModel.GetAsset().furnitureInfo;
    if (!item) return FurniturePlane::Floor;
    return FurniturePositioning{item->IsFloorFurniture(), item->IsWallFurniture(), item->IsCeilingFurniture(),
                                viewModel.HasTag("FullDragOnPlanes")}
        .GetPlain();
}

bool PlacementTabList::IsFloorByCategory(const FurnitureInfo& item) {
    return std::ranges::find_first_of(item.Tags(), ConfigStorage::Tags(TagGroup::FloorFurniture)) != item.Tags().end();
}

void PlacementTabList::Init() {
    ListCommand::Init();
    UpdateItems();
    changes_ = viewModel_->Changed.Subscribe([this] { UpdateItems(); });
}

void PlacementTabList::Shown() {
    UpdateItems();
    ListCommand::Shown();
}

void PlacementTabList::Dispose() {
    // The handler holds a bare pointer to this list, so the subscription ends before the rest is
    // torn down.
    changes_.End();
    ListCommand::Dispose();
}

bool PlacementTabList::Visible() const {
    const auto kind = viewModel_->CategoryItem();
    return !kind->IsWallFurniture() && !kind->IsCeilingFurniture();
}

void PlacementTabList::UpdateItems() {
    const auto kind = viewModel_->CategoryItem();
    const bool stands = IsFloorByCategory(*kind), onWall = kind->IsWallFurniture(),
               onCeiling = kind->IsCeilingFurniture();
    // A category that only stands keeps Floor, FloorByTheWall and WallsAndFloor, and Everywhere if
    // it supports the autorotation.
    const bool isLeftOut[] = {onWall || onCeiling,
                              stands || onCeiling,
                              onCeiling,
                              stands || onWall,
                              stands,
                              onCeiling,
                              !kind->SupportsAutorotateVerticalToHorizontal()};  // by plane
    ItemList tabs;
    for (size_t i = 0; i < std::size(kPlanes); i++) {
        if (isLeftOut[i]) continue;
        tabs.push_back(Make<TabItem>(kPlanes[i].first, Caption::Key(Concat("#On", kPlanes[i].first))));
        tabs.back()->data = FurniturePlane(i);
    }
    const auto id = [](const Ref<GalleryItem>& tab) { return tab->id; };
    // Tabs with the same ids in the same order stay as they are; the selection is brought up to
    // date in either case.
    if (!std::ranges::equal(tabs, Items(), {}, id, id)) SetItems(std::move(tabs));
    BaseSetSelectedItem(SelectedItem());
}

Ref<GalleryItem> PlacementTabList::SelectedItem() {
    const auto found = std::ranges::find(Items(), NameOf(GetPlacementFromViewModel(*viewModel_)),
                                         [](const auto& tab) { return tab->id; });
    return found == Items().end() ? nullptr : *found;
}

void PlacementTabList::SetSelectedItem(Ref<GalleryItem> item) {
    // The pointer form of any_cast gives null for data of another type, so such a tab, like a null
    // one, changes nothing.
    if (const auto* plane = item ? std::any_cast<FurniturePlane>(&item->data) : nullptr) SetPlacement(*plane);
}

void PlacementTabList::SetPlacement(FurniturePlane plane) {
    // Choosing the present plane again must not mark the thumbnails as outdated.
    if (plane == GetPlacementFromViewModel(*viewModel_)) return;
    const auto flags = FurniturePositioning::FromPlain(plane);
    // False is written too, which clears what the former plane had set.
    viewModel_->SetTag("Wall", flags.wall);
    viewModel_->SetTag("Floor", flags.floor);
    viewModel_->SetTag("Ceiling", flags.ceiling);
    viewModel_->SetTag("FullDragOnPlanes", flags.fullDragOnPlanes);
    viewModel_->SetTag("AutorotateVerticalToHorizontal",
                       flags.fullDragOnPlanes && !viewModel_->CategoryItem()->SupportsAutorotateVerticalToHorizontal());
    for (const auto& variation : viewModel_->GetAsset().variations) variation->SetThumbnailDirty();
    viewModel_->NotifyChanged();
}

}  // namespace app
