#pragma once

#include <optional>
#include <utility>

#include "engine/base/Event.h"
#include "engine/canvas/CanvasPart.h"

namespace engine {

// Opens and closes an element: it slides, fades and grows between two states, slowly at both ends.
class Animator : public CanvasPart {
public:
    Event<> Opened, Closed;  // when the animation has ended

    // Opening makes the object active.
    void Open() { SetOpen(true); }
    void Close() { SetOpen(false); }
    void Toggle() { SetOpen(!isOpen_); }
    void SetOpen(bool open);
    // At once, without animation and events. What is shown closed stays active.
    void ShowClosed() { Show(false); }
    void ShowOpen() { Show(true); }
    // Open or opening.
    bool IsOpen() const { return isOpen_; }
    bool IsFullyShown() const { return share_ == 1; }
    bool IsMoving() const { return share_ != (isOpen_ ? 1 : 0); }

    float Duration() const { return duration_; }
    void SetDuration(float seconds) { duration_ = seconds; }
    // Anchored positions, opacities and scales when closed and when open.
    void SetSlide(Vec2 closed, Vec2 open) { slide_ = {closed, open}; }
    void SetFade(float closed, float open) { fade_ = {closed, open}; }
    void SetGrow(float closed, float open) { grow_ = {closed, open}; }
    // On until switched off: the object becomes inactive when it has closed.
    void SetDeactivates(bool deactivates) { deactivates_ = deactivates; }

    Animator() : CanvasPart(Fades) {}
    void Step() override;
    void CopyTo(SceneObject& target) const override;

private:
    template <class T>
    using Way = std::optional<std::pair<T, T>>;

    float Opacity() const override { return opacity_; }
    void Show(bool open);
    void Apply();

    bool isOpen_ = true, deactivates_ = true;
    float share_ = 1, duration_ = 0.35f, opacity_ = 1;
    Way<Vec2> slide_;
    Way<float> fade_, grow_;
};

}  // namespace engine
