#pragma once

#include <string>

#include "engine/base/Event.h"
#include "engine/scene/Component.h"

namespace engine {

class Camera;

// What a pointer (a finger or the mouse) can do to an element.
enum class PointerAction {
    Enter,
    Leave,  // every element under the pointer, with all above it
    Down,
    Up,
    Click,
    LongPress,
    PotentialDrag,  // together with Down, to whoever handles drags
    BeginDrag,
    Drag,
    EndDrag,
    Wheel
};

struct PointerEvent {
    int pointer = 0;   // 0 the mouse, fingers from 1
    int button = 0;    // 0 left or a finger, 1 middle, 2 right
    Vec2 position{0};  // pixels from the window's bottom left
    Vec2 pressPosition{0};
    Vec2 delta{0};             // since the last event of this pointer, pixels
    Vec2 wheel{0};             // notches, up and right are positive
    int clicks = 1;            // 2 for a double click
    Camera* camera = nullptr;  // for elements that stand in the world
    Ref<SceneObject> under;    // the front-most element now
    Ref<SceneObject> pressed;  // the one that got Down
    Ref<SceneObject> dragged;  // the one that gets Drag
};

// An interface for components that react to pointers.
class PointerHandler {
public:
    virtual ~PointerHandler() = default;
    virtual bool Handles(PointerAction action) const = 0;
    virtual void OnPointer(PointerAction action, PointerEvent& event) = 0;
};

// Something that a person meets at a point.
struct PointerHit {
    Ref<SceneObject> object;
    float distance = 0;  // metres from the camera; 0 on the screen's canvas
};

// Keys that mean something to a text field, whatever the keyboard.
enum class EditKey {
    Left,
    Right,
    Up,
    Down,
    Home,
    End,
    Backspace,
    Delete,
    Enter,
    Tab,
    Escape,
    SelectAll,
    Copy,
    Cut,
    Paste
};

// Takes what pointers and keys do and brings it to the interface: an event goes to the front-most element at the
// pointer, from there up to the nearest object that handles that action, and only there.
class EventSystem {
public:
    // ---- From the window or from tests, taking effect within the call. Pointer 0 is the mouse, fingers follow ----
    static void Down(int pointer, Vec2 pixels, int button = 0);
    static void Move(int pointer, Vec2 pixels);
    static void Up(int pointer, Vec2 pixels);
    static void Wheel(Vec2 notches, Vec2 pixels);
    static void TypeText(std::string_view text);
    // `extend`: the selection grows (shift); `byWord`: in larger steps (control).
    static void Press(EditKey key, bool extend = false, bool byWord = false);
    // Down and up again.
    static void Tap(Vec2 pixels);

    // ---- Questions ----
    // All elements at a point, front-most first: those on the screen, then those in the world.
    static std::vector<PointerHit> HitsAt(Vec2 pixels);
    static bool IsOverInterface(Vec2 pixels) { return !HitsAt(pixels).empty(); }
    static int PointersDown();
    static bool IsDragging();

    // ---- Forwarding by code ----
    static SceneObject* HandlerAtOrAbove(SceneObject* object, PointerAction action);
    // To the handlers on this very object; false when there is none.
    static bool Send(SceneObject& object, PointerAction action, PointerEvent& event);
    // To every object above that handles it.
    static void SendToAllAbove(const SceneObject& object, PointerAction action, PointerEvent& event);
    // The dragged element gets its EndDrag now, and nothing more of this drag.
    static void EndDrag();
    // Presses under way no longer become clicks.
    static void CancelPress();

    // ---- Focus: who gets keys ----
    static Ref<SceneObject> Focused();
    static void SetFocused(SceneObject* object);

    // How far a pointer moves before it drags, in pixels.
    static void SetDragThreshold(float pixels);
    static float DragThreshold();
    static constexpr float kLongPress = 0.5f;  // seconds

    // Forgets every pointer and the focus.
    static void Reset();
};

// Gets the keys while its object has the focus.
class KeyHandler {
public:
    virtual ~KeyHandler() = default;
    virtual void OnText(std::string_view text) = 0;
    virtual void OnKey(EditKey key, bool extend, bool byWord) = 0;
    virtual void OnFocus(bool focused) = 0;
};

}  // namespace engine
