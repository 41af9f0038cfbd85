#include "content/Paint.h"

#include <algorithm>
#include <atomic>
#include <thread>

#include "engine/base/Numbers.h"
#include "engine/base/Text.h"

namespace content {

Vec3 ColorOf(std::string_view hex) {
    if (hex.size() != 7 || hex[0] != '#' ||
        hex.find_first_not_of("0123456789abcdefABCDEF", 1) != std::string_view::npos)
        throw RecipeError(Concat("\"", hex, "\" is no colour such as #d8c9ae"));
    const auto value = uint32_t(std::stoul(std::string(hex.substr(1)), nullptr, 16));
    return Vec3(value >> 16, value >> 8 & 255, value & 255) / 255.f;
}

float Palette::Number(std::string_view name, float missing) const {
    const auto word = words_.find(name);
    return word == words_.end() ? missing : Evaluate(word->second, {});
}

Vec3 Palette::Color(std::string_view name, const char* missing) const {
    const auto word = words_.find(name);
    return ColorOf(word == words_.end() ? missing : word->second);
}

std::string Palette::Word(std::string_view name, const char* missing) const {
    const auto word = words_.find(name);
    return word == words_.end() ? missing : word->second;
}

Vec3 Picture::Average() const {
    glm::dvec3 sum(0);
    for (const Spot& spot : spots) sum += glm::dvec3(spot.color);
    return Vec3(sum / double(spots.size()));
}

// ---- Noise ---------------------------------------------------------------------------------------------------------

float Chance(int a, int b, uint32_t seed) {
    uint32_t h = uint32_t(a) * 374761393u + uint32_t(b) * 668265263u + seed * 2246822519u;
    h = (h ^ (h >> 15)) * 2654435761u, h = (h ^ (h >> 13)) * 1274126177u;
    return float((h ^ (h >> 16)) & 0xffffff) / float(0xffffff);
}

float Smooth(float from, float to, float value) {
    const float t = std::clamp((value - from) / (to - from), 0.f, 1.f);
    return t * t * (3 - 2 * t);
}

float Noise(Vec2 p, glm::ivec2 cells, uint32_t seed) {
    const Vec2 floor = glm::floor(p), t = p - floor, s = t * t * t * (t * (t * 6.f - 15.f) + 10.f);
    const auto wrap = [](int v, int count) { return ((v % count) + count) % count; };
    const auto corner = [&](int dx, int dy) {
        const float angle = 2 * kPi * Chance(wrap(int(floor.x) + dx, cells.x), wrap(int(floor.y) + dy, cells.y), seed);
        return glm::dot(Vec2(std::cos(angle), std::sin(angle)), t - Vec2(dx, dy));
    };
    return glm::mix(glm::mix(corner(0, 0), corner(1, 0), s.x), glm::mix(corner(0, 1), corner(1, 1), s.x), s.y) * 1.5f;
}

float Cloud(Vec2 p, glm::ivec2 cells, int layers, uint32_t seed) {
    float sum = 0, strength = 1;
    for (int i = 0; i < layers; i++, strength /= 2, p *= 2, cells *= 2)
        sum += Noise(p, cells, seed + uint32_t(i) * 101) * strength;
    return sum;
}

std::vector<uint8_t> Relief(const Picture& picture, float depth, int width, int height) {
    std::vector<uint8_t> pixels(size_t(width) * size_t(height) * 4, 255);
    // Each pixel of the smaller picture is the average of those it covers.
    const int sx = std::max(1, picture.width / width), sy = std::max(1, picture.height / height);
    std::vector<float> heights(size_t(width) * size_t(height));
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++) {
            float sum = 0;
            for (int j = 0; j < sy; j++)
                for (int i = 0; i < sx; i++)
                    sum += picture.At(std::min(picture.width - 1, x * sx + i), std::min(picture.height - 1, y * sy + j))
                               .height;
            heights[size_t(y) * size_t(width) + size_t(x)] = sum / float(sx * sy);
        }
    const auto at = [&](int x, int y) {
        return heights[size_t((y + height) % height) * size_t(width) + size_t((x + width) % width)];
    };
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++) {
            const float across = (at(x + 1, y) - at(x - 1, y)) / 2, up = (at(x, y + 1) - at(x, y - 1)) / 2;
            const Vec3 normal = glm::normalize(Vec3(-across * depth * float(width), -up * depth * float(width), 1));
            for (int k = 0; k < 3; k++)
                pixels[(size_t(y) * size_t(width) + size_t(x)) * 4 + size_t(k)] = uint8_t(normal[k] * 127.5f + 128);
        }
    return pixels;
}

// ---- Painters ------------------------------------------------------------------------------------------------------

namespace {

// What a painter is given for each spot: where it is, from 0 to 1.
using Brush = std::function<Spot(Vec2)>;

Vec3 Tone(Vec3 color, float by) { return glm::clamp(color * (1 + by), 0.f, 1.f); }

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
          contrast(p.Number("contrast", .5f)) {}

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

Brush PaintWood(const Palette& palette) {
    const Wood wood(palette);
    const glm::ivec2 size(int(palette.Number("across", 2)), int(palette.Number("up", 5)));
    const auto seed = uint32_t(palette.Number("seed", 1));
    return [=](Vec2 uv) { return wood.At(uv, size, seed); };
}

// The share of the joint at a spot: 0 on the board or tile, 1 in the middle of the joint. `edge` is the distance to it.
float Joint(float edge, float width) { return 1 - Smooth(width * .35f, width, edge); }

// Boards in rows, each cut from its own log.
Brush PaintPlanks(const Palette& palette) {
    const Wood wood(palette);
    const int rows = int(palette.Number("rows", 8)), length = int(palette.Number("boards", 2));
    const float joint = palette.Number("joint", .012f), tones = palette.Number("tones", .1f),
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
        spot.color = glm::mix(spot.color, wood.dark * .45f, gap * .8f);
        spot.height = spot.height * .12f + .6f - gap * .6f;
        return spot;
    };
}

// Blocks laid at right angles, in a square of 2 n x 2 n half blocks.
Brush PaintHerringbone(const Palette& palette) {
    const Wood wood(palette);
    const int ratio = int(palette.Number("ratio", 5)), repeat = int(palette.Number("repeat", 1));
    const float tones = palette.Number("tones", .1f), joint = palette.Number("joint", .05f);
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
        spot.color = glm::mix(spot.color, wood.dark * .45f, gap * .75f);
        spot.height = spot.height * .12f + .6f - gap * .6f;
        return spot;
    };
}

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
        const int x = (int(std::floor(p.x)) + threads) % threads, y = (int(std::floor(p.y)) + threads) % threads;
        const Vec2 t = p - glm::floor(p) - .5f;
        const bool isWarpUp = ((x + y * (over > 1 ? 1 : 1)) / over) % 2 == 0;
        // The thread on top is round across and bows along its length.
        const float across = isWarpUp ? t.x : t.y, along = isWarpUp ? t.y : t.x;
        const float round = std::sqrt(std::max(0.f, 1 - across * across * 3.6f)),
                    bow = over > 1 ? 1 : 1 - along * along * 1.6f;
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
        for (int dy = -1; dy <= 1; dy++)
            for (int dx = -1; dx <= 1; dx++) {
                const int x = int(std::floor(p.x)) + dx, y = int(std::floor(p.y)) + dy;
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

// The body of a tile or stone: each style is a small function of the place and the tile's own number.
Brush StoneOf(const Palette& palette) {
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
            const float broad =
                std::abs(Noise(p * Vec2(1, 3), {2, 6}, seed) + Cloud(uv * 7.f, {7, 7}, 3, seed + 4) * .12f);
            const float fine =
                std::abs(Noise(p * Vec2(3, 6), {6, 12}, seed + 5) + Cloud(uv * 9.f, {9, 9}, 3, seed + 6) * .14f);
            const float mask = Smooth(-.1f, .7f, Noise(uv * 2.f, cells, seed + 7)),
                        deep = Smooth(-.5f, .6f, Noise(uv * 3.f, {3, 3}, seed + 8));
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
            const int cells = int(26);
            const Vec2 p = uv * float(cells);
            float nearest = 9, next = 9;
            int owner = 0;
            for (int dy = -1; dy <= 1; dy++)
                for (int dx = -1; dx <= 1; dx++) {
                    const int x = int(std::floor(p.x)) + dx, y = int(std::floor(p.y)) + dy, wx = (x + cells) % cells,
                              wy = (y + cells) % cells;
                    const Vec2 center = Vec2(x, y) + Vec2(Chance(wx, wy, seed), Chance(wx, wy, seed + 1));
                    const Vec2 d = glm::abs(p - center);
                    const float distance =
                        std::max({d.x, d.y, (d.x + d.y) * .72f}) * (.8f + Chance(wx, wy, seed + 8) * .9f);
                    if (distance < nearest) next = nearest, nearest = distance, owner = wx * 97 + wy;
                    else next = std::min(next, distance);
                }
            const float pick = Chance(owner, 3, seed), size = .16f + Chance(owner, 4, seed) * .24f;
            const Vec3 chip = pick < .4f ? vein : pick < .75f ? second : Tone(color, -.25f);
            const float inside = 1 - Smooth(size - .03f, size + .03f, nearest);
            return Spot{glm::mix(Tone(color, Noise(uv * 200.f, {200, 200}, seed) * .03f),
                                 Tone(chip, Noise(uv * 90.f, {90, 90}, seed + 4) * .06f), inside),
                        .5f};
        };
    if (kind == "concrete" || kind == "slate")
        return [=](Vec2 uv) {
            const float cloud = Cloud(uv * 4.f, {4, 4}, 6, seed), fine = Noise(uv * 220.f, {220, 220}, seed + 2);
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
    if (kind != "plain") throw RecipeError(Concat("no stone is called ", kind));
    return [=](Vec2 uv) { return Spot{Tone(color, Cloud(uv * 8.f, {8, 8}, 4, seed) * .025f * strength), .5f}; };
}

// Rows of tiles or bricks; `shift` moves every other row. A tile's tone, and a turned piece of its stone, are its own.
Brush PaintTiles(const Palette& palette) {
    const Brush stone = StoneOf(palette);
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
        const int row = (int(std::floor(y)) + rows) % rows;
        const float x = uv.x * float(columns) + (row % 2 ? shift : 0) + wave.x;
        const int column = (int(std::floor(x)) + columns) % columns;
        const Vec2 t(x - std::floor(x), y - std::floor(y));
        const float edge = std::min(std::min(t.x, 1 - t.x) * wide, std::min(t.y, 1 - t.y));
        Spot spot = stone(uv + Vec2(Chance(column, row, seed + 1), Chance(column, row, seed + 2)) *
                                   (columns * rows > 1 ? 1.f : 0.f));
        if (isChecker && (row + column) % 2)
            spot.color = spot.color * other / glm::max(palette.Color("color", "#e9e6e0"), Vec3(.05f));
        spot.color = Tone(spot.color, (Chance(column, row, seed + 3) - .5f) * 2 * tones);
        spot.color = glm::mix(spot.color, spot.color * Vec3(1.12f, .92f, .82f), hues * Chance(column, row, seed + 4));
        const float gap = 1 - Smooth(joint * .8f, joint * 1.25f, edge);
        const float round = Smooth(0, joint * (1.5f + 2 * bevel), edge - joint * .8f);
        const float body = .35f + .5f * round + (spot.height - .5f) * .3f;
        spot.height = glm::mix(body, .15f + Noise(uv * 150.f, {150, 150}, seed + 8) * .05f, gap);
        if (rough > 0) {
            const float grain = Cloud(uv * 40.f, {40, 40}, 4, seed + 12);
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
        const float stroke = Noise((uv * Vec2(7, 60) + warp * Vec2(1.5f, 9)), {7, 60}, seed + 3) * strokes;
        const float fine = Cloud(uv * 120.f, {120, 120}, 2, seed + 4) * grain;
        return Spot{
            Tone(glm::mix(color, second, std::clamp(.5f + cloud * clouds * .8f + stroke * .4f, 0.f, 1.f)), fine * .03f),
            .5f + fine * .25f + stroke * .3f};
    };
}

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
        const float tone = Chance((lies ? y : x) * canes + cane, lies, seed);
        const float fiber = Noise(lies ? uv * Vec2(60, 400) : uv * Vec2(400, 60),
                                  lies ? glm::ivec2(60, 400) : glm::ivec2(400, 60), seed);
        return Spot{
            Tone(glm::mix(dark, light, std::clamp(.25f + height * .8f, 0.f, 1.f)), (tone - .5f) * .18f + fiber * .08f),
            height};
    };
}

// Patterns for wallpaper and fabric.
Brush PaintPattern(const Palette& palette) {
    const std::string kind = palette.Word("kind", "stripes");
    const Vec3 ground = palette.Color("ground", "#f3efe6"), ink = palette.Color("ink", "#b9c4c0"),
               second = palette.Color("second", palette.Word("ink", "#b9c4c0").c_str());
    const int count = int(palette.Number("count", 6));
    const auto seed = uint32_t(palette.Number("seed", 1));
    const auto paper = [=](Vec2 uv, Vec3 color) {
        const float fiber = Cloud(uv * 140.f, {140, 140}, 2, seed);
        return Spot{Tone(color, fiber * .02f), .5f + fiber * .1f};
    };
    const float soft = .5f / float(count) * .05f * float(count);
    if (kind == "stripes")
        return [=](Vec2 uv) {
            const float x = uv.x * float(count), t = x - std::floor(x);
            const float broad = Smooth(.25f - soft, .25f, t) * (1 - Smooth(.75f, .75f + soft, t)),
                        line = 1 - Smooth(.012f, .02f, std::min(std::abs(t - .17f), std::abs(t - .83f)));
            return paper(uv, glm::mix(glm::mix(ground, ink, broad), second, line));
        };
    if (kind == "dots")
        return [=](Vec2 uv) {
            const Vec2 p = uv * float(count);
            float inside = 0;
            for (const Vec2 shift : {Vec2(0), Vec2(.5f)}) {
                const Vec2 t = p + shift - glm::floor(p + shift) - .5f;
                inside = std::max(inside, 1 - Smooth(.11f, .13f, glm::length(t)));
            }
            return paper(uv, glm::mix(ground, ink, inside));
        };
    if (kind == "scales")  // rows of arcs that lie over each other
        return [=](Vec2 uv) {
            const Vec2 p = uv * Vec2(count, count * 2);
            float line = 0;
            for (int row = int(std::floor(p.y)) - 1; row <= int(std::floor(p.y)) + 1; row++) {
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
            for (int dy = -1; dy <= 1; dy++)
                for (int dx = -1; dx <= 1; dx++) {
                    const int x = int(std::floor(p.x)) + dx, y = int(std::floor(p.y)) + dy, wx = (x + count) % count,
                              wy = (y + count) % count;
                    // A twig: leaves in pairs along a bent stem.
                    const float angle = (Chance(wx, wy, seed) - .5f) * 1.3f + (wx % 2 ? .5f : -.5f);
                    const Vec2 from =
                        Vec2(x, y) + Vec2(.5f) + (Vec2(Chance(wx, wy, seed + 1), Chance(wx, wy, seed + 2)) - .5f) * .3f;
                    const Vec2 d = p - from, q(d.x * std::cos(angle) + d.y * std::sin(angle),
                                               -d.x * std::sin(angle) + d.y * std::cos(angle));
                    const float stemX = q.y * q.y * .35f;
                    float inside =
                        (1 - Smooth(.008f, .016f, std::abs(q.x - stemX))) * (std::abs(q.y) < .62f ? 1.f : 0.f);
                    for (int leaf = -4; leaf <= 4; leaf++)
                        for (const float side : {-1.f, 1.f}) {
                            const Vec2 root(float(leaf) * float(leaf) * .0049f, float(leaf) * .14f - .03f),
                                r = q - root;
                            const Vec2 dir = glm::normalize(Vec2(side, .75f));
                            const float along = glm::dot(r, dir) / (.26f - std::abs(float(leaf)) * .022f),
                                        across = std::abs(r.x * dir.y - r.y * dir.x);
                            if (along <= 0 || along >= 1) continue;
                            const float half = .052f * std::sin(kPi * std::pow(along, .8f));
                            inside = std::max(inside, (1 - Smooth(half - .008f, half, across)) *
                                                          (1 - .55f * (1 - Smooth(.003f, .009f, across))));
                        }
                    color = glm::mix(color, Chance(wx, wy, seed + 3) > .5f ? ink : second, inside);
                }
            return paper(uv, color);
        };
    if (kind == "geometry")  // hexagons with inner lines
        return [=](Vec2 uv) {
            const Vec2 p = uv * Vec2(count, count), s(1, 1);
            const auto cell = [&](Vec2 q) { return q - glm::floor(q) - .5f; };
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
            return paper(uv, glm::mix(ground, ink, (a + b) * .5f));
        };
    throw RecipeError(Concat("no pattern is called ", kind));
}

Brush PaintGround(const Palette& palette) {
    const std::string kind = palette.Word("kind", "grass");
    const Vec3 color = palette.Color("color", "#7d9a4c"), second = palette.Color("second", "#55733a");
    const auto seed = uint32_t(palette.Number("seed", 1));
    if (kind == "grass")
        return [=](Vec2 uv) {
            // Blades: thin noise in three directions, the brightest on top.
            float best = -1;
            for (int k = 0; k < 5; k++) {
                const glm::ivec2 cells(k % 2 ? 150 : 60, k % 2 ? 60 : 150);
                const Vec2 skew = uv + Vec2(uv.y, uv.x) * float(k - 2) * 0.f;
                best = std::max(best, Noise(skew * Vec2(cells), cells, seed + uint32_t(k) * 3));
            }
            const float cloud = Cloud(uv * 5.f, {5, 5}, 4, seed + 40);
            return Spot{Tone(glm::mix(second, color, std::clamp(.2f + best * .75f, 0.f, 1.f)), cloud * .13f),
                        std::clamp(best, 0.f, 1.f)};
        };
    if (kind == "gravel" || kind == "pebbles")
        return [=](Vec2 uv) {
            const int cells = kind == "gravel" ? 40 : 16;
            const Vec2 p = uv * float(cells);
            float nearest = 9, next = 9;
            int owner = 0;
            for (int dy = -1; dy <= 1; dy++)
                for (int dx = -1; dx <= 1; dx++) {
                    const int x = int(std::floor(p.x)) + dx, y = int(std::floor(p.y)) + dy, wx = (x + cells) % cells,
                              wy = (y + cells) % cells;
                    const float d = glm::distance(p, Vec2(x, y) + Vec2(Chance(wx, wy, seed), Chance(wx, wy, seed + 1)));
                    if (d < nearest) next = nearest, nearest = d, owner = wx * 501 + wy;
                    else next = std::min(next, d);
                }
            const float round = Smooth(0, .5f, next - nearest);
            return Spot{Tone(glm::mix(color, second, Chance(owner, 1, seed)),
                             round * .35f - .3f + Noise(uv * 200.f, {200, 200}, seed) * .05f),
                        round};
        };
    if (kind == "sand" || kind == "earth")
        return [=](Vec2 uv) {
            const float cloud = Cloud(uv * 6.f, {6, 6}, 5, seed), fine = Noise(uv * 300.f, {300, 300}, seed + 3);
            return Spot{Tone(glm::mix(color, second, std::clamp(.5f + cloud * .5f, 0.f, 1.f)), fine * .08f),
                        .5f + cloud * .3f + fine * .1f};
        };
    if (kind == "water")
        return [=](Vec2 uv) {
            const Vec2 warp(Cloud(uv * 4.f, {4, 4}, 2, seed + 1), Cloud(uv * 4.f, {4, 4}, 2, seed + 2));
            const float net = std::abs(Noise(uv * 7.f + warp * .9f, {7, 7}, seed)) +
                              std::abs(Noise(uv * 9.f + warp, {9, 9}, seed + 5)) * .6f;
            const float light = 1 - Smooth(0, .3f, net);
            return Spot{glm::mix(glm::mix(second, color, .5f + warp.x * .4f), Vec3(.93f, 1, 1), light * .5f),
                        .5f + warp.y * .4f};
        };
    if (kind == "sky")
        return [=](Vec2 uv) {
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
        const float up = uv.y * float(rows) - float(row), x = uv.x * float(columns) + (row % 2 ? .5f * (1 - round) : 0);
        const int column = int(std::floor(x)) % columns;
        const float t = x - std::floor(x), wave = round > 0 ? .5f + .5f * std::sin(2 * kPi * t)
                                                            : 1 - (1 - Smooth(.01f, .04f, std::min(t, 1 - t)));
        const float lip = Smooth(0, .07f, up);
        const float cloud = Cloud(uv * 30.f, {30, 30}, 3, seed);
        return Spot{Tone(color, (wave - .6f) * .35f - (1 - lip) * .5f - up * .1f +
                                    (Chance(column, row, seed) - .5f) * .16f + cloud * .06f),
                    std::clamp(wave * .45f + (1 - up) * .4f * lip, 0.f, 1.f)};
    };
}

Brush PaintMetal(const Palette& palette) {
    const Vec3 color = palette.Color("color", "#ffffff");
    const float brushed = palette.Number("brushed", 1);
    const auto seed = uint32_t(palette.Number("seed", 1));
    return [=](Vec2 uv) {
        const float line =
            Noise(uv * Vec2(4, 300), {4, 300}, seed) * .6f + Noise(uv * Vec2(9, 500), {9, 500}, seed + 1) * .4f;
        return Spot{Tone(color, line * .09f * brushed), .5f + line * .2f * brushed};
    };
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
        const Vec3 ground = kColors[int(Chance(cover, 1, 5) * 11.99f)];
        const bool isDark = ground.g < .55f;
        const Vec3 ink = isDark ? Vec3(.9f, .84f, .68f) : Vec3(.22f, .22f, .24f);
        float print = 0;
        const int style = int(Chance(cover, 2, 5) * 4);
        const auto band = [&](float from, float to) { return t.y > from && t.y < to ? 1.f : 0.f; };
        if (style == 0) print = band(.86f, .875f) + band(.12f, .135f);
        if (style == 1) print = band(.78f, .92f) * .9f;
        // A title down the back: letters as short bars.
        const float from = .34f + Chance(cover, 3, 5) * .1f, to = from + .22f + Chance(cover, 4, 5) * .18f;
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
        const float rib = 1 - Smooth(.008f, .03f, side), wave = (uv.y - side * .55f) * veins,
                    t = wave - std::floor(wave);
        const float vein = (1 - Smooth(.015f, .09f, std::min(t, 1 - t))) * .45f;
        float shade = std::max(rib, vein * (1 - side));
        Vec3 result = glm::mix(Tone(color, Noise(uv * 6.f, {6, 6}, 3) * .14f - side * .12f), light, shade * .75f);
        if (bands > 0)
            result =
                glm::mix(result, light * .8f, Smooth(.1f, .4f, Noise(uv * Vec2(3, bands), {3, int(bands)}, 8)) * .6f);
        if (edge > 0) result = glm::mix(result, Vec3(.87f, .85f, .55f), Smooth(.30f, .36f, side) * edge);
        return Spot{result, .5f + shade * .3f};
    };
}

using Maker = Brush (*)(const Palette&);
constexpr std::pair<std::string_view, Maker> kPainters[] = {
    {"wood", PaintWood},        {"planks", PaintPlanks},   {"herringbone", PaintHerringbone},
    {"weave", PaintWeave},      {"pile", PaintPile},       {"stone", StoneOf},
    {"tiles", PaintTiles},      {"plaster", PaintPlaster}, {"leather", PaintLeather},
    {"basket", PaintBasket},    {"pattern", PaintPattern}, {"ground", PaintGround},
    {"roof", PaintRoof},        {"metal", PaintMetal},     {"covers", PaintCovers},
    {"leafskin", PaintLeafSkin}};

}  // namespace

Picture Paint(std::string_view painter, const Palette& palette, int width, int height) {
    const auto* found = std::find_if(std::begin(kPainters), std::end(kPainters),
                                     [&](const auto& entry) { return entry.first == painter; });
    if (found == std::end(kPainters)) throw RecipeError(Concat("there is no painter \"", painter, "\""));
    const Brush brush = found->second(palette);
    Picture picture{width, height, std::vector<Spot>(size_t(width) * size_t(height))};
    std::atomic<int> next{0};
    std::vector<std::thread> crew;
    for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency()); i++)
        crew.emplace_back([&] {
            for (int y; (y = next++) < height;)
                for (int x = 0; x < width; x++)
                    picture.At(x, y) = brush({(float(x) + .5f) / float(width), (float(y) + .5f) / float(height)});
        });
    for (std::thread& one : crew) one.join();
    return picture;
}

}  // namespace content
