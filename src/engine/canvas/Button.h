#pragma once

#include <memory>

#include "engine/base/Routine.h"
#include "engine/canvas/EventSystem.h"
#include "engine/canvas/Image.h"

namespace engine {

// What all controls share: they can be switched off, and show by a tint how they stand to the pointer.
class Control : public CanvasPart, public PointerHandler {
public:
    enum class Transition { None, Tint };
    struct Tints {
        Color normal{1, 1, 1, 1}, hovered{.97f, .97f, .97f, 1}, pressed{.88f, .88f, .88f, 1}, disabled{1, 1, 1, .4f};
        float fadeSeconds = 0.1f;
        friend bool operator==(const Tints&, const Tints&) = default;
    };
    // For a ground that is only seen under the pointer.
    static Tints Glow() { return {{1, 1, 1, 0}, {1, 1, 1, .5f}, {1, 1, 1, 1}, {1, 1, 1, 0}}; }

    bool IsInteractable() const { return isInteractable_; }
    void SetInteractable(bool interactable);
    // Active, interactable, and so is all above it.
    bool TakesInput() const { return IsActive() && isInteractable_; }
    void SetTransition(Transition transition);
    void SetTints(Tints tints);
    // What the tint is put on: the object's own graphic until another is set.
    Graphic* Target() const;
    void SetTarget(PartBelow<Graphic> target) { target_ = std::move(target), ShowState(); }
    bool IsPressed() const { return isPressed_; }

    bool Handles(PointerAction action) const override;
    void OnPointer(PointerAction action, PointerEvent& event) override;
    void ActiveChanged() override;

protected:
    explicit Control(int roles = 0) : CanvasPart(roles) {}
    void CopySettings(Control& copy) const;

private:
    void ShowState();
    static Routine Fading(WeakRef<Graphic> target, Color from, Color to, float seconds);

    bool isInteractable_ = true, isHovered_ = false, isPressed_ = false;
    Transition transition_ = Transition::Tint;
    Tints tints_;
    PartBelow<Graphic> target_;
    RunningRoutine fading_;
};

class Button : public Control {
public:
    // Replace all listeners with Clicked.Clear() and a new Subscribe().
    Event<> Clicked;
    // As if it was tapped; nothing when it takes no input.
    void Click();

    bool Handles(PointerAction action) const override;
    void OnPointer(PointerAction action, PointerEvent& event) override;
    void CopyTo(SceneObject& target) const override { CopySettings(*target.Add<Button>()); }
};

// Reacts to chosen pointer actions without being a button.
class EventTrigger : public Component, public PointerHandler {
public:
    // Makes the trigger handle the action from now on.
    Event<PointerEvent&>& On(PointerAction action);

    bool Handles(PointerAction action) const override;
    void OnPointer(PointerAction action, PointerEvent& event) override;

private:
    std::array<std::unique_ptr<Event<PointerEvent&>>, 11> events_;
};

}  // namespace engine
