/*
 * Turns a palette of named numbers and colours into brushes, functions that answer the colour and
 * height of a woven, piled or leathery surface at a place uv. A painter reads its settings once
 * and its lambda holds them by value, so painting no longer needs the palette. The lambda keeps
 * nothing between calls: it scales uv to a grid, finds the thread, tuft, cell or cane there, and
 * draws chances from that one's number and the seed. Height comes first, as the colour is shaded
 * from it.
 */
#include <algorithm>

#include "content/Painters.h"

namespace content {

// Threads over and under each other.
Brush PaintWeave(const Palette& palette) {
    const int threads = int(palette.Number("threads", 64)), over = int(palette.Number("over", 1));
    const Vec3 warp = palette.Color("warp", "#ffffff"), weft = palette.Color("weft", "#f4f4f4");
    const float slub = palette.Number("slub", .3f), melange = palette.Number("melange", .08f),
                deep = palette.Number("deep", .35f);
    const auto seed = uint32_t(palette.Number("seed", 1));
    return [=](Vec2 uv) {
        const Vec2 bend(Noise(uv * 16.f, {16, 16}, seed) * .25f, Noise(uv * 16.f, {16, 16}, seed + 9) * .25f);
        const Vec2 p = uv * float(threads) + bend;
        // The bend can push a place past the edge, so the numbers wrap: with 64 threads a floor of
        // -1 becomes 63 and 64 becomes 0. Adding threads first keeps the remainder from being
        // negative.
        const int x = (int(std::floor(p.x)) + threads) % threads, y = (int(std::floor(p.y)) + threads) % threads;
        const Vec2 t = p - glm::floor(p) - .5f;
        // With over at 1 this is a checkerboard; at 2 the sums 0 and 1 show the warp, 2 and 3 the
        // weft, which makes diagonal ribs. They meet across the edge only if threads is a multiple
        // of twice over, and over must not be 0.
        const bool isWarpUp = ((x + y) / over) % 2 == 0;
        // The thread on top is round across and bows along its length.
        const float across = isWarpUp ? t.x : t.y, along = isWarpUp ? t.y : t.x;
        // At its side a thread is down to the root of 1 - .25 times 3.6, about .32. Threads that
        // pass over several cells stay level, or they would dip in each cell.
        const float round = std::sqrt(std::max(0.f, 1 - across * across * 3.6f)),
                    bow = over > 1 ? 1 : 1 - along * along * 1.6f;
        // The offset gives warp and weft separate numbers, and so separate chances, for up to 1000
        // threads.
        const int thread = isWarpUp ? x : y + 1000;
        const float thick =
            1 + slub * Noise({isWarpUp ? uv.y * 9 : uv.x * 9, float(thread) + .5f}, {9, 100000}, seed + 2);
        const float fleck = (Chance(thread, int((isWarpUp ? uv.y : uv.x) * 40), seed + 4) - .5f) * 2 * melange +
                            (Chance(thread, 1, seed + 5) - .5f) * melange;
        Spot spot{isWarpUp ? warp : weft, std::clamp(round * bow * thick * .8f, 0.f, 1.f)};
        spot.color = Tone(spot.color, fleck - (1 - spot.height) * deep);
        return spot;
    };
}

// Pile of short tufts: carpets, velvet, plush.
Brush PaintPile(const Palette& palette) {
    const int tufts = int(palette.Number("tufts", 90));
    const Vec3 color = palette.Color("color", "#ffffff"),
               second = palette.Color("second", palette.Word("color", "#ffffff").c_str());
    const float deep = palette.Number("deep", .4f), clouds = palette.Number("clouds", .08f),
                loops = palette.Number("loops", 0);
    const auto seed = uint32_t(palette.Number("seed", 1));
    return [=](Vec2 uv) {
        const Vec2 p = uv * float(tufts);
        float nearest = 9;
        int owner = 0;
        // A centre may lie .4 off the middle of its cell, so the nearest tuft can belong to a
        // neighbour.
        for (int dy = -1; dy <= 1; dy++)
            for (int dx = -1; dx <= 1; dx++) {
                const int x = int(std::floor(p.x)) + dx, y = int(std::floor(p.y)) + dy;
                // Only the chances use the wrapped cell; the centre keeps x and y, so tufts at
                // opposite edges match and distances stay true.
                const int wx = (x + tufts) % tufts, wy = (y + tufts) % tufts;
                const float loose = 1 - loops;
                const Vec2 center =
                    Vec2(x, y) + .5f + (Vec2(Chance(wx, wy, seed), Chance(wx, wy, seed + 1)) - .5f) * .8f * loose;
                const float distance = glm::distance(p, center);
                if (distance < nearest) nearest = distance, owner = wx * 1000 + wy;
            }
        const float height = std::clamp(1 - nearest * nearest * 1.7f, 0.f, 1.f);
        const float cloud = Cloud(uv * 5.f, {5, 5}, 3, seed + 3) * clouds;
        Spot spot{glm::mix(color, second, Chance(owner, 2, seed) > .5f ? 1.f : 0.f), height};
        spot.color = Tone(spot.color, cloud + (Chance(owner, 1, seed) - .5f) * .1f - (1 - height) * deep);
        return spot;
    };
}

// Finds the two nearest cell centres; where both are about equally far, the place lies on a border
// and becomes a crack.
Brush PaintLeather(const Palette& palette) {
    const Vec3 color = palette.Color("color", "#ffffff");
    const int cells = int(palette.Number("cells", 70));
    const auto seed = uint32_t(palette.Number("seed", 1));
    return [=](Vec2 uv) {
        const Vec2 p =
            uv * float(cells) + Vec2(Noise(uv * 20.f, {20, 20}, seed + 5), Noise(uv * 20.f, {20, 20}, seed + 6)) * .8f;
        float nearest = 9, next = 9;
        for (int dy = -1; dy <= 1; dy++)
            for (int dx = -1; dx <= 1; dx++) {
                const int x = int(std::floor(p.x)) + dx, y = int(std::floor(p.y)) + dy, wx = (x + cells) % cells,
                          wy = (y + cells) % cells;
                const float d = glm::distance(p, Vec2(x, y) + Vec2(Chance(wx, wy, seed), Chance(wx, wy, seed + 1)));
                // The old nearest must move to next before it is overwritten.
                if (d < nearest) next = nearest, nearest = d;
                else next = std::min(next, d);
            }
        const float crack = 1 - Smooth(0, .16f, next - nearest), cloud = Cloud(uv * 5.f, {5, 5}, 4, seed + 3);
        return Spot{Tone(color, cloud * .07f - crack * .16f), .7f - crack * .45f};
    };
}

// Canes or rushes, woven in pairs.
Brush PaintBasket(const Palette& palette) {
    const Vec3 light = palette.Color("light", "#d9bd8f"), dark = palette.Color("dark", "#8d6a3f");
    const int cells = int(palette.Number("cells", 16)), canes = int(palette.Number("canes", 3));
    const auto seed = uint32_t(palette.Number("seed", 1));
    return [=](Vec2 uv) {
        const Vec2 p = uv * float(cells);
        const int x = int(p.x), y = int(p.y);
        const Vec2 t = p - Vec2(x, y);
        const bool lies = (x + y) % 2 == 0;
        const float across = (lies ? t.y : t.x) * float(canes), along = lies ? t.x : t.y;
        const int cane = int(across);
        const float round =
            std::sqrt(std::max(0.f, 1 - 4 * (across - float(cane) - .5f) * (across - float(cane) - .5f)));
        const float height = round * (.55f + .45f * std::sin(kPi * along));
        // Numbers a cane through the whole picture, so it keeps its tone wherever it surfaces:
        // with 3 canes, cane 1 of row 2 is 7. The flag lies keeps the two directions apart.
        const float tone = Chance((lies ? y : x) * canes + cane, lies, seed);
        const float fiber = Noise(lies ? uv * Vec2(60, 400) : uv * Vec2(400, 60),
                                  lies ? glm::ivec2(60, 400) : glm::ivec2(400, 60), seed);
        return Spot{
            Tone(glm::mix(dark, light, std::clamp(.25f + height * .8f, 0.f, 1.f)), (tone - .5f) * .18f + fiber * .08f),
            height};
    };
}

}  // namespace content
