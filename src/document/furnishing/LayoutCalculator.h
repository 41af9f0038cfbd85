#pragma once

#include <vector>

#include "document/furnishing/LayoutArea.h"

namespace document {

// Arranges the children of a container, once. Each gets a cell of a small grid: columns for what stands left, in the
// middle and right, rows for bottom, middle and top, and between and around them gaps as wide as the clearances ask
// for. Of several children for one cell, the last gets it; the others stay where they are.
class LayoutCalculator {
public:
    explicit LayoutCalculator(ContainerArea& container);

    // A container without a size of its own takes the one that its children need.
    void SetSize();
    void SetPositions();

    Vec3 Size() const { return size_; }
    // What the children ask for beyond the container's sides.
    LayoutArea::Spacing Clearances() const;
    // The container's and those of all children.
    int BackSides() const { return backSides_; }

private:
    enum Axis { Across, InDepth };
    struct Cell {
        LayoutArea* area = nullptr;
        Vec2 size{0};
    };
    enum class Place { Any, Outside, Start, Middle, End };  // Start: left or bottom

    static Place PlaceOf(const LayoutArea& area, Axis axis);

    // A line is a column or a row: those with odd numbers hold children, the others are gaps.
    int Count(Axis axis) const { return int(axis == Across ? cells_.size() : cells_[0].size()); }
    const Cell& At(Axis axis, int line, int index) const {
        return axis == Across ? cells_[size_t(line)][size_t(index)] : cells_[size_t(index)][size_t(line)];
    }
    Cell& At(Axis axis, int line, int index) { return const_cast<Cell&>(std::as_const(*this).At(axis, line, index)); }
    float LineSize(Axis axis, int line) const;

    void PutIntoCells();
    void RemoveEmptyLines(Axis axis);
    void MakeGaps(Axis axis);
    float PositionAlong(Axis axis, int line, int index) const;

    ContainerArea& container_;
    std::vector<std::vector<Cell>> cells_;  // columns of rows
    Vec3 size_{0};
    int backSides_;
};

}  // namespace document
