/*
 * Builds brushes for stone, tiles and plaster. A builder reads its settings from the palette and
 * returns a function that holds copies of them and turns a place into a colour and a height. Tiles
 * hand their own palette to the stone builder, so one recipe sets both, and then lay tones, bevels
 * and joints over the stone's spot. Noise layers add different offsets to the seed to keep them
 * apart.
 */
#include <algorithm>

#include "content/Painters.h"
#include "engine/base/Numbers.h"

namespace content {

// The body of a tile or stone: each style is a small function of the place and the tile's own number.
Brush PaintStone(const Palette& palette) {
    const std::string kind = palette.Word("stone", "plain");
    const Vec3 color = palette.Color("color", "#e9e6e0"), vein = palette.Color("vein", "#8f8a84"),
               second = palette.Color("second", "#cfc8bd");
    const float strength = palette.Number("strength", 1);
    const auto seed = uint32_t(palette.Number("seed", 1));
    if (kind == "marble")
        return [=](Vec2 uv) {
            // Veins are the zero lines of a cloud that is stretched along a slant and bent a little: a few broad soft
            // ones, and fine ones that come and go.
            const glm::ivec2 cells(2, 2);
            const auto slant = [](Vec2 p, float times) { return Vec2(p.x + p.y, p.y - p.x) * times; };
            const Vec2 warp(Cloud(uv * 5.f, {5, 5}, 4, seed + 1), Cloud(uv * 5.f, {5, 5}, 4, seed + 2));
            const Vec2 p = slant(uv, 1) + warp * .16f;
            // abs() is 0 where the noise changes its sign, so a low value means close to a vein;
            // the added cloud frays the line.
            const float broad =
                std::abs(Noise(p * Vec2(1, 3), {2, 6}, seed) + Cloud(uv * 7.f, {7, 7}, 3, seed + 4) * .12f);
            const float fine =
                std::abs(Noise(p * Vec2(3, 6), {6, 12}, seed + 5) + Cloud(uv * 9.f, {9, 9}, 3, seed + 6) * .14f);
            const float mask = Smooth(-.1f, .7f, Noise(uv * 2.f, cells, seed + 7)),
                        deep = Smooth(-.5f, .6f, Noise(uv * 3.f, {3, 3}, seed + 8));
            // A broad vein is a sharp core up to .035 and a faint halo up to .22. In its middle,
            // with `deep` at 1, they give .5 + .2 = .7; a fine vein crossing there adds up to .38,
            // and the clamp at .92 below still lets some ground through.
            const float lines = (1 - Smooth(0, .035f, broad)) * .5f * deep + (1 - Smooth(0, .22f, broad)) * .2f * deep +
                                (1 - Smooth(0, .028f, fine)) * .38f * mask;
            const float cloud = Cloud(uv * 4.f, {4, 4}, 5, seed + 9);
            return Spot{glm::mix(Tone(color, cloud * .025f), vein,
                                 std::clamp((lines + std::max(0.f, cloud) * .07f) * strength, 0.f, .92f)),
                        .5f};
        };
    if (kind == "granite")
        return [=](Vec2 uv) {
            const float coarse = Noise(uv * 60.f, {60, 60}, seed), mid = Noise(uv * 130.f, {130, 130}, seed + 1),
                        fine = Noise(uv * 260.f, {260, 260}, seed + 2);
            Vec3 result = Tone(color, fine * .12f);
            result = glm::mix(result, second, Smooth(.1f, .35f, coarse + fine * .3f) * strength);
            result = glm::mix(result, vein, Smooth(.3f, .5f, mid + fine * .25f) * strength);
            return Spot{result, .5f};
        };
    if (kind == "terrazzo")
        return [=](Vec2 uv) {
            // Taking .72 of the sum of both sides cuts the corners off a square: at (.3, .3) it
            // gives .43 instead of .3. The factor per stone, from .8 to 1.7, varies the size of
            // the chips.
            const auto stone = FindNearestStone(uv, 26, seed, [=](Vec2 way, int x, int y) {
                const Vec2 d = glm::abs(way);
                return std::max({d.x, d.y, (d.x + d.y) * .72f}) * (.8f + Chance(x, y, seed + 8) * .9f);
            });
            // y stays below 26, so steps of 97 give each square a number of its own.
            const int owner = stone.x * 97 + stone.y;
            const float pick = Chance(owner, 3, seed), size = .16f + Chance(owner, 4, seed) * .24f;
            const Vec3 chip = pick < .4f ? vein : pick < .75f ? second : Tone(color, -.25f);
            // `size` ends at .4 and the soft edge at .43. Divided by the smallest factor, .8, a
            // chip reaches about .54 squares from its middle, so a search of the neighbouring
            // squares finds it.
            const float inside = 1 - Smooth(size - .03f, size + .03f, stone.distance);
            return Spot{glm::mix(Tone(color, Noise(uv * 200.f, {200, 200}, seed) * .03f),
                                 Tone(chip, Noise(uv * 90.f, {90, 90}, seed + 4) * .06f), inside),
                        .5f};
        };
    if (kind == "concrete" || kind == "slate")
        return [=](Vec2 uv) {
            const float cloud = Cloud(uv * 4.f, {4, 4}, 6, seed), fine = Noise(uv * 220.f, {220, 220}, seed + 2);
            // Slate has no pits; its relief comes from the cloud, which counts .35 in its height
            // against .08 for concrete.
            const float pits = kind == "concrete" ? Smooth(.62f, .75f, Noise(uv * 70.f, {70, 70}, seed + 3)) : 0;
            Vec3 result = glm::mix(color, second, std::clamp(.5f + cloud * .45f, 0.f, 1.f));
            return Spot{Tone(result, fine * .04f - pits * .2f),
                        std::clamp(.5f + cloud * (kind == "slate" ? .35f : .08f) - pits * .3f + fine * .04f, 0.f, 1.f)};
        };
    if (kind == "glaze")
        return [=](Vec2 uv) {
            const float cloud = Cloud(uv * 9.f, {9, 9}, 3, seed);
            return Spot{glm::mix(color, second, std::clamp(.5f + cloud * .7f, 0.f, 1.f) * strength),
                        .5f + cloud * .08f};
        };
    // An unknown name throws while the brush is built, before any spot is painted.
    if (kind != "plain") throw RecipeError(Concat("no stone is called ", kind));
    return [=](Vec2 uv) { return Spot{Tone(color, Cloud(uv * 8.f, {8, 8}, 4, seed) * .025f * strength), .5f}; };
}

// Rows of tiles or bricks; `shift` moves every other row. A tile's tone, and a turned piece of its stone, are its own.
Brush PaintTiles(const Palette& palette) {
    const Brush stone = PaintStone(palette);
    const int columns = int(palette.Number("columns", 4)), rows = int(palette.Number("rows", 4));
    const float shift = palette.Number("shift", 0), joint = palette.Number("joint", .03f),
                aspect = palette.Number("aspect", 1);
    const float tones = palette.Number("tones", .03f), rough = palette.Number("rough", 0),
                bevel = palette.Number("bevel", 1), hues = palette.Number("hues", 0);
    const Vec3 grout = palette.Color("grout", "#cfccc6"),
               other = palette.Color("other", palette.Word("color", "#e9e6e0").c_str());
    const bool isChecker = palette.Number("checker", 0) > 0;
    const auto seed = uint32_t(palette.Number("seed", 1));
    return [=](Vec2 uv) {
        const float wide = float(rows) / float(columns) * aspect;  // of a tile, in heights
        const glm::ivec2 ripples(int(float(columns) * 4 * wide), rows * 4);
        const Vec2 wave =
            rough * .05f *
            Vec2(Noise(uv * Vec2(ripples), ripples, seed + 21) / wide, Noise(uv * Vec2(ripples), ripples, seed + 22));
        const float y = uv.y * float(rows) + wave.y;
        // The wave can push y below 0: -.02 gives row -1, which wraps to the last row, so a tile
        // cut by the picture's edge draws the same chance numbers on both sides. With a shift, an
        // even number of rows keeps the alternation across that edge.
        const int row = (int(std::floor(y)) + rows) % rows;
        const float x = uv.x * float(columns) + (row % 2 ? shift : 0) + wave.x;
        const int column = (int(std::floor(x)) + columns) % columns;
        const Vec2 t(x - std::floor(x), y - std::floor(y));
        // The distance to the nearest side, in tile heights. Scaling x by `wide` gives upright and
        // level joints the same width.
        const float edge = std::min(std::min(t.x, 1 - t.x) * wide, std::min(t.y, 1 - t.y));
        // The column and row choose which place of the stone a tile shows. A single tile that
        // fills the picture is not moved.
        Spot spot = stone(uv + Vec2(Chance(column, row, seed + 1), Chance(column, row, seed + 2)) *
                                   (columns * rows > 1 ? 1.f : 0.f));
        // The ratio of the two colours recolours the tile but keeps its pattern: a channel of .76
        // on a ground of .8 becomes .38 when `other` is .4. The floor of .05 prevents a division
        // by 0. The brush holds its own copy of the palette for this call.
        if (isChecker && (row + column) % 2)
            spot.color = spot.color * other / glm::max(palette.Color("color", "#e9e6e0"), Vec3(.05f));
        spot.color = Tone(spot.color, (Chance(column, row, seed + 3) - .5f) * 2 * tones);
        spot.color = glm::mix(spot.color, spot.color * Vec3(1.12f, .92f, .82f), hues * Chance(column, row, seed + 4));
        const float gap = 1 - Smooth(joint * .8f, joint * 1.25f, edge);
        // With a joint of .03 and a bevel of 1 the rise begins .024 from the side and takes .105;
        // a bevel of 0 shortens it to .045.
        const float round = Smooth(0, joint * (1.5f + 2 * bevel), edge - joint * .8f);
        const float body = .35f + .5f * round + (spot.height - .5f) * .3f;
        spot.height = glm::mix(body, .15f + Noise(uv * 150.f, {150, 150}, seed + 8) * .05f, gap);
        if (rough > 0) {
            const float grain = Cloud(uv * 40.f, {40, 40}, 4, seed + 12);
            // Only the height needs to fade the grain out of the joint, because the grout is mixed
            // over the colour afterwards.
            spot.color = Tone(spot.color, grain * .12f * rough), spot.height += grain * .12f * rough * (1 - gap);
        }
        spot.color = glm::mix(spot.color, Tone(grout, Noise(uv * 120.f, {120, 120}, seed + 9) * .05f), gap);
        return spot;
    };
}

Brush PaintPlaster(const Palette& palette) {
    const Vec3 color = palette.Color("color", "#f2f0ec"),
               second = palette.Color("second", palette.Word("color", "#f2f0ec").c_str());
    const float grain = palette.Number("grain", .5f), strokes = palette.Number("strokes", 0),
                clouds = palette.Number("clouds", .3f);
    const auto seed = uint32_t(palette.Number("seed", 1));
    return [=](Vec2 uv) {
        const float cloud = Cloud(uv * 4.f, {4, 4}, 5, seed);
        const Vec2 warp(Cloud(uv * 6.f, {6, 6}, 2, seed + 1), Cloud(uv * 6.f, {6, 6}, 2, seed + 2));
        // With 60 cells across and 7 along, the noise is drawn out into long strokes along x, and
        // the warp bends them. Zero `strokes` takes them out of both colour and height.
        const float stroke = Noise((uv * Vec2(7, 60) + warp * Vec2(1.5f, 9)), {7, 60}, seed + 3) * strokes;
        const float fine = Cloud(uv * 120.f, {120, 120}, 2, seed + 4) * grain;
        return Spot{
            Tone(glm::mix(color, second, std::clamp(.5f + cloud * clouds * .8f + stroke * .4f, 0.f, 1.f)), fine * .03f),
            .5f + fine * .25f + stroke * .3f};
    };
}

}  // namespace content
