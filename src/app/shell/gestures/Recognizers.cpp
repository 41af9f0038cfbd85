/*
 * Compares the fingers of a frame with those of the frame before and works out taps, drags, turns,
 * pinches, patterns and swipes. Some results go straight to listeners through
 * GestureSystem::Raise. DragRecognizer::Step, TurnOf and PinchOf hand theirs back instead, in the
 * form that TwoFingerRecognizer::Step takes to decide which was meant. What must outlast a frame
 * stays in each recognizer's own members. Where a class has Began, it has to run before Step or
 * Ended can have an effect.
 */
#include "app/shell/gestures/Recognizers.h"

#include <algorithm>

#include "document/core/Device.h"
#include "engine/base/Frame.h"

namespace app {

using namespace document;

namespace {

// Looks up by finger number, as a finger's place in the list may differ between frames. The
// pointer leads into the given list and is null when the finger isn't there.
const TouchInfo* Find(const Touches& touches, int finger) {
    const auto found = std::ranges::find(touches, finger, &TouchInfo::finger);
    return found == touches.end() ? nullptr : &*found;
}

// The sign tells to which side b turns from a. From (10, 0) to (10, 1) it is 10, and with a dot
// product of 100 AngleFrom makes 5.7 degrees of it.
float Cross(Vec2 a, Vec2 b) { return a.x * b.y - a.y * b.x; }

// Counter-clockwise, -180 to 180.
float AngleFrom(Vec2 a, Vec2 b) { return ToDegrees(std::atan2(Cross(a, b), glm::dot(a, b))); }

}  // namespace

Vec2 CenterOf(const Touches& touches) {
    Vec2 sum(0);
    for (const TouchInfo& touch : touches) sum += touch.position;
    // No fingers give (0, 0) rather than a division by zero.
    return touches.empty() ? sum : sum / float(touches.size());
}

const TouchInfo* BeginningIn(const Touches& now) {
    const TouchInfo* first = Find(now, 0);
    return first && first->phase == TouchInfo::Phase::Began ? first : nullptr;
}

// ---- Tap ----

void TapRecognizer::Began(const TouchInfo& touch, bool isOnly) {
    // Each finger leaves an entry, even one that can't tap, because Ended takes one off for each
    // finger that is lifted.
    began_.push_back(isOnly ? std::optional(touch) : std::nullopt);
    // Asked before the first tap opens a menu under the finger.
    if (isOnly) mayBeDouble_ = !taps_.empty() || GestureSystem::AllowDoubleTap();
}

void TapRecognizer::Ended(const TouchInfo& touch) {
    if (began_.empty()) return;
    const auto began = began_.back();
    began_.pop_back();
    // An empty entry or a finger that has slipped too far ends here, and taps_ stays as it was.
    if (!began || glm::distance(began->position, touch.position) > Device::TapPositionTolerance()) return;
    // Only finger 0 can make a double tap. Without that chance there is nothing to wait for, so
    // the tap is told at once.
    if (touch.finger != 0 || !mayBeDouble_) return Raise(touch, 1);
    // The wait runs from the first tap; a second one doesn't prolong it.
    if (taps_.empty()) waitsUntil_ = Frame::Now() + GestureSystem::TimeBetweenTaps();
    taps_.push_back(touch);
}

void TapRecognizer::Step() {
    // One tap is held until its time is up, but two are settled at once.
    if (taps_.empty() || (taps_.size() == 1 && Frame::Now() < waitsUntil_)) return;
    const TouchInfo first = taps_[0];
    const bool isDouble =
        taps_.size() > 1 && glm::distance(first.position, taps_[1].position) < Device::TapPositionTolerance();
    // Removed before Raise, so that handlers run when the list is already up to date. Two taps far
    // apart lose only the first here.
    taps_.erase(taps_.begin(), taps_.begin() + (isDouble ? 2 : 1));
    waitsUntil_ = 0;  // one that is left was no second tap, and comes in the next frame
    Raise(first, isDouble ? 2 : 1);
}

void TapRecognizer::Raise(TouchInfo touch, int count) {
    touch.tapCount = count;
    GestureSystem::Raise<const TouchInfo&>(GestureSystem::Tap, touch);
}

// ---- Drag ----

std::optional<TouchInfo> DragRecognizer::Step(const TouchFrames& frames) {
    if (frames.now.empty()) isMoving_ = false;
    // A change in the number of fingers gives no drag in that frame. One that is under way goes on
    // afterwards; one that hasn't begun must start measuring anew.
    if (!frames.HasSameCount(1)) {
        if (!isMoving_) from_.reset();
        return {};
    }
    // Both points lose the same jump, so the step between them is unaffected while the reported
    // position stays continuous.
    const Vec2 point = CenterOf(frames.now) - frames.jump, before = CenterOf(frames.before) - frames.jump;
    if (!from_) from_ = before;
    // Until the drag begins, the whole way from from_ counts, so slow movement adds up. With a
    // limit of 5 pixels, steps of 3 and 3 give nothing and then a first delta of 6; after that
    // each delta is one frame's step.
    const Vec2 move = point - (isMoving_ ? before : *from_);
    // In a slow frame a finger makes the last of its way and is lifted.
    const auto moved = std::ranges::find_if(frames.now, [&](const TouchInfo& each) {
        return each.phase == TouchInfo::Phase::Moved || (isMoving_ && each.phase == TouchInfo::Phase::Ended);
    });
    if (moved == frames.now.end() || move == Vec2(0)) return {};
    // A finger is never quite still.
    if (!isMoving_ && glm::length(move) <= std::max(5.f, Device::InchesToPixels(.05f))) return {};
    isMoving_ = true;
    TouchInfo touch = *moved;
    touch.position = point, touch.delta = move;
    return touch;
}

void MultiDragRecognizer::Step(const TouchFrames& frames) {
    if (!frames.HasSameCount(2)) return;
    // A finger that wasn't there in the frame before counts as not moved.
    const auto move = [&](const TouchInfo& touch) {
        const TouchInfo* before = Find(frames.before, touch.finger);
        return before ? touch.position - before->position : Vec2(0);
    };
    // This test is for exactly two fingers; three or more raise the event without it. Moves of
    // (10, 0) and (10, 0.5) differ by 2.9 degrees, under the limit of 5, and raise nothing.
    if (frames.now.size() == 2) {
        const Vec2 first = move(frames.now[0]), second = move(frames.now[1]);
        // Side by side they are one drag.
        if (first == Vec2(0) || second == Vec2(0) || std::abs(AngleFrom(first, second)) < 5) return;
    }
    GestureSystem::Raise<const TouchInfo&>(GestureSystem::MultiDrag, frames.now[0]);
}

// ---- Turn and pinch ----

float TurnOf(const TouchFrames& frames) {
    if (!frames.HasSameCount(2)) return 0;
    // Compares the line from the first listed finger to the centre in both frames, so moving all
    // fingers alike gives no turn.
    const float angle =
        AngleFrom(CenterOf(frames.before) - frames.before[0].position, CenterOf(frames.now) - frames.now[0].position);
    // More in one frame comes from fingers that changed places.
    return std::abs(angle) > .001f && std::abs(angle) < 50 ? -angle : 0;
}

std::optional<PinchEvent> PinchOf(const TouchFrames& frames) {
    // Needs exactly two fingers, the same two in both frames; otherwise the distances can't be
    // compared.
    if (!frames.HasSameCount(2) || frames.now.size() != 2) return {};
    const TouchInfo &first = frames.now[0], &second = frames.now[1];
    const TouchInfo *firstBefore = Find(frames.before, first.finger),
                    *secondBefore = Find(frames.before, second.finger);
    if (!firstBefore || !secondBefore) return {};
    // Fingers that go from 100 to 112 pixels apart give 12, and back again -12.
    const float delta =
        glm::distance(first.position, second.position) - glm::distance(firstBefore->position, secondBefore->position);
    if (delta == 0) return {};
    return PinchEvent{delta, PinchEvent::Fingers{first, second, *firstBefore, *secondBefore}};
}

void TwoFingerRecognizer::Step(const std::optional<TouchInfo>& drag, float turn,
                               const std::optional<PinchEvent>& pinch) {
    if (!isActive_) return;
    // The sums are signed: 20 pixels apart and 20 together leave 0, so trembling decides nothing.
    if (drag) drag_ += drag->delta;
    if (pinch) pinch_ += pinch->delta;
    turn_ += turn;
    using Direction = GestureSystem::Direction;
    auto action = TwoFingerAction::None;
    // The order settles ties: pinch, turn, sideways, then up or down. Each also needs its movement
    // in this very frame, not just a large sum. The factor 1.5 lets 30 pixels count as 45.
    if (pinch && GestureSystem::IsDragged({0, pinch_ * 1.5f}, 0)) action = TwoFingerAction::Pinch;
    else if (turn != 0 && std::abs(turn_) > 7) action = TwoFingerAction::Rotate;
    else if (drag && GestureSystem::IsDragged(drag_ * 1.5f, 0, Direction::Horizontal))
        action = TwoFingerAction::DragHorizontally;
    else if (drag && GestureSystem::IsDragged(drag_ * 1.5f, 0, Direction::Vertical))
        action = TwoFingerAction::DragVertically;
    if (action == TwoFingerAction::None) return;
    // One answer only; further steps are ignored until Began.
    isActive_ = false;
    GestureSystem::Raise(GestureSystem::TwoFinger, action);
}

// ---- Ways ----

void PatternRecognizer::Began(const TouchInfo& touch) {
    // Another finger starts the pattern over, as it has to be made by all of them together.
    pattern_.clear();
    touches_.push_back(touch);
}

void PatternRecognizer::Step(const Touches& now) {
    // Compares only while the fingers that began are as many as those present.
    if (touches_.empty() || touches_.size() != now.size()) return;
    const auto letterOf = [](const TouchInfo& touch) {
        const Vec2 way = touch.delta, size = glm::abs(way);
        // The smaller part may be at most half the larger: (10, 4) is R, but (10, 6) is too
        // slanted and gives a blank, as does no movement.
        if (size.x > size.y && size.y <= size.x * .5f) return way.x > 0 ? 'R' : 'L';
        if (size.y > size.x && size.x <= size.y * .5f) return way.y > 0 ? 'D' : 'U';
        return ' ';
    };
    const char letter = letterOf(now[0]);
    const bool isCommon = std::ranges::all_of(now, [&](const TouchInfo& touch) { return letterOf(touch) == letter; });
    // A letter is added only when the direction changes, so right, right, down becomes "RD".
    if (letter != ' ' && isCommon && !pattern_.ends_with(letter)) pattern_ += letter;
}

void PatternRecognizer::Ended(const TouchInfo& touch) {
    // Without a pattern only this finger is forgotten, and the others can still make one.
    if (pattern_.empty()) {
        std::erase_if(touches_, [&](const TouchInfo& each) { return each.finger == touch.finger; });
        return;
    }
    // The first finger lifted ends the pattern for all. Both members are emptied, so lifting the
    // rest raises nothing more.
    const PatternEvent event{std::exchange(touches_, {}), std::exchange(pattern_, {})};
    GestureSystem::Raise<const PatternEvent&>(GestureSystem::Pattern, event);
}

void SwipeRecognizer::Step(const TouchFrames& frames) {
    if (frames.now.empty()) return;
    const Vec2 point = CenterOf(frames.now) - frames.jump;
    // The start is taken anew when fingers come down on an empty screen or finger 0 begins again.
    if (frames.before.empty() || BeginningIn(frames.now)) from_ = point, startedAt_ = Frame::Now();
    if (!std::ranges::all_of(frames.now, [](const TouchInfo& touch) { return touch.phase == TouchInfo::Phase::Ended; }))
        return;
    const float seconds = float(Frame::Now() - startedAt_);
    const Vec2 way = point - from_, size = glm::abs(way);
    const bool isSideways = size.x > size.y;
    // Sideways it leads back: a tap that slips by some millimetres must not.
    const float least = Device::FingerSizeInPixels() * (isSideways ? .7f : .3f);
    // With a finger size of 100 pixels, sideways takes more than 70 and up or down more than 30,
    // within 0.05 to 0.5 seconds.
    if (seconds <= .05f || seconds >= .5f || std::max(size.x, size.y) <= least) return;
    // By mouse that would also be a click that slips, or words that are marked.
    if (isSideways && Input::Touches().empty()) return;
    using Type = SwipeEvent::Type;
    const Type type = isSideways ? (way.x > 0 ? Type::Right : Type::Left) : (way.y > 0 ? Type::Up : Type::Down);
    GestureSystem::Raise<const SwipeEvent&>(GestureSystem::Swipe, {type, from_, point, seconds});
}

}  // namespace app
