/*
 * Paints rugs as rows of tufts, each in a single colour. PaintRug gathers the settings in a Rug
 * and picks one of its designs by name. For each place the brush finds the tuft, asks the design
 * for the colour at the tuft's middle, then adds pile shading and shine. The designs keep no state
 * and work in centred coordinates, where the shorter side runs from -1 to 1, so their widths are
 * shares of half that side.
 */
#include <array>

#include "content/Painters.h"

namespace content {

namespace {

// Below 1 inside an eight-sided shape: a diamond whose points are cut off at size / 1.35.
float Star(Vec2 p, float size) {
    return std::max(std::abs(p.x) + std::abs(p.y), std::max(std::abs(p.x), std::abs(p.y)) * 1.35f) / size;
}

// The offset from the middle of the cell that holds v, from -size / 2 to size / 2. For v .7 and
// size .5 the cell's middle is .75 and the answer -.05.
float Repeat(float v, float size) { return (v / size - std::floor(v / size) - .5f) * size; }

// Rugs. Each design answers the colour of the tuft at a place from 0 to 1 in both directions.
struct Rug {
    float aspect;  // the longer side by the shorter one
    Vec3 ground, ink, second, third;
    uint32_t seed;
    bool isRound;

    // From the middle: the shorter side runs from -1 to 1.
    Vec2 Place(Vec2 uv) const { return (uv * 2.f - 1.f) * Vec2(aspect, 1); }
    // Positive on the rug, 0 at its rim. In a round rug it goes below 0 in the corners, and the
    // designs still have to answer a colour there.
    float EdgeOf(Vec2 p) const {
        return isRound ? 1 - glm::length(p) : std::min(aspect - std::abs(p.x), 1 - std::abs(p.y));
    }
    Vec3 Border(Vec2 at) const;
    Vec3 Diamonds(Vec2 at) const;
    Vec3 Medallion(Vec2 at) const;
    Vec3 Arcs(Vec2 at) const;
    Vec3 Lines(Vec2 at) const;
};

Vec3 Rug::Border(Vec2 at) const {
    const float edge = EdgeOf(Place(at));
    return edge > .07f && edge < .13f ? ink : edge > .155f && edge < .17f ? second : ground;
}

Vec3 Rug::Diamonds(Vec2 at) const {
    // The noise shifts places by a little, so straight lines waver as if made by hand.
    const Vec2 p =
        Place(at) + Vec2(Noise(at * 9.f, {1000, 1000}, seed), Noise(at * 9.f, {1000, 1000}, seed + 1)) * .012f;
    const float size = .5f, d = std::abs(Repeat(p.x, size)) + std::abs(Repeat(p.y, size)),
                other = std::abs(Repeat(p.x + size / 2, size)) + std::abs(Repeat(p.y + size / 2, size));
    const float line = std::min(std::abs(d - size * .5f), std::abs(other - size * .5f));
    return line < .014f ? ink : d < .045f || other < .045f ? second : ground;
}

// Works from the rim inwards. Each return settles one ring, so a later test needs only its inner
// limit, and changing the order would change the rings.
Vec3 Rug::Medallion(Vec2 at) const {
    const Vec2 p = Place(at), q = glm::abs(p);
    const float edge = EdgeOf(p);
    if (edge < .025f) return third;
    if (edge < .045f || (edge > .075f && edge < .085f) || (edge > .235f && edge < .25f)) return ink;
    if (edge < .075f) return std::abs(Repeat(q.x + q.y, .07f)) < .02f ? third : second;
    if (edge < .235f) {  // a wide border with rosettes between leaves
        // Tells which side is nearest: if the distance to the x edge is the edge distance, the
        // border runs along y. The tolerance allows for rounding.
        const float along = std::abs(aspect - q.x - edge) < .001f ? q.y : q.x;
        // Rosettes stand every .2 along the border, centred on .16, the middle between .085 and
        // .235.
        const Vec2 r(Repeat(along, .2f), edge - .16f);
        // Eight petals: the radius swings between .032 and .06.
        const float angle = std::atan2(r.y, r.x), petal = .046f + .014f * std::cos(8 * angle), far = glm::length(r);
        if (far < .014f) return ink;
        if (far < petal) return third;
        // Half a step further along, so a leaf falls between two rosettes.
        const Vec2 leaf(Repeat(along + .1f, .2f), edge - .16f);
        return Star(leaf * Vec2(1, .6f), .03f) < 1 ? second : ink * .92f + .03f;
    }
    // The middle: a scalloped shield in a shield, and sprigs in the field around it.
    const Vec2 m = p * Vec2(1 / (aspect * .52f), 1 / .62f);
    const float angle = std::atan2(m.y, m.x), r = glm::length(m) * (1 + .07f * std::cos(12 * angle));
    if (r < .16f) return third;
    if (r < .2f || (r > .6f && r < .64f)) return ink;
    // Twelve petals reach out to between .3 and .5; beyond them the product of two waves scatters
    // spots of ground.
    if (r < .6f)
        return std::abs(std::sin(angle * 6)) * .2f + .3f > r    ? third
               : std::sin(r * 34) * std::cos(angle * 12) > .55f ? ground
                                                                : second;
    if (r < .92f) return std::sin(angle * 16) * std::sin(r * 26) > .5f ? second : ground;
    if (r < .96f) return ink;
    // Every second column moves by half a step, so the sprigs are staggered. As q holds absolute
    // values, the four quarters mirror each other.
    const Vec2 s(Repeat(q.x, .16f), Repeat(q.y + (int(q.x / .16f) % 2 ? .08f : 0), .16f));
    return Star(s, .028f) < 1 ? third : std::abs(s.x) < .006f && std::abs(s.y) < .055f ? ground * .8f : second * .94f;
}

Vec3 Rug::Arcs(Vec2 at) const {
    const Vec2 p = Place(at);
    Vec3 color = ground;
    const std::array<std::pair<Vec2, Vec3>, 4> forms{{{{-.55f * aspect, .45f}, second},
                                                      {{.5f * aspect, -.35f}, ink},
                                                      {{.62f * aspect, .7f}, third},
                                                      {{-.2f * aspect, -.75f}, third}}};
    // Later forms lie over earlier ones, and each is given a size .06 smaller than the last.
    for (size_t i = 0; i < forms.size(); i++)
        color =
            glm::mix(color, forms[i].second, Blob(p, forms[i].first, .5f - .06f * float(i), .25f, seed + uint32_t(i)));
    const float r = glm::distance(p, Vec2(-.1f * aspect, .1f));
    return std::abs(r - .5f) < .012f || std::abs(r - .56f) < .012f ? ink : color;
}

Vec3 Rug::Lines(Vec2 at) const {
    const Vec2 p = Place(at);
    // The distance from the middle of a strip .36 wide, so the test for second gives a pair of
    // lines, one on each side of the ink line.
    const float x = std::abs(Repeat(p.x, .36f));
    return x < .012f ? ink : x > .1f && x < .112f ? second : std::abs(p.x) > aspect * .9f ? ink : ground;
}

// A new design needs a line here to be found by name.
constexpr std::pair<std::string_view, Vec3 (Rug::*)(Vec2) const> kDesigns[] = {{"border", &Rug::Border},
                                                                               {"diamonds", &Rug::Diamonds},
                                                                               {"medallion", &Rug::Medallion},
                                                                               {"arcs", &Rug::Arcs},
                                                                               {"lines", &Rug::Lines}};

}  // namespace

// The brush holds its own copy of the rug and calls the chosen member function on it.
Brush PaintRug(const Palette& palette) {
    const Rug rug{palette.Number("aspect", 1.4f),    palette.Color("ground", "#e6ddcd"),
                  palette.Color("ink", "#5c6a73"),   palette.Color("second", "#b98a6b"),
                  palette.Color("third", "#d9c7a4"), uint32_t(palette.Number("seed", 1)),
                  palette.Number("circle", 0) > 0};
    const auto design = PainterOf(kDesigns, palette.Word("kind", "border"));
    // The pile: short tufts in rows, each of one colour, and a soft shine where a hand went over it.
    return [=](Vec2 uv) {
        // 190 tufts on the shorter side and 190 times aspect on the longer, 266 at 1.4, keep the
        // tufts square.
        const Vec2 tufts(190 * rug.aspect, 190), cell = glm::floor(uv * tufts), t = uv * tufts - cell - .5f;
        // Asking at the tuft's middle gives the whole tuft one colour, so a design's edges follow
        // the tufts.
        const Vec3 color = (rug.*design)((cell + .5f) / tufts);
        // The height reaches 0 at about .67 from the middle, so only the corners between tufts
        // touch the bottom.
        const float height = std::clamp(1 - glm::dot(t, t) * 2.2f, 0.f, 1.f),
                    cloud = Cloud(uv * Vec2(5 * rug.aspect, 5), {1000, 1000}, 3, rug.seed + 50);
        return Spot{Tone(color, cloud * .035f + (Chance(int(cell.x), int(cell.y), rug.seed) - .5f) * .09f -
                                    (1 - height) * .16f),
                    height};
    };
}

}  // namespace content
