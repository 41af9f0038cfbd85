#include "app/editor/plan2d/WallSizes.h"

#include <algorithm>

#include "app/editor/plan2d/WallMover.h"
#include "document/core/VectorUtils.h"

namespace app {

namespace {

ClickZone EndToMove(const Ref<Wall>& wall) {
    const auto atStart = WallTip{wall, ClickZone::Start}.Siblings(), atEnd = WallTip{wall, ClickZone::End}.Siblings();
    using Test = std::function<bool(const WallTip&)>;
    const Test isLocked = [](const WallTip& tip) { return tip.wall->Locked(); };
    const Test isSquare = [&](const WallTip& tip) { return AreSquare(*tip.wall, *wall); };
    const Test isSquareOuter = [&](const WallTip& tip) {
        const auto* controller = AbstractController::For<WallController>(tip.wall.Get());
        return isSquare(tip) && controller && controller->IsExteriorWall();
    };
    for (const Test& holds : {isLocked, isSquareOuter})
        if (const bool isStartHeld = std::ranges::any_of(atStart, holds);
            isStartHeld != std::ranges::any_of(atEnd, holds))
            return isStartHeld ? ClickZone::End : ClickZone::Start;
    return std::ranges::any_of(atStart, isSquare) ? ClickZone::End : ClickZone::Start;
}

// A neighbour that turns is cut at another angle, which changes the face's length once more: so it takes some rounds.
bool MoveEnd(WallController& controller, ClickZone end, float length, IChangeLengthController::Dimension face) {
    const Ref<Wall> wall = &controller.GetWall();
    PlanEdit edit(*controller.ParentLevel());
    WallMover mover(controller);
    const Vec2 along = wall->Vector(), outwards = WallTip{wall, end}.Outwards();
    const auto lack = [&] { return length - controller.GetLength(face); };
    float growth = 0;
    for (int round = 0; round < 20 && std::abs(lack()) > 2e-5f; round++) {
        growth += lack();
        edit.Restore();
        mover.Move(outwards * growth, end);
    }
    if (std::abs(lack()) > 2e-4f || glm::dot(wall->Vector(), along) <= 0 || !edit.Apply(mover.Change(end)))
        return false;
    wall->SetLocked(true);
    return true;
}

}  // namespace

bool WallSizes::TrySetLength(const Ref<Wall>& wall, float length, bool isPrimary) {
    const WallTip first{wall, EndToMove(wall)};
    return TrySetLengthAt(wall, first.end, length, isPrimary) ||
           TrySetLengthAt(wall, first.Other().end, length, isPrimary);
}

bool WallSizes::TrySetLengthAt(const Ref<Wall>& wall, ClickZone end, float length, bool isPrimary) {
    const auto face = isPrimary ? IChangeLengthController::Length : IChangeLengthController::SecondaryLength;
    const Ref<WallController> controller = AbstractController::For<WallController>(wall.Get());
    return controller && length > 0 && PlanEdit::Try([&] { return MoveEnd(*controller, end, length, face); });
}

bool WallSizes::TrySetDepth(const Ref<Wall>& wall, float depth) {
    const Ref<WallController> controller = AbstractController::For<WallController>(wall.Get());
    if (!controller || !(depth > 0)) return false;
    return PlanEdit::Try([&] {
        PlanEdit edit(*controller->ParentLevel());
        WallMover mover(*controller);
        const bool isFrontInner = controller->Front() && controller->Front()->IsPrimaryLength();
        const Vec2 shift = wall->Normal() * (wall->Depth() - depth) / (isFrontInner ? 2.f : -2.f);
        wall->SetDepth(depth);
        wall->SetLocked(true);
        if (!mover.IsAroundViewedRoom() || shift == Vec2(0)) return edit.FollowItems(), true;

        // Its corners slide along the room's next walls.
        std::array<Vec2, 2> corners;
        for (const ClickZone end : {ClickZone::Start, ClickZone::End}) {
            const WallTip& next = mover.RoomSibling(end);
            const float across = glm::dot(next.wall->Vector(), wall->Normal());
            if (std::abs(across) < 1e-3f) return false;
            corners[end == ClickZone::End] =
                next.Point() + next.wall->Vector() * glm::dot(shift, wall->Normal()) / across;
        }
        mover.SetEnds(corners[0], corners[1]);
        return edit.Apply(mover.Change(ClickZone::Center));
    });
}

bool WallSizes::TryMoveWall(const Ref<Wall>& wall, Vec2 offset) {
    const Ref<WallController> controller = AbstractController::For<WallController>(wall.Get());
    return controller && PlanEdit::Try([&] {
               PlanEdit edit(*controller->ParentLevel());
               WallMover mover(*controller);
               if (offset != Vec2(0) && glm::abs(glm::dot(offset, wall->Vector())) < 1e-4f) mover.KeepCornersSquare();
               mover.SetEnds(wall->Start() + offset, wall->End() + offset);
               return edit.Apply(mover.Change(ClickZone::Center));
           });
}

}  // namespace app
