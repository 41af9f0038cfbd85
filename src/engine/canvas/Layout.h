#pragma once

#include "engine/canvas/CanvasPart.h"

namespace engine {

// Gives every changed element its size, once a frame before drawing.
class Layout {
public:
    // Brings all elements up to date at once: the next statement reads final sizes.
    static void Now();
    // Also where nothing seems to have changed.
    static void Now(Rectangle& area);
    // What the element wants at present, its parts, groups and children considered.
    static Vec2 PreferredSize(Rectangle& area);

private:
    friend class CanvasPart;
    friend class Rectangle;
    // The outermost element whose arrangement depends on this one waits for the next Now().
    static void Queue(Rectangle& area);
    static void Measure(Rectangle& area, int axis);
    static void Arrange(Rectangle& area, int axis);
};

// Wishes of an element that overrule those of its text, picture or group. -1: no wish of its own.
class LayoutElement : public CanvasPart {
public:
    static constexpr float kUnset = -1;

    LayoutElement() : CanvasPart(Measures) {}

    void SetMinSize(Vec2 size) { SetLayout(min_, size); }
    void SetMinHeight(float height) { SetMinSize({min_.x, height}); }
    Vec2 PreferredSize() const { return preferred_; }
    void SetPreferredSize(Vec2 size) { SetLayout(preferred_, size); }
    void SetPreferredWidth(float width) { SetPreferredSize({width, preferred_.y}); }
    void SetPreferredHeight(float height) { SetPreferredSize({preferred_.x, height}); }
    void SetFlexibleSize(Vec2 share) { SetLayout(flexible_, share); }
    void SetFlexibleWidth(float share) { SetFlexibleSize({share, flexible_.y}); }
    void SetFlexibleHeight(float share) { SetFlexibleSize({flexible_.x, share}); }
    // The group around it leaves it where it is.
    void SetIgnored(bool ignored) { SetLayout(isIgnored_, ignored); }
    bool IsLeftAlone() const override { return isIgnored_; }

    void CopyTo(SceneObject& target) const override;

private:
    Wanted Measure(int axis) const override;
    int MeasurePriority() const override { return 1; }

    Vec2 min_{kUnset}, preferred_{kUnset}, flexible_{kUnset};
    bool isIgnored_ = false;
};

enum class Align { TopLeft, Top, TopRight, Left, Center, Right, BottomLeft, Bottom, BottomRight };
// 0 left or top, 0.5 middle, 1 right or bottom.
inline Vec2 ShareOf(Align align) { return {int(align) % 3 / 2.f, int(align) / 3 / 2.f}; }

struct Padding {
    float left = 0, bottom = 0, right = 0, top = 0;
    friend bool operator==(const Padding&, const Padding&) = default;
    float Along(int axis) const { return axis == 0 ? left + right : bottom + top; }
};

// Arranges the active children of its object in their order.
class LayoutGroup : public CanvasPart {
public:
    const Padding& GetPadding() const { return padding_; }
    void SetPadding(Padding padding) { SetLayout(padding_, padding); }
    Align Alignment() const { return alignment_; }
    void SetAlignment(Align alignment) { SetLayout(alignment_, alignment); }

protected:
    LayoutGroup() : CanvasPart(Measures | Arranges) {}
    std::vector<Rectangle*> Arranged() const;
    // `from` counts from the top, or from the side where lines begin.
    void Place(Rectangle& child, int axis, float from, float size) const;

    Padding padding_;
    Align alignment_ = Align::TopLeft;
};

// Children in a row or a column. Along an axis that isn't controlled a child keeps its own size; with expand all share
// the room that is left.
class LinearGroup : public LayoutGroup {
public:
    float Spacing() const { return spacing_; }
    void SetSpacing(float spacing) { SetLayout(spacing_, spacing); }
    void SetControl(bool width, bool height) { SetLayout(controls_, {width, height}); }
    void SetExpand(bool width, bool height) { SetLayout(expands_, {width, height}); }
    // Right to left, or bottom to top.
    bool IsReversed() const { return isReversed_; }
    void SetReversed(bool reversed) { SetLayout(isReversed_, reversed); }

protected:
    explicit LinearGroup(int axis) : axis_(axis) {}
    void CopySettings(LinearGroup& copy) const;

private:
    Wanted Measure(int axis) const override;
    void Arrange(int axis) override;
    Wanted WantedBy(const Rectangle& child, int axis) const;

    int axis_;
    float spacing_ = 0;
    std::array<bool, 2> controls_{true, true}, expands_{false, false};
    bool isReversed_ = false;
};

class HorizontalGroup : public LinearGroup {
public:
    HorizontalGroup() : LinearGroup(0) {}
    void CopyTo(SceneObject& target) const override { CopySettings(*target.Add<HorizontalGroup>()); }
};

class VerticalGroup : public LinearGroup {
public:
    VerticalGroup() : LinearGroup(1) {}
    void CopyTo(SceneObject& target) const override { CopySettings(*target.Add<VerticalGroup>()); }
};

// Cells of one size, row by row from the top left.
class GridGroup : public LayoutGroup {
public:
    void SetCellSize(Vec2 size) { SetLayout(cellSize_, size); }
    Vec2 Spacing() const { return spacing_; }
    void SetSpacing(Vec2 spacing) { SetLayout(spacing_, spacing); }
    // 0: as many as there is room for.
    int Columns() const { return columns_; }
    void SetColumns(int columns) { SetLayout(columns_, columns); }
    void CopyTo(SceneObject& target) const override;

private:
    Wanted Measure(int axis) const override;
    void Arrange(int axis) override;
    int ColumnsIn(float width) const;

    Vec2 cellSize_{100}, spacing_{0};
    int columns_ = 0;
};

// Children at their preferred size, in rows that wrap like words.
class FlowGroup : public LayoutGroup {
public:
    Vec2 Spacing() const { return spacing_; }
    void SetSpacing(Vec2 spacing) { SetLayout(spacing_, spacing); }
    void CopyTo(SceneObject& target) const override;

private:
    Wanted Measure(int axis) const override;
    void Arrange(int axis) override;
    // Returns the height of all rows; places the children along the axis when it isn't -1.
    float Flow(float width, int axis) const;

    Vec2 spacing_{0};
};

// Gives its rectangle the size that it wants.
class SizeFitter : public CanvasPart {
public:
    enum class Fit { Free, Min, Preferred };

    SizeFitter() : CanvasPart(CanvasPart::Fits) {}
    Fit HorizontalFit() const { return fits_[0]; }
    Fit VerticalFit() const { return fits_[1]; }
    void SetFit(Fit horizontal, Fit vertical) { SetLayout(fits_, {horizontal, vertical}); }
    void CopyTo(SceneObject& target) const override { target.Add<SizeFitter>()->fits_ = fits_; }

private:
    void Arrange(int axis) override;

    std::array<Fit, 2> fits_{Fit::Free, Fit::Free};
};

// Keeps width : height.
class AspectFitter : public CanvasPart {
public:
    enum class Mode { None, WidthControlsHeight, HeightControlsWidth, FitInParent, EnvelopeParent };

    AspectFitter() : CanvasPart(CanvasPart::Fits) {}
    void SetMode(Mode mode) { SetLayout(mode_, mode); }
    void SetRatio(float widthByHeight) { SetLayout(ratio_, widthByHeight); }
    void CopyTo(SceneObject& target) const override;

private:
    void Arrange(int axis) override;

    Mode mode_ = Mode::None;
    float ratio_ = 1;
};

// Keeps its rectangle, which fills its parent, clear of notches and rounded screen corners.
class SafeArea : public CanvasPart {
public:
    // Distances from the window's sides in pixels. Set by the platform.
    static void SetInsets(Padding pixels);

    SafeArea() : CanvasPart(CanvasPart::Fits) {}
    struct Sides {
        bool left = true, bottom = true, right = true, top = true;
        friend bool operator==(const Sides&, const Sides&) = default;
    };
    void SetSides(Sides sides) { SetLayout(sides_, sides); }
    void CopyTo(SceneObject& target) const override { target.Add<SafeArea>()->sides_ = sides_; }

private:
    void Arrange(int axis) override;

    Sides sides_;
};

}  // namespace engine
