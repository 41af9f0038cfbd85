/*
 * Keeps a tree of boxes, each placed and turned relative to its container, and lays a container
 * out anew when a child asks for something else. The child raises Changed, and the container has a
 * LayoutCalculator work out its size, clearances, back sides and the children's places. The
 * container's own Changed then carries this up to its parent. Setting a position or a turn raises
 * nothing, so placing the children doesn't start another layout.
 */
#include "document/furnishing/LayoutArea.h"

#include <algorithm>

#include "document/core/VectorUtils.h"
#include "document/furnishing/EntityParser.h"
#include "document/furnishing/LayoutCalculator.h"

namespace document {

namespace {

constexpr float kNoSize = .01f;

// Of a box that is turned about the vertical.
Vec3 Extents(Vec3 size, float angle) {
    const float sin = std::abs(std::sin(ToRadians(angle))), cos = std::abs(std::cos(ToRadians(angle)));
    return {size.x * cos + size.z * sin, size.y, size.x * sin + size.z * cos};
}

std::string NewName() {
    static int count = 0;
    return "Box" + std::to_string(++count);
}

float Wrapped(float angle) {
    // fmod keeps the sign, so -90 stays -90 here and becomes 270 below.
    const float rest = std::fmod(angle, 360.f);
    return rest < 0 ? rest + 360 : rest;
}

}  // namespace

LayoutArea::LayoutArea(Vec3 dimensions) : name(NewName()), dimensions_(dimensions) {}

LayoutArea::LayoutArea(Ref<FurnitureInfo> info)
    : item(info), name(info->id.empty() ? NewName() : "Box" + info->id), dimensions_(info->Size()) {
    if (info->entity) EntityParser::Parse(*info->entity, *this);
}

LayoutArea::~LayoutArea() = default;

Vec3 LayoutArea::Position() const {
    return parent_ ? parent_->Position() + TurnAbout(kUp, parent_->Rotation()) * localPosition_ : localPosition_;
}

void LayoutArea::SetPosition(Vec3 position) {
    localPosition_ = parent_ ? TurnAbout(kUp, -parent_->Rotation()) * (position - parent_->Position()) : position;
}

float LayoutArea::Rotation() const { return Wrapped(localRotation_ + (parent_ ? parent_->Rotation() : 0)); }

void LayoutArea::SetRotation(float angle) { localRotation_ = Wrapped(angle - (parent_ ? parent_->Rotation() : 0)); }

void LayoutArea::SetDimensions2D(Vec2 footprint) {
    // A footprint below 0.01 square metres takes the height away, too.
    const float height = footprint.x * footprint.y < kNoSize ? 0 : dimensions_.y < kNoSize ? 1 : dimensions_.y;
    SetDimensions({footprint.x, height, footprint.y});
}

Vec3 LayoutArea::DimensionsRotated() const { return Extents(dimensions_, localRotation_); }

LayoutArea::Spacing LayoutArea::ClearancesRotated() const {
    using VectorUtils::Round;
    const Spacing& own = spacing_;
    const Vec3 grown(own.left + own.right, 0, own.back + own.front);
    // The clearances of opposite sides together turn like a box, and half their difference tells
    // how far it is off centre. Unturned, 0 on the left and 0.4 on the right give a reach and a
    // shift of 0.2, hence 0 and 0.4 again.
    const Vec3 reach = Extents(grown, localRotation_) / 2.f;
    const Vec3 shift = TurnAbout(kUp, localRotation_) * Vec3(own.right - own.left, 0, own.front - own.back) / 2.f;
    return {Round(reach.x - shift.x), Round(reach.x + shift.x), Round(reach.z - shift.z), Round(reach.z + shift.z)};
}

// To the nearest quarter of a turn. Clockwise, the top comes to the right.
int LayoutArea::BackSidesRotated() const {
    constexpr Side kClockwise[] = {Top, Right, Bottom, Left};
    // 45 degrees still count as no quarter, 46 as one. From 316 on there are four, which the
    // remainder below turns into none.
    const int quarters = (int(Wrapped(localRotation_)) + 44) / 90;
    int turned = 0;
    for (int i = 0; i < 4; i++)
        if (backSides_ & kClockwise[i]) turned |= kClockwise[(i + quarters) % 4];
    return turned;
}

Vec3 LayoutArea::MaxDimensions() const { return parent_ ? parent_->MaxDimensions() : DimensionsRotated(); }

ContainerArea::~ContainerArea() = default;

void ContainerArea::Add(std::vector<Ref<LayoutArea>> children) {
    for (const Ref<LayoutArea>& child : children) {
        // The list passed in holds references of its own, so the child outlives its removal from
        // the former container.
        if (child->Parent()) child->Parent()->Remove(*child);
        child->parent_ = this;
        children_.push_back(child);
        following_.push_back(child->Changed.Subscribe([this] { RecalculateLayout(); }));
    }
    RecalculateLayout();
}

void ContainerArea::Remove(LayoutArea& child) {
    const auto place = std::ranges::find(children_, &child, [](const auto& each) { return each.Raw(); });
    if (place == children_.end()) return;
    // Both lists share their indices, so the subscription goes along with the child. The child's
    // entry goes last, as it may hold the last reference to it.
    following_.erase(following_.begin() + (place - children_.begin()));
    child.parent_ = nullptr;
    children_.erase(place);
}

void ContainerArea::UnsuspendLayout() {
    if (--suspensions_ == 0 && isPending_) RecalculateLayout();
}

void ContainerArea::RecalculateLayout() {
    isPending_ = suspensions_ > 0;
    if (isPending_ || isRecalculating_) return;
    isRecalculating_ = true;
    const Ref<ContainerArea> parent = Parent();
    // Size, clearances and back sides may each raise Changed. Suspended, the parent lays itself
    // out once, when this container is done.
    if (parent) parent->SuspendLayout();

    LayoutCalculator calculator(*this);
    calculator.SetSize();
    // What the container has already is the least, so its clearances can grow here but not shrink.
    const Spacing own = Clearances(), inner = calculator.Clearances();
    SetClearances({std::max(own.left, inner.left), std::max(own.right, inner.right), std::max(own.back, inner.back),
                   std::max(own.front, inner.front)});
    SetBackSides(calculator.BackSides());
    calculator.SetPositions();

    // Reset before Changed is raised, so that a listener that changes a child gets a new layout.
    isRecalculating_ = false;
    Changed.Raise();
    if (parent) parent->UnsuspendLayout();
}

}  // namespace document
