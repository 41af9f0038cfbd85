#pragma once

#include "app/shell/gestures/GestureSystem.h"

// What GestureSystem is made of: each of these knows one gesture, looks at the fingers once a frame and raises the
// event.
namespace app {

using Touches = std::vector<TouchInfo>;

Vec2 CenterOf(const Touches& touches);

// The first finger, if it comes down now. The others may still rest, or just be lifted.
const TouchInfo* BeginningIn(const Touches& now);

// The frame before, and this one.
struct TouchFrames {
    const Touches &before, &now;
    Vec2 jump{0};  // of the fingers' centre, from fingers that were added or lifted

    bool HasSameCount(size_t atLeast) const { return now.size() >= atLeast && now.size() == before.size(); }
};

class TapRecognizer {
public:
    void Began(const TouchInfo& touch, bool isOnly);
    void Ended(const TouchInfo& touch);
    void Step();

private:
    void Raise(TouchInfo touch, int count);

    std::vector<std::optional<TouchInfo>> began_;  // none for a finger that wasn't alone
    std::vector<TouchInfo> taps_;                  // lifted, and not yet told
    double waitsUntil_ = 0;
    bool mayBeDouble_ = false;  // the present one, or the one before it
};

class DragRecognizer {
public:
    // The drag of this frame, if there is one.
    std::optional<TouchInfo> Step(const TouchFrames& frames);

private:
    std::optional<Vec2> from_;
    bool isMoving_ = false;
};

class MultiDragRecognizer {
public:
    void Step(const TouchFrames& frames);
};

class PatternRecognizer {
public:
    void Began(const TouchInfo& touch);
    void Ended(const TouchInfo& touch);
    void Step(const Touches& now);

private:
    Touches touches_;
    std::string pattern_;
};

class SwipeRecognizer {
public:
    void Step(const TouchFrames& frames);

private:
    Vec2 from_{0};
    double startedAt_ = 0;
};

// Decides what two fingers mean by what they did most since the second one came down.
class TwoFingerRecognizer {
public:
    void Began() { isActive_ = true, drag_ = Vec2(0), turn_ = pinch_ = 0; }
    void Step(const std::optional<TouchInfo>& drag, float turn, const std::optional<PinchEvent>& pinch);
    void Ended() { isActive_ = false; }

private:
    bool isActive_ = false;
    Vec2 drag_{0};
    float turn_ = 0, pinch_ = 0;
};

// Degrees, clockwise; 0 when the fingers don't turn.
float TurnOf(const TouchFrames& frames);
// None unless there are two fingers whose distance changed.
std::optional<PinchEvent> PinchOf(const TouchFrames& frames);

}  // namespace app
