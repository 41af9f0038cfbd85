/*
 * Treats the walls as a flat graph and walks around its faces. The constructor does the
 * preparation in a fixed order: crossings give cuts, cuts give pieces between joints, and LinkWays
 * decides for each way which one follows it. Find then walks the ways; inner loops come out with a
 * negative area, the outline of a connected group with a positive one, and outlines that lie
 * inside a loop become its islands. The walls are held by reference and must outlive this object.
 * Walked ways stay marked, so Find gives its result once.
 */
#include "document/model/WallLoops.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <numeric>

#include "document/core/VectorUtils.h"

namespace document {

namespace {

using Exact = glm::dvec2;

double Product(Exact a, Exact b) { return a.x * b.y - a.y * b.x; }

// Twice the area; negative for a clockwise outline.
double SignedArea(const std::vector<Vec2>& shape) {
    double area = 0;
    for (size_t i = 0; i < shape.size(); ++i) area += Product(shape[i], shape[(i + 1) % shape.size()]);
    return area;
}

// The cast to 32 bits keeps the sign bits of a negative y out of the half that holds x.
uint64_t Cell(int64_t x, int64_t y) { return uint64_t(x) << 32 ^ uint64_t(uint32_t(y)); }
// The upper half of the product is taken because the lower half depends on y alone. Callers mask
// the result, so their table sizes must be powers of two.
size_t Hash(uint64_t cell) { return (cell * 0x9E3779B97F4A7C15) >> 32; }

// Puts the entries of each group side by side. Answers where the groups begin, and the end of the last.
template <class Entry>
std::vector<size_t> Group(std::vector<Entry>& entries, size_t groups) {
    // Counts go one place to the right, so that summing them gives the beginnings: groups 0, 2, 0
    // out of three make 0, 2, 2, 3. Entries keep their order within a group, and LinkWays relies
    // on that.
    std::vector<size_t> begins(groups + 1);
    for (const Entry& entry : entries) ++begins[entry.group + 1];
    std::partial_sum(begins.begin(), begins.end(), begins.begin());
    std::vector<size_t> next = begins;
    std::vector<Entry> grouped(entries.size());
    for (const Entry& entry : entries) grouped[next[entry.group]++] = entry;
    entries = std::move(grouped);
    return begins;
}

// Grows with the angle of a direction, from -2 to 2.
double TurnOf(Exact direction) {
    // Orders directions without trigonometry: (0, -1) gives -1, (1, 0) gives 0, (0, 1) gives 1 and
    // (-1, 0) gives 2. The direction must not be zero; AddPieces makes no piece with both ends in
    // one joint.
    const double x = direction.x / (std::abs(direction.x) + std::abs(direction.y));
    return direction.y < 0 ? x - 1 : 1 - x;
}
// Rounds down below zero too: -0.3 gives -1, where a plain cast would put it in cell 0 with 0.3.
int64_t Whole(double value) { return int64_t(std::floor(value)); }

}  // namespace

WallLoops::WallLoops(const std::vector<Ref<Wall>>& walls, bool cutsWalls) : walls_(walls), cuts_(walls.size()) {
    if (cutsWalls) FindCrossings();
    // JointAt needs this table before the first piece is added. The size is a power of two for its
    // mask, and at least 1 when there are no walls.
    nearest_.assign(std::bit_ceil(2 * walls.size() + 1), -1);
    for (int wall = 0; wall < int(walls.size()); ++wall) AddPieces(wall);
    LinkWays();
}

// Only walls that share a square of the plan are compared.
void WallLoops::FindCrossings() {
    double size = 0;  // of a square: somewhat more than the mean wall
    for (const auto& wall : walls_) {
        const Exact start = wall->Start(), along = Exact(wall->End()) - start;
        // Unusable walls get a line as well, so that lines_ has the same indices as walls_.
        lines_.push_back({start, along, glm::length(along)});
        if (std::isfinite(lines_.back().length)) size += 1.3 * lines_.back().length / double(walls_.size());
    }
    // The squares must not shrink to nothing when the walls are tiny or absent, as coordinates are
    // divided by this size.
    size = std::max(1., size);

    struct Square {
        size_t group;
        int wall;
    };
    std::vector<Square> squares;
    squares.reserve(4 * walls_.size());
    const size_t groups = std::bit_ceil(4 * walls_.size() + 1);  // distant squares may share one: no harm done
    for (int wall = 0; wall < int(walls_.size()); ++wall) {
        const auto& [start, along, length] = lines_[size_t(wall)];
        // Written as a negation so that NaN is skipped too. An infinite wall would have no end of
        // squares.
        if (!(length > kTolerance && std::isfinite(length))) continue;
        // From here a is the end with the smaller x. An upright wall keeps slope 0, and its one or
        // two columns then take its whole range of y.
        const Exact a = along.x < 0 ? start + along : start, b = along.x < 0 ? start : start + along;
        const double slope = b.x - a.x > kTolerance ? (b.y - a.y) / (b.x - a.x) : 0;
        // The margins let walls that meet right at the edge of a square share one, even if
        // rounding puts them on different sides.
        for (int64_t x = Whole((a.x - kTolerance) / size); x <= Whole((b.x + kTolerance) / size); ++x) {
            // The part of the wall between this column's edges.
            double low = a.y, high = b.y;
            if (slope != 0) {
                // With squares of 2, a wall from (1, 0) to (5, 4) covers y from 0 to 1 in column
                // 0, from 1 to 3 in column 1 and from 3 to 4 in column 2.
                low = a.y + slope * (std::clamp(double(x) * size, a.x, b.x) - a.x);
                high = a.y + slope * (std::clamp(double(x + 1) * size, a.x, b.x) - a.x);
            }
            if (low > high) std::swap(low, high);
            for (int64_t y = Whole((low - 2 * kTolerance) / size); y <= Whole((high + 2 * kTolerance) / size); ++y)
                squares.push_back({Hash(Cell(x, y)) & (groups - 1), wall});
        }
    }
    Group(squares, groups);
    // Two walls that share several squares are compared again in each. The repeated cuts do no
    // harm, because AddPieces skips a point in the joint it has just reached.
    for (size_t i = 0; i < squares.size(); ++i)
        for (size_t j = i + 1; j < squares.size() && squares[j].group == squares[i].group; ++j)
            if (squares[i].wall != squares[j].wall) Cross(squares[i].wall, squares[j].wall);
}

void WallLoops::Cross(int a, int b) {
    const Line &first = lines_[size_t(a)], &second = lines_[size_t(b)];
    const auto isWithin = [](double distance, double length, double margin) {
        return distance > margin && distance < length - margin;
    };
    const double area = Product(first.along, second.along);
    // The product is both lengths times the sine of the angle, so the limit concerns the angle
    // alone, however long the walls are.
    if (std::abs(area) > 1e-6 * first.length * second.length) {
        const Exact between = second.start - first.start;
        // Distances from each start to the crossing. A wall from (0, 0) to (4, 0) and one from (1,
        // -1) to (1, 1) give area 8 and 1 on both, so both are cut at (1, 0).
        const double onFirst = Product(between, second.along) / area * first.length;
        const double onSecond = Product(between, first.along) / area * second.length;
        // The negative margin accepts a wall that stops just short of the other. The positive one
        // below leaves out a cut at a wall's own end, so where one wall ends against another, only
        // the other is cut.
        if (!isWithin(onFirst, first.length, -kTolerance) || !isWithin(onSecond, second.length, -kTolerance)) return;
        const Vec2 point(first.start + first.along * (onFirst / first.length));
        if (isWithin(onFirst, first.length, kTolerance)) cuts_[size_t(a)].push_back(point);
        if (isWithin(onSecond, second.length, kTolerance)) cuts_[size_t(b)].push_back(point);
        return;
    }
    // In line: each is cut where the other ends.
    for (const auto& [wall, other] : {std::pair(a, b), std::pair(b, a)}) {
        const auto& [start, along, length] = lines_[size_t(wall)];
        for (const Vec2 end : {walls_[size_t(other)]->Start(), walls_[size_t(other)]->End()}) {
            const Exact way = Exact(end) - start;
            // Product divided by length is the distance from the line, so parallel walls that lie
            // apart don't cut each other.
            if (std::abs(Product(along, way)) < kTolerance * length &&
                isWithin(glm::dot(along, way) / length, length, kTolerance))
                cuts_[size_t(wall)].push_back(end);
        }
    }
}

// Answers the joint at this place, or makes one. The tolerance is far smaller than a cell, so one
// cell is searched, or up to four near its edges. Distant cells can share a chain, hence the
// comparison of the points themselves. The lowest number wins, whatever the order in the chain.
int WallLoops::JointAt(Vec2 point) {
    constexpr double kCell = 0.01;
    const auto near = [&](int64_t x, int64_t y) -> int& { return nearest_[Hash(Cell(x, y)) & (nearest_.size() - 1)]; };
    int found = -1;
    for (int64_t x = Whole((point.x - kTolerance) / kCell); x <= Whole((point.x + kTolerance) / kCell); ++x)
        for (int64_t y = Whole((point.y - kTolerance) / kCell); y <= Whole((point.y + kTolerance) / kCell); ++y)
            for (int joint = near(x, y); joint >= 0; joint = nextNear_[size_t(joint)])
                if ((found < 0 || joint < found) && VectorUtils::Equal(joints_[size_t(joint)], point)) found = joint;
    if (found >= 0) return found;
    found = int(joints_.size());
    joints_.push_back(point);
    // The new joint becomes the head of its cell's chain and points to the old head, or to -1.
    nextNear_.push_back(std::exchange(near(Whole(point.x / kCell), Whole(point.y / kCell)), found));
    return found;
}

void WallLoops::AddPieces(int wall) {
    const Vec2 start = walls_[size_t(wall)]->Start(), end = walls_[size_t(wall)]->End();
    // One NaN or infinity among the four makes the sum not finite. Such a wall gets no pieces.
    if (!std::isfinite(start.x + start.y + end.x + end.y)) return;
    auto& points = cuts_[size_t(wall)];
    // Cuts were added in the order of the comparisons; the pieces need them from start to end.
    std::sort(points.begin(), points.end(),
              [&](Vec2 a, Vec2 b) { return glm::distance(start, a) < glm::distance(start, b); });
    points.push_back(end);
    Vec2 from = start;
    int joint = JointAt(from);
    for (const Vec2 to : points) {
        const int nextJoint = JointAt(to);
        // Passes over repeated cuts, and over a wall too short to have two joints. Cuts at 1, 1
        // and 3 on a wall of 4 give the pieces 0 to 1, 1 to 3 and 3 to 4.
        if (nextJoint == joint) continue;
        pieces_.push_back({wall, {from, to}, {joint, nextJoint}});
        from = to;
        joint = nextJoint;
    }
}

void WallLoops::LinkWays() {
    struct Leaving {
        size_t group;  // the joint
        int to;
        Way way;
        double turn;
    };
    std::vector<Leaving> leaving;
    leaving.reserve(2 * pieces_.size());
    for (int piece = 0; piece < int(pieces_.size()); ++piece) {
        const auto& [wall, ends, joints] = pieces_[size_t(piece)];
        const Exact along = Exact(ends[1]) - Exact(ends[0]);
        // Each piece leaves both of its joints, once in each direction. The two ways differ in the
        // last bit only, which is how `^ 1` below turns one around.
        leaving.push_back({size_t(joints[0]), joints[1], 2 * piece, TurnOf(along)});
        leaving.push_back({size_t(joints[1]), joints[0], 2 * piece + 1, TurnOf(-along)});
    }
    const auto begins = Group(leaving, joints_.size());

    next_.assign(2 * pieces_.size(), -1);
    isWalked_.assign(2 * pieces_.size(), false);
    std::vector<Way> backwards;
    for (size_t joint = 0; joint < joints_.size(); ++joint) {
        const auto begin = leaving.begin() + long(begins[joint]);
        auto end = begin;  // of walls in one place only the first counts
        // Entries are still in the order of the pieces here, so both joints keep the same one of
        // several pieces between them. The ways of the others are never linked or walked.
        for (auto each = begin; each != leaving.begin() + long(begins[joint + 1]); ++each)
            if (std::none_of(begin, end, [&](const Leaving& other) { return other.to == each->to; })) *end++ = *each;
        std::sort(begin, end, [](const Leaving& a, const Leaving& b) { return a.turn < b.turn; });
        for (auto each = begin; each != end; ++each) {
            const Way arriving = each->way ^ 1;
            // Whoever arrives goes on by the next direction in growing order, and after the last
            // by the first. At a free end that is the way back. Each arriving way gets a different
            // successor, so a walk returns to where it began.
            next_[size_t(arriving)] = (each + 1 == end ? begin : each + 1)->way;
            (arriving % 2 ? backwards : order_).push_back(arriving);
        }
    }
    order_.insert(order_.end(), backwards.begin(), backwards.end());
}

// Walks from `first` until it comes up again. The list works as a stack: a piece walked there and
// straight back removes itself, and then so does the one before it, until a whole dead branch is
// gone. The loop after it does the same for a branch that holds the beginning of the walk.
RoomShape WallLoops::Follow(Way first) {
    std::vector<Way> ways;
    Way way = first;
    do {
        isWalked_[size_t(way)] = true;
        way = next_[size_t(way)];
        // There and back again along one that ends freely.
        if (!ways.empty() && PieceOf(ways.back()) == PieceOf(way)) ways.pop_back();
        else ways.push_back(way);
    } while (way != first);
    auto begin = ways.begin(), end = ways.end();
    while (end - begin > 1 && PieceOf(*begin) == PieceOf(*(end - 1))) ++begin, --end;

    RoomShape loop;
    // What is left of walls that enclose nothing. Find skips the empty shape.
    if (end - begin < 3) return loop;
    const size_t count = size_t(end - begin);
    loop.shape.reserve(count), loop.walls.reserve(count), loop.wallSides.reserve(count);
    for (auto each = begin; each != end; ++each) {
        const Piece& piece = pieces_[size_t(PieceOf(*each))];
        const bool isBackwards = *each % 2;
        const auto& wall = walls_[size_t(piece.wall)];
        // The point where the way begins, so each corner appears once.
        loop.shape.push_back(piece.ends[isBackwards]);
        loop.walls.push_back(wall);
        // The loop's inside lies to the right of the way, while the front face is to the left of
        // the wall's own direction. A wall walked forwards therefore shows its back.
        loop.wallSides.push_back(isBackwards ? wall->Front() : wall->Back());
    }
    return loop;
}

std::vector<RoomShape> WallLoops::Find() {
    std::vector<RoomShape> loops, outer;
    for (const Way way : order_) {
        if (isWalked_[size_t(way)]) continue;
        RoomShape loop = Follow(way);
        if (loop.shape.empty()) continue;
        (SignedArea(loop.shape) > 0 ? outer : loops).push_back(std::move(loop));
    }
    // A single outline has no other group around it.
    if (outer.size() > 1) PlaceIslands(loops, std::move(outer));
    return loops;
}

// Each group of walls has one outer loop. It is an island of the smallest loop around it.
void WallLoops::PlaceIslands(std::vector<RoomShape>& loops, std::vector<RoomShape> outer) const {
    struct Extent {
        Vec2 min, max;
        double area;
    };
    std::vector<Extent> extents;
    for (const RoomShape& loop : loops) {
        // Inner loops have a negative signed area; the minus makes it comparable with that of the
        // outlines. Both are twice the real area.
        Extent extent{loop.shape[0], loop.shape[0], -SignedArea(loop.shape)};
        for (const Vec2 point : loop.shape)
            extent.min = glm::min(extent.min, point), extent.max = glm::max(extent.max, point);
        extents.push_back(extent);
    }
    for (RoomShape& island : outer) {
        // One corner stands for the whole island, as groups of walls that were cut at their
        // crossings don't cross each other.
        const Vec2 point = island.shape[0];
        const double area = SignedArea(island.shape);
        int around = -1;
        for (int i = 0; i < int(loops.size()); ++i) {
            const Extent& extent = extents[size_t(i)];
            // The cheap test with the box comes before the one with the polygon.
            if (point.x <= extent.min.x || point.y <= extent.min.y || point.x >= extent.max.x ||
                point.y >= extent.max.y)
                continue;
            // A loop no larger than the island can't surround it; this also rules out the inner
            // loop of a single room, which has the area of its own outline. Of loops with 100 and
            // 40 around an island, 40 is kept.
            if (extent.area <= area || (around >= 0 && extent.area >= extents[size_t(around)].area)) continue;
            if (VectorUtils::PolygonContainsPoint(loops[size_t(i)].shape, point)) around = i;
        }
        // An outline with nothing around it is dropped; its inner loops stay in the result.
        if (around >= 0) loops[size_t(around)].islands.push_back(std::move(island));
    }
}

}  // namespace document
