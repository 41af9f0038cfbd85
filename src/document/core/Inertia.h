#pragma once

#include "engine/base/Maths.h"

namespace document {
using namespace engine;

// A number that a finger drags and that glides on when the finger lifts, slowed by friction. It may have limits, and
// may be allowed to overshoot them and glide back. The owner calls OnInertia once a frame.
class Inertia {
public:
    enum class KineticState { Stopped, Drag, Inertia, Released };

    // The friction is what remains of the velocity after a frame that takes no longer than it should; below 1.
    explicit Inertia(float friction) : friction_(friction) {}
    Inertia(float friction, float minValue, float maxValue, bool allowRelease)
        : minValue(minValue),
          maxValue(maxValue),
          allowLimits(true),
          allowLimitsRelease(allowRelease),
          friction_(friction) {}

    float value = 0;
    float minValue = 0, maxValue = 0;
    bool allowLimits = false, allowLimitsRelease = false;
    float velocity = 0;  // a second

    KineticState State() const { return state_; }
    void SetState(KineticState state);
    bool IsStopped() const { return state_ == KineticState::Stopped; }
    bool ValueInRange() const { return !allowLimits || IsWithinLimits(); }

    void OnTouchBegan(float currentValue);
    void OnDrag(float deltaMove);
    void OnTouchEnded();
    void OnInertia();

    void StopInertia();
    // Glides back first when it is outside its limits.
    void ReleaseAndStop();

private:
    bool IsWithinLimits() const { return value >= minValue && value <= maxValue; }
    // What is nearer than this counts as reached.
    float Margin() const { return (maxValue - minValue) * 0.01f; }
    void Release();

    double startTime_ = 0, movedAt_ = 0;
    float friction_, velocityBefore_ = 0;
    KineticState state_ = KineticState::Stopped;
};

// Two of them, for a place.
class Inertia2D {
public:
    using KineticState = Inertia::KineticState;

    Inertia2D(float friction, Vec2 minValue, Vec2 maxValue, bool allowRelease)
        : x_(friction, minValue.x, maxValue.x, allowRelease), y_(friction, minValue.y, maxValue.y, allowRelease) {}

    Vec2 Value() const { return {x_.value, y_.value}; }
    void SetValue(Vec2 value) { x_.value = value.x, y_.value = value.y; }
    Vec2 MinValue() const { return {x_.minValue, y_.minValue}; }
    Vec2 MaxValue() const { return {x_.maxValue, y_.maxValue}; }
    void SetLimits(Vec2 min, Vec2 max) {
        x_.minValue = min.x, y_.minValue = min.y;
        x_.maxValue = max.x, y_.maxValue = max.y;
    }
    // Of the one that moves.
    KineticState State() const { return x_.IsStopped() ? y_.State() : x_.State(); }
    void SetState(KineticState state) { y_.SetState(state), x_.SetState(state); }
    bool IsStopped() const { return x_.IsStopped() && y_.IsStopped(); }

    void OnTouchBegan(Vec2 currentValue) { x_.OnTouchBegan(currentValue.x), y_.OnTouchBegan(currentValue.y); }
    void OnDrag(Vec2 deltaMove) { x_.OnDrag(deltaMove.x), y_.OnDrag(deltaMove.y); }
    void OnTouchEnded() { x_.OnTouchEnded(), y_.OnTouchEnded(); }
    void OnInertia() { x_.OnInertia(), y_.OnInertia(); }
    void StopInertia() { x_.StopInertia(), y_.StopInertia(); }

private:
    Inertia x_, y_;
};

}  // namespace document
