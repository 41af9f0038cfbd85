#pragma once

#include <optional>
#include <vector>

#include "app/ui/commands/Command.h"
#include "app/ui/gallery/GalleryItem.h"
#include "engine/base/Event.h"

namespace app {

class ToolbarButton;

// The command behind a list, a gallery, a tab strip or a menu: it owns the items and knows the selected one. A gallery
// only shows them and brings the person's choice here.
//
// Derived classes fill their items in Init(), after that of the base.
class ListCommand : public Command {
public:
    using ItemList = std::vector<Ref<GalleryItem>>;

    Event<> SelectionChanged, ItemsChanged;

    // ---- Items ----
    const ItemList& Items() const { return items_; }
    // A selected item that is no longer among them is forgotten, without a SelectionChanged.
    virtual void SetItems(ItemList items);
    // Disposes them.
    virtual void RemoveItems(const ItemList& items);
    int IndexOf(const Ref<GalleryItem>& item) const;  // -1: not among them

    // ---- Choice ----
    // Derived classes may translate or refuse a choice.
    virtual Ref<GalleryItem> SelectedItem() { return selectedItem_; }
    virtual void SetSelectedItem(Ref<GalleryItem> item) { BaseSetSelectedItem(std::move(item)); }
    int SelectedIndex() { return IndexOf(SelectedItem()); }
    // Choosing the selected item again counts as a change.
    bool forceSelectionChanged = false;
    // The gallery follows the selection.
    virtual bool ScrollToSelection() const { return true; }

    // ---- An empty list ----
    virtual document::Caption EmptyItemsTitle() const { return ""; }
    virtual document::Caption EmptyItemsMessage() const { return ""; }
    virtual Ref<ToolbarButton> EmptyItemsButton();  // none

    // ---- More items than there are yet ----
    virtual bool CanExtendItems() const { return canExtendItems_; }
    virtual void SetCanExtendItems(bool can) { canExtendItems_ = can; }
    // Called whenever a gallery was scrolled to its end. Fetches a further page unless one is on its way.
    virtual void ExtendItems() {}
    virtual bool IsLoading() const { return false; }

    // ---- Being shown ----
    virtual void Shown();
    // Unloads the items.
    virtual void Hidden();
    // A list beside this one that filters it, such as a strip of tags.
    Ref<ListCommand> filter;
    // Empty: that of the panel that shows the list.
    virtual std::string GetLogEventCategory() const { return ""; }

    // ---- How a tile gallery arranges the items. What isn't set follows from the one before ----
    virtual float FitColumns() const { return fitColumns_; }  // 0: as the pattern says
    void SetFitColumns(float columns) { fitColumns_ = columns; }
    virtual int RowsPadding() const { return rowsPadding_; }
    void SetRowsPadding(int padding) { rowsPadding_ = padding; }
    virtual int CellMargin() const { return cellMargin_.value_or(RowsPadding()); }
    void SetCellMargin(int margin) { cellMargin_ = margin; }
    virtual int ColCellMargin() const { return colCellMargin_.value_or(CellMargin()); }
    void SetColCellMargin(int margin) { colCellMargin_ = margin; }
    virtual int RowCellMargin() const { return rowCellMargin_.value_or(CellMargin()); }
    void SetRowCellMargin(int margin) { rowCellMargin_ = margin; }
    virtual int StartPadding() const { return startPadding_.value_or(RowsPadding()); }
    void SetStartPadding(int padding) { startPadding_ = padding; }
    virtual int EndPadding() const { return endPadding_.value_or(StartPadding()); }
    void SetEndPadding(int padding) { endPadding_ = padding; }
    virtual std::vector<std::vector<int>> RowsPattern() const { return rowsPattern_; }
    void SetRowsPattern(std::vector<std::vector<int>> pattern) { rowsPattern_ = std::move(pattern); }
    bool cropUnfulfilledColumns = false;  // leaves out a last column that it cannot fill
    float preferredGalleryHeight = 0;     // of the strip that shows this list as a filter; 0: the usual one

protected:
    void Init() override { SetItems({}); }
    // The plain store behind the selection.
    void BaseSetSelectedItem(Ref<GalleryItem> item);
    const Ref<GalleryItem>& BaseGetSelectedItem() const { return selectedItem_; }
    // Without a word: the one that stands for the selected item in the items that come next.
    void KeepSelected(Ref<GalleryItem> item) { selectedItem_ = std::move(item); }
    void FireSelectionChanged() { SelectionChanged.Raise(); }

private:
    ItemList items_;
    Ref<GalleryItem> selectedItem_;
    bool canExtendItems_ = false;
    float fitColumns_ = 0;
    int rowsPadding_ = 0;
    std::optional<int> cellMargin_, colCellMargin_, rowCellMargin_, startPadding_, endPadding_;
    std::vector<std::vector<int>> rowsPattern_;
};

}  // namespace app
