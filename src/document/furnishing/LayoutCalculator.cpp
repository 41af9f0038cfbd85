/*
 * Lays out a container's children on a grid and derives the container's size from it. Odd lines of
 * the grid hold the areas at the start, in the middle and at the end; even lines are the gaps
 * around them. The constructor fills the cells, drops empty lines, widens the gaps and adds up the
 * size. SetSize then settles the final size, against which SetPositions measures, so it has to
 * come first. Places are counted from the container's middle.
 */
#include "document/furnishing/LayoutCalculator.h"

#include <algorithm>

namespace document {

namespace {

constexpr float kNoSize = .01f, kLargestCarpet = 1.5f;

float Along(Vec3 vector, int axis) { return axis == 0 ? vector.x : vector.z; }

struct Free {
    float before, after;
};
Free AskedAlong(const LayoutArea& area, int axis) {
    const LayoutArea::Spacing asked = area.ClearancesRotated();
    return axis == 0 ? Free{asked.left, asked.right} : Free{asked.back, asked.front};
}

}  // namespace

LayoutCalculator::LayoutCalculator(ContainerArea& container)
    : container_(container), cells_(7, std::vector<Cell>(7)), backSides_(container.BackSides()) {
    PutIntoCells();
    for (const Axis axis : {Across, InDepth}) {
        // Empty lines must be gone before the gaps are made, since a gap belongs to the lines that
        // are neighbours afterwards.
        RemoveEmptyLines(axis);
        MakeGaps(axis);
    }
    // The outermost gaps are left out, because they count as the container's clearances.
    for (int line = 1; line < Count(Across) - 1; line++) size_.x += LineSize(Across, line);
    for (int line = 1; line < Count(InDepth) - 1; line++) size_.z += LineSize(InDepth, line);
}

LayoutCalculator::Place LayoutCalculator::PlaceOf(const LayoutArea& area, Axis axis) {
    const auto [start, end] = axis == Across ? std::pair(LayoutArea::Left, LayoutArea::Right)
                                             : std::pair(LayoutArea::Bottom, LayoutArea::Top);
    const int sides = area.BackSidesRotated() & (start | end);
    // Both sides at once, or none, match neither of these checks, and the alignment decides.
    if (sides == start) return Place::Start;
    if (sides == end) return Place::End;
    if (axis == Across) switch (area.Horizontal()) {
            case HorizontalAlign::None: return Place::Any;
            case HorizontalAlign::Left: return Place::Start;
            case HorizontalAlign::Center: return Place::Middle;
            case HorizontalAlign::Right: return Place::End;
            default: return Place::Outside;
        }
    switch (area.Vertical()) {
        case VerticalAlign::None: return Place::Any;
        case VerticalAlign::Bottom: return Place::Start;
        case VerticalAlign::Middle: return Place::Middle;
        case VerticalAlign::Top: return Place::End;
        default: return Place::Outside;
    }
}

void LayoutCalculator::PutIntoCells() {
    const auto lineOf = [](Place place) { return place == Place::Start ? 1 : place == Place::End ? 5 : 3; };
    for (const Ref<LayoutArea>& child : container_.Children()) {
        if (!child) continue;
        // Comes before the exits below, so children that get no cell pass on their sides, too.
        backSides_ |= child->BackSidesRotated();
        const Place across = PlaceOf(*child, Across), inDepth = PlaceOf(*child, InDepth);
        if (across == Place::Any && inDepth == Place::Any && glm::length(child->LocalPosition()) >= kNoSize) continue;
        const Vec3 turned = child->DimensionsRotated();
        Vec2 footprint(turned.x, turned.z);
        if (footprint.x <= 0 || footprint.y <= 0) continue;
        // What stands on a carpet makes no room for all of it.
        if (child->item && child->item->IsCarpet()) footprint = glm::min(footprint, Vec2(kLargestCarpet));
        // A cell holds one area: a later child with the same two places takes it over, and the
        // earlier one isn't moved.
        cells_[size_t(lineOf(across))][size_t(lineOf(inDepth))] = {child.Get(), footprint};
        size_.y = std::max(size_.y, turned.y);
    }
}

float LayoutCalculator::LineSize(Axis axis, int line) const {
    float size = 0;
    for (int i = 0; i < Count(axis == Across ? InDepth : Across); i++)
        size = std::max(size, At(axis, line, i).size[axis]);
    return size;
}

// Each with the gap before it.
void LayoutCalculator::RemoveEmptyLines(Axis axis) {
    const auto erase = [](auto& lines, int line) { lines.erase(lines.begin() + line - 1, lines.begin() + line + 1); };
    for (int line = Count(axis) - 2; line > 0; line -= 2) {
        if (LineSize(axis, line) > 0) continue;
        if (axis == Across) erase(cells_, line);
        else
            for (std::vector<Cell>& column : cells_) erase(column, line);
    }
}

// A clearance may reach into what the area leaves free of its own line.
void LayoutCalculator::MakeGaps(Axis axis) {
    for (int line = 1; line < Count(axis); line += 2) {
        const float lineSize = LineSize(axis, line);
        for (int i = 1; i < Count(axis == Across ? InDepth : Across); i += 2) {
            const LayoutArea* area = At(axis, line, i).area;
            if (!area) continue;
            const float rest = lineSize - Along(area->DimensionsRotated(), axis);
            const Place place = PlaceOf(*area, axis);
            const bool isCentered = place == Place::Any || place == Place::Middle;
            const float before = place == Place::End ? rest : isCentered ? rest / 2 : 0;
            const float after = place == Place::Start ? rest : isCentered ? rest / 2 : 0;
            const Free asked = AskedAlong(*area, axis);
            const auto widen = [&](int gap, float size) {
                float& present = At(axis, gap, i).size[axis];
                // The largest demand counts, not the sum: neighbours that ask for 0.3 and 0.6
                // share a gap of 0.6.
                present = std::max(present, size);
            };
            widen(line - 1, asked.before - before);
            widen(line + 1, asked.after - after);
        }
    }
}

LayoutArea::Spacing LayoutCalculator::Clearances() const {
    return {LineSize(Across, 0), LineSize(Across, Count(Across) - 1), LineSize(InDepth, 0),
            LineSize(InDepth, Count(InDepth) - 1)};
}

void LayoutCalculator::SetSize() {
    Vec3 size = container_.Dimensions();
    if (container_.HasDynamicSize() || glm::length(size) < kNoSize) {
        // Must be remembered: once the size is set below it is no longer zero, and the next layout
        // would take it for a fixed one.
        container_.SetHasDynamicSize(true);
        const Vec3 most = container_.MaxDimensions();
        const auto reaches = [&](int sides) { return (backSides_ & sides) == sides; };
        size = reaches(LayoutArea::AllSides) ? most : size_;
        // Happens when no child got a cell, for example; the container then stays without a size.
        if (glm::length(size) < kNoSize) return;
        // Children that need both opposite sides stretch the container to the outermost one's
        // extent in that direction, while the other direction keeps the size of its lines.
        if (reaches(LayoutArea::Left | LayoutArea::Right)) size.x = std::max(size.x, most.x);
        if (reaches(LayoutArea::Top | LayoutArea::Bottom)) size.z = std::max(size.z, most.z);
        container_.SetDimensions(size);
    }
    // This may be more than the lines add up to, and the children at the sides must stand at the
    // edges of the whole.
    size_ = size;
}

void LayoutCalculator::SetPositions() {
    for (int column = 1; column < Count(Across); column += 2)
        for (int row = 1; row < Count(InDepth); row += 2)
            if (LayoutArea* area = cells_[size_t(column)][size_t(row)].area)
                area->SetLocalPosition(
                    {PositionAlong(Across, column, row), area->LocalPosition().y, PositionAlong(InDepth, row, column)});
}

float LayoutCalculator::PositionAlong(Axis axis, int line, int index) const {
    const LayoutArea& area = *At(axis, line, index).area;
    const float whole = Along(size_, axis), own = Along(area.DimensionsRotated(), axis);
    switch (PlaceOf(area, axis)) {
        case Place::Outside: return Along(area.LocalPosition(), axis);
        // An area of 1 m in a whole of 4 has its middle at -1.5 here, and at 1.5 at the end.
        case Place::Start: return (own - whole) / 2;
        case Place::End: return (whole - own) / 2;
        default: break;
    }
    // In the middle of what the lines beside it leave free, and as far from each neighbour as the gap between them and
    // both of them say.
    float before = 0, after = 0;
    // Adds up the lines without their gaps. With 1 m before and nothing after in a whole of 4, the
    // free part runs from -1 to 2, and its middle is 0.5.
    for (int i = 1; i < line; i += 2) before += LineSize(axis, i);
    for (int i = line + 2; i < Count(axis); i += 2) after += LineSize(axis, i);
    const auto reachOf = [&](int neighbour, int gap, float asked, float Free::*toward) {
        const LayoutArea* other = neighbour > 0 && neighbour < Count(axis) ? At(axis, neighbour, index).area : nullptr;
        // Makes the limit infinite, so that a missing neighbour doesn't restrict the place.
        if (!other) return -INFINITY;
        return Along(other->DimensionsRotated(), axis) +
               std::max({LineSize(axis, gap), asked, AskedAlong(*other, axis).*toward});
    };
    const Free asked = AskedAlong(area, axis);
    // The neighbour stands at the container's edge. In a whole of 4, an area of 1 m beside a
    // neighbour of 1 m with a gap of 1.2 can't have its middle below 2.2 - 1.5 = 0.7.
    const float least = reachOf(line - 2, line - 1, asked.before, &Free::after) + (own - whole) / 2;
    const float most = (whole - own) / 2 - reachOf(line + 2, line + 1, asked.after, &Free::before);
    // When there is too little room for both limits, the distance to the neighbour before is the
    // one that is kept.
    return std::max(std::min((before - after) / 2, most), least);
}

}  // namespace document
