#pragma once

#include "engine/canvas/Button.h"

namespace app {

using namespace engine;

// An on-screen joystick: a stick on a base. It writes two of Input's axes while it is held.
class UISimpleJoystick : public CanvasPart, public PointerHandler {
public:
    enum Axes { Horizontal = 1, Vertical = 2, Both = 3 };

    // The stick was tapped, not moved.
    Event<> StickClick;

    bool IsActive() const { return isHeld_; }
    void Hide(bool isHidden);
    // The icon on the stick.
    Image* Stick() const;

    // Parts and settings of the template.
    PartBelow<Rectangle> base, stick;
    float movementRange = 50;  // how far the stick goes from its middle, in units
    std::string horizontalAxis = "Horizontal", verticalAxis = "Vertical";
    int moveAxes = Both;
    bool hideOnRelease = false;
    bool moveBase = true;       // beyond the range, the base follows the finger
    bool snapsToFinger = true;  // the middle is where the finger lands

    UISimpleJoystick() : CanvasPart(0) {}
    void Started() override;
    void ActiveChanged() override;
    void Step() override;
    bool Handles(PointerAction action) const override;
    void OnPointer(PointerAction action, PointerEvent& event) override;

private:
    static constexpr float kDragFrom = 30, kLeanFrom = 10;  // units; less is a tap, or a finger that only rests on it
    static constexpr double kTap = .3;                      // seconds

    void Hold(Vec2 pixels);
    void Move(Vec2 pixels);
    void Release();
    void SetAxes(Vec2 values);

    bool isHeld_ = false, hasMoved_ = false;
    double heldSince_ = 0;
    Vec2 baseAtRest_{0}, stickAtRest_{0}, middle_{0};
};

}  // namespace app
