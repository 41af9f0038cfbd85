/*
 * Collects the elements whose layout has changed and gives them new sizes, once a frame or at once
 * through Now(). Queue() climbs from a changed element to the outermost group that depends on it,
 * and only this root waits. For each root the whole width pass runs before the height pass,
 * because the heights of wrapped texts, grids and flowing rows depend on the width. In each pass
 * Measure() gathers wishes from the children upwards, then Arrange() hands out sizes from the
 * parent downwards. The groups and fitters below supply the two steps for their kind of
 * arrangement.
 */
#include "engine/canvas/Layout.h"

#include <algorithm>
#include <map>

#include "engine/base/Frame.h"
#include "engine/base/Log.h"
#include "engine/canvas/Canvas.h"

namespace engine {

namespace {

// Allocated once and never freed, so it can still be used while other static objects are destroyed
// at exit.
std::vector<WeakRef<Rectangle>>& Waiting() {
    static auto* waiting = new std::vector<WeakRef<Rectangle>>();
    return *waiting;
}

// What is laid out at this moment: marks that lead there come from the layout itself.
const Rectangle* running = nullptr;

// The object itself counts too: one without a parent has depth 1.
int DepthOf(const Rectangle& area) {
    int depth = 0;
    for (const SceneObject* object = &area.Owner(); object; object = object->Parent()) ++depth;
    return depth;
}

}  // namespace

// An element with nothing that arranges or fits, in a parent that doesn't arrange, queues nothing.
// Otherwise the climb goes on as long as each next parent is a group, and stops at the first that
// isn't.
void Layout::Queue(Rectangle& area) {
    const auto has = [](const Rectangle& one, int roles) {
        return std::ranges::any_of(one.parts_, [&](const CanvasPart* part) { return part->Has(roles); });
    };
    Rectangle* root = has(area, CanvasPart::Arranges | CanvasPart::Fits) ? &area : nullptr;
    for (Rectangle* parent = area.Parent(); parent && has(*parent, CanvasPart::Arranges); parent = parent->Parent())
        root = parent;
    // Placing children marks them as changed, which leads back to the root being laid out; without
    // the test for it, each run would ask for another.
    if (!root || root->isQueued_ || root == running || root->IsDestroyed()) return;
    root->isQueued_ = true;
    Waiting().emplace_back(root);
    // The first element ever queued subscribes to the frame; the static keeps the subscription for
    // the rest of the run.
    static const auto* eachFrame = new Subscription(Frame::On(Frame::Phase::Layout).Subscribe([] { Now(); }));
    (void)eachFrame;
}

void Layout::Now() {
    // A call from within a layout returns at once, so the sizes it reads afterwards may not be
    // final yet.
    if (running) return;
    // Comes before the rounds, so that whatever it queues is still laid out in this call.
    Canvas::FollowScreen();
    // What is laid out can change what stands in it or around it: a few rounds, never an endless one.
    for (int round = 0; round < 10 && !Waiting().empty(); round++) {
        std::multimap<int, Ref<Rectangle>> roots;  // outer ones first, for sizes flow down
        // The list is emptied before the work starts: roots queued during this round wait for the
        // next one. What is left after ten rounds stays in the list for the next call.
        for (const auto& each : std::exchange(Waiting(), {}))
            if (Rectangle* root = each.Get()) roots.emplace(DepthOf(*root), root);
        for (const auto& [depth, root] : roots) {
            if (!root || !root->isQueued_) continue;
            root->isQueued_ = false;
            running = root.Get();
            Guarded("Layout", [&] {
                for (const int axis : {0, 1}) {
                    Measure(*root, axis);
                    Arrange(*root, axis);
                }
            });
            running = nullptr;
        }
    }
}

void Layout::Now(Rectangle& area) {
    Queue(area);
    Now();
}

// Only measures and moves nothing, so the preferred height is the one for the element's present
// width.
Vec2 Layout::PreferredSize(Rectangle& area) {
    Now();
    for (const int axis : {0, 1}) Measure(area, axis);
    return {area.wanted_[0].preferred, area.wanted_[1].preferred};
}

void Layout::Measure(Rectangle& area, int axis) {
    bool isGroup = false;
    for (const CanvasPart* part : area.parts_) isGroup |= part->Has(CanvasPart::Arranges);
    // Children come first, as the group's own wish is made from theirs. Where nothing arranges,
    // their wishes don't matter to this element and aren't asked for.
    if (isGroup)
        for (Rectangle* child : area.Children())
            if (child->Owner().IsActive()) Measure(*child, axis);

    // Each number comes from the part with the highest priority that has one.
    Wanted wanted{0, 0, 0};
    // Minimum, preferred size and flexible share are decided apart: a part may overrule one of
    // them and leave the others to the text or picture.
    int priorities[3] = {-1, -1, -1};
    for (const CanvasPart* part : area.parts_) {
        if (!part->Has(CanvasPart::Measures)) continue;
        const Wanted own = part->Measure(axis);
        const int priority = part->MeasurePriority();
        // A higher priority replaces the value even with a smaller one, equal priorities keep the
        // larger, and a negative candidate is no wish. Wishes of 40 and 60 at priority 0 give 60;
        // one of 20 at priority 1 makes it 20, whatever the order of the parts.
        const auto take = [&](float& value, float candidate, int& from) {
            if (candidate < 0 || priority < from) return;
            value = priority > from ? candidate : std::max(value, candidate);
            from = priority;
        };
        take(wanted.min, own.min, priorities[0]);
        take(wanted.preferred, own.preferred, priorities[1]);
        take(wanted.flexible, own.flexible, priorities[2]);
    }
    wanted.preferred = std::max(wanted.preferred, wanted.min);
    area.wanted_[axis] = wanted;
}

// Fitters run before groups, since a group divides the size that its own rectangle has by then.
// The children follow last, when this element has placed them.
void Layout::Arrange(Rectangle& area, int axis) {
    bool isGroup = false;
    for (const int role : {CanvasPart::Fits, CanvasPart::Arranges})
        for (size_t i = 0; i < area.parts_.size(); i++)
            if (area.parts_[i]->Has(role)) {
                area.parts_[i]->Arrange(axis);
                isGroup |= role == CanvasPart::Arranges;
            }
    if (!isGroup) return;
    for (Rectangle* child : area.Children())
        if (child->Owner().IsActive()) Arrange(*child, axis);
}

// ---- Elements ----

Wanted LayoutElement::Measure(int axis) const { return {min_[axis], preferred_[axis], flexible_[axis]}; }

void LayoutElement::CopyTo(SceneObject& target) const {
    auto* copy = target.Add<LayoutElement>();
    copy->min_ = min_, copy->preferred_ = preferred_, copy->flexible_ = flexible_, copy->isIgnored_ = isIgnored_;
}

// ---- Groups ----

std::vector<Rectangle*> LayoutGroup::Arranged() const {
    std::vector<Rectangle*> arranged;
    for (Rectangle* child : Area().Children()) {
        if (!child->Owner().IsActive()) continue;
        const bool isIgnored = std::ranges::any_of(
            child->Parts(), [](const CanvasPart* part) { return part->IsEnabled() && part->IsLeftAlone(); });
        if (!isIgnored) arranged.push_back(child);
    }
    return arranged;
}

// Heights are counted from the bottom in the rectangle but from the top here, so the vertical axis
// is always turned round: 10 from the top with size 30 in a height of 100 becomes 60. Widths are
// turned only in a mirrored area.
void LayoutGroup::Place(Rectangle& child, int axis, float from, float size) const {
    const bool isFromFarEdge = axis == 1 || Area().IsMirrored();
    child.PlaceAlong(axis, isFromFarEdge ? Area().Size()[axis] - from - size : from, size);
}

Wanted LinearGroup::WantedBy(const Rectangle& child, int axis) const {
    Wanted wanted = child.WantedAlong(axis);
    // A child that isn't controlled asks for exactly the size it has, so it can't shrink. With
    // expand it still gets a share of the surplus, as a wider slot around it.
    if (!controls_[axis]) wanted = {child.Size()[axis], child.Size()[axis], 0};
    if (expands_[axis]) wanted.flexible = std::max(wanted.flexible, 1.f);
    return wanted;
}

Wanted LinearGroup::Measure(int axis) const {
    const float padding = padding_.Along(axis);
    const auto children = Arranged();
    Wanted all;
    for (const Rectangle* child : children) {
        const Wanted one = WantedBy(*child, axis);
        // Along the group's axis the wishes add up; across it the largest child decides.
        if (axis == axis_) {
            all = {all.min + one.min, all.preferred + one.preferred, all.flexible + one.flexible};
        } else {
            all = {std::max(all.min, one.min), std::max(all.preferred, one.preferred),
                   std::max(all.flexible, one.flexible)};
        }
    }
    const float gaps = axis == axis_ && !children.empty() ? spacing_ * float(children.size() - 1) : 0;
    return {all.min + gaps + padding, all.preferred + gaps + padding, all.flexible};
}

void LinearGroup::Arrange(int axis) {
    auto children = Arranged();
    // Reverses only the order; padding and alignment keep their sides.
    if (isReversed_ && axis == axis_) std::ranges::reverse(children);
    const float size = Area().Size()[axis], inner = size - padding_.Along(axis);
    // Counted from the left, or from the top.
    const float start = axis == 0 ? padding_.left : padding_.top, align = ShareOf(alignment_)[axis];

    // Across the axis each child stands alone. A flexible one fills the inner size, another takes
    // its preferred size up to that limit, but neither gets less than its minimum: with 100
    // inside, a minimum of 130 sticks out.
    if (axis != axis_) {
        for (Rectangle* child : children) {
            const Wanted wanted = WantedBy(*child, axis);
            const float length =
                controls_[axis] ? std::max(wanted.min, std::min(inner, wanted.flexible > 0 ? inner : wanted.preferred))
                                : child->Size()[axis];
            Place(*child, axis, start + (inner - length) * align, length);
        }
        return;
    }

    Wanted all;
    for (const Rectangle* child : children) {
        const Wanted one = WantedBy(*child, axis);
        all = {all.min + one.min, all.preferred + one.preferred, all.flexible + one.flexible};
    }
    // The maximum with 1 comes before the subtraction, because 0 - 1 would wrap round in an
    // unsigned type.
    const float room = inner - spacing_ * float(std::max<size_t>(children.size(), 1) - 1);
    // Too little room: all shrink towards their least size alike. Too much: it goes to the flexible ones.
    const float given =
        all.preferred > all.min ? std::clamp((room - all.min) / (all.preferred - all.min), 0.f, 1.f) : 1;
    // With room for 300, 200 preferred and shares of 1 and 3, each share is worth 25: the children
    // get 25 and 75 more.
    const float surplus = std::max(0.f, room - all.preferred), perShare = all.flexible > 0 ? surplus / all.flexible : 0;
    // With a flexible child no surplus is left to align; otherwise the whole row moves, by 50 if
    // 100 are left and it is centred.
    float at = start + (all.flexible > 0 ? 0 : surplus * align);
    for (Rectangle* child : children) {
        const Wanted wanted = WantedBy(*child, axis);
        // A minimum of 40 and a preferred 100 give 70 when half of the difference can be granted.
        const float slot = glm::mix(wanted.min, wanted.preferred, given) + wanted.flexible * perShare;
        const float length = controls_[axis] ? slot : child->Size()[axis];
        // Alignment within the slot shows only for children that aren't controlled, as the others
        // fill theirs.
        Place(*child, axis, at + (slot - length) * align, length);
        at += slot + spacing_;
    }
}

// The axis isn't copied: the copy's own class has set it.
void LinearGroup::CopySettings(LinearGroup& copy) const {
    copy.padding_ = padding_, copy.alignment_ = alignment_, copy.spacing_ = spacing_;
    copy.controls_ = controls_, copy.expands_ = expands_, copy.isReversed_ = isReversed_;
}

int GridGroup::ColumnsIn(float width) const {
    if (columns_ > 0) return columns_;
    // n cells have n - 1 gaps, so one more gap is added to the width before dividing: 320 with
    // cells of 100 and gaps of 10 is 330 / 110, 3 columns. The small addend keeps an exact fit
    // from being rounded down, and the result of at least 1 is a divisor later.
    return std::max(1, int(std::floor((width - padding_.Along(0) + spacing_.x + 0.001f) /
                                      std::max(1.f, cellSize_.x + spacing_.x))));
}

Wanted GridGroup::Measure(int axis) const {
    const int count = int(Arranged().size());
    const auto length = [&](int cells) {
        return padding_.Along(axis) + float(cells) * (cellSize_[axis] + spacing_[axis]) - (cells ? spacing_[axis] : 0);
    };
    if (axis == 0) {
        // Without fixed columns the preferred width aims at a square, so 7 cells ask for 3
        // columns, while the minimum is a single cell.
        const int columns = columns_ > 0 ? std::min(columns_, count) : int(std::ceil(std::sqrt(float(count))));
        return {length(columns_ > 0 ? columns : std::min(count, 1)), length(columns), 0};
    }
    // Uses the width that the first pass has set. Rows are rounded up: 7 cells in 3 columns make
    // 3.
    const int columns = ColumnsIn(Area().Width()), rows = (count + columns - 1) / columns;
    return {length(rows), length(rows), 0};
}

void GridGroup::Arrange(int axis) {
    const auto children = Arranged();
    const int columns = ColumnsIn(Area().Width()), count = int(children.size());
    const int cells = axis == 0 ? std::min(columns, count) : (count + columns - 1) / columns;
    // The cells are aligned as one block, so an incomplete last row starts where the others do.
    const float size = Area().Size()[axis], used = float(cells) * (cellSize_[axis] + spacing_[axis]) - spacing_[axis];
    const float start =
        (axis == 0 ? padding_.left : padding_.top) + (size - padding_.Along(axis) - used) * ShareOf(alignment_)[axis];
    for (int i = 0; i < count; i++) {
        const float from = start + float(axis == 0 ? i % columns : i / columns) * (cellSize_[axis] + spacing_[axis]);
        Place(*children[i], axis, from, cellSize_[axis]);
    }
}

void GridGroup::CopyTo(SceneObject& target) const {
    auto* copy = target.Add<GridGroup>();
    copy->padding_ = padding_, copy->alignment_ = alignment_;
    copy->cellSize_ = cellSize_, copy->spacing_ = spacing_, copy->columns_ = columns_;
}

Wanted FlowGroup::Measure(int axis) const {
    if (axis == 1) {
        // With -1 for the axis the rows are only counted up, and no child is moved.
        const float height = Flow(Area().Width(), -1);
        return {height, height, 0};
    }
    float widest = 0, sum = 0;
    const auto children = Arranged();
    for (const Rectangle* child : children) {
        // The minimum is that of the widest child, one to a row; the preferred width has all of
        // them in one row.
        widest = std::max(widest, child->WantedAlong(0).min);
        sum += child->WantedAlong(0).preferred + spacing_.x;
    }
    const float padding = padding_.Along(0);
    return {widest + padding, padding + (children.empty() ? 0 : sum - spacing_.x), 0};
}

void FlowGroup::Arrange(int axis) { Flow(Area().Width(), axis); }

// Both passes break the rows by the same preferred widths, so the heights belong to the rows that
// the width pass has made.
float FlowGroup::Flow(float width, int axis) const {
    const auto children = Arranged();
    const float inner = width - padding_.Along(0);
    const Vec2 align = ShareOf(alignment_);
    float top = padding_.top;
    for (size_t first = 0; first < children.size();) {
        size_t end = first;
        float rowWidth = 0, rowHeight = 0;
        for (; end < children.size(); end++) {
            const float more = children[end]->WantedAlong(0).preferred + (end > first ? spacing_.x : 0);
            // The first child of a row is taken even if it is too wide, or the outer loop would
            // never advance. With 100 inside and gaps of 5, children of 40, 40 and 40 reach 85 and
            // then 130, so the third starts a new row.
            if (end > first && rowWidth + more > inner + 0.01f) break;
            rowWidth += more;
            rowHeight = std::max(rowHeight, children[end]->WantedAlong(1).preferred);
        }
        float left = padding_.left + std::max(0.f, inner - rowWidth) * align.x;
        for (size_t i = first; i < end; i++) {
            // A child alone in its row and wider than the room is narrowed to it.
            const float childWidth = std::min(children[i]->WantedAlong(0).preferred, std::max(inner, 0.f));
            const float childHeight = children[i]->WantedAlong(1).preferred;
            if (axis == 0) Place(*children[i], 0, left, childWidth);
            if (axis == 1) Place(*children[i], 1, top + (rowHeight - childHeight) * align.y, childHeight);
            left += childWidth + spacing_.x;
        }
        top += rowHeight + spacing_.y;
        first = end;
    }
    // Each row has added a gap below itself; the one after the last row is taken off again.
    return top - (children.empty() ? 0 : spacing_.y) + padding_.bottom;
}

void FlowGroup::CopyTo(SceneObject& target) const {
    auto* copy = target.Add<FlowGroup>();
    copy->padding_ = padding_, copy->alignment_ = alignment_, copy->spacing_ = spacing_;
}

// ---- Fitters ----

void SizeFitter::Arrange(int axis) {
    if (fits_[axis] == Fit::Free) return;
    const Wanted& wanted = Area().WantedAlong(axis);
    Area().SetSizeAlong(axis, fits_[axis] == Fit::Min ? wanted.min : wanted.preferred);
}

// Does the same in both passes, so the second one also takes up a height that was set after the
// first.
void AspectFitter::Arrange(int /*axis*/) {
    if (ratio_ <= 0) return;
    Rectangle& area = Area();
    switch (mode_) {
        case Mode::None: break;
        case Mode::WidthControlsHeight: area.SetHeight(area.Width() / ratio_); break;
        case Mode::HeightControlsWidth: area.SetWidth(area.Height() * ratio_); break;
        case Mode::FitInParent:
        case Mode::EnvelopeParent: {
            const Rectangle* parent = area.Parent();
            if (!parent || parent->Height() <= 0) break;
            // In a parent of 100 by 100 a ratio of 2 is the wider one: fitting takes the parent's
            // width and gives 100 by 50, enveloping takes its height and gives 200 by 100.
            const bool isWider = ratio_ > parent->Width() / parent->Height();
            const bool takesWidth = isWider == (mode_ == Mode::FitInParent);
            area.SetAnchors({0, 0}, {1, 1});
            area.SetAnchoredPosition({0, 0});
            area.SetSize(takesWidth ? Vec2(parent->Width(), parent->Width() / ratio_)
                                    : Vec2(parent->Height() * ratio_, parent->Height()));
        }
    }
}

void AspectFitter::CopyTo(SceneObject& target) const {
    auto* copy = target.Add<AspectFitter>();
    copy->mode_ = mode_, copy->ratio_ = ratio_;
}

namespace {
// One value for all safe areas, kept in pixels; each divides it by the canvas scale when it is
// arranged.
Padding insets;
}

void SafeArea::SetInsets(Padding pixels) {
    if (insets == pixels) return;
    insets = pixels;
    for (const auto& root : SceneObject::Roots())
        for (SafeArea* area : root->GetAllBelow<SafeArea>()) area->LayoutChanged();
}

void SafeArea::Arrange(int /*axis*/) {
    const float scale = Canvas::Scale();
    // A side that is switched off gets 0 and reaches the parent's edge. An inset of 90 pixels at
    // scale 3 becomes 30 units.
    Area().Fill(sides_.left ? insets.left / scale : 0, sides_.bottom ? insets.bottom / scale : 0,
                sides_.right ? insets.right / scale : 0, sides_.top ? insets.top / scale : 0);
}

}  // namespace engine
