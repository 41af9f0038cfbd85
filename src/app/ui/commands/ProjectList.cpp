/*
 * Keeps a list of project cards that has, where a subclass enables it, a mode for ticking several,
 * and holds the small commands for saving a copy and for syncing. SetItems() gives the cards a
 * long tap that turns the mode on; the ticks themselves live in the cards, so GetSelectedItems()
 * asks them on each call. Sync and SyncEnable keep no state of their own and read AppHooks and
 * MyProjectsStorage whenever they are asked.
 */
#include "app/ui/commands/ProjectList.h"

#include "app/ui/AppHooks.h"
#include "app/ui/popups/Dialog.h"
#include "document/storage/MyProjectsStorage.h"

namespace app {

using namespace document;

namespace {

IProjectCard* CardOf(const Ref<GalleryItem>& item) { return dynamic_cast<IProjectCard*>(item.Get()); }

}  // namespace

void ProjectList::SetSelectableMode(bool on) {
    const bool before = SelectableMode();
    isSelectable_ = on;
    // The effective mode is compared, not the flag: where EnableSelectable() is false, switching
    // on stores the flag but raises nothing.
    if (SelectableMode() == before) return;
    OnSelectableModeChange();
    SelectableModeChange.Raise();
}

// A choice made during navigation is dropped, not put off, and so is a request to clear it.
void ProjectList::SetSelectedItem(Ref<GalleryItem> item) {
    if (!AppHooks::IsNavigating()) ListCommand::SetSelectedItem(std::move(item));
}

void ProjectList::SetItems(ItemList items) {
    if (EnableSelectable()) {
        // Weak, as the list holds the cards and they hold these commands: a Ref would close a
        // cycle.
        const WeakRef<ProjectList> list = this;
        for (const auto& item : items)
            if (IProjectCard* card = CardOf(item)) {
                card->longTapCommand = Make<CustomActionCommand>(
                    [list] {
                        if (list) list->SetSelectableMode(true);
                    },
                    "SelectableModeChange");
                card->longTapVisibility = Make<VisibilityCommand>([list] { return list && !list->SelectableMode(); });
            }
    }
    ListCommand::SetItems(std::move(items));
}

ListCommand::ItemList ProjectList::GetSelectedItems() const {
    ItemList ticked;
    if (SelectableMode())
        for (const auto& item : Items())
            if (const IProjectCard* card = CardOf(item); card && card->IsTicked().value_or(false))
                ticked.push_back(item);
    return ticked;
}

Ref<GalleryItem> ProjectList::GetSelectedItem() {
    if (SelectableMode()) {
        const auto ticked = GetSelectedItems();
        return ticked.size() == 1 ? ticked.front() : nullptr;
    }
    const auto selected = SelectedItem();
    return CardOf(selected) ? selected : nullptr;
}

void ProjectList::SelectAll() {
    if (!SelectableMode()) return;
    SetSelectedItem(nullptr);
    for (const auto& item : Items())
        if (IProjectCard* card = CardOf(item)) card->SetTicked(true);
    // Raised after the loop, so that a listener asking GetSelectedItems() finds the ticks set.
    FireSelectionChanged();
}

void ProjectList::Dispose() {
    ListCommand::Dispose();
    // Walks a copy, so an item whose disposal alters the list can't upset the loop.
    for (const auto& item : ItemList(Items())) item->Dispose();
}

void SaveACopyProject::Click() {
    Dialog::HideAllPopups();
    AppHooks::SaveACopy();
}

// ---- In step with the server ----

bool Sync::Visible() const { return Command::Visible() && MyProjectsStorage::SyncAllowed(); }

Caption Sync::Caption() const {
    switch (AppHooks::Sync()) {
        case AppHooks::SyncStatus::Pending: return "#SyncPending";
        case AppHooks::SyncStatus::Ready: return "#SyncReady";
        default: break;
    }
    const std::string progress = AppHooks::SyncProgress();
    // The type is qualified because Caption alone names this method here.
    return progress.empty() ? document::Caption("#SyncUpdatingPrepare") : progress;
}

std::string Sync::Icon() const {
    switch (AppHooks::Sync()) {
        case AppHooks::SyncStatus::Pending: return "other/pending@2x.png";
        case AppHooks::SyncStatus::Ready: return "icon_3d_editor/edit_furniture/ok_black@2x.png";
        default: return "other/loading@2x.png";
    }
}

// The loading icon also stands for any status besides Pending and Ready, but it turns for
// InProcess alone.
bool Sync::IconRotatingAnimation() const { return AppHooks::Sync() == AppHooks::SyncStatus::InProcess; }

void Sync::Click() { AppHooks::StartSync(); }

bool SyncEnable::Visible() const { return Command::Visible() && !MyProjectsStorage::SyncAllowed(); }

void SyncEnable::Click() { AppHooks::SignIn("#SyncDisabledLoginNotification"); }

}  // namespace app
