#pragma once

#include <map>
#include <vector>

#include "app/ui/toolbars/ToolbarButton.h"
#include "engine/canvas/ScrollView.h"

namespace app {

// How a gallery stands in its parent.
struct GalleryForm {
    bool isVertical = true;
    bool scrolls = true;
    bool hasHandle = false;  // a scroll bar is seen
    float top = 0;           // this much of the parent stays free above it
};

// A list, a grid or a slide show of any length. Only the items in and near the view have cells, and only these cost
// anything from frame to frame.
//
// Derived galleries say where each item stands; an item fills its cell itself. GalleryController binds a gallery to a
// list.
class UIGalleryBase : public CanvasPart {
public:
    using ItemList = std::vector<Ref<GalleryItem>>;

    // The index before and after; also when both are the same.
    Event<int, int> SelectionChange;
    Event<> ScrollProgress;
    // At every step of scrolling near the end, and when there are more items than before: time for the next page.
    Event<> ScrollToNewItems;

    // Fills `parent`, behind everything else in it.
    template <class T>
    static T* Create(SceneObject& parent, const GalleryForm& form = {}) {
        T* gallery = Instantiate(parent).Add<T>();
        gallery->SetForm(form);
        return gallery;
    }
    virtual void SetForm(const GalleryForm& form);
    bool IsVertical() const { return form_.isVertical; }
    // Destroys the gallery's object, and disposes the command of its button; the items stay.
    void Dispose();

    // ---- Items ----
    const ItemList& Contents() const { return contents_; }
    // Cells stay where the list only grew.
    void SetContents(ItemList items);
    // Makes every cell anew.
    void Refresh();
    int SelectionIndex() const { return selectionIndex_; }  // -1: none
    void SetSelectionIndex(int index);
    // As a tap on it, without waiting whether a second one follows.
    void Choose(const GalleryItem& item);
    struct VisibleItem {
        Ref<GalleryItem> item;
        int index;
        Rect place;  // in the view, y down from its upper edge
    };
    std::vector<VisibleItem> VisibleItems() const;

    // ---- Scrolling: units from the content's beginning ----
    float ScrollPos() const;
    // Goes as far as the content reaches. A fling goes on from there.
    void SetScrollPos(float position);
    virtual void ScrollToSelectedItem() {}
    ScrollView& Scroll() const { return *Owner().Get<ScrollView>(); }
    Rectangle& ContentRect() const { return *Scroll().Content(); }
    float FullGalleryLength() const { return length_; }

    // ---- Room in units, for the next contents ----
    int padding = 0;                       // at the sides
    int startPadding = 0, endPadding = 0;  // before the first and after the last item
    bool centersFewItems = false;          // in the middle while they don't fill the view

    // ---- Seen while there are no items; applied with the next contents ----
    std::string emptyItemsTitle, emptyItemsMessage;
    Ref<ToolbarButton> emptyItemsButton;

    // An item is chosen by a single tap; a double tap means something else. Either way it then ignores taps for
    // a second.
    bool tapSupport = false;

    UIGalleryBase() : CanvasPart(0) {}
    void LateStep() override;
    void Destroyed() override;

protected:
    // Gives every item its `rect`, y down from the content's upper edge, and answers the content's length.
    virtual float PlaceItems() = 0;
    virtual Rectangle* CreateGalleryItemInstance(int index);
    virtual void OnClickListener(int index) { SetSelectionIndex(index); }
    // An item has its cell while it begins less than so many of its lengths before the view, and behind it.
    struct Reach {
        float before, behind;
    };
    virtual float VisibilityFactor() const { return 2; }
    virtual Reach CellReach() const { return {VisibilityFactor(), 2 * VisibilityFactor()}; }
    // Cells that were made stay, however far away.
    virtual bool KeepsCells() const { return false; }

    int Axis() const { return form_.isVertical ? 1 : 0; }
    float ViewLength() const { return Area().Size()[Axis()]; }
    float StartOf(const GalleryItem& item) const { return form_.isVertical ? item.rect.y : item.rect.x; }
    float LengthOf(const GalleryItem& item) const { return item.rect.Size()[Axis()]; }

private:
    static SceneObject& Instantiate(SceneObject& parent);
    void LayOut();
    void PlaceCell(Rectangle& cell, const Rect& place) const;
    // Makes the cells that are needed now, and only these.
    void Populate();
    bool IsNear(const GalleryItem& item, float position) const;
    // The first and the last but one index of whatever stands between two places.
    std::pair<int, int> Between(float from, float to) const;
    void LoadCell(int index);
    void UnloadCell(int index);
    void Clear();
    void ShowEmptyState();
    void CheckEnd();
    void FadeHandle();
    void Tapped(int index);
    static Routine ChooseLater(WeakRef<UIGalleryBase> gallery, int index);

    GalleryForm form_;
    ItemList contents_;
    std::map<int, Ref<Rectangle>> cells_;  // by index
    int selectionIndex_ = -1;
    float length_ = 0, longest_ = 0;
    std::vector<float> reached_, ahead_;  // how far the items up to each one reach; where those from it on begin
    Vec2 measuredSize_{0};
    float lastPosition_ = 0, populatedAt_ = 0;
    bool isMoving_ = false;
    WeakRef<TransparencyGroup> handle_;  // the scroll bar that is in use
    double lastMove_ = 0;
    int tapped_ = -1;  // the item that was tapped last, and when
    double lastTap_ = -1;
    RunningRoutine choosing_;
    WeakRef<class ButtonController> emptyButton_;
};

}  // namespace app
