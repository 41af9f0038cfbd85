/*
 * Draws flat prints for wallpaper and fabric, a sheet of book covers and the skin of a leaf. Each
 * painter returns a brush that works out one place at a time: it measures how far the place is
 * from lines and shapes, turns that into a soft share of ink and mixes the colours by it. The
 * wallpaper kinds all end in one shared paper function, which adds the fibre. Leaves and covers do
 * their own mixing, and the covers take nothing from the palette.
 */
#include <algorithm>

#include "content/Painters.h"
#include "engine/base/Numbers.h"

namespace content {

// Patterns for wallpaper and fabric.
Brush PaintPattern(const Palette& palette) {
    const std::string kind = palette.Word("kind", "stripes");
    const Vec3 ground = palette.Color("ground", "#f3efe6"), ink = palette.Color("ink", "#b9c4c0"),
               second = palette.Color("second", palette.Word("ink", "#b9c4c0").c_str());
    const int count = int(palette.Number("count", 6));
    const auto seed = uint32_t(palette.Number("seed", 1));
    // Each kind's brush holds a copy of this, so the paper's fibre and height are the same under
    // each pattern.
    const auto paper = [=](Vec2 uv, Vec3 color) {
        const float fiber = Cloud(uv * 140.f, {140, 140}, 2, seed);
        return Spot{Tone(color, fiber * .02f), .5f + fiber * .1f};
    };
    // The count cancels out: the edge is .025 of a stripe's period, for 6 stripes as for 20.
    const float soft = .5f / float(count) * .05f * float(count);
    if (kind == "stripes")
        return [=](Vec2 uv) {
            const float x = uv.x * float(count), t = x - std::floor(x);
            // The broad stripe fills the middle half of a period. The thin lines at .17 and .83
            // lie at equal distances on both sides of it.
            const float broad = Smooth(.25f - soft, .25f, t) * (1 - Smooth(.75f, .75f + soft, t)),
                        line = 1 - Smooth(.012f, .02f, std::min(std::abs(t - .17f), std::abs(t - .83f)));
            return paper(uv, glm::mix(glm::mix(ground, ink, broad), second, line));
        };
    if (kind == "dots")
        return [=](Vec2 uv) {
            const Vec2 p = uv * float(count);
            float inside = 0;
            // Two grids, half a cell apart, stagger the dots. With no shift the dots sit in the
            // cell middles, with .5 on the corners; a radius of about .12 keeps them from
            // touching.
            for (const Vec2 shift : {Vec2(0), Vec2(.5f)}) {
                const Vec2 t = p + shift - glm::floor(p + shift) - .5f;
                inside = std::max(inside, 1 - Smooth(.11f, .13f, glm::length(t)));
            }
            return paper(uv, glm::mix(ground, ink, inside));
        };
    if (kind == "scales")  // rows of arcs that lie over each other
        return [=](Vec2 uv) {
            // Twice as many rows as columns, and y is halved again below, so the arcs are round in
            // uv.
            const Vec2 p = uv * Vec2(count, count * 2);
            float line = 0;
            // Rows are tried from the lowest up and the first circle that covers the place ends
            // the search, so a lower scale hides the one above it. Where row floor(p.y) leaves a
            // corner free, the next row's shifted circle covers it.
            for (int row = int(std::floor(p.y)) - 1; row <= int(std::floor(p.y)) + 1; row++) {
                // The remainder of a negative row is negative, so 2 is added before the second
                // one: row -1, met at the bottom edge, counts as odd.
                const float x = p.x + (((row % 2) + 2) % 2 ? .5f : 0), cx = std::floor(x) + .5f;
                const float d = glm::length(Vec2(x - cx, (p.y - float(row)) * .5f));
                if (d > .5f) continue;
                line = 0;
                for (const float r : {.485f, .38f, .275f, .17f})
                    line = std::max(line, 1 - Smooth(.012f, .026f, std::abs(d - r)));
                break;
            }
            return paper(uv, glm::mix(ground, ink, line));
        };
    if (kind == "leaves")
        return [=](Vec2 uv) {
            const Vec2 p = uv * float(count);
            Vec3 color = ground;
            // A twig reaches less than .7 of a cell from its middle, which is itself at most .15
            // off the cell's in each direction, so the nine cells around the place hold all twigs
            // that can touch it.
            for (int dy = -1; dy <= 1; dy++)
                for (int dx = -1; dx <= 1; dx++) {
                    const int x = int(std::floor(p.x)) + dx, y = int(std::floor(p.y)) + dy, wx = (x + count) % count,
                              wy = (y + count) % count;
                    // A twig: leaves in pairs along a bent stem.
                    const float angle = (Chance(wx, wy, seed) - .5f) * 1.3f + (wx % 2 ? .5f : -.5f);
                    const Vec2 from =
                        Vec2(x, y) + Vec2(.5f) + (Vec2(Chance(wx, wy, seed + 1), Chance(wx, wy, seed + 2)) - .5f) * .3f;
                    // Turns the place into the twig's own frame, where the stem runs along y and
                    // bends towards positive x. All that follows is measured there.
                    const Vec2 d = p - from, q(d.x * std::cos(angle) + d.y * std::sin(angle),
                                               -d.x * std::sin(angle) + d.y * std::cos(angle));
                    const float stemX = q.y * q.y * .35f;
                    float inside =
                        (1 - Smooth(.008f, .016f, std::abs(q.x - stemX))) * (std::abs(q.y) < .62f ? 1.f : 0.f);
                    for (int leaf = -4; leaf <= 4; leaf++)
                        for (const float side : {-1.f, 1.f}) {
                            // Pairs sit .14 apart along the stem and move sideways with the bend:
                            // leaf 4 starts at about (.078, .53).
                            const Vec2 root(float(leaf) * float(leaf) * .0049f, float(leaf) * .14f - .03f),
                                r = q - root;
                            const Vec2 dir = glm::normalize(Vec2(side, .75f));
                            // The share of the leaf's length, which shrinks from .26 at the middle
                            // pair to .172 at the ends. The distance across is a cross product and
                            // needs dir to have length 1.
                            const float along = glm::dot(r, dir) / (.26f - std::abs(float(leaf)) * .022f),
                                        across = std::abs(r.x * dir.y - r.y * dir.x);
                            // Must come before the power below, which has no real result for a
                            // negative share.
                            if (along <= 0 || along >= 1) continue;
                            // Half the width is 0 at both ends and largest, .052, where the power
                            // is .5, at about .42 of the length. The leaf is thus fuller near its
                            // stem.
                            const float half = .052f * std::sin(kPi * std::pow(along, .8f));
                            // The second factor thins the ink to .45 on the midrib, so the vein
                            // shows lighter within the leaf.
                            inside = std::max(inside, (1 - Smooth(half - .008f, half, across)) *
                                                          (1 - .55f * (1 - Smooth(.003f, .009f, across))));
                        }
                    // Later cells paint over earlier ones. The order is the same from whichever
                    // cell the place lies in, so overlapping twigs don't swap at cell borders.
                    color = glm::mix(color, Chance(wx, wy, seed + 3) > .5f ? ink : second, inside);
                }
            return paper(uv, color);
        };
    if (kind == "geometry")  // hexagons with inner lines
        return [=](Vec2 uv) {
            const Vec2 p = uv * Vec2(count, count), s(1, 1);
            const auto cell = [&](Vec2 q) { return q - glm::floor(q) - .5f; };
            // Takes the nearer centre of two grids half a cell apart. The cells around such
            // centres are diamonds, with a sum of offsets up to .5: the line at .49 is their
            // border and the one at .34 an inner diamond.
            const Vec2 a = cell(p), b = cell(p + s * .5f), d = glm::dot(a, a) < glm::dot(b, b) ? a : b;
            const float r = std::max(std::abs(d.x) + std::abs(d.y), 0.f);
            float line = 1 - Smooth(.012f, .024f, std::abs(r - .49f));
            line = std::max(line, 1 - Smooth(.01f, .02f, std::abs(r - .34f)));
            return paper(uv, glm::mix(glm::mix(ground, second, r < .34f ? .35f : 0.f), ink, line));
        };
    if (kind == "checks")
        return [=](Vec2 uv) {
            const Vec2 p = uv * float(count), t = p - glm::floor(p);
            const float a = Smooth(.48f, .52f, t.x) * (1 - Smooth(.98f, 1, t.x)),
                        b = Smooth(.48f, .52f, t.y) * (1 - Smooth(.98f, 1, t.y));
            // One band gives half the ink and a crossing of two gives all of it, as in woven
            // checks.
            return paper(uv, glm::mix(ground, ink, (a + b) * .5f));
        };
    throw RecipeError(Concat("no pattern is called ", kind));
}

// 8 x 8 book covers; the first is paper.
Brush PaintCovers(const Palette&) {
    return [](Vec2 uv) {
        const Vec2 p = uv * 8.f;
        const int x = int(p.x), y = int(p.y), cover = y * 8 + x;
        const Vec2 t = p - Vec2(x, y);
        if (cover == 0) return Spot{Vec3(.95f, .93f, .87f) * (.94f + .06f * Chance(int(uv.x * 900), 0, 3)), .5f};
        static constexpr Vec3 kColors[] = {{.93f, .91f, .86f}, {.85f, .81f, .73f}, {.27f, .34f, .42f},
                                           {.66f, .31f, .24f}, {.86f, .66f, .33f}, {.36f, .45f, .38f},
                                           {.18f, .19f, .21f}, {.76f, .72f, .66f}, {.56f, .64f, .69f},
                                           {.82f, .55f, .45f}, {.95f, .95f, .93f}, {.45f, .29f, .24f}};
        // 11.99 rather than 12 keeps the index at 11 or less even for a chance of exactly 1.
        const Vec3 ground = kColors[int(Chance(cover, 1, 5) * 11.99f)];
        const bool isDark = ground.g < .55f;
        const Vec3 ink = isDark ? Vec3(.9f, .84f, .68f) : Vec3(.22f, .22f, .24f);
        float print = 0;
        // Style 0 has two thin lines and 1 a broad band; the others carry the title alone.
        const int style = int(Chance(cover, 2, 5) * 4);
        const auto band = [&](float from, float to) { return t.y > from && t.y < to ? 1.f : 0.f; };
        if (style == 0) print = band(.86f, .875f) + band(.12f, .135f);
        if (style == 1) print = band(.78f, .92f) * .9f;
        // A title down the back: letters as short bars.
        const float from = .34f + Chance(cover, 3, 5) * .1f, to = from + .22f + Chance(cover, 4, 5) * .18f;
        // The height is cut into 46 slots and a chance leaves some blank, which breaks the bar
        // into letters.
        if (t.x > .36f && t.x < .64f && t.y > from && t.y < to && Chance(int(t.y * 46), cover, 9) > .3f)
            print = std::max(print, .85f);
        return Spot{glm::mix(ground * (1 - .12f * std::abs(t.x - .5f) * 2), ink, std::min(print, 1.f)), .5f};
    };
}

// A leaf from its stem at the bottom to its tip, with veins.
Brush PaintLeafSkin(const Palette& palette) {
    const Vec3 color = palette.Color("color", "#4d7a45"), light = palette.Color("light", "#8fb26a");
    const float veins = palette.Number("veins", 9), edge = palette.Number("edge", 0),
                bands = palette.Number("bands", 0);
    return [=](Vec2 uv) {
        const float side = std::abs(uv.x - .5f);
        // Taking off a part of side makes a vein climb as it leaves the rib: at side .4 it is .22
        // higher.
        const float rib = 1 - Smooth(.008f, .03f, side), wave = (uv.y - side * .55f) * veins,
                    t = wave - std::floor(wave);
        const float vein = (1 - Smooth(.015f, .09f, std::min(t, 1 - t))) * .45f;
        float shade = std::max(rib, vein * (1 - side));
        Vec3 result = glm::mix(Tone(color, Noise(uv * 6.f, {6, 6}, 3) * .14f - side * .12f), light, shade * .75f);
        // The band count is also the noise's grid size as an int, so it should be whole.
        if (bands > 0)
            result =
                glm::mix(result, light * .8f, Smooth(.1f, .4f, Noise(uv * Vec2(3, bands), {3, int(bands)}, 8)) * .6f);
        // Mixed in last, so the pale edge covers veins and bands alike.
        if (edge > 0) result = glm::mix(result, Vec3(.87f, .85f, .55f), Smooth(.30f, .36f, side) * edge);
        return Spot{result, .5f + shade * .3f};
    };
}

}  // namespace content
