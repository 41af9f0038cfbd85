#pragma once

#include <array>
#include <functional>
#include <memory>

#include "engine/scene/Component.h"

namespace engine {

class Canvas;
class CanvasPart;

// How much room something wants along one axis. What is left over is shared out by the flexible numbers.
struct Wanted {
    float min = 0, preferred = 0, flexible = 0;
};

// The place and size of an interface element, in interface units, y up.
//
// The anchors are two points in the parent's rectangle, as shares of its size. Between them lies a frame that follows
// the parent; SizeDelta() is how much larger than this frame the rectangle is, AnchoredPosition() where its pivot
// stands as seen from the pivot's share of the frame. Changing anchors or pivot keeps both values, so the rectangle
// moves. Sizes and world positions are right in the statement after a write.
class Rectangle final : public Component, public Placer {
public:
    // A new object, 100 x 100 in the parent's middle.
    static Rectangle* Create(std::string name, SceneObject* parent = nullptr);
    // The rectangle of an object, or none.
    static Rectangle* Of(const SceneObject* object);

    Rectangle* Parent() const { return Of(Owner().Parent()); }
    // Those of the child objects, in their order, inactive ones included.
    const std::vector<Rectangle*>& Children() const;
    // The canvas that it is drawn on, or none.
    Canvas* GetCanvas() const;

    Vec2 AnchorMin() const { return anchorMin_; }
    Vec2 AnchorMax() const { return anchorMax_; }
    void SetAnchors(Vec2 min, Vec2 max);
    Vec2 Pivot() const { return pivot_; }
    void SetPivot(Vec2 share);
    Vec2 AnchoredPosition() const { return anchoredPosition_; }
    void SetAnchoredPosition(Vec2 position);
    float Depth() const { return depth_; }  // the third coordinate of the position
    void SetDepth(float depth);
    Vec2 SizeDelta() const { return sizeDelta_; }
    void SetSizeDelta(Vec2 delta);

    // The lower left corner as seen from the anchor frame's lower left, the upper right one from its upper right.
    Vec2 OffsetMin() const { return anchoredPosition_ - sizeDelta_ * pivot_; }
    Vec2 OffsetMax() const { return anchoredPosition_ + sizeDelta_ * (Vec2(1) - pivot_); }
    void SetOffsetMin(Vec2 offset) { SetOffsets(offset, OffsetMax()); }
    void SetOffsetMax(Vec2 offset) { SetOffsets(OffsetMin(), offset); }
    void SetOffsets(Vec2 min, Vec2 max);
    // Covers the parent, but for these distances from its sides.
    void Fill(float left = 0, float bottom = 0, float right = 0, float top = 0);

    Vec2 Size() const;
    float Width() const { return Size().x; }
    float Height() const { return Size().y; }
    // Gives it that size whatever the anchors; the pivot stays.
    void SetSize(Vec2 size);
    void SetWidth(float width) { SetSize({width, Size().y}); }
    void SetHeight(float height) { SetSize({Size().x, height}); }
    // In its own space, whose origin is the pivot.
    Rect LocalRect() const;
    // Turns it and all below into their mirror image, for people who read from right to left. From then on, groups,
    // texts, sliders and switches in it begin on the right, wherever they say left; anchors and positions mean what
    // they say.
    void Mirror();
    bool IsMirrored() const { return isMirrored_; }

    // Lower left, upper left, upper right, lower right. On the screen's canvas these are pixels from the bottom left.
    std::array<Vec3, 4> WorldCorners() const;
    // The pixels that it covers in the window, from the bottom left.
    Rect ScreenRect() const;
    bool ContainsScreenPoint(Vec2 pixels) const;
    Vec2 FromScreen(Vec2 pixels) const;  // to its own space
    Vec2 ToScreen(Vec2 point) const;
    // A point of its own space in that of another.
    Vec2 PointIn(const Rectangle& other, Vec2 point) const;

    void Created() override;
    void Destroyed() override;
    void CopyTo(SceneObject& target) const override;

    // ---- For parts and layout: axis 0 is width, 1 height ----
    const std::vector<CanvasPart*>& Parts() const { return parts_; }
    const Wanted& WantedAlong(int axis) const { return wanted_[axis]; }
    // As a group decided; the other axis stays. `lowerEdge` counts from the parent's lower left corner.
    void PlaceAlong(int axis, float lowerEdge, float size);
    void SetSizeAlong(int axis, float size);
    // It, or something below it, has to be drawn again; `elsewhere`: perhaps in another place than before.
    void LookChanged(bool elsewhere = false) const;
    // What it and all below it cover, in its own space.
    const Rect& Reach() const;
    // Calls `visit` for the active children that reach into `area` of this one's space, in their order. The cost
    // follows from how many do, not from how many there are.
    void ForEachChildIn(const Rect& area, const std::function<void(Rectangle&)>& visit) const;

private:
    friend class CanvasPart;
    friend class Canvas;
    friend class Layout;

    Vec3 PlaceInParent() override;
    void PutInParent(Vec3 position) override;
    void ObjectChanged() override;
    void PlaceIsNew();
    void SizeIsNew();
    Vec2 ParentSize() const;
    // Where the anchored position counts from, in the parent's space.
    Vec2 Origin() const;
    // A rectangle of its own space in the parent's.
    Rect InParent(const Rect& area) const;
    void IndexChildren() const;

    Vec2 anchorMin_{.5f}, anchorMax_{.5f}, pivot_{.5f}, anchoredPosition_{0}, sizeDelta_{100};
    float depth_ = 0;
    mutable Vec2 size_{0};
    mutable bool isSizeOld_ = true, areChildrenOld_ = true, isReachOld_ = true, isIndexOld_ = true;
    bool isMirrored_ = false, isQueued_ = false;  // for layout
    mutable std::vector<Rectangle*> children_;
    std::vector<CanvasPart*> parts_;
    Canvas* canvas_ = nullptr;  // when it is a canvas's own rectangle
    std::array<Wanted, 2> wanted_;
    mutable Rect reach_;
    // Level 0 holds where each active child reaches, each further level what 16 of the one before cover together.
    struct Index {
        std::vector<Rectangle*> children;
        std::vector<std::vector<Rect>> levels;
    };
    mutable std::unique_ptr<Index> index_;
};

}  // namespace engine
