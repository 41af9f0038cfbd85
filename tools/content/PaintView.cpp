/*
 * Paints what lies outside a window from far to near: later steps paint over earlier ones, so the
 * order of drawing decides what stands in front. PaintView fills a View from the palette, looks up
 * a scene by name and calls it four times per spot, with x stretched by the aspect. A scene starts
 * from the sky and lays land, water or buildings over it. Nothing is kept between spots: houses,
 * hills and trees are worked out anew from the seed, so their chance numbers must depend on the
 * object and not on the spot.
 */
#include "content/Painters.h"

namespace content {

namespace {

// The crown of a tree: bunches of leaves, lit from the upper left. `color` is changed where it stands.
void PlantTree(Vec3& color, Vec2 p, Vec2 root, float height, Vec3 light, Vec3 dark, uint32_t seed) {
    const Vec2 q = (p - root) / height;
    // The bunches below reach .315 + .12 = .435 sideways before the leaf noise frays them, so this
    // box spares spots beside the tree the loop.
    if (std::abs(q.x) > .5f || q.y < -.03f || q.y > 1.15f) return;
    // The scale follows the root of the height: a tree four times as tall has leaves twice as
    // large.
    const float leaves = Noise(p * 90.f / std::sqrt(height), {100000, 100000}, seed) * .55f +
                         Noise(p * 210.f / std::sqrt(height), {100000, 100000}, seed + 1) * .3f;
    // The trunk comes before the crown, so that leaves hide its upper end.
    if (std::abs(q.x) < .018f + (1 - q.y) * .012f && q.y > -.02f && q.y < .62f)
        color = glm::mix(Vec3(.24f, .2f, .17f), Vec3(.42f, .36f, .31f), Smooth(.02f, -.02f, q.x));
    for (int i = 0; i < 34; i++) {
        // The root of the chance spreads the bunches evenly over the disc; without it they would
        // crowd in the middle.
        const float angle = Chance(i, 1, seed) * 6.283f, far = std::sqrt(Chance(i, 2, seed)) * .3f;
        const Vec2 center(std::cos(angle) * far * 1.05f, .66f + std::sin(angle) * far);
        const float radius = .07f + .05f * Chance(i, 3, seed);
        const Vec2 d = (q - center) / radius;
        if (glm::length(d) + leaves > 1) continue;
        // Brighter to the upper left of a bunch and higher up in the crown. In a bunch at .66, d =
        // (-.5, .5) gives .5 + .26 = .76 and the opposite side .24, before the leaf noise.
        const float lit = std::clamp(.5f + (d.y - d.x) * .26f + (center.y - .66f) * .9f + leaves * .5f, 0.f, 1.f);
        color = glm::mix(dark, light, lit);
    }
}

// A front with rows of windows; `p` in storeys from its lower left corner.
Vec3 House(Vec2 p, Vec3 wall, bool isNight, uint32_t seed) {
    const Vec2 cell = glm::floor(p), t = p - cell;
    const int column = int(cell.x), row = int(cell.y);
    Vec3 color = Tone(wall, Cloud(p * 1.3f, {100000, 100000}, 3, seed) * .05f - (t.y > .955f ? .12f : 0.f));
    // Doors stand in columns 1, 4, 7 and so on of the lowest storey; their foot of 0 brings the
    // opening down to the ground.
    const bool isDoor = row == 0 && column % 3 == 1;
    const float left = .3f, right = .7f, foot = isDoor ? 0 : .24f, head = .82f;
    if (t.x > left - .05f && t.x < right + .05f && t.y > foot - .04f && t.y < head + .05f) color = Tone(wall, .14f);
    // Column and row stay out of this draw, so the windows of one house agree on having shutters.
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
        // This follows the bars, so the door hides them below .7 and leaves a pane with its
        // upright bar above.
        if (isDoor && t.y < .7f) color = Vec3(.36f, .28f, .22f);
    }
    return color;
}

// What is seen through a window. Each scene paints the colour at a place from 0 to 1 in height, and to `aspect` in
// width.
struct View {
    float aspect;  // width by height
    Vec3 sky, haze, leaf, shade;
    uint32_t seed;
    bool isNight;

    Vec3 Sky(Vec2 p) const {
        const float cloud = Smooth(.05f, 1.05f, Cloud(p * Vec2(2.2f, 4.5f), {1000, 1000}, 6, seed));
        return glm::mix(glm::mix(haze, sky, Smooth(.3f, 1, p.y)), isNight ? haze : Vec3(1),
                        cloud * (isNight ? .25f : .75f));
    }
    // Hills or mountains behind, a meadow in front, and trees of that height.
    Vec3 Land(Vec2 p, bool isHigh, int trees, float height) const;

    Vec3 Street(Vec2 p) const;
    Vec3 City(Vec2 p) const;
    Vec3 Sea(Vec2 p) const;
    Vec3 Mountains(Vec2 p) const { return Land(p, true, 2, .44f); }
    Vec3 Garden(Vec2 p) const { return Land(p, false, 5, .44f); }
    Vec3 Forest(Vec2 p) const { return Land(p, false, 13, .62f); }
};

Vec3 View::Street(Vec2 p) const {
    Vec3 color = Sky(p);
    static constexpr Vec3 kWalls[] = {
        {.86f, .72f, .53f}, {.80f, .55f, .43f}, {.90f, .83f, .70f}, {.76f, .66f, .55f}, {.88f, .76f, .65f}};
    // The first house begins left of the picture and is cut by its edge. The widths add up, so a
    // change to one house moves those after it.
    float x = -.1f;
    for (int i = 0; i < 6; i++) {
        const float width = .24f + .12f * Chance(i, 1, seed), top = .66f + .14f * Chance(i, 2, seed);
        if (p.x >= x && p.x < x + width && p.y < top && p.y > .2f) {
            const int storeys = 3 + int(Chance(i, 3, seed) * 2);
            // Rounding down to whole windows keeps a house from ending in the middle of one: a
            // width of .24 gives 2, and .36 gives 4.
            color =
                House(Vec2((p.x - x) / width * std::floor(width / .085f), (p.y - .2f) / (top - .2f) * float(storeys)),
                      kWalls[i % 5] * (isNight ? .28f : 1.f), isNight, seed + uint32_t(i));
            if (p.y > top - .018f) color = Vec3(.58f, .38f, .29f) * (isNight ? .3f : 1.f);
        }
        x += width;
    }
    if (p.y <= .2f)
        color = glm::mix(Vec3(.52f, .5f, .48f), Vec3(.66f, .64f, .6f), Smooth(.2f, 0, p.y)) * (isNight ? .3f : 1.f) +
                Noise(p * Vec2(40, 160), {100000, 100000}, seed) * .02f;
    if (p.y > .155f && p.y < .2f) color = Vec3(.7f, .67f, .62f) * (isNight ? .3f : 1.f);
    for (int i = 0; i < 4; i++)
        PlantTree(color, p, {aspect * (.08f + .28f * float(i)) + .06f * Chance(i, 9, seed), .13f},
                  .5f + .16f * Chance(i, 8, seed), leaf, shade, seed + uint32_t(i) * 5);
    return color;
}

Vec3 View::City(Vec2 p) const {
    Vec3 color = Sky(p);
    // From the farthest layer to the nearest, `far` is 1, .67 and .33, so the haze takes 55, 37
    // and 18 percent of the colour.
    for (int layer = 0; layer < 3; layer++) {
        const float far = 1 - float(layer) / 3, unit = .09f + .035f * float(layer);
        const int block = int(std::floor(p.x / unit + float(layer) * .4f));
        // The power of 1.5 makes high towers rarer. The farthest layer ends between .44 and .86
        // and the nearest between .37 and .61, so towers behind can rise above those in front.
        const float top = .34f + .1f * far + (.42f - .09f * float(layer)) * std::pow(Chance(block, layer, seed), 1.5f);
        if (p.y > top) continue;
        const Vec2 q((p.x / unit + float(layer) * .4f - float(block)) * 6, p.y / unit * 7);
        const Vec3 wall = glm::mix(Vec3(.5f, .54f, .6f), Vec3(.72f, .71f, .7f), Chance(block, layer + 5, seed)) *
                          (isNight ? .22f : 1.f);
        const Vec2 t = q - glm::floor(q);
        const bool isPane = t.x > .2f && t.x < .82f && t.y > .25f && t.y < .8f;
        // A block is six windows wide, so steps of 9 give neighbouring blocks different window
        // numbers.
        const bool isLit = isNight && Chance(int(q.x) + block * 9, int(q.y), seed + uint32_t(layer)) > .62f;
        color = glm::mix(isPane ? (isLit ? Vec3(1, .85f, .58f) : wall * .62f + sky * .22f) : wall, haze, far * .55f);
    }
    return color;
}

Vec3 View::Sea(Vec2 p) const {
    Vec3 color = Sky(p);
    const float horizon = .46f;
    if (p.y < horizon) {
        // The depth is 1 / .5 = 2 at the bottom of the picture and nears 25 at the horizon, which
        // packs far waves closer together. The .04 keeps the divisor above 0.
        const float depth = 1 / (horizon - p.y + .04f),
                    wave = Noise({p.x * depth * .7f, depth * 2.4f}, {100000, 100000}, seed + 2) +
                           Noise({p.x * depth * 2, depth * 6}, {100000, 100000}, seed + 3) * .5f;
        color = glm::mix(Vec3(.13f, .42f, .52f), Vec3(.5f, .72f, .76f), Smooth(.1f, horizon, p.y)) +
                Vec3(.5f) * Smooth(.35f, .95f, wave) * .5f;
    }
    const float beach = .13f + .02f * std::sin(p.x * 5) + Noise({p.x * 6, .5f}, {1000, 1000}, seed) * .012f;
    // The sand painted next covers this foam again, except for a strip .016 high above the beach.
    if (p.y < beach + .016f) color = glm::mix(color, Vec3(.97f), .75f);
    if (p.y < beach) color = Vec3(.89f, .81f, .67f) * (1 + Noise(p * 90.f, {10000, 10000}, seed) * .05f);
    return color;
}

Vec3 View::Land(Vec2 p, bool isHigh, int trees, float height) const {
    Vec3 color = Sky(p);
    for (int i = 0; i < 4; i++) {
        const float rough =
            isHigh
                ? Cloud({p.x * (1.4f + float(i) * .6f) + float(i) * 9, .3f}, {100000, 100000}, 7, seed + uint32_t(i)) *
                      .2f
                : Cloud({p.x * (1 + float(i) * .4f) + float(i) * 9, .3f}, {100000, 100000}, 3, seed + uint32_t(i)) *
                      .07f;
        const float top = (isHigh ? .74f : .56f) - .085f * float(i) + rough;
        if (p.y > top) continue;
        const Vec3 near = glm::mix(shade, leaf, .45f + .4f * Noise(p * Vec2(30, 60), {100000, 100000}, seed + 7));
        // The share of the near colour grows from .11 over .33 and .63 to 1, so the far ridges
        // sink into the haze.
        Vec3 land = glm::mix(haze * .86f + sky * .08f, near, std::pow(float(i + 1) / 4, 1.6f));
        if (isHigh && i < 2) {
            // The limits stand in falling order: snow is full at the ridge and gone .12 below it,
            // and the cloud makes its lower line ragged.
            const float snow = Smooth(.12f, .0f, top - p.y + Cloud(p * 14.f, {100000, 100000}, 4, seed) * .09f);
            land = glm::mix(glm::mix(Vec3(.47f, .52f, .6f), haze, .25f), Vec3(.97f), snow) *
                   (1 + Cloud(p * Vec2(18, 9), {100000, 100000}, 4, seed + 4) * .1f);
        }
        color = land;
    }
    if (p.y < .27f) {
        // The divisor would reach 0 at a height of .333; the limit of .27 keeps it above .057. As
        // it shrinks, the pattern of the meadow gets finer towards the back.
        const float depth = 1 / (.3f - p.y * .9f);
        color = glm::mix(leaf, shade,
                         .25f + .35f * Noise(Vec2(p.x, p.y * 3) * 22.f * depth * .3f, {100000, 100000}, seed + 11)) *
                (1 + .12f * Noise(p * Vec2(190, 70), {100000, 100000}, seed + 12));
    }
    // Each tree keeps to its own slice of the width: the first of five stands between .06 and .16
    // of it.
    for (int i = 0; i < trees; i++)
        PlantTree(
            color, p,
            {aspect * (float(i) + .3f + .5f * Chance(i, 4, seed)) / float(trees), .25f - .1f * Chance(i, 5, seed)},
            height + .2f * Chance(i, 6, seed), Tone(leaf, Chance(i, 7, seed) * .2f - .05f), shade,
            seed + uint32_t(i) * 11);
    return color;
}

constexpr std::pair<std::string_view, Vec3 (View::*)(Vec2) const> kScenes[] = {
    {"street", &View::Street},       {"city", &View::City},     {"sea", &View::Sea},
    {"mountains", &View::Mountains}, {"garden", &View::Garden}, {"forest", &View::Forest}};

}  // namespace

Brush PaintView(const Palette& palette) {
    const View view{palette.Number("aspect", 1.5f),    palette.Color("sky", "#a9c8e2"),
                    palette.Color("haze", "#e9edf0"),  palette.Color("leaf", "#8aa25a"),
                    palette.Color("shade", "#3d5531"), uint32_t(palette.Number("seed", 1)),
                    palette.Number("night", 0) > 0};
    // An unknown kind throws here, before painting begins. The brush then copies the view and the
    // pointer to the scene, so calls on several threads share nothing that changes.
    const auto scene = PainterOf(kScenes, palette.Word("kind", "street"));
    return [=](Vec2 uv) {
        // Far things are a little out of focus.
        Vec3 sum(0);
        for (int i = 0; i < 4; i++) {
            // One sample lies in the middle and three around it, at .0014, .0020 and .0024;
            // turning by 2.4 radians each time spreads them to different sides.
            const float angle = float(i) * 2.4f, far = .0014f * std::sqrt(float(i));
            sum += (view.*scene)(Vec2(uv.x * view.aspect, uv.y) + Vec2(std::cos(angle), std::sin(angle)) * far);
        }
        return Spot{glm::clamp(sum / 4.f, 0.f, 1.f), .5f};
    };
}

}  // namespace content
