#include <algorithm>
#include <array>

#include "content/Painters.h"
#include "engine/base/Numbers.h"

namespace content {

namespace {

// A round form whose edge swings in and out: 0 outside, 1 inside.
float Blob(Vec2 p, Vec2 center, float radius, float swing, uint32_t seed) {
    const Vec2 d = p - center;
    const float angle = std::atan2(d.y, d.x);
    float edge = radius;
    for (int i = 2; i < 5; i++)
        edge += radius * swing / float(i) * std::sin(float(i) * angle + Chance(i, 1, seed) * 6.3f);
    return 1 - Smooth(edge - .003f, edge + .003f, glm::length(d));
}

float Line(float distance, float width) { return 1 - Smooth(width * .6f, width * 1.2f, std::abs(distance)); }

// Paper under everything, so that a print doesn't look like a screen.
Spot Print(Vec3 color, Vec2 uv, uint32_t seed) {
    const float fiber = Noise(uv * 260.f, {260, 260}, seed) * .6f + Noise(uv * 90.f, {90, 90}, seed + 1) * .4f;
    return {Tone(color, fiber * .035f), .5f};
}

// A twig with leaves in pairs, standing on `root`.
float Twig(Vec2 p, Vec2 root, float height, float lean, int pairs, float size) {
    float inside = 0;
    const auto stem = [&](float t) { return root + Vec2(lean * t * t, t) * height; };
    const float t = std::clamp((p.y - root.y) / height, 0.f, 1.f);
    inside = Line(p.x - stem(t).x, .0035f) * (p.y >= root.y && p.y <= root.y + height ? 1.f : 0.f);
    for (int i = 0; i < pairs; i++)
        for (const float side : {-1.f, 1.f}) {
            const float at = .2f + .8f * (float(i) + (side > 0 ? .5f : 0)) / float(pairs);
            const Vec2 from = stem(at), along = glm::normalize(Vec2(side * .9f + lean * at, .75f)), r = p - from;
            const float length = size * (1.15f - .55f * at), s = glm::dot(r, along) / length;
            if (s <= 0 || s >= 1) continue;
            const float across = std::abs(r.x * along.y - r.y * along.x),
                        half = length * .2f * std::sin(kPi * std::pow(s, .75f));
            inside =
                std::max(inside, (1 - Smooth(half - .002f, half + .002f, across)) * (1 - .6f * Line(across, .0022f)));
        }
    return inside;
}

}  // namespace

Brush PaintArt(const Palette& palette) {
    const std::string kind = palette.Word("kind", "shapes");
    const float aspect = palette.Number("aspect", 1);  // width by height
    const std::array<Vec3, 5> inks{palette.Color("ground", "#f1ebe0"), palette.Color("a", "#c9775a"),
                                   palette.Color("b", "#2f4858"), palette.Color("c", "#d9a85f"),
                                   palette.Color("d", "#a9b7a5")};
    const auto seed = uint32_t(palette.Number("seed", 1));
    const auto place = [aspect](Vec2 uv) { return Vec2(uv.x * aspect, uv.y); };
    if (kind == "shapes")
        return [=](Vec2 uv) {
            const Vec2 p = place(uv);
            Vec3 color = inks[0];
            for (int i = 0; i < 5; i++) {
                const Vec2 center((.22f + .56f * Chance(i, 1, seed)) * aspect, .2f + .6f * Chance(i, 2, seed));
                const float radius = (.26f - .035f * float(i)) * std::min(1.f, aspect);
                color = glm::mix(color, inks[size_t(1 + i % 4)], Blob(p, center, radius, .32f, seed + uint32_t(i) * 7));
            }
            const Vec2 middle(.5f * aspect, .46f);
            const float arc = glm::length(p - middle), angle = std::atan2(p.y - middle.y, p.x - middle.x);
            for (int i = 0; i < 3; i++)
                if (angle > -.4f && angle < 2.5f)
                    color =
                        glm::mix(color, inks[2], Line(arc - (.3f + .025f * float(i)) * std::min(1.f, aspect), .0028f));
            return Print(color, uv, seed);
        };
    if (kind == "hills")
        return [=](Vec2 uv) {
            const Vec2 p = place(uv);
            Vec3 color = glm::mix(inks[0], glm::mix(inks[0], inks[3], .35f), 1 - uv.y);
            const float sun = glm::distance(p, Vec2(aspect * (.3f + .4f * Chance(1, 1, seed)), .7f));
            color = glm::mix(color, inks[1], 1 - Smooth(.095f, .099f, sun));
            for (int i = 0; i < 5; i++) {
                const float top =
                    .58f - .115f * float(i) +
                    Noise({p.x * (1.5f + float(i) * .5f) + float(i) * 5.7f, .5f}, {1000, 1000}, seed + uint32_t(i)) *
                        .13f;
                const Vec3 layer = glm::mix(glm::mix(inks[0], inks[4], .6f), inks[2], float(i) / 4);
                color = glm::mix(color, Tone(layer, (top - uv.y) * -.25f), 1 - Smooth(top - .002f, top + .002f, uv.y));
            }
            return Print(color, uv, seed);
        };
    if (kind == "arches")
        return [=](Vec2 uv) {
            const Vec2 p = place(uv) - Vec2(aspect / 2, .22f);
            Vec3 color = inks[0];
            const float r = p.y > 0 ? glm::length(p) : std::abs(p.x), unit = .42f * std::min(1.f, aspect) / 5;
            const int band = int(r / unit);
            const float within = r / unit - float(band);
            if (band >= 1 && band < 6 && p.y > -.08f)
                color = glm::mix(color, inks[size_t(1 + band % 4)],
                                 Smooth(.04f, .08f, within) * (1 - Smooth(.8f, .84f, within)));
            return Print(color, uv, seed);
        };
    if (kind == "stem")
        return [=](Vec2 uv) {
            const Vec2 p = place(uv);
            Vec3 color = glm::mix(
                inks[0], inks[4],
                .25f * (1 - Smooth(.28f, .285f, glm::distance(p, Vec2(aspect * .5f, .56f)) / std::min(1.f, aspect))));
            color = glm::mix(color, inks[2],
                             Twig(p, {aspect * .46f, .1f}, .76f, .1f, 7, .2f * std::min(1.f, aspect * 1.2f)));
            color = glm::mix(color, inks[1],
                             Twig(p, {aspect * .54f, .1f}, .5f, -.24f, 5, .15f * std::min(1.f, aspect * 1.2f)));
            return Print(color, uv, seed);
        };
    if (kind == "contours")
        return [=](Vec2 uv) {
            const Vec2 p = place(uv);
            const float height = Cloud(p * 2.2f, {1000, 1000}, 3, seed) * 7;
            const float line = std::abs(height - std::nearbyint(height));
            Vec3 color = glm::mix(inks[0], inks[4], Smooth(-3, 4, height) * .5f);
            return Print(glm::mix(color, inks[2], 1 - Smooth(.03f, .09f, line)), uv, seed);
        };
    if (kind == "fields")
        return [=](Vec2 uv) {
            // Broad soft fields of colour over each other, as with a wide brush.
            const Vec2 p = place(uv),
                       warp = Vec2(Cloud(p * 5.f, {1000, 1000}, 4, seed), Cloud(p * 5.f, {1000, 1000}, 4, seed + 1)) *
                              .012f;
            Vec3 color = inks[0];
            const std::array<std::array<float, 4>, 3> fields{
                {{.1f, .54f, .9f, .91f}, {.1f, .27f, .9f, .49f}, {.1f, .09f, .9f, .22f}}};
            for (size_t i = 0; i < 3; i++) {
                const auto& f = fields[i];
                const Vec2 q = uv + warp;
                const float inside =
                    Smooth(f[0] - .012f, f[0] + .012f, q.x) * (1 - Smooth(f[2] - .012f, f[2] + .012f, q.x)) *
                    Smooth(f[1] - .012f, f[1] + .012f, q.y) * (1 - Smooth(f[3] - .012f, f[3] + .012f, q.y));
                const float brush = Noise(p * Vec2(3, 70), {1000, 1000}, seed + uint32_t(i)) * .07f +
                                    Cloud(p * 3.f, {1000, 1000}, 3, seed + 9) * .06f;
                color = glm::mix(color, Tone(inks[i + 1], brush), inside * (.93f + brush));
            }
            return Print(color, uv, seed);
        };
    if (kind == "sea")
        return [=](Vec2 uv) {
            const Vec2 p = place(uv);
            const float horizon = .44f;
            Vec3 color;
            if (uv.y > horizon) {
                const float cloud = Smooth(.1f, 1.1f, Cloud(p * Vec2(2, 7), {1000, 1000}, 5, seed));
                color = glm::mix(glm::mix(inks[3], inks[4], Smooth(horizon, 1, uv.y)), Vec3(1), cloud * .55f);
            } else {
                const float depth = 1 / (horizon - uv.y + .035f),
                            wave = Noise({p.x * depth * .9f, depth * 2.6f}, {100000, 100000}, seed + 2);
                const float glow = std::exp(-std::pow((p.x - aspect * .6f) / .16f, 2.f));
                color = glm::mix(inks[2], inks[4], .4f * uv.y / horizon) +
                        Vec3(.9f, .8f, .62f) * Smooth(.15f, .7f, wave) * (.12f + glow * .55f);
            }
            return Print(glm::clamp(color, 0.f, 1.f), uv, seed);
        };
    throw RecipeError(Concat("no picture is called ", kind));
}

Brush PaintRug(const Palette& palette) {
    const std::string kind = palette.Word("kind", "border");
    const float aspect = palette.Number("aspect", 1.4f);  // the longer side by the shorter one
    const Vec3 ground = palette.Color("ground", "#e6ddcd"), ink = palette.Color("ink", "#5c6a73"),
               second = palette.Color("second", "#b98a6b"), third = palette.Color("third", "#d9c7a4");
    const auto seed = uint32_t(palette.Number("seed", 1));
    const bool isRound = palette.Number("circle", 0) > 0;
    // The pile: short tufts in rows, each of one colour, and a soft shine where a hand went over it.
    const auto wool = [=](Vec2 uv, const std::function<Vec3(Vec2)>& design) {
        const Vec2 tufts(190 * aspect, 190), cell = glm::floor(uv * tufts), t = uv * tufts - cell - .5f;
        const Vec3 color = design((cell + .5f) / tufts);
        const float height = std::clamp(1 - glm::dot(t, t) * 2.2f, 0.f, 1.f),
                    cloud = Cloud(uv * Vec2(5 * aspect, 5), {1000, 1000}, 3, seed + 50);
        return Spot{
            Tone(color, cloud * .035f + (Chance(int(cell.x), int(cell.y), seed) - .5f) * .09f - (1 - height) * .16f),
            height};
    };
    // Centimetres or so from the middle: the shorter side runs from -1 to 1.
    const auto place = [aspect](Vec2 uv) { return (uv * 2.f - 1.f) * Vec2(aspect, 1); };
    const auto edgeOf = [aspect, isRound](Vec2 p) {
        return isRound ? 1 - glm::length(p) : std::min(aspect - std::abs(p.x), 1 - std::abs(p.y));
    };
    const auto star = [](Vec2 p, float size) {
        return std::max(std::abs(p.x) + std::abs(p.y), std::max(std::abs(p.x), std::abs(p.y)) * 1.35f) / size;
    };
    const auto repeat = [](float v, float size) { return (v / size - std::floor(v / size) - .5f) * size; };
    if (kind == "border")
        return [=](Vec2 uv) {
            return wool(uv, [=](Vec2 at) {
                const float edge = edgeOf(place(at));
                return edge > .07f && edge < .13f ? ink : edge > .155f && edge < .17f ? second : ground;
            });
        };
    if (kind == "diamonds")
        return [=](Vec2 uv) {
            return wool(uv, [=](Vec2 at) {
                const Vec2 p =
                    place(at) +
                    Vec2(Noise(at * 9.f, {1000, 1000}, seed), Noise(at * 9.f, {1000, 1000}, seed + 1)) * .012f;
                const float size = .5f, d = std::abs(repeat(p.x, size)) + std::abs(repeat(p.y, size)),
                            other = std::abs(repeat(p.x + size / 2, size)) + std::abs(repeat(p.y + size / 2, size));
                const float line = std::min(std::abs(d - size * .5f), std::abs(other - size * .5f));
                return line < .014f ? ink : d < .045f || other < .045f ? second : ground;
            });
        };
    if (kind == "medallion")
        return [=](Vec2 uv) {
            return wool(uv, [=](Vec2 at) {
                const Vec2 p = place(at), q = glm::abs(p);
                const float edge = edgeOf(p);
                if (edge < .025f) return third;
                if (edge < .045f || (edge > .075f && edge < .085f) || (edge > .235f && edge < .25f)) return ink;
                if (edge < .075f) return std::abs(repeat(q.x + q.y, .07f)) < .02f ? third : second;
                if (edge < .235f) {  // a wide border with rosettes between leaves
                    const float along = std::abs(aspect - q.x - edge) < .001f ? q.y : q.x;
                    const Vec2 r(repeat(along, .2f), edge - .16f);
                    const float angle = std::atan2(r.y, r.x), petal = .046f + .014f * std::cos(8 * angle),
                                far = glm::length(r);
                    if (far < .014f) return ink;
                    if (far < petal) return third;
                    const Vec2 leaf(repeat(along + .1f, .2f), edge - .16f);
                    return star(leaf * Vec2(1, .6f), .03f) < 1 ? second : ink * .92f + .03f;
                }
                // The middle: a scalloped shield in a shield, and sprigs in the field around it.
                const Vec2 m = p * Vec2(1 / (aspect * .52f), 1 / .62f);
                const float angle = std::atan2(m.y, m.x), r = glm::length(m) * (1 + .07f * std::cos(12 * angle));
                if (r < .16f) return third;
                if (r < .2f || (r > .6f && r < .64f)) return ink;
                if (r < .6f)
                    return std::abs(std::sin(angle * 6)) * .2f + .3f > r    ? third
                           : std::sin(r * 34) * std::cos(angle * 12) > .55f ? ground
                                                                            : second;
                if (r < .92f) return std::sin(angle * 16) * std::sin(r * 26) > .5f ? second : ground;
                if (r < .96f) return ink;
                const Vec2 s(repeat(q.x, .16f), repeat(q.y + (int(q.x / .16f) % 2 ? .08f : 0), .16f));
                return star(s, .028f) < 1                               ? third
                       : std::abs(s.x) < .006f && std::abs(s.y) < .055f ? ground * .8f
                                                                        : second * .94f;
            });
        };
    if (kind == "arcs")
        return [=](Vec2 uv) {
            return wool(uv, [=](Vec2 at) {
                const Vec2 p = place(at);
                Vec3 color = ground;
                const std::array<std::pair<Vec2, Vec3>, 4> forms{{{{-.55f * aspect, .45f}, second},
                                                                  {{.5f * aspect, -.35f}, ink},
                                                                  {{.62f * aspect, .7f}, third},
                                                                  {{-.2f * aspect, -.75f}, third}}};
                for (size_t i = 0; i < forms.size(); i++)
                    color = glm::mix(color, forms[i].second,
                                     Blob(p, forms[i].first, .5f - .06f * float(i), .25f, seed + uint32_t(i)));
                const float r = glm::distance(p, Vec2(-.1f * aspect, .1f));
                return std::abs(r - .5f) < .012f || std::abs(r - .56f) < .012f ? ink : color;
            });
        };
    if (kind == "lines")
        return [=](Vec2 uv) {
            return wool(uv, [=](Vec2 at) {
                const Vec2 p = place(at);
                const float x = std::abs(repeat(p.x, .36f));
                return x < .012f ? ink : x > .1f && x < .112f ? second : std::abs(p.x) > aspect * .9f ? ink : ground;
            });
        };
    throw RecipeError(Concat("no rug is called ", kind));
}

namespace {

// The crown of a tree: bunches of leaves, lit from the upper left. `color` is changed where it stands.
void PlantTree(Vec3& color, Vec2 p, Vec2 root, float height, Vec3 light, Vec3 dark, uint32_t seed) {
    const Vec2 q = (p - root) / height;
    if (std::abs(q.x) > .5f || q.y < -.03f || q.y > 1.15f) return;
    const float leaves = Noise(p * 90.f / std::sqrt(height), {100000, 100000}, seed) * .55f +
                         Noise(p * 210.f / std::sqrt(height), {100000, 100000}, seed + 1) * .3f;
    if (std::abs(q.x) < .018f + (1 - q.y) * .012f && q.y > -.02f && q.y < .62f)
        color = glm::mix(Vec3(.24f, .2f, .17f), Vec3(.42f, .36f, .31f), Smooth(.02f, -.02f, q.x));
    for (int i = 0; i < 34; i++) {
        const float angle = Chance(i, 1, seed) * 6.283f, far = std::sqrt(Chance(i, 2, seed)) * .3f;
        const Vec2 center(std::cos(angle) * far * 1.05f, .66f + std::sin(angle) * far);
        const float radius = .07f + .05f * Chance(i, 3, seed);
        const Vec2 d = (q - center) / radius;
        if (glm::length(d) + leaves > 1) continue;
        const float lit = std::clamp(.5f + (d.y - d.x) * .26f + (center.y - .66f) * .9f + leaves * .5f, 0.f, 1.f);
        color = glm::mix(dark, light, lit);
    }
}

// A front with rows of windows; `p` in storeys from its lower left corner.
Vec3 House(Vec2 p, Vec3 wall, bool isNight, uint32_t seed) {
    const Vec2 cell = glm::floor(p), t = p - cell;
    const int column = int(cell.x), row = int(cell.y);
    Vec3 color = Tone(wall, Cloud(p * 1.3f, {100000, 100000}, 3, seed) * .05f - (t.y > .955f ? .12f : 0.f));
    const bool isDoor = row == 0 && column % 3 == 1;
    const float left = .3f, right = .7f, foot = isDoor ? 0 : .24f, head = .82f;
    if (t.x > left - .05f && t.x < right + .05f && t.y > foot - .04f && t.y < head + .05f) color = Tone(wall, .14f);
    if (!isDoor && (Chance(1, 1, seed) > .4f) && t.y > foot && t.y < head &&
        ((t.x > left - .17f && t.x < left - .03f) || (t.x > right + .03f && t.x < right + .17f)))
        color = Vec3(.36f, .43f, .39f) * (std::fmod(t.y * 26, 1.f) > .5f ? 1.f : .88f);
    if (t.x > left && t.x < right && t.y > foot && t.y < head) {
        const bool isLit = isNight && Chance(column, row, seed) > .55f;
        color = isLit ? Vec3(1, .83f, .52f) * (.75f + .25f * t.y)
                      : glm::mix(Vec3(.2f, .24f, .28f), Vec3(.55f, .64f, .72f), Smooth(.1f, 1.3f, t.y + t.x * .5f)) *
                            (isNight ? .35f : 1.f);
        if (std::abs(t.x - .5f) < .018f || std::abs(t.y - .6f) < .014f)
            color = isDoor ? Vec3(.33f, .25f, .2f) : Vec3(.9f, .89f, .86f) * (isNight ? .4f : 1.f);
        if (isDoor && t.y < .7f) color = Vec3(.36f, .28f, .22f);
    }
    return color;
}

}  // namespace

Brush PaintView(const Palette& palette) {
    const std::string kind = palette.Word("kind", "street");
    const float aspect = palette.Number("aspect", 1.5f);
    const Vec3 sky = palette.Color("sky", "#a9c8e2"), haze = palette.Color("haze", "#e9edf0"),
               leaf = palette.Color("leaf", "#8aa25a"), shade = palette.Color("shade", "#3d5531");
    const auto seed = uint32_t(palette.Number("seed", 1));
    const bool isNight = palette.Number("night", 0) > 0;
    const auto heaven = [=](Vec2 p) {
        const float cloud = Smooth(.05f, 1.05f, Cloud(p * Vec2(2.2f, 4.5f), {1000, 1000}, 6, seed));
        return glm::mix(glm::mix(haze, sky, Smooth(.3f, 1, p.y)), isNight ? haze : Vec3(1),
                        cloud * (isNight ? .25f : .75f));
    };
    const std::function<Vec3(Vec2)> scene = [=](Vec2 p) -> Vec3 {
        Vec3 color = heaven(p);
        if (kind == "street") {
            static constexpr Vec3 kWalls[] = {
                {.86f, .72f, .53f}, {.80f, .55f, .43f}, {.90f, .83f, .70f}, {.76f, .66f, .55f}, {.88f, .76f, .65f}};
            float x = -.1f;
            for (int i = 0; i < 6; i++) {
                const float width = .24f + .12f * Chance(i, 1, seed), top = .66f + .14f * Chance(i, 2, seed);
                if (p.x >= x && p.x < x + width && p.y < top && p.y > .2f) {
                    const int storeys = 3 + int(Chance(i, 3, seed) * 2);
                    color = House(
                        Vec2((p.x - x) / width * std::floor(width / .085f), (p.y - .2f) / (top - .2f) * float(storeys)),
                        kWalls[i % 5] * (isNight ? .28f : 1.f), isNight, seed + uint32_t(i));
                    if (p.y > top - .018f) color = Vec3(.58f, .38f, .29f) * (isNight ? .3f : 1.f);
                }
                x += width;
            }
            if (p.y <= .2f)
                color = glm::mix(Vec3(.52f, .5f, .48f), Vec3(.66f, .64f, .6f), Smooth(.2f, 0, p.y)) *
                            (isNight ? .3f : 1.f) +
                        Noise(p * Vec2(40, 160), {100000, 100000}, seed) * .02f;
            if (p.y > .155f && p.y < .2f) color = Vec3(.7f, .67f, .62f) * (isNight ? .3f : 1.f);
            for (int i = 0; i < 4; i++)
                PlantTree(color, p, {aspect * (.08f + .28f * float(i)) + .06f * Chance(i, 9, seed), .13f},
                          .5f + .16f * Chance(i, 8, seed), leaf, shade, seed + uint32_t(i) * 5);
            return color;
        }
        if (kind == "city") {
            for (int layer = 0; layer < 3; layer++) {
                const float far = 1 - float(layer) / 3, unit = .09f + .035f * float(layer);
                const int block = int(std::floor(p.x / unit + float(layer) * .4f));
                const float top =
                    .34f + .1f * far + (.42f - .09f * float(layer)) * std::pow(Chance(block, layer, seed), 1.5f);
                if (p.y > top) continue;
                const Vec2 q((p.x / unit + float(layer) * .4f - float(block)) * 6, p.y / unit * 7);
                const Vec3 wall =
                    glm::mix(Vec3(.5f, .54f, .6f), Vec3(.72f, .71f, .7f), Chance(block, layer + 5, seed)) *
                    (isNight ? .22f : 1.f);
                const Vec2 t = q - glm::floor(q);
                const bool isPane = t.x > .2f && t.x < .82f && t.y > .25f && t.y < .8f;
                const bool isLit = isNight && Chance(int(q.x) + block * 9, int(q.y), seed + uint32_t(layer)) > .62f;
                color = glm::mix(isPane ? (isLit ? Vec3(1, .85f, .58f) : wall * .62f + sky * .22f) : wall, haze,
                                 far * .55f);
            }
            return color;
        }
        if (kind == "sea") {
            const float horizon = .46f;
            if (p.y < horizon) {
                const float depth = 1 / (horizon - p.y + .04f),
                            wave = Noise({p.x * depth * .7f, depth * 2.4f}, {100000, 100000}, seed + 2) +
                                   Noise({p.x * depth * 2, depth * 6}, {100000, 100000}, seed + 3) * .5f;
                color = glm::mix(Vec3(.13f, .42f, .52f), Vec3(.5f, .72f, .76f), Smooth(.1f, horizon, p.y)) +
                        Vec3(.5f) * Smooth(.35f, .95f, wave) * .5f;
            }
            const float beach = .13f + .02f * std::sin(p.x * 5) + Noise({p.x * 6, .5f}, {1000, 1000}, seed) * .012f;
            if (p.y < beach + .016f) color = glm::mix(color, Vec3(.97f), .75f);
            if (p.y < beach) color = Vec3(.89f, .81f, .67f) * (1 + Noise(p * 90.f, {10000, 10000}, seed) * .05f);
            return color;
        }
        // Land: hills or mountains behind, a meadow in front, trees where they belong.
        const bool isHigh = kind == "mountains";
        for (int i = 0; i < 4; i++) {
            const float rough = isHigh ? Cloud({p.x * (1.4f + float(i) * .6f) + float(i) * 9, .3f}, {100000, 100000}, 7,
                                               seed + uint32_t(i)) *
                                             .2f
                                       : Cloud({p.x * (1 + float(i) * .4f) + float(i) * 9, .3f}, {100000, 100000}, 3,
                                               seed + uint32_t(i)) *
                                             .07f;
            const float top = (isHigh ? .74f : .56f) - .085f * float(i) + rough;
            if (p.y > top) continue;
            const Vec3 near = glm::mix(shade, leaf, .45f + .4f * Noise(p * Vec2(30, 60), {100000, 100000}, seed + 7));
            Vec3 land = glm::mix(haze * .86f + sky * .08f, near, std::pow(float(i + 1) / 4, 1.6f));
            if (isHigh && i < 2) {
                const float snow = Smooth(.12f, .0f, top - p.y + Cloud(p * 14.f, {100000, 100000}, 4, seed) * .09f);
                land = glm::mix(glm::mix(Vec3(.47f, .52f, .6f), haze, .25f), Vec3(.97f), snow) *
                       (1 + Cloud(p * Vec2(18, 9), {100000, 100000}, 4, seed + 4) * .1f);
            }
            color = land;
        }
        if (p.y < .27f) {
            const float depth = 1 / (.3f - p.y * .9f);
            color =
                glm::mix(leaf, shade,
                         .25f + .35f * Noise(Vec2(p.x, p.y * 3) * 22.f * depth * .3f, {100000, 100000}, seed + 11)) *
                (1 + .12f * Noise(p * Vec2(190, 70), {100000, 100000}, seed + 12));
        }
        const int trees = kind == "forest" ? 13 : kind == "garden" ? 5 : 2;
        for (int i = 0; i < trees; i++)
            PlantTree(
                color, p,
                {aspect * (float(i) + .3f + .5f * Chance(i, 4, seed)) / float(trees), .25f - .1f * Chance(i, 5, seed)},
                (kind == "forest" ? .62f : .44f) + .2f * Chance(i, 6, seed),
                Tone(leaf, Chance(i, 7, seed) * .2f - .05f), shade, seed + uint32_t(i) * 11);
        return color;
    };
    return [=](Vec2 uv) {
        // Far things are a little out of focus.
        Vec3 sum(0);
        for (int i = 0; i < 4; i++) {
            const float angle = float(i) * 2.4f, far = .0014f * std::sqrt(float(i));
            sum += scene(Vec2(uv.x * aspect, uv.y) + Vec2(std::cos(angle), std::sin(angle)) * far);
        }
        return Spot{glm::clamp(sum / 4.f, 0.f, 1.f), .5f};
    };
}

}  // namespace content
