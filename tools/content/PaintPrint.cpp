/*
 * Draws an open book, a magazine cover and a flat figure from simple shapes. The kind is compared
 * once, when the brush is made, and an unknown one throws. The helpers answer either the strength
 * of ink or a signed measure that is below 0 inside a shape. Shapes are laid one after another and
 * a later one replaces what is under it, so the order of the calls is the order of the layers.
 * Coordinates are in units of the picture's height, with y going up.
 */
#include <algorithm>

#include "content/Painters.h"
#include "engine/base/Numbers.h"

namespace content {

namespace {

// Lines of text that nobody can read, from `top` down.
float TextLines(Vec2 p, float left, float right, float top, float bottom, float step, uint32_t seed) {
    if (p.x < left || p.x > right || p.y > top || p.y < bottom) return 0;
    // Rows are counted down from the top, so the first line is 0 and within grows towards a row's
    // lower side.
    const float row = (top - p.y) / step, within = row - std::floor(row);
    const int line = int(row);
    // Some lines stop at .3 to .8 of the width, as the last line of a paragraph does.
    const float end = left + (right - left) * (Chance(line, 3, seed) < .22f ? .3f + .5f * Chance(line, 4, seed) : 1);
    const int letter = int((p.x - left) / (step * .42f));
    const bool isBlank = Chance(letter, line, seed) < .17f;
    // Ink fills only the middle part of a row, .25 to .68; the rest is the space between lines.
    return p.x < end && !isBlank && within > .25f && within < .68f ? .55f + .3f * Chance(letter, line, seed + 1) : 0;
}

// Less than 0 within a limb that goes from `a` to `b` and changes its thickness.
float Limb(Vec2 p, Vec2 a, Vec2 b, float thickA, float thickB) {
    const Vec2 along = b - a;
    // The clamp holds the nearest point between a and b, which rounds the ends. The two must
    // differ, or this divides by 0.
    const float t = std::clamp(glm::dot(p - a, along) / glm::dot(along, along), 0.f, 1.f);
    return glm::distance(p, a + along * t) - glm::mix(thickA, thickB, t);
}

// Below 0 inside and 0 on the rim. Elsewhere it only approximates the distance when the halves
// differ, which is enough for callers that test the sign.
float Oval(Vec2 p, Vec2 center, Vec2 half) { return (glm::length((p - center) / half) - 1) * std::min(half.x, half.y); }

}  // namespace

Brush PaintPrint(const Palette& palette) {
    const std::string kind = palette.Word("kind", "pages");
    const float aspect = palette.Number("aspect", 1.4f);  // width by height
    const Vec3 ground = palette.Color("ground", "#f6f2e9"), ink = palette.Color("ink", "#4a4a4c"),
               first = palette.Color("a", "#c9775a"), second = palette.Color("b", "#2f4858"),
               skin = palette.Color("skin", "#d9a282");
    const auto seed = uint32_t(palette.Number("seed", 1));
    if (kind == "pages")  // an open book, with a picture on one page
        return [=](Vec2 uv) -> Spot {
            const float page = uv.x < .5f ? uv.x * 2 : uv.x * 2 - 1, gutter = std::abs(uv.x - .5f);
            const Vec2 p(page * aspect / 2, uv.y);
            const float width = aspect / 2;
            // The shadow is deepest at the fold and down to about a ninth at a tenth of the width.
            Vec3 color = Tone(ground, -.28f * std::exp(-gutter * 22));
            const bool hasPicture = uv.x > .5f;
            // On the page with the picture the text starts at .4, below the picture's lower edge
            // at .46.
            const float text = TextLines(p, width * .14f, width * .86f, hasPicture ? .4f : .88f, .1f, .026f, seed);
            color = glm::mix(color, ink, text * .75f);
            if (hasPicture && page > .14f && page < .86f && uv.y > .46f && uv.y < .9f) {
                const float hill = .6f + .06f * std::sin(page * 9) + .03f * std::sin(page * 23);
                color = uv.y < hill ? second : glm::mix(first, ground, Smooth(.6f, .95f, uv.y));
            }
            return {color, .5f};
        };
    if (kind == "cover")  // a magazine
        return [=](Vec2 uv) -> Spot {
            const Vec2 p(uv.x * aspect, uv.y);
            Vec3 color = glm::mix(ground, first, .25f * (1 - uv.y));
            // A vase with a branch, and the name above it.
            const Vec2 foot(aspect / 2, .2f);
            if (Oval(p, foot + Vec2(0, .1f), {.13f, .13f}) < 0 ||
                Limb(p, foot + Vec2(0, .2f), foot + Vec2(0, .3f), .05f, .035f) < 0)
                color = first;
            // Nine twigs fan out from the mouth of the vase, each to an oval at a chance place .36
            // to .66 above the foot.
            for (int i = 0; i < 9; i++) {
                const Vec2 at = foot + Vec2((Chance(i, 1, seed) - .5f) * .42f, .36f + .3f * Chance(i, 2, seed));
                if (Limb(p, foot + Vec2(0, .3f), at, .004f, .003f) < 0) color = second;
                if (Oval(p, at, {.035f, .05f}) < 0) color = second;
            }
            const float letter = (p.x - aspect * .12f) / (aspect * .76f) * 4;
            if (uv.y > .84f && uv.y < .95f && letter > 0 && letter < 4) {
                const Vec2 in(letter - std::floor(letter), (uv.y - .84f) / .11f);
                // A left stem, a bar and a right stem. Even letters have the bar at the bottom,
                // odd ones at the top, and letter 3 lacks the right stem.
                const bool isStroke =
                    in.x > .08f && in.x < .92f &&
                    (in.x < .3f || (int(letter) % 2 ? in.y > .78f : in.y < .22f) || (in.x > .68f && int(letter) != 3));
                if (isStroke) color = ink;
            }
            color = glm::mix(color, ink, TextLines(p, aspect * .1f, aspect * .5f, .13f, .05f, .03f, seed));
            return {color, .5f};
        };
    if (kind == "person")  // a flat figure; around it the picture is clear
        return [=](Vec2 uv) -> Spot {
            // Clear below its feet, too, or their soles would show above its head.
            const Vec2 p((uv.x - .5f) * aspect, uv.y - .005f), side(std::abs(p.x), p.y);
            // Read at each place, so this brush holds a copy of the whole palette.
            const bool isWoman = palette.Number("skirt", 0) > 0;
            // Height -1 marks a place that no shape covers.
            Spot spot{Vec3(1), -1};
            // Draws from back to front. Shapes given side are mirrored, so one call makes both
            // arms or both legs; the half with positive x is a little darker.
            const auto draw = [&](float distance, Vec3 color) {
                if (distance < 0) spot = {Tone(color, p.x > 0 ? -.06f : .03f), .5f};
            };
            if (isWoman) draw(Limb(p, {0, .905f}, {0, .8f}, .052f, .05f), ink);  // long hair behind
            draw(Oval(side, {.044f, .014f}, {.032f, .014f}), ink);
            draw(Limb(side, {.04f, .03f}, {.036f, .46f}, isWoman ? .018f : .025f, .036f), isWoman ? skin : second);
            draw(Limb(side, {.098f, .755f}, {.118f, .6f}, .024f, .02f), first);
            draw(Limb(side, {.118f, .6f}, {.1f, .485f}, .02f, .016f), first);
            draw(Oval(side, {.098f, .465f}, {.016f, .022f}), skin);
            if (isWoman) draw(Limb(p, {0, .5f}, {0, .25f}, .07f, .105f), second);
            // Comes after legs and skirt, so the top hides where they begin.
            draw(Limb(p, {0, .72f}, {0, .5f}, .088f, .072f), first);
            draw(Limb(side, {0, .765f}, {.082f, .755f}, .035f, .026f), first);
            draw(Limb(p, {0, .78f}, {0, .86f}, .021f, .02f), skin);
            draw(Oval(p, {0, .9f}, {.039f, .052f}), skin);
            // Hair goes over the head except in a window up to .915 high and .034 to each side,
            // where the face stays free.
            if (p.y > .915f || std::abs(p.x) > .034f) draw(Oval(p, {0, .925f}, {.046f, .042f}), ink);
            return spot;
        };
    throw RecipeError(Concat("no print is called ", kind));
}

}  // namespace content
