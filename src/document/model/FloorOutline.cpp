/*
 * Moves each side of a room's outline by half its wall's thickness and keeps what is left as
 * corners, each paired with the number of the outline edge that goes on from it. Edges does the
 * moving over a time from 0 to 1 and drops sides whose length runs out on the way. The
 * FloorOutline constructor takes the corners at time 1, cuts off loops, lifts corners out of
 * walls, drops needless ones and empties a result that is too small. Throughout, corners_ and
 * edges_ must change together.
 */
#include "document/model/FloorOutline.h"

#include <algorithm>
#include <optional>

namespace document {

namespace {

using Exact = glm::dvec2;

constexpr double kNone = 1e-5;        // metres
constexpr double kLeastFloor = 1e-3;  // square metres
// Sines of angles.
constexpr double kInLine = 1e-5, kNearlyInLine = .09;

double Cross(Exact a, Exact b) { return a.x * b.y - a.y * b.x; }

// A line that goes from the middle of its wall to its face while time goes from 0 to 1.
struct Edge {
    size_t number;
    Exact start, along, way;

    Exact At(double time) const { return start + way * time; }
    double Depth() const { return glm::length(way); }
};

bool AreParallel(const Edge& a, const Edge& b) { return std::abs(Cross(a.along, b.along)) < kInLine; }

// The lines must not be parallel, as the divisor is the sine of the angle between them. Shrink
// calls DropParallel before it measures lengths for that reason.
Exact Meeting(const Edge& a, const Edge& b, double time) {
    return a.At(time) + a.along * (Cross(b.At(time) - a.At(time), b.along) / Cross(a.along, b.along));
}

class Edges {
public:
    Edges(const std::vector<Vec2>& outline, const std::vector<float>& depths) {
        const size_t count = outline.size();
        for (size_t i = 0; i < count; i++) {
            const Exact from = outline[i], way = Exact(outline[(i + 1) % count]) - from;
            if (glm::length(way) < kNone) continue;
            const Exact along = way / glm::length(way);
            // Turned a quarter to the right, which is inwards on a clockwise outline: along (1, 0)
            // with a depth of .2 gives the way (0, -.1).
            edges_.push_back({i, from, along, Exact(along.y, -along.x) * double(depths[i % depths.size()]) / 2.});
        }
        for (size_t i = 0; i < edges_.size() && edges_.size() > 2; i++) AddStep(i);
    }

    // Niches close one after another, until all walls stand where they are.
    void Shrink() {
        while (edges_.size() > 2) {
            if (DropParallel()) continue;
            size_t next = edges_.size();
            double earliest = 1;
            for (size_t i = 0; i < edges_.size(); i++) {
                const double now = LengthOf(i, time_), last = LengthOf(i, 1);
                if (last > kNone || IsStep(i)) continue;
                // Corners move evenly, so a length changes linearly and its end follows by
                // proportion. A niche .1 wide between walls .2 thick has now = .1 and last = -.1
                // at time 0, so it closes at .5.
                const double end = now <= kNone ? time_ : time_ + (1 - time_) * now / (now - last);
                if (next == edges_.size() || end < earliest) next = i, earliest = end;
            }
            // No side closes any more, and DropParallel has just found no parallel neighbours, so
            // Corner can be worked out for each edge.
            if (next == edges_.size()) return;
            time_ = std::max(time_, earliest);
            edges_.erase(edges_.begin() + long(next));
        }
        edges_.clear();
    }

    size_t Count() const { return edges_.size(); }
    Exact Corner(size_t i, double time) const { return Meeting(Before(i), edges_[i], time); }
    size_t Number(size_t i) const { return edges_[i].number; }

private:
    const Edge& Before(size_t i) const { return edges_[(i + edges_.size() - 1) % edges_.size()]; }
    const Edge& After(size_t i) const { return edges_[(i + 1) % edges_.size()]; }
    double LengthOf(size_t i, double time) const {
        return glm::dot(Meeting(edges_[i], After(i), time) - Corner(i, time), edges_[i].along);
    }

    // Between two edges that run the same way: it may as well run back.
    bool IsStep(size_t i) const {
        return AreParallel(Before(i), After(i)) && glm::dot(Before(i).along, After(i).along) > 0;
    }

    // Where a wall goes on in its line with another thickness, the floor has a step.
    void AddStep(size_t i) {
        const Edge before = Before(i), &edge = edges_[i];
        const double sine = std::abs(Cross(before.along, edge.along)), change = edge.Depth() - before.Depth();
        if (glm::dot(before.along, edge.along) <= 0 || std::abs(change) < kNone || sine > kNearlyInLine) return;
        const Exact inwards = Exact(edge.along.y, -edge.along.x) * (change < 0 ? -1. : 1.);
        // The step stands still, since its way is zero, and shares the number of the edge after
        // it. From a wall .2 thick to one of .3 it points inwards and is .05 long; from .3 to .2
        // it points outwards.
        edges_.insert(edges_.begin() + long(i), {edge.number, edge.start, inwards, Exact(0)});
    }

    // Of two that have come to lie in one line only one is left: the one that reaches further, when they run against
    // each other.
    bool DropParallel() {
        for (size_t i = 0; i < edges_.size(); i++) {
            const Edge &before = Before(i), &edge = edges_[i];
            if (!AreParallel(before, edge)) continue;
            const size_t first = (i + edges_.size() - 1) % edges_.size();
            bool isFirst = false;
            if (glm::dot(before.along, edge.along) < 0 && edges_.size() > 3 && !AreParallel(Before(first), before) &&
                !AreParallel(edge, After(i))) {
                const Exact from = Meeting(Before(first), before, time_), to = Meeting(edge, After(i), time_);
                // The end of the second lies behind the start of the first when the second reaches
                // further: 2 m out and 3 m back gives -1, so the first is dropped.
                isFirst = glm::dot(to - from, before.along) < 0;
            }
            edges_.erase(edges_.begin() + long(isFirst ? first : i));
            return true;
        }
        return false;
    }

    std::vector<Edge> edges_;
    double time_ = 0;
};

double SignedArea(const std::vector<Vec2>& points) {
    double area = 0;
    for (size_t i = 0; i < points.size(); i++) area += Cross(points[i], points[(i + 1) % points.size()]);
    return area / 2;
}

// Where two edges cross between their ends.
std::optional<Vec2> Crossing(Exact a, Exact b, Exact c, Exact d) {
    const double area = Cross(b - a, d - c);
    if (std::abs(area) < 1e-9) return {};
    const double atFirst = Cross(c - a, d - c) / area, atSecond = Cross(c - a, b - a) / area;
    // A crossing this close to an end is only a touch, so a corner that rests on another edge does
    // not cut the floor.
    const auto isWithin = [](double share, double length) {
        return share * length > kNone && (1 - share) * length > kNone;
    };
    if (!isWithin(atFirst, glm::distance(a, b)) || !isWithin(atSecond, glm::distance(c, d))) return {};
    return Vec2(a + (b - a) * atFirst);
}

}  // namespace

std::vector<float> DepthsOf(const std::vector<Ref<Wall>>& walls) {
    std::vector<float> depths;
    for (const auto& wall : walls) depths.push_back(wall->Depth());
    return depths;
}

FloorOutline::FloorOutline(const std::vector<Vec2>& outline, const std::vector<float>& depths) {
    if (outline.size() < 3 || depths.empty()) return;
    Edges edges(outline, depths);
    edges.Shrink();
    for (size_t i = 0; i < edges.Count(); i++)
        corners_.emplace_back(edges.Corner(i, 1)), edges_.push_back(edges.Number(i));
    const bool isClockwise = SignedArea(outline) < 0;
    // Both parts of a cut have fewer corners than the whole, so this comes to an end.
    while (IsCutInTwo(isClockwise)) {
    }
    if (isClockwise && corners_.size() > 4)
        for (size_t i = 0; i < outline.size(); i++)
            while (LeaveOutWall(i, outline, depths[i % depths.size()])) {
            }
    // Backwards, so that erasing a corner does not shift those still to be looked at.
    for (size_t i = corners_.size(); i-- > 0;)
        if (IsOnTheWay(i)) corners_.erase(corners_.begin() + long(i)), edges_.erase(edges_.begin() + long(i));
    // The sign makes the area positive for the outline's own direction, so a floor turned inside
    // out comes out negative and is emptied too.
    if (SignedArea(corners_) * (isClockwise ? -1 : 1) < kLeastFloor) corners_.clear(), edges_.clear();
}

// At right angles: what lies between its ends and its faces is no floor. One such place after the other.
bool FloorOutline::LeaveOutWall(size_t number, const std::vector<Vec2>& outline, float depth) {
    const size_t corners = corners_.size();
    const Exact from = outline[number], way = Exact(outline[(number + 1) % outline.size()]) - from;
    const double length = glm::length(way), face = depth / 2.;
    if (std::min(std::abs(way.x), std::abs(way.y)) >= kNone || length < kNone) return false;
    const Exact along = way / length, inwards(along.y, -along.x);
    const auto place = [&](size_t corner) {
        const Exact there = Exact(corners_[corner % corners]) - from;
        return Exact(glm::dot(there, along), glm::dot(there, inwards));
    };
    constexpr double kWithin = 1e-4;
    const auto isWithin = [&](size_t corner) {
        const Exact there = place(corner);
        return there.x > kWithin && there.x < length - kWithin && std::abs(there.y) < face - kWithin;
    };
    for (size_t first = 0; first < corners; first++) {
        // Those within it are one after another; the ways to and from them cross its face.
        if (!isWithin(first) || isWithin(first + corners - 1)) continue;
        size_t last = first;
        while (isWithin(last + 1)) last++;
        const auto isSquare = [&](Exact outside, Exact inside) {
            return outside.y > face - kWithin && std::abs(outside.x - inside.x) < kWithin;
        };
        if (!isSquare(place(first + corners - 1), place(first)) || !isSquare(place(last + 1), place(last))) continue;
        const auto onFace = [&](size_t corner) { return Vec2(from + along * place(corner).x + inwards * face); };
        // The ring now starts at the moved corners: for a wall .3 thick, one that lay .1 from its
        // middle goes out to .15. The side between the two is the wall's own face and gets its
        // number; the side that leaves the second keeps its edge.
        std::vector<Vec2> left{onFace(first), onFace(last)};
        std::vector<size_t> edges{number, edges_[last % corners]};
        for (size_t i = last + 1; i < first + corners; i++)
            left.push_back(corners_[i % corners]), edges.push_back(edges_[i % corners]);
        corners_ = std::move(left), edges_ = std::move(edges);
        return true;
    }
    return false;
}

// From the corner before it to the next one.
bool FloorOutline::IsOnTheWay(size_t corner) const {
    const size_t count = corners_.size();
    const Exact before = corners_[(corner + count - 1) % count], here = corners_[corner],
                after = corners_[(corner + 1) % count];
    const double way = glm::distance(before, after);
    // The cross product divided by the way is the distance from the line between the neighbours.
    // Multiplying kNone instead avoids a division by zero when the neighbours coincide.
    return glm::distance(here, after) < kNone || std::abs(Cross(here - before, after - before)) < kNone * way;
}

// A room that is narrower in its middle than its walls falls apart; what is then turned inside out lies within walls.
bool FloorOutline::IsCutInTwo(bool isClockwise) {
    const size_t count = corners_.size();
    // The second edge starts two further on, as neighbours share a corner. The last condition
    // leaves out the first and last edges together, which are neighbours too.
    for (size_t i = 0; i < count; i++)
        for (size_t j = i + 2; j < count && j + 1 < count + i; j++) {
            const auto point = Crossing(corners_[i], corners_[i + 1], corners_[j], corners_[(j + 1) % count]);
            if (!point) continue;
            // The inner part is the crossing and corners i + 1 to j; the rest gets the crossing
            // after i. With i = 1 and j = 3 of six corners, that makes 3 and 5.
            const auto cut = [&](auto& list, auto first, auto second) {
                auto inner = list;
                inner.assign(list.begin() + long(i), list.begin() + long(j) + 1), inner[0] = first;
                list.erase(list.begin() + long(i) + 1, list.begin() + long(j) + 1);
                list.insert(list.begin() + long(i) + 1, second);
                return inner;
            };
            auto inner = cut(corners_, *point, *point);
            auto innerEdges = cut(edges_, edges_[i], edges_[j]);
            const double sign = isClockwise ? -1 : 1;
            // Areas are compared with their sign, so a loop turned inside out loses to one that is
            // not, however large it is.
            if (SignedArea(inner) * sign > SignedArea(corners_) * sign) corners_ = inner, edges_ = innerEdges;
            return true;
        }
    return false;
}

}  // namespace document
