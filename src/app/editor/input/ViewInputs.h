#pragma once

#include <optional>

#include "app/shell/gestures/GestureSystem.h"
#include "document/core/Inertia.h"

namespace app {

using namespace document;

class BasePlainController;

// Moves one value of a view's camera by dragging: it follows the finger, glides on after a flick, and stands still
// after a rest. The view makes one for each direction, calls OnUpdate() once a frame, and puts the camera where the
// value says.
class InertiaInput {
public:
    enum class Axis { Horizontal, Vertical };
    // Of the present touch; both until it is clear.
    enum class Way { Horizontal, Vertical, Both };

    InertiaInput(std::shared_ptr<Inertia> inertia, Axis axis);
    virtual ~InertiaInput() = default;
    InertiaInput(const InertiaInput&) = delete;

    const std::shared_ptr<Inertia> inertia;
    // While false, the finger doesn't move it.
    bool allowDrag = true;
    Way LastDragWay() const { return way_; }

    void OnUpdate();
    // A step of a drag. `move` is against the finger's way: what the camera does. Also for views that make up a drag of
    // their own.
    virtual void HandleDrag(Vec2 position, Vec2 move);

protected:
    virtual void TouchBegan() {}
    // Pixels of this axis, at that place, in the value's unit.
    virtual float DeltaToValue(Vec2 /*position*/, float pixels) { return pixels; }
    virtual void UpdateLimits() {}

    // Along the axis.
    float Part(Vec2 vector) const { return axis_ == Axis::Horizontal ? vector.x : vector.y; }

    const Axis axis_;
    Way way_ = Way::Both;

private:
    struct Hold {
        Vec2 last, start;  // where the finger was, and where its present movement began
        Vec2 way{0};       // so far, without signs
        double beganAt, movedAt;
    };
    void Drag(const TouchInfo& touch);
    void Release(Vec2 position);

    std::optional<Hold> hold_;
    Subscription began_, dragged_, ended_;
};

// The plan, along the camera's right or up axis: metres. The plan always stays within reach.
class Plan2DInput final : public InertiaInput {
public:
    explicit Plan2DInput(Axis axis);
    // After a change of the zoom or of the floor.
    void KeepInSight();

private:
    void TouchBegan() override;
    void HandleDrag(Vec2 position, Vec2 move) override;
    float DeltaToValue(Vec2 position, float pixels) override;
    void UpdateLimits() override;
};

// Turns the camera that circles a room: degrees. Below and above the room's middle it turns the other way, as a hand
// would turn a plate.
class PanoramaViewHorizontalInput : public InertiaInput {
public:
    explicit PanoramaViewHorizontalInput(std::shared_ptr<Inertia> inertia);
    // Turns less while the camera is far away or near.
    float angleZoomFactor = 1;
    void HandleDrag(Vec2 position, Vec2 move) override;

protected:
    void TouchBegan() override;
    float DeltaToValue(Vec2 position, float pixels) override;
    // Degrees for a finger's step.
    virtual float Turn(Vec2 position, float pixels) const;
    virtual float SenseAt(Vec2 position) const;

private:
    // In which a touch turns the camera, since its first move.
    struct Sense {
        float sign = 1, height = 0;
        double usedAt = -1e9;
        bool isByStick = false;
    };
    Sense sense_;
    bool isNew_ = true;  // a touch that hasn't moved yet
};

// Tilts the camera: degrees, down is positive. A level camera is only tilted by a drag that is clearly vertical.
class PanoramaViewVerticalInput : public InertiaInput {
public:
    static constexpr float kMin = -45, kMax = 90;
    PanoramaViewVerticalInput();
    // Glides back to a level look, in a second and a half.
    bool isLevelling = false;
    void HandleDrag(Vec2 position, Vec2 move) override;

protected:
    float DeltaToValue(Vec2 position, float pixels) override;
    void UpdateLimits() override;
    virtual float Tilt(Vec2 position, float pixels) const;
};

// Turns a camera at eye height: a drag across the picture turns it by what the picture shows.
class WalkViewHorizontalInput final : public PanoramaViewHorizontalInput {
public:
    using PanoramaViewHorizontalInput::PanoramaViewHorizontalInput;

private:
    float Turn(Vec2 position, float pixels) const override;
    float SenseAt(Vec2) const override { return 1; }
};
class WalkViewVerticalInput final : public PanoramaViewVerticalInput {
private:
    float Tilt(Vec2 position, float pixels) const override;
};

}  // namespace app
