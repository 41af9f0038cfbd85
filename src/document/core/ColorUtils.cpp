/*
 * Converts colours to and from hexadecimal text and sorts them into families.
 * ParseHtmlStringToColor normalises typed text before ParseHexColor reads it. For sorting,
 * RGBtoHSL feeds FamiliesOf; DetermineColors puts Dark or Light in front of its answer, while
 * DetermineFurnitureColors turns it into words. Nothing is kept between calls.
 */
#include "document/core/ColorUtils.h"

#include <algorithm>
#include <charconv>

namespace document {

Color ParseHexColor(std::string_view text) {
    if (!text.starts_with('#') || (text.size() != 7 && text.size() != 9)) return {};
    uint32_t value = 0;
    const auto read = std::from_chars(text.data() + 1, text.data() + text.size(), value, 16);
    // Reading stops at the first character that is no hexadecimal digit, so "#12G456" ends early
    // and is refused as a whole.
    if (read.ptr != text.data() + text.size()) return {};
    // Six digits move up to make room for an opaque alpha: 336699 becomes 336699FF, and both
    // lengths share the shifts below.
    if (text.size() == 7) value = value << 8 | 255;
    return Color::Bytes(value >> 24, value >> 16 & 255, value >> 8 & 255, value & 255);
}

std::string ToHex(Color color) {
    std::string text;
    for (const float part : {color.r, color.g, color.b, color.a}) {
        // A channel outside 0 to 1 must be clamped: a larger byte would index past the sixteen
        // digits.
        const int byte = std::clamp(Round(part * 255), 0, 255);
        for (const int digit : {byte / 16, byte % 16}) text += "0123456789ABCDEF"[digit];
    }
    return text;
}

namespace ColorUtils {

namespace {

// `max` must be the largest channel and `spread` its distance from the smallest. The circle has
// six sectors; adding 6 keeps hues just below red positive: red 1, green 0, blue 1 gives -1 + 6 =
// 5, and 5 / 6 is 300 degrees.
float HueOf(Color color, float max, float spread) {
    if (spread == 0) return 0;
    if (max == color.r) return ((color.g - color.b) / spread + (color.g < color.b ? 6.f : 0.f)) / 6;
    return (max == color.g ? (color.b - color.r) / spread + 2 : (color.r - color.g) / spread + 4) / 6;
}

// A dark or dull red, orange or yellow is brown.
RoomColors DetectBrownColor(ColorHSL color, RoomColors baseColor) {
    // The lighter a colour is, the duller it must be to count as brown: with a saturation of .7,
    // lightness .5 is brown and .7 is not.
    const bool isBrown = color.l < .35f || (color.l < .6f && color.s < .8f) || (color.l < .8f && color.s < .6f);
    return isBrown ? RoomColors::Brown : baseColor;
}

std::vector<RoomColors> FamiliesOf(ColorHSL color) {
    using enum RoomColors;
    const float l = color.l, s = color.s;
    // The order of these tests matters: hue means little for very dark, very light or greyish
    // colours, so they are settled before the table is consulted.
    if (l < .2f) return {Black};
    if (l > .97f || (l > .86f && s < .05f) || (l > .7f && s < .02f)) return {White};
    if (l <= .86f && s < .1f) return {Gray};
    if (l > .8f && (l > .9f || s < .5f)) return {};

    // Up to which hue, in degrees.
    const std::pair<int, std::vector<RoomColors>> ranges[] = {{10, {Red}},
                                                              {20, {DetectBrownColor(color, Red)}},
                                                              {40, {DetectBrownColor(color, Orange)}},
                                                              {50, {DetectBrownColor(color, Yellow)}},
                                                              {60, {Yellow}},
                                                              {80, {Yellow, Green}},
                                                              {140, {Green}},
                                                              {169, {Green, Cyan}},
                                                              {200, {Cyan}},
                                                              {220, {Cyan, Blue}},
                                                              {240, {Blue}},
                                                              {280, {Blue, Magenta}},
                                                              {320, {Magenta}},
                                                              {330, {Magenta, Pink}},
                                                              {340, {Pink}},
                                                              {345, {}},
                                                              {355, {Pink, Red}}};
    // The first range that reaches the rounded hue wins, so the table must stay sorted. Hues above
    // 355 wrap round to red.
    for (const auto& [last, families] : ranges)
        if (Round(color.h * 360) <= last) return families;
    return {Red};
}

}  // namespace

std::string ToHtmlRGBWithHash(Color color) { return "#" + ToHex(color).substr(0, 6); }

Color ParseHtmlStringToColor(std::string_view text) {
    std::string digits = Trimmed(text);
    if (digits.starts_with('#')) digits.erase(0, 1);
    // Doubles each digit in place. The size is read anew each time because it grows: "abc" becomes
    // "aabc", "aabbc", then "aabbcc".
    if (digits.size() == 3 || digits.size() == 4)
        for (size_t i = 0; i < digits.size(); i += 2) digits.insert(i, 1, digits[i]);
    // Checked here because ParseHexColor answers white for bad digits, where this method promises
    // clear black.
    const bool isRead = (digits.size() == 6 || digits.size() == 8) &&
                        digits.find_first_not_of("0123456789abcdefABCDEF") == std::string::npos;
    return isRead ? ParseHexColor("#" + digits) : Color(0, 0, 0, 0);
}

ColorHSL RGBtoHSL(Color color) {
    const auto [min, max] = std::minmax({color.r, color.g, color.b});
    const float l = (max + min) / 2, spread = max - min;
    // Without spread the divisor can be 0, as for black and white, so greys skip the division. Red
    // 1, green .5, blue 0 gives hue 1/12, saturation 1, lightness .5: orange.
    return {HueOf(color, max, spread), spread == 0 ? 0 : spread / (l > .5f ? 2 - max - min : max + min), l};
}

RoomColors DetermineLightDark(Color color) { return RGBtoHSL(color).l < .45f ? RoomColors::Dark : RoomColors::Light; }

std::vector<RoomColors> DetermineColors(Color color) {
    std::vector<RoomColors> families = FamiliesOf(RGBtoHSL(color));
    families.insert(families.begin(), DetermineLightDark(color));
    return families;
}

std::vector<std::string> DetermineFurnitureColors(Color averageColor) {
    // Indexed by the value of RoomColors, so both lists must keep the same order.
    constexpr const char* kNames[] = {"dark", "light", "red",     "orange", "brown", "yellow", "green",
                                      "cyan", "blue",  "magenta", "pink",   "gray",  "black",  "white"};
    std::vector<std::string> names;
    for (const RoomColors family : FamiliesOf(RGBtoHSL(averageColor))) names.push_back(kNames[int(family)]);
    // FamiliesOf may answer nothing, as for pale colours; the lightness then decides, so that the
    // list is never empty.
    if (names.empty()) names.push_back(DetermineLightDark(averageColor) == RoomColors::Dark ? "black" : "white");
    return names;
}

}  // namespace ColorUtils

}  // namespace document
