/*
 * Looks for the one line that would turn loosely drawn walls into a closed outline. The ends of
 * the walls become numbered points with neighbours, and a walk from each point finds the longest
 * chain whose two ends may be joined. Nothing is kept between calls.
 */
#include "app/editor/plan2d/OpenOutline.h"

#include <algorithm>

#include "document/core/VectorUtils.h"

namespace app {

using namespace document;

namespace {

// Refuses a line whose ends a wall already joins, and one that meets a wall elsewhere than at its
// own ends. Touching at the ends is expected, since the chain's walls begin there.
bool IsClosingAllowed(Vec2 a, Vec2 b, const std::vector<OpenOutline::Line>& walls) {
    const auto isEnd = [&](Vec2 point) { return VectorUtils::Equal(point, a) || VectorUtils::Equal(point, b); };
    return std::ranges::none_of(walls, [&](const OpenOutline::Line& wall) {
        const auto crossing = VectorUtils::SegmentsIntersection(a, b, wall.first, wall.second, 1e-4f, 1e-4f);
        return (isEnd(wall.first) && isEnd(wall.second)) || (crossing && !isEnd(*crossing));
    });
}

}  // namespace

std::optional<OpenOutline::Line> OpenOutline::FindClosing(const std::vector<Line>& walls) {
    std::vector<Vec2> points;
    std::vector<std::vector<size_t>> neighbours;
    const auto numberOf = [&](Vec2 point) {
        const auto known = std::ranges::find_if(points, [&](Vec2 each) { return VectorUtils::Equal(each, point); });
        // An unknown point gets the next free number, so points and neighbours must grow together.
        const auto number = size_t(known - points.begin());
        if (number == points.size()) points.push_back(point), neighbours.emplace_back();
        return number;
    };
    for (const auto& [start, end] : walls) {
        const size_t a = numberOf(start), b = numberOf(end);
        neighbours[a].push_back(b), neighbours[b].push_back(a);
    }

    // Walls without a room have no loops: each point is reached in one way.
    std::optional<Line> closing;
    // Starting from 2 with a strict comparison demands three walls, and lets the first of equal
    // chains stay. For walls A-B, B-C and C-D, the walk from A reaches D with length 3.
    int longest = 2;
    for (size_t start = 0; start < points.size(); start++) {
        std::vector<bool> isSeen(points.size());
        std::vector<std::pair<size_t, int>> due{{start, 0}};
        while (!due.empty()) {
            const auto [at, length] = due.back();
            due.pop_back();
            if (isSeen[at]) continue;
            isSeen[at] = true;
            if (length > longest && IsClosingAllowed(points[start], points[at], walls))
                longest = length, closing = Line(points[start], points[at]);
            // Pushed in reverse, so that the neighbour drawn first is also visited first.
            for (auto next = neighbours[at].rbegin(); next != neighbours[at].rend(); ++next)
                due.emplace_back(*next, length + 1);
        }
    }
    return closing;
}

}  // namespace app
