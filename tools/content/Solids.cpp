/*
 * Builds bodies from stacked outlines. RoundedBox, Loft and Tube each compute a list of outlines,
 * and Skin joins every outline to the next with quads and closes the ends with caps. All outlines
 * of a body need the same number of points, and they must follow each other upwards if their
 * points turn from x towards z, or the faces look inward. Outlines may shrink to a point or
 * coincide, since triangles without area are left out.
 */
#include <algorithm>

#include "content/Shape.h"

namespace content {

namespace {

// One closed outline of a skin. Its points turn from x towards z.
using Outline = std::vector<Vec3>;

// The cross product is twice as long as the triangle's area, and comparing its square saves the
// root. This drops the empty triangles that arise where RoundedBox shrinks a corner's arc to one
// point; the points themselves stay in the shape.
void AddTriangle(Shape& shape, uint32_t a, uint32_t b, uint32_t c) {
    const Vec3 area = glm::cross(shape.points[b] - shape.points[a], shape.points[c] - shape.points[a]);
    if (glm::dot(area, area) > 1e-9f) shape.triangles.insert(shape.triangles.end(), {a, b, c});
}

void AddQuad(Shape& shape, uint32_t a, uint32_t b, uint32_t c, uint32_t d) {
    AddTriangle(shape, a, b, c);
    AddTriangle(shape, a, c, d);
}

// Closes an outline with a strip between its two halves, which suits long ones, also after bending.
void AddCap(Shape& shape, uint32_t first, uint32_t count, bool isEnd) {
    // The plain order faces out at the start of a skin, so the other end needs it reversed.
    const auto add = [&](uint32_t a, uint32_t b, uint32_t c) {
        if (isEnd) std::swap(b, c);
        AddTriangle(shape, first + a, first + b, first + c);
    };
    // Six points give (0, 1, 5), (1, 4, 5), (1, 2, 4) and (2, 3, 4). With an odd count the last
    // round adds just one triangle.
    for (uint32_t low = 0, high = count - 1; low + 1 < high; low++, high--) {
        add(low, low + 1, high);
        if (low + 1 < high - 1) add(low + 1, high - 1, high);
    }
}

Shape Skin(const std::vector<Outline>& outlines, bool capStart, bool capEnd, bool isClosed = false) {
    Shape shape;
    const auto count = uint32_t(outlines.front().size()), rows = uint32_t(outlines.size());
    for (const Outline& outline : outlines) shape.points.insert(shape.points.end(), outline.begin(), outline.end());
    // A closed skin has one more band, from the last outline back to the first, which is why above
    // wraps around. It gets no caps, even if the caller asks for them.
    for (uint32_t row = 0; row + (isClosed ? 0 : 1) < rows; row++)
        for (uint32_t i = 0; i < count; i++) {
            const uint32_t next = (i + 1) % count, below = row * count, above = (row + 1) % rows * count;
            AddQuad(shape, below + i, above + i, above + next, below + next);
        }
    if (!isClosed && capStart) AddCap(shape, 0, count, false);
    if (!isClosed && capEnd) AddCap(shape, (rows - 1) * count, count, true);
    return shape;
}

// The curve passes through b at t = 0 and c at t = 1. The outer two only set the slopes there, (c
// - a) / 2 and (d - b) / 2, so neighbouring spans meet without a kink.
Vec3 Smoothly(Vec3 a, Vec3 b, Vec3 c, Vec3 d, float t) {  // from b to c
    return b + (c - a + (2.f * a - 5.f * b + 4.f * c - d + (3.f * (b - c) + d - a) * t) * t) * (t * .5f);
}

}  // namespace

Shape RoundedBox(Vec3 size, float radius, int steps, glm::ivec3 cuts) {
    radius = std::clamp(radius, 0.f, std::min({size.x, size.y, size.z}) / 2);
    // A tiny radius counts as a sharp corner, and without steps each corner is a single point
    // instead of several that coincide.
    if (radius < 0.01f) radius = 0, steps = 0;
    const Vec2 core(size.x / 2 - radius, size.z / 2 - radius);
    const Vec2 corners[] = {{1, 1}, {-1, 1}, {-1, -1}, {1, -1}};
    const int start = size.x >= size.z ? 0 : 1;  // a cap is a strip along the longer side
    const auto outline = [&](float y, float inset) {
        Outline points;
        for (int side = start; side < start + 4; side++) {
            const Vec2 center = corners[side % 4] * core, next = corners[(side + 1) % 4] * core;
            const auto at = [&](Vec2 around, float degrees) {
                const Vec2 p =
                    around + (radius - inset) * Vec2(std::cos(ToRadians(degrees)), std::sin(ToRadians(degrees)));
                points.push_back({p.x, y, p.y});
            };
            // Each corner adds steps + 1 points over 90°, also where inset equals radius and they
            // all fall together, so the outlines keep equal counts.
            for (int i = 0; i <= steps; i++) at(center, 90.f * side + (steps ? 90.f * i / steps : 0));
            const int count = side % 2 ? cuts.z : cuts.x;
            for (int i = 1; i < count; i++) at(glm::mix(center, next, float(i) / count), 90.f * side + 90);
        }
        return points;
    };
    std::vector<Outline> outlines;
    const auto edge = [&](int i, bool isTop) {
        // At i = 0 the outline lies flat at the bottom or top, drawn in by the radius; at i =
        // steps it has full width. With radius 2 and two steps, i = 1 is at 45°, with a rise and
        // an inset of about .59.
        const float angle = steps ? kPi / 2 * i / steps : kPi / 2, rise = radius * (1 - std::cos(angle));
        outlines.push_back(outline(isTop ? size.y - rise : rise, radius * (1 - std::sin(angle))));
    };
    for (int i = 0; i <= steps; i++) edge(i, false);
    for (int i = 1; i < cuts.y; i++) outlines.push_back(outline(radius + (size.y - 2 * radius) * i / cuts.y, 0));
    // Counts down, so that the outlines keep going upwards.
    for (int i = steps; i >= 0; i--) edge(i, true);
    return Skin(outlines, true, true);
}

Shape Loft(std::vector<Ring> rings, int sides, int smooth, bool capStart, bool capEnd) {
    std::vector<Outline> outlines;
    for (const Ring& ring : rings) {
        Outline outline;
        for (int i = 0; i < sides; i++) {
            // The half step puts the points beside the axes: four sides give a block that stands
            // square to x and z, not a diamond.
            const float angle = 2 * kPi * (i + .5f) / sides, c = std::cos(angle), s = std::sin(angle);
            // A superellipse, its points spread evenly enough along the sides.
            const float power = std::clamp(ring.roundness, .05f, 4.f);
            // Roundness 1 gives an ellipse, 2 a diamond and values near 0 almost a rectangle. The
            // power is taken of the absolute value, as a negative base would give no number, and
            // the sign is put back after.
            const auto curve = [&](float v) { return std::copysign(std::pow(std::abs(v), power), v); };
            outline.push_back({ring.x + curve(c) * ring.width / 2, ring.y, ring.z + curve(s) * ring.depth / 2});
        }
        outlines.push_back(std::move(outline));
    }
    if (smooth > 0 && outlines.size() > 2) {
        std::vector<Outline> finer;
        const int last = int(outlines.size()) - 1;
        for (int row = 0; row < last; row++) {
            // At either end the missing neighbour is replaced by the end itself. Next to a doubled
            // ring a equals b, or d equals c, so no slope reaches across that edge.
            const auto& a = outlines[size_t(std::max(0, row - 1))];
            const auto &b = outlines[size_t(row)], &c = outlines[size_t(row + 1)];
            const auto& d = outlines[size_t(std::min(last, row + 2))];
            // A ring that stands twice is an edge: no curve runs over it.
            const bool isSame = glm::distance(b[0], c[0]) < 0.001f;
            // Each span writes its start but not its end: four different rings with smooth 2 give
            // 3 * 3 + 1 = 10 outlines, the last one pushed after the loop.
            for (int step = 0; step <= (isSame ? 0 : smooth); step++) {
                Outline outline;
                for (size_t i = 0; i < b.size(); i++)
                    outline.push_back(Smoothly(a[i], b[i], c[i], d[i], float(step) / float(smooth + 1)));
                finer.push_back(std::move(outline));
            }
        }
        finer.push_back(outlines.back());
        outlines = std::move(finer);
    }
    return Skin(outlines, capStart, capEnd);
}

Shape Tube(std::vector<Vec3> path, Vec2 size, float bend, int sides, bool isClosed) {
    // Each corner becomes an arc between its two legs.
    std::vector<Vec3> line;
    const int count = int(path.size());
    for (int i = 0; i < count; i++) {
        const bool isEnd = !isClosed && (i == 0 || i == count - 1);
        const Vec3 here = path[size_t(i)], before = path[size_t((i + count - 1) % count)],
                   after = path[size_t((i + 1) % count)];
        if (isEnd || bend <= 0) {
            line.push_back(here);
            continue;
        }
        const Vec3 back = glm::normalize(before - here), ahead = glm::normalize(after - here);
        const float half = ToRadians(AngleBetween(back, ahead)) / 2;
        // An arc of radius bend would begin this far from the corner: at a right angle, tan(45°) =
        // 1 and it is bend itself. The limit of .499 of each leg keeps the arcs at its two ends
        // from overlapping.
        const float reach = std::min({bend / std::max(0.01f, std::tan(half)), glm::distance(before, here) * .499f,
                                      glm::distance(after, here) * .499f});
        const Vec3 from = here + back * reach, to = here + ahead * reach;
        // A wide sweep shows corners long before a tight bend does.
        const int steps = reach > 20 ? 18 : half > ToRadians(80) ? 1 : half > ToRadians(60) ? 3 : 5;
        for (int k = 0; k <= steps; k++) {
            const float t = float(k) / float(steps);
            line.push_back(glm::mix(glm::mix(from, here, t), glm::mix(here, to, t), t));
        }
    }
    // The outline stands across the leg that leads to a point, then slides along it onto the plane between both legs:
    // the bar keeps its thickness around every corner, and doesn't twist.
    const int points = int(line.size());
    const auto leg = [&](int i) {  // from point i to the next
        // Past the ends of an open line the nearest leg counts, so along and to agree there and
        // the ends are cut square. Neighbouring points have to differ, as a leg without length has
        // no direction.
        i = isClosed ? (i + points) % points : std::clamp(i, 0, points - 2);
        return glm::normalize(line[size_t((i + 1) % points)] - line[size_t(i)]);
    };
    Vec3 along = leg(-1);
    Vec3 out = std::abs(along.y) > .9f ? Vec3(0, 0, 1) : Vec3(0, 1, 0);
    std::vector<Outline> outlines;
    for (int i = 0; i < points; i++) {
        const Vec3 to = leg(i), between = glm::normalize(along + to);
        out = glm::normalize(out - along * glm::dot(out, along));
        const Vec3 side = glm::cross(out, along);
        Outline outline;
        for (int k = 0; k < sides; k++) {
            // With four sides the points are corners, and sqrt(.5) * cos(45°) = .5 puts the flat
            // sides at half the size. Otherwise they lie on an ellipse of that size.
            const float angle = 2 * kPi * (float(k) + .5f) / float(sides), half = sides == 4 ? std::sqrt(.5f) : .5f;
            const Vec3 offset = out * (std::cos(angle) * half * size.x) + side * (std::sin(angle) * half * size.y);
            outline.push_back(line[size_t(i)] + offset -
                              along * (glm::dot(offset, between) / glm::dot(along, between)));
        }
        outlines.push_back(std::move(outline));
        out = TurnBetween(along, to) * out, along = to;
    }
    return Skin(outlines, true, true, isClosed);
}

}  // namespace content
