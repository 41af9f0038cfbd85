/*
 * Turns the selected item or wall on by one stop for each tap. GetTargetAngle() picks the stop
 * from the room's wall angles, Rotate() writes it to the plan at once through ItemTurn, and the
 * Turning() routine then shows the way there. The latest turn is remembered between taps: a tap
 * during the animation undoes the step before and keeps a longer one in its place, so a quick row
 * of taps is undone as one.
 */
#include "app/editor/furniture_edit/RotateFurniture.h"

#include <algorithm>
#include <cmath>

#include "app/editor/dimensions/DimensionCommands.h"
#include "app/editor/furniture_edit/AnimationHelper.h"
#include "app/editor/furniture_edit/ItemTurn.h"
#include "app/editor/session/EditingContext.h"
#include "app/editor/session/Screenshot.h"
#include "app/editor/walls/WallController.h"
#include "app/state/EditorHelper.h"
#include "app/ui/popups/NotificationBox.h"
#include "document/core/Easing.h"
#include "engine/base/Frame.h"

namespace app {

namespace {

constexpr float kLeastStep = 5;  // degrees

// The way to the nearest of them that is far enough ahead.
std::optional<float> StepTo(const std::vector<float>& angles, float from) {
    // Angles 5 degrees or less ahead, or as little behind, are passed over: from 87, the way to 90
    // is 3 and is skipped, so 180 wins with 93. Empty when none is left.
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

Routine Turning(WeakRef<DraggableFurnitureController> item, float from, float to) {
    if (!item || item->IsDisposed()) co_return;
    // Lives as long as the routine: when that ends or is stopped, its destructor shows the plan's
    // rotation again.
    ItemTurn turn(*item);
    bool isOver = false;
    // A picture must not catch the item halfway, so the end is shown at once and the loop stops.
    const auto ending = Screenshot::Taking.Subscribe([&] { turn.Show(to), isOver = true; });
    // Until the plan says otherwise: the turn may have been undone.
    for (const double start = Frame::Now(); turn.IsAlive() && AngleApart(item->Item().Rotation(), to) < 1e-3f;) {
        const float share = float(Frame::Now() - start) / AnimationHelper::AnimationTime;
        if (isOver || share > 1) co_return;
        turn.Show(Easing::Out(Easing::Quint, from, to, share));
        co_await NextFixedStep();
    }
}

// What one tap leaves for the next, to tell whether it continues the same row of turns.
struct Turn {
    WeakRef<Furniture> item;
    Vec3 pivot{0};  // from before the first of several turns
    RunningRoutine seen;
    float from = 0;             // where its step began
    bool isNewestStep = false;  // of the history
    Subscription steps;
};

Turn& LatestTurn() {
    static auto* latest = new Turn();
    return *latest;
}

}  // namespace

// ---- RotateAnimation ----

float RotateAnimation::GetTargetAngle(float from, const std::vector<float>& walls, bool onlyRightAngles) {
    const auto toWall = onlyRightAngles || walls.size() < 2 ? std::nullopt : StepTo(walls, from);
    // The right angles always yield a step, as one of them lies more than 5 and at most 95 degrees
    // ahead.
    const float step = toWall ? *toWall : *StepTo({0, 90, 180, 270}, from);
    // A way of over 50 degrees gets a stop at the next multiple of 45: from 0 with a wall at 90 it
    // goes to 45, then to 90.
    if (step <= 50 || onlyRightAngles) return from + step;
    const float toEighth = 45 - std::fmod(WrapDegrees(from), 45.f);
    // Too small a step to a multiple of 45 is skipped by starting from there: with walls at 100
    // and 280, 43 goes to 90 and not to 45.
    return toEighth >= kLeastStep ? from + toEighth : GetTargetAngle(from + toEighth, walls, onlyRightAngles);
}

void RotateAnimation::Rotate(DraggableFurnitureController& item) {
    const Ref<DraggableFurnitureController> controller(&item);  // the turn may give the item another one
    Turn& latest = LatestTurn();
    HistoryManager& history = *EditorHelper::OpenProject()->history;
    const bool isWall = item.Domain().As<Wall>() != nullptr;
    // The goal is counted from the plan's angle and the animation from the seen one, so a tap
    // halfway loses nothing.
    const float own = item.Item().Rotation(), seen = item.LocalRotationValue();
    const float end = GetTargetAngle(own, WallAnglesFor(item), item.IsRotatableOnly90Degrees());
    const bool isNext = latest.isNewestStep && latest.item == &item.Item();
    // One step can't lead once around: it would change nothing.
    const bool goesOn = isNext && latest.seen.IsRunning() && AngleApart(end, latest.from) > 1e-3f;
    // Ends the former ItemTurn, which cancels its rotation, before a new one starts on the same
    // item.
    latest.seen.Stop();
    latest.steps.End();
    if (goesOn) history.Undo();
    // Taken once for a row of turns, so that they all go round the same point.
    if (!isNext && !isWall) latest.pivot = item.Pivot();
    const bool isKept = ItemTurn(item).Keep(end, isWall ? std::nullopt : std::optional(latest.pivot));
    // The longer turn was refused, so the step undone above is put back.
    if (goesOn && !isKept) history.Redo();
    if (!isKept) NotificationBox::Show("#NoRoomThere", true);
    latest.item = &item.Item();
    if (!goesOn) latest.from = own;
    latest.isNewestStep = isKept || goesOn;
    // A later transaction clears the flag, and the next tap then begins a step and a pivot of its
    // own.
    latest.steps = history.TransactionsFinished.Subscribe([&latest] { latest.isNewestStep = false; });
    // The start is put behind the end so that it turns forwards: seen 350 and end 45 are 55 apart,
    // so it runs from -10 to 45.
    latest.seen = StartRoutine(RoutineHost(), Turning(&item, end - WrapDegrees(end - seen), end));
    Rotated.Raise();
    // Other faces look at it now. In the plan, the menu would move away from below the finger.
    if (isWall && EditorHelper::Is3D()) EditorHelper::CameraMoved.Raise();
}

// ---- RotateFurniture ----

DraggableFurnitureController* RotateFurniture::GetFurnitureController() {
    auto* item = dynamic_cast<DraggableFurnitureController*>(ActiveController());
    // A wall's face isn't turned itself; the wall it belongs to is.
    if (!item) item = WallController::FindIn(ActiveController());
    return item && item->IsRotatable() ? item : nullptr;
}

void RotateFurniture::OnSelectionChanged() {
    FurnitureCommand::OnSelectionChanged();
    SetEnabled(GetFurnitureController());
    SetVisible(Enabled());
}

void RotateFurniture::Click() {
    if (auto* item = GetFurnitureController()) RotateAnimation::Rotate(*item);
}

}  // namespace app
