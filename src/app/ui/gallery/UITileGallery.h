#pragma once

#include "app/ui/gallery/UIGallery.h"

namespace app {

// Items on a grid: the gallery of nearly every list.
//
// The pattern has a list for each lane, which runs along the scrolling direction. Its numbers say which item of a page
// covers the cell: {{1}} is a plain list, {{1}, {2}, {3}} has three lanes, {{1, 1, 2}, {1, 1, 3}} shows one large item
// and then two small ones. After the largest number the pattern begins anew.
class UITileGallery : public UIGallery {
public:
    std::vector<std::vector<int>> rows{{1}};
    int rowCellMargin = 0, colCellMargin = 0;  // between tiles, up and down and sideways
    // So many tiles fill the view along the scrolling direction, 2.5 for instance; 0: tiles have the proportions of
    // their pictures.
    float fitColumns = 0;
    bool fitProportionally =
        false;  // tiles of a vertical gallery get narrower until their pictures fit the view's height
    bool cropUnfulfilledColumns = false;  // one can't scroll to a last row or column that isn't full

    // The selected tile, else the first one, comes to the beginning of the view.
    void ScrollToSelectedItem() override;

    virtual int ItemWidth() const;
    virtual int ItemHeight() const;

protected:
    float PlaceItems() override;
    Reach CellReach() const override { return UIGalleryBase::CellReach(); }

    int Lanes() const { return int(rows.size()); }
    int PageLength() const { return int(rows[0].size()); }

private:
    // The cells that an item covers: along the scrolling direction, with all pages before it, and the lanes.
    struct Cells {
        int first = 0, last = 0, lane = 0, lastLane = 0;
    };
    Cells CellsOf(int index) const;
    // Width / height of the pictures.
    float ProportionalRatio() const;
    float MaxFitItemHeight() const;

    std::vector<Cells> page_;  // of the first page's items
};

// Each tile is as large as its item says, one after the other.
class UIResizableTileGallery : public UITileGallery {
protected:
    float PlaceItems() override;
};

// One page fills the view.
class UIFloorPlanGallery : public UITileGallery {
public:
    static constexpr int MaxItemHeight = 350;
    int ItemWidth() const override;
    int ItemHeight() const override;
};

}  // namespace app
