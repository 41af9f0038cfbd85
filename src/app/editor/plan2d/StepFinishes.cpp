#include "app/editor/plan2d/StepFinishes.h"

#include <algorithm>

#include "app/editor/plan2d/PlanEdit.h"

namespace app {

namespace {

constexpr float kAside = .02f;  // metres from the middle line of a wall: in the room beside it

// Into which the face looks.
Ref<Room> RoomOf(LevelPlan& plan, const Ref<WallSide>& face) {
    for (const LevelPlan::Neighbour& each : plan.Around(face.Raw()))
        if (!each.isBehind) return each.room;
    return nullptr;
}

bool HasLeftItsLine(const WallEnds& was) {
    const Vec2 normal{was.start.y - was.end.y, was.end.x - was.start.x};
    return std::abs(glm::dot(was.wall->Center() - was.start, normal)) > PlanEdit::ShortestKept * glm::length(normal);
}

bool IsWithin(const Wall& wall, Vec2 from, Vec2 to) {
    const auto isBetween = [&](Vec2 point) {
        return VectorUtils::Equal(point, from) || VectorUtils::Equal(point, to) ||
               VectorUtils::IsPointOnSegment(point, from, to);
    };
    return isBetween(wall.Start()) && isBetween(wall.End());
}

// Which was on that side of the step.
Ref<WallSide> FaceBefore(const Wall& step, bool isFront, const std::vector<WallEnds>& before) {
    for (const auto& [wall, start, end] : before) {
        const float alike = glm::dot(Normalized(end - start), step.Vector());
        if (start != end && std::abs(alike) > .999f && VectorUtils::IsPointOnSegment(step.Center(), start, end))
            return isFront == alike > 0 ? wall->Front() : wall->Back();
    }
    return nullptr;
}

// Within the room, best in its own line; outside, on the wall that has moved.
Ref<WallSide> FaceBeside(LevelPlan& plan, const Ref<WallSide>& face, const Wall& moved) {
    const Ref<Room> room = RoomOf(plan, face);
    if (!room) return RoomOf(plan, moved.Front()) ? moved.Back() : moved.Front();
    const RoomShape& shape = plan.Of(*room).shape;
    const size_t count = shape.walls.size(),
                 i = size_t(std::ranges::find(shape.wallSides, face) - shape.wallSides.begin());
    if (i >= count) return nullptr;
    const size_t ends[] = {(i + count - 1) % count, (i + 1) % count};
    for (const size_t next : ends)
        if (AreParallel(*shape.walls[next], *shape.walls[i])) return shape.wallSides[next];
    return shape.wallSides[ends[shape.walls[ends[0]] == &moved]];
}

}  // namespace

void StepFinishes::CarryOn(LevelController& level, const RoomOutlines& rooms, const std::vector<WallEnds>& before) {
    LevelPlan& plan = level.Plan();
    const auto finish = [&](const Wall& step, const Wall& moved) {
        const Vec2 aside = step.Normal() * kAside;
        const Ref<Room> front = rooms.RoomBefore(step.Center() + aside), back = rooms.RoomBefore(step.Center() - aside);
        for (const bool isFront : {true, false}) {
            const Ref<WallSide>& face = isFront ? step.Front() : step.Back();
            if (!face) continue;
            const bool isSame = RoomOf(plan, face) == (isFront ? front : back);
            Ref<WallSide> like = isSame ? FaceBefore(step, isFront, before) : nullptr;
            // Where no wall parted two rooms, this one is new.
            if (!like && (!isSame || front == back)) like = FaceBeside(plan, face, moved);
            if (!like || like == face) continue;
            face->SetMaterial(Clone(like->Material()));
            face->SetPlinth(Clone(like->Plinth()));
            face->SetCeilingMolding(Clone(like->CeilingMolding()));
        }
    };
    for (const WallEnds& was : before) {
        if (!level.GetLevel().Walls().Contains(was.wall) || !HasLeftItsLine(was)) continue;
        for (const Wall* wall : level.GetLevel().Walls())
            if (wall != was.wall &&
                (IsWithin(*wall, was.start, was.wall->Start()) || IsWithin(*wall, was.end, was.wall->End())))
                finish(*wall, *was.wall);
    }
}

}  // namespace app
