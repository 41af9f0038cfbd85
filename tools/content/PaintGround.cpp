/*
 * Makes brushes for grounds and for roofs, each answering colour and height at a place uv. The
 * ground's kind is compared once, when the brush is made, so painting a place no longer looks at
 * the name. The brushes hold their colours and seed by value, and layers within one add different
 * numbers to the seed so that their noise differs.
 */
#include <algorithm>

#include "content/Painters.h"
#include "engine/base/Numbers.h"

namespace content {

// An unknown kind throws here, before there is a brush.
Brush PaintGround(const Palette& palette) {
    const std::string kind = palette.Word("kind", "grass");
    const Vec3 color = palette.Color("color", "#7d9a4c"), second = palette.Color("second", "#55733a");
    const auto seed = uint32_t(palette.Number("seed", 1));
    if (kind == "grass")
        return [=](Vec2 uv) {
            // Blades: thin noise, upright and across, the brightest on top.
            float best = -1;
            for (int k = 0; k < 5; k++) {
                // Three layers have cells longer across and two have upright ones; the highest
                // value wins, as the top blade would.
                const glm::ivec2 cells(k % 2 ? 150 : 60, k % 2 ? 60 : 150);
                best = std::max(best, Noise(uv * Vec2(cells), cells, seed + uint32_t(k) * 3));
            }
            const float cloud = Cloud(uv * 5.f, {5, 5}, 4, seed + 40);
            return Spot{Tone(glm::mix(second, color, std::clamp(.2f + best * .75f, 0.f, 1.f)), cloud * .13f),
                        std::clamp(best, 0.f, 1.f)};
        };
    if (kind == "gravel" || kind == "pebbles")
        return [=](Vec2 uv) {
            const int cells = kind == "gravel" ? 40 : 16;
            const auto stone = FindNearestStone(uv, cells, seed, [](Vec2 way, int, int) { return glm::length(way); });
            // The gap between the two nearest stones is 0 on a seam and grows inwards, so a stone
            // rises from 0 to full height at a gap of .5.
            const float round = Smooth(0, .5f, stone.next - stone.distance);
            return Spot{Tone(glm::mix(color, second, Chance(stone.x * 501 + stone.y, 1, seed)),
                             round * .35f - .3f + Noise(uv * 200.f, {200, 200}, seed) * .05f),
                        round};
        };
    if (kind == "water")
        return [=](Vec2 uv) {
            const Vec2 warp(Cloud(uv * 4.f, {4, 4}, 2, seed + 1), Cloud(uv * 4.f, {4, 4}, 2, seed + 2));
            // Noise crosses 0 along lines. Light falls only where the sum is under .3, so both
            // nets must be near such a line.
            const float net = std::abs(Noise(uv * 7.f + warp * .9f, {7, 7}, seed)) +
                              std::abs(Noise(uv * 9.f + warp, {9, 9}, seed + 5)) * .6f;
            const float light = 1 - Smooth(0, .3f, net);
            return Spot{glm::mix(glm::mix(second, color, .5f + warp.x * .4f), Vec3(.93f, 1, 1), light * .5f),
                        .5f + warp.y * .4f};
        };
    if (kind == "sky")
        return [=](Vec2 uv) {
            // The cosine below is the same at uv.y 0 and 1, so the sky's colour closes there.
            const float cloud = Smooth(.05f, .9f, Cloud(uv * Vec2(3, 4), {3, 4}, 6, seed));
            return Spot{glm::mix(glm::mix(color, second, .5f + .5f * std::cos(2 * kPi * uv.y)), Vec3(1), cloud), .5f};
        };
    throw RecipeError(Concat("no ground is called ", kind));
}

// Roof tiles in rows that lie over each other.
Brush PaintRoof(const Palette& palette) {
    const Vec3 color = palette.Color("color", "#a4573c");
    const int columns = int(palette.Number("columns", 8)), rows = int(palette.Number("rows", 6));
    const float round = palette.Number("round", 1);
    const auto seed = uint32_t(palette.Number("seed", 1));
    return [=](Vec2 uv) {
        const int row = int(uv.y * float(rows));
        // Flat tiles, with round at 0, shift by half a tile in odd rows. An even number of rows
        // keeps that alternation going across the edge.
        const float up = uv.y * float(rows) - float(row), x = uv.x * float(columns) + (row % 2 ? .5f * (1 - round) : 0);
        const int column = int(std::floor(x)) % columns;
        const float t = x - std::floor(x), wave = round > 0 ? .5f + .5f * std::sin(2 * kPi * t)
                                                            : 1 - (1 - Smooth(.01f, .04f, std::min(t, 1 - t)));
        const float lip = Smooth(0, .07f, up);
        const float cloud = Cloud(uv * 30.f, {30, 30}, 3, seed);
        // The lip darkens the lowest 7 percent of a row. Above it the height sinks towards the
        // next row, so each row seems to slip under the one above.
        return Spot{Tone(color, (wave - .6f) * .35f - (1 - lip) * .5f - up * .1f +
                                    (Chance(column, row, seed) - .5f) * .16f + cloud * .06f),
                    std::clamp(wave * .45f + (1 - up) * .4f * lip, 0.f, 1.f)};
    };
}

}  // namespace content
