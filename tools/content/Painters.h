#pragma once

#include <string_view>
#include <utility>

#include "content/Paint.h"

// The painters behind Paint(). Each reads its numbers once and answers what paints a single spot.
namespace content {

// Given a place from 0 to 1 in both directions. Runs on many threads at once.
using Brush = std::function<Spot(Vec2)>;

Brush PaintWood(const Palette& palette);    // one board
Brush PaintPlanks(const Palette& palette);  // boards in rows, each cut from its own log
Brush PaintHerringbone(const Palette& palette);
Brush PaintWeave(const Palette& palette);  // threads over and under each other
Brush PaintPile(const Palette& palette);   // short tufts: carpet, velvet, plush
Brush PaintLeather(const Palette& palette);
Brush PaintBasket(const Palette& palette);  // canes or rushes
Brush PaintStone(const Palette& palette);   // marble, granite, terrazzo, concrete, slate, glaze, plain
Brush PaintTiles(const Palette& palette);   // rows of such stones with joints, also bricks
Brush PaintPlaster(const Palette& palette);
Brush PaintPattern(const Palette& palette);  // wallpaper and printed cloth
Brush PaintGround(const Palette& palette);   // grass, gravel, pebbles, water, sky
Brush PaintRoof(const Palette& palette);
Brush PaintCovers(const Palette& palette);    // 8 x 8 book covers; the first is paper
Brush PaintLeafSkin(const Palette& palette);  // one leaf from its stem at the bottom to its tip
// These fill their picture once and don't repeat.
Brush PaintRug(const Palette& palette);
Brush PaintArt(const Palette& palette);    // pictures for the wall
Brush PaintPrint(const Palette& palette);  // pages, covers, flat figures
Brush PaintView(const Palette& palette);   // what is seen through a window

// What a table of pictures holds under that name; throws a RecipeError when there is none.
template <class Painter, size_t N>
Painter PainterOf(const std::pair<std::string_view, Painter> (&table)[N], const std::string& kind) {
    for (const auto& [name, painter] : table)
        if (name == kind) return painter;
    throw RecipeError("no picture is called " + kind);
}

inline Vec3 Tone(Vec3 color, float by) { return glm::clamp(color * (1 + by), 0.f, 1.f); }
// A round form whose edge swings in and out: 0 outside, 1 inside.
float Blob(Vec2 p, Vec2 center, float radius, float swing, uint32_t seed);
// The share of the joint at a spot: 0 on the board or tile, 1 in the middle of the joint. `edge` is the distance to it.
inline float Joint(float edge, float width) { return 1 - Smooth(width * .35f, width, edge); }

// Stones that lie scattered, one in each of `cells` x `cells` squares of a picture that repeats.
struct NearestStone {
    int x = 0, y = 0;              // its square
    float distance = 9, next = 9;  // to it and to the second nearest, in squares
};
// `measure(way, x, y)` says how far a spot is from the stone of that square, given the way from its middle.
template <class Measure>
NearestStone FindNearestStone(Vec2 uv, int cells, uint32_t seed, const Measure& measure) {
    const Vec2 p = uv * float(cells);
    NearestStone found;
    for (int dy = -1; dy <= 1; dy++)
        for (int dx = -1; dx <= 1; dx++) {
            const Vec2 square = glm::floor(p) + Vec2(dx, dy);
            const int x = (int(square.x) + cells) % cells, y = (int(square.y) + cells) % cells;
            const float distance = measure(p - (square + Vec2(Chance(x, y, seed), Chance(x, y, seed + 1))), x, y);
            if (distance < found.distance) found = {x, y, distance, found.distance};
            else found.next = std::min(found.next, distance);
        }
    return found;
}

}  // namespace content
