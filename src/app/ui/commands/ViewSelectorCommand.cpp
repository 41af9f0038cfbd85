/*
 * Shows one of several views in the open panel, following the selected tab. Tabs are made in the
 * order of views_, so a tab's index is also its view's, and startIndex_ carries the choice over
 * from one showing to the next.
 */
#include "app/ui/commands/ViewSelectorCommand.h"

#include "app/ui/toolbars/TabItem.h"

namespace app {

Ref<View> ViewSelectorCommand::ActiveView() {
    const int index = SelectedIndex();
    return index >= 0 && index < int(views_.size()) ? views_[size_t(index)] : nullptr;
}

void ViewSelectorCommand::ShowActive() {
    IViewPanel* panel = View::OpenPanel();
    if (const auto view = ActiveView(); view && panel) view->Show(panel->Instance());
}

void ViewSelectorCommand::Shown() {
    ItemList tabs;
    for (const auto& view : views_)
        tabs.push_back(Make<TabItem>(view->caption, view->caption, view->icon, view->iconActive));
    SetItems(tabs);
    // Not through SetSelectedItem(), which would call the action too.
    BaseSetSelectedItem(startIndex_ >= 0 && startIndex_ < int(tabs.size()) ? tabs[size_t(startIndex_)] : nullptr);
    ShowActive();
    ListCommand::Shown();
}

void ViewSelectorCommand::SetSelectedItem(Ref<GalleryItem> item) {
    if (item == SelectedItem()) return;
    // Before the selection changes, as ActiveView() goes by it.
    if (const auto before = ActiveView()) before->Hide();
    ListCommand::SetSelectedItem(std::move(item));
    startIndex_ = SelectedIndex();  // shown again, it is as it was left
    ShowActive();
    if (action) action();
}

void ViewSelectorCommand::Hidden() {
    for (const auto& view : views_) view->Hide();
    ListCommand::Hidden();
}

void ViewSelectorCommand::Dispose() {
    // Emptied first, so a second call disposes no view twice.
    for (const auto& view : std::exchange(views_, {})) view->Dispose();
    ListCommand::Dispose();
}

}  // namespace app
