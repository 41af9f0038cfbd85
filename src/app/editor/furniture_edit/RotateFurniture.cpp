#include "app/editor/furniture_edit/RotateFurniture.h"

#include <algorithm>
#include <cmath>

#include "app/editor/dimensions/DimensionCommands.h"
#include "app/editor/furniture_edit/AnimationHelper.h"
#include "app/editor/furniture_edit/ItemTurn.h"
#include "app/editor/session/EditingContext.h"
#include "app/editor/walls/WallController.h"
#include "app/state/EditorHelper.h"
#include "document/core/Easing.h"
#include "engine/base/Frame.h"

namespace app {

namespace {

constexpr float kLeastStep = 5;  // degrees

// The way to the nearest of them that is far enough ahead.
std::optional<float> StepTo(const std::vector<float>& angles, float from) {
    std::optional<float> least;
    for (const float angle : angles)
        if (const float way = WrapDegrees(angle - from); way > kLeastStep && way < least.value_or(360 - kLeastStep))
            least = way;
    return least;
}

// As the item's rotation counts them: under a ceiling it runs the other way.
std::vector<float> WallAnglesFor(const DraggableFurnitureController& item) {
    std::vector<float> angles;
    const AbstractRoomController* room = EditingContext::EditingRoom();
    if (!room || room->IsDisposed()) return angles;
    const float sense = item.DomainPlacement().IsOnCeiling() ? -1 : 1;
    for (const auto& side : room->WallSides())
        if (const auto* face = AbstractController::For<WallSideController>(side.Get()))
            angles.push_back(sense * face->Angle());
    return angles;
}

}  // namespace

// ---- RotateAnimation ----

float RotateAnimation::GetTargetAngle(float from, const std::vector<float>& walls, bool onlyRightAngles) {
    const auto toWall = onlyRightAngles || walls.size() < 2 ? std::nullopt : StepTo(walls, from);
    const float step = toWall ? *toWall : *StepTo({0, 90, 180, 270}, from);
    if (step <= 50 || onlyRightAngles) return from + step;
    const float toEighth = 45 - std::fmod(WrapDegrees(from), 45.f);
    return toEighth >= kLeastStep ? from + toEighth : GetTargetAngle(from + toEighth, walls, onlyRightAngles);
}

RotateAnimation::RotateAnimation(DraggableFurnitureController& item) : item_(&item) {}
RotateAnimation::~RotateAnimation() = default;

void RotateAnimation::Rotate() {
    if (!item_ || item_->IsDisposed()) return;
    if (!inProcess_) current_ = item_->Item().Rotation();
    else if (std::abs(end_ - current_) < 15) current_ = end_;  // as good as done
    start_ = current_;
    end_ = GetTargetAngle(start_, WallAnglesFor(*item_), item_->IsRotatableOnly90Degrees());
    startTime_ = Frame::Now();
    if (!inProcess_) StartRoutine(RoutineHost(), StartRotate(this));
}

Routine RotateAnimation::StartRotate(Ref<RotateAnimation> animation) {
    RotateAnimation& self = *animation;
    const bool isWall = self.item_->Domain().As<Wall>() != nullptr;
    ItemTurn turn(*self.item_);
    self.inProcess_ = true;
    while (turn.IsAlive() && Frame::Now() <= self.startTime_ + AnimationHelper::AnimationTime) {
        const float share = float(Frame::Now() - self.startTime_) / AnimationHelper::AnimationTime;
        turn.Show(self.current_ = Easing::Out(Easing::Quint, self.start_, self.end_, share));
        co_await NextFixedStep();
    }
    self.inProcess_ = false;
    turn.Keep(self.end_);
    Rotated.Raise();
    if (isWall) EditorHelper::CameraMoved.Raise();  // other faces look at it now
}

// ---- RotateFurniture ----

DraggableFurnitureController* RotateFurniture::GetFurnitureController() {
    auto* item = dynamic_cast<DraggableFurnitureController*>(ActiveController());
    if (!item) item = WallController::FindIn(ActiveController());
    return item && item->IsRotatable() ? item : nullptr;
}

void RotateFurniture::OnSelectionChanged() {
    FurnitureCommand::OnSelectionChanged();
    SetEnabled(GetFurnitureController());
    SetVisible(Enabled());
    animation_ = nullptr;
}

void RotateFurniture::Click() {
    if (auto* item = animation_ ? nullptr : GetFurnitureController()) animation_ = Make<RotateAnimation>(*item);
    if (animation_) animation_->Rotate();
}

}  // namespace app
