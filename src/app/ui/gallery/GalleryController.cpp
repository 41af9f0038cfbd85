/*
 * Keeps a list command and a gallery in step through subscriptions. Changes of the list run
 * through UpdateItems, which hands over the arrangement and contents and ends in UpdateSelection;
 * a choice in the gallery goes back through SelectionChanged. The flag isUpdatingSelection_ marks
 * selections that came from the list, so that they are not sent back to it. Init starts the
 * exchange and Dispose ends it, after which gallery_ is null.
 */
#include "app/ui/gallery/GalleryController.h"

#include "app/ui/GuiUtils.h"
#include "app/ui/commands/IDraggableCommand.h"
#include "app/ui/gallery/UITileGallery.h"
#include "document/core/AppAnalytics.h"

namespace app {

GalleryController::GalleryController(UIGalleryBase& gallery, Ref<ListCommand> command)
    : gallery_(&gallery), command_(std::move(command)) {}

void GalleryController::Init() {
    SceneObject& object = gallery_->Owner();
    // Cuts the name at the first bracket: "Gallery(Clone)" with the id "Sofas" becomes
    // "Gallery-Sofas". A name without a bracket stays whole.
    object.SetName(object.Name().substr(0, object.Name().find('(')) + "-" + command_->GetLogEventId());
    if (auto* gallery = dynamic_cast<UIGallery*>(gallery_.Get())) {
        const auto* draggable = dynamic_cast<IDraggableCommand*>(command_.Get());
        gallery->isDraggable = draggable && draggable->IsDraggable();
        listening_.push_back(gallery->DragOut.Subscribe([this](Vec2 pixels, int index) { DragOut(pixels, index); }));
    }
    // Comes before the subscriptions, so what the command changes in here reaches the gallery
    // through UpdateItems below.
    command_->Shown();
    listening_.push_back(command_->ItemsChanged.Subscribe([this] { UpdateItems(); }));
    listening_.push_back(command_->SelectionChanged.Subscribe([this] { UpdateSelection(); }));
    listening_.push_back(gallery_->ScrollToNewItems.Subscribe([this] { command_->ExtendItems(); }));
    UpdateItems();
    // Subscribed after the first UpdateItems, so that the initial selection is neither logged nor
    // reported as a choice.
    listening_.push_back(gallery_->SelectionChange.Subscribe([this](int, int index) { SelectionChanged(index); }));
    listening_.push_back(Device::ScreenResolutionChanged.Subscribe([this](Vec2) {
        UpdateItems();
        if (gallery_) gallery_->Refresh();
    }));
}

void GalleryController::Dispose() {
    // Subscriptions exist only between Init and the first Dispose, so Hidden is called once for
    // each Shown, even though OnDestroy disposes again. They are dropped first, so nothing that
    // Hidden sets off comes back here.
    if (listening_.empty()) return;
    listening_.clear();
    command_->Hidden();
    gallery_ = nullptr;
}

// ---- From the list to the gallery ----

void GalleryController::UpdateItems() {
    if (!gallery_) return;
    gallery_->emptyItemsTitle = command_->EmptyItemsTitle().Text();
    gallery_->emptyItemsMessage = command_->EmptyItemsMessage().Text();
    gallery_->emptyItemsButton = command_->EmptyItemsButton();
    if (auto* tiles = dynamic_cast<UITileGallery*>(gallery_.Get())) {
        tiles->startPadding = command_->StartPadding(), tiles->endPadding = command_->EndPadding();
        tiles->colCellMargin = command_->ColCellMargin(), tiles->rowCellMargin = command_->RowCellMargin();
        tiles->padding = command_->RowsPadding();
        tiles->rows = command_->RowsPattern();
        tiles->cropUnfulfilledColumns = command_->cropUnfulfilledColumns;
        tiles->fitColumns = command_->FitColumns();
    }
    // Looks into the gallery's present contents, so the same index can mean another item after
    // SetContents. That is why the old item is fetched before it and the new one after.
    const auto chosen = [this](int index) {
        const auto& items = gallery_->Contents();
        return index >= 0 && index < int(items.size()) ? items[size_t(index)] : nullptr;
    };
    const Ref<GalleryItem> before = chosen(gallery_->SelectionIndex());
    gallery_->SetContents(command_->Items());
    // In a list, the same one at another place, or made anew, is no reason to scroll.
    const int index = command_->SelectedIndex();
    const Ref<GalleryItem> now = chosen(index);
    if (dynamic_cast<UITileGallery*>(gallery_.Get()) && before && now &&
        (before == now || (!now->id.empty() && before->id == now->id))) {
        // Setting the index here makes UpdateSelection find nothing to change and return before it
        // scrolls. If the chosen item moves from 2 to 5, the view stays where it is.
        isUpdatingSelection_ = true;
        gallery_->SetSelectionIndex(index);
        isUpdatingSelection_ = false;
    }
    UpdateSelection();
}

void GalleryController::UpdateSelection() {
    const int index = command_->SelectedIndex();
    if (!gallery_ || gallery_->SelectionIndex() == index) return;
    isUpdatingSelection_ = true;
    gallery_->SetSelectionIndex(index);
    isUpdatingSelection_ = false;
    // The gallery is tested again because a subscriber to the selection change may have disposed
    // this controller.
    if (gallery_ && index >= 0 && command_->ScrollToSelection()) gallery_->ScrollToSelectedItem();
}

// ---- From the gallery to the list ----

void GalleryController::SelectionChanged(int index) {
    const auto& items = command_->Items();
    const Ref<GalleryItem> item = index >= 0 && index < int(items.size()) ? items[size_t(index)] : nullptr;
    if (const SceneObject* place = gallery_->Owner().Parent()) LogChoice(*place, item);
    // What the list itself chose need not be told to it; some lists take a second choice as taking the first one back.
    if (isUpdatingSelection_) return;
    const Ref<GalleryItem> before = command_->SelectedItem();
    command_->SetSelectedItem(item);
    const Ref<GalleryItem> chosen = command_->SelectedItem();
    // The list may settle on a third item, which the gallery must then show. If it took the choice
    // or kept its former item, nothing more is done.
    if (chosen != item && chosen != before) UpdateSelection();
}

void GalleryController::DragOut(Vec2 pixels, int index) {
    auto* draggable = dynamic_cast<IDraggableCommand*>(command_.Get());
    const auto& items = command_->Items();
    if (!draggable || index < 0 || index >= int(items.size())) return;
    // Holds its own reference, so the item outlives a change of the list during the drag.
    const Ref<GalleryItem> item = items[size_t(index)];
    LogChoice(gallery_->Owner(), item);
    draggable->DragStart(item, pixels);
}

void GalleryController::LogChoice(const SceneObject& place, const Ref<GalleryItem>& item) const {
    const std::string category = command_->GetLogEventCategory();
    // Without a category of its own, the command is logged under one derived from the place in the
    // scene; no item gives an empty id.
    AppAnalytics::LogEvent(category.empty() ? GuiUtils::GetEventCategory(place) : category, command_->GetLogEventId(),
                           item ? item->id : "");
}

}  // namespace app
