#pragma once

#include "engine/canvas/Button.h"

namespace engine {

class Toggle;

// At most one of the toggles below its object is on; exactly one unless all may be off.
class ToggleGroup : public Component {
public:
    bool AllowsAllOff() const { return allowsAllOff_; }
    void SetAllowAllOff(bool allow) { allowsAllOff_ = allow; }
    Toggle* Current() const;
    void CopyTo(SceneObject& target) const override { target.Add<ToggleGroup>()->allowsAllOff_ = allowsAllOff_; }

private:
    friend class Toggle;
    std::vector<Ref<Toggle>> Members() const;

    bool allowsAllOff_ = false;
};

// On or off: a check box, a radio button, or a switch whose knob slides.
class Toggle : public Control {
public:
    // On every change, by touch or by code. In a group the other one is told first.
    Event<bool> Changed;

    bool IsOn() const { return isOn_; }
    void SetOn(bool on);
    void SetOnSilently(bool on);
    // Seen while it is on.
    void SetMark(PartBelow<Graphic> mark) { mark_ = std::move(mark), Show(false); }
    // Seen while it is off; the two fade into each other.
    void SetOffMark(PartBelow<Graphic> mark) { offMark_ = std::move(mark), Show(false); }
    // A switch: the knob slides from one end of its parent to the other, and the target takes these colours.
    void SetKnob(PartBelow<Rectangle> knob) { knob_ = std::move(knob), Show(false); }
    void SetColors(Color on, Color off) { onColor_ = on, offColor_ = off, Show(false); }
    ToggleGroup* Group() const;

    void Started() override { Show(false); }
    bool Handles(PointerAction action) const override;
    void OnPointer(PointerAction action, PointerEvent& event) override;
    void CopyTo(SceneObject& target) const override;

private:
    void Show(bool animated);
    void ShowShare(float share);  // 0 off, 1 on
    static Routine Sliding(WeakRef<Toggle> toggle, float from, float to);

    bool isOn_ = false;
    float shown_ = 0;
    PartBelow<Graphic> mark_, offMark_;
    PartBelow<Rectangle> knob_;
    std::optional<float> margin_;  // from the knob to the track's end
    std::optional<Color> onColor_, offColor_;
    RunningRoutine sliding_;
};

}  // namespace engine
