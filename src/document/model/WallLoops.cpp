#include "document/model/WallLoops.h"

#include <algorithm>
#include <cmath>
#include <set>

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

uint64_t Cell(int64_t x, int64_t y) { return uint64_t(x) << 32 ^ uint64_t(uint32_t(y)); }
int64_t Whole(double value) { return int64_t(std::floor(value)); }

}  // namespace

WallLoops::WallLoops(const std::vector<Ref<Wall>>& walls, bool cutsWalls) : walls_(walls), cuts_(walls.size()) {
    if (cutsWalls) FindCrossings();
    for (int wall = 0; wall < int(walls.size()); ++wall) AddPieces(wall);
    LinkWays();
}

// Only walls that share a square of the plan are compared.
void WallLoops::FindCrossings() {
    double length = 0;
    for (const auto& wall : walls_) length += wall->Length();
    const double size = std::max(1., length / double(std::max<size_t>(1, walls_.size())));

    std::vector<std::pair<uint64_t, int>> squares;
    for (int wall = 0; wall < int(walls_.size()); ++wall) {
        Exact a = walls_[size_t(wall)]->Start(), b = walls_[size_t(wall)]->End();
        if (!std::isfinite(a.x + a.y + b.x + b.y)) continue;
        if (a.x > b.x) std::swap(a, b);
        const double slope = b.x - a.x > kTolerance ? (b.y - a.y) / (b.x - a.x) : 0;
        for (int64_t x = Whole((a.x - kTolerance) / size); x <= Whole((b.x + kTolerance) / size); ++x) {
            // The part of the wall between this column's edges.
            double low = a.y, high = b.y;
            if (slope != 0) {
                low = a.y + slope * (std::clamp(double(x) * size, a.x, b.x) - a.x);
                high = a.y + slope * (std::clamp(double(x + 1) * size, a.x, b.x) - a.x);
            }
            if (low > high) std::swap(low, high);
            for (int64_t y = Whole((low - 2 * kTolerance) / size); y <= Whole((high + 2 * kTolerance) / size); ++y)
                squares.emplace_back(Cell(x, y), wall);
        }
    }
    std::sort(squares.begin(), squares.end());
    for (size_t i = 0; i < squares.size(); ++i)
        for (size_t j = i + 1; j < squares.size() && squares[j].first == squares[i].first; ++j)
            Cross(squares[i].second, squares[j].second);
}

void WallLoops::Cross(int a, int b) {
    const Exact a1 = walls_[size_t(a)]->Start(), b1 = walls_[size_t(b)]->Start();
    const Exact alongA = Exact(walls_[size_t(a)]->End()) - a1, alongB = Exact(walls_[size_t(b)]->End()) - b1;
    const double lengthA = glm::length(alongA), lengthB = glm::length(alongB), area = Product(alongA, alongB);
    if (lengthA < kTolerance || lengthB < kTolerance) return;
    const auto isWithin = [](double distance, double length, double margin) {
        return distance > margin && distance < length - margin;
    };
    if (std::abs(area) > 1e-6 * lengthA * lengthB) {
        const double onA = Product(b1 - a1, alongB) / area * lengthA, onB = Product(b1 - a1, alongA) / area * lengthB;
        if (!isWithin(onA, lengthA, -kTolerance) || !isWithin(onB, lengthB, -kTolerance)) return;
        const Vec2 point(a1 + alongA * (onA / lengthA));
        if (isWithin(onA, lengthA, kTolerance)) Cut(a, point);
        if (isWithin(onB, lengthB, kTolerance)) Cut(b, point);
        return;
    }
    // In line: each is cut where the other ends.
    for (const auto& [wall, other] : {std::pair(a, b), std::pair(b, a)}) {
        const Exact start = walls_[size_t(wall)]->Start(), along = Exact(walls_[size_t(wall)]->End()) - start;
        const double length = glm::length(along);
        for (const Vec2 end : {walls_[size_t(other)]->Start(), walls_[size_t(other)]->End()}) {
            const Exact way = Exact(end) - start;
            if (std::abs(Product(along, way)) / length < kTolerance && isWithin(glm::dot(along, way) / length, length, kTolerance))
                Cut(wall, end);
        }
    }
}

void WallLoops::Cut(int wall, Vec2 point) { cuts_[size_t(wall)].push_back(point); }

int WallLoops::JointAt(Vec2 point) {
    constexpr double kCell = 0.01;
    int found = -1;
    for (int64_t x = Whole((point.x - kTolerance) / kCell); x <= Whole((point.x + kTolerance) / kCell); ++x)
        for (int64_t y = Whole((point.y - kTolerance) / kCell); y <= Whole((point.y + kTolerance) / kCell); ++y)
            if (const auto near = jointsNear_.find(Cell(x, y)); near != jointsNear_.end())
                for (const int joint : near->second)
                    if ((found < 0 || joint < found) && VectorUtils::Equal(joints_[size_t(joint)], point)) found = joint;
    if (found >= 0) return found;
    joints_.push_back(point);
    jointsNear_[Cell(Whole(point.x / kCell), Whole(point.y / kCell))].push_back(int(joints_.size()) - 1);
    return int(joints_.size()) - 1;
}

void WallLoops::AddPieces(int wall) {
    const Vec2 start = walls_[size_t(wall)]->Start(), end = walls_[size_t(wall)]->End();
    if (!std::isfinite(start.x + start.y + end.x + end.y)) return;
    auto& points = cuts_[size_t(wall)];
    std::sort(points.begin(), points.end(),
              [&](Vec2 a, Vec2 b) { return glm::distance(start, a) < glm::distance(start, b); });
    points.push_back(end);
    Vec2 from = start;
    int joint = JointAt(from);
    for (const Vec2 to : points) {
        const int nextJoint = JointAt(to);
        if (nextJoint == joint) continue;
        pieces_.push_back({wall, {from, to}, {joint, nextJoint}});
        from = to;
        joint = nextJoint;
    }
}

void WallLoops::LinkWays() {
    std::vector<std::vector<std::pair<double, Way>>> leaving(joints_.size());  // by angle
    std::set<std::pair<int, int>> joined;
    for (int piece = 0; piece < int(pieces_.size()); ++piece) {
        const auto& [wall, ends, joints] = pieces_[size_t(piece)];
        if (!joined.insert(std::minmax(joints[0], joints[1])).second) continue;  // two walls in one place
        const Exact along = Exact(ends[1]) - Exact(ends[0]);
        leaving[size_t(joints[0])].emplace_back(std::atan2(along.y, along.x), 2 * piece);
        leaving[size_t(joints[1])].emplace_back(std::atan2(-along.y, -along.x), 2 * piece + 1);
    }
    next_.assign(2 * pieces_.size(), -1);
    isWalked_.assign(2 * pieces_.size(), false);
    std::vector<Way> backwards;
    for (auto& ways : leaving) {
        std::sort(ways.begin(), ways.end());
        for (size_t i = 0; i < ways.size(); ++i) {
            const Way arriving = ways[i].second ^ 1;
            next_[size_t(arriving)] = ways[(i + 1) % ways.size()].second;
            (arriving % 2 ? backwards : order_).push_back(arriving);
        }
    }
    order_.insert(order_.end(), backwards.begin(), backwards.end());
}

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
    if (end - begin < 3) return loop;
    for (auto each = begin; each != end; ++each) {
        const Piece& piece = pieces_[size_t(PieceOf(*each))];
        const bool isBackwards = *each % 2;
        const auto& wall = walls_[size_t(piece.wall)];
        loop.shape.push_back(piece.ends[isBackwards]);
        loop.walls.push_back(wall);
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
        Extent extent{loop.shape[0], loop.shape[0], -SignedArea(loop.shape)};
        for (const Vec2 point : loop.shape) extent.min = glm::min(extent.min, point), extent.max = glm::max(extent.max, point);
        extents.push_back(extent);
    }
    for (RoomShape& island : outer) {
        const Vec2 point = island.shape[0];
        const double area = SignedArea(island.shape);
        int around = -1;
        for (int i = 0; i < int(loops.size()); ++i) {
            const Extent& extent = extents[size_t(i)];
            if (point.x <= extent.min.x || point.y <= extent.min.y || point.x >= extent.max.x || point.y >= extent.max.y) continue;
            if (extent.area <= area || (around >= 0 && extent.area >= extents[size_t(around)].area)) continue;
            if (VectorUtils::PolygonContainsPoint(loops[size_t(i)].shape, point)) around = i;
        }
        if (around >= 0) loops[size_t(around)].islands.push_back(std::move(island));
    }
}

}  // namespace document
