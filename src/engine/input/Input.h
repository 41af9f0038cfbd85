#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Event.h"
#include "engine/base/Maths.h"

namespace engine {

// One finger in one frame. Positions are pixels from the window's bottom left.
struct TouchInfo {
    enum class Phase { Began, Moved, Stationary, Ended, Canceled };

    int finger = 0;  // small numbers, given again after the finger is lifted
    Vec2 position{0};
    Vec2 delta{0};     // since the frame before
    int tapCount = 1;  // how often this place was touched in quick succession
    Phase phase = Phase::Began;
};

enum class MouseButton { Left, Middle, Right };

// clang-format off
enum class Key {
    Escape, Return, Tab, Space, Backspace, Delete, Clear, Home, End, PageUp, PageDown, Left, Right, Up, Down,
    LeftShift, RightShift, LeftControl, RightControl, LeftAlt, RightAlt, LeftCommand, RightCommand,
    A, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z,
    Digit0, Digit1, Digit2, Digit3, Digit4, Digit5, Digit6, Digit7, Digit8, Digit9,
    Pad0, Pad1, Pad2, Pad3, Pad4, Pad5, Pad6, Pad7, Pad8, Pad9, PadPeriod, PadEnter, Count
};
// clang-format on

// What fingers, mouse and keys do, as each frame sees it. Whatever happens is queued and takes effect in the next
// frame's Input phase, where the interface hears of it too (EventSystem). Nothing gets lost between two frames: what
// one frame can't show, such as a finger that came and went, waits for the one after.
class Input {
public:
    // ---- What happens: from the window, or from tests ----
    static void FingerDown(int64_t device, Vec2 pixels);
    static void FingerMove(int64_t device, Vec2 pixels);
    static void FingerUp(int64_t device, Vec2 pixels);
    static void MouseMove(Vec2 pixels);
    static void MouseDown(MouseButton button);
    static void MouseUp(MouseButton button);
    // Notches; up and right are positive.
    static void MouseWheel(Vec2 notches);
    static void KeyDown(Key key, bool isRepeated = false);
    static void KeyUp(Key key);
    static void Type(std::string text);
    // Lifts every finger and button: the window is about to go, or another one comes to the front.
    static void LetGo();

    // ---- Fingers ----
    static const std::vector<TouchInfo>& Touches();
    // On phones and tablets the left mouse button acts as a finger.
    static bool MouseIsFinger();
    static void SetMouseIsFinger(bool is);

    // ---- Mouse ----
    static Vec2 MousePosition();
    static bool WentDown(MouseButton button);  // in this frame
    static bool WentUp(MouseButton button);
    static bool IsHeld(MouseButton button);
    static Vec2 Wheel();  // notches of this frame

    // ---- Keys ----
    static bool WentDown(Key key);
    static bool WentUp(Key key);
    static bool IsHeld(Key key);
    static const std::vector<Key>& KeysWentDown();
    static const std::string& TypedText();  // in this frame
    // A finger, a button or a key.
    static bool IsAnythingHeld();
    // Seconds within which this frame's movements happened: by them one reckons how quick a hand is. What it did during
    // a slow frame is shown by two, the press by the first, its way by the second, which may be short.
    static float MoveTime();

    // ---- Axes by name, -1 to 1: an on-screen joystick writes them, views read them ----
    static float Axis(std::string_view name);  // 0 for an unknown one; "Mouse ScrollWheel" is 0.1 a notch
    static void SetAxis(std::string_view name, float value);
    static bool HasAxis(std::string_view name);
    static void RemoveAxis(std::string_view name);

    // Raised at the start of the Input phase: a window hands over its events here.
    static Event<>& Polling();
    // The second of two quick presses at one place counts for nothing: it is meant for what is on the screen now.
    static void SkipSecondPress();
    // Nor does any other one, until the present frame has been shown, however long it takes.
    static void SkipPressesUntilShown();
    // Forgets everything that is held or waits.
    static void Reset();
};

}  // namespace engine
