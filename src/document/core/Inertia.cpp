/*
 * Moves a number with a finger and lets it glide on afterwards. A press sets the old velocity
 * aside, drags move the value and measure a new velocity, and the lift starts the glide that
 * OnInertia carries on frame by frame. A slow glide, or one past a hard limit, becomes Released,
 * and Release settles the value before it stops.
 */
#include "document/core/Inertia.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "document/core/Device.h"
#include "engine/base/Frame.h"
#include "engine/input/Input.h"

namespace document {

void Inertia::SetState(KineticState state) {
    // Repeated calls during a glide don't restart the clock on which the braking depends.
    if (state == KineticState::Inertia && state_ != state) startTime_ = Frame::Now();
    state_ = state;
}

void Inertia::OnTouchBegan(float currentValue) {
    velocityBefore_ = velocity;
    value = currentValue;
    velocity = 0;
    movedAt_ = Frame::Now() - Input::MoveTime();
}

void Inertia::OnDrag(float deltaMove) {
    float step = deltaMove;
    if (allowLimits && !allowLimitsRelease) {
        if (value + step < minValue) step = minValue - value;
        if (value + step > maxValue) step = maxValue - value;
    }
    // The first step may hold the whole way since the press, also what it went in that frame.
    velocity = step / std::max(Input::MoveTime(), float(Frame::Now() - std::exchange(movedAt_, Frame::Now())));
    if (state_ == KineticState::Stopped || state_ == KineticState::Inertia) {
        if (std::abs(step) > 0) state_ = KineticState::Drag;
    }
    // While Released, the value doesn't follow the finger.
    if (state_ == KineticState::Drag) value += step;
}

void Inertia::OnTouchEnded() {
    if (IsStopped()) return;
    SetState(KineticState::Inertia);
    OnInertia();
}

void Inertia::OnInertia() {
    if (state_ == KineticState::Released) return Release();
    if (state_ != KineticState::Inertia) return;
    // A flick in the direction of a motion that still ran adds to it.
    if (velocity * velocityBefore_ > 0) velocity += velocityBefore_;
    // Cleared so that the next frame doesn't add it again.
    velocityBefore_ = 0;

    // The longer it glides, the harder it brakes.
    const double seconds = Frame::Now() - startTime_;
    // The exponent of the friction: 2 between 1 and 1.2 seconds, then 1 again, 2 after 2.3 and 4
    // after 2.6.
    int brakes = 1;
    if ((seconds > 1 && seconds < 1.2) || seconds > 2.3) brakes += 1;
    if (seconds > 2.6) brakes += 2;
    const float kept = std::pow(friction_, float(brakes)) * (ValueInRange() ? 1 : 0.5f);
    // A slow frame stands for several usual ones, each with its friction.
    const float rate = float(Device::TargetFrameRate()), left = std::pow(kept, Frame::Time() * rate);
    // The sum of the steps of several usual frames. With kept 0.5, rate 60, velocity 60 and a
    // frame of 1/30 second, left is 0.25 and the value grows by 0.5 + 0.25 = 0.75. A kept of 1
    // would divide by zero.
    value += velocity / rate * kept * (1 - left) / (1 - kept);
    velocity *= left;

    if (std::abs(velocity) <= Margin() || (!allowLimitsRelease && !ValueInRange())) {
        state_ = KineticState::Released;
        Release();
    }
}

void Inertia::Release() {
    const float margin = Margin();
    if (allowLimitsRelease && (value < minValue - margin || value > maxValue + margin)) {
        const float bound = value < minValue ? minValue : maxValue;
        // A frame of 1/60 second covers a sixth of the way. The state stays Released, so the next
        // OnInertia continues here.
        value += (bound - value) * std::min(1.f, Frame::Time() * 10);
        if (std::abs(value - bound) < 0.001f) value = bound;
        return;
    }
    if (allowLimitsRelease || allowLimits) value = std::max(minValue, std::min(value, maxValue));
    StopInertia();
}

void Inertia::StopInertia() {
    state_ = KineticState::Stopped;
    velocity = 0;
}

void Inertia::ReleaseAndStop() {
    velocity = 0;
    state_ = IsWithinLimits() ? KineticState::Stopped : KineticState::Released;
}

}  // namespace document
