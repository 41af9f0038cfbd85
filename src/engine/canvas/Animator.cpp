/*
 * Moves `share_` between 0 (closed) and 1 (open) by frame time. SetOpen only sets the goal, Step
 * approaches it, and Apply turns the share into position, scale and opacity.
 */
#include "engine/canvas/Animator.h"

#include <algorithm>

#include "engine/base/Frame.h"

namespace engine {

void Animator::SetOpen(bool open) {
    isOpen_ = open;
    if (open) Owner().SetActive(true);
    // Without a duration the end state and its event come within this call.
    if (duration_ <= 0 && IsMoving()) Step();
}

void Animator::Show(bool open) {
    isOpen_ = open, share_ = open ? 1 : 0;
    Apply();
}

void Animator::Step() {
    if (!IsMoving()) return;
    const float step = duration_ > 0 ? Frame::Time() / duration_ : 1;
    share_ = std::clamp(share_ + (isOpen_ ? step : -step), 0.f, 1.f);
    Apply();
    // The clamp yields exactly 0 or 1, so comparing floats for equality works.
    if (IsMoving()) return;
    // Before the event, so that a Closed listener can open it again.
    if (!isOpen_ && deactivates_) Owner().SetActive(false);
    (isOpen_ ? Opened : Closed).Raise();
}

void Animator::Apply() {
    // Eases both ends: a share of 0.25 becomes about 0.16.
    const float share = share_ * share_ * (3 - 2 * share_);
    if (slide_)
        Area().SetAnchoredPosition(glm::mix(slide_->first, slide_->second, share) *
                                   Vec2(Area().IsMirrored() ? -1 : 1, 1));
    if (grow_) Owner().SetLocalScale(Vec3(Vec2(glm::mix(grow_->first, grow_->second, share)), 1));
    if (!fade_) return;
    opacity_ = glm::mix(fade_->first, fade_->second, share);
    LookChanged();
}

void Animator::CopyTo(SceneObject& target) const {
    auto* copy = target.Add<Animator>();
    copy->isOpen_ = isOpen_, copy->deactivates_ = deactivates_, copy->share_ = share_, copy->duration_ = duration_,
    copy->opacity_ = opacity_;
    copy->slide_ = slide_, copy->fade_ = fade_, copy->grow_ = grow_;
}

}  // namespace engine
