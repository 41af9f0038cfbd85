/*
 * Turns the full-height walls into a graph: corners are the nodes, and a tie joins two that must
 * move by the same amount. The constructor ties the ends of walls that mustn't change, callers may
 * add ties before they ask or move, and a search from one corner finds all that goes along. `Move`
 * shifts those corners in a copy, lets `Swing` and then `Straighten` correct slanted lines there,
 * and writes to the walls last.
 */
#include "app/editor/plan2d/PlanStretch.h"

#include <algorithm>

#include "app/editor/plan2d/WallSiblings.h"
#include "document/core/VectorUtils.h"

namespace app {

namespace {

constexpr float kStraight = 1e-3f, kNearlyStraight = .01f;  // the sine of an angle

}  // namespace

PlanStretch::PlanStretch(const Level& level, Vec2 along, Slanted slanted) : along_(along), slanted_(slanted) {
    const auto add = [&](Vec2 point) {
        const size_t corner = CornerAt(point);
        if (corner == corners_.size()) corners_.push_back(point);
        return corner;
    };
    // Lower walls are moved like furniture.
    for (const auto& wall : level.GetFullHeightWalls(level))
        walls_.push_back({wall, add(wall->Start()), add(wall->End())});
    // The entry too many in `isHeld_` is for points that are no corner: `CornerAt` gives them the
    // index just past the last.
    ties_.resize(corners_.size()), isHeld_.resize(corners_.size() + 1);
    for (const auto& [wall, start, end] : walls_) {
        const float share = std::abs(glm::dot(wall->Vector(), along)),
                    sine = std::sqrt(std::max(0.f, 1 - share * share));
        // Walls along the pull stay untied, since they are what gets longer or shorter. `share` is
        // the cosine to it, so near zero means across.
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

void PlanStretch::Tie(Vec2 a, Vec2 b) {
    for (const Vec2 each : {a, b}) isHeld_[CornerAt(each)] = true;
    Tie(CornerAt(a), CornerAt(b));
}

std::vector<bool> PlanStretch::TiedTo(size_t corner) const {
    // An unknown corner marks only the spare entry at the end, so nothing in the plan goes along
    // with it.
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
    // Starts from the corners as the constructor found them, so `by` counts from there and not
    // from an earlier move.
    std::vector<Vec2> places = corners_;
    for (size_t i = 0; i < places.size(); i++)
        if (moves[i]) places[i] += along_ * by;
    if (slanted_ == Slanted::Swing) Swing(places, moves);
    if (slanted_ != Slanted::GoAlong && slanted_ != Slanted::Bend) Straighten(places);
    // Exact, because untouched places are plain copies. An end that hasn't moved keeps its wall's
    // own point, which may differ slightly from the shared corner.
    const auto isMoved = [&](size_t i) { return places[i] != corners_[i]; };
    for (const auto& [wall, start, end] : walls_)
        if (isMoved(start) || isMoved(end))
            wall->SetStartEnd(isMoved(start) ? places[start] : wall->Start(), isMoved(end) ? places[end] : wall->End());
}

const PlanStretch::Ends* PlanStretch::Next(const Ends& wall, size_t corner) const {
    const auto next = std::ranges::find_if(walls_, [&](const Ends& each) {
        return each.IsAt(corner) && each.wall != wall.wall && AreParallel(*each.wall, *wall.wall);
    });
    return next == walls_.end() ? nullptr : &*next;
}

std::vector<size_t> PlanStretch::LineOf(const Ends& wall) const {
    std::vector<size_t> corners{wall.start};
    const auto follow = [&](const Ends* next) {
        // The limit ends the walk if a line leads back into itself. For B in the line A, B, C with
        // corners 0 to 3, the first walk gives 1, 2, 3; reversed and followed the other way, that
        // becomes 3, 2, 1, 0.
        for (; next && corners.size() <= walls_.size(); next = Next(*next, corners.back()))
            corners.push_back(next->start == corners.back() ? next->end : next->start);
    };
    follow(&wall);
    std::ranges::reverse(corners);
    follow(Next(wall, wall.start));
    return corners;
}

void PlanStretch::Swing(std::vector<Vec2>& places, const std::vector<bool>& moves) const {
    for (const Ends& wall : walls_) {
        if (IsOrthogonal(*wall.wall)) continue;
        const std::vector<size_t> line = LineOf(wall);
        const auto moved = std::ranges::find_if(line, [&](size_t i) { return moves[i]; });
        const auto held = std::ranges::find_if(line, [&](size_t i) { return !moves[i] && isHeld_[i]; });
        if (moved == line.end() || held == line.end()) continue;
        // One that is nearly across becomes straight.
        const Vec2 between = places[*held] - places[*moved];
        if (const float aside = glm::dot(between, along_); std::abs(aside) < kNearlyStraight * glm::length(between))
            for (size_t i = 0; i < places.size(); i++)
                if (moves[i]) places[i] += along_ * aside;
        const Vec2 way = Normalized(places[*held] - places[*moved]), normal{-way.y, way.x};
        const float share = glm::dot(along_, normal);
        for (const size_t end : {line.front(), line.back()}) {
            const std::vector<bool> follows = TiedTo(end);
            // An end tied to either of the two has its place already; and where the line runs
            // almost along the pull, the division below would throw the end far off.
            if (follows[*moved] || follows[*held] || std::abs(share) < .05f) continue;
            // Measured from the old corner, so that the other walls of this line, which come here
            // as well, don't add to it.
            const float by = glm::dot(places[*held] - corners_[end], normal) / share;
            for (size_t i = 0; i < places.size(); i++)
                if (follows[i]) places[i] = corners_[i] + along_ * by;
        }
    }
}

void PlanStretch::Straighten(std::vector<Vec2>& places) const {
    // Read from this copy, so that the order of the corners doesn't matter.
    const std::vector<Vec2> moved = places;
    const bool slides = slanted_ == Slanted::Slide;
    const std::vector<Vec2>& ends = slides ? corners_ : moved;
    for (size_t corner = 0; corner < places.size(); corner++) {
        const auto passing = std::ranges::find_if(walls_, [&](const Ends& each) {
            return each.IsAt(corner) && !IsOrthogonal(*each.wall) && (slides || Next(each, corner));
        });
        if (passing == walls_.end()) continue;
        const std::vector<size_t> line = LineOf(*passing);
        const Vec2 from = ends[line.front()], along = Normalized(ends[line.back()] - from), normal{-along.y, along.x};
        const float aside = glm::dot(from - moved[corner], normal);
        if (std::abs(aside) < 1e-5f) continue;
        std::vector<const Wall*> met;
        for (const Ends& each : walls_)
            if (each.IsAt(corner) && !AreParallel(*each.wall, *passing->wall)) met.push_back(each.wall.Get());
        const bool isOneLine = std::ranges::all_of(met, [&](const Wall* each) { return AreParallel(*each, *met[0]); });
        // Along the wall that meets it there, the corner leaves that wall's direction as it is.
        // With `Slide` on the line x = y, a corner pulled from (1, 1) to (1.2, 1) goes up an
        // upright wall to (1.2, 1.2). Walls that meet it in several directions leave it where it
        // is.
        const Vec2 way = met.empty() ? normal : met[0]->Vector();
        if (const float share = glm::dot(way, normal); isOneLine && std::abs(share) > .05f)
            places[corner] = moved[corner] + way * (aside / share);
    }
}

}  // namespace app
