/*
 * Lays tiles out on a repeating grid. PlaceItems() first reads the pattern in `rows` into `page_`,
 * the cells that each item of one page covers; CellsOf() shifts these by whole pages for later
 * items, and an item's rect follows from its cells, the tile size and the margins. Unless
 * `fitColumns` ties tiles to the view, a vertical gallery derives their height from their width
 * and a horizontal one their width from their height. The subclasses replace either the placing or
 * the two size methods.
 */
#include "app/ui/gallery/UITileGallery.h"

#include <algorithm>
#include <cmath>

namespace app {

void UITileGallery::ScrollToSelectedItem() {
    const int index = std::max(SelectionIndex(), 0);
    if (index < int(Contents().size())) SetScrollPos(StartOf(*Contents()[size_t(index)]) - float(startPadding));
}

// ---- Sizes ----

float UITileGallery::ProportionalRatio() const {
    // One item speaks for all tiles: the third if there are more than two, else the first; 4:3
    // while it has no size.
    const Vec2 size = Contents().empty() ? Vec2(0) : Contents()[Contents().size() > 2 ? 2 : 0]->Size();
    return size.x * size.y > 1 ? size.x / size.y : 4 / 3.f;
}

float UITileGallery::MaxFitItemHeight() const {
    const float height = Area().Height() - fitColumns * float(rowCellMargin) - float(startPadding + endPadding);
    return fitColumns > 0 ? height / fitColumns : height;
}

int UITileGallery::ItemWidth() const {
    const float width = Area().Width();
    if (IsVertical()) {
        const float lane = (width - float(2 * padding + colCellMargin * (Lanes() - 1))) / float(Lanes());
        const bool isLimited = fitProportionally && fitColumns > 0;
        return int(std::floor(isLimited ? std::min(lane, MaxFitItemHeight() * ProportionalRatio()) : lane));
    }
    if (fitColumns <= 0) return int(std::floor(float(ItemHeight()) * ProportionalRatio()));
    // For a width of 375, 2.5 tiles, and margins and paddings of 10: 25 + 10 = 35 goes around
    // them, and each tile gets 340 / 2.5 = 136.
    const float around = fitColumns * float(colCellMargin) + float(startPadding + endPadding - padding);
    return int(std::floor((width - around) / fitColumns));
}

int UITileGallery::ItemHeight() const {
    constexpr int kRoomForBar = 10;
    if (!IsVertical()) {
        // PlaceItems() centres the lanes, so this spare room ends up half above and half below
        // them.
        const int around = 2 * padding + kRoomForBar + rowCellMargin * (Lanes() - 1);
        return int(std::floor((Area().Height() - float(around)) / float(Lanes())));
    }
    const bool fitsView = fitColumns > 0 && !fitProportionally;
    return int(std::floor(fitsView ? MaxFitItemHeight() : float(ItemWidth()) / ProportionalRatio()));
}

// ---- Places ----

UITileGallery::Cells UITileGallery::CellsOf(int index) const {
    const int perPage = int(page_.size());
    Cells cells = page_[size_t(index % perPage)];
    // In {{1, 1, 2}, {1, 1, 3}} index 4 is item 2 of the second page: its cell 2 moves on by 3 to
    // 5. The first lane sets the page's length.
    cells.first += index / perPage * PageLength(), cells.last += index / perPage * PageLength();
    return cells;
}

float UITileGallery::PlaceItems() {
    // Must come before the tile sizes are asked for, as they divide by the number of lanes.
    if (rows.empty() || rows[0].empty()) rows = {{1}};
    int perPage = 1;
    for (const auto& lane : rows)
        for (const int number : lane) perPage = std::max(perPage, number);
    page_.assign(size_t(perPage), {INT_MAX, 0, INT_MAX, 0});
    for (int lane = 0; lane < Lanes(); lane++)
        for (int cell = 0; cell < int(rows[size_t(lane)].size()); cell++) {
            const int number = rows[size_t(lane)][size_t(cell)];
            if (number < 1) continue;
            Cells& cells = page_[size_t(number - 1)];
            cells = {std::min(cells.first, cell), std::max(cells.last, cell), std::min(cells.lane, lane),
                     std::max(cells.lastLane, lane)};
        }
    // INT_MAX would overflow once the cells of earlier pages are added to it.
    for (Cells& cells : page_)
        if (cells.first == INT_MAX) cells = {};  // the pattern left a number out

    const int along = Axis(), across = 1 - along;
    const Vec2 tile(ItemWidth(), ItemHeight()), gap(colCellMargin, rowCellMargin), step = tile + gap;
    auto start = Vec2(startPadding);
    start[across] = std::floor((Area().Size()[across] - float(Lanes()) * step[across] + gap[across]) / 2);
    int lastCell = 0;
    for (int i = 0; i < int(Contents().size()); i++) {
        const Cells cells = CellsOf(i);
        Vec2 place = start, size = tile;
        place[along] += float(cells.first) * step[along], size[along] += float(cells.last - cells.first) * step[along];
        place[across] += float(cells.lane) * step[across];
        size[across] += float(cells.lastLane - cells.lane) * step[across];
        Contents()[size_t(i)]->rect = {place.x, place.y, size.x, size.y};
        lastCell = std::max(lastCell, cells.last);
    }
    const int count = int(Contents().size());
    // Full when one more item would start at another cell. With three lanes and 7 items an eighth
    // would join the seventh in cell 2, so cropping counts only cells 0 and 1.
    const bool isLastFull = CellsOf(count).first != CellsOf(count - 1).first;
    const int shown = cropUnfulfilledColumns && !isLastFull ? lastCell : lastCell + 1;
    return float(startPadding + endPadding) + float(shown) * step[along] - gap[along];
}

// Neither the pattern nor `page_` is used here: each item follows the one before it, centred
// across, and the gap after the last is taken back.
float UIResizableTileGallery::PlaceItems() {
    const int along = Axis(), across = 1 - along;
    const float gap = float(IsVertical() ? rowCellMargin : colCellMargin);
    float at = float(startPadding);
    for (const auto& item : Contents()) {
        const Vec2 size = glm::floor(item->Size());
        Vec2 place(at);
        place[across] = std::floor((Area().Size()[across] - size[across]) / 2);
        item->rect = {place.x, place.y, size.x, size.y};
        at += size[along] + gap;
    }
    return at - gap + float(endPadding);
}

// Along a horizontal gallery the page shares the width: 400 less paddings of 20 and two margins of
// 10 gives three tiles of 120, which PlaceItems() adds up to 400 again.
int UIFloorPlanGallery::ItemWidth() const {
    const float width = Area().Width();
    const int around = IsVertical() ? 2 * padding : startPadding + endPadding,
              count = IsVertical() ? Lanes() : PageLength();
    return int(std::floor((width - float(around + colCellMargin * (count - 1))) / float(count)));
}

int UIFloorPlanGallery::ItemHeight() const {
    const int around = IsVertical() ? startPadding + endPadding : endPadding,
              count = IsVertical() ? PageLength() : Lanes();
    const float height = (Area().Height() - float(around + rowCellMargin * (count - 1))) / float(count);
    return int(std::floor(IsVertical() ? height : std::min(height, float(MaxItemHeight))));
}

}  // namespace app
