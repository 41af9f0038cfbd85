#include "app/editor/walls/WallJoint.h"

#include <algorithm>
#include <tuple>

namespace app {

namespace {

constexpr float kSameHeight = .001f;
// Corners that reach farther from the joint than so many halves of the thicker wall are cut off.
constexpr float kLongestPoint = 4, kLongestStep = 2;

// Counter-clockwise, above 0 and up to a whole turn.
float TurnFrom(Vec2 from, Vec2 to) {
    const float angle = std::atan2(from.x * to.y - from.y * to.x, glm::dot(from, to));
    return angle > 1e-4f ? angle : angle + 2 * kPi;
}

Vec2 Turned(Vec2 point, float cos, float sin) { return {point.x * cos - point.y * sin, point.x * sin + point.y * cos}; }

std::vector<WallEnd> Mirrored(std::vector<WallEnd> joint) {
    for (WallEnd& end : joint) end.away.y = -end.away.y;
    return joint;
}

struct LeftCorner {
    std::vector<Vec2> points;  // from the joint outwards; the last one is where the left face begins
    float turn = 2 * kPi;
    bool isAgainstPassing = false;
};

// Where the left face of `a` meets the right one of `b`, along `a`. Not for parallel ones.
float Meeting(float halfOfA, float halfOfB, float turn) {
    return (halfOfB + halfOfA * std::cos(turn)) / std::sin(turn);
}

// For the first wall of the joint.
LeftCorner CutLeft(const std::vector<WallEnd>& joint) {
    const WallEnd& wall = joint[0];
    LeftCorner result{.points = {{0, wall.half}}};
    if (joint.size() == 1) return result;
    size_t nextIndex = 0;
    for (size_t i = 1; i < joint.size(); i++) {
        const float turn = TurnFrom(wall.away, joint[i].away), nearer = nextIndex ? result.turn - turn : 1;
        // Of two that lie upon each other the larger one counts.
        const bool isLarger = std::abs(nearer) < 1e-4f &&
                              std::tuple(joint[i].half, joint[i].height, joint[i].passes) >
                                  std::tuple(joint[nextIndex].half, joint[nextIndex].height, joint[nextIndex].passes);
        if (nearer >= 1e-4f || isLarger) nextIndex = i, result.turn = turn;
    }
    const WallEnd& next = joint[nextIndex];
    result.isAgainstPassing = next.passes;

    const float cos = std::cos(result.turn), sin = std::sin(result.turn), thicker = std::max(wall.half, next.half);
    const bool isHigher = !next.passes && next.height > wall.height + kSameHeight;
    // Where the facing side of a higher wall begins, which is cut as if this one weren't there.
    const Vec2 edge = isHigher ? Turned(CutWallEnd(joint, nextIndex).points.front(), cos, sin) : Vec2(0);
    const bool isParallel = std::abs(sin) < 1e-4f;
    const Vec2 corner = isParallel ? Vec2(0) : Vec2(Meeting(wall.half, next.half, result.turn), wall.half);
    const float reach = glm::length(corner);

    // Nearly in one line, but of different thickness: the faces would meet far away. The thicker wall ends square and
    // the other one against it.
    if (cos < 0 && (isParallel || reach > kLongestStep * thicker)) {
        if (isHigher) {
            if (std::abs(edge.y - wall.half) < 1e-3f)
                result.points = {{edge.x, wall.half}};  // not one face upon the other
        } else if (next.passes) {
            result.points = {{std::max(corner.x, 0.f), wall.half}};
        } else if (wall.half < next.half) {
            result.points = {{-wall.half * sin / cos, wall.half}};
        }
        return result;
    }
    if (isParallel) return result;  // one upon the other
    if (result.turn > 1.5f * kPi && reach > kLongestPoint * thicker) {
        if (isHigher || next.passes) return result;
        // The point of a sharp corner is cut off square.
        const Vec2 way = corner / reach, cut = way * (kLongestPoint * thicker);
        result.points = {cut, {cut.x + (cut.y - wall.half) / way.x * way.y, wall.half}};
        return result;
    }
    result.points = {corner};
    const Vec2 along(cos, sin);
    if (isHigher && glm::dot(corner, along) < glm::dot(edge, along) - 1e-5f)
        result.points.insert(result.points.begin(), edge);
    return result;
}

// Of two cuts that cross on one side of the middle line, because the wall is shorter than its corners, only what lies
// between the middle and the crossing is left. Each is given from the middle outwards.
void EndWhereTheyCross(std::vector<Vec2>& a, std::vector<Vec2>& b) {
    const auto cross = [](Vec2 v, Vec2 w) { return v.x * w.y - v.y * w.x; };
    for (size_t i = 1; i < a.size(); i++)
        for (size_t j = 1; j < b.size(); j++) {
            const Vec2 wayA = a[i] - a[i - 1], wayB = b[j] - b[j - 1], between = b[j - 1] - a[i - 1];
            const float area = cross(wayA, wayB), atA = cross(between, wayB) / area, atB = cross(between, wayA) / area;
            if (area == 0 || atA < 0 || atA > 1 || atB < 0 || atB > 1) continue;
            const Vec2 crossing = a[i - 1] + wayA * atA;
            a.resize(i), b.resize(j);
            a.push_back(crossing), b.push_back(crossing);
            return;
        }
}

// Splits a cut where it crosses the wall's middle line: both halves run from there outwards.
std::pair<std::vector<Vec2>, std::vector<Vec2>> Halves(const std::vector<Vec2>& cut) {
    std::vector<Vec2> below, above;
    for (const Vec2 point : cut) (point.y < 0 ? below : above).push_back(point);
    const Vec2 a = below.back(), b = above.front();
    if (b.y > 0) above.insert(above.begin(), a + (b - a) * (-a.y / (b.y - a.y)));
    below.push_back(above.front());
    std::reverse(below.begin(), below.end());
    return {below, above};
}

}  // namespace

CutEnd CutWallEnd(const std::vector<WallEnd>& joint, size_t which) {
    std::vector<WallEnd> ends = joint;
    std::swap(ends[0], ends[which]);
    std::erase_if(ends, [height = ends[0].height - kSameHeight](const WallEnd& end) { return end.height < height; });
    const LeftCorner left = CutLeft(ends), right = CutLeft(Mirrored(ends));
    CutEnd result{.rightTurn = ToDegrees(right.turn), .leftTurn = ToDegrees(left.turn)};
    for (auto point = right.points.rbegin(); point != right.points.rend(); ++point)
        result.points.emplace_back(point->x, -point->y);
    // A wall that ends on the side of another one stops at its face.
    const bool isOnSide =
        left.isAgainstPassing && right.isAgainstPassing && std::abs(left.turn + right.turn - kPi) < 1e-3f;
    if (!isOnSide) result.points.emplace_back(0, 0);
    result.points.insert(result.points.end(), left.points.begin(), left.points.end());
    return result;
}

WallFootprint::WallFootprint(float length, const std::vector<WallEnd>& atStart, const std::vector<WallEnd>& atEnd) {
    const CutEnd first = CutWallEnd(atStart, 0), last = CutWallEnd(atEnd, 0);
    std::vector<Vec2> startPoints, endPoints;  // both from back to front
    for (const Vec2 point : first.points) startPoints.emplace_back(point.x - length / 2, point.y);
    for (const Vec2 point : last.points) endPoints.emplace_back(length / 2 - point.x, -point.y);
    std::reverse(endPoints.begin(), endPoints.end());

    front = {startPoints.back().x, endPoints.back().x}, back = {startPoints.front().x, endPoints.front().x};
    if (front.from > front.to || back.from > back.to) {
        auto [startBack, startFront] = Halves(startPoints);
        auto [endBack, endFront] = Halves(endPoints);
        EndWhereTheyCross(startBack, endBack);
        EndWhereTheyCross(startFront, endFront);
        const auto join = [](std::vector<Vec2>& points, const std::vector<Vec2>& below,
                             const std::vector<Vec2>& above) {
            points.assign(below.rbegin(), below.rend());
            points.insert(points.end(), above.begin() + 1, above.end());
        };
        join(startPoints, startBack, startFront);
        join(endPoints, endBack, endFront);
    }
    for (const Vec2 point : startPoints) start.emplace_back(point);
    for (auto point = endPoints.rbegin(); point != endPoints.rend(); ++point) end.emplace_back(*point);
    frontStartTurn = first.leftTurn, backStartTurn = first.rightTurn;
    frontEndTurn = last.rightTurn, backEndTurn = last.leftTurn;
}

std::vector<FootprintPoint> WallFootprint::Outline() const {
    std::vector<FootprintPoint> outline = start;
    // Of a very short wall both cuts may end in one point.
    for (const FootprintPoint point : end)
        if (point != outline.back() && point != outline.front()) outline.push_back(point);
    return outline;
}

}  // namespace app
