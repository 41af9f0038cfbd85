/*
 * Finds which walls end at a wall's corner, and tells how walls and points lie to each other. The
 * corner search asks the level's map for candidates, then keeps full-height walls and notes by
 * which end each one touches.
 */
#include "app/editor/plan2d/WallSiblings.h"

#include "app/editor/scene/LevelController.h"
#include "document/core/VectorUtils.h"

namespace app {

namespace {

constexpr float kNone = 1e-4f;

// A wall without length has no direction: its dot products come out as zero, and it would pass as
// both square and parallel to any other.
bool HaveLengths(const Wall& a, const Wall& b) { return a.Length() >= kNone && b.Length() >= kNone; }

}  // namespace

std::vector<WallTip> WallTip::Siblings() const {
    std::vector<WallTip> siblings;
    const auto* controller = AbstractController::For<WallController>(wall.Get());
    // Both ends of a wall without length share one corner, so only its End answers; else the same
    // siblings would be found twice.
    if (!controller || !controller->IsFullHeight() || (end == ClickZone::Start && wall->Length() < kNone))
        return siblings;
    for (Wall* other : controller->Map().EndingAt(Point(), wall.Get())) {
        if (!WallController::IsFullHeight(*other, controller->ParentLevel()->GetRoom())) continue;
        // A wall without length at this corner gives two tips, so that moving the siblings takes
        // both its ends along.
        for (const WallTip& tip : {WallTip{other, ClickZone::Start}, WallTip{other, ClickZone::End}})
            if (VectorUtils::Equal(tip.Point(), Point())) siblings.push_back(tip);
    }
    return siblings;
}

std::vector<Ref<Wall>> WallsOf(const std::vector<WallTip>& tips) {
    std::vector<Ref<Wall>> walls;
    for (const WallTip& tip : tips) walls.push_back(tip.wall);
    return walls;
}

bool IsOn(Vec2 point, Vec2 from, Vec2 to) {
    return VectorUtils::Equal(point, from) || VectorUtils::Equal(point, to) ||
           VectorUtils::IsPointOnSegment(point, from, to);
}

// Strictly between the ends: from (0, 0) to (4, 0) with reach 0.2, (1, 0.1) is beside, but (4,
// 0.1) is not. When both ends coincide, nothing is.
bool IsBeside(Vec2 point, Vec2 from, Vec2 to, float reach) {
    const Vec2 way = Normalized(to - from), there = point - from;
    const float along = glm::dot(there, way);
    return along > 0 && along < glm::distance(from, to) && std::abs(glm::dot(there, Vec2(-way.y, way.x))) < reach;
}

// Unlike the two tests below, this one accepts a wall without length.
bool IsOrthogonal(const Wall& wall) { return std::abs(wall.Vector().x) < kNone || std::abs(wall.Vector().y) < kNone; }

bool AreSquare(const Wall& a, const Wall& b) {
    return HaveLengths(a, b) && std::abs(glm::dot(a.Vector(), b.Vector())) < kNone;
}

bool AreParallel(const Wall& a, const Wall& b) {
    return HaveLengths(a, b) && std::abs(glm::dot(a.Normal(), b.Vector())) < kNone;
}

bool HasTypedLength(const Wall& wall) {
    return std::ranges::any_of(wall.Sides(), [](const WallSide* face) { return face && face->TypedLength() > 0; });
}

}  // namespace app
