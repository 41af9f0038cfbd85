/*
 * Narrows a wrapped list to the items that match chosen tags, with a strip of tags to choose them
 * from. A choice in the strip goes through SetTags() to UpdateFilter(), which copies the matching
 * items out of the inner list and starts Fetch() when fewer than ten are left. Pages that Fetch()
 * asks for come back through the inner list's ItemsChanged and run UpdateFilter() again. The
 * selection stays in the inner list, and its changes are passed on.
 */
#include "app/ui/commands/TagsFilter.h"

#include <algorithm>

#include "app/ui/toolbars/ToolbarButton.h"
#include "document/catalog/EntityStorage.h"

namespace app {

namespace {

constexpr size_t kPage = 10;  // so many matches are a good answer

bool Matches(const std::vector<std::string>& chosen, const Ref<GalleryItem>& item) {
    return document::EntityStorage::HasTagsMatch(chosen, item->tags);
}

}  // namespace

// ---- Tags ----

void Tags::Init() {
    ListCommand::Init();
    SetRowsPattern({{1}});
    SetStartPadding(10);
}

TagsFilter* Tags::FilteredList() const { return list_.Get(); }

void Tags::SetItems(ItemList items) {
    // The full set is kept, since ShowThoseFor() narrows what is shown and must be able to bring a
    // tag back.
    all_ = items;
    ListCommand::SetItems(std::move(items));
}

void Tags::ShowThoseFor(const ItemList& listed) {
    if (!hideEmptyFilters_ || listed.empty()) return;
    ItemList shown;
    std::ranges::copy_if(all_, std::back_inserter(shown), [&](const Ref<GalleryItem>& tag) {
        // The chosen tag stays even without a match, or it couldn't be tapped again to clear it.
        return tag == SelectedItem() ||
               std::ranges::any_of(listed, [&](const Ref<GalleryItem>& item) { return Matches(tag->tags, item); });
    });
    if (shown != Items()) ListCommand::SetItems(std::move(shown));
}

void Tags::SetSelectedItem(Ref<GalleryItem> item) {
    ListCommand::SetSelectedItem(item == SelectedItem() ? nullptr : std::move(item));
    if (list_) list_->SetTags(SelectedItem() ? SelectedItem()->tags : std::vector<std::string>());
}

// ---- TagsFilter ----

void TagsFilter::Init() {
    ListCommand::Init();
    cropUnfulfilledColumns = inner_->cropUnfulfilledColumns;
    filter = inner_->filter;
    if (const auto strip = filter.As<Tags>()) {
        strip->list_ = this;
        // A choice that the strip already has counts from the first UpdateFilter() on.
        if (strip->SelectedItem()) tags_ = strip->SelectedItem()->tags;
    }
    inner_->ItemsChanged.Subscribe(*this, [this] { UpdateFilter(); });
    inner_->SelectionChanged.Subscribe(*this, [this] { FireSelectionChanged(); });
    UpdateFilter();
}

void TagsFilter::SetTags(std::vector<std::string> tags) {
    tags_ = std::move(tags);
    UpdateFilter();
}

void TagsFilter::UpdateFilter() {
    // The strip gets the unfiltered items; with the filtered ones, a choice would remove the tags
    // that lead to other items.
    if (const auto strip = filter.As<Tags>()) strip->ShowThoseFor(inner_->Items());
    ItemList found;
    std::ranges::copy_if(inner_->Items(), std::back_inserter(found),
                         [&](const Ref<GalleryItem>& item) { return tags_.empty() || Matches(tags_, item); });
    if (found != Items()) SetItems(std::move(found));
    if (Items().size() < kPage && !fetching_.IsRunning()) fetching_ = StartRoutine(*this, Fetch(this, kPage));
}

// With tags chosen and 12 matches shown, the aim is 22; without tags, one request to the inner
// list is enough.
void TagsFilter::ExtendItems() {
    if (fetching_.IsRunning()) return;
    if (tags_.empty()) inner_->ExtendItems();
    else fetching_ = StartRoutine(*this, Fetch(this, Items().size() + kPage));
}

// The reference is weak and tested again after each frame's wait, so the routine ends when the
// list is gone.
Routine TagsFilter::Fetch(WeakRef<TagsFilter> list, size_t wanted) {
    while (list && !list->IsDisposed() && list->CanExtendItems() && list->Items().size() < wanted) {
        const Ref<ListCommand> inner = list->inner_;
        const size_t before = inner->Items().size();
        if (!inner->IsLoading()) inner->ExtendItems();
        // Without a connection nothing comes, however often one asks.
        if (!inner->IsLoading() && inner->Items().size() == before) co_return;
        co_await NextFrame();
    }
}

void TagsFilter::SetSelectedItem(Ref<GalleryItem> item) {
    const Ref<GalleryItem> selected = inner_->SelectedItem();
    if (!item && selected && IndexOf(selected) < 0) return;
    inner_->SetSelectedItem(item == selected ? nullptr : std::move(item));
}

void TagsFilter::DragStart(const Ref<GalleryItem>& item, Vec2 pixels) {
    if (auto* draggable = Draggable()) draggable->DragStart(item, pixels);
}

void TagsFilter::DragCancel(const Ref<GalleryItem>& item) {
    if (auto* draggable = Draggable()) draggable->DragCancel(item);
}

void TagsFilter::Shown() {
    ListCommand::Shown();
    inner_->Shown();
}

void TagsFilter::Dispose() {
    // Stopped first, so that it can't ask a disposed list for more.
    fetching_.Stop();
    ListCommand::Dispose();
    inner_->Dispose();
}

}  // namespace app
