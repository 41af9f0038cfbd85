#pragma once

#include <string>
#include <vector>

#include "document/catalog/FurnitureInfo.h"
#include "document/core/Alignment.h"
#include "document/furnishing/FurnitureArea.h"
#include "engine/base/Event.h"

namespace document {

class ContainerArea;

// The box that something takes up in a container, and how it wants to stand there. It goes and turns with the
// container. Across, x runs from left to right; in depth, z runs from the bottom to the top, as on a plan.
class LayoutArea : public Object {
public:
    enum Side { Top = 1, Left = 2, Right = 4, Bottom = 8, AllSides = 15 };  // flags
    using Spacing = FurnitureArea::Spacing;

    explicit LayoutArea(Vec3 dimensions);
    // In the item's size, with what its entity asks for.
    explicit LayoutArea(Ref<FurnitureInfo> item);
    ~LayoutArea() override;

    const Ref<FurnitureInfo> item;  // none for other things
    std::string name;               // "Box" with the item's id, or with a number of its own
    // Something that it asks for is another.
    Event<> Changed;

    ContainerArea* Parent() const { return parent_.Get(); }
    // The middle of its bottom, and its turn.
    Vec3 LocalPosition() const { return localPosition_; }
    void SetLocalPosition(Vec3 position) { localPosition_ = position; }
    float LocalRotation() const { return localRotation_; }
    void SetLocalRotation(float angle) { localRotation_ = angle; }
    Vec3 Position() const;
    void SetPosition(Vec3 position);
    float Rotation() const;  // 0 to 360
    void SetRotation(float angle);

    // ---- What it asks for ----
    Vec3 Dimensions() const { return dimensions_; }
    void SetDimensions(Vec3 dimensions) { Set(dimensions_, dimensions); }
    // Its footprint. The height stays; what has none gets a metre.
    void SetDimensions2D(Vec2 footprint);
    Spacing Clearances() const { return spacing_; }  // along its own axes
    void SetClearances(Spacing spacing) { Set(spacing_, spacing); }
    HorizontalAlign Horizontal() const { return horizontal_; }
    void SetHorizontal(HorizontalAlign align) { Set(horizontal_, align); }
    VerticalAlign Vertical() const { return vertical_; }
    void SetVertical(VerticalAlign align) { Set(vertical_, align); }
    // Those that must stand against the container's sides, whatever the alignment says.
    int BackSides() const { return backSides_; }
    void SetBackSides(int sides) { Set(backSides_, sides); }

    // ---- As it stands in its container: along that one's axes ----
    Vec3 DimensionsRotated() const;
    Spacing ClearancesRotated() const;
    int BackSidesRotated() const;
    // Those of the outermost container.
    Vec3 MaxDimensions() const;

    // Where all of that is, for `FreePlace` and others that look for what is in the way.
    FurnitureArea InSpace() const { return {dimensions_, Position(), Rotation(), spacing_}; }
    // Its box with the clearances, and the other's box alone.
    bool IntersectsWith(const LayoutArea& other) const { return InSpace().IntersectsWith(other.InSpace()); }

private:
    friend class ContainerArea;
    template <class T>
    void Set(T& field, const T& value) {
        if (field == value) return;
        field = value;
        Changed.Raise();
    }

    WeakRef<ContainerArea> parent_;
    Vec3 dimensions_, localPosition_{0};
    float localRotation_ = 0;
    Spacing spacing_;
    HorizontalAlign horizontal_ = HorizontalAlign::None;
    VerticalAlign vertical_ = VerticalAlign::None;
    int backSides_ = 0;
};

// Puts its children where they want to stand: at its sides, in the middle, or between neighbours. Children that want
// nothing stay where they were put, but for those in its very middle. It does so whenever one of them is added or asks
// for something else.
class ContainerArea final : public LayoutArea {
public:
    // Without a size it takes that of its children.
    explicit ContainerArea(Vec3 size = Vec3(0)) : LayoutArea(size) {}
    ~ContainerArea() override;

    const std::vector<Ref<LayoutArea>>& Children() const { return children_; }
    // From other containers they move over.
    void Add(std::vector<Ref<LayoutArea>> children);
    // The others stay where they are.
    void Remove(LayoutArea& child);

    bool HasDynamicSize() const { return hasDynamicSize_; }
    void SetHasDynamicSize(bool isDynamic) { hasDynamicSize_ = isDynamic; }

    void RecalculateLayout();
    // Until as many `UnsuspendLayout()`, changes wait; then they are one.
    void SuspendLayout() { ++suspensions_; }
    void UnsuspendLayout();

private:
    std::vector<Ref<LayoutArea>> children_;
    std::vector<Subscription> following_;  // one for each of them
    int suspensions_ = 0;
    bool hasDynamicSize_ = false, isRecalculating_ = false, isPending_ = false;
};

}  // namespace document
