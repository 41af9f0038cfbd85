#pragma once

#include <algorithm>

#include "engine/canvas/Button.h"

namespace engine {

enum class Direction { LeftToRight, RightToLeft, BottomToTop, TopToBottom };

// A value between two ends. Its handle moves within the handle's parent; the fill reaches from the start to the handle.
class Slider : public Control {
public:
    // When the value changes, by touch or by code.
    Event<float> Changed;

    float Value() const { return value_; }
    void SetValue(float value);
    void SetValueSilently(float value);
    float MinValue() const { return min_; }
    float MaxValue() const { return max_; }
    void SetRange(float min, float max);
    void SetWholeNumbers(bool whole) { isWhole_ = whole, SetValue(value_); }
    Direction GetDirection() const { return direction_; }
    void SetDirection(Direction direction) { direction_ = direction, Show(); }
    // 0 at the start, 1 at the end.
    float Share() const { return max_ > min_ ? (value_ - min_) / (max_ - min_) : 0; }
    void SetHandle(PartBelow<Rectangle> handle) { handle_ = std::move(handle), Show(); }
    void SetFill(PartBelow<Rectangle> fill) { fill_ = std::move(fill), Show(); }
    Rectangle* Handle() const { return handle_.In(Owner()); }

    void Started() override { Show(); }
    bool Handles(PointerAction action) const override;
    void OnPointer(PointerAction action, PointerEvent& event) override;
    void CopyTo(SceneObject& target) const override;

protected:
    virtual void Show();
    // The value for a pointer at this pixel.
    float ValueAt(Vec2 pixels) const;

private:
    float Limited(float value) const;

    float value_ = 0, min_ = 0, max_ = 1;
    bool isWhole_ = false;
    Direction direction_ = Direction::LeftToRight;
    PartBelow<Rectangle> handle_, fill_;
    Vec2 grip_{0};  // from the handle's middle to where it was taken
};

// Shows which part of something long is seen. Value 0 to 1, from the bottom or left.
class ScrollBar : public Control {
public:
    Event<float> Changed;

    float Value() const { return value_; }
    void SetValue(float value);
    // How much of the whole is seen.
    void SetHandleShare(float share);
    Direction GetDirection() const { return direction_; }
    void SetDirection(Direction direction) { direction_ = direction, Show(); }
    void SetHandle(PartBelow<Rectangle> handle) { handle_ = std::move(handle), Show(); }
    Rectangle* Handle() const { return handle_.In(Owner()); }

    bool Handles(PointerAction action) const override;
    void OnPointer(PointerAction action, PointerEvent& event) override;
    void CopyTo(SceneObject& target) const override;

private:
    void Show();

    float value_ = 0, share_ = 0.2f;
    Direction direction_ = Direction::BottomToTop;
    PartBelow<Rectangle> handle_;
};

}  // namespace engine
