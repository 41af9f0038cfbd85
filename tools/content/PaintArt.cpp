/*
 * Paints pictures to hang on a wall, computed place by place from five inks, a proportion and a
 * seed. PaintArt reads these from the palette, picks one of the motifs by name and returns a brush
 * that asks the motif for a colour and lays a paper grain over it. A motif begins with a ground
 * and mixes further layers over it, so later ones cover earlier ones. Most shapes are measured
 * after the width has been scaled by the proportion, which keeps circles round in wide and narrow
 * pictures.
 */
#include <algorithm>
#include <array>

#include "content/Painters.h"
#include "engine/base/Numbers.h"

namespace content {

// Gives 1 inside, 0 outside and a soft edge between. The radius swings by 2, 3 and 4 whole waves
// around the centre, so the outline closes where the angle jumps from pi to -pi. Together they
// shift it by at most 1.09 times `swing`: with 0.32, about 35 percent of the radius.
float Blob(Vec2 p, Vec2 center, float radius, float swing, uint32_t seed) {
    const Vec2 d = p - center;
    const float angle = std::atan2(d.y, d.x);
    float edge = radius;
    for (int i = 2; i < 5; i++)
        edge += radius * swing / float(i) * std::sin(float(i) * angle + Chance(i, 1, seed) * 6.3f);
    return 1 - Smooth(edge - .003f, edge + .003f, glm::length(d));
}

namespace {

// Full up to 0.6 of `width` on either side of the middle, gone at 1.2 of it.
float Line(float distance, float width) { return 1 - Smooth(width * .6f, width * 1.2f, std::abs(distance)); }

// Paper under everything, so that a print doesn't look like a screen.
Spot Print(Vec3 color, Vec2 uv, uint32_t seed) {
    // A fine and a coarser grain, 260 and 90 cells across; the surface itself stays level.
    const float fiber = Noise(uv * 260.f, {260, 260}, seed) * .6f + Noise(uv * 90.f, {90, 90}, seed + 1) * .4f;
    return {Tone(color, fiber * .035f), .5f};
}

// A twig with leaves in pairs, standing on `root`.
float Twig(Vec2 p, Vec2 root, float height, float lean, int pairs, float size) {
    float inside = 0;
    // Rises evenly with t and bends sideways with its square. So the height of a place gives its t
    // directly, and the distance to the stem can be measured sideways.
    const auto stem = [&](float t) { return root + Vec2(lean * t * t, t) * height; };
    const float t = std::clamp((p.y - root.y) / height, 0.f, 1.f);
    inside = Line(p.x - stem(t).x, .0035f) * (p.y >= root.y && p.y <= root.y + height ? 1.f : 0.f);
    for (int i = 0; i < pairs; i++)
        for (const float side : {-1.f, 1.f}) {
            // The right leaf sits half a step above the left one: with 7 pairs the first two are
            // at 0.2 and 0.257 of the height.
            const float at = .2f + .8f * (float(i) + (side > 0 ? .5f : 0)) / float(pairs);
            const Vec2 from = stem(at), along = glm::normalize(Vec2(side * .9f + lean * at, .75f)), r = p - from;
            // `s` runs from 0 at the stem to 1 at the tip. Leaves shrink upwards, from 1.04 of
            // `size` at the lowest to about 0.6 near the top.
            const float length = size * (1.15f - .55f * at), s = glm::dot(r, along) / length;
            if (s <= 0 || s >= 1) continue;
            // The width is 0 at both ends and greatest at about 0.4 of the length, where s to the
            // power of 0.75 is a half.
            const float across = std::abs(r.x * along.y - r.y * along.x),
                        half = length * .2f * std::sin(kPi * std::pow(s, .75f));
            // The vein in the middle takes away 0.6 of the ink. The maximum lets leaves overlap
            // without adding up beyond 1.
            inside =
                std::max(inside, (1 - Smooth(half - .002f, half + .002f, across)) * (1 - .6f * Line(across, .0022f)));
        }
    return inside;
}

// Pictures for a wall. Each paints the colour at a place from 0 to 1 in both directions.
struct Art {
    std::array<Vec3, 5> inks;  // the first is the ground
    float aspect;              // width by height
    uint32_t seed;

    Vec2 Place(Vec2 uv) const { return {uv.x * aspect, uv.y}; }
    Vec3 Shapes(Vec2 uv) const;
    Vec3 Hills(Vec2 uv) const;
    Vec3 Arches(Vec2 uv) const;
    Vec3 Stem(Vec2 uv) const;
    Vec3 Contours(Vec2 uv) const;
    Vec3 Fields(Vec2 uv) const;  // broad and soft, over each other, as with a wide brush
    Vec3 Sea(Vec2 uv) const;
};

Vec3 Art::Shapes(Vec2 uv) const {
    const Vec2 p = Place(uv);
    Vec3 color = inks[0];
    // Each blob is smaller than the one before, from 0.26 down to 0.12, so that the later ones
    // don't hide the earlier. The fifth uses the ink of the first again.
    for (int i = 0; i < 5; i++) {
        const Vec2 center((.22f + .56f * Chance(i, 1, seed)) * aspect, .2f + .6f * Chance(i, 2, seed));
        const float radius = (.26f - .035f * float(i)) * std::min(1.f, aspect);
        color = glm::mix(color, inks[size_t(1 + i % 4)], Blob(p, center, radius, .32f, seed + uint32_t(i) * 7));
    }
    const Vec2 middle(.5f * aspect, .46f);
    const float arc = glm::length(p - middle), angle = std::atan2(p.y - middle.y, p.x - middle.x);
    // Three thin arcs, 0.025 apart, from about -23 to 143 degrees.
    for (int i = 0; i < 3; i++)
        if (angle > -.4f && angle < 2.5f)
            color = glm::mix(color, inks[2], Line(arc - (.3f + .025f * float(i)) * std::min(1.f, aspect), .0028f));
    return color;
}

Vec3 Art::Hills(Vec2 uv) const {
    const Vec2 p = Place(uv);
    Vec3 color = glm::mix(inks[0], glm::mix(inks[0], inks[3], .35f), 1 - uv.y);
    const float sun = glm::distance(p, Vec2(aspect * (.3f + .4f * Chance(1, 1, seed)), .7f));
    color = glm::mix(color, inks[1], 1 - Smooth(.095f, .099f, sun));
    // From the farthest ridge to the nearest: each lies 0.115 lower and covers the one behind it.
    // The colour moves from a pale mix to the full third ink.
    for (int i = 0; i < 5; i++) {
        const float top =
            .58f - .115f * float(i) +
            Noise({p.x * (1.5f + float(i) * .5f) + float(i) * 5.7f, .5f}, {1000, 1000}, seed + uint32_t(i)) * .13f;
        const Vec3 layer = glm::mix(glm::mix(inks[0], inks[4], .6f), inks[2], float(i) / 4);
        color = glm::mix(color, Tone(layer, (top - uv.y) * -.25f), 1 - Smooth(top - .002f, top + .002f, uv.y));
    }
    return color;
}

Vec3 Art::Arches(Vec2 uv) const {
    const Vec2 p = Place(uv) - Vec2(aspect / 2, .22f);
    Vec3 color = inks[0];
    // Above the centre the distance is round, below it only sideways, so the rings go on as
    // straight legs.
    const float r = p.y > 0 ? glm::length(p) : std::abs(p.x), unit = .42f * std::min(1.f, aspect) / 5;
    const int band = int(r / unit);
    const float within = r / unit - float(band);
    // Band 0 stays open as the doorway. At a proportion of 1 a band is 0.084 wide, so a distance
    // of 0.2 lies in band 2 and gets ink 3. The fades at both sides let the ground show between
    // bands.
    if (band >= 1 && band < 6 && p.y > -.08f)
        color =
            glm::mix(color, inks[size_t(1 + band % 4)], Smooth(.04f, .08f, within) * (1 - Smooth(.8f, .84f, within)));
    return color;
}

Vec3 Art::Stem(Vec2 uv) const {
    const Vec2 p = Place(uv);
    // A faint disc behind the twigs, a quarter of the last ink.
    Vec3 color =
        glm::mix(inks[0], inks[4],
                 .25f * (1 - Smooth(.28f, .285f, glm::distance(p, Vec2(aspect * .5f, .56f)) / std::min(1.f, aspect))));
    color = glm::mix(color, inks[2], Twig(p, {aspect * .46f, .1f}, .76f, .1f, 7, .2f * std::min(1.f, aspect * 1.2f)));
    color = glm::mix(color, inks[1], Twig(p, {aspect * .54f, .1f}, .5f, -.24f, 5, .15f * std::min(1.f, aspect * 1.2f)));
    return color;
}

Vec3 Art::Contours(Vec2 uv) const {
    const Vec2 p = Place(uv);
    const float height = Cloud(p * 2.2f, {1000, 1000}, 3, seed) * 7;
    // How far the height is from a whole number, where the lines run: 2.95 gives 0.05 and about 74
    // percent ink. Lines grow thin on steep slopes and broad on gentle ones.
    const float line = std::abs(height - std::nearbyint(height));
    Vec3 color = glm::mix(inks[0], inks[4], Smooth(-3, 4, height) * .5f);
    return glm::mix(color, inks[2], 1 - Smooth(.03f, .09f, line));
}

Vec3 Art::Fields(Vec2 uv) const {
    // Small shifts of the place, which make the straight edges of the fields ragged.
    const Vec2 p = Place(uv),
               warp = Vec2(Cloud(p * 5.f, {1000, 1000}, 4, seed), Cloud(p * 5.f, {1000, 1000}, 4, seed + 1)) * .012f;
    Vec3 color = inks[0];
    // Left, bottom, right and top of each field, as shares of the picture.
    const std::array<std::array<float, 4>, 3> fields{
        {{.1f, .54f, .9f, .91f}, {.1f, .27f, .9f, .49f}, {.1f, .09f, .9f, .22f}}};
    for (size_t i = 0; i < 3; i++) {
        const auto& f = fields[i];
        const Vec2 q = uv + warp;
        const float inside = Smooth(f[0] - .012f, f[0] + .012f, q.x) * (1 - Smooth(f[2] - .012f, f[2] + .012f, q.x)) *
                             Smooth(f[1] - .012f, f[1] + .012f, q.y) * (1 - Smooth(f[3] - .012f, f[3] + .012f, q.y));
        // Few cells across and many upwards draw the noise out into level strokes.
        const float brush = Noise(p * Vec2(3, 70), {1000, 1000}, seed + uint32_t(i)) * .07f +
                            Cloud(p * 3.f, {1000, 1000}, 3, seed + 9) * .06f;
        color = glm::mix(color, Tone(inks[i + 1], brush), inside * (.93f + brush));
    }
    return color;
}

Vec3 Art::Sea(Vec2 uv) const {
    const Vec2 p = Place(uv);
    const float horizon = .44f;
    Vec3 color;
    if (uv.y > horizon) {
        const float cloud = Smooth(.1f, 1.1f, Cloud(p * Vec2(2, 7), {1000, 1000}, 5, seed));
        color = glm::mix(glm::mix(inks[3], inks[4], Smooth(horizon, 1, uv.y)), Vec3(1), cloud * .55f);
    } else {
        // Grows from about 2 at the bottom to nearly 29 at the horizon, which packs the waves
        // closer with distance. The 0.035 keeps the division from reaching 0.
        const float depth = 1 / (horizon - uv.y + .035f),
                    wave = Noise({p.x * depth * .9f, depth * 2.6f}, {100000, 100000}, seed + 2);
        // A column of light on the water around 0.6 of the width, fading to both sides.
        const float glow = std::exp(-std::pow((p.x - aspect * .6f) / .16f, 2.f));
        color = glm::mix(inks[2], inks[4], .4f * uv.y / horizon) +
                Vec3(.9f, .8f, .62f) * Smooth(.15f, .7f, wave) * (.12f + glow * .55f);
    }
    // The light is added, not mixed, and can push a colour beyond 1.
    return glm::clamp(color, 0.f, 1.f);
}

constexpr std::pair<std::string_view, Vec3 (Art::*)(Vec2) const> kPictures[] = {
    {"shapes", &Art::Shapes},     {"hills", &Art::Hills},   {"arches", &Art::Arches}, {"stem", &Art::Stem},
    {"contours", &Art::Contours}, {"fields", &Art::Fields}, {"sea", &Art::Sea}};

}  // namespace

Brush PaintArt(const Palette& palette) {
    const Art art{{palette.Color("ground", "#f1ebe0"), palette.Color("a", "#c9775a"), palette.Color("b", "#2f4858"),
                   palette.Color("c", "#d9a85f"), palette.Color("d", "#a9b7a5")},
                  palette.Number("aspect", 1),
                  uint32_t(palette.Number("seed", 1))};
    const auto picture = PainterOf(kPictures, palette.Word("kind", "shapes"));
    // Holds copies of the art and the chosen motif, as the brush is called after this function has
    // returned.
    return [=](Vec2 uv) { return Print((art.*picture)(uv), uv, art.seed); };
}

}  // namespace content
