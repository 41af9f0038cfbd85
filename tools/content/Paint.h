#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "content/Expression.h"
#include "engine/base/Maths.h"

// Pictures of materials, computed from a few numbers. Every picture repeats without a seam.
namespace content {

using namespace engine;

// A colour as a screen shows it, and the height of the surface there: 1 stands for as much as a picture is deep. Below
// 0 there is nothing, in pictures that may have holes.
struct Spot {
    Vec3 color{1};
    float height = .5f;
};

struct Picture {
    int width = 0, height = 0;
    std::vector<Spot> spots;  // the bottom row first

    Spot& At(int x, int y) { return spots[size_t(y) * size_t(width) + size_t(x)]; }
    const Spot& At(int x, int y) const { return spots[size_t(y) * size_t(width) + size_t(x)]; }
    Vec3 Average() const;
};

// The numbers and colours that a recipe gives a painter: "rings=9 dark=#8a6239".
class Palette {
public:
    explicit Palette(std::map<std::string, std::string, std::less<>> words) : words_(std::move(words)) {}
    float Number(std::string_view name, float missing) const;
    Vec3 Color(std::string_view name, const char* missing) const;
    std::string Word(std::string_view name, const char* missing) const;

private:
    std::map<std::string, std::string, std::less<>> words_;
};

Vec3 ColorOf(std::string_view hex);  // "#rrggbb"; throws a RecipeError for anything else

// Paints, on all cores, with the painter of that name ("wood", "planks", "weave", ...); throws a RecipeError when there
// is none.
Picture Paint(std::string_view painter, const Palette& palette, int width, int height);

// The surface's slope as a picture of blue and violet; `depth` is the height of 1 as a share of the picture's width.
std::vector<uint8_t> Relief(const Picture& picture, float depth, int width, int height);

// ---- For painters ------------------------------------------------------------------------------------------------

// Soft noise around 0, mostly within -1 to 1. `p` counts cells and repeats after `cells`.
float Noise(Vec2 p, glm::ivec2 cells, uint32_t seed);
// The same with finer and finer layers, each of half the strength.
float Cloud(Vec2 p, glm::ivec2 cells, int layers, uint32_t seed);
// 0 to 1, the same for the same whole numbers.
float Chance(int a, int b, uint32_t seed);
float Smooth(float from, float to, float value);

}  // namespace content
