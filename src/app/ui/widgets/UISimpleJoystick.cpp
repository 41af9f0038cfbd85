/*
 * Follows a finger from Hold through Move to Release and writes the stick's offset from middle_,
 * divided by the range, to two input axes. A press counts as a click until the stick has moved 30
 * units, or has been held 10 units aside for a while, which Step checks. Release puts the parts
 * back at the positions that Started noted.
 */
#include "app/ui/widgets/UISimpleJoystick.h"

#include "engine/base/Frame.h"
#include "engine/input/Input.h"

namespace app {

void UISimpleJoystick::Started() {
    if (!base.In(Owner()) || !stick.In(Owner())) return;
    baseAtRest_ = base.In(Owner())->AnchoredPosition();
    stickAtRest_ = middle_ = stick.In(Owner())->AnchoredPosition();
    Hide(hideOnRelease);
}

void UISimpleJoystick::ActiveChanged() {
    CanvasPart::ActiveChanged();
    if (Component::IsActive()) return SetAxes(Vec2(0));
    // Release sets the axes, so it has to come before their removal.
    if (isHeld_) Release();
    Input::RemoveAxis(horizontalAxis);
    Input::RemoveAxis(verticalAxis);
}

void UISimpleJoystick::Hide(bool isHidden) {
    // Only the parts are switched off; the joystick's own object stays active and can still be
    // touched.
    for (Rectangle* part : {base.In(Owner()), stick.In(Owner())})
        if (part) part->Owner().SetActive(!isHidden);
}

void UISimpleJoystick::SetAxes(Vec2 values) {
    Input::SetAxis(horizontalAxis, values.x);
    Input::SetAxis(verticalAxis, values.y);
}

Image* UISimpleJoystick::Stick() const {
    const Rectangle* part = stick.In(Owner());
    const auto images = part ? part->Owner().GetAllBelow<Image>() : std::vector<Image*>();
    return images.empty() ? nullptr : images.back();
}

// ---- Touch ----

bool UISimpleJoystick::Handles(PointerAction action) const {
    return action != PointerAction::Wheel && action != PointerAction::LongPress && action != PointerAction::Enter &&
           action != PointerAction::Leave;
}

void UISimpleJoystick::OnPointer(PointerAction action, PointerEvent& event) {
    if (!base.In(Owner()) || !stick.In(Owner())) return;
    switch (action) {
        case PointerAction::Down:
        case PointerAction::BeginDrag: Hold(event.pressPosition); break;
        case PointerAction::Drag: Move(event.position); break;
        case PointerAction::Up:  // also before a drag begins
        case PointerAction::EndDrag:
            // Release leaves hasMoved_ as it is, so the next line can still tell a click from a
            // drag, also when Up came first.
            Release();
            if (action == PointerAction::EndDrag && !hasMoved_) StickClick.Raise();
            break;
        case PointerAction::Click: StickClick.Raise(); break;
        default: break;
    }
}

void UISimpleJoystick::Hold(Vec2 pixels) {
    isHeld_ = true, hasMoved_ = false, heldSince_ = Frame::Now();
    if (snapsToFinger) {
        for (Rectangle* part : {base.In(Owner()), stick.In(Owner())}) part->Owner().SetPosition(Vec3(pixels, 0));
        // Read back, because the finger's pixels and the anchored offsets are different units.
        middle_ = stick.In(Owner())->AnchoredPosition();
    } else {
        Move(pixels);
    }
    if (hideOnRelease) Hide(false);
}

void UISimpleJoystick::Move(Vec2 pixels) {
    Rectangle& area = *stick.In(Owner());
    area.Owner().SetPosition(Vec3(pixels, 0));
    Vec2 way = area.AnchoredPosition() - middle_;
    if (!(moveAxes & Horizontal)) way.x = 0;
    if (!(moveAxes & Vertical)) way.y = 0;
    const float length = glm::length(way);
    if (length > movementRange) {
        // At a range of 50, a way of 80 leaves 30 beyond: base and middle move on by 30, or only
        // the stick is cut back, and the axis gets 50 / 50 = 1.
        const Vec2 beyond = way * (1 - movementRange / length);
        if (moveBase && snapsToFinger) {
            Rectangle& ground = *base.In(Owner());
            ground.SetAnchoredPosition(ground.AnchoredPosition() + beyond);
            middle_ += beyond;
        }
        way -= beyond;
    }
    area.SetAnchoredPosition(middle_ + way);
    // Once set, it stays set until the next Hold, so a stick brought back to the middle still
    // steers.
    hasMoved_ |= length >= kDragFrom;
    if (hasMoved_) SetAxes(glm::clamp(way / movementRange, Vec2(-1), Vec2(1)));
}

// Who goes on holding it aside a little wants to go slowly.
void UISimpleJoystick::Step() {
    const Rectangle* area = isHeld_ && !hasMoved_ && Frame::Now() - heldSince_ > kTap ? stick.In(Owner()) : nullptr;
    const Vec2 way = area ? area->AnchoredPosition() - middle_ : Vec2(0);
    if (glm::length(way) < kLeanFrom) return;
    hasMoved_ = true;
    // Held 12 units aside at a range of 50, the stick gives 12 / 50 = 0.24.
    SetAxes(way / movementRange);
}

void UISimpleJoystick::Release() {
    isHeld_ = false;
    // They are gone when it is destroyed under the finger.
    if (Rectangle* part = base.In(Owner())) part->SetAnchoredPosition(baseAtRest_);
    if (Rectangle* part = stick.In(Owner())) part->SetAnchoredPosition(stickAtRest_);
    // Without snapping, Hold doesn't set the middle, so it has to be right already.
    middle_ = stickAtRest_;
    SetAxes(Vec2(0));
    if (hideOnRelease) Hide(true);
}

}  // namespace app
