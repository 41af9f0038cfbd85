/*
 * Turns a room into a grid of free and taken squares and answers from it whether a rectangle fits.
 * The constructor marks the squares polygon by polygon, then adds them up into a table of running
 * sums, so that counting the taken squares of a rectangle takes four look-ups whatever its size.
 * IsFree rounds a rectangle to squares and asks for that count, and Nearest does so for places on
 * the grid.
 */
#include "app/editor/plan2d/FreeSpace.h"

#include <algorithm>

namespace app {

namespace {

constexpr float kFinest = .05f;
constexpr int kMost = 160;    // squares along a side
constexpr float kFar = 1e6f;  // squares; still a whole number that can be counted to

// Calls `action(x, y)` for each square whose middle lies in the polygon.
template <class Action>
void ForEachInside(const FreeSpace::Polygon& polygon, glm::ivec2 size, const Action& action) {
    if (polygon.empty()) return;
    float low = polygon[0].y, high = low;
    for (const Vec2 point : polygon) low = std::min(low, point.y), high = std::max(high, point.y);
    std::vector<float> crossings;
    for (int y = std::max(0, int(low)); y < std::min(size.y, int(high) + 1); y++) {
        const float middle = float(y) + .5f;
        crossings.clear();
        for (size_t i = 0; i < polygon.size(); i++) {
            const Vec2 a = polygon[i], b = polygon[(i + 1) % polygon.size()];
            // An edge counts if its ends lie on different sides of the row's middle. That leaves
            // out level edges, so nothing is divided by zero, and gives an even number of
            // crossings.
            if ((a.y > middle) != (b.y > middle)) crossings.push_back(a.x + (b.x - a.x) * (middle - a.y) / (b.y - a.y));
        }
        std::sort(crossings.begin(), crossings.end());
        for (size_t i = 0; i + 1 < crossings.size(); i += 2) {
            // Crossings at 1.2 and 3.7 run from ceil(.7) = 1 to before ceil(3.2) = 4: squares 1, 2
            // and 3, with middles at 1.5, 2.5 and 3.5.
            const int end = std::min(size.x, int(std::ceil(crossings[i + 1] - .5f)));
            for (int x = std::max(0, int(std::ceil(crossings[i] - .5f))); x < end; x++) action(x, y);
        }
    }
}

}  // namespace

FreeSpace::FreeSpace(const Polygon& outline, const std::vector<Polygon>& taken) {
    if (outline.size() < 3) return;
    Vec2 low = outline[0], high = low;
    for (const Vec2 point : outline) low = glm::min(low, point), high = glm::max(high, point);
    const Vec2 extent = high - low;
    corner_ = low;
    // 16 m across gives squares of .1 m; 5 m would give .031, so .05 holds.
    cell_ = std::max(kFinest, std::max(extent.x, extent.y) / kMost);
    size_ = glm::max(glm::ivec2(extent / cell_), glm::ivec2(1));

    std::vector<uint8_t> isTaken(size_t(size_.x * size_.y), 1);
    const auto mark = [&](const Polygon& polygon, uint8_t value) {
        Polygon inCells;
        for (const Vec2 point : polygon) inCells.push_back(glm::clamp((point - corner_) / cell_, -kFar, kFar));
        ForEachInside(inCells, size_, [&](int x, int y) { isTaken[size_t(y * size_.x + x)] = value; });
    };
    // The outline goes first, since each later polygon overwrites what is there.
    mark(outline, 0);
    for (const Polygon& each : taken) mark(each, 1);

    // The extra row and column stay 0, so that the first squares can be summed like the others.
    sums_.assign(size_t((size_.x + 1) * (size_.y + 1)), 0);
    for (int y = 0; y < size_.y; y++)
        for (int x = 0; x < size_.x; x++)
            SumAt(x + 1, y + 1) = SumAt(x, y + 1) + SumAt(x + 1, y) - SumAt(x, y) + isTaken[size_t(y * size_.x + x)];
}

int FreeSpace::CountTaken(glm::ivec2 low, glm::ivec2 high) const {
    if (low.x < 0 || low.y < 0 || high.x > size_.x || high.y > size_.y) return 1;
    return SumAt(high.x, high.y) - SumAt(low.x, high.y) - SumAt(high.x, low.y) + SumAt(low.x, low.y);
}

bool FreeSpace::IsFree(Vec2 center, Vec2 size) const {
    // A hundredth of a square of slack keeps rounding from counting a neighbour that the rectangle
    // merely touches.
    const Vec2 low = (center - corner_ - size / 2.f) / cell_, high = low + size / cell_;
    return CountTaken(glm::ivec2(glm::floor(low + .01f)), glm::ivec2(glm::ceil(high - .01f))) == 0;
}

std::optional<Vec2> FreeSpace::Nearest(Vec2 wish, Vec2 size) const {
    if (IsFree(wish, size)) return wish;
    const glm::ivec2 cells = glm::ivec2(glm::ceil(size / cell_));
    std::optional<Vec2> nearest;
    float least = std::numeric_limits<float>::max();
    for (int y = 0; y + cells.y <= size_.y; y++)
        for (int x = 0; x + cells.x <= size_.x; x++) {
            const Vec2 center = corner_ + (Vec2(x, y) + Vec2(cells) / 2.f) * cell_, way = center - wish;
            const float distance = glm::dot(way, way);
            // Of places equally near, the first one found stays.
            if (distance >= least || CountTaken({x, y}, glm::ivec2(x, y) + cells) > 0) continue;
            nearest = center, least = distance;
        }
    return nearest;
}

}  // namespace app
