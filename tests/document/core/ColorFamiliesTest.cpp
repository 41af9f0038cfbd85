/*
 * Checks the conversion of colors to HSL and HTML text, and their sorting into color families for
 * rooms and for furniture.
 */
#include "document/core/ColorUtils.h"

#include <gtest/gtest.h>

namespace document {
namespace {

using namespace ColorUtils;

TEST(ColorUtils, HueSaturationAndText) {
    const ColorHSL blue = RGBtoHSL({0, 0, 1});
    EXPECT_FLOAT_EQ(blue.h * 360, 240);
    EXPECT_EQ(Vec2(blue.s, blue.l), Vec2(1, .5f));
    // Components are limited to 0..1 first: 2 becomes FF and -1 becomes 00. Half gives 80, and
    // alpha is left out.
    EXPECT_EQ(ToHtmlRGBWithHash({2, .5f, -1, .3f}), "#FF8000");
}

TEST(ColorUtils, Families) {
    using enum RoomColors;
    const struct {
        Color color;
        std::vector<RoomColors> families;
        std::vector<std::string> names;
    } cases[] = {{{0, 0, 0}, {Dark, Black}, {"black"}},
                 {{1, 1, 1}, {Light, White}, {"white"}},
                 {{.4f, .4f, .4f}, {Dark, Gray}, {"gray"}},
                 {{1, 0, 0}, {Light, Red}, {"red"}},
                 {{.6f, .3f, .1f}, {Dark, Brown}, {"brown"}},
                 {{1, .9f, .95f}, {Light}, {"white"}},
                 {{.6f, 0, .17f}, {Dark}, {"black"}},
                 {{.2f, .8f, .4f}, {Light, Green}, {"green"}},
                 {{.2f, .8f, .5f}, {Light, Green, Cyan}, {"green", "cyan"}}};
    // The last two cases differ only in blue, .4 against .5, which moves the hue from 140 to 150
    // degrees and adds cyan to green.
    for (const auto& each : cases) {
        EXPECT_EQ(DetermineColors(each.color), each.families) << ToHex(each.color);
        EXPECT_EQ(DetermineFurnitureColors(each.color), each.names);
    }
}

}  // namespace
}  // namespace document
