/*
 * Works out where interface rectangles stand and how large they are from anchors, pivot and
 * offsets, and what they and their children cover. Setters compute little: they mark cached values
 * as old, upward for what is covered and downward for stretched sizes, and queue layout where it
 * depends on them. Readers such as Size(), Children() and Reach() renew a cache when asked, which
 * is why they are const over mutable fields. A new setter has to end in PlaceIsNew() or
 * SizeIsNew(), or stale values stay in use.
 */
#include "engine/canvas/Rectangle.h"

#include <algorithm>

#include "engine/canvas/Canvas.h"
#include "engine/canvas/Layout.h"
#include "engine/scene/Camera.h"

namespace engine {

namespace {

// The smallest rectangle around both; one without size counts for nothing.
Rect Around(const Rect& a, const Rect& b) {
    if (a.width <= 0 || a.height <= 0) return b;
    if (b.width <= 0 || b.height <= 0) return a;
    const float x = std::min(a.x, b.x), y = std::min(a.y, b.y);
    return {x, y, std::max(a.Right(), b.Right()) - x, std::max(a.Top(), b.Top()) - y};
}

// How many entries one entry of the next index level sums up; IndexChildren() and ForEachChildIn()
// must agree on it.
constexpr int kBranch = 16;

}  // namespace

// ---- Tree ----

Rectangle* Rectangle::Create(std::string name, SceneObject* parent) {
    return SceneObject::Create(std::move(name), parent)->Add<Rectangle>();
}

// Goes by the object's placer, so an object counts as a rectangle from Created() until Destroyed()
// takes the placer away.
Rectangle* Rectangle::Of(const SceneObject* object) {
    return object ? dynamic_cast<Rectangle*>(object->GetPlacer()) : nullptr;
}

// The reference is to the cache itself. After a child comes or goes, the next call refills the
// same vector, so don't add or remove children while looping over it.
const std::vector<Rectangle*>& Rectangle::Children() const {
    if (areChildrenOld_) {
        areChildrenOld_ = false;
        children_.clear();
        for (const auto& child : Owner().Children())
            if (Rectangle* area = Of(child.Get())) children_.push_back(area);
    }
    return children_;
}

// The nearest canvas upward wins. An object without a rectangle breaks the chain, since Parent()
// is null there.
Canvas* Rectangle::GetCanvas() const {
    for (const Rectangle* area = this; area; area = area->Parent())
        if (area->canvas_) return area->canvas_;
    return nullptr;
}

void Rectangle::Created() {
    Owner().SetPlacer(this);
    ObjectChanged();
}

void Rectangle::Destroyed() {
    // A dying object can still be asked for its place.
    const Vec3 place = PlaceInParent();
    // Marks the parent's list as old while the parent can still be found; with the placer gone,
    // the next refill leaves this object out.
    ObjectChanged();
    Owner().SetPlacer(nullptr);
    Owner().SetLocalPosition(place);
}

// Writes the fields directly and reports once at the end. The mirrored flag is copied without
// calling Mirror(), because the copied anchors and pivot are turned already.
void Rectangle::CopyTo(SceneObject& target) const {
    auto* copy = target.GetOrAdd<Rectangle>();
    copy->anchorMin_ = anchorMin_, copy->anchorMax_ = anchorMax_, copy->pivot_ = pivot_;
    copy->anchoredPosition_ = anchoredPosition_, copy->sizeDelta_ = sizeDelta_, copy->depth_ = depth_;
    copy->isMirrored_ = isMirrored_;
    copy->SizeIsNew();
}

void Rectangle::ObjectChanged() {
    if (Rectangle* parent = Parent()) {
        parent->areChildrenOld_ = true;
        Layout::Queue(*parent);
    }
    LookChanged(true);
    if (anchorMin_ != anchorMax_) SizeIsNew();  // the parent may be another one
}

// ---- Place and size ----

void Rectangle::SetAnchors(Vec2 min, Vec2 max) {
    if (anchorMin_ == min && anchorMax_ == max) return;
    anchorMin_ = min, anchorMax_ = max;
    PlaceIsNew();
    SizeIsNew();
}

void Rectangle::SetPivot(Vec2 share) {
    if (pivot_ == share) return;
    pivot_ = share;
    PlaceIsNew();
}

void Rectangle::SetAnchoredPosition(Vec2 position) {
    if (anchoredPosition_ == position) return;
    anchoredPosition_ = position;
    PlaceIsNew();
}

void Rectangle::SetDepth(float depth) {
    if (depth_ == depth) return;
    depth_ = depth;
    PlaceIsNew();
}

void Rectangle::SetSizeDelta(Vec2 delta) {
    if (sizeDelta_ == delta) return;
    sizeDelta_ = delta;
    SizeIsNew();
    Layout::Queue(*this);
}

// The size has to be set first, as the position is derived from the new sizeDelta_. Offsets 10 and
// 30 with pivot 0.5 give a delta of 20 and a position of 20.
void Rectangle::SetOffsets(Vec2 min, Vec2 max) {
    SetSizeDelta(max - min);
    SetAnchoredPosition(min + sizeDelta_ * pivot_);
}

// Right and top change sign because offsets count rightward and upward. Fill(10, 0, 10, 0) in a
// parent 200 wide gives a delta of -20, so a width of 180.
void Rectangle::Fill(float left, float bottom, float right, float top) {
    SetAnchors({0, 0}, {1, 1});
    SetOffsets({left, bottom}, {-right, -top});
}

Vec2 Rectangle::ParentSize() const {
    const Rectangle* parent = Parent();
    return parent ? parent->Size() : Vec2(0);
}

Vec2 Rectangle::Size() const {
    if (isSizeOld_) {
        size_ = sizeDelta_;
        if (anchorMin_ != anchorMax_) size_ += ParentSize() * (anchorMax_ - anchorMin_);
        isSizeOld_ = false;
    }
    return size_;
}

// The frame's share cancels out: at delta -20 and width 180, a wanted 230 makes the delta 30.
void Rectangle::SetSize(Vec2 size) { SetSizeDelta(sizeDelta_ + size - Size()); }

void Rectangle::SetSizeAlong(int axis, float size) {
    Vec2 wanted = Size();
    wanted[axis] = size;
    SetSize(wanted);
}

void Rectangle::PlaceAlong(int axis, float lowerEdge, float size) {
    // Held at the parent's left or top, so that what was laid out stays there while the parent grows.
    const float anchor = axis == 0 ? 0 : 1;
    Vec2 min = anchorMin_, max = anchorMax_, delta = sizeDelta_, position = anchoredPosition_;
    // With both anchors on one point the frame has no extent on this axis, so the delta is the
    // size itself.
    min[axis] = max[axis] = anchor;
    delta[axis] = size;
    // In a parent 300 high, a lower edge of 250, size 40 and pivot 0.5 give 250 + 20 - 300 = -30,
    // counted from the top.
    position[axis] = lowerEdge + size * pivot_[axis] - anchor * ParentSize()[axis];
    SetAnchors(min, max);
    SetSizeDelta(delta);
    SetAnchoredPosition(position);
}

void Rectangle::Mirror() {
    isMirrored_ = !isMirrored_;
    // Minimum and maximum swap roles so that the minimum stays the lower one: 0 to 0.25 becomes
    // 0.75 to 1. The size doesn't change.
    SetAnchors({1 - anchorMax_.x, anchorMin_.y}, {1 - anchorMin_.x, anchorMax_.y});
    SetPivot({1 - pivot_.x, pivot_.y});
    SetAnchoredPosition({-anchoredPosition_.x, anchoredPosition_.y});
    Layout::Queue(*this);
    for (Rectangle* child : Children()) child->Mirror();
}

Rect Rectangle::LocalRect() const {
    const Vec2 size = Size(), corner = -pivot_ * size;
    return {corner.x, corner.y, size.x, size.y};
}

// Finds the pivot's share of the anchor frame, then counts it from the parent's pivot, the origin
// of its space. In a parent 400 wide with pivot 0.5, anchors 0.25 and 0.75 and an own pivot of 0
// give 400 * (0.25 - 0.5) = -100.
Vec2 Rectangle::Origin() const {
    const Rectangle* parent = Parent();
    if (!parent) return Vec2(0);
    return parent->Size() * (glm::mix(anchorMin_, anchorMax_, pivot_) - parent->pivot_);
}

Vec3 Rectangle::PlaceInParent() { return Vec3(Origin() + anchoredPosition_, depth_); }

// The reverse of PlaceInParent(): anchors stay, and the anchored position takes up the difference.
void Rectangle::PutInParent(Vec3 position) {
    anchoredPosition_ = Vec2(position) - Origin();
    depth_ = position.z;
    LookChanged(true);
}

void Rectangle::PlaceIsNew() {
    Owner().PlaceChanged();
    LookChanged(true);
}

void Rectangle::SizeIsNew() {
    // Has to come before the early return, since the place can change again while the size is
    // still old.
    PlaceIsNew();
    // Where the size is old already, everything that follows from it was told.
    if (isSizeOld_) return;
    // Reading a stretched child's size renews the parent's first, so no such child is fresh below
    // an old parent. The early return above relies on this.
    isSizeOld_ = true;
    if (std::ranges::any_of(parts_,
                            [](CanvasPart* part) { return part->Has(CanvasPart::Arranges | CanvasPart::Fits); }))
        Layout::Queue(*this);
    for (Rectangle* child : Children()) {
        // Where the anchors meet, the size is the delta alone, so the descent ends at that child.
        if (child->anchorMin_ != child->anchorMax_) child->SizeIsNew();
        if (std::ranges::any_of(child->parts_, [](CanvasPart* part) { return part->Has(CanvasPart::Fits); }))
            Layout::Queue(*child);
    }
}

// ---- Points ----

std::array<Vec3, 4> Rectangle::WorldCorners() const {
    const Rect area = LocalRect();
    const auto& object = Owner();
    return {object.ToWorld({area.x, area.y, 0}), object.ToWorld({area.x, area.Top(), 0}),
            object.ToWorld({area.Right(), area.Top(), 0}), object.ToWorld({area.Right(), area.y, 0})};
}

Rect Rectangle::ScreenRect() const {
    const Canvas* canvas = GetCanvas();
    const Camera* camera = canvas && canvas->IsInWorld() ? Canvas::ViewCamera() : nullptr;
    // Starts inside out, so that the first corner sets both limits.
    Vec2 min(1e9f), max(-1e9f);
    for (const Vec3& corner : WorldCorners()) {
        const Vec2 point(camera ? camera->WorldToScreen(corner) : corner);
        min = glm::min(min, point), max = glm::max(max, point);
    }
    return {min.x, min.y, max.x - min.x, max.y - min.y};
}

Vec2 Rectangle::FromScreen(Vec2 pixels) const {
    const Canvas* canvas = GetCanvas();
    const Camera* camera = canvas && canvas->IsInWorld() ? Canvas::ViewCamera() : nullptr;
    if (!camera) return Vec2(Owner().ToLocal(Vec3(pixels, 0)));
    const Ray ray = camera->ScreenRay(pixels);
    const auto distance = Plane::Through(Owner().Position(), Owner().Forward()).Hit(ray);
    // A ray that misses the plane gives a point far outside, so ContainsScreenPoint() says no.
    return distance ? Vec2(Owner().ToLocal(ray.At(*distance))) : Vec2(1e9f);
}

Vec2 Rectangle::ToScreen(Vec2 point) const {
    const Canvas* canvas = GetCanvas();
    const Vec3 world = Owner().ToWorld(Vec3(point, 0));
    const Camera* camera = canvas && canvas->IsInWorld() ? Canvas::ViewCamera() : nullptr;
    return Vec2(camera ? camera->WorldToScreen(world) : world);
}

bool Rectangle::ContainsScreenPoint(Vec2 pixels) const { return LocalRect().Contains(FromScreen(pixels)); }

Vec2 Rectangle::PointIn(const Rectangle& other, Vec2 point) const {
    return Vec2(other.Owner().ToLocal(Owner().ToWorld(Vec3(point, 0))));
}

// ---- What is drawn where ----

void Rectangle::LookChanged(bool elsewhere) const {
    // Climbs to the nearest canvas and marks reaches on the way, and from the parent on the child
    // indexes too. A clipping ancestor is still marked itself, but those above it keep their
    // caches. This rectangle's own clipping doesn't count, as the mask itself may have moved.
    for (const Rectangle* area = this; area; area = area->Parent()) {
        if (elsewhere) {
            area->isReachOld_ = true;
            if (area != this) {
                area->isIndexOld_ = true;
                // What a mask holds can't reach further than the mask.
                elsewhere =
                    std::ranges::none_of(area->parts_, [](CanvasPart* part) { return part->Has(CanvasPart::Clips); });
            }
        }
        if (area->canvas_) return area->canvas_->Redraw();
    }
}

Rect Rectangle::InParent(const Rect& area) const {
    const Vec2 position(Owner().LocalPosition());
    const Quat turn = Owner().LocalRotation();
    const Vec3 scale = Owner().LocalScale();
    if (turn == kNoTurn && scale.x >= 0 && scale.y >= 0)
        return {position.x + area.x * scale.x, position.y + area.y * scale.y, area.width * scale.x,
                area.height * scale.y};
    // Without this, a turned area of no width but some height would get a box with size, and
    // Around() would count it.
    if (area.width <= 0 || area.height <= 0) return {};
    Vec2 min(1e9f), max(-1e9f);
    for (const Vec2 corner :
         {Vec2(area.x, area.y), Vec2(area.Right(), area.y), Vec2(area.x, area.Top()), Vec2(area.Right(), area.Top())}) {
        if (turn.x != 0 || turn.y != 0) {  // stands out of the parent's plane: whatever it could cover
            // No turn takes a corner further from the pivot than its scaled length: (30, 40) at
            // scale 1 reaches 50 to each side.
            const Vec2 reach(glm::length(corner) * std::max(std::abs(scale.x), std::abs(scale.y)));
            min = glm::min(min, position - reach), max = glm::max(max, position + reach);
            continue;
        }
        const Vec2 point = position + Vec2(turn * (scale * Vec3(corner, 0)));
        min = glm::min(min, point), max = glm::max(max, point);
    }
    return {min.x, min.y, max.x - min.x, max.y - min.y};
}

const Rect& Rectangle::Reach() const {
    if (!isReachOld_) return reach_;
    isReachOld_ = false;
    reach_ = {};
    for (const CanvasPart* part : parts_) {
        // A clipping part settles it: what earlier parts painted is dropped and the children
        // aren't asked.
        if (part->Has(CanvasPart::Clips)) return reach_ = LocalRect();
        if (part->Has(CanvasPart::Paints)) reach_ = Around(reach_, part->PaintedArea());
    }
    IndexChildren();
    if (!index_->levels.empty())
        for (const Rect& part : index_->levels.back()) reach_ = Around(reach_, part);
    return reach_;
}

// Lists the active children with their reach in this one's space, which renews old reaches further
// down. Without active children there are no levels, so callers have to check for that.
void Rectangle::IndexChildren() const {
    if (!isIndexOld_ && index_) return;
    isIndexOld_ = false;
    if (!index_) index_ = std::make_unique<Index>();
    auto& [children, levels] = *index_;
    children.clear(), levels.clear();
    for (Rectangle* child : Children())
        if (child->Owner().IsActive()) children.push_back(child);
    if (children.empty()) return;
    std::vector<Rect> areas;
    for (const Rectangle* child : children) areas.push_back(child->InParent(child->Reach()));
    levels.push_back(std::move(areas));
    // Stops once a level has 16 entries or fewer: 300 children give levels of 300, 19 and 2.
    while (levels.back().size() > kBranch) {
        std::vector<Rect> above((levels.back().size() + kBranch - 1) / kBranch);
        for (size_t i = 0; i < levels.back().size(); i++)
            above[i / kBranch] = Around(above[i / kBranch], levels.back()[i]);
        levels.push_back(std::move(above));
    }
}

// Descends from the coarsest level and skips whole groups outside the area. Entry i covers those
// from i * 16 on in the level below, so the children come in their order. `visit` must not cause
// this index to be rebuilt, as the loop holds references into it.
void Rectangle::ForEachChildIn(const Rect& area, const std::function<void(Rectangle&)>& visit) const {
    IndexChildren();
    const auto descend = [&](const auto& self, size_t level, size_t begin) -> void {
        const auto& areas = index_->levels[level];
        for (size_t i = begin; i < std::min(begin + kBranch, areas.size()); i++) {
            if (areas[i].width <= 0 || areas[i].height <= 0 || !areas[i].Overlaps(area)) continue;
            if (level > 0) self(self, level - 1, i * kBranch);
            else visit(*index_->children[i]);
        }
    };
    if (!index_->levels.empty()) descend(descend, index_->levels.size() - 1, 0);
}

}  // namespace engine
