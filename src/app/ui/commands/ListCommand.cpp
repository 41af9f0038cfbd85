/*
 * Stores a list's items and the selected one, and raises events for the galleries that show them.
 * A choice goes through BaseSetSelectedItem(), which marks the items before it tells the
 * listeners.
 */
#include "app/ui/commands/ListCommand.h"

#include <algorithm>

#include "app/ui/AppHooks.h"
#include "app/ui/toolbars/ToolbarButton.h"

namespace app {

int ListCommand::IndexOf(const Ref<GalleryItem>& item) const {
    const auto found = item ? std::ranges::find(items_, item) : items_.end();
    return found == items_.end() ? -1 : int(found - items_.begin());
}

void ListCommand::SetItems(ItemList items) {
    items_ = std::move(items);
    if (IndexOf(selectedItem_) < 0) selectedItem_ = nullptr;
    ItemsChanged.Raise();
}

void ListCommand::RemoveItems(const ItemList& items) {
    // Taken before anything is removed, as SelectedItem() may be overridden and make a choice
    // itself.
    const int selected = SelectedIndex();
    // Who deletes the project that the details screen shows sees the one that takes its place.
    const bool followsOn = selected >= 0 && AppHooks::IsDetailsScreen() &&
                           std::ranges::find(items, items_[size_t(selected)]) != items.end();
    ItemList rest = items_;
    // Walks a copy, so that disposing an item may change the caller's list.
    for (const auto& item : ItemList(items)) {
        item->Dispose();
        std::erase(rest, item);
    }
    selectedItem_ = nullptr;
    SetItems(std::move(rest));
    // Removing B from A, B, C puts C at index 1, which is then selected; after removing C, nothing
    // is.
    if (followsOn && selected < int(items_.size())) SetSelectedItem(items_[size_t(selected)]);
}

void ListCommand::BaseSetSelectedItem(Ref<GalleryItem> item) {
    // With `forceSelectionChanged` the same item passes, and listeners hear of it again.
    if (item == selectedItem_ && !forceSelectionChanged) return;
    if (selectedItem_) selectedItem_->SetSelected(false);
    selectedItem_ = std::move(item);
    if (selectedItem_) selectedItem_->SetSelected(true);
    SelectionChanged.Raise();
}

Ref<ToolbarButton> ListCommand::EmptyItemsButton() { return nullptr; }

void ListCommand::Shown() {
    if (filter) filter->Shown();
}

void ListCommand::Hidden() {
    if (filter) filter->Hidden();
    for (const auto& item : items_)
        if (item->IsLoaded()) item->Unload();
}

}  // namespace app
