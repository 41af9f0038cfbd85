/*
 * Computes the points and triangles of soft or thin things: cushions, hanging cloth, blankets,
 * flat faces, rows of books and leaves. Each builder pushes its points row by row or around a rim
 * and then joins neighbours by index, so a change to the order of the points has to be matched in
 * the triangles. Triangles turn counterclockwise as seen from the side that shows. What looks
 * uneven comes from a seed, through noise that depends only on position or through Dice. Cushion
 * and Books also take bodies from Tube and RoundedBox.
 */
#include <algorithm>

#include "content/Shape.h"

namespace content {

namespace {

// Hashes a lattice point into a value from -1 to 1: the low 16 bits reach 65535, and 65535 /
// 32767.5 - 1 = 1. The arithmetic is unsigned, so large products and negative coordinates wrap
// around with a defined result.
float Grain(int x, int y, int z, uint32_t seed) {
    uint32_t h = uint32_t(x) * 374761393u + uint32_t(y) * 668265263u + uint32_t(z) * 2147483647u + seed * 1274126177u;
    h = (h ^ (h >> 13)) * 1274126177u;
    return float((h ^ (h >> 16)) & 0xffff) / 32767.5f - 1;
}

// Soft hills between -1 and 1.
float Hills(Vec3 p, uint32_t seed) {
    const Vec3 cell = glm::floor(p);
    Vec3 t = p - cell;
    // Easing t gives the weights no slope at the borders of a cell, so neighbouring cells join
    // without a crease. The weights of the eight corners add up to 1, which keeps the sum between
    // -1 and 1.
    t = t * t * (3.f - 2.f * t);
    float sum = 0;
    for (int i = 0; i < 8; i++) {
        const int x = i & 1, y = i >> 1 & 1, z = i >> 2;
        sum += Grain(int(cell.x) + x, int(cell.y) + y, int(cell.z) + z, seed) * (x ? t.x : 1 - t.x) *
               (y ? t.y : 1 - t.y) * (z ? t.z : 1 - t.z);
    }
    return sum;
}

float Smoothly(float t) {
    // The clamp lets Blanket pass distances that lie beyond an edge: they count as 0.
    t = std::clamp(t, 0.f, 1.f);
    return t * t * (3 - 2 * t);
}

}  // namespace

Shape Cushion(const CushionForm& form, uint32_t seed) {
    // The axis along which the cushion is thinnest. With {40, 12, 40}, x isn't the smallest and 12
    // <= 40, so it is 1. If x ties with another axis for the smallest, the other one is taken.
    const int thin = form.size.x < form.size.y && form.size.x < form.size.z ? 0 : form.size.y <= form.size.z ? 1 : 2;
    Vec3 half = form.size / 2.f;
    // Makes room for the puff, which place adds back in the middle of both broad faces; so the
    // thickness comes out at form.size again.
    half[thin] -= form.puff;
    // The radius can't exceed the smallest half, so core, the box inside the rounding, has no
    // negative side.
    const float radius = std::min({form.radius, half.x, half.y, half.z});
    const Vec3 core = half - radius;

    // A box of lines, close together at the edges, drawn onto the round form.
    std::vector<float> lines[3];
    for (int axis = 0; axis < 3; axis++) {
        auto& line = lines[axis];
        // The tangent spaces these lines by equal angles once place has rounded them. At i = steps
        // it is tan(45°) = 1, which is the outer face at -core - radius. Counting down keeps the
        // lines in ascending order.
        for (int i = form.steps; i > 0; i--)
            line.push_back(-core[axis] - radius * std::tan(kPi / 4 * float(i) / float(form.steps)));
        const int cuts = axis == thin ? 1 : form.cuts;
        for (int i = 0; i <= cuts; i++) line.push_back(core[axis] * (2.f * float(i) / float(cuts) - 1));
        for (int i = 1; i <= form.steps; i++)
            line.push_back(core[axis] + radius * std::tan(kPi / 4 * float(i) / float(form.steps)));
    }
    const auto place = [&](Vec3 p) {
        // The clamp finds the nearest point of the inner box, and going out from there by radius
        // gives flat faces, round edges and round corners alike. The result depends on p alone, so
        // faces that share an edge of the box meet there.
        const Vec3 inner = glm::clamp(p, -core, core);
        Vec3 q = inner + glm::normalize(p - inner) * radius;
        // Ends up as 1 in the middle of a broad face and 0 at its rim. Halfway out, with t = .5, a
        // pinched cushion keeps 1 - .25 = .75 of the puff and a plain one 1 - .0625 = .94, which
        // makes a flatter top.
        float rise = 1;
        for (int axis = 0; axis < 3; axis++) {
            const float t = std::min(1.f, std::abs(q[axis]) / half[axis]);
            rise *= axis == thin ? t : 1 - (form.pinch > 0 ? t * t : t * t * t * t);
        }
        if (form.pinch > 0) {
            const int u = (thin + 1) % 3, v = (thin + 2) % 3;
            // Both are read before q changes, so neither pull affects the other. In the middle of
            // a side the other coordinate is 0 and the side moves in by the full pinch; towards
            // the corners it nears 1 and the pull fades.
            const float a = q[u] / half[u], b = q[v] / half[v];
            q[u] *= 1 - form.pinch * (1 - b * b), q[v] *= 1 - form.pinch * (1 - a * a);
        }
        q[thin] += std::copysign(rise * form.puff, q[thin]);
        if (form.soft > 0) {
            const Vec3 out = glm::normalize(p - inner);
            // The weights .7 and .3 add up to 1, so no point moves further than form.soft.
            q += out * (Hills(q / 14.f, seed) * .7f + Hills(q / 6.f, seed + 7) * .3f) * form.soft;
        }
        return q + Vec3(0, form.size.y / 2, 0);
    };
    Shape cushion;
    for (int axis = 0; axis < 3; axis++)
        for (const int sign : {-1, 1}) {
            // With u and v following axis in cyclic order, u × v points along +axis. The triangles
            // below therefore face outward on the positive side, and swapping b and c turns them
            // for the negative side.
            const int u = (axis + 1) % 3, v = (axis + 2) % 3;
            const auto first = uint32_t(cushion.points.size()), width = uint32_t(lines[v].size());
            for (const float a : lines[u])
                for (const float b : lines[v]) {
                    Vec3 p;
                    p[axis] = float(sign) * half[axis], p[u] = a, p[v] = b;
                    cushion.points.push_back(place(p));
                }
            for (uint32_t i = 0; i + 1 < lines[u].size(); i++)
                for (uint32_t j = 0; j + 1 < width; j++) {
                    uint32_t a = first + i * width + j, b = a + 1, c = a + width, d = c + 1;
                    if (sign < 0) std::swap(b, c);
                    cushion.triangles.insert(cushion.triangles.end(), {a, c, b, b, c, d});
                }
        }
    if (form.pipe > 0)
        for (const int sign : {-1, 1}) {
            const int u = (thin + 1) % 3, v = (thin + 2) % 3;
            std::vector<Vec3> seam;
            // This is the point at 45° on the rounding, so each seam runs halfway around the edge
            // between a broad face and the sides.
            const float out = radius * std::sqrt(.5f);
            for (int corner = 0; corner < 4; corner++)
                for (int i = 0; i <= 2; i++) {
                    const float angle = kPi / 2 * (float(corner) + float(i) / 2);
                    const int su = corner == 0 || corner == 3 ? 1 : -1, sv = corner < 2 ? 1 : -1;
                    Vec3 p(0);
                    p[u] = float(su) * core[u] + std::cos(angle) * out,
                    p[v] = float(sv) * core[v] + std::sin(angle) * out;
                    p[thin] = float(sign) * (core[thin] + out);
                    seam.push_back(p + Vec3(0, form.size.y / 2, 0));
                }
            cushion.Add(Tube(seam, Vec2(form.pipe), 0, 5, true));
        }
    return cushion;
}

// Hangs from y = size.y down to 0 and faces +z. Each fold is one full turn of a sine, sampled in
// eight columns. It needs at least one fold, since widths are divided by their number.
Shape HangingCloth(Vec3 size, int folds, uint32_t seed) {
    constexpr int kSteps = 8, kRows = 5;
    Dice dice(seed);
    std::vector<float> deep, shift;
    // One value more than there are folds, because each fold blends from its own entry to the
    // next.
    for (int i = 0; i <= folds; i++) deep.push_back(dice.Between(.7f, 1)), shift.push_back(dice.Between(-.12f, .12f));
    Shape cloth;
    const int columns = folds * kSteps;
    for (int row = 0; row <= kRows; row++) {
        const float fall = float(row) / kRows;
        for (int i = 0; i <= columns; i++) {
            const float along = float(i) / float(columns), phase = along * float(folds);
            // In the last column phase equals folds. The min keeps fold at folds - 1 with t = 1,
            // so fold + 1 still is the last entry of deep and shift.
            const int fold = std::min(folds - 1, int(phase));
            const float t = phase - float(fold), mix = t * t * (3 - 2 * t);
            // Tight at the top, wider and less even at the foot; the folds are round, so their sides lean over.
            const float depth =
                size.z / 2 * (.62f + .38f * fall) * (deep[size_t(fold)] * (1 - mix) + deep[size_t(fold + 1)] * mix);
            const float turn =
                2 * kPi * (phase + (shift[size_t(fold)] * (1 - mix) + shift[size_t(fold + 1)] * mix) * fall);
            const float cell = size.x / float(folds);
            const float x = (along - .5f) * size.x - std::sin(2 * turn) * cell * .11f;
            // The lean of the folds can carry the outer columns past the width, so x is held
            // inside it.
            cloth.points.push_back(
                {std::clamp(x, -size.x / 2, size.x / 2), size.y * (1 - fall), std::sin(turn) * depth});
            cloth.uvs.push_back({along * size.x * .017f, (1 - fall) * size.y * .01f});
        }
    }
    const auto width = uint32_t(columns + 1);
    for (uint32_t row = 0; row < kRows; row++)
        for (uint32_t i = 0; i + 1 < width; i++) {
            const uint32_t a = row * width + i, b = a + 1, c = a + width, d = c + 1;
            cloth.triangles.insert(cloth.triangles.end(), {a, c, b, b, c, d});
        }
    return cloth.Shade(80).TwoSided();
}

// The cloth hangs over both x sides and the +z end, but not over the -z end. A size of {140, 40,
// 200} makes a sheet that is 220 across and 240 along.
Shape Blanket(Vec3 size, float thickness, uint32_t seed) {
    constexpr int kColumns = 26, kRows = 20;
    const float hang = size.y, across = size.x + 2 * hang, along = size.z + hang;
    Shape blanket;
    for (const int layer : {0, 1})
        for (int row = 0; row <= kRows; row++)
            for (int column = 0; column <= kColumns; column++) {
                // Where it lies when it is spread out flat; then it falls over the edges, each with a small round bend.
                const float s = (float(column) / kColumns - .5f) * across, t = float(row) / kRows * along - size.z / 2;
                const float overX = std::max(0.f, std::abs(s) - size.x / 2), overZ = std::max(0.f, t - size.z / 2);
                // At a corner the sheet is over two edges at once; the larger distance decides the
                // drop, so the hem is level at y = 0 before the thickness is added.
                const float over = std::max(overX, overZ), fall = std::min(1.f, over / hang);
                Vec3 p(std::clamp(s, -size.x / 2, size.x / 2), size.y - over, std::min(t, size.z / 2));
                // What hangs stands out in soft folds, more towards the hem.
                const float fold = std::sin((overX > overZ ? t : s) * .31f + float(seed % 7)) * fall * 1.5f;
                // The first term moves the cloth off the side within the first quarter of its
                // drop. Folds count only where they go outward, so they don't press the cloth into
                // what it covers.
                const float stand = 1.3f * Smoothly(fall * 4) + std::max(0.f, fold);
                if (overX > 0) p.x += std::copysign(stand * (overX >= overZ ? 1.f : .6f), s);
                if (overZ > 0) p.z += stand * (overZ >= overX ? 1.f : .6f);
                const float rise =
                    over <= 0 ? Hills(Vec3(s, t, 0) / 26.f, seed) * 1.4f + Hills(Vec3(s, t, 9) / 11.f, seed) * .5f : 0;
                // The bumps fade out over the last 12 units before the edges with a drop, so the
                // top meets the bend level. The -.5 limits how deep a hollow gets.
                p.y +=
                    std::max(-.5f, rise) * Smoothly((size.x / 2 - std::abs(s)) / 12) * Smoothly((size.z / 2 - t) / 12);
                if (layer == 0) {  // the outside lies a little further out
                    const float up = 1 - fall * .9f;
                    p.y += thickness * up;
                    if (overX > 0) p.x += std::copysign(thickness * .7f, s);
                    if (overZ > 0) p.z += thickness * .7f;
                }
                blanket.points.push_back(p);
                blanket.uvs.push_back(Vec2(s, t) * .01f);
            }
    // The inner layer starts kCount = 27 * 21 = 567 points after the outer one.
    constexpr uint32_t kWidth = kColumns + 1, kCount = kWidth * (kRows + 1);
    const auto quad = [&](uint32_t a, uint32_t b, uint32_t c, uint32_t d) {
        blanket.triangles.insert(blanket.triangles.end(), {a, c, b, b, c, d});
    };
    // Only the outer layer gets faces here; the points of the inner one serve the strips of the
    // hem.
    for (uint32_t row = 0; row < kRows; row++)
        for (uint32_t i = 0; i < kColumns; i++)
            quad(row * kWidth + i, row * kWidth + i + 1, (row + 1) * kWidth + i, (row + 1) * kWidth + i + 1);
    // The hem closes it around the edge.
    for (uint32_t i = 0; i < kColumns; i++) {
        const uint32_t last = kRows * kWidth;
        quad(last + i, last + i + 1, kCount + last + i, kCount + last + i + 1);
        // The two ends trade places compared with the strip above, because this edge faces the
        // opposite way.
        quad(i + 1, i, kCount + i + 1, kCount + i);
    }
    for (uint32_t row = 0; row < kRows; row++) {
        quad((row + 1) * kWidth, row * kWidth, kCount + (row + 1) * kWidth, kCount + row * kWidth);
        quad(row * kWidth + kColumns, (row + 1) * kWidth + kColumns, kCount + row * kWidth + kColumns,
             kCount + (row + 1) * kWidth + kColumns);
    }
    return blanket;
}

// A flat rectangle that stands on y = 0 and faces +z. Cut 1 leaves out the lower corner at the
// greater x and cut 2 the upper one; other values fill the rectangle with two triangles.
Shape Face(Vec2 size, bool isWhole, Vec2 middle, int cut) {
    Shape face;
    for (const Vec2 corner : {Vec2(-.5f, 0), Vec2(.5f, 0), Vec2(.5f, 1), Vec2(-.5f, 1)}) {
        face.points.push_back({corner.x * size.x, corner.y * size.y, 0});
        // Seen from the front, the picture's left edge is on the left: at the greater x.
        const Vec2 at(.5f - corner.x, corner.y);
        // If it isn't whole, a window around middle shows, and 100 units span the picture once: a
        // width of 50 shows half of it.
        face.uvs.push_back(isWhole ? at : middle + (at - .5f) * size * .01f);
    }
    if (cut != 1) face.triangles = {0, 1, cut == 2 ? 3u : 2u};
    if (cut != 2) face.triangles.insert(face.triangles.end(), {0, 2, 3});
    return face;
}

Shape Disc(float width, int sides) {
    Shape disc;
    for (int i = 0; i < sides; i++) {
        const float angle = 2 * kPi * float(i) / float(sides), x = std::cos(angle) / 2, z = std::sin(angle) / 2;
        disc.points.push_back({x * width, 0, z * width});
        disc.uvs.push_back({.5f - x, .5f - z});
        // A fan from the first rim point, without a centre: six sides give four triangles. Naming
        // i before i - 1 turns the face up, as the rim runs from x towards z.
        if (i > 1) disc.triangles.insert(disc.triangles.end(), {0, uint32_t(i), uint32_t(i - 1)});
    }
    return disc;
}

Shape Books(Vec3 size, uint32_t seed) {
    Dice dice(seed);
    Shape row;
    float x = -size.x / 2;
    while (true) {
        const Vec3 book(dice.Between(1.6f, 4.6f), size.y * dice.Between(.7f, 1), size.z * dice.Between(.78f, 1));
        const float lean = dice.Between(0, 1) < .08f ? dice.Between(4, 9) : 0;
        // The first book that doesn't fit ends the row and is dropped. The .16 covers the widest
        // lean, as sin(9°) is about .156.
        if (x + book.x + (lean > 0 ? book.y * .16f : 0) > size.x / 2) break;
        Shape box = RoundedBox(book, .25f, 1);
        // Covers run from 1 to 63 in a grid of 8 by 8, since cell 0 holds the paper. Cover 10 is
        // in column 2 and row 1, at (.25, .125).
        const int cover = 1 + int(dice.Next() % 63);
        const Vec2 cell(float(cover % 8) / 8, float(cover / 8) / 8);
        box.Map(1, 0);
        for (size_t i = 0; i < box.points.size(); i++) {
            const Vec3& p = box.points[i];
            // The back shows the cover's picture, upright; the cut pages are the paper in the first cell.
            const Vec2 at(p.x / book.x + .5f, p.y / book.y);
            box.uvs[i] = cell + glm::clamp(at, .03f, .97f) / 8.f;
        }
        Shape paper = RoundedBox({book.x - .5f, .4f, book.z - .4f}, 0, 1).Move({0, book.y - .3f, 0});
        paper.uvs.assign(paper.points.size(), Vec2(.06f));
        box.Add(paper).Shade(40);
        // Leaning books stand on one edge.
        if (lean > 0)
            box.Move({book.x / 2, 0, 0})
                .Turn({0, 0, lean})
                .Move({-book.x / 2 + book.y * std::sin(ToRadians(lean)), 0, 0});
        // Whatever its depth, each book ends at z = size.z / 2 - .4, so the fronts form one line.
        row.Add(box.Move({x + book.x / 2, 0, (size.z - book.z) / 2 - .4f}));
        x += book.x + (lean > 0 ? book.y * std::sin(ToRadians(lean)) : .12f);
    }
    return row;
}

Shape Leaf(float length, float width, float droop, float fold, int steps) {
    Shape leaf;
    Vec3 at(0);
    for (int i = 0; i <= steps; i++) {
        // The exponent .72 moves the widest place to t = .5^(1 / .72), about .38, so the leaf is
        // broadest before its middle.
        const float t = float(i) / float(steps), half = width / 2 * std::pow(std::sin(kPi * std::pow(t, .72f)), .8f);
        // The bend grows along the leaf: with a droop of 60 it points 30° down halfway and 60° at
        // the tip.
        const float angle = ToRadians(droop) * t;
        const float lift = half * std::sin(ToRadians(fold)), wide = half * std::cos(ToRadians(fold));
        // Stands square to the middle line within the plane of the bend, so the raised sides keep
        // their angle as the leaf droops.
        const Vec3 up(0, std::cos(angle), std::sin(angle));
        leaf.points.insert(leaf.points.end(),
                           {at + Vec3(-wide, 0, 0) + up * lift, at, at + Vec3(wide, 0, 0) + up * lift});
        const float shown = width > 0 ? half / width : 0;
        leaf.uvs.insert(leaf.uvs.end(), {{.5f - shown, t}, {.5f, t}, {.5f + shown, t}});
        at += Vec3(0, -std::sin(angle), std::cos(angle)) * (length / float(steps));
    }
    for (uint32_t i = 0; i < uint32_t(steps) * 3; i += 3)
        for (const uint32_t k : {0u, 1u}) {
            const uint32_t a = i + k, b = a + 1, c = a + 3, d = a + 4;
            if (i > 0) leaf.triangles.insert(leaf.triangles.end(), {a, c, b});  // it is pointed at both ends
            if (i + 3 < uint32_t(steps) * 3) leaf.triangles.insert(leaf.triangles.end(), {b, c, d});
        }
    return leaf.Shade(60);
}

}  // namespace content
