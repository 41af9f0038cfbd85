#include "app/editor/plan2d/PlanStretch.h"

#include <algorithm>

#include "app/editor/plan2d/WallSiblings.h"
#include "document/core/VectorUtils.h"

namespace app {

namespace {

constexpr float kStraight = 1e-3f;  // the sine of an angle

}  // namespace

PlanStretch::PlanStretch(const Level& level, Vec2 along, Slanted slanted) : along_(along) {
    const auto add = [&](Vec2 point) {
        const size_t corner = CornerAt(point);
        if (corner == corners_.size()) corners_.push_back(point);
        return corner;
    };
    // Lower walls are moved like furniture.
    for (const auto& wall : level.GetFullHeightWalls(level))
        walls_.push_back({wall, add(wall->Start()), add(wall->End())});
    ties_.resize(corners_.size());
    for (const auto& [wall, start, end] : walls_) {
        const float share = std::abs(glm::dot(wall->Vector(), along)),
                    sine = std::sqrt(std::max(0.f, 1 - share * share));
        const bool isAcross = share < kStraight, isAlong = sine < kStraight;
        if (isAcross || (!isAlong && (slanted == Slanted::GoAlong || IsOrthogonal(*wall)))) Tie(start, end);
    }
}

size_t PlanStretch::CornerAt(Vec2 point) const {
    return size_t(std::ranges::find_if(corners_, [&](Vec2 each) { return VectorUtils::Equal(each, point); }) -
                  corners_.begin());
}

void PlanStretch::Tie(size_t a, size_t b) {
    if (std::max(a, b) >= corners_.size() || a == b) return;
    ties_[a].push_back(b), ties_[b].push_back(a);
}

std::vector<bool> PlanStretch::TiedTo(size_t corner) const {
    std::vector<bool> isTied(corners_.size() + 1);
    std::vector<size_t> due{corner};
    while (!due.empty()) {
        const size_t next = due.back();
        due.pop_back();
        if (isTied[next]) continue;
        isTied[next] = true;
        if (next < ties_.size()) due.insert(due.end(), ties_[next].begin(), ties_[next].end());
    }
    return isTied;
}

bool PlanStretch::AreTied(Vec2 a, Vec2 b) const { return TiedTo(CornerAt(a))[CornerAt(b)]; }

std::vector<Ref<Wall>> PlanStretch::TiedTo(Vec2 corner) const {
    const std::vector<bool> moves = TiedTo(CornerAt(corner));
    std::vector<Ref<Wall>> walls;
    for (const auto& [wall, start, end] : walls_)
        if (moves[start] && moves[end]) walls.push_back(wall);
    return walls;
}

void PlanStretch::Move(Vec2 corner, float by) const {
    const std::vector<bool> moves = TiedTo(CornerAt(corner));
    const Vec2 way = along_ * by;
    for (const auto& [wall, start, end] : walls_)
        if (moves[start] || moves[end])
            wall->SetStartEnd(moves[start] ? corners_[start] + way : wall->Start(),
                              moves[end] ? corners_[end] + way : wall->End());
}

}  // namespace app
