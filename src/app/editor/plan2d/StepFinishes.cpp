#include "app/editor/plan2d/StepFinishes.h"

#include <algorithm>

#include "app/editor/plan2d/FaceFinish.h"
#include "app/editor/plan2d/PlanEdit.h"
#include "app/editor/plan2d/PlanLayout.h"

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

// By which all of it has moved; none for a wall that has another length or direction now.
Vec2 OffsetOf(const Wall& wall, const std::vector<WallEnds>& before) {
    const auto was = std::ranges::find(before, &wall, [](const WallEnds& each) { return each.wall.Raw(); });
    if (was == before.end() || !VectorUtils::Equal(wall.Start() - was->start, wall.End() - was->end)) return Vec2(0);
    return wall.Start() - was->start;
}

bool IsWithin(const Wall& wall, Vec2 from, Vec2 to) {
    return IsOn(wall.Start(), from, to) && IsOn(wall.End(), from, to);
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

using Steps = std::vector<std::pair<Ref<WallSide>, Ref<Wall>>>;  // each with the wall that has moved

// Within the room, best in its own line and not on another step, which waits for its finish too; outside, on the wall
// that has moved.
Ref<WallSide> FaceBeside(LevelPlan& plan, const Ref<WallSide>& face, const Wall& moved, const Steps& steps) {
    const Ref<Room> room = RoomOf(plan, face);
    if (!room) return RoomOf(plan, moved.Front()) ? moved.Back() : moved.Front();
    const RoomShape& shape = plan.Of(*room).shape;
    const size_t count = shape.walls.size(),
                 i = size_t(std::ranges::find(shape.wallSides, face) - shape.wallSides.begin());
    if (i >= count) return nullptr;
    const auto isStep = [&](size_t at) {
        return std::ranges::find(steps, shape.wallSides[at], &Steps::value_type::first) != steps.end();
    };
    const auto next = [&](size_t by) {
        size_t at = (i + by) % count;
        while (at != i && isStep(at)) at = (at + by) % count;
        return at;
    };
    const size_t ends[] = {next(count - 1), next(1)};
    for (const size_t end : ends)
        if (AreParallel(*shape.walls[end], *shape.walls[i])) return shape.wallSides[end];
    return shape.wallSides[ends[shape.walls[ends[0]] == &moved]];
}

}  // namespace

void StepFinishes::CarryOn(LevelController& level, const RoomOutlines& rooms, const std::vector<WallEnds>& before) {
    LevelPlan& plan = level.Plan();
    std::vector<std::pair<Ref<WallSide>, FaceFinish>> kept;
    Steps others;
    const auto add = [&](const Wall& step, const Ref<Wall>& moved) {
        const Vec2 aside = step.Normal() * kAside, offset = OffsetOf(step, before);
        const Ref<Room> front = rooms.RoomBefore(step.Center() + aside), back = rooms.RoomBefore(step.Center() - aside);
        const bool isOld = rooms.RoomBefore(step.Front().Raw()) || rooms.RoomBefore(step.Back().Raw());
        for (const bool isFront : {true, false}) {
            const Ref<WallSide>& face = isFront ? step.Front() : step.Back();
            if (!face) continue;
            const Ref<Room> room = RoomOf(plan, face);
            const Vec2 place = step.Center() + (isFront ? aside : -aside);
            // Its room was pushed aside and has taken it along.
            if (offset != Vec2(0) && room == rooms.RoomBefore(place - offset)) continue;
            const bool isSame = room == (isFront ? front : back);
            const Ref<WallSide> own = isSame ? FaceBefore(step, isFront, before) : nullptr;
            if (own && own != face) kept.emplace_back(face, *own);
            // A wall that has turned round still looks into the same rooms.
            const bool isUnchanged = isOld && room == rooms.RoomBefore(face.Raw());
            // Where no wall parted two rooms, this one is new.
            if (!own && !isUnchanged && (!isSame || front == back)) others.emplace_back(face, moved);
        }
    };
    for (const WallEnds& was : before) {
        if (!level.GetLevel().Walls().Contains(was.wall) || !HasLeftItsLine(was)) continue;
        for (const Wall* wall : level.GetLevel().Walls())
            if (wall != was.wall &&
                (IsWithin(*wall, was.start, was.wall->Start()) || IsWithin(*wall, was.end, was.wall->End())))
                add(*wall, was.wall);
    }
    // A short piece that stays where others have left may look into another room now.
    const auto hasLeft = [&](const WallEnds& was) {
        return level.GetLevel().Walls().Contains(was.wall) && HasLeftItsLine(was);
    };
    const auto moved = std::ranges::find_if(before, hasLeft);
    const auto isAmong = [](const auto& faces, const Ref<WallSide>& face) {
        return std::ranges::any_of(faces, [&](const auto& each) { return each.first == face; });
    };
    for (const Wall* wall : level.GetLevel().Walls())
        for (const auto& face : {wall->Front(), wall->Back()}) {
            if (moved == before.end() || wall->Length() > PlanLayout::LongestStep) continue;
            const Ref<Room> was = rooms.RoomBefore(face.Raw()), now = RoomOf(plan, face);
            if (!was || !now || was == now || isAmong(kept, face) || isAmong(others, face)) continue;
            // A pillar keeps its tiles.
            const RoomShape& left = plan.Of(*was).shape;
            bool isPlain = false;
            for (size_t i = 0; i < left.walls.size(); i++)
                isPlain |= left.walls[i]->Length() > PlanLayout::LongestStep &&
                           FaceFinish(*left.wallSides[i]).LooksLike(FaceFinish(*face));
            if (isPlain) others.emplace_back(face, moved->wall);
        }
    // Only now: a face that gives its finish to another one may get a new one itself.
    for (const auto& [face, finish] : kept) finish.Give(*face);
    for (const auto& [face, moved] : others)
        if (const auto like = FaceBeside(plan, face, *moved, others); like && like != face)
            FaceFinish(*like).Give(*face);
}

}  // namespace app
