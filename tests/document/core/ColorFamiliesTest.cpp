#include "document/core/ColorUtils.h"

#include <gtest/gtest.h>

namespace document {
namespace {

using namespace ColorUtils;

TEST(ColorUtils, ColorsComeBackFromHueAndSaturation) {
    for (const char* text : {"#FF0000", "#0000FF", "#808080", "#000000", "#33CC66", "#CC3399", "#F0E0A0", "#205060"}) {
        EXPECT_EQ(ToHtmlRGBWithHash(HSLtoRGB(RGBtoHSL(ParseHexColor(text)))), text);
        EXPECT_EQ(ToHtmlRGBWithHash(HSVtoRGB(RGBtoHSV(ParseHexColor(text)))), text);
    }
    EXPECT_EQ(RGBtoHSL({0, 0, 1}).ToString(), "{H:240,S:1,L:0.5}");
    EXPECT_EQ(HSVtoRGB({1, 1, 1}), Color(1, 0, 0));
    EXPECT_EQ(HSVtoRGB({-.1f, 1, 1}), Color(0, 0, 0));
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
                 {HSLtoRGB({343 / 360.f, 1, .3f}), {Dark}, {"black"}},
                 {{.2f, .8f, .4f}, {Light, Green}, {"green"}},
                 {{.2f, .8f, .5f}, {Light, Green, Cyan}, {"green", "cyan"}}};
    for (const auto& each : cases) {
        EXPECT_EQ(DetermineColors(each.color), each.families) << ToHex(each.color);
        EXPECT_EQ(DetermineFurnitureColors(each.color), each.names);
    }
}

}  // namespace
}  // namespace document
