/*
 * Turns a wheel of many values with a few labels. `position_` is the place in the middle, in rows
 * and fractions of them, and Show() lays the labels around it. A drag, then coasting, then a slide
 * move it in turn: OnPointer() follows the finger and switches between these states, and Step()
 * measures the speed and runs the other two until a slide lands on a whole place. SetValues() has
 * to come first, since it makes the rows whose height the rest is measured in.
 */
#include "app/ui/pickers/InfiniteVerticalScrollController.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Frame.h"
#include "engine/canvas/Colors.h"
#include "engine/input/Input.h"

namespace app {

namespace {

constexpr float kSlideSeconds = .2f;
constexpr float kRestSpeed = 20;     // interface units a second
constexpr float kSpeedKept = .015f;  // after a second

// The remainder keeps the sign of `place`: for -1 of 5 it is -1, and adding 5 makes it 4.
int Wrapped(int place, int count) { return (place % count + count) % count; }

}  // namespace

void InfiniteVerticalScrollController::SetValues(int initialIndex, int count, std::function<std::string(int)> label,
                                                 std::function<void(int)> onSelected) {
    if (rows_.empty()) {
        SceneObject& pattern = *Owner().Children().front();
        rows_.push_back({pattern.Get<Label>()});
        // A view of 200 with rows of 40 shows 5; together with the pattern there are 6.
        const int seen = int(std::nearbyint(Area().Height() / RowHeight()));
        for (int i = 0; i < seen; i++) rows_.push_back({pattern.Clone()->Get<Label>()});
    }
    count_ = count, label_ = std::move(label), onSelected_ = std::move(onSelected);
    position_ = float(std::clamp(initialIndex, 0, std::max(count - 1, 0)));
    velocity_ = 0, slide_ = {};
    isDragging_ = isCoasting_ = false;
    // Forgotten places make Show() write the texts anew, even if the wheel stands where it stood.
    for (Row& row : rows_) row.place = {};
    Show();
}

void InfiniteVerticalScrollController::SetAlignment(Align alignment) {
    for (Label* label : Owner().GetAllBelow<Label>()) label->SetAlignment(alignment);
}

float InfiniteVerticalScrollController::Limited(float position) const {
    return Loops() ? position : std::clamp(position, 0.f, float(count_ - 1));
}

int InfiniteVerticalScrollController::Target() const { return int(std::lround(slide_ ? slide_->to : position_)); }

int InfiniteVerticalScrollController::CurrentIndex() const { return count_ > 0 ? Wrapped(Target(), count_) : -1; }

void InfiniteVerticalScrollController::Show() {
    const int rows = int(rows_.size()), first = int(std::floor(position_)) - (rows - 1) / 2;
    for (int place = first; place < first + rows; place++) {
        // With 6 rows at position 7.3 the places are 5 to 10. A place keeps its label while it is
        // in view, so moving on by one row rewrites only one text.
        Row& row = rows_[size_t(Wrapped(place, rows))];
        if (std::exchange(row.place, place) != place) {
            const bool isValue = count_ > 0 && (Loops() || (place >= 0 && place < count_));
            row.label->SetText(isValue ? label_(Wrapped(place, count_)) : "");
        }
        const float away = position_ - float(place);
        const bool isSelected = place == std::lround(position_);
        row.label->Area().SetAnchoredPosition({0, away * RowHeight()});
        row.label->SetFontSize(isSelected ? selectedItemTextSize : passiveItemTextSize);
        row.label->SetColor(Colors::kText.WithAlpha(isSelected ? 1 : std::max(0.f, .75f - .24f * std::abs(away))));
    }
}

void InfiniteVerticalScrollController::Report() {
    if (const auto onSelected = onSelected_) onSelected(CurrentIndex());  // a copy: it may give the wheel other values
}

void InfiniteVerticalScrollController::SlideTo(int place, bool reportsAtEnd) {
    isCoasting_ = false, velocity_ = 0;
    // From here CurrentIndex() gives the end of the slide, so Report() can go out before the wheel
    // has moved.
    slide_ = Slide{.from = position_, .to = Limited(float(place)), .reportsAtEnd = reportsAtEnd};
    if (!reportsAtEnd) Report();
}

void InfiniteVerticalScrollController::Step() {
    const float time = Frame::Time();
    if (isDragging_) {
        const float span = Input::MoveTime();
        // The speed is smoothed: after 1/60 s a new sample weighs a third, and from 50 ms on it
        // replaces the old one.
        velocity_ = glm::mix(velocity_, (position_ - before_) / span, std::min(1.f, span * 20));
        before_ = position_;
    } else if (isCoasting_) {
        velocity_ *= std::pow(kSpeedKept, time);
        const float next = position_ + velocity_ * time;
        position_ = Limited(next);
        Show();
        // A list that doesn't loop cuts the position short at its ends, which stops the run just
        // as slowness does.
        if (position_ != next || std::abs(velocity_) * RowHeight() <= kRestSpeed) SlideTo(Target());
    } else if (slide_) {
        slide_->share = std::min(1.f, slide_->share + time / kSlideSeconds);
        position_ = slide_->share < 1 ? glm::mix(slide_->from, slide_->to, slide_->share) : slide_->to;
        Show();
        if (slide_->share == 1 && std::exchange(slide_, {})->reportsAtEnd) Report();
    }
}

bool InfiniteVerticalScrollController::Handles(PointerAction action) const {
    return action != PointerAction::Enter && action != PointerAction::Leave && action != PointerAction::LongPress;
}

void InfiniteVerticalScrollController::OnPointer(PointerAction action, PointerEvent& event) {
    if (count_ == 0) return;
    const auto rowsAbove = [this](Vec2 pixels) { return Area().FromScreen(pixels).y / RowHeight(); };
    switch (action) {
        case PointerAction::Down:
            if (isCoasting_) EventSystem::CancelPress(), SlideTo(Target());  // the touch only stops it
            break;
        case PointerAction::BeginDrag:
            isDragging_ = true, isCoasting_ = false, slide_ = {};
            dragStart_ = before_ = position_, velocity_ = 0;
            break;
        case PointerAction::Drag:
            if (!isDragging_) break;
            // Measured from the press each time, not summed: a finger that went past the end of a
            // list that doesn't loop must come back as far before the wheel moves.
            position_ = Limited(dragStart_ + rowsAbove(event.position) - rowsAbove(event.pressPosition));
            Show();
            break;
        case PointerAction::EndDrag: isCoasting_ = std::exchange(isDragging_, false); break;
        case PointerAction::Click:
            // Higher places lie further down, so a tap below the middle goes on by one. Within
            // half a row of the middle nothing happens.
            if (const float rows = rowsAbove(event.position); std::abs(rows) > .5f)
                SlideTo(Target() + (rows < 0 ? 1 : -1));
            break;
        case PointerAction::Wheel:
            // Several notches in a row are one choice.
            notches_ -= event.wheel.y;
            // Steps add to the end of a running slide: two quick notches forward from 5 end at 7,
            // and only 7 is reported.
            if (const int steps = int(notches_); steps != 0 && !isDragging_) SlideTo(Target() + steps, true);
            // Fractions are kept for the next event: three notches of .4 make one step and leave
            // .2.
            notches_ -= std::trunc(notches_);
            break;
        default: break;
    }
}

}  // namespace app
