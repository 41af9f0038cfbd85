#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/base/Event.h"
#include "engine/base/Log.h"
#include "engine/input/Input.h"

namespace app {

using namespace engine;

struct TouchEvent {
    TouchInfo touch;
    Vec2 center{0};  // of all fingers
};

struct PinchEvent {
    struct Fingers {
        TouchInfo first, second, firstBefore, secondBefore;  // now, and in the frame before

        Vec2 Center() const { return (first.position + second.position) * .5f; }
        Vec2 CenterBefore() const { return (firstBefore.position + secondBefore.position) * .5f; }
    };

    float delta = 0;                      // pixels; positive when the fingers move apart
    std::optional<Fingers> fingers = {};  // none for the wheel, and for steps that code asks for
};

// What two fingers mean, once they have moved far enough to tell.
enum class TwoFingerAction { None, DragHorizontally, DragVertically, Rotate, Pinch };

struct SwipeEvent {
    enum class Type { Up, Down, Left, Right };

    Type type;
    Vec2 start{0}, end{0};  // pixels
    float seconds = 0;
};

// A way that all fingers went together: "RD" is right, then down. D stands for a growing y.
struct PatternEvent {
    std::vector<TouchInfo> touches;  // as they began
    std::string pattern;
};

// Turns fingers, mouse and wheel into gestures, once a frame, before anything else steps. Several can come in one
// frame: two fingers that move drag, turn and pinch at once, and TwoFinger then says which of these was meant.
//
// The left mouse button is a finger. Shift, or the middle button, puts a second one beside it; control puts it
// opposite, seen from the screen's centre, to pinch and turn; alt puts it on that centre; control and alt together make
// three.
class GestureSystem {
public:
    // Once, at start-up.
    static void Start();

    static inline auto &TouchBegan = *new Event<const TouchEvent&>(), &TouchEnded = *new Event<const TouchEvent&>();
    // Its tap count is 1, or 2 for a double tap. A single one comes late, when no second one followed it.
    static inline auto& Tap = *new Event<const TouchInfo&>();
    // The touch moves with the centre of all fingers, and doesn't jump when one is added or lifted.
    static inline auto &Drag = *new Event<const TouchInfo&>(), &MultiDrag = *new Event<const TouchInfo&>();
    static inline auto& Rotate = *new Event<float>();  // degrees, clockwise
    static inline auto& Pinch = *new Event<const PinchEvent&>();
    // Once for each time that a second finger comes down, and for each notch of the wheel: that turns what can be
    // turned, and else zooms.
    static inline auto& TwoFinger = *new Event<TwoFingerAction>();
    static inline auto& Swipe = *new Event<const SwipeEvent&>();
    static inline auto& Pattern = *new Event<const PatternEvent&>();

    // The fingers of this frame, also those that the mouse stands for and one that was just lifted.
    static const std::vector<TouchInfo>& Touches();
    // Those that are down.
    static int TouchCount();
    // Where the finger is, or the mouse.
    static Vec2 PointerPosition();

    // ---- Measures ----
    // Seconds between the taps of a double tap.
    static float TimeBetweenTaps();
    enum class Direction { Any, Horizontal, Vertical };
    // Far enough, or long enough, to be meant as a drag.
    static bool IsDragged(Vec2 move, float seconds, Direction direction = Direction::Any);
    // So little that the finger rested.
    static bool IsTapped(Vec2 move);
    // Longer than a person pauses within one movement.
    static bool IsPause(double seconds);

    // Something that takes touches itself is there, such as a button.
    static bool IsOverInterface(Vec2 pixels);
    // The same without measures and handles that stand in the scene: over those one still zooms.
    static bool IsOverScreenCanvas(Vec2 pixels);
    static bool IsOverInterface() { return IsOverInterface(PointerPosition()); }

    // Outside the editor, and in it beside the interface. Elsewhere a tap needn't wait for a second one.
    static bool AllowDoubleTap();

    // A handler that fails is logged and ends only this event.
    template <class Argument>
    static void Raise(Event<Argument>& event, Argument argument) {
        Guarded("gesture", [&] { event.Raise(argument); });
    }
};

}  // namespace app
