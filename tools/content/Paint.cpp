/*
 * Computes pictures of materials and turns their heights into slopes. Paint looks up a painter by
 * name, lets it read the palette once, and calls the brush it returns for each pixel, on several
 * threads. The noise functions serve as building blocks for such brushes; they keep no state and
 * depend only on their arguments, so the order in which the threads run can't change a picture.
 * Relief works afterwards on the finished heights.
 */
#include "content/Paint.h"

#include <algorithm>
#include <atomic>
#include <thread>

#include "content/Painters.h"
#include "engine/base/Numbers.h"
#include "engine/base/Text.h"

namespace content {

Vec3 ColorOf(std::string_view hex) {
    // After this check the conversion below can't fail, and the number fits into 24 bits.
    if (hex.size() != 7 || hex[0] != '#' ||
        hex.find_first_not_of("0123456789abcdefABCDEF", 1) != std::string_view::npos)
        throw RecipeError(Concat("\"", hex, "\" is no colour such as #d8c9ae"));
    const auto value = uint32_t(std::stoul(std::string(hex.substr(1)), nullptr, 16));
    // "#d8c9ae" has the bytes 216, 201 and 174, which give about 0.85, 0.79 and 0.68.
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
    // Summed in doubles, since a float would lose small shares over a million spots. The picture
    // must not be empty.
    glm::dvec3 sum(0);
    for (const Spot& spot : spots) sum += glm::dvec3(spot.color);
    return Vec3(sum / double(spots.size()));
}

// ---- Noise ---------------------------------------------------------------------------------------------------------

float Chance(int a, int b, uint32_t seed) {
    // The arithmetic is unsigned so that it may overflow: it wraps around in the same way
    // everywhere.
    uint32_t h = uint32_t(a) * 374761393u + uint32_t(b) * 668265263u + seed * 2246822519u;
    h = (h ^ (h >> 15)) * 2654435761u, h = (h ^ (h >> 13)) * 1274126177u;
    // Keeps 24 bits, as many as a float holds exactly. Both 0 and 1 can come out.
    return float((h ^ (h >> 16)) & 0xffffff) / float(0xffffff);
}

float Smooth(float from, float to, float value) {
    // Flat at both ends and clamped beyond them; `from` and `to` have to differ. Smooth(0, 1,
    // 0.25) is 0.156.
    const float t = std::clamp((value - from) / (to - from), 0.f, 1.f);
    return t * t * (3 - 2 * t);
}

float Noise(Vec2 p, glm::ivec2 cells, uint32_t seed) {
    // Each corner of a cell has a random direction, and the four slopes are blended by s, whose
    // curve hides the borders between cells. At the corners themselves the noise is 0.
    const Vec2 floor = glm::floor(p), t = p - floor, s = t * t * t * (t * (t * 6.f - 15.f) + 10.f);
    // Also right for negative numbers: -1 of 8 cells becomes 7. This makes the last cell join the
    // first without a seam.
    const auto wrap = [](int v, int count) { return ((v % count) + count) % count; };
    const auto corner = [&](int dx, int dy) {
        const float angle = 2 * kPi * Chance(wrap(int(floor.x) + dx, cells.x), wrap(int(floor.y) + dy, cells.y), seed);
        return glm::dot(Vec2(std::cos(angle), std::sin(angle)), t - Vec2(dx, dy));
    };
    return glm::mix(glm::mix(corner(0, 0), corner(1, 0), s.x), glm::mix(corner(0, 1), corner(1, 1), s.x), s.y) * 1.5f;
}

float Cloud(Vec2 p, glm::ivec2 cells, int layers, uint32_t seed) {
    float sum = 0, strength = 1;
    // `p` and `cells` double together, so every layer still repeats over the same stretch. The
    // strengths 1, 0.5, 0.25 and so on add up to less than 2.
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
    // Wraps around the edges, so that the slopes repeat without a seam as the heights do.
    const auto at = [&](int x, int y) {
        return heights[size_t((y + height) % height) * size_t(width) + size_t((x + width) % width)];
    };
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++) {
            const float across = (at(x + 1, y) - at(x - 1, y)) / 2, up = (at(x, y + 1) - at(x, y - 1)) / 2;
            // `depth` is a share of the width, hence the width in both directions: a depth of 0.01
            // at 512 pixels makes a height of 1 stand for 5.12 pixels. Level ground becomes 128,
            // 128, 255.
            const Vec3 normal = glm::normalize(Vec3(-across * depth * float(width), -up * depth * float(width), 1));
            for (int k = 0; k < 3; k++)
                pixels[(size_t(y) * size_t(width) + size_t(x)) * 4 + size_t(k)] = uint8_t(normal[k] * 127.5f + 128);
        }
    return pixels;
}
// ---- Painters ------------------------------------------------------------------------------------------------------

namespace {

constexpr std::pair<std::string_view, Brush (*)(const Palette&)> kPainters[] = {
    {"wood", PaintWood},     {"planks", PaintPlanks},   {"herringbone", PaintHerringbone},
    {"weave", PaintWeave},   {"pile", PaintPile},       {"stone", PaintStone},
    {"tiles", PaintTiles},   {"plaster", PaintPlaster}, {"leather", PaintLeather},
    {"basket", PaintBasket}, {"pattern", PaintPattern}, {"ground", PaintGround},
    {"roof", PaintRoof},     {"covers", PaintCovers},   {"leafskin", PaintLeafSkin},
    {"rug", PaintRug},       {"art", PaintArt},         {"view", PaintView},
    {"print", PaintPrint}};

}  // namespace

Picture Paint(std::string_view painter, const Palette& palette, int width, int height) {
    const auto* found = std::find_if(std::begin(kPainters), std::end(kPainters),
                                     [&](const auto& entry) { return entry.first == painter; });
    if (found == std::end(kPainters)) throw RecipeError(Concat("there is no painter \"", painter, "\""));
    // A palette that can't be read throws here, on the caller's thread; an exception that leaves
    // one of the threads below would end the program.
    const Brush brush = found->second(palette);
    Picture picture{width, height, std::vector<Spot>(size_t(width) * size_t(height))};
    std::atomic<int> next{0};
    std::vector<std::thread> crew;
    // The number of cores may be reported as 0, and one thread is needed at least.
    for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency()); i++)
        crew.emplace_back([&] {
            // Each thread takes the next free row, so slow rows don't hold up the others, and no
            // two threads write the same spot. Colours are taken at the middle of a pixel: 0.125
            // for the first of four.
            for (int y; (y = next++) < height;)
                for (int x = 0; x < width; x++)
                    picture.At(x, y) = brush({(float(x) + .5f) / float(width), (float(y) + .5f) / float(height)});
        });
    // The threads use the locals of this function, so all have to end before it returns.
    for (std::thread& one : crew) one.join();
    return picture;
}

}  // namespace content
