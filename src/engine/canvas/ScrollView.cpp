/*
 * Moves a content rectangle within a viewport by dragging, wheel, scroll bars and inertia. Pointer
 * events set the drag state and move the content; LateStep() measures speed during a drag, and
 * afterwards lets the content coast or brings it back within its ends, then updates the bars.
 * Beyond() is the common measure of how far a move would overshoot, and all moves go through
 * PlaceContent(), which raises Scrolled. Helpers such as ContentInViewport() and Beyond() need a
 * content, so their callers check for one first.
 */
#include "engine/canvas/ScrollView.h"

#include <cmath>

#include "engine/base/Frame.h"
#include "engine/canvas/Layout.h"
#include "engine/input/Input.h"

namespace engine {

namespace {

// What is pulled beyond an end follows less and less.
float Stretched(float beyond, float view) {
    // Also keeps the division below from meeting a zero.
    if (view <= 0) return 0;
    // Starts at 0.55 of the pull and approaches the view's size without reaching it: in a view of
    // 400, a pull of 40 shows as about 21, one of 400 as about 142.
    return (1 - 1 / (std::abs(beyond) * 0.55f / view + 1)) * view * (beyond < 0 ? -1.f : 1.f);
}

}  // namespace

// Without a viewport of its own, the view's rectangle serves as one.
Rectangle& ScrollView::Viewport() const {
    Rectangle* viewport = viewport_.In(Owner());
    return viewport ? *viewport : Area();
}

// ---- Where the content stands ----

Rect ScrollView::ContentInViewport() const {
    // Counts from the viewport's lower left corner, whatever the pivots. Content 1000 high in a
    // view of 400 has y = -600 when its top is seen and 0 when its bottom is.
    const Rectangle& viewport = Viewport();
    const Rect view = viewport.LocalRect(), whole = Content()->LocalRect();
    const Vec2 low = Content()->PointIn(viewport, {whole.x, whole.y}),
               high = Content()->PointIn(viewport, {whole.Right(), whole.Top()});
    return {low.x - view.x, low.y - view.y, high.x - low.x, high.y - low.y};
}

// What has to be subtracted, after a move by `delta`, to stand within the ends again. With content
// 1000 in a view of 400, a lower edge at 20 gives 20 and one at -620 gives -20. Locked axes and
// open ends give 0.
Vec2 ScrollView::Beyond(Vec2 delta) const {
    const Rect content = ContentInViewport();
    const Vec2 low(content.x, content.y), view = Viewport().Size(), pivot = Content()->Pivot();
    Vec2 beyond(0);
    for (int axis = 0; axis < 2; axis++) {
        const float size = content.Size()[axis], from = low[axis] + delta[axis];
        if (!axes_[axis] || ends_ == Ends::Open) continue;
        // Content of 100 in a view of 400 with pivot 1 rests at 300, against the upper end.
        if (size <= view[axis]) beyond[axis] = from - (view[axis] - size) * pivot[axis];  // rests at its pivot's side
        else if (from > 0) beyond[axis] = from;
        else if (from + size < view[axis]) beyond[axis] = from + size - view[axis];
    }
    return beyond;
}

// An unchanged place raises nothing, so a listener that sets the same position again doesn't start
// a loop.
void ScrollView::PlaceContent(Vec2 anchoredPosition) {
    if (Content()->AnchoredPosition() == anchoredPosition) return;
    Content()->SetAnchoredPosition(anchoredPosition);
    Scrolled.Raise(NormalizedPosition());
}

Vec2 ScrollView::NormalizedPosition() const {
    if (!Content()) return Vec2(0);
    Layout::Now();  // the content may have grown since
    const Rect content = ContentInViewport();
    const Vec2 view = Viewport().Size();
    // Content that fits counts as standing at the left and the top.
    Vec2 position(0, 1);
    for (int axis = 0; axis < 2; axis++) {
        const float hidden = content.Size()[axis] - view[axis];
        // 0 is left or bottom, 1 right or top. With 600 hidden and the lower edge at -150, the
        // position is 0.25.
        if (hidden > 0.01f) position[axis] = -(axis == 0 ? content.x : content.y) / hidden;
    }
    return position;
}

void ScrollView::SetNormalizedPosition(Vec2 position) {
    if (!Content()) return;
    Layout::Now();
    const Rect content = ContentInViewport();
    const Vec2 view = Viewport().Size();
    Vec2 move(0);
    for (int axis = 0; axis < 2; axis++) {
        const float hidden = content.Size()[axis] - view[axis];
        // Wanted lower edge less the present one: 0.25 of 600 hidden, coming from -600, moves by
        // -150 + 600 = 450. Values outside 0 to 1 aren't held back here; unless the ends are open,
        // LateStep() corrects them.
        if (hidden > 0.01f) move[axis] = -position[axis] * hidden - (axis == 0 ? content.x : content.y);
    }
    PlaceContent(Content()->AnchoredPosition() + move);
}

void ScrollView::Reveal(const Rectangle& area) {
    if (!Content()) return;
    Layout::Now();
    const Rectangle& viewport = Viewport();
    const Rect view = viewport.LocalRect(), wanted = area.LocalRect();
    const Vec2 low = area.PointIn(viewport, {wanted.x, wanted.y}),
               high = area.PointIn(viewport, {wanted.Right(), wanted.Top()});
    Vec2 move(0);
    // Moves just as far as needed, and not at all when the area is in view. A right edge at 230 in
    // a view that ends at 200 gives -30.
    if (axes_[0]) move.x = low.x < view.x ? view.x - low.x : std::min(0.f, view.Right() - high.x);
    if (axes_[1]) move.y = high.y > view.Top() ? view.Top() - high.y : std::max(0.f, view.y - low.y);
    Stop();
    PlaceContent(Content()->AnchoredPosition() + move);
}

// ---- Touch ----

bool ScrollView::Handles(PointerAction action) const {
    return action == PointerAction::PotentialDrag || action == PointerAction::BeginDrag ||
           action == PointerAction::Drag || action == PointerAction::EndDrag || action == PointerAction::Wheel;
}

void ScrollView::OnPointer(PointerAction action, PointerEvent& event) {
    switch (action) {
        case PointerAction::PotentialDrag:
            // Nobody knows yet whose drag this will be, so those above have to prepare as well.
            if (passesOnDrags_) EventSystem::SendToAllAbove(Owner(), action, event);
            // The speed has to be looked at before Stop().
            if (velocity_ != Vec2(0)) EventSystem::CancelPress();  // the touch stops the list, it chooses nothing
            Stop();
            break;
        case PointerAction::BeginDrag: {
            const Vec2 way = glm::abs(event.delta);
            // Decided once per drag and kept until EndDrag, so one gesture doesn't change hands.
            // In a list that only scrolls vertically, a first move of (12, 3) goes to those above;
            // equal parts stay here.
            isPassedOn_ = passesOnDrags_ && ((!axes_[0] && way.x > way.y) || (!axes_[1] && way.x < way.y));
            if (isPassedOn_) EventSystem::SendToAllAbove(Owner(), action, event);
            else OnBeginDrag(event);
            break;
        }
        case PointerAction::Drag:
            if (isPassedOn_) EventSystem::SendToAllAbove(Owner(), action, event);
            else OnDrag(event);
            break;
        case PointerAction::EndDrag:
            if (std::exchange(isPassedOn_, false)) EventSystem::SendToAllAbove(Owner(), action, event);
            else OnEndDrag(event);
            break;
        case PointerAction::Wheel: OnWheel(event); break;
        default: break;
    }
}

void ScrollView::OnBeginDrag(PointerEvent& event) {
    if (!Content()) return;
    isDragged_ = true;
    // Counts from where the press began, so the way covered before the drag was recognised isn't
    // lost.
    dragStart_ = Viewport().FromScreen(event.pressPosition);
    // before_ is set too, or the first speed in LateStep() would be measured from an old place.
    contentStart_ = before_ = Content()->AnchoredPosition();
}

void ScrollView::OnDrag(PointerEvent& event) {
    if (!isDragged_ || !Content()) return;
    Vec2 way = Viewport().FromScreen(event.position) - dragStart_;
    for (int axis = 0; axis < 2; axis++)
        if (!axes_[axis]) way[axis] = 0;
    const Vec2 now = Content()->AnchoredPosition(), view = Viewport().Size();
    // Reckoned from the start of the drag rather than from the last event, so damping doesn't add
    // up and pulling back retraces the same way.
    Vec2 wanted = contentStart_ + way;
    const Vec2 beyond = Beyond(wanted - now);
    // First back to the end itself; with elastic ends, a damped part of the overshoot is then
    // added again.
    wanted -= beyond;
    if (ends_ == Ends::Elastic) wanted += Vec2(Stretched(beyond.x, view.x), Stretched(beyond.y, view.y));
    PlaceContent(wanted);
}

// The speed stays as last measured, and LateStep() carries it on as inertia.
void ScrollView::OnEndDrag(PointerEvent& /*event*/) { isDragged_ = false; }

void ScrollView::OnWheel(PointerEvent& event) {
    if (!Content()) return;
    Vec2 notches = event.wheel;
    if (!axes_[1] && notches.x == 0) {
        // A strip lets the list around it scroll; alone, or where all of that is seen, it takes the wheel itself.
        SceneObject* above = EventSystem::HandlerAtOrAbove(Owner().Parent(), PointerAction::Wheel);
        const auto* list = above ? above->Get<ScrollView>() : nullptr;
        const bool isAllSeen = list && list->Content() && list->axes_[1] && list->ends_ != Ends::Open &&
                               list->ContentInViewport().height <= list->Viewport().Height() + 0.01f;
        if (above && passesOnDrags_ && !isAllSeen) {
            EventSystem::Send(*above, PointerAction::Wheel, event);
            return;
        }
        // The vertical wheel drives the strip: a notch of -1, which would move a list's content
        // up, moves this content left.
        notches = {-notches.y, 0};
    }
    Vec2 move(-notches.x * sensitivity_, -notches.y * sensitivity_);
    for (int axis = 0; axis < 2; axis++)
        if (!axes_[axis]) move[axis] = 0;
    Stop();
    // Taking off the overshoot makes the wheel stop at the ends, even elastic ones.
    PlaceContent(Content()->AnchoredPosition() + move - Beyond(move));
}

// ---- Time ----

void ScrollView::LateStep() {
    if (!Content()) return;
    const float time = Frame::Time();
    const Vec2 now = Content()->AnchoredPosition();
    if (isDragged_) {
        const float span = Input::MoveTime();
        // A running average in which recent movement weighs most: a span of 1/60 s counts for 0.2.
        // Holding still before letting go therefore lets the speed fade.
        velocity_ = glm::mix(velocity_, (now - before_) / span, std::min(1.f, span * 12));
        before_ = now;
    } else {
        Vec2 beyond = Beyond(Vec2(0)), next = now;
        if (beyond != Vec2(0)) Layout::Now(), beyond = Beyond(Vec2(0));  // perhaps it only isn't laid out yet
        for (int axis = 0; axis < 2; axis++) {
            // Elastic ends take back a share that depends on time, not on the number of steps: at
            // 1/60 s about 18 percent, so 100 beyond becomes about 82.
            if (std::abs(beyond[axis]) > 0.01f) {
                // Back within the ends, quickly and without swinging.
                next[axis] -= ends_ == Ends::Elastic ? beyond[axis] * (1 - std::exp(-12 * time)) : beyond[axis];
                // The exponential alone would never quite arrive, so the last half unit is taken
                // at once.
                if (std::abs(beyond[axis]) < 0.5f) next[axis] = now[axis] - beyond[axis];
                velocity_[axis] = 0;
            } else if (hasInertia_ && axes_[axis]) {
                // Leaves 12 percent of the speed after each second, at any frame rate. Coasting
                // may overrun an end by one step; the next call brings it back and clears the
                // speed.
                velocity_[axis] *= std::pow(0.12f, time);
                if (std::abs(velocity_[axis]) < 4) velocity_[axis] = 0;
                next[axis] += velocity_[axis] * time;
            } else {
                velocity_[axis] = 0;
            }
        }
        if (next != now) PlaceContent(next);
    }
    UpdateBars();
}

void ScrollView::UpdateBars() {
    // Setting a bar's value below may raise Changed; the flag keeps the listener from scrolling
    // the content in answer.
    isUpdatingBars_ = true;
    for (int axis = 0; axis < 2; axis++)
        if (ScrollBar* bar = bars_[axis].part.In(Owner())) {
            if (!bars_[axis].listening.IsActive())
                bars_[axis].listening = bar->Changed.Subscribe([this, axis](float value) {
                    if (isUpdatingBars_) return;
                    // Only the bar's own axis is replaced; the other keeps its present position.
                    Vec2 position = NormalizedPosition();
                    position[axis] = value;
                    SetNormalizedPosition(position);
                });
            const float size = ContentInViewport().Size()[axis], view = Viewport().Size()[axis];
            // A view of 400 on content of 1000 gives 0.4; content without size gives 1.
            bar->SetHandleShare(size > 0 ? view / size : 1);
            bar->SetValue(NormalizedPosition()[axis]);
        }
    isUpdatingBars_ = false;
}

void ScrollView::ActiveChanged() {
    CanvasPart::ActiveChanged();
    // An EndDrag may not arrive while inactive; a drag left open would keep LateStep() from
    // coasting or correcting.
    if (!IsActive()) isDragged_ = isPassedOn_ = false, Stop();
}

// Takes over settings only. Drag state, speed and bar subscriptions stay behind; the copy
// subscribes to its own bars in UpdateBars().
void ScrollView::CopySettings(ScrollView& copy) const {
    copy.content_ = content_.Unbound(), copy.viewport_ = viewport_.Unbound(), copy.axes_ = axes_, copy.ends_ = ends_;
    copy.hasInertia_ = hasInertia_, copy.passesOnDrags_ = passesOnDrags_, copy.sensitivity_ = sensitivity_;
    copy.bars_[0].part = bars_[0].part.Unbound(), copy.bars_[1].part = bars_[1].part.Unbound();
}

void ScrollView::CopyTo(SceneObject& target) const { CopySettings(*target.Add<ScrollView>()); }

}  // namespace engine
