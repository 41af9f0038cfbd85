#include "app/editor/plan2d/WallCrossings.h"

#include <algorithm>

#include "app/editor/plan2d/PlanEdit.h"
#include "document/core/VectorUtils.h"

namespace app {

namespace {

constexpr float kNear = PlanEdit::ShortestKept;

bool AreApart(const Wall& a, const Wall& b) {
    const Vec2 a0 = a.Start(), a1 = a.End(), b0 = b.Start(), b1 = b.End();
    const auto areApart = [](float p0, float p1, float q0, float q1) {
        return std::max(p0, p1) + kNear < std::min(q0, q1) || std::max(q0, q1) + kNear < std::min(p0, p1);
    };
    return areApart(a0.x, a1.x, b0.x, b1.x) || areApart(a0.y, a1.y, b0.y, b1.y);
}

bool Touch(const Wall& a, const Wall& b) {
    for (const Vec2 end : {a.Start(), a.End()})
        if (VectorUtils::Equal(end, b.Start()) || VectorUtils::Equal(end, b.End())) return true;
    return false;
}

// Walls that share an end count as touching there, so that end lies on both, whatever rounding has done to it.
bool IsEnd(Vec2 point, Vec2 start, Vec2 end) {
    return VectorUtils::Equal(point, start) || VectorUtils::Equal(point, end);
}

bool IsOnLine(Vec2 point, Vec2 start, Vec2 end) {
    return IsEnd(point, start, end) || VectorUtils::IsPointOnLine(point, start, end);
}

bool IsOnSegment(Vec2 point, Vec2 start, Vec2 end) {
    return IsEnd(point, start, end) || VectorUtils::IsPointOnSegment(point, start, end);
}

}  // namespace

WallCrossings WallCrossings::Of(const std::vector<Ref<Wall>>& moved, const std::vector<Ref<Wall>>& others,
                                bool isEndFree) {
    WallCrossings found;
    for (const Ref<Wall>& wall : moved) {
        const bool isFirst = wall == moved[0];
        for (const Ref<Wall>& other : others) {
            found.FindEndsBelow(wall, other);
            if (AreApart(*wall, *other)) continue;
            if (found.IsCovered(wall.Get())) break;
            if (other == wall || found.IsCovered(other.Get())) continue;
            const Vec2 start = wall->Start(), end = wall->End();
            const Meeting meeting = found.Overlap(*wall, *other);
            if (meeting == Meeting::OtherIsCovered) found.covered.emplace_back(other, wall);
            if (meeting == Meeting::IsCovered) found.covered.emplace_back(wall, other);
            if (meeting != Meeting::None) {
                found.isOverlapping |=
                    isFirst && (meeting != Meeting::Touching || start != wall->Start() || end != wall->End());
                continue;
            }
            if (Touch(*wall, *other)) continue;
            auto point = VectorUtils::SegmentsIntersection(start, end, other->Start(), other->End(),
                                                           isFirst && isEndFree ? kNear : VectorUtils::FloatEpsilon,
                                                           VectorUtils::FloatEpsilon);
            if (!point) continue;
            for (const Vec2 corner : {other->End(), other->Start()})
                if (glm::distance(*point, corner) < kNear) point = corner;
            found.CutAt(wall, *point), found.CutAt(other, *point);
        }
    }
    return found;
}

// Of walls on one line.
WallCrossings::Meeting WallCrossings::Overlap(Wall& wall, const Wall& other) {
    const Vec2 start = wall.Start(), end = wall.End(), otherStart = other.Start(), otherEnd = other.End();
    if (wall.Length() <= kNear || other.Length() <= kNear || !IsOnLine(start, otherStart, otherEnd) ||
        !IsOnLine(end, otherStart, otherEnd))
        return Meeting::None;
    const bool startsOn = IsOnSegment(start, otherStart, otherEnd);
    const bool endsOn = IsOnSegment(end, otherStart, otherEnd);
    const bool isOtherEndOn = IsOnSegment(otherEnd, start, end);
    // A lower wall doesn't take the place of one that bounds a room.
    if (isOtherEndOn && IsOnSegment(otherStart, start, end))
        return wall.Height() < other.Height() ? Meeting::Touching : Meeting::OtherIsCovered;
    if (startsOn && endsOn) return Meeting::IsCovered;
    if (!startsOn && !endsOn) return Meeting::None;
    const Vec2 edge = isOtherEndOn ? otherEnd : otherStart;
    if (startsOn && !VectorUtils::Equal(start, edge)) wall.SetStart(edge);
    if (endsOn && !VectorUtils::Equal(end, edge)) wall.SetEnd(edge);
    return Meeting::Touching;
}

void WallCrossings::FindEndsBelow(const Ref<Wall>& wall, const Ref<Wall>& other) {
    if (wall == other || wall->Height() < other->Height()) return;
    for (const WallTip& tip : {WallTip{other, ClickZone::Start}, WallTip{other, ClickZone::End}}) {
        const float beside = glm::dot(tip.Point() - wall->Start(), wall->Normal());
        const float across = glm::dot(tip.Outwards(), wall->Normal());
        // Who runs along it means to stay beside it.
        if (std::abs(beside) > wall->Depth() / 2 + kNear || std::abs(across) < .5f || !tip.Siblings().empty()) continue;
        const Vec2 point = tip.Point() - tip.Outwards() * (beside / across);
        const float along = glm::dot(point - wall->Start(), wall->Vector());
        const float left = glm::dot(point - tip.Other().Point(), tip.Outwards());
        if (along >= 0 && along <= wall->Length() && left > kNear) endsBelow.push_back({tip, wall, point});
    }
}

void WallCrossings::JoinEndsBelow() {
    for (auto& [tip, wall, point] : endsBelow) {
        if (IsCovered(wall.Get())) continue;
        // Two of them may meet there, one from each side.
        for (const auto& [cut, points] : cuts)
            for (const Vec2 other : points)
                if (cut == wall && glm::distance(point, other) < kNear) point = other;
        tip.MoveTo(point), CutAt(wall, point);
    }
}

void WallCrossings::CutAt(const Ref<Wall>& wall, Vec2 point) {
    if (AlmostEqual(wall->Start(), point) || AlmostEqual(wall->End(), point)) return;
    auto found = std::find_if(cuts.begin(), cuts.end(), [&](const auto& cut) { return cut.first == wall; });
    if (found == cuts.end()) found = cuts.insert(cuts.end(), {wall, {}});
    auto& points = found->second;
    if (std::find(points.begin(), points.end(), point) == points.end()) points.push_back(point);
}

bool WallCrossings::IsCovered(const Wall* wall) const {
    return std::any_of(covered.begin(), covered.end(), [&](const auto& each) { return each.first == wall; });
}

}  // namespace app
