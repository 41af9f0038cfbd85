#include <algorithm>

#include "content/Painters.h"

namespace content {

namespace {

// A cut through a log. `p` runs from 0 to `cells` along x, with the grain; y across.
struct Wood {
    Vec3 light, dark;
    float rings, wave, pores, streaks, contrast;

    explicit Wood(const Palette& p)
        : light(p.Color("light", "#d8b98e")),
          dark(p.Color("dark", "#b58d5d")),
          rings(p.Number("rings", 9)),
          wave(p.Number("wave", 1)),
          pores(p.Number("pores", .5f)),
          streaks(p.Number("streaks", .5f)),
          contrast(p.Number("contrast", .4f)) {}

    // `size`: how many times the shape of the log, some 60 cm long and 20 cm wide, repeats over the picture.
    Spot At(Vec2 uv, glm::ivec2 size, uint32_t seed) const {
        const Vec2 p = uv * Vec2(size);
        // The rings are the height lines of a long wavy hill: they close to long loops where it has a top.
        const float hill = Noise(p * Vec2(1, 2), size * glm::ivec2(1, 2), seed) * wave +
                           Noise(p * Vec2(3, 5), size * glm::ivec2(3, 5), seed + 1) * wave * .16f;
        const float phase = hill * rings * .55f + p.y * rings;
        const float ring = phase - std::floor(phase);
        // Late wood is a narrow dark line that ends sharply.
        const float late = Smooth(.15f, .93f, ring) * (1 - Smooth(.93f, 1, ring));
        const float fine = Noise(p * Vec2(7, 170), size * glm::ivec2(7, 170), seed + 3) * .6f +
                           Noise(p * Vec2(16, 330), size * glm::ivec2(16, 330), seed + 4) * .4f;
        const float streak = Noise(p * Vec2(1, 14), size * glm::ivec2(1, 14), seed + 5);
        const float pore = Smooth(.42f, .8f, Noise(p * Vec2(22, 240), size * glm::ivec2(22, 240), seed + 6)) * pores;
        const float shade = std::clamp(late * contrast + fine * .15f + streak * streaks * .3f + .12f, 0.f, 1.f);
        Spot spot{glm::mix(light, dark, shade), .5f - pore * .5f - late * .08f};
        spot.color = Tone(spot.color, -pore * .28f);
        return spot;
    }
};

}  // namespace

Brush PaintWood(const Palette& palette) {
    const Wood wood(palette);
    const glm::ivec2 size(int(palette.Number("across", 2)), int(palette.Number("up", 5)));
    const auto seed = uint32_t(palette.Number("seed", 1));
    return [=](Vec2 uv) { return wood.At(uv, size, seed); };
}

// Boards in rows, each cut from its own log.
Brush PaintPlanks(const Palette& palette) {
    const Wood wood(palette);
    const int rows = int(palette.Number("rows", 8)), length = int(palette.Number("boards", 2));
    const float joint = palette.Number("joint", .0035f), tones = palette.Number("tones", .1f),
                aspect = palette.Number("aspect", 1);
    const bool isUpright =
        palette.Number("upright", 0) > 0;  // panelling: boards without ends that stand beside each other
    const auto seed = uint32_t(palette.Number("seed", 1));
    return [=](Vec2 uv) {
        if (isUpright) uv = {uv.y, uv.x};
        const int row = int(uv.y * float(rows));
        const float across = uv.y * float(rows) - float(row);
        const float along = uv.x * float(length) + Chance(row, 3, seed);
        const int board = int(std::floor(along)) % length;
        const float within = along - std::floor(along);
        const auto own = uint32_t(row * 31 + board * 7) + seed * 97;
        // A board's own piece of an endless log.
        Spot spot = wood.At({within / float(length) * 1.3f + Chance(row, board, 11),
                             across / float(rows) * .9f + Chance(row, board, 12)},
                            {2, 5}, own % 13 + 1);
        const float tone = (Chance(row, board, seed + 5) - .5f) * 2 * tones;
        spot.color = Tone(spot.color, tone) * glm::mix(Vec3(1), Vec3(1.02f, 1, .96f), Chance(row, board, seed + 6));
        const float end = isUpright ? 1 : std::min(within, 1 - within) / float(length) * aspect;
        const float edge = std::min(std::min(across, 1 - across) / float(rows), end);
        const float gap = Joint(edge, joint / float(rows) * 3);
        spot.color = glm::mix(spot.color, wood.dark * .5f, gap * .7f);
        spot.height = spot.height * .12f + .6f - gap * .6f;
        return spot;
    };
}

// Blocks laid at right angles, in a square of 2 n x 2 n half blocks.
Brush PaintHerringbone(const Palette& palette) {
    const Wood wood(palette);
    const int ratio = int(palette.Number("ratio", 5)), repeat = int(palette.Number("repeat", 1));
    const float tones = palette.Number("tones", .1f), joint = palette.Number("joint", .016f);
    const auto seed = uint32_t(palette.Number("seed", 1));
    return [=](Vec2 uv) {
        // The pattern repeats after 2 * ratio cells in both directions. In each row, a lying block of `ratio` cells
        // begins at x = y (mod 2 ratio); the other cells belong to standing blocks.
        const int period = 2 * ratio;
        const Vec2 p = uv * float(period * repeat);
        const int x = int(p.x), y = int(p.y);
        const int shift = ((x - y) % period + period) % period;
        const bool lies = shift < ratio;
        int startX, startY;
        if (lies) startX = x - shift, startY = y;
        else startX = x, startY = y - (period - 1 - shift);
        const float along = (lies ? p.x - float(startX) : p.y - float(startY)) / float(ratio),
                    across = lies ? p.y - float(y) : p.x - float(x);
        const auto wrap = [&](int v) { return ((v % (period * repeat)) + period * repeat) % (period * repeat); };
        const int a = wrap(startX), b = wrap(startY) * 2 + lies;
        Spot spot = wood.At({along * .16f + Chance(a, b, 1), across * .05f + Chance(a, b, 2)}, {2, 5},
                            uint32_t(Chance(a, b, 3) * 12) + 1);
        spot.color = Tone(spot.color, (Chance(a, b, seed) - .5f) * 2 * tones + (lies ? .02f : -.02f));
        const float gap =
            Joint(std::min(std::min(across, 1 - across), std::min(along, 1 - along) * float(ratio)), joint);
        spot.color = glm::mix(spot.color, wood.dark * .5f, gap * .7f);
        spot.height = spot.height * .12f + .6f - gap * .6f;
        return spot;
    };
}

}  // namespace content
