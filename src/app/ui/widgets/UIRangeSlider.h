#pragma once

#include "engine/canvas/Slider.h"

namespace app {

using namespace engine;

// Chooses a lower and an upper value on one track, with a band between its two handles. The handles never meet.
class UIRangeSlider : public Control {
public:
    // The lower and the upper value: on every change, and when a handle is let go.
    Event<float, float> ValueChanged, Released;
    Event<> Pressed;

    float LowerValue() const { return values_[0]; }
    float UpperValue() const { return values_[1]; }
    float MinValue() const { return min_; }
    float MaxValue() const { return max_; }
    // The handles go to the ends.
    void SetMinMax(float min, float max);
    // Reports when asked to, also the same values.
    void SetValue(float lower, float upper, bool invokeOnChangeAction = true);
    // Along the track, 0 to 1.
    float ShareOf(float value) const { return max_ > min_ ? (value - min_) / (max_ - min_) : 0; }

    // Parts of the template. The handles stand in the track.
    PartBelow<Rectangle> lowerHandle, upperHandle, band;
    bool useWholeNumbers = false;

    void Started() override { Show(); }
    bool Handles(PointerAction action) const override;
    void OnPointer(PointerAction action, PointerEvent& event) override;

private:
    Rectangle* Handle(int which) const { return (which ? upperHandle : lowerHandle).In(Owner()); }
    float Limited(float value) const;
    void Take(Vec2 pixels);
    void DragTo(Vec2 pixels);
    void Show();

    std::array<float, 2> values_{0, 1};
    float min_ = 0, max_ = 1;
    int taken_ = 0;  // the handle that follows the pointer
    float grip_ = 0;
};

}  // namespace app
