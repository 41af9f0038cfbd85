/*
 * Works out what happens where moved walls meet others, in three passes. The first compares walls
 * on one line and may already shift ends of the moved ones, the second finds crossings with the
 * walls as they then are, and the third finds free ends that should reach a moved wall. The
 * results gather in `covered`, `cuts` and `endsBelow`, and covered walls are left out of the later
 * passes. JoinEndsBelow comes afterwards: it moves the ends that were found and adds the cuts they
 * need.
 */
#include "app/editor/plan2d/WallCrossings.h"

#include <algorithm>

#include "app/editor/plan2d/PlanEdit.h"
#include "app/editor/plan2d/WallMover.h"
#include "document/core/VectorUtils.h"

namespace app {

namespace {

// What lies closer together than the shortest piece that is kept counts as one place.
constexpr float kNear = PlanEdit::ShortestKept;

// Compares bounding boxes, widened by kNear, to spare the exact tests for walls that are far from
// each other.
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

bool IsOnLine(Vec2 point, Vec2 start, Vec2 end) {
    return IsOn(point, start, end) || VectorUtils::IsPointOnLine(point, start, end);
}

}  // namespace

WallCrossings WallCrossings::Of(const std::vector<Ref<Wall>>& moved, const std::vector<Ref<Wall>>& others,
                                bool isEndFree, float reach) {
    // The order of `moved` matters: `isOverlapping`, `isEndFree` and `reach` concern its first
    // wall alone.
    WallCrossings found;
    std::vector<std::pair<Ref<Wall>, Ref<Wall>>> inLine;
    for (const Ref<Wall>& wall : moved)
        for (const Ref<Wall>& other : others) {
            if (other == wall || AreApart(*wall, *other) || found.IsCovered(other.Get())) continue;
            // Asked for every other wall, since the one before may just have covered this one.
            if (found.IsCovered(wall.Get())) break;
            // Copies from before Overlap, which can shift an end. The comparison below uses them
            // to tell whether it did.
            const Vec2 start = wall->Start(), end = wall->End();
            const Meeting meeting = found.Overlap(*wall, *other);
            if (meeting == Meeting::OtherIsCovered) found.covered.emplace_back(other, wall);
            // A visible wall from 1 to 3 on a hidden one from 0 to 5 cuts that at 1 and 3, and
            // neither counts as covered.
            if (meeting == Meeting::IsCovered && other->IsHidden() && !wall->IsHidden())
                found.CutAt(other, start), found.CutAt(other, end);  // it takes the place of that piece
            else if (meeting == Meeting::IsCovered) found.covered.emplace_back(wall, other);
            if (meeting == Meeting::None) continue;
            // Remembered so that the next pass doesn't look for a crossing between walls that run
            // along each other.
            inLine.emplace_back(wall, other);
            found.isOverlapping |=
                wall == moved[0] && (meeting != Meeting::Touching || start != wall->Start() || end != wall->End());
        }
    // Only now is it known how far each of them reaches.
    for (const Ref<Wall>& wall : moved)
        for (const Ref<Wall>& other : others) {
            if (other == wall || AreApart(*wall, *other) || Touch(*wall, *other)) continue;
            if (found.IsCovered(wall.Get()) || found.IsCovered(other.Get())) continue;
            if (std::ranges::find(inLine, std::pair(wall, other)) != inLine.end()) continue;
            // The wider tolerance lets a free end that stops just short of another wall count as
            // meeting it.
            auto point = VectorUtils::SegmentsIntersection(
                wall->Start(), wall->End(), other->Start(), other->End(),
                wall == moved[0] && isEndFree ? kNear : VectorUtils::FloatEpsilon, VectorUtils::FloatEpsilon);
            if (!point) continue;
            // A free end comes to the crossing.
            for (const WallTip& tip : {WallTip{other, ClickZone::End}, WallTip{other, ClickZone::Start}})
                if (glm::distance(*point, tip.Point()) < kNear && !tip.Siblings().empty()) point = tip.Point();
            // If the point was moved to a joined end of the other wall, CutAt ignores it there and
            // cuts only the moved wall, so no tiny piece comes off the other.
            found.CutAt(wall, *point), found.CutAt(other, *point);
        }
    for (const Ref<Wall>& wall : moved)
        for (const Ref<Wall>& other : others)
            if (!found.IsCovered(wall.Get()) && !found.IsCovered(other.Get()))
                found.FindEndsBelow(wall, other, wall == moved[0] ? reach : 0);
    // None goes there along another wall.
    std::erase_if(found.endsBelow, [&](const EndBelow& each) {
        // The way is taken as occupied when the middle of a parallel wall lies on it.
        return std::ranges::any_of(others, [&](const Ref<Wall>& other) {
            return other != each.tip.wall && AreParallel(*other, *each.tip.wall) &&
                   IsOn(other->Center(), each.tip.Point(), each.point);
        });
    });
    return found;
}

// Of walls on one line.
WallCrossings::Meeting WallCrossings::Overlap(Wall& wall, const Wall& other) {
    const Vec2 start = wall.Start(), end = wall.End(), otherStart = other.Start(), otherEnd = other.End();
    if (wall.Length() <= kNear || other.Length() <= kNear || !IsOnLine(start, otherStart, otherEnd) ||
        !IsOnLine(end, otherStart, otherEnd))
        return Meeting::None;
    // This wall from 0 to 4 covers another from 1 to 3. From 0 to 2, with the other from 1 to 5,
    // its end is drawn back to 1 and the two touch. Walls of equal extent come under the first
    // case, so the other one is covered unless this one is lower.
    const bool startsOn = IsOn(start, otherStart, otherEnd);
    const bool endsOn = IsOn(end, otherStart, otherEnd);
    const bool isOtherEndOn = IsOn(otherEnd, start, end);
    // A lower wall doesn't take the place of one that bounds a room.
    if (isOtherEndOn && IsOn(otherStart, start, end))
        return wall.Height() < other.Height() ? Meeting::Touching : Meeting::OtherIsCovered;
    if (startsOn && endsOn) return Meeting::IsCovered;
    if (!startsOn && !endsOn) return Meeting::None;
    // Exactly one end of this wall lies on the other by now, so only one of the two lines below
    // applies.
    const Vec2 edge = isOtherEndOn ? otherEnd : otherStart;
    if (startsOn && !VectorUtils::Equal(start, edge)) wall.SetStart(edge);
    if (endsOn && !VectorUtils::Equal(end, edge)) wall.SetEnd(edge);
    return Meeting::Touching;
}

void WallCrossings::FindEndsBelow(const Ref<Wall>& wall, const Ref<Wall>& other, float reach) {
    if (wall == other || wall->Height() < other->Height()) return;
    const float covered = wall->Depth() / 2 + kNear;
    // Ends within the wall's own thickness are taken in even with no reach. A wall with a typed
    // length isn't stretched from further away than that.
    if (reach <= covered || HasTypedLength(*other)) reach = covered;
    for (const WallTip& tip : {WallTip{other, ClickZone::Start}, WallTip{other, ClickZone::End}}) {
        const float beside = glm::dot(tip.Point() - wall->Start(), wall->Normal());
        // The cosine of the angle to the wall's normal. Those below .5, more than 60 degrees off,
        // are passed over, which also keeps the division below from going beyond twice the
        // distance.
        const float across = glm::dot(tip.Outwards(), wall->Normal());
        if (std::abs(beside) > reach || std::abs(beside) < VectorUtils::FloatEpsilon) continue;  // or it crosses it
        // Who runs along it means to stay beside it.
        if (std::abs(across) < .5f || !tip.Siblings().empty()) continue;
        // The first wall that claims an end keeps it, so no end is moved twice.
        if (std::ranges::find(endsBelow, tip, &EndBelow::tip) != endsBelow.end()) continue;
        // Works from both sides: for a wall along y = 0, an end at (2, -.08) that points up is
        // extended to (2, 0), and one at (2, .08) is drawn back to it.
        const Vec2 point = tip.Point() - tip.Outwards() * (beside / across);
        const float along = glm::dot(point - wall->Start(), wall->Vector());
        const float left = glm::dot(point - tip.Other().Point(), tip.Outwards());
        // A short wall isn't used up.
        if (along >= 0 && along <= wall->Length() && left > reach) endsBelow.push_back({tip, wall, point});
    }
}

void WallCrossings::JoinEndsBelow() {
    for (const auto& [tip, wall, point] : endsBelow) {
        // Another one may meet it there, too. Then a straight wall goes aside as a whole. A cut near the wall's end
        // will be that end.
        std::vector<Vec2> corners;
        // Copied, because CutAt below may add to `cuts`. Earlier cuts come before the wall's ends
        // and win if both are near.
        for (const auto& [cut, points] : cuts)
            if (cut == wall) corners = points;
        corners.insert(corners.end(), {wall->Start(), wall->End()});
        const auto isNear = [&](Vec2 corner) { return glm::distance(corner, point) < kNear; };
        const auto corner = std::ranges::find_if(corners, isNear);
        const Vec2 place = corner == corners.end() ? point : *corner, normal = tip.wall->Normal();
        auto* shown = AbstractController::For<WallController>(tip.wall.Get());
        // Moving just the end sideways would tilt the wall. If the corner is at (2.03, 0) and the
        // wall stands at x = 2, all of it is first shifted by .03, and then its end is moved
        // there.
        if (const float aside = glm::dot(place - point, normal); shown && aside != 0 && IsOrthogonal(*tip.wall))
            WallMover(*shown).Shift(tip.end, normal * aside);
        tip.MoveTo(place), CutAt(wall, place);
    }
}

void WallCrossings::CutAt(const Ref<Wall>& wall, Vec2 point) {
    // A cut at an end would split nothing off.
    if (AlmostEqual(wall->Start(), point) || AlmostEqual(wall->End(), point)) return;
    auto found = std::find_if(cuts.begin(), cuts.end(), [&](const auto& cut) { return cut.first == wall; });
    if (found == cuts.end()) found = cuts.insert(cuts.end(), {wall, {}});
    auto& points = found->second;
    // Only exactly equal points are dropped. The rest stay in the order in which they were found,
    // not in that along the wall.
    if (std::find(points.begin(), points.end(), point) == points.end()) points.push_back(point);
}

bool WallCrossings::IsCovered(const Wall* wall) const {
    return std::any_of(covered.begin(), covered.end(), [&](const auto& each) { return each.first == wall; });
}

}  // namespace app
