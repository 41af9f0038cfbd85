#pragma once

#include <string>

#include "app/ui/commands/IDraggableCommand.h"
#include "app/ui/commands/ListCommand.h"

namespace app {

class TagsFilter;

// A strip of tags above a list: choosing one shows only the items that carry it, choosing it again shows all. An item
// of the strip holds the tags that it stands for.
class Tags : public ListCommand {
public:
    explicit Tags(bool hideEmptyFilters = true) : hideEmptyFilters_(hideEmptyFilters) {}

    // All that the strip could show. Those that nothing in the list answers to are left out, unless that isn't wanted.
    void SetItems(ItemList items) override;
    void SetSelectedItem(Ref<GalleryItem> item) override;

protected:
    void Init() override;
    // The list that it narrows, or none.
    TagsFilter* FilteredList() const;

private:
    friend class TagsFilter;
    void ShowThoseFor(const ItemList& listed);

    bool hideEmptyFilters_;
    ItemList all_;
    WeakRef<TagsFilter> list_;
};

// The items of another list that carry the chosen tags. In everything else it is that list, which it owns.
class TagsFilter : public ListCommand, public IDraggableCommand {
public:
    explicit TagsFilter(Ref<ListCommand> inner) : inner_(std::move(inner)) {}

    const Ref<ListCommand>& InnerCommand() const { return inner_; }
    const std::vector<std::string>& ChosenTags() const { return tags_; }
    void SetTags(std::vector<std::string> tags);

    Ref<GalleryItem> SelectedItem() override { return inner_->SelectedItem(); }
    // Choosing the selected item again clears the choice. One that the tags hide stays chosen.
    void SetSelectedItem(Ref<GalleryItem> item) override;
    bool ScrollToSelection() const override { return inner_->ScrollToSelection(); }

    bool IsDraggable() const override { return Draggable() != nullptr; }
    void DragStart(const Ref<GalleryItem>& item, Vec2 pixels) override;
    void DragCancel(const Ref<GalleryItem>& item) override;

    bool CanExtendItems() const override { return inner_->CanExtendItems(); }
    bool IsLoading() const override { return inner_->IsLoading(); }
    // Fetches pages until ten more items match, or there are no more.
    void ExtendItems() override;

    void Shown() override;
    void Dispose() override;
    std::string GetLogEventId() const override { return inner_->GetLogEventId() + "_" + ListCommand::GetLogEventId(); }
    std::string GetLogEventCategory() const override { return inner_->GetLogEventCategory(); }

    document::Caption EmptyItemsTitle() const override { return inner_->EmptyItemsTitle(); }
    document::Caption EmptyItemsMessage() const override { return inner_->EmptyItemsMessage(); }
    Ref<ToolbarButton> EmptyItemsButton() override { return inner_->EmptyItemsButton(); }
    float FitColumns() const override { return inner_->FitColumns(); }
    int RowsPadding() const override { return inner_->RowsPadding(); }
    int CellMargin() const override { return inner_->CellMargin(); }
    int ColCellMargin() const override { return inner_->ColCellMargin(); }
    int RowCellMargin() const override { return inner_->RowCellMargin(); }
    int StartPadding() const override { return inner_->StartPadding(); }
    int EndPadding() const override { return inner_->EndPadding(); }
    std::vector<std::vector<int>> RowsPattern() const override { return inner_->RowsPattern(); }

protected:
    void Init() override;
    virtual void UpdateFilter();

private:
    IDraggableCommand* Draggable() const { return dynamic_cast<IDraggableCommand*>(inner_.Get()); }
    static Routine Fetch(WeakRef<TagsFilter> list, size_t wanted);

    Ref<ListCommand> inner_;
    std::vector<std::string> tags_;
    RunningRoutine fetching_;
};

}  // namespace app
